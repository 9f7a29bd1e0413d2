#include "contact/gegenueber.h"

#include <gtest/gtest.h>

#include <cmath>
#include <vector>

#include "mesh/seiten.h"
#include "model/arbeitsfelder.h"
#include "model/pruefnetz.h"
#include "model/speicher.h"

using namespace korvex;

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

      wortsinn_freigeben();  // from here on it is a run, in which nothing has moved yet
      for (int k = 1; k <= knoten_anzahl(); ++k) *knotenfreiheitsgrad(k) = 3 * k - 2;
      zusatzknoten_schreiben(-1, 3 * knoten_anzahl() + 1);
      berechnungsgroessen_dimensionieren(1, 3 * knoten_anzahl());

      std::vector<int> boden, sohle;
      for (const int flaeche : aussenseiten_an(std::vector{mitte, netz.ecke(1, 1, 1)}, knotenelemente_bestimmen()))
        (flaeche < 50 ? boden : sohle).push_back(flaeche);
      const std::vector<Blick> blicke = {{mitte, sohle[0]}};
      const std::vector<Anblick> a = anblicke_bestimmen(gegenueber_bilden(boden), blicke, sohle, true);
      ASSERT_EQ(a.size(), 1U);
      EXPECT_EQ(boden[a[0].flaeche] / 10, x < 0 ? 1 : 2);
    }
}
