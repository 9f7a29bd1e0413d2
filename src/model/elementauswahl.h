// Which elements, constraints and geometry a selection admits, and which side of its element a display face is.
//
//   elementtypfiltervergleich(e, FILTER_DREIECKE | FILTER_VIERECKE);   // 1 for every shell
//
//   interne_elementnummer_bestimmen(4711);   // 5: element 5; -2: constraint 2; 0: neither
//
// Side f of a solid is the bit 2^(f-1), with the numbers of seitenknoten_bestimmen; everything else has the one side 1.
#pragma once

namespace korvex {

enum Elementfilter {
  FILTER_DREIECKE = 0x1,
  FILTER_VIERECKE = 0x2,
  FILTER_TETRAEDER = 0x4,
  FILTER_KEILE = 0x8,
  FILTER_HEXAEDER = 0x10,
  FILTER_STAEBE = 0x20,
  FILTER_BALKEN = 0x40,
  FILTER_RBE2 = 0x80,
  FILTER_RBE3 = 0x100,
  FILTER_KOPPLUNGEN = 0x200,  // of translations and rotations
  FILTER_PYRAMIDEN = 0x2000,
  FILTER_MASSEN = 0x4000,

  FILTER_MIT_FLAECHEN = FILTER_DREIECKE | FILTER_VIERECKE | FILTER_TETRAEDER | FILTER_KEILE | FILTER_HEXAEDER | FILTER_PYRAMIDEN,
  FILTER_MIT_GEWICHT = FILTER_MIT_FLAECHEN | FILTER_STAEBE | FILTER_BALKEN | FILTER_MASSEN
};

enum Geometriefilter { FILTER_KURVEN = 0x2, FILTER_FLAECHEN = 0x4 };

int elementtypfiltervergleich(int element, int filter);  // a switched-off element passes no filter
int mpctypfiltervergleich(int mpc, int filter);
int geometrietypfiltervergleich(int geometrie, int filter);

// Faces are records of the display list (model/oberflaechen.h).
int oberflaechenseite_bestimmen(const int* flaeche);   // the side's number; 0 = the solid has no such side
int oberflaeche_ist_elementseite(const int* flaeche);  // its bit; 1 where no side fits
void element_mit_seite_markieren(const int* flaeche);  // adds the bit to the element's mark; nothing where no side fits

int interne_elementnummer_bestimmen(int nummer);  // looks at every element; an element comes before a constraint

}  // namespace korvex
