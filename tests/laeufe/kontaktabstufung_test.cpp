// Two parts touch, and one mesh is finer in one place: there it gives the nodes of the contact.
#include <gtest/gtest.h>

#include <algorithm>

#include "laeufe/lauf.h"

namespace {

constexpr int weg = 231, knotenspannung = 619;

std::string beispiel(const std::string& name) {
  return dateiinhalt(std::string(KORVEX_QUELLE) + "/tests/laeufe/abgestuft/" + name + ".inp");
}

// The largest value of a row in each of these blocks.
template <class F>
std::vector<double> groesste(const Lauf& lauf, int schluessel, F wert) {
  std::vector<double> ergebnis;
  for (int n = 0; n < std::ranges::count(lauf.bloecke, schluessel, &korvex::Bofblock::schluessel); ++n) {
    double& groesster = ergebnis.emplace_back(0);
    for (const Lauf::Zeile& z : lauf.zeilen(schluessel, n)) groesster = std::max(groesster, wert(z.werte));
  }
  return ergebnis;
}

}  // namespace

// With even meshes the largest stress is as it stands here. The nodes of the coarser mesh pricked the finer one with 2 to 10
// times as much.
TEST(Kontaktabstufung, NichtsStichtInsFeinereNetz) {
  const struct {
    const char* deck;
    double gleichmaessig;
  } faelle[] = {{"platten_fein_an_ecke", 112},
                {"presssitz_nabe_fein", 371},
                {"blech_auf_feinem_block", 194},
                {"klotz_gleitet_ins_grobe", 192}};
  for (const auto& f : faelle) {
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(beispiel(f.deck)), 0) << lauf.protokoll;
    const std::vector<double> spannungen = groesste(lauf, knotenspannung, mises);
    ASSERT_FALSE(spannungen.empty());
    for (const double s : spannungen) EXPECT_LT(s, 1.2 * f.gleichmaessig) << f.deck;
  }
}

// Wherever the block has slid to, it stands as high.
TEST(Kontaktabstufung, GleitetInsGrobeUndSinktNichtEin) {
  Lauf lauf;
  ASSERT_EQ(lauf.rechnen(beispiel("klotz_gleitet_ins_grobe")), 0) << lauf.protokoll;
  const std::vector<double> tiefen = groesste(lauf, weg, [](const std::vector<double>& u) { return -u[2]; });
  ASSERT_EQ(tiefen.size(), 4u);
  for (const double t : tiefen) EXPECT_NEAR(t, 0.0084, 0.05 * 0.0084);
}

// Which side gives the nodes doesn't change with what the load tilts.
TEST(Kontaktabstufung, KommtMitGrossenWegenZurRuhe) {
  Lauf lauf;
  ASSERT_EQ(lauf.rechnen(beispiel("platten_nichtlinear_c3d4")), 0) << lauf.protokoll;
  EXPECT_GE(lauf.anzahl(" Iteration: 2,"), 1);
  EXPECT_EQ(lauf.anzahl(" Iteration: 7,"), 0) << lauf.protokoll;
}
