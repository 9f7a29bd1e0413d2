// Which physics each node carries, and its degrees of freedom.
//
//   shell (6) ── node ── solid (3)      the node gets 6
//
// Afterwards the nodes have consecutive global degrees of freedom: ersterknotenfreiheitsgrad(1) == 1.
#pragma once

namespace korvex {

void knotenphysik_und_knotenfreiheitsgrade_bestimmen();
void temperatur_optimierung_zuordnen();  // fields for temperatures and design densities
void komega_wandabstand_bestimmen();     // distance of every flow node to the next wall, for turbulence

}  // namespace korvex
