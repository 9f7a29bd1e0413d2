/*
 * Checks an element edge by edge: an edge is held when one solid at its first node also has its
 * second, so different edges may be held by different solids.
 */
#include "mesh/einbettung.h"

#include <algorithm>

#include "model/element.h"
#include "model/property.h"
#include "model/randbedingungsziele.h"
#include "model/topologie.h"

namespace korvex {

Drehbarkeit drehbarkeit_bestimmen(int element) {
  const Elementgestalt& gestalt = elementgestalt(elementtyp_lesen(element));
  if (!(propertyphysik_lesen(elementproperty_lesen(element)) & PHYSIK_STRUKTUR)) return UNBETEILIGT;
  return gestalt.dimension == 3 ? NICHT_DREHBAR : gestalt.freiheitsgrade == 6 ? DREHBAR : UNBETEILIGT;
}

bool liegt_im_volumen(int element, const Knotenelemente& elemente) {
  const int *knoten = elementknoten_lesen(element), ecken = elementgestalt(elementtyp_lesen(element)).ecken;
  // The modulo closes the ring: with 4 corners, i = 4 pairs corner 4 with corner 1. A line has its
  // one edge tested from both ends.
  for (int i = 1; i <= ecken; ++i) {
    const auto solid_zum_naechsten = [&](int anderes) {
      return drehbarkeit_bestimmen(anderes) == NICHT_DREHBAR &&
             std::ranges::count(zaehlinhalt(elementknoten_lesen(anderes)), knoten[i % ecken + 1]);
    };
    if (std::ranges::none_of(elemente.am_knoten(knoten[i]), solid_zum_naechsten)) return false;
  }
  return true;
}

}  // namespace korvex
