// Couplings whose levers turn with their nodes, under NONLINEAR STRAIN.
//
//          s          A rigid arm d turns by the rotation vector t of r, as directors do (elements/direktor.h):
//        / d            u(s) = u(r) + R(t) d - d
//      r              Nodes of a distributing coupling turn that of its reference node (couplings/mittelbewegung.h), those of a
//                     solid the beams that it clamps (couplings/balkenreihen.h). A node of a sheet or beam that hangs beside or
//                     above a face turns its own. Cylindrical supports turn as well (couplings/zylinderlager.h).
//
//   hebelarme_drehen(K, b);                        // before schurkomplement(K, b)
//   if (hebelarm_dreht_sich(k)) verschiebung_am_hebelarm(k);
//
// The records of all these have the derivatives of now as factors: the step of an iteration follows them, and whoever needs the
// value itself asks here. Some distributing couplings whose nodes lie on one line keep their arms as they are at rest. What that
// costs of its moment is told at the end of the run.
#pragma once

namespace korvex {

// In place of the couplings behind `davor`, which are those of small ways: a solid's node hangs above a sheet.
void hebel_am_blech_merken(int mpc, int davor);

bool hebelarme_drehen_sich();  // there is one that does
void hebelarme_neu_lesen();    // when all couplings are in order

// A record of model/mpc.h, and the displacement that it stands for. In a transient run also what this step adds to it.
bool hebelarm_dreht_sich(const int* kopplung);
double verschiebung_am_hebelarm(const int* kopplung);
double schritt_am_hebelarm(const int* kopplung);

// In a transient run, behind each step: whoever follows by a rigid arm or in a cylindrical support gets his acceleration from
// those that lead him. From his own way, by the method of Newmark, its error would grow with each turn.
void hebelarme_beschleunigen();

// Both with the system before elimination: b holds what each node is short of balance.
void hebelarme_drehen(double* matrix, const double* b);
void verteilte_momente_messen(const double* b);
void verlorenes_moment_melden();

}  // namespace korvex
