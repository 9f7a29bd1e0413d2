// Several result files of one model become one whose time runs on.
//
//   ergebnisdateien_verbinden({"anlauf.bof", "betrieb.bof"}, "alles.bof");
//
//   anlauf.bof    0.1  0.2             alles.bof   0.1  0.2  0.3  0.4
//   betrieb.bof             0.1  0.2
//
// Modes and random responses among them keep their frequency.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace korvex {

// Displacements and stresses are taken over. "": done, else the file that has no results or, for the target's own path,
// could not be written; then an old one still stands. The new file is whole when all others are, see bof_vollstaendig.
std::string ergebnisdateien_verbinden(const std::vector<std::string>& quellen, const std::string& ziel);
bool ergebnisse_verbunden();  // the open file has come so

}  // namespace korvex
