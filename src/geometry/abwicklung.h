// Lays the loops of a face into the plane of its surface's parameters, where they enclose it.
//
//      _______             u = 0        u = 2
//     (_______)             o------------o       A cylinder between two circles is cut open from one to the other; both
//     |       |      ->     |            |       sides of the cut have the same points. A loop around a tip ends there.
//     |_______|             |            |       Holes go where the face is, whole turns away.
//     (_______)             o------------o       Where holes leave no straight way, the cut runs from hole to hole.
//
// A loop that runs the wrong way round is a hole in all of a closed surface: of a ball, an egg or a ring.
//
//   std::vector<Randzug> ringe = ringe_bilden(...);         // geometry/kantenteilung.h
//   if (ringe_abwickeln(flaeche, sinn, ringe)) ...          // every point has its (u, v); the outer loop comes first
//   schnitte_teilen(flaeche, ringe, [](const Flaechenort& a, const Flaechenort& b) { return 3; });
#pragma once

#include "geometry/kantenteilung.h"

namespace korvex {

// `sinn` is 1 when the face lies on the left of its loops as (u, v) shows them, else -1.
bool ringe_abwickeln(const Grundflaeche& flaeche, int sinn, std::vector<Randzug>& ringe);

// Divides cuts into as many parts as the function says. New points have negative numbers.
void schnitte_teilen(const Grundflaeche& flaeche, std::vector<Randzug>& ringe,
                     const std::function<int(const Flaechenort& von, const Flaechenort& bis)>& teile);

double ringinhalt(const Randzug& ring);  // in the plane, positive when it runs counter-clockwise

}  // namespace korvex
