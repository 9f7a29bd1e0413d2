/*
 * Checks the sizes, extreme angles and shape errors of elements against values worked out by hand.
 * The tests write nodes into the global model and pass lists of node numbers with the count in
 * front, so most of them need no element there. Simple unit shapes cover the types, skewed
 * quadrilaterals the shape errors, and a box cut into cells shows that the volumes add up. The
 * last two tests deal with the direction of beams and with straightening curved edges.
 */
#include "mesh/elementmass.h"

#include <gtest/gtest.h>

#include <array>
#include <cmath>
#include <vector>

#include "model/element.h"
#include "model/knoten.h"
#include "model/parameter.h"
#include "model/property.h"
#include "model/topologie.h"

using namespace korvex;

namespace {

using Punkte = std::vector<std::array<float, 3>>;

// The new nodes continue the numbering, so several shapes can live in the model at once. Entry 0
// is the count, which makes liste[k] the k-th node counted from 1.
std::vector<int> knoten_anlegen(const Punkte& punkte) {
  std::vector<int> liste = {static_cast<int>(punkte.size())};
  for (const auto& p : punkte) liste.push_back(knoten_schreiben(knoten_anzahl() + 1, p.data()));
  return liste;
}

const Punkte quadrat_ecken = {{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}};
const Punkte keil = {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {0, 0, 1}, {1, 0, 1}, {0, 1, 1}};
const Punkte wuerfel = {{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}, {0, 0, 1}, {1, 0, 1}, {1, 1, 1}, {0, 1, 1}};

// Straight mid-side nodes behind the corners.
Punkte quadratisch(int typ, Punkte p) {
  for (const auto& [knoten, a, b] : kantenmitten(typ)) {
    // push_back puts the new node at the end, which is right only if the mid-side nodes come in
    // ascending order without a gap. For a type without them the corners are returned unchanged.
    EXPECT_EQ(knoten, static_cast<int>(p.size()) + 1);
    p.push_back({(p[a - 1][0] + p[b - 1][0]) / 2, (p[a - 1][1] + p[b - 1][1]) / 2, (p[a - 1][2] + p[b - 1][2]) / 2});
  }
  return p;
}

struct Elementmass : testing::Test {
  void SetUp() override {
    parameter_initialisieren();
    daten_initialisieren();
  }
};

}  // namespace

TEST_F(Elementmass, GroesseUndWinkelJederGestalt) {
  const float wurzel2 = std::sqrt(2.f);
  const struct {
    std::vector<int> typen;
    Punkte ecken;
    // Length, area or volume, depending on the type. It has a sign: the tetrahedron with two
    // corners swapped gives -1/6.
    float groesse;
    // Smallest angle, largest angle, ratio of the longest to the shortest edge, and warping. The
    // right-angled triangle has edges 1, 1 and root 2, hence 45, 90 and root 2. Types that are not
    // rated keep 360, 0, 0, 0.
    std::array<float, 4> winkel;
  } faelle[] = {
      {{101, 102}, {{0, 0, 0}, {0, 3, 4}}, 5, {360, 0, 0, 0}},
      {{103, 203, 191}, {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}}, 0.5f, {45, 90, wurzel2, 0}},
      {{104, 204, 105}, quadrat_ecken, 1, {90, 90, 1, 0}},
      {{106, 107}, {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {0, 0, 1}}, 1 / 6.f, {45, 90, wurzel2, 0}},
      {{106, 107}, {{0, 0, 0}, {0, 1, 0}, {1, 0, 0}, {0, 0, 1}}, -1 / 6.f, {45, 90, wurzel2, 0}},
      {{109, 110}, keil, 0.5f, {45, 90, wurzel2, 0}},
      {{112, 212, 113}, wuerfel, 1, {90, 90, 1, 0}},
      {{192, 193}, {{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}, {0.5f, 0.5f, 1}}, 1 / 3.f, {360, 0, 0, 0}},
      {{199}, {{7, 7, 7}}, 1, {360, 0, 0, 0}},
      {{17, -112}, wuerfel, 0, {360, 0, 0, 0}},
  };
  // Far from the origin the digits of the coordinates are few, but the size must not suffer.
  for (float versatz : {0.f, 65536.f})
    for (const auto& fall : faelle)
      for (int typ : fall.typen) {
        Punkte punkte = quadratisch(typ, fall.ecken);
        // Floats near 65536 are 1/128 apart, so the halves and quarters used here stay exact. An
        // error in the size can then only come from the calculation itself.
        for (auto& p : punkte) p[0] += versatz;
        const std::vector<int> liste = knoten_anlegen(punkte);
        EXPECT_FLOAT_EQ(elementvolumen_bestimmen(typ, liste.data()), fall.groesse) << typ;
        float winkel[4];
        extreme_elementwinkel_bestimmen(typ, liste.data(), winkel);
        for (int i = 0; i < 4; ++i) EXPECT_NEAR(winkel[i], fall.winkel[i], 1e-4) << typ << " " << i;
      }
}

