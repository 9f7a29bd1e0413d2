// Masts, bolts and columns on plates and in blocks: what twists them arrives at the supports.
#include <gtest/gtest.h>

#include <cmath>
#include <numbers>
#include <sstream>

#include "laeufe/gitter.h"
#include "laeufe/lauf.h"
#include "laeufe/quader.h"
#include "model/vektor.h"

using korvex::Vektor;

namespace {

// The plane x, y leans about the y axis.
Vektor geneigt(const Vektor& v, double winkel) {
  // With an angle of 0.5 the mast top (0, 0, 300) moves to about (143.8, 0, 263.3); y stays as it
  // is, so directions along y need no turning.
  return {std::cos(winkel) * v.x + std::sin(winkel) * v.z, v.y, std::cos(winkel) * v.z - std::sin(winkel) * v.x};
}

// A square plate of 4 x 4 cells of side 100, clamped at its edges, with a mast of 300 in its middle and an arm of 200 on top.
struct Platte {
  std::map<int, Vektor> knoten;
  std::ostringstream netz, rand;

  // i and j run from 0 to 8, so the plate uses numbers up to 81. The middle is nummer(4, 4) = 1 +
  // 4 + 36 = 41, which is fuss, and the mast nodes 101 and 102 lie clear of the plate.
  static int nummer(int i, int j) { return 1 + i + 9 * j; }  // in half cells
  static constexpr int fuss = 41, spitze = 101, armende = 102;

  Platte(const std::string& typ, double neigung) {
    netz.precision(9);
    std::ostringstream elemente;
    int e = 0;
    for (int j = 0; j < 8; j += 2)
      for (int i = 0; i < 8; i += 2) {
        // Writes one element and enters its nodes by the way. Only nodes that an element uses get
        // into the map, so S3 and S4 leave out the odd half steps. Neighbours enter a shared node
        // again with the same coordinates, which changes nothing.
        const auto element = [&](std::initializer_list<std::pair<int, int>> stellen) {
          elemente << ++e;
          for (const auto& [a, b] : stellen) {
            const int k = nummer(i + a, j + b);
            knoten[k] = geneigt({50. * (i + a - 4), 50. * (j + b - 4), 0}, neigung);
            elemente << ", " << k;
          }
          elemente << "\n";
        };
        if (typ == "S3") element({{0, 0}, {2, 0}, {2, 2}}), element({{0, 0}, {2, 2}, {0, 2}});
        if (typ == "S6") {
          // Corners come first, then the middles of the sides in the same sense of rotation. Both
          // triangles share the diagonal and its middle node {1, 1}.
          element({{0, 0}, {2, 0}, {2, 2}, {1, 0}, {2, 1}, {1, 1}});
          element({{0, 0}, {2, 2}, {0, 2}, {1, 1}, {1, 2}, {0, 1}});
        }
        if (typ == "S4" || typ == "S4R") element({{0, 0}, {2, 0}, {2, 2}, {0, 2}});
        if (typ == "S8R") element({{0, 0}, {2, 0}, {2, 2}, {0, 2}, {1, 0}, {2, 1}, {1, 2}, {0, 1}});
      }
    // Takes the number apart again: 18 gives i = 8, j = 1 and lies on the rim, 41 gives 4, 4 and
    // does not. Both displacements and rotations are clamped there.
    for (const auto& [k, p] : knoten)
      if (const int i = (k - 1) % 9, j = (k - 1) / 9; i % 8 == 0 || j % 8 == 0) rand << k << ", 1, 6\n";
    knoten[spitze] = geneigt({0, 0, 300}, neigung);
    knoten[armende] = geneigt({200, 0, 300}, neigung);
    netz << "*NODE\n";
    for (const auto& [k, p] : knoten) netz << k << ", " << p.x << ", " << p.y << ", " << p.z << "\n";
    // The mast elements 101 and 102 can't clash with the plate, which has at most 32 elements. The
    // section direction 0, 1, 0 is square to mast and arm at any lean, as both stay in the plane
    // x, z.
    netz << "*ELEMENT, TYPE=" << typ << ", ELSET=P\n"
         << elemente.str() << "*ELEMENT, TYPE=B31, ELSET=M\n101, 41, 101\n102, 101, 102\n"
         << "*MATERIAL, NAME=S\n*ELASTIC\n210000., 0.3\n*SHELL SECTION, ELSET=P, MATERIAL=S\n10.\n"
         << "*BEAM SECTION, ELSET=M, MATERIAL=S, SECTION=PIPE\n30., 5.\n0., 1., 0.\n";
  }
};

}  // namespace

