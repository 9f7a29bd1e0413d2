// Which elements, constraints and geometry a selection admits, and which side of its element a display face is.
//
//   elementtypfiltervergleich(e, FILTER_DREIECKE | FILTER_VIERECKE);   // 1 for every shell
//
//   interne_elementnummer_bestimmen(4711);   // 5: element 5; -2: constraint 2; 0: neither
//
// Side f of a solid is the bit 2^(f-1), with the numbers of seitenknoten_bestimmen; everything else has the one side 1.
#pragma once

#include "model/topologie.h"

namespace korvex {

enum Geometriefilter { FILTER_KURVEN = 0x2, FILTER_FLAECHEN = 0x4 };

int elementtypfiltervergleich(int element, int filter);  // a switched-off element passes no filter
int mpctypfiltervergleich(int mpc, int filter);
int geometrietypfiltervergleich(int geometrie, int filter);

// Faces are records of the display list (mesh/oberflaechen.h).
int oberflaechenseite_bestimmen(const int* flaeche);   // the side's number; 0 = the solid has no such side
int oberflaeche_ist_elementseite(const int* flaeche);  // its bit; 1 where no side fits
void element_mit_seite_markieren(const int* flaeche);  // adds the bit to the element's mark; nothing where no side fits
void flaechenelement_markieren(const int* flaeche, bool seiten);  // likewise, or GEWAEHLT for the whole element

int interne_elementnummer_bestimmen(int nummer);  // looks at every element; an element comes before a constraint

}  // namespace korvex