// In the first case the diagonal from corner 1 to corner 3 splits the face into halves with the
// normals (0, -1, 1) and (-1, 0, 1), whose angle is 60 degrees and still accepted. With 1.5 in
// place of 1 it is 72.08 and an error. Two corners in one place give a ratio of 1e9 instead of a
// division by zero.
TEST_F(Elementmass, VerzerrteVierecke) {
  const struct {
    Punkte ecken;
    // Index into winkel of the value that the case is about.
    int was;
    float wert;
    int fehler;
  } faelle[] = {
      {{{0, 0, 0}, {1, 0, 0}, {1, 1, 1}, {0, 1, 0}}, 3, 60, 0},
      {{{0, 0, 0}, {1, 0, 0}, {1, 1, 1.5f}, {0, 1, 0}}, 3, 72.08f, ZU_VERWUNDEN},
      {{{0, 0, 0}, {1, 0, 0}, {1, 0, 0}, {0, 1, 0}}, 2, 1e9f, ZU_UNGLEICHE_KANTEN},
      {{{0, 0, 0}, {1, 0, 0}, {2, 0, 0}, {0, 1, 0}}, 1, 180, ZU_GROSSER_WINKEL},
      {{{0, 0, 0}, {1, 0, 0}, {2, 0, 0}, {1, 1e-5f, 0}}, 0, 0.000573f, ZU_KLEINER_WINKEL | ZU_GROSSER_WINKEL},
  };
  for (const auto& fall : faelle) {
    float winkel[4];
    const std::vector<int> liste = knoten_anlegen(fall.ecken);
    extreme_elementwinkel_bestimmen(104, liste.data(), winkel);
    EXPECT_NEAR(winkel[fall.was], fall.wert, 0.001);
    std::vector<Vektor> ecken;
    for (int k = 1; k <= 4; ++k) ecken.push_back(knotenort(liste[k]));
    EXPECT_EQ(gestaltfehler(104, ecken, winkel), fall.fehler);
    // Checked again because gestaltfehler gets the same array and must leave it as it was.
    EXPECT_NEAR(winkel[fall.was], fall.wert, 0.001);
  }
}

