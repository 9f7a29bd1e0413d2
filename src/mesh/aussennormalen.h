// Where the surface of the solids looks at its nodes.
//
//        ^   ^          const std::vector<Vektor> normalen = viewer_oberflaechennormalen_bestimmen();
//     \  |   |  /       normalen[4711]   // {0, 0, 1}
//      o-o---o-o
//      |  solid |       inside the body, at mid-side nodes and at shells {0, 0, 0}
#pragma once

#include <vector>

#include "model/vektor.h"

namespace korvex {

std::vector<Vektor> viewer_oberflaechennormalen_bestimmen();  // by node, from 1

}  // namespace korvex
