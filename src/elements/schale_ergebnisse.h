// Strains and stresses on a face of a shell layer, for shells and for solids computed as shells.
//
//   Schalenpunkt p;
//   Flaechenwerte w;
//   flaechenwerte_bestimmen(e, feld, {art, punkt, schicht, 1}, &p, &w);   // 1: the top face; in the frame p.e1, p.e2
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

int flaechenwerte_bestimmen(const Schalenelement& e, const Plastizitaetsfeld& feld, const Schalenstelle& stelle, Schalenpunkt* p,
                            Flaechenwerte* werte);  // 0 = no such layer

}  // namespace korvex
