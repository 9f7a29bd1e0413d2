#include "elements/schale_drehung.h"

#include <algorithm>
#include <cmath>

namespace korvex {

namespace {

// With q = t t the turned vector is a(q) n + b(q) t x n + c(q) (t n) t, where a = cos |t|, b = sin |t| / |t| and
// c = (1 - cos |t|) / q are the sums of (-q)^k / (2k + m)! for m = 0, 1, 2: smooth at rest, and with them their derivatives.
struct Reihe {
  double wert = 0, erste = 0, zweite = 0;  // derivatives by q
};

Reihe reihe(int m, double q) {
  Reihe r;
  double glied = m == 2 ? 0.5 : 1, ableitung = 0, kruemmung = 0;  // of (-q)^k / (2k + m)!, for k = 0
  for (int k = 1; k < 4 || std::abs(kruemmung) > 1e-20; ++k) {
    r.wert += glied;
    r.erste += ableitung;
    r.zweite += kruemmung;
    const double teiler = -1. / ((2 * k + m) * (2 * k + m - 1));
    kruemmung = teiler * (q * kruemmung + 2 * ableitung);
    ableitung = teiler * (q * ableitung + glied);
    glied *= teiler * q;
  }
  return r;
}

struct Drehung {
  Reihe a, b, c;
  explicit Drehung(const Vektor& t) : a(reihe(0, punktprodukt(t, t))), b(reihe(1, punktprodukt(t, t))), c(reihe(2, punktprodukt(t, t))) {}
};

}  // namespace

Vektor direktorweg(const Vektor& n, const Vektor& t, bool endlich, double (*ableitung)[3]) {
  const double kreuz[3][3] = {{0, n.z, -n.y}, {-n.z, 0, n.x}, {n.y, -n.x, 0}};  // d (t x n)_c / d t_k
  if (!endlich) {
    std::copy_n(kreuz[0], 9, ableitung[0]);
    return kreuzprodukt(t, n);
  }
  const Drehung r(t);
  const Vektor txn = kreuzprodukt(t, n);
  const double tn = punktprodukt(t, n);
  const Vektor nach_q = 2 * (r.a.erste * n + r.b.erste * txn + r.c.erste * tn * t);
  const double T[] = {t.x, t.y, t.z}, N[] = {n.x, n.y, n.z}, Q[] = {nach_q.x, nach_q.y, nach_q.z};
  for (int c = 0; c < 3; ++c)
    for (int k = 0; k < 3; ++k)
      ableitung[c][k] = Q[c] * T[k] + r.b.wert * kreuz[c][k] + r.c.wert * (T[c] * N[k] + (c == k) * tn);
  return (r.a.wert - 1) * n + r.b.wert * txn + r.c.wert * tn * t;
}

void direktorkruemmung(const Vektor& n, const Vektor& t, const Vektor& kraft, double (*ableitung)[3]) {
  // kraft d = a u + b (t v) + c (t n) (t kraft) with u = n kraft, v = n x kraft
  const Drehung r(t);
  const Vektor v = kreuzprodukt(n, kraft);
  const double u = punktprodukt(n, kraft), tv = punktprodukt(t, v), tn = punktprodukt(t, n), tk = punktprodukt(t, kraft);
  const double erste = 2 * (r.a.erste * u + r.b.erste * tv + r.c.erste * tn * tk);
  const double zweite = 4 * (r.a.zweite * u + r.b.zweite * tv + r.c.zweite * tn * tk);
  const Vektor gemischt = 2 * (r.b.erste * v + r.c.erste * (tk * n + tn * kraft));
  const double T[] = {t.x, t.y, t.z}, N[] = {n.x, n.y, n.z}, K[] = {kraft.x, kraft.y, kraft.z},
               G[] = {gemischt.x, gemischt.y, gemischt.z};
  for (int i = 0; i < 3; ++i)
    for (int k = 0; k < 3; ++k)
      ableitung[i][k] = (i == k) * erste + zweite * T[i] * T[k] + T[i] * G[k] + G[i] * T[k] + r.c.wert * (N[i] * K[k] + K[i] * N[k]);
}

}  // namespace korvex
