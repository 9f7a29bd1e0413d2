#include "solver/lanczos.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <functional>
#include <numeric>

#include "model/matrizen.h"
#include "platform/faeden.h"

namespace korvex {

namespace {

constexpr int blockbreite = 4;
constexpr long long zeilen_je_stueck = 4096;
constexpr double nichts_neues = 1e-12, nur_rauschen = 0.5;  // what is left of a direction that the space contains
constexpr double genauigkeit = 1e-5;        // residual of a pair, as part of its theta, whose error is the square of it
constexpr double rundungsrauschen = 1e-14;  // of the largest theta, in all others

// M-orthonormal directions and their products with M.
struct Richtungen {
  long long n;
  int anzahl;
  std::vector<double> q, p;

  Richtungen(long long n, int anzahl) : n(n), anzahl(anzahl), q(static_cast<std::size_t>(n * anzahl + 1)), p(q.size()) {}
  double* Q(int i = 0) { return q.data() + n * i + 1; }
  double* P(int i = 0) { return p.data() + n * i + 1; }
  const double* Q(int i = 0) const { return q.data() + n * i + 1; }
  const double* P(int i = 0) const { return p.data() + n * i + 1; }
};

struct Raum {
  const Eigenproblem& problem;
  std::vector<Richtungen> bloecke = {};
  int groesse = 0;
  std::vector<std::vector<double>> spalten = {};  // of Q' M inv(K - s M) M Q, down to the block of its own
  std::vector<double> kopplung = {};              // of the last block with what follows: rows of the new one
  std::vector<double> bild = {};                  // inv(K - s M) M Q of the last block
  std::uint64_t zufall = 1;
};

// What the space has of the new directions: P' X, a column for each. Summed over pieces, so that it is the same for any number
// of threads.
std::vector<double> anteile_bestimmen(const Raum& raum, const Richtungen& neu) {
  const int n = static_cast<int>(neu.n), m = raum.groesse, b = neu.anzahl;
  const std::size_t werte = static_cast<std::size_t>(m) * static_cast<std::size_t>(b);
  std::vector<double> teile(static_cast<std::size_t>((n - 1) / zeilen_je_stueck + 1) * werte), summe(werte);
  parallel_schleife(0, m ? n - 1 : -1, zeilen_je_stueck, [&](long long von, long long bis) {
    double* ziel = &teile[static_cast<std::size_t>(von / zeilen_je_stueck) * werte];
    for (const Richtungen& alt : raum.bloecke) {
      cblas_dgemm(CblasColMajor, CblasTrans, CblasNoTrans, alt.anzahl, b, static_cast<int>(bis - von + 1), 1, alt.P() + von, n,
                  neu.Q() + von, n, 0, ziel, m);
      ziel += alt.anzahl;
    }
  });
  for (std::size_t i = 0; i < teile.size(); ++i) summe[i % werte] += teile[i];
  return summe;
}

// Y += s X C, with X the directions of the space or their products with M.
void kombination_addieren(const Raum& raum, const double* (Richtungen::*X)(int) const, int spalten, double s, const double* C,
                          double* Y) {
  const int n = static_cast<int>(raum.problem.n);
  parallel_schleife(0, n - 1, zeilen_je_stueck, [&](long long von, long long bis) {
    const double* zeilen = C;
    for (const Richtungen& alt : raum.bloecke) {
      cblas_dgemm(CblasColMajor, CblasNoTrans, CblasNoTrans, static_cast<int>(bis - von + 1), spalten, alt.anzahl, s,
                  (alt.*X)(0) + von, n, zeilen, raum.groesse, 1, Y + von, n);
      zeilen += alt.anzahl;
    }
  });
}

// One after the other, each without its share in those before it. `bekannt` is the squared length of what was taken out of each
// already; one of which nothing else is left is dropped.
void untereinander_trennen(Richtungen& neu, const std::vector<double>& bekannt, double grenze) {
  const int n = static_cast<int>(neu.n);
  int bleiben = 0;
  for (int j = 0; j < neu.anzahl; ++j) {
    double *x = neu.Q(bleiben), *y = neu.P(bleiben), quadrat = bekannt[j];
    if (bleiben < j) std::copy_n(neu.Q(j), n, x), std::copy_n(neu.P(j), n, y);
    for (int i = 0; i < 2 * bleiben; ++i) {  // twice, as above
      const int k = i % bleiben;
      const double c = cblas_ddot(n, neu.P(k), 1, x, 1);
      cblas_daxpy(n, -c, neu.Q(k), 1, x, 1);
      cblas_daxpy(n, -c, neu.P(k), 1, y, 1);
      quadrat += c * c;
    }
    const double rest = cblas_ddot(n, x, 1, y, 1);
    if (!(rest > grenze * grenze * (quadrat + rest))) continue;
    cblas_dscal(n, 1 / std::sqrt(rest), x, 1);
    cblas_dscal(n, 1 / std::sqrt(rest), y, 1);
    ++bleiben;
  }
  neu.anzahl = bleiben;
}

std::vector<double> quadratsummen(const std::vector<double>& anteile, int spalten) {
  std::vector<double> summen(static_cast<std::size_t>(spalten));
  const std::size_t zeilen = anteile.size() / summen.size();
  for (std::size_t i = 0; i < anteile.size(); ++i) summen[i / zeilen] += anteile[i] * anteile[i];
  return summen;
}

// Makes the new directions M-orthonormal to the space and to each other, and returns what the space had of them. Twice, as
// what is left of a direction may be little more than the rounding of what was taken out.
std::vector<double> orthonormieren(const Raum& raum, Richtungen& neu) {
  const std::vector<double> anteile = anteile_bestimmen(raum, neu);
  kombination_addieren(raum, &Richtungen::Q, neu.anzahl, -1, anteile.data(), neu.Q());
  raum.problem.masse_mal(neu.anzahl, neu.Q() - 1, neu.P() - 1);
  untereinander_trennen(neu, quadratsummen(anteile, neu.anzahl), nichts_neues);
  if (neu.anzahl == 0) return anteile;

  const std::vector<double> rest = anteile_bestimmen(raum, neu);
  kombination_addieren(raum, &Richtungen::Q, neu.anzahl, -1, rest.data(), neu.Q());
  kombination_addieren(raum, &Richtungen::P, neu.anzahl, -1, rest.data(), neu.P());
  untereinander_trennen(neu, quadratsummen(rest, neu.anzahl), nur_rauschen);
  return anteile;
}

double zufallszahl(std::uint64_t& zustand) {
  zustand = zustand * 6364136223846793005u + 1442695040888963407u;
  return static_cast<double>(zustand >> 11) / 9007199254740992. - 0.5;
}

// Adds random directions to a block, or begins one. They are solved once: what has no mass must not be in them.
Richtungen verbreitern(Raum& raum, const Richtungen& block) {
  const Eigenproblem& p = raum.problem;
  const int zufaellige = static_cast<int>(std::min<long long>(blockbreite, p.n));
  Richtungen neu(p.n, block.anzahl + zufaellige);
  std::copy_n(block.Q(), p.n * block.anzahl, neu.Q());
  for (long long i = 0; i < p.n * zufaellige; ++i) neu.P(block.anzahl)[i] = zufallszahl(raum.zufall);
  p.masse_mal(zufaellige, neu.P(block.anzahl) - 1, neu.Q(block.anzahl) - 1);
  p.einsetzen(zufaellige, neu.Q(block.anzahl) - 1);
  orthonormieren(raum, neu);
  return neu;
}

// Takes the block into the space; returns what follows from it.
Richtungen erweitern(Raum& raum, Richtungen block) {
  const long long n = block.n;
  const int breite = block.anzahl;
  Richtungen neu(n, breite);
  std::copy_n(block.P(), n * breite, neu.Q());
  raum.problem.einsetzen(breite, neu.Q() - 1);
  raum.bild.assign(neu.Q(), neu.Q() + n * breite);
  raum.bloecke.push_back(std::move(block));
  raum.groesse += breite;
  const std::vector<double> anteile = orthonormieren(raum, neu);
  for (int j = 0; j < breite; ++j)
    raum.spalten.emplace_back(anteile.begin() + j * raum.groesse, anteile.begin() + (j + 1) * raum.groesse);
  raum.kopplung.assign(static_cast<std::size_t>(neu.anzahl * breite), 0.);
  if (neu.anzahl)
    cblas_dgemm(CblasColMajor, CblasTrans, CblasNoTrans, neu.anzahl, breite, static_cast<int>(n), 1, neu.P(), static_cast<int>(n),
                raum.bild.data(), static_cast<int>(n), 0, raum.kopplung.data(), neu.anzahl);
  return neu;
}

// The pairs that the space holds, the largest theta first; S has the share of each direction, a column for each pair.
struct Ritzpaare {
  std::vector<double> theta, S;
  const double* spalte(int paar) const { return &S[static_cast<std::size_t>(paar) * theta.size()]; }
};

Ritzpaare ritzpaare_bestimmen(const Raum& raum) {
  const std::size_t m = static_cast<std::size_t>(raum.groesse);
  std::vector<double> T(m * m), werte(m);
  for (std::size_t j = 0; j < m; ++j)
    for (std::size_t i = 0; i <= j; ++i) T[j * m + i] = T[i * m + j] = raum.spalten[j][i];
  symmetrische_eigenwerte(raum.groesse, T.data(), werte.data());

  std::vector<std::size_t> reihenfolge(m);
  std::iota(reihenfolge.begin(), reihenfolge.end(), 0);
  std::ranges::stable_sort(reihenfolge, std::greater(), [&](std::size_t i) { return std::abs(werte[i]); });
  Ritzpaare r;
  for (const std::size_t i : reihenfolge) {
    r.theta.push_back(werte[i]);
    r.S.insert(r.S.end(), T.begin() + static_cast<long long>(i * m), T.begin() + static_cast<long long>((i + 1) * m));
  }
  return r;
}

// The residual of a pair is its share in the last block, times the coupling with what follows.
bool paar_steht(const Raum& raum, const Ritzpaare& r, int paar) {
  const int breite = raum.bloecke.back().anzahl, folgende = static_cast<int>(raum.kopplung.size()) / breite;
  const double* s = r.spalte(paar) + raum.groesse - breite;
  double quadrate = 0;
  for (int i = 0; i < folgende; ++i) {
    const double rest = cblas_ddot(breite, &raum.kopplung[i], folgende, s, 1);
    quadrate += rest * rest;
  }
  const double theta = std::abs(r.theta[paar]);
  return std::sqrt(quadrate) <= std::max(genauigkeit * theta, rundungsrauschen * std::abs(r.theta[0]));
}

bool paare_stehen(const Raum& raum, const Ritzpaare& r, int anzahl) {
  for (int i = 0; i < anzahl; ++i)
    if (!paar_steht(raum, r, i)) return false;
  return true;
}

bool gleiche_werte(const std::vector<double>& a, const std::vector<double>& b, int anzahl) {
  return std::equal(a.begin(), a.begin() + std::min<long long>(anzahl, std::ssize(a)), b.begin(), b.end(),
                    [](double x, double y) { return std::abs(x - y) <= 1e-6 * std::abs(x); });
}

Eigenpaare paare_zusammensetzen(const Raum& raum, const Ritzpaare& r, int anzahl) {
  const long long n = raum.problem.n;
  Eigenpaare e;
  e.theta.assign(r.theta.begin(), r.theta.begin() + anzahl);
  e.vektoren.resize(static_cast<std::size_t>(n * anzahl + 1));
  kombination_addieren(raum, &Richtungen::Q, anzahl, 1, r.S.data(), e.vektoren.data() + 1);
  return e;
}

}  // namespace

// Once the pairs stand still, random directions ask whether one was missed: a ninth of equal ones, for instance. They need
// two steps to show it.
Eigenpaare lanczosverfahren(const Eigenproblem& problem, int gesucht) {
  const int hoechstens = 10 * gesucht + 500;
  Raum raum{problem};
  Ritzpaare r;
  std::vector<double> gefunden;  // when they stood still last
  Richtungen block(problem.n, 0);
  bool genau = false;
  for (int pruefen_ab = 2 * gesucht + 20; !genau && raum.groesse < hoechstens;) {
    if (block.anzahl == 0) block = verbreitern(raum, block);
    genau = block.anzahl == 0;  // there are no more
    if (!genau) block = erweitern(raum, std::move(block));
    if (genau || raum.groesse < pruefen_ab) continue;
    r = ritzpaare_bestimmen(raum);
    pruefen_ab = raum.groesse + raum.groesse / 20;
    if (!paare_stehen(raum, r, gesucht)) continue;
    genau = gleiche_werte(r.theta, gefunden, gesucht);
    gefunden.assign(r.theta.begin(), r.theta.begin() + gesucht);
    if (genau) break;
    block = verbreitern(raum, block);
    pruefen_ab = raum.groesse + 2 * block.anzahl;
  }
  if (raum.groesse == 0) return {.theta = {}, .vektoren = {}, .genau = true};
  r = ritzpaare_bestimmen(raum);
  Eigenpaare e = paare_zusammensetzen(raum, r, std::min(gesucht, raum.groesse));
  e.genau = genau;
  return e;
}

}  // namespace korvex
