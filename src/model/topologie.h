// Topology of the mesh: corners of faces and edges, elements at a node.
//
//         8------7        a hexahedron with nodes 11 to 18
//        /|     /|
//       5------6 |        int seite[5];
//       | 4----|-3        seitenknoten_bestimmen(element, 2, seite);   // {4, 15, 18, 17, 16}
//       |/     |/         elementgestalt(E_HEXAEDER8).seiten == 6
//       1------2
//
// Lists are counted arrays {n, n values} of internal indices.
#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <span>
#include <string_view>
#include <utility>
#include <vector>

#include "model/speicher.h"
#include "model/vektor.h"

namespace korvex {

enum Elementtyp {
  E_STAB = 101,
  E_BALKEN = 102,
  E_DREIECK3 = 103,
  E_VIERECK4 = 104,
  E_VIERECK8 = 105,
  E_TETRAEDER4 = 106,
  E_TETRAEDER10 = 107,
  E_KEIL6 = 109,
  E_KEIL15 = 110,
  E_HEXAEDER8 = 112,
  E_HEXAEDER20 = 113,
  E_DREIECK6 = 191,
  E_PYRAMIDE5 = 192,
  E_PYRAMIDE13 = 193,
  E_PUNKTMASSE = 199,
  E_DREIECK3_REDUZIERT = 203,  // the same shapes with fewer integration points
  E_VIERECK4_REDUZIERT = 204,
  E_HEXAEDER8_REDUZIERT = 212
};

// Corners of one side as positions in the element's node list, from 1.
struct Elementseite {
  int anzahl;
  int ecken[4];
};

// A mid-side node with the corners at the ends of its edge, as positions too.
struct Kantenmitte {
  int knoten, ecke1, ecke2;
};

// What a selection lets through, as bits.
enum Elementfilter {
  FILTER_DREIECKE = 0x1,
  FILTER_VIERECKE = 0x2,
  FILTER_TETRAEDER = 0x4,
  FILTER_KEILE = 0x8,
  FILTER_HEXAEDER = 0x10,
  FILTER_STAEBE = 0x20,
  FILTER_BALKEN = 0x40,
  FILTER_RBE2 = 0x80,
  FILTER_RBE3 = 0x100,
  FILTER_KOPPLUNGEN = 0x200,  // of translations and rotations
  FILTER_PYRAMIDEN = 0x2000,
  FILTER_MASSEN = 0x4000,

