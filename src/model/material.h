// Materials: a name and a block of values for each kind.
//
//   int dichte[] = {3, 1, float2integer(7.85e-9f), float2integer(keine_temperatur)};   // a counted array
//   int m = material_schreiben("STAHL");
//   materialwerte_schreiben(MATERIAL_DICHTE, dichte);   // belongs to the last material
//   materialwerte_lesen(m, MATERIAL_DICHTE);            // {3, 1, ...}, or null when there is no such block
//
// A block holds the kind of its law, and rows of values that end with their temperature.
#pragma once

#include "model/speicher.h"

namespace korvex {

enum Materialwerte {
  MATERIAL_ELASTIZITAET = 1,
  MATERIAL_DICHTE,
  MATERIAL_AUSDEHNUNG,
  MATERIAL_PLASTIZITAET,  // of a fluid: its viscosity
  MATERIAL_PERMEABILITAET,
  MATERIAL_WAERMELEITUNG,
  MATERIAL_WAERMEKAPAZITAET,
  MATERIAL_ENDE
};

constexpr int VISKOSITAET = 101;                   // kind of the fourth block in a fluid; other kinds: elements/materialwerte.h
constexpr float groesste_querkontraktion = 0.49f;  // for what a file gives as incompressible: a solid has none of 0.5
constexpr float keine_temperatur = -275.f;         // the row holds for every temperature

int material_schreiben(std::string_view name);
int materialwerte_schreiben(int block, const int* werte);
inline int* materialwerte_lesen(int material, int block) {
  assert(block >= 1 && block < MATERIAL_ENDE);
  int* satz = satz_lesen(speicher[MATERIALIEN], material);
  return satz[1 + block] ? satz + satz[1 + block] : nullptr;
}
inline int material_anzahl() { return materialzeiger[0]; }
inline int material_markieren(int material, int flag) { return satz_markieren(speicher[MATERIALIEN], material, flag); }
std::string_view materialname(int material);
inline void materialname_lesen(int material, char* text) { record_setzen(text, materialname(material)); }
int materialnummer_bestimmen(std::string_view name);  // exact name, 0 = none

}  // namespace korvex
