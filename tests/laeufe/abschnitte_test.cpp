// Where sheets, beams or materials meet, a node shows the largest stress that one of them has there. The mean over all of them is
// far below what breaks the part.
#include <gtest/gtest.h>

#include <cmath>
#include <functional>
#include <numbers>

#include "laeufe/gitter.h"
#include "laeufe/lauf.h"
#include "model/topologie.h"

using namespace korvex;

namespace {

// Builds input decks, reads some from disk, runs the solver on them through Lauf and compares the
// stresses it reports at nodes with values from beam, laminate or bimetal theory, or with a
// reference run. Each test first asserts that rechnen returned 0 and only then reads results, so a
// failed run prints its log instead of misleading numbers. Most comparisons reduce the components
// to a von Mises value; where the sign matters, the first component is read directly. Decks are
// put together as text, so the order of the pieces decides which keyword a data line belongs to.
constexpr int knotenspannung = 619;

std::string beispiel(const std::string& name) {
  return dateiinhalt(std::string(KORVEX_QUELLE) + "/tests/laeufe/abschnitte/" + name + ".inp");
}

// Von Mises stresses by node, of the lower and of the upper face.
using Flaechenspannungen = std::map<int, std::array<double, 2>>;
Flaechenspannungen flaechenspannungen(const Lauf& lauf) {
  Flaechenspannungen ergebnis;
  // Face 0 goes to the lower slot and face 1 to the upper. The map creates both slots as zero, so
  // a node reported on one face alone keeps 0 for the other.
  for (const int flaeche : {0, 1})
    for (const auto& [knoten, s] : lauf.werte(knotenspannung, flaeche)) ergebnis[knoten][flaeche] = mises(s);
  return ergebnis;
}

}  // namespace

// Right is what beam theory says at the place.
TEST(Abschnitte, GroessteSpannungWoTeileSichTreffen) {
  // The second field is a relative tolerance: 0.12 on an expected 75 lets 66 to 84 pass. The map
  // holds node number and expected von Mises stress.
  const struct {
    const char* deck;
    double genau;
    std::map<int, double> spannungen;
  } faelle[] = {
      {"saeulen", 0.002, {{11, 61.1}, {21, 61.1}, {32, 30.6}, {42, 30.6}, {52, 89.1}}},
      {"bleche", 0.12, {{32, 75}, {95, 75}, {164, 75}}},
      {"kanten", 0.12, {{4, 210}, {41, 45}, {68, 61.9}, {73, 44.4}, {96, 44.4}}},
  };
  for (const auto& f : faelle) {
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(beispiel(f.deck)), 0) << lauf.protokoll;
    auto spannungen = lauf.werte(knotenspannung);
    for (const auto& [knoten, erwartet] : f.spannungen)
      EXPECT_NEAR(mises(spannungen[knoten]), erwartet, f.genau * erwartet) << f.deck << " " << knoten;
  }
}

