#include "geometry/tetraederstern.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <utility>

#include "geometry/stlnetz.h"

namespace korvex {

namespace {

// Corners of each side, opposite to the corner of the same number. Seen from that one they run clockwise.
constexpr int seiten[4][3] = {{1, 3, 2}, {0, 2, 3}, {0, 3, 1}, {0, 1, 2}};

using Dreieck = std::array<int, 3>;

// A side of the hole: what the tetrahedron from there to the new node is like, for every place of that node.
struct Lochseite {
  Dreieck ecken;
  struct Ebene {
    Vektor normale;
    double abstand;
  };
  // The volume around each corner and each middle of an edge, less what must be left there of the straight one.
  std::array<Ebene, 10> ebenen;

  double guete(const Vektor& n) const {  // 1 for a regular one, below 0 for a folded one
    double kleinste = HUGE_VAL, quadrate = 0;
    for (const Ebene& e : ebenen) kleinste = std::min(kleinste, punktprodukt(e.normale, n) - e.abstand);
    if (kleinste < 0) return kleinste;  // else it would get better with the distance
    for (int i = 0; i < 3; ++i) {
      const Vektor &a = stlknoten(ecken[i]), &b = stlknoten(ecken[(i + 1) % 3]);
      quadrate += punktprodukt(b - a, b - a) + punktprodukt(n - a, n - a);
    }
    const double kante = std::sqrt(quadrate / 6);
    return std::sqrt(2) * kleinste / (kante * kante * kante);
  }
};

Lochseite lochseite(const Tetraederkanten& kanten, const Dreieck& ecken) {
  Lochseite s = {ecken, {}};
  std::array<Vektor, 3> p, bogen;  // the latter between a corner and the next one
  for (int i = 0; i < 3; ++i) p[i] = stlknoten(ecken[i]), bogen[i] = kantenbiegung(kanten, ecken[i], ecken[(i + 1) % 3]);
  const auto ebene = [](const std::array<Vektor, 3>& e) {
    const Vektor normale = kreuzprodukt(e[1] - e[0], e[2] - e[0]);
    return Lochseite::Ebene{normale, punktprodukt(normale, e[0])};
  };
  const Lochseite::Ebene gerade = ebene(p);
  int anzahl = 0;
  for (int a = 0; a < 4; ++a)
    for (int b = a; b < 4; ++b) {
      std::array<double, 4> anteile = {};
      anteile[a] += 0.5, anteile[b] += 0.5;
      std::array<Vektor, 3> q = p;
      for (int i = 0; i < 3; ++i) {
        const int k = (i + 1) % 3;
        q[i] = q[i] + 4 * anteile[k] * bogen[i];
        q[k] = q[k] + 4 * anteile[i] * bogen[i];
      }
      const Lochseite::Ebene gebogen = ebene(q);
      s.ebenen[anzahl++] = {gebogen.normale - kleinster_rest * gerade.normale, gebogen.abstand - kleinster_rest * gerade.abstand};
    }
  return s;
}

struct Stern {
  std::vector<int> loch;  // the tetrahedra that go
  std::vector<Lochseite> seiten;
  Vektor mitte = {0, 0, 0};
  double guete = 0;
};

double guete(const std::vector<Lochseite>& seiten, const Vektor& mitte, double mindestens) {
  double kleinste = HUGE_VAL;
  for (const Lochseite& s : seiten)
    if (kleinste = std::min(kleinste, s.guete(mitte)); kleinste <= mindestens) break;
  return kleinste;
}

// Where the worst tetrahedron is best.
void mitte_suchen(Stern& s) {
  constexpr double erster_schritt = 0.3, letzter_schritt = 0.02;  // in edges
  constexpr int hoechstens = 50;
  double kante = 0;
  for (const Lochseite& seite : s.seiten)
    for (int i = 0; i < 3; ++i) {
      const Vektor& p = stlknoten(seite.ecken[i]);
      s.mitte = s.mitte + 1. / (3 * s.seiten.size()) * p;
      kante += laenge(stlknoten(seite.ecken[(i + 1) % 3]) - p) / (3 * s.seiten.size());
    }
  s.guete = guete(s.seiten, s.mitte, -HUGE_VAL);
  double schritt = erster_schritt;
  for (int i = 0; i < hoechstens && schritt > letzter_schritt; ++i) {
    bool besser = false;
    for (const Vektor& achse : modellachsen)
      for (const double weg : {-schritt, schritt}) {
        const Vektor ort = s.mitte + weg * kante * achse;
        if (const double g = guete(s.seiten, ort, s.guete); g > s.guete) s.mitte = ort, s.guete = g, besser = true;
      }
    if (!besser) schritt /= 2;
  }
}

struct Umgebung {
  const Tetraederkanten& kanten;
  std::vector<char> aussen;                 // nodes of the surface
  std::vector<std::vector<int>> am_knoten;  // tetrahedra

