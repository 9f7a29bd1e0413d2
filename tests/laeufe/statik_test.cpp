// Whole static and transient runs against what can be told beforehand.
#include <gtest/gtest.h>

#include <cmath>
#include <memory>
#include <random>

#include "laeufe/gitter.h"
#include "laeufe/lauf.h"
#include "orte.h"

namespace {

// Writes decks as text, solves them and compares displacements, reactions, stresses, accelerations
// and log messages with values worked out by hand or with a second run that must agree. A deck
// grows by joining strings: first nodes, elements, section and material, such as block and the
// constants for steel and the oscillator supply, then loads, supports and requested results. Each
// run has a Lauf of its own, whose results may be read only after rechnen has returned. Many
// checks rest on plain equilibrium or on a bar's stiffness EA / L.
const std::string stahl = "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*DENSITY\n7.85e-9\n";

// A block of n x n x n cells with its inner nodes shaken, as one kind of solid; all surface nodes are in HAUT.
struct Block {
  // Ends after the material and opens no step, so a test can still add sets, elements and loads
  // before its own *STEP.
  std::string netz;
  std::vector<std::array<double, 3>> punkte;  // by node number - 1
  // Node numbers from 1, unlike the indices of punkte. Empty for n = 1, where each node lies on
  // the surface.
  std::vector<int> innen;
};
Block block(const std::string& typ, int n) {
  Block b;
  // The fixed seed shakes the nodes alike in each run, so a failure can be repeated.
  std::mt19937 zufall(7);
  std::uniform_real_distribution<double> schuetteln(-0.2, 0.2);
  std::ostringstream knoten, haut, elemente;
  const int m = n + 1;
  for (int i = 0; i < m * m * m; ++i) {
    // Counts along x, then y, then z. With n = 3 there are m = 4 nodes to an edge, and i = 21
    // gives (1, 1, 1), the first inner node, number 22.
    std::array<double, 3> p = {static_cast<double>(i % m), static_cast<double>(i / m % m), static_cast<double>(i / m / m)};
    const bool innen = std::all_of(p.begin(), p.end(), [&](double x) { return x > 0 && x < n; });
    if (innen) {
      // Cells are 1 wide, so neighbours shaken by at most 0.2 each come no closer than 0.6 along
      // an edge and keep their order. Surface nodes stay put, which leaves the volume at n^3.
      for (double& x : p) x += schuetteln(zufall);
      b.innen.push_back(i + 1);
    } else {
      haut << i + 1 << "\n";
    }
    b.punkte.push_back(p);
    knoten << i + 1 << ", " << p[0] << ", " << p[1] << ", " << p[2] << "\n";
  }
  // Corner indices of the parts into which a cell is cut: six tetrahedra around the diagonal from
  // 0 to 6, two wedges, or the whole cell for other types. Opposite faces are cut along the same
  // diagonal, so neighbouring cells fit together without gaps.
  const std::vector<std::vector<int>> teile =
      typ == "C3D4"
          ? std::vector<std::vector<int>>{{0, 1, 2, 6}, {0, 2, 3, 6}, {0, 3, 7, 6}, {0, 7, 4, 6}, {0, 4, 5, 6}, {0, 5, 1, 6}}
      : typ == "C3D6" ? std::vector<std::vector<int>>{{0, 1, 2, 4, 5, 6}, {0, 2, 3, 4, 6, 7}}
                      : std::vector<std::vector<int>>{{0, 1, 2, 3, 4, 5, 6, 7}};
  int nummer = 0;
  for (int z = 0; z < n; ++z)
    for (int y = 0; y < n; ++y)
      for (int x = 0; x < n; ++x) {
        const int a = 1 + x + m * (y + m * z);
        // Goes round the bottom and then round the top, as the solid elements expect, not in the
        // order of the node numbers: for n = 1 this is 1, 2, 4, 3, 5, 6, 8, 7.
        const int ecken[] = {a, a + 1, a + m + 1, a + m, a + m * m, a + m * m + 1, a + m * m + m + 1, a + m * m + m};
        for (const std::vector<int>& teil : teile) {
          elemente << ++nummer;
          for (int e : teil) elemente << ", " << ecken[e];
          elemente << "\n";
        }
      }
  b.netz = "*NODE\n" + knoten.str() + "*NSET, NSET=HAUT\n" + haut.str() + "*ELEMENT, TYPE=" + typ + ", ELSET=V\n" +
           elemente.str() + "*SOLID SECTION, ELSET=V, MATERIAL=M\n" + stahl;
  return b;
}

// Two bars that bear only pressure, with a node between them: one carries all of its load, also when it has turned round.
TEST(Statik, NurDerGedrueckteStabTraegt) {
  Lauf lauf;
  ASSERT_EQ(lauf.rechnen("*NODE\n1, 0, 0, 0\n2, 10, 0, 0\n3, 20, 0, 0\n*ELEMENT, TYPE=T3D2, ELSET=S\n1, 1, 2\n2, 2, 3\n" + stahl +
                         "*SOLID SECTION, ELSET=S, MATERIAL=M, COMPRESSION\n2.\n*AMPLITUDE, NAME=A\n0., 3., 1., 1., 2., -1.\n"
                         "*BOUNDARY\n1, 1, 3\n2, 2, 3\n3, 1, 3\n*CLOAD, AMPLITUDE=A\n2, 1, 100.\n"
                         "*PARAMETER, ITERATION=10\n*STATIC\n1., 2.\n*NODE FILE\nRF\n"),
            0)
      << lauf.protokoll;
  EXPECT_EQ(lauf.anzahl("WARNING"), 0) << lauf.protokoll;
  // Reactions at nodes 1 and 3. At time 1 the factor is 1: the load pushes towards node 3, whose
  // support answers with -100. At time 2 it is -1 and node 1 answers with 100. The factor 3 at
  // time 0 belongs to no step.
  const double soll[][2] = {{0, -100}, {100, 0}};
  for (int schritt = 0; schritt < 2; ++schritt) {
    const auto kraft = lauf.werte(korvex::EB_REAKTIONSKRAFT, schritt);
    EXPECT_NEAR(kraft.at(1)[0], soll[schritt][0], 1e-3) << schritt;
    EXPECT_NEAR(kraft.at(3)[0], soll[schritt][1], 1e-3) << schritt;
  }
}

// A load whose top lies between two steps leaves no trace in any of them.
TEST(Statik, SpitzeZwischenZweiZeitschritten) {
  constexpr const char *spitze = "Kein Zeitschritt trifft die Spitze", *nie = "Lasten wirken nie";
  // Steps of 0.4 reach 0.8 and 1.2 but not the top at 1. A top at 1.02 is met closely enough, as
  // time 1 has 0.98 of it. The negative top counts for itself: steps of 0.5 hit 1 at 0.5 but miss
  // -1 at 1.2. A top at time 0 or after the end isn't warned of, and a load that is 0 in all steps
  // gets the other message.
  const struct {
    const char *kurve, *schritt, *warnung;
  } faelle[] = {{"0., 0., 1., 1., 2., 0.", "*STATIC\n0.4, 2.\n", spitze},
                {"0., 0., 1., 1., 2., 0.", "*STATIC\n0.25, 2.\n", ""},
                {"0., 0., 1.02, 1., 2., 0.", "*STATIC\n0.25, 2.\n", ""},
                {"0., 0., 1., 1., 2., 0.", "*PARAMETER, LOADCASES\n*STATIC\n1., 2.\n", ""},
                {"0., 0., 0.5, 1., 1.5, -1., 2., 0.", "*STATIC\n0.25, 2.\n", ""},
                {"0., 0., 0.5, 1., 1.2, -1., 1.4, 0.", "*STATIC\n0.5, 2.\n", spitze},
                {"0., 0., 10., 1.", "*STATIC\n0.3, 1.\n", ""},
                {"0., 3., 1., 1.", "*STATIC\n0.5, 1.\n", ""},
                {"0., 0., 0.1, 1., 0.2, 0.", "*STATIC\n0.5, 1.\n", nie},
                {"0., 1., 0.1, 0.", "*DYNAMIC\n0.5, 1.\n", ""},
                {"0., 0., 1., 0.", "*STATIC\n0.5, 1.\n", ""}};
  for (const auto& f : faelle) {
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen("*NODE\n1, 0, 0, 0\n2, 10, 0, 0\n*ELEMENT, TYPE=T3D2, ELSET=S\n1, 1, 2\n" + stahl +
                           "*SOLID SECTION, ELSET=S, MATERIAL=M\n2.\n*AMPLITUDE, NAME=A\n" + f.kurve +
                           "\n*BOUNDARY\n1, 1, 3\n2, 2, 3\n*CLOAD, AMPLITUDE=A\n2, 1, 100.\n" + f.schritt + "*NODE FILE\nU\n"),
              0)
        << lauf.protokoll;
    // Looks for both messages in each case, so the wrong one fails as well. The comparison is one
    // of pointers and works because the table holds these very constants; a literal with the same
    // words might have another address.
    for (const char* warnung : {spitze, nie}) EXPECT_EQ(lauf.anzahl(warnung), warnung == f.warnung) << f.kurve << f.schritt;
  }
}

