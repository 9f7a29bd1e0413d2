#include "elements/schale_system.h"

#include "elements/materialwerte.h"
#include "elements/schale_stabilisierung.h"
#include "elements/strukturelement.h"
#include "model/einstellungen.h"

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

// Thin triangles answer a shear strain softly: the larger they are for their thickness, the more of it is only what three
// nodes cannot follow of a bent plate.
void schub_mindern(double flaeche, Schalenschnitt* schnitt) {
  const auto& C = schnitt->steifigkeit;
  const double dicke_quadrat = 12 * (C[3][3] + C[4][4] + 2 * C[3][4]) / (C[0][0] + C[1][1] + 2 * C[0][1]);
  const double anteil = dicke_quadrat / (dicke_quadrat + 0.4 * flaeche);
  for (int i = 6; i < 8; ++i)
    for (int j = 6; j < 8; ++j) schnitt->steifigkeit[i][j] *= anteil;
}

int schnitt_am_punkt(const Schalenelement& e, const Schalenpunkt& p, const double* xi, Schalenschnitt* schnitt) {
  double temperatur[2] = {}, dicke = 0;
  for (int k = 0; k < e.anzahl; ++k) {
    for (int seite = 0; seite < 2; ++seite) temperatur[seite] += p.n[k] * e.temperatur[seite][k];
    dicke += p.n[k] * e.dicke[k];
  }
  const int brauchbar = dicke > 0 ? plattenschnitt_bestimmen(propertymaterial_lesen(e.property), 0, dicke, temperatur, schnitt)
                                  : schnitt_bestimmen(e.property, temperatur[0], schnitt);
  if (topologie_optimierung()) {
    int knoten[9] = {e.anzahl};
    std::copy_n(e.knoten + 1, e.anzahl, knoten + 1);
    double anteil[25] = {1};
    materialmatrix_bei_topologie_optimierung(2, e.element, knoten, xi[0], xi[1], 0, anteil);
    for (int i = 0; i < 8; ++i) {
      schnitt->waerme[i] *= anteil[0];
      for (int j = 0; j < 8; ++j) schnitt->steifigkeit[i][j] *= anteil[0];
    }
  }
  if (e.anzahl == 3) schub_mindern(p.determinante / 2, schnitt);
  return brauchbar;
}

bool ueberall_gleich(const Schalenelement& e) { return e.dicke[0] == 0 && !temperatur_definiert() && !topologie_optimierung(); }

// kraft = C dehnung - vorhanden
template <int R>
void schnittkraefte_bestimmen(const double (&C)[R][R], const double* dehnung, const double* vorhanden, double* kraft) {
  for (int r = 0; r < R; ++r) {
    kraft[r] = -vorhanden[r];
    for (int q = 0; q < R; ++q) kraft[r] += C[r][q] * dehnung[q];
  }
}

// The strains are quadratic: their second derivatives are the rows of unit positions, the same for each coordinate.
template <int N, int R, class Zeilen>
void spannungssteifigkeit_eintragen(double v, const double* kraft, Zeilen zeilen, Schalensystem<N>* s) {
  for (int j = 0; j < 2 * N; ++j) {
    double B[R][2 * N], einheit[2 * N] = {};
    einheit[j] = 1;
    zeilen(einheit, B[0], 2 * N);
    for (int i = 0; i <= j; ++i) {
      double k = 0;
      for (int r = 0; r < R; ++r) k += v * kraft[r] * B[r][i];
      for (int c = 0; c < 3; ++c) s->K[2 * N * c + i][2 * N * c + j] += k;
    }
  }
}

// Adds R strains that stand for a surface v; C and kraft are their tangent and their resultants.
template <int N, int R, class Zeilen>
void dehnungen_summieren(const Schalenelement& e, double v, const double (&C)[R][R], const double* kraft, const Moden* moden,
                         Zeilen zeilen, Schalensystem<N>* s) {
  constexpr int breite = Schalensystem<N>::alle;
  double B[R][breite] = {}, CB[R][breite] = {};
  for (int c = 0; c < 3; ++c) {
    double lage[2 * N];
    for (int k = 0; k < 2 * N; ++k) lage[k] = e.ruhe[c][k] + (e.endlich ? e.weg[c][k] : 0);
    zeilen(lage, B[0] + 2 * N * c, breite);
  }
  if (moden)
    for (int r = 0; r < 3; ++r) std::copy_n((*moden)[r], schalenmoden, B[r] + 6 * N);

  for (int r = 0; r < R; ++r)
    for (int q = 0; q < R; ++q)
      if (const double d = v * C[r][q]; d != 0)
        for (int i = 0; i < breite; ++i) CB[r][i] += d * B[q][i];
  for (int i = 0; i < breite; ++i)
    for (int r = 0; r < R; ++r)
      if (const double b = B[r][i]; b != 0) {  // half of them are zero in a flat element
        s->f[i] -= v * b * kraft[r];
        for (int j = i; j < breite; ++j) s->K[i][j] += b * CB[r][j];
      }
  if (e.endlich) spannungssteifigkeit_eintragen<N, R>(v, kraft, zeilen, s);
}

