// Pieces of mesh that picks have made, each beside its entry in the journal: the preview draws them, OK appends them.
//
//   zuwachs_merken(10100, {.knoten = {{1, 2, 3}}});    // an entry without values, and its piece
//   letzter_preposteintrag_loeschen();                 // Undo takes back both
//   zuwachs_anfuegen(journalzuwachs());                // OK
#pragma once

#include <span>

#include "editing/zuwachs.h"

namespace korvex {

void zuwachs_merken(int schluessel, Zuwachs neu);
std::span<const Zuwachs> journalzuwachs();  // in journal order; those whose entries have gone are forgotten

bool hat_zuwachs(int eintrag);
void zuwachs_zeichnen(int eintrag);  // frames of the elements, lines of the couplings, nodes where there is nothing else

}  // namespace korvex
