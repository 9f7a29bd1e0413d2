// Properties (sections): what joins elements to a material.
//
//   int werte[] = {2, float2integer(1.5f), 5};        // thickness, integration points: a counted array
//   int p = property_schreiben("BLECH", PROPERTY_SCHALE, material);
//   propertywerte_schreiben(werte);                   // belongs to the last property
//   propertywerte_lesen(p);                           // {2, ...}, or null
//
// A negative material word makes a layered shell: its values are rows of a Laminatlage each.
#pragma once

#include <array>

#include "model/speicher.h"
#include "model/vektor.h"

namespace korvex {

enum Propertytyp {
  PROPERTY_BALKEN = 50101,
  PROPERTY_SCHALE = 50201,
  PROPERTY_ALLGEMEINE_SCHALE = 50202,
  PROPERTY_SOLID = 50301,
  PROPERTY_STAB = 50302,
  PROPERTY_MASSE = 50401
};

enum Propertyphysik {
  PHYSIK_STRUKTUR = 0x1,
  PHYSIK_FLUID = 0x2,
  PHYSIK_TEMPERATUR = 0x4,
  PHYSIK_NUR_DRUCK = 0x80,       // trusses. In flow sections the same bit means
  PHYSIK_ROTIERT = 0x80,         // a region that turns
  PHYSIK_ALS_SCHALE = 0x200,     // solids
  PHYSIK_EBENES_ELEMENT = 0x800  // read from a plane element: results have one layer
};

// The first value of a beam. So many values follow as querschnittswerte() tells; the last three are the orientation vector.
enum Balkenquerschnitt {
  QUERSCHNITT_ALLGEMEIN = 1,  // area, I11, I12, I22, torsion constant
  QUERSCHNITT_KREIS,          // radius
  QUERSCHNITT_ROHR            // outer radius, wall thickness
};
constexpr int querschnittswerte(int art) { return art == QUERSCHNITT_KREIS ? 1 : art == QUERSCHNITT_ROHR ? 2 : 5; }

// Of a beam with the axes e1 along it, e2 and e3.
using Biegeebenen = std::array<std::array<double, 2>, 2>;  // of e1 and e2, of e1 and e3, and what couples them
struct Querschnitt {
  int art = 0;                   // Balkenquerschnitt, 0 = there is none
  std::span<const float> werte;  // as its kind has them, in the store
  double A = 0, I11 = 0, I12 = 0, I22 = 0, J = 0;
  double radius = 0, wand = 0;  // 0 for a general section, the wall of a solid one too
  Vektor orientierung{};

  Biegeebenen traegheit() const { return {{{I22, I12}, {I12, I11}}}; }
};

// radius > 0 replaces that of the section.
Querschnitt querschnitt_lesen(int property, double radius = 0);
Querschnitt querschnitt_lesen(const int* werte, double radius = 0);  // of values that may belong to no property yet

// A row of the values of a layered shell.
struct Laminatlage {
  float dicke;
  int punkte, material;  // integration points through its thickness
  float winkel;          // degrees
};
inline std::span<const Laminatlage> lagenzeilen(std::span<const int> werte) {
  return {reinterpret_cast<const Laminatlage*>(werte.data()), werte.size() / 4};
}
std::span<const Laminatlage> lagen_lesen(int property);  // from the lowest up; none for what is no layered shell

int property_schreiben(std::string_view name, int typ, int material);
void propertywerte_schreiben(const int* werte);
int property_kopieren(int property, std::string_view name);  // all but the colour
inline int* propertysatz(int property) { return satz_lesen(speicher[PROPERTIES], property); }
inline int* propertywerte_lesen(int property) {
  int* satz = propertysatz(property);
  return satz[5] ? satz + satz[5] : nullptr;
}
std::span<const int> propertyvorgabe(int typ);  // the values of a new property, as a counted array
inline int property_anzahl() { return propertyzeiger[0]; }
inline int property_markieren(int property, int flag) { return satz_markieren(speicher[PROPERTIES], property, flag); }
std::string_view propertyname(int property);
inline void propertyname_lesen(int property, char* text) { record_setzen(text, propertyname(property)); }
int propertynummer_bestimmen(std::string_view name);  // exact name, 0 = none
double schalendicke(int property);                    // of all layers; 0 for what is no shell

inline int propertytyp_lesen(int property) { return propertysatz(property)[2]; }
inline void propertytyp_schreiben(int property, int typ) { propertysatz(property)[2] = typ; }
inline int propertymaterial_lesen(int property) { return propertysatz(property)[3]; }
inline void propertymaterial_aendern(int property, int material) { propertysatz(property)[3] = material; }
bool property_ohne_material(int property);  // or one of its layers; a point mass needs none
inline int propertyfarbe_lesen(int property) { return propertysatz(property)[4]; }  // 1 to 15, 0 = none yet
bool property_hat_farbe(int property);                                              // its elements have faces
inline void propertyfarbe_schreiben(int property, int farbe) { propertysatz(property)[4] = farbe; }
inline int propertyphysik_lesen(int property) { return propertysatz(property)[6]; }
inline void propertyphysik_schreiben(int property, int bits) { propertysatz(property)[6] = bits; }
inline int propertykoordinatensystem_lesen(int property) { return propertysatz(property)[7]; }  // 0 = global
inline void propertykoordinatensystem_schreiben(int property, int system) { propertysatz(property)[7] = system; }

}  // namespace korvex
