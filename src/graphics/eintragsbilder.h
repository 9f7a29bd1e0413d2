// What open dialogs have recorded in the journal, drawn over the model; and the members of shown sets.
//
//   knotensetdarstellung_schreiben(s, SET_SICHTBAR);
//   markierte_knoten_und_elementsets_zeichnen();       // a black dot on each of its nodes
#pragma once

namespace korvex {

void viewer_info_zeichnen(int flag);  // on the screen
void info_zeichnen(int flag);         // in pictures for files
void markierte_knoten_und_elementsets_zeichnen();
void markierte_knoten_und_elemente_darstellen();  // of the partner product, in pictures for files

}  // namespace korvex
