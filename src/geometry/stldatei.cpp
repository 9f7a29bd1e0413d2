#include "geometry/stldatei.h"

#include <algorithm>
#include <array>
#include <cctype>
#include <cmath>
#include <cstdint>
#include <cstring>
#include <limits>
#include <map>
#include <numeric>
#include <unordered_map>
#include <utility>

#include "geometry/stlnetz.h"
#include "model/text.h"
#include "platform/datei.h"

namespace korvex {

namespace {

using Facette = std::array<Vektor, 3>;

bool ist_endlich(const Facette& f) {
  return std::ranges::all_of(f, [](const Vektor& p) { return std::isfinite(p.x) && std::isfinite(p.y) && std::isfinite(p.z); });
}

// 80 bytes of text, the count, then for each facet its normal, three corners and two spare bytes.
constexpr std::size_t kopfbytes = 84, facettenbytes = 50, normalenbytes = 12;

// Where the file has fewer than it says, all that are there, or none.
std::vector<Facette> binaere_facetten(std::string_view inhalt, bool unvollstaendig) {
  if (inhalt.size() < kopfbytes) return {};
  std::uint32_t anzahl;
  std::memcpy(&anzahl, inhalt.data() + kopfbytes - sizeof anzahl, sizeof anzahl);
  const std::size_t vorhandene = (inhalt.size() - kopfbytes) / facettenbytes;
  if (anzahl > vorhandene) anzahl = unvollstaendig ? static_cast<std::uint32_t>(vorhandene) : 0;
  std::vector<Facette> facetten(anzahl);
  const char* satz = inhalt.data() + kopfbytes + normalenbytes;
  for (Facette& f : facetten) {
    float werte[9];
    std::memcpy(werte, satz, sizeof werte);
    for (int i = 0; i < 3; ++i) f[i] = vektor(werte + 3 * i);
    satz += facettenbytes;
  }
  return facetten;
}

bool beginnt_mit(std::string_view zeile, std::string_view wort) {
  return zeile.size() >= wort.size() && std::equal(wort.begin(), wort.end(), zeile.begin(), [](char a, char b) {
           return a == std::tolower(static_cast<unsigned char>(b));
         });
}

bool punkt_lesen(std::string_view text, Vektor* punkt) {
  for (double* wert : {&punkt->x, &punkt->y, &punkt->z}) {
    text = gekuerzt(text);
    const std::size_t ende = std::min(text.find_first_of(" \t"), text.size());
    std::string_view zahl = text.substr(0, ende);
    if (!zahl.empty() && zahl[0] == '+') zahl.remove_prefix(1);
    if (zahl.empty() || doublewert_lesen(zahl, wert) != 0) return false;
    text.remove_prefix(ende);
  }
  return true;
}

std::vector<Facette> facetten_im_text(std::string_view inhalt) {
  std::vector<Facette> facetten;
  Facette facette;
  constexpr int unlesbar = 4;
  int ecken = 0;
  while (!inhalt.empty()) {
    const std::size_t ende = std::min(inhalt.find_first_of("\r\n"), inhalt.size());
    const std::string_view zeile = gekuerzt(inhalt.substr(0, ende));
    inhalt.remove_prefix(std::min(ende + 1, inhalt.size()));
    if (beginnt_mit(zeile, "outer loop")) ecken = 0;
    if (beginnt_mit(zeile, "vertex") && ecken < 3) ecken = punkt_lesen(zeile.substr(6), &facette[ecken]) ? ecken + 1 : unlesbar;
    if (beginnt_mit(zeile, "endloop") && std::exchange(ecken, 0) == 3) facetten.push_back(facette);
  }
  return facetten;
}

// A hundredth of the shortest edge. What the rounding of the numbers has left at the pole of a ball is no edge: there, too, all
// facets have to meet.
double vereinigungsabstand(const std::vector<Facette>& facetten) {
  constexpr double rundung = 1e-6;
  double weiteste = 0, kuerzeste = std::numeric_limits<double>::infinity();
  for (const Facette& f : facetten)
    for (const Vektor& p : f) weiteste = std::max(weiteste, laenge(p));
  for (const Facette& f : facetten)
    for (int i = 0; i < 3; ++i)
      if (const double l = laenge(f[(i + 1) % 3] - f[i]); l > rundung * weiteste) kuerzeste = std::min(kuerzeste, l);
  return std::max(kuerzeste / 100, rundung * weiteste);
}

// Cells as wide as the distance, so that whatever is near enough lies in the same or the next one.
struct Raster {
  double breite;
  std::unordered_map<std::uint64_t, std::vector<int>> zellen;

