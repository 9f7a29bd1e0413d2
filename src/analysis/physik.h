// The kinds of physics that a run can compute. The analysis loop, the assembly and the update know nothing else of them:
//
//   for (const Physik* p : physiken) ...
//
// Every kind owns a run of neighbouring degrees of freedom in the nodes that carry its bit, and is asked for these alone:
//
//   u  v  w  T     a node of a warm solid: the structure has the first three, heat the last
//   \_____/  |
//
// A new kind is a file with its row, and a line in physik.cpp. What it has to remember stands in model/laufzustand.h.
#pragma once

#include <span>
#include <string>

#include "analysis/iteration.h"

namespace korvex {

struct Anteil {
  int erster, anzahl;  // of the degrees of freedom of a node, from 0
};

struct Physik {
  int knotenbit;  // of model/knoten.h

  // Degrees of freedom: those of a node, and how many of them an element of this type has at each of its nodes; 0 = none.
  Anteil (*am_knoten)(int knoten);
  int (*am_element)(int elementtyp);

  // Element system, n x n with n = nodes x am_element, and K du = f. `vorbereiten` runs alone before each assembly, the system
  // is asked for from any thread. M is null where the run keeps no mass matrix.
  void (*vorbereiten)();
  void (*elementsystem)(int element, double* K, double* M, double* f);

  // What a flow carries along: M is no mass then, but the skew part S of (K + S) du = f, and null in runs without a flow; or the
  // capacity of heat whose matrix stays (analysis/bleibende_matrix.h).
  bool stroemt;

  // What is known of x before the system is solved, and goes to the right-hand side as b - K x: prescribed increments; or, where
  // the element system holds no inner forces, the values themselves. x is 0 before; true when something is in it.
  bool (*vorgaben)(double* x);

  // Update: the increments of the node's share into its values. Afterwards, whether what came out can be.
  void (*aktualisieren)(int knoten, const double* x, Iterationsbericht& bericht);
  bool (*pruefen)(const Iterationsbericht& bericht);

  // History: the step is over, its values become those of the last step. Only in transient runs.
  void (*verlauf)(int knoten);

  // Whether a run, static or transient, may end with the state that its last step has reached, at rest or not. False with an
  // error in the log.
  bool (*ende_pruefen)(bool ruht);

  // Its part of the log of an iteration; the console words it a little differently.
  std::string (*protokoll)(const Iterationsbericht& bericht, bool konsole);
};

extern const std::span<const Physik* const> physiken;

extern const Physik strukturphysik;    // analysis/strukturphysik.cpp
extern const Physik stroemungsphysik;  // analysis/stroemungsphysik.cpp
extern const Physik waermephysik;      // analysis/waermephysik.cpp

}  // namespace korvex
