// Models of other programs whose nodes have axes of their own, and bars that tie only some directions, from the import over the
// written deck to the result.
#include <gtest/gtest.h>

#include <array>
#include <cmath>

#include "laeufe/gitter.h"
#include "laeufe/importlauf.h"

using namespace korvex;

namespace {

// Cosine and sine of 45 degrees alike, so one constant serves for both.
constexpr double kosinus = 0.70710678;

struct Punkt {
  double x, y, z;
};

// A cube 10 x 10 x 10 beside the axis z, held at one edge. The axes of the opposite edge, nodes 4 and 8, are turned by 45
// degrees. `gerade` turns the whole cube back instead, and needs no such axes. Each text of `lager` is a record of its own.
std::string wuerfel(bool bulkdaten, bool gerade, const std::vector<std::string>& lager) {
  // Nodes 1 to 4 in this order at z = 0; nodes 5 to 8 repeat them at z = 10.
  const Punkt ecken[] = {{10, 0, 0}, {20, 0, 0}, {20, 10, 0}, {10, 10, 0}};
  // Turns by -45 degrees about z. Node 4 goes from (10, 10) to (14.14, 0), where the directions of
  // its supports are x and y themselves. The load has to turn too, from (0, 100) to (70.7, 70.7).
  const auto zurueck = [=](const Punkt& p) { return gerade ? Punkt{kosinus * (p.x + p.y), kosinus * (p.y - p.x), p.z} : p; };
  const Punkt kraft = zurueck({0, 100, 0});
  std::string text = bulkdaten ? "SOL 101\nCEND\nSPC=1\nLOAD=1\nBEGIN BULK\nCORD2C,5,,0.,0.,0.,0.,0.,1.\n,1.,0.,0.\n"
                               : "/PREP7\nET,1,185\nMP,EX,1,210000.\nMP,NUXY,1,0.3\n";
  for (int k = 1; k <= 8; ++k) {
    const Punkt p = zurueck(ecken[(k - 1) % 4]);
    const double z = k > 4 ? 10 : 0;
    // In bulk data each node gets the cylindrical system 5, and its place gives the angle: atan(10
    // / 10) = 45 degrees for nodes 4 and 8. The archive writes the angle at these two nodes. The
    // axes of node 7 differ between the formats, but nothing holds it and FORCE without a system
    // is global.
    text += bulkdaten ? formatiert("GRID,%i,,%.6f,%.6f,%.1f,%s\n", k, p.x, p.y, z, gerade ? "" : "5")
                      : formatiert("N,%i,%.6f,%.6f,%.1f%s\n", k, p.x, p.y, z, !gerade && k % 4 == 0 ? ",45." : "");
  }
  if (bulkdaten) {
    for (const std::string& l : lager) text += "SPC1,1," + l + ",4,8\n";
    return text + formatiert("FORCE,1,7,,1.,%.5f,%.5f,0.\n", kraft.x, kraft.y) +
           "SPC1,1,123,1,5\nCHEXA,1,1,1,2,3,4,5,6\n,7,8\nPSOLID,1,1\nMAT1,1,210000.,,0.3\nENDDATA\n";
  }
  constexpr const char* labels[] = {"UX", "UY", "UZ"};
  // One D for each digit, which has to be 1 to 3. The last two fields are the end and the step, so
  // this holds nodes 4 and 8.
  for (const std::string& l : lager)
    for (const char ziffer : l) text += formatiert("D,4,%s,0.,,8,4\n", labels[ziffer - '1']);
  return text + formatiert("F,7,FX,%.5f\nF,7,FY,%.5f\n", kraft.x, kraft.y) +
         "D,1,ALL,0.,,5,4\nTYPE,1\nMAT,1\nEN,1,1,2,3,4,5,6,7,8\nFINISH\n";
}

// The x axis of system 5 points to (1, 1, 0), 45 degrees away from the beams. The section is a
// square of 10 x 10, with 10^4 / 12 = 833, as in the archive below.
const std::string kopf =
    "SOL 101\nCEND\nSPC=1\nMPC=1\nLOAD=1\nBEGIN BULK\nMAT1,1,210000.,,0.3\nPBAR,1,1,100.,833.,833.,1400.\n"
    "CORD2R,5,,0.,0.,0.,0.,0.,1.\n,1.,1.,0.\n";

// Two beams along x, clamped at their outer ends: 1 to 2, and 3 to 4 behind a gap.
std::string balken(double luecke, const std::string& system, const std::string& karten) {
  // `system` is for node 3 alone; node 2 keeps global axes. Without a gap both share a place, yet
  // nothing joins them until `karten` does.
  return kopf +
         formatiert("GRID,1,,0.,0.,0.\nGRID,2,,100.,0.,0.\nGRID,3,,%.1f,0.,0.,%s\nGRID,4,,%.1f,0.,0.\n", 100 + luecke,
                    system.c_str(), 200 + luecke) +
         "CBAR,1,1,1,2,0.,0.,1.\nCBAR,2,1,3,4,0.,0.,1.\nSPC1,1,123456,1,4\n" + karten + "ENDDATA\n";
}

// The same, with nodes whose axes are turned, or all of it turned by 45 degrees instead.
std::string gemischt(bool gerade) {
  // k / 2 is a whole number, 0, 1, 1, 2, so nodes 2 and 3 share a place. Turned back, the beams
  // run along (1, -1), and the axes of system 5 become the global ones.
  const double f = gerade ? kosinus : 1;
  std::string text = kopf;
  for (int k = 1; k <= 4; ++k) {
    const double x = f * 100 * (k / 2);
    text += formatiert("GRID,%i,,%.5f,%.5f,0.,%s\n", k, x, gerade ? -x : 0, gerade || k == 1 || k == 4 ? "" : "5");
  }
  // In the axes of the nodes, node 3 moves twice as far as node 2 in direction 1, and direction 3
  // of node 2 is -10 times its rotation 5. Each of the two nodes has a support in another
  // direction besides.
  return text + "CBAR,1,1,1,2,0.,0.,1.\nCBAR,2,1,3,4,0.,0.,1.\nSPC1,1,123456,1,4\nSPC1,1,2,3\nSPC1,1,4,2\n" +
         "MPC,1,3,1,1.,2,1,-2.\nMPC,1,2,3,1.,2,5,10.\n" +
         (gerade ? "FORCE,1,2,,100.,0.70711,0.70711,0.5\n" : "FORCE,1,2,,100.,0.,1.,0.5\n") + "ENDDATA\n";
}

// F acts in the axes of its node: 70.71 in both, turned by 45 degrees, are 100 along global y.
// That is the load `quer` of the bulk data, so both formats share their expected values.
std::string gekoppelt_im_archiv(const char* kopplung, const char* winkel = "45.") {
  return "/PREP7\nET,1,188\nMP,EX,1,210000.\nMP,NUXY,1,0.3\nSECTYPE,1,BEAM,RECT\nSECDATA,10.,10.\nN,1\nN,2,100.,0.,0.,45.\n"
         "N,3,100.,0.,0.," +
         std::string(winkel) + "\nN,4,200.\nTYPE,1\nSECNUM,1\nMAT,1\nEN,1,1,2\nEN,2,3,4\nD,1,ALL,0.\nD,4,ALL,0.\n" +
         std::string(kopplung) + "\nF,2,FX,70.710678\nF,2,FY,70.710678\nFINISH\n";
}

// Half of a bar of two bricks, cut along its length and held there across the cut. A rigid body at its end takes the load. It
// is turned about z and then about y, and its nodes have its axes.
std::string halber_stab(double winkel) {
  const double c = std::cos(winkel), s = std::sin(winkel);
  // Serves points and directions alike, as the origin stays where it is.
  const auto karte = [=](const char* anfang, double x, double y, double z, const char* ende) {
    const Ort p = um_y_drehen({c * x - s * y, s * x + c * y, z}, winkel);
    return formatiert("%s%.3f,%.3f,%.3f%s\n", anfang, p[0], p[1], p[2], ende);
  };
  // Points at a distance of 100 keep the axes of system 7 accurate, although only three decimals
  // are written.
  std::string text = "SOL 101\nCEND\nSPC=1\nLOAD=1\nBEGIN BULK\nMAT1,1,210000.,,0.3\nPSOLID,1,1\n" +
                     karte("CORD2R,7,,0.,0.,0.,", 0, 0, 100, "") + karte(",", 100, 0, 0, "");
  // Four nodes each at x = 0, 20 and 40. For k % 4 = 0, 1, 2, 3 they are at (y, z) = (0, 0), (10,
  // 0), (10, 10), (0, 10).
  for (int k = 0; k < 12; ++k)
    text += karte(formatiert("GRID,%i,,", k + 1).c_str(), 20 * (k / 4), 10 * (k % 4 == 1 || k % 4 == 2), 10 * (k % 4 / 2), ",7");
  // Nodes 5, 8, 9 and 12 lie in the cut y = 0 and are held across it, although they also follow
  // node 13. That node is held in 2, 4 and 6, which would leave the cut, and the load has no share
  // across it.
  return text + karte("GRID,13,,", 45, 0, 5, ",7") + "CHEXA,1,1,1,2,3,4,5,6\n,7,8\nCHEXA,2,1,5,6,7,8,9,10\n,11,12\n" +
         "RBE2,3,13,123456,5,6,7,8\n,9,10,11,12\nSPC1,1,123,1,2,3,4\nSPC1,1,2,5,8,9,12\nSPC1,1,246,13\n" +
         karte("FORCE,1,13,,1.,", 100, 0, -300, "") + "ENDDATA\n";
}

}  // namespace

