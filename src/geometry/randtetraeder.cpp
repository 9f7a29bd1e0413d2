#include "geometry/randtetraeder.h"

#include <algorithm>
#include <array>
#include <map>
#include <set>
#include <utility>
#include <vector>

#include "geometry/stlnetz.h"

namespace korvex {

namespace {

using Dreieck = std::array<int, 3>;
Dreieck sortiert(Dreieck d) {
  std::ranges::sort(d);
  return d;
}

struct Oberflaeche {
  std::map<Dreieck, int> elemente;  // by the corners of each triangle in them
  std::set<std::pair<int, int>> kanten;
};
void eintragen(Oberflaeche& o, int element) {
  const Ecken e = stlelement(element).ecken;
  for (const int i : {0, 2}) {
    if (i && !e[3]) break;
    const Dreieck d = {e[i], e[i + 1], e[(i + 2) % 4]};
    o.elemente[sortiert(d)] = element;
    for (int k = 0; k < 3; ++k) o.kanten.insert(std::minmax({d[k], d[(k + 1) % 3]}));
  }
}

Vektor biegung(int a, int b) {
  const Vektor* mitte = stlkantenmitte(a, b);
  return mitte ? *mitte - 0.5 * (stlknoten(a) + stlknoten(b)) : Vektor{0, 0, 0};
}

// The part of its straight volume that a tetrahedron has in the middle of its edge a-b, once the sides there bend.
double rest_an_kante(int a, int b, int c, int d) {
  const Vektor &pa = stlknoten(a), &pb = stlknoten(b), &pc = stlknoten(c), &pd = stlknoten(d);
  const Vektor ab = biegung(a, b), u = pa + 2. * ab, v = pb + 2. * ab;
  const Vektor w = pc + 2. * (biegung(a, c) + biegung(b, c)), x = pd + 2. * (biegung(a, d) + biegung(b, d));
  return spatprodukt(v - u, w - u, x - u) / spatprodukt(pb - pa, pc - pa, pd - pa);
}

// Of the bent triangle, below the point.
Vektor flaechenpunkt(const Dreieck& d, const Vektor& punkt, double* anteil) {
  const Vektor &a = stlknoten(d[0]), &b = stlknoten(d[1]), &c = stlknoten(d[2]), n = kreuzprodukt(b - a, c - a);
  const double inhalt = punktprodukt(n, n), r = spatprodukt(n, b - a, punkt - a) / inhalt,
               q = spatprodukt(n, punkt - a, c - a) / inhalt;
  *anteil = r;
  const double p = 1 - q - r;
  return p * a + q * b + r * c + 4 * p * q * biegung(d[0], d[1]) + 4 * q * r * biegung(d[1], d[2]) +
         4 * r * p * biegung(d[2], d[0]);
}

// Makes a triangle an element of its own.
int herausloesen(Oberflaeche& o, const Dreieck& d) {
  const int element = o.elemente.at(sortiert(d));
  const Stlelement alt = stlelement(element);
  if (!alt.ecken[3]) return element;
  const Dreieck haelften[] = {{alt.ecken[0], alt.ecken[1], alt.ecken[2]}, {alt.ecken[2], alt.ecken[3], alt.ecken[0]}};
  const bool zweite = sortiert(haelften[1]) == sortiert(d);
  const auto ecken = [&](const Dreieck& h) { return Ecken{h[0], h[1], h[2], 0}; };
  stlelement(element).ecken = ecken(haelften[zweite]);
  const int rest = stlelement_schreiben(ecken(haelften[!zweite]), alt.gruppe);
  stlelement(rest).bauteil = alt.bauteil, stlelement(rest).nachbarn = alt.nachbarn;
  eintragen(o, rest);
  return element;
}

// Whether the surface runs from a to b in this triangle.
bool laeuft(const Ecken& e, int a, int b) {
  for (int i = 0, n = eckenzahl(e); i < n; ++i)
    if (e[i] == a) return e[(i + 1) % n] == b;
  return false;
}

struct Randtetraeder {
  int element;
  int a, b, c, d;  // the sides a-b-c and a-b-d lie on the surface
};

// Whether the edges a-b and c-d nearly meet, and the sides at a-b become one plane.
bool ist_flach(int a, int b, int c, int d) {
  constexpr double hoehe = 0.03, rest = 0.3;
  const Vektor ab = stlknoten(b) - stlknoten(a), cd = stlknoten(d) - stlknoten(c), n = kreuzprodukt(ab, cd);
  const double laengste = std::max(laenge(ab), laenge(cd));
  return std::abs(punktprodukt(stlknoten(c) - stlknoten(a), n)) < hoehe * laengste * laenge(n) &&
         rest_an_kante(a, b, c, d) < rest;
}

std::vector<Randtetraeder> flache_suchen(const Oberflaeche& o, const std::vector<char>& aussen) {
  std::vector<Randtetraeder> flache;
  for (int i = 1; i <= stlelement_anzahl(); ++i) {
    const Stlelement& e = stlelement(i);
    if (!e.volumen || !std::ranges::all_of(e.ecken, [&](int k) { return aussen[k]; })) continue;
    Ecken t = e.ecken;  // corners opposite to a side on the surface come last
    const auto gegenueber = std::ranges::partition(t, [&](int ecke) {
      Dreieck seite;
      std::ranges::copy_if(e.ecken, seite.begin(), [=](int k) { return k != ecke; });
      return !o.elemente.contains(sortiert(seite));
    });
    if (gegenueber.size() != 2 || o.kanten.contains(std::minmax({t[2], t[3]}))) continue;
    if (ist_flach(t[0], t[1], t[2], t[3])) flache.push_back({i, t[0], t[1], t[2], t[3]});
  }
  return flache;
}

void abtragen(Oberflaeche& o, const Randtetraeder& t) {
  const auto [element, a, b, c, d] = t;
  const Vektor mitte = 0.5 * (stlknoten(c) + stlknoten(d));
  double anteil;
  Vektor ort = flaechenpunkt({a, b, c}, mitte, &anteil);
  if (anteil < 0) ort = flaechenpunkt({a, b, d}, mitte, &anteil);
  const int e1 = herausloesen(o, {a, b, c}), e2 = herausloesen(o, {a, b, d});
  const bool vorwaerts = laeuft(stlelement(e1).ecken, a, b);
  o.elemente.erase(sortiert({a, b, c})), o.elemente.erase(sortiert({a, b, d}));
  stlelement(e1).ecken = vorwaerts ? Ecken{c, a, d, 0} : Ecken{d, a, c, 0};
  stlelement(e2).ecken = vorwaerts ? Ecken{d, b, c, 0} : Ecken{c, b, d, 0};
  eintragen(o, e1), eintragen(o, e2);
  stlkantenmitte_schreiben(c, d, ort);
}

}  // namespace

void flache_randtetraeder_abtragen() {
  Oberflaeche oberflaeche;
  std::vector<char> aussen(stlknoten_anzahl() + 1);
  for (int i = 1; i <= stlelement_anzahl(); ++i)
    if (!stlelement(i).volumen) {
      eintragen(oberflaeche, i);
      for (const int k : stlelement(i).ecken) aussen[k] = 1;
    }
  std::set<int> weg;
  for (int i = 0; i < 3; ++i)
    for (const Randtetraeder& t : flache_suchen(oberflaeche, aussen))
      if (!weg.contains(t.element) && !oberflaeche.kanten.contains(std::minmax({t.c, t.d})))
        abtragen(oberflaeche, t), weg.insert(t.element);
  int anzahl = 0;
  for (int i = 1; i <= stlelement_anzahl(); ++i)
    if (!weg.contains(i)) stlelement(++anzahl) = Stlelement(stlelement(i));
  stlelement_anzahl_anpassen(anzahl);
}

}  // namespace korvex
