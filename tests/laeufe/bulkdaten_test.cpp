// Bulk data of other programs computes here as there: each row has its displacement by hand, and keeps it through exports.
#include <gtest/gtest.h>

#include "laeufe/importlauf.h"

using namespace korvex;

namespace {

// The cards of a case follow directly after this text. Only supports and loads of set 1 are
// chosen, so each SPC1, FORCE, MOMENT and PLOAD4 below carries a 1.
constexpr const char* steuerung = "SOL 101\nCEND\nSPC=1\nLOAD=1\nBEGIN BULK\n";

// A bar along x of ten elements, 100 long and clamped at node 1. `achsen` is the system of its nodes, `dahinter` a second line.
std::string stab(const std::string& karten, const std::string& achsen = "", const std::string& dahinter = "") {
  // `achsen` fills the last field of each node and leaves the coordinates in the basic system.
  // `dahinter` comes right behind the direction 0, 1, 0 of the bar: a text with a comma in front
  // fills the next field of the same line, one with a line break starts the continuation.
  std::string text = steuerung;
  for (int i = 1; i <= 11; ++i) text += formatiert("GRID,%i,,%i.,0.,0.,%s\n", i, 10 * i - 10, achsen.c_str());
  for (int i = 1; i <= 10; ++i) text += formatiert("CBAR,%i,1,%i,%i,0.,1.,0.%s\n", i, i, i + 1, dahinter.c_str());
  return text + "SPC1,1,123456,1\n" + karten + "ENDDATA\n";
}

// The axis y of these nodes is the global z.
const std::string gedreht = "CORD2R,5,0,0.,0.,0.,0.,-1.,0.\n,1.,0.,0.\n";
// The force names system 0, so it points along the global -y even where the nodes have axes of
// their own.
const std::string stahl = "MAT1,1,210000.,,0.3\n", quer = "FORCE,1,11,0,1.,0.,-100.,0.\n";
// A square of 10 x 10 has I = 10^4 / 12 = 833.33. Under `quer` the end moves by P L^3 / 3EI = 100
// * 1e6 / (3 * 210000 * 833.33) = 0.1905.
const std::string quadrat = "PBAR,1,1,100.,833.33,833.33,1406.\n";

// A cube 10 x 10 x 10 on its base, free to shrink to the sides.
const std::string wuerfel =
    "GRID,1,,0.,0.,0.\nGRID,2,,10.,0.,0.\nGRID,3,,10.,10.,0.\nGRID,4,,0.,10.,0.\n"
    "GRID,5,,0.,0.,10.\nGRID,6,,10.,0.,10.\nGRID,7,,10.,10.,10.\nGRID,8,,0.,10.,10.\n"
    "PSOLID,1,1\nMAT1,1,210000.,,0.\nSPC1,1,3,1,2,3,4\nSPC1,1,12,1\nSPC1,1,2,2\n";

// A strip 100 x 10 of ten shells, with a thickness of its own at each.
std::string blech(const std::string& dicken) {
  // `dicken` is the continuation line of each shell and must bring its own line break, or the next
  // card would run into it.
  std::string text = steuerung;
  for (int i = 0; i <= 10; ++i)
    text += formatiert("GRID,%i,,%i.,0.,0.\nGRID,%i,,%i.,10.,0.\n", 2 * i + 1, 10 * i, 2 * i + 2, 10 * i);
  for (int i = 1; i <= 10; ++i)
    text += formatiert("CQUAD4,%i,1,%i,%i,%i,%i\n%s", i, 2 * i - 1, 2 * i + 1, 2 * i + 2, 2 * i, dicken.c_str());
  // The property says a thickness of 1, the cases say 2 at the corners, as a length or as a share
  // of that 1. Either way I = 10 * 2^3 / 12 = 6.667 and the end sinks by 0.238; if the corners
  // were ignored, it would be 1.905.
  return text + "PSHELL,1,1,1.,1\nMAT1,1,210000.,,0.\nSPC1,1,123456,1,2\nFORCE,1,21,,0.5,0.,0.,-1.\nFORCE,1,22,,0.5,0.,0.,-1.\n";
}

// A strip 100 x 10 x 1 of one layer of bricks, three nodes across and two high. 1 N pulls its end down.
std::string ziegelstreifen() {
  std::string text = steuerung;
  for (int i = 0; i <= 20; ++i)
    for (int k = 1; k <= 6; ++k) {
      // k runs upwards first and then across: k = 4 lies at y = 5, z = 1.
      text += formatiert("GRID,%i,,%i.,%i.,%i.\n", 6 * i + k, 5 * i, 5 * ((k - 1) / 2), (k - 1) % 2);
      if (i == 0) text += formatiert("SPC1,1,123,%i\n", k);
      // Six nodes with 0.166667 each make up the 1 N.
      if (i == 20) text += formatiert("FORCE,1,%i,,0.166667,0.,0.,-1.\n", 6 * i + k);
    }
  for (int i = 0; i < 40; ++i) {
    // Bricks come in pairs across the strip. For i = 3, k is 6 + 2 + 1 = 9, the node at (5, 5, 0);
    // the lower face is 9, 15, 17, 11, and the upper one has each number plus one.
    const int k = 6 * (i / 2) + 2 * (i % 2) + 1;
    text += formatiert("CHEXA,%i,1,%i,%i,%i,%i,%i,%i\n,%i,%i\n", i + 1, k, k + 6, k + 8, k + 2, k + 1, k + 7, k + 9, k + 3);
  }
  return text + "PSOLID,1,1\nMAT1,1,210000.,,0.3\n";
}

// An empty `meldung` demands that the import reports nothing; otherwise the report must contain
// it. `richtung` counts from 0, with rotations from 3 on, and `soll` must not be zero because
// results are divided by it.
struct Fall {
  const char* name;
  std::string deck, meldung;
  int knoten;
  std::size_t richtung;
  double soll;
};

}  // namespace

