#include "contactforces/verklebt.h"

#include <gtest/gtest.h>

#include <vector>

#include "solver/pruefmatrix.h"

using namespace korvex;

namespace {

using Werte = std::vector<double>;

// How far forces of the places open them.
Werte oeffnung(const Pruefmatrix& m, const std::vector<Einzelkraft>& stellen, const Werte& kraft) {
  Matrixzerlegung z;
  zerlegung_planen(z, m.graf());
  EXPECT_TRUE(zerlegen(z, m.sicht(), false));
  Werte pivots(m.freiheitsgrade() + 1), weg(m.freiheitsgrade() + 1), offen(stellen.size());
  pivots_lesen(z, pivots.data());
  for (std::size_t i = 0; i < stellen.size(); ++i)
    for (const auto& [d, wert] : stellen[i]) weg[d] += kraft[i] * wert;
  EXPECT_TRUE(einsetzen(z, pivots.data(), 1, weg.data(), m.freiheitsgrade()));
  for (std::size_t i = 0; i < stellen.size(); ++i)
    for (const auto& [d, wert] : stellen[i]) offen[i] += wert * weg[d];
  return offen;
}

}  // namespace

// The forces open the closed places by their gaps, but for the thousandth that the glue gives way by itself. Two places are the
// same, and the graph links neither side of them with the other one. The factor may stand in a file.
TEST(Verklebt, KenntDieKraefteDerGeschlossenen) {
  const Pruefmatrix m = hexaederblock(6, 2, 2);
  const auto freier = [&](int n) {  // the first degree of freedom of the n-th node that isn't clamped
    for (int i = 1;; ++i)
      if (!m.fest[m.freiheitsgrad[i]] && n-- == 0) return m.freiheitsgrad[i];
  };
  const int a = freier(0), b = freier(20), c = freier(40);
  const std::vector<Einzelkraft> stellen = {
      {{a, 1}, {b + 1, -1}}, {{a, 1}, {b + 1, -1}}, {{b, 0.6}, {b + 2, 0.8}, {c, -1}}, {{a, 1}}};
  const Werte luft = {1, 1.5, -2, 3}, eigene = {0.002, 0.002, 0.003, 0.001};
  for (const long long speicher : {0ll, 1ll << 40}) {
    Verklebt v{.matrix = m.sicht(),
               .kraefte = stellen,
               .starr = std::vector<char>(4),
               .eigene = eigene,
               .speicher = speicher,
               .schritte_ohne = 0};
    EXPECT_TRUE(geschlossene_zerlegen(v, {1, 1, 1, 0}));
    EXPECT_EQ(v.zerlegung.ausgelagert, speicher == 0);
    const Werte kraft = kraefte_schaetzen(v, luft), offen = oeffnung(m, stellen, kraft);
    for (int i = 0; i < 3; ++i) EXPECT_NEAR(offen[i] + eigene[i] / 1000 * kraft[i], luft[i], 1e-9) << i;
    EXPECT_EQ(kraft[3], 0);
  }
}

// Glue comes at once where a step has left more than there was, and there is a long way to go.
TEST(Verklebt, KommtFrueherWoSchritteWenigHelfen) {
  const Pruefmatrix m = hexaederblock(2, 2, 2);
  const int letzter = m.freiheitsgrad.back() - 1;
  for (const double genau : {1e-9, 0.1}) {
    Verklebt v{.matrix = m.sicht(),
               .kraefte = {{{letzter, 1}}},
               .starr = {0},
               .eigene = {0.001},
               .speicher = 1ll << 40,
               .schritte_ohne = 50,
               .genau = genau};
    for (const double luft : {1., 0.5, 0.8}) {
      EXPECT_FALSE(geschlossene_zerlegen(v, {1})) << luft;
      kraefte_schaetzen(v, {luft});
    }
    EXPECT_EQ(geschlossene_zerlegen(v, {1}), genau < 0.1);
  }
}

// It would link each node of that face with all others.
TEST(Verklebt, LaesstAusWerAmMittelEinerFlaecheHaengt) {
  const Pruefmatrix m = hexaederblock(6, 6, 6);
  Einzelkraft mittel;
  for (int d = 1; d <= m.freiheitsgrade(); ++d)
    if (!m.fest[d]) mittel.emplace_back(d, 0.001);
  const Einzelkraft einzelne = {mittel.back()};
  Verklebt v{.matrix = m.sicht(),
             .kraefte = {mittel, einzelne},
             .starr = {0, 0},
             .eigene = {0.001, 0.001},
             .speicher = 1ll << 40,
             .schritte_ohne = 0};
  EXPECT_FALSE(geschlossene_zerlegen(v, {1, 0}));
  EXPECT_EQ(kraefte_schaetzen(v, {2, 1}), (Werte{2000, 0}));
  EXPECT_TRUE(geschlossene_zerlegen(v, {1, 1}));
  EXPECT_EQ(v.geklebte, std::vector<std::size_t>{1});
}
