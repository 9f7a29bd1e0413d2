// Axial force, shear forces, torsion and bending at both ends of a truss or beam.
//
//   float F[12];
//   innere_kraefte_bestimmen(1, element, F);   // of the shown load case
//   F[0], F[1];                                // axial force          F[6], F[7]     torsion
//   F[2], F[3];                                // shear force along e2   F[8], F[9]     bending of e1 and e3, with I11
//   F[4], F[5];                                // shear force along e3   F[10], F[11]   bending of e1 and e2, with I22
//
// All zero for other elements, and where there is no answer. A bar has its stress times its area, if the case holds stresses: it
// may have yielded. Else displacements and temperatures of the ends tell the forces.
#pragma once

#include <string_view>

namespace korvex {

// modus 1: result file, else the values of the solver. Returns why there is no answer, or nothing.
//
// The file has displacements of seven digits, which say little of a short beam that moves far. rundungsfehler: by how much its
// axial force may be off, and its shear forces.
std::string_view innere_kraefte_bestimmen(int modus, int element, float* kraefte, float* rundungsfehler = nullptr);

}  // namespace korvex
