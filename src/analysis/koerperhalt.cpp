#include "analysis/koerperhalt.h"

#include <algorithm>
#include <array>
#include <numeric>

#include "model/element.h"
#include "model/knoten.h"
#include "model/kopplungssatz.h"
#include "model/property.h"
#include "model/topologie.h"
#include "model/vektor.h"
#include "solver/kopplungen.h"

namespace korvex {

namespace {

constexpr std::size_t bewegungen = 6;
using Bewegungsmatrix = std::array<std::array<double, bewegungen>, bewegungen>;

int wurzel(std::vector<int>& vorgaenger, int k) {
  while (vorgaenger[k] != k) k = vorgaenger[k] = vorgaenger[vorgaenger[k]];
  return k;
}

// By node the first node of its body: elements and couplings hold it together. Bars and beams may turn at their ends, so what
// they join can tilt all the same.
std::vector<int> koerper_bestimmen() {
  std::vector<int> koerper(static_cast<std::size_t>(knoten_anzahl()) + 1);
  std::iota(koerper.begin(), koerper.end(), 0);
  const auto verbinden = [&](int a, int b) { koerper[wurzel(koerper, a)] = wurzel(koerper, b); };
  for (int e = 1; e <= element_anzahl(); ++e) {
    const int* knoten = elementknoten_lesen(e);
    if (knoten[0] == 2) continue;
    for (int i = 2; i <= knoten[0]; ++i) verbinden(knoten[1], knoten[i]);
  }
  for (int i = 1; i <= kopplungs_anzahl(); ++i) {
    const int* k = kopplungen_lesen(i);
    for (int j = 4; j < k[0]; j += 2) verbinden(k[2] / 10, k[j] / 10);
  }
  for (int k = 1; k <= knoten_anzahl(); ++k) koerper[k] = wurzel(koerper, k);
  return koerper;
}

// By node, as bits. Where a coupling gives the displacement, a support does nothing.
std::vector<int> wirksame_lager() {
  std::vector<int> lager = vorgegebene_freiheitsgrade();
  for (int i = 1; i <= kopplungs_anzahl(); ++i) {
    const int abhaengiger = kopplungen_lesen(i)[2];
    lager[abhaengiger / 10] &= ~(1 << (abhaengiger % 10 - 1));
  }
  return lager;
}

// How far each rigid motion moves a degree of freedom at the place p.
std::array<double, bewegungen> starre_wege(int freiheitsgrad, const Vektor& p) {
  switch (freiheitsgrad) {
    case 0: return {1, 0, 0, 0, p.z, -p.y};
    case 1: return {0, 1, 0, -p.z, 0, p.x};
    case 2: return {0, 0, 1, p.y, -p.x, 0};
    case 3: return {0, 0, 0, 1, 0, 0};
    case 4: return {0, 0, 0, 0, 1, 0};
    default: return {0, 0, 0, 0, 0, 1};
  }
}

// Elimination with the largest diagonal first.
bool haelt_alles(Bewegungsmatrix m) {
  constexpr double zu_wenig = 1e-8;
  std::array<bool, bewegungen> fertig{};
  for (std::size_t schritt = 0; schritt < bewegungen; ++schritt) {
    std::size_t p = bewegungen;
    for (std::size_t i = 0; i < bewegungen; ++i)
      if (!fertig[i] && (p == bewegungen || m[i][i] > m[p][p])) p = i;
    if (m[p][p] < zu_wenig) return false;
    fertig[p] = true;
    for (std::size_t i = 0; i < bewegungen; ++i)
      for (std::size_t j = 0; !fertig[i] && j < bewegungen; ++j)
        if (!fertig[j]) m[i][j] -= m[i][p] * m[p][j] / m[p][p];
  }
  return true;
}

}  // namespace

bool ist_ein_koerper() {
  constexpr std::size_t ecken = 4;
  std::vector<std::array<int, ecken + 1>> seiten;  // corners in ascending order, after zeros, and the element
  std::vector<int> koerper(static_cast<std::size_t>(element_anzahl()) + 1);
  int anzahl = 0;
  for (int e = 1; e <= element_anzahl(); ++e) {
    const Elementgestalt& g = elementgestalt(elementtyp_lesen(e));
    if (g.typ == E_PUNKTMASSE) continue;
    if (g.dimension != 3 || propertyphysik_lesen(elementproperty_lesen(e)) != PHYSIK_STRUKTUR) return false;
    koerper[e] = e;
    ++anzahl;
    for (const Elementseite& s : std::span(g.seite, static_cast<std::size_t>(g.seiten))) {
      auto& seite = seiten.emplace_back();
      for (int i = 0; i < s.anzahl; ++i) seite[i] = elementknoten_lesen(e)[s.ecken[i]];
      std::sort(seite.begin(), seite.begin() + ecken);
      seite[ecken] = e;
    }
  }
  std::ranges::sort(seiten);
  for (std::size_t i = 1; i < seiten.size(); ++i) {
    if (!std::equal(seiten[i].begin(), seiten[i].begin() + ecken, seiten[i - 1].begin())) continue;
    const int a = wurzel(koerper, seiten[i - 1][ecken]), b = wurzel(koerper, seiten[i][ecken]);
    anzahl -= a != b;
    koerper[a] = b;
  }
  return anzahl == 1;
}

std::vector<char> knoten_ohne_halt() {
  struct Kasten {
    Vektor unten{1e300, 1e300, 1e300}, oben{-1e300, -1e300, -1e300};
  };
  const std::vector<int> koerper = koerper_bestimmen(), lager = wirksame_lager();
  std::vector<Kasten> kasten(koerper.size());
  for (int k = 1; k <= knoten_anzahl(); ++k) {
    auto& [u, o] = kasten[koerper[k]];
    const Vektor p = knotenort(k);
    u = {std::min(u.x, p.x), std::min(u.y, p.y), std::min(u.z, p.z)};
    o = {std::max(o.x, p.x), std::max(o.y, p.y), std::max(o.z, p.z)};
  }
  std::vector<Bewegungsmatrix> halt(koerper.size());
  for (int k = 1; k <= knoten_anzahl(); ++k) {
    const auto& [u, o] = kasten[koerper[k]];
    const Vektor p = 1 / std::max(laenge(o - u), 1e-300) * (knotenort(k) - 0.5 * (u + o));
    for (int d = 0; lager[k] >> d; ++d) {
      if (!(lager[k] >> d & 1)) continue;
      const auto weg = starre_wege(d, p);
      for (std::size_t i = 0; i < bewegungen; ++i)
        for (std::size_t j = 0; j < bewegungen; ++j) halt[koerper[k]][i][j] += weg[i] * weg[j];
    }
  }
  std::vector<char> lose(koerper.size());
  for (int k = 1; k <= knoten_anzahl(); ++k)
    if (koerper[k] == k) lose[k] = !haelt_alles(halt[k]);
  for (int k = 1; k <= knoten_anzahl(); ++k) lose[k] = lose[koerper[k]];
  return lose;
}

}  // namespace korvex
