// Which nodes belong to one body: by node another one of it, the same for all.
#pragma once

#include <vector>

namespace korvex {

std::vector<int> elementkoerper_bestimmen();      // what elements hold together
std::vector<int> verbundene_koerper_bestimmen();  // and what couplings or glue join, too

}  // namespace korvex
