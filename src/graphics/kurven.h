// Curves over the 3D view: results over time, load spectra, and the inner forces of a beam.
//
//         names of the curves
//     |          __
//   2 +       __/  |__
//   1 +    __/        |__
//     +---+----+----+----+->        the x axis stands at y = 0, or at the edge that is nearest to it
//         1    2    3
//
// Both draw a record of the journal and read it only as far as it reaches.
#pragma once

#include <string>
#include <vector>

namespace korvex {

// Records {70105, n, curves, layout, 1000 x intervals along x + those along y, logarithmic: 1 x + 2 y, smallest x, largest x,
// smallest y, largest y, for each curve {points, packed name}, values}. Layout 1: rows {x, y of each curve}. Layout 2: pairs
// {x, y}, curve after curve. Without values the smallest is above the largest.
void viewer_info_funktionsverlaeufe(int eintrag);

// The values of such a record, in layout 1. A single place becomes a line from 0 on, a level curve stands over 0 to show its
// height, and an axis with negative values is never logarithmic.
struct Kurvenwerte {
  std::string titel;
  std::vector<float> y;
};
std::vector<int> kurveneintrag(std::vector<float> x, std::vector<Kurvenwerte> liste, int y_abschnitte, int logarithmisch);

// Records {70100, 15, element, N, Qy, Qz, Mt, My, Mz at both ends, by how much N may be off, and Qy and Qz}, from
// results/innere_kraefte.h.
void info_innere_kraefte(int eintrag);

}  // namespace korvex
