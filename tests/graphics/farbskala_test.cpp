/*
 * Checks how values become colour bands and how a face with values at its corners is cut into
 * pieces of one band each. Single values go through farbband and bandfarbe; faces go through
 * diskrete_farbstufen, or through feine_aufloesung, which divides them into small cells. Area
 * vectors serve as the measure: the pieces must add up to the face, without gaps, overlaps or
 * reversed pieces. The random tests use fixed seeds, so a failing versuch can be repeated.
 */
#include "graphics/farbskala.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <limits>
#include <random>
#include <string>
#include <utility>
#include <vector>

#include "model/vektor.h"

using namespace korvex;

namespace {

using Flaeche = std::vector<Wertpunkt>;

// A fan of triangles from corner 0; the length of the sum is the area, its direction the normal.
// The sum depends on the boundary alone, so it can be compared even for four corners that do not
// lie in a plane. Fewer than three corners give zero.
Vektor flaechenvektor(std::span<const Wertpunkt> ecken) {
  Vektor summe{};
  for (std::size_t i = 2; i < ecken.size(); ++i)
    summe = summe + 0.5 * kreuzprodukt(ecken[i - 1].ort - ecken[0].ort, ecken[i].ort - ecken[0].ort);
  return summe;
}

// diskrete_farbstufen writes into the caller's buffer and returns the number of pieces, so the
// vector starts at the largest possible size and is then cut down.
std::vector<Farbstueck> zerlegt(const Farbskala& skala, const Flaeche& flaeche) {
  std::vector<Farbstueck> stuecke(groesste_stueckzahl);
  stuecke.resize(static_cast<std::size_t>(diskrete_farbstufen(skala, flaeche, stuecke.data())));
  return stuecke;
}

std::string farbname(const Farbe& farbe) {
  const std::pair<Farbe, const char*> namen[] = {{blau, "blau"}, {gruen, "gruen"}, {rot, "rot"}, {weiss, "weiss"}};
  const auto* name = std::ranges::find(namen, farbe, &std::pair<Farbe, const char*>::first);
  return name == std::end(namen) ? "andere" : name->second;
}

}  // namespace

TEST(Farbskala, value_to_colour) {
  const Farbskala linear{0, 15}, farbig{.minimum = 0, .maximum = 15, .weisser_rand = false};
  const Farbskala umgekehrt{.minimum = 0, .maximum = 15, .umgekehrt = true},
      dekaden{.minimum = 0, .maximum = 100, .baender = 3, .logarithmisch = true};
  // Scales with equal or exchanged limits. With minimum = maximum the finite values tested give
  // the middle colour; with 15 to 0 the value 0.5 lies near the end of the scale and is red.
  const Farbskala punkt{7, 7}, fallend{15, 0};
  const float inf = std::numeric_limits<float>::infinity(), nan = std::numeric_limits<float>::quiet_NaN();
  // In dekaden the three bands part at 1 and 10, each a tenth of the next bound up to 100; the
  // lowest band also takes zero and negative values. Without the white margin, values outside get
  // the colour of the nearer end, but infinity stays white.
  const struct {
    const Farbskala& skala;
    float wert;
    const char* farbe;
  } faelle[] = {
      {linear, 0, "blau"},      {linear, 0.5f, "blau"},   {linear, 7.5f, "gruen"},   {linear, 14.5f, "rot"},
      {linear, 15, "rot"},      {linear, 15.1f, "weiss"}, {linear, -0.1f, "weiss"},  {linear, nan, "weiss"},
      {farbig, 15.1f, "rot"},   {farbig, -0.1f, "blau"},  {farbig, inf, "weiss"},    {umgekehrt, 0.5f, "rot"},
      {umgekehrt, 15, "blau"},  {umgekehrt, 16, "weiss"}, {dekaden, 100, "rot"},     {dekaden, 10.1f, "rot"},
      {dekaden, 9.9f, "gruen"}, {dekaden, 1.1f, "gruen"}, {dekaden, 0.9f, "blau"},   {dekaden, 0, "blau"},
      {dekaden, -5, "blau"},    {dekaden, 101, "weiss"},  {punkt, 7, "gruen"},       {punkt, 1e30f, "gruen"},
      {fallend, 0.5f, "rot"},   {linear, 3e38f, "weiss"}, {linear, -3e38f, "weiss"},
  };
  for (const auto& fall : faelle)
    EXPECT_EQ(farbname(bandfarbe(fall.skala, farbband(fall.skala, fall.wert))), fall.farbe) << fall.wert;
}

TEST(Farbskala, bounds_of_the_bands_are_the_values_at_which_the_colour_changes) {
  for (const Farbskala& skala :
       {Farbskala{-3, 12}, Farbskala{.minimum = 90, .maximum = 100, .baender = 4, .logarithmisch = true}})
    for (int band = 0; band + 1 < skala.baender; ++band) {
      // The upper bound of this band: on the scale from -3 to 12 each of the 15 bands is 1 wide,
      // so band 0 ends at -2.
      const float grenze = skalenwert(skala, static_cast<float>(band + 1));
      EXPECT_EQ(farbband(skala, grenze - 1e-4f), band);
      EXPECT_EQ(farbband(skala, grenze + 1e-4f), band + 1);
    }
}

TEST(Farbskala, bands_of_a_triangle_grow_with_the_distance_from_its_corner) {
  const int n = 15;
  // The value is 15 * (x + y), so band k lies between x + y = k / 15 and (k + 1) / 15. Twice its
  // area is ((k + 1)² - k²) / 225, from 1/225 for the first band to 29/225 for the last.
  const auto stuecke = zerlegt({0, 15}, {{{0, 0, 0}, 0}, {{1, 0, 0}, 15}, {{0, 1, 0}, 15}});
  ASSERT_EQ(stuecke.size(), 15u);
  for (int k = 0; k < n; ++k) {
    EXPECT_EQ(stuecke[k].band, k);
    EXPECT_NEAR(2 * flaechenvektor(stuecke[k].ecken()).z, (2 * k + 1) / (n * n * 1.), 1e-6);
  }
}

