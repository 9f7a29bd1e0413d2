/*
 * Keeps properties as records in a store and derives shell thickness and beam sections from their
 * values. A new record has a head of eight words with the name behind it; the values are appended
 * afterwards, which works for the last record only. Readers go through the offsets in the head,
 * where 0 means there is nothing.
 */
#include "model/property.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <vector>

namespace korvex {

namespace {

constexpr int eins = std::bit_cast<int>(1.f), zwei = std::bit_cast<int>(2.f);
constexpr int schalenwerte[] = {2, eins, 5}, stabwerte[] = {1, eins}, ohne_werte[] = {0};
constexpr int massenwerte[] = {1, 0};  // no run takes this one: a guess of 1 would be a tonne
// Nine values follow the count: the kind, five section values (A, I11 and I22 are 1, I12 is 0, J
// is 2) and the orientation 0, 0, 1.
constexpr int balkenwerte[] = {9, QUERSCHNITT_ALLGEMEIN, eins, eins, 0, eins, zwei, 0, 0, eins};

}  // namespace

int property_schreiben(std::string_view name, int typ, int material) {
  // Word 1 is the offset of the name, just behind the head; colour, values, physics and coordinate
  // system start at 0.
  const int kopf[8] = {0, 8, typ, material};
  return satz_schreiben(speicher[PROPERTIES], kopf, packname(name));
}

void propertywerte_schreiben(const int* werte) {
  const int letzte = property_anzahl();
  // The length before appending is the offset of the values, so this must come first.
  propertysatz(letzte)[5] = static_cast<int>(satzwoerter(speicher[PROPERTIES], letzte).size());
  woerter_schreiben(speicher[PROPERTIES].feld, zaehlfeld(werte));
}

int property_kopieren(int property, std::string_view name) {
  const int* werte = propertywerte_lesen(property);
  // The values are copied out first, so that werte is not needed once the store has grown. A
  // property without values hands on an empty counted array.
  const std::vector<int> kopie = werte ? std::vector(werte, werte + werte[0] + 1) : std::vector{0};
  const int neue = property_schreiben(name, propertytyp_lesen(property), propertymaterial_lesen(property));
  propertywerte_schreiben(kopie.data());
  propertyphysik_schreiben(neue, propertyphysik_lesen(property));
  propertykoordinatensystem_schreiben(neue, propertykoordinatensystem_lesen(property));
  return neue;
}

std::span<const int> propertyvorgabe(int typ) {
  switch (typ) {
    case PROPERTY_BALKEN: return balkenwerte;
    case PROPERTY_SCHALE: return schalenwerte;
    case PROPERTY_STAB: return stabwerte;
    case PROPERTY_MASSE: return massenwerte;
    default: return ohne_werte;
  }
}

std::string_view propertyname(int property) {
  const int* satz = propertysatz(property);
  return satz[1] ? satzname(satz + satz[1]) : std::string_view();
}

bool property_hat_farbe(int property) {
  const int typ = propertytyp_lesen(property);
  return typ == PROPERTY_SCHALE || typ == PROPERTY_ALLGEMEINE_SCHALE || typ == PROPERTY_SOLID;
}

bool property_ohne_material(int property) {
  if (propertytyp_lesen(property) == PROPERTY_MASSE) return false;
  return propertymaterial_lesen(property) == 0 ||
         std::ranges::any_of(lagen_lesen(property), [](const Laminatlage& l) { return l.material <= 0; });
}

std::span<const Laminatlage> lagen_lesen(int property) {
  const int* werte = propertymaterial_lesen(property) < 0 ? propertywerte_lesen(property) : nullptr;
  return lagenzeilen(werte ? zaehlinhalt(werte) : std::span<const int>());
}

int propertynummer_bestimmen(std::string_view name) {
  return ersten_suchen(property_anzahl(), [&](int i) { return propertyname(i) == name; });
}

double schalendicke(int property) {
  const int typ = property > 0 ? propertytyp_lesen(property) : 0;
  const int* werte = typ == PROPERTY_SCHALE || typ == PROPERTY_ALLGEMEINE_SCHALE ? propertywerte_lesen(property) : nullptr;
  if (!werte || werte[0] < 1) return 0;
  if (propertymaterial_lesen(property) >= 0) return i2f(&werte[1]);
  // The thicknesses of the layers add up: 0.5, 1 and 0.5 make 2.
  double dicke = 0;
  for (const Laminatlage& l : lagen_lesen(property)) dicke += l.dicke;
  return dicke;
}

Querschnitt querschnitt_lesen(int property, double radius) { return querschnitt_lesen(propertywerte_lesen(property), radius); }

// {n, kind, values, orientation vector}
Querschnitt querschnitt_lesen(const int* werte, double radius) {
  const int art = werte && werte[0] > 0 ? werte[1] : 0, anzahl = querschnittswerte(art);
  Querschnitt q;
  // A general section needs 1 + 5 + 3 = 9 values, a circle 5, a pipe 6; shorter arrays give an
  // empty section. The orientation is read before the kind is checked, so an unknown kind keeps
  // it.
  if (!werte || werte[0] < 1 + anzahl + 3) return q;
  const float* wert = reinterpret_cast<const float*>(werte + 2);
  q.orientierung = vektor(wert + anzahl);
  if (art < QUERSCHNITT_ALLGEMEIN || art > QUERSCHNITT_ROHR) return q;
  q.art = art;
  q.werte = {wert, static_cast<std::size_t>(anzahl)};
  if (art == QUERSCHNITT_ALLGEMEIN) {
    q.A = wert[0], q.I11 = wert[1], q.I12 = wert[2], q.I22 = wert[3], q.J = wert[4];
    return q;
  }
  // A given radius replaces the outer one; the wall and werte stay as stored.
  q.radius = radius > 0 ? radius : wert[0];
  q.wand = art == QUERSCHNITT_ROHR ? wert[1] : 0;
  // Radius 10 with wall 2 leaves 8 inside: A = pi * (100 - 64), about 113.1, and I11 = pi / 4 *
  // (10000 - 4096), about 4637.
  const double innen = art == QUERSCHNITT_ROHR ? q.radius - q.wand : 0;
  q.A = std::numbers::pi * (q.radius * q.radius - innen * innen);
  q.I11 = q.I22 = std::numbers::pi / 4 * (std::pow(q.radius, 4) - std::pow(innen, 4));
  q.J = 2 * q.I11;
  return q;
}

}  // namespace korvex
