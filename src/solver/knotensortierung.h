// A node order in which the factor of the matrix stays sparse: nested dissection, as a rule. The iterative
// solver wants its parts together instead (solver/teile.h).
#pragma once

namespace korvex {

// Needs the node graph and frees it: afterwards the node store itself has the new order, references included.
void knotennummerierung_optimieren();

// Its steps. Between them the node marks carry the order: first which node a graph position stands for, then the new
// position of every node. Nodes without degrees of freedom leave the graph and are numbered last.
void zusammenhang_pruefen();
void metis_optimierung();
void cuthill_mckee_optimierung();
void teile_optimierung();  // for the iterative solver
void knoten_nummerieren();

}  // namespace korvex
