// The records of a STEP file (ISO 10303-21), as they refer to each other by number.
//
//   #12 = CIRCLE('',#13,5.);
//
//   if (stepdatei_lesen("halter.stp") == 0) ...            // no record in it
//   const Stepsatz s = stepsatz_lesen(12);
//   s.feld("CIRCLE", 2).zahl == 5;
//   s.feld("CIRCLE", 1).verweis == 13;
//   stepdatei_schliessen();
//
// Some records have several parts: #7 = ( BOUNDED_CURVE() B_SPLINE_CURVE(3,...) ... ). What a file lacks, a record or a
// field, reads as an empty one.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace korvex {

struct Stepwert {
  double zahl = 0;
  int verweis = 0;              // number of another record, 0 = none
  std::string text;             // of a string, an enumeration without its points, or the name of a part
  std::vector<Stepwert> liste;  // of a list or a part
  const Stepwert& operator[](std::size_t i) const;
};

struct Stepsatz {
  int nummer = 0;
  std::vector<Stepwert> teile;
  bool hat(std::string_view teil) const;
  const Stepwert& teil(std::string_view name) const;
  const Stepwert& feld(std::string_view name, std::size_t i) const { return teil(name)[i]; }
  const std::string& art() const;  // of a record with one part
};

int stepdatei_lesen(const std::string& pfad);  // the number of records
void stepdatei_schliessen();

// All numbers in the order of the file whose record begins with this name, or has it among its parts.
std::vector<int> stepsaetze_suchen(std::string_view name);
Stepsatz stepsatz_lesen(int nummer);

}  // namespace korvex
