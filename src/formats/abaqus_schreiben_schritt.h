// What a deck says about the run: its settings, the procedure, and what it shall write.
#pragma once

#include "formats/abaqus_ausgabe.h"

namespace korvex {

void abaqusstep_schreiben(Deckausgabe& d);
void abaqusergebnis_schreiben(Deckausgabe& d);
void abaqustexture_schreiben(Deckausgabe& d);

}  // namespace korvex
