#include "contactforces/halbraum.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

using korvex::Halbraum;

namespace {

using Werte = std::vector<double>;

constexpr int kante = 8, stellen = kante * kante;

// A grid of places on a bar that bends: how it gives way has little to do with a half space.
double nachgiebigkeit(int i, int k) {
  const double a = std::min(i % kante, k % kante), b = std::max(i % kante, k % kante), quer = i / kante - k / kante;
  return 10 * (a + 1) * (a + 1) * (3 * b - a + 2) + 50 / std::sqrt(quer * quer + 0.1 + (b - a) * (b - a));
}

Werte oeffnung(const Werte& kraft) {
  Werte weg(stellen);
  for (int i = 0; i < stellen; ++i)
    for (int k = 0; k < stellen; ++k) weg[i] += nachgiebigkeit(i, k) * kraft[k];
  return weg;
}

Halbraum anlegen() {
  Halbraum h{.ort = {}, .weite = Werte(stellen, 0.3)};
  for (int i = 0; i < stellen; ++i) h.ort.push_back({static_cast<double>(i % kante), static_cast<double>(i / kante), 0});
  return h;
}

}  // namespace

// It knows what it was told last, whichever places are closed by then.
TEST(Halbraum, KenntSeineAntwort) {
  Halbraum h = anlegen();
  Werte kraft(stellen);
  for (int n = 0; n < 5; ++n) {
    for (int i = 0; i < stellen; ++i) kraft[i] = i % 3 == 0 ? 0 : std::sin(i * (n + 1.)) + 0.5;
    lernen(h, {{kraft, oeffnung(kraft)}});
  }
  const Werte weg = oeffnung(kraft);
  for (const bool alle : {true, false}) {
    std::vector<char> zu(stellen);
    for (int i = 0; i < stellen; ++i) zu[i] = alle || i % 3 != 0;
    geschlossene_zerlegen(h, zu);
    const Werte geschaetzt = kraefte_schaetzen(h, weg);
    for (int i = 0; i < stellen; ++i) EXPECT_NEAR(geschaetzt[i], kraft[i], 1e-6) << alle << i;
  }
}

// Each estimate corrects what the one before it has left. Soon the gaps are shut, and other ones sooner still. Without learning
// the same steps lead nowhere.
TEST(Halbraum, LerntWieEsSichBiegt) {
  constexpr int hoechstens = 60;
  const auto schritte = [](Halbraum& h, bool lernend, int fall) {
    Werte rest(stellen);
    for (int i = 0; i < stellen; ++i) rest[i] = fall ? 1 + i % kante : std::cos(i / kante);
    int n = 0;
    for (; n < hoechstens && std::ranges::any_of(rest, [](double r) { return std::abs(r) > 1e-6; }); ++n) {
      geschlossene_zerlegen(h, std::vector<char>(stellen, 1));
      const Werte kraft = kraefte_schaetzen(h, rest), weg = oeffnung(kraft);
      double arbeit = 0, nutzen = 0;
      for (int i = 0; i < stellen; ++i) arbeit += kraft[i] * weg[i], nutzen += kraft[i] * rest[i];
      for (int i = 0; i < stellen; ++i) rest[i] -= nutzen / arbeit * weg[i];
      if (lernend) lernen(h, {{kraft, weg}});
    }
    return n;
  };
  Halbraum h = anlegen(), ohne = anlegen();
  const int zuerst = schritte(h, true, 0), danach = schritte(h, true, 1);
  EXPECT_LT(zuerst, hoechstens);
  EXPECT_LT(danach, zuerst);
  EXPECT_EQ(schritte(ohne, false, 0), hoechstens);
}
