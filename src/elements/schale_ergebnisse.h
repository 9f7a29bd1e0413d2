// Strains and stresses on a face of a shell layer, for shells and for solids computed as shells.
//
//   Schalenauswertung a = {e, feld, modenweg_bestimmen(e, feld)};    // once for all places of the element
//   Schalenpunkt p;
//   Flaechenwerte w;
//   flaechenwerte_bestimmen(a, {art, punkt, schicht, 1}, &p, &w);    // 1: the top face; in the frame p.e1, p.e2
#pragma once

#include "elements/schale_system.h"

namespace korvex {

struct Schalenstelle {
  int art, punkt;  // output point: 1 centroid, 2 node of the surface, 3 integration point; from 1
  int schicht;     // from 0
  int seite;       // -1 bottom face of the layer, 1 top, 0 its middle
};

struct Flaechenwerte {
  double dehnung[5], spannung[5];  // xx, yy, xy, xz, yz; with large strains true stresses, in axes that turn with the surface
};

struct Schalenauswertung {
  const Schalenelement& e;
  Plastizitaetsfeld feld;
  Modenweg moden;

  // What the integration points bear where it was asked for last: the next place there needs them as well.
  int schicht = -1, seite = 0;
  Flaechenwerte punkte[4] = {};
};
int flaechenwerte_bestimmen(Schalenauswertung& a, const Schalenstelle& stelle, Schalenpunkt* p,
                            Flaechenwerte* werte);  // 0 = no such layer

}  // namespace korvex
