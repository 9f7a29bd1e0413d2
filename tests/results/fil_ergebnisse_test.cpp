/*
 * Builds binary Abaqus result files word by word, has them converted for a loaded model and checks
 * the blocks that come out. Within an increment a head record (1) names element, point and place,
 * and the stress record (11) behind it belongs to that head, so their order matters. Displacements
 * (101) carry their node number themselves. Other tests take a prepared file, read the model
 * itself out of such a file, or damage the bytes.
 */
#include <random>

#include "formats/abaqus.h"
#include "results/fremdlauf.h"

using namespace korvex;

namespace {

// Records of words of eight bytes, in blocks of a few words so that all of them run across.
struct Fil {
  std::string woerter;

  void ganz(long long w) { woerter.append(reinterpret_cast<const char*>(&w), 8); }
  void gleit(double w) { woerter.append(reinterpret_cast<const char*>(&w), 8); }
  // The first word is the length of the record in words and counts itself and the kind. One node
  // number with three values gives 2 + 1 + 3 = 6.
  void satz(int art, const std::vector<int>& zahlen, const std::vector<double>& werte = {}) {
    ganz(static_cast<long long>(2 + zahlen.size() + werte.size()));
    ganz(art);
    for (const int z : zahlen) ganz(z);
    for (const double w : werte) gleit(w);
  }
  // Nine words: length, kind, time, four unused here, then step and increment.
  void inkrement(double zeit, int schritt, int nummer) {
    ganz(9);
    ganz(2000);
    gleit(zeit);
    for (int i = 0; i < 4; ++i) ganz(0);
    ganz(schritt);
    ganz(nummer);
  }
  void element(int nummer, const char* typ, const std::vector<int>& knoten) {
    ganz(static_cast<long long>(4 + knoten.size()));
    ganz(1900);
    ganz(nummer);
    // Takes eight bytes whatever the name, so shorter names must be padded with blanks.
    woerter.append(typ, 8);
    for (const int k : knoten) ganz(k);
  }
  std::string datei() const {
    constexpr std::size_t block = 7 * 8;
    std::string inhalt;
    // Blocks hold seven words and take no notice of where records end, so the nine words of an
    // increment head always run across. The last block may be shorter. Each has its length in
    // bytes as four bytes before and behind it.
    for (std::size_t i = 0; i < woerter.size(); i += block) {
      const std::string teil = woerter.substr(i, block);
      const int laenge = static_cast<int>(teil.size());
      const std::string rahmen(reinterpret_cast<const char*>(&laenge), 4);
      inhalt += rahmen + teil + rahmen;
    }
    return inhalt;
  }
};

}  // namespace

TEST(FilErgebnisse, InkrementeUndStoerungsschritt) {
  Fremdlauf lauf("platte.inp");
  Fil fil;
  struct {
    double zeit;
    int schritt, inkrement;
  } inkremente[] = {{0.1, 1, 1}, {0.5, 1, 2}, {1, 1, 3}, {1, 2, 1}, {1, 3, 1}, {1, 3, 2}};  // the last two: modes
  double weg = 0;
  for (const auto& i : inkremente) {
    fil.inkrement(i.zeit, i.schritt, i.inkrement);
    // The displacement counts the increments, so load case n must show n in x.
    fil.satz(101, {3}, {++weg, 0, 0.5});
    fil.satz(2001, {});
  }
  lauf.schreiben("platte.fil", fil.datei());
  ASSERT_TRUE(lauf.umwandeln("platte.fil")) << umwandlungsmeldung();
  EXPECT_EQ(umwandlungsmeldung(), "");
  ASSERT_EQ(lauf.bloecke().size(), 6u);
  for (int fall = 1; fall <= 6; ++fall) nahe(lauf.zeilen(fall, EB_VERSCHIEBUNG)[3], {static_cast<float>(fall), 0, 0.5f}, 0);
  EXPECT_EQ(lauf.bloecke()[3].name, "LASTFALL_4");
  std::vector<float> zeiten;
  for (const Bofblock& b : lauf.bloecke()) zeiten.push_back(b.zeit);
  // From the fourth increment on the time stands still at 1, and the number of the load case takes
  // its place.
  EXPECT_EQ(zeiten, (std::vector<float>{0.1f, 0.5f, 1, 4, 5, 6}));  // modes have none: they are counted
}

