// Products of element size: own loops next to the BLAS, on one thread and on all at once.
//
//   n   Faeden   eigene ns   BLAS ns   Verhaeltnis
//
// Alone the BLAS is ahead from n = 8 on; side by side its calls queue at a lock, and it is from n = 12 on. There
// src/model/matrixbloecke.cpp draws the line: above it both columns are the BLAS.
#include <algorithm>
#include <cstdio>
#include <functional>
#include <thread>
#include <vector>

#include "model/matrixbloecke.h"
#include "model/matrizen.h"
#include "platform/uhr.h"

using namespace korvex;

namespace {

using Produkt = std::function<void(double* C, const double* A, const double* B)>;

// Nanoseconds per product while every thread multiplies; best of three rounds.
double dauer(int n, int faeden, const Produkt& produkt) {
  const int aufrufe = 20000000 / (n * n * n) + 1;
  double beste = 1e9;
  for (int runde = 0; runde < 3; ++runde) {
    const double start = uhr_sekunden();
    std::vector<std::thread> laufende;
    for (int i = 0; i < faeden; ++i)
      laufende.emplace_back([&] {
        const std::vector<double> A(n * n, 1.1), B(n * n, 0.3);
        std::vector<double> C(n * n);
        for (int k = 0; k < aufrufe; ++k) produkt(C.data(), A.data(), B.data());
      });
    for (std::thread& faden : laufende) faden.join();
    beste = std::min(beste, (uhr_sekunden() - start) / aufrufe * 1e9);
  }
  return beste;
}

}  // namespace

int main() {
  std::printf(" n   Faeden   eigene ns   BLAS ns   Verhaeltnis\n");
  const int alle = static_cast<int>(std::thread::hardware_concurrency());
  for (int n : {3, 6, 9, 12, 24})
    for (int faeden : {1, alle}) {
      const double eigene = dauer(n, faeden, [n](double* C, const double* A, const double* B) {
        blas_double_skalarmatrixmatrix(1, n, n, n, 1, C, A, B);
      });
      const double blas = dauer(n, faeden, [n](double* C, const double* A, const double* B) {
        cblas_dgemm(CblasRowMajor, CblasNoTrans, CblasNoTrans, n, n, n, 1, A, n, B, n, 1, C, n);
      });
      std::printf("%2d   %6d   %9.0f   %7.0f   %11.2f\n", n, faeden, eigene, blas, eigene / blas);
    }
}
