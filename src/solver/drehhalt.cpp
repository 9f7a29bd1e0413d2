#include "solver/drehhalt.h"

#include <cmath>

#include "model/arbeitsfelder.h"
#include "model/knoten.h"

namespace korvex {

namespace {

constexpr double nichts = 1e-10;  // of the stiffness of the node's rotations

// The three rotations of a node in its own block, a packed lower triangle.
double* drehwert(double* block, int i, int j) {
  const int zeile = 3 + (i > j ? i : j), spalte = 3 + (i > j ? j : i);
  return block + zeile * (zeile + 1) / 2 + spalte;
}

// Eliminates the stiffest rotation that is left, until nothing is left of the others: these are held.
void knoten_halten(int knoten, double* block, std::vector<Haltewert>& halt) {
  double B[3][3], summe = 0;
  bool offen[3];
  for (int i = 0; i < 3; ++i) {
    offen[i] = !(*knotenfixierung(knoten) >> (3 + i) & 1);
    for (int j = 0; j < 3; ++j) B[i][j] = *drehwert(block, i, j);
    if (offen[i]) summe += std::abs(B[i][i]);
  }
  for (int schritt = 0; schritt < 3 && summe > 0; ++schritt) {
    int p = -1;
    for (int i = 0; i < 3; ++i)
      if (offen[i] && (p < 0 || std::abs(B[i][i]) > std::abs(B[p][p]))) p = i;
    if (p < 0) return;
    offen[p] = false;
    if (std::abs(B[p][p]) <= nichts * summe) {
      double* eintrag = drehwert(block, p, p);
      halt.push_back({eintrag, *eintrag, knoten, p});
      *eintrag += summe;
      continue;
    }
    for (int i = 0; i < 3; ++i)
      for (int j = 0; j < 3; ++j)
        if (offen[i] && offen[j]) B[i][j] -= B[i][p] * B[p][j] / B[p][p];
  }
}

}  // namespace

std::vector<Haltewert> freie_drehungen_halten(double* matrix) {
  std::vector<Haltewert> halt;
  for (int k = 1; k <= grafzeiger_lesen()[0]; ++k)
    if (strukturknoten(k) && !diagonalknoten(k) && knotenfreiheitsgradanzahl(k) >= 6)
      knoten_halten(k, matrix + grafdiagonaladresse(k), halt);
  return halt;
}

bool ein_knoten_beweglich(const double* matrix) {
  constexpr double rundung = 1e-12;
  constexpr int breite = 7;  // of a node in a structure that is warm
  for (int k = 1; k <= grafzeiger_lesen()[0]; ++k) {
    const double* block = matrix + grafdiagonaladresse(k);
    const int d = knotenfreiheitsgradanzahl(k);
    double B[breite][breite];
    for (int r = 0, i = 0; r < d; ++r)
      for (int s = 0; s <= r; ++s) B[r][s] = block[i++];
    for (int p = 0; p < d; ++p) {
      const double eigener = block[p * (p + 3) / 2];
      if (*knotenfixierung(k) >> p & 1 || eigener == 0) continue;
      if (B[p][p] <= rundung * eigener) return true;
      for (int r = p + 1; r < d; ++r)
        for (int s = p + 1; s <= r; ++s) B[r][s] -= B[r][p] * B[s][p] / B[p][p];
    }
  }
  return false;
}

void halt_loesen(const std::vector<Haltewert>& halt) {
  for (const Haltewert& h : halt) *h.eintrag = h.wert;
}

}  // namespace korvex
