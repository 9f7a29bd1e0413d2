/*
 * Holds the state of the run and empties it whole before the next.
 */
#include "model/laufzustand.h"

namespace korvex {

Laufzustand laufzustand;

void lauf_beginnen() { laufzustand = {}; }

}  // namespace korvex
