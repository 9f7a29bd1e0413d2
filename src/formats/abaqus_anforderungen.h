// What a run shall write: *NODE FILE, *NODE PRINT, *EL FILE, *EL PRINT, *OBSERVATION, *RESTART, *ELEMENT MATRIX OUTPUT;
// and *TEXTURE with *TEXEL.
//
//   *NODE FILE, NSET=TOP       a request of type 1 for the set TOP: displacements and reactions
//   U, RF
#pragma once

namespace korvex {

void abaqusergebnis_einlesen();
void abaqustexture_einlesen();

int schalen_ergebnis_existieren();  // 1 when the model holds a shell

}  // namespace korvex
