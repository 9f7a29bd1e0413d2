// ANSYS archives: single commands, and blocks of numbers in fixed columns.
//
//   ansysdaten_einlesen("traeger.cdb");                    // behind the model at hand
//   if (!ansysdaten_schreiben("traeger.cdb", 1)) ...       // the old "traeger.cdb", if any, is untouched
//
// Mode 1 writes blocks, and everything that the format can hold. Mode 0 writes commands: mesh, materials, thicknesses and
// rigid regions.
#pragma once

#include <string>

namespace korvex {

int ansysdaten_einlesen(const std::string& pfad);              // 1 = read, 0 = the file can't be read
int ansysdaten_schreiben(const std::string& pfad, int modus);  // 1 = written

}  // namespace korvex
