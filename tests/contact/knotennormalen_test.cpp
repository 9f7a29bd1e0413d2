#include "contact/knotennormalen.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numeric>
#include <vector>

#include "mesh/seiten.h"
#include "model/pruefnetz.h"

using namespace korvex;

// The edge of a sole runs straight beside its rounding, whatever triangles meet there: no normal leans along it, and the sole
// stays flat up to it. An error of 0.001 would open a gap of 0.001. In the rounding all rows have its normals, also those at its
// ends.
//
//    |          |
//     \________/
//
TEST(Knotennormalen, SohleIstBisZurRundungFlach) {
  constexpr int teile = 7, reihen = 5;  // three faces for each rounding
  for (const bool tetraeder : {false, true}) {
    SCOPED_TRACE(tetraeder ? "tetrahedra" : "bricks");
    Pruefnetz netz;
    for (int i = 0; i < teile; ++i)
      for (int j = 0; j < reihen; ++j) {
        const std::vector<Ort> z = zelle(i, j, 0);
        if (!tetraeder) netz.element(112, z);
        for (const auto& [a, b] : {std::pair{1, 2}, {2, 3}, {3, 7}, {7, 4}, {4, 5}, {5, 1}})
          if (tetraeder) netz.element(106, {z[0], z[a], z[b], z[6]});
      }
    for (const auto& [ort, k] : netz.orte) {
      float* p = knotenkoordinaten(k);
      const int i = ort[0] / zellenschritt, vom_rand = std::min(i, teile - i);
      const double winkel = std::max(0, 3 - vom_rand) * M_PI / 6;  // of the rounding, 0 at the sole
      p[0] = static_cast<float>((2 * i < teile ? -1 : 1) * (2 + std::sin(winkel)));
      p[1] *= 3;
      p[2] = ort[2] ? 5 : static_cast<float>(1 - std::cos(winkel));
    }
    std::vector<int> alle(knoten_anzahl());
    std::iota(alle.begin(), alle.end(), 1);
    const Knotennormalen normalen =
        knotennormalen_bestimmen(aussenseiten_an(alle, knotenelemente_bestimmen()), {.beidseitig = true});
    for (int j = 1; j < reihen; ++j)
      for (const int i : {1, 2, 3, 4})
        for (const Knotennormale& n : normalen.at(netz.ecke(i, j, 0))) {
          SCOPED_TRACE(testing::Message() << i << " " << j);
          EXPECT_NEAR(n.rund.y, 0, i < 3 ? 0.01 : 1e-5);
          if (i < 3) {
            EXPECT_NEAR(std::asin(std::abs(n.rund.x)), (3 - i) * M_PI / 6, 0.02);
          } else if (std::abs(n.eben.z) > 0.9999) {
            EXPECT_NEAR(n.rund.x, 0, 1e-5);
          }
        }
  }
}