// A strut between a wall and a spring. What heat has stretched is no pull, and what the cold has shortened no pressure.
TEST(Statik, DruckstabImWarmenUndKalten) {
  constexpr double EA = 420000, dehnung = 1.2e-3;  // by 100 degrees
  constexpr struct {
    // Strut and spring are equally stiff, and EA * dehnung is 504. Heat presses the strut with
    // half of that, 252. Cold opens a gap of 0.12 mm; a load of -200 moves the spring by only
    // 0.048 and leaves the strut empty. With -1000 the gap closes and (1000 - 504) / 2 = 248
    // remain. A pull of 300 on the warm strut leaves (504 - 300) / 2 = 102.
    double temperatur, last, druck;
  } faelle[] = {{100, 0, EA * dehnung / 2},
                {-100, 0, 0},
                {-100, -200, 0},
                {-100, -1000, (1000 - EA * dehnung) / 2},
                {100, 300, (EA * dehnung - 300) / 2}};
  for (const auto& f : faelle) {
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(
                  "*NODE\n1, 0, 0, 0\n2, 100, 0, 0\n3, 200, 0, 0\n*ELEMENT, TYPE=T3D2, ELSET=S\n1, 1, 2\n"
                  "*ELEMENT, TYPE=T3D2, ELSET=FEDER\n2, 2, 3\n*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*EXPANSION\n1.2e-5\n"
                  "*MATERIAL, NAME=F\n*ELASTIC\n210000., 0.3\n*SOLID SECTION, ELSET=S, MATERIAL=M, COMPRESSION\n2.\n"
                  "*SOLID SECTION, ELSET=FEDER, MATERIAL=F\n2.\n*BOUNDARY\n1, 1, 3\n2, 2, 3\n3, 1, 3\n" +
                  korvex::formatiert("*CLOAD\n2, 1, %.1f\n*TEMPERATURE\n1, %.1f\n2, %.1f\n", f.last, f.temperatur, f.temperatur) +
                  "*PARAMETER, ITERATION=20\n*STATIC\n*NODE FILE\nRF\n"),
              0)
        << lauf.protokoll;
    EXPECT_NEAR(lauf.werte(korvex::EB_REAKTIONSKRAFT).at(1)[0], f.druck, 1e-3 * EA * dehnung) << f.temperatur << " " << f.last;
  }
}

}  // namespace

