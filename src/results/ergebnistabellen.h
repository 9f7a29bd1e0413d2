// Result tables in the run log, from the same values as the blocks of the result file.
//
//    Knotennummer       dx         dy         dz
//    -----------------------------------------------------------------------
//            101  4.76e-003 -1.20e-005  0.00e+000
#pragma once

#include <string>

namespace korvex {

std::string asci_knotenergebnisse(int knotenset, int groessen, float zeit);
std::string asci_elementergebnisse(int elementset, int art, int groessen, float zeit);

}  // namespace korvex
