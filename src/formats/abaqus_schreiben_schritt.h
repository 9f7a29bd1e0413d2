// What a deck says about the step: settings, procedure, loads and supports, and what the run shall write.
#pragma once

#include "formats/abaqus_ausgabe.h"

namespace korvex {

void abaqusstep_schreiben(Deckausgabe& d);
void abaqusamplituden_schreiben(Deckausgabe& d);
void abaqusboundary_schreiben(Deckausgabe& d);
void abaqusload_schreiben(Deckausgabe& d);
void abaqustemperature_schreiben(Deckausgabe& d);
void abaqusfluidstrukturkopplung_schreiben(Deckausgabe& d);
void abaqusergebnis_schreiben(Deckausgabe& d);
void abaqustexture_schreiben(Deckausgabe& d);

}  // namespace korvex
