// Small models that one rule alone makes right. Without it each of them is wrong by the part that stands beside it, and no other
// test notices.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

#include "laeufe/lauf.h"

namespace {

constexpr int weg = 231, reaktion = 251;

struct Fall {
  const char* deck;
  int schluessel;
  double soll;  // the largest value
  int meldungen;
};

int zeitpunkte(const Lauf& lauf, int schluessel) {
  return static_cast<int>(std::ranges::count(lauf.bloecke, schluessel, &korvex::Bofblock::schluessel));
}

// Of all nodes and directions, in the n-th block with this key.
double groesster_wert(const Lauf& lauf, int schluessel, int n) {
  double groesster = 0;
  for (const Lauf::Zeile& zeile : lauf.zeilen(schluessel, n))
    for (std::size_t i = 0; i < 3; ++i) groesster = std::max(groesster, std::abs(zeile.werte[i]));
  return groesster;
}

std::string beispiel(const std::string& name) {
  return dateiinhalt(std::string(KORVEX_QUELLE) + "/tests/laeufe/einzelregeln/" + name + ".inp");
}

}  // namespace

TEST(Einzelregeln, GroessterWegOderGroessteReaktion) {
  const Fall faelle[] = {
      {"stumpf_ab", weg, 0.0103, 0},          // two blocks end to end, flush, whole parts as sets: 30 %
      {"fuss_versetzt", weg, 0.00455, 0},     // a coarse foot on a fine plate: as one mesh 0.00525
      {"feder_im_schlitz", weg, 0.0209, 1},   // a tongue with play in its slot stands on the floor alone: 79 %
      {"ringspalt_12_17", weg, 0.000200, 0},  // a shaft with 17 faces around, glued into a ring with 12 across a gap: 13 %
      {"ring_gleitet", weg, 0.000321, 2},  // a fine ring on a coarse one, 13 and 17 faces around, slides on it: 150 times as much
      {"fuss_hoch_ab", reaktion, 105, 1},  // a coarse block stands on a plate, free contact: 6 %
      {"fuss_dreht", reaktion, 1561, 0},   // a rigid foot turns by 0.6 on a soft block: 28 %
      {"balken_ganz_innen", weg, 0.00473, 0},        // a row of beams lies whole in a solid: 1 %, and a false warning
      {"viertel_kontakt", weg, 0.00925, 0},          // a quarter of two blocks in contact, turned by 45 degrees: refused
      {"drehstab_duenn", weg, 1.75e-5, 0},           // a thin rod on a small face of a solid: refused as loose
      {"kasten_ecke_nl_schief", reaktion, 2320, 0},  // glued sheets, clamped where they meet, bend far: 150 times as much
  };
  for (const auto& f : faelle) {
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(beispiel(f.deck)), 0) << lauf.protokoll;
    EXPECT_NEAR(groesster_wert(lauf, f.schluessel, zeitpunkte(lauf, f.schluessel) - 1), f.soll, 0.01 * f.soll) << f.deck;
    EXPECT_EQ(lauf.anzahl("WARNING"), f.meldungen) << lauf.protokoll;
  }
}

// Rules of contact. An even mesh, the same parts with picked faces, or theory tell about the same.
TEST(Einzelregeln, KontaktGroessterWertImVerlauf) {
  const Fall faelle[] = {
      {"dach_zwischen_reihen", weg, 0.00175, 1},  // a ridge between two rows of its plate, on one 0.0019: 0.0040, and no rest
      {"kugel_auf_lochrand", weg, 0.0191, 1},     // a ball on the sharp rim of a hole, even mesh 0.0187: 0.16
      {"kegel_buendig", weg, 0.01053, 1},         // a cone in its seat, flush with it, even mesh 0.0106: 0.31, and no rest
      {"keil_in_kerbe", weg, 0.001416, 1},        // flat flanks of one element each, in a groove that fits: a false warning
      {"kante_auf_kante", weg, 0.000879, 1},  // a bolt with a head on the rim of its hole, picked faces 0.00087: 14, and no rest
      {"fuss_gerundet", weg, 0.000759, 1},    // a sole between roundings, picked faces 0.00076: 13 %
      {"stift_halb_mit_spiel", weg, 0.00325, 1},  // glued, tight in one half of its hole, picked faces the same: 0.00044
      {"blattfeder_treibt", reaktion, 3.094, 3},  // a loose leaf spring is pressed flat, with a hair of noise 3.094: refused
      {"hebel_auf_welle", reaktion, 88.8, 2},     // meshes that hardly differ take turns with their nodes, one side alone: 8312
      {"weiche_matte", weg, 0.1849, 1},           // a rubber mat between plates, NONLINEAR STRAIN, glued the same: refused
      {"stab_wieder_kalt", reaktion, 359.5, 1},   // a rod with play gets warm, 2900 N in all by theory: refused when cold again
  };
  for (const auto& f : faelle) {
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(beispiel(f.deck)), 0) << f.deck << lauf.protokoll;
    double groesster = 0;
    for (int n = 0; n < zeitpunkte(lauf, f.schluessel); ++n)
      groesster = std::max(groesster, groesster_wert(lauf, f.schluessel, n));
    EXPECT_NEAR(groesster, f.soll, 0.01 * f.soll) << f.deck;
    EXPECT_EQ(lauf.anzahl("WARNING"), f.meldungen) << f.deck << lauf.protokoll;
  }
}

double groesster_weg(const Lauf& lauf) {
  double groesster = 0;
  for (const Lauf::Zeile& z : lauf.zeilen(weg)) groesster = std::max(groesster, std::hypot(z.werte[0], z.werte[1], z.werte[2]));
  return groesster;
}

