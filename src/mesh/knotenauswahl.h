// Nodes by what can be seen of them: marks for the selection panels, tests and look-ups for a single pick.
//
//   showknoten_markieren();                      // ORs 1 into the mark of every node that is shown
//   if (knoten_markieren(k, 0) && knoten_in_minmaxbox(k, box)) ...
//
// Faces are records of the display list (mesh/oberflaechen.h).
#pragma once

#include "model/knoten.h"

namespace korvex {

// Each of these adds GEWAEHLT to the marks and leaves the other marks alone. There is no node 0 to be marked.
int knoten_neu_markieren(int knoten);  // 1 when it had no mark before
void showknoten_markieren();           // of shown elements; of shown constraints and free nodes where these are displayed
template <class Funktion>
void showknoten_besuchen(Funktion f) {  // the same nodes, ascending; afterwards no node has a mark but from f
  showknoten_markieren();
  for (int k = 1; k <= knoten_anzahl(); ++k) {
    if (!knoten_markieren(k, 0)) continue;
    knoten_markieren(k, -1);
    f(k);
  }
}
int oberflaechenknoten_markieren();  // corners of all display faces; returns the number of faces
int zwischenknoten_markieren();      // mid-side nodes of all shown elements; returns the element count
void zwischenknoten_auf_oberflaeche_markieren(const int* flaeche);

// The faces that hang together with side `seitenbit` (1, 2, 4, ...) of the element without a sharp edge; with `zwischen` their
// mid-side nodes too. Returns how many nodes were not marked before.
int knoten_ueber_flaechenwinkel_markieren(int element, int seitenbit, int zwischen);

int knoten_ist_eckknoten(int knoten);            // 1 = corner of a display face
int interne_knotennummer_bestimmen(int nummer);  // looks at every node; 0 = none

// Mid-side nodes of a face, in the order of its edges; room for four, 0 where there is none.
void zwischenknoten_auf_oberflaeche_bestimmen(const int* flaeche, int* knoten);
int polynom_zwischenknoten_bestimmen(int element, int ecke1, int ecke2);  // 0 = no edge, or one without mid-side node

// Offered, and not called yet.
int knoten_in_minmaxbox(int knoten, const float* box);  // {x min, x max, y min, y max, z min, z max}, bounds included
int schnittflaeche_knoten(int knoten);                  // 1 = on the cut plane or behind it

}  // namespace korvex
