// Contact forces at the nodes: each slave's force along the face's normal, and its share against every face corner.
#pragma once

namespace korvex {

void kontaktkraefte_berechnen();
double kontaktkraft(int freiheitsgrad);  // as computed last

}  // namespace korvex