TEST(Knotenachsen, EinHalberStabHatEinenGekoppeltenKnoten) {
  Importlauf gerade, schief;
  ASSERT_EQ(gerade.importieren_und_rechnen("teil.bdf", halber_stab(0)), 0) << gerade.protokoll;
  ASSERT_EQ(schief.importieren_und_rechnen("teil.bdf", halber_stab(0.8)), 0) << schief.protokoll;
  // A length is the same in any axes, so both runs compare without turning one back.
  const auto weg = [](const Importlauf& l) {
    return std::hypot(l.verschiebung(13, 0), l.verschiebung(13, 1), l.verschiebung(13, 2));
  };
  EXPECT_NEAR(weg(schief), weg(gerade), 0.005 * weg(gerade));
  for (const Importlauf* l : {&gerade, &schief})
    EXPECT_NEAR(std::hypot(l->summe(EB_REAKTIONSKRAFT, 0), l->summe(EB_REAKTIONSKRAFT, 1), l->summe(EB_REAKTIONSKRAFT, 2)),
                std::hypot(100, 300), 0.3);
}

TEST(Knotenachsen, EinWuerfelIstGehaltenWieInGeradenAchsen) {
  // A direction may share a record with others, stand out of order, or be held twice. The first
  // list names its type because a braced list of lists has none to deduce.
  for (const bool bulkdaten : {true, false})
    for (const std::vector<std::string>& lager :
         {std::vector<std::string>{"1", "2"}, {"12"}, {"1"}, {"123"}, {"3", "21"}, {"13", "123"}}) {
      SCOPED_TRACE(lager.front() + " " + lager.back() + (bulkdaten ? " in bulk data" : " in an archive"));
      const char* name = bulkdaten ? "teil.bdf" : "teil.cdb";
      Importlauf gerade, lauf;
      ASSERT_EQ(gerade.importieren_und_rechnen(name, wuerfel(bulkdaten, true, lager)), 0) << gerade.protokoll;
      ASSERT_EQ(lauf.importieren_und_rechnen(name, wuerfel(bulkdaten, false, lager)), 0) << lauf.protokoll;
      EXPECT_EQ(lauf.meldung, "");
      const double x = gerade.verschiebung(7, 0), y = gerade.verschiebung(7, 1), z = gerade.verschiebung(7, 2);
      // Turns the straight result by +45 degrees, the reverse of `zurueck`.
      const double soll[] = {kosinus * (x - y), kosinus * (x + y), z}, genau = 1e-4 * std::hypot(x, y, z);
      for (std::size_t i = 0; i < 3; ++i) EXPECT_NEAR(lauf.verschiebung(7, i), soll[i], genau);
    }
}

