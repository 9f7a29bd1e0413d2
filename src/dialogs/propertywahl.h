// The property of elements that a dialog makes: an existing one from a combo box, or the name of a new one.
//
//   Property: [BLECH          v]         the box offers what fits the elements, and "neue Property"
//             [neuer Name______]         which opens an entry in its place
//
//   constexpr int typen[] = {PROPERTY_SOLID};
//   constexpr Propertywahl wahl = {"CX_ElementtetraederProperty", "EY_ElementtetraederProperty", typen};
//   viewer_elementproperty_in_combobox_eintragen(wahl);                 // when the dialog opens, and after an OK
//   propertywahl_geaendert(wahl);                                       // after a choice in the box
//   const std::vector<int> verweis = viewer_property_bestimmen(wahl);   // empty: refused with a message
#pragma once

#include <span>
#include <vector>

#include "viewer/sprache.h"

namespace korvex {

struct Propertywahl {
  Text box, eingabe;           // without an entry there is no new property
  std::span<const int> typen;  // of the properties that fit; none: all fit
};

// Shows this property, or the first that fits.
void viewer_elementproperty_in_combobox_eintragen(const Propertywahl& wahl, int gezeigte = 0);
void property_erfragen(const Propertywahl& wahl);  // "Property waehlen" in place of one
void propertywahl_geaendert(const Propertywahl& wahl);

// As journal records end with it: an index, or a packed name with a negative word count, which property_anlegen resolves.
std::vector<int> viewer_property_bestimmen(const Propertywahl& wahl);
std::vector<int> gezeigte_property(const Propertywahl& wahl);  // likewise, but empty without a message

// OK of a dialog that makes elements with it: they join the model, and the box shows their property. Returns 1.
int zuwachs_uebernehmen(const Propertywahl& wahl);

}  // namespace korvex
