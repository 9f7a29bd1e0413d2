// What a deck says about the model itself: mesh, sections, materials, and what ties parts together.
#pragma once

#include "formats/abaqus_ausgabe.h"

namespace korvex {

void abaqusheader_schreiben(Deckausgabe& d);
void abaqusknoten_schreiben(Deckausgabe& d);
void abaqusknotenset_schreiben(Deckausgabe& d);
void abaquselement_schreiben(Deckausgabe& d);
void abaquselementset_schreiben(Deckausgabe& d);
void abaquscoupling_schreiben(Deckausgabe& d);
void abaqusequation_schreiben(Deckausgabe& d);
void abaqussection_schreiben(Deckausgabe& d);
void abaqusmaterial_schreiben(Deckausgabe& d);
void abaqusorientation_schreiben(Deckausgabe& d);
void abaquskontakt_schreiben(Deckausgabe& d);
void abaqusoptimierung_schreiben(Deckausgabe& d);
void abaqusinertiarelief_schreiben(Deckausgabe& d);

}  // namespace korvex
