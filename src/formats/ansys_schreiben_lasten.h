// The parts of an ANSYS archive that follow the elements.
#pragma once

#include <functional>
#include <vector>

#include "formats/ansys_ausgabe.h"

namespace korvex {

void ansysknotenundelementeset_schreiben(Ansysausgabe& a);
void ansysrbe_schreiben(Ansysausgabe& a);  // leaves the weights of distributing couplings divided by their sum

// The node numbers of an element as it has been written.
using Elementknoten = std::function<std::vector<int>(int element)>;
void ansysrandbedingungen_schreiben(Ansysausgabe& a, const Elementknoten& elementknoten);

}  // namespace korvex
