// Delaunay triangulation, one point after the other: triangles in the plane (art 2), tetrahedra in space (art 3).
//
// The caller begins with a box around all points: its corners as nodes 1 to 4 (in space 1 to 8) with number 0,
// and the elements that fill it.
//
//   tetfelder_definieren(1);
//   tetknoten_schreiben(0, 0, 0, 0);                tetknoten_schreiben(0, 1, 0, 0);
//   tetknoten_schreiben(0, 1, 1, 0);                tetknoten_schreiben(0, 0, 1, 0);
//   tetelement_schreiben(1, 2, 3, 0, 0, 0, 2, 0);   tetelement_schreiben(3, 4, 1, 0, 0, 0, 1, 0);
//   double punkt[] = {0.5, 0.3, 0};
//   tetknoten_einbauen(2, 17, punkt);               // 0 = inserted as node 5, tetelement_anzahl() == 4
//   tetfelder_definieren(0);
//
// Neighbour k of a triangle lies across its edge (node k, node k + 1). Neighbours of a tetrahedron lie across
// (1, 2, 3), (2, 1, 4), (3, 2, 4) and (1, 3, 4). 0 = none.
//
// In the plane, edges can be forced into the triangulation, and what they don't enclose is removed:
//
//   tetfronten_auf_null_setzen();
//   tetfront_schreiben(5, 6, 0, 0, 0, 0, 0, 0);     // edge between nodes 5 and 6; and so on around the boundary
//   if (tetelementraender_einbauen(2) || zusatztetelemente_loeschen(2)) ...  // failed
//   // the box corners are gone now: node 5 has become node 1
#pragma once

#include <string>

namespace korvex {

void tetfelder_definieren(int flag);  // 1 creates the stores empty, 0 frees them
void tetfelder_auf_null_setzen();
void tetfronten_auf_null_setzen();

void tetknoten_schreiben(int nummer, double x, double y, double z);
void tetelement_schreiben(int knoten1, int knoten2, int knoten3, int knoten4, int nachbar1, int nachbar2, int nachbar3,
                          int nachbar4);
void tetfront_schreiben(int knoten1, int knoten2, int knoten3, int innen, int aussen, int front1, int front2, int front3);

int tetknoten_anzahl();
int tetelement_anzahl();
void tetknoten_lesen(int knoten, int* nummer, double* punkt);
void tetknotenkoordinaten_korrigieren(int knoten, const double* punkt);
void tetelement_lesen(int element, int* knoten1, int* knoten2, int* knoten3, int* knoten4);
void tetelement_nachbar_lesen(int element, int* nachbar1, int* nachbar2, int* nachbar3, int* nachbar4);

int tetknoten_einbauen(int art, int nummer, const double* punkt);  // 0, or 1 = not inserted and nothing changed
int tetelementraender_einbauen(int art);                           // 0, or 1 = an edge can't be restored

// The same step by step. First every node gets to know one of its triangles.
void tetelemente_ausgangszustand();

int zusatztetelemente_loeschen(int art);  // 1 = no element is left

// For inspection: the mesh as a keyword deck.
int tetnetz_ausgeben(int art, const std::string& pfad);  // 1 written, 0 not

// Offered, and not called yet.
double tetdeterminante(int art, int element);  // twice the area, or six times the signed volume
bool tetelementkante_ist_eingebaut(int art, int front);
void tetnummern_ausgeben();  // this and the following: records on standard output
void tetknotendaten_ausgeben(int knoten);
void tetelementdaten_ausgeben(int element);
void tetfrontendaten_ausgeben(int front);

// One step on the way there: the first edge between the two nodes, seen from `von`, is turned around. `weit` becomes the node
// that `von` is joined with then, 0 where nothing lies between them or the triangles don't allow it.
void elemente_in_suchrichtung_swappen(int art, int von, int nach, int* weit);

}  // namespace korvex
