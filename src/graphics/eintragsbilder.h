// What open dialogs have recorded in the journal, drawn over the model; and the members of shown sets.
#pragma once

namespace korvex {

void viewer_info_zeichnen(int flag);  // on the screen
void info_zeichnen(int flag);         // in pictures for files
void markierte_knoten_und_elementsets_zeichnen();
void markierte_knoten_und_elemente_darstellen();

}  // namespace korvex
