/*
 * Writes small result files and checks what the display makes of them: values at nodes and
 * elements, the deformed shape, the colour range and the texts. A test appends blocks to the file,
 * reads the headers, marks blocks by their position in the file, chooses a component and reads the
 * marked blocks in. The results then lie in the global arrays of nodes and elements, where the
 * tests look them up. Blocks have to be written before the headers are read.
 */
#include "results/ergebnisanzeige.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

#include "ausgabe.h"
#include "formats/ergebnisverzeichnis.h"
#include "results/infotexte.h"

using namespace korvex;

namespace {

// A triangle of three nodes (numbers 31, 32, 33) with two elements, and rows for them and for a node that is not there.
struct Anzeige : testing::Test {
  Ausgabe a;

  void SetUp() override {
    // Node i lies at x = i, which makes displaced positions easy to work out. The rows of a file
    // name the numbers 31 to 33, while the display is asked by the indices 1 to 3.
    for (int i = 1; i <= 3; ++i) knotennummer_modifizieren(knoten(i, 0, 0), 30 + i);
    element(103, 0, {1, 2, 3});
    // The bar shares nodes 1 and 2 with the triangle; node 3 belongs to the triangle alone. The
    // means at the nodes further down depend on this.
    element(101, 0, {1, 2});
    for (const int e : {1, 2}) elementshow_setzen(e, 1);
  }

  // Appends a block whose width follows from its first row, so there must be at least one row and
  // none may be longer than that. Node rows start with one word, the number; element rows with
  // two, the element and a node, where 0 stands for the centre.
  void block(int schluessel, const std::vector<std::vector<float>>& zeilen, int knotenwort = 0, std::string_view titel = {}) {
    const int vorspann = bof_schluesselart(schluessel), woerter = vorspann + static_cast<int>(zeilen[0].size());
    const long long anzahl = static_cast<long long>(zeilen.size()) + 1;
    const Bofkopf kopf{.schluessel = schluessel, .zeilen = anzahl, .woerter = woerter, .titel = titel, .zeit = 2.5f};
    bof_block_schreiben(a.datei, kopf, [&](long long, int, int* w) {
      // Fills one row more than was given. That last row keeps 999999 as its number, which no node
      // or element has, so each reading also has to pass over an unknown one.
      std::fill_n(w, (zeilen.size() + 1) * static_cast<std::size_t>(woerter), 999999);
      for (std::size_t i = 0; i < zeilen.size(); ++i, w += woerter) {
        w[0] = vorspann == 2 ? static_cast<int>(i) + 1 : 31 + static_cast<int>(i);
        if (vorspann == 2) w[1] = knotenwort;
        for (std::size_t k = 0; k < zeilen[i].size(); ++k) w[vorspann + static_cast<int>(k)] = float2integer(zeilen[i][k]);
      }
    });
  }

  // Reads the headers anew, so that only the blocks given here are marked.
  void lesen(int komponente, std::initializer_list<int> bloecke) const {
    ASSERT_EQ(ergebniskopf_einlesen(a.datei), 1);
    for (int i : bloecke) ergebnis_markieren(i, 4);
    Ergebniskomponente_schreiben(komponente);
    ergebnis_einlesen(4);
  }
};

}  // namespace

