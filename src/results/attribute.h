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
  std::string_view name;               // where it is chosen
  std::string_view deutsch, englisch;  // under the legend
  std::string_view kurz;               // in front of the value of a node or element
  bool ganzzahl = false;
};
constexpr Attribut attribute[] = {{"Temperatur", "Temperatur", "Temperature", "temp"},
                                  {"Oberflaechenrauhigkeit", "Rauhigkeit", "Roughness", "roughness"},
                                  {"Schweissnahtklasse(FAT)", "FAT-Klasse", "Detail class", "FAT", true},
                                  {"Schweissnahtnummer", "Schweissnahtnummer", "Schweissnahtnummer", "weld number", true},
                                  {"Blechdicke", "Blechdicke", "Sheet thickness", "thickness"},
                                  {"Randschichtfaktor", "Randschichtfaktor", "Randschichtfaktor", "boundary factor"},
                                  {"Schutzschichtfaktor", "Schutzschichtfaktor", "Schutzschichtfaktor", "protective factor"},
                                  {"Woehlerliniennummer", "Woehlerliniennummer", "Woehlerliniennummer", "Woehler number", true},
                                  {"Dauerfestigkeit", "Dauerfestigkeit", "Dauerfestigkeit", "fatigue"},
                                  {"Woehlerlinienneigung", "Woehlerliniensteigung", "Woehlerliniensteigung", "Woehler slope"}};
constexpr int WOEHLERLINIENNEIGUNG = 10;  // a whole number for many a curve

// Of a result key or a type of condition record, which count alike: 1 to 10, or 0 for all others.
int attributnummer(int schluessel);

// Bit k - 1: the model has attribute k. `art` is R_KNOTENATTRIBUT or R_ELEMENTATTRIBUT.
int vorhandene_attribute(int art);

// Into the display values. Nodes and elements that have none show nothing: they are no number.
void attribut_einlesen(int schluessel);

}  // namespace korvex