TEST(Knotenachsen, KopplungenUndLagerKennenSie) {
  const std::string quer = "FORCE,1,2,,100.,0.,1.,0.\n", hoch = "FORCE,1,2,,100.,0.,0.,1.\n";
  // `soll` is in global axes. A free end bends by 100 / (3 * 210000 * 833 / 100^3) = 0.1905, two
  // joined ends by about half. In the quarter, node 3 moves as node 2 does, turned by 90 degrees,
  // so the load also pulls the second beam lengthwise: 100 / (210000 + 525) = 0.000475.
  const struct {
    const char *was, *datei;
    std::string text;
    int knoten;
    std::array<double, 3> soll;
  } faelle[] = {
      {"an equation between two directions of a node holds it in x",
       "teil.bdf",
       kopf +
           "GRID,1,,0.,0.,0.\nGRID,2,,100.,0.,0.,5\nCBAR,1,1,1,2,0.,0.,1.\nSPC1,1,123456,1\nMPC,1,2,2,.70710678,2,1,-.70710678\n" +
           "FORCE,1,2,,100.,0.,1.,1.\nENDDATA\n",
       2,
       {0, 0.1905, 0.1905}},
      {"a support moves along the axes of its node",
       "teil.bdf",
       balken(0, "5", "SPC,1,3,1,0.01,3,2,0.\nSPC,1,3,3,0.\n" + quer),
       3,
       {0.00707, 0.00707, 0}},
      {"supports and equations know each other", "teil.bdf", gemischt(false), 2, {-0.000474, 0.000946, 0.001792}},
      {"the same without turned axes", "teil.bdf", gemischt(true), 2, {0.000334, 0.001004, 0.001792}},
      {"a rigid body in one direction", "teil.bdf", balken(0, "5", "RBE2,5,2,1,3\n" + quer), 2, {-0.00024, 0.0955, 0}},
      {"a rigid region in one direction", "teil.cdb", gekoppelt_im_archiv("CERIG,2,3,UX"), 2, {-0.00024, 0.0955, 0}},
      {"a coupled set", "teil.cdb", gekoppelt_im_archiv("CP,1,UX,2,3"), 2, {-0.00024, 0.0955, 0}},
      {"a coupled set at both edges of a quarter: y of one is x of the other",
       "teil.cdb",
       gekoppelt_im_archiv("CP,1,UX,2,3\nCP,2,UY,2,3\nCP,3,UZ,2,3", "135."),
       3,
       {-0.000475, 0, 0}},
      {"a ball joint", "teil.bdf", balken(10, "", "RBAR,5,2,3,123456,,,123\n" + hoch), 2, {0, 0, 0.0824}},
      {"a ball joint from the other end", "teil.bdf", balken(10, "", "RBAR,5,3,2,,123456,123\n" + hoch), 2, {0, 0, 0.0824}},
      {"a rigid bar", "teil.bdf", balken(10, "", "RBAR,5,2,3,123456\n" + hoch), 2, {0, 0, 0.0240}},
      {"a rigid bar from the other end", "teil.bdf", balken(10, "", "RBAR,5,3,2,,123456,,\n" + hoch), 2, {0, 0, 0.0240}},
      {"both ends lead in some directions", "teil.bdf", balken(10, "", "RBAR,5,2,3,123,456\n" + hoch), 2, {0, 0, 0.0240}},
      {"the other way round", "teil.bdf", balken(10, "", "RBAR,5,3,2,123,456\n" + hoch), 2, {0, 0, 0.0240}},
      {"an expansion behind an empty field", "teil.bdf", balken(10, "", "RBAR1,5,2,3,,6.5-6\n" + hoch), 2, {0, 0, 0.0240}},
  };
  for (const auto& f : faelle) {
    SCOPED_TRACE(f.was);
    Importlauf lauf;
    ASSERT_EQ(lauf.importieren_und_rechnen(f.datei, f.text), 0) << lauf.protokoll;
    EXPECT_EQ(lauf.meldung, "");
    // One tolerance from the whole length serves all three directions, since a share of an
    // expected 0 would allow nothing.
    const double genau = 0.003 * std::hypot(f.soll[0], f.soll[1], f.soll[2]);
    // The empty name is the model as imported. Then it is written as a deck and as an archive and
    // calculated again, so that anything lost in writing shows in the displacements.
    for (const char* neu : {"", "neu.dat", "neu.cdb"}) {
      ASSERT_TRUE(!*neu || lauf.exportieren_und_rechnen(neu) == 0) << neu << lauf.protokoll;
      for (std::size_t i = 0; i < 3; ++i) EXPECT_NEAR(lauf.verschiebung(f.knoten, i), f.soll[i], genau) << neu;
    }
  }
}
