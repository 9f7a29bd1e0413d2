#include "contact/gegenueber.h"

#include <gtest/gtest.h>

#include <cmath>
#include <vector>

#include "mesh/seiten.h"
#include "model/arbeitsfelder.h"
#include "model/pruefnetz.h"
#include "model/speicher.h"

using namespace korvex;

namespace {

void unverformt_rechnen() {  // nothing has moved yet
  wortsinn_freigeben();
  for (int k = 1; k <= knoten_anzahl(); ++k) *knotenfreiheitsgrad(k) = 3 * k - 2;
  zusatzknoten_schreiben(-1, 3 * knoten_anzahl() + 1);
  berechnungsgroessen_dimensionieren(1, 3 * knoten_anzahl());
}

// Of the faces that a node touches on the first elements.
std::vector<Vektor> beruehrte_normalen(int knoten, int elemente = 1) {
  const Knotenelemente netz = knotenelemente_bestimmen();
  std::vector<int> ecken;
  for (int e = 1; e <= elemente; ++e) ecken.insert(ecken.end(), elementknoten_lesen(e) + 1, elementknoten_lesen(e) + 9);
  std::vector<int> andere = aussenseiten_an(ecken, netz);
  std::erase_if(andere, [&](int flaeche) { return flaeche / 10 > elemente; });
  const std::vector<int> eigene = aussenseiten_an(std::vector{knoten}, netz);
  const Gegenueber gegenueber = gegenueber_bilden(andere);
  std::vector<Vektor> normalen;
  for (const Anblick& a : anblicke_bestimmen(gegenueber, blicke_bestimmen(std::vector{knoten}, netz), eigene, true))
    normalen.push_back(gegenueber.flaechen[a.flaeche].normale);
  return normalen;
}

}  // namespace

// A block stands with a node where four faces of the ground meet, two of which lean away by 10 degrees. It touches the one that
// it stands over of those that it sees straight, wherever rounding puts the node. A load has bent the first one by a hair.
//
//     |  leaning  |  leaning  |
//     |___________o___________|
//     |  1        |  2        |
//
TEST(Gegenueber, RundungWaehltKeineFlaeche) {
  for (const float y : {-1e-7f, 1e-7f})
    for (const float x : {-5e-3f, -1e-7f, 1e-7f, 5e-3f}) {
      SCOPED_TRACE(testing::Message() << x << " " << y);
      Pruefnetz netz;
      netz.gitter(112, 2, 2);
      for (int i = 0; i < 4; ++i) netz.element(112, zelle(i % 2, i / 2, 2));
      for (const auto& [ort, k] : netz.orte) {
        float* p = knotenkoordinaten(k);
        p[0] -= 1, p[1] -= 1, p[2] -= ort[2] < 8 ? 1 : 2;
        if (ort[2] < 8 && p[0] < 0) p[2] += 0.003f * p[0];
        if (ort[2] < 8 && p[1] > 0) p[2] -= static_cast<float>(std::tan(M_PI / 18)) * p[1];
      }
      const int mitte = netz.ecke(1, 1, 2);
      knotenkoordinaten(mitte)[0] = x, knotenkoordinaten(mitte)[1] = y, knotenkoordinaten(mitte)[2] = 0;

      unverformt_rechnen();

      std::vector<int> boden, sohle;
      for (const int flaeche : aussenseiten_an(std::vector{mitte, netz.ecke(1, 1, 1)}, knotenelemente_bestimmen()))
        (flaeche < 50 ? boden : sohle).push_back(flaeche);
      const std::vector<Blick> blicke = {{mitte, sohle[0]}};
      const std::vector<Anblick> a = anblicke_bestimmen(gegenueber_bilden(boden), blicke, sohle, true);
      ASSERT_EQ(a.size(), 1U);
      EXPECT_EQ(boden[a[0].flaeche] / 10, x < 0 ? 1 : 2);
    }
}

// A node of a pin just inside the rim of its hole is nearer to the plate's underside than to the wall. Its faces lean by some
// degrees, as flat triangles on a round surface do.
//
//      pin │ │
//    ▓▓▓▓▓▓│o│▓▓▓▓▓▓
//    ──────│ │──────
//
TEST(Gegenueber, GeneigteFlaecheBeruehrtDieWand) {
  for (const double grad : {5, 15}) {
    SCOPED_TRACE(grad);
    Pruefnetz netz;
    netz.element(112, zelle(0, 0, 0));
    for (int i = 0; i < 4; ++i) netz.element(112, zelle(3, i % 2, i / 2));
    const double neigung = std::tan(grad * M_PI / 180);
    for (const auto& [ort, k] : netz.orte) {
      float* p = knotenkoordinaten(k);
      if (ort[0] <= 4) {
        p[1] = 5 * p[1] - 2;
      } else {
        p[0] -= 3.9f, p[2] -= 0.95f;
        if (ort[0] == 16) p[0] -= static_cast<float>(neigung * (p[2] - 0.05));
      }
    }
    unverformt_rechnen();
    const std::vector<Vektor> normalen = beruehrte_normalen(netz.ecke(4, 1, 1));
    ASSERT_EQ(normalen.size(), 1U);
    EXPECT_NEAR(normalen[0].x, -1, 1e-6);
  }
}

