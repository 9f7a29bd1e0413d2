// Rigid couplings, and the periodic ones of the flow: the records of one constraint each. Where a node lacks a degree of freedom,
// there is nothing to couple.
#pragma once

namespace korvex {

void rbe2_zu_kopplungen_umwandeln(int mpc, int getauschte = 0);  // bits in which the reference node follows its only one
void rbef_translation_zu_kopplungen_umwandeln(int mpc);
void rbef_rotation_zu_kopplungen_umwandeln(int mpc);

// Parts that are joined firmly conduct heat to each other: the dependent nodes of a constraint take the mean temperature of the
// others by weight, where they have one.
void temperaturen_der_mpc_koppeln(int mpc);

}  // namespace korvex
