// A mechanism in a plane: constraints say where its joints are, and each lever takes its nodes along.
//
//   std::vector<double> gelenke = {5};                                    // start values
//   mechanismus_loesen(gelenke, [](auto r, auto f) { f[0] = r[0] - 2; }); // gelenke[0] is 2, to about 1e-4
//
//   const Hebel hebel = {{0, 0}, {1, 0}, {0, 0}, {0, 1}};                 // two of its points, before and after
//   mitbewegen(hebel, {2, 0});                                            // {0, 2}
#pragma once

#include <functional>
#include <span>
#include <vector>

namespace korvex {

// What is to become 0, as many values as there are unknowns.
using Zwangsbedingungen = std::function<void(std::span<const double> unbekannte, std::span<double> werte)>;

// False when the values don't settle: the unknowns are then of no use.
bool mechanismus_loesen(std::vector<double>& unbekannte, const Zwangsbedingungen& bedingungen);

struct Ebenenpunkt {
  double x, y;
};
struct Hebel {
  Ebenenpunkt vorher1, vorher2, nachher1, nachher2;
};
double punktabstand(const Ebenenpunkt& a, const Ebenenpunkt& b);

// The first point of the lever goes to its new place, and the direction to the second one turns: distances stay.
Ebenenpunkt mitbewegen(const Hebel& hebel, const Ebenenpunkt& punkt);

}  // namespace korvex
