// Pictures of the 3D view, for files and the clipboard.
#pragma once

#include <string>

namespace korvex {

bool szene_speichern(const std::string& pfad);  // PNG, or TIFF when the path ends so; a message when it fails

}  // namespace korvex