// A linear displacement field on the skin must continue inside, whatever the mesh. Each value is prescribed twice, by
// a node and by overlapping conditions.
TEST(Statik, LinearesFeldSetztSichImInnerenFort) {
  for (const std::string typ : {"C3D8", "C3D8R", "C3D4", "C3D6"}) {
    const Block b = block(typ, 3);
    const auto feld = [](const std::array<double, 3>& p, int i) {
      const double a[3][3] = {{1, 2, -1}, {0.5, -1, 1.5}, {-2, 1, 1}};
      return 1e-3 * (a[i][0] * p[0] + a[i][1] * p[1] + a[i][2] * p[2]);
    };
    std::ostringstream rand;
    for (std::size_t k = 0; k < b.punkte.size(); ++k) {
      // Inner nodes get no condition. Their displacements are what the run has to find.
      if (std::find(b.innen.begin(), b.innen.end(), static_cast<int>(k) + 1) != b.innen.end()) continue;
      for (int wiederholung = 0; wiederholung < 2; ++wiederholung)
        for (int i = 0; i < 3; ++i) rand << k + 1 << ", " << i + 1 << ", " << i + 1 << ", " << feld(b.punkte[k], i) << "\n";
    }
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(b.netz + "*STEP\n*STATIC\n*BOUNDARY\n" + rand.str() + "*NODE FILE\nU\n*EL FILE\nS\n*END STEP\n"), 0)
        << lauf.protokoll;
    const auto u = lauf.werte(231);
    for (int k : b.innen)
      for (int i = 0; i < 3; ++i)
        EXPECT_NEAR(u.at(k)[i], feld(b.punkte[static_cast<std::size_t>(k) - 1], i), 1e-8) << typ << " " << k;
    // A linear field has the same strain everywhere, so each element must have the stress of the
    // first one, whatever its shape.
    const auto spannung = lauf.werte(599);
    for (const auto& [element, s] : spannung)
      for (std::size_t i = 0; i < 6; ++i) EXPECT_NEAR(s[i], spannung.begin()->second[i], 0.02) << typ << " " << element;
  }
}

