#include "elements/logdehnung.h"

#include <algorithm>
#include <cmath>

#include "elements/volumen_material.h"
#include "model/matrizen.h"

namespace korvex {

namespace {

// ln U is the function f(E) = ln(1 + 2 E) / 2 of the principal strains E. In principal axes its derivatives are divided
// differences of f, which stay smooth where two of the strains meet:
//
//   d f_ab = f[a, b] dE_ab      d2 f_ab = sum over c of f[a, c, b] (dE_ac dE'_cb + dE'_ac dE_cb)
struct Differenzen {
  double erste[3][3], zweite[3][3][3];
};

double erste_differenz(double x, double y) {  // x, y: 1 + 2 E
  const double r = (x - y) / (x + y);
  return 2 / (x + y) * (std::abs(r) < 1e-4 ? 1 + r * r / 3 : std::atanh(r) / r);
}

double zweite_differenz(double x, double y, double z) {
  constexpr double nah = 1e-3;
  const auto [kleinster, groesster] = std::minmax({x, y, z});
  const double mitte = (x + y + z) / 3, rest = x + y + z - kleinster - groesster;
  if (groesster - kleinster > nah * mitte)
    return 2 * (erste_differenz(groesster, rest) - erste_differenz(rest, kleinster)) / (groesster - kleinster);
  const double streuung = (x - mitte) * (x - mitte) + (y - mitte) * (y - mitte) + (z - mitte) * (z - mitte);
  return -(1 + streuung / (4 * mitte * mitte)) / (mitte * mitte);
}

Differenzen differenzen_bestimmen(const double* x) {
  Differenzen f;
  for (int a = 0; a < 3; ++a)
    for (int b = 0; b < 3; ++b) {
      f.erste[a][b] = a <= b ? erste_differenz(x[a], x[b]) : f.erste[b][a];
      for (int c = 0; c < 3; ++c) {  // the same in any order of the three: the ascending one comes first
        const int erster = std::min({a, b, c}), letzter = std::max({a, b, c}), mittlerer = a + b + c - erster - letzter;
        f.zweite[a][b][c] = a <= b && b <= c ? zweite_differenz(x[a], x[b], x[c]) : f.zweite[erster][mittlerer][letzter];
      }
    }
  return f;
}

// Work of the stress T on the second derivative; a unit shear strain has two halves.
void kruemmung_addieren(const Differenzen& f, const double* T, double* tangente) {
  for (int a = 0; a < 3; ++a)
    for (int b = 0; b < 3; ++b)
      for (int c = 0; c < 3; ++c) {
        const int r = voigtstelle[a][c], q = voigtstelle[c][b];  // dE_ac dE_cb
        const double arbeit = f.zweite[a][c][b] * T[voigtstelle[a][b]] / ((r < 3 ? 1 : 2) * (q < 3 ? 1 : 2));
        tangente[6 * r + q] += arbeit;
        tangente[6 * q + r] += arbeit;
      }
}

void transponieren(const double (&A)[3][3], double (&B)[3][3]) {
  for (int i = 0; i < 3; ++i)
    for (int j = 0; j < 3; ++j) B[i][j] = A[j][i];
}

}  // namespace

void logdehnung_bestimmen(const double* green_lagrange, Logdehnung* l) {
  constexpr double kleinste = -0.49995;  // a hundredth of the length is left: an iteration may have bent a shell too far
  double E[9], V[9];
  for (int i = 0; i < 9; ++i) E[i] = green_lagrange[voigtstelle[i / 3][i % 3]] / (i % 4 ? 2 : 1);
  jacobiverfahren(3, 0, E, V);
  std::fill_n(l->dehnung, 6, 0.);
  for (int a = 0; a < 3; ++a) {
    const double laenge = std::hypot(V[a], V[3 + a], V[6 + a]), e = std::max(E[4 * a], kleinste), log = std::log1p(2 * e) / 2;
    for (int i = 0; i < 3; ++i) l->achsen[a][i] = V[3 * i + a] / laenge;
    l->streckquadrat[a] = 1 + 2 * e;
    for (int r = 0; r < 6; ++r) l->dehnung[r] += (r < 3 ? 1 : 2) * log * l->achsen[a][voigt[r][0]] * l->achsen[a][voigt[r][1]];
  }
}

void auf_green_lagrange_umrechnen(const Logdehnung& l, double* spannung, double* tangente) {
  const Differenzen f = differenzen_bestimmen(l.streckquadrat);
  double zurueck[3][3], T[6];
  const double waermevolumen = std::exp(l.waermedehnung);
  for (int r = 0; r < 6; ++r) spannung[r] *= waermevolumen;
  for (int i = 0; i < 36 && tangente; ++i) tangente[i] *= waermevolumen;
  transponieren(l.achsen, zurueck);
  spannung_drehen(zurueck, spannung);
  std::copy_n(spannung, 6, T);
  for (int r = 0; r < 6; ++r) spannung[r] *= f.erste[voigt[r][0]][voigt[r][1]];
  spannung_drehen(l.achsen, spannung);
  if (!tangente) return;
  matrix_drehen(zurueck, tangente);
  for (int r = 0; r < 6; ++r)
    for (int q = 0; q < 6; ++q) tangente[6 * r + q] *= f.erste[voigt[r][0]][voigt[r][1]] * f.erste[voigt[q][0]][voigt[q][1]];
  kruemmung_addieren(f, T, tangente);
  matrix_drehen(l.achsen, tangente);
}

// U S U / J
void auf_gedrehte_achsen_umrechnen(const Logdehnung& l, double* spannung) {
  double U[3][3] = {}, J = 1;
  for (int a = 0; a < 3; ++a) {
    const double streckung = std::sqrt(l.streckquadrat[a]);
    J *= streckung;
    for (int i = 0; i < 3; ++i)
      for (int j = 0; j < 3; ++j) U[i][j] += streckung * l.achsen[a][i] * l.achsen[a][j];
  }
  spannung_drehen(U, spannung);
  for (int r = 0; r < 6; ++r) spannung[r] /= J;
}

}  // namespace korvex
