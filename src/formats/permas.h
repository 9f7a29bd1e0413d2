// PERMAS models: mesh, sets, isotropic materials, shells and solids.
//
//   permasdaten_einlesen("motor.dato");   // behind the model at hand
#pragma once

#include <string>

namespace korvex {

int permasdaten_einlesen(const std::string& pfad);  // 1 = read, 0 = the file can't be read

}  // namespace korvex
