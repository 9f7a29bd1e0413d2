// The two-node beam (E_BALKEN): stretched, bent about two axes and twisted, linear and elastic.
//
//        ^ e2, v           Degrees of freedom of a node: u, v, w, then the rotations about e1, e2, e3. I22 resists bending
//        |                 in the plane of e1 and e2, I11 in that of e1 and e3. The orientation vector of the section lies
//   1 ---o======== 2  e1   in the plane of e1 and e2.
//       / e3, w
//
//   double K[144], f[12], M[144];
//   balken_steifigkeit(element, K, f);                 // row 6k + d, in global axes
//   balken_masse(element, M);
//   float werte[6];
//   balken_elementergebnisse(2, 1, element, werte);    // at the first node: werte[0] axial stress, werte[3] shear by torsion
//
// The axial stress of a circle or pipe is the one at the edge, where bending adds most; a general section has none. Bending may
// go round in a random response: both of its fields then have the same share of the largest stress.
#pragma once

namespace korvex {

double balkenflaeche(int property);  // 0 when the section has no values
void balken_steifigkeit(int element, double* matrix, double* vektor);
void balken_masse(int element, double* matrix);
double balken_knicklastanteil(int element);  // what presses it now, of what it would bear between hinges
double balken_drehsteifigkeit(int element);  // the moment along it when its ends turn by 1 against each other
double balken_arbeit(int element);  // twice the strain energy: of what neither heat nor a turn of the whole beam has moved

// Output point: 1 centroid, 2 element node, 3 integration point; nodes and points count from 1.
void balken_elementergebnisse(int art, int nummer, int element, float* werte);

// Inner forces from the six displacements of each node, in pairs for both ends: axial force, shear forces along e2 and e3,
// torsion, bending with w, bending with v. Zeros for a section without values.
//
//   ▓o═══════════o▓     A beam that sags between its nodes pulls at them with moments. They bend the beams beside it, and are
//   ▓  ↓ ↓ ↓ ↓ ↓  ▓     no moments in its own ends.
//
// So the forces depend on its acceleration too, six values of each node: gravity, less what the beam goes along with.
void balken_innere_kraefte(int element, double temperatur, const double* verschiebungen, const double* beschleunigung,
                           float* kraefte);
// By how much the forces along it and across it may be off when each displacement is only known but for this part of itself. The
// shorter a beam and the farther it moves, the less they say.
void balken_rundungsfehler(int element, double temperatur, const double* verschiebungen, double rundung, float* fehler);
void balkenbeschleunigung_lesen(int element, double* beschleunigung);  // of the run; 0 for modes and amplitudes

}  // namespace korvex
