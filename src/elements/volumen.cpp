#include "elements/volumen.h"

#include <algorithm>

#include "elements/materialwerte.h"
#include "elements/plastizitaet.h"
#include "elements/volumen_material.h"
#include "elements/volumen_punkt.h"
#include "model/einstellungen.h"
#include "model/topologie.h"

namespace korvex {

void solid_masse(int element, double* matrix) {
  Volumenelement e;
  volumenelement_lesen(element, &e);
  const Punkttabelle& t = solid_punkttabelle(e.anzahl, elementgestalt(e.typ).punkte);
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

void solid_elementergebnisse(int art, int nummer, int element, float* werte) {
  Volumenelement e;
  volumenelement_lesen(element, &e);
  const int regel = art == 1 ? 1 : art == 2 ? an_den_knoten : elementgestalt(e.typ).punkte, punkt = art == 1 ? 0 : nummer - 1;
  const Punkttabelle& t = solid_punkttabelle(e.anzahl, regel);
  double dn[20][3], H[9], F[9], D[36], plastisch[6], spannung[6];
  mit_knotenzahl(e.anzahl, [&]<int N>() { globale_ableitungen<N>(e, t, punkt, dn); });
  verschiebungsgradient(e, dn, H);
  for (int i = 0; i < 9; ++i) F[i] = (i % 4 == 0) + H[i];

  const double temperatur = punkttemperatur(e, t, punkt);
  if (hyperelastisch(e.material)) {
    double c10, d1;
    neohooke_werte(e.material, temperatur, &c10, &d1);
    neohooke_cauchyspannung(c10, d1, F, spannung);
    std::copy_n(F, 6, werte + 6);
  } else {
    solid_materialmatrix(e.material, e.koordinatensystem, temperatur, D);
    const double* ort = t.xi[punkt];
    if (topologie_optimierung()) materialmatrix_bei_topologie_optimierung(3, element, e.knoten, ort[0], ort[1], ort[2], D);
    Soliddehnung d;
    solid_dehnungen(e, temperatur, H, &d);
    plastische_dehnung_fuer_ergebnisse<6>(element, art, nummer, 0, false, plastisch);
    for (int i = 0; i < 6; ++i) {
      spannung[i] = 0;
      for (int j = 0; j < 6; ++j) spannung[i] += D[6 * i + j] * (d.mechanisch[j] - plastisch[j]);
    }
    if (d.logarithmisch) auf_green_lagrange_umrechnen(d.log, spannung, nullptr);
    if (geometrisch_nichtlinear()) cauchyspannung_bestimmen(F, spannung);
    std::copy_n(d.dehnung, 6, werte + 6);
  }
  std::copy_n(spannung, 6, werte);
}

}  // namespace korvex
