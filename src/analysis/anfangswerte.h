// The computed values of the nodes at the start of a run.
#pragma once

namespace korvex {

void berechnungsgroessen_einlesen();

}  // namespace korvex
