// Skins that are filled with solids, and borders that are filled with shells: what both dialogs share.
//
//   journal   {key + 1, n, picks}      faces or lines that wait: the button fills them, or OK
//             {-key - 1, n, picks}     what the filling behind it has filled, ascending
//             {key}                    a filling
//
// Who fills a skin once more, with another property or with a cavity that was forgotten, gets one body: the later filling holds.
// Undo brings the first one back.
#pragma once

#include <span>
#include <vector>

#include "dialogs/propertywahl.h"
#include "editing/zuwachs.h"

namespace korvex {

// Two bodies in one place bear twice. Asks where the solids of these pieces would come into others; false: not to be saved so.
bool haben_platz(std::span<const Zuwachs> netze);

bool fuellung_eintragen(int schluessel, const std::vector<int>& auswahl, Zuwachs neu);  // false: refused, and said so
void fuellung_zuruecknehmen();                                                          // the last entry

// OK: `fuellen` gets what waits. Where that was refused, nothing is saved.
int fuellungen_speichern(int schluessel, const Propertywahl& wahl, bool (*fuellen)(const std::vector<int>& auswahl));

}  // namespace korvex
