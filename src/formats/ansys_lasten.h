// Components, rigid regions, couplings, equations, supports and loads of an ANSYS archive.
#pragma once

#include "formats/ansys_netz.h"

namespace korvex {

void ansysknotenundelementset_einlesen();                           // CMBLOCK
void ansysrbe_einlesen(const Ansysknotenachsen& achsen);            // CERIG, RBE3, CP and CE
void ansys_randbedingungen_lesen(const Ansysknotenachsen& achsen);  // D and F
void ansysdruecke_einlesen(const Ansyselemente& elemente);          // SFE

}  // namespace korvex
