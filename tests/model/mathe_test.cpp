/*
 * Compares the sorting, projection, normal and small helper routines with results known in
 * advance. For the projections a shape is built from its local corner coordinates, moved by one
 * affine map and handed over with the point in entry 0; since such a map keeps local coordinates,
 * the routine must return the ones the point was made from. Further cases take points outside,
 * bounding boxes, clamping and degenerate shapes. Random input comes from fixed seeds, so a
 * failure repeats.
 */
#include "model/mathe.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <random>
#include <vector>

#include "model/einstellungen.h"

using namespace korvex;

namespace {

using Punkt = std::array<double, 3>;

// Corners in local coordinates, from entry 1 as the projections take them.
const std::vector<std::pair<int, std::vector<Punkt>>> formen = {
    {2, {{0, 0, 0}, {1, 0, 0}}},
    {3, {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}}},
    {4, {{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}}},
    {106, {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {0, 0, 1}}},
    {109, {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {0, 0, 1}, {1, 0, 1}, {0, 1, 1}}},
    {112, {{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}, {0, 0, 1}, {1, 0, 1}, {1, 1, 1}, {0, 1, 1}}}};

// Entry 0 holds the point and the entries from 1 the corners; nine places are just enough for the
// eight corners of form 112.
struct Ziel {
  float x[9], y[9], z[9];
};

// The shape and a point given in its local coordinates, both moved by x -> offset + M x.
Ziel ziel_erzeugen(const std::vector<Punkt>& ecken, const Punkt& lokal, double groesse = 1, double versatz = 0) {
  // M shears and stretches, but its determinant is 4.168, so it flattens no shape and the corner
  // weights of a point stay what they were.
  const double M[3][3] = {{2, 0.5, -0.3}, {0.1, 1.5, 0.4}, {0.2, -0.6, 1.2}};
  Ziel ziel;
  for (std::size_t i = 0; i <= ecken.size(); ++i) {
    const Punkt& p = i == 0 ? lokal : ecken[i - 1];
    float* xyz[] = {ziel.x, ziel.y, ziel.z};
    for (int d = 0; d < 3; ++d) xyz[d][i] = versatz + groesse * (M[d][0] * p[0] + M[d][1] * p[1] + M[d][2] * p[2]);
  }
  return ziel;
}

int dimension(int form) { return form == 2 ? 1 : form < 10 ? 2 : 3; }

}  // namespace

TEST(Mathe, PaareWerdenStabilSortiert) {
  std::mt19937 zufall(1);
  for (int n : {0, 1, 2, 3, 1000}) {
    // Entry 0 counts the pairs; pair i has its number at 2i + 1 and its key at 2i + 2. There are
    // only 50 different keys, so 1000 pairs are sure to contain equal ones.
    std::vector<int> paare = {n};
    std::vector<float> gleitpaare = {static_cast<float>(n)};
    for (int i = 0; i < n; ++i) {
      const int schluessel = static_cast<int>(zufall() % 50) - 25;
      paare.insert(paare.end(), {i, schluessel});
      gleitpaare.insert(gleitpaare.end(), {static_cast<float>(i), schluessel * 0.25f});
    }
    feld_sortieren(0, paare.data(), nullptr);
    feld_sortieren(1, nullptr, gleitpaare.data());
    for (int i = 3; i < 2 * n; i += 2) {
      ASSERT_LE(paare[i - 1], paare[i + 1]);
      // The number in front of a key tells the order of insertion, so among equal keys it has to
      // rise.
      ASSERT_TRUE(paare[i - 1] != paare[i + 1] || paare[i - 2] < paare[i]);
      ASSERT_EQ(gleitpaare[i], paare[i]);
      ASSERT_EQ(gleitpaare[i + 1], paare[i + 1] * 0.25f);
    }
  }
}

TEST(Mathe, PunktInJederForm) {
  std::mt19937 zufall(2);
  std::uniform_real_distribution<double> von0bis1(0, 1);
  for (const auto& [form, ecken] : formen)
    for (int i = 0; i < 10000; ++i) {
      Punkt p = {von0bis1(zufall), form == 2 ? 0 : von0bis1(zufall), dimension(form) == 3 ? von0bis1(zufall) : 0};
      const double summe = p[0] + p[1] + (form == 106 ? p[2] : 0);
      // Points beyond the slanted side are pulled back inside: 0.8 and 0.7 sum to 1.5 and become
      // 0.533 and 0.466, sum 0.999. For form 109 only the two triangle coordinates shrink and the
      // height stays.
      if ((form == 3 || form == 106 || form == 109) && summe > 1)
        for (int d = 0; d < (form == 106 ? 3 : 2); ++d) p[d] /= summe * 1.001;
      const Ziel ziel = ziel_erzeugen(ecken, p);
      float lokal[3] = {}, abstand;
      mpcwerte_berechnen(form, ziel.x, ziel.y, ziel.z, lokal, &abstand);
      ASSERT_LT(abstand, 1e-6) << form;
      for (int d = 0; d < dimension(form); ++d) ASSERT_NEAR(lokal[d], p[d], 1e-6) << form;
    }
}

