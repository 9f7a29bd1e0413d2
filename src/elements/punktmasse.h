// The point mass (E_PUNKTMASSE): no stiffness, the mass in each of the three directions.
#pragma once

namespace korvex {

double punktmasse_lesen(int property);
void massenelement_steifigkeit(int element, double* matrix, double* vektor);
void massenelement_masse(int element, double* matrix);

}  // namespace korvex
