// Meshes the faces of a CAD body with quadrilaterals and triangles of one size, smaller ones beside bends.
//
//   stlfelder_definieren(1);
//   std::vector<Freiformflaeche> flaechen = bauteilflaechen(bauteil);              // from the model's geometry
//   const std::vector<int> fehlende = freiformflaechen_vernetzen(flaechen, 2.5);   // numbers of faces in their file
//   stlelement(1)...                                                               // lengths in units of the element size
//   stlfelder_definieren(0);
//
//   +--+--+--+--+      Edges are divided once, by their length, for the faces on both sides: the mesh of a closed body is
//  /  /  /  /  /|      closed. All corners lie on the surfaces.
// +--+--+--+--+ +
// |  |  |  |  |/|
// +--+--+--+--+ +
#pragma once

#include <cmath>

#include "geometry/grundflaeche.h"

namespace korvex {

struct Freiformflaeche {
  Grundflaeche form;
  std::vector<Grundlinie> linien;  // loop after loop
  int sinn = 1;                    // -1: outside is where the surface has its inside. 0: VDA-FS files don't tell
  int gruppe = 0;                  // of the elements
  double inhalt = 0;
  double hohlradius = 0;  // geometry/rundung.h
};

std::vector<Freiformflaeche> bauteilflaechen(int bauteil);
Achsen bauteillage(int bauteil);

struct Vernetzungsart {
  bool wachsend = true;         // elements grow from bends on (geometry/kantenmass.h)
  double sekunden = HUGE_VAL;   // when they are over, the faces that are left are given up
  double kleinster_radius = 0;  // of the bends that elements follow
  double einheit = 0;           // of lengths in the work store; 0 = the element size
};

// Appends the elements to the work store of the imports.
std::vector<int> freiformflaechen_vernetzen(const std::vector<Freiformflaeche>& flaechen, double groesse,
                                            const Achsen& lage = am_ursprung, const Vernetzungsart& art = {});

}  // namespace korvex