// A pile in soil: beams and bars along the edges of solids bear on their own, and are what breaks.
TEST(Abschnitte, BalkenUndStaebeInSolids) {
  // The section text closes the deck's open data and may go on with keywords of its own. The beam
  // needs the rotations of nodes 1, 5 and 9 held; a bar has none.
  const struct {
    const char *typ, *section;
  } faelle[] = {
      {"B31", "*BEAM SECTION, ELSET=S, MATERIAL=STAHL, SECTION=CIRC\n1.\n0., 1., 0.\n*BOUNDARY\n1, 4, 6\n5, 4, 6\n9, 4, 6\n"},
      {"T3D2", "*SOLID SECTION, ELSET=S, MATERIAL=STAHL\n3.\n"}};
  for (const auto& f : faelle) {
    std::ostringstream deck;
    deck << "*NODE\n";
    // Four nodes per layer, at x = 0, 10 and 20, make two stacked cubes. Nodes 1, 5 and 9 share y
    // = z = 0, and elements 11 and 12 run along that edge.
    for (int i = 0; i < 12; ++i)
      deck << i + 1 << ", " << 10 * (i / 4) << ", " << 10 * (i % 4 == 1 || i % 4 == 2) << ", " << 10 * (i % 4 > 1) << "\n";
    deck
        << "*ELEMENT, TYPE=C3D8R, ELSET=V\n1, 1, 2, 3, 4, 5, 6, 7, 8\n2, 5, 6, 7, 8, 9, 10, 11, 12\n*ELEMENT, TYPE=" << f.typ
        << ", ELSET=S\n11, 1, 5\n12, 5, 9\n*MATERIAL, NAME=BODEN\n*ELASTIC\n100., 0.\n*MATERIAL, NAME=STAHL\n*ELASTIC\n210000., 0.\n"
        << "*SOLID SECTION, ELSET=V, MATERIAL=BODEN\n*BOUNDARY\n";
    // Every node is prescribed, so the strain is the same everywhere: 0.001 over 10 is 1e-4. The
    // integer division i / 4 gives the layer. With a Poisson's ratio of 0 this means 210000 * 1e-4
    // = 21 in the steel and 100 * 1e-4 = 0.01 in the soil.
    for (int i = 0; i < 12; ++i) deck << i + 1 << ", 1, 1, " << 0.001 * (i / 4) << "\n" << i + 1 << ", 2, 3\n";
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(deck.str() + f.section + "*STATIC\n*NODE FILE\nNS\n"), 0) << lauf.protokoll;
    // The remainder 1 picks nodes 1, 5 and 9, which must show the steel alone; the other nodes
    // touch nothing but soil.
    for (const auto& [knoten, s] : lauf.werte(knotenspannung))
      EXPECT_NEAR(mises(s), knoten % 4 == 1 ? 21 : 0.01, knoten % 4 == 1 ? 0.01 : 1e-4) << f.typ << " " << knoten;
  }
}

// A soft core between steel sheets is stretched by a thousandth: its nodes show the sheets, which bear everything.
TEST(Abschnitte, SchalenEinesSandwichs) {
  // Four cells of 10 make a length of 40, so the prescribed 0.04 is a strain of 0.001 and the
  // steel carries 210000 * 0.001 = 210.
  const Gitter kern{{4, 1, 1}, [](int i, int j, int k) { return Ort{10. * i, 10. * j, 5. * k}; }};
  std::ostringstream schalen;
  schalen << "*ELEMENT, TYPE=S4, ELSET=HAUT\n";
  // The shells reuse the nodes of the core's bottom (k = 0) and top (k = 1), which ties the sheets
  // to it without any contact. They are numbered 101 to 108, away from the solids.
  for (int i = 0; i < 4; ++i)
    for (const int k : {0, 1})
      schalen << 101 + 2 * i + k << ", " << kern.nummer(i, 0, k) << ", " << kern.nummer(i + 1, 0, k) << ", "
              << kern.nummer(i + 1, 1, k) << ", " << kern.nummer(i, 1, k) << "\n";
  Lauf lauf;
  ASSERT_EQ(
      lauf.rechnen(koerper(kern, "100.") + schalen.str() +
                   "*MATERIAL, NAME=ST\n*ELASTIC\n210000., 0.\n*SHELL SECTION, ELSET=HAUT, MATERIAL=ST\n1.\n*STEP\n"
                   "*STATIC\n*BOUNDARY\nFEST, 1, 1\nLAST, 1, 1, 0.04\n1, 2, 3\n2, 3, 3\n6, 3, 3\n*NODE FILE\nNS\n*END STEP\n"),
      0)
      << lauf.protokoll;
  for (const auto& [knoten, spannung] : flaechenspannungen(lauf)) EXPECT_NEAR(spannung[0], 210, 1) << knoten;
}

