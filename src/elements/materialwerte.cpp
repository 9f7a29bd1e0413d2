/*
 * Turns the material tables of a model into the numbers an element needs at one of its points.
 * Node temperatures are first interpolated to the point, and that value then picks or blends the
 * table rows for density, thermal expansion and other properties. Separate lookups read a table's
 * kind or reduce an elastic law to two constants. Topology optimisation scales a finished material
 * matrix by the local density. It relies on the marks in laufzustand.optimierung_je_property, so
 * optimierte_properties_bestimmen has to run before anything asks for them.
 */
#include "elements/materialwerte.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "elements/aufbauart.h"
#include "elements/formfunktionen.h"
#include "model/arbeitsfelder.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/material.h"
#include "model/property.h"
#include "model/randbedingung.h"
#include "model/text.h"
#include "model/topologie.h"

namespace korvex {

namespace {

bool wird_optimiert(int property, int typ) {
  const std::vector<int>& typen = laufzustand.optimierung_je_property;
  // The list is indexed by property number. A property past its end counts as not optimised, so an
  // empty list answers no.
  return property < static_cast<int>(typen.size()) && typen[property] == typ;
}

// Sum of a node value over the element's shape functions at a point.
template <class Wert>
double interpolieren(int dimension, const int* knoten, double xi, double eta, double zeta, Wert knotenwert) {
  double summe = 0;
  for (int k = 0; k < knoten[0]; ++k) {
    // n starts at 0 because lokale_formfunktionen leaves its outputs alone for a shape it doesn't
    // know; such a node then adds nothing.
    double n = 0, dxi, deta, dzeta;
    lokale_formfunktionen(dimension, knoten[0], k, xi, eta, zeta, &n, &dxi, &deta, &dzeta);
    summe += n * *knotenwert(knoten[k + 1]);
  }
  return summe;
}

// The functions of an element with nodes between its corners are negative in places: full corners with empty middles would be
// less than nothing. The mean of all its nodes is the density whose volume the optimisation counts.
double optimierungsdichte(int dimension, int element, const int* knoten, double xi, double eta, double zeta) {
  // At the centre of an 8-node quadrilateral the corner functions are -1/4 and the middle ones
  // 1/2: corners at 1 and middles at 0 would sum to -1, while the mean gives 0.5. The mean ignores
  // the point, so the density is constant over such an element.
  if (!hat_kantenmitten(elementtyp_lesen(element))) return interpolieren(dimension, knoten, xi, eta, zeta, knotenoptimierung);
  double summe = 0;
  for (int k = 1; k <= knoten[0]; ++k) summe += static_cast<double>(*knotenoptimierung(knoten[k]));
  return summe / knoten[0];
}

}  // namespace

double zeilentemperatur(const int* tabelle, int breite, int zeile) {
  const auto geschrieben = [=](int i) { return i2f(tabelle + 2 + i * breite + breite - 1); };
  if (geschrieben(zeile) != keine_temperatur) return geschrieben(zeile);
  const int zeilen = materialzeilen(tabelle, breite);
  int naechste = 0;
  while (naechste < zeilen && geschrieben(naechste) == keine_temperatur) ++naechste;
  // With rows (7.8) (7.0, 100) naechste is 1 and 100 > 0, so row 0 gets 0. With (7.0, -50) it gets
  // keine_temperatur, as does a table in which no row names a temperature.
  const bool unter_allen = zeile < naechste && (naechste == zeilen || geschrieben(naechste) <= 0);
  return unter_allen ? keine_temperatur : 0;
}

void materialzeile_bestimmen(const int* tabelle, int breite, double temperatur, double* werte) {
  const int zeilen = materialzeilen(tabelle, breite);
  const int* zeile = tabelle + 2;
  const auto T = [=](int i) { return zeilentemperatur(tabelle, breite, i); };
  int i = 0;
  double b = 0;
  // Rows must ascend in temperature. Taking the last row here with b = 0 also bounds the search
  // below, which ends at the last row at the latest.
  if (zeilen > 1 && temperatur > T(zeilen - 1)) {
    i = zeilen - 1;
  } else if (zeilen > 1 && temperatur >= T(0)) {
    while (temperatur > T(i + 1)) ++i;
    const double spanne = T(i + 1) - T(i);
    // Two first rows at the same temperature have no span to divide by; the first of them holds.
    b = spanne > 0 ? (temperatur - T(i)) / spanne : 0;
  }
  zeile += i * breite;
  for (int j = 0; j + 1 < breite; ++j) {
    werte[j] = i2f(zeile + j);
    // The next row is read only for b > 0, which never happens in the last row. Halfway between
    // 7.8 and 7.0, b = 0.5 gives 7.4.
    if (b > 0) werte[j] = (1 - b) * werte[j] + b * i2f(zeile + breite + j);
  }
}

int elastizitaet_bestimmen(int material) {
  const int* tabelle = material > 0 ? materialwerte_lesen(material, MATERIAL_ELASTIZITAET) : nullptr;
  return tabelle ? tabelle[1] : 0;
}

bool elastizitaet_haengt_an_temperatur(int material) {
  const int* tabelle = materialwerte_lesen(material, MATERIAL_ELASTIZITAET);
  return tabelle && materialzeilen(tabelle, elastizitaetsbreite(tabelle[1])) > 1;
}

bool querkontraktion_moeglich(float nu, float e1, float e2) {
  return nu <= std::sqrt(std::abs(static_cast<double>(e1)) / std::abs(static_cast<double>(e2)));
}

float orthotrope_reserve(const float* w) {
  const float e1 = w[0], e2 = w[1], e3 = w[2], nu12 = w[3], nu13 = w[4], nu23 = w[5];
  // With equal moduli and one ratio nu this is 1 - 3 nu² - 2 nu³: 0.676 at 0.3, and 0 at 0.5, the
  // incompressible limit.
  return 1 - nu12 * nu12 * e2 / e1 - nu13 * nu13 * e3 / e1 - nu23 * nu23 * e3 / e2 - 2 * nu12 * nu13 * nu23 * e3 / e1;
}

Isotroper_ersatz isotroper_ersatz(int material) {
  const int* tabelle = materialwerte_lesen(material, MATERIAL_ELASTIZITAET);
  if (!tabelle) return {0, 0, true};
  const int art = tabelle[1];
  double w[9] = {};
  // Copies the first row without its temperature; the widest kind fills all nine places.
  std::transform(tabelle + 2, tabelle + 1 + elastizitaetsbreite(art), w, integer2float);
  if (art == ISOTROP) return {w[0], w[1], true};
  if (art == NEO_HOOKE) {
    // k is the bulk and g the shear modulus at small strains. The row (0.5, 0.02) gives k = 100
    // and g = 1, hence e = 2.99 and nu = 0.495.
    const double k = 2 / w[1], g = 2 * w[0];
    return {9 * k * g / (3 * k + g), (3 * k - 2 * g) / (6 * k + 2 * g), false};
  }
  const double e = w[0], nu = w[art == LAMINA ? 2 : 3], g = e / (2 * (1 + nu));
  const double isotrop[] = {e, e, e, nu, nu, nu, g, g, g};
  constexpr double gerundet = 1e-3;  // constants of a deck have few digits
  const auto gleich = [](double a, double b) { return std::abs(a - b) <= gerundet * std::abs(b); };
  // Nine constants count as isotropic only if g fits too: for e = 210000 and nu = 0.3 it is 80769,
  // so 80800 passes and 81000 doesn't.
  if (art == INGENIEURKONSTANTEN && std::equal(w, w + 9, isotrop, gleich)) return {e, nu, true};
  constexpr double groesste = 0.49;  // along an axis the ratio may be larger than any isotropic one
  return {e, std::clamp(nu, -groesste, groesste), false};
}

void strukturdichte(int material, double temperatur, double* dichte) {
  const int* tabelle = materialwerte_lesen(material, MATERIAL_DICHTE);
  *dichte = 0;
  if (tabelle && tabelle[1] == 1) materialzeile_bestimmen(tabelle, 2, temperatur, dichte);
}

int ausdehnung_bestimmen(int material, double temperatur, double* dehnung) {
  std::fill_n(dehnung, 3, 0.);
  // Strains are measured from temperature 0, so nothing expands there.
  const bool warm = temperatur != 0 && !kleine_bewegung();
  const int* tabelle = warm ? materialwerte_lesen(material, MATERIAL_AUSDEHNUNG) : nullptr;
  if (!tabelle || tabelle[1] < 1 || tabelle[1] > 2) return 0;
  const bool orthotrop = tabelle[1] == 2;
  materialzeile_bestimmen(tabelle, orthotrop ? 4 : 2, temperatur, dehnung);
  if (!orthotrop) dehnung[1] = dehnung[2] = dehnung[0];
  // The coefficient at this temperature multiplies the whole way from 0: 1.2e-5 at 100 gives
  // 1.2e-3.
  for (int i = 0; i < 3; ++i) dehnung[i] *= temperatur;
  return 1;
}

int plastisch(int material) {
  const int* tabelle = material > 0 ? materialwerte_lesen(material, MATERIAL_PLASTIZITAET) : nullptr;
  return tabelle && tabelle[1] <= KINEMATISCHE_VERFESTIGUNG ? tabelle[1] : 0;
}

double stuetzstellentemperatur(int dimension, const int* knoten, double xi, double eta, double zeta) {
  return aufbau_mit_temperatur() ? interpolieren(dimension, knoten, xi, eta, zeta, knotentemperatur) : 0;
}

void optimierte_properties_bestimmen() {
  std::vector<int>& typen = laufzustand.optimierung_je_property;
  // Property numbers start at 1, hence the extra place. Refilling with 0 drops the marks of an
  // earlier call.
  typen.assign(property_anzahl() + 1, 0);
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    const int typ = randbedingungstyp_lesen(i);
    if (typ != R_TOPOLOGIEOPTIMIERUNG && typ != R_RADIUSOPTIMIERUNG) continue;
    // The two conditions keep the property number in different words. Each property has one mark,
    // so the last condition that names it wins.
    const int property = randbedingungen_lesen(i)[typ == R_TOPOLOGIEOPTIMIERUNG ? 4 : 3];
    if (property > 0 && property <= property_anzahl()) typen[property] = typ;
  }
}

bool radius_wird_optimiert(int property) { return wird_optimiert(property, R_RADIUSOPTIMIERUNG); }

void materialmatrix_bei_topologie_optimierung(int dimension, int element, const int* knoten, double xi, double eta, double zeta,
                                              double* matrix) {
  if (!wird_optimiert(elementproperty_lesen(element), R_TOPOLOGIEOPTIMIERUNG)) return;
  const double s = optimierungsdichte(dimension, element, knoten, xi, eta, zeta);
  const int eintraege = dimension == 2 ? 25 : 36;
  // s = 0 leaves a hundredth, so an empty region still has some stiffness and its equations stay
  // solvable; s = 0.5 gives 0.505.
  for (int i = 0; i < eintraege; ++i) matrix[i] *= s + (1 - s) / 100;
}

}  // namespace korvex