// Points 1, 3 and 5 through the thickness at two integration points: the lowest and the highest are the faces.
TEST(FilErgebnisse, FlaechenEinerSchale) {
  Fremdlauf lauf("platte.inp");
  Fil fil;
  fil.inkrement(1, 1, 1);
  for (const int integrationspunkt : {1, 2})
    for (const int punkt : {1, 3, 5}) {
      fil.satz(1, {2, integrationspunkt, punkt, 0});
      // Point 1 gives 201 and 202 at the two integration points, point 5 gives -199 and -198. The
      // means are 201.5 and -198.5. Point 3 must not enter.
      fil.satz(11, {}, {100. * (3 - punkt) + integrationspunkt, 20. * (3 - punkt), 5});
    }
  lauf.schreiben("platte.fil", fil.datei());
  ASSERT_TRUE(lauf.umwandeln("platte.fil")) << umwandlungsmeldung();
  // Three stresses in the file become x, y and shear. The zero between them is the stress across
  // the thickness.
  nahe(lauf.zeilen(1, EB_KNOTENSPANNUNG, "Unterspannungen")[3], {201.5f, 40, 0, 5}, 1e-4f);
  nahe(lauf.zeilen(1, EB_KNOTENSPANNUNG, "Spannungen")[3], {-198.5f, -40, 0, 5}, 1e-4f);
  nahe(lauf.zeilen(1, EB_ELEMENTSPANNUNG, "Spannungen")[2], {-198.5f, -40, 0, 5}, 1e-4f);
}

// The same state, given at integration points, in the middle, or at the nodes.
TEST(FilErgebnisse, AlleKoerper) {
  Fremdlauf lauf("koerper.inp");
  const std::vector<double> s(pruefspannung.begin(), pruefspannung.end());
  const std::map<int, int> integrationspunkte = {{4, 1}, {6, 2}, {8, 8}, {10, 4}, {15, 9}, {20, 27}};  // by nodes
  for (const int ort : {0, 1, 2}) {
    Fil fil;
    fil.inkrement(1, 1, 1);
    for (int e = 1; e <= element_anzahl(); ++e) {
      const int* knoten = elementknoten_lesen(e);
      // Entry 0 of the node list is the count, the nodes follow from 1. At place 2 the head
      // carries the node's number instead of a counter.
      for (int i = 1; i <= (ort == 0 ? integrationspunkte.at(knoten[0]) : ort == 1 ? 1 : knoten[0]); ++i) {
        fil.satz(1, {elementnummer_lesen(e), ort == 2 ? knotennummer_lesen(knoten[i]) : i, 0, ort});
        fil.satz(11, {}, s);
      }
    }
    lauf.schreiben("koerper.fil", fil.datei());
    ASSERT_TRUE(lauf.umwandeln("koerper.fil")) << umwandlungsmeldung();
    for (const int schluessel : {EB_KNOTENSPANNUNG, EB_ELEMENTSPANNUNG})
      for (const auto& [nummer, werte] : lauf.zeilen(1, schluessel)) nahe(werte, pruefspannung, 1e-3f, std::to_string(nummer));
  }
}

// 21.1 and 78.9 at the points: the peaks are at the nodes. The partner has always had the mean.
TEST(FilErgebnisse, SpitzenLiegenAnDenKnoten) {
  Fremdlauf lauf("wuerfel.inp");
  lauf.kopieren("punkte.fil");
  for (const bool partner : {false, true}) {
    viewer4tolvare_schreiben(partner);
    const int geschrieben = lauf.umwandeln("punkte.fil");
    // Reset before the assertion, which leaves the test when it fails and would pass the switch on
    // to later tests.
    viewer4tolvare_schreiben(0);
    ASSERT_TRUE(geschrieben) << umwandlungsmeldung();
    for (const auto& [knoten, s] : lauf.zeilen(1, EB_KNOTENSPANNUNG))
      nahe(s, {partner ? 50 : 10 * knotenkoordinaten(knoten)[0], 0, 0, 0, 0, 0}, 1e-3f);
  }
}

// 400 in two sheets and 50 in a block, behind records that hold no stresses of elements. The place is the fourth number of a
// head.
TEST(FilErgebnisse, ErsteStelleMitSpannungen) {
  enum { PUNKTE, MITTE, BEWEHRUNG = 3, GANZES_ELEMENT = 5 };
  constexpr int spannungen = 11, energien = 19, dehnungen = 21;
  const struct {
    int art, ort;                // of the records in front
    std::map<int, int> stellen;  // of the stresses, by element
    bool ohne_klotz;
  } faelle[] = {
      {energien, GANZES_ELEMENT, {{7, PUNKTE}, {3, PUNKTE}, {9, PUNKTE}}, false},
      {dehnungen, PUNKTE, {{7, MITTE}, {3, MITTE}, {9, MITTE}}, false},
      {spannungen, BEWEHRUNG, {{7, PUNKTE}, {3, PUNKTE}, {9, PUNKTE}}, false},
      {energien, GANZES_ELEMENT, {{7, MITTE}, {3, MITTE}, {9, PUNKTE}}, true},
  };
  Fremdlauf lauf("blech_klotz.inp");
  for (const auto& f : faelle)
    for (const bool beide_stellen : {false, true}) {  // all elements have stresses in their middles as well
      // Tens are the case, ones tell whether the middles were added: 31 is the last case with
      // them.
      SCOPED_TRACE(10 * (&f - faelle) + beide_stellen);
      Fil fil;
      fil.inkrement(1, 1, 1);
      for (const int e : {7, 3, 9}) {
        fil.satz(1, {e, 1, 1, f.ort});
        // The 7 must not turn up in any result, nor may these records settle which place is read.
        fil.satz(f.art, {}, {7});
      }
      const auto schreiben = [&fil](int e, int ort) {
        // Only the block at its integration points has eight of them.
        for (int p = 1; p <= (e == 9 && ort == PUNKTE ? 8 : 1); ++p) {
          fil.satz(1, {e, p, 1, ort});
          fil.satz(spannungen, {}, {e == 9 ? 50. : 400.});
        }
      };
      // The map runs by element number, so sheet 3 comes first and the block last. In the fourth
      // case the middle is therefore the first place with stresses, and the block has none there.
      for (const auto& [e, ort] : f.stellen) schreiben(e, ort);
      for (const int e : {7, 3, 9})
        if (beide_stellen) schreiben(e, MITTE);
      lauf.schreiben("blech_klotz.fil", fil.datei());
      ASSERT_TRUE(lauf.umwandeln("blech_klotz.fil")) << umwandlungsmeldung();
      const bool ohne_klotz = f.ohne_klotz && !beide_stellen;
      EXPECT_EQ(!umwandlungsmeldungen().empty(), ohne_klotz);
      const auto zeilen = lauf.zeilen(1, EB_KNOTENSPANNUNG, "Unterspannungen");
      // Six nodes belong to the sheets and eight to the block. If the block is left out there must
      // be a message.
      EXPECT_EQ(zeilen.size(), ohne_klotz ? 6u : 14u);
      for (const auto& [knoten, s] : zeilen) EXPECT_NEAR(s[0], knoten > 20 ? 50 : 400, 1e-3) << knoten;
    }
}

