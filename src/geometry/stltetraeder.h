// Fills the closed parts of the imports' work store with tetrahedra.
//
//   viewer_stldatei_elemente_nachbarelement_bestimmen();
//   viewer_stldatei_elemente_ebene_flaechen(TEILE);
//   const std::vector<int> leere = viewer_stldatei_tetraedervernetzung({.kantenlaenge = 1});
//
//   +-----------+       A shell inside another one is a cavity, a shell in a cavity a body of its own.
//   | ///////// |
//   | /+-----+/ |
//   | /|     |/ |
//   | /+-----+/ |
//   | ///////// |
//   +-----------+
#pragma once

#include <set>
#include <string>
#include <vector>

#include "geometry/stlimport.h"
#include "geometry/stlmodell.h"
#include "geometry/tetgen.h"

namespace korvex {

// Appends new nodes and tetrahedra, which belong to the group of the outer shell. Returns the groups of the bodies that
// stay empty, since they are open or can't be filled, each with its cavities. `voller_ordner`: as in geometry/tetgen.h.
std::vector<int> viewer_stldatei_tetraedervernetzung(const Tetgenschalter& schalter, std::string* voller_ordner = nullptr);

// What the user reads about them, from one filling or several.
struct Leere {
  std::set<std::string> namen = {};
  bool geschlossene = false;  // the surface of one encloses a volume, and yet it can't be filled
  std::string voller_ordner = {};
};
void leere_aufnehmen(Leere& leere, const std::vector<int>& gruppen, const Gruppenname& name);
Importergebnis leere_melden(const Leere& leere);

}  // namespace korvex
