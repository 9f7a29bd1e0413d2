// The parts of an ANSYS archive that follow the elements.
#pragma once

#include "formats/ansys_ausgabe.h"

namespace korvex {

void ansysknotenundelementeset_schreiben(Ansysausgabe& a);
void ansysrbe_schreiben(Ansysausgabe& a);  // leaves the weights of distributing couplings divided by their sum
void ansysrandbedingungen_schreiben(Ansysausgabe& a);

}  // namespace korvex
