// Records of the journal whose picture is more than a list of nodes or elements: what a dialog is about to make or change.
//
//   merging 12110        10419 {node, target}      * node ---- * target
//   division 32140       {parts, ...}              the cuts through each element
//
// Each function draws one record, with the pen that its row has set, and reads it only as far as it reaches.
#pragma once

#include "graphics/eintrag.h"

namespace korvex {

void wertanzeige_zeichnen(const Eintrag& e);  // {901, 3, 1 node or 2 element (< 0: constraint), index, value or -1}
void verschmelzung_zeichnen(const Eintrag& e);
void knotenverlegung_zeichnen(const Eintrag& e);     // {12000, n, 1, node, -, ...} or {.., 2, node, x, y, z, ...}
void knotenkinematik_zeichnen(const Eintrag& e);     // 12010: elements at the nodes that move
void knotenverschiebung_zeichnen(const Eintrag& e);  // {12020, n, bits of the coordinates that change, {node, x, y, z} each}
void knoteninfo_zeichnen(const Eintrag& e);          // 15100 to 15109
void knotenabstand_zeichnen(const Eintrag& e);       // {15110, 3, -, a, b}: a line and its length
void knotenanzahl_zeichnen(const Eintrag& e);        // {15120, n, nodes}: how many, in their middle
void knotenachsen_zeichnen(const Eintrag& e);        // {15200, n, {node, normal of the surface} each}
void knotenabstaende_zeichnen(const Eintrag& e);     // {15202, n, node, node or 0, ...}, with either sign
void kopplungswahl_zeichnen(int eintrag);            // 30211 to 30241, with the nodes picked since
void neue_kopplung_zeichnen(const Eintrag& e);       // 30230 and 30240, as mpc_schreiben takes them
void netzfehler_zeichnen(const Eintrag& e);          // 30412
void netzverbindung_zeichnen(const Eintrag& e);      // 30485: couplings between meshes that do not fit
void teilung_zeichnen(const Eintrag& e);             // 32140: where elements are to be cut
void dreieckspaare_zeichnen(const Eintrag& e);       // 32220
void elementachsen_zeichnen(const Eintrag& e);       // {key, n, layer, shells ...}: their local axes
void faserrichtungen_zeichnen(const Eintrag& e);     // {2220, n, layer, shells ...}
void schweissachsen_zeichnen(const Eintrag& e);      // {70113, n, 1, or -1 without the axes, nodes ...}
void hoehen_zeichnen(const Eintrag& e);              // {901010, n, node, height, ...}
void gelaendeband_zeichnen(const Eintrag& e);        // 902020
void gelaendeformen_zeichnen(const Eintrag& e);      // 902031

}  // namespace korvex