// Loads and reactions must balance in force and in moment, for each shell type, flat and leaning.
// The force of 100 on the arm of 200 twists the mast by 20000, the same moment that the third case
// puts straight on the plate. Node 21 sits at i = 2, j = 2, a corner of cells and so present in
// each mesh.
TEST(Mast, StuetztenTragenDieTorsion) {
  const struct {
    const char* schritt;
    const char* last;  // at the end of the arm, or on the plate
    Vektor kraft, moment;
    int ort;
  } faelle[] = {{"*STATIC\n", "102, 2, 100.\n", {0, 100, 0}, {}, Platte::armende},
                {"*PARAMETER, ITERATION=20, NONLINEAR STRAIN\n*STATIC\n", "102, 2, 100.\n", {0, 100, 0}, {}, Platte::armende},
                {"*STATIC\n", "21, 6, 20000.\n", {}, {0, 0, 20000}, 21}};
  for (const char* typ : {"S3", "S4", "S4R", "S6", "S8R"})
    for (const double neigung : {0., 0.5})
      for (const auto& f : faelle) {
        SCOPED_TRACE(testing::Message() << typ << " " << neigung << " " << &f - faelle);
        const Platte p(typ, neigung);
        Lauf lauf;
        ASSERT_EQ(lauf.rechnen(p.netz.str() + "*STEP\n" + f.schritt + "*BOUNDARY\n" + p.rand.str() + "*CLOAD\n" + f.last +
                               "*NODE FILE\nU, RF\n*END STEP\n"),
                  0)
            << lauf.protokoll;
        const std::map<int, std::vector<double>> wege = lauf.werte(231);
        // Small displacements leave the forces where they are at rest.
        const double weg = std::string(f.schritt).find("NONLINEAR") != std::string::npos;
        // Where the forces act: weg is 1 in the nonlinear case and adds the displacement,
        // otherwise 0, which leaves the node at its starting place.
        const auto jetzt = [&](int k) { return p.knoten.at(k) + weg * korvex::vektor(wege.at(k).data()); };
        // Moments are taken about the origin, so a force counts with its lever arm as well. The
        // sums start with the load, and the reactions have to bring them to zero.
        Vektor kraft = f.kraft, moment = f.moment + korvex::kreuzprodukt(jetzt(f.ort), f.kraft);
        const double groesse = 100 * 300;
        for (const Lauf::Zeile& z : lauf.zeilen(251)) {
          const Vektor r = korvex::vektor(z.werte.data());
          kraft = kraft + r;
          // The first three values of a reaction are its force, the next three its moment. Without
          // the latter the clamping moments of the rim would be missing from the sum.
          moment = moment + korvex::kreuzprodukt(jetzt(z.nummer), r) + korvex::vektor(z.werte.data() + 3);
        }
        EXPECT_LT(korvex::laenge(kraft), 1e-3);
        EXPECT_LT(korvex::laenge(moment), 1e-5 * groesse);
      }
}

// One node of a sheet is all that holds it. Where that one is turned about the normal, the sheet goes along.
TEST(Mast, VorgegebeneDrehungNimmtDasBlechMit) {
  const Gitter g{{4, 2, 0}, [](int i, int j, int) { return Ort{10. * i, 10. * j, 0.}; }};
  Lauf lauf;
  ASSERT_EQ(lauf.rechnen(deck({blech(g, "1."), "*BOUNDARY\n1, 1, 5\n1, 6, 6, 0.001\n"}, "")), 0) << lauf.protokoll;
  EXPECT_EQ(lauf.anzahl("WARNING"), 0) << lauf.protokoll;
  // The corner lies at (40, 20) from the held node, so a small turn of 0.001 moves it by (-0.001 *
  // 20, 0.001 * 40) = (-0.02, 0.04).
  const Vektor ecke = korvex::vektor(lauf.werte(korvex::EB_VERSCHIEBUNG).at(g.nummer(4, 2, 0)).data());
  EXPECT_LT(korvex::laenge(ecke - Vektor{-0.02, 0.04, 0}), 1e-6);
}

namespace {

// A mast of 80 stands 20 deep in a clamped block; with an arm at its top, or joined to a second one.
enum Aufbau { MAST, MIT_ARM, RAHMEN };
// The head of the second mast in RAHMEN is kopf + 1 and thus has the number of armkopf. No deck
// has both, and one beam from 901 to 902 serves as arm or as crossbeam.
constexpr int kopf = 901, armkopf = 902;

// Turned about an axis across space, or clamped at its foot without any block.
struct Blockmast {
  Vektor achse;
  double winkel;
  bool starr = false;

