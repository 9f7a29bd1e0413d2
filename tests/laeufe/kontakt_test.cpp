// Two blocks, one on top of the other, that nothing joins but their contact.
#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <iterator>
#include <map>
#include <set>
#include <sstream>
#include <string>
#include <vector>

#include "laeufe/lauf.h"
#include "laeufe/quader.h"

namespace {

// Writes the input deck for two stacked cubes of C3D8 elements. The tests fill in single fields by
// designated initializers, which C++ accepts in declaration order alone, so a field that moves
// breaks their calls. With the defaults each block has 3 layers of 9 nodes: 1 to 27 below, with 19
// to 27 on its top, and 28 to 54 above, with 28 to 36 on its bottom. Several tests rely on these
// numbers.
struct Bloecke {
  int unten = 2, oben = 2;  // elements along an edge
  double kante = 10, E = 210000, spalt = 0, neigung = 0, nu = 0.3;
  // Goes straight behind NAME=K. So it either begins with a line break and the pair of sets, or
  // with a comma and options, and then the line break and the pair.
  std::string kontakt = "\nOBEN, UNTEN";  // behind the name
  std::string schritt = "*STATIC\n", last = {};
  std::string lager = "*BOUNDARY\nX, 1, 1\nY, 2, 2\nBODEN, 3, 3\n";
  bool starre_fuge = false;                 // the bottom of the upper block follows a reference node
  std::vector<int> deckel = {}, fuge = {};  // nodes of the upper block: its top and its bottom

  // Besides returning the text it appends to fuge and deckel, which stay empty until then. A test
  // therefore builds the deck first and reads the lists afterwards. A second call on the same
  // object appends the same nodes again, and a sum over fuge would then count them twice.
  std::string deck() {
    std::ostringstream knoten, elemente, belastet, sets[8];
    // The default of six digits would round the coordinates of a turned joint, such as 7.07106781,
    // by more than small displacements can bear.
    knoten.precision(9);
    int nummer = 0, element = 0;
    // The order has to match the flags in `in` below: the name at index s belongs to the set that
    // flag s fills.
    const std::string namen[] = {"X", "Y", "BODEN", "UNTEN", "OBEN", "DECKEL", "UNTERER", "OBERER"};
    for (int b = 0; b < 2; ++b) {
      const int n = b ? oben : unten, erster = nummer + 1;
      // Three layers of nodes make two layers of elements, whatever n is. The mesh gets finer
      // along the joint but not through the height.
      for (int k = 0; k <= 2; ++k)
        for (int j = 0; j <= n; ++j)
          for (int i = 0; i <= n; ++i) {
            // The upper block starts at kante + spalt: with 10 and 0.05 its bottom lies at 10.05,
            // and a negative spalt makes the blocks overlap. Then the whole pile turns by neigung
            // about the x axis, so that the joint's normal becomes (0, -s, c).
            const double y = kante * j / n, z = b * (kante + spalt) + kante * k / 2, c = std::cos(neigung), s = std::sin(neigung);
            knoten << ++nummer << ", " << kante * i / n << ", " << c * y - s * z << ", " << s * y + c * z << "\n";
            // A node may belong to several sets. One at the edge of the joint can be in X, Y, OBEN
            // and OBERER at once.
            const bool in[] = {i == 0, j == 0, !b && k == 0, !b && k == 2, b && k == 0, b && k == 2, !b, b != 0};
            for (int s = 0; s < 8; ++s)
              if (in[s]) sets[s] << nummer << ",\n";
            if (in[4]) fuge.push_back(nummer);
            if (in[5]) deckel.push_back(nummer);
          }
      // Steps in the numbering from one row and from one layer to the next: 3 and 9 for n = 2.
      const int zeile = n + 1, lage = zeile * zeile;
      for (int k = 0; k < 2; ++k) {
        elemente << "*ELEMENT, TYPE=C3D8, ELSET=ALLE\n";
        for (int j = 0; j < n; ++j)
          for (int i = 0; i < n; ++i) {
            // The first corner of the element. In the lower block with n = 2, i = j = 0 and k = 1
            // it is node 10, and the element reads 10, 11, 14, 13, 19, 20, 23, 22: the lower face
            // first, then the upper one in the same turn.
            const int a = erster + i + j * zeile + k * lage;
            elemente << ++element;
            // Elements under the lid form the set LAST. Their upper face is listed second and is
            // therefore P2, where the tests apply their pressure. A positive value pushes down.
            if (b && k) belastet << element << ",\n";
            for (const int e : {a, a + lage})
              elemente << ", " << e << ", " << e + 1 << ", " << e + zeile + 1 << ", " << e + zeile;
            elemente << "\n";
          }
      }
    }
    // Node and element numbers run on through both blocks, so both fit into one set of blocks in
    // the deck. LAST follows the elements that it names.
    std::string text = "*NODE\n" + knoten.str() + elemente.str() + "*ELSET, ELSET=LAST\n" + belastet.str();
    for (int s = 0; s < 8; ++s) text += "*NSET, NSET=" + namen[s] + "\n" + sets[s].str();
    // Ties all six motions of the joint's nodes to node 9999. Its place is written for the default
    // edge of 10: in the middle of the joint and 2 above it.
    if (starre_fuge)
      text += "*NODE\n9999, 5., 5., 12.\n*SURFACE, NAME=F, TYPE=NODE\n" + sets[4].str() +
              "*COUPLING, REF NODE=9999, SURFACE=F, CONSTRAINT NAME=C\n*KINEMATIC\n1, 6\n";
    // The three amplitudes stand in each deck, whether a test refers to them or not. WEG goes to 1
    // at time 1 and to -1 at time 2, RAMPE grows by 1 per unit of time, and SCHLAG is a triangle
    // that ends at 8e-6. `lager` and `last` follow `schritt` inside the step and have to end with
    // a line break, since the next keyword follows directly.
    return text + "*MATERIAL, NAME=M\n*ELASTIC\n" + std::to_string(E) + ", " + std::to_string(nu) +
           "\n*DENSITY\n7.85e-9\n*SOLID SECTION, ELSET=ALLE, MATERIAL=M\n" +
           "*AMPLITUDE, NAME=WEG\n0., 0., 1., 1., 2., -1.\n*AMPLITUDE, NAME=RAMPE\n0., 0., 2., 2.\n*AMPLITUDE, NAME=SCHLAG\n0., 0., 4e-6, 1., 8e-6, 0.\n*CONTACT, NAME=K" +
           kontakt + "\n*STEP\n" + schritt + lager + last + "*NODE FILE\nU, RF, CF\n*END STEP\n";
  }
};

// Vertical contact force on the given nodes in the n-th block of results, counted from 0. Nodes
// without a value count as zero, which is what an open joint needs. On the nodes of `fuge` the sum
// is positive when the lower block pushes up.
double kraft(const Lauf& lauf, const std::vector<int>& knoten, int n = 0) {
  auto werte = lauf.werte(korvex::EB_KONTAKTKRAFT, n);
  double summe = 0;
  for (const int k : knoten)
    if (werte.contains(k)) summe += werte[k][2];
  return summe;
}

}  // namespace

// The solution is exact in every mesh: a uniform pressure, whichever mesh is finer and whichever the deck names first.
TEST(Kontakt, GleicherDruckInJedemNetz) {
  // The last row is the second one written in metres and pascals instead of millimetres and
  // megapascals: the same stress and strain, with numbers that differ by powers of ten. A
  // tolerance that isn't scaled with the model shows here.
  const struct { double kante, E, druck; } einheiten[] = {{1, 210000, 100}, {10, 210000, 100}, {0.01, 2.1e11, 1e8}};
  for (const auto& [kante, E, druck] : einheiten)
    for (const auto& [unten, oben] : {std::pair{2, 2}, {2, 6}, {6, 2}})
      for (const char* kontakt : {"\nOBEN, UNTEN", "\nUNTEN, OBEN", "\nOBERER, UNTERER", ", SMALL SLIDING\nOBEN, UNTEN"}) {
        SCOPED_TRACE(testing::Message() << kante << ": " << unten << " auf " << oben << kontakt);
        Bloecke b{.unten = unten, .oben = oben, .kante = kante, .E = E, .kontakt = kontakt};
        // std::to_string writes six decimals, enough for the pressures of 100 and 1e8.
        b.last = "*DLOAD\nLAST, P2, " + std::to_string(druck) + "\n";
        Lauf lauf;
        ASSERT_EQ(lauf.rechnen(b.deck()), 0) << lauf.protokoll;
        // Both blocks together are a bar of height 2 * kante that may widen freely, so that nu
        // doesn't matter. For an edge of 10 the force is 100 * 100 = 10000 and the lid sinks by 20
        // * 100 / 210000 = 0.0095.
        const double F = druck * kante * kante, weg = -2 * kante * druck / E;
        // The reaction at the bottom proves that the load got through, the force in the joint that
        // it went by the contact.
        EXPECT_NEAR(lauf.summe(korvex::EB_REAKTIONSKRAFT, 2), F, 1e-4 * F);
        EXPECT_NEAR(kraft(lauf, b.fuge), F, 1e-4 * F);
        const auto u = lauf.werte(korvex::EB_VERSCHIEBUNG);
        // weg is negative, hence the minus that makes the tolerance positive.
        for (const int k : b.deckel) EXPECT_NEAR(u.at(k)[2], weg, -1e-4 * weg) << k;
      }
}

// What glues two faces knows no force between them. Who asks for it reads so beside the zeros.
TEST(Kontakt, GeklebteHabenKeineKontaktkraft) {
  // `verlangt` says whether the deck asks for contact forces, `warnung` whether the run has to
  // remark on it. A pair that is glued but not asked about has to stay silent, and so has a real
  // contact that is asked about.
  const struct {
    const char* kontakt;
    bool verlangt, warnung;
  } faelle[] = {{", FIXED\nOBEN, UNTEN", true, true},
                {", CLOSED SMALL SLIDING\nOBEN, UNTEN", true, true},
                {", FIXED\nOBEN, UNTEN", false, false},
                {"\nOBEN, UNTEN", true, false}};
  for (const auto& f : faelle) {
    Bloecke b{.kontakt = f.kontakt};
    b.last = "*DLOAD\nLAST, P2, 1.\n";
    std::string deck = b.deck();
    // Cuts four characters, which turns the request "U, RF, CF" into "U, RF".
    if (!f.verlangt) deck.erase(deck.find(", CF"), 4);
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(deck), 0) << lauf.protokoll;
    // The count is compared with a bool: the message has to appear exactly once or not at all.
    EXPECT_EQ(lauf.anzahl("haben keine Kontaktkraefte"), f.warnung) << f.kontakt;
    // The load is 1 on an area of 100. A contact that reports its force gives about 100, and a
    // glued or unrequested one gives 0, so the limit of 1 tells them apart.
    EXPECT_EQ(kraft(lauf, b.fuge) > 1, f.verlangt && !f.warnung) << f.kontakt;
  }
}

// Pushed down in the first step and lifted in the second.
TEST(Kontakt, OeffnetSich) {
  for (const char* kontakt : {"\nOBEN, UNTEN", ", SMALL SLIDING\nOBEN, UNTEN"}) {
    // Increments of 1 up to time 2 give two blocks of results: index 0 with the lid 0.01 down,
    // index 1 with the lid 0.01 up.
    Bloecke b{.kontakt = kontakt, .schritt = "*PARAMETER, ITERATION=10\n*STATIC\n1., 2.\n"};
    b.last = "*BOUNDARY, AMPLITUDE=WEG\nDECKEL, 3, 3, -0.01\n";
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(b.deck()), 0) << lauf.protokoll;
    // Stiffness E * A / height times the path: 210000 * 100 / 20 * 0.01 = 10500. In the second
    // step the same number only scales the tolerance around zero.
    const double F = 210000 * 100 * 0.01 / 20;
    EXPECT_NEAR(kraft(lauf, b.fuge, 0), F, 1e-4 * F);
    EXPECT_NEAR(kraft(lauf, b.fuge, 1), 0, 1e-6 * F);
    const auto u = lauf.werte(korvex::EB_VERSCHIEBUNG, 1);
    // Once the joint is open, nothing strains the upper block. It follows its lid as a rigid body,
    // and its bottom rises by the full 0.01.
    for (const int k : b.fuge) EXPECT_NEAR(u.at(k)[2], 0.01, 1e-7) << k;
    EXPECT_NEAR(u.at(19)[2], 0, 1e-7);  // top of the lower block
  }
}

// A gap of 0.05, of which each step closes 0.01: a contact that starts open lets it, one that starts closed pushes at once.
TEST(Kontakt, AnfangsOffen) {
  for (const bool offen : {true, false}) {
    // Both variants have the same gap. They differ only in what the contact takes as its zero: the
    // drawn distance, or the state at the start.
    Bloecke b{.spalt = 0.05, .kontakt = offen ? ", SMALL SLIDING, INITIAL OPEN\nOBEN, UNTEN" : ", SMALL SLIDING\nOBEN, UNTEN"};
    b.schritt = "*PARAMETER, ITERATION=10\n*STATIC\n1., 2.\n";
    b.last = "*BOUNDARY, AMPLITUDE=RAMPE\nDECKEL, 3, 3, -0.01\n";
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(b.deck()), 0) << lauf.protokoll;
    for (int schritt = 0; schritt < 2; ++schritt) {
      // RAMPE moves the lid by 0.01 and then 0.02, which is still less than the gap of 0.05. So a
      // contact that starts open reports no force in either step, while one that starts closed
      // carries 10500 and then 21000.
      const double F = 210000 * 100 * 0.01 * (schritt + 1) / 20;
      EXPECT_NEAR(kraft(lauf, b.fuge, schritt), offen ? 0 : F, 1e-4 * F) << offen << schritt;
    }
    // Closing a gap of this size silently would hide a mistake in the model. The closed variant
    // has to name the distance once, the open one has nothing to tell.
    EXPECT_EQ(lauf.anzahl(" ist er > 5.00e-002 < weit"), !offen) << lauf.protokoll;
  }
}

// A light load has to carry the block over the gap first; lifted, nothing holds it.
TEST(Kontakt, LoserBlock) {
  Bloecke b{.spalt = 0.05, .last = "*DLOAD\nLAST, P2, 0.001\n"};
  Lauf lauf;
  ASSERT_EQ(lauf.rechnen(b.deck(), {"DEBUG"}), 0) << lauf.protokoll;
  EXPECT_GT(lauf.anzahl("Berechnung T-Matrix mit "), 0) << lauf.protokoll;
  // 0.001 on an area of 100 makes a force of 0.1. It squeezes the blocks by about 1e-7, so that
  // the path below is the gap alone, within its tolerance of 1e-5.
  EXPECT_NEAR(kraft(lauf, b.fuge), 0.1, 1e-4);
  EXPECT_NEAR(lauf.werte(korvex::EB_VERSCHIEBUNG).at(b.deckel[0])[2], -0.05, 1e-5);

  // A negative pressure pulls. The run has to fail with a message that names the cause, instead of
  // returning huge displacements.
  b.last = "*DLOAD\nLAST, P2, -100.\n";
  EXPECT_NE(lauf.rechnen(b.deck()), 0);
  EXPECT_EQ(lauf.anzahl("weder durch Lager noch durch seinen Kontakt gehalten"), 1) << lauf.protokoll;
}

