// *NSET and *ELSET, which differ only in what they hold.
#pragma once

#include <string_view>

#include "formats/abaqus_namen.h"
#include "model/nummernkarte.h"
#include "model/sets.h"

namespace korvex {

struct Setkeyword {
  std::string_view keyword, parameter;  // "*NSET", "NSET"
  Decknamen namen;
  Speicherpaar& sets;
  Speicherpaar& mitglieder;  // nodes or elements; their marks are used and left clear
  const Nummernkarte& nummern;
  int meldung;                               // the first of the keyword's own codes
  int (*begleiter)(int mitglied) = nullptr;  // a record that belongs to the set with this one, 0 = none
};

// Calls `gelesen` after each set with its index and the name that the deck gives it.
void abaqussets_einlesen(const Setkeyword& art, void (*gelesen)(int set, std::string_view name) = nullptr);

}  // namespace korvex
