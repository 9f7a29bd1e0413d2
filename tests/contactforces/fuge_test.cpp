#include "contactforces/fuge.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <optional>
#include <random>
#include <vector>

#include "model/matrizen.h"
#include "model/vektor.h"

using namespace korvex;

namespace {

// Places on bodies with a few soft ways to give way, often fewer than there are places: each moves most of the others.
struct Zufallsfuge {
  std::size_t n;
  Werte wege;  // C: how far a force of 1 at one place opens another one
  Werte luft;

  explicit Zufallsfuge(unsigned nummer) {
    constexpr std::size_t weiche = 5;
    constexpr double hart = 0.001;
    std::mt19937 zufall(nummer);
    const auto wert = [&] { return 2. * zufall() / std::mt19937::max() - 1; };
    n = 4 + zufall() % 8;
    Werte b(n * weiche);
    for (double& w : b) w = wert();
    for (std::size_t i = 0; i < n; ++i) {
      luft.push_back(wert());
      for (std::size_t k = 0; k < n; ++k) {
        double& c = wege.emplace_back(i == k ? hart : 0);
        for (std::size_t w = 0; w < weiche; ++w) c += b[weiche * i + w] * b[weiche * k + w];
      }
    }
  }

  Werte oeffnung(const Werte& kraft) const {
    Werte weg(n);
    for (std::size_t i = 0; i < n; ++i)
      for (std::size_t k = 0; k < n; ++k) weg[i] += wege[n * i + k] * kraft[k];
    return weg;
  }

  // If just these places touch: nothing, where one of them would pull, or another one get through.
  std::optional<Werte> kraefte(unsigned geschlossene) const {
    std::vector<std::size_t> zu;
    for (std::size_t i = 0; i < n; ++i)
      if (geschlossene >> i & 1) zu.push_back(i);
    Werte c, x, kraft(n);
    for (const std::size_t i : zu) {
      x.push_back(-luft[i]);
      for (const std::size_t k : zu) c.push_back(wege[n * i + k]);
    }
    const int anzahl = static_cast<int>(zu.size());
    if (anzahl > 0 && !cholesky_zerlegen(anzahl, c.data())) return {};
    if (anzahl > 0) cholesky_einsetzen(anzahl, c.data(), x.data());
    for (std::size_t i = 0; i < zu.size(); ++i)
      if ((kraft[zu[i]] = x[i]) < 0) return {};
    const Werte weg = oeffnung(kraft);
    for (std::size_t i = 0; i < n; ++i)
      if (!(geschlossene >> i & 1) && luft[i] + weg[i] < 0) return {};
    return kraft;
  }
};

}  // namespace

// Of all guesses who touches just one fits. Changing all wrong places at once goes round in circles in some of these joints.
TEST(Fuge, FindetWerSichBeruehrt) {
  constexpr unsigned fugen = 1000;
  constexpr double genau = 1e-10, gleich = 1e-5;
  for (unsigned nummer = 1; nummer <= fugen; ++nummer) {
    const Zufallsfuge z(nummer);
    std::optional<Werte> richtig;
    for (unsigned zu = 0; !richtig && zu < 1u << z.n; ++zu) richtig = z.kraefte(zu);
    ASSERT_TRUE(richtig) << nummer;

    Fuge f{.luft = z.luft, .kraft = Werte(z.n), .zu = {}, .eigene = {}};
    for (std::size_t i = 0; i < z.n; ++i) f.zu.push_back(z.luft[i] < 0), f.eigene.push_back(z.wege[(z.n + 1) * i]);
    const Werte kraft = fuge_schliessen(f, genau,
                                        {.oeffnung = [&](const Werte& k) { return z.oeffnung(k); },
                                         .zerlegen = [](const std::vector<char>&) { return false; },
                                         .schaetzen = [](const Werte& luft) { return luft; }});
    const double groesste = std::max(1., groesster_betrag(*richtig));
    for (std::size_t i = 0; i < z.n; ++i) EXPECT_NEAR(kraft[i], (*richtig)[i], gleich * groesste) << nummer << " " << i;
  }
}

// A rigid plate is pushed evenly out of 25 places, and moves in three ways only: rounding of the gaps doesn't decide who
// carries it. If the places didn't give way a little by themselves, one of them could carry it all.
TEST(Fuge, StarrePlatteRuhtGleichmaessig) {
  constexpr int seite = 5, n = seite * seite;
  constexpr double genau = 1e-10, anteil = 1. / n;
  const auto hebel = [](int i) { return Vektor{1, i % seite - 2., i / seite - 2.}; };
  const auto oeffnung = [&](const Werte& kraft) {
    Vektor bewegung{};
    for (int i = 0; i < n; ++i) bewegung = bewegung + kraft[i] * hebel(i);
    Werte weg;
    for (int i = 0; i < n; ++i) weg.push_back(punktprodukt(bewegung, hebel(i)));
    return weg;
  };
  std::mt19937 zufall(1);
  for (int versuch = 1; versuch <= 20; ++versuch) {
    Fuge f{.luft = {}, .kraft = Werte(n), .zu = std::vector<char>(n, 1), .eigene = Werte(n, 1.)};
    for (int i = 0; i < n; ++i) f.luft.push_back(-1 + genau * (2. * zufall() / std::mt19937::max() - 1));
    const Werte kraft = fuge_schliessen(f, genau,
                                        {.oeffnung = oeffnung,
                                         .zerlegen = [](const std::vector<char>&) { return false; },
                                         .schaetzen = [](const Werte& luft) { return luft; }});
    for (int i = 0; i < n; ++i) EXPECT_NEAR(kraft[i], anteil, 0.1 * anteil) << versuch << " " << i;
  }
}