// A loose block on two neighbours, pressed beside its middle: on the soft one it sinks far deeper, and the steel bears nearly
// all.
//
//            ↓
//   ┏━━━━━━━━━━━━━━━┓
//   ┗━━━━━━━━━━━━━━━┛
//   ┃ steel ┃░rubber░
TEST(Kontakt, AufStahlUndGummi) {
  constexpr double last = 1000;
  // The places are 4 and 8, both over the steel, and 10, right over the line where the neighbours
  // meet.
  for (const int ort : {4, 8, 10}) {  // along x, of the load
    // Places in a Quader count in half elements: 3 elements along z reach from 0 to 6, and corner
    // nodes have even numbers. The three meshes don't match, and steel and rubber share no nodes
    // at x = 10. `erster` keeps the numbers apart, from 1, 10001 and 20001.
    const Quader stahl{.typ = "C3D8R", .teile = {5, 5, 3}, .laenge = {10, 10, 10}},
        gummi{.typ = "C3D8R", .teile = {7, 6, 3}, .laenge = {10, 10, 10}, .ecke = {10, 0, 0}, .erster = 10001},
        block{.typ = "C3D8R", .teile = {10, 4, 2}, .laenge = {20, 10, 5}, .ecke = {0, 0, 10}, .erster = 20001};
    // The block is held by one corner along x and by two corners of one edge along y. That stops
    // its sliding and its turn about the vertical. Its height and both tilts are left to the
    // contact, which is what the test is about.
    const std::string deck =
        stahl.netz("STAHL") + gummi.netz("GUMMI") + block.netz("BLOCK") + "*NSET, NSET=BODEN\n" + stahl.ebene(2, 0) +
        gummi.ebene(2, 0) + "*NSET, NSET=DECKEL\n" + stahl.ebene(2, 6) + gummi.ebene(2, 6) + "*NSET, NSET=SOHLE\n" +
        block.ebene(2, 0) + "*NSET, NSET=X\n" + std::to_string(block.nummer({0, 0, 0})) + ",\n*NSET, NSET=Y\n" +
        block.knoten([](const Stelle& s) { return s[0] % 20 == 0 && s[1] == 0 && s[2] == 0; }) +
        "*MATERIAL, NAME=S\n*ELASTIC\n210000., 0.3\n*MATERIAL, NAME=G\n*ELASTIC\n100., 0.45\n" +
        "*SOLID SECTION, ELSET=STAHL, MATERIAL=S\n*SOLID SECTION, ELSET=GUMMI, MATERIAL=G\n"
        "*SOLID SECTION, ELSET=BLOCK, MATERIAL=S\n*CONTACT, NAME=K\nSOHLE, DECKEL\n*STEP\n*STATIC\n"
        "*BOUNDARY\nBODEN, 1, 3\nX, 1, 1\nY, 2, 2\n*CLOAD\n" +
        std::to_string(block.nummer({ort, 4, 4})) + ", 3, " + std::to_string(-last) + "\n*NODE FILE\nU, RF, CF\n*END STEP\n";
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(deck), 0) << lauf.protokoll;
    auto werte = lauf.werte(korvex::EB_KONTAKTKRAFT);
    double summe = 0, moment = 0;
    // Even steps visit the corner nodes of the sole. The block has 10 elements on a length of 20,
    // so the index i is also the coordinate x, and i times the force is a moment about x = 0.
    for (int i = 0; i <= 20; i += 2)
      for (int j = 0; j <= 8; j += 2)
        if (const int k = block.nummer({i, j, 0}); werte.contains(k)) summe += werte[k][2], moment += i * werte[k][2];
    EXPECT_NEAR(summe, last, 1e-4 * last) << ort;
    // Without this balance a wrong split between steel and rubber would go unnoticed, since the
    // sum alone is right for many of them. A load of 1000 at x = 4 has to give 4000.
    EXPECT_NEAR(moment, ort * last, 1e-3 * ort * last) << ort;
  }
}

// Held sideways at its top alone. With large strains a pressed block seems to fall over: only its contact prevents it.
TEST(Kontakt, GrosseVerschiebungenHaltenLosenBlock) {
  for (const double druck : {1., 50., 500.}) {
    // Three elements on two, so that nodes of the upper block meet faces of the lower one instead
    // of nodes.
    Bloecke b{.oben = 3, .schritt = "*PARAMETER, NONLINEAR STRAIN, ITERATION=10\n*STATIC\n"};
    // Replaces the default planes of symmetry. The bottom is clamped, and the lid may move up and
    // down but not aside.
    b.lager = "*BOUNDARY\nBODEN, 1, 3\nDECKEL, 1, 2\n";
    b.last = "*DLOAD\nLAST, P2, " + std::to_string(druck) + "\n";
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(b.deck()), 0) << druck << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl("ohne Konvergenz"), 0) << druck;
    // The pressure acts on 100, so the tolerance of 0.1 * druck is a thousandth of the force. It
    // leaves room for what large strains do to the loaded area.
    EXPECT_NEAR(lauf.summe(korvex::EB_REAKTIONSKRAFT, 2), 100 * druck, 0.1 * druck);
  }
}

// Foam below a steel plate that reaches over its edges. Nothing holds it sideways but two planes of symmetry.
struct Schaum {
  static constexpr double seite = 100, hoehe = 50;
  // The foam fills 0 to 100 along x and y, the plate -20 to 120. The foam's edges thus stay below
  // the plate while they move outwards.
  Quader schaum{.typ = "C3D8R", .teile = {6, 6, 4}, .laenge = {seite, seite, hoehe}},
      platte{.typ = "C3D8R", .teile = {5, 5, 1}, .laenge = {140, 140, 10}, .ecke = {-20, -20, hoehe}, .erster = 10001};

  // `material` is the whole material data of the foam, `schritte` the number of equal increments
  // up to time 1, and `last` the keyword lines that load the plate. Both texts must end with a
  // line break.
  std::string deck(const std::string& material, int schritte, const std::string& last) const {
    // DECKEL takes the corner nodes on top of the plate alone, 6 * 6 = 36 of them, and a force per
    // node is divided by that number. The foam is held at its bottom in height and at x = 0 and y
    // = 0 in its planes, so that it can stretch towards the other two sides.
    return schaum.netz("SCHAUM") + platte.netz("PLATTE") + "*NSET, NSET=UNTEN\n" + schaum.ebene(2, 0) + "*NSET, NSET=X\n" +
           schaum.ebene(0, 0) + "*NSET, NSET=Y\n" + schaum.ebene(1, 0) + "*NSET, NSET=OBEN\n" + schaum.ebene(2, 8) +
           "*NSET, NSET=SOHLE\n" + platte.ebene(2, 0) + "*NSET, NSET=DECKEL\n" +
           platte.knoten([](const Stelle& s) { return s[2] == 2 && s[0] % 2 == 0 && s[1] % 2 == 0; }) +
           "*MATERIAL, NAME=SCHAUM\n" + material +
           "*MATERIAL, NAME=STAHL\n*ELASTIC\n210000., 0.3\n*SOLID SECTION, ELSET=SCHAUM, MATERIAL=SCHAUM\n"
           "*SOLID SECTION, ELSET=PLATTE, MATERIAL=STAHL\n*CONTACT, NAME=K\nOBEN, SOHLE\n*AMPLITUDE, NAME=A\n0., 0., 1., 1.\n"
           "*STEP\n*PARAMETER, NONLINEAR STRAIN, ITERATION=30\n*STATIC\n" +
           std::to_string(1. / schritte) + ", 1.\n*BOUNDARY\nUNTEN, 3, 3\nX, 1, 1\nY, 2, 2\nDECKEL, 1, 2\n" + last +
           "*NODE FILE\nU, RF\n*END STEP\n";
  }
};

// Pressed by 40 % of its height, it wants to slip out below the plate long before.
TEST(Kontakt, PlatteAufSchaum) {
  // The deck wants the constants as G / 2 and 2 / K, here 0.1 and 5. lambda is the height that is
  // left, so the lid goes down by 0.4 * 50 = 20 in 20 increments.
  constexpr double G = 0.2, K = 0.4, lambda = 0.6;
  const Schaum s;
  Lauf lauf;
  ASSERT_EQ(lauf.rechnen(s.deck("*HYPERELASTIC, NEO HOOKE\n" + std::to_string(G / 2) + ", " + std::to_string(2 / K) + "\n", 20,
                                "*BOUNDARY, AMPLITUDE=A\nDECKEL, 3, 3, " + std::to_string((lambda - 1) * s.hoehe) + "\n")),
            0)
      << lauf.protokoll;
  // Index 19 is the last of the 20 increments. The plate's numbers start at 10001, and its
  // reactions balance those of the foam. Without the condition the sum would be close to zero.
  double druck = 0;
  for (const auto& [k, f] : lauf.werte(korvex::EB_REAKTIONSKRAFT, 19))
    if (k < s.platte.erster) druck += f[2];

  // Sideways it stretches by q until nothing pushes there.
  const auto spannung = [](double q, double laengs) {
    const double J = lambda * q * q, I = lambda * lambda + 2 * q * q;
    return G * (laengs * laengs - I / 3) * std::pow(J, -5. / 3) + K * (J - 1);
  };
  // Halves the interval until the sideways stress vanishes. It is negative at q = 1, where the
  // foam wants to expand, and positive at q = 2. Sixty halvings use up the digits of a double, and
  // q ends near 1.13.
  double von = 1, bis = 2;
  for (int i = 0; i < 60; ++i) {
    const double q = (von + bis) / 2;
    (spannung(q, q) < 0 ? von : bis) = q;
  }
  // A true stress acts on the deformed area, so both sides count with their stretch: (q * 100)^2.
  const double kraft = -spannung(von, lambda) * von * von * s.seite * s.seite;
  EXPECT_NEAR(druck, kraft, 1e-3 * kraft);
}

// Under a force the plate hardly resists a turn: its weight pushes it over, and only the contact below, which turns with it,
// pushes back. The nodes at its edges bear as much as the others, so that it sags over the foam.
TEST(Kontakt, PlatteAufSchaumKipptNicht) {
  const Schaum s;
  Lauf lauf;
  // The pressure of 0.1 on 100 * 100 makes a force of 1000, shared equally by the 36 nodes of
  // DECKEL. Here the plate isn't led in height, in contrast to the test above.
  ASSERT_EQ(lauf.rechnen(s.deck("*ELASTIC\n1., 0.\n", 10,
                                "*CLOAD, AMPLITUDE=A\nDECKEL, 3, " + std::to_string(-0.1 * s.seite * s.seite / 36) + "\n")),
            0)
      << lauf.protokoll;
  EXPECT_EQ(lauf.anzahl("ohne Konvergenz"), 0);
  // For E = 1 and nu = 0 the strain (1 - lambda^2) / 2 times lambda is the force per undeformed
  // area. Check: 0.8789 * (1 - 0.7724) / 2 = 0.1. The plate then sinks by 0.1211 * 50 = 6.06.
  const double lambda = 0.8788851;  // of the height: lambda (1 - lambda^2) / 2 = 0.1
  const auto u = lauf.werte(korvex::EB_VERSCHIEBUNG, 9);
  // All four corners have to reach the same height. If the plate had tipped, two of them would be
  // too low and the others too high.
  for (const int x : {0, 10})
    for (const int y : {0, 10}) EXPECT_NEAR(u.at(s.platte.nummer({x, y, 2}))[2], (lambda - 1) * s.hoehe, 0.01) << x << y;
}

// An arch snaps through below a punch that is wider than itself: as if its crown were led by hand.
//
//          ▓▓▓
//      ,.-=====-.,
//   ▓/             \▓
TEST(Kontakt, BogenUnterStempel) {
  // The arch is a strip of 16 shells with two nodes per section: section i has 2i + 1 and 2i + 2.
  constexpr int teile = 16, schritte = 10;
  std::ostringstream knoten, elemente;
  for (int i = 0; i <= teile; ++i)
    for (int j = 0, k = 2 * i + 1; j < 2; ++j, ++k) {
      // A parabola over x from -50 to 50, with height 5 in the middle and 0 at the ends. Section 8
      // is the crown with nodes 17 and 18, and the ends are 1, 2, 33 and 34, as the sets below
      // have it.
      const double x = 100. * i / teile - 50;
      knoten << k << ", " << x << ", " << 10 * j << ", " << 5 - x * x / 500 << "\n";
      // An element takes the number of its first node, so the strip uses the odd numbers up to 31,
      // and the punch has its own from 101.
      if (i < teile && j == 0) elemente << k << ", " << k << ", " << k + 2 << ", " << k + 3 << ", " << k + 1 << "\n";
    }
  // `stempel` refers to the material M, which `bogen` defines, and can't stand alone. The punch
  // spans y from -1 to 11 over a strip from 0 to 10, and its bottom starts at 5, where it just
  // touches the crown.
  const std::string bogen = "*NODE\n" + knoten.str() + "*ELEMENT, TYPE=S4, ELSET=S\n" + elemente.str() +
                            "*NSET, NSET=BOGEN, GENERATE\n1, 34\n*NSET, NSET=ENDEN\n1, 2, 33, 34\n*NSET, NSET=SCHEITEL\n17, 18\n"
                            "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*SHELL SECTION, ELSET=S, MATERIAL=M\n1.\n"
                            "*AMPLITUDE, NAME=R\n0., 0., 1., 1.\n",
                    stempel =
                        "*NODE\n101, -1., -1., 5.\n102, 1., -1., 5.\n103, 1., 11., 5.\n104, -1., 11., 5.\n"
                        "105, -1., -1., 8.\n106, 1., -1., 8.\n107, 1., 11., 8.\n108, -1., 11., 8.\n"
                        "*ELEMENT, TYPE=C3D8, ELSET=V\n101, 101, 102, 103, 104, 105, 106, 107, 108\n"
                        "*SOLID SECTION, ELSET=V, MATERIAL=M\n*NSET, NSET=UNTEN\n101, 102, 103, 104\n"
                        "*NSET, NSET=STEMPEL, GENERATE\n101, 108\n*CONTACT, NAME=K\nBOGEN, UNTEN\n";
  // Runs the arch with the set `gefuehrt` led down by 8, from 5 to -3, through the flat position.
  // It returns the vertical force at the four end nodes for each of the 10 increments. In both
  // runs the crown is held along x, so that both snap through symmetrically.
  const auto rechnen = [&](const std::string& deck, const std::string& gefuehrt) {
    Lauf lauf;
    // A lambda that returns a value can't use ASSERT, which leaves by a plain return.
    EXPECT_EQ(lauf.rechnen(deck +
                           "*STEP\n*PARAMETER, NONLINEAR STRAIN, ITERATION=20\n*STATIC\n0.1, 1.\n*BOUNDARY\nENDEN, 1, 6\n"
                           "SCHEITEL, 1, 1\nBOGEN, 2, 2\n" +
                           (gefuehrt == "STEMPEL" ? "STEMPEL, 1, 2\n" : "") + "*BOUNDARY, AMPLITUDE=R\n" + gefuehrt +
                           ", 3, 3, -8.\n*NODE FILE\nU, RF\n*END STEP\n"),
              0)
        << lauf.protokoll;
    std::vector<double> kraefte;
    for (int i = 0; i < schritte; ++i) {
      const auto r = lauf.werte(korvex::EB_REAKTIONSKRAFT, i);
      kraefte.push_back(r.at(1)[2] + r.at(2)[2] + r.at(33)[2] + r.at(34)[2]);
    }
    return kraefte;
  };
  const std::vector<double> kraefte = rechnen(bogen + stempel, "STEMPEL"), soll = rechnen(bogen, "SCHEITEL");
  // Compares the force after 2.4 with the one after 5.6. Unless it drops, the arch hasn't snapped
  // through, and the comparison below would prove little.
  EXPECT_LT(soll[6], 0.6 * soll[2]);  // it gives way
  // The tolerance refers to one force for all increments. Relative to each value it would be
  // useless where the force passes near zero.
  for (int i = 0; i < schritte; ++i) EXPECT_NEAR(kraefte[i], soll[i], 1e-3 * soll[2]) << i;
}

