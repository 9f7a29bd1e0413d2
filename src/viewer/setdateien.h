// Sets to text files and back: "Halter.kno" becomes the node set "Halter", or "Halter_Kopie(1)" when there is one.
#pragma once

#include <span>
#include <string>

#include "model/sets.h"
#include "viewer/strukturbaum.h"

namespace korvex {

// A new set in store and tree, from a file or a dialog.
void set_anlegen(Speicherart sets, Baumgruppe gruppe, const std::string& name, std::span<const int> mitglieder);

void viewer_knotenset_exportieren(Text set);
void viewer_elementset_exportieren(Text set);
void viewer_knotenset_importieren();
void viewer_elementset_importieren();

}  // namespace korvex
