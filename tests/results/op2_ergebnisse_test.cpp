/*
 * Builds result files word by word, or copies ready ones, converts them and compares the rows that
 * come out by node and element. Helpers fill headers and entries, Op2 puts them into named tables,
 * and Fremdlauf writes the bytes and runs the conversion. Several helpers read numbers and
 * coordinates of the open model, so the Fremdlauf or Bohrung has to exist before they are called.
 * The messages of a conversion are global and are looked at right after it.
 */
#include <numbers>
#include <random>

#include "formats/lesemeldungen.h"
#include "formats/op2datei.h"
#include "results/fremdlauf.h"

using namespace korvex;

namespace {

enum Analyse { STATIK = 11, ZEITVERLAUF = 61, MODEN = 21, KNICKEN = 81 };

// The header record that goes before the entries of a table. breite is the number of words in one
// entry and has to fit what the helpers append, or the reader would cut the entries at the wrong
// places.
Woerter ident(int analyse, int tabelle, int elementtyp, int subcase, int zeitwort, int breite, std::string untertitel = {}) {
  Woerter w(146);
  // The sixth word is left 0 here; tests with modes put the eigenvalue there.
  const int kopf[] = {analyse, tabelle, elementtyp, subcase, zeitwort, 0, 0, 0, 1, breite};
  std::copy(std::begin(kopf), std::end(kopf), w.begin());
  // Pads with blanks and also cuts, so that the copy below finds exactly 256 characters. They fill
  // words 82 to 145, the end of the record.
  untertitel.resize(64 * 4, ' ');
  std::memcpy(&w[82], untertitel.data(), 64 * 4);
  return w;
}

Woerter verschiebungen(float wert) {
  Woerter w;
  for (int k = 1; k <= knoten_anzahl(); ++k) {
    // Eight words, as the width in the header says. The node number is stored times ten plus 1,
    // and the x displacement is wert plus the position of the node, so that a mixed-up row shows.
    const int zeile[] = {10 * knotennummer_lesen(k) + 1, 1, float2integer(wert + static_cast<float>(k)), 0, 0, 0, 0, 0};
    w.insert(w.end(), std::begin(zeile), std::end(zeile));
  }
  return w;
}

// Appends the grid and then anzahl words that are 0 except at the given places. Places count from
// 1 behind the grid and must not exceed anzahl.
void werte_anhaengen(Woerter& w, int grid, int anzahl, const std::map<int, float>& werte) {
  w.push_back(grid);
  w.resize(w.size() + static_cast<std::size_t>(anzahl));
  // With 16 words, place 2 lies 15 before the end, the second word behind the grid.
  for (const auto& [stelle, wert] : werte) w[w.size() - static_cast<std::size_t>(anzahl - stelle + 1)] = float2integer(wert);
}

// A plate element with corner output: the lower face has `s` + grid, the upper one the opposite.
void platte_anhaengen(Woerter& w, int nummer, float s, const std::vector<int>& grids) {
  // Two words, then the middle and four corners with 17 words each, make the 87 words that the
  // header has to name.
  w.insert(w.end(), {10 * nummer + 1, Op2::text("CEN/    ")[0]});
  const auto block = [&](int grid, float x) {
    werte_anhaengen(w, grid, 16, {{2, x}, {3, 20}, {4, 5}, {10, -x}, {11, -20}, {12, -5}});
  };
  // The block of the middle has the number of corners where the others have their grid.
  block(4, s);
  for (const int grid : grids) block(grid, s + static_cast<float>(grid));
}

}  // namespace

// 100 in a cube, 400 in the sheet that ends on it.
TEST(Op2Ergebnisse, BlechAmBlock) {
  Fremdlauf lauf("blech_und_block.inp");
  lauf.kopieren("blech_und_block.op2");
  ASSERT_TRUE(lauf.umwandeln("blech_und_block.op2")) << umwandlungsmeldung();
  auto knoten = lauf.zeilen(1, EB_KNOTENSPANNUNG, "Unterspannungen"), elemente = lauf.zeilen(1, EB_ELEMENTSPANNUNG);
  // The signs are dropped, so the check doesn't depend on which face the value comes from.
  for (const auto& [k, soll] : {std::pair{5, 100.f}, {6, 400.f}, {7, 400.f}, {9, 300.f}, {11, 200.f}})
    EXPECT_NEAR(std::abs(knoten[k][0]), soll, 0.01f) << k;
  EXPECT_EQ(elemente[1][0], 100);
  EXPECT_NEAR(std::abs(elemente[2][0]), 350, 0.01);
}