TEST_F(Anzeige, VerschiebungVerformtUndSpannungFaerbt) {
  block(231, {{3, 4, 0, 0, 0, 0}, {0, 0, -2, 0, 0, 0}, {0, 0, 0, 0, 0, 9}});
  block(619, {{100, 0, 0, 0, 0, 0}, {0, 0, 0, 10, 0, 0}, {5, 5, 5, 0, 0, 0}});
  block(619, {{-300, 0, 0, 0, 0, 0}, {0, 0, 0, 1, 0, 0}, {5, 5, 5, 0, 0, 0}});
  // Displacements are drawn ten times as large: node 1 moves by 3 and appears at 1 + 3 * 10 = 31.
  // Without a displacement block it stays at 1.
  Ueberhoehung_schreiben(10);
  struct {
    int komponente;
    std::vector<int> bloecke;
    int schluessel;
    // Component 0 is the length of a displacement, hypot(3, 4) = 5, or the equivalent stress: a
    // shear of 10 gives 10 * sqrt(3) = 17.3205, and equal stress in all directions gives 0. Of two
    // stress blocks the value with the larger magnitude wins and keeps its sign, so 100 and -300
    // give -300 for component 1.
    std::array<float, 3> werte;
    float x;  // displayed position of the first node, undeformed at 1
  } faelle[] = {
      {0, {1}, 231, {5, 2, 0}, 31},
      {6, {1}, 231, {0, 0, 9}, 31},
      {0, {1, 2}, 619, {100, 17.320508f, 0}, 31},
      {0, {2, 3}, 619, {300, 17.320508f, 0}, 1},
      {1, {2, 3}, 619, {-300, 0, 5}, 1},
      {9, {2}, 619, {0, -10, 5}, 1},
      {17, {2}, 619, {50, 10, 0}, 1},
  };
  for (const auto& f : faelle) {
    ergebniskopf_einlesen(a.datei);
    for (int i : f.bloecke) ergebnis_markieren(i, 4);
    Ergebniskomponente_schreiben(f.komponente);
    ergebnis_einlesen(4);
    EXPECT_EQ(Ergebniskey_lesen(), f.schluessel);
    int k = 0;
    for (float wert : f.werte) EXPECT_NEAR(*knotenprepostergebnis(++k), wert, 1e-4) << f.komponente;
    EXPECT_EQ(knotenprepostverformung(1)[0], f.x);
  }
  EXPECT_EQ(Ergebniszeit_lesen(), 2.5f);
}

TEST_F(Anzeige, ElementwerteWerdenAufWunschKnotenmittel) {
  block(599, {{8, 0, 0, 0, 0, 0, 0}, {4, 0, 0, 0, 0, 0, 0}});
  // The same rows once more, now at the element node 33 instead of the centre.
  block(599, {{8, 0, 0, 0, 0, 0, 0}, {4, 0, 0, 0, 0, 0, 0}}, 33);
  const auto werte = [] { return std::array{*knotenprepostergebnis(1), *knotenprepostergebnis(2), *knotenprepostergebnis(3)}; };
  lesen(0, {1});
  EXPECT_EQ(Ergebniskey_lesen(), 599);
  EXPECT_EQ(*elementprepostergebnis(1), 8);
  stetige_Elementergebnisse_schreiben(1);
  lesen(0, {1});
  EXPECT_EQ(Ergebniskey_lesen(), 619);
  EXPECT_EQ(werte(), (std::array<float, 3>{8, 8, 8})) << "the bar has a stress of its own";
  lesen(0, {2});
  EXPECT_TRUE(std::isnan(werte()[0]) && std::isnan(werte()[1])) << "rows at element nodes count there only";
  EXPECT_EQ(werte()[2], 8);
  EXPECT_EQ(stetige_Elementergebnisse_lesen(), 1);
  // Here the bar does count: nodes 1 and 2 belong to both elements and get (8 + 4) / 2 = 6, while
  // node 3 has only the 8 of the triangle.
  block(722, {{8, 0, 0, 0, 0}, {4, 0, 0, 0, 0}});
  lesen(0, {3});
  EXPECT_EQ(Ergebniskey_lesen(), 721);
  EXPECT_FALSE(elementweises_ergebnis(Ergebniskey_lesen())) << "else nobody sees the means";
  EXPECT_EQ(werte(), (std::array<float, 3>{6, 6, 8}));
}

