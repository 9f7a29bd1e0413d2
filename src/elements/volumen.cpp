#include "elements/volumen.h"

#include <algorithm>

#include "elements/aufbauart.h"
#include "elements/materialwerte.h"
#include "elements/plastizitaet.h"
#include "elements/volumen_material.h"
#include "elements/volumen_punkt.h"
#include "elements/volumen_stabilisierung.h"
#include "model/einstellungen.h"
#include "model/matrizen.h"
#include "model/topologie.h"

namespace korvex {

namespace {

// Four points give a tetrahedron with ten nodes four patterns of motion that have a mass. The others would be thrown off by
// the first load of a run over time.
int massenpunkte(int typ) { return typ == E_TETRAEDER10 ? 14 : elementgestalt(typ).punkte; }

}  // namespace

void solid_masse(int element, double* matrix) {
  Volumenelement e;
  volumenelement_lesen(element, &e);
  const Punkttabelle& t = solid_punkttabelle(e.anzahl, massenpunkte(e.typ));
  double m[20][20] = {};  // the same in each direction
  for (int p = 0; p < t.punkte; ++p) {
    double dn[20][3], dichte, volumen = 0;
    mit_knotenzahl(e.anzahl, [&]<int N>() { volumen = globale_ableitungen<N>(e, t, p, dn); });
    strukturdichte(e.material, punkttemperatur(e, t, p), &dichte);
    for (int i = 0; i < e.anzahl; ++i)
      for (int j = 0; j < e.anzahl; ++j) m[i][j] += dichte * volumen * t.n[p][i] * t.n[p][j];
  }
  const int n = 3 * e.anzahl;
  std::fill_n(matrix, n * n, 0.);
  for (int r = 0; r < n; ++r)
    for (int j = 0; j < e.anzahl; ++j) matrix[n * r + 3 * j + r % 3] = m[r / 3][j];
}

namespace {

constexpr int ergebniswerte = 12;

// At a point: the stress, which belongs to the Green-Lagrange strain where strains are finite, and its derivative. Nothing
// yields any further here.
struct Spannungspunkt {
  bool endlich;
  double F[9], dehnung[6], spannung[6], D[36];  // F: the unit matrix for small strains
};

void spannung_summieren(const double* D, const double* dehnung, double* spannung) {
  for (int i = 0; i < 6; ++i)
    for (int j = 0; j < 6; ++j) spannung[i] += D[6 * i + j] * dehnung[j];
}

void spannungspunkt_bestimmen(const Volumenelement& e, const Punkttabelle& t, int punkt, const double (*dn)[3], int art,
                              int nummer, Spannungspunkt* z) {
  const double temperatur = punkttemperatur(e, t, punkt), *ort = t.xi[punkt];
  double H[9], plastisch[6];
  verschiebungsgradient(e, dn, H);
  z->endlich = aufbau_mit_grossen_wegen() || (hyperelastisch(e.material) && !kleine_bewegung());
  for (int i = 0; i < 9; ++i) z->F[i] = (i % 4 == 0) + (z->endlich ? H[i] : 0);
  if (hyperelastisch(e.material)) {
    neohooke_spannung(e.material, e.koordinatensystem, temperatur, z->F, z->spannung, z->D);
    if (z->endlich) return;
    Soliddehnung d;
    solid_dehnungen(e, temperatur, H, &d);
    return spannung_summieren(z->D, d.dehnung, z->spannung);
  }
  solid_materialmatrix(e.material, e.koordinatensystem, temperatur, z->D);
  if (topologie_optimierung()) materialmatrix_bei_topologie_optimierung(3, e.element, e.knoten, ort[0], ort[1], ort[2], z->D);
  Soliddehnung d;
  solid_dehnungen(e, temperatur, H, &d);
  plastische_dehnung_fuer_ergebnisse<6>(e.element, art, nummer, 0, false, plastisch);
  for (int i = 0; i < 6; ++i) d.mechanisch[i] -= plastisch[i];
  std::copy_n(d.dehnung, 6, z->dehnung);
  std::fill_n(z->spannung, 6, 0.);
  spannung_summieren(z->D, d.mechanisch, z->spannung);
  if (d.logarithmisch) auf_green_lagrange_umrechnen(d.log, z->spannung, z->D);
}

// True stresses and the strains; rubber shows the first entries of F in their place.
void ergebniswerte_schreiben(const Volumenelement& e, Spannungspunkt& z, double* werte) {
  if (z.endlich) cauchyspannung_bestimmen(z.F, z.spannung);
  std::copy_n(z.spannung, 6, werte);
  std::copy_n(hyperelastisch(e.material) ? z.F : z.dehnung, 6, werte + 6);
}

// F at a point from that of the one point and the gradient H by which it differs. The square keeps a turn from stretching.
void gradient_anfuegen(const double* F, const double* H, double* ziel) {
  double zurueck[9], G[3][3];
  std::copy_n(F, 9, zurueck);
  double_matrix_invertieren(3, zurueck);
  for (int i = 0; i < 3; ++i)
    for (int j = 0; j < 3; ++j) {
      G[i][j] = H[3 * i + j];
      for (int k = 0; k < 3; ++k) G[i][j] += (H[3 * i + k] - H[3 * k + i]) * (H[3 * k + j] - H[3 * j + k]) / 8;
    }
  for (int i = 0; i < 3; ++i)
    for (int j = 0; j < 3; ++j) {
      ziel[3 * i + j] = F[3 * i + j];
      for (int k = 0; k < 3; ++k) ziel[3 * i + j] += zurueck[3 * k + i] * G[k][j];
    }
}

// Type E_HEXAEDER8_REDUZIERT at its eight points: what the one point has, and what the hourglass motions add to it.
void reduziertes_element_auswerten(const Volumenelement& e, double (*werte)[ergebniswerte]) {
  const Punkttabelle& mitte = solid_punkttabelle(8, 1);
  double dn[8][3], waermedehnung[8][6], mittlere_waerme[6];
  Spannungspunkt m;
  mittlere_ableitungen(e, dn);
  spannungspunkt_bestimmen(e, mitte, 0, dn, 1, 1, &m);

  const bool waerme = waermeunterschiede_bestimmen(e, waermedehnung);
  solid_temperaturdehnung(e.material, e.koordinatensystem, punkttemperatur(e, mitte, 0), mittlere_waerme);
  Sanduhrdehnung punkte[8];
  sanduhrdehnungen_bestimmen(e.x, m.D, waerme ? waermedehnung : nullptr, {dn, m.F, e.u, m.endlich},
                             plastizitaetsfeld_bestimmen(e.element), punkte);
  for (int p = 0; p < 8; ++p) {
    Spannungspunkt z = m;
    const double* H = punkte[p].gradient;
    for (int r = 0; r < 6; ++r) {
      const auto [i, j] = voigt[r];
      z.dehnung[r] += i == j ? H[4 * i] : H[3 * i + j] + H[3 * j + i];
      if (waerme) punkte[p].elastisch[r] -= waermedehnung[p][r] - mittlere_waerme[r];
    }
    spannung_summieren(m.D, punkte[p].elastisch, z.spannung);
    if (m.endlich) gradient_anfuegen(m.F, H, z.F);
    ergebniswerte_schreiben(e, z, werte[p]);
  }
}

// Carries the values of the eight points on to any other: along each axis a straight line through two of them.
void fortsetzen(const double (*werte)[ergebniswerte], const double* xi, double* ziel) {
  const Punkttabelle& t = solid_punkttabelle(8, 8);
  std::fill_n(ziel, ergebniswerte, 0.);
  for (int p = 0; p < 8; ++p) {
    double anteil = 1;
    for (int a = 0; a < 3; ++a) anteil *= 0.5 + 1.5 * (2 * xi[a] - 1) * (2 * t.xi[p][a] - 1);
    for (int i = 0; i < ergebniswerte; ++i) ziel[i] += anteil * werte[p][i];
  }
}

}  // namespace

void solid_elementergebnisse(int art, int nummer, int element, float* ziel, int anzahl) {
  Volumenelement e;
  volumenelement_lesen(element, &e);
  const Punkttabelle& t = solid_punkttabelle(e.anzahl, art == 1 ? 1 : art == 2 ? an_den_knoten : elementgestalt(e.typ).punkte);
  const bool reduziert = e.typ == E_HEXAEDER8_REDUZIERT, fortgesetzt = reduziert && art != 1;
  double acht[8][ergebniswerte], werte[ergebniswerte], dn[20][3];
  if (fortgesetzt) reduziertes_element_auswerten(e, acht);
  for (const int ende = nummer + anzahl; nummer < ende; ++nummer, ziel += ergebniswerte) {
    const int punkt = art == 1 ? 0 : nummer - 1;
    if (fortgesetzt) {
      fortsetzen(acht, t.xi[punkt], werte);
    } else {
      Spannungspunkt z;
      if (reduziert)
        mittlere_ableitungen(e, dn);
      else
        mit_knotenzahl(e.anzahl, [&]<int N>() { globale_ableitungen<N>(e, t, punkt, dn); });
      spannungspunkt_bestimmen(e, t, punkt, dn, art, nummer, &z);
      ergebniswerte_schreiben(e, z, werte);
    }
    for (int i = 0; i < ergebniswerte; ++i) ziel[i] = static_cast<float>(werte[i]);
  }
}

}  // namespace korvex