namespace {

// One body on another one that is held at its bottom, pressed by `druck` from above.
std::string gedrueckt(const Quader& oben, const Quader& unten, const std::string& unteres_material, const std::string& gehalten,
                      double druck) {
  // The contact pair names all nodes of both bodies rather than their faces, so the program has to
  // find out by itself where they touch. `gehalten` continues the data lines of *BOUNDARY and has
  // to end with a line break. X and Y are planes of the upper body, which is always steel.
  return unten.netz("U") + oben.netz("O") + "*NSET, NSET=UNTEN\n" + unten.alle() + "*NSET, NSET=OBEN\n" + oben.alle() +
         "*NSET, NSET=BODEN\n" + unten.ebene(2, 0) + "*NSET, NSET=DECKEL\n" + oben.ebene(2, 2 * oben.teile[2]) +
         "*NSET, NSET=X\n" + oben.ebene(0, 0) + "*NSET, NSET=Y\n" + oben.ebene(1, 0) + "*MATERIAL, NAME=U\n*ELASTIC\n" +
         unteres_material + "\n*MATERIAL, NAME=STAHL\n*ELASTIC\n210000., 0.3\n" +
         "*SOLID SECTION, ELSET=U, MATERIAL=U\n*SOLID SECTION, ELSET=O, MATERIAL=STAHL\n*CONTACT, NAME=K\nOBEN, UNTEN\n" +
         "*STEP\n*PARAMETER, ITERATION=20\n*STATIC\n*BOUNDARY\nBODEN, 1, 3\n" + gehalten + "*DLOAD\n" +
         oben.druck_von_oben(druck) + "*NODE FILE\nU, NS\n*END STEP\n";
}

}  // namespace

// A steel foot dents rubber, which bends round its chamfers. That doesn't make its sole round: it sinks in as far as with two
// elements between them.
//
//    ░░\_________/░░
//    ░░░░░░░░░░░░░░░
TEST(Kontakt, FussMitFasenAufGummi) {
  // Presses a foot whose elements end at the places `x` into rubber and returns how far the middle
  // of its top sinks. The first and the last element are the chamfers, which rise by `fase` to the
  // outside.
  const auto einsinken = [](const std::vector<double>& x, double fase) {
    const int teile = static_cast<int>(x.size()) - 1;
    const auto sohle = [&](const Stelle& s) {
      const auto hoehe = [&](int i) { return i == 0 || i == teile ? fase : 0.; };
      // For an even s[0] both are the same corner, for an odd one they are its neighbours, and the
      // averages below put the middle node on a straight edge. With four places s[0] = 3 lies
      // between corners 1 and 2, at (-7 + 7) / 2 = 0.
      const int i = s[0] / 2, j = (s[0] + 1) / 2;
      const double unten = (hoehe(i) + hoehe(j)) / 2;
      // From the bottom to a flat top at 12. The chamfer fades out with the height, so that the
      // pressure acts on a level face.
      return std::array{(x[i] + x[j]) / 2, 5. * s[1] - 10, unten + (12 - unten) * s[2] / 4};
    };
    const Quader platte{.typ = "C3D20", .teile = {7, 7, 2}, .laenge = {40, 40, 10}, .ecke = {-20, -20, -10}},
        fuss{.typ = "C3D20", .teile = {teile, 2, 2}, .erster = 100001, .form = sohle};
    Lauf lauf;
    EXPECT_EQ(lauf.rechnen(gedrueckt(fuss, platte, "10., 0.45", "DECKEL, 1, 2\n", 0.5)), 0) << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl("ohne Konvergenz"), 0);
    // The index `teile` is half of 2 * teile and therefore x = 0 for both feet. With four elements
    // it is a corner, with three it is the middle of an edge, which C3D20 has as a node.
    return -lauf.werte(korvex::EB_VERSCHIEBUNG).at(fuss.nummer({teile, 2, 4}))[2];
  };
  for (const double grad : {10., 30.}) {
    // The chamfer is 3 wide, from 7 to 10: it rises by 0.53 for 10 degrees and by 1.73 for 30. The
    // foot with a node at x = 0 has a sole of two elements and serves as reference for the one
    // whose sole is a single element.
    const double fase = 3 * std::tan(grad * M_PI / 180), soll = einsinken({-10, -7, 0, 7, 10}, fase);
    // Keeps the comparison from passing with two feet that hardly sink.
    EXPECT_GT(soll, 0.2);
    EXPECT_NEAR(einsinken({-10, -7, 7, 10}, fase), soll, 0.02 * soll) << grad;
  }
}

// A strip that bends as a whole lies on a drum of coarse chords as on a round one, be its middle over an edge or over a chord.
TEST(Kontakt, StreifenAufTrommel) {
  constexpr double R = 1000, dicke = 1, sehne = 15;
  for (const double versatz : {0., 0.5 * sehne}) {
    const auto bogen = [&](const Stelle& s) {
      // Six chords of 15 along x. Without an offset a corner lies at x = 0. With 7.5 the corners
      // are at -7.5 and 7.5, and a level chord spans the middle of the strip.
      const double x = sehne * (s[0] / 2. - 3) + versatz;
      // The top follows a parabola instead of the circle, which is close enough over 50 of a
      // radius of 1000. Adding versatz^2 puts the highest points at z = 0 in both cases, where the
      // strip's bottom starts.
      return std::array{x, 20. * s[1] - 10, s[2] ? (versatz * versatz - x * x) / (2 * R) : -20.};
    };
    // The strip is one half, cut at x = 0. The drum reaches beyond it at its end and at both
    // sides.
    const Quader trommel{.typ = "C3D8", .teile = {6, 1, 1}, .form = bogen},
        streifen{.typ = "C3D20", .teile = {20, 2, 1}, .laenge = {40, 20, dicke}, .erster = 100001};
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(gedrueckt(streifen, trommel, "210000., 0.3", "X, 1, 1\nY, 2, 2\n", 1)), 0) << lauf.protokoll;
    // The largest stress along x in the strip alone. The drum's own stresses are left out by their
    // node numbers.
    double groesste = 0;
    for (const auto& [k, s] : lauf.werte(korvex::EB_KNOTENSPANNUNG))
      if (k >= streifen.erster) groesste = std::max(groesste, s[0]);
    // A strip bent to the radius R is strained by half its thickness over R: 0.5 / 1000 * 210000 =
    // 105. If it bent over the single edges instead, the stress there would be well above that.
    const double soll = 210000 * dicke / (2 * R);
    EXPECT_NEAR(groesste, soll, 0.3 * soll) << versatz;
  }
}

// Pressed into a coarse trough, half of it: the end of the strip stays where it touched the drawn circle. The last face of the
// trough has no neighbour beyond its end, and is part of its arc all the same.
TEST(Kontakt, StreifenInMulde) {
  constexpr double R = 350, L = 40;
  for (const std::string typ : {"C3D8R", "C3D20"}) {
    const auto bogen = [](const Stelle& s) {
      // Height of the trough at x = 15 i, on a parabola that passes z = 0 at x = L. Its bottom
      // lies at -1600 / 700 = -2.29, and the strip starts as a flat bridge that touches with its
      // end.
      const auto hoehe = [](int i) { return (225. * i * i - L * L) / (2 * R); };
      return std::array{7.5 * s[0], 24. * s[1] / 2 - 2, s[2] ? (hoehe(s[0] / 2) + hoehe((s[0] + 1) / 2)) / 2 : -10.};
    };
    // The trough's faces end at 15, 30 and 45, so the strip's end at 40 lies on the last one.
    const Quader mulde{.typ = "C3D8", .teile = {3, 1, 1}, .form = bogen},
        streifen{.typ = typ, .teile = {20, 2, 1}, .laenge = {L, 20, 1}, .erster = 100001};
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(gedrueckt(streifen, mulde, "210000., 0.3", "X, 1, 1\nY, 2, 2\n", 1000 / R)), 0) << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl("ohne Konvergenz"), 0) << typ;
    // On the plain chord from (30, -1) to (45, 0.607) the end would sit 0.071 too high. The
    // tolerance of 0.02 accepts the arc and rejects the chord.
    EXPECT_NEAR(lauf.werte(korvex::EB_VERSCHIEBUNG).at(streifen.nummer({40, 0, 0}))[2], 0, 0.02) << typ;
  }
}

// Clamped at both ends, in a joint that lies level or slopes: what is too long is pressed together along the normal.
TEST(Kontakt, UebermassUndSchraegeFuge) {
  // Both ways to shorten the pile by 0.01 need the same force: 210000 * 100 * 0.01 / 20 = 10500.
  constexpr double zu_lang = 0.01, F = 210000 * 100 * zu_lang / 20;
  for (const double neigung : {0., 0.25 * M_PI})
    for (const bool gleitend : {true, false}) {
      SCOPED_TRACE(testing::Message() << neigung << gleitend);
      // The sliding contact gets the excess as an overlap in the drawing, with the lid held in
      // place. The other one gets blocks that just touch, and its lid is pushed in by the same
      // amount.
      const double c = std::cos(neigung), s = std::sin(neigung), weg = gleitend ? 0 : zu_lang;
      // The lid may not widen, which would add stiffness for any other nu. With 0 the formula for
      // the bar holds.
      Bloecke b{.spalt = gleitend ? -zu_lang : 0, .neigung = neigung, .nu = 0};
      if (!gleitend) b.kontakt = ", SMALL SLIDING\nOBEN, UNTEN";
      b.schritt = "*PARAMETER, ITERATION=10\n*STATIC\n";
      // The lid moves against the normal (0, -s, c), that is by (0, s, -c) times weg. For 45
      // degrees both parts are 0.00707.
      b.lager = "*BOUNDARY\nBODEN, 1, 3\nDECKEL, 1, 1\nDECKEL, 2, 2, " + std::to_string(s * weg) + "\nDECKEL, 3, 3, " +
                std::to_string(-c * weg) + "\n";
      Lauf lauf;
      ASSERT_EQ(lauf.rechnen(b.deck()), 0) << lauf.protokoll;
      auto kraefte = lauf.werte(korvex::EB_KONTAKTKRAFT);
      double y = 0, z = 0;
      for (const int k : b.fuge) y += kraefte[k][1], z += kraefte[k][2];
      // The upper block is pushed along the normal: at 45 degrees by -7425 along y and 7425 along
      // z. A contact that pushed straight up would fail on y.
      EXPECT_NEAR(y, -s * F, 1e-3 * F);
      EXPECT_NEAR(z, c * F, 1e-3 * F);
    }
}

namespace {

// A shaft that is too thick for its ring: a quarter of both.
struct Pressverband {
  // Shaft and ring have 4 elements along the radius and one along the axis. Their numbers round
  // the quarter are set separately, so that the nodes of one may lie between those of the other.
  int teile_der_welle = 8, teile_des_rings = 8;
  std::string parameter = {}, lager = {};
  // The nodes of the ring's bore. deck() appends them, so it has to run before kraft(lauf) and
  // aufweitung().
  std::vector<int> ring = {};
  static constexpr double innen = 20, fuge = 40, aussen = 60, uebermass = 0.01, breite = 5;

  std::string deck() {
    constexpr int dicke = 4, zeile = dicke + 1;
    std::ostringstream knoten, elemente, sets[5];
    knoten.precision(9);
    for (int b = 0, nummer = 0, element = 0; b < 2; ++b) {
      const int teile = b ? teile_des_rings : teile_der_welle, lage = zeile * (teile + 1);
      // The excess goes to the shaft: it is drawn to 40.01 while the bore stays at 40.
      const double von = b ? fuge : innen, bis = b ? aussen : fuge + uebermass;
      for (int k = 0; k < 2; ++k)
        for (int j = 0; j <= teile; ++j)
          for (int i = 0; i <= dicke; ++i) {
            const double r = von + (bis - von) * i / dicke, w = M_PI / 2 * j / teile;
            knoten << ++nummer << ", " << r * std::cos(w) << ", " << r * std::sin(w) << ", " << breite * k << "\n";
            // The flag for Z is true for each node. Nothing moves along the axis, which makes it a
            // plane strain, as the formula in kraft() assumes.
            const bool in[] = {j == teile, j == 0, true, !b && i == dicke, b && i == 0};
            for (int s = 0; s < 5; ++s)
              if (in[s]) sets[s] << nummer << ",\n";
            if (in[4]) ring.push_back(nummer);
            // A node starts an element unless it is the last along one of the three directions.
            // The element below names nodes that get their numbers later in the loop, which works
            // because the numbers follow from the two strides.
            if (k == 1 || j == teile || i == dicke) continue;
            elemente << ++element;
            for (const int e : {0, lage})
              for (const int ecke : {0, 1, zeile + 1, zeile}) elemente << ", " << nummer + e + ecke;
            elemente << "\n";
          }
    }
    std::string text = "*NODE\n" + knoten.str() + "*ELEMENT, TYPE=C3D8, ELSET=E\n" + elemente.str();
    const char* namen[] = {"X", "Y", "Z", "WELLE", "RING"};
    for (int s = 0; s < 5; ++s) text += std::string("*NSET, NSET=") + namen[s] + "\n" + sets[s].str();
    // `parameter` continues the *PARAMETER line and needs a leading comma, `lager` adds data lines
    // to *BOUNDARY and needs a line break at the end.
    return text +
           "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*SOLID SECTION, ELSET=E, MATERIAL=M\n*CONTACT, NAME=K\nRING, WELLE\n"
           "*STEP\n*PARAMETER, ITERATION=10" +
           parameter + "\n*STATIC\n*BOUNDARY\nX, 1, 1\nY, 2, 2\nZ, 3, 3\n" + lager + "*NODE FILE\nU, CF\n*END STEP\n";
  }

