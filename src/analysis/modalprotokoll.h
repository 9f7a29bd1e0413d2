// What the modal analyses write to the log and the console.
#pragma once

#include "analysis/eigenwerte.h"

namespace korvex {

void modalraum_beginn_protokollieren();
void eigenwerte_protokollieren(const Eigenformen& formen);

}  // namespace korvex