// What a node does not have is warned of and changes nothing.
TEST(Statik, UeberzaehligeFreiheitsgradeAendernNichts) {
  const std::string netz = block("C3D8", 1).netz + "*STEP\n*STATIC\n*CLOAD\n8, 3, 10.\n";
  const std::string ende = "*NODE FILE\nU, RF\n*END STEP\n";
  Lauf sauber, mit_drehungen;
  ASSERT_EQ(sauber.rechnen(netz + "*BOUNDARY\n1, 1, 3\n2, 1, 3\n3, 1, 3\n4, 1, 3\n" + ende), 0) << sauber.protokoll;
  ASSERT_EQ(mit_drehungen.rechnen(netz + "*BOUNDARY\n1, ENCASTRE\n2, 1, 6\n3, 1, 6\n4, 1, 6\n" + ende), 0)
      << mit_drehungen.protokoll;
  EXPECT_EQ(mit_drehungen.anzahl(">>> WARNING <<<"), 1);  // for all of them together
  // Four nodes are held in three rotations each, which solids don't have: 4 * 3 = 12. ENCASTRE
  // counts like 1 to 6.
  EXPECT_EQ(mit_drehungen.anzahl("(insgesamt 12 mal)"), 1);
  EXPECT_EQ(mit_drehungen.werte(231), sauber.werte(231));
  EXPECT_NEAR(sauber.summe(251, 2), -10, 1e-4);
}