  // Adds up the length of each node's force in the plane. The vector sum would lose what points to
  // different sides round the quarter.
  double kraft(const Lauf& lauf) const {
    const auto kraefte = lauf.werte(korvex::EB_KONTAKTKRAFT);
    double summe = 0;
    for (const int n : ring) summe += std::hypot(kraefte.at(n)[0], kraefte.at(n)[1]);
    return summe;
  }
  std::pair<double, double> aufweitung(const Lauf& lauf) const {  // of the ring's bore, where it is smallest and largest
    const auto u = lauf.werte(korvex::EB_VERSCHIEBUNG);
    // Starts above any widening to be expected here, since the excess is 0.01.
    double kleinster = 1, groesster = 0;
    for (const int n : ring) {
      const double weg = std::hypot(u.at(n)[0], u.at(n)[1]);
      kleinster = std::min(kleinster, weg), groesster = std::max(groesster, weg);
    }
    return {kleinster, groesster};
  }
  // The excess is shared between the shaft, which gets smaller, and the ring, which widens. The
  // terms with nu cancel because both have one material. The ratios are 2000 / 1200 = 1.667 and
  // 5200 / 2000 = 2.6, which gives a pressure of 13.5 and, on the quarter of 314, a force of about
  // 4248.
  static double kraft() {  // by Lame, for a plane strain
    const auto verhaeltnis = [](double r, double R) { return (R * R + r * r) / (R * R - r * r); };
    const double nachgiebigkeit = fuge / 210000 * (1 - 0.3 * 0.3) * (verhaeltnis(innen, fuge) + verhaeltnis(fuge, aussen));
    return uebermass / nachgiebigkeit * fuge * breite * M_PI / 2;
  }
};

}  // namespace

// Nodes over the edges between the other body's faces are pushed outwards, to neither side.
TEST(Kontakt, Pressverband) {
  for (const char* parameter : {"", ", NONLINEAR STRAIN"}) {
    Pressverband p{.parameter = parameter};
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(p.deck()), 0) << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl("ohne Konvergenz") + lauf.anzahl("eckig vernetzt"), 0) << lauf.protokoll;
    const auto [kleinster, groesster] = p.aufweitung(lauf);
    EXPECT_NEAR(p.kraft(lauf), Pressverband::kraft(), 0.01 * Pressverband::kraft());
    // The force may be right on average while single nodes are pushed too far. An even bore shows
    // that the pressure is even too.
    EXPECT_LT(groesster, 1.01 * kleinster);
  }
}

// The corners of a coarse mesh stand off by twenty times what presses the parts together.
TEST(Kontakt, PressverbandMitUngleichenNetzen) {
  // Eight chords on a quarter with radius 40 lie up to 40 * (1 - cos 5.625°) = 0.19 inside the
  // circle, against an excess of 0.01. Measured from the flat faces, the fit would be lost in the
  // error of the mesh, so both orders of fine and coarse are tried.
  for (const auto& [welle, ring] : {std::pair{8, 13}, {13, 8}}) {
    SCOPED_TRACE(testing::Message() << welle << " " << ring);
    Pressverband p{.teile_der_welle = welle, .teile_des_rings = ring};
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(p.deck()), 0) << lauf.protokoll;
    EXPECT_NEAR(p.kraft(lauf), Pressverband::kraft(), 0.01 * Pressverband::kraft());
    EXPECT_EQ(lauf.anzahl("eckig vernetzt"), 0) << lauf.protokoll;
  }
  // Held on all sides, the shaft tells by its nodes alone how it goes on beyond its ends.
  Pressverband p{.teile_des_rings = 13, .lager = "WELLE, 1, 3\n"};
  Lauf lauf;
  ASSERT_EQ(lauf.rechnen(p.deck()), 0) << lauf.protokoll;
  EXPECT_EQ(lauf.anzahl("eckig vernetzt"), 0) << lauf.protokoll;
  // With a shaft that can't move, the ring takes the whole excess and its bore follows the shaft's
  // surface. That allows a limit ten times tighter than above.
  const auto [kleinster, groesster] = p.aufweitung(lauf);
  EXPECT_LT(groesster, 1.001 * kleinster);
}

namespace {

// A quarter of a ring whose edges a mesher left straight, or put on its cylinder or cone. Its middle row stands aside by
// `versatz` elements.
Quader viertelring(const std::string& typ, bool gebogen, double versatz, double innen, double aussen, int teile, int erster,
                   double kegel = 0) {
  // Two elements along the radius, `teile` round the quarter and two along the axis.
  Quader q{.typ = typ, .teile = {2, teile, 2}, .erster = erster};
  const auto ecke = [=](const Stelle& s) {  // radius, angle, height
    // Shifts the middle row by `versatz` elements but leaves its two ends in place, since they
    // have to stay in the planes of symmetry. With 12 elements and 0.5 the first inner corner
    // moves from 7.5 to 11.25 degrees.
    const double gestaffelt = s[1] % (2 * teile) != 0 && s[2] == 2 ? versatz : 0;
    const double z = Pressverband::breite * s[2] / 4;
    return std::array{innen + (aussen - innen) * s[0] / 4 + kegel * z, M_PI / 2 * (s[1] / 2. + gestaffelt) / teile, z};
  };
  // Captures by value, `ecke` included, because the function goes on living in the returned Quader
  // after this one has ended.
  q.form = [=](const Stelle& s) {
    // The corners before and behind a place. For a corner itself both are the same, for a middle
    // node they are the ends of its edge.
    const auto a = ecke({s[0] - s[0] % 2, s[1] - s[1] % 2, s[2] - s[2] % 2}),
               b = ecke({s[0] + s[0] % 2, s[1] + s[1] % 2, s[2] + s[2] % 2});
    // The mean of radius and angle lies on the cylinder or cone, the mean of the coordinates on
    // the straight chord. That is the whole difference that `gebogen` makes.
    const double r = (a[0] + b[0]) / 2, w = (a[1] + b[1]) / 2, z = (a[2] + b[2]) / 2;
    if (gebogen) return std::array{r * std::cos(w), r * std::sin(w), z};
    return std::array{(a[0] * std::cos(a[1]) + b[0] * std::cos(b[1])) / 2, (a[0] * std::sin(a[1]) + b[0] * std::sin(b[1])) / 2,
                      z};
  };
  return q;
}

}  // namespace

// Quadratic elements whose edges a mesher left straight: their middle nodes stand off by twenty times what presses the parts. Or
// it put them on the cylinder. Then edges along it are straight by right, also between rows that are staggered.
TEST(Kontakt, PressverbandAusQuadratischenElementen) {
  const struct {
    std::string typ;
    bool gebogen;
    double versatz;  // of the middle row, in elements
  } netze[] = {{"C3D20", false, 0}, {"C3D20", true, 0}, {"C3D10", true, 0.5}};
  for (const auto& [typ, gebogen, versatz] : netze) {
    const Quader welle =
                     viertelring(typ, gebogen, versatz, Pressverband::innen, Pressverband::fuge + Pressverband::uebermass, 12, 1),
                 ring = viertelring(typ, gebogen, versatz, Pressverband::fuge, Pressverband::aussen, 9, 10001);
    // One set for the same plane of both bodies. The last index is twice the number of elements:
    // 24 for the 12 of the shaft, 18 for the 9 of the ring.
    const auto menge = [&](const std::string& name, int achse, bool am_ende) {
      return "*NSET, NSET=" + name + "\n" + welle.ebene(achse, am_ende ? 24 : 0) + ring.ebene(achse, am_ende ? 18 : 0);
    };
    const std::string netz = welle.netz("E") + ring.netz("E") + menge("X", 1, true) + menge("Y", 1, false) +
                             menge("Z", 2, false) + "*NSET, NSET=WELLE\n" + welle.ebene(0, 4) + "*NSET, NSET=RING\n" +
                             ring.ebene(0, 0) + "*NSET, NSET=GANZE_WELLE\n" + welle.alle() + "*NSET, NSET=GANZER_RING\n" +
                             ring.alle();
    // The order of the pair may not matter, nor whether it names the touching faces or whole
    // bodies.
    for (const std::string paar : {"RING, WELLE", "WELLE, RING", "GANZER_RING, GANZE_WELLE", "GANZE_WELLE, GANZER_RING"}) {
      SCOPED_TRACE(testing::Message() << typ << gebogen << paar);
      Lauf lauf;
      ASSERT_EQ(lauf.rechnen(netz +
                             "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*SOLID SECTION, ELSET=E, MATERIAL=M\n"
                             "*CONTACT, NAME=K\n" +
                             paar +
                             "\n*STEP\n*PARAMETER, ITERATION=10\n*STATIC\n*BOUNDARY\nX, 1, 1\nY, 2, 2\nZ, 3, 3\n"
                             "*NODE FILE\nU, CF\n*END STEP\n"),
                0)
          << lauf.protokoll;
      // The ring's nodes start at 10001. Both sides together would add up to zero.
      double quer = 0;  // an even pressure on a quarter pushes along x as on its projection
      for (const auto& [knoten, f] : lauf.werte(korvex::EB_KONTAKTKRAFT))
        if (knoten > 10000) quer += f[0];
      // The parts are held at one end of the axis alone and may get longer, which takes the factor
      // 1 - nu^2 out of the compliance. The pressure falls to 0.91 of that for a plane strain.
      constexpr double freie_enden = 1 - 0.3 * 0.3;
      // The force along x is pressure * radius * width, 2 / pi of the sum of the lengths: 0.91 *
      // 4248 * 0.637 = about 2461.
      EXPECT_NEAR(quer, freie_enden * Pressverband::kraft() * 2 / M_PI, 0.01 * Pressverband::kraft());
      EXPECT_EQ(lauf.anzahl("eckig vernetzt"), 0) << lauf.protokoll;
    }
  }
}

// A shaft in its bore, without load. Flat faces press where the circles fit, and have to be told. Where both follow the circle
// with the middles of their edges, or where the shaft was drawn too thick, be it at one end alone, nobody has to. On a cone even
// such faces press.
TEST(Kontakt, NurWasDasNetzUeberschneidetIstEckig) {
  // `warnungen` is the expected number of messages. `kegel` is the growth of both radii along the
  // axis, `schief` an additional one for the shaft. In the last case the shaft starts 0.5 too thin
  // and ends, after 5 * 0.2 = 1, with 0.5 too much: a real overlap at one end.
  const struct {
    std::string typ;
    bool welle_gebogen, bohrung_gebogen;
    double uebermass;
    int warnungen;
    double fuge = 40, kegel = 0, schief = 0;
  } faelle[] = {{"C3D10", true, true, 0, 0},        {"C3D10", true, false, 0, 1},
                {"C3D10", false, false, 0, 1},      {"C3D10", true, true, 0.02, 0},
                {"C3D4", false, false, 0, 1},       {"C3D4", false, false, 0.2, 0},
                {"C3D10", true, true, 0, 1, 10, 2}, {"C3D10", true, true, -0.5, 0, 40, 0, 0.2}};
  for (const auto& [typ, welle_gebogen, bohrung_gebogen, uebermass, warnungen, fuge, kegel, schief] : faelle) {
    // Eight elements on five, so that most corners of one body lie over the faces of the other and
    // their flat parts cut into each other.
    const Quader welle = viertelring(typ, welle_gebogen, 0.5, fuge / 2, fuge + uebermass, 8, 1, kegel + schief),
                 bohrung = viertelring(typ, bohrung_gebogen, 0.5, fuge, fuge + 20, 5, 10001, kegel);
    Lauf lauf;
    // The shaft is clamped on its inner face and the bore on its outer one. No load acts, and what
    // presses comes from the geometry alone.
    ASSERT_EQ(lauf.rechnen(welle.netz("E") + bohrung.netz("E") + "*NSET, NSET=FEST\n" + welle.ebene(0, 0) + bohrung.ebene(0, 4) +
                           "*NSET, NSET=WELLE\n" + welle.ebene(0, 4) + "*NSET, NSET=BOHRUNG\n" + bohrung.ebene(0, 0) +
                           "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*SOLID SECTION, ELSET=E, MATERIAL=M\n"
                           "*CONTACT, NAME=K\nWELLE, BOHRUNG\n*STEP\n*PARAMETER, ITERATION=10\n*STATIC\n*BOUNDARY\nFEST, 1, 3\n"
                           "*NODE FILE\nU\n*END STEP\n"),
              0)
        << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl("eckig vernetzt"), warnungen)
        << typ << welle_gebogen << bohrung_gebogen << uebermass << kegel << schief << lauf.protokoll;
  }
}

// A rigid joint touches in more places than it has ways to move.
TEST(Kontakt, StarreFuge) {
  // 25 nodes of the joint follow a single reference node with six motions. If each of them brought
  // its own condition, most would be redundant.
  Bloecke b{.oben = 4, .nu = 0, .last = "*DLOAD\nLAST, P2, 100.\n"};
  b.starre_fuge = true;
  Lauf lauf;
  ASSERT_EQ(lauf.rechnen(b.deck()), 0) << lauf.protokoll;
  EXPECT_NEAR(kraft(lauf, b.fuge), 1e4, 1);
  EXPECT_NEAR(lauf.summe(korvex::EB_REAKTIONSKRAFT, 2), 1e4, 1);
  const auto u = lauf.werte(korvex::EB_VERSCHIEBUNG);
  // The joint can't widen but with nu = 0 it doesn't want to. The pile shortens like a free bar by
  // 100 * 20 / 210000.
  for (const int k : b.deckel) EXPECT_NEAR(u.at(k)[2], -2000. / 210000, 1e-6) << k;
}

// Struck on its top, a pile of two blocks moves like one piece until it would pull at its joint. There the blocks part.
TEST(Kontakt, Schlag) {
  // The steel carries a wave at sqrt(210000 / 7.85e-9), about 5.2e6 per second. From the top it
  // runs to the bottom, back up and down again to the joint, 50 in all, and arrives there as a
  // pull after about 9.7e-6. The first 45 increments end at 9e-6, before that.
  constexpr int schritte = 100, ein_stueck = 45;
  // Returns nothing and fills the caller's Lauf, as ASSERT needs a function without a result. A
  // failure ends the lambda but not the test.
  const auto rechnen = [](const std::string& kontakt, Lauf& lauf) {
    Bloecke b{.nu = 0, .kontakt = kontakt, .schritt = "*DYNAMIC\n2e-7, 2e-5\n"};
    b.last = "*DLOAD, AMPLITUDE=SCHLAG\nLAST, P2, 100.\n";
    ASSERT_EQ(lauf.rechnen(b.deck()), 0) << lauf.protokoll;
    // 2e-5 in increments of 2e-7 are 100 blocks of results, each with all 2 * 27 nodes. The loops
    // below index them without asking.
    ASSERT_EQ(lauf.werte(korvex::EB_VERSCHIEBUNG, schritte - 1).size(), 54);
  };
  Lauf fest;
  rechnen(", CLOSED\nOBEN, UNTEN", fest);
  for (const char* kontakt : {"\nOBEN, UNTEN", ", SMALL SLIDING\nOBEN, UNTEN"}) {
    Lauf lauf;
    rechnen(kontakt, lauf);
    double luft = 0;
    for (int i = 0; i < schritte; ++i) {
      const auto u = lauf.werte(korvex::EB_VERSCHIEBUNG, i), soll = fest.werte(korvex::EB_VERSCHIEBUNG, i);
      for (int k = 1; i < ein_stueck && k <= 54; ++k) EXPECT_NEAR(u.at(k)[2], soll.at(k)[2], 1e-4) << i << " " << k;
      for (int k = 0; k < 9; ++k) {
        // Nodes 19 to 27 and 28 to 36 lie on each other in the same order, so this difference is
        // the opening of the joint at one pair. It may grow but not fall below zero.
        const double spalt = u.at(28 + k)[2] - u.at(19 + k)[2];
        EXPECT_GT(spalt, -1e-7) << i << " " << k;
        luft = std::max(luft, spalt);
      }
    }
    // A contact that stays glued would meet the conditions above as well. The blocks have to part
    // at some time.
    EXPECT_GT(luft, 1e-4) << kontakt;
  }
}

