// A PDF document that fills itself from top to bottom and begins a new sheet where one is full.
//
//   Papier p;
//   papier_beginnen(p, "Knoten verschmelzen");
//   ueberschrift(p, "Knoten verschmelzen", 1);
//   absatz(p, "Zwei Knoten werden zu einem.");
//   eintrag(p, "Suchradius:", "Knoten, die naeher beieinander liegen, werden ein Paar");
//   papier_speichern(p, "KnotenVerschmelzen.pdf");   // false: it cannot be written
//
//   +--------------------------------+
//   | Knoten verschmelzen            |   ueberschrift
//   | Zwei Knoten werden zu einem.   |   absatz
//   | +-----+                        |
//   | |     |                        |   bilder: beside each other
//   | +-----+                        |
//   | Suchradius:   Knoten, die ...  |   eintrag
//   | ---------------------- 1 ----- |
//   +--------------------------------+
#pragma once

#include <hpdf.h>

#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "platform/bild.h"

namespace korvex {

struct Papier {
  HPDF_Doc dokument = nullptr;
  HPDF_Font schrift = nullptr, fett = nullptr;
  HPDF_Page blatt = nullptr;
  float y = 0;  // the lower edge of what stands on the sheet
  int seitenzahl = 0;
  HPDF_Outline kapitel = nullptr;  // the last one of level 1
};

void papier_beginnen(Papier& p, std::string_view titel);
bool papier_speichern(Papier& p, const std::string& pfad);

void neues_blatt(Papier& p);
void platz_schaffen(Papier& p, float hoehe);                     // a new sheet, unless so much is free on this one
void ueberschrift(Papier& p, std::string_view text, int ebene);  // 1 to 3; the first two stand in the outline
void absatz(Papier& p, std::string_view text);
void eintrag(Papier& p, std::string_view beschriftung, std::string_view erklaerung, const Bild& knopf = {});
constexpr float punktgroesse = 0.62f;  // how large a point of the screen becomes
void bilder(Papier& p, std::span<const Bild> reihe);
void bilddatei(Papier& p, const std::string& pfad);  // a PNG file, as wide as the text

// A line of a table of contents. Its number and its link come when the place is known.
struct Verweis {
  HPDF_Page blatt;
  float y;
};
Verweis verweiszeile(Papier& p, std::string_view text);
void verweis_setzen(Papier& p, const Verweis& v);  // to the sheet at hand

}  // namespace korvex
