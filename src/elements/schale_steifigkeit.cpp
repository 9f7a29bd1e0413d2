/*
 * Builds the stiffness matrix and force vector of a shell element with six degrees of freedom per
 * node. Both entry points lead to schalensteifigkeit, which reads the element, clears the output
 * and gets a system in nodes and directors from schalensystem_bestimmen. auf_drehungen_umrechnen
 * overwrites K with the converted matrix and direktorkruemmung_eintragen adds to it, so the latter
 * has to come second.
 */
#include "elements/schale.h"
#include "elements/schale_drehung.h"
#include "elements/schale_system.h"
#include "model/arbeitsfelder.h"
#include "model/einstellungen.h"
#include <cstdlib>

namespace korvex {

namespace {

// From nodes and directors to the six degrees of freedom of each node: K := T' K T, f := T' f.
template <int N>
void auf_drehungen_umrechnen(const Schalenelement& e, const Schalensystem<N>& s, double* K, double* f) {
  constexpr int n = 6 * N;
  double KT[n][n];
  // First half, K T: a rotation of node k moves no director but its own, so each rotation column
  // mixes just three columns.
  for (int i = 0; i < n; ++i)
    for (int k = 0; k < N; ++k)
      for (int c = 0; c < 3; ++c) {
        KT[i][6 * k + c] = s.K[i][2 * N * c + k];
        KT[i][6 * k + 3 + c] = 0;
        for (int a = 0; a < 3; ++a) KT[i][6 * k + 3 + c] += s.K[i][2 * N * a + N + k] * e.drehung[k][a][c];
      }
  for (int k = 0; k < N; ++k)
    for (int c = 0; c < 3; ++c) {
      // Second half, T' from the left, on whole rows of K: the row of rotation c lies three below
      // that of displacement c.
      double *verschiebung = K + n * (6 * k + c), *drehung = verschiebung + 3 * n, moment = 0;
      std::copy_n(KT[2 * N * c + k], n, verschiebung);
      std::fill_n(drehung, n, 0.);
      for (int a = 0; a < 3; ++a) {
        const int d = 2 * N * a + N + k;
        moment += e.drehung[k][a][c] * s.f[d];
        for (int i = 0; i < n; ++i) drehung[i] += e.drehung[k][a][c] * KT[d][i];
      }
      f[6 * k + c] = s.f[2 * N * c + k];
      f[6 * k + 3 + c] = moment;
    }
}

// A director that turns far moves on a sphere: its force resists or helps further turns.
void direktorkruemmung_eintragen(const Schalenelement& e, const double* f, double* K) {
  const int n = 6 * e.anzahl;
  for (int k = 0; k < e.anzahl; ++k) {
    const double* kraft = f + e.anzahl + k;
    const Vektor drehung = vektor(knotenberechnungsgroessen(e.knoten[k + 1]) + 3);
    double H[3][3];
    // s.f holds the negative internal force; the minus signs bring the internal force back.
    direktorkruemmung(schalendirektor(e, k), drehung, {-kraft[0], -kraft[2 * e.anzahl], -kraft[4 * e.anzahl]}, H);
    if (!getenv("KEINP")) { // project
      const auto& J = e.drehung[k]; Vektor t = kreuzprodukt(vektor(J[0]), vektor(J[1])), t2 = kreuzprodukt(vektor(J[1]), vektor(J[2])), t3 = kreuzprodukt(vektor(J[2]), vektor(J[0]));
      if (laenge(t2) > laenge(t)) { t = t2; }
      if (laenge(t3) > laenge(t)) { t = t3; }
      t = 1 / laenge(t) * t; const double T[] = {t.x, t.y, t.z}; double P[3][3], HP[3][3] = {}, Q[3][3] = {};
      // P removes the part along t, and H becomes P H P, so turning about t meets no stiffness
      // from here: t = (0, 0, 1) clears the third row and column of H.
      for (int i = 0; i < 3; ++i) for (int j = 0; j < 3; ++j) P[i][j] = (i == j) - T[i] * T[j];
      for (int i = 0; i < 3; ++i) for (int j = 0; j < 3; ++j) for (int l = 0; l < 3; ++l) HP[i][j] += H[i][l] * P[l][j];
      for (int i = 0; i < 3; ++i) for (int j = 0; j < 3; ++j) for (int l = 0; l < 3; ++l) Q[i][j] += P[i][l] * HP[l][j];
      for (int i = 0; i < 3; ++i) for (int j = 0; j < 3; ++j) H[i][j] = Q[i][j];
    }
    for (int i = 0; i < 3; ++i)
      for (int j = 0; j < 3; ++j) K[n * (6 * k + 3 + i) + 6 * k + 3 + j] += H[i][j];
  }
}

void schalensteifigkeit(int element, bool endlich, const Plastizitaetsfeld& feld, double* K, double* f) {
  Schalenelement e;
  schalenelement_lesen(element, endlich, &e);
  // Cleared first, so that the caller gets zeros if schalensystem_bestimmen fails. Four nodes make
  // 576 values here and 24 in f.
  std::fill_n(K, 36 * e.anzahl * e.anzahl, 0.);
  std::fill_n(f, 6 * e.anzahl, 0.);
  mit_schalenknoten(e.anzahl, [&]<int N>() {
    Schalensystem<N> s;
    if (schalensystem_bestimmen(e, schalenpunkte(e.typ), feld, &s)) {
      auf_drehungen_umrechnen(e, s, K, f);
      if (endlich) direktorkruemmung_eintragen(e, s.f, K);
    }
  });
}

}  // namespace

void allgemeine_schale_steifigkeit(int element, double* matrix, double* vektor) {
  schalensteifigkeit(element, geometrisch_nichtlinear() != 0, plastizitaetsfeld_bestimmen(element), matrix, vektor);
}

// Small displacements whatever the settings say, and no plastic states.
void mindlin_reisser_schale_steifigkeit(int element, double* matrix, double* vektor) {
  schalensteifigkeit(element, false, {}, matrix, vektor);
}

}  // namespace korvex
