// Records of the journal about elements that are to be generated and bring their own points.
//
//   joint 30910      P4-----P3        thick joint 30920: the same, as thick as its second word tells, about the
//                   /|     /|         middle of the edges P1-P5, P2-P6 ...
//                  P1-----P2|
//                  |P8----|P7
//                  P5-----P6
//
// Each function draws one record with the pen that its row has set.
#pragma once

#include "graphics/eintrag.h"

namespace korvex {

void freiformnetz_zeichnen(const Eintrag& e);            // 30810 and 30820
void linienelemente_zeichnen(const Eintrag& e);          // 30830
void fugen_zeichnen(const Eintrag& e);                   // 30910 to 30940
void periodische_kopplungen_zeichnen(const Eintrag& e);  // 31010 translations, 31020 rotations
void groessere_dreiecke_zeichnen(const Eintrag& e);      // {32160, n, words, triangles, words ..., {-, three nodes} each}

}  // namespace korvex