// Pressed down over a small gap, it never gets higher than it was, and comes to rest on the lower block: contact gives no energy.
TEST(Kontakt, FallenderBlock) {
  constexpr int schritte = 400;
  Bloecke b{.spalt = 0.001, .nu = 0, .schritt = "*DYNAMIC\n1e-5, 4e-3\n", .last = "*DLOAD\nLAST, P2, 1.\n"};
  Lauf lauf;
  ASSERT_EQ(lauf.rechnen(b.deck()), 0) << lauf.protokoll;
  // Starts at 0, the height at rest, so that `hoechster` stays there unless some node of the lid
  // rises above it.
  double hoechster = 0, kontakt = 0, lager = 0;
  for (int i = 0; i < schritte; ++i) {
    for (const int k : b.deckel) hoechster = std::max(hoechster, lauf.werte(korvex::EB_VERSCHIEBUNG, i).at(k)[2]);
    // The first 200 increments belong to the fall and the bouncing. From the rest the mean is
    // taken, with 1 / 200 of each value.
    if (i < schritte / 2) continue;
    kontakt += kraft(lauf, b.fuge, i) / (schritte / 2), lager += lauf.summe(korvex::EB_REAKTIONSKRAFT, 2, i) / (schritte / 2);
  }
  EXPECT_LT(hoechster, 1e-6);
  // In the mean both forces must carry the load of 1 on 100. A contact that fed or lost momentum
  // would shift them.
  EXPECT_NEAR(kontakt, 100, 5);
  EXPECT_NEAR(lager, 100, 5);
}

// A block falls by 2 on a plate. How high it jumps back is left to chance where the hit lasts for a step or two.
TEST(Kontakt, KurzerStossWarnt) {
  // A stiff block is hit for a shorter time than one increment of 1e-3 lasts. The soft one, 42000
  // times softer, stays longer in touch: 5e-4 is still too coarse, 1e-4 is fine enough.
  const struct {
    double E, schritt;
    int warnungen;
  } faelle[] = {{210000, 1e-3, 1}, {5, 5e-4, 1}, {5, 1e-4, 0}};
  for (const auto& f : faelle) {
    Lauf lauf;
    // The block starts 2 above the plate and needs sqrt(2 * 2 / 9810) = 0.02 to get there, half of
    // the time computed. Its sideways motion is held, so it lands flat.
    ASSERT_EQ(
        lauf.rechnen(korvex::formatiert("*MATERIAL, NAME=M\n*ELASTIC\n%.1f, 0.3\n*DENSITY\n7.85e-9\n", f.E) +
                     "*NODE\n1, -10, -10, -10\n2, 30, -10, -10\n3, 30, 30, -10\n4, -10, 30, -10\n5, -10, -10, 0\n"
                     "6, 30, -10, 0\n7, 30, 30, 0\n8, -10, 30, 0\n11, 0, 0, 2\n12, 20, 0, 2\n13, 20, 20, 2\n14, 0, 20, 2\n"
                     "15, 0, 0, 22\n16, 20, 0, 22\n17, 20, 20, 22\n18, 0, 20, 22\n*ELEMENT, TYPE=C3D8R, ELSET=PLATTE\n"
                     "1, 1, 2, 3, 4, 5, 6, 7, 8\n*ELEMENT, TYPE=C3D8R, ELSET=BLOCK\n2, 11, 12, 13, 14, 15, 16, 17, 18\n"
                     "*SOLID SECTION, ELSET=PLATTE, MATERIAL=M\n*SOLID SECTION, ELSET=BLOCK, MATERIAL=M\n*ELSET, ELSET=FALL\n2\n"
                     "*NSET, NSET=OBEN, GENERATE\n5, 8\n*NSET, NSET=UNTEN, GENERATE\n11, 14\n*NSET, NSET=GANZ, GENERATE\n11, 18\n"
                     "*CONTACT, NAME=K\nOBEN, UNTEN\n*BOUNDARY\n1, 1, 3\n2, 1, 3\n3, 1, 3\n4, 1, 3\nGANZ, 1, 2\n"
                     "*DLOAD\nFALL, GRAV, 0., 0., -9810.\n*PARAMETER, ITERATION=20\n*DYNAMIC\n" +
                     korvex::formatiert("%.6f, 0.04\n*NODE FILE, FREQUENCY=1000\nU\n", f.schritt)),
        0)
        << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl("eines Stosses sind Zufall"), f.warnungen) << f.E << " " << f.schritt << lauf.protokoll;
  }
}

// Pushed through space: the joint carries what the lower half needs to keep up.
TEST(Kontakt, InertiaRelief) {
  for (const char* kontakt : {"\nOBEN, UNTEN", ", SMALL SLIDING\nOBEN, UNTEN"}) {
    Bloecke b{.kontakt = kontakt, .schritt = "*STATIC\n*INERTIA RELIEF\n1, 2, 3, 4, 5, 6\n", .last = "*DLOAD\nLAST, P2, 100.\n"};
    // Without a single support the step relies on the inertia of the blocks, which balances the
    // load in all six directions.
    b.lager.clear();
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(b.deck()), 0) << lauf.protokoll;
    // The load of 10000 accelerates two equal masses. Half of it has to pass the joint to move the
    // lower one.
    EXPECT_NEAR(kraft(lauf, b.fuge), 5000, 1) << kontakt;
    // The balance is complete when no node needs a support.
    for (const auto& [k, r] : lauf.werte(korvex::EB_REAKTIONSKRAFT))
      for (const double f : r) EXPECT_NEAR(f, 0, 1e-2) << k;
  }
}

// An even pressure on eight nodes pulls at the corners, which a contact can't: what arrives is even all the same. So it is where
// the sets name the corners alone. A tie takes them at their word, and says so.
TEST(Kontakt, SeitenMitAchtKnoten) {
  // Places of the 20 nodes in the order of C3D20, in half edges: the corners below and above, the
  // middles of the edges below and above, and last the upright ones. The edge is 2 long.
  constexpr int ort[20][3] = {{0, 0, 0}, {2, 0, 0}, {2, 2, 0}, {0, 2, 0}, {0, 0, 2}, {2, 0, 2}, {2, 2, 2},
                              {0, 2, 2}, {1, 0, 0}, {2, 1, 0}, {1, 2, 0}, {0, 1, 0}, {1, 0, 2}, {2, 1, 2},
                              {1, 2, 2}, {0, 1, 2}, {0, 0, 1}, {2, 0, 1}, {2, 2, 1}, {0, 2, 1}};
  std::ostringstream knoten, elemente, sets[4], ecken[2];
  for (int b = 0; b < 2; ++b) {
    elemente << b + 1;
    for (int k = 0; k < 20; ++k) {
      const int nummer = 20 * b + k + 1;
      knoten << nummer << ", " << ort[k][0] << ", " << ort[k][1] << ", " << ort[k][2] + 2 * b << "\n";
      // The data of an element run over two lines. The comma at the end of the first one tells
      // that more follow.
      elemente << (k == 10 ? ",\n" : ", ") << nummer;
      // Height 0 or 2 selects bottom or top of a body, so the indices 0 to 3 are BODEN, UNTEN,
      // OBEN and DECKEL. The middles at height 1 belong to none of them.
      if (ort[k][2] != 1) sets[2 * b + ort[k][2] / 2] << nummer << ",\n";
      // The corners at the joint: height 2 of the lower body and height 0 of the upper one.
      if (k < 8 && ort[k][2] == 2 * (1 - b)) ecken[b] << nummer << ",\n";
    }
    elemente << "\n";
  }
  const std::string kontakt = "*CONTACT, NAME=K",
                    naht = "*ELSET, ELSET=B\n1\n*SURFACE, NAME=M\nB, S2\n*TIE, NAME=T\nS, M\n*SURFACE, NAME=S, TYPE=NODE\n";
  // The bool tells whether an even stress is expected. False stands for the tie on corners alone,
  // which leaves out the nodes in the middle of the edges and has to name the set in a message.
  const std::pair<std::string, bool> arten[] = {{kontakt + "\nOBEN, UNTEN", true},
                                                {kontakt + "\nUNTEN, OBEN", true},
                                                {kontakt + "\nOBERER, UNTERER", true},
                                                {kontakt + ", SMALL SLIDING\nOBEN, UNTEN", true},
                                                {kontakt + "\nOECKEN, UECKEN", true},
                                                {kontakt + ", SMALL SLIDING\nOECKEN, UECKEN", true},
                                                {kontakt + ", CLOSED\nOECKEN, UECKEN", true},
                                                {kontakt + ", FIXED\nOECKEN, UECKEN", true},
                                                {naht + "OBEN", true},
                                                {naht + "OECKEN", false}};
  for (const auto& [art, gleichmaessig] : arten) {
    Lauf lauf;
    ASSERT_EQ(
        lauf.rechnen(
            "*NODE\n" + knoten.str() + "*ELEMENT, TYPE=C3D20, ELSET=E\n" + elemente.str() + "*NSET, NSET=BODEN\n" +
            sets[0].str() + "*NSET, NSET=UNTEN\n" + sets[1].str() + "*NSET, NSET=OBEN\n" + sets[2].str() +
            "*NSET, NSET=DECKEL\n" + sets[3].str() + "*NSET, NSET=UECKEN\n" + ecken[0].str() + "*NSET, NSET=OECKEN\n" +
            ecken[1].str() +
            "*NSET, NSET=UNTERER, GENERATE\n1, 20\n*NSET, NSET=OBERER, GENERATE\n21, 40\n*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.\n*SOLID SECTION, ELSET=E, MATERIAL=M\n" +
            art +
            "\n*STEP\n*STATIC\n*BOUNDARY\nBODEN, 1, 3\nDECKEL, 1, 2\n*DLOAD\n2, P2, 100.\n"
            "*NODE FILE\nRF, NS, CF\n*END STEP\n"),
        0)
        << lauf.protokoll;
    // The pressure of 100 acts on 2 * 2. The contact forces are summed over both bodies and cancel
    // each other, and for the glued pairs they are zero anyway.
    EXPECT_NEAR(lauf.summe(korvex::EB_REAKTIONSKRAFT, 2), 400, 0.1);
    EXPECT_NEAR(lauf.summe(korvex::EB_KONTAKTKRAFT, 2), 0, 0.01);
    EXPECT_EQ(lauf.anzahl("> OECKEN < in der TIE-Definition"), !gleichmaessig) << art << lauf.protokoll;
    if (!gleichmaessig) continue;
    // With nu = 0 the sideways supports add nothing, and the stress is the applied pressure at
    // each node of both bodies.
    for (const auto& [k, s] : lauf.werte(korvex::EB_KNOTENSPANNUNG)) EXPECT_NEAR(s[2], -100, 0.1) << art << k;
  }
}

// A column of two pieces is pressed evenly, and gives way as a whole one: whatever both are made of, whichever mesh is finer, and
// whichever the deck names first.
TEST(Kontakt, SaeuleAusUngleichenElementen) {
  // For both kinds of nodes on faces and faces on nodes, the local unevenness dies out towards the
  // lid, where the path is measured. It still shows with up to 3 percent.
  constexpr double druck = 100, E = 210000, genau = 0.03;  // nodes press unevenly on faces of another mesh
  for (const char* unten : {"C3D8", "C3D10", "C3D20"})
    for (const char* oben : {"C3D8", "C3D10", "C3D20"})
      for (const auto& [n, m] : {std::pair{2, 2}, {3, 4}, {4, 2}})
        for (const char* sets : {"OBEN, UNTEN", "UNTEN, OBEN"}) {
          SCOPED_TRACE(testing::Message() << n << " " << unten << ", " << m << " " << oben << ": " << sets);
          // 10 and 15 high, with 2 and 3 layers of elements, which makes one column of 25.
          const Quader a{.typ = unten, .teile = {n, n, 2}, .laenge = {20, 20, 10}, .erster = 100001},
              b{.typ = oben, .teile = {m, m, 3}, .laenge = {20, 20, 15}, .ecke = {0, 0, 10}, .erster = 200001};
          Lauf lauf;
          ASSERT_EQ(lauf.rechnen(a.netz("E") + b.netz("E") + "*NSET, NSET=X\n" + a.ebene(0, 0) + b.ebene(0, 0) +
                                 "*NSET, NSET=Y\n" + a.ebene(1, 0) + b.ebene(1, 0) + "*NSET, NSET=BODEN\n" + a.ebene(2, 0) +
                                 "*NSET, NSET=UNTEN\n" + a.ebene(2, 4) + "*NSET, NSET=OBEN\n" + b.ebene(2, 0) +
                                 "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*SOLID SECTION, ELSET=E, MATERIAL=M\n"
                                 "*CONTACT, NAME=K\n" +
                                 sets +
                                 "\n*STEP\n*STATIC\n*BOUNDARY\nX, 1, 1\nY, 2, 2\nBODEN, 3, 3\n"
                                 "*DLOAD\n" +
                                 b.druck_von_oben(druck) + "*NODE FILE\nU\n*END STEP\n"),
                    0)
              << lauf.protokoll;
          const auto u = lauf.werte(korvex::EB_VERSCHIEBUNG);
          // The column may widen, so the path is 25 * 100 / 210000 = 0.0119. It is checked at two
          // opposite corners of the lid: a pressure with its centre off the middle would tilt it.
          const double weg = -25 * druck / E;
          EXPECT_NEAR(u.at(b.nummer({2 * m, 2 * m, 6}))[2], weg, -genau * weg);
          EXPECT_NEAR(u.at(b.nummer({0, 0, 6}))[2], weg, -genau * weg);
        }
}

// What is closed at the start swings as one piece; where it is open, the upper block flies free.
TEST(Kontakt, Eigenwerte) {
  const auto frequenz = [](const std::string& kontakt) {
    Bloecke b{.kontakt = kontakt, .schritt = "*FREQUENCY\n2\n"};
    Lauf lauf;
    EXPECT_EQ(lauf.rechnen(b.deck()), 0) << lauf.protokoll;
    // For a frequency step the time of the first result block holds its frequency.
    return static_cast<double>(lauf.bloecke.front().zeit);
  };
  const double zu = frequenz(", CLOSED\nOBEN, UNTEN");
  // A rod of length 20 held at one end swings at c / (4 * 20), with c = 5.17e6 at about 64700 per
  // second. If the blocks weren't joined, the lowest value would be far below.
  EXPECT_GT(zu, 60000);
  EXPECT_NEAR(frequenz(", SMALL SLIDING\nOBEN, UNTEN"), zu, 1e-4 * zu);
  // The loose block can move up without any resistance, a motion with frequency zero but for
  // rounding.
  EXPECT_LT(frequenz(", SMALL SLIDING, INITIAL OPEN\nOBEN, UNTEN"), 1);
}

