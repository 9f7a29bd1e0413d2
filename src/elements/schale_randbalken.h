// Beams from corner to corner along an edge of a quadratic sheet. They have no part in the node m in its middle, so the sheet
// would twist freely between their ends.
//
//     o-------o        As two beams through m would, they hold it about the edge, and about nothing else:
//     |       |
//     o       o          moment = 4 G J / L  x  t (theta(m) - (theta(a) + theta(b)) / 2)
//     |       |
//     a===m===b  t     A beam below the sheet does the same, if rigid arms of its own join its ends to a and b.
#pragma once

namespace korvex {

void randbalken_suchen();  // once per assembly, before the threads

// Adds to the matrix and the negative inner force of a shell, which has 6 degrees of freedom a node.
void randbalken_binden(int element, double* K, double* f);

}  // namespace korvex
