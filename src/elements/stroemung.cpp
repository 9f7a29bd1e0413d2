#include "elements/stroemung.h"

#include <algorithm>
#include <cmath>

#include "elements/formfunktionen.h"
#include "elements/strukturelement.h"
#include "elements/volumen_punkt.h"
#include "model/arbeitsfelder.h"
#include "model/element.h"
#include "model/material.h"
#include "model/property.h"

namespace korvex {

namespace {

constexpr int DRUCK = 3;

double erster_wert(int material, int block) {
  const int* tabelle = material > 0 ? materialwerte_lesen(material, block) : nullptr;
  return tabelle && tabelle[0] >= 2 ? static_cast<double>(integer2float(tabelle[2])) : 0;
}

// Gradients of linear functions on the corners g[0] to g[2] away from a first one.
struct Kehrwerte {
  double det;
  Vektor gradient[3];

  explicit Kehrwerte(const Vektor* g) : det(spatprodukt(g[0], g[1], g[2])) {
    for (int a = 0; a < 3; ++a) gradient[a] = 1 / det * kreuzprodukt(g[(a + 1) % 3], g[(a + 2) % 3]);
  }
};

// A tetrahedron with nodes on its edges is a flow of eight small ones: where the functions are linear the pressure stays calm.
constexpr int teiltetraeder[8][4] = {{0, 4, 6, 7}, {4, 1, 5, 8}, {6, 5, 2, 9}, {7, 8, 9, 3},
                                     {6, 8, 4, 5}, {6, 8, 5, 9}, {6, 8, 9, 7}, {6, 8, 7, 4}};
struct Teilfunktionen {
  double n[8][4][stroemungsknoten] = {};