  // Rodrigues' rotation about an axis through the origin. It holds only for an axis of length 1,
  // which whoever fills in achse must see to.
  Vektor drehen(const Vektor& p, double w) const {
    return std::cos(w) * p + std::sin(w) * korvex::kreuzprodukt(achse, p) +
           (1 - std::cos(w)) * korvex::punktprodukt(achse, p) * achse;
  }
  std::string text(const Vektor& p) const {
    std::ostringstream t;
    t.precision(9);
    const Vektor q = drehen(p, winkel);
    t << q.x << ", " << q.y << ", " << q.z << "\n";
    return t.str();
  }

  // Builds the upright model and turns each point, the beam direction and the load by the same
  // rotation. Results of two decks therefore differ by that rotation alone. There is one pass per
  // mast, the second one 60 further along x.
  std::string deck(Aufbau aufbau, const std::string& schritt) const {
    std::string netz, balken, lager, last;
    int element = 900;
    for (int m = 0; m <= (aufbau == RAHMEN); ++m) {
      const Quader block{.typ = "C3D20", .teile = {2, 2, 2}, .erster = 1 + 300 * m, .form = [&](const Stelle& s) {
                           const Vektor p = drehen({5. * s[0] + 60 * m, 5. * s[1], 5. * s[2]}, winkel);
                           return std::array{p.x, p.y, p.z};
                         }};
      if (!starr) netz += block.netz("V");
      // Half steps are 5 long, so this is the middle of the upper side at (10, 10, 20). With starr
      // the block only lends the number, and the node is defined alone and clamped in all six
      // directions.
      const int oben = block.nummer({2, 2, 4});
      if (starr) netz += "*NODE\n" + std::to_string(oben) + ", " + text({10. + 60 * m, 10, 20});
      lager += starr ? std::to_string(oben) + ", 1, 6\n" : "";
      // Two beams run down the middle of the block on its own nodes, from 0 to 10 and from 10 to
      // 20. No further tie between mast and block is written.
      for (const int k : {0, 2})
        if (!starr)
          balken += std::to_string(element++) + ", " + std::to_string(block.nummer({2, 2, k})) + ", " +
                    std::to_string(block.nummer({2, 2, k + 2})) + "\n";
      netz += "*NODE\n" + std::to_string(kopf + m) + ", " + text({10. + 60 * m, 10, 80});
      balken += std::to_string(element++) + ", " + std::to_string(oben) + ", " + std::to_string(kopf + m) + "\n";
      // The clamped underside. Where j and k are both odd a C3D20 has no node, which leaves 21 of
      // the 25 places.
      for (const int k : {0, 1, 2, 3, 4})
        for (const int j : {0, 1, 2, 3, 4})
          if (!starr && (j % 2 == 0 || k % 2 == 0)) lager += std::to_string(block.nummer({j, k, 0})) + ", 1, 3\n";
    }
    if (aufbau == MIT_ARM) netz += "*NODE\n" + std::to_string(armkopf) + ", " + text({40, 12, 85});
    if (aufbau != MAST) balken += std::to_string(element) + ", 901, 902\n";
    const Vektor kraft = drehen({3, 20, 5}, winkel);
    const double komponenten[] = {kraft.x, kraft.y, kraft.z};
    for (int i = 0; i < 3; ++i)
      last += std::to_string(aufbau == MIT_ARM ? armkopf : kopf) + ", " + std::to_string(i + 1) + ", " +
              std::to_string(komponenten[i]) + "\n";
    return netz + "*ELEMENT, TYPE=B31, ELSET=B\n" + balken + "*MATERIAL, NAME=S\n*ELASTIC\n210000., 0.3\n" +
           (starr ? "" : "*SOLID SECTION, ELSET=V, MATERIAL=S\n") + "*BEAM SECTION, ELSET=B, MATERIAL=S, SECTION=CIRC\n1.5\n" +
           text({0.1, 1, 0.3}) + "*STEP\n" + schritt + "*BOUNDARY\n" + lager + "*CLOAD\n" + last + "*NODE FILE\nU\n*END STEP\n";
  }
};

}  // namespace

