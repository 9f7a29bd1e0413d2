#include "geometry/netzpflege.h"

#include <algorithm>
#include <functional>
#include <optional>

namespace korvex {

namespace {

constexpr double zu_kurz = 0.4, stumpf = 135;

double groesster_winkel(const Plannetz& netz, const Ecken& e) {
  double groesster = 0;
  for (int i = 0, n = eckenzahl(e); i < n; ++i)
    groesster = std::max(groesster, winkel(netz.knoten[e[i]], netz.knoten[e[(i + 1) % n]], netz.knoten[e[(i + n - 1) % n]]));
  return groesster;
}

// 1 for a square or an equilateral triangle, 0 and less for what is flat or turned over.
double guete(const Plannetz& netz, const Ecken& e) {
  const int n = eckenzahl(e);
  double schlechteste = 1;
  for (int i = 0; i < n; ++i) {
    const Planpunkt vor = netz.knoten[e[(i + 1) % n]] - netz.knoten[e[i]],
                    zurueck = netz.knoten[e[(i + n - 1) % n]] - netz.knoten[e[i]];
    const double l = laenge(vor) * laenge(zurueck);
    schlechteste = std::min(schlechteste, l > 0 ? kreuzprodukt(vor, zurueck) / l * (n == 3 ? 1.1547 : 1) : 0);
  }
  return schlechteste;
}
double schlechteste_guete(const Plannetz& netz, const std::vector<int>& elemente) {
  double schlechteste = 1;
  for (const int e : elemente) schlechteste = std::min(schlechteste, guete(netz, netz.elemente[e]));
  return schlechteste;
}

bool ist_frei(const Plannetz& netz, int knoten) { return knoten > netz.randknoten; }

// The corner from which a bad quadrilateral is cut in two, 0 when it may stay.
int schnittecke(const Plannetz& netz, const Ecken& e) {
  const auto abstand = [&](int i, int k) { return laenge(netz.knoten[e[i % 4]] - netz.knoten[e[k % 4]]); };
  double winkel_an[4];
  for (int i = 0; i < 4; ++i) winkel_an[i] = winkel(netz.knoten[e[i]], netz.knoten[e[(i + 1) % 4]], netz.knoten[e[(i + 3) % 4]]);
  const int stumpfste = static_cast<int>(std::max_element(winkel_an, winkel_an + 4) - winkel_an);
  if (winkel_an[stumpfste] >= 180) return e[stumpfste];  // only this diagonal lies inside
  for (int i = 0; i < 4; ++i)
    if (abstand(i, i + 1) < zu_kurz) return e[i];
  for (int i = 0; i < 2; ++i)
    if (abstand(i, i + 2) < zu_kurz) return e[i];
  return winkel_an[stumpfste] > stumpf ? e[stumpfste] : 0;
}

void schlechte_vierecke_teilen(Plannetz& netz) {
  const int anzahl = static_cast<int>(netz.elemente.size());
  for (int i = 1; i < anzahl; ++i) {
    const int ecke = netz.elemente[i][3] ? schnittecke(netz, netz.elemente[i]) : 0;
    if (!ecke) continue;
    const Ecken q = gedreht(netz.elemente[i], ecke);
    netzelement_setzen(netz, i, {q[0], q[1], q[2], 0});
    netzelement_anfuegen(netz, {q[0], q[2], q[3], 0});
  }
}

// Moves the free node `weg` into `bleibt`, unless an element around it would be lost or turned over.
bool knoten_zusammenlegen(Plannetz& netz, int element, int weg, int bleibt) {
  const std::vector<int> kranz = elemente_um_knoten(netz, weg, element);
  std::vector<Ecken> neue;
  for (const int e : kranz) {
    neue.push_back(ecke_ersetzt(netz.elemente[e], weg, bleibt));
    if (neue.back()[0] && guete(netz, neue.back()) <= 0.1) return false;
  }
  for (const int e : kranz) netzelement_setzen(netz, e, {});
  for (std::size_t i = 0; i < kranz.size(); ++i) netzelement_setzen(netz, kranz[i], neue[i]);
  return !kranz.empty();
}

void kurze_kanten_zusammenlegen(Plannetz& netz) {
  for (std::size_t i = 1; i < netz.elemente.size(); ++i)
    for (int k = 0; k < eckenzahl(netz.elemente[i]) && netz.elemente[i][0]; ++k) {
      const Ecken e = netz.elemente[i];
      const int a = e[k], b = e[(k + 1) % eckenzahl(e)], nummer = static_cast<int>(i);
      if (laenge(netz.knoten[a] - netz.knoten[b]) >= zu_kurz) continue;
      if ((ist_frei(netz, b) && knoten_zusammenlegen(netz, nummer, b, a)) ||
          (ist_frei(netz, a) && knoten_zusammenlegen(netz, nummer, a, b)))
        k = -1;
    }
}

// The corners around a node, from the elements around it.
std::vector<int> umriss(const Plannetz& netz, int knoten, const std::vector<int>& kranz) {
  std::vector<int> ecken;
  for (const int e : kranz) {
    const Ecken g = gedreht(netz.elemente[e], knoten);
    // Counter-clockwise from one element to the next: each adds all its corners but the last, which the next one begins with.
    ecken.insert(ecken.end(), g.begin() + 1, g.begin() + eckenzahl(g) - 1);
  }
  return ecken;
}

// Best way to fill a polygon of three to six corners without an inner node.
std::vector<Ecken> vieleck_fuellen(const Plannetz& netz, const std::vector<int>& p) {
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
void enge_knoten_entfernen(Plannetz& netz) {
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
      double schlechteste = 1;
      for (const Ecken& e : neue) schlechteste = std::min(schlechteste, guete(netz, e));
      if (schlechteste < std::min(gut_genug, schlechteste_guete(netz, kranz))) continue;
      for (const int e : kranz) netzelement_setzen(netz, e, {});
      for (std::size_t j = 0; j < neue.size(); ++j) netzelement_setzen(netz, kranz[j], neue[j]);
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

int gegenecke(const Ecken& dreieck, int a, int b) { return dreieck[0] + dreieck[1] + dreieck[2] - a - b; }

template <class Funktion>
void dreieckspaare_besuchen(const Plannetz& netz, Funktion f) {
  for (int e = 1; e < static_cast<int>(netz.elemente.size()); ++e)
    for (int k = 0; k < 3; ++k) {
      const Ecken ecken = netz.elemente[e];
      if (!ecken[0] || ecken[3]) break;
      const int b = ecken[k], a = ecken[(k + 1) % 3], v = element_links(netz, a, b);
      if (v > e && !netz.elemente[v][3]) f(e, v, a, b);
    }
}

// The best pairs first, so that few triangles are left alone.
void dreiecke_paaren(Plannetz& netz) {
  std::vector<Dreieckspaar> paare;
  const auto viereck = [&](int e, int v, int a, int b) {
    return Ecken{a, gegenecke(netz.elemente[e], a, b), b, gegenecke(netz.elemente[v], a, b)};
  };
  dreieckspaare_besuchen(netz, [&](int e, int v, int a, int b) {
    const Ecken q = viereck(e, v, a, b);
    if (groesster_winkel(netz, q) < stumpf) paare.push_back({guete(netz, q), e, v, a, b});
  });
  std::ranges::stable_sort(paare, std::greater(), &Dreieckspaar::guete);
  for (const Dreieckspaar& p : paare) {
    if (!netz.elemente[p.e][0] || netz.elemente[p.e][3] || !netz.elemente[p.v][0] || netz.elemente[p.v][3]) continue;
    const Ecken q = viereck(p.e, p.v, p.a, p.b);
    netzelement_setzen(netz, p.v, {});
    netzelement_setzen(netz, p.e, q);
  }
}

void diagonalen_tauschen(Plannetz& netz) {
  dreieckspaare_besuchen(netz, [&](int e, int v, int a, int b) {
    const int c = gegenecke(netz.elemente[e], a, b), d = gegenecke(netz.elemente[v], a, b);
    const Ecken neu1 = {a, c, d, 0}, neu2 = {c, b, d, 0};
    if (std::min(guete(netz, neu1), guete(netz, neu2)) <= schlechteste_guete(netz, {e, v}) + 1e-6) return;
    netzelement_setzen(netz, v, {});
    netzelement_setzen(netz, e, neu1);
    netzelement_setzen(netz, v, neu2);
  });
}

// An obtuse triangle and the quadrilateral across its longest edge form a pentagon, which may be cut in a better way.
void stumpfe_dreiecke_umlegen(Plannetz& netz) {
  for (int e = 1; e < static_cast<int>(netz.elemente.size()); ++e)
    for (int k = 0; k < 3; ++k) {
      const Ecken d = netz.elemente[e];
      if (!d[0] || d[3]) break;
      const int a = d[k], b = d[(k + 1) % 3], v = element_links(netz, b, a);
      if (!v || !netz.elemente[v][3]) continue;
      const Ecken q = gedreht(netz.elemente[v], b);
      const std::vector<Ecken> neue = vieleck_fuellen(netz, {d[(k + 2) % 3], a, q[2], q[3], b});
      if (std::min(guete(netz, neue[0]), guete(netz, neue[1])) <= schlechteste_guete(netz, {e, v}) + 0.05) continue;
      netzelement_setzen(netz, v, {});
      netzelement_setzen(netz, e, neue[1]);
      netzelement_setzen(netz, v, neue[0]);
      break;
    }
}

// Free nodes move towards the middle of their neighbours as long as no element gets worse for it.
void knoten_ausgleichen(Plannetz& netz) {
  constexpr double gut = 0.8;
  std::vector<char> bewegt(netz.knoten.size());
  for (int i = 1; i < static_cast<int>(netz.elemente.size()); ++i)
    for (int k = 0; k < eckenzahl(netz.elemente[i]) && netz.elemente[i][0]; ++k) {
      const int knoten = netz.elemente[i][k];
      if (!ist_frei(netz, knoten) || bewegt[knoten]) continue;
      bewegt[knoten] = 1;
      const std::vector<int> kranz = elemente_um_knoten(netz, knoten, i);
      Planpunkt mitte = {0, 0};
      for (const int e : kranz) mitte = mitte + (1. / kranz.size()) * netz.knoten[gedreht(netz.elemente[e], knoten)[1]];
      const Planpunkt vorher = netz.knoten[knoten];
      const double alte_guete = schlechteste_guete(netz, kranz);
      netz.knoten[knoten] = {static_cast<float>(mitte.r), static_cast<float>(mitte.s)};
      if (schlechteste_guete(netz, kranz) < std::min(alte_guete, gut)) netz.knoten[knoten] = vorher;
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
  schlechte_vierecke_teilen(netz);
  kurze_kanten_zusammenlegen(netz);
  for (int durchgang = 0; durchgang < 3; ++durchgang) {
    enge_knoten_entfernen(netz);
    diagonalen_tauschen(netz);
    dreiecke_paaren(netz);
    stumpfe_dreiecke_umlegen(netz);
    knoten_ausgleichen(netz);
  }
  netz_verdichten(netz);
}

}  // namespace korvex
