// What the modal analyses write to the log and the console.
#pragma once

#include "analysis/eigenwerte.h"

namespace korvex {

void modalabschnitt_protokollieren(const char* titel);  // "Start der Berechnung der Eigenwerte und Eigenvektoren"
void eigenwerte_protokollieren(const Eigenformen& formen);

// The largest displacements in x, y and z at a time or frequency, with their signs and the numbers of their nodes.
struct Groesstwerte {
  std::array<double, 3> wert{};
  std::array<int, 3> knoten{};

  void vergleichen(std::size_t richtung, double x, int knotennummer);
};
void modalantwort_protokollieren(const char* was, double bei, const Groesstwerte& groesste);  // was: "Zeit" or "Frequenz"

}  // namespace korvex
