// Stored pictures of results: arrows at nodes, coloured lines and flat faces, drawn over the model by the bits of slot 637.
//
//   {7, 10, scale, node, x, y, z, colour}                      the longest arrow has the length of its scale
//   {n, 20, 10 x width + flags, node, x, y, z, colour, ...}    a line through points; colour 0 ends it, another one follows
//   {n, 30, -, corners, x, y, z, ..., corners, ...}            faces
//
// A colour is a word 0xBBGGRR.
#pragma once

namespace korvex {

enum Ergebnisformtyp { FORM_PFEIL = 10, FORM_LINIE = 20, FORM_FLAECHEN = 30 };
enum Ergebnisformbit { ZEIGE_PFEILE = 2, ZEIGE_LINIEN = 4, ZEIGE_FLAECHEN = 8 };
enum Linienmerkmal { LINIE_FARBIG = 1, LINIE_MIT_PUNKT = 2 };

void Ergebnisdarstellung_zeichnen();
void ergebnislinie_zeichnen(int darstellung);  // a stored line, or several, with the current pen

}  // namespace korvex
