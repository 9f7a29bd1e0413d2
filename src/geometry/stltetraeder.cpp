#include "geometry/stltetraeder.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "geometry/stlflaechen.h"
#include "geometry/stlnetz.h"
#include "platform/faeden.h"

namespace korvex {

namespace {

struct Koerper {
  int gruppe;
  Tetraederhuelle huelle;
  std::vector<int> knoten{0};  // node of the work store for each point, from 1
  Tetraedernetz netz;
  bool gefuellt = false;
};

bool ist_hohlraum(const std::vector<Stlteil>& teile, int teil) {
  bool hohlraum = false;
  for (int t = teile[teil].umgebendes; t; t = teile[t].umgebendes) hohlraum = !hohlraum;
  return hohlraum;
}

struct Dreieck {
  Vektor a, b, c;
};

// How far it is along a line from p to the triangle, infinity where it is missed.
double entfernung(const Vektor& p, const Vektor& richtung, const Dreieck& d) {
  const Vektor u = d.b - d.a, v = d.c - d.a, h = kreuzprodukt(richtung, v);
  const double nenner = punktprodukt(u, h);
  if (nenner == 0) return HUGE_VAL;
  const Vektor s = p - d.a, q = kreuzprodukt(s, u);
  const double r = punktprodukt(s, h) / nenner, t = punktprodukt(richtung, q) / nenner;
  return r < 0 || t < 0 || r + t > 1 ? HUGE_VAL : punktprodukt(v, q) / nenner;
}

// Halfway from the middle of the largest triangle straight across the closed shell: on one side of it lies nothing.
Vektor innenpunkt(const std::vector<Dreieck>& huelle) {
  const auto normale = [](const Dreieck& d) { return kreuzprodukt(d.b - d.a, d.c - d.a); };
  const Dreieck& d = *std::ranges::max_element(huelle, {}, [&](const Dreieck& x) { return laenge(normale(x)); });
  const Vektor mitte = 1. / 3 * (d.a + d.b + d.c), n = 1 / laenge(normale(d)) * normale(d);
  double vorne = HUGE_VAL, hinten = HUGE_VAL;
  int davor = 0;
  for (const Dreieck& anderes : huelle) {
    if (&anderes == &d) continue;
    const double t = entfernung(mitte, n, anderes);
    if (t == HUGE_VAL) continue;
    (t > 0 ? vorne : hinten) = std::min(t > 0 ? vorne : hinten, std::abs(t));
    davor += t > 0;
  }
  // An odd number of crossings ahead: the line starts inside.
  return davor % 2 ? mitte + vorne / 2 * n : mitte - hinten / 2 * n;
}

// Every body with its cavities.
std::vector<Koerper> koerper_zusammenstellen(const std::vector<Stlteil>& teile) {
  std::vector<Koerper> koerper;
  std::vector<int> platz(teile.size());
  for (int t = 1; t < static_cast<int>(teile.size()); ++t)
    if (!ist_hohlraum(teile, t))
      platz[t] = static_cast<int>(koerper.size()), koerper.push_back({.gruppe = t, .huelle = {}, .netz = {}});
  std::vector<std::vector<Dreieck>> hohlraeume(teile.size());
  for (int t = 1; t < static_cast<int>(teile.size()); ++t)
    if (ist_hohlraum(teile, t)) platz[t] = platz[teile[t].umgebendes];

  std::vector<int> punkt(stlknoten_anzahl() + 1), zuletzt(punkt.size(), -1);
  std::vector<std::vector<int>> elemente(koerper.size());
  for (int i = 1; i <= stlelement_anzahl(); ++i) elemente[platz[stlelement(i).gruppe]].push_back(i);
  for (int k = 0; k < static_cast<int>(koerper.size()); ++k)
    for (const int i : elemente[k]) {
      const auto& [ecken, nachbarn, gruppe, volumen] = stlelement(i);
      for (const int e : ecken) {
        if (!e || std::exchange(zuletzt[e], k) == k) continue;
        koerper[k].huelle.punkte.push_back(stlknoten(e));
        koerper[k].knoten.push_back(e);
        punkt[e] = static_cast<int>(koerper[k].huelle.punkte.size());
      }
      for (const int ab : {0, 2}) {
        if (ab && !ecken[3]) break;
        const int a = ecken[ab], b = ecken[ab + 1], c = ecken[(ab + 2) % 4];
        koerper[k].huelle.dreiecke.push_back({punkt[a], punkt[b], punkt[c]});
        if (gruppe != koerper[k].gruppe) hohlraeume[gruppe].push_back({stlknoten(a), stlknoten(b), stlknoten(c)});
      }
    }
  for (std::size_t t = 1; t < teile.size(); ++t)
    if (!hohlraeume[t].empty()) koerper[platz[t]].huelle.loecher.push_back(innenpunkt(hohlraeume[t]));
  return koerper;
}

void uebernehmen(const Koerper& koerper) {
  std::vector<int> knoten = koerper.knoten;
  for (const Vektor& p : koerper.netz.neue_punkte) knoten.push_back(stlknoten_schreiben(p));
  for (const auto& [a, b, c, d] : koerper.netz.tetraeder)
    stlelement_schreiben({knoten[a], knoten[b], knoten[c], knoten[d]}, koerper.gruppe, true);
}

}  // namespace

std::vector<int> viewer_stldatei_tetraedervernetzung(const Tetgenschalter& schalter) {
  const std::vector<Stlteil> teile = stlteile_bestimmen();
  std::vector<Koerper> koerper = koerper_zusammenstellen(teile);
  parallel_aufgaben(static_cast<int>(koerper.size()), [&](int k, int) {
    Koerper& dieser = koerper[k];
    const bool offen = std::ranges::any_of(teile, [&](const Stlteil& t) {
      return t.offene_kanten && (&t == &teile[dieser.gruppe] || t.umgebendes == dieser.gruppe);
    });
    dieser.gefuellt = !offen && tetgen_ausfuehren(dieser.huelle, schalter, &dieser.netz);
  });
  std::vector<int> leere;
  for (const Koerper& k : koerper) k.gefuellt ? uebernehmen(k) : leere.push_back(k.gruppe);
  return leere;
}

}  // namespace korvex
