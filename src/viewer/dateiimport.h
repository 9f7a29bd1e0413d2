// The dialogs that mesh a file: facets of an STL file, and bodies of a CAD file.
//
//   if (importdialog_oeffnen("halter.step")) return true;   // it is open, and its button reads this file
#pragma once

#include <string>

namespace korvex {

// False when the ending is that of a model. Nothing is read before the user has said how.
bool importdialog_oeffnen(const std::string& pfad);

}  // namespace korvex
