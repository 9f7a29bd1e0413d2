// Joints and distributing couplings that can't turn with their part, under NONLINEAR STRAIN: what they stress there by that.
//
//      s          Where others hold or lead s, small ways may have to do: the lever gets shorter by the cosine of the turn.
//      |          At the end of a run one rigid turn of all its nodes is put into each such equation. What is missing then
//   k1---k2       is what the part has to give. The same where a node has left its circle about a cylindrical support.
#pragma once

namespace korvex {

void drehabweichung_melden();

}  // namespace korvex
