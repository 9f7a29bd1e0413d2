/*
 * Builds an element's conduction matrix and right-hand side for the temperatures themselves, not
 * for their increments, in static runs and in time steps. The element's dimension picks one of
 * three point loops, which hand their integration points to a callback that looks up the material
 * at the current temperature and adds conduction and storage. Flowing elements then get
 * convection, split into a symmetric and a skew matrix. Static runs end with a tiny hold on the
 * diagonal, which has to come last because it scales what is already there. The start temperatures
 * must be filled in before the first point is added.
 */
#include "elements/waerme.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "elements/aufbauart.h"
#include "elements/balken.h"
#include "elements/elementfehler.h"
#include "elements/materialwerte.h"
#include "elements/schale_schnitt.h"
#include "elements/stab.h"
#include "elements/stroemung.h"
#include "elements/volumen_material.h"
#include "elements/volumen_punkt.h"
#include "model/arbeitsfelder.h"
#include "model/element.h"
#include "model/material.h"
#include "model/property.h"
#include "model/topologie.h"

namespace korvex {

namespace {

constexpr int BDF2 = 2;

// What an integration point adds: shape functions and their derivatives along the axes of the conductivity.
struct Waermepunkt {
  // Only borrowed: for lines it points to an array that lives for one pass of the loop, so a point
  // must be used up inside the callback.
  const double* n;
  double dn[20][3] = {};
  double dv = 0;      // its length, area or volume
  double winkel = 0;  // by which all layers of a shell are turned
};

// Sums over layers, which conduct side by side in the plane: 1 mm with 200 and 3 mm with 40 W/(m
// K) give 0.2 + 0.12 = 0.32 W/K.
struct Waermewerte {
  double leitung[3] = {}, schraeg = 0, speicher = 0;  // conductivity, density x capacity; both times the cross-section

  void hinzufuegen(int material, double temperatur, double querschnitt, double winkel, bool mit_speicher) {
    double k[3], dichte = 0;
    temperatur_waermeleitfaehigkeit(material, temperatur, k);
    const double c = std::cos(winkel * std::numbers::pi / 180), s = std::sin(winkel * std::numbers::pi / 180);
    // Turns the conductivity tensor about the normal. With k = 4 and 1 at 30 degrees this gives
    // 3.25 and 1.75, whose sum stays 5, and 1.30 for `schraeg`.
    leitung[0] += querschnitt * (k[0] * c * c + k[1] * s * s);
    leitung[1] += querschnitt * (k[0] * s * s + k[1] * c * c);
    leitung[2] += querschnitt * k[2];
    schraeg += querschnitt * (k[0] - k[1]) * c * s;  // along one axis from a gradient along the other
    if (!mit_speicher) return;
    strukturdichte(material, temperatur, &dichte);
    speicher += querschnitt * dichte * temperatur_waermekapazitaet(material, temperatur);
  }
};

struct Waermeelement {
  int typ, property, anzahl;
  bool stroemt;
  const int* knoten;
  Waermeschritt schritt;
  double ausgang[20];  // T'

  // A static run needs density and capacity only where something flows, since the stream carries
  // heat even when nothing changes in time.
  bool mit_speicher() const { return !schritt.stationaer || stroemt; }