TEST_F(Anzeige, FarbbereichUmfasstDieWerte) {
  // One value at all nodes would give a range without width, so it is opened by a millionth to
  // both sides: 5 becomes 4.999995 to 5.000005. Zero stays as it is, and with scaling 1 a negative
  // value falls back to 0 to 1.
  struct {
    float wert;
    int skalierung;
    float minimum, maximum;
  } faelle[] = {{0, 0, 0, 0}, {5, 0, 4.999995f, 5.000005f}, {-2, 1, 0, 1}, {-2, 0, -2.000002f, -1.999998f}};
  for (const auto& f : faelle) {
    for (int k = 1; k <= 3; ++k) *knotenprepostergebnis(k) = f.wert;
    Ergebniskey_schreiben(231);
    Ergebnisskalierung_schreiben(f.skalierung);
    ergebnis_defaultminmax_bestimmen();
    EXPECT_FLOAT_EQ(Ergebnisminimum_lesen(), f.minimum);
    EXPECT_FLOAT_EQ(Ergebnismaximum_lesen(), f.maximum);
  }
  *knotenprepostergebnis(knoten(9, 9, 9)) = 5e9f;  // no element has it: it is nowhere in the picture
  // Its element is never switched on with elementshow_setzen, so the 6e9 must not become the
  // maximum.
  const int versteckter = knoten(5, 5, 5);
  element(101, 0, {1, versteckter});
  *knotenprepostergebnis(versteckter) = 6e9f;
  *knotenprepostergebnis(1) = 3e9f;  // load cycles, or stresses in Pa
  *knotenprepostergebnis(2) = 2e9f;
  *knotenprepostergebnis(3) = std::numeric_limits<float>::quiet_NaN();
  ergebnis_defaultminmax_bestimmen();
  // The tolerance leaves room for a range opened by a millionth, which is 3e3 at 3e9.
  EXPECT_NEAR(Ergebnisminimum_lesen(), 2e9f, 1e4);
  EXPECT_NEAR(Ergebnismaximum_lesen(), 3e9f, 1e4);
}

TEST_F(Anzeige, GroessenHabenNamen) {
  block(231, {{3, 4, 0, 0, 0, 0}, {0, 0, -2, 0, 0, 0}, {0, 0, 0, 0, 0, 9}});
  block(619, {{100, 0, 0, 0, 0, 0}, {0, 0, 0, 10, 0, 0}, {5, 5, 5, 0, 0, 0}});
  // One value per node. The name and the value appear even though component 4 is chosen for it
  // below. Four decimals are kept and trailing zeros cut down to one, so 0.99995 reads 1.0 and
  // 0.00005 reads 0.0.
  block(239, {{0.00005f}, {0.5f}, {0.99995f}});
  block(599, {{7, 0, 0, 0, 0, 0}, {0, 0, 0, 1, 0, 0}});
  const struct {
    int block, komponente;
    std::array<const char*, 3> texte;
    // Node blocks leave the text of the element empty, and element blocks those of the nodes.
    const char* element;
  } faelle[] = {{1, 2, {"uy: 4.0", "uy: 0.0", "uy: 0.0"}, ""},
                {2, 0, {"mises: 100.0", "mises: 17.3205", "mises: 0.0"}, ""},
                {2, 17, {"tau_max: 50.0", "tau_max: 10.0", "tau_max: 0.0"}, ""},
                {3, 4, {"Dichte: 0.0", "Dichte: 0.5", "Dichte: 1.0"}, ""},
                {4, 1, {"", "", ""}, "sigma_x: 7.0"}};
  for (const auto& f : faelle) {
    lesen(f.komponente, {f.block});
    for (int k = 1; k <= 3; ++k) EXPECT_EQ(knotenwerttext(k), f.texte[k - 1]) << f.block;
    EXPECT_EQ(elementwerttext(1), f.element) << f.block;
  }
}

