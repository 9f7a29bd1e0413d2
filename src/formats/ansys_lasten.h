// Components, rigid regions, couplings, equations, supports and loads of an ANSYS archive.
#pragma once

namespace korvex {

void ansysknotenundelementset_einlesen();  // CMBLOCK
void ansysrbe_einlesen();                  // CERIG, RBE3, CP and CE
void ansys_randbedingungen_lesen();        // D and F

}  // namespace korvex