// A ridge has dented a plate, which goes on behind both of its flanks and has nothing else to touch.
//
//        \    /
//    ─────\  /─────
//          \/
//
TEST(Gegenueber, PlatteBeruehrtDenGrat) {
  Pruefnetz netz;
  netz.element(112, zelle(0, 0, 0));
  for (int i = 0; i < 4; ++i) netz.element(112, zelle(3 + i % 2, i / 2, 0));
  for (const auto& [ort, k] : netz.orte) {
    float* p = knotenkoordinaten(k);
    if (ort[0] <= 4) {
      const float x = p[0], z = p[2];
      p[0] = x - z + 0.01f, p[1] = 3 * p[1] - 1.5f, p[2] = x + z - 0.05f;
    } else {
      p[0] -= 4, p[1] -= 1, p[2] -= 1;
    }
  }
  unverformt_rechnen();
  EXPECT_FALSE(beruehrte_normalen(netz.ecke(4, 1, 1)).empty());
}

// The flat side of a bearing goes on beyond the shoulder of a coarse shaft, whose wall leans a little. The shoulder is as near as
// the wall, however slanted its faces are.
//
//        o bearing
//    ─────┐
//   shaft  \     the node must not be pushed off the wall
//
TEST(Gegenueber, NebenDerSchulterKeineWand) {
  for (const float schraeg : {-9.f, 0.f, 9.f}) {
    SCOPED_TRACE(schraeg);
    Pruefnetz netz;
    netz.element(112, zelle(0, 0, 0));
    for (int i = 0; i < 4; ++i) netz.element(112, zelle(3 + i % 2, i / 2, 0));
    for (const auto& [ort, k] : netz.orte) {
      float* p = knotenkoordinaten(k);
      if (ort[0] <= 4) {
        p[1] = 6 * p[1] - 3 + schraeg * (1 - p[0]);
        p[0] = 3 * (p[0] - 1) + 0.3f * (1 - p[2]), p[2] = 3 * (p[2] - 1);
      } else {
        p[0] -= 3.7f, p[1] -= 1;
      }
    }
    unverformt_rechnen();
    for (const Vektor& n : beruehrte_normalen(netz.ecke(4, 1, 0))) EXPECT_LT(n.x, 0.5);
  }
}

// The sharp rim of a hole carries a ball. It curves behind the plane of the facet above it, and nearly as near is the next facet,
// which its flat side sees straighter.
//
//      ball  /                               ▓▓▓▓
//           /o▓▓▓▓▓▓       seen from above    ▓▓▓▓
//      __--    ▓▓▓▓▓                          o▓▓▓
//                ▓▓▓ plate                    ▓▓▓▓
//                                            ▓▓▓▓
//
TEST(Gegenueber, LochrandBeruehrtDieKugel) {
  Pruefnetz netz;
  for (int i = 0; i < 2; ++i) netz.element(112, zelle(i, 0, 0));
  for (int i = 0; i < 2; ++i) netz.element(112, zelle(4, i, 0));
  for (const auto& [ort, k] : netz.orte) {
    float* p = knotenkoordinaten(k);
    if (ort[0] <= 8) {  // the lower side bends by 15 degrees where the elements meet, and leans by 45 above the rim
      const double grad = (ort[0] < 4 ? 30 : 45) * M_PI / 180, weg = p[0] - 1, hoch = p[2];
      p[0] = static_cast<float>(weg * std::cos(grad) - hoch - 0.05);
      p[1] = 4 * p[1] - 2;
      p[2] = static_cast<float>(weg * std::sin(grad) + hoch - 0.03);
    } else {
      p[0] -= 3 + p[2], p[1] -= 1, p[2] -= 1;
      if (ort[0] == 16 && ort[1] != 4) p[0] -= 0.3f;
    }
  }
  unverformt_rechnen();
  const std::vector<Vektor> normalen = beruehrte_normalen(netz.ecke(4, 1, 1), 2);
  ASSERT_EQ(normalen.size(), 1U);
  EXPECT_NEAR(normalen[0].x, std::sqrt(0.5), 1e-3);
}