TEST(Op2Ergebnisse, PlattenMitEckwerten) {
  Fremdlauf lauf("platte.inp");
  Woerter eintraege;
  // The plates share the nodes 2 and 5. Node 5 has 105 in the first and 205 in the second, hence
  // the mean of 155 below.
  platte_anhaengen(eintraege, 1, 100, {1, 2, 5, 4});
  platte_anhaengen(eintraege, 2, 200, {2, 3, 6, 5});
  ASSERT_EQ(eintraege.size(), 2u * 87);
  // The first entry ends at word 87, so the reader has to join both records before it can cut out
  // the second one.
  const auto schnitt = eintraege.begin() + 100;  // within the second entry
  Op2 datei;
  datei.tabelle("OES1X1  ",
                {{ident(STATIK, 5, 144, 1, 1, 87, "LC/1: A*B")}, {{eintraege.begin(), schnitt}, {schnitt, eintraege.end()}}});
  lauf.schreiben("platte.op2", datei.inhalt);
  ASSERT_TRUE(lauf.umwandeln("platte.op2")) << umwandlungsmeldung();
  EXPECT_EQ(umwandlungsmeldung(), "");
  // The slash, the colon and the asterisk of the subtitle are gone, and so are the blanks that
  // ident padded it with.
  EXPECT_EQ(lauf.bloecke().front().name, "LC1 AB");
  auto unten = lauf.zeilen(1, EB_KNOTENSPANNUNG, "Unterspannungen"), oben = lauf.zeilen(1, EB_KNOTENSPANNUNG, "Spannungen");
  nahe(unten[1], {101, 20, 0, 5}, 1e-4f);
  nahe(unten[3], {203, 20, 0, 5}, 1e-4f);
  nahe(oben[3], {-203, -20, 0, -5}, 1e-4f);
  nahe(unten[5], {155, 20, 0, 5}, 1e-4f);  // both elements
  nahe(lauf.zeilen(1, EB_ELEMENTSPANNUNG, "Unterspannungen")[2], {200, 20, 0, 5}, 1e-4f);
}

TEST(Op2Ergebnisse, AlleKoerper) {
  Fremdlauf lauf("koerper.inp");
  // Element types and their corners: 39 has four, 68 six and 67 eight.
  const int typen[] = {39, 68, 67, 39, 68, 67}, ecken[] = {4, 6, 8, 4, 6, 8};
  std::vector<std::vector<Woerter>> saetze;
  for (int e = 1; e <= 6; ++e) {
    const int* knoten = elementknoten_lesen(e);
    // Four words, then 21 for the middle and for each corner: 109 words with four corners, 193
    // with eight.
    Woerter w = {10 * e + 1, 0, Op2::text("CEN/    ")[0], ecken[e - 1]};
    const std::vector<float>& s = pruefspannung;
    // Index 0 is the middle and gets grid 0; the nodes of an element are counted from 1.
    for (int i = 0; i <= ecken[e - 1]; ++i)
      werte_anhaengen(w, i ? knotennummer_lesen(knoten[i]) : 0, 20,
                      {{1, s[0]}, {9, s[1]}, {15, s[2]}, {2, s[3]}, {16, s[4]}, {10, s[5]}});
    // Each element has a header of its own because the width of an entry depends on the number of
    // corners.
    saetze.push_back({ident(STATIK, 5, typen[e - 1], 1, 1, static_cast<int>(w.size()))});
    saetze.push_back({w});
  }
  Op2 datei;
  datei.tabelle("OES1X1  ", saetze);
  lauf.schreiben("koerper.op2", datei.inhalt);
  ASSERT_TRUE(lauf.umwandeln("koerper.op2")) << umwandlungsmeldung();
  // The stress is the same everywhere, so neither averaging at nodes nor over an element may
  // change it, and a component in the wrong slot shows.
  for (const int schluessel : {EB_KNOTENSPANNUNG, EB_ELEMENTSPANNUNG})
    for (const auto& [nummer, werte] : lauf.zeilen(1, schluessel)) nahe(werte, pruefspannung, 1e-3f, std::to_string(nummer));
}

TEST(Op2Ergebnisse, SubcasesZeitenUndModen) {
  Fremdlauf lauf("platte.inp");
  const auto zeit = [](float t) { return float2integer(t); };
  // Load cases are counted through in the order of the file: subcase 10 becomes load case 3, and
  // so do its name and its number.
  struct {
    int analyse;
    std::vector<std::pair<int, int>> faelle;  // subcase, time or mode
    std::vector<std::string> namen;
  } dateien[] = {
      {STATIK, {{1, 7}, {2, 8}, {10, 9}}, {"1", "2", "3"}},  // the word of the time holds the load set
      {ZEITVERLAUF, {{1, zeit(0)}, {1, zeit(0.1f)}, {1, zeit(0.2f)}}, {"0", "0.1", "0.2"}},
      {MODEN, {{1, 1}, {1, 2}}, {"12.5", "12.5"}},            // of the same frequency
      {KNICKEN, {{1, 1}, {1, 2}}, {"6168.503", "6168.503"}},  // of the same load
  };
  for (const auto& d : dateien) {
    std::vector<std::vector<Woerter>> saetze;
    for (const auto& [subcase, zeitwort] : d.faelle) {
      saetze.push_back({ident(d.analyse, 1, 0, subcase, zeitwort, 8)});
      // A mode takes the root and gets 12.5 as its name, buckling shows the number itself.
      saetze.back()[0][5] = float2integer(6168.503f);  // the square of 2 pi 12.5
      // The header is already in the list, so its size is 1, 3, 5 and the cases start from 100,
      // 300 and 500. The check below gets the same numbers from 2 * fall - 1.
      saetze.push_back({verschiebungen(100 * static_cast<float>(saetze.size()))});
    }
    Op2 datei;
    datei.tabelle("OUGV1   ", saetze);
    lauf.schreiben("platte.op2", datei.inhalt);
    ASSERT_TRUE(lauf.umwandeln("platte.op2")) << umwandlungsmeldung();
    const auto bloecke = lauf.bloecke();
    // Has to stop the test, as the loop indexes the names with the same counter.
    ASSERT_EQ(bloecke.size(), d.namen.size());
    for (std::size_t i = 0; i < bloecke.size(); ++i) {
      const int fall = static_cast<int>(i) + 1;
      EXPECT_EQ(bloecke[i].lastfall, fall);
      EXPECT_EQ(bloecke[i].name, d.namen[i]);
      EXPECT_EQ(lauf.zeilen(fall, EB_VERSCHIEBUNG)[3][0], 100 * static_cast<float>(2 * fall - 1) + 3);
    }
  }
}

