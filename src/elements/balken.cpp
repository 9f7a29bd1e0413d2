#include "elements/balken.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <numeric>

#include "elements/aufbauart.h"
#include "elements/materialwerte.h"
#include "elements/mitdrehung.h"
#include "elements/stab.h"
#include "elements/strukturelement.h"
#include "model/arbeitsfelder.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/material.h"
#include "model/property.h"
#include "model/text.h"
#include "model/vektor.h"

namespace korvex {

namespace {

struct Querschnitt {
  double A = 0, I11 = 0, I12 = 0, I22 = 0, J = 0;
  double radius = 0;  // 0 for a general section
  Vektor orientierung{};
};

// {n, kind, values, orientation vector}. radius > 0 replaces that of the section.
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

struct Balken {
  int material;
  Querschnitt q;
  double laenge;
  double R[3][3];  // e1, e2, e3
};

bool balken_lesen(int element, double radius, Balken* b) {
  const int *knoten = elementknoten_lesen(element), property = elementproperty_lesen(element);
  b->material = propertymaterial_lesen(property);
  b->q = querschnitt_lesen(property, radius);
  const Vektor balken = knotenort(knoten[2]) - knotenort(knoten[1]);
  const Vektor senkrecht = kreuzprodukt(balken, b->q.orientierung);
  b->laenge = laenge(balken);
  if (!(b->laenge > 0 && laenge(senkrecht) > 0 && b->q.A > 0)) return false;
  const Vektor e1 = 1 / b->laenge * balken, e3 = 1 / laenge(senkrecht) * senkrecht;
  double* R = b->R[0];
  for (const Vektor& e : {e1, kreuzprodukt(e3, e1), e3}) *R++ = e.x, *R++ = e.y, *R++ = e.z;
  return elastizitaet_bestimmen(b->material) == ISOTROP;
}

// A radius of its own is what the optimisation proposes for the element.
double vorgeschlagener_radius(int element) {
  return radius_optimierung() && radius_wird_optimiert(elementproperty_lesen(element)) ? *element_optimierungsradius(element) : 0;
}

// K in local axes. Bending couples (v, slope v') and (w, slope w') of both ends; a rotation about e2 is the slope -w'.
void lokale_steifigkeit(const Balken& b, double temperatur, double (&K)[12][12]) {
  constexpr double biegung[4][4] = {{12, 6, -12, 6}, {6, 4, -6, 2}, {-12, -6, 12, -6}, {6, 2, -6, 4}};
  constexpr int stelle[2][4] = {{1, 5, 7, 11}, {2, 4, 8, 10}};
  double elastisch[2];  // E, nu
  const int* tabelle = materialwerte_lesen(b.material, MATERIAL_ELASTIZITAET);
  materialzeile_bestimmen(tabelle, elastizitaetsbreite(ISOTROP), temperatur, elastisch);
  const double E = elastisch[0], G = E / (2 * (1 + elastisch[1])), L = b.laenge;
  const double I[2][2] = {{b.q.I22, b.q.I12}, {b.q.I12, b.q.I11}};
  std::fill_n(K[0], 144, 0.);
  for (int i = 0; i < 2; ++i)
    for (int j = 0; j < 2; ++j) {
      K[6 * i][6 * j] = (i == j ? 1 : -1) * E * b.q.A / L;
      K[6 * i + 3][6 * j + 3] = (i == j ? 1 : -1) * G * b.q.J / L;
    }
  for (int ebene = 0; ebene < 2; ++ebene)
    for (int andere = 0; andere < 2; ++andere)
      for (int i = 0; i < 4; ++i)
        for (int j = 0; j < 4; ++j) {
          const double hebel_i = i % 2 ? ebene ? -L : L : 1, hebel_j = j % 2 ? andere ? -L : L : 1;
          K[stelle[ebene][i]][stelle[andere][j]] = E * I[ebene][andere] / (L * L * L) * biegung[i][j] * hebel_i * hebel_j;
        }
}

// The displacements of both ends in the axes of the beam.
struct Endverschiebungen {
  double werte[12] = {};
  Balkenverformung verformung;  // of a beam that turns: all that is not 0 in its own axes, and how it comes about
};

constexpr int verformungsstelle[] = {6, 5, 11, 4, 10, 9};  // of each Balkenverformungswert

Endverschiebungen endverschiebungen_bestimmen(int element, const Balken& b, const double* verschiebungen) {
  Endverschiebungen u;
  if (aufbau_mit_grossen_wegen()) {
    const Vektor achsen[] = {vektor(b.R[0]), vektor(b.R[1]), vektor(b.R[2])};
    const Stabachse jetzt = stabachse_bestimmen(elementknoten_lesen(element), verschiebungen);
    u.verformung = balkenverformung_bestimmen(achsen, jetzt, verschiebungen);
    for (int i = 0; i < BALKENVERFORMUNGEN; ++i) u.werte[verformungsstelle[i]] = u.verformung[i].wert;
  } else {
    for (int i = 0; i < 12; ++i) u.werte[i] = punktprodukt(vektor(b.R[i % 3]), vektor(verschiebungen + i / 3 * 3));
  }
  return u;
}

// Forces of the ends on the beam, in local axes; a restrained beam that is warm presses outwards.
void endkraefte_bestimmen(const Balken& b, const double (&K)[12][12], double temperatur, const Endverschiebungen& u, double* F) {
  for (int i = 0; i < 12; ++i) F[i] = std::inner_product(K[i], K[i] + 12, u.werte, 0.);
  double waerme;
  zugstab_temperaturdehnung(b.material, temperatur, &waerme);
  const double kraft = K[0][0] * b.laenge * waerme;
  F[0] += kraft;
  F[6] -= kraft;
}

// Each 3 x 3 block becomes R' K R.
void in_globale_achsen_drehen(const Balken& b, const double (&K)[12][12], double* global) {
  double KR[12][12] = {};
  for (int i = 0; i < 12; ++i)
    for (int j = 0; j < 12; ++j)
      for (int k = 0; k < 3; ++k) KR[i][j] += K[i][j / 3 * 3 + k] * b.R[k][j % 3];
  for (int i = 0; i < 12; ++i)
    for (int j = 0; j < 12; ++j) {
      global[12 * i + j] = 0;
      for (int k = 0; k < 3; ++k) global[12 * i + j] += b.R[k][i % 3] * KR[i / 3 * 3 + k][j];
    }
}

// The same for a beam that turns: its forces go with the derivatives of what they work on, which change as well.
void mit_achsen_drehen(const Balkenverformung& v, const double (&K)[12][12], const double* F, double* matrix, double* vektor) {
  constexpr int n = Balkenwert::variablen, variable[] = {0, 1, 2, 3, 4, 5, 0, 1, 2, 6, 7, 8};
  double k[n][n] = {}, f[n] = {};
  for (int a = 0; a < BALKENVERFORMUNGEN; ++a) {
    const double kraft = F[verformungsstelle[a]];
    double zuwachs[n] = {};  // of the force
    for (int b = 0; b < BALKENVERFORMUNGEN; ++b)
      for (int i = 0; i < n; ++i) zuwachs[i] += K[verformungsstelle[a]][verformungsstelle[b]] * v[b].erste[i];
    for (int i = 0; i < n; ++i) {
      f[i] += kraft * v[a].erste[i];
      for (int j = 0; j < n; ++j)
        k[i][j] += v[a].erste[i] * zuwachs[j] + kraft * v[a].zweite[Balkenwert::stelle(std::max(i, j), std::min(i, j))];
    }
  }
  const auto vorzeichen = [](int i) { return i < 3 ? -1 : 1; };  // the way of the second end relative to the first
  for (int i = 0; i < 12; ++i) {
    vektor[i] -= vorzeichen(i) * f[variable[i]];
    for (int j = 0; j < 12; ++j) matrix[12 * i + j] = vorzeichen(i) * vorzeichen(j) * k[variable[i]][variable[j]];
  }
}

void knotenwerte_lesen(int element, double* verschiebungen) {
  const int* knoten = elementknoten_lesen(element);
  for (int k = 0; k < 2; ++k) std::copy_n(knotenberechnungsgroessen(knoten[k + 1]), 6, verschiebungen + 6 * k);
}

double mittentemperatur(int element) { return stuetzstellentemperatur(1, elementknoten_lesen(element), 0.5, 0, 0); }

}  // namespace

double balkenflaeche(int property) { return querschnitt_lesen(property, 0).A; }

void balken_steifigkeit(int element, double* matrix, double* vektor) {
  std::fill_n(matrix, 144, 0.);
  std::fill_n(vektor, 12, 0.);
  Balken b;
  if (!balken_lesen(element, vorgeschlagener_radius(element), &b)) {
    constexpr std::string_view ohne_form = "seine Laenge oder sein Querschnitt ist null, oder er liegt in Orientierungsrichtung";
    return elementfehler(element, elastizitaet_bestimmen(b.material) == ISOTROP ? ohne_form : ohne_elastizitaet);
  }
  const double temperatur = mittentemperatur(element);
  double K[12][12], verschiebungen[12], F[12];
  lokale_steifigkeit(b, temperatur, K);
  knotenwerte_lesen(element, verschiebungen);
  const Endverschiebungen u = endverschiebungen_bestimmen(element, b, verschiebungen);
  endkraefte_bestimmen(b, K, temperatur, u, F);
  if (aufbau_mit_grossen_wegen()) return mit_achsen_drehen(u.verformung, K, F, matrix, vektor);
  in_globale_achsen_drehen(b, K, matrix);
  for (int i = 0; i < 12; ++i)
    for (int k = 0; k < 3; ++k) vektor[i] -= b.R[k][i % 3] * F[i / 3 * 3 + k];
}

void balken_masse(int element, double* matrix) {
  std::fill_n(matrix, 144, 0.);
  Balken b;
  if (!balken_lesen(element, 0, &b)) return;
  double dichte;
  strukturdichte(b.material, 0, &dichte);
  const double laengenmasse = dichte * b.laenge, traegheit[] = {b.q.A, b.q.A, b.q.A, b.q.I11 + b.q.I22, b.q.I11, b.q.I22};
  const bool konzentriert = lumped_massenmatrix() != 0;
  double M[12][12] = {};
  for (int k = 0; k < 2; ++k)
    for (int l = 0; l < 2; ++l) {
      const double anteil = laengenmasse * (konzentriert ? (k == l) / 2. : k == l ? 1. / 3 : 1. / 6);
      for (int d = 0; d < 6; ++d) M[6 * k + d][6 * l + d] = anteil * traegheit[d];
      if (konzentriert) continue;
      M[6 * k + 4][6 * l + 5] = M[6 * k + 5][6 * l + 4] = -anteil * b.q.I12;
    }
  for (const int d : {4, 5, 10, 11})
    if (konzentriert) M[d][d] -= laengenmasse / 3 * b.q.I12;
  in_globale_achsen_drehen(b, M, matrix);
}

void balken_innere_kraefte(int element, double temperatur, const double* verschiebungen, float* kraefte) {
  std::fill_n(kraefte, 12, 0.f);
  Balken b;
  if (!balken_lesen(element, vorgeschlagener_radius(element), &b)) return;
  double K[12][12], F[12];
  lokale_steifigkeit(b, temperatur, K);
  endkraefte_bestimmen(b, K, temperatur, endverschiebungen_bestimmen(element, b, verschiebungen), F);
  for (int i = 0; i < 4; ++i) kraefte[2 * i] = kraefte[2 * i + 1] = static_cast<float>(F[6 + i]);
  for (int i = 4; i < 6; ++i) {
    kraefte[2 * i] = static_cast<float>(-F[i]);
    kraefte[2 * i + 1] = static_cast<float>(F[6 + i]);
  }
}

void balken_elementergebnisse(int art, int nummer, int element, float* werte) {
  constexpr double gauss = 0.2113248654;
  double verschiebungen[12];
  float kraefte[12];
  knotenwerte_lesen(element, verschiebungen);
  balken_innere_kraefte(element, mittentemperatur(element), verschiebungen, kraefte);
  std::fill_n(werte, 6, 0.f);
  const Querschnitt q = querschnitt_lesen(elementproperty_lesen(element), vorgeschlagener_radius(element));
  if (!(q.A > 0)) return;
  double spannung = kraefte[0] / q.A;
  if (q.radius > 0) {
    const double d = art == 1 ? 0.5 : art == 2 ? nummer - 1 : nummer == 1 ? gauss : 1 - gauss;
    const double moment = std::hypot((1 - d) * kraefte[8] + d * kraefte[9], (1 - d) * kraefte[10] + d * kraefte[11]);
    const double biegung = moment * q.radius / q.I11;
    spannung += spannung < -1e-6 * biegung ? -biegung : biegung;  // rounding must not choose the side
    werte[5] = static_cast<float>(kraefte[6] * q.radius / q.J);
  }
  werte[0] = static_cast<float>(spannung);
}

}  // namespace korvex