// Meshers number elements anyhow, and the matrix takes them in an order of its own.
TEST(Statik, ElementeInUmgekehrterReihenfolge) {
  const Gitter wuerfel{{12, 12, 12}, [](int i, int j, int k) { return Ort{1. * i, 1. * j, 1. * k}; }};
  Fall fall{koerper(wuerfel)};
  Lauf lauf, umgekehrt;
  ASSERT_EQ(lauf.rechnen(deck(fall, "")), 0) << lauf.protokoll;
  // Cuts out the lines between the *ELEMENT line and the next keyword. Putting each line before
  // the earlier ones reverses them; elements keep their numbers and nodes, only their order
  // changes. This relies on one line per element.
  const std::size_t anfang = fall.modell.find('\n', fall.modell.find("*ELEMENT")) + 1, ende = fall.modell.find('*', anfang);
  std::istringstream zeilen(fall.modell.substr(anfang, ende - anfang));
  std::string elemente;
  for (std::string zeile; std::getline(zeilen, zeile);) elemente.insert(0, zeile + "\n");
  fall.modell.replace(anfang, ende - anfang, elemente);
  ASSERT_EQ(umgekehrt.rechnen(deck(fall, "")), 0) << umgekehrt.protokoll;
  const auto u = lauf.werte(231), v = umgekehrt.werte(231);
  const double weg = u.at(wuerfel.nummer(12, 12, 12))[2];
  // The tolerance below is a share of this displacement, so it has to be positive.
  EXPECT_GT(weg, 0);
  for (const auto& [knoten, w] : u) EXPECT_NEAR(v.at(knoten)[2], w[2], 1e-6 * weg) << knoten;
}

TEST(Statik, DruckUndGewichtGehenVollstaendigInDieLager) {
  const std::string lager = "*STEP\n*STATIC\n*BOUNDARY\nHAUT, 1, 3\n*NODE FILE\nRF\n*END STEP\n";
  for (const std::string typ : {"C3D8", "C3D4", "C3D6"}) {
    Lauf druck, gewicht;
    ASSERT_EQ(druck.rechnen(block(typ, 1).netz + "*DLOAD\n1, P1, 3.\n" + lager), 0) << druck.protokoll;
    // Face P1 of element 1 lies on the bottom of the cell. It is the whole square for C3D8, but
    // half of it for the tetrahedron and the wedge.
    const double flaeche = typ == "C3D8" ? 1 : 0.5;
    EXPECT_NEAR(druck.summe(251, 2), -3 * flaeche, 1e-5) << typ;  // a pressure on the bottom pushes up
    ASSERT_EQ(gewicht.rechnen(block(typ, 2).netz + "*ELSET, ELSET=ALLE, GENERATE\n1, " +
                              (typ == "C3D8"   ? "8"
                               : typ == "C3D4" ? "48"
                                               : "16") +
                              "\n*DLOAD\nALLE, GRAV, 0., 0., -9810.\n" + lager),
              0)
        << gewicht.protokoll;
    // Eight cells of volume 1 weigh 8 * 7.85e-9 * 9810 = 6.16e-4. The set must name all elements:
    // 8 whole cells, 8 * 6 tetrahedra or 8 * 2 wedges. The shaken inner node shifts volume between
    // elements but not their sum.
    EXPECT_NEAR(gewicht.summe(251, 2), 8 * 7.85e-9 * 9810, 1e-8) << typ;
  }
}

TEST(Statik, UnmoeglichesBeendetDenLaufAlsGescheitert) {
  const std::string schritt = "*STEP\n*STATIC\n*BOUNDARY\nHAUT, 1, 3\n*NODE FILE\nU\n*END STEP\n";
  // The first deck adds a tetrahedron whose four nodes all lie at z = 0, so it has no volume; the
  // second names nodes that don't exist; the third is empty. Each must end with status 1 and
  // without any word of success.
  const struct {
    std::string deck;
    const char* meldung;
  } faelle[] = {
      {block("C3D8", 1).netz +
           "*NODE\n20, 0., 0., 0.\n21, 1., 0., 0.\n22, 1., 1., 0.\n*ELEMENT, TYPE=C3D4, ELSET=V\n9, 20, 21, 22, 2\n" + schritt,
       "9"},
      {"*NODE\n1, 0., 0., 0.\n*ELEMENT, TYPE=C3D8, ELSET=V\n1, 1, 2, 3, 4, 5, 6, 7, 8\n" + schritt, "ERROR"},
      {"", "ERROR"},
  };
  for (const auto& fall : faelle) {
    Lauf lauf;
    EXPECT_EQ(lauf.rechnen(fall.deck), 1) << lauf.protokoll;
    EXPECT_NE(lauf.protokoll.find(fall.meldung), std::string::npos) << lauf.protokoll;
    EXPECT_NE(lauf.protokoll.find("mit Fehlern vorzeitig beendet"), std::string::npos);
    EXPECT_EQ(lauf.protokoll.find("erfolgreich"), std::string::npos);
  }
  EXPECT_EQ(korvex::prozess_ausfuehren({KORVEX_PROGRAMM, "INPUT=teil.INP"}), 1);
}

