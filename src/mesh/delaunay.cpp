#include "mesh/delaunay.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <cstdio>
#include <deque>
#include <utility>
#include <vector>

#include "model/text.h"
#include "model/vektor.h"
#include "platform/datei.h"

namespace korvex {

namespace {

// Relative to the size of what is measured: closer to an edge is on it, flatter is no element.
constexpr double GRENZ = 1e-12;

struct Tetknoten {
  int nummer;
  int element;  // one that contains the node, while edges are restored
  Vektor punkt;
};
struct Tetelement {
  std::array<int, 4> knoten, nachbar;
  Vektor mitte;
  double radius;
};
// A face (in the plane an edge) of the hole that a new point makes, or an edge to restore.
struct Tetfront {
  std::array<int, 3> knoten;
  int innen, aussen;
  std::array<int, 3> nachbar;  // fronts across the edges 1-2, 2-3, 3-1; in the plane behind node 1 and node 2
};

// Entry 0 is never used: everything counts from 1.
std::vector<Tetknoten> tetknoten(1);
std::vector<Tetelement> tetelement(1);
std::vector<Tetfront> tetfront(1);

int letzter(const auto& feld) { return static_cast<int>(feld.size()) - 1; }
const Vektor& ort(int knoten) { return tetknoten[knoten].punkt; }

// Nodes of the face behind which neighbour k lies, seen from inside the element. In the plane: of the edge.
constexpr int seiten[2][4][3] = {{{0, 1, 3}, {1, 2, 3}, {2, 0, 3}}, {{0, 1, 2}, {1, 0, 3}, {2, 1, 3}, {0, 2, 3}}};
// The neighbour opposite to each node.
constexpr int gegenueber[2][4] = {{1, 2, 0}, {2, 3, 1, 0}};

int seitenanzahl(int art) { return art + 1; }

// Marks on elements that are cleared all at once.
struct Marken {
  std::vector<int> stand;
  int runde = 0;
  void beginnen() {
    stand.resize(std::max(stand.size(), tetelement.capacity()));
    ++runde;
  }
  bool gesetzt(int element) const { return stand[element] == runde; }
  void setzen(int element) { stand[element] = runde; }
  void loeschen(int element) { stand[element] = 0; }
};
Marken hoehlenmarken, umkreismarken;

// Size of the element between three or four points, against the largest that edges of their length could span.
struct Groesse {
  double wert, vergleich;
  bool entartet() const { return !(wert > GRENZ * vergleich); }
};
Groesse dreiecksgroesse(const Vektor& a, const Vektor& b, const Vektor& c) {
  const Vektor u = b - a, v = c - a;
  return {u.x * v.y - u.y * v.x, laenge(u) * laenge(v)};
}
Groesse tetraedergroesse(const Vektor& a, const Vektor& b, const Vektor& c, const Vektor& d) {
  const Vektor u = b - a, v = c - a, w = d - a;
  return {spatprodukt(u, v, w), laenge(u) * laenge(v) * laenge(w)};
}

// Centre of the circle or sphere through all nodes, reckoned from the first: squares of absolute coordinates would
// lose the digits that count.
void elementmittelpunkt_und_radius_bestimmen(Tetelement& e) {
  const Vektor p = ort(e.knoten[0]), a = ort(e.knoten[1]) - p, b = ort(e.knoten[2]) - p;
  const double aa = punktprodukt(a, a), bb = punktprodukt(b, b);
  Vektor x;
  double nenner;
  if (e.knoten[3]) {
    const Vektor c = ort(e.knoten[3]) - p;
    const double cc = punktprodukt(c, c);
    nenner = 2 * spatprodukt(a, b, c);
    x = aa * kreuzprodukt(b, c) + bb * kreuzprodukt(c, a) + cc * kreuzprodukt(a, b);
  } else {
    nenner = 2 * (a.x * b.y - a.y * b.x);
    x = {aa * b.y - bb * a.y, bb * a.x - aa * b.x, 0};
  }
  if (nenner == 0) nenner = 1, x = {0, 0, 0};
  x = 1 / nenner * x;
  e.mitte = p + x;
  e.radius = laenge(x);
}

bool im_umkreis(const Tetelement& e, const Vektor& p) {
  const Vektor weg = p - e.mitte;
  return punktprodukt(weg, weg) < e.radius * e.radius;
}

// Weights of the element's nodes that give the point; all positive inside.
std::array<double, 4> gewichte(int art, const Tetelement& e, const Vektor& punkt) {
  const Vektor p = ort(e.knoten[0]), a = ort(e.knoten[1]) - p, b = ort(e.knoten[2]) - p, x = punkt - p;
  if (art == 2) {
    const double flaeche = a.x * b.y - a.y * b.x;
    const double xi = (x.x * b.y - x.y * b.x) / flaeche, eta = (a.x * x.y - a.y * x.x) / flaeche;
    return {1 - xi - eta, xi, eta, 1};
  }
  const Vektor c = ort(e.knoten[3]) - p;
  const double volumen = spatprodukt(a, b, c);
  const double xi = spatprodukt(x, b, c) / volumen, eta = spatprodukt(a, x, c) / volumen, zeta = spatprodukt(a, b, x) / volumen;
  return {1 - xi - eta - zeta, xi, eta, zeta};
}

bool enthaelt(int art, int element, const Vektor& punkt) {
  const auto w = gewichte(art, tetelement[element], punkt);
  return *std::min_element(w.begin(), w.end()) > -GRENZ;
}

// Points mostly come in spatial order: the newest element is near. If not, the nearest of a few others is, and saves
// most of the way; with the cube root of their number, looking costs as much as walking.
int anfang_suchen(const Vektor& punkt) {
  int bestes = letzter(tetelement);
  if (bestes == 0) return 0;
  const auto quadratabstand = [&](int e) {
    const Vektor weg = punkt - ort(tetelement[e].knoten[0]);
    return punktprodukt(weg, weg);
  };
  double kleinster = quadratabstand(bestes);
  if (kleinster < 100 * tetelement[bestes].radius * tetelement[bestes].radius) return bestes;
  const int schritt = static_cast<int>(std::pow(bestes, 2. / 3)) + 1;
  for (int e = bestes - schritt; e > 0; e -= schritt)
    if (const double abstand = quadratabstand(e); abstand < kleinster) kleinster = abstand, bestes = e;
  return bestes;
}

// Goes from there through the face behind which the point lies furthest. 0 = left the triangulation.
int hinlaufen(int art, const Vektor& punkt) {
  int element = anfang_suchen(punkt), voriges = 0;
  for (int schritte = letzter(tetelement); element && schritte > 0; --schritte) {
    const auto w = gewichte(art, tetelement[element], punkt);
    const int k = static_cast<int>(std::min_element(w.begin(), w.end()) - w.begin());
    if (w[k] > -GRENZ) return element;
    const int naechstes = tetelement[element].nachbar[gegenueber[art - 2][k]];
    if (naechstes && naechstes == voriges) return element;  // on the face between the two, but for rounding
    voriges = element;
    element = naechstes;
  }
  return 0;
}

// A point on a face or an edge lies in several elements: the newest one counts.
int neuestes_mit_punkt(int art, int element, const Vektor& punkt) {
  static std::vector<int> liste;
  liste.assign(1, element);
  hoehlenmarken.beginnen();
  hoehlenmarken.setzen(element);
  for (std::size_t i = 0; i < liste.size(); ++i) {
    const Tetelement& e = tetelement[liste[i]];
    const auto w = gewichte(art, e, punkt);
    for (int k = 0; k < seitenanzahl(art); ++k) {
      const int nachbar = e.nachbar[gegenueber[art - 2][k]];
      if (w[k] > GRENZ || !nachbar || hoehlenmarken.gesetzt(nachbar)) continue;
      hoehlenmarken.setzen(nachbar);
      if (enthaelt(art, nachbar, punkt)) liste.push_back(nachbar);
    }
  }
  return *std::max_element(liste.begin(), liste.end());
}

bool steht_schon_da(int art, const Tetelement& e, const Vektor& punkt) {
  const double kante = laenge(ort(e.knoten[1]) - ort(e.knoten[0]));
  for (int k = 0; k < seitenanzahl(art); ++k)
    if (laenge(punkt - ort(e.knoten[k])) <= GRENZ * kante) return true;
  return false;
}

// The element that a new point lies in. 0 = none, or the point is there already.
int tetelement_beinhaltet_neuen_knoten(int art, const Vektor& punkt) {
  int element = hinlaufen(art, punkt);
  // Behind holes and bays of the boundary the walk ends too early.
  for (int e = letzter(tetelement); !element && e > 0; --e)
    if (laenge(punkt - tetelement[e].mitte) <= tetelement[e].radius * 1.000001 && enthaelt(art, e, punkt)) element = e;
  if (!element || steht_schon_da(art, tetelement[element], punkt)) return 0;
  return neuestes_mit_punkt(art, element, punkt);
}

// All elements connected with the first whose circle or sphere holds the point: they make room for it.
void nachbarelemente_bestimmen(int art, const Vektor& punkt, int element, std::vector<int>& hoehle) {
  hoehle.assign(1, element);
  hoehlenmarken.beginnen();
  umkreismarken.beginnen();
  hoehlenmarken.setzen(element);
  umkreismarken.setzen(element);
  for (std::size_t i = 0; i < hoehle.size(); ++i)
    for (int k = 0; k < seitenanzahl(art); ++k) {
      const int nachbar = tetelement[hoehle[i]].nachbar[k];
      if (!nachbar || umkreismarken.gesetzt(nachbar)) continue;
      umkreismarken.setzen(nachbar);
      if (!im_umkreis(tetelement[nachbar], punkt)) continue;
      hoehlenmarken.setzen(nachbar);
      hoehle.push_back(nachbar);
    }
}

void tetfronten_bestimmen(int art, const std::vector<int>& hoehle) {
  tetfront.resize(1);
  for (int element : hoehle) {
    const Tetelement& e = tetelement[element];
    for (int k = 0; k < seitenanzahl(art); ++k) {
      if (e.nachbar[k] && hoehlenmarken.gesetzt(e.nachbar[k])) continue;
      const int* seite = seiten[art - 2][k];
      tetfront.push_back(
          {{e.knoten[seite[0]], e.knoten[seite[1]], art == 3 ? e.knoten[seite[2]] : 0}, element, e.nachbar[k], {}});
    }
  }
}

bool sieht_den_punkt(int art, const Tetfront& f, const Vektor& punkt) {
  const Vektor &a = ort(f.knoten[0]), &b = ort(f.knoten[1]);
  return !(art == 2 ? dreiecksgroesse(a, b, punkt) : tetraedergroesse(a, b, ort(f.knoten[2]), punkt)).entartet();
}

// Points on a common circle or sphere, or a boundary in between, can leave a hole with faces that don't see the point.
// Elements behind such faces stay, unless the point lies in them: then the face's other side joins the hole.
// false = the point lies on the outer boundary.
bool hoehle_berichtigen(int art, const Vektor& punkt, int element, std::vector<int>& hoehle) {
  for (int versuche = 100; versuche > 0; --versuche) {
    tetfronten_bestimmen(art, hoehle);
    bool geaendert = false;
    for (int f = 1; f <= letzter(tetfront); ++f) {
      const Tetfront& front = tetfront[f];
      if (!hoehlenmarken.gesetzt(front.innen) || sieht_den_punkt(art, front, punkt)) continue;
      if (front.innen != element && !enthaelt(art, front.innen, punkt)) {
        hoehlenmarken.loeschen(front.innen);
      } else {
        if (!front.aussen) return false;
        if (hoehlenmarken.gesetzt(front.aussen)) continue;
        hoehlenmarken.setzen(front.aussen);
        hoehle.push_back(front.aussen);
      }
      geaendert = true;
    }
    if (!geaendert) return true;
    std::erase_if(hoehle, [](int e) { return !hoehlenmarken.gesetzt(e); });
  }
  return false;
}

// Joins the fronts that meet in an edge, in the plane in a node. false = the hole is no single closed surface.
bool nachbarfronten_bestimmen(int art) {
  struct Rand {
    int a, b, front, seite;
  };
  static std::vector<Rand> raender;
  raender.clear();
  for (int f = 1; f <= letzter(tetfront); ++f)
    for (int k = 0; k < art; ++k) {
      const int a = tetfront[f].knoten[k], b = art == 2 ? 0 : tetfront[f].knoten[(k + 1) % 3];
      raender.push_back({std::min(a, b), std::max(a, b), f, k});
    }
  std::sort(raender.begin(), raender.end(),
            [](const Rand& p, const Rand& q) { return std::pair(p.a, p.b) < std::pair(q.a, q.b); });
  const auto gleich = [](const Rand& p, const Rand& q) { return p.a == q.a && p.b == q.b; };
  for (std::size_t i = 0; i < raender.size(); i += 2) {
    if (i + 1 == raender.size() || !gleich(raender[i], raender[i + 1])) return false;
    if (i + 2 < raender.size() && gleich(raender[i], raender[i + 2])) return false;
    tetfront[raender[i].front].nachbar[raender[i].seite] = raender[i + 1].front;
    tetfront[raender[i + 1].front].nachbar[raender[i + 1].seite] = raender[i].front;
  }
  return true;
}

void neuer_nachbar_zuweisen(int element, int alt, int neu) {
  if (!element) return;
  auto& nachbar = tetelement[element].nachbar;
  const auto stelle = std::find(nachbar.begin(), nachbar.end(), alt);
  if (stelle != nachbar.end()) *stelle = neu;
}

void neue_tetelemente_erzeugen(int art) {
  const int vorher = letzter(tetelement), neuer = letzter(tetknoten);
  for (int f = 1; f <= letzter(tetfront); ++f) {
    const auto& [k, innen, aussen, n] = tetfront[f];
    if (art == 2)
      tetelement_schreiben(k[0], k[1], neuer, 0, aussen, vorher + n[1], vorher + n[0], 0);
    else
      tetelement_schreiben(k[0], k[1], k[2], neuer, aussen, vorher + n[0], vorher + n[1], vorher + n[2]);
    neuer_nachbar_zuweisen(aussen, innen, vorher + f);
  }
}

// The gaps are filled from the end.
void tetelemente_loeschen(const std::vector<int>& liste) {
  for (int e : liste) tetelement[e].knoten[0] = 0;
  for (int luecke : liste) {
    while (tetelement.size() > 1 && tetelement.back().knoten[0] == 0) tetelement.pop_back();
    const int letztes = letzter(tetelement);
    if (luecke >= letztes) continue;
    tetelement[luecke] = tetelement.back();
    tetelement.pop_back();
    for (int nachbar : tetelement[luecke].nachbar) neuer_nachbar_zuweisen(nachbar, letztes, luecke);
  }
}

// --- Edges in the plane ---

// Registered edges, for looking up: (smaller node, larger node), sorted.
using Kante = std::pair<int, int>;
std::vector<Kante> randkanten_sammeln() {
  std::vector<Kante> kanten;
  for (int f = 1; f <= letzter(tetfront); ++f) kanten.push_back(std::minmax(tetfront[f].knoten[0], tetfront[f].knoten[1]));
  std::sort(kanten.begin(), kanten.end());
  return kanten;
}
bool tetelement_raender(const std::vector<Kante>& randkanten, int a, int b) {
  return std::binary_search(randkanten.begin(), randkanten.end(), Kante(std::minmax(a, b)));
}

// Turns a triangle until the node is its first.
void tetelement_drehen(int element, int knoten) {
  auto& e = tetelement[element];
  const auto stelle = std::find(e.knoten.begin(), e.knoten.begin() + 3, knoten) - e.knoten.begin();
  std::rotate(e.knoten.begin(), e.knoten.begin() + stelle, e.knoten.begin() + 3);
  std::rotate(e.nachbar.begin(), e.nachbar.begin() + stelle, e.nachbar.begin() + 3);
}

// The triangles around a node, each turned so that the node is its first.
void alle_elemente_des_knotens_bestimmen(int knoten, std::vector<int>& liste) {
  liste.clear();
  const int erstes = tetknoten[knoten].element;
  for (int richtung : {2, 0})  // across the third edge, and back across the first when the boundary is in the way
    for (int e = erstes; e; e = tetelement[e].nachbar[richtung]) {
      if (e == erstes && !liste.empty()) {
        if (richtung == 2) return;
        continue;
      }
      tetelement_drehen(e, knoten);
      liste.push_back(e);
    }
}

// Side of the line a-b on which p lies: 1 left, -1 right, 0 on it.
int seite_bestimmen(int a, int b, int p) {
  const Groesse g = dreiecksgroesse(ort(a), ort(b), ort(p));
  return g.wert > GRENZ * g.vergleich ? 1 : g.wert < -GRENZ * g.vergleich ? -1 : 0;
}

// The edges that the line from a to b crosses, in order. false = it meets a node or a registered edge.
bool gekreuzte_kanten_bestimmen(int a, int b, const std::vector<Kante>& randkanten, std::deque<Kante>& kanten) {
  static std::vector<int> liste;
  alle_elemente_des_knotens_bestimmen(a, liste);
  kanten.clear();
  int element = 0;
  for (int e : liste) {
    const auto& k = tetelement[e].knoten;
    if (k[1] == b || k[2] == b) return true;
    if (seite_bestimmen(a, b, k[1]) < 0 && seite_bestimmen(a, b, k[2]) > 0) element = e;
  }
  if (!element) return false;
  int rechts = tetelement[element].knoten[1], links = tetelement[element].knoten[2];
  for (;;) {
    if (tetelement_raender(randkanten, rechts, links)) return false;
    kanten.push_back({rechts, links});
    tetelement_drehen(element, rechts);
    element = tetelement[element].nachbar[0];
    if (!element) return false;
    tetelement_drehen(element, links);
    const int spitze = tetelement[element].knoten[2];
    if (spitze == b) return true;
    const int seite = seite_bestimmen(a, b, spitze);
    if (seite == 0) return false;
    (seite > 0 ? links : rechts) = spitze;
  }
}

// Replaces the edge u-w between two triangles by the other diagonal. false = they don't form a convex quadrilateral.
//
//        w                w
//      / | \            / d \.
//     p d|e q    ->    p --- q
//      \ | /            \ e /
//        u                u
bool kante_umlegen(Kante& kante) {
  static std::vector<int> liste;
  const auto [u, w] = kante;
  alle_elemente_des_knotens_bestimmen(u, liste);
  const auto stelle = std::find_if(liste.begin(), liste.end(), [&](int e) { return tetelement[e].knoten[2] == w; });
  if (stelle == liste.end()) return false;
  const int e = *stelle, d = tetelement[e].nachbar[2];
  if (!d) return false;
  tetelement_drehen(d, u);
  Tetelement &E = tetelement[e], &D = tetelement[d];
  const int q = E.knoten[1], p = D.knoten[2];
  if (seite_bestimmen(u, q, p) <= 0 || seite_bestimmen(w, p, q) <= 0) return false;
  const int uq = E.nachbar[0], qw = E.nachbar[1], wp = D.nachbar[1], pu = D.nachbar[2];
  E.knoten = {u, q, p, 0};
  E.nachbar = {uq, d, pu, 0};
  D.knoten = {w, p, q, 0};
  D.nachbar = {wp, e, qw, 0};
  neuer_nachbar_zuweisen(qw, e, d);
  neuer_nachbar_zuweisen(pu, d, e);
  elementmittelpunkt_und_radius_bestimmen(E);
  elementmittelpunkt_und_radius_bestimmen(D);
  tetknoten[u].element = tetknoten[q].element = e;
  tetknoten[w].element = tetknoten[p].element = d;
  kante = {p, q};
  return true;
}

// Turns every crossed edge around as soon as its triangles allow it, until none crosses the line any more.
bool kante_einbauen(int a, int b, const std::vector<Kante>& randkanten) {
  std::deque<Kante> kanten;
  if (!gekreuzte_kanten_bestimmen(a, b, randkanten, kanten)) return false;
  for (std::size_t versuche = 4 * (kanten.size() + 1) * (kanten.size() + 1); !kanten.empty(); --versuche) {
    if (versuche == 0) return false;
    Kante kante = kanten.front();
    kanten.pop_front();
    const bool umgelegt = kante_umlegen(kante);
    const auto [p, q] = kante;
    const bool am_ende = p == a || p == b || q == a || q == b;
    if (!umgelegt || (!am_ende && seite_bestimmen(a, b, p) != seite_bestimmen(a, b, q))) kanten.push_back(kante);
  }
  return true;
}

// How many registered edges lie between each triangle and the outside: odd inside, even outside and in holes.
std::vector<int> tiefe_bestimmen(const std::vector<Kante>& randkanten) {
  constexpr int zusatzknoten = 4;
  std::vector<int> tiefe(tetelement.size(), -1), liste, naechste;
  for (int e = 1; e <= letzter(tetelement); ++e) {
    const auto& k = tetelement[e].knoten;
    if (std::min({k[0], k[1], k[2]}) <= zusatzknoten) naechste.push_back(e);
  }
  for (int stufe = 0; !naechste.empty(); ++stufe) {
    liste.clear();
    for (int e : naechste)
      if (tiefe[e] < 0) tiefe[e] = stufe, liste.push_back(e);
    naechste.clear();
    for (std::size_t i = 0; i < liste.size(); ++i) {
      const Tetelement& e = tetelement[liste[i]];
      for (int k = 0; k < 3; ++k) {
        const int nachbar = e.nachbar[k];
        if (!nachbar || tiefe[nachbar] >= 0) continue;
        if (tetelement_raender(randkanten, e.knoten[k], e.knoten[(k + 1) % 3])) {
          naechste.push_back(nachbar);
        } else {
          tiefe[nachbar] = stufe;
          liste.push_back(nachbar);
        }
      }
    }
  }
  return tiefe;
}

}  // namespace

void tetfelder_definieren(int flag) {
  tetfelder_auf_null_setzen();
  if (flag) return;
  hoehlenmarken = umkreismarken = {};
  tetknoten.shrink_to_fit();
  tetelement.shrink_to_fit();
  tetfront.shrink_to_fit();
}

void tetfelder_auf_null_setzen() {
  tetknoten.resize(1);
  tetelement.resize(1);
  tetfront.resize(1);
}

void tetfronten_auf_null_setzen() { tetfront.resize(1); }

void tetelemente_ausgangszustand() {
  for (int e = 1; e <= letzter(tetelement); ++e)
    for (int k = 0; k < 3; ++k) tetknoten[tetelement[e].knoten[k]].element = e;
}

void tetknoten_schreiben(int nummer, double x, double y, double z) { tetknoten.push_back({nummer, 0, {x, y, z}}); }

void tetelement_schreiben(int knoten1, int knoten2, int knoten3, int knoten4, int nachbar1, int nachbar2, int nachbar3,
                          int nachbar4) {
  tetelement.push_back({{knoten1, knoten2, knoten3, knoten4}, {nachbar1, nachbar2, nachbar3, nachbar4}, {}, 0});
  elementmittelpunkt_und_radius_bestimmen(tetelement.back());
}

void tetfront_schreiben(int knoten1, int knoten2, int knoten3, int innen, int aussen, int front1, int front2, int front3) {
  tetfront.push_back({{knoten1, knoten2, knoten3}, innen, aussen, {front1, front2, front3}});
}

int tetknoten_anzahl() { return letzter(tetknoten); }
int tetelement_anzahl() { return letzter(tetelement); }

void tetknoten_lesen(int knoten, int* nummer, double* punkt) {
  const auto& [n, element, p] = tetknoten[knoten];
  *nummer = n;
  punkt[0] = p.x;
  punkt[1] = p.y;
  punkt[2] = p.z;
}

void tetknotenkoordinaten_korrigieren(int knoten, const double* punkt) { tetknoten[knoten].punkt = vektor(punkt); }

void tetelement_lesen(int element, int* knoten1, int* knoten2, int* knoten3, int* knoten4) {
  int* ziele[] = {knoten1, knoten2, knoten3, knoten4};
  for (int i = 0; i < 4; ++i) *ziele[i] = tetelement[element].knoten[i];
}

void tetelement_nachbar_lesen(int element, int* nachbar1, int* nachbar2, int* nachbar3, int* nachbar4) {
  int* ziele[] = {nachbar1, nachbar2, nachbar3, nachbar4};
  for (int i = 0; i < 4; ++i) *ziele[i] = tetelement[element].nachbar[i];
}

double tetdeterminante(int art, int element) {
  const auto& k = tetelement[element].knoten;
  const Vektor a = ort(k[1]) - ort(k[0]), b = ort(k[2]) - ort(k[0]);
  return art == 2 ? laenge(kreuzprodukt(a, b)) : spatprodukt(a, b, ort(k[3]) - ort(k[0]));
}

int tetknoten_einbauen(int art, int nummer, const double* punkt) {
  static std::vector<int> hoehle;
  const Vektor p{punkt[0], punkt[1], art == 2 ? 0 : punkt[2]};
  const int element = tetelement_beinhaltet_neuen_knoten(art, p);
  if (!element) return 1;
  nachbarelemente_bestimmen(art, p, element, hoehle);
  if (!hoehle_berichtigen(art, p, element, hoehle) || !nachbarfronten_bestimmen(art)) return 1;
  tetknoten_schreiben(nummer, p.x, p.y, p.z);
  neue_tetelemente_erzeugen(art);
  tetelemente_loeschen(hoehle);
  return 0;
}

int tetelementraender_einbauen(int art) {
  if (art != 2) return 0;
  tetelemente_ausgangszustand();
  const std::vector<Kante> randkanten = randkanten_sammeln();
  for (const auto& [a, b] : randkanten)
    if (!kante_einbauen(a, b, randkanten)) return 1;
  return 0;
}

bool tetelementkante_ist_eingebaut(int art, int front) {
  if (art != 2) return false;
  std::vector<int> liste;
  const auto [a, b, c] = tetfront[front].knoten;
  alle_elemente_des_knotens_bestimmen(a, liste);
  return std::ranges::any_of(liste, [b](int e) { return tetelement[e].knoten[1] == b || tetelement[e].knoten[2] == b; });
}

void elemente_in_suchrichtung_swappen(int art, int von, int nach, int* weit) {
  *weit = 0;
  std::deque<Kante> kanten;
  if (art != 2 || !gekreuzte_kanten_bestimmen(von, nach, {}, kanten) || kanten.empty()) return;
  Kante kante = kanten.front();
  if (kante_umlegen(kante)) *weit = kante.first == von ? kante.second : kante.first;
}

int zusatztetelemente_loeschen(int art) {
  if (art != 2) return letzter(tetelement) == 0;
  constexpr int zusatzknoten = 4;
  const std::vector<int> tiefe = tiefe_bestimmen(randkanten_sammeln());
  std::vector<int> neu(tetelement.size(), 0);
  int anzahl = 0;
  for (int e = 1; e <= letzter(tetelement); ++e)
    if (tiefe[e] % 2 == 1) neu[e] = ++anzahl;
  for (int e = 1; e <= letzter(tetelement); ++e) {
    if (!neu[e]) continue;
    Tetelement& ziel = tetelement[neu[e]] = tetelement[e];
    for (int k = 0; k < 3; ++k) {
      ziel.knoten[k] -= zusatzknoten;
      ziel.nachbar[k] = neu[ziel.nachbar[k]];
    }
  }
  tetelement.resize(anzahl + 1);
  tetknoten.erase(tetknoten.begin() + 1, tetknoten.begin() + 1 + std::min(zusatzknoten, letzter(tetknoten)));
  return anzahl == 0;
}

int tetnetz_ausgeben(int art, const std::string& pfad) {
  Ausgabedatei datei;
  if (!datei_oeffnen(datei, pfad)) return 0;
  char zeile[200], zahl[3][recordpuffer];
  datei_schreiben(datei, "*HEADING\n Dreiecks oder Tetraedervernetzung\n*NODE, NSET=ALL\n");
  for (int k = 1; k <= tetknoten_anzahl(); ++k) {
    const double werte[] = {ort(k).x, ort(k).y, ort(k).z};
    for (int i = 0; i < 3; ++i) floatwert_genau_ausgeben(static_cast<float>(werte[i]), zahl[i]);
    std::snprintf(zeile, sizeof zeile, " %8i, %12.40s, %12.40s, %12.40s\n", k, zahl[0], zahl[1], zahl[2]);
    datei_schreiben(datei, zeile);
  }
  datei_schreiben(datei,
                  art == 2 ? "*ELEMENT, TYPE=S3, ELSET=HINTERGRUNDNETZ\n" : "*ELEMENT, TYPE=C3D4, ELSET=HINTERGRUNDNETZ\n");
  for (int e = 1; e <= tetelement_anzahl(); ++e) {
    const auto& k = tetelement[e].knoten;
    int n = std::snprintf(zeile, sizeof zeile, " %8i, %8i, %8i, %8i", e, k[0], k[1], k[2]);
    if (art == 3) n += std::snprintf(zeile + n, sizeof zeile - n, ", %8i", k[3]);
    datei_schreiben(datei, std::string_view(zeile, n));
    datei_schreiben(datei, "\n");
  }
  datei_schreiben(datei,
                  art == 2 ? "*SHELL SECTION, ELSET=HINTERGRUNDNETZ\n 1.0, 5\n" : "*SOLID SECTION, ELSET=HINTERGRUNDNETZ\n");
  return datei_schliessen(datei);
}

void tetnummern_ausgeben() { std::printf(" NUMMERN: %i %i\n", tetknoten_anzahl(), tetelement_anzahl()); }
void tetknotendaten_ausgeben(int knoten) {
  const auto& [nummer, element, p] = tetknoten[knoten];
  std::printf(" KNT: %i NR: %i XYZ: %.4f %.4f %.4f\n", knoten, nummer, p.x, p.y, p.z);
}
void tetelementdaten_ausgeben(int element) {
  const auto &k = tetelement[element].knoten, &n = tetelement[element].nachbar;
  std::printf(" EN: %i KNT: %i %i %i %i NCH: %i %i %i %i\n", element, k[0], k[1], k[2], k[3], n[0], n[1], n[2], n[3]);
}
void tetfrontendaten_ausgeben(int front) {
  const auto& [k, innen, aussen, n] = tetfront[front];
  const auto nummer = [](int knoten) { return tetknoten[knoten].nummer; };
  std::printf(" FR: %i Knt: %i (%i) %i (%i) %i (%i) El: %i %i Nch: %i %i %i\n", front, k[0], nummer(k[0]), k[1], nummer(k[1]),
              k[2], nummer(k[2]), innen, aussen, n[0], n[1], n[2]);
}

}  // namespace korvex
