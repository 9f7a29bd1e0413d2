// What one iteration of the analysis loop reports.
#pragma once

namespace korvex {

constexpr int stroemungsgroessen = 6;  // u, v, w, p, k, omega

struct Iterationsbericht {
  // Signed largest increments and the external numbers of their nodes: 0 to 2 flow velocity, 3 pressure, 4 and 5
  // turbulence, 6 to 8 displacements.
  float aenderung[9] = {};
  int knoten[9] = {};
  float groesste_stroemung[stroemungsgroessen] = {};       // by amount, whole and not only their increments
  float groesster_weg = 0;                                 // of all displacements, whole and not only their increments
  float temperaturaenderung = 0, hoechste_temperatur = 0;  // signed, with its node; by amount
  int temperaturknoten = 0;
  float kontaktkonvergenz = -1;  // negative: no contact iteration ran
};

}  // namespace korvex
