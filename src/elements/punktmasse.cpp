/*
 * Fills the 3 x 3 matrices of one node, with zeros but for the mass on the diagonal.
 */
#include "elements/punktmasse.h"

#include <algorithm>

#include "model/element.h"
#include "model/property.h"
#include "model/text.h"

namespace korvex {

// Without values, or with werte[0] not positive, the mass is 0.
double punktmasse_lesen(int property) {
  const int* werte = propertywerte_lesen(property);
  return werte && werte[0] > 0 ? i2f(werte + 1) : 0;
}

void massenelement_steifigkeit(int, double* matrix, double* vektor) {
  std::fill_n(matrix, 9, 0.);
  std::fill_n(vektor, 3, 0.);
}

void massenelement_masse(int element, double* matrix) {
  std::fill_n(matrix, 9, 0.);
  matrix[0] = matrix[4] = matrix[8] = punktmasse_lesen(elementproperty_lesen(element));
}

}  // namespace korvex