  explicit Umgebung(const Tetraederkanten& k) : kanten(k), aussen(stlknoten_anzahl() + 1), am_knoten(aussen.size()) {
    for (int i = 1; i <= stlelement_anzahl(); ++i)
      for (const int ecke : stlelement(i).ecken) stlelement(i).volumen ? am_knoten[ecke].push_back(i) : void(aussen[ecke] = 1);
  }

  std::vector<int> mit_allen(std::initializer_list<int> knoten) const {
    std::vector<int> elemente;
    for (const int i : am_knoten[*knoten.begin()]) {
      const Ecken& e = stlelement(i).ecken;
      if (std::ranges::all_of(knoten, [&](int k) { return std::ranges::find(e, k) != e.end(); })) elemente.push_back(i);
    }
    return elemente;
  }

  // The element and a neighbour, those around one of its edges, and those around one of its corners inside.
  std::vector<std::vector<int>> loecher(int element) const {
    const Ecken e = stlelement(element).ecken;
    std::vector<std::vector<int>> alle;
    for (const auto& [a, b, c] : seiten) alle.push_back(mit_allen({e[a], e[b], e[c]}));
    for (int a = 0; a < 4; ++a)
      for (int b = 0; b < a; ++b) alle.push_back(mit_allen({e[a], e[b]}));
    for (const int ecke : e)
      if (!aussen[ecke]) alle.push_back(am_knoten[ecke]);
    std::ranges::sort(alle);
    alle.erase(std::ranges::unique(alle).begin(), alle.end());
    return alle;
  }

  Stern stern(std::vector<int> loch) const {
    std::vector<std::pair<Dreieck, Dreieck>> dreiecke;  // sorted, and as they are
    for (const int i : loch)
      for (const auto& [a, b, c] : seiten) {
        const Ecken& e = stlelement(i).ecken;
        const Dreieck d = {e[a], e[b], e[c]};
        Dreieck sortiert = d;
        std::ranges::sort(sortiert);
        dreiecke.emplace_back(sortiert, d);
      }
    std::ranges::sort(dreiecke);
    Stern s = {std::move(loch), {}};
    for (std::size_t i = 0; i < dreiecke.size(); ++i)
      if (i + 1 < dreiecke.size() && dreiecke[i].first == dreiecke[i + 1].first)
        ++i;  // two elements of the hole meet there
      else
        s.seiten.push_back(lochseite(kanten, dreiecke[i].second));
    mitte_suchen(s);
    return s;
  }

  // The neighbour behind the side that the new node sees worst comes to the hole, again and again.
  Stern wachsender_stern(int element) const {
    constexpr int hoechstens = 12;
    Stern bester, s = stern({element});
    for (int i = 1; i < hoechstens; ++i) {
      std::ranges::sort(s.seiten, {}, [&](const Lochseite& l) { return l.guete(s.mitte); });
      std::vector<int> loch = s.loch;
      for (const auto& [ecken, ebenen] : s.seiten) {
        for (const int k : mit_allen({ecken[0], ecken[1], ecken[2]}))
          if (std::ranges::find(loch, k) == loch.end()) loch.push_back(k);
        if (loch.size() > s.loch.size()) break;  // else the side lies on the surface
      }
      s = stern(std::move(loch));
      if (s.seiten.size() < s.loch.size()) break;  // it has swallowed several nodes
      if (s.guete > bester.guete) bester = s;
    }
    return bester;
  }

