#include "elements/schale_system.h"

#include <algorithm>
#include <cmath>
#include <functional>

#include "elements/aufbauart.h"
#include "elements/elementfehler.h"
#include "elements/materialwerte.h"
#include "elements/schale_stabilisierung.h"
#include "elements/schale_woelbung.h"
#include "elements/volumen_material.h"
#include "model/einstellungen.h"
#include "model/matrizen.h"

namespace korvex {

namespace {

using Moden = double[3][schalenmoden];

// Enhanced membrane strains: linear in xi and eta and without a mean, in the axes of the element's centre.
void enhancedmodes_bestimmen(const Schalenpunkt& mitte, const Schalenpunkt& p, const double* xi, Moden& moden) {
  const double x = 2 * xi[0] - 1, y = 2 * xi[1] - 1, anteil = mitte.determinante / p.determinante;
  const double a = mitte.jacobi[0][0], b = mitte.jacobi[0][1], c = mitte.jacobi[1][0], d = mitte.jacobi[1][1];
  const double xx[] = {a * a, b * b, 2 * a * b}, yy[] = {c * c, d * d, 2 * c * d}, xy[] = {a * c, b * d, a * d + b * c};
  for (int r = 0; r < 3; ++r) {
    const double zeile[] = {xx[r] * x, yy[r] * y, xy[r] * x, xy[r] * y, xy[r] * x * y};
    for (int m = 0; m < schalenmoden; ++m) moden[r][m] = anteil * zeile[m];
  }
}

// The sections of an element at its integration points.
struct Schnittgeber {
  const Schalenelement& e;
  const Plastizitaetsfeld& feld;
  bool ueberall_gleich =
      !e.solid && !propertykoordinatensystem_lesen(e.property) && !aufbau_mit_temperatur() && !topologie_optimierung();
  bool vorhanden = false;

  Schalenschnitt elastisch = {};  // of the last point, as its layers see it

  // Stiffness and resultants; 0 = no usable elastic values.
  int bestimmen(int punkt, const Schalenpunkt& p, bool fliessen, const double* dehnung, Schalenschnitt* schnitt, double* kraft) {
    const Schnittort ort = schnittort_bestimmen(e, p);
    const Woelbungsanteil woelbung = woelbungsanteil_bestimmen(ort);
    double gesehen[8];
    std::copy_n(dehnung, 8, gesehen);
    woelbung_abziehen(woelbung, gesehen);
    for (int r = 6; r < 8; ++r) gesehen[r] /= e.neigung;
    if (feld.erster) {
      const int stelle = feld.punkte == 1 ? 0 : punkt;
      if (!plastischer_schnitt_bestimmen(ort, feld, stelle, fliessen, gesehen, schnitt, kraft)) return 0;
    } else {
      if (!elastischer_schnitt_bestimmen(ort, p.ansatz->punkte->xi[punkt])) return 0;
      *schnitt = elastisch;
      schnittkraefte_bestimmen(*schnitt, gesehen, kraft);
    }
    if (e.solid) neigung_zurueckgeben(schnitt, kraft);
    woelbung_zurueckgeben(woelbung, schnitt, kraft);
    return 1;
  }

  // The layers go from node to node, where these lean as well: the sheet is thinner. Leaning directors feel only a part of the
  // shear across it.
  void neigung_zurueckgeben(Schalenschnitt* schnitt, double* kraft) const {
    const auto anteil = [&](int r) { return r < 6 ? 1 : 1 / e.neigung; };
    for (int r = 0; r < 8; ++r) {
      kraft[r] *= e.neigung * anteil(r);
      for (int q = 0; q < 8; ++q) schnitt->steifigkeit[r][q] *= e.neigung * anteil(r) * anteil(q);
    }
  }

