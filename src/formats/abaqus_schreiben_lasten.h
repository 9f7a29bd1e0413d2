// What a deck says about loads and supports.
#pragma once

#include "formats/abaqus_ausgabe.h"

namespace korvex {

void abaqusamplituden_schreiben(Deckausgabe& d);
void abaqusboundary_schreiben(Deckausgabe& d);
void abaqusload_schreiben(Deckausgabe& d);
void abaqustemperature_schreiben(Deckausgabe& d);
void abaqusfluidstrukturkopplung_schreiben(Deckausgabe& d);

}  // namespace korvex