  Teilfunktionen() {
    constexpr double nah = 0.58541020, fern = 0.13819660;
    for (int t = 0; t < 8; ++t)
      for (int i = 0; i < 4; ++i)
        for (int k = 0; k < 4; ++k) n[t][i][teiltetraeder[t][k]] = i == k ? nah : fern;
  }
};

bool teilpunkte_bestimmen(Stroemungselement& e, const Vektor* x) {
  static const Teilfunktionen funktionen;
  e.punktzahl = 0;
  for (int t = 0; t < 8; ++t) {
    const int* ecken = teiltetraeder[t];
    const Vektor g[] = {x[ecken[1]] - x[ecken[0]], x[ecken[2]] - x[ecken[0]], x[ecken[3]] - x[ecken[0]]};
    const Kehrwerte w(g);
    if (!(w.det > 0)) return false;
    for (int i = 0; i < 4; ++i) {
      Stroemungspunkt& p = e.punkte[e.punktzahl++];
      p = {funktionen.n[t][i], {}, w.det / 24};
      for (int k = 0; k < 3; ++k) {
        p.dn[ecken[k + 1]] = w.gradient[k];
        p.dn[ecken[0]] = p.dn[ecken[0]] - w.gradient[k];
      }
    }
  }
  return true;
}

// False where the element has no size. The third direction of a surface is its normal: it adds to no gradient.
bool punkte_bestimmen(Stroemungselement& e, const Vektor* x) {
  if (e.typ == E_TETRAEDER10) return teilpunkte_bestimmen(e, x);
  const bool eben = ist_schale(e.typ);
  const Punkttabelle& t =
      eben ? schalen_punkttabelle(e.anzahl, e.anzahl) : solid_punkttabelle(e.anzahl, solid_punktzahl(e.anzahl));
  e.punktzahl = t.punkte;
  for (int i = 0; i < t.punkte; ++i) {
    Vektor g[3] = {};
    for (int k = 0; k < e.anzahl; ++k)
      for (int a = 0; a < 3; ++a) g[a] = g[a] + t.dn[i][k][a] * x[k];
    if (eben) {
      const Vektor normale = kreuzprodukt(g[0], g[1]);
      g[2] = 1 / laenge(normale) * normale;
    }
    const Kehrwerte w(g);
    if (!(w.det > 0)) return false;
    Stroemungspunkt& p = e.punkte[i];
    p.n = t.n[i];
    p.dv = t.gewicht[i] * w.det;
    for (int k = 0; k < e.anzahl; ++k) {
      p.dn[k] = t.dn[i][k][0] * w.gradient[0] + t.dn[i][k][1] * w.gradient[1];
      if (!eben) p.dn[k] = p.dn[k] + t.dn[i][k][2] * w.gradient[2];
    }
  }
  return true;
}

// How often per unit of time the stream and diffusion cross the element.
struct Raten {
  double strom = 0, diffusion = 0;
};
Raten raten_bestimmen(const Stroemungselement& e, const Vektor& a) {
  Raten r;
  double volumen = 0;
  for (int i = 0; i < e.punktzahl; ++i) {
    const Stroemungspunkt& p = e.punkte[i];
    volumen += p.dv;
    for (int k = 0; k < e.anzahl; ++k) {
      r.strom += p.dv * std::abs(punktprodukt(a, p.dn[k]));
      r.diffusion += p.dv * e.viskositaet * punktprodukt(p.dn[k], p.dn[k]);
    }
  }
  return {r.strom / volumen, r.diffusion / volumen};
}

// What the time step starts from, by its order: du/dt = (u - sum of weight x u of the step so many back) / (part x step).
struct Zeitformel {
  double anteil, gewicht[3];
};
constexpr Zeitformel zeitformeln[] = {{1, {1, 0, 0}}, {2. / 3, {4. / 3, -1. / 3, 0}}, {6. / 11, {18. / 11, -9. / 11, 2. / 11}}};

// The first steps have no more than one or two behind them.
const Zeitformel& zeitformel() {
  return zeitformeln[std::clamp(std::min(fluid_zeitdiskretisierung(), zeitschritt_lesen()), 1, 3) - 1];
}

Vektor geschwindigkeit_zuvor(int knoten) {
  const int z = knotenfreiheitsgradanzahl(knoten);
  const float* u = knotenstroemungsgroessen(knoten);
  Vektor summe{};
  for (int schritt = 1; schritt <= 3; ++schritt)
    if (const double g = zeitformel().gewicht[schritt - 1]; g != 0) summe = summe + g * vektor(u + schritt * z);
  return summe;
}

// Sums over the points of an element, by two of its nodes.
using Paarsumme = double[stroemungsknoten][stroemungsknoten];

struct Elementsummen {
  Paarsumme impuls = {}, strom = {}, druck = {}, volumen[3] = {};
};

void paare_einrechnen(const Stroemungselement& e, const Stroemungspunkt& p, const double* A, Elementsummen& s) {
  const double rate = 1 / e.schritt;
  const auto beteiligt = [&](int k) { return p.n[k] != 0 || !(p.dn[k] == Vektor{}); };  // else in another part of the element
  for (int a = 0; a < e.anzahl; ++a)
    for (int b = beteiligt(a) ? 0 : a + 1; b <= a; ++b) {
      if (!beteiligt(b)) continue;
      const Vektor &da = p.dn[a], &db = p.dn[b];
      const double diffusion = punktprodukt(da, db), links = p.n[a] * A[b], rechts = A[a] * p.n[b];
      s.impuls[a][b] += p.dv * (rate * p.n[a] * p.n[b] + (links + rechts) / 2 + e.tau * A[a] * A[b] + e.viskositaet * diffusion);
      s.strom[a][b] += p.dv * (links - rechts) / 2;
      s.druck[a][b] += p.dv * e.druckfaktor * (e.schritt + e.tau) * diffusion;
      s.volumen[0][a][b] += p.dv * e.gamma * da.x * db.x;
      s.volumen[1][a][b] += p.dv * e.gamma * da.y * db.y;
      s.volumen[2][a][b] += p.dv * e.gamma * da.z * db.z;
    }
}

void punkt_einrechnen(const Stroemungselement& e, const Stroemungspunkt& p, const Vektor* zuvor, int J, double* f,
                      Elementsummen& s) {
  Vektor u{}, zuwachs{}, mittel{}, druck{}, gradient[3] = {};
  for (int k = 0; k < e.anzahl; ++k) {
    u = u + p.n[k] * e.u[k];
    zuwachs = zuwachs + p.n[k] * (e.u[k] - zuvor[k]);
    mittel = mittel + p.n[k] * laufzustand.stroemung.mittel[static_cast<std::size_t>(e.knoten[k + 1])].konvektion;
    druck = druck + e.p[k] * p.dn[k];
    gradient[0] = gradient[0] + e.u[k].x * p.dn[k];
    gradient[1] = gradient[1] + e.u[k].y * p.dn[k];
    gradient[2] = gradient[2] + e.u[k].z * p.dn[k];
  }
  const Vektor konvektion = {punktprodukt(u, gradient[0]), punktprodukt(u, gradient[1]), punktprodukt(u, gradient[2])};
  const Vektor glatt = konvektion + e.traegheit * zuwachs + e.druckfaktor * druck, rau = konvektion - mittel;
  const double divergenz = gradient[0].x + gradient[1].y + gradient[2].z;

  laufzustand.stroemung.elemente[static_cast<std::size_t>(e.element)].volumenfehler +=
      static_cast<float>(std::abs(divergenz) * p.dv);

  double A[stroemungsknoten];
  for (int k = 0; k < e.anzahl; ++k) {
    A[k] = punktprodukt(u, p.dn[k]);
    const Vektor r = p.n[k] * glatt + e.tau * A[k] * rau + e.gamma * divergenz * p.dn[k];
    f[k * J] -= p.dv * (r.x + e.viskositaet * punktprodukt(p.dn[k], gradient[0]));
    f[k * J + 1] -= p.dv * (r.y + e.viskositaet * punktprodukt(p.dn[k], gradient[1]));
    f[k * J + 2] -= p.dv * (r.z + e.viskositaet * punktprodukt(p.dn[k], gradient[2]));
  }
  paare_einrechnen(e, p, A, s);
}

// A closed vessel has no pressure of its own: it keeps the one that it has.
constexpr double druckhalt = 1e-9;

void summen_eintragen(const Stroemungselement& e, const Elementsummen& s, int J, double* K, double* S) {
  const int n = e.anzahl * J;
  const auto eintragen = [&](int a, int b, int c, double symmetrisch, double schief) {
    K[(a * J + c) * n + b * J + c] = K[(b * J + c) * n + a * J + c] = symmetrisch;
    S[(a * J + c) * n + b * J + c] = schief;
    S[(b * J + c) * n + a * J + c] = -schief;
  };
  for (int a = 0; a < e.anzahl; ++a)
    for (int b = 0; b <= a; ++b) {
      for (int c = 0; c < 3; ++c) eintragen(a, b, c, s.impuls[a][b] + s.volumen[c][a][b], s.strom[a][b]);
      eintragen(a, b, DRUCK, s.druck[a][b] * (a == b ? 1 + druckhalt : 1), 0);
    }
}

}  // namespace

int stroemungsfreiheitsgrade(int typ) {
  const Elementgestalt& g = elementgestalt(typ);
  const bool geeignet = g.dimension >= 2 && g.freiheitsgrade > 0 && (g.knoten == g.ecken || g.typ == E_TETRAEDER10);
  return geeignet ? 4 + (turbulenz() ? 2 : 0) + (freie_oberflaeche() ? 1 : 0) : 0;
}

bool stroemungselement_lesen(int element, Stroemungselement* e) {
  e->element = element;
  e->typ = elementtyp_lesen(element);
  e->knoten = elementknoten_lesen(element);
  e->anzahl = e->knoten[0];
  const double U = charakteristische_geschwindigkeit(), L = charakteristische_laenge();
  const int material = propertymaterial_lesen(elementproperty_lesen(element));
  e->viskositaet = fluid_viskositaet(material) / (U * L);
  e->druckfaktor = charakteristische_dichte() / fluid_dichte(material);
  Vektor x[stroemungsknoten], mitte{};
  for (int k = 0; k < e->anzahl; ++k) {
    const float* werte = knotenstroemungsgroessen(e->knoten[k + 1]);
    x[k] = 1 / L * knotenort(e->knoten[k + 1]);
    e->u[k] = vektor(werte);
    e->p[k] = werte[DRUCK];
    mitte = mitte + 1. / e->anzahl * e->u[k];
  }
  if (!punkte_bestimmen(*e, x)) {
    elementfehler(element, element_entartet);
    return false;
  }

  constexpr double diffusionsweg = 6, schritte = 4;  // what linear functions need; crossings of an element per static iteration
  const auto& s = laufzustand.stroemung;
  const Raten r = raten_bestimmen(*e, mitte);
  e->tau = 1 / std::hypot(r.strom, diffusionsweg * r.diffusion);
  e->gamma = punktprodukt(mitte, mitte) * e->tau;
  const double grundrate = s.geschwindigkeit / s.groesse + e->viskositaet / (s.groesse * s.groesse);
  e->traegheit = stationaer() ? 0 : L / (U * static_cast<double>(schrittweite()) * zeitformel().anteil);
  e->schritt = stationaer() ? schritte / std::hypot(r.strom, grundrate) : 1 / e->traegheit;
  return true;
}

void fluid_matrix_und_vektor_erzeugen(int element, double* matrix, double* schief, double* vektor) {
  const int J = stroemungsfreiheitsgrade(elementtyp_lesen(element)), n = elementknoten_lesen(element)[0] * J;
  std::fill_n(matrix, n * n, 0.);
  std::fill_n(schief, n * n, 0.);
  std::fill_n(vektor, n, 0.);
  Stroemungselement e;
  if (!stroemungselement_lesen(element, &e)) return;
  laufzustand.stroemung.elemente[static_cast<std::size_t>(element)] = {0, static_cast<float>(e.tau), static_cast<float>(e.gamma)};
  Vektor zuvor[stroemungsknoten];
  for (int k = 0; k < e.anzahl; ++k) zuvor[k] = stationaer() ? e.u[k] : geschwindigkeit_zuvor(e.knoten[k + 1]);
  Elementsummen s;
  for (int i = 0; i < e.punktzahl; ++i) punkt_einrechnen(e, e.punkte[i], zuvor, J, vektor, s);
  summen_eintragen(e, s, J, matrix, schief);
}

double fluid_viskositaet(int material) { return erster_wert(material, MATERIAL_PLASTIZITAET); }
double fluid_dichte(int material) { return erster_wert(material, MATERIAL_DICHTE); }

}  // namespace korvex
