// Links in the graph of the matrix where the elimination of dependent degrees of freedom has values (couplings/schurkomplement.h)
// and the elements have none.
#pragma once

namespace korvex {

void schurgraf_durch_kopplungen_ergaenzen();  // once, when the couplings are in order

}  // namespace korvex