// An optimisation writes the mode of its first design, then that of its last one.
TEST(Op2Ergebnisse, DerLetzteEntwurfHatSeineFrequenz) {
  Fremdlauf lauf("platte.inp");
  Op2 datei;
  // Both tables name subcase 1 and mode 1; they differ in the eigenvalue and in the displacements,
  // 103 and 123 at node 3. Just one block may remain, and its name and values must come from the
  // same design.
  for (const float frequenz : {100.f, 120.f}) {
    const float kreisfrequenz = 2 * std::numbers::pi_v<float> * frequenz;
    std::vector<std::vector<Woerter>> saetze = {{ident(MODEN, 1, 0, 1, 1, 8)}, {verschiebungen(frequenz)}};
    saetze[0][0][5] = float2integer(kreisfrequenz * kreisfrequenz);
    datei.tabelle("OUGV1   ", saetze);
  }
  lauf.schreiben("platte.op2", datei.inhalt);
  ASSERT_TRUE(lauf.umwandeln("platte.op2")) << umwandlungsmeldung();
  ASSERT_EQ(lauf.bloecke().size(), 1u);
  EXPECT_EQ(lauf.bloecke()[0].name, "120");
  EXPECT_EQ(lauf.zeilen(1, EB_VERSCHIEBUNG)[3][0], 123);
}

// One table may hold displacements, velocities and accelerations, has other names in other releases, and need not begin with
// the first time.
TEST(Op2Ergebnisse, NurVerschiebungenNachIhrerZeit) {
  Fremdlauf lauf("wuerfel.inp");
  const struct {
    const char* datei;
    std::map<float, float> wege;  // of node 8, by time
  } faelle[] = {
      {"drei_groessen.op2", {{0.1f, 1.18f}, {0.2f, 1.28f}}},
      {"oug1.op2", {{1, 1.08f}}},
      {"zeit_null.op2", {{0, 1.08f}, {0.1f, 1.18f}, {0.2f, 1.28f}}},
  };
  for (const auto& f : faelle) {
    lauf.kopieren(f.datei);
    ASSERT_TRUE(lauf.umwandeln(f.datei)) << f.datei << umwandlungsmeldung();
    EXPECT_EQ(umwandlungsmeldung(), "") << f.datei;
    std::vector<float> zeiten;
    std::map<float, float> wege;
    for (const Bofblock& b : lauf.bloecke()) {
      // Takes the times of all blocks, stresses included, since the order in the file has to hold
      // across quantities.
      zeiten.push_back(b.zeit);
      if (b.schluessel == EB_VERSCHIEBUNG) wege[b.zeit] = lauf.zeilen(b.lastfall, EB_VERSCHIEBUNG)[8][0];
    }
    EXPECT_TRUE(std::ranges::is_sorted(zeiten)) << f.datei;
    EXPECT_EQ(wege, f.wege) << f.datei;
  }
  // Still the file of the last case, zeit_null.op2, whose third load case is the time 0.2.
  EXPECT_EQ(lauf.zeilen(3, EB_KNOTENSPANNUNG)[8][0], 20);
  lauf.kopieren("temperatur.op2");
  EXPECT_FALSE(lauf.umwandeln("temperatur.op2"));
  EXPECT_EQ(umwandlungsmeldung(), "die Datei enthaelt nur Temperaturen: ");
}

// Steel and aluminium side by side: their joint has the larger stress, and the inside of either one its own.
TEST(Op2Ergebnisse, JederWerkstoffHatSeineSpannung) {
  Fremdlauf lauf("zwei.inp");
  lauf.kopieren("naht.op2");
  ASSERT_TRUE(lauf.umwandeln("naht.op2")) << umwandlungsmeldung();
  // The first block with this key; the exact comparison below shows that nothing is averaged
  // across the joint.
  const auto spannungen = lauf.zeilen(1, EB_KNOTENSPANNUNG);
  EXPECT_EQ(spannungen.size(), 32u);
  for (const auto& [nummer, s] : spannungen)
    nahe(s, {knotenkoordinaten(nummer)[0] <= 10 ? 100.f : -50.f, 0, 0, 0, 0, 0}, 0, std::to_string(nummer));
}

