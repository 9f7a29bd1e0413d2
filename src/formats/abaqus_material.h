// *ORIENTATION, and *MATERIAL with the keywords that follow it.
#pragma once

namespace korvex {

void abaqusorientation_einlesen();
void abaqusmaterial_einlesen();

}  // namespace korvex
