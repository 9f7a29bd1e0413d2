/*
 * Divides elements of the mesh into halves or into layers, with new nodes that neighbouring
 * elements share. Fixed tables name the points and the parts of each shape; the nodes for the
 * points are found or made first, then the parts are appended and the parent is marked. Nodes
 * already made are kept in linked chains in the shared schurfeld, with their heads in schurzeiger.
 * These exist only between zerlegung_beginnen and zerlegung_abschliessen, so every division and
 * every lookup belongs between the two. The Zerlegung carries the running numbers and the record
 * of new nodes to the end.
 */
#include "editing/elementzerlegung.h"

#include <algorithm>
#include <span>
#include <utility>

#include "editing/elementbau.h"
#include "editing/elementumbau.h"
#include "editing/nahtanpassung.h"
#include "editing/randerneuerung.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/nummerierung.h"
#include "model/topologie.h"
#include "model/vektor.h"
#include "model/verweise.h"

namespace korvex {

namespace {

// ---- halving

// Places in an element and its parts: the corners, then the new points in the order of their table.
// clang-format off
enum Stelle {
  // Corners are 1 to 8 and point Pi is 8 + i, so a comparison with N8 tells them apart. Unused
  // entries of a part are 0 and match neither.
  N1 = 1, N2, N3, N4, N5, N6, N7, N8,
  P1, P2, P3, P4, P5, P6, P7, P8, P9, P10, P11, P12, P13, P14, P15, P16, P17, P18, P19
};
// clang-format on

struct Punkt {
  // With four corners the list has to run round the face: mittelknoten_bestimmen takes the entry
  // two places on as the opposite corner.
  int anzahl;
  int ecken[8];  // the point lies in their middle
};
struct Teil {
  int knoten[8];
};
using Punkte = std::span<const Punkt>;
using Teile = std::span<const Teil>;

constexpr Punkt linienpunkte[] = {{2, {1, 2}}};
constexpr Teil linienteile[] = {{N1, P1}, {P1, N2}};

constexpr Punkt dreieckpunkte[] = {{2, {1, 2}}, {2, {2, 3}}, {2, {1, 3}}};
constexpr Teil dreieckteile[] = {{N1, P1, P3}, {P1, N2, P2}, {P3, P2, N3}, {P1, P2, P3}};

constexpr Punkt viereckpunkte[] = {{2, {1, 2}}, {2, {2, 3}}, {2, {3, 4}}, {2, {1, 4}}, {4, {1, 2, 3, 4}}};
// Every part runs round in the sense of its parent, and a parent corner keeps its place: N3 is
// third in the part that contains it. The wedge and hexahedron tables do the same.
constexpr Teil viereckteile[] = {{N1, P1, P5, P4}, {P1, N2, P2, P5}, {P4, P5, P3, N4}, {P5, P2, N3, P3}};

constexpr Punkt tetraederpunkte[] = {{2, {1, 2}}, {2, {2, 3}}, {2, {1, 3}}, {2, {1, 4}}, {2, {2, 4}}, {2, {3, 4}}};
// Four parts sit at the corners. The octahedron left between them is cut into four round the line
// P1 to P6, which all of these share.
constexpr Teil tetraederteile[] = {{N1, P1, P3, P4}, {P4, P5, P6, N4}, {P1, P3, P4, P6}, {P1, P6, P4, P5},
                                   {P1, P2, P3, P6}, {P2, N3, P3, P6}, {P1, N2, P2, P5}, {P1, P2, P6, P5}};

constexpr Punkt keilpunkte[] = {{2, {1, 2}}, {2, {2, 3}}, {2, {1, 3}}, {2, {4, 5}},       {2, {5, 6}},       {2, {4, 6}},
                                {2, {1, 4}}, {2, {2, 5}}, {2, {3, 6}}, {4, {1, 2, 5, 4}}, {4, {2, 3, 6, 5}}, {4, {3, 1, 4, 6}}};
constexpr Teil keilteile[] = {{N1, P1, P3, P7, P10, P12},  {P1, N2, P2, P10, P8, P11}, {P3, P2, N3, P12, P11, P9},
                              {P1, P2, P3, P10, P11, P12}, {P7, P10, P12, N4, P4, P6}, {P10, P8, P11, P4, N5, P5},
                              {P12, P11, P9, P6, P5, N6},  {P10, P11, P12, P4, P5, P6}};
// Halved within the triangle only: the edges 1-4, 2-5 and 3-6 stay whole, which gives four parts
// instead of eight, and P7 to P12 are not used.
constexpr Teil flache_keilteile[] = {
    {N1, P1, P3, N4, P4, P6}, {P1, N2, P2, P4, N5, P5}, {P3, P2, N3, P6, P5, N6}, {P1, P2, P3, P4, P5, P6}};

// clang-format off
constexpr Punkt hexaederpunkte[] = {
    {2, {1, 2}},       {2, {2, 3}},       {2, {3, 4}},       {2, {1, 4}},       {2, {5, 6}},
    {2, {6, 7}},       {2, {7, 8}},       {2, {5, 8}},       {2, {1, 5}},       {2, {2, 6}},
    {2, {3, 7}},       {2, {4, 8}},       {4, {1, 2, 3, 4}}, {4, {1, 2, 6, 5}}, {4, {2, 3, 7, 6}},
    {4, {3, 4, 8, 7}}, {4, {4, 1, 5, 8}}, {4, {5, 6, 7, 8}}, {8, {1, 2, 3, 4, 5, 6, 7, 8}}};
constexpr Teil hexaederteile[] = {
    {N1, P1, P13, P4, P9, P14, P19, P17},  {P1, N2, P2, P13, P14, P10, P15, P19}, {P4, P13, P3, N4, P17, P19, P16, P12},
    {P13, P2, N3, P3, P19, P15, P11, P16}, {P9, P14, P19, P17, N5, P5, P18, P8},  {P14, P10, P15, P19, P5, N6, P6, P18},
    {P17, P19, P16, P12, P8, P18, P7, N8}, {P19, P15, P11, P16, P18, P6, N7, P7}};
// clang-format on
constexpr Teil flache_hexaederteile[] = {{N1, P1, P13, P4, N5, P5, P18, P8},
                                         {P1, N2, P2, P13, P5, N6, P6, P18},
                                         {P4, P13, P3, N4, P8, P18, P7, N8},
                                         {P13, P2, N3, P3, P18, P6, N7, P7}};

struct Halbierung {
  int typ;  // stands for its reduced type too
  Punkte punkte;
  Teile teile, flache_teile;
};
// Where a shape has no separate flat division, both entries name the same table, so a division of
// 0 gives the same parts there.
constexpr Halbierung halbierungen[] = {
    {E_STAB, linienpunkte, linienteile, linienteile},
    {E_BALKEN, linienpunkte, linienteile, linienteile},
    {E_DREIECK3, dreieckpunkte, dreieckteile, dreieckteile},
    {E_VIERECK4, viereckpunkte, viereckteile, viereckteile},
    {E_TETRAEDER4, tetraederpunkte, tetraederteile, tetraederteile},
    {E_KEIL6, keilpunkte, keilteile, flache_keilteile},
    {E_HEXAEDER8, hexaederpunkte, hexaederteile, flache_hexaederteile},
};

Teile teile_lesen(const Halbierung& halbierung, int teilung) { return teilung ? halbierung.teile : halbierung.flache_teile; }

// Asked with the place N8 + i. For a flat hexahedron P13 and P18, the middles of the lower and
// upper face, are found, but P9 or P19 is not.
bool braucht(Teile teile, int stelle) {
  return std::ranges::any_of(teile, [=](const Teil& teil) { return std::ranges::count(teil.knoten, stelle) > 0; });
}

// ---- layers

// Edges to be cut, from the side where the layers begin. A wedge has them for every direction.
struct Schichtung {
  // Direction 0 in the table fits any direction asked for.
  int typ, richtung;
  int kanten;
  int kante[4][2];
};
constexpr Schichtung schichtungen[] = {
    {E_VIERECK4, 1, 2, {{1, 2}, {4, 3}}},
    {E_VIERECK4, 2, 2, {{2, 3}, {1, 4}}},
    {E_KEIL6, 0, 3, {{1, 4}, {2, 5}, {3, 6}}},
    {E_HEXAEDER8, 1, 4, {{1, 2}, {4, 3}, {5, 6}, {8, 7}}},
    {E_HEXAEDER8, 2, 4, {{2, 3}, {1, 4}, {6, 7}, {5, 8}}},
    {E_HEXAEDER8, 3, 4, {{1, 5}, {2, 6}, {3, 7}, {4, 8}}},
};

// Null for a shape that has no layers, such as a triangle, and for a direction that is not in the
// table. The element then stays as it is.
const Schichtung* schichtung_suchen(int element, int richtung) {
  const int typ = elementgestalt(elementtyp_lesen(element)).grundtyp;
  const auto zeile = std::ranges::find_if(
      schichtungen, [=](const Schichtung& s) { return s.typ == typ && (!s.richtung || s.richtung == richtung); });
  return zeile == std::end(schichtungen) ? nullptr : zeile;
}

// For layers, teilung is their number and kante the direction in the table above.
struct Schnitt {
  int teilung;
  float verzerrung;
  int kante;
};

// ---- both

struct Eltern {
  // A copy, so that nothing points into the element store while the parts are being appended to
  // it.
  int typ, property, anzahl;
  int knoten[9];  // from entry 1

