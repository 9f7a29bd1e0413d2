// Solves a few elements with a dense matrix, the way the analysis loop does it: K du = load - internal force.
//
//   Rechnung r(3);                       // degrees of freedom per node
//   r.vorgeben(1, 0, 0);                 // node 1, direction 0, value 0
//   r.last(2, 1, 100);
//   r.iterieren(5);                      // node values are in knotenberechnungsgroessen
#pragma once

#include <gtest/gtest.h>

#include <map>
#include <vector>

#include "elements/strukturelement.h"
#include "model/matrizen.h"  // keeps the BLAS on one thread
#include "modell.h"

extern "C" {
void dgesv_(const int* n, const int* nrhs, double* a, const int* lda, int* ipiv, double* b, const int* ldb, int* info);
void dsyev_(const char* jobz, const char* uplo, const int* n, double* a, const int* lda, double* w, double* work,
            const int* lwork, int* info);
}

namespace korvex {

struct Elementsystem {
  int n = 0;
  std::vector<double> K, f;
};

inline Elementsystem elementsystem(int element) {
  Elementsystem s{elementknoten_lesen(element)[0] * strukturfreiheitsgrade(elementtyp_lesen(element)), {}, {}};
  s.K.assign(elementmatrix_woerter, -77);
  s.f.assign(elementvektor_woerter, -77);
  struktur_steifigkeitsmatrix_und_vektor_erzeugen(element, s.K.data(), s.f.data());
  return s;
}

inline std::vector<double> eigenwerte(int n, std::vector<double> K) {
  std::vector<double> w(n), arbeit(100 * n);
  const int platz = 100 * n;
  int info;
  dsyev_("N", "U", &n, K.data(), &n, w.data(), arbeit.data(), &platz, &info);
  return w;
}

struct Rechnung {
  int d, n;
  std::map<int, double> vorgegeben;
  std::vector<double> lasten;

  explicit Rechnung(int freiheitsgrade) : d(freiheitsgrade), n(d * knoten_anzahl()), lasten(n) {}
  void vorgeben(int knoten, int richtung, double wert) { vorgegeben[d * (knoten - 1) + richtung] = wert; }
  void last(int knoten, int richtung, double kraft) { lasten[d * (knoten - 1) + richtung] += kraft; }

  // Residual of all degrees of freedom; K column by column, which is the same for a symmetric matrix.
  std::vector<double> aufbauen(std::vector<double>* K) const {
    strukturelemente_vorbereiten();
    std::vector<double> rest = lasten;
    K->assign(n * n, 0);
    for (int e = 1; e <= element_anzahl(); ++e) {
      const Elementsystem s = elementsystem(e);
      const auto global = [&](int i) { return d * (elementknoten_lesen(e)[1 + i / d] - 1) + i % d; };
      for (int i = 0; i < s.n; ++i) {
        rest[global(i)] += s.f[i];
        for (int j = 0; j < s.n; ++j) (*K)[n * global(i) + global(j)] += s.K[s.n * i + j];
      }
    }
    EXPECT_EQ(elementfehler_melden(), 0);
    return rest;
  }

  // Nodes of a flat shell may spin about the normal: almost nothing holds them, as in the equation solver.
  void freie_drehungen_halten(std::vector<double>& K) const {
    for (int k = 0; k < n; k += 6) {
      const double summe = K[(n + 1) * (k + 3)] + K[(n + 1) * (k + 4)] + K[(n + 1) * (k + 5)];
      for (int i = k + 3; i < k + 6; ++i) K[(n + 1) * i] += 1e-10 * summe;
    }
  }

  void iterieren(int anzahl) const {
    std::vector<double> K;
    std::vector<int> tausch(n);
    for (const auto& [i, wert] : vorgegeben) knotenberechnungsgroessen(1 + i / d)[i % d] = static_cast<float>(wert);
    for (int it = 0; it < anzahl; ++it) {
      std::vector<double> x = aufbauen(&K);
      for (const auto& [i, wert] : vorgegeben) {
        for (int j = 0; j < n; ++j) K[n * i + j] = K[n * j + i] = i == j;
        x[i] = 0;
      }
      if (d == 6) freie_drehungen_halten(K);
      const int eins = 1;
      int info;
      dgesv_(&n, &eins, K.data(), &n, tausch.data(), x.data(), &n, &info);
      ASSERT_EQ(info, 0);
      for (int i = 0; i < n; ++i) knotenberechnungsgroessen(1 + i / d)[i % d] += static_cast<float>(x[i]);
    }
  }
};

}  // namespace korvex