// Half of the sheet is numbered the other way round, and two shells between the halves are divided.
TEST(Abschnitte, VerfeinertesBlechHatDurchgehendeFlaechen) {
  Lauf lauf;
  ASSERT_EQ(lauf.rechnen(beispiel("verfeinert")), 0) << lauf.protokoll;
  // Components are compared here, not von Mises values: those are never negative, so swapped faces
  // would go unnoticed. Node 2 must show -67.5 below and +67.5 above.
  auto unten = lauf.werte(knotenspannung, 0), oben = lauf.werte(knotenspannung, 1);
  for (const auto& [knoten, erwartet] : {std::pair{2, -67.5}, {6, -37.5}, {18, -30.}}) {
    EXPECT_NEAR(unten[knoten][0], erwartet, 0.05 * std::abs(erwartet)) << knoten;
    EXPECT_NEAR(oben[knoten][0], -erwartet, 0.05 * std::abs(erwartet)) << knoten;
  }
}

// Warmer by 100 degrees, a strip of steel under aluminium bends. Where they meet the steel is pulled, the aluminium pressed.
TEST(Abschnitte, WaermespannungAnDerNahtZweierMaterialien) {
  constexpr int laenge = 20, lagen = 4;
  // The strip is 40 long and 2 high in four layers of 20 elements. The lower two layers are steel,
  // the upper two aluminium.
  const Gitter streifen{{laenge, 1, lagen}, [](int i, int j, int k) { return Ort{2. * i, 1. * j, 2. * k / lagen}; }};
  std::string netz = streifen.netz();
  // Elements 1 to 40 fill the lower half, so element 41 is the first of the upper one. This relies
  // on the mesh numbering its elements layer by layer.
  const std::string erstes_oben = "\n" + std::to_string(laenge * lagen / 2 + 1) + ", ";
  // The search starts at *ELEMENT because node 41 would match the same text further up. The new
  // header takes over all element lines that follow it.
  netz.insert(netz.find(erstes_oben, netz.find("*ELEMENT")), "\n*ELEMENT, TYPE=C3D8R, ELSET=ALU");
  // Changes the first header to the reduced element too. The header inserted above already reads
  // C3D8R and so does not match "C3D8,".
  netz.insert(netz.find("C3D8,") + 4, "R");
  const auto section = [](const std::string& name, const std::string& modul, const std::string& ausdehnung) {
    return "*MATERIAL, NAME=" + name + "\n*ELASTIC\n" + modul + ", 0.\n*EXPANSION\n" + ausdehnung +
           "\n*SOLID SECTION, MATERIAL=" + name + ", ELSET=" + name + "\n";
  };
  Lauf lauf;
  // The six supports hold the strip just against rigid motion, so it bends freely and all stress
  // comes from the two expansions.
  ASSERT_EQ(lauf.rechnen(netz + section("ALLE", "210000.", "1.2e-5") + section("ALU", "70000.", "2.4e-5") +
                         "*NSET, NSET=WARM, GENERATE\n1, " + std::to_string(streifen.nummer(laenge, 1, lagen)) +
                         "\n*STEP\n*STATIC\n*BOUNDARY\n1, 1, 3\n" + std::to_string(streifen.nummer(0, 1, 0)) + ", 3, 3\n" +
                         std::to_string(streifen.nummer(laenge, 0, 0)) +
                         ", 2, 3\n*TEMPERATURE\nWARM, 100.\n*NODE FILE\nNS\n*END STEP\n"),
            0)
      << lauf.protokoll;
  // Two-layer theory gives a curvature of 8.31e-4 and a force of 19.4 per unit width. At the seam
  // the steel has 19.4 + 210000 * 8.31e-4 / 2 = 106.6, the aluminium about -48.5; a mean would
  // show roughly 29. The node at half length keeps clear of the free ends.
  EXPECT_NEAR(lauf.werte(knotenspannung)[streifen.nummer(laenge / 2, 0, lagen / 2)][0], 106.6, 0.02 * 106.6);
}

