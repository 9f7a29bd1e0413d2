#include "contactforces/drehachse.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>
#include <random>
#include <vector>

using namespace korvex;

namespace {

constexpr double halbmesser = 1.5, dicht = 0.3;  // the way from node to node, as all that follows in parts of the radius
const Vektor achse = normiert({1, 2, -3}), mitte{30, -20, 10}, u = normiert(kreuzprodukt(achse, {1, 0, 0})),
             v = kreuzprodukt(achse, u);

struct Stueck {
  double hoch, unten, oben;       // its radii at both ends
  double daneben = 0, flach = 0;  // how far its own axis lies aside, how deep a flat is cut
};

// Both ends are rings of nodes; between them they lie anywhere, or in rings, too.
std::vector<Sitz> sitze_bilden(const std::vector<Stueck>& stuecke, bool netz, unsigned nummer) {
  constexpr double umfang = 2 * std::numbers::pi;
  constexpr int rund = static_cast<int>(umfang / dicht);
  std::mt19937 zufall(nummer);
  const auto irgendwo = [&] { return 1. * zufall() / std::mt19937::max(); };
  std::vector<Sitz> sitze;
  double z = -0.93;
  for (const Stueck& s : stuecke) {
    Sitz& sitz = sitze.emplace_back();
    const int ringe = static_cast<int>(s.hoch / dicht);
    for (int i = 0; i < rund * (ringe + 1); ++i) {
      const bool im_ring = netz || i < rund || i >= rund * ringe;
      const double hoehe = im_ring ? i / rund * 1. / ringe : irgendwo(), winkel = umfang * (im_ring ? 1. * i / rund : irgendwo());
      const double r = s.unten + hoehe * (s.oben - s.unten), x = std::min(r * std::cos(winkel), r - s.flach) + s.daneben;
      sitz.push_back(mitte + halbmesser * ((z + hoehe * s.hoch) * achse + x * u + r * std::sin(winkel) * v));
    }
    z += s.hoch;
  }
  return sitze;
}

}  // namespace

// As the normals of a mesh tell it, the axis lies a little aside and askew.
TEST(Drehachse, WirdAnDenKnotenGemessen) {
  constexpr unsigned netze = 20;
  constexpr double genau = 1e-6;
  const struct {
    const char* was;
    std::vector<Stueck> stuecke;
    double anteil, stelle = 0;  // to which their coordinates are rounded
  } faelle[] = {{"a cylinder", {{1.2, 1, 1}}, 1},
                {"two steps", {{1, 0.6, 0.6}, {0.8, 0.8, 0.8}, {0.7, 1, 1}}, 1},
                {"a cone between cylinders", {{1, 0.7, 0.7}, {0.9, 0.7, 1}, {0.7, 1, 1}}, 1},
                {"two steps of a pin, rounded", {{1, 0.8, 0.8}, {1.2, 1, 1}}, 1, 0.01},
                {"a flat", {{1.5, 1, 1, 0, 0.03}}, 0},
                {"a flat, rounded", {{1.5, 1, 1, 0, 0.03}}, 0, 0.01},
                {"a second seat aside", {{0.8, 0.8, 0.8}, {0.8, 1, 1, 0.05}}, 0}};
  for (const auto& [was, stuecke, anteil, stelle] : faelle)
    for (unsigned i = 0; i < netze; ++i) {
      SCOPED_TRACE(testing::Message() << was << ", mesh " << i);
      Drehung d{{normiert(achse + 0.01 * u - 0.006 * v), mitte + halbmesser * (0.01 * u + 0.006 * v)}};
      d.halbmesser = halbmesser;
      std::vector<Sitz> sitze = sitze_bilden(stuecke, i == 0, i);
      for (Sitz& sitz : sitze)
        for (Vektor& ort : sitz)
          if (stelle > 0)
            ort = stelle * Vektor{std::round(ort.x / stelle), std::round(ort.y / stelle), std::round(ort.z / stelle)};
      const Drehachse gemessen = achse_nachmessen(d, sitze, false);
      EXPECT_DOUBLE_EQ(d.anteil, anteil);
      if (anteil == 0 || stelle > 0) continue;
      EXPECT_LT(laenge(kreuzprodukt(achse, gemessen.richtung)), genau);
      EXPECT_LT(laenge(kreuzprodukt(achse, gemessen.mitte - mitte)), genau * halbmesser);
    }
}

// Two lines along an axis lie on many circles.
TEST(Drehachse, EineKanteIstNichtRund) {
  Sitz kante;
  for (int i = 0; i < 10; ++i) kante.push_back(mitte + halbmesser * (0.3 * (i / 2) * achse + (i % 2 ? u : v)));
  Drehung d{{achse, mitte}};
  d.halbmesser = halbmesser;
  const std::vector<Sitz> sitze{kante};
  achse_nachmessen(d, sitze, false);
  EXPECT_EQ(d.anteil, 0);
}
