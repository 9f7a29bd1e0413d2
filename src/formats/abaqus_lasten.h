// *AMPLITUDE, the boundary conditions, the loads and *TEMPERATURE.
//
//   *BOUNDARY, AMPLITUDE=RAMPE     a record of type 1 for node 7: degrees 1 to 3, value 0.5
//   7, 1, 3, 0.5
//   *DLOAD                         a record of type 61 for each element of DECKEL: face 2, pressure 10
//   DECKEL, P2, 10.
#pragma once

namespace korvex {

void abaqusamplitude_einlesen();
void abaqusboundary_einlesen();
void abaqusload_einlesen();
void abaqustemperature_einlesen();

// 0 when the element's type has this face for a pressure (61) or a wall (151), else 1.
int elementseite_kontrollieren(int randbedingungstyp, int element, int seite);

}  // namespace korvex