// A block with a mast on it, whose last element lies inside and clamps it. Its foot is what breaks.
TEST(Abschnitte, FussEinesMastesAufEinemBlock) {
  constexpr double hoehe = 80, radius = 5, flaeche = std::numbers::pi * radius * radius;
  constexpr int fuss = 1000;
  // The top of the block lies at height 0 with its middle node at the origin, where the mast
  // starts. The node below it is 10 deeper.
  const Gitter block{{4, 4, 2}, [](int i, int j, int k) { return Ort{10. * i - 20, 10. * j - 20, 10. * k - 20}; }};
  for (const std::size_t achse : {0, 1, 2})
    for (const auto& [teile, zug] : {std::pair{1, false}, {2, false}, {4, false}, {1, true}}) {
      const auto gedreht = [achse = achse](const Ort& p) {
        // Shifts the coordinates cyclically so that the height ends up on the axis achse: for 0
        // the result is (z, x, y), for 2 nothing changes. A cyclic shift keeps the elements
        // right-handed. Starting from 5 keeps the unsigned difference from going below zero.
        return Ort{p[(5 - achse) % 3], p[(6 - achse) % 3], p[(7 - achse) % 3]};
      };
      Gitter g = block;
      g.ort = [&](int i, int j, int k) { return gedreht(block.ort(i, j, k)); };
      const int oben = g.nummer(2, 2, 2), innen = g.nummer(2, 2, 1);
      std::ostringstream mast, knoten;
      // The first element starts at the block's own top node, so block and mast share it. The bar
      // is tried with one element only, since a chain of bars would have loose joints between
      // them.
      for (int i = 1; i <= teile; ++i) {
        const Ort p = gedreht({0, 0, hoehe * i / teile});
        knoten << fuss + i << ", " << p[0] << ", " << p[1] << ", " << p[2] << "\n";
        mast << fuss + i << ", " << (i == 1 ? oben : fuss + i - 1) << ", " << fuss + i << "\n";
      }
      // Directions in the deck count from 1: with achse = 2 the mast stands along 3, and 1 and 2
      // lie across it.
      const std::string ende = std::to_string(fuss + teile) + ", ", quer = std::to_string((achse + 1) % 3 + 1),
                        auch_quer = std::to_string((achse + 2) % 3 + 1), laengs = std::to_string(achse + 1);
      std::string deck =
          koerper(g) + "*NODE\n" + knoten.str() + "*ELEMENT, ELSET=MAST, TYPE=" + (zug ? "T3D2" : "B31") + "\n" + mast.str();
      if (zug)
        deck += "*SOLID SECTION, ELSET=MAST, MATERIAL=M\n" + std::to_string(flaeche) + "\n";
      else
        deck += std::to_string(fuss) + ", " + std::to_string(innen) + ", " + std::to_string(oben) +
                "\n*BEAM SECTION, ELSET=MAST, MATERIAL=M, SECTION=CIRC\n5.\n" + (achse == 0 ? "0., 1., 0.\n" : "1., 0., 0.\n");
      deck += "*NSET, NSET=SOHLE\n";
      for (int j = 0; j <= 4; ++j)
        for (int i = 0; i <= 4; ++i) deck += std::to_string(g.nummer(i, j, 0)) + ",\n";
      deck += "*STEP\n*STATIC\n*BOUNDARY\nSOHLE, 1, 3\n";
      // A bar has no stiffness across its axis, so its free end is held in both cross directions.
      if (zug) deck += ende + quer + ", " + quer + "\n" + ende + auch_quer + ", " + auch_quer + "\n";
      deck += "*CLOAD\n" + ende + (zug ? laengs : quer) + ", 1000.\n*NODE FILE\nNS\n*END STEP\n";
      Lauf lauf;
      ASSERT_EQ(lauf.rechnen(deck), 0) << lauf.protokoll;
      // Pulled, the bar has 1000 / 78.54 = 12.7. Bent, the foot has the moment 1000 * 80 over the
      // section modulus area * radius / 4 = 98.2, which is 815.
      const double soll = zug ? 1000 / flaeche : 1000 * hoehe / (flaeche * radius / 4);
      EXPECT_NEAR(mises(lauf.werte(knotenspannung)[oben]), soll, 1e-3 * soll) << achse << " " << teile << zug;
    }
}

