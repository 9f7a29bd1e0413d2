#include "geometry/region.h"

#include <algorithm>
#include <utility>

#include "geometry/geonetz.h"
#include "geometry/laengenfeld.h"
#include "geometry/netzpflege.h"
#include "geometry/plannetz.h"
#include "geometry/viereckgitter.h"
#include "geometry/vorschub.h"

namespace korvex {

namespace {

Plannetz knoten_lesen() {
  Plannetz netz;
  netz.randknoten = geoknoten_anzahl();
  for (int i = 1; i <= netz.randknoten; ++i) {
    int nummer;
    float rs[2], xyz[3];
    geoknoten_lesen(i, &nummer, rs, xyz);
    netz.knoten.push_back({rs[0], rs[1]});
  }
  return netz;
}

std::vector<char> feine_knoten(const std::set<int>& nummern) {
  std::vector<char> feine(1);
  for (int i = 1; i <= geoknoten_anzahl(); ++i) {
    int nummer;
    float rs[2], xyz[3];
    geoknoten_lesen(i, &nummer, rs, xyz);
    feine.push_back(nummern.contains(nummer));
  }
  return feine;
}

std::vector<Schleife> schleifen_lesen() {
  std::vector<Schleife> schleifen;
  std::vector<char> gelesen(geofront_anzahl() + 1);
  for (int erste = 1; erste <= geofront_anzahl(); ++erste) {
    if (gelesen[erste]) continue;
    Schleife schleife;
    for (int f = erste; f > 0 && f <= geofront_anzahl() && !gelesen[f];) {
      int anfang, ende, vorige, naechste;
      geofront_lesen(f, &anfang, &ende, &vorige, &naechste);
      gelesen[f] = 1;
      schleife.push_back(anfang);
      f = naechste;
    }
    schleifen.push_back(std::move(schleife));
  }
  return schleifen;
}

double inhalt(const Plannetz& netz, const Schleife& schleife) {
  double summe = 0;
  for (std::size_t i = 1; i + 1 < schleife.size(); ++i)
    summe += doppelflaeche(netz.knoten[schleife[0]], netz.knoten[schleife[i]], netz.knoten[schleife[i + 1]]) / 2;
  return summe;
}

// ---- what belongs together
//
//   +-----------+  +-----+    1 and 4 are outlines, and so is 3: it lies in two others. 2 is a hole in 1.
//   | 1 +-----+ |  |  4  |
//   |   |2 [3]| |  +-----+
//   |   +-----+ |
//   +-----------+

struct Planrechteck {
  Planpunkt unten, oben;
};
Planrechteck kasten_bestimmen(const Plannetz& netz, const Schleife& schleife) {
  Planrechteck k = {netz.knoten[schleife[0]], netz.knoten[schleife[0]]};
  for (const int i : schleife) {
    const Planpunkt& p = netz.knoten[i];
    k.unten = {std::min(k.unten.r, p.r), std::min(k.unten.s, p.s)};
    k.oben = {std::max(k.oben.r, p.r), std::max(k.oben.s, p.s)};
  }
  return k;
}
bool treffen_sich(const Planrechteck& a, const Planrechteck& b) {
  return a.unten.r <= b.oben.r && b.unten.r <= a.oben.r && a.unten.s <= b.oben.s && b.unten.s <= a.oben.s;
}

// Calls f(start, end) until it returns true.
template <class Funktion>
bool kanten_besuchen(const Plannetz& netz, const Schleife& schleife, Funktion f) {
  for (std::size_t i = 0; i < schleife.size(); ++i)
    if (f(netz.knoten[schleife[i]], netz.knoten[schleife[(i + 1) % schleife.size()]])) return true;
  return false;
}

bool liegt_in(const Plannetz& netz, const Planpunkt& p, const Schleife& schleife) {
  bool innen = false;
  kanten_besuchen(netz, schleife, [&](const Planpunkt& a, const Planpunkt& b) {
    if ((a.s > p.s) != (b.s > p.s) && (doppelflaeche(a, b, p) > 0) == (b.s > a.s)) innen = !innen;
    return false;
  });
  return innen;
}

// Loops may touch at nodes: the middle of an edge is on one side.
bool liegt_in(const Plannetz& netz, const Schleife& schleife, const Schleife& andere) {
  return liegt_in(netz, 0.5 * (netz.knoten[schleife[0]] + netz.knoten[schleife[1]]), andere);
}

bool teils_innen(const Plannetz& netz, const Schleife& schleife, const Schleife& andere) {
  const bool erste = liegt_in(netz, schleife, andere);
  return kanten_besuchen(netz, schleife,
                         [&](const Planpunkt& a, const Planpunkt& b) { return liegt_in(netz, 0.5 * (a + b), andere) != erste; });
}

bool kreuzen_sich(const Plannetz& netz, const Schleife& schleife, const Schleife& andere) {
  const auto getrennt = [](double x, double y) { return (x > 0 && y < 0) || (x < 0 && y > 0); };
  return teils_innen(netz, schleife, andere) || teils_innen(netz, andere, schleife) ||
         kanten_besuchen(netz, schleife, [&](const Planpunkt& a, const Planpunkt& b) {
           return kanten_besuchen(netz, andere, [&](const Planpunkt& c, const Planpunkt& d) {
             return getrennt(doppelflaeche(a, b, c), doppelflaeche(a, b, d)) &&
                    getrennt(doppelflaeche(c, d, a), doppelflaeche(c, d, b));
           });
         });
}

// Each outline in front of its own holes. What crosses stays together: no mesher can fill it.
std::vector<std::vector<Schleife>> umrandungen_bestimmen(const Plannetz& netz, std::vector<Schleife> schleifen) {
  std::ranges::stable_sort(schleifen, std::greater(), [&](const Schleife& s) { return std::abs(inhalt(netz, s)); });
  const std::size_t anzahl = schleifen.size();
  std::vector<Planrechteck> kaesten;
  for (const Schleife& s : schleifen) kaesten.push_back(kasten_bestimmen(netz, s));
  std::vector<std::size_t> umrandung(anzahl);  // of each loop
  for (std::size_t i = 0; i < anzahl; ++i) {
    std::size_t tiefe = 0, innerste = i;
    for (std::size_t k = 0; k < i; ++k)
      if (treffen_sich(kaesten[i], kaesten[k]) && liegt_in(netz, schleifen[i], schleifen[k])) ++tiefe, innerste = k;
    umrandung[i] = tiefe % 2 ? umrandung[innerste] : i;
  }
  for (std::size_t i = 0; i < anzahl; ++i)
    for (std::size_t k = 0; k < i; ++k)
      if (umrandung[i] != umrandung[k] && treffen_sich(kaesten[i], kaesten[k]) && kreuzen_sich(netz, schleifen[i], schleifen[k]))
        std::ranges::replace(umrandung, std::size_t(umrandung[i]), std::size_t(umrandung[k]));
  std::vector<std::vector<Schleife>> umrandungen(anzahl);
  for (std::size_t i = 0; i < anzahl; ++i) umrandungen[umrandung[i]].push_back(std::move(schleifen[i]));
  std::erase_if(umrandungen, [](const std::vector<Schleife>& u) { return u.empty(); });
  return umrandungen;
}

void fronten_orientierung(const Plannetz& netz, std::vector<Schleife>& schleifen) {
  for (std::size_t i = 0; i < schleifen.size(); ++i)
    if ((inhalt(netz, schleifen[i]) > 0) != (i == 0)) std::ranges::reverse(schleifen[i]);
}

void ergebnis_schreiben(const Plannetz& netz) {
  for (std::size_t i = netz.randknoten + 1; i < netz.knoten.size(); ++i) {
    const float xyz[] = {static_cast<float>(netz.knoten[i].r), static_cast<float>(netz.knoten[i].s), 0};
    geoknoten_schreiben(0, xyz, xyz);
  }
  for (const Ecken& e : netz.elemente)
    if (e[0]) geoelement_schreiben(e[0], e[1], e[2], e[3]);
}

}  // namespace

int region_fuellen(const std::set<int>& feine) {
  std::vector<std::array<int, 2>> rest;
  for (std::vector<Schleife>& schleifen : umrandungen_bestimmen(knoten_lesen(), schleifen_lesen())) {
    Plannetz netz = knoten_lesen();
    fronten_orientierung(netz, schleifen);
    netz.elementlaenge = laengenfeld_bestimmen(netz, schleifen, feine_knoten(feine));
    if (!regelmaessiges_viereck_vernetzen(netz, schleifen)) {
      const std::vector<std::array<int, 2>> uebrige = region_vorschieben(netz, schleifen);
      if (uebrige.empty()) schlechte_flaechenelemente_eliminieren(netz);
      rest.insert(rest.end(), uebrige.begin(), uebrige.end());
    }
    ergebnis_schreiben(netz);
  }
  geofronten_auf_null_setzen();
  for (const auto& [anfang, ende] : rest) geofront_schreiben(anfang, ende, 0, 0);
  return geofront_anzahl();
}

}  // namespace korvex