TEST(Statik, LineareAufgabeKommtInDerZweitenIterationZurRuhe) {
  Lauf lauf;
  ASSERT_EQ(lauf.rechnen(block("C3D8R", 2).netz +
                         "*STEP\n*PARAMETER, ITERATION=5\n*STATIC\n*BOUNDARY\n1, 1, 3\n3, 1, 3\n7, 1, 3\n9, 1, 3\n"
                         "*CLOAD\n27, 1, 100.\n*NODE FILE\nU\n*END STEP\n"),
            0)
      << lauf.protokoll;
  // Five iterations are allowed. The first solves the linear problem, the second finds nothing
  // left to correct and ends the step.
  EXPECT_EQ(lauf.anzahl(" Iteration: "), 2) << lauf.protokoll;
}

// Half of each increment is enough where others follow. The only one of a step counts in full, and a run whose iterations have
// not made up for it fails.
TEST(Statik, RelaxationLaesstNichtsUebrig) {
  // The full displacement is 2100 * 10 / 210000 = 0.1. If each iteration makes up half of what is
  // missing, three reach only 0.0875, so that run has to fail, while after 40 the rest is far
  // below 1e-6. Without ITERATION the single solution isn't halved.
  for (const auto& [iterationen, status] : {std::pair{"", 0}, {", ITERATION=3", 1}, {", ITERATION=40", 0}}) {
    Lauf lauf;
    EXPECT_EQ(
        lauf.rechnen("*NODE\n1, 0., 0., 0.\n2, 10., 0., 0.\n*ELEMENT, TYPE=T3D2, ELSET=S\n1, 1, 2\n*MATERIAL, NAME=M\n*ELASTIC\n"
                     "210000., 0.3\n*SOLID SECTION, ELSET=S, MATERIAL=M\n1.\n*STEP\n*PARAMETER, RELAXATION DISPLACEMENT=0.5" +
                     std::string(iterationen) +
                     "\n*STATIC\n*BOUNDARY\n1, 1, 3\n2, 2, 3\n*CLOAD\n2, 1, 2100.\n*NODE FILE\nU\n*END STEP\n"),
        status)
        << lauf.protokoll;
    if (status == 0) {
      EXPECT_NEAR(lauf.werte(231)[2][0], 0.1, 1e-6) << iterationen;
    }
    EXPECT_EQ(lauf.anzahl("RELAXATION DISPLACEMENT laesst von jeder Iteration etwas uebrig"), status) << lauf.protokoll;
  }
}