namespace {

// A strip of 20 x 2 uneven cells.
std::string laminat(const std::string& schichten, bool gewendet, const std::string& schritt) {
  // Odd columns are shifted by 1.5, so cells are 6.5 and 3.5 long in turn, and the middle row is
  // moved sideways by 0, 1 or 2. The grid has 21 * 3 = 63 nodes.
  const Gitter streifen{{20, 2, 0}, [](int i, int j, int) {
                          return Ort{5. * i + (i % 2 ? 1.5 : 0), 5. * j + (j == 1 ? i % 3 : 0), 0};
                        }};
  std::string netz = streifen.netz();
  if (gewendet) {
    // Only the part from *ELEMENT on is rewritten; the nodes stay as they are. Lines that do not
    // hold five integers, such as headers, are copied unchanged.
    std::istringstream alt(netz.substr(netz.find("*ELEMENT")));
    std::string neu, zeile;
    for (int e; std::getline(alt, zeile); neu += zeile + "\n") {
      std::array<int, 4> k;
      // Keeps the first node and runs round the others backwards, which turns the normal over and
      // thereby swaps the lower and the upper face.
      if (std::sscanf(zeile.c_str(), "%d, %d, %d, %d, %d", &e, &k[0], &k[1], &k[2], &k[3]) == 5)
        zeile = std::to_string(e) + ", " + std::to_string(k[0]) + ", " + std::to_string(k[3]) + ", " + std::to_string(k[2]) +
                ", " + std::to_string(k[1]);
    }
    netz = netz.substr(0, netz.find("*ELEMENT")) + neu;
  }
  return netz + schichten + "*STEP\n*STATIC\n" + schritt + "*NODE FILE\nNS\n*END STEP\n";
}

// The materials differ in expansion alone; stiffness and Poisson's ratio are shared, and the
// expected stress in WarmesLaminat builds on that.
std::string schichtmaterial(const std::string& name, const std::string& ausdehnung) {
  return "*MATERIAL, NAME=" + name + "\n*ELASTIC\n200000., 0.25\n*EXPANSION\n" + ausdehnung + "\n";
}

}  // namespace

// Four equal layers are one sheet.
TEST(Abschnitte, GleicheSchichtenSindEinBlech) {
  const std::string material = schichtmaterial("M", "1e-5"), schicht = "0.5, 3, M, 0.\n",
                    last = "*BOUNDARY\nFEST, 1, 6\n*CLOAD\nLAST, 3, 1.\nLAST, 1, 20.\nLAST, 2, 3.\n";
  Flaechenspannungen richtig;
  // The first run, one sheet of 2 that is not turned, becomes the reference. Four layers of 0.5
  // add up to the same thickness.
  for (const bool gewendet : {false, true})
    for (const std::string& dicke : {std::string("MATERIAL=M\n2.\n"), "COMPOSITE\n" + schicht + schicht + schicht + schicht}) {
      Lauf lauf;
      ASSERT_EQ(lauf.rechnen(laminat(material + "*SHELL SECTION, ELSET=ALLE, " + dicke, gewendet, last)), 0) << lauf.protokoll;
      const Flaechenspannungen spannungen = flaechenspannungen(lauf);
      if (richtig.empty()) richtig = spannungen;
      // The full count of nodes is required, as an empty result would pass the loop below without
      // a single comparison.
      ASSERT_EQ(spannungen.size(), 63u);
      // In a turned sheet the lower face is the reference's upper one, so face f is compared with
      // 1 - f.
      for (const auto& [knoten, s] : spannungen)
        for (const std::size_t f : {0, 1})
          EXPECT_NEAR(s[f], richtig[knoten][gewendet ? 1 - f : f], 1e-3 * s[f]) << knoten << gewendet;
    }
}

