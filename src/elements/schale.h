// Shells: triangles (E_DREIECK3, E_DREIECK6, E_DREIECK3_REDUZIERT = one point) and quadrilaterals (E_VIERECK4, E_VIERECK8,
// E_VIERECK4_REDUZIERT = one point with stabilisation).
//
//   double K[24 * 24], f[24], M[24 * 24];
//   allgemeine_schale_steifigkeit(element, K, f);   // row 6k + d: node k, translations x, y, z, then rotations about them
//   schale_masse(element, M);
//   float werte[12];
//   schale_elementergebnisse(1, 2, 1, element, werte);   // top face at the centroid: 6 stresses, 6 strains
//
// The reference surface is the middle of the section. A rotation about the normal of the shell has no stiffness but where
// others turn the node (elements/schale_spin.h): the equation solver leaves such a rotation at rest.
#pragma once

namespace korvex {

void allgemeine_schale_steifigkeit(int element, double* matrix, double* vektor);       // large strains, plasticity
void mindlin_reisser_schale_steifigkeit(int element, double* matrix, double* vektor);  // always linear and elastic
void schale_masse(int element, double* matrix);

// Output point: 1 centroid, 2 element node, 3 integration point; nodes and points count from 1. Faces count from the bottom
// of the lowest layer: 1 and 2 belong to the first layer, 3 and 4 to the second. A face that is not there writes nothing.
// Values stand in the frame of schale_transformationsmatrix_bestimmen; what points out of the surface is 0.
void schale_elementergebnisse(int art, int flaeche, int punkt, int element, float* werte, int anzahl = 1);

}  // namespace korvex
