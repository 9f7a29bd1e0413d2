// What one iteration of the analysis loop reports.
#pragma once

namespace korvex {

struct Iterationsbericht {
  // Signed largest increments and the external numbers of their nodes: 0 to 2 flow velocity, 3 pressure, 4 and 5
  // turbulence, 6 to 8 displacements.
  float aenderung[9] = {};
  int knoten[9] = {};
  float groesster_weg = 0;                                 // of all displacements, whole and not only their increments
  float temperaturaenderung = 0, hoechste_temperatur = 0;  // signed, with its node; by amount
  int temperaturknoten = 0;
  float kontaktkonvergenz = -1;  // negative: no contact iteration ran
  // Continuity error summed over the flow elements, then least and greatest tau and gamma of their stabilisation.
  float stroemung[5] = {0, 1e9f, 0, 1e9f, 0};
};

}  // namespace korvex
