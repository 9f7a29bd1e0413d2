// What the solid routines know of an element, gathered once per call, and its state at one point.
//
//   Volumenelement e;
//   volumenelement_lesen(element, &e);
//   const Punkttabelle& t = solid_punkttabelle(e.anzahl, elementgestalt(e.typ).punkte);
//   double dn[20][3], H[9];
//   const double dv = globale_ableitungen<8>(e, t, punkt, dn);   // dn[k][b] = d N_k / d x_b; dv = volume of the point
//   verschiebungsgradient(e, dn, H);                             // H[3i + j] = d u_i / d x_j
#pragma once

#include "elements/formfunktionen.h"
#include "elements/logdehnung.h"

namespace korvex {

struct Volumenelement {
  int element, typ, anzahl, material, koordinatensystem;
  const int* knoten;  // counted list
  double x[20][3], u[20][3];
};

void volumenelement_lesen(int element, Volumenelement* e);
void kanten_begradigen(Volumenelement* e);

double punkttemperatur(const Volumenelement& e, const Punkttabelle& t, int punkt);
// Thermal strains at the eight points of a hexahedron; false where it strains the same everywhere.
bool waermeunterschiede_bestimmen(const Volumenelement& e, double (*dehnung)[6]);
void verschiebungsgradient(const Volumenelement& e, const double (*dn)[3], double* H);

// Strains at a point, with slot 106 Green-Lagrange strains, and what the material sees of them: without the thermal part, and
// logarithmic ones where it can yield. Then the stress has to be turned back (elements/logdehnung.h).
struct Soliddehnung {
  double dehnung[6], mechanisch[6];
  bool logarithmisch;
  Logdehnung log;
};
void solid_dehnungen(const Volumenelement& e, double temperatur, const double* H, Soliddehnung* d);

// Inline and with a fixed node count: here an assembly spends its time.
template <int N>
double globale_ableitungen(const Volumenelement& e, const Punkttabelle& t, int punkt, double (*dn)[3]) {
  double j[3][3] = {}, jacobi[10];
  for (int k = 0; k < N; ++k)
    for (int a = 0; a < 3; ++a)
      for (int b = 0; b < 3; ++b) j[a][b] += t.dn[punkt][k][a] * e.x[k][b];
  jacobi_umkehren(j, jacobi);
  for (int k = 0; k < N; ++k)
    for (int b = 0; b < 3; ++b)
      dn[k][b] = t.dn[punkt][k][0] * jacobi[1 + b] + t.dn[punkt][k][1] * jacobi[4 + b] + t.dn[punkt][k][2] * jacobi[7 + b];
  return t.gewicht[punkt] * jacobi[0];
}

// The single point of type E_HEXAEDER8_REDUZIERT sees the mean gradients of the element: those at its centre are out of balance
// where faces are warped. Returns the volume, or 0 for an element that is turned inside out anywhere.
double mittlere_ableitungen(const Volumenelement& e, double (*dn)[3]);

// Calls f with the node count as a constant: mit_knotenzahl(e.anzahl, [&]<int N>() { ... });
template <class F>
void mit_knotenzahl(int anzahl, F&& f) {
  switch (anzahl) {
    case 4: return f.template operator()<4>();
    case 6: return f.template operator()<6>();
    case 8: return f.template operator()<8>();
    case 10: return f.template operator()<10>();
    case 15: return f.template operator()<15>();
    case 20: return f.template operator()<20>();
  }
}

}  // namespace korvex
