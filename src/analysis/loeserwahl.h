// Which equation solver a run gets, where the deck doesn't say so.
//
//   flow                                               iterative
//   a large solid that its supports hold, in statics   iterative, and direct where that turns out to be faster
//   heat in large parts, alone or in such a solid      the same, unless over time
//   all others                                         direct: only the factor of the matrix knows of a part that can move
#pragma once

namespace korvex {

void loeser_vorbelegen(int physik);  // bits of model/property.h, of the whole model

// How many solves would share a factor in a run that may as well iterate, and 0 in all others. Asked when the couplings stand;
// solver/knotensortierung.h then finds out what the factor costs.
int loesungen_je_faktor();
bool matrix_aendert_sich();  // from solve to solve

}  // namespace korvex
