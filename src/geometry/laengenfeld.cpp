/*
 * Builds a function that gives the wanted element length at a point, from the nodes on the loops
 * where edges are short. These are collected first, entered into a grid of cells, and moved with
 * it into the returned function, which looks up only the places near the point.
 */
#include "geometry/laengenfeld.h"

#include <algorithm>
#include <memory>

#include "geometry/zellgitter.h"

namespace korvex {

namespace {

struct Kurzstelle {
  Planpunkt ort;
  double laenge;  // of the edges there
};

std::vector<Kurzstelle> kurze_stellen_suchen(const Plannetz& netz, const std::vector<Schleife>& schleifen,
                                             const std::vector<char>& feine) {
  constexpr double kurz = 0.6;  // what is a little shorter than the others only comes from their even division
  std::vector<Kurzstelle> stellen;
  for (const Schleife& s : schleifen)
    for (std::size_t i = 0; i < s.size(); ++i) {
      if (!feine[s[i]]) continue;
      // The mean of both edges counts: 0.3 and 0.7 give 0.5, which is short, 0.5 and 0.8 give
      // 0.65, which isn't. Adding the size first keeps the unsigned index from wrapping below
      // zero.
      const Planpunkt &p = netz.knoten[s[i]], &vor = netz.knoten[s[(i + s.size() - 1) % s.size()]],
                      &nach = netz.knoten[s[(i + 1) % s.size()]];
      if (const double l = (laenge(p - vor) + laenge(nach - p)) / 2; l < kurz) stellen.push_back({p, l});
    }
  return stellen;
}

}  // namespace

Laengenfeld laengenfeld_bestimmen(const Plannetz& netz, const std::vector<Schleife>& schleifen, const std::vector<char>& feine) {
  // At this distance even a length of 0 has grown to 1, so places farther away can't matter.
  constexpr double reichweite = 1 / laengenwuchs;
  std::vector<Kurzstelle> stellen = kurze_stellen_suchen(netz, schleifen, feine);
  if (stellen.empty()) return netz.elementlaenge;
  Planpunkt unten = stellen[0].ort, oben = unten;
  for (const Kurzstelle& s : stellen) {
    unten = {std::min(unten.r, s.ort.r), std::min(unten.s, s.ort.s)};
    oben = {std::max(oben.r, s.ort.r), std::max(oben.s, s.ort.s)};
  }
  Zellgitter gitter = zellgitter_anlegen(unten, oben, reichweite);
  // The grid refers to places by index, so their order must not change from here on.
  for (std::size_t i = 0; i < stellen.size(); ++i) zellen_eintragen(gitter, static_cast<int>(i), stellen[i].ort, stellen[i].ort);
  // Shared, so that grid and places outlive this call and copies of the function use the same
  // ones.
  const auto feld = std::make_shared<std::pair<Zellgitter, std::vector<Kurzstelle>>>(std::move(gitter), std::move(stellen));
  return [=](const Planpunkt& p) {
    double kuerzeste = 1;
    const Planpunkt umkreis = {reichweite, reichweite};
    zellen_besuchen(feld->first, p - umkreis, p + umkreis, [&](int i) {
      const Kurzstelle& s = feld->second[i];
      // A place of length 0.3 allows 0.7 at a distance of 0.4; from 0.7 on, the limit of 1 holds.
      kuerzeste = std::min(kuerzeste, s.laenge + laengenwuchs * laenge(p - s.ort));
      return false;
    });
    return kuerzeste;
  };
}

}  // namespace korvex