  FILTER_MIT_FLAECHEN = FILTER_DREIECKE | FILTER_VIERECKE | FILTER_TETRAEDER | FILTER_KEILE | FILTER_HEXAEDER | FILTER_PYRAMIDEN,
  FILTER_MIT_GEWICHT = FILTER_MIT_FLAECHEN | FILTER_STAEBE | FILTER_BALKEN | FILTER_MASSEN
};

// What the linear, reduced and quadratic elements of one shape have in common.
struct Elementform {
  int dimension;              // 0 point, 1 truss or beam, 2 shell or plane element, 3 solid
  int ecken;                  // they come first in every node list
  int seiten;                 // faces of a solid, edges of a shell, ends of a line
  const Elementseite* seite;  // seite[0] is side 1
  int freiheitsgrade;         // of each node in a structure: 3 translations, 6 with rotations; 0 = it bears nothing there
  int filter;                 // its bit in a selection
  int linear, quadratisch;    // the types without and with mid-side nodes; 0 = there is none
};

// What a type says about an element. Whoever asks more of a type adds a column here, or to its shape.
struct Elementgestalt : Elementform {
  int typ;
  std::string_view name, kurzname;  // in logs, and where an engineer knows the shape
  int knoten;                       // length of the node list
  int punkte;                       // integration points of the full rule of a shell or solid
  int grundtyp;                     // the same nodes with all integration points: itself, but for a reduced type
  std::span<const Kantenmitte> mitten = {};
};

inline constexpr Elementseite linienenden[] = {{1, {1}}, {1, {2}}};
inline constexpr Elementseite dreieckkanten[] = {{2, {1, 2}}, {2, {2, 3}}, {2, {3, 1}}};
inline constexpr Elementseite viereckkanten[] = {{2, {1, 2}}, {2, {2, 3}}, {2, {3, 4}}, {2, {4, 1}}};
inline constexpr Elementseite tetraederseiten[] = {{3, {1, 2, 3}}, {3, {2, 1, 4}}, {3, {3, 2, 4}}, {3, {1, 3, 4}}};
inline constexpr Elementseite keilseiten[] = {
    {3, {1, 2, 3}}, {3, {4, 6, 5}}, {4, {2, 1, 4, 5}}, {4, {3, 2, 5, 6}}, {4, {1, 3, 6, 4}}};
inline constexpr Elementseite hexaederseiten[] = {{4, {1, 2, 3, 4}}, {4, {5, 8, 7, 6}}, {4, {2, 1, 5, 6}},
                                                  {4, {3, 2, 6, 7}}, {4, {4, 3, 7, 8}}, {4, {1, 4, 8, 5}}};
inline constexpr Elementseite pyramidenseiten[] = {
    {4, {1, 2, 3, 4}}, {3, {2, 1, 5}}, {3, {3, 2, 5}}, {3, {4, 3, 5}}, {3, {1, 4, 5}}};

inline constexpr Kantenmitte dreieckmitten[] = {{4, 1, 2}, {5, 2, 3}, {6, 3, 1}};
inline constexpr Kantenmitte viereckmitten[] = {{5, 1, 2}, {6, 2, 3}, {7, 3, 4}, {8, 4, 1}};
inline constexpr Kantenmitte tetraedermitten[] = {{5, 1, 2}, {6, 2, 3}, {7, 3, 1}, {8, 1, 4}, {9, 2, 4}, {10, 3, 4}};
inline constexpr Kantenmitte keilmitten[] = {{7, 1, 2},  {8, 2, 3},  {9, 3, 1},  {10, 4, 5}, {11, 5, 6},
                                             {12, 6, 4}, {13, 1, 4}, {14, 2, 5}, {15, 3, 6}};
inline constexpr Kantenmitte hexaedermitten[] = {{9, 1, 2},  {10, 2, 3}, {11, 3, 4}, {12, 4, 1}, {13, 5, 6}, {14, 6, 7},
                                                 {15, 7, 8}, {16, 8, 5}, {17, 1, 5}, {18, 2, 6}, {19, 3, 7}, {20, 4, 8}};
inline constexpr Kantenmitte pyramidenmitten[] = {{6, 1, 2},  {7, 2, 3},  {8, 3, 4},  {9, 4, 1},
                                                  {10, 1, 5}, {11, 2, 5}, {12, 3, 5}, {13, 4, 5}};

inline constexpr Elementform stabform{1, 2, 2, linienenden, 3, FILTER_STAEBE, E_STAB, 0};
inline constexpr Elementform balkenform{1, 2, 2, linienenden, 6, FILTER_BALKEN, E_BALKEN, 0};
inline constexpr Elementform dreieckform{2, 3, 3, dreieckkanten, 6, FILTER_DREIECKE, E_DREIECK3, E_DREIECK6};
inline constexpr Elementform viereckform{2, 4, 4, viereckkanten, 6, FILTER_VIERECKE, E_VIERECK4, E_VIERECK8};
inline constexpr Elementform tetraederform{3, 4, 4, tetraederseiten, 3, FILTER_TETRAEDER, E_TETRAEDER4, E_TETRAEDER10};
inline constexpr Elementform keilform{3, 6, 5, keilseiten, 3, FILTER_KEILE, E_KEIL6, E_KEIL15};
inline constexpr Elementform hexaederform{3, 8, 6, hexaederseiten, 3, FILTER_HEXAEDER, E_HEXAEDER8_REDUZIERT, E_HEXAEDER20};
inline constexpr Elementform pyramidenform{3, 5, 5, pyramidenseiten, 0, FILTER_PYRAMIDEN, E_PYRAMIDE5, E_PYRAMIDE13};
inline constexpr Elementform massenform{0, 1, 0, nullptr, 3, FILTER_MASSEN, E_PUNKTMASSE, 0};

inline constexpr Elementgestalt elementgestalten[] = {
    {},  // every code that is none, switched-off elements among them
    {stabform, E_STAB, "Stab", "Zugstab", 2, 0, E_STAB},
    {balkenform, E_BALKEN, "Balken", "Balken", 2, 0, E_BALKEN},
    {dreieckform, E_DREIECK3, "Dreieck3", "Tria3", 3, 3, E_DREIECK3},
    {dreieckform, E_DREIECK3_REDUZIERT, "Dreieck3 reduziert", "Tria3", 3, 3, E_DREIECK3},
    {dreieckform, E_DREIECK6, "Dreieck6", "Tria6", 6, 3, E_DREIECK6, dreieckmitten},
    {viereckform, E_VIERECK4, "Viereck4", "Quad4", 4, 4, E_VIERECK4},
    {viereckform, E_VIERECK4_REDUZIERT, "Viereck4 reduziert", "Quad4", 4, 4, E_VIERECK4},
    {viereckform, E_VIERECK8, "Viereck8", "Quad8", 8, 4, E_VIERECK8, viereckmitten},
    {tetraederform, E_TETRAEDER4, "Tetraeder4", "Tet4", 4, 4, E_TETRAEDER4},
    {tetraederform, E_TETRAEDER10, "Tetraeder10", "Tet10", 10, 4, E_TETRAEDER10, tetraedermitten},
    {keilform, E_KEIL6, "Keil6", "Prisma6", 6, 6, E_KEIL6},
    {keilform, E_KEIL15, "Keil15", "Prisma15", 15, 21, E_KEIL15, keilmitten},
    {hexaederform, E_HEXAEDER8, "Hexaeder8", "Hex8", 8, 8, E_HEXAEDER8},
    {hexaederform, E_HEXAEDER8_REDUZIERT, "Hexaeder8 reduziert", "Hex8", 8, 8, E_HEXAEDER8},
    {hexaederform, E_HEXAEDER20, "Hexaeder20", "Hex20", 20, 27, E_HEXAEDER20, hexaedermitten},
    {pyramidenform, E_PYRAMIDE5, "Pyramide5", "Pyramide5", 5, 0, E_PYRAMIDE5},
    {pyramidenform, E_PYRAMIDE13, "Pyramide13", "Pyramide13", 13, 0, E_PYRAMIDE13, pyramidenmitten},
    {massenform, E_PUNKTMASSE, "Punktmasse", "Massenelement", 1, 0, E_PUNKTMASSE},
};

constexpr int groesster_elementtyp = E_HEXAEDER8_REDUZIERT;
inline constexpr auto gestaltnummern = [] {
  std::array<unsigned char, groesster_elementtyp + 1> nummern{};
  for (unsigned char i = 1; i < std::size(elementgestalten); ++i) nummern[elementgestalten[i].typ] = i;
  return nummern;
}();

// elementgestalt(typ).typ == 0: no element type.
constexpr const Elementgestalt& elementgestalt(int typ) {
  return elementgestalten[typ > 0 && typ <= groesster_elementtyp ? gestaltnummern[typ] : 0];
}

constexpr bool ist_schale(int typ) { return elementgestalt(typ).dimension == 2; }
bool ist_solid_als_schale(int element);  // that is how it is computed: elements/schale_solid.h
constexpr bool ist_reduziert(int typ) { return elementgestalt(typ).grundtyp != elementgestalt(typ).typ; }
constexpr bool hat_kantenmitten(int typ) { return !elementgestalt(typ).mitten.empty(); }
constexpr std::span<const Kantenmitte> kantenmitten(int typ) { return elementgestalt(typ).mitten; }

// Corners {n, nodes} of a face of a solid, or of a side of a shell by the physics of its first node:
//   flow       1 to 4: edges
//   structure  1: the whole face, 11 to 14: edges
// A shell has no side of any other number: {0}. Lines, points, switched-off elements and shells without physics leave
// `liste` as it was: set liste[0] = 0 before the call where they may come.
void seitenknoten_bestimmen(int element, int seite, int* liste);

// The same without regard to physics: a shell gives its whole face in mode 1, whatever the side, and its edges 1 to 4 in
// every other mode; a line gives its end 1 or 2. The interface has no node physics and always asks here.
void seitenknoten_ohne_physik_bestimmen(int modus, int element, int seite, int* liste);
Vektor seitenmitte(int element, int seite);  // of a face

// The face (solids, 3 or 4 nodes) or edge (shells, 2 nodes) with exactly these corners in any order; 0 = none.
int seitennummer_bestimmen(int element, const int* knoten);

// Elements at each node, in two passes: liste[start[k]] is the number of elements at node k, they follow ascending.
//
//   std::vector<int> start(knoten_anzahl() + 2);
//   std::vector<int> liste(elementanzahl_pro_knoten(1, start.data(), nullptr) + 1);
//   elementanzahl_pro_knoten(2, start.data(), liste.data());
int elementanzahl_pro_knoten(int durchgang, int* start, int* liste);

// The passes of any such table: besuchen(f) calls f(node, record) for every use of a node, the records ascending.
template <class Besuchen>
int verwender_pro_knoten(int durchgang, int knoten, int* start, int* liste, Besuchen besuchen) {
  if (durchgang != 1) {
    besuchen([=](int k, int satz) {
      int* saetze = liste + start[k];
      saetze[++saetze[0]] = satz;
    });
    return start[knoten + 1] - 1;
  }
  std::fill_n(start, knoten + 2, 1);  // one word for the count
  besuchen([start](int k, int) { ++start[k]; });
  int naechster = 1;
  for (int k = 1; k <= knoten; ++k) naechster += std::exchange(start[k], naechster);
  start[knoten + 1] = naechster;
  return naechster - 1;
}

// The same for both ways along an edge.
inline std::uint64_t kantenschluessel(int a, int b) {
  return static_cast<std::uint64_t>(std::min(a, b)) << 32 | static_cast<std::uint32_t>(std::max(a, b));
}

// Who uses each node: elements, or the records of any other kind, ascending.
//
//   const Knotenelemente netz = knotenelemente_bestimmen();
//   for (int element : netz.am_knoten(17)) ...
struct Knotenelemente {
  std::vector<int> start, liste;
  std::span<const int> am_knoten(int knoten) const { return zaehlinhalt(&liste[start[knoten]]); }
};
Knotenelemente knotenelemente_bestimmen();

// Both passes of such a table in one call: besuchen(f) calls f(node, record), the records ascending from 1.
template <class Besuchen>
Knotenelemente knotentabelle(int knoten, Besuchen besuchen) {
  Knotenelemente tabelle;
  tabelle.start.resize(static_cast<std::size_t>(knoten) + 2);
  tabelle.liste.resize(static_cast<std::size_t>(verwender_pro_knoten(1, knoten, tabelle.start.data(), nullptr, besuchen)) + 1);
  verwender_pro_knoten(2, knoten, tabelle.start.data(), tabelle.liste.data(), besuchen);
  return tabelle;
}

std::vector<int> gemeinsame_verwender(const Knotenelemente& tabelle, std::span<const int> knoten);  // who uses all of these nodes

// Calls f(end, other end, middle) for the edges of an element with these nodes {n, nodes}; the middle is 0 in linear ones.
template <class Funktion>
void elementkanten_besuchen(int typ, const int* knoten, Funktion f) {
  const Elementgestalt& gestalt = elementgestalt(typ);
  if (gestalt.dimension == 1) f(knoten[1], knoten[2], 0);
  const bool linear = gestalt.mitten.empty();
  for (const Kantenmitte& k : kantenmitten(linear ? gestalt.quadratisch : typ))
    f(knoten[k.ecke1], knoten[k.ecke2], linear ? 0 : knoten[k.knoten]);
}

// By node: whether an element uses it. The counters of the nodes hold constraints too.
std::vector<bool> knoten_in_elementen();

// Elements {n, elements} that hold all of the (at most four) nodes, ascending.
void gemeinsame_elemente_der_seitenflaechen(const int* knoten, const int* start, const int* liste, int* elemente);

float knotenabstand(int knoten1, int knoten2);

// Marks what a deck is to hold: 1 everything, 2 what is not deactivated, 3 what is shown; 0 clears the marks.
//
//   ausgabegroessen_markieren(3);
//   ausgabedatei_schreiben(...);
//   ausgabegroessen_markieren(0);
void ausgabegroessen_markieren(int modus);

}  // namespace korvex
