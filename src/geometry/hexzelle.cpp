/*
 * Puts one cell on the front, or leaves the front as it was. A cell takes shape in a Platz: a face
 * becomes its base, faces across kinks become further sides and name corners, and missing corners
 * go onto near nodes or new ones. Corners hold node numbers and sides hold face numbers, with 0
 * for what is still open. zelle_setzen is the common last step, also for wedges lying in a channel
 * and cells across a gap: it tests shape, seams and collisions, and then replaces the faces under
 * the cell by its open sides.
 */
#include "geometry/hexzelle.h"

#include <algorithm>
#include <cmath>
#include <span>

namespace korvex {

namespace {

// Sides as seen from outside the cell, the base first and the lid last.
using Zellseite = std::array<int, 4>;
// Corners 0 to 3 are the base, 4 to 7 lie above them in the same order. Front faces look into the
// cavity and thus into the cell, so a side and the face under it run in opposite directions.
constexpr Zellseite waende_hexaeder[] = {{0, 3, 2, 1}, {0, 1, 5, 4}, {1, 2, 6, 5}, {2, 3, 7, 6}, {3, 0, 4, 7}, {4, 5, 6, 7}};
constexpr Zellseite waende_keil[] = {{0, 2, 1, -1}, {0, 1, 4, 3}, {1, 2, 5, 4}, {2, 0, 3, 5}, {3, 4, 5, -1}};

struct Platz {
  int grundecken;  // 4 for a hexahedron, 3 for a wedge
  Zelle knoten{};
  std::array<int, 6> belegt{};  // the face of the front that each side lies on
};

std::span<const Zellseite> seiten(const Platz& platz) {
  if (platz.grundecken == 4) return waende_hexaeder;
  return waende_keil;
}
int kantenzahl(const Zellseite& seite) { return seite[3] < 0 ? 3 : 4; }

Ecken seitenecken(const Platz& platz, int seite) {
  const Zellseite& s = seiten(platz)[seite];
  return {platz.knoten[s[0]], platz.knoten[s[1]], platz.knoten[s[2]], s[3] < 0 ? 0 : platz.knoten[s[3]]};
}

// The side across an edge, and which edge it is there.
struct Gegenseite {
  int seite, kante;
};
Gegenseite gegenseite(const Platz& platz, int seite, int kante) {
  const std::span<const Zellseite> alle = seiten(platz);
  const int von = alle[seite][kante], nach = alle[seite][(kante + 1) % kantenzahl(alle[seite])];
  // Two sides run along their common edge in opposite directions, and each direction occurs once
  // in a table, so the first match is the right one. In the hexahedron, edge 0 of the base goes
  // from 0 to 3, and 3 to 0 is edge 0 of side 4.
  for (int s = 0; s < static_cast<int>(alle.size()); ++s)
    for (int k = 0, n = kantenzahl(alle[s]); k < n; ++k)
      if (alle[s][k] == nach && alle[s][(k + 1) % n] == von) return {s, k};
  return {-1, -1};
}

// Lays a side onto a face that shares its edge; false when another corner stands there already.
bool seite_belegen(Platz& platz, const Hexfront& front, const Gegenseite& wo, int flaeche) {
  const Zellseite& seite = seiten(platz)[wo.seite];
  const Ecken& ecken = front.flaechen[flaeche].ecken;
  const int n = kantenzahl(seite);
  if (eckenzahl(ecken) != n) return false;
  // The face runs the other way round.
  int ort = frontkante(ecken, platz.knoten[seite[(wo.kante + 1) % n]], platz.knoten[seite[wo.kante]]) + 1;
  // ort starts at the corner of the face where the edge of the side begins. Adding n - 1 goes one
  // corner back modulo n: for n = 4 and ort = 1 the face is read at 1, 0, 3, 2 while the side is
  // read forwards.
  for (int i = 0; i < n; ++i, ort += n - 1) {
    int& knoten = platz.knoten[seite[(wo.kante + i) % n]];
    if (knoten && knoten != ecken[ort % n]) return false;
    knoten = ecken[ort % n];
  }
  platz.belegt[wo.seite] = flaeche;
  return true;
}

// Goes on from side to side across the kinks. False when the faces don't bound one cell.
bool waende_sammeln(Platz& platz, const Hexfront& front) {
  const int anzahl = static_cast<int>(seiten(platz).size());
  // Needs at least one side in place. A side laid late can name walls for sides looked at earlier,
  // so the rounds go on until one adds nothing; each addition fills an open side, which bounds
  // their number.
  for (bool weiter = true; weiter;) {
    weiter = false;
    for (int s = 0; s < anzahl; ++s) {
      if (!platz.belegt[s]) continue;
      const Frontflaeche& flaeche = front.flaechen[platz.belegt[s]];
      const Ecken ecken = seitenecken(platz, s);
      for (int k = 0, n = eckenzahl(ecken); k < n; ++k) {
        const int kante = frontkante(flaeche.ecken, ecken[(k + 1) % n], ecken[k]), nachbar = flaeche.nachbarn[kante];
        const Gegenseite drueben = gegenseite(platz, s, k);
        if (platz.belegt[drueben.seite] == nachbar) continue;
        if (platz.belegt[drueben.seite]) return false;
        if (!flaeche.knicke[kante]) continue;
        if (!seite_belegen(platz, front, drueben, nachbar)) return false;
        weiter = true;
      }
    }
  }
  return true;
}

// The mean normal of the faces around a corner that lie nearly flat to the base.
Vektor viewer_hexaeder_eckknoten_bestimmen(const Hexfront& front, int grundflaeche, int ecke) {
  // richtung grows with each face taken in, and the limit is measured against that sum: a cosine
  // above 0.9, about 26 degrees. Walls steeper than that don't tilt the new edge.
  Vektor richtung = frontnormale(front, front.flaechen[grundflaeche].ecken);
  for (const int f : front.an_knoten[ecke]) {
    const Vektor n = frontnormale(front, front.flaechen[f].ecken);
    if (f != grundflaeche && punktprodukt(richtung, n) > 0.9 * laenge(richtung)) richtung = richtung + n;
  }
  return normiert(richtung);
}

int naher_knoten(Hexfront& front, const Platz& platz, const Vektor& ort) {
  // Half a size is the limit, and it shrinks with each hit. Corners the cell already has are
  // passed over, since a node standing in two corners fails the quality test.
  double abstand = 0.5 * front.groesse;
  const Vektor rand = {abstand, abstand, abstand};
  int naechster = 0;
  for (const int f : flaechen_nahe(front, ort - rand, ort + rand))
    for (const int k : front.flaechen[f].ecken) {
      if (!k || std::ranges::find(platz.knoten, k) != platz.knoten.end()) continue;
      if (const double d = laenge(front.netz.knoten[k] - ort); d < abstand) abstand = d, naechster = k;
    }
  return naechster;
}

void ecken_ergaenzen(Platz& platz, Hexfront& front, bool vorhandene) {
  for (int i = 0; i < platz.grundecken; ++i) {
    int& oben = platz.knoten[platz.grundecken + i];
    if (oben) continue;
    const int unten = platz.knoten[i];
    const Vektor ort =
        front.netz.knoten[unten] + front.groesse * viewer_hexaeder_eckknoten_bestimmen(front, platz.belegt[0], unten);
    if (vorhandene) oben = naher_knoten(front, platz, ort);
    if (oben) continue;
    front.netz.knoten.push_back(ort);
    oben = static_cast<int>(front.netz.knoten.size()) - 1;
  }
  // New nodes need a list of their faces, even an empty one: flaeche_darunter and kante_vorhanden
  // look it up by node number.
  front.an_knoten.resize(front.netz.knoten.size());
}

// The face of the front on which a side lies although no kink led there.
int flaeche_darunter(const Hexfront& front, const Ecken& seite) {
  // Same first corner, opposite sense: 1 2 3 4 becomes 1 4 3 2. With the face turned to begin
  // there too, a plain comparison finds it.
  const Ecken verkehrt = seite[3] ? Ecken{seite[0], seite[3], seite[2], seite[1]} : Ecken{seite[0], seite[2], seite[1], 0};
  for (const int f : front.an_knoten[seite[0]])
    if (gedreht(front.flaechen[f].ecken, verkehrt[0]) == verkehrt) return f;
  return 0;
}

bool kante_vorhanden(const Hexfront& front, int a, int b) {
  return std::ranges::any_of(front.an_knoten[a], [&](int f) {
    const Ecken& ecken = front.flaechen[f].ecken;
    return frontkante(ecken, a, b) >= 0 || frontkante(ecken, b, a) >= 0;
  });
}

// What lies beyond an edge of an open side: a face of the front, or another open side.
struct Naht {
  int seite, kante;
  int flaeche;  // 0 = the other side
  Gegenseite drueben;
};

// False when the cell doesn't fit to the faces around it.
bool naehte_bestimmen(const Platz& platz, const Hexfront& front, std::vector<Naht>* naehte) {
  for (int s = 0; s < static_cast<int>(seiten(platz).size()); ++s) {
    if (platz.belegt[s]) continue;
    const Ecken ecken = seitenecken(platz, s);
    if (ecken[3] && (kante_vorhanden(front, ecken[0], ecken[2]) || kante_vorhanden(front, ecken[1], ecken[3]))) return false;
    for (int k = 0, n = eckenzahl(ecken); k < n; ++k) {
      const int von = ecken[k], nach = ecken[(k + 1) % n];
      const Gegenseite drueben = gegenseite(platz, s, k);
      int flaeche = 0;
      // Across a side that lies on a face, the new face will meet the neighbour this wall has now.
      // If that neighbour lies under the cell too, it goes away with the wall and can't be joined,
      // so the cell is refused.
      if (const int wand = platz.belegt[drueben.seite]) {
        const Frontflaeche& w = front.flaechen[wand];
        flaeche = w.nachbarn[frontkante(w.ecken, von, nach)];
        if (std::ranges::find(platz.belegt, flaeche) != platz.belegt.end()) return false;
      } else if (kante_vorhanden(front, von, nach)) {
        return false;  // cells would touch there, with nothing around the edge that leads from one to the other
      }
      // No crack that is too narrow for anything.
      if (flaeche && punktprodukt(frontnormale(front, ecken), frontnormale(front, front.flaechen[flaeche].ecken)) < -0.9 &&
          punktprodukt(frontmitte(front, front.flaechen[flaeche].ecken) - frontmitte(front, ecken), frontnormale(front, ecken)) >
              0)
        return false;
      naehte->push_back({s, k, flaeche, drueben});
    }
  }
  return true;
}

// Folded by more than about 26 degrees along a diagonal, or not convex.
bool ist_verbogen(const Hexfront& front, const Ecken& e) {
  if (!e[3]) return false;
  const auto normale = [&](int a, int b, int c) { return frontnormale(front, {e[a], e[b], e[c], 0}); };
  // Both ways of cutting the quadrilateral are tried: a corner that points inwards turns over a
  // triangle in one of them, and its normal then opposes that of the other half.
  return punktprodukt(normale(0, 1, 2), normale(2, 3, 0)) < 0.9 || punktprodukt(normale(0, 1, 3), normale(2, 3, 1)) < 0.9;
}

bool viewer_hexaeder_elementqualitaet(const Platz& platz, const Hexfront& front) {
  constexpr double kleinste_guete = 0.2;
  const int ecken = 2 * platz.grundecken;
  for (int i = 0; i < ecken; ++i)
    if (std::find(platz.knoten.begin(), platz.knoten.begin() + i, platz.knoten[i]) != platz.knoten.begin() + i) return false;
  for (int s = 0; s < static_cast<int>(seiten(platz).size()); ++s)
    if (!platz.belegt[s] && ist_verbogen(front, seitenecken(platz, s))) return false;
  return zellguete(front.netz, platz.knoten) > kleinste_guete;
}

// Does p-q pass through the triangle, or end just before it?
bool kante_trifft(const Vektor& p, const Vektor& q, const Vektor& a, const Vektor& b, const Vektor& c) {
  constexpr double rand = 0.1;
  const Vektor u = b - a, v = c - a, r = q - p, h = kreuzprodukt(r, v);
  const double nenner = punktprodukt(u, h);
  if (std::abs(nenner) < 1e-9 * laenge(u) * laenge(v) * laenge(r)) return false;
  const Vektor w = p - a, x = kreuzprodukt(w, u);
  // s and t give the place in the triangle, l the one along the edge, 0 at p and 1 at q. The
  // margin widens them: an edge of length 10 that ends 0.5 before the triangle gets l = 10.5 / 10
  // = 1.05 and still hits.
  const double s = punktprodukt(w, h) / nenner, t = punktprodukt(r, x) / nenner, l = punktprodukt(v, x) / nenner;
  return s > -rand && t > -rand && s + t < 1 + rand && l > -rand && l < 1 + rand;
}

// Edges of one face against the other. One that starts at a corner of the other face may leave it, but not graze it.
bool kanten_treffen(const Hexfront& front, const Ecken& kanten, const Ecken& flaeche) {
  constexpr int dreiecke[4][3] = {{0, 1, 2}, {2, 3, 0}, {0, 1, 3}, {2, 3, 1}};
  const std::vector<Vektor>& p = front.netz.knoten;
  for (int k = 0, n = eckenzahl(kanten); k < n; ++k) {
    const int von = kanten[k], nach = kanten[(k + 1) % n];
    const auto gehoert_dazu = [&](int knoten) { return std::ranges::find(flaeche, knoten) != flaeche.end(); };
    if (gehoert_dazu(von) && gehoert_dazu(nach)) continue;
    Vektor anfang = p[von], ende = p[nach];
    if (gehoert_dazu(von) || gehoert_dazu(nach)) {
      // The common corner would be a hit in itself. Instead a short rod is set across the face
      // through the middle of the edge, a tenth of its length to either side: for length 10 and
      // with the margin of kante_trifft, a middle within 1.2 of the face hits.
      const Vektor mitte = 0.5 * (anfang + ende), quer = 0.1 * laenge(ende - anfang) * frontnormale(front, flaeche);
      anfang = mitte - quer, ende = mitte + quer;
    }
    for (int d = 0; d < (flaeche[3] ? 4 : 1); ++d) {
      const auto& [a, b, c] = dreiecke[d];
      if (kante_trifft(anfang, ende, p[flaeche[a]], p[flaeche[b]], p[flaeche[c]])) return true;
    }
  }
  return false;
}

bool liegt_innen(const Platz& platz, const Hexfront& front, int knoten) {
  if (std::ranges::find(platz.knoten, knoten) != platz.knoten.end()) return false;
  for (int s = 0; s < static_cast<int>(seiten(platz).size()); ++s) {
    const Ecken ecken = seitenecken(platz, s);
    // Side normals point outwards, so lying in front of one side is enough to be outside. A point
    // exactly on a side counts as inside.
    if (punktprodukt(front.netz.knoten[knoten] - frontmitte(front, ecken), frontnormale(front, ecken)) > 0) return false;
  }
  return true;
}

bool viewer_hexaeder_flaechendurchdringung(const Platz& platz, Hexfront& front) {
  Kasten kasten;
  for (int i = 0; i < 2 * platz.grundecken; ++i) kasten.aufnehmen(front.netz.knoten[platz.knoten[i]]);
  const Vektor rand = 0.2 * front.groesse * Vektor{1, 1, 1};
  for (const int f : flaechen_nahe(front, kasten.unten - rand, kasten.oben + rand)) {
    if (std::ranges::find(platz.belegt, f) != platz.belegt.end()) continue;
    const Ecken& ecken = front.flaechen[f].ecken;
    for (int i = 0; i < eckenzahl(ecken); ++i)
      if (liegt_innen(platz, front, ecken[i])) return true;
    for (int s = 0; s < static_cast<int>(seiten(platz).size()); ++s) {
      if (platz.belegt[s]) continue;
      const Ecken seite = seitenecken(platz, s);
      if (kanten_treffen(front, ecken, seite) || kanten_treffen(front, seite, ecken)) return true;
    }
  }
  return false;
}

void viewer_hexaeder_neue_flaechen(const Platz& platz, const std::vector<Naht>& naehte, Hexfront& front) {
  front.netz.zellen.push_back(platz.knoten);
  std::array<int, 6> neue{};
  for (int s = 0; s < static_cast<int>(seiten(platz).size()); ++s) {
    if (platz.belegt[s]) continue;
    // The side as seen from outside the cell is the new face as seen from the cavity, so nothing
    // is reversed here. The faces are written before the seams, because a seam between two of them
    // needs both numbers.
    neue[s] = frontflaeche_schreiben(front, seitenecken(platz, s));
    front.flaechen[neue[s]].ruht = true;
  }
  for (const auto& [seite, kante, flaeche, drueben] : naehte) {
    const Ecken& ecken = front.flaechen[neue[seite]].ecken;
    const int von = ecken[kante], nach = ecken[(kante + 1) % eckenzahl(ecken)];
    if (flaeche)
      viewer_hexaeder_flaechenwinkel(front, neue[seite], kante, flaeche, frontkante(front.flaechen[flaeche].ecken, nach, von));
    else
      viewer_hexaeder_flaechenwinkel(front, neue[seite], kante, neue[drueben.seite], drueben.kante);
  }
  for (const int f : platz.belegt)
    if (f) frontflaeche_loeschen(front, f);
}

// All corners are known.
bool zelle_setzen(Platz& platz, Hexfront& front) {
  if (!viewer_hexaeder_elementqualitaet(platz, front)) return false;
  // A side may coincide with a face that no kink led to; for a lying wedge or a closed gap, belegt
  // even starts empty. Such faces must be found before the seams, or a second face would be laid
  // over them.
  for (int s = 0; s < static_cast<int>(seiten(platz).size()); ++s)
    if (!platz.belegt[s]) platz.belegt[s] = flaeche_darunter(front, seitenecken(platz, s));
  std::vector<Naht> naehte;
  if (!waende_sammeln(platz, front) || !naehte_bestimmen(platz, front, &naehte)) return false;
  if (viewer_hexaeder_flaechendurchdringung(platz, front)) return false;
  viewer_hexaeder_neue_flaechen(platz, naehte, front);
  return true;
}

bool mit_ecken_setzen(Platz platz, Hexfront& front, bool vorhandene) {
  // platz is a copy, so a second attempt starts from the same walls. New nodes stand at the end of
  // the list, and cutting it back to this length removes them.
  const std::size_t knoten = front.netz.knoten.size();
  ecken_ergaenzen(platz, front, vorhandene);
  if (zelle_setzen(platz, front)) return true;
  front.netz.knoten.resize(knoten);
  front.an_knoten.resize(knoten);
  return false;
}

bool zelle_auf_flaeche(Hexfront& front, int flaeche) {
  const Ecken& ecken = front.flaechen[flaeche].ecken;
  Platz platz = {.grundecken = eckenzahl(ecken)};
  std::copy_n(ecken.begin(), platz.grundecken, platz.knoten.begin());
  platz.belegt[0] = flaeche;
  // Near nodes come first, as they join the cell to the front; if no cell fits that way, the
  // missing corners get nodes of their own.
  return waende_sammeln(platz, front) && (mit_ecken_setzen(platz, front, true) || mit_ecken_setzen(platz, front, false));
}

// Two opposite walls that meet above the base close a channel:
//
//        t             The wedge lies in it, its triangles at the ends.
//       / \            .
//     c1---c2
bool viewer_hexaeder_liegendes_prisma(Hexfront& front, int flaeche) {
  const Frontflaeche& f = front.flaechen[flaeche];
  for (const int k : {0, 1}) {
    const int wand = f.nachbarn[k], andere = f.nachbarn[k + 2];
    if (!f.knicke[k] || !f.knicke[k + 2] || !front.flaechen[wand].ecken[3] || !front.flaechen[andere].ecken[3]) continue;
    const int c1 = f.ecken[k], c2 = f.ecken[k + 1], c3 = f.ecken[(k + 2) % 4], c4 = f.ecken[(k + 3) % 4];
    // Turned to begin with c2, the wall reads c2, c1, the corner above c1, the corner above c2;
    // the other wall likewise from c4. They meet if the corners above c1 and c4 are one node and
    // those above c2 and c3 another.
    const Ecken w = gedreht(front.flaechen[wand].ecken, c2), a = gedreht(front.flaechen[andere].ecken, c4);
    if (w[2] != a[3] || w[3] != a[2]) continue;
    Platz platz = {.grundecken = 3, .knoten = {c1, c4, w[2], c2, c3, w[3]}};
    return zelle_setzen(platz, front);
  }
  return false;
}

}  // namespace

bool viewer_hexaeder_neuer_hexaeder(Hexfront& front, int flaeche) {
  return viewer_hexaeder_liegendes_prisma(front, flaeche) || zelle_auf_flaeche(front, flaeche);
}

bool viewer_hexaeder_neues_prisma(Hexfront& front, int flaeche) { return zelle_auf_flaeche(front, flaeche); }

bool viewer_hexaeder_luecke_schliessen(Hexfront& front, int flaeche, int gegenueber) {
  const Ecken unten = front.flaechen[flaeche].ecken, oben = front.flaechen[gegenueber].ecken;
  const std::vector<Vektor>& p = front.netz.knoten;
  Platz platz = {.grundecken = 4};
  double kuerzeste = HUGE_VAL;
  // Of the four ways to pair the corners, the one with the shortest total of edges wins. For d = 1
  // the lower corners 0, 1, 2, 3 meet the upper ones 1, 0, 3, 2. belegt stays empty here;
  // zelle_setzen finds both faces by their corners.
  for (int d = 0; d < 4; ++d) {  // the upper face runs the other way round
    double summe = 0;
    for (int i = 0; i < 4; ++i) summe += laenge(p[unten[i]] - p[oben[(d + 4 - i) % 4]]);
    if (summe >= kuerzeste) continue;
    kuerzeste = summe;
    for (int i = 0; i < 4; ++i) platz.knoten[i] = unten[i], platz.knoten[4 + i] = oben[(d + 4 - i) % 4];
  }
  return zelle_setzen(platz, front);
}

}  // namespace korvex
