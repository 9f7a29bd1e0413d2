// A node order in which the factor of the matrix stays sparse: nested dissection, as a rule. The iterative
// solver wants its parts together instead (solver/teile.h).
#pragma once

#include <vector>

namespace korvex {

// Needs the node graph and frees it: afterwards the node store itself has the new order, references included. Where so many
// solves with one factor cost more than iterating (0: that is no choice), the run gets the iterative solver. `einmal`: there is
// one solve in all.
void knotennummerierung_optimieren(int loesungen_je_faktor = 0, bool einmal = false);

// The order for the direct solver, from the graph of the matrix: a run has iterated without looking for one.
std::vector<int> eliminationsfolge_suchen();

// Its steps. Between them the node marks carry the order: first which node a graph position stands for, then the new
// position of every node. Nodes without degrees of freedom leave the graph and are numbered last.
void zusammenhang_pruefen();
void metis_optimierung(int loesungen_je_faktor);
void cuthill_mckee_optimierung();
void teile_optimierung();  // for the iterative solver
void knoten_nummerieren();

}  // namespace korvex