// A cylinder on a block, both of steel and plane: half of it, with elements that grow away from the contact.
TEST(Kontakt, Hertz) {
  constexpr double R = 100, E = 210000, nu = 0.3, a = 1, h = 0.1, groesse = 20;
  // Solves Hertz for a contact of half width 1: the force per length of the whole cylinder is pi /
  // 4 * 115385 / 100 = 906, and the highest pressure 2 * 906 / pi = 577.
  constexpr double F = M_PI / 4 * E / (2 * (1 - nu * nu)) * a * a / R, druck = 2 * F / (M_PI * a);
  std::vector<double> teilung;
  // Steps of 0.1 until x has passed 1.5, then each one grows by a quarter. The end at 20 is added
  // separately, since the steps don't hit it.
  for (double x = 0, d = h; x<groesse; x += d, d *= x> 1.5 * a ? 1.25 : 1) teilung.push_back(x);
  teilung.push_back(groesse);
  const int n = static_cast<int>(teilung.size());
  std::ostringstream knoten, elemente, sets[4], oben;
  // Numbers run along x first, then across the strip, then away from the joint: n to the other
  // side and 2 n to the next layer. The block comes first with 2 n n nodes.
  for (int b = 0, nummer = 0, element = 0; b < 2; ++b)
    for (int k = 0; k < n; ++k)
      for (int j = 0; j < 2; ++j)
        for (int i = 0; i < n; ++i) {
          // The roundness fades out with the height and is gone at 20, so that the load acts on a
          // flat top.
          const double x = teilung[i], z = teilung[k], bogen = x * x / (2 * R) * (1 - z / groesse);
          knoten << ++nummer << ", " << x << ", " << h * j << ", " << (b ? z + bogen : -z) << "\n";
          const bool in[] = {i == 0, !b && k == n - 1, !b && k == 0, b && k == 0};
          for (int s = 0; s < 4; ++s)
            if (in[s]) sets[s] << nummer << ",\n";
          if (i == n - 1 || j == 1 || k == n - 1) continue;
          elemente << ++element;
          // The layers of the block go downwards. Its next layer has to be named first, or its
          // elements would have a negative volume.
          for (const int e : b ? std::array{0, 2 * n} : std::array{2 * n, 0})
            elemente << ", " << nummer + e << ", " << nummer + e + 1 << ", " << nummer + e + n + 1 << ", " << nummer + e + n;
          elemente << "\n";
          // Half of the force on the width of 20. The depth of the strip needs no factor, as F
          // counts per length.
          if (b && k == n - 2) oben << element << ", P2, " << F / 2 / groesse << "\n";
        }
  Lauf lauf;
  ASSERT_EQ(lauf.rechnen("*NODE\n" + knoten.str() + "*ELEMENT, TYPE=C3D8, ELSET=E\n" + elemente.str() + "*NSET, NSET=MITTE\n" +
                         sets[0].str() + "*NSET, NSET=BODEN\n" + sets[1].str() + "*NSET, NSET=BLOCK\n" + sets[2].str() +
                         "*NSET, NSET=WALZE\n" + sets[3].str() + "*NSET, NSET=ALLE, GENERATE\n1, " + std::to_string(4 * n * n) +
                         ", 1\n*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*SOLID SECTION, ELSET=E, MATERIAL=M\n"
                         "*CONTACT, NAME=K\nWALZE, BLOCK\n*STEP\n*PARAMETER, ITERATION=5\n*STATIC\n"
                         "*BOUNDARY\nMITTE, 1, 1\nALLE, 2, 2\nBODEN, 3, 3\n*DLOAD\n" +
                         oben.str() + "*NODE FILE\nU, CF\n*END STEP\n"),
            0)
      << lauf.protokoll;
  auto kraefte = lauf.werte(korvex::EB_KONTAKTKRAFT);
  const int walze = 2 * n * n;
  for (int i = 0; teilung[i] < 1.5 * a; ++i) {
    // The forces of both nodes across the strip, divided by the area they stand for: a step of 0.1
    // times the depth of 0.1. The first node lies on the plane of symmetry and has half of it.
    // This needs equal steps, and the loop ends before they grow.
    const double p = (kraefte[walze + i + 1][2] + kraefte[walze + n + i + 1][2]) / (h * h * (i ? 1 : 0.5)), x = teilung[i];
    const double soll = x < a ? druck * std::sqrt(1 - x * x / (a * a)) : 0;
    // At x = 1 the pressure falls to zero with a vertical slope, within the share of a single
    // node, so the limit there is wider.
    EXPECT_NEAR(p, soll, std::abs(x - a) < h / 2 ? 0.15 * druck : 0.01 * druck) << x;
  }
}

namespace {

// The same cylinder, coarser, of any solid element.
struct Walze {
  std::string typ;
  int teile;
  static constexpr double groesse = 10, R = 50, last = 100;

  // Place of index i, in half elements, between 0 and 10. `dichte` is the size of the first
  // elements in relation to equal ones: with 12 of them and 0.35 the first is 0.295 long instead
  // of 0.833.
  double linie(int i, double dichte) const {  // the grid grows away from the contact; middles lie in the middle
    const auto ecke = [&](int e) {
      const double t = static_cast<double>(e) / teile;
      return groesse * (dichte * t + (1 - dichte) * t * t * t);
    };
    return (ecke(i / 2) + ecke((i + 1) / 2)) / 2;
  }

  std::string deck() const {
    const auto quader = [this](bool oben) {
      // The block's z index grows upwards like the roller's, but its depth has to vanish at its
      // top. So the index is mirrored for it, and both meshes are finest at the joint.
      return Quader{.typ = typ, .teile = {teile, 1, teile}, .erster = oben ? 200000 : 100000, .form = [=, this](const Stelle& s) {
                      const double x = linie(s[0], 0.35), tiefe = linie(oben ? s[2] : 2 * teile - s[2], 0.15);
                      return std::array{x, 0.5 * s[1], oben ? tiefe + x * x / (2 * R) * (1 - tiefe / groesse) : -tiefe};
                    }};
    };
    const Quader block = quader(false), walze = quader(true);
    return block.netz("E") + walze.netz("E") + "*NSET, NSET=MITTE\n" + block.ebene(0, 0) + walze.ebene(0, 0) +
           "*NSET, NSET=ALLE\n" + block.alle() + walze.alle() + "*NSET, NSET=BODEN\n" + block.ebene(2, 0) +
           "*NSET, NSET=BLOCK\n" + block.ebene(2, 2 * teile) + "*NSET, NSET=WALZE\n" + walze.ebene(2, 0) +
           "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*SOLID SECTION, ELSET=E, MATERIAL=M\n*CONTACT, NAME=K\nWALZE, BLOCK\n"
           "*STEP\n*PARAMETER, ITERATION=10\n*STATIC\n*BOUNDARY\nMITTE, 1, 1\nALLE, 2, 2\nBODEN, 3, 3\n*DLOAD\n" +
           walze.druck_von_oben(last) + "*NODE FILE\nNS, CF\n*END STEP\n";
  }
};

}  // namespace

TEST(Kontakt, HertzMitJedemElement) {
  // A pressure of 100 on a half width of 10 makes 2000 per length for the whole cylinder. With
  // 210000 / (2 * 0.91) the highest pressure is about 1212.
  const double F = 2 * Walze::last * Walze::groesse, druck = std::sqrt(F * 210000 / (2 * 0.91) / (M_PI * Walze::R));
  // 24 linear elements have as many places for nodes as 12 quadratic ones.
  for (const Walze& w : {Walze{"C3D8", 24}, Walze{"C3D10", 12}, Walze{"C3D20", 12}}) {
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(w.deck()), 0) << w.typ << lauf.protokoll;
    double kraft = 0;
    for (const auto& [k, f] : lauf.werte(korvex::EB_KONTAKTKRAFT))
      if (k >= 200000) kraft += f[2];
    // The model is one half and one unit deep, so it carries F / 2.
    EXPECT_NEAR(kraft, F / 2, 1e-3 * F) << w.typ;
    const auto s = lauf.werte(korvex::EB_KNOTENSPANNUNG);
    EXPECT_NEAR(s.at(200000)[2], -druck, 0.1 * druck) << w.typ;
  }
}

namespace {

// A loose plate on one that is held at two edges, over a gap or touching; `seite` is 1 above it and -1 below. Each of the 16
// nodes that it may rest on is pressed towards the other one with 1 N. Both are shells, or bricks beyond the joint.
struct Platten {
  double spalt, seite = 1;
  bool gewendet = false;  // the normal of the lower shell
  std::string schritt = "*STATIC\n";
  bool fest_aus_quadern = false, lose_aus_quadern = false;

  // Makes a square plate from `von` to `bis`. With dicke = 0 it is a sheet of S4, otherwise one
  // layer of C3D8 whose second layer of nodes lies at z + dicke. The first layer at z is the face
  // at the joint in each case. Elements take the number of their first node, so the ranges of two
  // plates may not overlap.
  static std::string platte(int teile, double von, double bis, double z, double dicke, bool gewendet, int erster) {
    std::ostringstream knoten, elemente;
    const int zeile = teile + 1, lage = zeile * zeile;
    for (int k = erster, n = 0; n < (dicke != 0 ? 2 : 1) * lage; ++k, ++n) {
      const int i = n % zeile, j = n / zeile % zeile;
      const double schritt = (bis - von) / teile;
      knoten << k << ", " << von + i * schritt << ", " << von + j * schritt << ", " << z + (n < lage ? 0 : dicke) << "\n";
      if (i == teile || j == teile || n >= lage) continue;
      // Going round the other way turns the normal of a shell. For a brick it would turn the
      // volume inside out, so `gewendet` isn't combined with bricks for the same plate.
      const int ecken[] = {k, gewendet ? k + zeile : k + 1, k + zeile + 1, gewendet ? k + 1 : k + zeile};
      elemente << k;
      // A negative thickness puts the second layer below the first one. It is then named first,
      // which keeps the volume positive.
      for (const int ab : dicke == 0 ? std::vector{0} : dicke > 0 ? std::vector{0, lage} : std::vector{lage, 0})
        for (const int e : ecken) elemente << ", " << e + ab;
      elemente << "\n";
    }
    return "*NODE\n" + knoten.str() + (dicke == 0 ? "*ELEMENT, TYPE=S4, ELSET=S\n" : "*ELEMENT, TYPE=C3D8, ELSET=V\n") +
           elemente.str();
  }

  std::string deck() const {
    // The lower plate has nodes 1 to 25 at the joint, the loose one 101 to 116. Bricks add a
    // second layer with the numbers behind, which the sets leave out. With seite = -1 everything
    // is mirrored: bodies, gap and load.
    return platte(4, 0, 20, 0, fest_aus_quadern ? -seite : 0, gewendet, 1) +
           platte(3, 5, 15, seite * spalt, lose_aus_quadern ? seite : 0, false, 101) +
           "*NSET, NSET=FEST, GENERATE\n1, 25\n*NSET, NSET=LOSE, GENERATE\n101, 116\n"
           "*NSET, NSET=RAND\n1, 6, 11, 16, 21, 5, 10, 15, 20, 25\n"
           "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*DENSITY\n7.85e-9\n" +
           (fest_aus_quadern && lose_aus_quadern ? "" : "*SHELL SECTION, ELSET=S, MATERIAL=M\n1.\n") +
           (fest_aus_quadern || lose_aus_quadern ? "*SOLID SECTION, ELSET=V, MATERIAL=M\n" : "") +
           "*CONTACT, NAME=K\nLOSE, FEST\n*STEP\n*PARAMETER, ITERATION=20\n" + schritt + "*BOUNDARY\nRAND, 1, " +
           (fest_aus_quadern ? "3" : "6") + "\nLOSE, 1, 2\n" + (lose_aus_quadern ? "" : "LOSE, 6, 6\n") + "*CLOAD\nLOSE, 3, " +
           std::to_string(-seite) + "\n*NODE FILE\nU, RF, CF\n*END STEP\n";
  }
};

}  // namespace

TEST(Kontakt, PlatteAufPlatte) {
  // Shells have no inside, so neither their normal nor the side on which the other one lies may
  // decide the result. Each gap is tried from both sides, with both normals and with bricks in
  // place of one or both sheets.
  std::vector<Platten> faelle;
  for (const double spalt : {0., 0.05, 0.3})
    for (const double seite : {1., -1.}) {
      for (const bool gewendet : {false, true}) faelle.push_back({spalt, seite, gewendet});
      faelle.push_back({spalt, seite, false, "*PARAMETER, NONLINEAR STRAIN\n*STATIC\n0.2, 1.\n"});
      faelle.push_back({.spalt = spalt, .seite = seite, .fest_aus_quadern = true});
      faelle.push_back({.spalt = spalt, .seite = seite, .gewendet = true, .lose_aus_quadern = true});
      faelle.push_back({.spalt = spalt, .seite = seite, .fest_aus_quadern = true, .lose_aus_quadern = true});
    }
  faelle.push_back({.spalt = -0.02, .lose_aus_quadern = true});  // a solid has an inside: it is lifted
  faelle.push_back({.spalt = -0.02, .seite = -1, .gewendet = true, .lose_aus_quadern = true});
  // The loose sheet is 1 thick and drawn 0.5 above the brick, half of its thickness. The contact
  // works with the surfaces as drawn and closes that gap as well, but has to say so.
  faelle.push_back({.spalt = 0.5, .fest_aus_quadern = true});  // as middle surfaces are drawn
  for (const Platten& p : faelle) {
    SCOPED_TRACE(p.deck());
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(p.deck()), 0) << lauf.protokoll;
    // Index of the last displacements. The runs with large strains write several increments, the
    // others a single one.
    const int letzter =
        static_cast<int>(std::ranges::count(lauf.bloecke, +korvex::EB_VERSCHIEBUNG, &korvex::Bofblock::schluessel)) - 1;
    EXPECT_NEAR(lauf.summe(korvex::EB_REAKTIONSKRAFT, 2, letzter), p.seite * 16, 1e-3);
    EXPECT_EQ(lauf.anzahl("um die halbe Blechdicke"), p.spalt == 0.5);
    const auto u = lauf.werte(korvex::EB_VERSCHIEBUNG, letzter);
    // The loose plate travels the whole gap and stops there, or is lifted by 0.02 where the bodies
    // overlapped. The tolerance covers the bending under 16 N.
    for (int k = 101; k <= 116; ++k) EXPECT_NEAR(p.seite * u.at(k)[2], -p.spalt, 2e-3) << k;
  }
}

// Each load case starts from rest: the second one presses the sheet against the other side of the same one.
TEST(Kontakt, JederLastfallHatSeineSeite) {
  Lauf lauf;
  // The deck loads LOSE with -1 per node in both cases, and the amplitude adds 0 at time 1 and 2
  // at time 2. The sum is -1 and then 1, which reverses the reaction from 16 to -16.
  const Platten p{.spalt = 0, .schritt = "*PARAMETER, LOADCASES\n*STATIC\n1., 2.\n*CLOAD, AMPLITUDE=A\nLOSE, 3, 1.\n"};
  ASSERT_EQ(lauf.rechnen("*AMPLITUDE, NAME=A\n0., 0., 1., 0., 2., 2.\n" + p.deck()), 0) << lauf.protokoll;
  EXPECT_NEAR(lauf.summe(korvex::EB_REAKTIONSKRAFT, 2, 0), 16, 1e-3);
  EXPECT_NEAR(lauf.summe(korvex::EB_REAKTIONSKRAFT, 2, 1), -16, 1e-3);
}

