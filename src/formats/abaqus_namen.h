// Names of a deck that is added to a model.
//
// A set, material or property whose name the model already has is renamed: "TOP" becomes "TOP(1)". Whatever the deck
// says about TOP means its own one, so readers look names up here and never in the stores:
//
//   const std::string name = abaqus_doppelname(DECK_KNOTENSET, "TOP");   // "TOP(1)": the name to store
//   int set = abaqusnummer_bestimmen(DECK_KNOTENSET, "TOP", zeile);      // the index of TOP(1), 0 = none
//
// A deck may define a set in two blocks of one name and so make two sets. Whoever names it in a line gets an error there:
// half of a load would be missing.
//
// A name that the deck does not define is looked for in the model as written, so that a deck holding only loads finds
// the sets that are there. A batch run renames nothing.
#pragma once

#include <string>
#include <string_view>

#include "formats/abaqus_meldungen.h"

namespace korvex {

enum Decknamen { DECK_KNOTENSET = 1, DECK_ELEMENTSET, DECK_MATERIAL, DECK_PROPERTY, DECK_KOORDINATENSYSTEM, DECK_AMPLITUDE };

void abaqusnamen_merken();  // before the first reader: what is there now belongs to the model
std::string abaqus_doppelname(Decknamen art, std::string_view name);  // coordinate systems and amplitudes keep theirs
int abaqusnummer_bestimmen(Decknamen art, std::string_view name, const Deckstelle& stelle = {});  // {}: several are no fault

}  // namespace korvex
