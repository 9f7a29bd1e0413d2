// The window's icon, from a file of Windows icons.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace korvex {

struct Ikone {
  int breite = 0, hoehe = 0;
  std::vector<std::uint32_t> argb;  // the top row first; empty when there is no icon to be read
};
Ikone ikone_lesen(const std::string& datei);

// Whoever puts a file of this name into the working directory has his own icon, everybody else the one beside the program.
Ikone fensterikone(const std::string& name);

}  // namespace korvex
