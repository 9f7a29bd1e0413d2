// *ELEMENT and *ELSET, and what other readers need of them.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace korvex {

void abaquselement_einlesen();  // builds interne_elementnummer
void abaquselementset_einlesen();

std::string_view elementtyp_im_deck(int typ);  // E_VIERECK8 is "S8R"; empty for what is no element type

// 1: a property of this kind cannot carry the element type; both names are then set for the message.
int kontrolle_ob_elementtyp_zur_property_passt(int typ, int property, std::string& typname, std::string& sectionname);

// A face of the deck as faces of the store, where tetrahedra that were inside out are turned and pyramids split. Further parts of
// a pyramid have none: the first one gives them all.
struct Elementflaeche {
  int element, seite;
  bool operator==(const Elementflaeche&) const = default;
};
std::vector<Elementflaeche> gespeicherte_seiten(int element, int seite);
int seitenzahl_im_deck(int element);

}  // namespace korvex
