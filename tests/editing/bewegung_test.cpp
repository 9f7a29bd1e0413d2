#include "editing/bewegung.h"

#include <gtest/gtest.h>

namespace korvex {
namespace {

struct Fall {
  Bewegungsart art;
  float werte[7];
  Vektor vorher, nachher;
  double vielfaches = 1;
};

TEST(Bewegung, BekannteBilder) {
  const double w = std::sqrt(0.5);
  const Fall faelle[] = {
      {VERSCHIEBEN, {1, 2, 3}, {1, 1, 1}, {3, 5, 7}, 2},
      {DREHEN, {90, 0, 0, 0, 0, 0, 5}, {1, 0, 2}, {0, 1, 2}},   // counter-clockwise, seen from the tip of the axis
      {DREHEN, {90, 1, 1, 0, 0, 0, -1}, {2, 1, 0}, {1, 0, 0}},  // about a point beside the origin
      {DREHEN, {120, 0, 0, 0, 1, 1, 1}, {1, 0, 0}, {0, 1, 0}},
      {DREHEN, {30, 0, 0, 0, 0, 0, 1}, {1, 0, 0}, {w, w, 0}, 1.5},
      {DREHEN, {90, 0, 0, 0, 0, 0, 0}, {1, 2, 3}, {1, 2, 3}},  // no axis
      {SPIEGELN, {2, 0, 0, 3}, {1, 5, 5}, {5, 5, 5}},          // the distance counts along the unit normal
      {SPIEGELN, {0, 0, 0, 3}, {1, 5, 5}, {1, 5, 5}},
  };
  for (const Fall& f : faelle) {
    const Vektor p = knoten_verschieben_drehen_spiegeln(f.art, f.werte, f.vorher, f.vielfaches);
    EXPECT_LT(laenge(p - f.nachher), 1e-6) << f.art << " " << f.werte[0];
  }
}

}  // namespace
}  // namespace korvex
