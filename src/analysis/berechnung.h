// One batch run, from the keyword deck to the closed run log.
#pragma once

namespace korvex {

int standard_berechnung();  // exit status: 0 = the run ended without an error

}  // namespace korvex