// A sheet that turns about a line at x = 10 lies on a clamped one. Pressed down at x = 0, its long end rises higher than that.
//
//     ↓
//     ━━━━━━▲━━━━━━━━━━━━━━━━━━━━
//   ▓▓▓▓▓▓▓▓▓▓▓▓▓▓▓▓▓▓▓▓▓▓▓▓▓▓▓▓▓▓▓
TEST(Kontakt, WippeAufBlech) {
  // The rocker has nodes 1 to 34 on x from 0 to 40, the clamped sheet 101 to 134 from -2 to 42.
  // `achse` is the first node of the section that is held in height: 9 lies at x = 10, 17 at x =
  // 20. `gegenlast` acts on the far end.
  const auto deck = [](double spalt, bool getauscht, int achse, double gegenlast) {
    std::ostringstream knoten, elemente;
    for (int b = 0; b < 2; ++b)
      for (int i = 0; i <= 16; ++i)
        for (int j = 0, k = 100 * b + 2 * i + 1; j < 2; ++j, ++k) {
          knoten << k << ", " << (b ? 44. * i / 16 - 2 : 2.5 * i) << ", " << 5 * j << ", " << -spalt * b << "\n";
          if (i < 16 && j == 0) elemente << k << ", " << k << ", " << k + 2 << ", " << k + 3 << ", " << k + 1 << "\n";
        }
    return "*NODE\n" + knoten.str() + "*ELEMENT, TYPE=S4, ELSET=S\n" + elemente.str() +
           "*NSET, NSET=WIPPE, GENERATE\n1, 34\n*NSET, NSET=BLECH, GENERATE\n101, 134\n*NSET, NSET=LAST\n1, 2\n"
           "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*SHELL SECTION, ELSET=S, MATERIAL=M\n1.\n*CONTACT, NAME=K\n" +
           (getauscht ? "BLECH, WIPPE" : "WIPPE, BLECH") +
           "\n*STEP\n*STATIC\n*BOUNDARY\nBLECH, 1, 6\nWIPPE, 1, 2\nWIPPE, 6, 6\n" + std::to_string(achse) + ", 3, 3\n" +
           std::to_string(achse + 1) + ", 3, 3\n*CLOAD\nLAST, 3, -10.\n33, 3, " + std::to_string(gegenlast) + "\n34, 3, " +
           std::to_string(gegenlast) + "\n*NODE FILE\nU, CF\n*END STEP\n";
  };
  for (const double spalt : {0., 0.001})
    for (const bool getauscht : {false, true}) {
      SCOPED_TRACE(testing::Message() << spalt << getauscht);
      Lauf lauf;
      ASSERT_EQ(lauf.rechnen(deck(spalt, getauscht, 9, 0)), 0) << lauf.protokoll;
      const auto kraefte = lauf.werte(korvex::EB_KONTAKTKRAFT);
      // The load of 10 on this node has to be carried mostly by the contact, not by bending about
      // the axis.
      EXPECT_GT(kraefte.at(1)[2], 5);
      EXPECT_NEAR(lauf.werte(korvex::EB_VERSCHIEBUNG).at(1)[2], -spalt, 5e-4);
      // With a gap the drawing tells which sheet lies above. In one plane the load has to tell it,
      // and the message says that this was assumed.
      EXPECT_EQ(lauf.anzahl("liegen in einer Ebene"), spalt == 0) << lauf.protokoll;
    }
  Lauf lauf;  // turned by a couple about its middle, it presses as much upwards as downwards
  // Down at x = 0 and up at x = 40, held in the middle: the load speaks for neither side, and the
  // run has to stop instead of choosing one.
  EXPECT_NE(lauf.rechnen(deck(0, false, 17, 10)), 0);
  EXPECT_EQ(lauf.anzahl("liegen in einer Ebene"), 1) << lauf.protokoll;
}

// Its supports lead the punch deeper than it is thick in one step, and the clamped strip goes with it.
TEST(Kontakt, StempelGehtNichtDurchDasBlech) {
  constexpr double tief = 3;
  for (const bool dick : {false, true})
    for (const double spalt : {0., 1.}) {
      SCOPED_TRACE(testing::Message() << dick << spalt);
      std::ostringstream netz;
      netz << "*NODE\n";
      for (int i = 0; i <= 12; ++i)
        for (const int j : {0, 1}) netz << 2 * i + j + 1 << ", " << 5 * i << ", " << 10 * j << ", 0.\n";
      // The first four nodes are the bottom of the punch, the other four lie 4 above them. The
      // integer division i / 4 selects the layer. A thin punch leaves the upper ones unused.
      for (int i = 0; i < 8; ++i)
        netz << 101 + i << ", " << (i % 4 == 1 || i % 4 == 2 ? 70 : 50) << ", " << (i % 4 < 2 ? 0 : 10) << ", "
             << spalt + i / 4 * 4 << "\n";
      netz << "*ELEMENT, TYPE=S4, ELSET=S\n";
      for (int i = 0; i < 12; ++i)
        netz << i + 1 << ", " << 2 * i + 1 << ", " << 2 * i + 3 << ", " << 2 * i + 4 << ", " << 2 * i + 2 << "\n";
      // The thin punch is one more line of the shell elements before it. It has to follow them
      // directly, without another keyword between.
      netz
          << (dick
                  ? "*ELEMENT, TYPE=C3D8, ELSET=V\n20, 101, 102, 103, 104, 105, 106, 107, 108\n*SOLID SECTION, ELSET=V, MATERIAL=M\n"
                  : "20, 101, 102, 103, 104\n");
      Lauf lauf;
      ASSERT_EQ(
          lauf.rechnen(netz.str() + "*NSET, NSET=BLECH, GENERATE\n1, 26\n*NSET, NSET=STEMPEL, GENERATE\n101, " +
                       (dick ? "108" : "104") +
                       "\n*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.\n*SHELL SECTION, ELSET=S, MATERIAL=M\n1.\n*CONTACT, NAME=K\n"
                       "BLECH, STEMPEL\n*STEP\n*STATIC\n*BOUNDARY\n1, 1, 6\n2, 1, 6\nSTEMPEL, 1, 2\nSTEMPEL, 3, 3, " +
                       std::to_string(-spalt - tief) + (dick ? "" : "\nSTEMPEL, 4, 6") + "\n*NODE FILE\nU\n*END STEP\n"),
          0)
          << lauf.protokoll;
      // A cantilever loaded at 50 has the slope 3 * 3 / (2 * 50) = 0.09 there. The remaining 10
      // add 0.9, and the end sinks by 3.9 = 1.3 * 3. A strip that the punch had passed through
      // would have stayed at 0.
      EXPECT_NEAR(lauf.werte(korvex::EB_VERSCHIEBUNG).at(25)[2], -1.3 * tief,
                  0.02 * tief);  // it is straight behind its load at x = 50
    }
}

// A plate flies from the middle of a folded sheet to one of its flanges, and stays between them.
TEST(Kontakt, PlatteBleibtZwischenDenSchenkeln) {
  // The sheet is a U lying on its side, with flanges at z = 0 and z = 10. The plate fills 4 to 6
  // and has a way of 4 in both directions. The text ends within a data line of *CLOAD, and each
  // run adds its force.
  const std::string netz =
      "*NODE\n1, 40., 0., 0.\n2, 40., 20., 0.\n3, 0., 0., 0.\n4, 0., 20., 0.\n5, 0., 0., 10.\n6, 0., 20., 10.\n7, 40., 0., 10.\n"
      "8, 40., 20., 10.\n11, 5., 2., 4.\n12, 35., 2., 4.\n13, 35., 18., 4.\n14, 5., 18., 4.\n15, 5., 2., 6.\n16, 35., 2., 6.\n"
      "17, 35., 18., 6.\n18, 5., 18., 6.\n*ELEMENT, TYPE=S4, ELSET=S\n1, 1, 3, 4, 2\n2, 3, 5, 6, 4\n3, 5, 7, 8, 6\n"
      "*ELEMENT, TYPE=C3D8, ELSET=V\n4, 11, 12, 13, 14, 15, 16, 17, 18\n*NSET, NSET=U, GENERATE\n1, 8\n*NSET, NSET=PLATTE, GENERATE\n"
      "11, 18\n*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.\n*SHELL SECTION, ELSET=S, MATERIAL=M\n1.\n*SOLID SECTION, ELSET=V, MATERIAL=M\n"
      "*CONTACT, NAME=K\nU, PLATTE\n*STEP\n*STATIC\n*BOUNDARY\nU, 1, 6\nPLATTE, 1, 2\n*NODE FILE\nU\n*CLOAD\nPLATTE, 3, ";
  for (const int hin : {1, -1}) {
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(netz + std::to_string(10 * hin) + ".\n*END STEP\n"), 0) << lauf.protokoll;
    // One contact pair has to act upwards and downwards. With the side fixed by the nearest face
    // at the start, the plate would leave through one of the flanges.
    EXPECT_NEAR(lauf.werte(korvex::EB_VERSCHIEBUNG).at(11)[2], 4 * hin, 1e-3);
  }
}

// It swings on the other one, and never gets through.
TEST(Kontakt, BlechFaelltAufBlech) {
  constexpr int schritte = 100;
  for (const double spalt : {0., 0.05}) {
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(Platten{.spalt = spalt, .schritt = "*DYNAMIC\n4e-6, 4e-4\n"}.deck()), 0) << lauf.protokoll;
    double tiefster = 0;
    for (int i = 0; i < schritte; ++i)
      for (const auto& [k, u] : lauf.werte(korvex::EB_VERSCHIEBUNG, i)) tiefster = std::min(tiefster, u[2]);
    // It has to arrive and bend the lower sheet a little, but not by more than 0.006. Something
    // that got through would keep falling.
    EXPECT_LT(tiefster, -spalt);
    EXPECT_GT(tiefster, -spalt - 0.006);
  }
}

// Supports hold both strips at their ends, level or with a slope of a hair: there the contact must not tie them to each other.
TEST(Kontakt, BlattfedernGleitenAufEinander) {
  constexpr double F = 200, L = 200, B = 40, H = 3, E = 210000;
  for (const double neigung : {0., 1e-3, 0.05})
    for (const std::string art : {"", ", SMALL SLIDING", ", CLOSED SMALL SLIDING"}) {
      std::string netz, sets = "*NSET, NSET=ENDEN\n", lager = "*BOUNDARY\nENDEN, 3, 3\n", fugen[2], last;
      int mitte = 0;
      // Both strips have their own numbers, from 1 and from 10001. The form stacks them by `lage`
      // and adds the slope to both.
      for (const int lage : {0, 1}) {
        const Quader q{.typ = "C3D20", .teile = {8, 2, 1}, .erster = 1 + 10000 * lage, .form = [=](const Stelle& s) {
                         const double x = L * s[0] / 16;
                         return std::array{x, B * s[1] / 4, H * (lage + s[2] / 2.) + neigung * x};
                       }};
        netz += q.netz("E");
        sets += q.ebene(0, 0) + q.ebene(0, 16);
        fugen[lage] = q.ebene(2, lage ? 0 : 2);
        // Overwritten by the second pass, so that it names the middle of the upper strip, on its
        // top.
        mitte = q.nummer({8, 2, 2});
        // Two nodes in the middle of each strip hold it along x and stop its turn about the
        // vertical. The ends stay free to move along x, as leaves do when they bend.
        for (const int y : {0, 4}) lager += std::to_string(q.nummer({8, y, 0})) + (y ? ", 1, 1\n" : ", 1, 2\n");
        if (lage)
          for (const int y : {0, 2, 4}) last += std::to_string(q.nummer({8, y, 2})) + ", 3, " + std::to_string(-F / 3) + "\n";
      }
      Lauf lauf;
      ASSERT_EQ(lauf.rechnen(netz + sets + "*NSET, NSET=UNTEN\n" + fugen[0] + "*NSET, NSET=OBEN\n" + fugen[1] +
                             "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*SOLID SECTION, ELSET=E, MATERIAL=M\n*CONTACT, NAME=K" +
                             art + "\nOBEN, UNTEN\n*STEP\n*PARAMETER, ITERATION=30\n*STATIC\n" + lager + "*CLOAD\n" + last +
                             "*NODE FILE\nU\n*END STEP\n"),
                0)
          << neigung << art << lauf.protokoll;
      // Two leaves that slide have twice the stiffness of one: 200 * 200^3 / (48 * 210000 * 180) =
      // 0.88. Tied together they would act as one beam of height 6, four times as stiff, and sink
      // by just 0.22.
      const double weg = F * L * L * L / (48 * E * 2 * B * H * H * H / 12);
      EXPECT_NEAR(-lauf.werte(korvex::EB_VERSCHIEBUNG).at(mitte)[2], weg, 0.03 * weg) << neigung << art;
    }
}

// The wedge is held upright, at all nodes or at every second row: on a clamped ramp it can't move, but for what it is pressed
// together. However flat the ramp is, nothing else stops it.
TEST(Kontakt, GefuehrterKeilHaeltAufDerRampe) {
  constexpr double F = 2000, L = 40;
  struct Fall {
    double steigung;
    std::string art, gefuehrt;
  };
  for (const auto& [steigung, art, gefuehrt] :
       {Fall{0.1, "", "KEIL"}, Fall{0.1, ", CLOSED SMALL SLIDING", "KEIL"}, Fall{0.002, ", SMALL SLIDING", "KEIL"},
        Fall{0.002, ", CLOSED SMALL SLIDING", "KEIL"}, Fall{0.02, ", SMALL SLIDING", "REIHEN"},
        Fall{0.02, ", CLOSED SMALL SLIDING", "REIHEN"}}) {
    // Straight between the heights below and above, for s[2] from 0 to 4. The ramp's top and the
    // wedge's bottom use the same slope, so that they touch all over.
    const auto hoehe = [](const Stelle& s, double unten, double oben) { return unten + (oben - unten) * s[2] / 4; };
    const Quader rampe{.typ = "C3D8R", .teile = {4, 2, 2}, .form = [&](const Stelle& s) {
                         return std::array{5. * s[0], 5. * s[1], hoehe(s, -20, steigung * 5 * s[0])};
                       }};
    const Quader keil{.typ = "C3D8R", .teile = {4, 2, 2}, .erster = 10001, .form = [&](const Stelle& s) {
                        return std::array{5. * s[0], 5. * s[1], hoehe(s, steigung * 5 * s[0], 24)};
                      }};
    std::string last;
    // Nine corner nodes on the low end of the wedge push it up the ramp. Held in height, it could
    // only move along a level joint.
    for (const int y : {0, 2, 4})
      for (const int z : {0, 2, 4}) last += std::to_string(keil.nummer({0, y, z})) + ", 1, " + std::to_string(F / 9) + "\n";
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(rampe.netz("E") + keil.netz("E") + "*NSET, NSET=RAMPE\n" + rampe.alle() + "*NSET, NSET=KEIL\n" +
                           keil.alle() + "*NSET, NSET=REIHEN\n" + keil.ebene(0, 0) + keil.ebene(0, 4) + keil.ebene(0, 8) +
                           "*NSET, NSET=SEITE\n" + keil.ebene(1, 0) + "*NSET, NSET=UNTEN\n" + rampe.ebene(2, 4) +
                           "*NSET, NSET=OBEN\n" + keil.ebene(2, 0) +
                           "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*SOLID SECTION, ELSET=E, MATERIAL=M\n*CONTACT, NAME=K" +
                           art + "\nOBEN, UNTEN\n*STEP\n*PARAMETER, ITERATION=30\n*STATIC\n*BOUNDARY\nRAMPE, 1, 3\n" + gefuehrt +
                           ", 3, 3\n" + "SEITE, 2, 2\n*CLOAD\n" + last + "*NODE FILE\nU\n*END STEP\n"),
              0)
        << steigung << art << gefuehrt << lauf.protokoll;
    const double weg = lauf.werte(korvex::EB_VERSCHIEBUNG).at(keil.nummer({0, 2, 2}))[0];
    EXPECT_GT(weg, 0) << steigung << art << gefuehrt;
    // A bar 40 long with a section of 20 * 22 shortens by 2000 * 40 / (210000 * 440) = 0.00087. A
    // contact that lets the wedge slide, even on the slope of 0.002, gives more.
    EXPECT_LT(weg, F * L / (210000 * 20 * 22)) << steigung << art << gefuehrt;  // as if it were pressed against a wall
  }
}

