// The global matrix of the run as plain arrays (solver/fronten.h), and its product with a vector.
//
//   Gesamtmatrix m = gesamtmatrix_beschreiben(Amat_lesen());
//   matrix_mal_vektor(m.matrix, 1, m.matrix.graf.knoten, -1, x, b);   // b -= A x
#pragma once

#include <vector>

#include "model/knoten.h"
#include "solver/fronten.h"

namespace korvex {

struct Gesamtmatrix {
  std::vector<int> freiheitsgrad;
  std::vector<int> physik;           // by node
  std::vector<char> fest, diagonal;  // `fest` includes the nodes that another process sends
  Blockmatrix matrix;                // points into these, the graph and the values

  bool struktur(int knoten) const { return physik[knoten] & STRUKTURKNOTEN; }

  Gesamtmatrix() = default;
  Gesamtmatrix(Gesamtmatrix&&) = default;
  Gesamtmatrix& operator=(Gesamtmatrix&&) = default;
};

Gesamtmatrix gesamtmatrix_beschreiben(const double* werte);
void auf_felder_zeigen(Gesamtmatrix& m, int knoten, const double* werte);  // those of the run, when `physik` and the like stand
void fixierungen_uebernehmen(Gesamtmatrix& m);                             // anew from the nodes

// Values of the block between two nodes, or of a node's own.
int blockwerte(const Blockmatrix& m, int i, int k);

// y += s A x for the rows of nodes von to bis, fixed degrees of freedom like all others.
void matrix_mal_vektor(const Blockmatrix& m, int von, int bis, double s, const double* x, double* y);

// Y += A X for columns one behind the other. The matrix is read but once.
void matrix_mal_vektoren(const Blockmatrix& m, int spalten, const double* x, double* y);

// The same where the block of (k, i) is minus that of (i, k): what a flow carries from node to node.
void schiefmatrix_mal_vektor(const Blockmatrix& m, int von, int bis, double s, const double* x, double* y);

// Offered, and not called yet.

// Makes the diagonal 1 where unknowns differ by many orders: S A S with S = 1 / sqrt(A_dd), and S b. The solution of that
// system is s[d] * x[d], with the result s. What is fixed, or has no positive value on the diagonal, stays as it is.
std::vector<double> matrix_skalieren(const Blockmatrix& m, double* werte, double* b);

}  // namespace korvex
