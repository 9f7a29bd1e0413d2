/*
 * Reads viscosity, density and flow resistance from the property and material tables.
 * fluidmaterial finds the material of a property first; erster_wert then takes a single value from
 * one of its tables, or 0 where that is missing or too short.
 */
#include "elements/fluidwerte.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "elements/materialwerte.h"
#include "model/einstellungen.h"
#include "model/material.h"
#include "model/property.h"

namespace korvex {

namespace {

constexpr int ISO = 1;
enum Schichtwort { SCHICHT_MATERIAL = 3, SCHICHT_WINKEL = 4 };

double erster_wert(int material, int block) {
  const int* tabelle = material > 0 ? materialwerte_lesen(material, block) : nullptr;
  return tabelle && tabelle[0] >= 2 ? static_cast<double>(integer2float(tabelle[2])) : 0;
}

}  // namespace

// A negative material number marks a layered section, whose values name the material; werte[0]
// tells how far they reach.
int fluidmaterial(int property) {
  const int material = propertymaterial_lesen(property), *werte = propertywerte_lesen(property);
  return material >= 0 ? material : werte && werte[0] >= SCHICHT_MATERIAL ? werte[SCHICHT_MATERIAL] : 0;
}

double fluid_viskositaet(int material) { return erster_wert(material, MATERIAL_PLASTIZITAET); }
double fluid_dichte(int material) { return erster_wert(material, MATERIAL_DICHTE); }

double groesster_druckfaktor() {
  double faktor = 0;
  for (int p = 1; p <= property_anzahl(); ++p)
    if (propertyphysik_lesen(p) & PHYSIK_FLUID)
      faktor = std::max(faktor, charakteristische_dichte() / fluid_dichte(fluidmaterial(p)));
  return faktor;
}

int fluid_permeabilitaet(int material, int property, double* R) {
  constexpr double kaelter_als_alles = -273;
  std::fill_n(R, 6, 0.);
  const int* tabelle = material > 0 ? materialwerte_lesen(material, MATERIAL_PERMEABILITAET) : nullptr;
  if (!tabelle) return 0;
  double K[3];
  const bool iso = tabelle[1] == ISO;
  materialzeile_bestimmen(tabelle, iso ? 2 : 4, kaelter_als_alles, K);
  if (iso) {
    std::fill_n(R, 3, 1 / K[0]);
    return 1;
  }
  const int* werte = propertywerte_lesen(property);
  const bool gedreht = propertymaterial_lesen(property) < 0 && werte && werte[0] >= SCHICHT_WINKEL;
  const double winkel = gedreht ? static_cast<double>(integer2float(werte[SCHICHT_WINKEL])) * std::numbers::pi / 180 : 0;
  const double c = std::cos(winkel), s = std::sin(winkel);
  // The permeabilities are turned by the angle of the layer, then inverted as a 2 x 2 matrix. K =
  // 4 and 1 at 45 degrees give x = y = 2.5 and xy = 1.5, hence det = 4, R[0] = R[1] = 0.625 and
  // R[3] = -0.375.
  const double x = K[0] * c * c + K[1] * s * s, y = K[0] * s * s + K[1] * c * c, xy = (K[0] - K[1]) * s * c,
               det = x * y - xy * xy;
  R[0] = y / det, R[1] = x / det, R[3] = -xy / det;
  R[2] = K[2];  // a resistance in itself: decks are written for it
  return 1;
}

}  // namespace korvex
