/*
 * Merges inner points of a tetrahedral net that lie closer together than a tenth of the edge
 * length. Surface points and new ones share one numbering, surface first. Each pass lists the
 * short edges, shortest first, and Umgebung moves one end onto the other where the tetrahedra
 * allow it. Passes go on until one changes nothing; then unused points are dropped.
 */
#include "geometry/tetraederpflege.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace korvex {

namespace {

using Tetraeder = std::array<int, 4>;  // points from 1; 0 at first when it is gone

// 1 for three edges at right angles, 0 without a volume.
double guete(const std::vector<Vektor>& punkte, const Tetraeder& t) {
  // The sign follows the order of the corners, so a tetrahedron turned inside out by a move gives
  // a value below 0.
  const Vektor &a = punkte[t[0]], &b = punkte[t[1]], &c = punkte[t[2]], &d = punkte[t[3]];
  const double laengste = std::max({laenge(a - b), laenge(a - c), laenge(a - d), laenge(b - c), laenge(b - d), laenge(c - d)});
  return spatprodukt(b - a, c - a, d - a) / (laengste * laengste * laengste);
}

struct Umgebung {
  const std::vector<Vektor>& punkte;
  std::vector<Tetraeder>& tetraeder;
  // Holds positions in `tetraeder`, so nothing may be erased from there during a pass.
  std::vector<std::vector<int>> am_punkt;

  bool verschmelzen(int punkt, int ziel) {
    constexpr double gut_genug = 0.02;
    double vorher = HUGE_VAL, nachher = HUGE_VAL;
    for (const int i : am_punkt[punkt]) {
      Tetraeder t = tetraeder[i];
      vorher = std::min(vorher, guete(punkte, t));
      // It has both ends and would vanish, so it counts only for `vorher`.
      if (std::ranges::find(t, ziel) != t.end()) continue;
      std::ranges::replace(t, punkt, ziel);
      nachher = std::min(nachher, guete(punkte, t));
    }
    // With 0.3 before, 0.05 after is accepted, as 0.02 is enough. With 0.01 before, 0.005 is
    // refused and 0.015 accepted.
    if (nachher <= 0 || nachher < std::min(vorher, gut_genug)) return false;
    // The empty list marks the point as gone.
    for (const int i : std::exchange(am_punkt[punkt], {})) {
      Tetraeder& t = tetraeder[i];
      if (std::ranges::find(t, ziel) == t.end()) {
        std::ranges::replace(t, punkt, ziel);
        am_punkt[ziel].push_back(i);
      } else {
        // Zeroes the tetrahedron and takes it off the lists of its other corners.
        for (const int k : std::exchange(t, {}))
          if (k != punkt) std::erase(am_punkt[k], i);
      }
    }
    return true;
  }
};

struct Kante {
  double laenge;
  int a, b;  // the second one is an inner point
};
std::vector<Kante> kurze_kanten(const std::vector<Vektor>& punkte, int letzter_aussen, double grenze,
                                const std::vector<Tetraeder>& tetraeder) {
  std::vector<Kante> kanten;
  for (const Tetraeder& t : tetraeder)
    for (int i = 1; i < 4; ++i)
      for (int k = 0; k < i; ++k) {
        const int a = std::min(t[i], t[k]), b = std::max(t[i], t[k]);
        // If even the larger number belongs to the surface, both ends do, and neither may move.
        if (b <= letzter_aussen) continue;
        if (const double l = laenge(punkte[a] - punkte[b]); l < grenze) kanten.push_back({l, a, b});
      }
  std::ranges::sort(kanten, {}, &Kante::laenge);
  return kanten;
}

std::vector<std::vector<int>> tetraeder_am_punkt(const std::vector<Tetraeder>& tetraeder, std::size_t punkte) {
  std::vector<std::vector<int>> am_punkt(punkte);
  for (int i = 0; i < static_cast<int>(tetraeder.size()); ++i)
    for (const int k : tetraeder[i]) am_punkt[k].push_back(i);
  return am_punkt;
}

void unbenutzte_entfernen(int letzter_aussen, Tetraedernetz& netz) {
  std::vector<int> nummer(netz.neue_punkte.size());
  std::vector<Vektor> benutzte;
  for (Tetraeder& t : netz.tetraeder)
    for (int& k : t) {
      if (k <= letzter_aussen) continue;
      int& neu = nummer[k - letzter_aussen - 1];
      // 0 means not met yet. With 100 surface points, point 105 becomes 101 if it is met first.
      if (!neu) benutzte.push_back(netz.neue_punkte[k - letzter_aussen - 1]), neu = static_cast<int>(benutzte.size());
      k = letzter_aussen + neu;
    }
  netz.neue_punkte = std::move(benutzte);
}

}  // namespace

void dichte_punkte_verschmelzen(const std::vector<Vektor>& oberflaeche, double kantenlaenge, Tetraedernetz* netz) {
  constexpr double zu_nah = 0.1;  // of the edge length
  const int letzter_aussen = static_cast<int>(oberflaeche.size());
  // A filler at 0, since points count from 1.
  std::vector<Vektor> punkte = {{0, 0, 0}};
  punkte.insert(punkte.end(), oberflaeche.begin(), oberflaeche.end());
  punkte.insert(punkte.end(), netz->neue_punkte.begin(), netz->neue_punkte.end());
  bool verschmolzen = false;
  for (bool weiter = true; weiter;) {
    weiter = false;
    const std::vector<Kante> kanten = kurze_kanten(punkte, letzter_aussen, zu_nah * kantenlaenge, netz->tetraeder);
    if (kanten.empty()) break;
    Umgebung umgebung = {punkte, netz->tetraeder, tetraeder_am_punkt(netz->tetraeder, punkte.size())};
    for (const auto& [laenge, a, b] : kanten) {
      if (umgebung.am_punkt[a].empty() || umgebung.am_punkt[b].empty()) continue;  // one of them has gone
      // `b` is an inner point and may go; `a` only if it is one too, and only when the first
      // attempt was refused.
      weiter |= umgebung.verschmelzen(b, a) || (a > letzter_aussen && umgebung.verschmelzen(a, b));
    }
    // Shifts the positions, which is why `umgebung` is built anew in each pass.
    std::erase_if(netz->tetraeder, [](const Tetraeder& t) { return !t[0]; });
    verschmolzen |= weiter;
  }
  if (verschmolzen) unbenutzte_entfernen(letzter_aussen, *netz);
}

}  // namespace korvex
