#include "elements/direktor.h"

#include <algorithm>
#include <cmath>

#include "elements/aufbauart.h"
#include "model/einstellungen.h"

namespace korvex {

namespace {

// The turned vector is a n + b t x n + c (t n) t, where a = cos |t|, b = sin |t| / |t| and c = (1 - cos |t|) / |t|^2 are
// smooth functions of q = t t: the sums S(m) of (-q)^k / (2k + m)! for m = 0, 1, 2. They obey
//   S(m) = 1 / m! - q S(m + 2),     d S(m) / dq = (m S(m + 2) - S(m + 1)) / 2
struct Drehung {
  double S[7];

  explicit Drehung(const Vektor& t) {
    constexpr double kehrwerte[] = {1, 1, 1. / 2, 1. / 6, 1. / 24};  // 1 / m!
    const double q = punktprodukt(t, t), winkel = std::sqrt(q);
    if (q > 1) {
      S[0] = std::cos(winkel);
      S[1] = std::sin(winkel) / winkel;
      for (int m = 0; m < 5; ++m) S[m + 2] = (kehrwerte[m] - S[m]) / q;
      return;
    }
    S[5] = 1 / 120. * (1 - q / 42 * (1 - q / 72 * (1 - q / 110 * (1 - q / 156 * (1 - q / 210)))));
    S[6] = 1 / 720. * (1 - q / 56 * (1 - q / 90 * (1 - q / 132 * (1 - q / 182 * (1 - q / 240)))));
    for (int m = 4; m >= 0; --m) S[m] = kehrwerte[m] - q * S[m + 2];
  }
  double erste(int m) const { return (m * S[m + 2] - S[m + 1]) / 2; }  // derivatives by q
  double zweite(int m) const { return (m * erste(m + 2) - erste(m + 1)) / 2; }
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
  const Vektor nach_q = 2 * (r.erste(0) * n + r.erste(1) * txn + r.erste(2) * tn * t);
  const double T[] = {t.x, t.y, t.z}, N[] = {n.x, n.y, n.z}, Q[] = {nach_q.x, nach_q.y, nach_q.z};
  for (int c = 0; c < 3; ++c)
    for (int k = 0; k < 3; ++k) ableitung[c][k] = Q[c] * T[k] + r.S[1] * kreuz[c][k] + r.S[2] * (T[c] * N[k] + (c == k) * tn);
  return (r.S[0] - 1) * n + r.S[1] * txn + r.S[2] * tn * t;
}

Vektor spinrichtung(const Vektor& d, const double (*ableitung)[3]) {
  // The derivative J obeys J t = 0 for this direction t, and d J = 0 as d stays of length 1: its cofactors are d t'.
  const Vektor x = vektor(ableitung[0]), y = vektor(ableitung[1]), z = vektor(ableitung[2]);
  const Vektor t = d.x * kreuzprodukt(y, z) + d.y * kreuzprodukt(z, x) + d.z * kreuzprodukt(x, y);
  return laenge(t) > 1e-9 ? normiert(t) : Vektor{};
}

void direktorkruemmung(const Vektor& n, const Vektor& t, const Vektor& kraft, double (*ableitung)[3]) {
  // kraft d = a u + b (t v) + c (t n) (t kraft) with u = n kraft, v = n x kraft
  const Drehung r(t);
  const Vektor v = kreuzprodukt(n, kraft);
  const double u = punktprodukt(n, kraft), tv = punktprodukt(t, v), tn = punktprodukt(t, n), tk = punktprodukt(t, kraft);
  const double erste = 2 * (r.erste(0) * u + r.erste(1) * tv + r.erste(2) * tn * tk);
  const double zweite = 4 * (r.zweite(0) * u + r.zweite(1) * tv + r.zweite(2) * tn * tk);
  const Vektor gemischt = 2 * (r.erste(1) * v + r.erste(2) * (tk * n + tn * kraft));
  const double T[] = {t.x, t.y, t.z}, N[] = {n.x, n.y, n.z}, K[] = {kraft.x, kraft.y, kraft.z},
               G[] = {gemischt.x, gemischt.y, gemischt.z};
  for (int i = 0; i < 3; ++i)
    for (int k = 0; k < 3; ++k)
      ableitung[i][k] =
          (i == k) * erste + zweite * T[i] * T[k] + T[i] * G[k] + G[i] * T[k] + r.S[2] * (N[i] * K[k] + K[i] * N[k]);
}

Vektor moment_am_drehvektor(const Vektor& moment, const Vektor& t) {
  const Drehung r(t);  // a change dt of the vector turns the node by S1 dt + S2 t x dt + S3 (t dt) t
  return r.S[1] * moment + r.S[2] * kreuzprodukt(moment, t) + r.S[3] * punktprodukt(moment, t) * t;
}

Vektor moment_im_raum(const Vektor& am_drehvektor, const Vektor& t) {
  const double q = punktprodukt(t, t);
  if (q == 0) return am_drehvektor;
  const Drehung r(t);
  const double quer = r.S[1] / (2 * r.S[2]), laengs = punktprodukt(am_drehvektor, t) / q;
  return quer * am_drehvektor + 0.5 * kreuzprodukt(t, am_drehvektor) + (1 - quer) * laengs * t;
}

// A moment does the same work on either, so the two matrices are each other's transpose: that of the opposite vector.
Vektor drehung_im_raum(const Vektor& zuwachs, const Vektor& t) { return moment_am_drehvektor(zuwachs, -1 * t); }
Vektor drehvektorzuwachs(const Vektor& drehung, const Vektor& t) { return moment_im_raum(drehung, -1 * t); }

bool momente_an_gedrehten() {
  return (geometrisch_nichtlinear() || aufbau_ohne_matrix()) && berechnungsart() < BERECHNUNG_EIGENWERTE;
}

}  // namespace korvex
