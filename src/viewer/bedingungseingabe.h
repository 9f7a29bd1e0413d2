// What the dialogs share that give values to picked nodes and elements.
//
//   x [0] y [5] z [0] ──pick──► {node, 5, curve, 0.0} {node, 2, curve, 5.0} ──OK──► conditions, in the place of old ones
//
// The groups {target, place, curve, value} stand in the journal until then. Equal values of a node stand together where a type
// of condition takes several places at once.
#pragma once

#include <span>
#include <vector>

#include "viewer/sprache.h"

namespace korvex {

// Entries for the degrees of freedom 1, 2, ... of a node.
struct Knotengroessen {
  int schluessel, typ;             // of the journal, of the condition
  std::span<const Text> eingaben;  // numbers, or formulas of the place
  Text funktion, leer;             // the box of the curves; the message when no entry is filled in
};
int knotengroessen_aufnehmen(const Knotengroessen& groessen, std::span<const int> knoten);  // a pick

void bedingungen_anhaengen(std::vector<int>& bedingungen, int typ, std::span<const int> gruppen);

// OK: may what is pending be stored? Not when there is nothing. An entry that was changed behind the last pick holds for it too,
// once the user has said so.
bool speichern_erlaubt(std::span<const Text> eingaben);

void symbole_zeigen(std::span<const int> neu);        // of their kind: the user sees what OK has done
int bedingungen_speichern(std::span<const int> neu);  // ends the journal; returns 1: the model has changed

}  // namespace korvex
