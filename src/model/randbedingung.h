// Conditions: everything that is applied to nodes, elements or sets, and the curves that go with it.
//
//   int last[] = {5, R_PUNKTLAST, -set, 3, amplitude, float2integer(100)};   // counted array: type, target, ...
//   int r = randbedingungen_schreiben(last);
//   randbedingungen_lesen(r)[5];                     // may be changed in place
//
// The target is an internal index, or minus the index of a set. A new type needs its lines in the table of
// model/verweise.cpp, or the first deletion leaves it pointing at the wrong records: the test build refuses it without.
#pragma once

#include "model/speicher.h"

namespace korvex {

enum Randbedingungstyp {
  R_VERSCHIEBUNG = 1,
  R_ZYLINDERLAGERUNG = 6,
  R_PUNKTLAST = 51,
  R_FLAECHENLAST = 61,
  R_SCHWERKRAFT = 62,
  R_FSI_KNOTEN = 81,  // area vector and partner nodes of one coupled node
  R_FSI_DRUCKKRAFT = 82,
  R_FLUID = 101,
  R_GLEITFLAECHE_TRANSLATION = 111,
  R_GLEITFLAECHE_ROTATION = 112,
  R_WAND = 151,
  R_PROPERTYSYSTEM = 201,
  R_FSI_KNOTENSET = 211,
  R_TEMPERATUR = 401,
  R_KONTAKT = 701,  // with friction
  R_KONTAKT_KLEINES_GLEITEN = 702,
  R_KONTAKT_GESCHLOSSEN = 703,
  R_KONTAKT_FEST = 709,
  R_TOPOLOGIEOPTIMIERUNG = 801,
  R_RADIUSOPTIMIERUNG = 802,
  R_AMPLITUDE = 1001,  // {m, 1001, subtype, n, n values, packed name}
  R_LEBENSDAUERERGEBNIS = 1002,
  R_LEBENSDAUER = 1003,
  R_GLEICHUNG = 1101,
  R_INERTIARELIEF = 1121,
  R_KNOTENATTRIBUT = 18000,  // + 1 to 100: pairs of node and value
  R_ELEMENTATTRIBUT = 19000  // + 1 to 100: pairs of element and value
};

// Word 2 of an amplitude. From AMPLITUDE_LEBENSDAUER on they belong to the fatigue evaluation.
enum Amplitudentyp { AMPLITUDE_TABELLE = 1, AMPLITUDE_FOURIER = 2, AMPLITUDE_LEBENSDAUER = 100 };

int randbedingungen_schreiben(const int* werte);
inline int* randbedingungen_lesen(int i) { return satz_lesen(speicher[RANDBEDINGUNGEN], i) + 1; }
inline int randbedingungstyp_lesen(int i) { return randbedingungen_lesen(i)[1]; }
inline int randbedingungen_anzahl() { return randbedingungszeiger[0]; }
inline int randbedingungen_markieren(int i, int flag) { return satz_markieren(speicher[RANDBEDINGUNGEN], i, flag); }

int amplitude_schreiben(int typ, std::span<const float> werte, std::string_view name);
std::string_view amplitudenname(int i);  // i is a record of type 1001
inline void amplitudenname_lesen(int i, char* text) { record_setzen(text, amplitudenname(i)); }
int amplitudennummer_bestimmen(std::string_view name);  // exact name, 0 = none

}  // namespace korvex
