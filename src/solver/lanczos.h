// The eigenpairs of K v = lambda M v that lie nearest to a shift, several directions at a time:
//
//   Q0 ─► inv(K - s M) M Q0 ─► what is new in it: Q1 ─► ... until the pairs in the space of all Q stand still
//
//   Eigenproblem p = {n, einsetzen, masse_mal};
//   const Eigenpaare e = lanczosverfahren(p, 10);
//   lambda = s + 1 / e.theta[0];                       // v: e.vektoren[1 .. n]
//
// A block finds an eigenvalue as often as it occurs, where a single direction would meet it once. The same on every machine
// and with any number of threads.
#pragma once

#include <functional>
#include <vector>

namespace korvex {

// Vectors are n apart, each from entry 1 on.
struct Eigenproblem {
  long long n;
  std::function<void(int anzahl, double* x)> einsetzen;                   // X := inv(K - s M) X
  std::function<void(int anzahl, const double* x, double* y)> masse_mal;  // Y := M X
};

struct Eigenpaare {
  std::vector<double> theta;     // 1 / (lambda - s), the largest magnitude first
  std::vector<double> vektoren;  // v' M v = 1
  bool genau = false;            // false: the search was given up before they stood still
};

// Fewer when the problem has no more.
Eigenpaare lanczosverfahren(const Eigenproblem& problem, int gesucht);

}  // namespace korvex