  // Takes the material at the latest nodal temperatures, not at `ausgang`, so a matrix built again
  // in an iteration follows the temperature. Solids get the cross-section 1, because their `dv` is
  // already a volume.
  Waermewerte werte(const double* n, double winkel = 0) const {
    double temperatur = 0;
    for (int k = 0; k < anzahl; ++k) temperatur += n[k] * static_cast<double>(*knotentemperatur(knoten[k + 1]));
    Waermewerte w;
    if (ist_schale(typ)) {
      schichten_durchlaufen(property, [&](const Schicht& s) {
        w.hinzufuegen(s.material, temperatur, s.oben - s.unten, winkel + s.winkel, mit_speicher());
      });
      return w;
    }
    const double querschnitt = typ == E_STAB ? zugstabflaeche(property) : typ == E_BALKEN ? balkenflaeche(property) : 1;
    w.hinzufuegen(propertymaterial_lesen(property), temperatur, querschnitt, 0, mit_speicher());
    return w;
  }
};

// K and C may be the same array, so both are only added to. The storage term goes into the matrix
// and, times the start temperature, into f: an element that keeps its temperature stores nothing.
void punkt_einrechnen(const Waermeelement& e, const Waermepunkt& p, double* K, double* C, double* f) {
  const Waermewerte w = e.werte(p.n, p.winkel);
  const double speicher = e.schritt.stationaer ? 0 : w.speicher / e.schritt.dt;
  for (int a = 0; a < e.anzahl; ++a)
    for (int b = 0; b < e.anzahl; ++b) {
      double leitung = w.schraeg * (p.dn[a][0] * p.dn[b][1] + p.dn[a][1] * p.dn[b][0]);
      for (int i = 0; i < 3; ++i) leitung += w.leitung[i] * p.dn[a][i] * p.dn[b][i];
      const double traegheit = speicher * p.n[a] * p.n[b];
      K[a * e.anzahl + b] += leitung * p.dv;
      C[a * e.anzahl + b] += traegheit * p.dv;
      f[a] += traegheit * e.ausgang[b] * p.dv;
    }
}

// How much of an element's length a balance has to look upstream, by its Peclet number: along a line the nodes are then exact.
double gegen_den_strom(double peclet) { return peclet < 1e-3 ? peclet / 3 : 1 / std::tanh(peclet) - 1 / peclet; }

// The fluid takes its heat along: rho c v grad T. Where it is faster than conduction evens out, only what comes with the stream
// counts; and a static run lets it pass a few elements per iteration.
void mitfuehren(const Waermeelement& e, int element, double* K, double* S, double* f) {
  Stroemungselement s;
  if (!stroemungselement_lesen(element, &s)) return;
  const double U = charakteristische_geschwindigkeit(), L = charakteristische_laenge(), rate = U / L;
  const double traegheit = e.schritt.stationaer ? 0 : 1 / e.schritt.dt;
  for (int i = 0; i < s.punktzahl; ++i) {
    const Stroemungspunkt& p = s.punkte[i];
    const Waermewerte w = e.werte(p.n);
    // The flow point is dimensionless: L to the power of the dimension restores the volume, and
    // `rate` turns velocity times gradient into 1/s.
    const double speicher = w.speicher * p.dv * std::pow(L, elementgestalt(e.typ).dimension);
    Vektor u{};
    for (int k = 0; k < e.anzahl; ++k) u = u + p.n[k] * s.a[k];
    double A[stroemungsknoten], strom = 0;
    for (int k = 0; k < e.anzahl; ++k) {
      A[k] = rate * punktprodukt(u, p.dn[k]);
      strom += std::abs(A[k]);
    }
    // For a line of length h this is u h rho c / 2k, as `strom` is then 2u/h. With u = 2 and h =
    // 0.1, `strom` is 40; a Peclet number of 2 gives 0.537 and tau = 0.0134 s, where pure
    // upwinding would give 0.025 s. The lower bounds keep fluid at rest or without conductivity
    // from dividing by zero.
    const double peclet = U * U * punktprodukt(u, u) * w.speicher / (std::max(w.leitung[0], 1e-30) * std::max(strom, 1e-30));
    const double tau = strom > 0 ? gegen_den_strom(peclet) / strom : 0, anlauf = e.schritt.stationaer ? rate / s.schritt : 0;
    for (int a = 0; a < e.anzahl; ++a)
      for (int b = 0; b < e.anzahl; ++b) {
        // `zurueck` and `dort` are `mit` and `hier` with a and b exchanged. Half the sum is
        // symmetric and goes to K, half the difference is skew and goes to S; K + S gives back the
        // full unsymmetric term.
        const double mit = speicher * (p.n[a] + tau * A[a]) * A[b], zurueck = speicher * (p.n[b] + tau * A[b]) * A[a];
        const double hier = speicher * tau * traegheit * A[a] * p.n[b], dort = speicher * tau * traegheit * A[b] * p.n[a];
        // Exists in static runs only, and stands in K and f alike. It holds back the change per
        // iteration and cancels once the temperature no longer changes.
        const double masse = speicher * anlauf * p.n[a] * p.n[b];
        K[a * e.anzahl + b] += (mit + zurueck + hier + dort) / 2 + masse;
        S[a * e.anzahl + b] += (mit - zurueck + hier - dort) / 2;
        f[a] += (hier + masse) * e.ausgang[b];
      }
  }
}

// A part that no temperature is prescribed for keeps the one that it has. In others that would draw at all nodes of a good
// conductor together, as hard as thin insulation heats it.
void stationaer_halten(const Waermeelement& e, double* K, double* f) {
  constexpr double anteil = 1e-9;
  // The first node decides for the whole element. Without a list of heated nodes every element is
  // held.
  if (!laufzustand.erwaermt.empty() && laufzustand.erwaermt[e.knoten[1]]) return;
  for (int a = 0; a < e.anzahl; ++a) {
    double& diagonale = K[a * (e.anzahl + 1)];
    // Uses the diagonal before it grows, so that both sides gain the same share and the current
    // temperature still fits: 50 at 300 degrees adds 1.5e-5 to f and 5e-8 to the diagonal.
    f[a] += anteil * diagonale * e.ausgang[a];
    diagonale *= 1 + anteil;
  }
}

// ---- Points of lines, surfaces and solids; f(Waermepunkt), false where the element has no size.

template <class F>
bool linienpunkte(const Waermeelement& e, F f) {
  const double l = laenge(knotenort(e.knoten[2]) - knotenort(e.knoten[1]));
  if (!(l > 0)) return false;
  for (int i = 0; i < 2; ++i) {
    double xi = 0, gewicht = 0;
    stab_stuetzstellen(i, 2, &xi, &gewicht);
    const double n[] = {1 - xi, xi};
    f(Waermepunkt{n, {{-1 / l}, {1 / l}}, gewicht * l});
  }
  return true;
}

// Storage multiplies two shape functions, which is of degree 2 in a triangle with three nodes and
// 4 in one with six, so it needs more points than the gradients do.
constexpr int flaechenpunkte_anzahl(int knoten) { return knoten == 3 ? 3 : knoten == 4 ? 4 : knoten == 6 ? 7 : 9; }

template <class F>
bool flaechenpunkte(const Waermeelement& e, F f) {
  const Punkttabelle& t = schalen_punkttabelle(e.anzahl, flaechenpunkte_anzahl(e.anzahl));
  for (int i = 0; i < t.punkte; ++i) {
    Vektor g1{}, g2{};
    for (int k = 0; k < e.anzahl; ++k) {
      const Vektor ort = knotenort(e.knoten[k + 1]);
      g1 = g1 + t.dn[i][k][0] * ort;
      g2 = g2 + t.dn[i][k][1] * ort;
    }
    const Vektor normale = kreuzprodukt(g1, g2);
    const double flaeche = laenge(normale);
    if (!(flaeche > 0)) return false;
    const Vektor n = 1 / flaeche * normale, e1 = flaechenachse(n), e2 = kreuzprodukt(n, e1);
    Waermepunkt p{t.n[i], {}, t.gewicht[i] * flaeche, schichtbezug(e.property, e1, e2)};
    for (int k = 0; k < e.anzahl; ++k) {
      // Avoids inverting the 3 x 2 Jacobian. With g1 = 2 e1 and g2 = 3 e2 the area factor is 6; a
      // slope of 1 along the first coordinate gives d = 0.5 e2, hence 1/2 along e1. The derivative
      // along the normal stays 0.
      const Vektor d = 1 / flaeche * (t.dn[i][k][0] * g2 - t.dn[i][k][1] * g1);  // the gradient, turned by 90 degrees
      p.dn[k][0] = punktprodukt(d, e2);
      p.dn[k][1] = -punktprodukt(d, e1);
    }
    f(p);
  }
  return true;
}

template <class F>
bool volumenpunkte(int element, F f) {
  Volumenelement v;
  volumenelement_lesen(element, &v);
  const Punkttabelle& t = solid_punkttabelle(v.anzahl, elementgestalt(v.typ).punkte);
  Achsenmatrix achsen;
  // Without a material system `achsen` stays unset, which is why the loop below tests for the
  // system too.
  if (v.koordinatensystem) achsen_bestimmen(v.koordinatensystem, achsen);
  for (int i = 0; i < t.punkte; ++i) {
    Waermepunkt p{t.n[i]};
    mit_knotenzahl(v.anzahl, [&]<int N>() { p.dv = globale_ableitungen<N>(v, t, i, p.dn); });
    if (!(p.dv > 0)) return false;
    for (int k = 0; v.koordinatensystem && k < v.anzahl; ++k) {
      // A copy, because the components are overwritten one by one. Turning the gradients into the
      // material axes spares turning the conductivity.
      const Vektor d = vektor(p.dn[k]);
      for (int a = 0; a < 3; ++a) p.dn[k][a] = punktprodukt(vektor(achsen[a]), d);
    }
    f(p);
  }
  return true;
}

// The row of a table with `breite` words, or false when the material has none of these kinds.
bool waermezeile(int material, int block, int arten, double temperatur, double* werte) {
  const int* tabelle = material > 0 ? materialwerte_lesen(material, block) : nullptr;
  if (!tabelle || tabelle[1] < 1 || tabelle[1] > arten) return false;
  const bool orthotrop = tabelle[1] == 2;
  materialzeile_bestimmen(tabelle, orthotrop ? 4 : 2, temperatur, werte);
  if (!orthotrop) werte[1] = werte[2] = werte[0];
  return true;
}

// More than one row is taken as dependence on temperature, even if the rows hold equal values.
bool mehrere_zeilen(int material, int block) {
  const int* tabelle = materialwerte_lesen(material, block);
  return tabelle && materialzeilen(tabelle, block == MATERIAL_WAERMELEITUNG && tabelle[1] == 2 ? 4 : 2) > 1;
}

}  // namespace

Waermeschritt waermeschritt_lesen() {
  // A step of 1 leaves the storage undivided, so the capacity matrix itself comes out.
  if (laufzustand.aufbauart.ruhend) return {false, false, 1};
  // The first step has just one earlier state to start from, so it falls back to the one-step
  // rule.
  const bool zwei = !stationaer() && fluid_zeitdiskretisierung() == BDF2 && zeitschritt_lesen() > 1;
  return {stationaer() != 0, zwei, static_cast<double>(aufbau_schrittweite()) * (zwei ? 2. / 3 : 1)};
}

double ausgangstemperatur(int knoten, const Waermeschritt& schritt) {
  const int z = knotenfreiheitsgradanzahl(knoten);
  const float* T = knotenberechnungsgroessen(knoten) + z - 1;
  if (schritt.stationaer) return T[0];
  // Belongs to the step shortened to 2/3. After 10 and 20 degrees this gives 23.33; reaching 30
  // then means 6.67 / (2/3 dt) = 10 / dt, the true rate. The temperature is the last of the z
  // values of a node, and earlier states follow z places apart.
  return schritt.zwei_zurueck ? (4 * static_cast<double>(T[z]) - static_cast<double>(T[2 * z])) / 3 : T[z];
}

bool waerme_haengt_an_temperatur(int material) {
  return mehrere_zeilen(material, MATERIAL_WAERMELEITUNG) || mehrere_zeilen(material, MATERIAL_WAERMEKAPAZITAET) ||
         mehrere_zeilen(material, MATERIAL_DICHTE);
}

void temperatur_matrix_und_vektor_erzeugen(int element, double* matrix, double* schief, double* vektor) {
  const int* knoten = elementknoten_lesen(element);
  Waermeelement e{elementtyp_lesen(element),
                  elementproperty_lesen(element),
                  knoten[0],
                  stroemungselement(element),
                  knoten,
                  waermeschritt_lesen(),
                  {}};
  std::fill_n(matrix, e.anzahl * e.anzahl, 0.);
  std::fill_n(vektor, e.anzahl, 0.);
  if (schief) std::fill_n(schief, e.anzahl * e.anzahl, 0.);
  for (int k = 0; k < e.anzahl; ++k) e.ausgang[k] = ausgangstemperatur(knoten[k + 1], e.schritt);

  double* speicher = laufzustand.aufbauart.ruhend && schief ? schief : matrix;  // glue is measured without a second matrix
  const auto einrechnen = [&](const Waermepunkt& p) { punkt_einrechnen(e, p, matrix, speicher, vektor); };
  const int dimension = elementgestalt(e.typ).dimension;
  const bool brauchbar = dimension == 1   ? linienpunkte(e, einrechnen)
                         : dimension == 2 ? flaechenpunkte(e, einrechnen)
                                          : volumenpunkte(element, einrechnen);
  // Points before the bad one have already been added, so the matrix is then incomplete and only
  // the reported error tells so.
  if (!brauchbar) elementfehler(element, element_entartet);
  if (brauchbar && schief && e.stroemt) mitfuehren(e, element, matrix, schief, vektor);
  if (e.schritt.stationaer) stationaer_halten(e, matrix, vektor);
}

int temperatur_waermeleitfaehigkeit(int material, double temperatur, double* leitfaehigkeit) {
  std::fill_n(leitfaehigkeit, 3, 0.);
  return waermezeile(material, MATERIAL_WAERMELEITUNG, 2, temperatur, leitfaehigkeit);
}

// Takes the maximum of each direction separately, so the three values may come from different
// rows. With one value per row, `orthotrop * j` is 0 and all directions read the same word.
void hoechste_waermeleitfaehigkeit(int material, double* leitfaehigkeit) {
  std::fill_n(leitfaehigkeit, 3, 0.);
  const int* tabelle = material > 0 ? materialwerte_lesen(material, MATERIAL_WAERMELEITUNG) : nullptr;
  if (!tabelle) return;
  const bool orthotrop = tabelle[1] == 2;
  const int breite = orthotrop ? 4 : 2;
  for (int i = 0; i < materialzeilen(tabelle, breite); ++i)
    for (int j = 0; j < 3; ++j)
      leitfaehigkeit[j] =
          std::max(leitfaehigkeit[j], static_cast<double>(integer2float(tabelle[2 + i * breite + orthotrop * j])));
}

double temperatur_waermekapazitaet(int material, double temperatur) {
  // Without a usable table the 1 remains. Three places are needed because `waermezeile` also
  // copies a single value into the other two.
  double c[3] = {1};
  waermezeile(material, MATERIAL_WAERMEKAPAZITAET, 1, temperatur, c);
  return c[0];
}

}  // namespace korvex
