// What lies under the pointer, or within a box or outline drawn with the mouse. All places are points of the 3D view.
//
//   const auto [e, seite, schnitt] = elementnummer_bestimmen(x, y, FILTER_VIERECKE);   // what is seen there
//
//   ausschnitt_lesen()[0] = AUSSCHNITT_FERTIG;                      // the outline (model/geometrie.h) has its points
//   knoten_ueber_box_markieren(0);
//   ausschnitt_schliessen();
//
// A click finds nothing that the picture does not show: what is hidden by faces, cut off or behind the eye.
#pragma once

namespace korvex {

struct Transformationsmatrix;  // graphics/blick.h

// Nodes are found up to ten points beside them, and so are beams, point masses and constraints; these up to three where a face is
// under the pointer, and only before it. 0 = nothing there. Filters are those of mesh/elementauswahl.h: what they leave out
// hides nothing.
int knotennummer_bestimmen(int x, int y);
struct Elementfund {
  int teil;      // a constraint as the negated number
  int seite;     // the bit of the side that was hit (mesh/elementauswahl.h)
  bool schnitt;  // where the cutting plane meets the element, and not one of its sides
};
Elementfund elementnummer_bestimmen(int x, int y, int filter);

// Marks what is shown and lies within the selection outline; returns how many. What is seen counts where it is seen, what lies
// behind it belongs to it, and so does what the cutting plane takes away. With a flag the nodes that count as inside are those
// that have a mark already.
int knoten_ueber_box_markieren(int flag);
int elemente_ueber_box_markieren(int flag, int filter);

enum Ausschnittstand { AUSSCHNITT_OFFEN = 1, AUSSCHNITT_FERTIG = 2 };  // word 0 of the outline

// What slot 603 makes of a drag in the 3D view; any other value belongs to the shell.
enum Ausschnittmodus { LUPE = 1, DREHPUNKT = 2, PROPERTY_AUSBLENDEN = 3 };
void bildschirmausschnitt(int ereignis, int x, int y);  // 1 pressed, 11 dragged, 2 let go: zooms to the outline
void ausschnitt2_zeichnen(int flag);

// What stands in the middle of the window becomes the centre of the view, which looks as before: who zooms now comes near to it,
// and not through it. Where nothing stands there, it is what is seen nearest to it.
void mitte_zum_zentrum();

// Offered, and not called yet.
int geometrienummer_bestimmen(int x, int y, int filter);  // a curve or face of the CAD geometry
bool geometriepunkt_in_box(const float* punkt, const Transformationsmatrix& blick);

}  // namespace korvex