// The outer layers expand more than the inner ones: as much pressure here as pull there, which must not cancel.
TEST(Abschnitte, WarmesLaminat) {
  const std::string schichten =
      schichtmaterial("A", "2e-5") + schichtmaterial("B", "1e-5") +
      "*SHELL SECTION, ELSET=ALLE, COMPOSITE\n0.5, 3, A, 0.\n0.5, 3, B, 0.\n0.5, 3, B, 0.\n0.5, 3, A, 0.\n";
  Lauf lauf;
  ASSERT_EQ(lauf.rechnen(
                laminat(schichten, false, "*NSET, NSET=WARM, GENERATE\n1, 63\n*BOUNDARY\n1, 1, 6\n*TEMPERATURE\nWARM, 100.\n")),
            0)
      << lauf.protokoll;
  // Outer and inner layers have the same total thickness and stiffness, so the sheet expands by
  // the mean 1.5e-5 and each layer is off by 0.5e-5. Over 100 degrees in both directions that
  // gives 133.3, pressure outside and pull inside. For equal stress in two directions the von
  // Mises value is that same amount.
  constexpr double soll = 200000 * 0.5e-5 * 100 / (1 - 0.25);
  for (const auto& [knoten, s] : flaechenspannungen(lauf))
    for (const double spannung : s) EXPECT_NEAR(spannung, soll, 1e-3 * soll) << knoten;
}

namespace {

// A sheet of 6 x 2 cells in any shape of shell, clamped at one end and loaded at the other.
struct Blech {
  const char* name;
  // Takes a position in cells, from 0 to 6 along and 0 to 2 across, with halves for middle nodes.
  std::function<Ort(double, double)> ort;
  const char* last;  // component and size
};

// Counted from 0, corners first and then the middles behind each; cells are two steps wide.
using Zelle = std::vector<std::array<int, 2>>;
struct Schalenform {
  const char* typ;
  std::vector<Zelle> zelle;
  // Position k takes the node listed at k. Middles have to move along with the corners: for S8R
  // the second corner becomes 3, so the first middle becomes 7, which lies between 0 and 3.
  std::vector<std::size_t> gewendet;  // the order of its nodes when it looks the other way
};
const Schalenform schalenformen[] = {
    {"S3", {{{0, 0}, {2, 0}, {2, 2}}, {{0, 0}, {2, 2}, {0, 2}}}, {0, 2, 1}},
    {"S4", {{{0, 0}, {2, 0}, {2, 2}, {0, 2}}}, {0, 3, 2, 1}},
    {"S6",
     {{{0, 0}, {2, 0}, {2, 2}, {1, 0}, {2, 1}, {1, 1}}, {{0, 0}, {2, 2}, {0, 2}, {1, 1}, {1, 2}, {0, 1}}},
     {0, 2, 1, 5, 4, 3}},
    {"S8R", {{{0, 0}, {2, 0}, {2, 2}, {0, 2}, {1, 0}, {2, 1}, {1, 2}, {0, 1}}}, {0, 3, 2, 1, 7, 6, 5, 4}},
};

// The predicate gets the number of a cell, not of an element, so both triangles of a cell turn
// together.
std::string deck(const Blech& blech, const Schalenform& form, const std::function<bool(int)>& gewendet) {
  constexpr int laenge = 6, breite = 2;
  std::ostringstream elemente, knoten, fest, last;
  // The default of six digits would round the curved shapes.
  knoten.precision(9);
  std::map<std::array<int, 2>, int> nummern;
  int element = 0;
  for (int i = 0; i < laenge * breite; ++i)
    for (const Zelle& zelle : form.zelle) {
      elemente << ++element;
      for (std::size_t k = 0; k < zelle.size(); ++k) {
        const auto& [x, y] = zelle[gewendet(i) ? form.gewendet[k] : k];
        const std::array stelle = {2 * (i % laenge) + x, 2 * (i / laenge) + y};
        // The number depends on the place alone, so neighbours share nodes and runs with different
        // turning can be compared node by node. Cell 7 is column 1 of row 1; its S4 corner {2, 2}
        // is place {4, 4} and gets 405. Places along the sheet reach 12, so rows 100 apart never
        // collide.
        elemente << ", " << (nummern[stelle] = 1 + stelle[0] + 100 * stelle[1]);
      }
      elemente << "\n";
    }
  for (const auto& [stelle, nummer] : nummern) {
    const Ort p = blech.ort(stelle[0] / 2., stelle[1] / 2.);
    knoten << nummer << ", " << p[0] << ", " << p[1] << ", " << p[2] << "\n";
    if (stelle[0] == 0) fest << nummer << ", 1, 6, 0.\n";
    if (stelle[0] == 2 * laenge) last << nummer << ", " << blech.last << "\n";
  }
  return material() + "*NODE\n" + knoten.str() + "*ELEMENT, ELSET=A, TYPE=" + form.typ + "\n" + elemente.str() +
         "*SHELL SECTION, ELSET=A, MATERIAL=M\n2.\n*STEP\n*STATIC\n*BOUNDARY\n" + fest.str() + "*CLOAD\n" + last.str() +
         "*NODE FILE\nNS\n*END STEP\n";
}

// Sides of a tank about one axis of the model, from an angle on.
std::function<Ort(double, double)> tank(std::size_t achse, double seiten) {
  return [=](double i, double j) {
    // A cell spans 15 degrees and the whole sheet 90. The offset counts cells too: -3 makes it run
    // from -45 to 45 degrees.
    const double winkel = (i + seiten) * 3.14159265358979 / 12;
    Ort p;
    p[achse] = 10 * j, p[(achse + 1) % 3] = 50 * std::cos(winkel), p[(achse + 2) % 3] = 50 * std::sin(winkel);
    return p;
  };
}

}  // namespace

