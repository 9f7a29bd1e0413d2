// Points moved, turned and mirrored: what the dialogs for nodes and elements ask for, and what their previews show.
//
//   const float drehung[] = {90, 0, 0, 0, 0, 0, 1};                       // degrees, a point of the axis, its direction
//   knoten_verschieben_drehen_spiegeln(DREHEN, drehung, {1, 0, 0});       // {0, 1, 0}
//   knoten_verschieben_drehen_spiegeln(DREHEN, drehung, {1, 0, 0}, 2);    // {-1, 0, 0}: twice as far
#pragma once

#include "model/vektor.h"

namespace korvex {

enum Bewegungsart {
  VERSCHIEBEN = 1,  // {dx, dy, dz}
  DREHEN = 2,       // {degrees, point of the axis, direction}, by the right hand
  SPIEGELN = 3      // {normal, distance of the plane from the origin}
};

// An axis or a normal without length leaves the point where it is. A mirror knows no multiples.
Vektor knoten_verschieben_drehen_spiegeln(Bewegungsart art, const float* werte, const Vektor& p, double vielfaches = 1);

}  // namespace korvex
