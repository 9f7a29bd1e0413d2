/*
 * Fills the closed parts of the work store with tetrahedra. Parts are first sorted into bodies and
 * their cavities, and each body gets a shell with its own point numbers and a point inside every
 * cavity. The shells are meshed in parallel, after which the results go into the store one by one.
 * Bodies that stay empty are returned by group, and from these the last two functions gather names
 * and choose a message. The store must be grouped by connected parts and have neighbours.
 */
#include "geometry/stltetraeder.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <set>
#include <utility>

#include "geometry/innenschicht.h"
#include "geometry/stepimport.h"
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
  std::string voller_ordner = {};
};

// How far it is along a line from p to the triangle, infinity where it is missed.
double entfernung(const Vektor& p, const Vektor& richtung, const Vektor& a, const Vektor& b, const Vektor& c) {
  // Solves p + w * richtung = a + r * u + t * v for the distance w, which is negative for a
  // triangle behind p. From (0.2, 0.2, -1) along z the triangle (0,0,0), (1,0,0), (0,1,0) gives r
  // = t = 0.2 and w = 1.
  const Vektor u = b - a, v = c - a, h = kreuzprodukt(richtung, v);
  const double nenner = punktprodukt(u, h);
  if (nenner == 0) return HUGE_VAL;
  const Vektor s = p - a, q = kreuzprodukt(s, u);
  const double r = punktprodukt(s, h) / nenner, t = punktprodukt(richtung, q) / nenner;
  return r < 0 || t < 0 || r + t > 1 ? HUGE_VAL : punktprodukt(v, q) / nenner;
}

// Halfway from the middle of a large element straight across the closed shell. The line may slip through between two others:
// then the next element is asked.
Vektor innenpunkt(std::vector<int> elemente) {
  // Largest first, as their middles lie farthest from edges where a line could slip through. The
  // list is a copy, so the caller's order stays.
  std::ranges::sort(elemente, std::greater(), [](int e) { return laenge(stlnormale(e)); });
  Vektor punkt = {};
  for (const int element : elemente) {
    const Ecken& e = stlelement(element).ecken;
    // For a quadrilateral this is the middle of its first triangle, which lies on the surface even
    // if the element is bent.
    const Vektor mitte = 1. / 3 * (stlknoten(e[0]) + stlknoten(e[1]) + stlknoten(e[2]));
    const Vektor n = normiert(stlnormale(element));
    // Both directions are tried, so the result doesn't depend on which way the elements face.
    for (const Vektor& richtung : {n, -1. * n}) {
      double weg = HUGE_VAL;
      for (const int anderes : elemente)
        if (anderes != element)
          dreiecke_besuchen(stlelement(anderes).ecken, [&](const Vektor& a, const Vektor& b, const Vektor& c) {
            if (const double t = entfernung(mitte, richtung, a, b, c); t > 0) weg = std::min(weg, t);
          });
      punkt = mitte + weg / 2 * richtung;
      // In a cubic cavity of side 2 the opposite wall is 2 away and the point lies 1 deep. Its
      // winding number is 1 or -1 inside and 0 outside, so 0.5 separates them in spite of
      // rounding.
      if (weg < HUGE_VAL && std::abs(stlumlaeufe(elemente, punkt)) > 0.5) return punkt;
    }
  }
  return punkt;
}

// Points of triangles with an edge that the surface bends away from.
std::vector<int> runde_punkte(const Koerper& koerper) {
  // An edge of length 2 counts as bent when its middle lies more than 0.002 off the straight line.
  // The points returned are numbers of the shell, not of the work store.
  constexpr double gerade = 1e-3;  // height of the arc, in edges
  std::vector<char> rund(koerper.knoten.size());
  for (const auto& d : koerper.huelle.dreiecke)
    for (int i = 0; i < 3; ++i) {
      const int a = koerper.knoten[d[i]], b = koerper.knoten[d[(i + 1) % 3]];
      const Vektor* mitte = stlkantenmitte(a, b);
      if (mitte && laenge(*mitte - 0.5 * (stlknoten(a) + stlknoten(b))) > gerade * laenge(stlknoten(b) - stlknoten(a)))
        rund[d[i]] = rund[d[(i + 1) % 3]] = 1;
    }
  std::vector<int> runde;
  for (int k = 1; k < static_cast<int>(rund.size()); ++k)
    if (rund[k]) runde.push_back(k);
  return runde;
}

