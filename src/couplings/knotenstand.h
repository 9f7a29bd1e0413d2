// Ways and rotations of structure nodes, as they are now or in a step over time.
//
//   knotenweg(k, SCHRITTENDE) - knotenweg(k, SCHRITTBEGINN)   // what this step adds, with more digits than a float has
#pragma once

#include "model/arbeitsfelder.h"
#include "model/knoten.h"
#include "model/vektor.h"

namespace korvex {

enum Knotenstand { JETZT, SCHRITTBEGINN, SCHRITTENDE };

inline Vektor knotenbewegung(int knoten, int erste, Knotenstand stand) {
  if (stand == JETZT) return vektor(knotenberechnungsgroessen(knoten) + erste);
  const Vektor davor = vektor(knotenaltwerte(knoten) + erste);
  if (stand == SCHRITTBEGINN) return davor;
  const Bewegung* b = &laufzustand.bewegungen[ersterknotenfreiheitsgrad(knoten) + erste];
  return davor + Vektor{b[0].schritt, b[1].schritt, b[2].schritt};
}
inline Vektor knotenweg(int knoten, Knotenstand stand) { return knotenbewegung(knoten, 0, stand); }
inline Vektor knotendrehung(int knoten, Knotenstand stand) { return knotenbewegung(knoten, 3, stand); }

}  // namespace korvex
