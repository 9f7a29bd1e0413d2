// The computed values of the nodes at the start of a run.
#pragma once

namespace korvex {

int neustartanforderung();  // the place of *RESTART among the requests, 0 = none
void berechnungsgroessen_einlesen();

}  // namespace korvex
