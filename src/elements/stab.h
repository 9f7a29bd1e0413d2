// The two-node truss (E_STAB): axial force only.
//
//   double K[36], f[6];
//   zugstab_steifigkeit(element, K, f);                // K = E A / L  v v',  v = (e, -e) with the unit axis e
//   float werte[6];
//   zugstab_elementergebnisse(1, 1, element, werte);   // werte[0] = axial stress, the same at every output point
//
// A bar that takes compression only keeps its stiffness, 0 to 1000 thousandths, in the element's mark word: half at the
// start, then 200 up or down with every call. Nothing may clear element marks during a run.
#pragma once

namespace korvex {

double zugstabflaeche(int property);  // 1 when the section has none
void zugstab_steifigkeit(int element, double* matrix, double* vektor);
bool druckstaebe_ruhen();                         // the next call would leave every such bar as it is
void zugstab_masse(int element, double* matrix);  // always lumped
void zugstab_elementergebnisse(int art, int nummer, int element, float* werte);

// Axial force at both ends, from the six displacements of each node; ten zeros follow. Plastic strains are not known here.
void zugstab_innere_kraefte(int element, double temperatur, const double* verschiebungen, float* kraefte);

void zugstab_materialmatrix(int material, double temperatur, double* werte);      // E; for a neo-Hooke material C10 and D1
int zugstab_temperaturdehnung(int material, double temperatur, double* dehnung);  // 1 = there is one

}  // namespace korvex