  void einsetzen(const Stern& s) {
    const Stlelement vorbild = stlelement(s.loch[0]);
    for (const int i : s.loch)
      for (const int ecke : stlelement(i).ecken) std::erase(am_knoten[ecke], i);
    const int mitte = stlknoten_schreiben(s.mitte);
    aussen.push_back(0), am_knoten.emplace_back();
    for (std::size_t k = 0; k < s.seiten.size(); ++k) {  // never fewer than the hole had
      const auto& [a, b, c] = s.seiten[k].ecken;
      const Ecken ecken = {a, b, c, mitte};
      const int i = k < s.loch.size() ? s.loch[k] : stlelement_schreiben(ecken, vorbild.gruppe, true);
      stlelement(i).ecken = ecken, stlelement(i).bauteil = vorbild.bauteil;
      for (const int ecke : ecken) am_knoten[ecke].push_back(i);
    }
  }
};

struct Schlechtes {
  int element;
  double guete;  // 0 for a folded one
};

double gerade_guete(const Ecken& e) {  // 1 for a regular one
  double quadrate = 0;
  for (int a = 0; a < 4; ++a)
    for (int b = 0; b < a; ++b) {
      const Vektor kante = stlknoten(e[a]) - stlknoten(e[b]);
      quadrate += punktprodukt(kante, kante) / 6;
    }
  const Vektor& p = stlknoten(e[0]);
  return std::sqrt(2) * spatprodukt(stlknoten(e[1]) - p, stlknoten(e[2]) - p, stlknoten(e[3]) - p) / std::pow(quadrate, 1.5);
}

// A body with many of them has no room for better ones, as in thin walls, and to try it takes long.
std::vector<Schlechtes> schlechte_auswaehlen(const std::vector<int>& gefaltete) {
  constexpr double flach = 0.05, einige = 300, hoechstens = 0.03;
  struct Koerper {
    int tetraeder = 0;
    std::vector<Schlechtes> gefaltete = {}, flache = {};
  };
  std::map<int, Koerper> koerper;
  for (const int i : gefaltete) koerper[stlelement(i).gruppe].gefaltete.push_back({i, 0});
  for (int i = 1; i <= stlelement_anzahl(); ++i) {
    if (!stlelement(i).volumen) continue;
    Koerper& k = koerper[stlelement(i).gruppe];
    ++k.tetraeder;
    const double guete = gerade_guete(stlelement(i).ecken);
    if (guete < flach && !std::ranges::binary_search(gefaltete, i)) k.flache.push_back({i, guete});
  }
  std::vector<Schlechtes> schlechte;
  for (const auto& [gruppe, k] : koerper) {
    double platz = std::max(einige, hoechstens * k.tetraeder);
    for (const std::vector<Schlechtes>* welche : {&k.gefaltete, &k.flache})
      if ((platz -= welche->size()) >= 0) schlechte.insert(schlechte.end(), welche->begin(), welche->end());
  }
  return schlechte;
}

}  // namespace

int sterne_setzen(const Tetraederkanten& kanten, const std::vector<int>& gefaltete) {
  constexpr double mindestens = 0.01, besser = 1.5;
  const std::vector<Schlechtes> schlechte = schlechte_auswaehlen(gefaltete);
  if (schlechte.empty()) return 0;
  Umgebung umgebung(kanten);
  std::vector<Ecken> ecken;
  for (const auto& [element, guete] : schlechte) ecken.push_back(stlelement(element).ecken);
  int anzahl = 0;
  for (std::size_t i = 0; i < schlechte.size(); ++i) {
    const auto& [element, guete] = schlechte[i];
    if (stlelement(element).ecken != ecken[i]) continue;  // it has gone with a neighbour
    Stern bester;
    for (std::vector<int>& loch : umgebung.loecher(element))
      if (Stern s = umgebung.stern(std::move(loch)); s.guete > bester.guete) bester = std::move(s);
    if (bester.guete < mindestens) bester = umgebung.wachsender_stern(element);
    if (bester.guete >= std::max(mindestens, besser * guete)) umgebung.einsetzen(bester), ++anzahl;
  }
  return anzahl;
}

}  // namespace korvex