// A random response stores squares: 100 and 50 have the mean 75 in one sheet, and where two materials meet 100 counts.
TEST(Op2Ergebnisse, ZufallsantwortMitteltDieWurzeln) {
  // Node 2 lies in both plates: the roots 100 and 50 have the mean 75, stored again as 5625,
  // whereas a mean of the squares would be 6250. Node 3 lies between two materials and keeps the
  // larger 10000. The nodes 1 and 5 belong to one element and keep its value.
  const struct {
    const char* modell;
    int elementtyp, knoten;
    float quadrat;  // at this node
  } faelle[] = {{"platte.inp", 33, 2, 5625}, {"platte.inp", 33, 1, 1e4f}, {"zwei.inp", 67, 3, 1e4f}, {"zwei.inp", 67, 5, 2500}};
  for (const auto& f : faelle) {
    Fremdlauf lauf(f.modell);
    Woerter eintraege;
    for (const int e : {1, 2}) {
      const float s = e == 1 ? 1e4f : 2500;
      // The plate has 17 words and takes its stress at places 2 and 6, one for either face,
      // without any corners.
      if (f.elementtyp == 33) werte_anhaengen(eintraege, 10 * e + 1, 8, {{2, s}, {6, s}});
      if (f.elementtyp == 33) continue;
      eintraege.insert(eintraege.end(), {10 * e + 1, 0, Op2::text("CEN/    ")[0], 8});
      for (int i = 0; i <= 8; ++i) werte_anhaengen(eintraege, i ? knotennummer_lesen(elementknoten_lesen(e)[i]) : 0, 6, {{1, s}});
    }
    Op2 datei;
    // Two elements of equal length, so half of the words is the width of an entry: 17 for the
    // plate, 67 for the solid.
    datei.tabelle("OES1X1  ", {{ident(STATIK, 4005, f.elementtyp, 1, 1, static_cast<int>(eintraege.size()) / 2)}, {eintraege}});
    lauf.schreiben("zufall.op2", datei.inhalt);
    ASSERT_TRUE(lauf.umwandeln("zufall.op2")) << umwandlungsmeldung();
    nahe(lauf.zeilen(1, EB_KNOTENSPANNUNG)[f.knoten], {f.quadrat, 0, 0, 0, 0, 0}, 0.01f, std::to_string(f.knoten));
  }
}

TEST(Op2Ergebnisse, AchsensymmetrischesElement) {
  Fremdlauf lauf("achsensymmetrisch.bdf");
  lauf.kopieren("achsensymmetrisch.op2");
  ASSERT_TRUE(lauf.umwandeln("achsensymmetrisch.op2")) << umwandlungsmeldung();
  // Here it is enough that there are displacements; the stresses below are compared exactly.
  EXPECT_FALSE(lauf.zeilen(1, EB_VERSCHIEBUNG).empty());
  for (const int schluessel : {EB_KNOTENSPANNUNG, EB_ELEMENTSPANNUNG})
    nahe(lauf.zeilen(1, schluessel)[1], {100, 101, 102, 0, 103, 0}, 0);  // the model lies in the plane of x and z
}

// Nodes count along the axes of a cylindrical system: 1 away from its axis, 0.5 around it, 0.25 along it, and twice as much as
// rotations. One model comes out of all three ways to write it.
TEST(Op2Ergebnisse, AchsenDerKnotenUndLangeWoerter) {
  const auto f = [](float x) { return float2integer(x); };
  const float ecken[8][3] = {{10, 0, 0},  {20, 0, 0},  {20, 10, 0},  {10, 10, 0},
                             {10, 0, 10}, {20, 0, 10}, {20, 10, 10}, {10, 10, 10}};
  // Three words of a key, then eight for each node. The 5 behind the coordinates names the system
  // of its displacements, which is defined below.
  Woerter grids = {4501, 45, 1}, wege;
  for (int k = 1; k <= 8; ++k) {
    const float* x = ecken[k - 1];
    grids = zusammen({grids, {k, 0, f(x[0]), f(x[1]), f(x[2]), 5, 0, 0}});
    wege = zusammen({wege, {10 * k + 1, 1, f(1), f(0.5f), f(0.25f), f(2), f(1), f(0.5f)}});
  }
  const Woerter system = {2001, 20, 9, 5, 2, 1, 0, 0, 0, 0, 0, 0, f(1), f(1), 0, 0};
  const Woerter hexaeder = {7308, 73, 253, 1, 1, 1, 2, 3, 4, 5, 6, 7, 8, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0};
  const Woerter balken = {5408, 54, 1810261, 2, 2, 1, 5, 0, 0, 0, f(1), 0, 0, 0, 0, 0, 0, 0, 0, 0, 0};
  for (Op2 datei : {Op2{}, Op2{.wortbreite = 8}, Op2{.wortbreite = 8, .ganze_namen = true}}) {
    // Comes out as 4, 8 or 9, which tells the three kinds apart in a failure.
    SCOPED_TRACE(datei.wortbreite + datei.ganze_namen);
    // The changed key stays for the passes that follow, which works because the file with words of
    // 4 bytes comes first.
    if (datei.wortbreite == 8) grids[2] = 810001;  // means doubles, which fill one word here
    datei.tabelle("GEOM1   ", {{system}, {grids}});
    datei.tabelle("GEOM2   ", {{hexaeder}, {balken}});
    datei.tabelle("OUGV1   ", {{ident(STATIK, 1, 0, 1, 1, 8)}, {wege}});
    Fremdlauf lauf;
    // Reads the model and the results from the same file. The data are emptied first, so that
    // nothing of the previous content counts.
    const auto einlesen = [&](const std::string& inhalt) {
      daten_initialisieren();
      lauf.schreiben("wuerfel.op2", inhalt);
      modell_importieren(lauf.ordner / "wuerfel.op2");
      return lauf.umwandeln("wuerfel.op2");
    };
    ASSERT_TRUE(einlesen(datei.inhalt)) << umwandlungsmeldung();
    EXPECT_EQ(element_anzahl(), 2);
    ASSERT_EQ(knoten_anzahl(), 8);
    EXPECT_EQ(knotenkoordinaten(7)[0], 20);
    auto zeilen = lauf.zeilen(1, EB_VERSCHIEBUNG);
    // Node 1 stands at angle 0, where the cylindrical axes are those of the model, so the numbers
    // come back unchanged.
    nahe(zeilen[1], {1, 0.5f, 0.25f, 2, 1, 0.5f}, 1e-6f);
    // Node 3 stands at (20, 10), with cosine 0.894 and sine 0.447: x is 0.894 - 0.5 * 0.447 =
    // 0.671, y is 0.447 + 0.5 * 0.894 = 0.894. The rotations turn the same way and are twice as
    // large.
    nahe(zeilen[3], {0.670820f, 0.894427f, 0.25f, 1.341641f, 1.788854f, 0.5f}, 1e-5f);  // at 26.6 degrees
    // Cuts the file at 50 places. What comes out doesn't matter, but reading has to come to an
    // end.
    for (std::size_t i = 0; i < 50; ++i) einlesen(datei.inhalt.substr(0, i * datei.inhalt.size() / 50));
  }
}