  int elastischer_schnitt_bestimmen(const Schnittort& ort, const double* xi) {
    if (vorhanden && ueberall_gleich) return 1;
    if (!schnitt_bestimmen(ort, &elastisch)) return 0;
    const double anteil = steifigkeitsanteil(e, xi);
    for (double& wert : elastisch.waerme) wert *= anteil;
    for (auto& zeile : elastisch.steifigkeit)
      for (double& wert : zeile) wert *= anteil;
    vorhanden = true;
    return 1;
  }
};

}  // namespace

// Amplitudes at which the enhanced modes are in equilibrium, the layers not yielding any further. 0 for an element that has none,
// or cannot be computed.
Modenweg modenweg_bestimmen(const Schalenelement& e, const Plastizitaetsfeld& feld) {
  constexpr int m = schalenmoden;
  Modenweg weg = {};
  if (e.anzahl != 4) return weg;
  const Schalenansatz& ansatz = schalenansatz(4, 4);
  Schnittgeber geber{e, feld};
  Schalenpunkt mitte, p;
  Schalenschnitt schnitt;
  double gleichungen[m][m + 1] = {};
  schalenpunkt_bestimmen<4>(e, schalenansatz(4, 1), 0, &mitte);
  for (int i = 0; i < 4; ++i) {
    double B[8][24], dehnung[8], kraft[8];
    Moden moden;
    schalenpunkt_bestimmen<4>(e, ansatz, i, &p);
    enhancedmodes_bestimmen(mitte, p, ansatz.punkte->xi[i], moden);
    dehnung_bestimmen<4, 8>(e, dehnungszeilen_von<4>(p), B[0], 24, dehnung, false);
    if (!geber.bestimmen(i, p, false, dehnung, &schnitt, kraft)) return weg;
    for (int a = 0; a < m; ++a)
      for (int r = 0; r < 3; ++r) {
        const double faktor = p.flaeche * moden[r][a];
        gleichungen[a][m] -= faktor * kraft[r];
        for (int q = 0; q < 3; ++q)
          for (int b = 0; b < m; ++b) gleichungen[a][b] += faktor * schnitt.steifigkeit[r][q] * moden[q][b];
      }
  }
  double_gaussgleichungssystem_loesen(m, gleichungen[0], weg.data());
  return weg;
}

namespace {

void moden_hinzufuegen(const Moden& moden, const Modenweg& weg, double* dehnung) {
  for (int r = 0; r < 3; ++r)
    for (std::size_t m = 0; m < weg.size(); ++m) dehnung[r] += moden[r][m] * weg[m];
}

// The strains are quadratic: their second derivatives are the rows of unit positions, the same for each coordinate.
template <int N, int R, class Zeilen>
void spannungssteifigkeit_eintragen(double v, const double* kraft, Zeilen zeilen, Schalensystem<N>* s) {
  const auto stelle = [](int c, int i) { return i < N ? Schalensystem<N>::ort(c, i) : Schalensystem<N>::direktor(c, i - N); };
  for (int j = 0; j < 2 * N; ++j) {
    double B[R][2 * N], einheit[2 * N] = {};
    einheit[j] = 1;
    zeilen(einheit, B[0], 2 * N, N);
    for (int i = 0; i <= j; ++i) {
      double k = 0;
      for (int r = 0; r < R; ++r) k += v * kraft[r] * B[r][i];
      for (int c = 0; c < 3; ++c) s->K[stelle(c, i)][stelle(c, j)] += k;
    }
  }
}

// Adds R strains that stand for a surface v. B: their derivatives; C and kraft: the section's tangent and resultants.
template <int N, int R, class Zeilen>
void dehnungen_summieren(const Schalenelement& e, double v, const double (&C)[R][R], const double* kraft,
                         const double (&B)[R][Schalensystem<N>::alle], Zeilen zeilen, Schalensystem<N>* s) {
  constexpr int breite = Schalensystem<N>::alle;
  if (aufbau_ohne_matrix()) {
    for (int r = 0; r < R; ++r)
      for (int i = 0; i < breite; ++i) s->f[i] -= v * B[r][i] * kraft[r];
    return;
  }
  for (int r = 0; r < R; ++r) {
    double CB[breite] = {};
    for (int q = 0; q < R; ++q)
      if (const double d = v * C[r][q]; d != 0)
        for (int i = 0; i < breite; ++i) CB[i] += d * B[q][i];
    // Membrane strains know no directors, and in a flat element curvatures know no nodes.
    int ende = breite;
    while (ende > 0 && CB[ende - 1] == 0) --ende;
    for (int i = 0; i < ende; ++i) {
      const double b = B[r][i];
      if (b == 0) continue;
      s->f[i] -= v * b * kraft[r];
      for (int j = i; j < ende; ++j) s->K[i][j] += b * CB[j];
    }
  }
  if (e.endlich) spannungssteifigkeit_eintragen<N, R>(v, kraft, zeilen, s);
}

bool fliesst(const Plastizitaetsfeld& feld) {  // in this time step
  for (int s = 0; s < feld.schichten && feld.erster; ++s)
    for (int t = 0; t < feld.dickenpunkte; ++t)
      if (const Plastizitaetspunkt p = feld.punkt(0, s, t); *p.jetzt > *p.vorher) return true;
  return false;
}

// A section that isn't the same on both sides bends about the height where that costs least: its plane stretches beside a
// curvature by minus this much.
using Mitdehnung = std::array<double, 9>;
Mitdehnung mitdehnung_bestimmen(const Schalenschnitt& s) {
  double nachgiebigkeit[9];
  Mitdehnung m = {};
  for (int i = 0; i < 9; ++i) nachgiebigkeit[i] = s.steifigkeit[i / 3][i % 3];
  double_matrix_invertieren(3, nachgiebigkeit);
  for (std::size_t i = 0; i < 9; ++i)
    for (std::size_t k = 0; k < 3; ++k) m[i] += nachgiebigkeit[i / 3 * 3 + k] * s.steifigkeit[k][3 + i % 3];
  return m;
}

// Curvatures about that height in place of the middle; vorzeichen 1: and back.
void biegeachse_verschieben(const Mitdehnung& m, int vorzeichen, Schalenschnitt* s) {
  auto& C = s->steifigkeit;
  for (std::size_t i = 0; i < 9; ++i)
    for (auto& zeile : C) zeile[3 + i % 3] += vorzeichen * m[i] * zeile[i / 3];
  for (std::size_t i = 0; i < 9; ++i)
    for (int c = 0; c < 8; ++c) C[3 + i % 3][c] += vorzeichen * m[i] * C[i / 3][c];
}

// A section that yields in one direction keeps its stiffness in the others: what holds the element against bending would bear
// more and more there, beside it. So that gives way by what the section does in all directions together, and is as soft as the
// softest.
void biegung_angleichen(Schalenschnitt elastisch, Schalenschnitt* schnitt) {
  const Mitdehnung mitdehnung = mitdehnung_bestimmen(elastisch);
  for (Schalenschnitt* s : {&elastisch, schnitt}) biegeachse_verschieben(mitdehnung, -1, s);
  double nachgiebigkeit[9], weg = 1;  // of the elastic section, which has 1 in each direction
  for (int i = 0; i < 9; ++i) nachgiebigkeit[i] = schnitt->steifigkeit[3 + i / 3][3 + i % 3];
  double_matrix_invertieren(3, nachgiebigkeit);
  for (int i = 0; i < 9; ++i) weg += nachgiebigkeit[i] * elastisch.steifigkeit[3 + i / 3][3 + i % 3] - (i % 4 == 0);
  for (int i = 3; i < 6; ++i)
    for (int j = 0; j < 6; ++j)
      schnitt->steifigkeit[i][j] = schnitt->steifigkeit[j][i] =
          j < 3 ? 0 : elastisch.steifigkeit[i][j] / std::max(std::abs(weg), 1.);
  biegeachse_verschieben(mitdehnung, 1, schnitt);
}

template <int N>
void stabilisierung_summieren(const Schalenelement& e, const Plastizitaetsfeld& feld, const Schalenpunkt& mitte,
                              Schalenschnitt schnitt, Schalensystem<N>* s) {
  constexpr int R = sanduhrdehnungen;
  Sanduhr sanduhr;
  if (N == 4 && fliesst(feld)) {
    const double ruhe[8] = {};
    double keine[8];
    Schalenschnitt elastisch;
    Schnittgeber{e, {}}.bestimmen(0, mitte, false, ruhe, &elastisch, keine);
    biegung_angleichen(elastisch, &schnitt);
  }
  reese_wriggers_schalenstabilisierung(e, mitte, schnitt, &sanduhr);
  const auto zeilen = [&](const double* lage, double* ziel, int schritt, int direktor) {
    sanduhrzeilen<N>(sanduhr, mitte, lage, ziel, schritt, direktor);
  };
  constexpr int breite = Schalensystem<N>::alle;
  double B[R][breite] = {}, dehnung[R], gegenkraft[R] = {}, kraft[R];
  dehnung_bestimmen<N, R>(e, zeilen, B[0] + Schalensystem<N>::moden, breite, dehnung);
  stabilisierungskraft_eintragen(feld, R, sanduhr.steifigkeit[0], dehnung, gegenkraft);
  std::transform(gegenkraft, gegenkraft + R, kraft, std::negate());
  dehnungen_summieren<N, R>(e, 1, sanduhr.steifigkeit, kraft, B, zeilen, s);
}

// Gauss elimination of the enhanced modes in the upper triangle, which is then mirrored.
template <int N>
void moden_eliminieren(Schalensystem<N>* s) {
  constexpr int n = Schalensystem<N>::alle;
  auto& K = s->K;
  for (int k = 0; k < Schalensystem<N>::moden && K[k][k] > 0; ++k)
    for (int i = k + 1; i < n; ++i) {
      if (K[k][i] == 0) continue;  // directors
      const double faktor = K[k][i] / K[k][k];
      s->f[i] -= faktor * s->f[k];
      for (int j = i; j < n; ++j) K[i][j] -= faktor * K[k][j];
    }
  for (int i = 1; i < n; ++i)
    for (int j = 0; j < i; ++j) K[i][j] = K[j][i];
}

// A function for solids, on the three membrane strains or resultants.
void membran_ersetzen(void (*f)(const double*, double*), const double* dehnung, double* werte) {
  double im_raum[6] = {werte[0], werte[1], 0, werte[2]};
  f(dehnung, im_raum);
  werte[0] = im_raum[0], werte[1] = im_raum[1], werte[2] = im_raum[3];
}

// The products of tangents and directors that the strains compare with: curvature xx, yy and twice xy, then how far the
// directors lean.
template <int N>
std::array<double, 5> woelbung_bestimmen(const Schalenelement& e, const Schalenpunkt& p) {
  std::array<double, 5> w = {};
  for (const double* lage : {e.ruhe[0], e.ruhe[1], e.ruhe[2]}) {
    double x[2] = {}, d[2] = {};
    for (int k = 0; k < N; ++k)
      for (int b = 0; b < 2; ++b) x[b] += p.dn[k][b] * lage[k], d[b] += p.dn[k][b] * lage[N + k];
    w[0] += x[0] * d[0], w[1] += x[1] * d[1], w[2] += x[0] * d[1] + x[1] * d[0];
    for (int i = 0; i < schubstellen(N); ++i) {
      const Dehnungsstelle& stelle = p.ansatz->schub[i];
      double tangente = 0, direktor = 0;
      for (int k = 0; k < N; ++k) tangente += stelle.dn[k] * lage[k], direktor += stelle.n[k] * lage[N + k];
      w[3] += p.schub[i][0] * tangente * direktor, w[4] += p.schub[i][1] * tangente * direktor;
    }
  }
  return w;
}

}  // namespace

Schnittort schnittort_bestimmen(const Schalenelement& e, const Schalenpunkt& p) {
  Schnittort ort = {e.property, {0, 0}, 0, 0};
  const bool ueberall_gleich = e.anzahl == 3;  // as the strain of the surface is
  for (int k = 0; k < e.anzahl; ++k) {
    const double anteil = ueberall_gleich ? 1. / 3 : p.n[k];
    for (int seite = 0; seite < 2; ++seite) ort.temperatur[seite] += anteil * e.temperatur[seite][k];
    if (e.solid) ort.dicke += p.n[k] * e.dicke[k];
  }
  const Faserlage faser =
      e.solid ? faserlage_bestimmen(e.property, p.e1, p.e2) : Faserlage{schichtbezug(e.property, p.e1, p.e2), 3};
  ort.winkel = faser.winkel, ort.normale = faser.normale;
  mit_schalenknoten(e.anzahl, [&]<int N>() { ort.woelbung = woelbung_bestimmen<N>(e, p); });
  return ort;
}

double steifigkeitsanteil(const Schalenelement& e, const double* xi) {
  if (!topologie_optimierung()) return 1;
  int knoten[9] = {e.anzahl};
  std::copy_n(e.knoten + 1, e.anzahl, knoten + 1);
  double matrix[25] = {1};
  materialmatrix_bei_topologie_optimierung(2, e.element, knoten, xi[0], xi[1], 0, matrix);
  return matrix[0];
}

template <int N>
bool schalensystem_bestimmen(const Schalenelement& e, int punkte, const Plastizitaetsfeld& feld, Schalensystem<N>* system) {
  const Schalenansatz& ansatz = schalenansatz(N, punkte);
  Schnittgeber geber{e, feld};
  Schalenpunkt mitte, p;
  Schalenschnitt schnitt;
  const auto fehler = [&](std::string_view grund) { return elementfehler(e.element, grund), false; };
  if (!(e.dicke[0] > 0)) return fehler("seine Section hat keine Dicke");
  if (!schalenpunkt_bestimmen<N>(e, schalenansatz(N, 1), 0, &mitte)) return fehler(element_entartet);
  // The modes start from rest and are found with the displacements; only a law that is not linear needs them beforehand.
  const bool mit_moden = N == 4 && punkte > 1;
  const Modenweg weg = mit_moden && (e.endlich || feld.erster) ? modenweg_bestimmen(e, feld) : Modenweg{};
  for (int i = 0; i < punkte; ++i) {
    constexpr int breite = Schalensystem<N>::alle;
    double B[8][breite] = {}, dehnung[8], kraft[8];
    if (!schalenpunkt_bestimmen<N>(e, ansatz, i, &p)) return fehler(element_entartet);
    if (!(punktprodukt(p.normale, mitte.normale) > 0)) return fehler(element_entartet);
    dehnung_bestimmen<N, 8>(e, dehnungszeilen_von<N>(p), B[0] + Schalensystem<N>::moden, breite, dehnung);
    if (mit_moden) {
      Moden moden;
      enhancedmodes_bestimmen(mitte, p, ansatz.punkte->xi[i], moden);
      moden_hinzufuegen(moden, weg, dehnung);
      for (int r = 0; r < 3; ++r) std::copy_n(moden[r], schalenmoden, B[r]);
    }
    const double flaeche[6] = {dehnung[0], dehnung[1], 0, dehnung[2]};  // as a strain in space
    if (laufzustand.aufbauart.nur_drehungen) membran_ersetzen(reine_streckung_bestimmen, flaeche, dehnung);
    if (!geber.bestimmen(i, p, true, dehnung, &schnitt, kraft)) {
      const bool elastisch = geber.elastischer_schnitt_bestimmen(schnittort_bestimmen(e, p), ansatz.punkte->xi[i]);
      return fehler(elastisch ? zu_weit_verformt : ohne_elastizitaet);
    }
    if (laufzustand.aufbauart.nur_drehungen) membran_ersetzen(von_reiner_streckung_umrechnen, flaeche, kraft);
    dehnungen_summieren<N, 8>(e, p.flaeche, schnitt.steifigkeit, kraft, B, dehnungszeilen_von<N>(p), system);
  }
  if constexpr (N <= 4)
    if (punkte == 1) stabilisierung_summieren<N>(e, feld, mitte, schnitt, system);
  if (!aufbau_ohne_matrix()) moden_eliminieren<N>(system);
  return true;
}

void schalendehnung_bestimmen(const Schalenelement& e, const Modenweg& weg, int regel, int punkt, Schalenpunkt* p,
                              double* dehnung) {
  const Schalenansatz& ansatz = schalenansatz(e.anzahl, regel);
  mit_schalenknoten(e.anzahl, [&]<int N>() {
    double B[8][6 * N];
    schalenpunkt_bestimmen<N>(e, ansatz, punkt, p);
    dehnung_bestimmen<N, 8>(e, dehnungszeilen_von<N>(*p), B[0], 6 * N, dehnung, false);
  });
  if (e.anzahl != 4) return;
  Schalenpunkt mitte;
  Moden moden;
  schalenpunkt_bestimmen<4>(e, schalenansatz(4, 1), 0, &mitte);
  enhancedmodes_bestimmen(mitte, *p, ansatz.punkte->xi[punkt], moden);
  moden_hinzufuegen(moden, weg, dehnung);
}

template bool schalensystem_bestimmen<3>(const Schalenelement&, int, const Plastizitaetsfeld&, Schalensystem<3>*);
template bool schalensystem_bestimmen<4>(const Schalenelement&, int, const Plastizitaetsfeld&, Schalensystem<4>*);
template bool schalensystem_bestimmen<6>(const Schalenelement&, int, const Plastizitaetsfeld&, Schalensystem<6>*);
template bool schalensystem_bestimmen<8>(const Schalenelement&, int, const Plastizitaetsfeld&, Schalensystem<8>*);

}  // namespace korvex
