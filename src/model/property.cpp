#include "model/property.h"

#include <cmath>
#include <numbers>
#include <vector>

namespace korvex {

namespace {

constexpr int eins = std::bit_cast<int>(1.f), zwei = std::bit_cast<int>(2.f);
constexpr int schalenwerte[] = {2, eins, 5}, stabwerte[] = {1, eins}, ohne_werte[] = {0};
constexpr int massenwerte[] = {1, 0};  // no run takes this one: a guess of 1 would be a tonne
constexpr int balkenwerte[] = {9, QUERSCHNITT_ALLGEMEIN, eins, eins, 0, eins, zwei, 0, 0, eins};

}  // namespace

int property_schreiben(std::string_view name, int typ, int material) {
  const int kopf[8] = {0, 8, typ, material};
  return satz_schreiben(speicher[PROPERTIES], kopf, packname(name));
}

void propertywerte_schreiben(const int* werte) {
  const int letzte = property_anzahl();
  propertysatz(letzte)[5] = static_cast<int>(satzwoerter(speicher[PROPERTIES], letzte).size());
  woerter_schreiben(speicher[PROPERTIES].feld, zaehlfeld(werte));
}

int property_kopieren(int property, std::string_view name) {
  const int* werte = propertywerte_lesen(property);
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
  const int* lagen = propertymaterial_lesen(property) < 0 ? propertywerte_lesen(property) : nullptr;
  for (int i = 3; lagen && i <= lagen[0]; i += 4)
    if (lagen[i] <= 0) return true;
  return propertymaterial_lesen(property) == 0;
}

int propertynummer_bestimmen(std::string_view name) {
  return ersten_suchen(property_anzahl(), [&](int i) { return propertyname(i) == name; });
}

double schalendicke(int property) {
  const int typ = property > 0 ? propertytyp_lesen(property) : 0;
  const int* werte = typ == PROPERTY_SCHALE || typ == PROPERTY_ALLGEMEINE_SCHALE ? propertywerte_lesen(property) : nullptr;
  if (!werte || werte[0] < 1) return 0;
  const int letzte = propertymaterial_lesen(property) < 0 ? werte[0] : 1;
  double dicke = 0;
  for (int i = 1; i <= letzte; i += 4) dicke += i2f(&werte[i]);
  return dicke;
}

// {n, kind, values, orientation vector}
Querschnitt querschnitt_lesen(int property, double radius) {
  constexpr int werte_je_art[] = {0, 5, 1, 2};
  const int* werte = propertywerte_lesen(property);
  const int art = werte && werte[0] > 0 ? werte[1] : 0;
  Querschnitt q;
  if (art < QUERSCHNITT_ALLGEMEIN || art > QUERSCHNITT_ROHR || werte[0] < 1 + werte_je_art[art] + 3) return q;
  const auto wert = [&](int i) -> double { return i2f(werte + 2 + i); };
  const int o = werte_je_art[art];
  q.orientierung = {wert(o), wert(o + 1), wert(o + 2)};
  if (art == QUERSCHNITT_ALLGEMEIN) {
    q.A = wert(0), q.I11 = wert(1), q.I12 = wert(2), q.I22 = wert(3), q.J = wert(4);
    return q;
  }
  q.radius = radius > 0 ? radius : wert(0);
  const double innen = art == QUERSCHNITT_ROHR ? q.radius - wert(1) : 0;
  q.A = std::numbers::pi * (q.radius * q.radius - innen * innen);
  q.I11 = q.I22 = std::numbers::pi / 4 * (std::pow(q.radius, 4) - std::pow(innen, 4));
  q.J = 2 * q.I11;
  return q;
}

}  // namespace korvex