// Each step is a load case of its own: a sheet bends as if it were alone, however far it was bent before, and where it had
// yielded it bears again.
TEST(Statik, LastfaelleWissenNichtsVoneinander) {
  // At time 1 only A acts, at time 2 only B. Each step of the double run can therefore be compared
  // with a run that has just this one load.
  const std::string amplituden = "*AMPLITUDE, NAME=A\n0., 0., 1., 1., 2., 0.\n*AMPLITUDE, NAME=B\n0., 0., 1., 0., 2., 1.\n";
  std::string modell = blech({{10, 2, 0}, [](int i, int j, int) { return Ort{10. * i, 10. * j, 0.}; }}, "2.") + amplituden;
  for (const std::string parameter : {", NONLINEAR STRAIN", ""}) {
    const auto rechnen = [&](double dauer, const std::string& lasten) {
      auto lauf = std::make_unique<Lauf>();
      EXPECT_EQ(lauf->rechnen(modell + "*STEP\n*PARAMETER, LOADCASES, ITERATION=60" + parameter + "\n*STATIC\n1., " +
                              std::to_string(dauer) + "\n*BOUNDARY\nFEST, 1, 6\n" + lasten + "*NODE FILE\nU\n*END STEP\n"),
                0)
          << lauf->protokoll;
      EXPECT_EQ(lauf->anzahl("WARNING"), 0) << lauf->protokoll;
      return lauf;
    };
    const auto beide = rechnen(2, "*CLOAD, AMPLITUDE=A\nLAST, 3, 12.\n*CLOAD, AMPLITUDE=B\nLAST, 3, -9.\n");
    const double erster = rechnen(1, "*CLOAD\nLAST, 3, 12.\n")->summe(korvex::EB_VERSCHIEBUNG, 2),
                 zweiter = rechnen(1, "*CLOAD\nLAST, 3, -9.\n")->summe(korvex::EB_VERSCHIEBUNG, 2);
    EXPECT_NEAR(beide->summe(korvex::EB_VERSCHIEBUNG, 2, 0) / erster, 1, 1e-4) << parameter;
    EXPECT_NEAR(beide->summe(korvex::EB_VERSCHIEBUNG, 2, 1) / zweiter, 1, 1e-4) << parameter;
    EXPECT_GT(std::abs(erster / zweiter / (12. / 9) - 1), 0.01) << parameter;  // it isn't linear
    // Added after the first pass, so the pass with NONLINEAR STRAIN is elastic and the one without
    // it yields.
    modell.insert(modell.find("*DENSITY"), "*PLASTIC\n240., 0.\n1240., 0.1\n");
  }
}

// Supports and temperatures belong to load cases as loads do, whichever stands last in the deck.
TEST(Statik, LastfaelleHabenEigeneLagerUndTemperaturen) {
  const std::string stab =
      "*NODE\n1, 0., 0., 0.\n2, 100., 0., 0.\n*ELEMENT, TYPE=T3D2, ELSET=S\n1, 1, 2\n*SOLID SECTION, ELSET=S, MATERIAL=M\n1.\n"
      "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*EXPANSION\n1e-5\n*NSET, NSET=ALLE\n1, 2\n"
      "*AMPLITUDE, NAME=A\n0., 0., 1., 1., 2., 0.\n*AMPLITUDE, NAME=B\n0., 0., 1., 0., 2., 1.\n"
      "*STEP\n*PARAMETER, LOADCASES\n*STATIC\n1., 2.\n*BOUNDARY\n1, 1, 3, 0.\n2, 2, 3, 0.\n";
  for (const std::string bedingung : {"*BOUNDARY, AMPLITUDE=%s\n2, 1, 1, %s\n", "*TEMPERATURE, AMPLITUDE=%s\nALLE, %se3\n"})
    for (const bool umgekehrt : {false, true}) {
      // Both kinds of condition lead to the same displacements: 0.1 and 0.3 are prescribed
      // directly, or come from 100 and 300 degrees as 1e-5 * 100 * 100 = 0.1 and 1e-5 * 300 * 100
      // = 0.3. In each case the other condition has the factor 0, and in one of the two orders it
      // stands last, where it mustn't overwrite the acting one.
      const std::string a = korvex::formatiert(bedingung.c_str(), "A", "0.1"),
                        b = korvex::formatiert(bedingung.c_str(), "B", "0.3");
      Lauf lauf;
      ASSERT_EQ(lauf.rechnen(stab + (umgekehrt ? b + a : a + b) + "*NODE FILE\nU\n*END STEP\n"), 0) << lauf.protokoll;
      const double erster = lauf.werte(korvex::EB_VERSCHIEBUNG, 0)[2][0], zweiter = lauf.werte(korvex::EB_VERSCHIEBUNG, 1)[2][0];
      EXPECT_NEAR(erster, 0.1, 1e-6) << bedingung;
      EXPECT_NEAR(zweiter, 0.3, 1e-6) << bedingung;
    }
}

