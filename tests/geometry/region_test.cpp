#include "geometry/region.h"

#include <algorithm>
#include <random>

#include "geometry/regionspruefung.h"
#include "geometry/vorschub.h"

using namespace korvex;

namespace {

struct Fall {
  const char* name;
  std::vector<Umriss> umrisse;
  int vierecke;  // and no triangles; -1: free
  double flaeche;
};
const Fall faelle[] = {
    {"Quadrat", {{{0, 0}, {8, 0}, {8, 8}, {0, 8}}}, 64, 64},
    {"L", {{{0, 0}, {10, 0}, {10, 4}, {4, 4}, {4, 10}, {0, 10}}}, 64, 64},
    {"T", {{{4, 0}, {7, 0}, {7, 9}, {12, 9}, {12, 12}, {0, 12}, {0, 9}, {4, 9}}}, 63, 63},
    {"Loch aus vier Kanten", {{{0, 0}, {6, 0}, {6, 6}, {0, 6}}, {{2, 2}, {3, 2}, {3, 3}, {2, 3}}}, 35, 35},
    {"Loch aus drei Kanten", {{{0, 0}, {6, 0}, {6, 6}, {0, 6}}, {{2, 2}, {3, 2}, {3, 3}}}, -1, 35.5},
    {"Scheibe mit feinem Rand", {kreis({0, 0}, 5, 72)}, -1, 78.440168},
    {"Scheibe mit groberem Rand", {kreis({0, 0}, 5, 13)}, -1, 75.5175},
};

// A star-shaped outline with up to three holes around its middle.
std::vector<Umriss> zufallsregion(std::mt19937& zufall) {
  const auto wert = [&](double von, double bis) { return von + (bis - von) * (zufall() / 4294967296.); };
  const double radius = 20, groesse = std::exp(wert(std::log(1), std::log(20)));
  const int ecken = 5 + static_cast<int>(zufall() % 20), loecher = static_cast<int>(zufall() % 4);
  Umriss aussen;
  for (int i = 0; i < ecken; ++i) {
    const double w = 2 * M_PI * (i + wert(0.2, 0.8)) / ecken, r = wert(0.6, 1) * radius;
    aussen.push_back({r * std::cos(w), r * std::sin(w)});
  }
  std::vector<Umriss> umrisse = {geteilt(aussen, groesse)};
  for (int i = 0; i < loecher; ++i) {
    const double w = 2 * M_PI * (i + wert(-0.1, 0.1)) / 3;
    const Planpunkt mitte = wert(0.15, 0.2) * radius * Planpunkt{std::cos(w), std::sin(w)};
    umrisse.push_back(geteilt(kreis(mitte, wert(0.02, 0.09) * radius, 3 + static_cast<int>(zufall() % 12), wert(0, 6)), groesse));
  }
  return umrisse;
}

}  // namespace

TEST(Region, BekannteFormen) {
  for (const Fall& fall : faelle) {
    SCOPED_TRACE(fall.name);
    std::vector<Umriss> umrisse;
    for (const Umriss& umriss : fall.umrisse) umrisse.push_back(geteilt(umriss, 1));
    region_anlegen(umrisse);
    ASSERT_EQ(region_fuellen(), 0);
    const Regionsergebnis ergebnis = region_pruefen(umrisse);
    EXPECT_EQ(ergebnis.fehler, "");
    EXPECT_NEAR(ergebnis.flaeche, fall.flaeche, 1e-3);
    if (fall.vierecke < 0) continue;
    EXPECT_EQ(ergebnis.vierecke, fall.vierecke);
    EXPECT_EQ(ergebnis.dreiecke, 0);
  }
}

// As drawn, mirrored (so that every loop runs the other way), and far from the origin.
TEST(Region, TausendZufaelligeFormen) {
  std::mt19937 zufall(1);
  int vierecke = 0, dreiecke = 0;
  for (int i = 0; i < 1000; ++i) {
    std::vector<Umriss> umrisse = zufallsregion(zufall);
    for (Umriss& umriss : umrisse)
      for (Planpunkt& p : umriss) {
        if (i % 3 == 1) p.r = -p.r;
        if (i % 3 == 2) p = p + Planpunkt{1000, -1000};
        p = {static_cast<float>(p.r), static_cast<float>(p.s)};
      }
    region_anlegen(umrisse);
    ASSERT_EQ(region_fuellen(), 0) << i;
    const Regionsergebnis ergebnis = region_pruefen(umrisse);
    ASSERT_EQ(ergebnis.fehler, "") << i;
    vierecke += ergebnis.vierecke;
    dreiecke += ergebnis.dreiecke;
  }
  EXPECT_GT(vierecke, 2 * dreiecke);
}

