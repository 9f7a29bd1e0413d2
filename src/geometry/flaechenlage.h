// Lays a face of a CAD body into the plane, nearly true to length, and brings points of the plane back to its surface.
//
//     ___             ________
//    (___)           |        |      A cylinder unrolls. A cone opens like a paper bag. What a face has of a ball around one
//    |   |    ->     |________|      of its poles is flattened from the middle. Other surfaces are stretched to their mean
//    (___)                           lengths along both parameters.
//
// Lengths in the plane are in units of the element size.
#pragma once

#include "geometry/abwicklung.h"
#include "geometry/plannetz.h"

namespace korvex {

struct Flaechenlage {
  std::function<Planpunkt(const Randpunkt&)> hin;
  std::function<Vektor(const Planpunkt&)> zurueck;
};

// `sinn` as for ringe_abwickeln.
Flaechenlage flaechenlage_bestimmen(const Grundflaeche& flaeche, int sinn, const std::vector<Randzug>& ringe, double groesse);

}  // namespace korvex