TEST(Bulkdaten, RechnenWieImProgrammDasSieSchrieb) {
  // The numbers tell right from wrong readings. With the nodes' axes, the bar's first plane is the
  // global xz, so a force along y meets I = 1666.7 and gives 0.0952; with the basic system it
  // meets 6666.7 and gives 0.0238. The offset of 10 turns the pull of 1000 into a moment of 10000,
  // and M L^2 / 2EI = 0.0357. Twisting gives 0.00088 with G = E / 2.6, but would give 0.00178 with
  // the 40000 on the card.
  const Fall faelle[] = {
      {"directions count in the system of the node", stab(gedreht + "PBAR,1,1,200.,6666.7,1666.7,4500.\n" + stahl + quer, "5"),
       "", 11, 1, -0.0952},
      {"unless they say that it is the basic one",
       stab(gedreht + "PBAR,1,1,200.,6666.7,1666.7,4500.\n" + stahl + quer, "5", ",BGG"), "", 11, 1, -0.0238},
      {"and so do offsets: the pull bends the bar about y",
       stab(gedreht + "PBAR,1,1,200.,6666.7,1666.7,4500.\n" + stahl + "FORCE,1,11,0,1000.,1.,0.,0.\n", "5",
            "\n,,,0.,10.,0.,0.,10.,0."),
       "", 11, 2, 0.0357},
      {"no torsion constant", stab("PBAR,1,1,100.,833.33,833.33\n" + stahl + quer), "", 11, 1, -0.1905},
      {"no area", stab("PBAR,1,1,,833.33,833.33,1406.\n" + stahl + quer), "", 11, 1, -0.1905},
      {"a ratio of 0.75 from E and G", stab(quadrat + "MAT1,1,210000.,60000.\n" + quer), "MAT1 G (mit anderer Steifigkeit)", 11,
       1, -0.1905},
      {"E and NU count, not G", stab(quadrat + "MAT1,1,210000.,40000.,0.3\nMOMENT,1,11,,1000.,1.,0.,0.\n"),
       "MAT1 G (mit anderer Steifigkeit)", 11, 3, 0.00088},
      {"one layer of bricks bends", ziegelstreifen(), "", 121, 2, -1.87},
      {"thickness at the elements", blech(",,,2.,2.,2.,2.\n"), "", 21, 2, -0.238},
      {"thickness as a share", blech(",,1,2.,2.,2.,2.\n"), "", 21, 2, -0.238},
      {"a cube listed from the other side",
       steuerung + wuerfel + "CHEXA,1,1,1,4,3,2,5,8\n,7,6\nFORCE,1,5,,25.,0.,0.,1.\nFORCE,1,6,,25.,0.,0.,1.\n" +
           "FORCE,1,7,,25.,0.,0.,1.\nFORCE,1,8,,25.,0.,0.,1.\n",
       "", 5, 2, 4.762e-5},
      {"a superelement in front: one rod",
       "SOL 101\nCEND\nSPC=1\nLOAD=1\nBEGIN SUPER=1\nGRID,1,,0.,0.,0.\nGRID,2,,10.,0.,0.\nCROD,1,1,1,2\nPROD,1,1,1.\n" + stahl +
           "BEGIN BULK\nGRID,3,,0.,0.,0.\nGRID,4,,20.,0.,0.\nCROD,2,2,3,4\nPROD,2,1,1.\n" + stahl +
           "SPC1,1,123,3\nSPC1,1,23,4\nFORCE,1,4,,100.,1.,0.,0.\n",
       "BEGIN SUPER (ohne dieses Element)", 4, 0, 0.00952},
  };
  for (const Fall& f : faelle) {
    SCOPED_TRACE(f.name);
    Importlauf lauf;
    ASSERT_EQ(lauf.importieren_und_rechnen("teil.bdf", f.deck), 0) << lauf.protokoll;
    EXPECT_TRUE(f.meldung.empty() ? lauf.meldung.empty() : lauf.meldung.find(f.meldung) != std::string::npos) << lauf.meldung;
    EXPECT_NEAR(lauf.verschiebung(f.knoten, f.richtung) / f.soll, 1, 0.01);
    EXPECT_EQ(lauf.anzahl("Teilgebieten"), 0);
    // This has to be kept before the export, whose run replaces the results in `lauf`. The two
    // runs must agree far more closely than the one per cent granted to the formula.
    const double vorher = lauf.verschiebung(f.knoten, f.richtung);
    ASSERT_EQ(lauf.exportieren_und_rechnen("neu.dat"), 0) << lauf.protokoll;
    EXPECT_NEAR(lauf.verschiebung(f.knoten, f.richtung) / vorher, 1, 1e-4);
  }
}

