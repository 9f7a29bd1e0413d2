// The dialogs that mesh a file: facets of an STL file, and bodies of a CAD file.
//
//   if (importdialog_oeffnen("halter.step")) return true;   // it is open, and its button reads this file
#pragma once

#include <string>

namespace korvex {

bool wird_vernetzt(const std::string& pfad);  // by its ending: a file of geometry, not of a model

// False when there is none for this file. Nothing is read before the user has said how.
bool importdialog_oeffnen(const std::string& pfad);

}  // namespace korvex
