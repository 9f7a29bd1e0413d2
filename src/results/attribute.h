// Attributes of nodes and elements: temperature, roughness, FAT class and seven more. The partner's stress files bring them, the
// model keeps them as records, and the view shows them like results.
//
//   vorhandene_attribute(R_KNOTENATTRIBUT)        // 0b101: some nodes have a temperature, some a FAT class
//   Ergebniskey_schreiben(EB_KNOTENATTRIBUT + 3); // the FAT class
//   ergebnis_einlesen(1);                         // results/ergebnisanzeige.h
#pragma once

#include <string_view>

namespace korvex {

struct Attribut {
  std::string_view name, kurz;  // where it is chosen; in front of the value of a node or element
  bool ganzzahl = false;
};
constexpr Attribut attribute[] = {{"Temperatur", "temp"},
                                  {"Oberflaechenrauhigkeit", "roughness"},
                                  {"Schweissnahtklasse(FAT)", "FAT", true},
                                  {"Schweissnahtnummer", "weld number", true},
                                  {"Blechdicke", "thickness"},
                                  {"Randschichtfaktor", "boundary factor"},
                                  {"Schutzschichtfaktor", "protective factor"},
                                  {"Woehlerliniennummer", "Woehler number", true},
                                  {"Dauerfestigkeit", "fatigue"},
                                  {"Woehlerlinienneigung", "Woehler slope"}};
constexpr int WOEHLERLINIENNEIGUNG = 10;  // a whole number for many a curve

// Of a result key or a type of condition record, which count alike: 1 to 10, or 0 for all others.
int attributnummer(int schluessel);

// Bit k - 1: the model has attribute k. `art` is R_KNOTENATTRIBUT or R_ELEMENTATTRIBUT.
int vorhandene_attribute(int art);

// Into the display values. Nodes and elements that have none show nothing: they are no number.
void attribut_einlesen(int schluessel);

}  // namespace korvex