TEST(FilErgebnisse, ModellAusDerDatei) {
  const Fremdlauf lauf;
  Fil fil;
  for (int k = 1; k <= 8; ++k) fil.satz(1901, {k}, {0.00012 * (k & 1), 1. * (k & 2), 1. * (k & 4)});
  fil.element(1, "C3D8I   ", {1, 2, 4, 3, 5, 6, 8, 7});
  fil.element(2, "T3D2    ", {1, 8});
  fil.element(3, "S4RS    ", {1, 2, 4, 3});
  fil.element(4, "UNBEKANN", {1, 2});
  lauf.schreiben("modell.fil", fil.datei());
  // A global hook that the import calls for such files. It is taken back below so that later tests
  // do not find it set.
  abaqus_filkonverter = abaqus_geometrie_aus_ergebnisdatei;
  EXPECT_EQ(modell_importieren(lauf.ordner / "modell.fil"), FORMAT_ABAQUS);
  abaqus_filkonverter = nullptr;
  // The element of unknown type is dropped, the other three stay.
  ASSERT_EQ(element_anzahl(), 3);
  EXPECT_EQ(elementtyp_lesen(1), E_HEXAEDER8);
  EXPECT_EQ(elementtyp_lesen(2), E_STAB);
  EXPECT_EQ(elementtyp_lesen(3), E_VIERECK4_REDUZIERT);
  // A small coordinate must arrive as the nearest float.
  EXPECT_EQ(knotenkoordinaten(1)[0], 0.00012f);
}

TEST(FilErgebnisse, BeschaedigteDateien) {
  Fremdlauf lauf("platte.inp");
  lauf.schreiben("text.fil", "*I 19I 41921A6.14-1  A        A        A        I 10I 11D 1.000000000000000D+01*\n");
  EXPECT_FALSE(lauf.umwandeln("text.fil"));
  EXPECT_EQ(umwandlungsmeldung(), "als Textdatei (ASCII) wird die Ergebnisdatei nicht gelesen: ");
  Fil fil;
  for (const int i : {1, 2, 3}) {
    fil.inkrement(i, 1, i);
    fil.satz(101, {3}, {1, 2, 3});
    fil.satz(1, {2, 1, 1, 0});
    fil.satz(11, {}, {1, 2, 3});
  }
  const std::string inhalt = fil.datei();
  // A fixed seed gives the same damage in every run.
  std::mt19937 zufall(1);
  for (std::size_t i = 0; i < 50; ++i) {
    std::string kaputt = inhalt;
    kaputt[zufall() % kaputt.size()] = static_cast<char>(zufall());
    lauf.schreiben("zufall.fil", kaputt);
    // One changed byte may leave the file readable, so no result is expected here, only that the
    // conversion returns.
    lauf.umwandeln("zufall.fil");
    lauf.schreiben("kurz.fil", inhalt.substr(0, i * inhalt.size() / 50));
    lauf.umwandeln("kurz.fil");
    // Speaks of the shortened file, which was converted last. Even the longest piece lacks its end
    // and must be reported.
    EXPECT_NE(umwandlungsmeldung(), "") << i;
  }
  // The last piece has 705 of 720 bytes and lacks just the final word. Two increments are complete
  // and stay. The third is dropped as a whole, although its displacements were still in the file.
  EXPECT_EQ(lauf.zeilen(2, EB_VERSCHIEBUNG)[3][2], 3);
  EXPECT_TRUE(lauf.zeilen(3, EB_VERSCHIEBUNG).empty());
}