// Two blocks of one time are the faces of shells. A node that a solid uses too has the tensor of the solid.
TEST_F(Anzeige, SpannungstensorenAusDerDatei) {
  const std::vector<std::vector<float>> unten = {{1, 2, 3, 4, 5, 6}, {11, 12, 13, 14, 15, 16}, {}},
                                        oben = {{7, 8, 9, 10, 11, 12}};
  block(619, {unten[0], unten[1]});
  block(619, oben, 0, "Spannungen");
  block(599, oben);                    // of element centres
  block(599, {oben[0], oben[0]}, 31);  // of element nodes: no tensor for the whole
  // Also creates node 4, which the solid below needs as its fourth corner.
  element(101, 0, {3, knoten(9, 9, 9)});
  const int fragen[] = {3, 2, 1};
  using Texte = std::vector<std::string>;
  lesen(0, {1});
  // The answers follow the order of the question. Node 33 has no row and gets no text; node 32 is
  // missing in the upper block and gets zeros there. Of the six values a shell shows the first,
  // second and fourth.
  EXPECT_EQ(knotenspannungstexte(fragen),
            (Texte{"", "down: 11.0, 12.0, 14.0 up: 0.0, 0.0, 0.0", "down: 1.0, 2.0, 4.0 up: 7.0, 8.0, 10.0"}));
  EXPECT_EQ(elementspannungstexte(std::array{1}), Texte{""}) << "no such block is shown";
  // Now a solid uses node 1 as well, and its text changes to all six values without reading again.
  element(106, 0, {1, 2, 3, 4});
  EXPECT_EQ(knotenspannungstexte(std::array{1}), Texte{"stress: 1.0, 2.0, 3.0, 4.0, 5.0, 6.0"});
  lesen(0, {3});
  EXPECT_EQ(elementspannungstexte(std::array{2, 1}), (Texte{"", "down: 7.0, 8.0, 10.0 up: 0.0, 0.0, 0.0"}));
  // The block shown has only rows at an element node. The text comes from the block of element
  // centres of the same time.
  lesen(0, {4});
  EXPECT_EQ(elementspannungstexte(std::array{1}), Texte{"down: 7.0, 8.0, 10.0 up: 0.0, 0.0, 0.0"}) << "the case has it";
}

// A random response stores squares. Where there is a negative value, another run has written the file.
TEST_F(Anzeige, WurzelnEinerZufallsantwort) {
  const std::vector<std::vector<float>> wege = {{9, 16, 0, 0, 0, 0}}, spannungen = {{100, 0, 0, 0, 0, 0}};
  block(231, wege);
  block(619, spannungen);
  // The -1 is the seventh value, behind the six stresses. It must not be taken as a sign that the
  // file holds no squares.
  block(599, {{100, 0, 0, 0, 0, 0, -1}});  // a strain is no square
  const auto pruefen = [&](float weg, float spannung, float x) {
    lesen(0, {1});
    EXPECT_EQ(*knotenprepostergebnis(1), weg);
    EXPECT_EQ(knotenprepostverformung(1)[0], x);
    lesen(0, {2});
    EXPECT_EQ(*knotenprepostergebnis(1), spannung);
    lesen(0, {3});
    EXPECT_EQ(*elementprepostergebnis(1), spannung);
  };
  // Any other analysis shows the values as they are: hypot(9, 16), and node 1 at 1 + 9 = 10.
  pruefen(std::hypot(9.f, 16.f), 100, 10);
  parameter_schreiben(P_BERECHNUNGSART, BERECHNUNG_RANDOM_RESPONSE);
  // The roots are taken before anything is combined: 3 and 4 give a length of 5, 100 gives 10, and
  // node 1 appears at 1 + 3 = 4.
  pruefen(5, 10, 4);
  lesen(0, {2});
  EXPECT_EQ(knotenspannungstexte(std::array{1}), std::vector<std::string>{"down: 10.0, 0.0, 0.0 up: 0.0, 0.0, 0.0"});
  // Starts the file afresh, so the blocks count from 1 again. The analysis is still a random
  // response, but the -16 among the displacements keeps the stresses of the second block from
  // being rooted as well.
  ergebnisdatei_initialisieren(1, a.datei);
  block(231, {{9, -16, 0, 0, 0, 0}});
  block(619, spannungen);
  lesen(0, {2});
  EXPECT_EQ(*knotenprepostergebnis(1), 100);
}

