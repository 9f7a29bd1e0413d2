// Solid elements: tetrahedra (E_TETRAEDER4, E_TETRAEDER10), wedges (E_KEIL6, E_KEIL15) and hexahedra (E_HEXAEDER8, E_HEXAEDER20,
// E_HEXAEDER8_REDUZIERT = one point with stabilisation: the one that bends).
//
//   double K[24 * 24], f[24], M[24 * 24];
//   solid_steifigkeit(element, K, f);       // row 3k + d: node k, direction d
//   solid_masse(element, M);
//   float werte[12];
//   solid_elementergebnisse(1, 1, element, werte);   // at the centroid: 6 stresses, 6 strains
//
// Stresses and strains are ordered xx, yy, zz, xy, xz, yz; shear strains are engineering strains.
#pragma once

namespace korvex {

void solid_steifigkeit(int element, double* matrix, double* vektor);
void solid_masse(int element, double* matrix);

// Whether its stiffness would refuse it, as it lies in the model: turned inside out at one of its points. Not what isn't a solid.
bool solid_ist_entartet(int element);
bool solidform_ist_entartet(int typ, const int* knotenliste);  // the same of nodes that are no element yet
bool gebogene_kanten_falten(int element);                      // a solid that would be sound with straight ones

// Output point: 1 centroid, 2 element node, 3 integration point; nodes and points count from 1. Several points at once, one
// behind the other, cost E_HEXAEDER8_REDUZIERT little more than one.
void solid_elementergebnisse(int art, int nummer, int element, float* werte, int anzahl = 1);

}  // namespace korvex
