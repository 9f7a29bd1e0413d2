// Joints and distributing couplings that can't turn with their part, under NONLINEAR STRAIN: what they stress there by that.
//
//      s          Turned as a rigid body, a joint leaves s where it was seen from the face. Where others hold or lead s, small
//      |          ways may have to do, and the lever gets shorter by the cosine of the turn. At the end of a run is computed
//   k1---k2       how far s is from its place.
#pragma once

namespace korvex {

void drehabweichung_melden();

}  // namespace korvex
