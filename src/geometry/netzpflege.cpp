#include "geometry/netzpflege.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <utility>

namespace korvex {

namespace {

constexpr double stumpf = 135;

// The plane and the surface in space differ in little: what an angle is, which nodes may go, and what keeps the shape.
struct Eckmass {
  double kreuz, punkt, laengen;  // products of the two edges at a corner, and of their lengths
};
Eckmass eckmass(const Plannetz& netz, const Ecken& e, int i) {
  const int n = eckenzahl(e);
  const Planpunkt vor = netz.knoten[e[(i + 1) % n]] - netz.knoten[e[i]],
                  zurueck = netz.knoten[e[(i + n - 1) % n]] - netz.knoten[e[i]];
  return {kreuzprodukt(vor, zurueck), punktprodukt(vor, zurueck), laenge(vor) * laenge(zurueck)};
}
Eckmass eckmass(const Raumnetz& netz, const Ecken& e, int i) {
  const int n = eckenzahl(e);
  const Vektor vor = netz.knoten[e[(i + 1) % n]] - netz.knoten[e[i]],
               zurueck = netz.knoten[e[(i + n - 1) % n]] - netz.knoten[e[i]];
  return {punktprodukt(kreuzprodukt(vor, zurueck), normale(netz, e)), punktprodukt(vor, zurueck), laenge(vor) * laenge(zurueck)};
}

bool ist_frei(const Plannetz& netz, int knoten) { return knoten > netz.randknoten; }
bool ist_frei(const Raumnetz& netz, int knoten) { return !netz.fest[knoten]; }

bool liegen_eben(const Plannetz&, const std::vector<int>&, double) { return true; }
bool liegen_eben(const Raumnetz& netz, const std::vector<int>& elemente, double eben) {
  const Vektor erste = normale(netz, netz.elemente[elemente[0]]);
  return std::ranges::all_of(elemente, [&](int e) { return punktprodukt(erste, normale(netz, netz.elemente[e])) > eben; });
}

// Elements may take the place of others that lie in one plane with them.
bool gleiche_lage(const Plannetz&, const std::vector<int>&, const std::vector<Ecken>&) { return true; }
bool gleiche_lage(const Raumnetz& netz, const std::vector<int>& alte, const std::vector<Ecken>& neue) {
  constexpr double eben = 0.98;
  const Vektor erste = normale(netz, netz.elemente[alte[0]]);
  return liegen_eben(netz, alte, eben) &&
         std::ranges::all_of(neue, [&](const Ecken& e) { return punktprodukt(erste, normale(netz, e)) > eben; });
}

template <class Netz>
double eckenwinkel(const Netz& netz, const Ecken& e, int i) {
  const Eckmass m = eckmass(netz, e, i);
  const double grad = std::atan2(m.kreuz, m.punkt) * 57.29577951308232;
  return grad < 0 ? grad + 360 : grad;
}

template <class Netz>
double groesster_winkel(const Netz& netz, const Ecken& e) {
  double groesster = 0;
  for (int i = 0; i < eckenzahl(e); ++i) groesster = std::max(groesster, eckenwinkel(netz, e, i));
  return groesster;
}

// 1 for a square or an equilateral triangle, 0 and less for what is flat or turned over.
template <class Netz>
double guete(const Netz& netz, const Ecken& e) {
  double schlechteste = 1;
  for (int i = 0; i < eckenzahl(e); ++i) {
    const Eckmass m = eckmass(netz, e, i);
    schlechteste = std::min(schlechteste, m.laengen > 0 ? m.kreuz / m.laengen * (e[3] ? 1 : 1.1547) : 0);
  }
  return schlechteste;
}
template <class Netz>
double schlechteste_guete(const Netz& netz, const std::vector<Ecken>& elemente) {
  double schlechteste = 1;
  for (const Ecken& e : elemente) schlechteste = std::min(schlechteste, guete(netz, e));
  return schlechteste;
}
template <class Netz>
double schlechteste_guete(const Netz& netz, const std::vector<int>& elemente) {
  double schlechteste = 1;
  for (const int e : elemente) schlechteste = std::min(schlechteste, guete(netz, netz.elemente[e]));
  return schlechteste;
}

// Elements 0 of the new ones leave nothing.
void elemente_ersetzen(Kantennetz& netz, const std::vector<int>& alte, const std::vector<Ecken>& neue) {
  for (const int e : alte) netzelement_setzen(netz, e, {});
  for (std::size_t i = 0; i < neue.size(); ++i) netzelement_setzen(netz, alte[i], neue[i]);
}

// Whether an edge is shorter than this part of what elements should have there.
bool ist_kurz(const Plannetz& netz, int a, int b, double zu_kurz) {
  const Planpunkt &p = netz.knoten[a], &q = netz.knoten[b];
  return laenge(q - p) < zu_kurz && laenge(q - p) < zu_kurz * netz.elementlaenge(0.5 * (p + q));
}
bool ist_kurz(const Raumnetz& netz, int a, int b, double zu_kurz) { return laenge(netz.knoten[b] - netz.knoten[a]) < zu_kurz; }

// The corner from which a bad quadrilateral is cut in two, 0 when it may stay.
template <class Netz>
int schnittecke(const Netz& netz, const Ecken& e, double zu_kurz) {
  double winkel_an[4];
  for (int i = 0; i < 4; ++i) winkel_an[i] = eckenwinkel(netz, e, i);
  const int stumpfste = static_cast<int>(std::max_element(winkel_an, winkel_an + 4) - winkel_an);
  if (winkel_an[stumpfste] >= 180) return e[stumpfste];  // only this diagonal lies inside
  for (int i = 0; i < 4; ++i)
    if (ist_kurz(netz, e[i], e[(i + 1) % 4], zu_kurz)) return e[i];
  for (int i = 0; i < 2; ++i)
    if (ist_kurz(netz, e[i], e[i + 2], zu_kurz)) return e[i];
  return winkel_an[stumpfste] > stumpf ? e[stumpfste] : 0;
}

template <class Netz>
void schlechte_vierecke_teilen(Netz& netz, double zu_kurz) {
  const int anzahl = static_cast<int>(netz.elemente.size());
  for (int i = 1; i < anzahl; ++i) {
    const int ecke = netz.elemente[i][3] ? schnittecke(netz, netz.elemente[i], zu_kurz) : 0;
    if (!ecke) continue;
    const Ecken q = gedreht(netz.elemente[i], ecke);
    netzelement_setzen(netz, i, {q[0], q[1], q[2], 0});
    netzelement_anfuegen(netz, {q[0], q[2], q[3], 0});
  }
}

// A node may go along an edge in which the surface keeps its shape.
bool darf_wandern(const Plannetz& netz, const std::vector<int>&, int weg, int) { return ist_frei(netz, weg); }

// In space: when every crease at the node runs in the direction of that edge, or there is none. The shorter the edge, the
// more a crease may bend.
struct Geradheit {
  double kante, kosinus;
};
constexpr Geradheit geradheiten[] = {{0.05, 0.8}, {0.125, 0.9}, {0.25, 0.95}, {0.35, 0.98}, {HUGE_VAL, 0.99}};
bool darf_wandern(const Raumnetz& netz, const std::vector<int>& kranz, int weg, int bleibt) {
  constexpr double glatt = 0.99;
  if (!ist_frei(netz, weg)) return false;
  const Vektor kante = netz.knoten[bleibt] - netz.knoten[weg];
  const double l = laenge(kante), gerade = std::ranges::lower_bound(geradheiten, l, {}, &Geradheit::kante)->kosinus;
  for (std::size_t i = 0; i < kranz.size(); ++i) {
    const Ecken &e = netz.elemente[kranz[i]], &naechstes = netz.elemente[kranz[(i + 1) % kranz.size()]];
    if (punktprodukt(normale(netz, e), normale(netz, naechstes)) > glatt) continue;
    const Ecken g = gedreht(e, weg);
    const Vektor falte = netz.knoten[g[eckenzahl(g) - 1]] - netz.knoten[weg];
    if (std::abs(punktprodukt(falte, kante)) < gerade * laenge(falte) * l) return false;
  }
  return true;
}

// Whether elements keep facing the same way, and the surface its place, when a node leaves it. A sliver faces no way.
bool form_bleibt(const Plannetz&, int, const std::vector<int>&, const std::vector<Ecken>&) { return true; }
bool form_bleibt(const Raumnetz& netz, int weg, const std::vector<int>& alte, const std::vector<Ecken>& neue) {
  constexpr double gedreht = 0.9, schmal = 0.1, tiefe = 0.01;
  for (std::size_t i = 0; i < alte.size(); ++i) {
    if (!neue[i][0]) continue;
    const Vektor n = normale(netz, neue[i]);
    const Ecken& alt = netz.elemente[alte[i]];
    if (guete(netz, alt) > schmal && punktprodukt(normale(netz, alt), n) < gedreht) return false;
    if (std::abs(punktprodukt(netz.knoten[weg] - netz.knoten[neue[i][0]], n)) > tiefe) return false;
  }
  return true;
}

// Where two nodes have more neighbours in common than those beside their edge, the surface would fold up between them.
bool wuerde_falten(const Kantennetz& netz, const std::vector<int>& kranz, int weg, int bleibt) {
  int gemeinsame = 0;
  for (const int e : kranz) {
    const int nachbar = gedreht(netz.elemente[e], weg)[1];
    gemeinsame += nachbar != bleibt && (element_links(netz, nachbar, bleibt) || element_links(netz, bleibt, nachbar));
  }
  int am_rand = 0;
  for (const int e : {element_links(netz, weg, bleibt), element_links(netz, bleibt, weg)}) am_rand += netz.elemente[e][3] == 0;
  return gemeinsame > am_rand;
}

// Moves the node `weg` into `bleibt`, unless an element around it would be lost or turned over.
template <class Netz>
bool knoten_zusammenlegen(Netz& netz, int element, int weg, int bleibt) {
  const std::vector<int> kranz = elemente_um_knoten(netz, weg, element);
  if (kranz.empty() || !darf_wandern(netz, kranz, weg, bleibt) || wuerde_falten(netz, kranz, weg, bleibt)) return false;
  std::vector<Ecken> neue;
  for (const int e : kranz) {
    neue.push_back(ecke_ersetzt(netz.elemente[e], weg, bleibt));
    if (neue.back()[0] && guete(netz, neue.back()) <= 0.1) return false;
  }
  if (!form_bleibt(netz, weg, kranz, neue)) return false;
  elemente_ersetzen(netz, kranz, neue);
  return true;
}

template <class Netz>
bool kurze_kanten_zusammenlegen(Netz& netz, double zu_kurz) {
  bool geaendert = false;
  for (std::size_t i = 1; i < netz.elemente.size(); ++i)
    for (int k = 0; k < eckenzahl(netz.elemente[i]) && netz.elemente[i][0]; ++k) {
      const Ecken e = netz.elemente[i];
      const int a = e[k], b = e[(k + 1) % eckenzahl(e)], nummer = static_cast<int>(i);
      if (!ist_kurz(netz, a, b, zu_kurz)) continue;
      if (!knoten_zusammenlegen(netz, nummer, b, a) && !knoten_zusammenlegen(netz, nummer, a, b)) continue;
      geaendert = true;
      k = -1;
    }
  return geaendert;
}

int gegenecke(const Ecken& dreieck, int a, int b) { return dreieck[0] + dreieck[1] + dreieck[2] - a - b; }

// How far the surface moves when `weg` goes into `bleibt`, infinity where it would fold up or open.
double versatz(const Raumnetz& netz, int element, int weg, int bleibt) {
  const std::vector<int> kranz = elemente_um_knoten(netz, weg, element);
  if (netz.fest[weg] || kranz.empty() || wuerde_falten(netz, kranz, weg, bleibt)) return HUGE_VAL;
  double weitester = 0;
  for (const int e : kranz)
    if (const Ecken neue = ecke_ersetzt(netz.elemente[e], weg, bleibt); neue[0])
      weitester = std::max(weitester, std::abs(punktprodukt(netz.knoten[weg] - netz.knoten[bleibt], normale(netz, neue))));
  return weitester;
}

void dichte_knoten_vereinen(Raumnetz& netz, std::vector<int>& ziele) {
  constexpr double zu_nah = 0.01;
  for (int i = 1; i < static_cast<int>(netz.elemente.size()); ++i)
    for (int k = 0; k < eckenzahl(netz.elemente[i]) && netz.elemente[i][0]; ++k) {
      const Ecken e = netz.elemente[i];
      int weg = e[k], bleibt = e[(k + 1) % eckenzahl(e)];
      if (!ist_kurz(netz, weg, bleibt, zu_nah)) continue;
      const double hin = versatz(netz, i, weg, bleibt), her = versatz(netz, i, bleibt, weg);
      if (std::min(hin, her) == HUGE_VAL) continue;
      if (her < hin) std::swap(weg, bleibt);
      for (const int nachbar : elemente_um_knoten(netz, weg, i))
        netzelement_setzen(netz, nachbar, ecke_ersetzt(netz.elemente[nachbar], weg, bleibt));
      ziele[weg] = bleibt;
      k = -1;
    }
}

// The height of a triangle above its longest side, as a part of that.
double flachheit(const Raumnetz& netz, int a, int b, int c) {
  const Vektor &p = netz.knoten[a], &q = netz.knoten[b], &r = netz.knoten[c];
  const double l = std::max({laenge(q - p), laenge(r - q), laenge(p - r)});
  return l > 0 ? laenge(kreuzprodukt(q - p, r - p)) / (l * l) : 0;
}

// Cuts a quadrilateral along its better diagonal.
void viereck_teilen(Raumnetz& netz, int element) {
  const Ecken e = netz.elemente[element];
  const auto schlechteres = [&](int i) {
    return std::min(flachheit(netz, e[i], e[i + 1], e[(i + 2) % 4]), flachheit(netz, e[i], e[(i + 2) % 4], e[(i + 3) % 4]));
  };
  const Ecken q = gedreht(e, schlechteres(0) < schlechteres(1) ? e[1] : e[0]);
  netzelement_setzen(netz, element, {q[0], q[1], q[2], 0});
  netzelement_anfuegen(netz, {q[0], q[2], q[3], 0});
}

constexpr double zu_flach = 1e-3;

//      d               d
//    /   \           / | \       The corner c lies almost on the side a-b.
//   a --- b    ->   a  |  b
//     -c-             -c-
bool flaches_dreieck_umlegen(Raumnetz& netz, int element) {
  Ecken e = netz.elemente[element];
  if (flachheit(netz, e[0], e[1], e[2]) >= zu_flach) return false;
  const auto seite = [&](int i) { return laenge(netz.knoten[e[(i + 1) % 3]] - netz.knoten[e[i]]); };
  e = gedreht(e, e[std::ranges::max({0, 1, 2}, {}, seite)]);
  const int nachbar = element_links(netz, e[1], e[0]);
  if (!nachbar) return false;
  if (netz.elemente[nachbar][3]) viereck_teilen(netz, nachbar);
  const int v = element_links(netz, e[1], e[0]), d = gegenecke(netz.elemente[v], e[0], e[1]);
  if (d == e[2] || element_links(netz, e[2], d) || element_links(netz, d, e[2])) return false;
  elemente_ersetzen(netz, {element, v}, {{e[0], d, e[2], 0}, {d, e[1], e[2], 0}});
  return true;
}

void flache_dreiecke_umlegen(Raumnetz& netz) {
  constexpr int durchgaenge = 10;
  for (int i = 1, anzahl = static_cast<int>(netz.elemente.size()); i < anzahl; ++i) {
    const Ecken& e = netz.elemente[i];
    if (!e[3]) continue;
    double flachste = 1;
    for (int k = 0; k < 4; ++k) flachste = std::min(flachste, flachheit(netz, e[k], e[(k + 1) % 4], e[(k + 2) % 4]));
    if (flachste < zu_flach) viereck_teilen(netz, i);
  }
  bool geaendert = true;
  for (int durchgang = 0; geaendert && durchgang < durchgaenge; ++durchgang) {
    geaendert = false;
    for (int i = 1; i < static_cast<int>(netz.elemente.size()); ++i)
      if (netz.elemente[i][0] && !netz.elemente[i][3]) geaendert |= flaches_dreieck_umlegen(netz, i);
  }
}

// The corners around a node, from the elements around it.
template <class Netz>
std::vector<int> umriss(const Netz& netz, int knoten, const std::vector<int>& kranz) {
  std::vector<int> ecken;
  for (const int e : kranz) {
    const Ecken g = gedreht(netz.elemente[e], knoten);
    // Counter-clockwise from one element to the next: each adds all its corners but the last, which the next one begins with.
    ecken.insert(ecken.end(), g.begin() + 1, g.begin() + eckenzahl(g) - 1);
  }
  return ecken;
}

// Best way to fill a polygon of three to six corners without an inner node.
template <class Netz>
std::vector<Ecken> vieleck_fuellen(const Netz& netz, const std::vector<int>& p) {
  const int n = static_cast<int>(p.size());
  const auto ecke = [&](int i) { return p[i % n]; };
  if (n == 3) return {{p[0], p[1], p[2], 0}};
  if (n == 4) return {{p[0], p[1], p[2], p[3]}};
  std::vector<Ecken> bestes;
  double beste_guete = -2;
  for (int i = 0; i < n; ++i) {
    const Ecken eines = {ecke(i), ecke(i + 1), ecke(i + 2), ecke(i + 3)};
    const Ecken rest =
        n == 5 ? Ecken{ecke(i), ecke(i + 3), ecke(i + 4), 0} : Ecken{ecke(i), ecke(i + 3), ecke(i + 4), ecke(i + 5)};
    const double g = std::min(guete(netz, eines), guete(netz, rest));
    if (g > beste_guete) beste_guete = g, bestes = {eines, rest};
  }
  return bestes;
}

// Free nodes with so few or so narrow elements around them that one or two can take their place.
template <class Netz>
void enge_knoten_entfernen(Netz& netz) {
  constexpr double gut_genug = 0.6;
  for (std::size_t i = 1; i < netz.elemente.size(); ++i)
    for (int k = 0; k < eckenzahl(netz.elemente[i]) && netz.elemente[i][0]; ++k) {
      const int knoten = netz.elemente[i][k];
      if (!ist_frei(netz, knoten)) continue;
      const std::vector<int> kranz = elemente_um_knoten(netz, knoten, static_cast<int>(i));
      if (kranz.size() < 3 || kranz.size() > 5) continue;
      const std::vector<int> rand = umriss(netz, knoten, kranz);
      if (rand.size() > 6) continue;
      const std::vector<Ecken> neue = vieleck_fuellen(netz, rand);
      if (schlechteste_guete(netz, neue) < std::min(gut_genug, schlechteste_guete(netz, kranz)) ||
          !gleiche_lage(netz, kranz, neue))
        continue;
      elemente_ersetzen(netz, kranz, neue);
      k = -1;
    }
}

// Two triangles with a common edge a-b:   a ---- d
//                                         | \  V |
//                                         |  E \ |
//                                         c ---- b
struct Dreieckspaar {
  double guete;
  int e, v, a, b;
};

template <class Netz, class Funktion>
void dreieckspaare_besuchen(const Netz& netz, Funktion f) {
  for (int e = 1; e < static_cast<int>(netz.elemente.size()); ++e)
    for (int k = 0; k < 3; ++k) {
      const Ecken ecken = netz.elemente[e];
      if (!ecken[0] || ecken[3]) break;
      const int b = ecken[k], a = ecken[(k + 1) % 3], v = element_links(netz, a, b);
      if (v > e && !netz.elemente[v][3]) f(e, v, a, b);
    }
}

// The best pairs first, so that few triangles are left alone.
template <class Netz>
void dreiecke_paaren(Netz& netz) {
  std::vector<Dreieckspaar> paare;
  const auto viereck = [&](int e, int v, int a, int b) {
    return Ecken{a, gegenecke(netz.elemente[e], a, b), b, gegenecke(netz.elemente[v], a, b)};
  };
  dreieckspaare_besuchen(netz, [&](int e, int v, int a, int b) {
    const Ecken q = viereck(e, v, a, b);
    if (groesster_winkel(netz, q) < stumpf && gleiche_lage(netz, {e, v}, {q})) paare.push_back({guete(netz, q), e, v, a, b});
  });
  std::ranges::stable_sort(paare, std::greater(), &Dreieckspaar::guete);
  for (const Dreieckspaar& p : paare) {
    if (!netz.elemente[p.e][0] || netz.elemente[p.e][3] || !netz.elemente[p.v][0] || netz.elemente[p.v][3]) continue;
    elemente_ersetzen(netz, {p.e, p.v}, {viereck(p.e, p.v, p.a, p.b)});
  }
}

template <class Netz>
void diagonalen_tauschen(Netz& netz) {
  dreieckspaare_besuchen(netz, [&](int e, int v, int a, int b) {
    const int c = gegenecke(netz.elemente[e], a, b), d = gegenecke(netz.elemente[v], a, b);
    const std::vector<int> alte = {e, v};
    const std::vector<Ecken> neue = {{a, c, d, 0}, {c, b, d, 0}};
    if (schlechteste_guete(netz, neue) > schlechteste_guete(netz, alte) + 1e-6 && gleiche_lage(netz, alte, neue))
      elemente_ersetzen(netz, alte, neue);
  });
}

// An obtuse triangle and the quadrilateral across its longest edge form a pentagon, which may be cut in a better way.
template <class Netz>
void stumpfe_dreiecke_umlegen(Netz& netz) {
  for (int e = 1; e < static_cast<int>(netz.elemente.size()); ++e)
    for (int k = 0; k < 3; ++k) {
      const Ecken d = netz.elemente[e];
      if (!d[0] || d[3]) break;
      const int a = d[k], b = d[(k + 1) % 3], v = element_links(netz, b, a);
      if (!v || !netz.elemente[v][3]) continue;
      const Ecken q = gedreht(netz.elemente[v], b);
      const std::vector<Ecken> neue = vieleck_fuellen(netz, {d[(k + 2) % 3], a, q[2], q[3], b});
      const std::vector<int> alte = {v, e};
      if (schlechteste_guete(netz, neue) <= schlechteste_guete(netz, alte) + 0.05 || !gleiche_lage(netz, alte, neue)) continue;
      elemente_ersetzen(netz, alte, neue);
      break;
    }
}

// As the work store keeps it, so that what was tested is what the caller gets.
Planpunkt ablageform(const Planpunkt& p) { return {static_cast<float>(p.r), static_cast<float>(p.s)}; }
Vektor ablageform(const Vektor& p) { return p; }

// Free nodes move towards the middle of their neighbours as long as no element gets worse for it.
template <class Netz>
void knoten_ausgleichen(Netz& netz) {
  constexpr double gut = 0.8, ganz_eben = 0.99999;
  std::vector<char> bewegt(netz.knoten.size());
  for (int i = 1; i < static_cast<int>(netz.elemente.size()); ++i)
    for (int k = 0; k < eckenzahl(netz.elemente[i]) && netz.elemente[i][0]; ++k) {
      const int knoten = netz.elemente[i][k];
      if (!ist_frei(netz, knoten) || std::exchange(bewegt[knoten], 1)) continue;
      const std::vector<int> kranz = elemente_um_knoten(netz, knoten, i);
      if (kranz.empty() || !liegen_eben(netz, kranz, ganz_eben)) continue;
      const auto vorher = netz.knoten[knoten];
      auto mitte = 0. * vorher;
      for (const int e : kranz) mitte = mitte + (1. / kranz.size()) * netz.knoten[gedreht(netz.elemente[e], knoten)[1]];
      const double alte_guete = schlechteste_guete(netz, kranz);
      netz.knoten[knoten] = ablageform(mitte);
      if (schlechteste_guete(netz, kranz) < std::min(alte_guete, gut)) netz.knoten[knoten] = vorher;
    }
}

template <class Netz>
void elemente_verbessern(Netz& netz) {
  for (int durchgang = 0; durchgang < 3; ++durchgang) {
    enge_knoten_entfernen(netz);
    diagonalen_tauschen(netz);
    dreiecke_paaren(netz);
    stumpfe_dreiecke_umlegen(netz);
    knoten_ausgleichen(netz);
  }
}

// Nodes that no element uses any more are dropped.
void netz_verdichten(Plannetz& netz) {
  std::vector<int> neu(netz.knoten.size());
  for (int k = 1; k <= netz.randknoten; ++k) neu[k] = k;
  for (const Ecken& e : netz.elemente)
    for (const int k : e) neu[k] = k;
  int anzahl = 0;
  for (std::size_t k = 1; k < neu.size(); ++k)
    if (neu[k]) neu[k] = ++anzahl, netz.knoten[anzahl] = netz.knoten[k];
  netz.knoten.resize(anzahl + 1);
  for (Ecken& e : netz.elemente)
    for (int& k : e) k = neu[k];
}

}  // namespace

void schlechte_flaechenelemente_eliminieren(Plannetz& netz) {
  constexpr double zu_kurz = 0.4;
  schlechte_vierecke_teilen(netz, zu_kurz);
  kurze_kanten_zusammenlegen(netz, zu_kurz);
  elemente_verbessern(netz);
  netz_verdichten(netz);
}

void kurze_kanten_eliminieren(Raumnetz& netz, double zu_kurz) {
  constexpr int durchgaenge = 10;
  for (int i = 0; i < durchgaenge && kurze_kanten_zusammenlegen(netz, zu_kurz); ++i) {
  }
}

std::vector<int> entartete_flaechenelemente_beseitigen(Raumnetz& netz) {
  std::vector<int> ziele(netz.knoten.size());
  dichte_knoten_vereinen(netz, ziele);
  flache_dreiecke_umlegen(netz);
  return ziele;
}

void schlechte_flaechenelemente_eliminieren(Raumnetz& netz) {
  kurze_kanten_eliminieren(netz, 0.5);
  schlechte_vierecke_teilen(netz, 0);
  elemente_verbessern(netz);
}

}  // namespace korvex