// Each flank of a trapezoidal rail lies between two folds. Tilted in its groove, it rests with one element on each, and carries
// what it does with two.
TEST(Kontakt, SchieneInIhrerNut) {
  constexpr double kipp = 0.01, spalt = 0.02, B = 5;
  struct Fall {
    std::string typ;
    double grad;
  };
  for (const auto& [typ, grad] :
       {Fall{"C3D8R", 60}, Fall{"C3D8R", 70}, Fall{"C3D10", 60}, Fall{"C3D8R", 45}, Fall{"C3D20", 45}}) {
    const double hoch = B * std::tan(grad * std::acos(-1.) / 180), oben = hoch + 10;
    double momente[2] = {};
    for (const int je : {1, 2}) {
      const auto profil = [&](const Stelle& s) {  // a sole between two flanks, each 5 away from the middle
        // u counts from the middle of the sole. The sole is one element from -5 to 5, and each
        // flank has `je` elements up to 10. For je = 1 the index runs from 0 to 6, and u = 3 gives
        // 5 + 5 * 2 / 2 = 10.
        const double flanke = 2 * je, u = s[0] - flanke - 1,
                     x = std::abs(u) <= 1 ? B * u : std::copysign(B + B * (std::abs(u) - 1) / flanke, u);
        return std::array{x, 5. * s[1], hoch * std::max(std::abs(x) / B - 1, 0.)};
      };
      const auto bis = [&](const Stelle& s, double anfang, double ende) {
        // The groove is flat at its bottom and has the profile on top, the rail the other way
        // round. The sign of `anfang` tells them apart, so the rail has to start at 0 or above.
        const auto [x, y, z] = profil(s);
        return std::array{x, y, anfang + (ende - anfang) * s[2] / 4 + z * (anfang < 0 ? s[2] : 4 - s[2]) / 4};
      };
      const std::array teile = {2 * je + 1, 2, 2};
      const Quader nut{.typ = typ, .teile = teile, .form = [&](const Stelle& s) { return bis(s, -15, -spalt); }};
      const Quader schiene{.typ = typ, .teile = teile, .erster = 10001, .form = [&](const Stelle& s) { return bis(s, 0, oben); }};
      // Elements share nodes, and the set keeps each place of the lid once. Otherwise the supports
      // would be repeated and the moment counted several times.
      std::set<Stelle> deckel;
      for (const std::vector<Stelle>& e : schiene.elemente())
        std::ranges::copy_if(e, std::inserter(deckel, deckel.end()), [](const Stelle& s) { return s[2] == 4; });
      std::string lager;
      for (const Stelle& s : deckel) {
        const std::string k = std::to_string(schiene.nummer(s));
        // A turn by `kipp` about an axis along y at x = 0 and half the height of the flanks: along
        // x by the angle times the height above it, along z by minus the angle times x.
        lager += k + ", 1, 1, " + std::to_string(kipp * (oben - hoch / 2)) + "\n" + k + ", 2, 2\n" + k + ", 3, 3, " +
                 std::to_string(-kipp * profil(s)[0]) + "\n";
      }
      Lauf lauf;
      ASSERT_EQ(lauf.rechnen(nut.netz("E") + schiene.netz("E") + "*NSET, NSET=NUT\n" + nut.alle() + "*NSET, NSET=SCHIENE\n" +
                             schiene.alle() + "*NSET, NSET=BODEN\n" + nut.ebene(2, 0) +
                             "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*SOLID SECTION, ELSET=E, MATERIAL=M\n*CONTACT, NAME=K\n"
                             "SCHIENE, NUT\n*STEP\n*PARAMETER, ITERATION=10\n*STATIC\n*BOUNDARY\nBODEN, 1, 3\n" +
                             lager + "*NODE FILE\nU, RF\n*END STEP\n"),
                0)
          << typ << grad << lauf.protokoll;
      EXPECT_EQ(lauf.protokoll.find("ohne Konvergenz"), std::string::npos) << typ << " " << grad << " " << je;
      auto kraefte = lauf.werte(korvex::EB_REAKTIONSKRAFT);
      for (const Stelle& s : deckel) {
        const auto& k = kraefte.at(schiene.nummer(s));
        // Moment of the lid's reactions about the same axis, which is what the rail needs to be
        // tilted.
        momente[je - 1] += (oben - hoch / 2) * k[0] - profil(s)[0] * k[2];
      }
    }
    // With one element per flank the middle of a face may not count as free while its edges touch.
    // The moment may differ by a fifth from that of the finer mesh.
    EXPECT_NEAR(momente[0] / momente[1], 1, 0.2) << typ << " " << grad;
  }
}

// Half a roller whose flat face can't move aside may still turn, and hardly anything pushes it to.
TEST(Kontakt, HalbeWalzeDrehtSichNichtInIhremSattel) {
  struct Fall {
    double radius, spiel;
    int um_den_sattel, um_die_walze;
  };
  // A point at the angle `winkel` from the lowest one, with the centre at height `mitte`: 0 is the
  // bottom, pi / 2 the level of the centre.
  const auto auf_dem_kreis = [](double r, double winkel, double mitte, double y) {
    return std::array{r * std::sin(winkel), y, mitte - r * std::cos(winkel)};
  };
  for (const auto& [radius, spiel, um_den_sattel, um_die_walze] : {Fall{15, 0.05, 6, 10}, {10, 0.1, 6, 10}}) {
    SCOPED_TRACE(std::to_string(radius) + ", " + std::to_string(um_die_walze));
    // The saddle covers one radian to each side and is 5 thick. Its centre lies higher than the
    // roller's by the play, so that both touch at z = 0. y falls with s[2], because radius, angle
    // and -y make a right-handed system here.
    const Quader sattel{.typ = "C3D20",
                        .teile = {1, um_den_sattel, 1},
                        .form =
                            [&](const Stelle&s) {
                              return auf_dem_kreis(radius + spiel + 2.5 * s[0], 1. * s[1] / um_den_sattel - 1, radius + spiel,
                                                   12 - 7. * s[2]);
                            }},
        walze{.typ = "C3D20", .teile = {2, um_die_walze, 1}, .erster = 100001, .form = [&](const Stelle&s) {
                return auf_dem_kreis(radius * (2 + s[0]) / 6, M_PI / 2 * (1. * s[1] / um_die_walze - 1), radius, 10 - 5. * s[2]);
              }};
    Lauf lauf;
    // The flat faces are held along x and y. At the height of the centre a small turn moves them
    // up and down instead of aside, so these supports don't stop it. The contact has to.
    ASSERT_EQ(
        lauf.rechnen(sattel.netz("E") + walze.netz("E") + "*NSET, NSET=S\n" + sattel.alle() + "*NSET, NSET=W\n" + walze.alle() +
                     "*NSET, NSET=AUSSEN\n" + sattel.ebene(0, 2) + "*NSET, NSET=OBEN\n" + walze.ebene(1, 0) +
                     walze.ebene(1, 2 * um_die_walze) +
                     "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*SOLID SECTION, ELSET=E, MATERIAL=M\n*CONTACT, NAME=K\nW, S\n"
                     "*STEP\n*PARAMETER, ITERATION=20\n*STATIC\n*BOUNDARY\nAUSSEN, 1, 3\nOBEN, 1, 2\n*CLOAD\nOBEN, 3, -200.\n"
                     "*NODE FILE\nU\n*END STEP\n"),
        0)
        << lauf.protokoll;
    const auto u = lauf.werte(korvex::EB_VERSCHIEBUNG);
    // The same node on the left and on the right flat face. If the roller turned, one would sink
    // and the other rise.
    const double links = u.at(walze.nummer({2, 0, 0}))[2], rechts = u.at(walze.nummer({2, 2 * um_die_walze, 0}))[2];
    EXPECT_LT(links, 0);
    EXPECT_NEAR(rechts, links, -0.02 * links);
    EXPECT_EQ(lauf.anzahl("ohne Konvergenz"), 0) << lauf.protokoll;
  }
}

// Layers of nodes on one side that lie over those of the other one must not leave out the nodes between them: the shaft bulged
// there, and up to half of the fit was lost. A quarter of shaft and hub, as thick rings have it.
TEST(Kontakt, PresssitzMitGleichenLagen) {
  constexpr double innen = 4, fuge = 10, aussen = 18, uebermass = 0.02, hoehe = 20, nu = 0.3;
  struct Teil {
    std::string typ;
    int teile;  // in a quarter
  };
  struct Fall {
    Teil welle, nabe;
    int lagen;
  };
  // Lame for free ends, where the terms with nu cancel: 1.893 + 1.381 = 3.274. Pressure over E is
  // 0.02 / 10 / 3.274, and the outer radius of the hub grows by 16.07 times that, about 0.0098.
  const double weich = (aussen * aussen + fuge * fuge) / (aussen * aussen - fuge * fuge) + nu +
                       (fuge * fuge + innen * innen) / (fuge * fuge - innen * innen) - nu,
               weitung = uebermass / fuge / weich * 2 * fuge * fuge * aussen / (aussen * aussen - fuge * fuge);
  for (const auto& [welle, nabe, lagen] : {Fall{{"C3D20", 5}, {"C3D8R", 7}, 2}, Fall{{"C3D8", 5}, {"C3D20", 5}, 3},
                                           Fall{{"C3D20", 4}, {"C3D8", 15}, 2}, Fall{{"C3D20", 5}, {"C3D20", 7}, 2}})
    for (const char* sets : {"WELLE, NABE", "NABE, WELLE"}) {
      // Both parts have the same number of layers along the axis, so their nodes lie at equal
      // heights. Round the quarter their numbers differ. s[1] runs to twice the number of
      // elements, which makes pi / 4 here a full quarter.
      const auto ring = [&](const Teil& t, double von, double bis, int erster) {
        return Quader{.typ = t.typ, .teile = {2, t.teile, lagen}, .erster = erster, .form = [=](const Stelle& s) {
                        const double r = von + (bis - von) * s[0] / 4, q = M_PI / 4 * s[1] / t.teile;
                        return std::array{r * std::cos(q), r * std::sin(q), hoehe * s[2] / (2 * lagen)};
                      }};
      };
      const Quader w = ring(welle, innen, fuge + uebermass, 1), n = ring(nabe, fuge, aussen, 100001);
      Lauf lauf;
      ASSERT_EQ(lauf.rechnen(w.netz("E") + n.netz("E") + "*NSET, NSET=X\n" + w.ebene(1, 2 * welle.teile) +
                             n.ebene(1, 2 * nabe.teile) + "*NSET, NSET=Y\n" + w.ebene(1, 0) + n.ebene(1, 0) + "*NSET, NSET=Z\n" +
                             w.ebene(2, 0) + n.ebene(2, 0) + "*NSET, NSET=WELLE\n" + w.ebene(0, 4) + "*NSET, NSET=NABE\n" +
                             n.ebene(0, 0) + "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*SOLID SECTION, ELSET=E, MATERIAL=M\n" +
                             "*CONTACT, NAME=K\n" + sets + "\n*STEP\n*PARAMETER, ITERATION=30\n*STATIC\n" +
                             "*BOUNDARY\nX, 1, 1\nY, 2, 2\nZ, 3, 3\n*NODE FILE\nU\n*END STEP\n"),
                0)
          << lauf.protokoll;
      double summe = 0;
      const auto u = lauf.werte(korvex::EB_VERSCHIEBUNG);
      // The mean over the corner layers on the outside of the hub at y = 0. A single layer could
      // be right while the shaft bulges at another one.
      for (int lage = 0; lage <= lagen; ++lage) summe += u.at(n.nummer({4, 0, 2 * lage}))[0];
      EXPECT_NEAR(summe / (lagen + 1), weitung, 0.05 * weitung)
          << welle.typ << " " << nabe.typ << " " << nabe.teile << " " << sets;
    }
}

// The same between flat blocks, pressed together: the upper one sank by four fifths more than it should.
TEST(Kontakt, GleicheReihenUnterEinemBlock) {
  constexpr double druck = 100, hoehe = 5, E = 210000;
  // Both have two elements along x, so their rows lie over each other. Along y 4 quadratic
  // elements meet 15 linear ones.
  const Quader unten{.typ = "C3D20", .teile = {2, 4, 1}, .laenge = {20, 10, hoehe}},
      oben{.typ = "C3D8", .teile = {2, 15, 1}, .laenge = {20, 10, hoehe}, .ecke = {0, 0, hoehe}, .erster = 100001};
  Lauf lauf;
  ASSERT_EQ(lauf.rechnen(unten.netz("E") + oben.netz("E") + "*NSET, NSET=X\n" + unten.ebene(0, 0) + oben.ebene(0, 0) +
                         "*NSET, NSET=Y\n" + unten.ebene(1, 0) + oben.ebene(1, 0) + "*NSET, NSET=Z\n" + unten.ebene(2, 0) +
                         "*NSET, NSET=UNTEN\n" + unten.ebene(2, 2) + "*NSET, NSET=OBEN\n" + oben.ebene(2, 0) +
                         "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.\n*SOLID SECTION, ELSET=E, MATERIAL=M\n*CONTACT, NAME=K\n" +
                         "OBEN, UNTEN\n*STEP\n*PARAMETER, ITERATION=30\n*STATIC\n*BOUNDARY\nX, 1, 1\nY, 2, 2\nZ, 3, 3\n*DLOAD\n" +
                         oben.druck_von_oben(druck) + "*NODE FILE\nU\n*END STEP\n"),
            0)
      << lauf.protokoll;
  double summe = 0, anzahl = 0;
  const auto u = lauf.werte(korvex::EB_VERSCHIEBUNG);
  // The corner nodes on the lid, 3 * 16 = 48. Both blocks together should shorten by 100 * 10 /
  // 210000 = 0.0048, and nodes left out between the rows would make the mean larger.
  for (int i = 0; i <= 4; i += 2)
    for (int j = 0; j <= 30; j += 2) summe += u.at(oben.nummer({i, j, 2}))[2], ++anzahl;
  EXPECT_NEAR(-summe / anzahl, druck * 2 * hoehe / E, 0.05 * druck * 2 * hoehe / E);
}