// Two shells around a bore, whose nodes have a cylindrical system of their own: they stand at 0, 45 and 90 degrees on two radii.
namespace {

// Keeps the deck open as the current model and records its path, since the conversion may need the
// axes of the nodes from there. The record is global and is deleted before the base class removes
// the folder.
struct Bohrung : Fremdlauf {
  static constexpr const char* deck =
      "BEGIN BULK\nCORD2C,1,0,0.,0.,0.,0.,0.,1.\n,1.,0.,0.\nGRDSET,,,,,,1\n"
      "GRID,1,,10.,0.,0.\nGRID,2,,7.07107,7.07107,0.\nGRID,3,,0.,10.,0.\n"
      "GRID,4,,20.,0.,0.\nGRID,5,,14.14214,14.14214,0.\nGRID,6,,0.,20.,0.,1\n"
      "CQUAD4,1,1,1,4,5,2\nCQUAD4,2,1,2,5,6,3\nPSHELL,1,1,2.,1\nMAT1,1,210000.,,0.3\nINCLUDE 'fehlt.bdf'\nENDDATA\n";

  Bohrung() { oeffnen("bohrung.bdf", deck); }
  ~Bohrung() { record_loeschen(korvex_geometriedatei()); }
  void oeffnen(const std::string& name, const std::string& inhalt) const {
    schreiben(name, inhalt);
    daten_initialisieren();
    modell_importieren(ordner / name);
    // The deck includes a file that doesn't exist. Fetching the messages here keeps that one out
    // of what a test checks later.
    lesemeldungen_abholen();
    record_setzen(korvex_geometriedatei(), (ordner / name).string());
  }
  // Hides the function of the base class, hence the qualified call.
  int umwandeln(const Op2& datei) {
    schreiben("ergebnis.op2", datei.inhalt);
    return Fremdlauf::umwandeln("ergebnis.op2");
  }
};

// Writes the nodes von to bis and says that they count along the given system. The table defines
// system 7 alone: 0 stands for the axes of the model, and 8 refers to a system that the file
// doesn't have.
void knoten_anhaengen(Op2& datei, int system, int von = 1, int bis = 6) {
  const auto f = [](float x) { return float2integer(x); };
  Woerter grids = {4501, 45, 1};
  for (int k = von; k <= bis; ++k) {
    const float* x = knotenkoordinaten(k);
    grids = zusammen({grids, {k, 0, f(x[0]), f(x[1]), f(x[2]), system, 0, 0}});
  }
  datei.tabelle("GEOM1   ", {{{2001, 20, 9, 7, 2, 1, 0, 0, 0, 0, 0, 0, f(1), f(1), 0, 0}}, {grids}});
}

// All nodes move away from the axis by 0.1.
std::vector<std::vector<Woerter>> wege(bool im_basissystem, int analyse = STATIK) {
  Woerter w;
  for (int k = 1; k <= 6; ++k) {
    // The radius must not be 0; the nodes of the deck stand at 10 and 20.
    const float *x = knotenkoordinaten(k), r = std::hypot(x[0], x[1]);
    // The same movement in two ways: along the cylindrical axes it is (1, 0) at every node, along
    // those of the model the direction from the axis, about (0.707, 0.707) at 45 degrees.
    const float weg[] = {im_basissystem ? x[0] / r : 1, im_basissystem ? x[1] / r : 0};
    w = zusammen({w, {10 * k + 1, 1, float2integer(0.1f * weg[0]), float2integer(0.1f * weg[1]), 0, 0, 0, 0}});
  }
  return {{ident(analyse, analyse == MODEN ? 7 : 1, 0, 1, 1, 8)}, {w}};
}

// Their middles: {element, upper face}; the lower one has the opposite.
std::vector<std::vector<Woerter>> spannungen(const std::vector<std::pair<int, float>>& elemente, int code = 0,
                                             bool flaechen_vertauscht = false) {
  Woerter w;
  for (const auto& [element, s] : elemente) {
    // Swapping turns the signs of both the heights and the stresses, so the value s stays with the
    // height 1 wherever it is stored.
    const float x = flaechen_vertauscht ? -s : s, hoehe = flaechen_vertauscht ? -1 : 1;
    werte_anhaengen(w, 10 * element + 1, 16, {{1, -hoehe}, {2, -x}, {9, hoehe}, {10, x}});
  }
  Woerter kopf = ident(STATIK, 5, 33, 1, 1, 17);
  // The tests pass 10 for strains and leave 0 for stresses.
  kopf[10] = code;
  return {{kopf}, {w}};
}

}  // namespace

