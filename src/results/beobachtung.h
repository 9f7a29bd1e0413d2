// Quantities whose course is followed while a run goes on: a text file for each beside the
// result file, with one row per time step.
//
//    **** Knotennummer: 4711, Verschiebungen
//             Zeit,            u,            v,            w
//      1.0000e-001,   2.5000e-003,  ...
#pragma once

#include <vector>

namespace korvex {

// *OBSERVATION. Rows are written by the output of the run (ergebnisausgabe.h), whose node stresses they share.
int beobachtungsknoten_initialisieren();  // new files with their heads; the number of requests in the store
void beobachtungsknoten_schreiben();
std::vector<int> beobachtete_spannungsknoten();  // which node stresses it needs

// The force of a flow on marked walls: OBSERVATION_WALL_PRESSURE_FORCE.dat.
void stroemung_wanddruckkraft_initialisieren();
void stroemung_wanddruckkraft_schreiben();

}  // namespace korvex
