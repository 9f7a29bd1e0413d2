// Components, rigid regions, couplings, equations, supports and loads of an ANSYS archive.
#pragma once

#include <utility>
#include <vector>

#include "formats/ansys_befehle.h"
#include "formats/ansys_netz.h"

namespace korvex {

void ansysknotenundelementset_einlesen();                 // CMBLOCK
void ansysrbe_einlesen(const Ansysknotenachsen& achsen);  // CERIG, RBE3, CP and CE

// Where each load case ends, and its amplitude; without cases every load has none.
struct Ansyslastfaelle {
  std::vector<std::pair<int, int>> enden = {};  // line of LSWRITE, amplitude
  int amplitude(const Ansysbefehl& befehl) const;
};
Ansyslastfaelle ansyslastfaelle_einlesen();
void ansys_randbedingungen_lesen(const Ansysknotenachsen& achsen, const Ansyslastfaelle& faelle);  // D and F
void ansysdruecke_einlesen(const Ansyselemente& elemente, const Ansyslastfaelle& faelle);          // SFE

}  // namespace korvex
