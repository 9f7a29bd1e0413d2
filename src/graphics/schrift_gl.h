// The texts of a drawing list in OpenGL. A text stands upright at whole pixels, as near to the eye as its place, and is missing
// when that place is outside the view.
//
//   schriftbild_laden();                  // once for each context
//   schriften_zeichnen(liste.texte);      // under the matrices and the depth rule at hand; changes the matrices
#pragma once

#include <span>

#include "graphics/zeichenliste.h"

namespace korvex {

void schriftbild_laden();
void schriften_zeichnen(std::span<const Schriftzug> texte);

}  // namespace korvex
