// Loads and supports that won't do what their author expects. Findings go to the run log.
#pragma once

#include <set>
#include <string>
#include <string_view>

#include "model/fensterwarnungen.h"

namespace korvex {

void lasten_pruefen();
// Contacts act, too, where they overlap: whoever has them asks once that is known.
void fehlende_wirkung_melden(std::string_view befund = nichts_wirkt);

// What a condition says, whether it finds anything to act on or not.
bool ist_last(const int* bedingung);      // a force, a pressure or gravity other than 0
bool erwaermt(int randbedingung);         // a temperature other than 0
bool bedingung_wirkt(int randbedingung);  // one of both
bool bewegte_lager();

std::string erster_von(const std::set<int>& knoten);  // "\n (9 ist der erste von 4)"

}  // namespace korvex
