// Is a model from a file sound enough to work with?
//
//   if (const std::string fehler = modellfehler_bestimmen(); !fehler.empty()) debug(fehler);   // "Element 17 ist unvollstaendig"
#pragma once

#include <string>

namespace korvex {

// The first record of the saved stores that is cut short, or names one that doesn't exist; empty when all is well.
// Stores may hold any words, but the entries of an index array must rise from 1 within its data array.
std::string modellfehler_bestimmen();

}  // namespace korvex