// Four corners and equal counts, but bent sides fold the plain grid in some of them.
TEST(Region, ViereckeMitGebogenenSeiten) {
  int regelmaessige = 0, faelle = 0;
  for (const double bauch : {-0.45, -0.3, -0.15, 0., 0.15, 0.3, 0.6})
    for (const double gegenueber : {-0.45, -0.2, 0., 0.3, 0.9})
      for (const int teile : {3, 6, 11}) {
        if (bauch < 0 && gegenueber < 0 && 16 * bauch * gegenueber > 0.9) continue;  // neighbouring sides would cross
        Umriss umriss;
        for (int seite = 0; seite < 4; ++seite)
          for (int i = 0; i < teile; ++i) {
            const double t = static_cast<double>(i) / teile, tiefe = -4 * t * (1 - t) * (seite % 2 ? gegenueber : bauch);
            const Planpunkt p = {teile * (t - 0.5), teile * (tiefe - 0.5)};
            const Planpunkt gedreht[] = {p, {-p.s, p.r}, {-p.r, -p.s}, {p.s, -p.r}};
            umriss.push_back(gedreht[seite]);
          }
        region_anlegen({umriss});
        ASSERT_EQ(region_fuellen(), 0) << bauch << " " << gegenueber << " " << teile;
        const Regionsergebnis ergebnis = region_pruefen({umriss});
        EXPECT_EQ(ergebnis.fehler, "") << bauch << " " << gegenueber << " " << teile;
        regelmaessige += ergebnis.vierecke == teile * teile;
        ++faelle;
      }
  EXPECT_GT(regelmaessige, faelle / 3);
}

// Side by side and in each other: an outline, its hole with an island in it, and two more outlines, one of them in the corner
// that the first one leaves free.
TEST(Region, MehrereUmrandungen) {
  const std::vector<Umriss> umrisse = {geteilt({{2, 2}, {8, 2}, {8, 8}, {2, 8}}, 1), geteilt({{20, 0}, {26, 0}, {23, 6}}, 1),
                                       geteilt({{0, 0}, {18, 0}, {18, 10}, {12, 10}, {12, 18}, {0, 18}}, 1),
                                       geteilt({{4, 4}, {6, 4}, {6, 6}, {4, 6}}, 1),
                                       geteilt({{13, 11}, {18, 11}, {18, 16}, {13, 16}}, 1)};
  region_anlegen(umrisse);
  ASSERT_EQ(region_fuellen(), 0);
  EXPECT_EQ(region_pruefen(umrisse, 4, 276 - 36 + 4 + 18 + 25).fehler, "");
}

TEST(Region, SichKreuzendeUmrisseBleibenLeer) {
  const Umriss quadrat = geteilt({{0, 0}, {6, 0}, {6, 6}, {0, 6}}, 1);
  const struct {
    Umriss umriss;
    int kanten;
  } andere[] = {{{{4, 2}, {8, 2}, {8, 4}, {4, 4}}, 12},    // into one side
                {{{2, -2}, {4, -2}, {4, 8}, {2, 8}}, 24},  // across, at nodes
                {{{2.3, -2}, {2.7, -2}, {2.7, 8}, {2.3, 8}}, 22},
                {{{5, -3}, {9, 1}, {7.8, 2.2}, {3.8, -1.8}}, 16}};  // cuts a corner off
  for (const auto& [umriss, kanten] : andere) {
    region_anlegen({quadrat, geteilt(umriss, 1)});
    EXPECT_EQ(region_fuellen(), 24 + kanten);
    EXPECT_EQ(geoelement_anzahl(), 0);
  }
}

// The end of a bar that is as wide as one element, full of small bores: edges that are done must not be looked at again.
TEST(Region, VieleKleineLoecherInEinemElement) {
  std::vector<Umriss> umrisse = {kreis({0, 0}, 0.9, 24)};
  for (int i = -12; i <= 12; ++i)
    for (int j = -12; j <= 12; ++j)
      if (const Planpunkt mitte = {0.1 * i + 0.05 * j, 0.0866 * j}; laenge(mitte) < 0.5)
        umrisse.push_back(kreis(mitte, 0.04, 16));
  region_anlegen(umrisse);
  ASSERT_EQ(region_fuellen(), 0);
  EXPECT_EQ(region_pruefen(umrisse).fehler, "");
}

// A hole that lies beside its outline: the front would run outwards, without end.
TEST(Region, VorschubEndetAmInhalt) {
  Plannetz netz;
  std::vector<Schleife> schleifen(2);
  for (const int x : {0, 20})
    for (int i = 0; i < 40; ++i) {
      const double s = i % 10;
      const Planpunkt seiten[] = {{s, 0}, {10, s}, {10 - s, 10}, {0, 10 - s}};
      netz.knoten.push_back(Planpunkt{1. * x, 0} + seiten[i / 10]);
      schleifen[x > 0].push_back(static_cast<int>(netz.knoten.size()) - 1);
    }
  netz.randknoten = 80;
  std::ranges::reverse(schleifen[1]);
  EXPECT_FALSE(region_vorschieben(netz, schleifen).empty());
  EXPECT_LT(netz.elemente.size(), 200);
}
