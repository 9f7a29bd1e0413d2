// The matrix of the run in words, for the debugger.
//
//   call elementgraf_ausgeben(GRAF_MIT_ADRESSEN, "graf.txt")
//
//    KNOTENNUMMER: 2 (4711) DIAGONALKNOTEN: 0, FREIHEITSGRADANZAHL: 3, ERSTERFREIHEITSGRAD: 4
//      GRAFKNOTEN: 1 (4710), GRAFFELD: 3, GRAFADRESSE: 7
//      GRAFKNOTEN: 2 (4711), GRAFFELD: 4, GRAFADRESSE: 16
#pragma once

namespace korvex {

enum Grafausgabe { GRAF_OHNE_ADRESSEN = 1, GRAF_MIT_ADRESSEN = 2 };
void elementgraf_ausgeben(int bits, const char* pfad);  // each node with its lower neighbours and itself

void matrix_schreiben();  // the row of node 1, and its first values, to the terminal

}  // namespace korvex
