// Joints whose nodes others hold or lead already: what is left to say is said by a thin layer of glue.
//
//    a ══╤══ c      b is glued to a, c to b, and c to a. The last joint repeats what the others say, but for a small rest, as
//        b          meshes don't quite agree. Is it a bond? An exact equation has to know, and divides by a small factor. A
//                   spring adds the square of it.
//
//   klebschicht_anfuegen(saetze);                      // all ways of a tied node, or all rotations, as records of couplings
//   klebschicht_einbauen(Amat_lesen(), bvek_lesen());  // the elements are there, schurkomplement(...) is yet to come
//
// The layer is stiffer than what it joins, and turns with it. Whoever asks what hangs together has to ask for it, too:
// verbindungs_anzahl() in model/kopplungssatz.h.
#pragma once

#include <vector>

namespace korvex {

struct Klebsatz {
  std::vector<int> satz;
  double kraft;  // as a part of the usual one
};
void klebschicht_anfuegen(const std::vector<Klebsatz>& saetze);
std::vector<std::vector<int>> verklebte_gruppen();  // nodes that need links in the graph for this

// The first time it measures the matrix, which should have stiffness alone.
bool klebschicht_ist_neu();
void klebschicht_neu_messen();  // at the next matrix
void klebschicht_einbauen(double* matrix, double* b);

}  // namespace korvex
