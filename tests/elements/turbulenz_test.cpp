#include "elements/turbulenz.h"

#include <gtest/gtest.h>

using namespace korvex;

// u = 3 y shears and turns at the same rate; a flow that only turns, or is only stretched, makes no turbulence this way.
TEST(Turbulenz, Produktion) {
  const struct {
    Vektor u, v;
    double erwartet;
  } faelle[] = {{{0, 3, 0}, {}, 0.5 * 3 * 3}, {{0, 3, 0}, {-3, 0, 0}, 0}, {{3, 0, 0}, {0, -3, 0}, 0}};
  for (const auto& f : faelle)
    for (const double faktor : {0.5, -0.5})
      EXPECT_NEAR(produktion_bestimmen(faktor, {{f.u, f.v, {}}, 1, 1, {}, {}}), f.erwartet, 1e-12);
}
