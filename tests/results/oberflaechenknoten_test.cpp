#include "results/oberflaechenknoten.h"

#include <gtest/gtest.h>

#include "elements/modell.h"
#include "model/topologie.h"

using namespace korvex;

// Two cubes side by side and a shell away from them: the nodes between the cubes lie on the surface and inside.
TEST(Oberflaechenknoten, SeitenZwischenKoerpernLiegenInnen) {
  modell_beginnen();
  for (int x = 0; x < 4; ++x)
    for (int i = 0; i < 4; ++i) knoten(x, i == 1 || i == 2, i > 1);
  for (int e = 0; e < 2; ++e) {
    std::vector<int> liste;
    for (int i = 1; i <= 8; ++i) liste.push_back(4 * e + i);
    elementshow_setzen(element(112, 0, liste), 1);
  }
  element(103, 0, {13, 14, 15});
  const Knotenelemente elemente = knotenelemente_bestimmen();
  std::vector<int> marken(17);
  std::vector<float> werte(8 * 16 + 1, 1.f);
  lstdatei_oberflaechenknoten_kennzeichnen(elemente.start.data(), elemente.liste.data(), marken.data(), werte.data());
  EXPECT_EQ(marken, (std::vector<int>{0, 2, 2, 2, 2, 6, 6, 6, 6, 2, 2, 2, 2, 1, 1, 1, 0}));
}
