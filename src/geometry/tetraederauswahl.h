// Fills picked surface elements of the model with tetrahedra. The tool records what it has made in the journal, from where
// OK takes it into the model.
//
//   prepost_eintrag(FLAECHENAUSWAHL, 0);
//   prepost_eintrag(0, element);                                     // and so on for every picked element
//   const int gruende = tetraeder_erzeugen(std::array{property});    // 0 = a new record TETRAEDERERGEBNIS
//   volumenelemente_uebernehmen();                                   // OK: all results, in order
#pragma once

#include <span>

namespace korvex {

// Journal entries {key, count, values}:
//   results     {new nodes N, cells M, property, N times x, y, z, M cells}; a new property stands as its packed name with a
//               negative word count. A cell has 4 nodes, that of HEXAEDERERGEBNIS 8, unused ones 0. New nodes count on from
//               those of the model and of earlier results.
//   bad places  {1, node, node} open edge · {2, element, element} folded onto each other · {4, element} bent corner
enum Volumenjournal { TETRAEDERERGEBNIS = 30410, FLAECHENAUSWAHL = 30411, FEHLERSTELLEN = 30412, HEXAEDERERGEBNIS = 30419 };

enum Fuellgrund { HUELLE_OFFEN = 1, HUELLE_GEFALTET = 2, WINKEL_ZU_GROSS = 4, NICHTS_GEWAEHLT = 8, NICHT_FUELLBAR = 16 };

// Takes the picks off the journal. The property is an index, or a packed name with a negative word count. Returns why nothing
// was filled, 0 when it was; the first three reasons leave their places in the journal.
int tetraeder_erzeugen(std::span<const int> property, Volumenjournal art = TETRAEDERERGEBNIS);

void volumenelemente_uebernehmen();  // empties the journal

}  // namespace korvex
