/*
 * Fills a region bounded by one loop with a grid of quadrilaterals, provided the loop has four
 * corners and equal edge counts on opposite sides. The loop's nodes become the rim of a node
 * table, inner nodes are interpolated from that rim, and neighbouring entries form the elements.
 * These join the net only after all their angles have passed, so a refusal leaves it as it was.
 */
#include "geometry/viereckgitter.h"

#include <algorithm>

namespace korvex {

namespace {

constexpr double spitzeste_ecke = 30, stumpfste_ecke = 150;

// Positions in the loop where it turns a corner.
std::vector<int> ecken_suchen(const Plannetz& netz, const Schleife& schleife) {
  const int n = static_cast<int>(schleife.size());
  std::vector<int> ecken;
  for (int i = 0; i < n; ++i) {
    const double w = winkel(netz.knoten[schleife[i]], netz.knoten[schleife[(i + 1) % n]], netz.knoten[schleife[(i + n - 1) % n]]);
    if (w > spitzeste_ecke && w < stumpfste_ecke) ecken.push_back(i);
  }
  return ecken;
}

// Nodes of the grid, row by row; 0 = still to be made.
struct Gitter {
  int spalten, zeilen;  // of elements
  std::vector<int> knoten;
  // A row holds one node more than it has elements, hence the stride of spalten + 1.
  int& an(int zeile, int spalte) { return knoten[static_cast<std::size_t>(zeile) * (spalten + 1) + spalte]; }
};

// Rows count away from the first side, so the third side is entered backwards. With 4 columns and
// 2 rows the loop has 12 nodes: row 2 runs from position 10 down to 6, and column 0 takes 12 % 12
// = 0, 11, 10.
Gitter seiten_eintragen(const Schleife& schleife, int erste_ecke, int spalten, int zeilen) {
  const int n = static_cast<int>(schleife.size());
  Gitter g = {spalten, zeilen, std::vector<int>(static_cast<std::size_t>(spalten + 1) * (zeilen + 1))};
  const auto knoten = [&](int i) { return schleife[(erste_ecke + i) % n]; };
  for (int j = 0; j <= spalten; ++j) g.an(0, j) = knoten(j), g.an(zeilen, j) = knoten(2 * spalten + zeilen - j);
  for (int i = 0; i <= zeilen; ++i) g.an(i, spalten) = knoten(spalten + i), g.an(i, 0) = knoten(n - i);
  return g;
}

// Between the four sides, each as near as it lies.
Planpunkt zwischenpunkt(const Plannetz& netz, Gitter& g, int i, int j) {
  const auto ort = [&](int zeile, int spalte) { return netz.knoten[g.an(zeile, spalte)]; };
  const double f = static_cast<double>(i) / g.zeilen, h = static_cast<double>(j) / g.spalten;
  const Planpunkt ecken =
      (1 - f) * ((1 - h) * ort(0, 0) + h * ort(0, g.spalten)) + f * ((1 - h) * ort(g.zeilen, 0) + h * ort(g.zeilen, g.spalten));
  // Both blends contain the corners, so these are subtracted once. Only rim nodes are read, so the
  // order in which inner nodes are made doesn't matter.
  const Planpunkt p = (1 - f) * ort(0, j) + f * ort(g.zeilen, j) + (1 - h) * ort(i, 0) + h * ort(i, g.spalten) - ecken;
  return {static_cast<float>(p.r), static_cast<float>(p.s)};
}

bool hat_gute_winkel(const Plannetz& netz, const Ecken& e) {
  // Only wide angles are refused; narrow ones pass.
  for (int i = 0; i < 4; ++i)
    if (winkel(netz.knoten[e[i]], netz.knoten[e[(i + 1) % 4]], netz.knoten[e[(i + 3) % 4]]) >= stumpfste_ecke) return false;
  return true;
}

}  // namespace

bool regelmaessiges_viereck_vernetzen(Plannetz& netz, const std::vector<Schleife>& schleifen) {
  if (schleifen.size() != 1) return false;
  const std::vector<int> ecken = ecken_suchen(netz, schleifen[0]);
  if (ecken.size() != 4) return false;
  const int spalten = ecken[1] - ecken[0], zeilen = ecken[2] - ecken[1];
  // The total settles the fourth side, which wraps past the end of the loop.
  if (ecken[3] - ecken[2] != spalten || static_cast<int>(schleifen[0].size()) != 2 * (spalten + zeilen)) return false;

  Gitter g = seiten_eintragen(schleifen[0], ecken[0], spalten, zeilen);
  const std::size_t vorher = netz.knoten.size();
  for (int i = 1; i < zeilen; ++i)
    for (int j = 1; j < spalten; ++j) {
      netz.knoten.push_back(zwischenpunkt(netz, g, i, j));
      g.an(i, j) = static_cast<int>(netz.knoten.size()) - 1;
    }
  std::vector<Ecken> vierecke;
  for (int i = 1; i <= zeilen; ++i)
    for (int j = 1; j <= spalten; ++j) vierecke.push_back({g.an(i - 1, j - 1), g.an(i - 1, j), g.an(i, j), g.an(i, j - 1)});
  if (!std::ranges::all_of(vierecke, [&](const Ecken& e) { return hat_gute_winkel(netz, e); })) {
    // Elements don't refer to the new nodes yet, so cutting them off is enough.
    netz.knoten.resize(vorher);
    return false;
  }
  for (const Ecken& e : vierecke) netzelement_anfuegen(netz, e);
  return true;
}

}  // namespace korvex
