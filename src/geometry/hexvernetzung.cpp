/*
 * Fills the cavity within a surface from the outside in, on a front of open faces that
 * viewer_hexaeder_erzeugen copies afresh for each attempt. Layers of hexahedra and wedges come
 * first, placed by a queue that ranks faces by the walls around them; when a layer brings no cell,
 * narrow gaps are closed once. The quadrilaterals still open then get pyramids, and the remaining
 * triangles go through the STL work store to be filled with tetrahedra. If that fails, the next
 * attempt has half as many layers, down to none.
 */
#include "geometry/hexvernetzung.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <queue>
#include <tuple>
#include <utility>

#include "geometry/hexfront.h"
#include "geometry/hexzelle.h"
#include "geometry/stlflaechen.h"
#include "geometry/stlnetz.h"
#include "geometry/stltetraeder.h"

namespace korvex {

namespace {

// How well a face is prepared for a cell: its walls, and one more for a triangle. 0 = no cell can stand on it.
int rang(const Hexfront& front, int flaeche) {
  // A face without kinks gets 0, so layers start where the front is folded. With three walls a
  // quadrilateral gets 3 and a triangle 3 + 1 = 4, as much as a quadrilateral closed in on four
  // sides.
  const Frontflaeche& f = front.flaechen[flaeche];
  if (f.weg || f.ruht) return 0;
  int waende = 0;
  for (int k = 0; k < eckenzahl(f.ecken); ++k) {
    if (!f.knicke[k]) continue;
    if (!front.flaechen[f.nachbarn[k]].ecken[3]) return 0;
    ++waende;
  }
  return waende && !f.ecken[3] ? waende + 1 : waende;
}

// Highest rank first, then the one that was entered last: cells follow each other in rows.
struct Flaechenauswahl {
  std::priority_queue<std::tuple<int, int, int>> eintraege;  // rank, time, face
  int zeit = 0;
};

void auswaehlen(Flaechenauswahl& auswahl, const Hexfront& front, int flaeche) {
  if (const int r = rang(front, flaeche)) auswahl.eintraege.emplace(r, ++auswahl.zeit, flaeche);
}

int schicht_erzeugen(Hexfront& front) {
  Flaechenauswahl auswahl;
  int zellen = 0;
  for (int f = 1; f < static_cast<int>(front.flaechen.size()); ++f) auswaehlen(auswahl, front, f);
  while (!auswahl.eintraege.empty()) {
    const auto [r, zeit, flaeche] = auswahl.eintraege.top();
    auswahl.eintraege.pop();
    if (rang(front, flaeche) != r) continue;  // entered again when it changed
    // Faces appended from here on belong to the new cell. They rest, so their rank is 0 until the
    // layer ends, which keeps a layer one cell deep.
    const int erste = static_cast<int>(front.flaechen.size());
    const bool viereck = front.flaechen[flaeche].ecken[3];
    if (!(viereck ? viewer_hexaeder_neuer_hexaeder : viewer_hexaeder_neues_prisma)(front, flaeche)) {
      front.flaechen[flaeche].ruht = true;
      continue;
    }
    ++zellen;
    // The cell has changed the kinks of the old faces around it, so these are ranked anew; new
    // faces among the neighbours rest and drop out.
    for (int f = erste; f < static_cast<int>(front.flaechen.size()); ++f)
      for (const int nachbar : front.flaechen[f].nachbarn) auswaehlen(auswahl, front, nachbar);
  }
  for (Frontflaeche& f : front.flaechen) f.ruht = false;
  return zellen;
}

bool viewer_hexaeder_gegenueber_moegliche_flaeche(const Hexfront& front, int flaeche) {
  // Expects a quadrilateral: with the 0 in the last place of a triangle the loop would look up
  // node 0.
  const Ecken& ecken = front.flaechen[flaeche].ecken;
  const Vektor n = frontnormale(front, ecken);
  return std::ranges::all_of(ecken, [&](int ecke) {
    return std::ranges::all_of(front.an_knoten[ecke], [&](int f) {
      return std::ranges::count(front.flaechen[f].knicke, true) == 0 &&
             punktprodukt(n, frontnormale(front, front.flaechen[f].ecken)) >= 0.9;
    });
  });
}

// Closes narrow gaps between flat parts of the front. Returns the number of cells.
int viewer_hexaeder_gegenueber(Hexfront& front) {
  int zellen = 0;
  const double weite = 1.5 * front.groesse;
  const auto moeglich = [&](int f) {
    return !front.flaechen[f].weg && front.flaechen[f].ecken[3] && viewer_hexaeder_gegenueber_moegliche_flaeche(front, f);
  };
  for (int f = 1; f < static_cast<int>(front.flaechen.size()); ++f) {
    if (!moeglich(f)) continue;
    const Vektor mitte = frontmitte(front, front.flaechen[f].ecken), n = frontnormale(front, front.flaechen[f].ecken);
    const Vektor rand = {weite, weite, weite};
    int naechste = 0;
    double abstand = weite;
    for (const int g : flaechen_nahe(front, mitte - rand, mitte + rand)) {
      const double d = laenge(frontmitte(front, front.flaechen[g].ecken) - mitte);
      if (d < abstand && punktprodukt(n, frontnormale(front, front.flaechen[g].ecken)) < -0.9 && moeglich(g))
        abstand = d, naechste = g;
    }
    zellen += naechste && viewer_hexaeder_luecke_schliessen(front, f, naechste);
  }
  for (Frontflaeche& f : front.flaechen) f.ruht = false;
  return zellen;
}

// At most so many layers; returns how many there are.
int viewer_hexaeder_randhexaeder(Hexfront& front, int hoechstens) {
  int schichten = 0;
  bool luecken_geschlossen = false;
  while (schichten < hoechstens) {
    // The exchange lets gaps be closed once at most, after the first layer without cells. If that
    // yields cells it counts as a layer and growth goes on; if not, the loop ends.
    if (schicht_erzeugen(front) || (!std::exchange(luecken_geschlossen, true) && viewer_hexaeder_gegenueber(front)))
      ++schichten;
    else
      break;
  }
  return schichten;
}

// Just above the middle of the diagonal that stands out: the other one would lie under the face.
Vektor viewer_pyramidenspitze(const Hexfront& front, const Ecken& e) {
  const std::vector<Vektor>& p = front.netz.knoten;
  // The normal points into the open cavity. On a flat face both middles agree and just the lift
  // remains, a hundredth of the size: 0.1 for a size of 10.
  const Vektor n = frontnormale(front, e), m13 = 0.5 * (p[e[0]] + p[e[2]]), m24 = 0.5 * (p[e[1]] + p[e[3]]);
  return (punktprodukt(m13 - m24, n) > 0 ? m13 : m24) + 0.01 * front.groesse * n;
}

std::vector<Ecken> viewer_hexaeder_anbindungspyramiden(Hexfront& front) {
  std::vector<Ecken> dreiecke;
  for (std::size_t f = 1; f < front.flaechen.size(); ++f) {
    const Ecken& e = front.flaechen[f].ecken;
    if (front.flaechen[f].weg) continue;
    if (!e[3]) {
      dreiecke.push_back(e);
      continue;
    }
    front.netz.knoten.push_back(viewer_pyramidenspitze(front, e));
    const int spitze = static_cast<int>(front.netz.knoten.size()) - 1;
    front.netz.zellen.push_back({e[0], e[1], e[2], e[3], spitze});
    // The triangles keep the sense of the face, so they look into the cavity like the front they
    // replace.
    for (int k = 0; k < 4; ++k) dreiecke.push_back({e[k], e[(k + 1) % 4], spitze, 0});
  }
  return dreiecke;
}

bool viewer_hexaeder_resttetraeder(const std::vector<Ecken>& dreiecke, double kantenlaenge, Hexnetz& netz) {
  if (dreiecke.empty()) return true;
  // Two maps in opposite directions: platz leads from a node of the mesh to its number in the work
  // store, knoten back again. The leading 0 takes the place of number 0, which isn't used. This
  // relies on a store that starts numbering at 1, so it has to be emptied before.
  std::vector<int> platz(netz.knoten.size()), knoten{0};
  for (const Ecken& e : dreiecke) {
    Ecken neu{};
    for (int i = 0; i < 3; ++i) {
      int& nummer = platz[e[2 - i]];  // seen from outside
      if (!nummer) nummer = stlknoten_schreiben(netz.knoten[e[2 - i]]), knoten.push_back(e[2 - i]);
      neu[i] = nummer;
    }
    stlelement_schreiben(neu, 0);
  }
  viewer_stldatei_elemente_nachbarelement_bestimmen();
  viewer_stldatei_elemente_ebene_flaechen(TEILE);
  if (!viewer_stldatei_tetraedervernetzung({kantenlaenge}).empty()) return false;
  // Nodes after the written ones were added by the filling. With 4 nodes written knoten has 5
  // entries, so the first new node is number 5.
  for (int k = static_cast<int>(knoten.size()); k <= stlknoten_anzahl(); ++k) {
    netz.knoten.push_back(stlknoten(k));
    knoten.push_back(static_cast<int>(netz.knoten.size()) - 1);
  }
  for (int i = static_cast<int>(dreiecke.size()) + 1; i <= stlelement_anzahl(); ++i) {
    const Ecken& e = stlelement(i).ecken;
    netz.zellen.push_back({knoten[e[0]], knoten[e[1]], knoten[e[2]], knoten[e[3]]});
  }
  return true;
}

}  // namespace

bool viewer_hexaeder_erzeugen(double kantenlaenge, Hexnetz& netz) {
  Hexfront anfang = {.groesse = kantenlaenge};
  viewer_tetraeder_in_hexaeder_startflaechen(anfang);
  // Deep inside, layers may leave a cavity that is too crumpled for tetrahedra: then with fewer of them.
  for (int hoechstens = std::numeric_limits<int>::max();; hoechstens /= 2) {
    Hexfront front = anfang;
    // The number of layers really made replaces the limit, so that halving takes effect at once:
    // after 7 layers come 3, 1 and 0. With 0 there are just pyramids and tetrahedra, and a failure
    // there is final.
    hoechstens = viewer_hexaeder_randhexaeder(front, hoechstens);
    stlfelder_definieren(1);
    const std::vector<Ecken> dreiecke = viewer_hexaeder_anbindungspyramiden(front);
    const bool gefuellt = viewer_hexaeder_resttetraeder(dreiecke, kantenlaenge, front.netz);
    stlfelder_definieren(1);
    if (gefuellt) {
      viewer_hexelemente_volumen_optimieren(front.netz);
      netz = std::move(front.netz);
    }
    if (gefuellt || !hoechstens) return gefuellt;
  }
}

}  // namespace korvex
