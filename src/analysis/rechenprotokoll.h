// The iterations of a computation in the run log and on the console, and matrices for those who look for an error.
#pragma once

#include <string>

#include "analysis/iteration.h"

namespace korvex {

void rechenbeginn_protokollieren();
void protokoll_berechnung(int iteration, float zeit, Iterationsbericht& bericht);  // scales the flow values

// The part of each physics in it (analysis/physik.h).
std::string strukturprotokoll(const Iterationsbericht& bericht, bool konsole);
std::string waermeprotokoll(const Iterationsbericht& bericht, bool konsole);
std::string stroemungsprotokoll(const Iterationsbericht& bericht, bool konsole);

// Matrix and vector of an element, and those of the whole system, as far as the deck asked for them.
bool elementausgabe_verlangt();
void elementsystem_ausgeben(int element, int freiheitsgrade, const double* matrix, const double* vektor);
void gesamtsystem_ausgeben();

}  // namespace korvex
