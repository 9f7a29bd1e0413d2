// Names of a deck that is added to a model.
//
// What the deck says about TOP means its own one, though the model may have a TOP too. Readers store names as written, and look
// them up here and never in the stores:
//
//   int set = abaqusnummer_bestimmen(DECK_KNOTENSET, "TOP", zeile);      // the index of the deck's TOP
//
// A name that the deck does not define is looked for in the model, so that a deck holding only loads finds the sets that are
// there. Behind the read, gleiche_namen_aendern (model/namen.h) makes "TOP(1)" of what the deck has brought.
//
// A deck may define a set in two blocks of one name and so make two sets. Whoever names it in a line gets an error there:
// half of a load would be missing.
#pragma once

#include <string_view>

#include "formats/abaqus_meldungen.h"

namespace korvex {

enum Decknamen { DECK_KNOTENSET = 1, DECK_ELEMENTSET, DECK_MATERIAL, DECK_PROPERTY, DECK_KOORDINATENSYSTEM, DECK_AMPLITUDE };

void abaqusnamen_merken();  // before the first reader: what is there now belongs to the model
bool abaqusname_vergeben(Decknamen art, std::string_view name);                                   // by the deck itself
int abaqusnummer_bestimmen(Decknamen art, std::string_view name, const Deckstelle& stelle = {});  // {}: several are no fault

}  // namespace korvex