TEST(Mathe, PunktAusserhalbBehaeltSeineKoordinaten) {
  const struct {
    int form;
    Punkt punkt;
    // The cases for forms 4 and 112 expect 0.559 and 0.289 although the point lies 0.5 from the
    // nearest side, so these values are no plain lengths. The other three cases are.
    float abstand;
  } faelle[] = {
      {2, {2, 0, 0}, 1},
      {3, {0.5, 0.5, 1}, 1},
      {3, {1, 1, 0}, 0.70710678f},
      {4, {1.5, 0.5, 0}, 0.55901699f},
      {112, {1.5, 0.5, 0.5}, 0.28867513f},
  };
  for (const auto& fall : faelle) {
    // A form listed in the cases must also stand in formen, since the result of the search is
    // dereferenced at once.
    const auto& ecken = std::find_if(formen.begin(), formen.end(), [&](auto& f) { return f.first == fall.form; })->second;
    Ziel ziel;
    for (std::size_t i = 0; i <= ecken.size(); ++i) {
      const Punkt& p = i == 0 ? fall.punkt : ecken[i - 1];
      ziel.x[i] = p[0], ziel.y[i] = p[1], ziel.z[i] = p[2];
    }
    float lokal[3] = {}, abstand;
    mpcwerte_berechnen(fall.form, ziel.x, ziel.y, ziel.z, lokal, &abstand);
    EXPECT_FLOAT_EQ(abstand, fall.abstand) << fall.form;
    for (int d = 0; d < dimension(fall.form); ++d) EXPECT_FLOAT_EQ(lokal[d], fall.punkt[d]) << fall.form;
  }
}

// The search for the nearest face leaves out whatever lies behind its box.
TEST(Mathe, KeinAbstandIstKleinerAlsDerZumKasten) {
  std::mt19937 zufall(3);
  std::uniform_real_distribution<double> weit(-2, 3);
  for (const auto& [form, ecken] : formen)
    for (int i = 0; i < 10000; ++i) {
      // The offset of 50 leaves neighbouring floats about 4e-6 apart, so box and distance have to
      // agree on rounded coordinates too.
      const Ziel ziel = ziel_erzeugen(ecken, {weit(zufall), weit(zufall), weit(zufall)}, 1, 50);
      float lokal[3], abstand, unten[3], oben[3];
      mpcwerte_berechnen(form, ziel.x, ziel.y, ziel.z, lokal, &abstand);
      mpcwerte_kasten(form, ziel.x, ziel.y, ziel.z, unten, oben);
      double quadratabstand = 0;
      const float punkt[] = {ziel.x[0], ziel.y[0], ziel.z[0]};
      // Per axis only the way out of the box counts: between 1 and 2 a point at 3 adds 1, a point
      // at 1.5 adds 0. Were the true result ever smaller than this, the search could drop the
      // nearest face.
      for (int d = 0; d < 3; ++d) quadratabstand += std::pow(std::max({0.f, unten[d] - punkt[d], punkt[d] - oben[d]}), 2);
      ASSERT_GE(abstand * 1.000001, std::sqrt(quadratabstand)) << form;
    }
}

TEST(Mathe, BegrenzteWerteGebenGewichte) {
  std::mt19937 zufall(4);
  std::uniform_real_distribution<float> weit(-3, 4);
  for (int i = 0; i < 10000; ++i) {
    const float w[3] = {weit(zufall), weit(zufall), weit(zufall)};
    for (int ecken : {2, 3, 4}) {
      // g starts at zero so that entries beyond the number of corners add nothing to the sum.
      float lokal[] = {w[0], w[1]}, g[4] = {};
      mpcwerte_begrenzen(ecken, lokal);
      mpcwerte_gewichten(ecken, lokal, g);
      for (float gewicht : g) ASSERT_GE(gewicht, -1e-6);
      ASSERT_NEAR(g[0] + g[1] + g[2] + g[3], 1, 1e-6);
    }
    float t[] = {w[0], w[1], w[2]};
    mpcwerte_begrenzen(106, t);
    // The three coordinates and what is left to 1 are the four corner weights of a tetrahedron,
    // and none may be negative.
    ASSERT_GE(std::min({t[0], t[1], t[2], 1 - t[0] - t[1] - t[2]}), -1e-6);
    float k[] = {w[0], w[1], w[2]};
    mpcwerte_begrenzen(109, k);
    ASSERT_GE(std::min({k[0], k[1], k[2], 1 - k[0] - k[1], 1 - k[2]}), -1e-6);
  }
  float lokal[] = {0.25f, 0.5f}, g[4];
  mpcwerte_gewichten(4, lokal, g);
  // (1 - 0.25) * 0.5 = 0.375 for corners 1 and 4, 0.25 * 0.5 = 0.125 for corners 2 and 3.
  EXPECT_EQ((std::array<float, 4>{g[0], g[1], g[2], g[3]}), (std::array<float, 4>{0.375f, 0.125f, 0.125f, 0.375f}));
}

