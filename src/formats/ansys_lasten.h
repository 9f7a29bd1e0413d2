// Components, rigid regions, couplings, equations, supports and loads of an ANSYS archive.
#pragma once

#include <utility>
#include <vector>

#include "formats/ansys_befehle.h"
#include "formats/ansys_netz.h"

namespace korvex {

void ansysknotenundelementset_einlesen();  // CMBLOCK

// CERIG, RBE3, CP and CE. The other program knows a distributing coupling only as equations, one for each direction; with
// RBE3_AUS_GLEICHUNGEN three in a row over the same nodes become one again, whose nodes have equal weights.
enum Rbemodus { RBE_WIE_GESCHRIEBEN = 0, RBE3_AUS_GLEICHUNGEN = 0x2 };
void ansysrbe_einlesen(const Ansysknotenachsen& achsen, Rbemodus modus = RBE_WIE_GESCHRIEBEN);

// Where each load case ends, and its amplitude; without cases every load has none.
struct Ansyslastfaelle {
  std::vector<std::pair<int, int>> enden = {};  // line of LSWRITE, amplitude
  int amplitude(const Ansysbefehl& befehl) const;
};
Ansyslastfaelle ansyslastfaelle_einlesen();
void ansys_randbedingungen_lesen(const Ansysknotenachsen& achsen, const Ansyslastfaelle& faelle);  // D, F and BF
void ansysdruecke_einlesen(const Ansyselemente& elemente, const Ansyslastfaelle& faelle);          // SFE

}  // namespace korvex
