// Blocks of converted results: whoever reads a foreign result file collects one value row per node or element of the
// store and hands them over here.
//
//   std::vector<float> werte(6 * knoten_anzahl());
//   knotenergebnisse2korvex_schreiben(231, 3, werte.data(), "lauf.bof", "Volllast", 0.5f);   // load case 3, at this time
//
// Stresses are written for marked nodes and elements only: 1 shell, 2 solid. A shell's six values are the plane states of
// its upper and its lower face; the keys 619 and 599 write the lower one, -619 and -599 the upper one.
//
// `beitraege`: how many values of the file are in the row of node or element i. A row without any is left out: where nothing
// has been written, nobody knows that it is 0. Empty: all rows count.
#pragma once

#include <span>
#include <string>
#include <string_view>

#include "formats/bof_datei.h"

namespace korvex {

// Values of one node, one after the other: 6 for 231 and +-619, 8 for 751, else 7 (701, 711, 721, 731, 741). Behind all of
// them stand 3 per node for its surface frame, written with 711 to 751 when slot 814 is set.
// 1 = written. Without a name the block is called by its load case.
int knotenergebnisse2korvex_schreiben(int schluessel, int lastfall, const float* werte, const std::string& pfad,
                                      std::string_view name, float zeit, std::span<const int> beitraege = {});

// 6 values of one element for +-599, 8 for 752, else 7 (702, 712, 722, 732, 742).
int elementergebnisse2korvex_schreiben(int schluessel, int lastfall, const float* werte, const std::string& pfad,
                                       std::string_view name, float zeit, std::span<const int> beitraege = {});

// Either of them, by the key, for a file that tells its modes from its time steps.
int fremdblock_schreiben(int schluessel, int lastfall, const float* werte, const std::string& pfad, std::string_view name,
                         float zeit, std::span<const int> beitraege, Bofschritt schritt);

}  // namespace korvex