// Halves and quarters that lie askew, their cuts held by equations, with a load on a coupled node. Coordinates are rounded. Ways,
// and the force and moment that the supports bear, are those of the same part along the axes.
TEST(Einzelregeln, SchiefeSchnitteHaltenNurQuer) {
  const struct {
    const char* deck;
    double weg, kraft, moment;
  } faelle[] = {{"schief_halb", 0.02702, 85.69, 563.9},
                {"schief_viertel", 1.268e-4, 16.81, 96.70},
                {"schief_viertelring", 1.137e-4, 300, 2886.6},
                {"schief_kette", 7.075e-5, 100, 0}};  // the coupled node hangs on another one by its ways alone
  for (const auto& f : faelle) {
    SCOPED_TRACE(f.deck);
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(beispiel(f.deck)), 0) << lauf.protokoll;
    EXPECT_NEAR(groesster_weg(lauf), f.weg, 0.005 * f.weg);
    EXPECT_NEAR(std::hypot(lauf.summe(reaktion, 0), lauf.summe(reaktion, 1), lauf.summe(reaktion, 2)), f.kraft, 1e-3 * f.kraft);
    const std::vector<double> gekoppelter = lauf.zeilen(reaktion).back().werte;
    EXPECT_NEAR(std::hypot(gekoppelter[3], gekoppelter[4], gekoppelter[5]), f.moment, 1e-3 * f.moment + 0.01);
  }
}

// A *KINEMATIC node leads nodes of a joint. Half of a part that lies askew is held by equations there, and does what it does
// along the axes, or as one piece. A block that is rigid altogether hangs on its glue alone: 1.43e-4 if that is 1000 times as
// stiff.
TEST(Einzelregeln, KleberHaeltStarreTeile) {
  const struct {
    const char* deck;
    double weg, genau;
  } faelle[] = {
      {"geklebt_seite_schief", 3.502e-4, 0.005}, {"geklebt_fuge_schief", 2.884e-5, 0.005}, {"geklebt_ganz_starr", 1.43e-4, 0.2}};
  for (const auto& f : faelle) {
    SCOPED_TRACE(f.deck);
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(beispiel(f.deck)), 0) << lauf.protokoll;
    EXPECT_NEAR(groesster_weg(lauf), f.weg, f.genau * f.weg);
  }
}

// Half of a plate with a pad, cut across y, with large ways: a corner of the pad at the cut, whose way across it is held, follows
// the plate in the others. Glued in all three it has 52 MPa along y.
TEST(Einzelregeln, EckeAmSchnittFolgtGenau) {
  Lauf lauf;
  ASSERT_EQ(lauf.rechnen(beispiel("symmetrie_doppler_weit")), 0) << lauf.protokoll;
  EXPECT_NEAR(lauf.werte(599)[194][1], 76.6, 0.8);
}

// More bonds than the coarse side has nodes: the rim of a fine bolt is glued to two plates where these meet, and a fine ring is
// clamped at its bore where it lies on another one.
TEST(Einzelregeln, LagerTragenDieLastAuchWoZuVielesHaelt) {
  const struct {
    const char* deck;
    double x, z;
  } faelle[] = {{"bolzen_in_zwei_platten", -1000, 1000}, {"ring_auf_ring", 0, 10194.86}};
  for (const auto& f : faelle) {
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(beispiel(f.deck)), 0) << lauf.protokoll;
    EXPECT_NEAR(lauf.summe(reaktion, 0), f.x, 0.2) << f.deck;
    EXPECT_NEAR(lauf.summe(reaktion, 2), f.z, 0.2) << f.deck;
  }
}

// A strip of one layer is bent and pulled beyond its yield stress, beside a bar that is pulled until it yields. The order of the
// elements says nothing about who is whose neighbour.
TEST(Einzelregeln, WarnungVorElastischerBiegungInJederReihenfolge) {
  for (const char* deck : {"biegung_zugstab_vorn", "biegung_zugstab_hinten"}) {
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(beispiel(deck)), 0) << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl("Ein Material fliesst nicht, wo sich Elemente mit nur einem Punkt biegen"), 1) << deck;
    EXPECT_EQ(lauf.anzahl("das 1.3-fache der Fliessgrenze"), 1) << deck << lauf.protokoll;
  }
}

// A bar has yielded in bending. The mean of all points would hide how far the middle of an element has come.
TEST(Einzelregeln, MitteEinesElementsNachDemPunktDerSieTrifft) {
  Lauf lauf;
  ASSERT_EQ(lauf.rechnen(beispiel("mitte_fliesst_c3d20")), 0) << lauf.protokoll;
  const auto ende = std::ranges::count(lauf.bloecke, 599, &korvex::Bofblock::schluessel) - 1;
  auto spannungen = lauf.werte(599, static_cast<int>(ende));
  for (const auto& [element, soll] : {std::pair{1, 267.}, {3, 289.}, {5, 223.}})
    EXPECT_NEAR(std::abs(spannungen[element][0]), soll, 2) << element;
}

// A roller of quadratic elements is moved up a ramp and past its end. More of its nodes touch than it has ways to give way.
TEST(Einzelregeln, RolleKommtUeberDieRampe) {
  Lauf lauf;
  ASSERT_EQ(lauf.rechnen(beispiel("rolle_ueber_rampe")), 0) << lauf.protokoll;
  constexpr int nabe = 289;
  const auto ende = std::ranges::count(lauf.bloecke, weg, &korvex::Bofblock::schluessel) - 1;
  EXPECT_NEAR(lauf.werte(weg, static_cast<int>(ende)).at(nabe)[2], 8, 0.01);
}
