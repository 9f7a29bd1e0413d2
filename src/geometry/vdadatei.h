// VDA-FS files: curves and surfaces as polynomials, and faces that are cut out of the surfaces.
//
//   K1 = CURVE / 1, 0., 1., 2, 0., 10., 0., 0., 0., 0.          from (0, 0, 0) to (10, 0, 0)
//   F1 = SURF / 1, 1, 0., 1., 0., 1., 2, 2, ...
//   C1 = CONS / F1, K1, ...                                     the curve lies on the surface
//   FACE1 = FACE / F1, 1, 4, C1, 0., 1., C2, 0., 1., ...        one loop of four curves
//   DECKEL = GROUP / FACE1, ...
//
//   Vdadatei datei;
//   if (viewer_vdadatei_einlesen("teil.vda", 0.1, &datei)) ...
//
// Curves that end within `naehe` of each other meet there, and those that run side by side from one corner to another become
// one: many files give each face curves of its own.
#pragma once

#include <string>

#include "geometry/freiformnetz.h"

namespace korvex {

struct Vdadatei {
  std::vector<Freiformflaeche> flaechen;  // their number is that of their name, their group the first one that holds them
  std::vector<std::string> flaechennamen = {""}, gruppennamen = {""};  // from 1
  std::vector<std::string> unlesbare;                                  // faces that lack something, or don't close
};

bool viewer_vdadatei_einlesen(const std::string& pfad, double naehe, Vdadatei* datei);  // false: no face in it

}  // namespace korvex
