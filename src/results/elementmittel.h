// Element stresses at the nodes, where a picture without steps is wanted.
//
//   150 | 150 ║ 20 | 20      each section has a mean of its own at a node (results/abschnitte.h), face by face
//       150   150  20        and the largest of them is shown
//
//   elementspannungen_mitteln(saetze, false, misesspannung);   // into knotenprepostergebnis
#pragma once

#include <functional>
#include <vector>

namespace korvex {

// The shown blocks of the results index, the lowest layer first; `oberste`: of each element its topmost layer alone. Those
// that show nothing have no say. `wert` is what is shown of a tensor.
void elementspannungen_mitteln(const std::vector<int>& saetze, bool oberste, const std::function<float(const float*)>& wert);

}  // namespace korvex
