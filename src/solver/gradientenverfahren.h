// Conjugate gradients on the global system, and the products with the global matrix.
//
//   unvollstaendige_ldlt_zerlegung(K);     // slot 91 = 1; with slot 91 = 2 ldlt_zerlegung(K)
//   konjugiertes_gradientenverfahren(K);   // right-hand side: first vector of bvek; solution: second
//
// With the direct factor one step is the solution, and no more is taken. With the incomplete factor slots 307 to 309 bound
// the iterations. Flow velocities, pressure, turbulence, temperature and structure have step lengths of their own. The result
// does not depend on the number of threads or processes.
//
// What a flow carries along is not symmetric: (K + S) x = b with S in the same layout, the block of (k, i) minus that of (i, k).
//
//   transportgleichungen_loesen(K, S);     // BiCGStab, with the factor of K
//
//   schrittloesung_pruefen();      // after the last solve of a time step: an error where it is not solved at all
//   ungenaue_loesungen_melden();   // at the end of the run: one warning where iterations ran out shortly before the goal
//
// A matrix is given as its values, in the layout of the graph: Amat_lesen(), Mmat_lesen() or an array like them.
#pragma once

namespace korvex {

void konjugiertes_gradientenverfahren(double* matrix);  // as before when it is done

bool nach_norm_beenden();     // the deck gives a tolerance
bool selbst_gewaehlt();       // the program chose to iterate, and the direct solver may take over
bool iterieren_aufgegeben();  // it should: the iterations have ended without a solution, or would take longer than a factor

void transportgleichungen_loesen(double* matrix, const double* schief);

// The same for the pressure of a flow, whose right-hand side is 0 everywhere else. Beside a structure both are solved together;
// else it has a matrix of its own, with one row a node and a factor that process 1 uses alone.
void druckgleichung_loesen(double* matrix);

// What every process does of these with the incomplete factor: the first vector as right-hand side, room for four more behind it.
struct Loesungsbericht {
  int iterationen = 0;
  double norm = 0;
  double verfehlt = 0;  // accuracy where the iterations were used up, else 0
};
Loesungsbericht gemeinsam_iterieren(double* vektoren);
Loesungsbericht gemeinsam_transportieren(double* vektoren, const double* schief);

void schrittloesung_pruefen();
void ungenaue_loesungen_melden();

// b -= A x, and b -= (A + S) x, for the rows of this process. Returns the solver of the run.
int bvek_minus_Amat_mal_xvek(const double* matrix, double* b, const double* x, const double* schief = nullptr);

}  // namespace korvex