// Other programs load nodes that only a support holds, as reference points of a whole assembly.
TEST(Bulkdaten, EineLastImLagerStoertNurAllein) {
  // Node 19 belongs to no element and is held in all six directions, so its force goes straight
  // into the support. In the last case only y and z are held, and the force along x finds nothing.
  const std::string im_lager = "GRID,19,,50.,50.,0.\nSPC1,1,123456,19\nFORCE,1,19,0,5.,1.,0.,0.\n";
  const struct {
    std::string karten;
    int status;
  } faelle[] = {{quer + im_lager, 0},
                {im_lager, 1},
                {quer + im_lager + "GRID,20,,50.,50.,0.\nFORCE,1,20,0,5.,1.,0.,0.\n", 1},  // nothing holds this one
                {quer + "GRID,19,,50.,50.,0.\nSPC1,1,23,19\nFORCE,1,19,0,5.,1.,0.,0.\n", 1}};
  for (const auto& f : faelle) {
    SCOPED_TRACE(f.karten);
    Importlauf lauf;
    EXPECT_EQ(lauf.importieren_und_rechnen("teil.bdf", stab(quadrat + stahl + f.karten)), f.status) << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl("findet nichts, auf das sie wirkt"), f.status);
    // A refused run has no displacement to read, so the expected value stands in for it and only
    // the status and the message count.
    EXPECT_NEAR(f.status ? -0.1905 : lauf.verschiebung(11, 1), -0.1905, 0.001);
  }
}

TEST(Bulkdaten, DrueckeAufPyramidenBleibenDurchJedesFormat) {
  Importlauf lauf;
  // Each side face has an area vector of 50 outwards and 25 upwards, the base one of 100. With
  // pressures 1 to 5, x gets 50 * (5 - 3) = 100, y gets 50 * (2 - 4) = -100 and z gets 100 - 25 *
  // (2 + 3 + 4 + 5) = -250; the supports answer with the opposite. As all pressures differ,
  // exchanging two faces changes a sum.
  const auto pruefen = [&] {
    const double soll[] = {-100, 100, 250};
    for (std::size_t i = 0; i < 3; ++i) EXPECT_NEAR(lauf.summe(EB_REAKTIONSKRAFT, i), soll[i], 0.01);
  };
  const std::string deck =
      steuerung + std::string(
                      "GRID,1,,0.,0.,0.\nGRID,2,,10.,0.,0.\nGRID,3,,10.,10.,0.\nGRID,4,,0.,10.,0.\nGRID,5,,5.,5.,10.\n"
                      "CPYRAM,1,1,1,2,3,4,5\nPSOLID,1,1\nMAT1,1,210000.,,0.3\nSPC1,1,123,1,2,3,4\nPLOAD4,1,1,1.,,,,1\n"
                      "PLOAD4,1,1,2.,,,,2,1\nPLOAD4,1,1,3.,,,,3,2\nPLOAD4,1,1,4.,,,,4,3\nPLOAD4,1,1,5.,,,,1,4\n");
  ASSERT_EQ(lauf.importieren_und_rechnen("teil.bdf", deck), 0) << lauf.protokoll;
  pruefen();
  for (const char* name : {"neu.dat", "neu.cdb"}) {
    SCOPED_TRACE(name);
    ASSERT_EQ(lauf.exportieren_und_rechnen(name), 0) << lauf.protokoll;
    pruefen();
  }
}
