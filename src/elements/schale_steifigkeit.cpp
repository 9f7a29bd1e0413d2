#include "elements/schale.h"
#include "elements/schale_drehung.h"
#include "elements/schale_system.h"
#include "model/einstellungen.h"

namespace korvex {

namespace {

// From nodes and directors to the six degrees of freedom of each node: K := T' K T, f := T' f. The surface follows a node
// and its director, the director the node's rotation.
template <int N>
void auf_drehungen_umrechnen(const Schalenelement& e, const Schalensystem<N>& s, double* K, double* f) {
  constexpr int n = 6 * N;
  double KT[n][n];
  for (int i = 0; i < n; ++i)
    for (int k = 0; k < N; ++k)
      for (int c = 0; c < 3; ++c) {
        const double *x = &s.K[i][k], *d = x + N;
        KT[i][6 * k + c] = x[2 * N * c];
        KT[i][6 * k + 3 + c] = 0;
        for (int a = 0; a < 3; ++a) KT[i][6 * k + 3 + c] += (d[2 * N * a] - e.hoehe[k] * x[2 * N * a]) * e.drehung[k][a][c];
      }
  for (int k = 0; k < N; ++k)
    for (int c = 0; c < 3; ++c) {
      double *verschiebung = K + n * (6 * k + c), *drehung = verschiebung + 3 * n, moment = 0;
      std::copy_n(KT[2 * N * c + k], n, verschiebung);
      std::fill_n(drehung, n, 0.);
      for (int a = 0; a < 3; ++a) {
        const int x = 2 * N * a + k, d = x + N;
        moment += e.drehung[k][a][c] * (s.f[d] - e.hoehe[k] * s.f[x]);
        for (int i = 0; i < n; ++i) drehung[i] += e.drehung[k][a][c] * (KT[d][i] - e.hoehe[k] * KT[x][i]);
      }
      f[6 * k + c] = s.f[2 * N * c + k];
      f[6 * k + 3 + c] = moment;
    }
}

template <int N>
void schalensteifigkeit(const Schalenelement& e, double* K, double* f) {
  const int punkte = e.typ > 200 ? 1 : N == 3 || N == 6 ? 3 : 4;
  Schalensystem<N> s;
  std::fill_n(K, 36 * N * N, 0.);
  std::fill_n(f, 6 * N, 0.);
  if (schalensystem_bestimmen(e, punkte, &s)) auf_drehungen_umrechnen(e, s, K, f);
}

}  // namespace

void allgemeine_schale_steifigkeit(int element, double* matrix, double* vektor) {
  Schalenelement e;
  schalenelement_lesen(element, geometrisch_nichtlinear() != 0, &e);
  mit_schalenknoten(e.anzahl, [&]<int N>() { schalensteifigkeit<N>(e, matrix, vektor); });
}

void mindlin_reisser_schale_steifigkeit(int element, double* matrix, double* vektor) {
  Schalenelement e;
  schalenelement_lesen(element, false, &e);
  mit_schalenknoten(e.anzahl, [&]<int N>() { schalensteifigkeit<N>(e, matrix, vektor); });
}

}  // namespace korvex
