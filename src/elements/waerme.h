// Heat conduction in one element: a temperature at each node, and K T = f for the temperatures at the end of the step.
//
//   double K[elementmatrix_woerter], f[elementvektor_woerter];
//   temperatur_matrix_und_vektor_erzeugen(element, K, S, f);        // from any thread
//
// K is dense and row-major, n x n for n nodes; both are written whole. Heat flows through the real cross-section: the area of a
// truss or beam, the layers of a shell. So a thin sheet and a thick one can share a node.
// In a flow the fluid takes its heat along: then (K + S) T = f with a skew S. Elsewhere S is 0, and null may be given for it.
//
// A transient step of length dt solves, with T' the temperatures of the last step,
//
//   (C / dt + L) T = C / dt T'        C: heat capacity, L: conductivity
//
// which is of first order in dt, of second with BDF2, and never swings. A static run has L T = 0 and needs neither density nor
// capacity. An assembly at rest (Aufbauart) gets L alone in K, and C in the place of S.
#pragma once

#include "model/topologie.h"

namespace korvex {

// Temperatures per node that an element type has here: 1, or 0 for points and pyramids.
constexpr int waermefreiheitsgrade(int typ) {
  return elementgestalt(typ).dimension > 0 && elementgestalt(typ).freiheitsgrade > 0 ? 1 : 0;
}

// The time step as the elements see it. Of second order it starts from two steps back: T' = (4 T(n) - T(n-1)) / 3.
struct Waermeschritt {
  bool stationaer, zwei_zurueck;
  double dt;
};
Waermeschritt waermeschritt_lesen();
double ausgangstemperatur(int knoten, const Waermeschritt& schritt);  // T'; in a static run the temperature of now

void temperatur_matrix_und_vektor_erzeugen(int element, double* matrix, double* schief, double* vektor);

bool waerme_haengt_an_temperatur(int material);  // its conductivity, capacity or density does

// Conductivity along the three axes of the material; 0 and zeros without such a table.
int temperatur_waermeleitfaehigkeit(int material, double temperatur, double* leitfaehigkeit);
void hoechste_waermeleitfaehigkeit(int material, double* leitfaehigkeit);  // each the largest of its table
double temperatur_waermekapazitaet(int material, double temperatur);       // 1 without a table

}  // namespace korvex
