#include "elements/schale.h"
#include "elements/schale_drehung.h"
#include "elements/schale_system.h"
#include "model/einstellungen.h"

namespace korvex {

namespace {

// From nodes and directors to the six degrees of freedom of each node: K := T' K T, f := T' f.
template <int N>
void auf_drehungen_umrechnen(const Schalenelement& e, const Schalensystem<N>& s, double* K, double* f) {
  constexpr int n = 6 * N;
  double KT[n][n];
  for (int i = 0; i < n; ++i)
    for (int k = 0; k < N; ++k)
      for (int c = 0; c < 3; ++c) {
        KT[i][6 * k + c] = s.K[i][2 * N * c + k];
        KT[i][6 * k + 3 + c] = 0;
        for (int a = 0; a < 3; ++a) KT[i][6 * k + 3 + c] += s.K[i][2 * N * a + N + k] * e.drehung[k][a][c];
      }
  for (int k = 0; k < N; ++k)
    for (int c = 0; c < 3; ++c) {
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

void schalensteifigkeit(int element, bool endlich, const Plastizitaetsfeld& feld, double* K, double* f) {
  Schalenelement e;
  schalenelement_lesen(element, endlich, &e);
  std::fill_n(K, 36 * e.anzahl * e.anzahl, 0.);
  std::fill_n(f, 6 * e.anzahl, 0.);
  mit_schalenknoten(e.anzahl, [&]<int N>() {
    Schalensystem<N> s;
    if (schalensystem_bestimmen(e, schalenpunkte(e.typ), feld, &s)) auf_drehungen_umrechnen(e, s, K, f);
  });
}

}  // namespace

void allgemeine_schale_steifigkeit(int element, double* matrix, double* vektor) {
  schalensteifigkeit(element, geometrisch_nichtlinear() != 0, plastizitaetsfeld_bestimmen(element), matrix, vektor);
}

void mindlin_reisser_schale_steifigkeit(int element, double* matrix, double* vektor) {
  schalensteifigkeit(element, false, {}, matrix, vektor);
}

}  // namespace korvex