// Together the pieces are the face, none is turned over, and each one lies within its band.
TEST(Farbskala, pieces_cover_any_face) {
  std::mt19937 zufall(4711);
  std::uniform_real_distribution<float> lage(-1, 1);
  std::uniform_int_distribution<int> ganze(-3, 8);
  for (int versuch = 0; versuch < 20000; ++versuch) {
    // 2 to 25 bands, every fifth attempt logarithmic. The values reach from about -3 to 8 and so
    // leave the scale at both ends.
    const Farbskala skala{.minimum = 0, .maximum = 5, .baender = 2 + versuch % 24, .logarithmisch = versuch % 5 == 0};
    Flaeche flaeche(versuch % 2 ? 3 : 4);
    for (Wertpunkt& p : flaeche)  // whole values meet the bounds exactly
      p = {{lage(zufall), lage(zufall), lage(zufall)}, versuch % 3 ? static_cast<float>(ganze(zufall)) : 5 * lage(zufall) + 2};
    const Vektor ganz = flaechenvektor(flaeche);
    Vektor summe{};
    for (const Farbstueck& stueck : zerlegt(skala, flaeche)) {
      const Vektor teil = flaechenvektor(stueck.ecken());
      summe = summe + teil;
      // The direction is compared for triangles only: four random corners are in general not
      // plane, and their pieces may face different ways.
      ASSERT_TRUE(flaeche.size() == 4 || punktprodukt(teil, ganz) > -1e-6) << versuch;
      for (const Wertpunkt& p : stueck.ecken()) {
        // The corners of a piece carry their place on the scale counted in bands, not the original
        // value: a piece of band 3 has values from 3 to 4. Bands below 0 and from baender on are
        // open outwards.
        ASSERT_GE(p.wert, stueck.band < 0 ? -1e9f : static_cast<float>(stueck.band)) << versuch;
        ASSERT_LE(p.wert, stueck.band < skala.baender ? static_cast<float>(stueck.band + 1) : 1e9f) << versuch;
      }
    }
    ASSERT_LT(laenge(summe - ganz), 1e-5) << versuch;
  }
}

// The two triangles run through their common edge in opposite directions. The points are compared
// without tolerance, because the smallest difference would leave a crack between neighbours.
TEST(Farbskala, neighbours_cut_their_common_edge_at_the_same_points) {
  std::mt19937 zufall(12);
  std::uniform_real_distribution<float> lage(-10, 10);
  const auto kantenpunkte = [](const Flaeche& dreieck) {  // those on the edge between corners 1 and 2
    std::vector<std::array<double, 3>> punkte;
    for (const Farbstueck& stueck : zerlegt({-6, 6}, dreieck))
      for (const Wertpunkt& p : stueck.ecken()) {
        const Vektor kante = dreieck[1].ort - dreieck[0].ort, v = p.ort - dreieck[0].ort;
        // The cross product divided by the length of the edge is the distance from it, so this
        // takes points closer than 1e-4.
        if (laenge(kreuzprodukt(kante, v)) < 1e-4 * laenge(kante)) punkte.push_back({p.ort.x, p.ort.y, p.ort.z});
      }
    std::ranges::sort(punkte);
    // Adjoining pieces share their cutting points, so duplicates go before the comparison.
    punkte.erase(std::ranges::unique(punkte).begin(), punkte.end());
    return punkte;
  };
  for (int versuch = 0; versuch < 500; ++versuch) {
    Wertpunkt p[4];
    for (Wertpunkt& q : p) q = {{lage(zufall), lage(zufall), lage(zufall)}, lage(zufall)};
    EXPECT_EQ(kantenpunkte({p[0], p[1], p[2]}), kantenpunkte({p[1], p[0], p[3]})) << versuch;
  }
}

TEST(Farbskala, a_corner_without_value_makes_the_triangle_white) {
  const auto stuecke = zerlegt({0, 15}, {{{0, 0, 0}, 0}, {{1, 0, 0}, 15}, {{0, 1, 0}, std::numeric_limits<float>::quiet_NaN()}});
  ASSERT_EQ(stuecke.size(), 1u);
  EXPECT_EQ(stuecke[0].band, OHNE_WERT);
}

TEST(Farbskala, cells_cover_the_face_once) {
  // The corner values follow 1 + x + y, for example 1 + 4 + 3 = 8. A linear field must come out
  // unchanged at every corner of a cell, which shows position and value being interpolated alike.
  const Flaeche dreieck = {{{0, 0, 0}, 1}, {{3, 0, 0}, 4}, {{0, 2, 0}, 3}},
                viereck = {{{0, 0, 0}, 1}, {{3, 0, 0}, 4}, {{4, 3, 0}, 8}, {{0, 2, 0}, 3}};
  for (const int n : {2, 3, 7})
    for (const Flaeche& flaeche : {dreieck, viereck}) {
      double summe = 0;
      for (const Vieleck& zelle : feine_aufloesung(n, flaeche)) {
        EXPECT_GT(flaechenvektor(zelle.ecken()).z, 0);
        summe += flaechenvektor(zelle.ecken()).z;
        for (const Wertpunkt& p : zelle.ecken()) EXPECT_NEAR(p.wert, 1 + p.ort.x + p.ort.y, 1e-5);
      }
      EXPECT_NEAR(summe, flaechenvektor(flaeche).z, 1e-5);
    }
}