template <int N>
void punkt_summieren(const Schalenelement& e, const Schalenpunkt& p, const Schalenschnitt& schnitt, const Moden* moden,
                     Schalensystem<N>* s) {
  double dehnung[8], kraft[8];
  dehnung_bestimmen<N, 8>(e, dehnungszeilen_von<N>(p), dehnung);
  schnittkraefte_bestimmen(schnitt.steifigkeit, dehnung, schnitt.waerme, kraft);
  dehnungen_summieren<N, 8>(e, p.flaeche, schnitt.steifigkeit, kraft, moden, dehnungszeilen_von<N>(p), s);
}

template <int N>
void stabilisierung_summieren(const Schalenelement& e, const Schalenpunkt& mitte, const Schalenschnitt& schnitt, Schalensystem<N>* s) {
  Sanduhr sanduhr;
  reese_wriggers_schalenstabilisierung(e, mitte, schnitt, &sanduhr);
  const auto zeilen = [&](const double* lage, double* ziel, int schritt) { sanduhrzeilen<N>(sanduhr, mitte, lage, ziel, schritt); };
  constexpr double nichts[sanduhrdehnungen] = {};
  double dehnung[sanduhrdehnungen], kraft[sanduhrdehnungen];
  dehnung_bestimmen<N, sanduhrdehnungen>(e, zeilen, dehnung);
  schnittkraefte_bestimmen(sanduhr.steifigkeit, dehnung, nichts, kraft);
  dehnungen_summieren<N, sanduhrdehnungen>(e, 1, sanduhr.steifigkeit, kraft, nullptr, zeilen, s);
}

// Gauss elimination of the enhanced modes from the last one up, in the upper triangle, which is then mirrored.
template <int N>
void moden_eliminieren(Schalensystem<N>* s) {
  constexpr int n = Schalensystem<N>::n;
  auto& K = s->K;
  for (int k = Schalensystem<N>::alle - 1; k >= n && K[k][k] > 0; --k) {
    double spalte[Schalensystem<N>::alle];
    for (int i = 0; i < k; ++i) spalte[i] = K[i][k];
    for (int i = 0; i < k; ++i) {
      const double faktor = spalte[i] / K[k][k];
      s->f[i] -= faktor * s->f[k];
      for (int j = i; j < k; ++j) K[i][j] -= faktor * spalte[j];
    }
  }
  for (int i = 1; i < n; ++i)
    for (int j = 0; j < i; ++j) K[i][j] = K[j][i];
}

}  // namespace

template <int N>
bool schalensystem_bestimmen(const Schalenelement& e, int punkte, Schalensystem<N>* system) {
  const Punkttabelle& t = schalen_punkttabelle(N, punkte);
  Schalenpunkt mitte, p;
  Schalenschnitt schnitt;
  const auto fehler = [&](std::string_view grund) { return elementfehler(e.element, grund), false; };
  if (!schalenpunkt_bestimmen<N>(e, schalen_punkttabelle(N, 1), 0, &mitte)) return fehler(element_entartet);
  for (int i = 0; i < punkte; ++i) {
    if (!schalenpunkt_bestimmen<N>(e, t, i, &p) || !(punktprodukt(p.normale, mitte.normale) > 0)) return fehler(element_entartet);
    if ((i == 0 || !ueberall_gleich(e)) && !schnitt_am_punkt(e, p, t.xi[i], &schnitt)) return fehler(ohne_elastizitaet);
    Moden moden;
    const bool mit_moden = N == 4 && punkte > 1;
    if (mit_moden) enhancedmodes_bestimmen(mitte, p, t.xi[i], moden);
    punkt_summieren<N>(e, p, schnitt, mit_moden ? &moden : nullptr, system);
  }
  if constexpr (N <= 4)
    if (punkte == 1) stabilisierung_summieren<N>(e, mitte, schnitt, system);
  moden_eliminieren<N>(system);
  return true;
}

template bool schalensystem_bestimmen<3>(const Schalenelement&, int, Schalensystem<3>*);
template bool schalensystem_bestimmen<4>(const Schalenelement&, int, Schalensystem<4>*);
template bool schalensystem_bestimmen<6>(const Schalenelement&, int, Schalensystem<6>*);
template bool schalensystem_bestimmen<8>(const Schalenelement&, int, Schalensystem<8>*);

}  // namespace korvex