// Inside a block its nodes hold where the mast is, and the block as a whole how it turns about itself.
TEST(Mast, ReiheImBlockHaeltInJederRichtung) {
  const Blockmast gerade{{0, 0, 1}, 0}, schiefe[] = {{{2. / 3, -1. / 3, 2. / 3}, 0.6}, {{0.6, 0.8, 0}, 2.}};
  for (const char* schritt : {"*STATIC\n", "*PARAMETER, ITERATION=20, NONLINEAR STRAIN\n*STATIC\n"})
    for (const Aufbau aufbau : {MAST, MIT_ARM, RAHMEN}) {
      SCOPED_TRACE(testing::Message() << schritt << aufbau);
      Lauf lauf;
      ASSERT_EQ(lauf.rechnen(gerade.deck(aufbau, schritt)), 0) << lauf.protokoll;
      EXPECT_EQ(lauf.anzahl("WARNING"), 0) << lauf.protokoll;
      // A copy for comparison, since lauf is used again for the turned decks below.
      const std::map<int, std::vector<double>> soll = lauf.werte(korvex::EB_VERSCHIEBUNG);
      const double groesse = korvex::laenge(korvex::vektor(soll.at(aufbau == MIT_ARM ? armkopf : kopf).data()));
      for (const Blockmast& schief : schiefe) {
        ASSERT_EQ(lauf.rechnen(schief.deck(aufbau, schritt)), 0) << lauf.protokoll;
        // Turns each displacement back by the opposite angle before comparing it with the upright
        // run.
        for (const auto& [k, u] : lauf.werte(korvex::EB_VERSCHIEBUNG))
          EXPECT_LT(korvex::laenge(schief.drehen(korvex::vektor(u.data()), -schief.winkel) - korvex::vektor(soll.at(k).data())),
                    1e-6 * groesse)
              << k;
      }
      if (aufbau != MIT_ARM) continue;
      const Blockmast starr{{0, 0, 1}, 0, true};
      ASSERT_EQ(lauf.rechnen(starr.deck(aufbau, schritt)), 0) << lauf.protokoll;
      // The turn of the arm's end about the mast. The load twists it by 30 * 20 - 2 * 3 = 594, so
      // the value is positive and fit to serve as a tolerance. The block may add no more than one
      // percent to a mast clamped at its surface.
      const double drehung = lauf.werte(korvex::EB_VERSCHIEBUNG).at(armkopf)[5];
      EXPECT_NEAR(soll.at(armkopf)[5], drehung, 0.01 * drehung);
    }
}

// Who turns the block by a right angle and more turns all that stands in it.
TEST(Mast, GehtMitDemGedrehtenBlock) {
  const Blockmast gerade{{0, 0, 1}, 0};
  std::string deck = gerade.deck(MIT_ARM, "*PARAMETER, ITERATION=30, NONLINEAR STRAIN\n*STATIC\n0.1, 1.\n");
  // All three places are looked up before the text is changed, as the replacement shifts what
  // follows.
  const std::size_t lager = deck.find("*BOUNDARY\n"), last = deck.find("*CLOAD"), ende = deck.find("*NODE FILE");
  std::string sohle = deck.substr(lager + 10, last - lager - 10);
  // Strips the directions from the support lines, 6 characters each, so that bare node numbers
  // remain for the surface of the coupling.
  for (std::size_t i; (i = sohle.find(", 1, 3")) != std::string::npos;) sohle.erase(i, 6);
  // Supports and loads both go. Only the turning of node 999 moves the model, which therefore
  // should follow as a rigid body.
  deck.replace(lager, ende - lager, "*BOUNDARY\n999, 1, 3\n999, 5, 5\n*BOUNDARY, AMPLITUDE=A\n999, 4, 4, 0.4\n999, 6, 6, 2.\n");
  const std::string drehtisch =
      "*NODE\n999, 0., 0., -5.\n*AMPLITUDE, NAME=A\n0., 0., 1., 1.\n*COUPLING, CONSTRAINT NAME=C, REF "
      "NODE=999, SURFACE=S\n*KINEMATIC\n1, 6\n*SURFACE, NAME=S, TYPE=NODE\n" +
      sohle;
  Lauf lauf;
  ASSERT_EQ(lauf.rechnen(drehtisch + deck), 0) << lauf.protokoll;
  // The two prescribed rotations are read as one rotation vector (0.4, 0, 2): its length, about
  // 2.04, is the angle and its direction the axis.
  const double winkel = std::hypot(0.4, 2.);
  const Blockmast tisch{{0.4 / winkel, 0, 2. / winkel}, winkel};
  // The arm's end as seen from node 999, the centre of the turn. Its displacement is the turned
  // vector minus this one.
  const Vektor ort = Vektor{40, 12, 85} - Vektor{0, 0, -5};
  const auto u = lauf.werte(korvex::EB_VERSCHIEBUNG, 9).at(armkopf);
  EXPECT_LT(korvex::laenge(korvex::vektor(u.data()) - (tisch.drehen(ort, winkel) - ort)), 1e-3);
}