TEST_F(Anzeige, StehtFuerDieElementmitte) {
  const std::vector<float> s = {8, 0, 0, 0, 0, 0, 0};
  block(599, {s, s});
  block(599, {s, s}, 33);
  block(619, {{8, 0, 0, 0, 0, 0}});
  for (const int an_knoten : {0, 1})
    for (const int fall : {1, 2, 3}) {
      stetige_Elementergebnisse_schreiben(an_knoten);
      lesen(0, {fall});
      // Only the block with node word 0 stands for the centres, and it does so even when its
      // values are shown as means at the nodes.
      EXPECT_EQ(elementmitten_gezeigt(), fall == 1) << an_knoten << fall;
    }
}

// What was asked for in two sets is one picture. Who has no row has no value, and is no extreme.
TEST_F(Anzeige, NurZeilenHabenWerte) {
  const auto werte = [] { return std::array{*knotenprepostergebnis(1), *knotenprepostergebnis(2), *knotenprepostergebnis(3)}; };
  const auto zeile = [&](int schluessel, int nummer, float wert) {
    const Bofkopf kopf{.schluessel = schluessel, .zeilen = 1, .woerter = 7};
    bof_block_schreiben(a.datei, kopf, [=](long long, int, int* w) {
      std::fill_n(w, 7, 0);
      w[0] = nummer, w[1] = float2integer(wert);
    });
  };
  // Two blocks of the same time with one node each. Node 31 is in neither and has to come out as
  // NaN; a 0 in its place would become the minimum below.
  zeile(231, 32, 5);
  zeile(231, 33, 7);
  lesen(0, {1, 2});
  EXPECT_TRUE(std::isnan(werte()[0]));
  EXPECT_EQ(werte()[1], 5);
  EXPECT_EQ(werte()[2], 7);
  EXPECT_EQ(knotenprepostverformung(3)[0], 10);
  ergebnis_defaultminmax_bestimmen();
  EXPECT_NEAR(Ergebnisminimum_lesen(), 5, 1e-4);
}

// A solid has one layer, a shell two, a laminate more: the topmost of each is the last that it has.
TEST_F(Anzeige, ObersteSchicht) {
  for (const std::vector<std::vector<float>>& schicht :
       std::vector<std::vector<std::vector<float>>>{{{-9, 0, 0, 0, 0, 0}, {-9, 0, 0, 0, 0, 0}, {-9, 0, 0, 0, 0, 0}},
                                                    {{2, 0, 0, 0, 0, 0}, {2, 0, 0, 0, 0, 0}},
                                                    {{3, 0, 0, 0, 0, 0}}})
    block(619, schicht);
  ASSERT_EQ(ergebniskopf_einlesen(a.datei), 1);
  const auto zeigen = [](int marke) {
    // The second call sets fewer marks than the first, so the old ones are taken back with -1
    // before the new ones are set.
    for (int i = 1; i <= 3; ++i) ergebnis_markieren(i, -1), ergebnis_markieren(i, marke);
    // A single component keeps its sign, which tells the -9 of the lowest layer apart from the
    // others.
    Ergebniskomponente_schreiben(1);
    ergebnis_einlesen(GEZEIGT);
    return std::array{*knotenprepostergebnis(1), *knotenprepostergebnis(2), *knotenprepostergebnis(3)};
  };
  // Node 1 is in all three blocks, node 2 in two and node 3 in the first only, so their last
  // values are 3, 2 and -9. Without the mark for the topmost layer the largest magnitude wins,
  // which is -9 at each node.
  EXPECT_EQ(zeigen(GEZEIGT | OBERSTE_SCHICHT), (std::array<float, 3>{3, 2, -9}));
  EXPECT_EQ(zeigen(GEZEIGT), (std::array<float, 3>{-9, -9, -9}));
}
