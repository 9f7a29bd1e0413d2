// Analyses with the natural modes of the structure.
#pragma once

namespace korvex {

int modalanalyse();  // the error count

}  // namespace korvex
