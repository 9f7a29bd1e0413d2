// Node chains and loops over the display faces. Every pick extends the chain by the shortest way along the edges of faces;
// a chain that comes back to its start is a loop around the faces that it encloses.
//
//   1---2---3---4        knotenzug_bestimmen(2, 0, 2);                 // journal: {101, 1, 2}
//   |   |   |   |        knotenzug_bestimmen(2, 0, 4);                 //          {101, 2, 3, 4}
//   5---6---7---8        knotenzug_bestimmen(2, 0, 8);                 //          {101, 1, 8}
//                        knoten_ueber_knotenschleife_markieren(0, 6);  //          {101, 2, 7, 6}; 0: still open
//                        knoten_ueber_knotenschleife_markieren(0, 2);  // 6: nodes 2, 3, 4, 6, 7 and 8 are marked
//
// Until then the chain stands in the journal (model/geometrie.h), one entry for each pick, where the 3D view draws it. Every
// call that extends it or evaluates a loop clears the marks of all nodes first.
#pragma once

namespace korvex {

constexpr int KNOTENZUG = 101;  // journal key

// Mode 1 marks the way from the end of the chain to the node and takes back the chain's last entry; mode 2 appends the way
// to the chain. With `zwischen` the mid-side nodes between marked corners are marked too.
void knotenzug_bestimmen(int modus, int zwischen, int knoten);

// Action 1 extends the chain; any other ends it: its nodes are marked beside those that are, and counted.
int tolvare_knoten_ueber_knotenzug_markieren(int aktion, int zwischen, int knoten);

// Marks the mid-side nodes of face edges whose corners are both marked; returns the number of display faces.
int knotenzug_knotenschleife_zwsichenknoten_beruecksichtigen();

// Selects what the chain encloses and ends it. Returns the number of corners or faces, 0 while the chain is open. It is negative
// when a sharp edge has kept the selection away from a part of the loop. A chain that runs into itself loses its last segment.
enum Schleifenauswahl { SCHLEIFE_KNOTEN = 1, SCHLEIFE_ELEMENTE = 2, SCHLEIFE_ELEMENTSEITEN = 3, SCHLEIFE_MIT_ZWISCHENKNOTEN = 5 };
int knotenschleife_auswerten(int auswahl);
int knoten_ueber_knotenschleife_markieren(int zwischen, int knoten);  // extends the chain, then evaluates it

// Offered, and not called yet.
int knoten_ueber_knotenzug_markieren(int knoten);  // mode 1 with mid-side nodes; returns the number of marked nodes

}  // namespace korvex