// The name of a table tells along which axes it counts. Where they are told the result file comes first, then the open model.
TEST(Op2Ergebnisse, VerschiebungenEntlangDerKnotenachsen) {
  Bohrung lauf;
  for (const char* name : {"OUGV1   ", "BOUGV1  ", "OPHIG   ", "BOPHIG  "})
    for (const bool mit_knoten : {true, false}) {
      SCOPED_TRACE(name + std::to_string(mit_knoten));
      Op2 datei;
      if (mit_knoten) knoten_anhaengen(datei, 7);
      // A leading B stands for the axes of the model, and a P in second or third place for a table
      // of modes, which also gets another table code.
      datei.tabelle(name, wege(*name == 'B', name[1] == 'P' || name[2] == 'P' ? MODEN : STATIK));
      ASSERT_TRUE(lauf.umwandeln(datei)) << umwandlungsmeldung();
      EXPECT_TRUE(umwandlungsmeldungen().empty());
      // Node 3 stands at 90 degrees, so moving away from the axis is moving along y. With axes
      // left out of account this would be 0.1 in x.
      nahe(lauf.zeilen(1, EB_VERSCHIEBUNG)[3], {0, 0.1f, 0, 0, 0, 0}, 1e-6f);
    }
  auslassungen_melden();
  EXPECT_EQ(lesemeldungen_abholen().fehler, 0);  // the missing file of the deck isn't told again

  Op2 basissystem;  // the file says that its nodes have no axes of their own, whatever the deck says
  knoten_anhaengen(basissystem, 0);
  basissystem.tabelle("OUGV1   ", wege(false));
  ASSERT_TRUE(lauf.umwandeln(basissystem));
  // Node 3 keeps 0.1 in x because nothing is turned, hence the exact comparison.
  nahe(lauf.zeilen(1, EB_VERSCHIEBUNG)[3], {0.1f, 0, 0}, 0);
}

// Each superelement has its nodes and displacements in tables of its own. A node that comes again counts as in the first one.
TEST(Op2Ergebnisse, KnotenachsenVonSuperelementen) {
  Bohrung lauf;
  Op2 datei;
  // The nodes are spread over tables before and behind the displacements, so the axes of node 3
  // are known only after its displacements have been passed. Node 1 comes twice, first with system
  // 0.
  knoten_anhaengen(datei, 7, 4, 6);
  knoten_anhaengen(datei, 0, 1, 1);
  datei.tabelle("OUGV1   ", wege(false));
  knoten_anhaengen(datei, 7, 1, 3);
  ASSERT_TRUE(lauf.umwandeln(datei)) << umwandlungsmeldung();
  auto zeilen = lauf.zeilen(1, EB_VERSCHIEBUNG);
  // Both nodes stand at 90 degrees, one described behind the displacements and one before them.
  for (const int k : {3, 6}) nahe(zeilen[k], {0, 0.1f, 0}, 1e-6f);
}

TEST(Op2Ergebnisse, WerDieKnotenachsenNichtKennt) {
  Bohrung lauf;
  // A mesh without results, results without nodes, results along both kinds of axes, and nodes
  // that refer to a missing system.
  Op2 nur_netz, ohne_knoten, beides, ohne_system;
  knoten_anhaengen(nur_netz, 7);
  nur_netz.tabelle("GEOM2   ", {{{5959, 59, 1, 1, 1, 1, 4, 5, 0, 0, 0, 0, 0}}});
  ohne_knoten.tabelle("OUGV1   ", wege(false));
  beides.tabelle("BOUGV1  ", wege(true));
  beides.tabelle("OUGV1   ", wege(false));
  knoten_anhaengen(ohne_system, 8);
  ohne_system.tabelle("OUGV1   ", wege(false));
  // Looks for a part of the text, and only if there is a message at all.
  const auto schief = [] {
    return !umwandlungsmeldungen().empty() &&
           umwandlungsmeldung().find("stehen deren Verschiebungen schief") != std::string::npos;
  };

  lauf.schreiben("anderes.inp", "*NODE\n1, 0, 0, 0\n");
  // The open model is now itself a result file with nodes in system 7, and the conversion has to
  // find their axes there.
  lauf.oeffnen("netz.op2", nur_netz.inhalt);
  ASSERT_TRUE(lauf.umwandeln(ohne_knoten)) << umwandlungsmeldung();
  EXPECT_TRUE(umwandlungsmeldungen().empty());
  nahe(lauf.zeilen(1, EB_VERSCHIEBUNG)[3], {0, 0.1f, 0}, 1e-6f);

  for (const auto& [modell, meldung] :
       {std::pair{"gespeichert.kvx", true}, {"geloescht.bdf", true}, {"anderes.inp", false}, {"", false}}) {
    // Changes just the record, not the model in memory. The first two files were never written and
    // have to bring the warning; anderes.inp exists, has no such axes and must not.
    record_setzen(korvex_geometriedatei(), *modell ? (lauf.ordner / modell).string() : "");
    ASSERT_TRUE(lauf.umwandeln(ohne_knoten));
    EXPECT_EQ(schief(), meldung) << modell;
    // The table along the axes of the model needs no axes of nodes, so the result is right and
    // without a message whatever the record names.
    ASSERT_TRUE(lauf.umwandeln(beides));
    EXPECT_TRUE(umwandlungsmeldungen().empty()) << modell;
    nahe(lauf.zeilen(1, EB_VERSCHIEBUNG)[3], {0, 0.1f, 0}, 1e-6f, modell);
  }
  // Converts all the same, but the reference to system 8 can't be resolved and has to be told.
  ASSERT_TRUE(lauf.umwandeln(ohne_system));
  EXPECT_EQ(umwandlungsmeldung(), "die Ergebnisdatei ist nicht ganz lesbar, gezeigt wird der Rest: ");
}