// However the shells are numbered, the sheet has one lower and one upper face, and the same stresses there.
TEST(Abschnitte, NumerierungDerSchalenAendertNichts) {
  const Blech bleche[] = {
      {"bent",
       [](double i, double j) {
         return Ort{10 * i, 10 * j, 0};
       },
       "3, -5."},
      {"in shear",
       [](double i, double j) {
         return Ort{10 * i, 10 * j, 0};
       },
       "2, 500."},
      {"angle",
       [](double i, double j) {
         // Flat up to the third cell, then upright: i = 4 lies at x = 30 and z = 10.
         return Ort{10 * std::min(i, 3.), 10 * j, 10 * std::max(i - 3, 0.)};
       },
       "1, 5."},
      {"tank about x", tank(0, 0), "1, 5."},
      {"tank about y", tank(1, -3), "2, 5."},  // one of its edges looks along x
      {"tank about z", tank(2, -2.5), "3, 5."},
  };
  for (const Blech& blech : bleche)
    for (const Schalenform& form : schalenformen) {
      Flaechenspannungen richtig;
      double groesste = 0;
      // No cell turned, every second one, then the whole second row, as cells count six to a row.
      // Cell 0 is turned in none of them, and the faces are expected to stay where they are,
      // unlike in a sheet turned as a whole.
      for (const std::function<bool(int)>& gewendet : std::initializer_list<std::function<bool(int)>>{
               [](int) { return false; }, [](int i) { return i % 2 == 1; }, [](int i) { return i >= 6; }}) {
        Lauf lauf;
        ASSERT_EQ(lauf.rechnen(deck(blech, form, gewendet)), 0) << lauf.protokoll;
        const Flaechenspannungen spannungen = flaechenspannungen(lauf);
        if (richtig.empty()) richtig = spannungen;
        // The tolerance follows the largest stress in the sheet, since a relative one would be too
        // strict at nodes with hardly any stress.
        for (const auto& [knoten, s] : richtig) groesste = std::max({groesste, s[0], s[1]});
        for (const auto& [knoten, s] : spannungen)
          for (const std::size_t f : {0, 1})
            ASSERT_NEAR(s[f], richtig[knoten][f], 1e-4 * groesste) << blech.name << " " << form.typ << " " << knoten;
      }
    }
}
