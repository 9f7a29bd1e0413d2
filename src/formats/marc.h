// MARC decks: the mesh, with one property for each MARC type of element.
//
//   marcdaten_einlesen("dichtung.dat");   // behind the model at hand; elements of type 75 get the property PSHELL_75
#pragma once

#include <string>

namespace korvex {

int marcdaten_einlesen(const std::string& pfad);  // 1 = read, 0 = the file can't be read

}  // namespace korvex