  static std::uint64_t schluessel(std::int64_t x, std::int64_t y, std::int64_t z) {
    std::uint64_t h = 0;
    for (const std::int64_t i : {x, y, z}) h = (h ^ static_cast<std::uint64_t>(i)) * 0x9E3779B97F4A7C15u, h ^= h >> 29;
    return h;
  }
  std::int64_t platz(double x) const { return static_cast<std::int64_t>(std::clamp(std::floor(x / breite), -9e18, 9e18)); }

  template <class Funktion>
  void umgebung(const Vektor& p, Funktion f) {
    for (int i = -1; i <= 1; ++i)
      for (int j = -1; j <= 1; ++j)
        for (int k = -1; k <= 1; ++k) {
          const auto zelle = zellen.find(schluessel(platz(p.x) + i, platz(p.y) + j, platz(p.z) + k));
          if (zelle != zellen.end()) f(zelle->second);
        }
  }
};

// For each corner the one that stands for it. From small x to large ones, each corner that is left takes those around it.
std::vector<int> ecken_vereinigen(const std::vector<Vektor>& ecken, double abstand) {
  const int anzahl = static_cast<int>(ecken.size());
  std::vector<int> folge(ecken.size()), vertreter(ecken.size(), -1);
  std::iota(folge.begin(), folge.end(), 0);
  std::ranges::stable_sort(folge, {}, [&](int i) { return ecken[i].x; });
  Raster raster = {abstand, {}};
  for (int i = 0; i < anzahl; ++i)
    raster.zellen[Raster::schluessel(raster.platz(ecken[i].x), raster.platz(ecken[i].y), raster.platz(ecken[i].z))].push_back(i);
  for (const int p : folge) {
    if (vertreter[p] >= 0) continue;
    raster.umgebung(ecken[p], [&](std::vector<int>& zelle) {
      std::erase_if(zelle, [&](int q) {
        if (laenge(ecken[q] - ecken[p]) >= abstand) return false;
        vertreter[q] = p;
        return true;
      });
    });
  }
  return vertreter;
}

Vektor abstand_von_kante(int a, int b, int punkt) {
  const Vektor kante = stlknoten(b) - stlknoten(a), weg = stlknoten(punkt) - stlknoten(a);
  return weg - punktprodukt(weg, kante) / punktprodukt(kante, kante) * kante;
}

struct Streckung {
  int a, b, c;    // the longest edge, and the corner between its ends
  Vektor hoehe;   // from there to c
  double schmal;  // its length as a part of that of the edge
};
Streckung streckung(const Ecken& e) {
  const auto kante = [&](int i) { return laenge(stlknoten(e[(i + 1) % 3]) - stlknoten(e[i])); };
  const int i = std::ranges::max({0, 1, 2}, {}, kante);
  const int a = e[i], b = e[(i + 1) % 3], c = e[(i + 2) % 3];
  const Vektor hoehe = abstand_von_kante(a, b, c);
  return {a, b, c, hoehe, laenge(hoehe) / kante(i)};
}

// Many CAD programs write facets whose corners lie on one line. They face no way, or back over their neighbour when a number was
// rounded. The facet beyond the longest edge takes the corner in between:
//
//      a ---c--- b          a ---c--- b
//        \     /              \  |  /
//          \ /        ->        \|/
//           d                    d
void gestreckte_aufloesen(std::vector<Ecken>& facetten) {
  constexpr double gerade = 1e-9, fast_gerade = 1e-5, zurueckgeklappt = 0.99;
  const int anzahl = static_cast<int>(facetten.size());
  std::vector<int> offene;
  for (int f = 0; f < anzahl; ++f)
    if (streckung(facetten[f]).schmal < fast_gerade) offene.push_back(f);
  if (offene.empty()) return;
  std::map<std::pair<int, int>, std::vector<int>> an_kante;
  const auto seiten_besuchen = [&](int f, auto funktion) {
    const Ecken& e = facetten[f];
    for (int i = 0; i < 3 && e[0]; ++i) funktion(an_kante[std::minmax({e[i], e[(i + 1) % 3]})]);
  };
  const auto ersetzen = [&](int f, const Ecken& neu) {
    seiten_besuchen(f, [=](std::vector<int>& liste) { std::erase(liste, f); });
    facetten[f] = neu;
    seiten_besuchen(f, [=](std::vector<int>& liste) { liste.push_back(f); });
  };
  for (int f = 0; f < anzahl; ++f) ersetzen(f, Ecken(facetten[f]));
  for (int schritte = 0; !offene.empty() && schritte < 10 * anzahl; ++schritte) {
    const int f = offene.back();
    offene.pop_back();
    if (!facetten[f][0]) continue;
    const auto [a, b, c, hoehe, schmal] = streckung(facetten[f]);
    const std::vector<int>& beide = an_kante[std::minmax({a, b})];
    if (schmal >= fast_gerade || beide.size() != 2) continue;
    const int nachbar = beide[0] + beide[1] - f;
    const Ecken e = facetten[nachbar];
    const Vektor gegenueber = abstand_von_kante(a, b, e[0] + e[1] + e[2] - a - b);
    if (schmal > gerade && punktprodukt(hoehe, gegenueber) < zurueckgeklappt * laenge(hoehe) * laenge(gegenueber)) continue;
    ersetzen(f, ecke_ersetzt(e, a, c));
    ersetzen(nachbar, ecke_ersetzt(e, b, c));
    offene.insert(offene.end(), {f, nachbar});
  }
  std::erase_if(facetten, [](const Ecken& e) { return !e[0]; });
}

void facetten_uebernehmen(const std::vector<Facette>& facetten, double faktor) {
  std::vector<Vektor> ecken;
  for (const Facette& f : facetten) ecken.insert(ecken.end(), f.begin(), f.end());
  const std::vector<int> vertreter = ecken_vereinigen(ecken, vereinigungsabstand(facetten));
  std::vector<int> knoten(ecken.size());
  std::vector<Ecken> dreiecke;
  for (std::size_t f = 0; f < facetten.size(); ++f) {
    const int* v = &vertreter[3 * f];
    if (v[0] == v[1] || v[1] == v[2] || v[2] == v[0]) continue;
    for (int i = 0; i < 3; ++i)
      if (!knoten[v[i]]) knoten[v[i]] = stlknoten_schreiben(faktor * ecken[v[i]]);
    dreiecke.push_back({knoten[v[0]], knoten[v[1]], knoten[v[2]], 0});
  }
  gestreckte_aufloesen(dreiecke);
  for (const Ecken& e : dreiecke) stlelement_schreiben(e, 0);
}

}  // namespace

int viewer_stldatei_einlesen(const std::string& pfad, double faktor) {
  std::string inhalt;
  if (!datei_einlesen(pfad, inhalt)) return 0;
  std::vector<Facette> facetten = binaere_facetten(inhalt, false);
  if (facetten.empty()) facetten = facetten_im_text(inhalt);
  const bool ist_text = inhalt.find('\0') == std::string::npos;  // a count has at least one such byte
  if (facetten.empty() && !ist_text) facetten = binaere_facetten(inhalt, true);
  std::erase_if(facetten, [](const Facette& f) { return !ist_endlich(f); });
  const int vorher = stlelement_anzahl();
  if (!facetten.empty()) facetten_uebernehmen(facetten, faktor);
  return stlelement_anzahl() - vorher;
}

}  // namespace korvex
