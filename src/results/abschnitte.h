// Sections: where sheets, beams or materials meet, each has a stress of its own, and the largest of them is shown.
//
//   element, node, six values ─► mean of its section ─► the largest von Mises stress ─► row of the node
//
//   solids         elements of one material, whose properties have the same values and system
//   sheets         the same, if they share an edge that no third one has, and turn by less than 25 degrees there
//   beams, bars    each element alone
//
//   const Abschnitte a = abschnitte_bestimmen(art);
//   for (const Abschnittsanteil& t : anteile_am_knoten(a, 4711)) ...      // ascending by element
//
// A sheet has its faces where its first shell has them, however the others are numbered.
//
//     │ <- mast, sheet       Where solids are, beams and bars count beside them, and so does a sheet that leaves them. One that
//   ┌─┴──┐                   lies in them doesn't: a skin, or the row of elements that clamps a mast inside. But a skin of
//   │ ┆  │ <- clamps it      another material does, like the faces of a sandwich.
#pragma once

#include <vector>

#include "mesh/elementgebiet.h"
#include "model/topologie.h"
#include "model/vektor.h"

namespace korvex {

// The dimension of the element, or 0 where it has no say.
enum Abschnittsart { ABSCHNITT_OHNE = 0, ABSCHNITT_LINIE = 1, ABSCHNITT_SCHALE = 2, ABSCHNITT_SOLID = 3 };

struct Abschnitte {
  std::vector<char> art;  // of each element, an Abschnittsart
  Knotenelemente am_knoten;
  std::vector<int> gleiche;  // by property: the first one that is the same
  Schalennachbarn nachbarn;
  std::vector<bool> gewendet;  // by element: its faces change places
};
Abschnitte abschnitte_bestimmen(int (*art)(int element));  // an Abschnittsart; without one an element has no say

// What an element says at a node.
struct Abschnittsanteil {
  int element, art;
  int abschnitt;  // the same number: the same section. It is the place of its first element among those at the node, from 0
  bool gewendet;
  Vektor achse;  // x axis of the section, to be laid into the surface of each shell
};
std::vector<Abschnittsanteil> anteile_am_knoten(const Abschnitte& a, int knoten);

// Stresses {xx, yy, xy} of both faces of a shell, from the frame of its surface into that of its section, and back.
// stelle: the node of the element, from 1, or 0 for its middle.
void in_den_abschnitt_drehen(const Abschnittsanteil& a, int stelle, float* ebenen);
void aus_dem_abschnitt_drehen(const Abschnittsanteil& a, int stelle, float* ebenen);

// Which section is shown: the one with the largest von Mises stress, which is returned. s: a tensor, or {xx, yy, xy} of both
// faces of a sheet. Nodes of solids show a tensor: there it becomes that of the larger face. spaet: the second field of a random
// response (results/antwortfelder.h), which has no face of its own.
float vergleichsspannung_bestimmen(bool ebenen, bool an_solids, float* s, float* spaet = nullptr);
bool ist_groesser(float spannung, float bisherige);  // rounding must not choose

// Where a sheet bends, both faces have the same: rounding must not choose one here and the other beside it. vergleich: the von
// Mises stress there, of which a component may be a small part.
void groesseren_betrag_zeigen(float* anzeige, float wert, float vergleich = 0);

// The place of a node in its element, from 1; behind the last one where the element doesn't have it.
int stelle_suchen(int element, int knoten);

// ---- Results of other programs, whose stresses come by element. Formats with `abschnitte` set may ask.
//
//   knotenwerte_addieren(u, element, knoten, werte);                         // results/umwandlung.h
//   werte_mitteln(u);
//   knotenspannungen_ablegen(u, lastfall, name);                             // shows the largest at each node
struct Umwandlung;
// The row of its section at a node, into whose frame the values are turned; 0: the element has no say there.
int abschnittszeile(Umwandlung& u, int element, int knoten, float* werte);
// The mean of its section at a node, in the frame of the element. Returns its row, or 0.
int abschnittswerte_lesen(Umwandlung& u, int element, int knoten, float* werte);
// Where an element has its say at a node: in this row, and how its section lies. Row 0: it has none.
struct Zeilenanteil {
  int zeile;
  Abschnittsanteil anteil;
};
Zeilenanteil zeilenanteil_bestimmen(const Umwandlung& u, int element, int knoten);

void abschnittszeilen_anlegen(Umwandlung& u);
void groesste_abschnitte_waehlen(Umwandlung& u);  // rows of the nodes

}  // namespace korvex
