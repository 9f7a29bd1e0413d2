// Supports that are equations between the directions of one node: inclined ones, and cylindrical bearings.
//
//        o──        u1 + c u2 = 0:  the slope pushes with s at u1 and with c s at u2
//      ╱╱╱          s = K du - b in the row of u1, before the elimination takes that row away
//
// What hangs on such a node by other couplings pushes there too, so their rows are kept as well.
//
//   gleichungslager_merken(Amat_lesen(), bvek_lesen());   // before schurkomplement(...); none: the matrix of the last time
//   gleichungslager_bewegen(x);                           // what supports have moved by before the solve
//   gleichungskraefte_bestimmen(zuwachs);                 // the solution, into laufzustand.reaktionen.an_gleichungen
//
// Modes have a mass matrix of its own, and loads and accelerations that come later:
//
//   gleichungslager_masse_merken(Mmat_lesen());           // before schurkomplement(Mmat_lesen(), nullptr)
//   gleichungslager_belasten(f, a);                       // b = f - M a; null: there are none
#pragma once

namespace korvex {

void gleichungslager_merken(const double* matrix, const double* b);
void gleichungslager_masse_merken(const double* matrix);
void gleichungslager_belasten(const double* kraefte, const double* beschleunigung);
void gleichungslager_bewegen(const double* weg);
void gleichungskraefte_bestimmen(const double* loesung);

// By a share of what the supports take of the contacts while x gives way. The matrix is the one that was kept last.
void gleichungskraefte_verringern(double anteil, const double* x);

}  // namespace korvex
