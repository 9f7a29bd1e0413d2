// What lies under the pointer, or within a box or outline drawn with the mouse. All places are points of the 3D view.
#pragma once

namespace korvex {

// 0 = nothing there. Filters are those of model/elementauswahl.h.
int knotennummer_bestimmen(int x, int y);
int elementnummer_bestimmen(int x, int y, int filter);  // a constraint as the negated number

// Marks what is shown and lies within the selection outline; returns how many.
int knoten_ueber_box_markieren(int flag);
int elemente_ueber_box_markieren(int flag, int filter);

void bildschirmausschnitt(int ereignis, int x, int y);  // 1 pressed, 11 dragged, 2 let go: zooms to the outline
void ausschnitt2_zeichnen(int flag);

}  // namespace korvex