// Every body with its cavities.
std::vector<Koerper> koerper_zusammenstellen(const std::vector<Stlteil>& teile) {
  std::vector<Koerper> koerper;
  std::vector<int> platz(teile.size());
  for (int t = 1; t < static_cast<int>(teile.size()); ++t)
    if (!ist_hohlraum(teile, t))
      platz[t] = static_cast<int>(koerper.size()), koerper.push_back({.gruppe = t, .huelle = {}, .netz = {}});
  std::vector<std::vector<int>> hohlraeume(teile.size());
  // A second pass, since a cavity may have a lower part number than the body around it, whose
  // place must be known.
  for (int t = 1; t < static_cast<int>(teile.size()); ++t)
    if (ist_hohlraum(teile, t)) platz[t] = platz[teile[t].umgebendes];

  // `punkt` is shared by all bodies and holds only for nodes whose `zuletzt` is the current body,
  // so it needs no clearing in between. The start value is -1 because 0 is a body.
  std::vector<int> punkt(stlknoten_anzahl() + 1), zuletzt(punkt.size(), -1);
  std::vector<std::vector<int>> elemente(koerper.size());
  for (int i = 1; i <= stlelement_anzahl(); ++i) elemente[platz[stlelement(i).gruppe]].push_back(i);
  for (int k = 0; k < static_cast<int>(koerper.size()); ++k)
    for (const int i : elemente[k]) {
      const Ecken& ecken = stlelement(i).ecken;
      if (stlelement(i).gruppe != koerper[k].gruppe) hohlraeume[stlelement(i).gruppe].push_back(i);
      for (const int e : ecken) {
        if (!e || std::exchange(zuletzt[e], k) == k) continue;
        koerper[k].huelle.punkte.push_back(stlknoten(e));
        koerper[k].knoten.push_back(e);
        punkt[e] = static_cast<int>(koerper[k].huelle.punkte.size());
      }
      // A quadrilateral becomes the triangles 0-1-2 and 2-3-0, a triangle stops after the first.
      for (const int ab : {0, 2}) {
        if (ab && !ecken[3]) break;
        const int a = ecken[ab], b = ecken[ab + 1], c = ecken[(ab + 2) % 4];
        koerper[k].huelle.dreiecke.push_back({punkt[a], punkt[b], punkt[c]});
      }
    }
  for (std::size_t t = 1; t < teile.size(); ++t)
    if (!hohlraeume[t].empty()) koerper[platz[t]].huelle.loecher.push_back(innenpunkt(hohlraeume[t]));
  // Comes last, since it needs the finished points and triangles of the shell.
  for (Koerper& k : koerper) k.huelle.innere = innenschicht(k.huelle, runde_punkte(k));
  return koerper;
}

void uebernehmen(const Koerper& koerper) {
  std::vector<int> knoten = koerper.knoten;
  // New points are numbered on behind those of the shell: after 8 shell points the first new one
  // is 9, so the corners of the tetrahedra index this list directly.
  for (const Vektor& p : koerper.netz.neue_punkte) knoten.push_back(stlknoten_schreiben(p));
  for (const auto& [a, b, c, d] : koerper.netz.tetraeder)
    stlelement_schreiben({knoten[a], knoten[b], knoten[c], knoten[d]}, koerper.gruppe, true);
}

}  // namespace

std::vector<int> viewer_stldatei_tetraedervernetzung(const Tetgenschalter& schalter, std::string* voller_ordner) {
  const std::vector<Stlteil> teile = stlteile_bestimmen();
  std::vector<Koerper> koerper = koerper_zusammenstellen(teile);
  // Each task writes only to its own body. The store grows afterwards in the order of the bodies,
  // so the numbers don't depend on which thread finishes first.
  parallel_aufgaben(static_cast<int>(koerper.size()), [&](int k, int) {
    Koerper& dieser = koerper[k];
    // An open edge in a part directly inside the body keeps it from being filled just as one in
    // its outer shell does.
    const bool offen = std::ranges::any_of(teile, [&](const Stlteil& t) {
      return t.offene_kanten && (&t == &teile[dieser.gruppe] || t.umgebendes == dieser.gruppe);
    });
    dieser.gefuellt = !offen && tetgen_ausfuehren(dieser.huelle, schalter, &dieser.netz, &dieser.voller_ordner);
  });
  std::vector<int> leere;
  for (const Koerper& k : koerper) {
    if (k.gefuellt) {
      uebernehmen(k);
      continue;
    }
    if (voller_ordner && !k.voller_ordner.empty()) *voller_ordner = k.voller_ordner;
    // The cavities of an empty body are reported with it, so that the caller can write their
    // surfaces as well.
    for (int t = 1; t < static_cast<int>(teile.size()); ++t)
      if (t == k.gruppe || (teile[t].umgebendes == k.gruppe && ist_hohlraum(teile, t))) leere.push_back(t);
  }
  return leere;
}

void leere_aufnehmen(Leere& leere, const std::vector<int>& gruppen, const Gruppenname& name) {
  std::set<int> geschlossene(gruppen.begin(), gruppen.end());
  for (int i = 1; i <= stlelement_anzahl(); ++i) {
    const Stlelement& e = stlelement(i);
    // Only as many neighbours as there are corners are looked at: the fourth entry of a triangle
    // is 0 even in a closed surface.
    if (!e.volumen && std::count(e.nachbarn.begin(), e.nachbarn.begin() + eckenzahl(e.ecken), 0)) geschlossene.erase(e.gruppe);
  }
  // Adds to what earlier calls found, so one `leere` can gather several calls.
  leere.geschlossene |= !geschlossene.empty();
  for (const int gruppe : gruppen) leere.namen.insert(name(gruppe, false));
}

Importergebnis leere_melden(const Leere& leere) {
  if (leere.namen.empty()) return {};
  // A folder that can't be written to goes first. Otherwise a single closed body among the empty
  // ones is enough for MELDUNG_ZU_GROB.
  if (!leere.voller_ordner.empty()) return {MELDUNG_VOLLER_ORDNER, leere.voller_ordner};
  return {leere.geschlossene ? MELDUNG_ZU_GROB : MELDUNG_NICHT_GESCHLOSSEN,
          aufzaehlung({leere.namen.begin(), leere.namen.end()})};
}

}  // namespace korvex