// A box of 2 x 3 x 4 cut into skewed cells of every solid type: the sizes add up, wherever the box lies.
TEST_F(Elementmass, ZellenEinesQuadersErgebenSeinVolumen) {
  const int n = 4;
  // Node numbers from 1, with x running fastest: ecke(1, 2, 3) is 1 + 1 + 5 * (2 + 5 * 3) = 87.
  const auto ecke = [n](int x, int y, int z) { return 1 + x + (n + 1) * (y + (n + 1) * z); };
  for (int z = 0; z <= n; ++z)
    for (int y = 0; y <= n; ++y)
      for (int x = 0; x <= n; ++x) {
        // Planes bent inside the box, then the whole turned about z and moved.
        const double s = x * 2. / n, t = y * 3. / n, u = z * 4. / n;
        // Zero wherever x, y or z is 0 or n, so the surface of the box stays flat and the total
        // volume stays 24 while the cells inside are skewed.
        const double b = 0.1 * std::sin(M_PI * x / n) * std::sin(M_PI * y / n) * std::sin(M_PI * z / n);
        // The factors 0.8 and 0.6 are a pure rotation, since 0.64 + 0.36 = 1, and so leave the
        // volume alone.
        const float xyz[] = {static_cast<float>(100 + 0.8 * (s + b) - 0.6 * (t - b)),
                             static_cast<float>(0.6 * (s + b) + 0.8 * (t - b)), static_cast<float>(u + b)};
        knoten_schreiben(ecke(x, y, z), xyz);
      }
  const struct {
    int typ;
    std::vector<std::vector<int>> teile;
  } faelle[] = {
      {106, {{1, 2, 3, 7}, {1, 3, 4, 7}, {1, 4, 8, 7}, {1, 8, 5, 7}, {1, 5, 6, 7}, {1, 6, 2, 7}}},
      {109, {{1, 2, 3, 5, 6, 7}, {1, 3, 4, 5, 7, 8}}},
      {112, {{1, 2, 3, 4, 5, 6, 7, 8}}},
  };
  for (const auto& fall : faelle) {
    double summe = 0;
    for (int z = 0; z < n; ++z)
      for (int y = 0; y < n; ++y)
        for (int x = 0; x < n; ++x) {
          // clang-format off
          const int zelle[] = {0, ecke(x, y, z), ecke(x + 1, y, z), ecke(x + 1, y + 1, z), ecke(x, y + 1, z),
                               ecke(x, y, z + 1), ecke(x + 1, y, z + 1), ecke(x + 1, y + 1, z + 1), ecke(x, y + 1, z + 1)};
          // clang-format on
          for (const auto& teil : fall.teile) {
            std::vector<int> liste = {static_cast<int>(teil.size())};
            // zelle has an unused 0 in front, so the corner numbers from 1 index it directly.
            for (int i : teil) liste.push_back(zelle[i]);
            const float volumen = elementvolumen_bestimmen(fall.typ, liste.data());
            EXPECT_GT(volumen, 0);
            summe += volumen;
          }
        }
    EXPECT_NEAR(summe / 24, 1, fall.typ == 106 ? 1e-5 : 1e-3) << fall.typ;  // the others' curved faces are only approximated
  }
}

TEST_F(Elementmass, BalkenLaengsSeinerRichtung) {
  const std::vector<int> liste = knoten_anlegen({{0, 0, 0}, {0, 0, 2}});
  const struct { int art, querschnittswerte; } arten[] = {{1, 5}, {2, 1}, {3, 2}, {9, 5}};
  for (const auto& art : arten)
    for (float z : {0.f, -3.f}) {
      // The count covers the kind of section, its values and the three components of the
      // direction. The direction stands behind the section values, so its place depends on the
      // kind: for kind 2 the array is 5, 2, one value, then the direction.
      std::vector<int> werte = {art.querschnittswerte + 4, art.art};
      werte.resize(2 + art.querschnittswerte, float2integer(1));
      // Either (1, 0, 0), across the beam, or (0, 0, -3), along it but pointing backwards.
      for (float r : {z == 0 ? 1.f : 0.f, 0.f, z}) werte.push_back(float2integer(r));
      const int p = property_schreiben("BALKEN", PROPERTY_BALKEN, 0);
      propertywerte_schreiben(werte.data());
      // Neither expected result is -1, so a call that writes nothing fails the test.
      float laengs = -1;
      balken_orientierung_ueberprufen(102, p, liste.data(), &laengs);
      EXPECT_EQ(laengs, z == 0 ? 0 : 1) << art.art;
      // For type 101 the answer is 0 even if the direction runs along the element.
      balken_orientierung_ueberprufen(101, p, liste.data(), &laengs);
      EXPECT_EQ(laengs, 0);
    }
}

TEST_F(Elementmass, GekruemmteKantenWerdenGerade) {
  const Punkte gerade = quadratisch(113, wuerfel);
  Punkte krumm = gerade;
  // Entries from 8 on are the mid-side nodes; each is pushed by 0.1 along one axis, taken in turn.
  for (std::size_t i = 8; i < krumm.size(); ++i) krumm[i][i % 3] += 0.1f;
  std::vector<int> werte = {113, 1, 0};
  const std::vector<int> liste = knoten_anlegen(krumm);
  // The list brings its own count, which completes the record of type, number, property, count and
  // nodes.
  werte.insert(werte.end(), liste.begin(), liste.end());
  element_schreiben(werte.data());
  EXPECT_EQ(kruemmung_der_zwischenknoten_entfernen(), 1);
  // Exact comparison works because the midpoints of a unit cube are 0, 0.5 or 1. The corners are
  // included and must not have moved.
  for (std::size_t i = 0; i < gerade.size(); ++i)
    for (int d = 0; d < 3; ++d) EXPECT_EQ(knotenkoordinaten(liste[i + 1])[d], gerade[i][d]) << i;
}
