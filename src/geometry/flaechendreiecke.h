// Triangles that show a face: on its surface, and fine enough to look round.
//
//   Flaechendreiecke d;
//   if (ringe_abwickeln(flaeche, sinn, ringe) && flaeche_in_dreiecke_zerlegen(flaeche, sinn, ringe, &d)) ...
//
// Points on the boundary are those of the loops, so that the triangles of a closed body are closed.
#pragma once

#include "geometry/abwicklung.h"

namespace korvex {

struct Flaechendreiecke {
  struct Punkt {
    Vektor ort;
    Flaechenort uv;
  };
  struct Dreieck {
    int rand;      // bits 1, 2 and 4: edges 1-2, 2-3 and 3-1 lie on the boundary
    int punkt[3];  // from 1, counter-clockwise seen from outside
  };
  std::vector<Punkt> punkte;
  std::vector<Dreieck> dreiecke;
};

bool flaeche_in_dreiecke_zerlegen(const Grundflaeche& flaeche, int sinn, std::vector<Randzug> ringe, Flaechendreiecke* ziel);

void dreiecke_umdrehen(Flaechendreiecke& dreiecke);

}  // namespace korvex
