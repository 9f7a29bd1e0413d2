// Contact forces at the nodes: those of all places where bodies touch (contactforces/kontakt), on both bodies.
#pragma once

namespace korvex {

void kontaktkraefte_berechnen();
double kontaktkraft(int freiheitsgrad);  // as computed last

}  // namespace korvex
