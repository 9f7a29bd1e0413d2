#include "geometry/region.h"

#include <algorithm>
#include <utility>

#include "geometry/geonetz.h"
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

// The loop of the largest area comes first.
void aussenfronten_bestimmen(const Plannetz& netz, std::vector<Schleife>& schleifen) {
  std::ranges::stable_sort(schleifen, std::greater(), [&](const Schleife& s) { return std::abs(inhalt(netz, s)); });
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

int region_fuellen() {
  Plannetz netz = knoten_lesen();
  std::vector<Schleife> schleifen = schleifen_lesen();
  if (schleifen.empty()) return 0;
  aussenfronten_bestimmen(netz, schleifen);
  fronten_orientierung(netz, schleifen);
  std::vector<std::array<int, 2>> rest;
  if (!regelmaessiges_viereck_vernetzen(netz, schleifen)) {
    rest = region_vorschieben(netz, schleifen);
    if (rest.empty()) schlechte_flaechenelemente_eliminieren(netz);
  }
  ergebnis_schreiben(netz);
  geofronten_auf_null_setzen();
  for (const auto& [anfang, ende] : rest) geofront_schreiben(anfang, ende, 0, 0);
  return geofront_anzahl();
}

}  // namespace korvex
