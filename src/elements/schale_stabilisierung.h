// Keeps shells with one integration point from the motions that this point cannot see.
//
// A quadrilateral (E_VIERECK4_REDUZIERT) has six of them: its nodes move, or its directors turn, in the pattern + - + - along e1
// or e2, and the transverse shear differs between opposite edges. A triangle (E_DREIECK3_REDUZIERT) has one, a swirl of its
// directors. They are strains like the others (schale_punkt.h), products of two vectors of the current shape, so a turn of the
// element feels nothing, and a membrane strain or curvature that is the same everywhere has no part in them.
#pragma once

#include "elements/schale_punkt.h"
#include "elements/schale_schnitt.h"

namespace korvex {

constexpr int sanduhrdehnungen = 6;  // 0-1 membrane, 2-3 bending, 4-5 shear; a triangle has only the shear 4

struct Sanduhr {
  double gamma[4];     // share of each node in the pattern, cleared of what is linear in space
  double schub[4][2];  // share of each edge's shear strain
  double steifigkeit[sanduhrdehnungen][sanduhrdehnungen];
};

// mitte: the element's single point; schnitt: the section there.
void reese_wriggers_schalenstabilisierung(const Schalenelement& e, const Schalenpunkt& mitte, const Schalenschnitt& schnitt,
                                          Sanduhr* sanduhr);

template <int N>
void sanduhrzeilen(const Sanduhr& s, const Schalenpunkt& mitte, const double* lage, double* zeilen, int schritt, int direktor) {
  double* schub[] = {zeilen + 4 * schritt, zeilen + 5 * schritt};
  for (int b = 0; b < 2; ++b) {
    double *membran = zeilen + b * schritt, *biegung = zeilen + (2 + b) * schritt;
    double x = 0, d = 0, muster_x = 0, muster_d = 0;
    for (int k = 0; k < N; ++k) {
      x += mitte.dn[k][b] * lage[k], d += mitte.dn[k][b] * lage[N + k];
      muster_x += s.gamma[k] * lage[k], muster_d += s.gamma[k] * lage[N + k];
    }
    for (int k = 0; k < N; ++k) {
      membran[k] = s.gamma[k] * x + mitte.dn[k][b] * muster_x;
      membran[direktor + k] = 0;
      biegung[k] = s.gamma[k] * d + mitte.dn[k][b] * muster_d;
      biegung[direktor + k] = membran[k];
      schub[b][k] = schub[b][direktor + k] = 0;
    }
  }
  for (int i = 0; i < N; ++i) schubzeilen<N>(mitte.ansatz->schub[i], s.schub[i], lage, schub, direktor);
}

}  // namespace korvex