// A mass of 0.021 t on a truss of 21000 N/mm: omega = 1000 / s.
const std::string schwinger =
    "*NODE\n1, 0., 0., 0.\n2, 10., 0., 0.\n*ELEMENT, TYPE=T3D2, ELSET=S\n1, 1, 2\n*ELEMENT, TYPE=MASS, ELSET=P\n2, 2\n*MASS, ELSET=P\n0.021\n"
    "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*DENSITY\n1e-15\n*SOLID SECTION, ELSET=S, MATERIAL=M\n1.\n";

// A sudden load of 2100 N swings between 0 and twice 0.1 mm.
TEST(Dynamik, EinmassenschwingerBehaeltUndVerliertSeineEnergie) {
  for (const double alpha : {0., 100.}) {
    Lauf lauf;
    std::ostringstream parameter;
    if (alpha > 0) parameter << "*PARAMETER, MASS RAYLEIGH DAMPING=" << alpha << "\n";
    ASSERT_EQ(lauf.rechnen(schwinger + "*STEP\n" + parameter.str() +
                           "*DYNAMIC, DIRECT\n1e-4, 0.02\n*BOUNDARY\n1, 1, 3\n2, 2, 3\n*CLOAD\n2, 1, 2100.\n"
                           "*NODE FILE, FREQUENCY=1\nU\n*END STEP\n"),
              0)
        << lauf.protokoll;
    // 0.02 / 1e-4 = 200 steps, each written because of FREQUENCY=1. The loop relies on that number
    // when it turns an index into a time.
    ASSERT_EQ(std::count_if(lauf.bloecke.begin(), lauf.bloecke.end(), [](const auto& b) { return b.schluessel == 231; }), 200);
    for (int i = 0; i < 200; ++i) {
      const double t = (i + 1) * 1e-4, u = lauf.werte(231, i)[2][0];
      // Damping by mass gives a decay of alpha / 2. For 100 the swing slows from 1000 to sqrt(1e6
      // - 2500) = 998.7 per second, and after 0.02 s the envelope has fallen to exp(-1) = 0.37.
      // For 0 the formula becomes 0.1 * (1 - cos(1000 t)), which reaches 0.2.
      const double omega = std::sqrt(1e6 - alpha * alpha / 4), huelle = std::exp(-alpha * t / 2);
      EXPECT_NEAR(u, 0.1 * (1 - huelle * (std::cos(omega * t) + alpha / 2 / omega * std::sin(omega * t))), 2e-3)
          << alpha << " " << t;
    }
  }
}

// In a thousandth of the swing's radian the mass moves by less than the last digits of its displacement.
TEST(Dynamik, FeineSchritteBehaltenDieBeschleunigung) {
  Lauf lauf;
  ASSERT_EQ(
      lauf.rechnen(
          schwinger +
          "*STEP\n*DYNAMIC, DIRECT\n1e-6, 0.002\n*BOUNDARY\n1, 1, 3\n2, 2, 3\n*CLOAD\n2, 1, 2100.\n*NODE FILE, FREQUENCY=500\nA\n*END STEP\n"),
      0)
      << lauf.protokoll;
  // The acceleration starts at 2100 / 0.021 = 1e5 and follows the cosine. Every 500th step of 1e-6
  // s is written, which is half a radian, so the first value is 1e5 * cos(0.5) = 87758. The
  // tolerance of 10 is a ten-thousandth of the amplitude.
  for (int i = 0; i < 4; ++i) EXPECT_NEAR(lauf.werte(233, i)[2][0], 1e5 * std::cos(0.5 * (i + 1)), 10) << i;
}
