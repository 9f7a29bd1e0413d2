// Sets to text files and back: "Halter.kno" becomes the node set "Halter", or "Halter_Kopie(1)" when there is one.
#pragma once

#include "viewer/sprache.h"

namespace korvex {

void viewer_knotenset_exportieren(Text set);
void viewer_elementset_exportieren(Text set);
void viewer_knotenset_importieren();
void viewer_elementset_importieren();

}  // namespace korvex
