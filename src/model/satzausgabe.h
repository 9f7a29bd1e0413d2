// Any record of the model store in words, for the debugger and for messages.
//
//   satz_ausgeben(RANDBEDINGUNGEN, 17);
//
//   Randbedingung 17: Kraft oder Moment, Marke 0
//     Ziel             Knotenset RAND {11, 12, 13}
//     Stelle           3
//     Funktionsverlauf RAMPE
//     Werte            100
//
// Nodes and elements have their external numbers. Words without a name of their own follow as numbers.
#pragma once

#include <string>

#include "model/speicher.h"

namespace korvex {

std::string satz_in_worten(Speicherart art, int i);
void satz_ausgeben(Speicherart art, int i);  // to the terminal

std::string satzbezeichnung(Speicherart art, int i);  // "Randbedingung 17"

}  // namespace korvex