// A model in metres may have faces of a micrometre.
TEST(Mathe, EntartetIstNichtDasselbeWieKlein) {
  // Areas shrink with the square of the size, to the order of 1e-14 here, so a fixed limit for
  // degenerate shapes would reject the smallest one.
  for (double groesse : {1e-7, 1., 1e5})
    for (const auto& [form, ecken] : formen) {
      const Ziel ziel = ziel_erzeugen(ecken, {0.25, form == 2 ? 0 : 0.25, dimension(form) == 3 ? 0.25 : 0}, groesse);
      float lokal[3], abstand;
      mpcwerte_berechnen(form, ziel.x, ziel.y, ziel.z, lokal, &abstand);
      EXPECT_NEAR(lokal[0], 0.25, 1e-6) << form << " " << groesse;
    }

  const float x[] = {0, 0, 1, 3, 2}, y[] = {1, 0, 1, 3, 2}, z[] = {0, 0, 1, 3, 2};  // all corners in one line
  float lokal[] = {7, 7, 7}, abstand, ebene;
  // A triangle without area reports the distance 1e9 and leaves lokal[0] at its 7, while the
  // tetrahedron puts -1e9 into lokal[2].
  mpcwerte_im_dreieck_berechnen(x, y, z, lokal, &abstand, &ebene);
  EXPECT_EQ(abstand, 1e9f);
  EXPECT_EQ(lokal[0], 7);
  mpcwerte_im_tetraeder_berechnen(x, y, z, lokal, &abstand);
  EXPECT_EQ(abstand, 1e9f);
  EXPECT_EQ(lokal[2], -1e9f);
}

TEST(Mathe, Flaechennormalen) {
  const float s = 1e-7f;
  const struct {
    // With einheit 0 the length of the normal is the area, 2 * 3 = 6 for the rectangle; with 1 the
    // length is 1, even for a square of 1e-7. Two nodes give the edge (3, 0) turned to (0, -3).
    // Corners in one line give zeros, not a division by zero.
    int einheit, anzahl;
    std::array<float, 6> x, y;
    std::array<float, 3> normale;
  } faelle[] = {
      {0, 3, {0, 1, 0}, {0, 0, 1}, {0, 0, 0.5f}},
      {1, 3, {0, 1, 0}, {0, 0, 1}, {0, 0, 1}},
      {0, 6, {0, 1, 0, 0.5f, 0.5f, 0}, {0, 0, 1, 0, 0.5f, 0.5f}, {0, 0, 0.5f}},
      {0, 4, {0, 2, 2, 0}, {0, 0, 3, 3}, {0, 0, 6}},
      {0, 2, {0, 3}, {0, 0}, {0, -3, 0}},
      {1, 4, {0, s, s, 0}, {0, 0, s, s}, {0, 0, 1}},
      {1, 3, {0, 1, 2}, {0, 1, 2}, {0, 0, 0}},
  };
  const float z[6] = {};
  for (const auto& fall : faelle) {
    std::array<float, 3> normale;
    flaechennormale_bestimmen(fall.einheit, fall.anzahl, fall.x.data(), fall.y.data(), z, normale.data());
    EXPECT_EQ(normale, fall.normale) << fall.einheit << " " << fall.anzahl;
  }
}

TEST(Mathe, KleineHelfer) {
  EXPECT_EQ(zwei_hoch(-3), 1);
  EXPECT_EQ(zwei_hoch(10), 1024);
  // This is the sum 1 + 2 + ... + n = n(n + 1) / 2, not the product, and the result here no longer
  // fits 32 bits.
  EXPECT_EQ(fakultaet(100000), 5000050000);
  float v[] = {3, 4}, kurz[] = {1e-13f, 0};
  // A vector as short as 1e-13 is set to zero and not stretched to length 1.
  vektor_normieren(2, v);
  vektor_normieren(2, kurz);
  EXPECT_FLOAT_EQ(v[1], 0.8f);
  EXPECT_EQ(kurz[0], 0);
  int werte[] = {3, 1, 2};
  vektor_sortieren(3, werte);
  EXPECT_TRUE(werte[0] == 1 && werte[1] == 2 && werte[2] == 3);

  parameter_initialisieren();
  gleitparameter_schreiben(316, 3);
  gleitparameter_schreiben(317, 0.5f);
  float skala[6];
  stroemungsskalierung(skala);
  EXPECT_EQ(skala[2], 3);
  EXPECT_EQ(skala[3], 9000);
  EXPECT_EQ(skala[4], 9);
  EXPECT_EQ(skala[5], 6);
}