// Strains in a table with the name of stresses; a table for each design of an optimization, or for each superelement.
TEST(Op2Ergebnisse, WelcheTabelleDieSpannungenHat) {
  Bohrung lauf;
  const auto richtige = spannungen({{2, 100}, {1, 40}});
  const auto dehnungen = spannungen({{1, 5e-4f}, {2, 6e-4f}}, 10);
  // In each case element 1 has to end with 40 and element 2 with 100: strains are passed over
  // wherever they stand, a later table replaces the elements it holds, and elements of different
  // tables add up.
  const std::vector<std::vector<std::vector<Woerter>>> faelle[] = {
      {dehnungen, richtige},
      {richtige, dehnungen},
      {spannungen({{1, 70}, {2, 30}}), richtige},
      {spannungen({{1, 70}, {2, 30}}), spannungen({{2, 100}}), spannungen({{1, 40}})},
      {spannungen({{1, 40}}), spannungen({{2, 100}})},
      {spannungen({{1, 40}, {2, 100}}, 0, true)},
  };
  for (const auto& tabellen : faelle) {
    // The distance from the start of the array is the index of the case.
    SCOPED_TRACE(&tabellen - faelle);
    Op2 datei;
    for (const auto& saetze : tabellen) datei.tabelle("OES1X1  ", saetze);
    ASSERT_TRUE(lauf.umwandeln(datei)) << umwandlungsmeldung();
    EXPECT_TRUE(umwandlungsmeldungen().empty());
    // The titles are compared from their start, so the first one doesn't match the lower faces as
    // well.
    for (const auto& [titel, seite] : {std::pair{"Spannungen", 1.f}, {"Unterspannungen", -1.f}}) {
      const auto elemente = lauf.zeilen(1, EB_ELEMENTSPANNUNG, titel);
      ASSERT_EQ(elemente.size(), 2u);
      for (const auto& [nummer, s] : elemente)  // the trace doesn't depend on axes
        EXPECT_NEAR(s[0] + s[1], seite * (nummer == 1 ? 40 : 100), 1e-3) << nummer;
    }
  }
}

// A nonlinear run: element 1 stayed linear, and element 2 is in both tables or in its own alone. Its kind of element may have a
// number of its own there.
TEST(Op2Ergebnisse, LinearUndNichtlinear) {
  Fremdlauf lauf("zwei.inp");
  // The linear entry has 4 words and nine blocks of 21, 193 in all; the nonlinear one has 2 words
  // and nine blocks of 16, 146 in all.
  const auto tabelle = [](const std::vector<int>& elemente, bool linear, float spannung) {
    Woerter w;
    for (const int e : elemente) {
      w.insert(w.end(), {10 * e + 1, linear ? 0 : Op2::text("GRID    ")[0]});
      if (linear) w.insert(w.end(), {Op2::text("CEN/    ")[0], 8});
      for (int i = 0; i <= 8; ++i)
        werte_anhaengen(w, i ? knotennummer_lesen(elementknoten_lesen(e)[i]) : 0, linear ? 20 : 15, {{1, spannung}});
    }
    return std::vector<std::vector<Woerter>>{{ident(STATIK, 5, linear ? 67 : 93, 1, 1, linear ? 193 : 146)}, {w}};
  };
  for (const auto& [in_beiden, eigene_art] : {std::pair{false, true}, {true, true}, {false, false}, {true, false}}) {
    Op2 datei;
    // Without a number of its own, the element comes with type 67 and the linear layout even in
    // the nonlinear table.
    datei.tabelle("OESNLXR ", tabelle({2}, !eigene_art, 300));
    // The 7 must not appear in any result; it would show that this table was taken for the one
    // with the stresses.
    datei.tabelle("OESNO1  ", tabelle({2}, false, 7));
    datei.tabelle("OES1X1  ", tabelle(in_beiden ? std::vector{1, 2} : std::vector{1}, true, 100));
    lauf.schreiben("zwei.op2", datei.inhalt);
    ASSERT_TRUE(lauf.umwandeln("zwei.op2")) << umwandlungsmeldung();
    EXPECT_TRUE(umwandlungsmeldungen().empty());
    auto elemente = lauf.zeilen(1, EB_ELEMENTSPANNUNG);
    nahe(elemente[1], {100}, 0);
    // The linear table wins with 100 where it holds element 2, otherwise the 300 of the nonlinear
    // one counts.
    nahe(elemente[2], {in_beiden ? 100.f : 300.f}, 0);
  }
}

