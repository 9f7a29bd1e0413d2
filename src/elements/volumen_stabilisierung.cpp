#include "elements/volumen_stabilisierung.h"

#include <algorithm>
#include <cmath>
#include <iterator>

#include "elements/aufbauart.h"
#include "elements/formfunktionen.h"
#include "elements/volumen_material.h"
#include "model/matrizen.h"

namespace korvex {

namespace {

constexpr int bewegungen = sanduhrbewegungen, alle = 2 * bewegungen;  // as many modes follow the motions
constexpr int felder = 7, schwellungen = 3 * felder;  // four hourglass fields and three bows; where the swellings begin

struct Natuerlich {
  double s[3];  // from -1 to 1
  explicit Natuerlich(const double* xi) : s{2 * xi[0] - 1, 2 * xi[1] - 1, 2 * xi[2] - 1} {}
};

void jacobi_am_punkt(const Punkttabelle& t, int punkt, const double (*x)[3], double* jacobi) {
  double j[3][3] = {};
  for (int k = 0; k < 8; ++k)
    for (int a = 0; a < 3; ++a)
      for (int b = 0; b < 3; ++b) j[a][b] += t.dn[punkt][k][a] * x[k][b];
  jacobi_umkehren(j, jacobi);
}

Vektor globale_ableitung(const double* nach_xi, const double* jacobi) {
  return nach_xi[0] * vektor(jacobi + 1) + nach_xi[1] * vektor(jacobi + 4) + nach_xi[2] * vektor(jacobi + 7);
}

// Share of each node in the hourglass fields, cleared of everything that is linear in space.
void sanduhrvektoren(const double (*x)[3], double (&gamma)[4][8]) {
  const Punkttabelle &ecken = solid_punkttabelle(8, an_den_knoten), &mitte = solid_punkttabelle(8, 1);
  double jacobi[10];
  jacobi_am_punkt(mitte, 0, x, jacobi);
  for (int k = 0; k < 8; ++k) {
    const auto [s] = Natuerlich(ecken.xi[k]);
    const double h[] = {s[0] * s[1], s[0] * s[2], s[1] * s[2], s[0] * s[1] * s[2]};
    for (int f = 0; f < 4; ++f) gamma[f][k] = h[f] / 8;
  }
  for (auto& feld : gamma) {
    Vektor anteil{};  // of the coordinates in this field
    for (int k = 0; k < 8; ++k) anteil = anteil + feld[k] * vektor(x[k]);
    for (int k = 0; k < 8; ++k) feld[k] -= punktprodukt(anteil, globale_ableitung(mitte.dn[0][k], jacobi));
  }
}

// What varies at the eight points, and their volumes.
void verlauf_bestimmen(const double (*x)[3], double (&verlauf)[8][alle], double* volumen) {
  const Punkttabelle& t = solid_punkttabelle(8, 8);
  double mittel[alle] = {}, summe = 0;
  for (int p = 0; p < 8; ++p) {
    double jacobi[10];
    jacobi_am_punkt(t, p, x, jacobi);
    volumen[p] = t.gewicht[p] * jacobi[0];
    summe += volumen[p];
    const auto [s] = Natuerlich(t.xi[p]);
    const double nach_s[felder][3] = {{s[1], s[0], 0}, {s[2], 0, s[0]}, {0, s[2], s[1]}, {s[1] * s[2], s[0] * s[2], s[0] * s[1]},
                                      {s[0], 0, 0},    {0, s[1], 0},    {0, 0, s[2]}};
    for (int f = 0; f < felder; ++f) {
      const Vektor g = 2 * globale_ableitung(nach_s[f], jacobi);
      const double werte[] = {g.x, g.y, g.z};
      std::copy_n(werte, 3, verlauf[p] + 3 * f);
    }
    std::copy_n(nach_s[3], 3, verlauf[p] + schwellungen);  // they swell with the products of two coordinates
    for (int c = 0; c < alle; ++c) mittel[c] += volumen[p] * verlauf[p][c];
  }
  for (int p = 0; p < 8; ++p)
    for (int c = 0; c < alle; ++c) verlauf[p][c] -= mittel[c] / summe;
}

// Stiffness of the unknowns from this field on, upper triangle.
void unbekannte_summieren(const double (&verlauf)[8][alle], const double* volumen, const double* D, int erstes,
                          double (&A)[alle][alle]) {
  for (int p = 0; p < 8; ++p)
    for (int r = 3 * erstes; r < alle; ++r) {
      const double faktor = volumen[p] * verlauf[p][r];
      for (int c = r / 3 * 3; c < alle; ++c) A[r][c] += faktor * verlauf[p][c];
    }
  double druck[6], kompression = 0;  // stress of a unit strain in all three directions
  for (int r = 0; r < 6; ++r) druck[r] = D[6 * r] + D[6 * r + 1] + D[6 * r + 2];
  for (int r = 0; r < 3; ++r) kompression += druck[r];
  for (int c = schwellungen; c < alle; ++c) {
    for (int f = erstes; f < felder; ++f) {
      const double g[] = {A[3 * f][c], A[3 * f + 1][c], A[3 * f + 2][c]};
      for (int i = 0; i < 3; ++i)
        A[3 * f + i][c] = druck[voigtstelle[i][0]] * g[0] + druck[voigtstelle[i][1]] * g[1] + druck[voigtstelle[i][2]] * g[2];
    }
    for (int r = schwellungen; r < alle; ++r) A[r][c] *= kompression;
  }
  materialmatrix_anwenden(felder - erstes, alle, D, &A[3 * erstes][3 * erstes]);
}

// Forces on all unknowns of strains that they did not cause.
void dehnung_summieren(const double (&verlauf)[8][alle], const double* volumen, const double* D, const double (*dehnung)[6],
                       double* kraft) {
  for (int p = 0; p < 8; ++p) {
    double s[6] = {};
    for (int r = 0; r < 6; ++r)
      for (int q = 0; q < 6; ++q) s[r] += volumen[p] * D[6 * r + q] * dehnung[p][q];
    for (int f = 0; f < felder; ++f)
      for (int i = 0; i < 3; ++i)
        for (int j = 0; j < 3; ++j) kraft[3 * f + i] += s[voigtstelle[i][j]] * verlauf[p][3 * f + j];
    for (int c = schwellungen; c < alle; ++c) kraft[c] += (s[0] + s[1] + s[2]) * verlauf[p][c];
  }
}

// Gauss elimination of the modes from the last one up; the stiffness of the unknowns before them, if any are in, is left over.
// The column of a mode keeps the way back to it.
void moden_kondensieren(int erste, double (&A)[alle][alle], double* kraft) {
  double groesste = 0;
  for (int k = bewegungen; k < alle; ++k) groesste = std::max(groesste, std::abs(A[k][k]));
  for (int k = alle - 1; k >= bewegungen; --k) {
    const double kehrwert = std::abs(A[k][k]) > 1e-12 * groesste ? 1 / A[k][k] : 0;
    double spalte[alle];
    for (int c = erste; c < k; ++c) spalte[c] = A[c][k];
    for (int i = erste; i < k; ++i) {
      A[i][k] *= kehrwert;
      for (int c = i; c < k; ++c) A[i][c] -= A[i][k] * spalte[c];
      kraft[i] -= A[i][k] * kraft[k];
    }
    kraft[k] *= kehrwert;
  }
}

// The motions of the element, and how they change with the node displacements. An amplitude a of a field counts as F'a. That is
// its part in the Green-Lagrange strain, so it turns with the element.
void bewegungen_bestimmen(const Solidsanduhr& s, const Solidbewegung& b, double (&amplitude)[4][3], double* q) {
  std::fill_n(amplitude[0], bewegungen, 0.);
  for (int f = 0; f < 4; ++f)
    for (int k = 0; k < 8; ++k)
      for (int d = 0; d < 3; ++d) amplitude[f][d] += s.gamma[f][k] * b.u[k][d];
  for (int r = 0; r < bewegungen; ++r) {
    const double *a = amplitude[r / 3], *F = b.F + r % 3;
    q[r] = F[0] * a[0] + F[3] * a[1] + F[6] * a[2];
  }
}

// The motions that answer to a force on them.
void nachgeben(const Solidsanduhr& s, const double* kraft, double* bewegung) {
  double M[bewegungen][bewegungen + 1];
  for (int r = 0; r < bewegungen; ++r) {
    std::copy_n(s.steifigkeit[r], bewegungen, M[r]);
    M[r][bewegungen] = kraft[r];
  }
  double_gaussgleichungssystem_loesen(bewegungen, M[0], bewegung);
}

// ---- Yielding
//
// What the element remembers: for the results the motion that gives it no stress beside that of the one point, then what has
// yielded of the motions in each fibre.
//
// While the one point is elastic, as it always is in the middle of a bent layer, the motions yield by themselves. They do as a
// rectangle that bends, which is a sum of fibres between its middle and its edge. Each has a part of the stiffness, and yields
// when the strain r at the edge, as a part of that at which the edge begins to, is 1 / ort:
//
//   ort ▁▂▃▅▆█  <- edge         These three bend as far as all do, M = 3/2 - 1 / (2 r²), within 5 %.
//
struct Faser {
  double ort, anteil;
};
constexpr Faser fasern[] = {{0.906, 0.599}, {0.589, 0.309}, {0.304, 0.092}};
static_assert(solidstabilisierung == (1 + std::size(fasern)) * bewegungen);

struct Biegung {
  double weg[bewegungen], kraft[bewegungen], energie;
};

Biegung biegung_bestimmen(const Solidsanduhr& s, const double* weg, const float* ohne) {
  Biegung m = {};
  for (int i = 0; i < bewegungen; ++i) m.weg[i] = (weg ? weg[i] : 0) - ohne[i];
  for (int i = 0; i < bewegungen; ++i) {
    for (int j = 0; j < bewegungen; ++j) m.kraft[i] += s.steifigkeit[i][j] * m.weg[j];
    m.energie += m.kraft[i] * m.weg[i] / 2;
  }
  m.energie = std::max(m.energie, 0.);
  return m;
}

void fasern_biegen(const Solidsanduhr& s, const Sanduhrfliessen& fliessen, const Plastizitaetspunkt& bleibend, const double* weg,
                   double* kraft, double (&S)[bewegungen][bewegungen]) {
  constexpr double rundung = 1e-6;  // states are floats
  const double H = fliessen.verfestigung;
  std::fill_n(kraft, bewegungen, 0.);
  std::fill_n(S[0], bewegungen * bewegungen, 0.);
  for (int k = 0; k < std::ssize(fasern); ++k) {
    const auto [ort, anteil] = fasern[k];
    const int stelle = (k + 1) * bewegungen;
    const Biegung m = biegung_bestimmen(s, weg, bleibend.vorher + stelle),
                  alt = biegung_bestimmen(s, nullptr, bleibend.vorher + stelle);
    const double spannung = ort * std::sqrt(m.energie / fliessen.grenze);
    const double zuviel = spannung - 1 - H * ort * std::sqrt(alt.energie / fliessen.grenze);
    const bool fliesst = zuviel > rundung;
    const double rest = fliesst ? 1 - zuviel / (1 + H) / spannung : 1, steigung = fliesst ? H / (1 + H) : 1;
    for (int i = 0; i < bewegungen; ++i) {
      kraft[i] += anteil * rest * m.kraft[i];
      for (int j = 0; j < bewegungen; ++j)
        S[i][j] +=
            anteil * (rest * s.steifigkeit[i][j] + (fliesst ? (steigung - rest) / (2 * m.energie) * m.kraft[i] * m.kraft[j] : 0));
      if (!fliesst) continue;
      bleibend.jetzt[stelle + i] = static_cast<float>(bleibend.vorher[stelle + i] + (1 - rest) * m.weg[i]);
      if (k == 0) bleibend.jetzt[i] = static_cast<float>(weg[i] - rest * ort * m.weg[i]);  // its stress is that of the edge
    }
  }
}

// Force and stiffness of the motions q.
//
// With the tangent the force would drop at once when the one point begins to yield, and the iteration would jump to and fro
// between both states. But the element yields bit by bit, while the stress beyond the yield stress grows to the size of its
// variation in the element:
//
//   force = S q - w (S - T) q      w = sqrt(energy beyond yield / energy of S) / uebergang, at most 1
void kraft_bestimmen(const Solidsanduhr& s, const Sanduhrfliessen& fliessen, const Plastizitaetspunkt& bleibend, const double* q,
                     double* kraft, double (&S)[bewegungen][bewegungen]) {
  constexpr double uebergang = 0.4;
  double geflossen[bewegungen] = {}, federnd[bewegungen], verlust[bewegungen] = {}, energie = 0, verlustenergie = 0,
         fliessweg[bewegungen];
  for (int k = 0; bleibend.vorher && k < std::ssize(fasern); ++k)
    for (int r = 0; r < bewegungen; ++r) geflossen[r] += fasern[k].anteil * bleibend.vorher[(k + 1) * bewegungen + r];
  std::copy_n(s.steifigkeit[0], bewegungen * bewegungen, S[0]);
  for (int r = 0; r < bewegungen; ++r) {
    kraft[r] = -s.waermekraft[r];
    for (int p = 0; p < bewegungen; ++p) kraft[r] += S[r][p] * (q[p] - geflossen[p]);
  }
  if (!bleibend.vorher) return;
  std::copy_n(bleibend.vorher, solidstabilisierung, bleibend.jetzt);
  if (!fliessen.tangente && fliessen.grenze <= 0) return;

  nachgeben(s, kraft, federnd);
  for (int r = 0; r < bewegungen; ++r) energie += kraft[r] * federnd[r] / 2;
  if (!fliessen.tangente) {
    if (!sanduhr_geflossen(bleibend.vorher) && energie * fasern[0].ort * fasern[0].ort <= fliessen.grenze) return;
    for (int r = 0; r < bewegungen; ++r) federnd[r] += geflossen[r];
    return fasern_biegen(s, fliessen, bleibend, federnd, kraft, S);
  }
  for (int r = 0; r < bewegungen; ++r) {
    for (int p = 0; p < bewegungen; ++p) verlust[r] += (S[r][p] - fliessen.tangente->steifigkeit[r][p]) * federnd[p];
    verlustenergie += verlust[r] * federnd[r];
  }
  const double w = fliessen.energie < uebergang * uebergang * energie ? std::sqrt(fliessen.energie / energie) / uebergang : 1;
  nachgeben(s, verlust, fliessweg);
  for (int r = 0; r < bewegungen; ++r) {
    kraft[r] -= w * verlust[r];
    bleibend.jetzt[r] = static_cast<float>(geflossen[r] + federnd[r]);
    for (int k = 1; k <= std::ssize(fasern); ++k) bleibend.jetzt[k * bewegungen + r] += static_cast<float>(w * fliessweg[r]);
    for (int p = 0; p < bewegungen; ++p) {
      S[r][p] -= w * (S[r][p] - fliessen.tangente->steifigkeit[r][p]);
      // While it grows, w takes the same force from a longer motion: along q the element is as stiff as before.
      if (w < 1 && verlustenergie > 0) S[r][p] += w * verlust[r] * verlust[p] / verlustenergie;
    }
  }
}

// Gradient of the displacement at a point, without that of the one point.
void gradient_bestimmen(const double* verlauf, const double* unbekannte, double* H) {
  std::fill_n(H, 9, 0.);
  for (int f = 0; f < felder; ++f)
    for (int i = 0; i < 3; ++i)
      for (int j = 0; j < 3; ++j) H[3 * i + j] += unbekannte[3 * f + i] * verlauf[3 * f + j];
  for (int c = schwellungen; c < alle; ++c)
    for (int i = 0; i < 3; ++i) H[4 * i] += unbekannte[c] * verlauf[c];
}

void dehnung_bestimmen(const double* H, double* dehnung) {
  for (int r = 0; r < 6; ++r) {
    const auto [i, j] = voigt[r];
    dehnung[r] = i == j ? H[4 * i] : H[3 * i + j] + H[3 * j + i];
  }
}

// The modes that go with the motions at the head of `unbekannte`; behind these there are still zeros.
void moden_bestimmen(const double (&verlauf)[8][alle], const double* volumen, const double* D, const double (*waermedehnung)[6],
                     double* unbekannte) {
  double rest[8][6], H[9], A[alle][alle], kraft[alle] = {};
  for (int p = 0; p < 8; ++p) {
    gradient_bestimmen(verlauf[p], unbekannte, H);
    dehnung_bestimmen(H, rest[p]);
    for (int r = 0; r < 6; ++r) rest[p][r] = (waermedehnung ? waermedehnung[p][r] : 0) - rest[p][r];
  }
  for (int r = bewegungen; r < alle; ++r) std::fill_n(A[r], alle, 0.);
  unbekannte_summieren(verlauf, volumen, D, bewegungen / 3, A);
  dehnung_summieren(verlauf, volumen, D, rest, kraft);
  moden_kondensieren(bewegungen, A, kraft);
  for (int m = bewegungen; m < alle; ++m) {
    unbekannte[m] = kraft[m];
    for (int r = bewegungen; r < m; ++r) unbekannte[m] -= A[r][m] * unbekannte[r];
  }
}

}  // namespace

void reese_wriggers_solidstabilisierung(const double (*knoten)[3], const double* materialmatrix, const double (*waermedehnung)[6],
                                        Solidsanduhr* s) {
  double verlauf[8][alle], A[alle][alle] = {}, kraft[alle] = {}, volumen[8];
  sanduhrvektoren(knoten, s->gamma);
  verlauf_bestimmen(knoten, verlauf, volumen);
  unbekannte_summieren(verlauf, volumen, materialmatrix, 0, A);
  if (waermedehnung) dehnung_summieren(verlauf, volumen, materialmatrix, waermedehnung, kraft);
  moden_kondensieren(0, A, kraft);
  for (int i = 0; i < bewegungen; ++i)
    for (int k = 0; k < bewegungen; ++k) s->steifigkeit[i][k] = i <= k ? A[i][k] : A[k][i];
  std::copy_n(kraft, bewegungen, s->waermekraft);
}

void sanduhrsteifigkeit_eintragen(const Solidsanduhr& s, double* matrix) {
  double S[bewegungen][24] = {};  // force of the hourglass motions from the node displacements
  for (int i = 0; i < bewegungen; ++i)
    for (int f = 0; f < 4; ++f)
      for (int k = 0; k < 8; ++k)
        for (int d = 0; d < 3; ++d) S[i][3 * k + d] += s.steifigkeit[i][3 * f + d] * s.gamma[f][k];
  for (int r = 0; r < 24; ++r)
    for (int f = 0; f < 4; ++f) {
      const double anteil = s.gamma[f][r / 3], *zeile = S[3 * f + r % 3];
      for (int c = 0; c < 24; ++c) matrix[24 * r + c] += anteil * zeile[c];
    }
}

bool sanduhr_geflossen(const float* stand) {
  return std::any_of(stand + bewegungen, stand + solidstabilisierung, [](float weg) { return weg != 0; });
}

void sanduhrwaerme_eintragen(const Solidsanduhr& s, double* vektor) {
  for (int r = 0; r < bewegungen; ++r)
    for (int k = 0; k < 8; ++k) vektor[3 * k + r % 3] += s.gamma[r / 3][k] * s.waermekraft[r];
}

void sanduhr_mit_kraft_eintragen(const Solidsanduhr& s, const Sanduhrfliessen& fliessen, const Solidbewegung& b,
                                 const Plastizitaetsfeld& feld, double* matrix, double* vektor) {
  double amplitude[4][3], q[bewegungen], kraft[bewegungen], S[bewegungen][bewegungen], B[bewegungen][24], SB[bewegungen][24] = {};
  bewegungen_bestimmen(s, b, amplitude, q);
  for (int r = 0; r < bewegungen; ++r)
    for (int k = 0; k < 8; ++k)
      for (int d = 0; d < 3; ++d)
        B[r][3 * k + d] =
            b.F[3 * d + r % 3] * s.gamma[r / 3][k] + (b.endlich ? amplitude[r / 3][d] * b.ableitungen[k][r % 3] : 0);
  kraft_bestimmen(s, fliessen, feld.stabilisierung(), q, kraft, S);
  if (berechnungsart() >= BERECHNUNG_EIGENWERTE)  // swings are elastic
    std::copy_n(s.steifigkeit[0], bewegungen * bewegungen, S[0]);

  for (int r = 0; r < bewegungen; ++r)
    for (int i = 0; i < 24; ++i) vektor[i] -= B[r][i] * kraft[r];
  if (aufbau_ohne_matrix()) return;
  for (int r = 0; r < bewegungen; ++r)
    for (int p = 0; p < bewegungen; ++p)
      for (int c = 0; c < 24; ++c) SB[r][c] += S[r][p] * B[p][c];
  for (int r = 0; r < bewegungen; ++r)
    for (int i = 0; i < 24; ++i)
      for (int c = 0; c < 24; ++c) matrix[24 * i + c] += B[r][i] * SB[r][c];
  for (int k = 0; k < 8 && b.endlich; ++k)
    for (int l = 0; l < 8; ++l) {
      double wert = 0;  // the force turns with the element
      for (int r = 0; r < bewegungen; ++r)
        wert += kraft[r] * (b.ableitungen[k][r % 3] * s.gamma[r / 3][l] + s.gamma[r / 3][k] * b.ableitungen[l][r % 3]);
      for (int d = 0; d < 3; ++d) matrix[24 * (3 * k + d) + 3 * l + d] += wert;
    }
}

void sanduhrdehnungen_bestimmen(const double (*knoten)[3], const double* materialmatrix, const double (*waermedehnung)[6],
                                const Solidbewegung& b, const Plastizitaetsfeld& feld, Sanduhrdehnung* punkte) {
  Solidsanduhr s;
  double verlauf[8][alle], volumen[8], amplitude[4][3], x[alle] = {}, H[9];
  sanduhrvektoren(knoten, s.gamma);
  verlauf_bestimmen(knoten, verlauf, volumen);
  bewegungen_bestimmen(s, b, amplitude, x);
  moden_bestimmen(verlauf, volumen, materialmatrix, waermedehnung, x);
  for (int p = 0; p < 8; ++p) {
    gradient_bestimmen(verlauf[p], x, punkte[p].gradient);
    dehnung_bestimmen(punkte[p].gradient, punkte[p].elastisch);
  }
  const float* stand = feld.stabilisierung().jetzt;
  if (!stand) return;
  for (int r = 0; r < alle; ++r) x[r] = r < bewegungen ? x[r] - stand[r] : 0;
  moden_bestimmen(verlauf, volumen, materialmatrix, waermedehnung, x);
  for (int p = 0; p < 8; ++p) {
    gradient_bestimmen(verlauf[p], x, H);
    dehnung_bestimmen(H, punkte[p].elastisch);
  }
}

}  // namespace korvex