  explicit Eltern(int element)
      : typ(elementtyp_lesen(element)), property(elementproperty_lesen(element)), anzahl(elementknoten_lesen(element)[0]) {
    // The count in word 0 is copied too, so a place from the tables is directly the index. At most
    // eight nodes are taken over, while anzahl keeps the full count.
    std::copy_n(elementknoten_lesen(element), std::min(anzahl, 8) + 1, knoten);
  }
};

// The line of a table for this element, null when it has none.
template <class Zeile, std::size_t n>
const Zeile* zeile_suchen(const Zeile (&tabelle)[n], int element) {
  // The search goes by the basic type, whereas the parts get the type of the parent: a reduced
  // element is found here and its parts stay reduced.
  const auto zeile = std::ranges::find(tabelle, elementgestalt(elementtyp_lesen(element)).grundtyp, &Zeile::typ);
  return zeile == std::end(tabelle) ? nullptr : zeile;
}

int knoten_anlegen(Zerlegung& zerlegung, const Vektor& v, std::span<const int> nachbarn) {
  float xyz[3];
  ablegen(v, xyz);
  // Returns the node's index, which elements and chains use; its number is counted on separately
  // from the largest one in the model.
  const int neuer = knoten_schreiben(++zerlegung.knotennummer, xyz);
  // Each record is {new node, n, its n neighbours}, laid end to end. raender_erneuern gets this
  // list at the end, and kantenmitten_aufgeben adds records of the same form.
  zerlegung.zwischen.insert(zerlegung.zwischen.end(), {neuer, static_cast<int>(nachbarn.size())});
  zerlegung.zwischen.insert(zerlegung.zwischen.end(), nachbarn.begin(), nachbarn.end());
  return neuer;
}

// A triangle on the face of a hexahedron may have halved that diagonal already under which the middle is not looked for.
void diagonale_uebernehmen(const int* ecken) {
  // On a face 10, 11, 12, 13 the middle is looked for under 10 and 12. If the edge 11-13 of a
  // triangle already has node 50 in its middle, 50 is entered for 10 and 12 as well, and no second
  // node arises.
  const auto i = std::min_element(ecken, ecken + 4) - ecken;
  const int ecke = ecken[i], gegenueber = ecken[(i + 2) % 4];
  const int mitte = kantenknoten_bestimmen(ecken[(i + 1) % 4], ecken[(i + 3) % 4]);
  if (mitte && !zwischenknoten_bestimmen(ecke, gegenueber)) zwischenknoten_speichern(ecke, gegenueber, mitte);
}

void halbierungspunkte_ermitteln(Zerlegung& zerlegung, const Halbierung& halbierung, int element, int teilung, int* punkte) {
  const Eltern eltern(element);
  punkte[0] = static_cast<int>(halbierung.punkte.size());
  for (int i = 1; i <= punkte[0]; ++i) {
    const Punkt& punkt = halbierung.punkte[i - 1];
    int ecken[8];
    std::transform(punkt.ecken, punkt.ecken + punkt.anzahl, ecken, [&](int ecke) { return eltern.knoten[ecke]; });
    if (halbierung.typ == E_HEXAEDER8 && punkt.anzahl == 4) diagonale_uebernehmen(ecken);
    // In a flat division, points that no part uses get 0 instead of a node, which would otherwise
    // belong to no element.
    const bool gebraucht = teilung || braucht(halbierung.flache_teile, N8 + i);
    punkte[i] = gebraucht ? mittelknoten_bestimmen(zerlegung, punkt.anzahl, ecken) : 0;
  }
}

void haelften_anlegen(Zerlegung& zerlegung, const Halbierung& halbierung, int element, int teilung, const int* punkte) {
  const Eltern eltern(element);
  for (const Teil& teil : teile_lesen(halbierung, teilung)) {
    int knoten[8];
    for (int i = 0; i < eltern.anzahl; ++i)
      knoten[i] = teil.knoten[i] <= N8 ? eltern.knoten[teil.knoten[i]] : punkte[teil.knoten[i] - N8];
    element_anlegen(eltern.typ, ++zerlegung.elementnummer, eltern.property, {knoten, std::size_t(eltern.anzahl)});
  }
}

// The nodes that cut an edge stand one behind the other, from its smaller corner to the larger one. The pair in this order
// leads to the first of them, in the other order to the last: an edge may have been cut into another number of parts.
int schichtknoten_bestimmen(Zerlegung& zerlegung, int anfang, int ende, const Schnitt& schnitt) {
  if (anfang == ende) return anfang;
  const auto [kleiner, groesser] = std::minmax({anfang, ende});
  const int vorhandener = zwischenknoten_bestimmen(kleiner, groesser);
  // Four parts need three nodes, say 101 to 103: the last must be 101 + 4 - 2 = 103. An edge that
  // was merely halved has no entry in the reverse order and fails here. Only the number of parts
  // is compared, so the first cut also settles the spacing.
  if (vorhandener && zwischenknoten_bestimmen(groesser, kleiner) == vorhandener + schnitt.teilung - 2) return vorhandener;

  const Vektor von = knotenort(anfang), kante = knotenort(ende) - von;
  // Only the first and last node are stored, so the nodes of an edge must have consecutive
  // indices: nothing else may create a node during this loop.
  const int erster = knoten_anzahl() + 1;
  for (int k = 1; k < schnitt.teilung; ++k) {
    // Nodes are created from the smaller corner, but the factor counts from anfang. From 20 to 10
    // in four parts, the first node gets c = 3 and so stands next to 10.
    const int c = anfang == kleiner ? k : schnitt.teilung - k;
    const int enden[] = {anfang, ende};
    knoten_anlegen(zerlegung, von + verzerrungsfaktor(c, schnitt.teilung, schnitt.verzerrung) * kante, enden);
  }
  // The chains are read from the newest entry, so this cut hides an earlier one of the same edge
  // with another number of parts.
  zwischenknoten_speichern(kleiner, groesser, erster);
  zwischenknoten_speichern(groesser, kleiner, knoten_anzahl());
  return erster;
}

void schichtpunkte_ermitteln(Zerlegung& zerlegung, const Schichtung& schichtung, int element, const Schnitt& schnitt,
                             int* punkte) {
  const Eltern eltern(element);
  punkte[0] = schichtung.kanten;
  for (int i = 0; i < schichtung.kanten; ++i) {
    const auto& [anfang, ende] = schichtung.kante[i];
    punkte[i + 1] = schichtknoten_bestimmen(zerlegung, eltern.knoten[anfang], eltern.knoten[ende], schnitt);
  }
}

// A layer has its nodes in the order of its parent: it may be cut once more, in another direction.
void schichten_anlegen(Zerlegung& zerlegung, const Schichtung& schichtung, int element, int teilung, const int* punkte) {
  const Eltern eltern(element);
  // The node of one edge at a cut, 0 being the start and teilung the end. From 20 to 10 with nodes
  // 101 to 103, cut 1 gives 101 + (4 - 1) - 1 = 103, the one next to 20. A collapsed edge gives
  // its single node at every cut.
  const auto schnittknoten = [&](int kante, int schnitt) {
    const int anfang = eltern.knoten[schichtung.kante[kante][0]], ende = eltern.knoten[schichtung.kante[kante][1]];
    if (schnitt == 0 || anfang == ende) return anfang;
    if (schnitt == teilung) return ende;
    return punkte[kante + 1] + (anfang < ende ? schnitt : teilung - schnitt) - 1;
  };
  for (int schicht = 1; schicht <= teilung; ++schicht) {
    int knoten[8];
    // Layer s reaches from cut s - 1 to cut s. Each edge's two nodes go to the places its ends
    // have in the parent, so adjacent layers share the nodes of the cut between them.
    for (int i = 0; i < schichtung.kanten; ++i)
      for (const int ende : {0, 1}) knoten[schichtung.kante[i][ende] - 1] = schnittknoten(i, schicht - 1 + ende);
    element_anlegen(eltern.typ, ++zerlegung.elementnummer, eltern.property, {knoten, std::size_t(eltern.anzahl)});
  }
}

// The new nodes {n, nodes}, 0 where there is none. For layers the list holds the first one of each edge.
constexpr int punktlistenwoerter = 20;

void halbieren(Zerlegung& zerlegung, int element, int teilung) {
  const Halbierung* halbierung = zeile_suchen(halbierungen, element);
  // An element that names a node twice is neither divided nor marked and so stays in the mesh.
  // Layers do accept collapsed edges.
  if (!halbierung || element_ist_degeneriert(element)) return;
  int punkte[punktlistenwoerter];
  halbierungspunkte_ermitteln(zerlegung, *halbierung, element, teilung, punkte);
  haelften_anlegen(zerlegung, *halbierung, element, teilung, punkte);
  element_markieren(element, GEWAEHLT);
}

void schichten(Zerlegung& zerlegung, int element, const Schnitt& schnitt) {
  const Schichtung* schichtung = schichtung_suchen(element, schnitt.kante);
  // Fewer than two layers would only replace the element by its own copy.
  if (!schichtung || schnitt.teilung < 2) return;
  int punkte[punktlistenwoerter];
  schichtpunkte_ermitteln(zerlegung, *schichtung, element, schnitt, punkte);
  schichten_anlegen(zerlegung, *schichtung, element, schnitt.teilung, punkte);
  element_markieren(element, GEWAEHLT);
}

}  // namespace

// The numbers start from the largest in use, and since they are raised before use, new nodes and
// elements never repeat an existing number.
Zerlegung zerlegung_beginnen() {
  schurzeiger_erzeugen(knoten_anzahl());
  schurfeld_erzeugen(0);
  haengende_knoten_eintragen();
  return {maximale_knotennummer_bestimmen(), maximale_elementnummer_bestimmen(), {}, {}};
}

// The state of the seams is taken before raender_erneuern changes the mesh and is handed on
// afterwards. Nodes given up come last, once the old elements that named them are gone.
void zerlegung_abschliessen(const Zerlegung& zerlegung) {
  schurfeld_loeschen();
  schurzeiger_loeschen();
  const Nahtstand naehte = nahtstand_bestimmen();
  naehte_erneuern(naehte, raender_erneuern(zerlegung.zwischen));  // the divided elements go
  if (zerlegung.aufgegebene.empty()) return;
  for (const int k : zerlegung.aufgegebene) knoten_markieren(k, GEWAEHLT);
  markierte_knoten_loeschen();
}

// For halving, teilung is a switch: 0 divides solids flat, anything else in all directions, and
// verzerrung is ignored. For layers it is their number.
void element_zerlegen(Zerlegung& zerlegung, int element, int teilung, float verzerrung, int kante) {
  if (kante == ALLE_KANTEN)
    halbieren(zerlegung, element, teilung);
  else
    schichten(zerlegung, element, {teilung, verzerrung, kante});
}

// Follows the chain of knoten1 from its newest entry; 0 ends the chain and also means that nothing
// was found. The order of the two nodes matters, as layers store different nodes for each.
int zwischenknoten_bestimmen(int knoten1, int knoten2) {
  const int* feld = schurfeld_lesen();
  for (int letztes = schurzeiger_lesen()[knoten1]; letztes; letztes = feld[letztes])
    if (feld[letztes - 2] == knoten2) return feld[letztes - 1];
  return 0;
}

// Appends {knoten2, zwischen, former head} and makes the last of these words the new head. If they
// land in words 7 to 9, the head becomes 9 and the lookup reads words 7 and 8.
void zwischenknoten_speichern(int knoten1, int knoten2, int zwischen) {
  schurfeld_schreiben(knoten2);
  schurfeld_schreiben(zwischen);
  int& neuester = schurzeiger_lesen()[knoten1];
  neuester = schurfeld_schreiben(neuester)[0];
}

int kantenknoten_bestimmen(int ecke1, int ecke2) {
  return zwischenknoten_bestimmen(std::min(ecke1, ecke2), std::max(ecke1, ecke2));
}

// Corners 7, 3, 9, 5 are looked up under 3 and the opposite 5. A neighbour that lists the face
// from another corner or the other way round arrives at the same pair and so at the same node.
int mittelknoten_bestimmen(Zerlegung& zerlegung, int anzahl, const int* ecken) {
  const int kleinste = static_cast<int>(std::min_element(ecken, ecken + anzahl) - ecken);
  const int ecke = ecken[kleinste], gegenueber = ecken[(kleinste + anzahl / 2) % anzahl];
  // The middle of eight corners lies inside one solid, so it is neither looked up nor stored.
  const bool gemeinsam = anzahl <= 4;
  // A collapsed edge has its own node as its middle, so no new one is made on top of it.
  if (anzahl == 2 && ecke == gegenueber) return ecke;
  if (const int vorhandener = gemeinsam ? zwischenknoten_bestimmen(ecke, gegenueber) : 0) return vorhandener;
  Vektor summe{0, 0, 0};
  for (int i = 0; i < anzahl; ++i) summe = summe + knotenort(ecken[i]);
  const int neuer = knoten_anlegen(zerlegung, 1. / anzahl * summe, {ecken, static_cast<std::size_t>(anzahl)});
  if (gemeinsam) zwischenknoten_speichern(ecke, gegenueber, neuer);
  return neuer;
}

}  // namespace korvex