// A solid names the system of its stresses. The x axis of this one is the y axis of the model.
TEST(Op2Ergebnisse, KoerperInIhrerFaserrichtung) {
  Fremdlauf lauf("wuerfel.inp");
  const auto f = [](float x) { return float2integer(x); };
  // The x axis of system 4 is y of the model and its y axis is -x. So 100 moves to yy and 20 to
  // xx, the shear xy turns from 5 to -5, xz = 3 becomes yz, and yz = 2 becomes xz = -2. System 9
  // is missing, and the stresses stay as they are.
  for (const auto& [system, soll] :
       {std::pair<int, std::vector<float>>{0, {100, 20, 7, 5, 3, 2}}, {4, {20, 100, 7, -5, -2, 3}}, {9, {100, 20, 7, 5, 3, 2}}}) {
    // The second word of the entry names the system.
    Woerter w = {10 * elementnummer_lesen(1) + 1, system, Op2::text("CEN/    ")[0], 8};
    for (int i = 0; i <= 8; ++i)
      werte_anhaengen(w, i ? knotennummer_lesen(elementknoten_lesen(1)[i]) : 0, 20,
                      {{1, 100}, {9, 20}, {15, 7}, {2, 5}, {16, 3}, {10, 2}});
    Op2 datei;
    datei.tabelle("GEOM1   ",
                  {{{2101, 21, 8, 4, 1, 1, 0, 0, 0, 0, 0, 0, f(1), 0, f(1), 0}}, {{4501, 45, 1, 1, 0, 0, 0, 0, 0, 0, 0}}});
    datei.tabelle("OES1X1  ", {{ident(STATIK, 5, 67, 1, 1, 193)}, {w}});
    lauf.schreiben("wuerfel.op2", datei.inhalt);
    ASSERT_TRUE(lauf.umwandeln("wuerfel.op2")) << umwandlungsmeldung();
    EXPECT_EQ(umwandlungsmeldungen().empty(), system != 9);  // which the file doesn't have
    for (const int schluessel : {EB_KNOTENSPANNUNG, EB_ELEMENTSPANNUNG})
      for (const auto& [nummer, s] : lauf.zeilen(1, schluessel)) nahe(s, soll, 1e-4f, std::to_string(nummer));
  }
}

// Rows of another order or width are not taken for displacements.
TEST(Op2Ergebnisse, UnbekannteTabellenWerdenGenannt) {
  Fremdlauf lauf("platte.inp");
  // Either the code or the width differs from what displacements have, and each alone has to be
  // enough to refuse the table.
  for (const auto& [code, breite] : {std::pair{2001, 8}, std::pair{1001, 14}}) {
    Op2 datei;
    datei.tabelle("OUGV1   ", {{ident(ZEITVERLAUF, code, 0, 1, 0, breite)}, {verschiebungen(0)}});
    lauf.schreiben("platte.op2", datei.inhalt);
    EXPECT_FALSE(lauf.umwandeln("platte.op2")) << code;
    EXPECT_EQ(umwandlungsmeldung(), "die Ergebnisdatei ist nicht lesbar: ");
  }
}

TEST(Op2Ergebnisse, BeschaedigteDateien) {
  Fremdlauf lauf("platte.inp");
  Woerter eintraege;
  platte_anhaengen(eintraege, 1, 100, {1, 2, 5, 4});
  Op2 datei;
  datei.tabelle("OUGV1   ",
                {{ident(STATIK, 1, 0, 1, 1, 8)}, {verschiebungen(0)}, {ident(STATIK, 1, 0, 2, 1, 8)}, {verschiebungen(0)}});
  datei.tabelle("OES1X1  ", {{ident(STATIK, 5, 144, 1, 1, 87)}, {eintraege}});
  // A fixed seed, so that a failure comes again with the same bytes.
  std::mt19937 zufall(1);
  for (std::size_t i = 0; i < 50; ++i) {
    // A fresh copy in each pass, so one byte at most is wrong. It may lie where it does no harm,
    // so the result isn't checked.
    std::string kaputt = datei.inhalt;
    kaputt[zufall() % kaputt.size()] = static_cast<char>(zufall());
    lauf.schreiben("zufall.op2", kaputt);
    lauf.umwandeln("zufall.op2");
    // Even the last pass lacks a fiftieth of the file, so a message is due every time.
    lauf.schreiben("kurz.op2", datei.inhalt.substr(0, i * datei.inhalt.size() / 50));
    lauf.umwandeln("kurz.op2");
    EXPECT_NE(umwandlungsmeldung(), "") << i;
  }
  // Belongs to the last cut, which hits the stresses at the end of the file.
  EXPECT_EQ(lauf.bloecke().size(), 2u);  // the displacements of both subcases are complete
}
