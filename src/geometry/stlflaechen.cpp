#include "geometry/stlflaechen.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <map>
#include <numeric>
#include <span>
#include <tuple>
#include <utility>

#include "geometry/stlnetz.h"
#include "model/speicher.h"

namespace korvex {

namespace {

// One side of an element, by the edge that it lies at: from the node of lower index to the one of higher index.
struct Seite {
  int unten, oben;
  int element, kante;
  bool aufwaerts;  // the element runs along the edge in this direction
  double winkel = 0;
};

int& nachbar(const Seite& s) { return stlelement(s.element).nachbarn[s.kante]; }
void verbinden(const Seite& a, const Seite& b) { nachbar(a) = b.element, nachbar(b) = a.element; }

std::vector<Seite> seiten_sammeln() {
  std::vector<Seite> seiten;
  for (int i = 1; i <= stlelement_anzahl(); ++i) {
    Stlelement& e = stlelement(i);
    e.nachbarn = {};
    for (int k = 0, n = eckenzahl(e.ecken); k < n; ++k) {
      const int a = e.ecken[k], b = e.ecken[(k + 1) % n];
      seiten.push_back({std::min(a, b), std::max(a, b), i, k, a < b});
    }
  }
  std::ranges::sort(seiten, {}, [](const Seite& s) { return std::tie(s.unten, s.oben, s.element, s.kante); });
  return seiten;
}

// f(the sides of an edge), one edge after the other.
template <class Funktion>
void kanten_besuchen(std::vector<Seite>& seiten, Funktion f) {
  for (auto anfang = seiten.begin(), ende = anfang; anfang != seiten.end(); anfang = ende) {
    while (ende != seiten.end() && ende->unten == anfang->unten && ende->oben == anfang->oben) ++ende;
    f(std::span(anfang, ende));
  }
}

// Where each sheet stands around the edge, counter-clockwise for someone who looks against it.
void winkel_bestimmen(std::span<Seite> seiten) {
  const Vektor p = stlknoten(seiten[0].unten), achse = stlknoten(seiten[0].oben) - p;
  if (!(laenge(achse) > 0)) return;
  const auto richtung = [&](const Seite& s) {
    const Ecken& e = stlelement(s.element).ecken;
    const Vektor d = stlknoten(e[(s.kante + 2) % eckenzahl(e)]) - p;
    return d - punktprodukt(d, achse) / punktprodukt(achse, achse) * achse;
  };
  const Vektor null = richtung(seiten[0]), quer = 1 / laenge(achse) * kreuzprodukt(achse, null);
  for (Seite& s : seiten) s.winkel = std::atan2(punktprodukt(richtung(s), quer), punktprodukt(richtung(s), null));
}

// The material of a sheet that runs down lies counter-clockwise of it, and is bounded by the next one that runs up.
void blaetter_verbinden(std::span<Seite> seiten) {
  constexpr double gleich = 0.01;  // files hold floats: where facets are small and far out, the same sheet has another angle
  winkel_bestimmen(seiten);
  std::vector<const Seite*> partner(seiten.size());
  for (std::size_t i = 0; i < seiten.size(); ++i) {
    if (seiten[i].aufwaerts) continue;
    double naechster = std::numeric_limits<double>::infinity();
    for (const Seite& s : seiten) {
      double w = s.winkel - seiten[i].winkel;
      if (w < gleich) w += 2 * M_PI;  // two sheets in one place: no material in between
      if (s.aufwaerts && w < naechster) naechster = w, partner[i] = &s;
    }
    if (!partner[i] || std::count(partner.begin(), partner.end(), partner[i]) > 1) return;  // something is turned over here
  }
  for (std::size_t i = 0; i < seiten.size(); ++i)
    if (partner[i]) verbinden(seiten[i], *partner[i]);
}

// Everything that is reached from `start` across neighbours which `passt` accepts, `start` included.
template <class Bedingung>
std::vector<int> zusammenhang(int start, Bedingung passt) {
  std::vector<int> elemente = {start};
  for (std::size_t i = 0; i < elemente.size(); ++i)
    for (const int n : stlelement(elemente[i]).nachbarn)
      if (n && passt(elemente[i], n)) elemente.push_back(n);
  return elemente;
}

// For each element the first one that is reached across neighbours.
std::vector<int> zusammenhaenge() {
  std::vector<int> teile(stlelement_anzahl() + 1);
  for (int i = 1; i <= stlelement_anzahl(); ++i)
    if (!teile[i]) teile[i] = i, zusammenhang(i, [&](int, int n) { return !teile[n] && (teile[n] = i); });
  return teile;
}

// Bodies that touch along an edge have two sheets there each, whichever way they face. False when it isn't so.
bool teilweise_verbinden(std::span<Seite> seiten, const std::vector<int>& teile) {
  const auto teil = [&](const Seite& s) { return teile[s.element]; };
  std::ranges::stable_sort(seiten, {}, teil);
  for (std::size_t i = 0; i < seiten.size(); i += 2)
    if (teil(seiten[i]) != teil(seiten[i + 1]) || (i && teil(seiten[i - 1]) == teil(seiten[i]))) return false;
  for (std::size_t i = 0; i < seiten.size(); i += 2) verbinden(seiten[i], seiten[i + 1]);
  return true;
}

// The first corner stays, and with it the diagonal that divides a quadrilateral: only that one knows how the surface bends there.
void umdrehen(int element) {
  Stlelement& e = stlelement(element);
  const int n = eckenzahl(e.ecken);
  std::reverse(e.ecken.begin() + 1, e.ecken.begin() + n);
  std::reverse(e.nachbarn.begin(), e.nachbarn.begin() + n);
}

bool passt_zusammen(int element, int nachbar) {
  const Ecken &a = stlelement(element).ecken, &b = stlelement(nachbar).ecken;
  for (int i = 0, n = eckenzahl(a); i < n; ++i)
    for (int k = 0, m = eckenzahl(b); k < m; ++k)
      if (stlelement(element).nachbarn[i] == nachbar && a[i] == b[k] && a[(i + 1) % n] == b[(k + 1) % m]) return false;
  return true;
}

// Neighbours turn to the first element of their part. Returns whether any had to.
bool nachbarn_angleichen() {
  bool gedreht = false;
  std::vector<char> besucht(stlelement_anzahl() + 1);
  for (int i = 1; i <= stlelement_anzahl(); ++i) {
    if (std::exchange(besucht[i], 1)) continue;
    zusammenhang(i, [&](int von, int nach) {
      if (std::exchange(besucht[nach], 1)) return false;
      if (!passt_zusammen(von, nach)) umdrehen(nach), gedreht = true;
      return true;
    });
  }
  return gedreht;
}

bool liegt_in(const Kasten& k, const Vektor& p) {
  return p.x > k.unten.x && p.y > k.unten.y && p.z > k.unten.z && p.x < k.oben.x && p.y < k.oben.y && p.z < k.oben.z;
}

}  // namespace

void viewer_stldatei_elemente_nachbarelement_bestimmen() {
  std::vector<Seite> seiten = seiten_sammeln();
  std::vector<std::span<Seite>> mehrfache;
  kanten_besuchen(seiten, [&](std::span<Seite> kante) {
    if (kante.size() == 2) verbinden(kante[0], kante[1]);
    if (kante.size() >= 4 && kante.size() % 2 == 0) mehrfache.push_back(kante);
  });
  if (mehrfache.empty()) return;
  const std::vector<int> teile = zusammenhaenge();
  for (const std::span<Seite> kante : mehrfache)
    if (!teilweise_verbinden(kante, teile)) blaetter_verbinden(kante);
}

void stlblaetter_loeschen() {
  int anzahl = 0;
  for (int i = 1; i <= stlelement_anzahl(); ++i) {
    const Stlelement e = stlelement(i);
    const int erster = e.nachbarn[0];
    if (!erster || std::count(e.nachbarn.begin(), e.nachbarn.end(), erster) < eckenzahl(e.ecken)) stlelement(++anzahl) = e;
  }
  if (!anzahl || anzahl == stlelement_anzahl()) return;
  stlelement_anzahl_anpassen(anzahl);
  viewer_stldatei_elemente_nachbarelement_bestimmen();
  stlblaetter_loeschen();
}

std::vector<int> stlkammern_trennen() {
  const int anzahl = stlelement_anzahl();
  std::vector<int> herkunft(anzahl + 1), raum(2 * anzahl + 2);
  std::iota(herkunft.begin(), herkunft.end(), 0);
  std::vector<Seite> seiten = seiten_sammeln();
  bool geteilt = false;
  kanten_besuchen(seiten, [&](std::span<Seite> kante) { geteilt |= kante.size() > 1 && kante.size() % 2 == 1; });
  if (!geteilt) return herkunft;

  // Space 2 i lies in front of element i, 2 i + 1 behind it. Around the edges they grow together.
  std::iota(raum.begin(), raum.end(), 0);
  const auto ganzer = [&raum](int r) { return wurzel(raum, r); };
  kanten_besuchen(seiten, [&](std::span<Seite> kante) {
    winkel_bestimmen(kante);
    std::ranges::sort(kante, {}, &Seite::winkel);
    for (std::size_t i = 0; i < kante.size(); ++i) {
      const Seite &a = kante[i], &b = kante[(i + 1) % kante.size()];
      raum[ganzer(2 * a.element + !a.aufwaerts)] = ganzer(2 * b.element + b.aufwaerts);
    }
  });
  std::vector<double> volumen(raum.size());  // below 0 for what lies outside
  for (int i = 1; i <= anzahl; ++i)
    dreiecke_besuchen(stlelement(i).ecken, [&](const Vektor& a, const Vektor& b, const Vektor& c) {
      volumen[ganzer(2 * i)] -= spatprodukt(a, b, c) / 6;
      volumen[ganzer(2 * i + 1)] += spatprodukt(a, b, c) / 6;
    });

  herkunft = {0};
  for (int i = 1; i <= anzahl; ++i) {
    const int vorn = ganzer(2 * i), hinten = ganzer(2 * i + 1);
    const bool kammer_vorn = vorn != hinten && volumen[vorn] > 0, kammer_hinten = vorn != hinten && volumen[hinten] > 0;
    for (const bool verkehrt : {false, true}) {
      if (verkehrt ? !kammer_vorn : kammer_vorn && !kammer_hinten) continue;
      const Stlelement e = stlelement(i);
      stlelement(stlelement_schreiben(e.ecken, e.gruppe)).bauteil = e.bauteil;
      if (verkehrt) umdrehen(stlelement_anzahl());
      herkunft.push_back(i);
    }
  }
  stlelemente_bis_loeschen(anzahl);
  return herkunft;
}

void viewer_stldatei_elemente_ebene_flaechen(Stlgruppierung art) {
  constexpr double eben = 0.99;
  const int anzahl = stlelement_anzahl();
  std::vector<Vektor> normalen(art == EBENE_FLAECHEN ? anzahl + 1 : 0);
  for (int i = 1; i < static_cast<int>(normalen.size()); ++i) {
    const Vektor n = stlnormale(i);
    if (const double l = laenge(n); l > 0) normalen[i] = 1 / l * n;
  }
  for (int i = 1; i <= anzahl; ++i) stlelement(i).gruppe = 0;
  int gruppe = 0;
  for (int i = 1; i <= anzahl; ++i) {
    if (stlelement(i).gruppe) continue;
    stlelement(i).gruppe = ++gruppe;
    zusammenhang(i, [&](int, int n) {
      Stlelement& e = stlelement(n);
      if (e.gruppe) return false;
      // What the face has already closed around belongs to it, however it lies.
      const bool umschlossen =
          std::all_of(e.nachbarn.begin(), e.nachbarn.begin() + 3, [=](int k) { return k && stlelement(k).gruppe == gruppe; });
      if (art == EBENE_FLAECHEN && !umschlossen && punktprodukt(normalen[i], normalen[n]) <= eben) return false;
      e.gruppe = gruppe;
      return true;
    });
  }
}

// The part of the full view that the elements cover.
double stlumlaeufe(const std::vector<int>& elemente, const Vektor& p) {
  double raumwinkel = 0;
  for (const int e : elemente)
    dreiecke_besuchen(stlelement(e).ecken, [&](const Vektor& p1, const Vektor& p2, const Vektor& p3) {
      const Vektor a = p1 - p, b = p2 - p, c = p3 - p;
      const double la = laenge(a), lb = laenge(b), lc = laenge(c);
      raumwinkel += 2 * std::atan2(spatprodukt(a, b, c),
                                   la * lb * lc + punktprodukt(a, b) * lc + punktprodukt(b, c) * la + punktprodukt(c, a) * lb);
    });
  return raumwinkel / (4 * M_PI);
}

namespace {

// A little below the largest element, since parts may touch: what lies on the surface of another one isn't inside it.
Vektor punkt_im_teil(const std::vector<int>& elemente, double volumen) {
  constexpr double tiefe = 0.01;  // of what is about the thickness
  double inhalt = 0;
  for (const int i : elemente) inhalt += laenge(stlnormale(i)) / 2;
  const int groesstes = *std::ranges::max_element(elemente, {}, [](int i) { return laenge(stlnormale(i)); });
  const Ecken& e = stlelement(groesstes).ecken;
  const Vektor n = stlnormale(groesstes), p = 1. / 3 * (stlknoten(e[0]) + stlknoten(e[1]) + stlknoten(e[2]));
  return inhalt > 0 ? p - tiefe * volumen / inhalt / laenge(n) * n : p;
}

}  // namespace

std::vector<Stlteil> stlteile_bestimmen() {
  std::vector<Stlteil> teile(groesste_stlgruppe() + 1);
  std::vector<std::vector<int>> elemente(teile.size());
  std::vector<Kasten> kaesten(teile.size());
  for (int i = 1; i <= stlelement_anzahl(); ++i) {
    const Stlelement& e = stlelement(i);
    Stlteil& teil = teile[e.gruppe];
    ++teil.elemente;
    teil.offene_kanten += static_cast<int>(std::count(e.nachbarn.begin(), e.nachbarn.begin() + eckenzahl(e.ecken), 0));
    dreiecke_besuchen(e.ecken,
                      [&](const Vektor& a, const Vektor& b, const Vektor& c) { teil.volumen += spatprodukt(a, b, c) / 6; });
    for (int k = 0; k < eckenzahl(e.ecken); ++k) kaesten[e.gruppe].aufnehmen(stlknoten(e.ecken[k]));
    elemente[e.gruppe].push_back(i);
  }
  for (std::size_t innen = 1; innen < teile.size(); ++innen) {
    const Vektor p = punkt_im_teil(elemente[innen], teile[innen].volumen);
    for (std::size_t aussen = 1; aussen < teile.size(); ++aussen) {
      const int bisher = teile[innen].umgebendes;
      const double volumen = std::abs(teile[aussen].volumen);
      if (teile[aussen].offene_kanten || !liegt_in(kaesten[aussen], p) || volumen <= std::abs(teile[innen].volumen) ||
          (bisher && std::abs(teile[bisher].volumen) <= volumen) ||
          stlelement(elemente[aussen][0]).bauteil != stlelement(elemente[innen][0]).bauteil)
        continue;
      if (std::abs(stlumlaeufe(elemente[aussen], p)) > 0.75) teile[innen].umgebendes = static_cast<int>(aussen);
    }
  }
  return teile;
}

bool ist_hohlraum(const std::vector<Stlteil>& teile, int teil) {
  bool hohlraum = false;
  for (int t = teile[teil].umgebendes; t; t = teile[t].umgebendes) hohlraum = !hohlraum;
  return hohlraum;
}

void stlkoerper_trennen() {
  constexpr int offen = 0;
  std::vector<int> gruppe(stlknoten_anzahl() + 1);
  bool beruehrt = false;
  for (int i = 1; i <= stlelement_anzahl(); ++i)
    for (const Stlelement& e = stlelement(i); const int k : std::span(e.ecken).first(eckenzahl(e.ecken)))
      beruehrt |= gruppe[k] && gruppe[k] != e.gruppe, gruppe[k] = e.gruppe;
  if (!beruehrt) return;

  const std::vector<Stlteil> teile = stlteile_bestimmen();
  std::vector<int> koerper(teile.size(), offen), besitzer(gruppe.size(), -1);
  for (int t = 1; t < static_cast<int>(teile.size()); ++t)
    if (!teile[t].offene_kanten) koerper[t] = ist_hohlraum(teile, t) ? teile[t].umgebendes : t;
  std::map<std::pair<int, int>, int> eigene;  // of a node and a body, where another one has it already
  for (int i = 1; i <= stlelement_anzahl(); ++i) {
    const Ecken alte = stlelement(i).ecken;
    const int dieser = koerper[stlelement(i).gruppe], n = eckenzahl(alte);
    Ecken neue = alte;
    for (int& k : std::span(neue).first(n)) {
      if (besitzer[k] < 0) besitzer[k] = dieser;
      if (besitzer[k] == dieser) continue;
      int& eigener = eigene[{k, dieser}];
      if (!eigener) eigener = stlknoten_schreiben(Vektor(stlknoten(k)));
      k = eigener;
    }
    stlelement(i).ecken = neue;
    for (int k = 0; k < n; ++k)
      if (const Vektor* mitte = stlkantenmitte(alte[k], alte[(k + 1) % n]); mitte && neue != alte)
        stlkantenmitte_schreiben(neue[k], neue[(k + 1) % n], Vektor(*mitte));
  }
}

void stlelemente_ausrichten() {
  // Sheets that meet at a common edge can be told apart only once they face the right way.
  if (nachbarn_angleichen()) viewer_stldatei_elemente_nachbarelement_bestimmen();
  viewer_stldatei_elemente_ebene_flaechen(TEILE);
  const std::vector<Stlteil> teile = stlteile_bestimmen();
  std::vector<char> umzudrehen(teile.size());
  for (std::size_t i = 1; i < teile.size(); ++i) {
    umzudrehen[i] = teile[i].offene_kanten == 0 && (teile[i].volumen < 0) != ist_hohlraum(teile, static_cast<int>(i));
  }
  if (std::ranges::find(umzudrehen, 1) == umzudrehen.end()) return;
  for (int i = 1; i <= stlelement_anzahl(); ++i)
    if (umzudrehen[stlelement(i).gruppe]) umdrehen(i);
  viewer_stldatei_elemente_nachbarelement_bestimmen();
}

}  // namespace korvex
