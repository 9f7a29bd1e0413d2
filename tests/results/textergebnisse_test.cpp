// Text files of PERMAS and Adams, and the components that RecurDyn writes one by one.
#include <random>

#include "results/fremdlauf.h"

using namespace korvex;

namespace {

// Each number has a space or a continuation mark before it, so the text can be appended directly
// to a node or element number. Three values with je_zeile = 2 become two on the first line and one
// behind "&".
std::string zahlen(const std::vector<float>& werte, std::size_t je_zeile = 100) {
  std::string text;
  for (std::size_t i = 0; i < werte.size(); ++i) text += (i && i % je_zeile == 0 ? "\n&  " : " ") + std::to_string(werte[i]);
  return text + "\n";
}

std::vector<float> pruefzeile(int anzahl) {  // xx, yy, zz, xy, yz, xz
  const std::vector<float>& s = pruefspannung;
  std::vector<float> werte;
  // The last two indices are swapped because pruefspannung holds xz before yz, while both text
  // formats expect yz first.
  for (int i = 0; i < anzahl; ++i)
    for (const std::size_t k : {0, 1, 2, 3, 5, 4}) werte.push_back(s[k]);
  return werte;
}

std::string permas_koerper(bool an_knoten) {
  // The first block spreads the six values of node 13 over two lines and is followed by a comment
  // line. The second gives one value of six; the test expects zeros for the rest.
  std::string text =
      "$DATA DISP\n& LPAT = 1\n& NCOL = 6\n 13 1.5 2 3 0 0\n& 0.25\n! comment\n$DATA DISP\n& TIME = 0.25\n& NCOL = 6\n13 7\n";
  for (int e = 1; e <= element_anzahl(); ++e) {
    const int knoten = elementknoten_lesen(e)[0];
    // These blocks end their lines with a carriage return, unlike the others. With 19 values to a
    // line the breaks fall within the six components of a node, so a reader can't take a line for
    // a node.
    text += "$DATA X_ELSTRESS\r\n& LPAT = 1\r\n& NCOL = " + std::to_string(6 * knoten) + "\r\n& ELTYPE = X\r\n" +
            std::to_string(elementnummer_lesen(e)) + zahlen(pruefzeile(knoten), 19);
  }
  if (an_knoten) text += "$DATA NPSTRESS\n& LPAT = 1\n& NCOL = 6\n13" + zahlen(pruefzeile(1));
  return text + "$END\n";
}

// Builds the bytes of a binary result file: 36 bytes of head, then one record for each component
// of each load case, appended to inhalt in the order of the calls.
struct Srd {
  std::string inhalt = std::string(36, 'k');

  void breit(std::string text, std::size_t laenge) {
    // Pads with zeros, or cuts, to a fixed number of characters; each then takes two bytes. "SX"
    // with a length of 4 becomes S, 0, X, 0 and four more zeros.
    text.resize(laenge, '\0');
    for (const char c : text) inhalt += {c, '\0'};
  }
  template <class T>
  void komponente(const char* name, int lastfall, const std::vector<T>& werte) {
    // A record is 16 bytes of filler, the name in 512 bytes, the length of the text and the text,
    // then the length of the values and the values.
    inhalt += std::string(16, 'x');
    breit(name, 256);
    const std::string text = "Case \"" + std::to_string(lastfall) + "\" nodes \"" + std::to_string(werte.size()) + "\"";
    // Both lengths count bytes, not characters or values, hence the factor 2 for the text. For 14
    // nodes the values take 56 bytes as floats and 112 as doubles.
    const int laengen[] = {static_cast<int>(2 * text.size()), static_cast<int>(sizeof(T) * werte.size())};
    inhalt.append(reinterpret_cast<const char*>(&laengen[0]), 4);
    breit(text, text.size());
    inhalt.append(reinterpret_cast<const char*>(&laengen[1]), 4);
    inhalt.append(reinterpret_cast<const char*>(werte.data()), sizeof(T) * werte.size());
  }
  void lastfall(int nummer, const std::vector<float>& s) {  // xx, yy, zz, xy, xz, yz; doubles and floats
    constexpr const char* namen[] = {"SX", "SY", "SZ", "SXY", "SZX", "SYZ"};
    const std::size_t knoten = static_cast<std::size_t>(knoten_anzahl());
    for (std::size_t i = 0; i < 6; ++i) {
      const std::string name = std::string("FE_POST_STRESS_") + namen[i];
      // Components with an odd index go out as doubles and the others as floats, so one load case
      // covers both widths. Every node gets the same value.
      if (i % 2)
        komponente(name.c_str(), nummer, std::vector<double>(knoten, static_cast<double>(s[i])));
      else
        komponente(name.c_str(), nummer, std::vector<float>(knoten, s[i]));
    }
  }
};

// The second load case has no description, which lets the Adams test see that its number takes the
// place of a name.
const char adamskopf[] =
    "#Number of load cases = 2\nLoad case number = 1\nDescription = Volllast\nLoad case number = 2\n"
    "# ------------------- Stress Information\n";

}  // namespace

TEST(PermasErgebnisse, ElementeUndKnoten) {
  Fremdlauf lauf("koerper.inp");
  for (const bool an_knoten : {false, true}) {
    lauf.schreiben("koerper.post", permas_koerper(an_knoten));
    ASSERT_TRUE(lauf.umwandeln("koerper.post")) << umwandlungsmeldung();
    EXPECT_EQ(lauf.bof, lauf.ordner / "koerper.bof");
    EXPECT_EQ(lauf.bloecke().front().name, "LPAT=1");
    EXPECT_EQ(lauf.bloecke().back().name, "0.25");
    EXPECT_EQ(lauf.bloecke().back().zeit, 0.25f);
    nahe(lauf.zeilen(1, EB_VERSCHIEBUNG)[13], {1.5f, 2, 3, 0, 0, 0.25f}, 0);
    nahe(lauf.zeilen(2, EB_VERSCHIEBUNG)[13], {7, 0, 0, 0, 0, 0}, 0);
    for (const auto& [nummer, werte] : lauf.zeilen(1, EB_ELEMENTSPANNUNG)) nahe(werte, pruefspannung, 1e-3f);
    auto knoten = lauf.zeilen(1, EB_KNOTENSPANNUNG);
    nahe(knoten[13], pruefspannung, 1e-3f);
    // Without a nodal block the stresses at nodes come from the elements, so node 14 has some too.
    // With one, only node 13 is in the result.
    EXPECT_EQ(knoten.contains(14), !an_knoten);  // the file has one node
  }
}

// Two materials side by side: their joint has the larger stress.
TEST(PermasErgebnisse, JederWerkstoffHatSeineSpannung) {
  Fremdlauf lauf("zwei.inp");
  std::string text;
  for (const int e : {1, 2}) {
    // 20 nodes with 6 components each; the loop below sets only xx.
    std::vector<float> werte(120);
    for (std::size_t i = 0; i < werte.size(); i += 6) werte[i] = e == 1 ? 100 : -50;
    text += "$DATA X_ELSTRESS\n& LPAT = 1\n& NCOL = 120\n& ELTYPE = HEXE20\n" + std::to_string(e) + zahlen(werte);
  }
  lauf.schreiben("zwei.post", text + "$END\n");
  ASSERT_TRUE(lauf.umwandeln("zwei.post")) << umwandlungsmeldung();
  const auto knoten = lauf.zeilen(1, EB_KNOTENSPANNUNG);
  // Two elements of 20 nodes that share a face of 8 make 20 + 20 - 8 = 32.
  EXPECT_EQ(knoten.size(), 32u);
  // The shared nodes at x = 10 must show 100, not the mean of 25.
  for (const auto& [nummer, s] : knoten)
    nahe(s, {knotenkoordinaten(nummer)[0] <= 10 ? 100.f : -50.f, 0, 0, 0, 0, 0}, 0, std::to_string(nummer));
}

// Ways and stresses of the sheets, and which load cases they are of. Each fourth block is one of its own for the solid.
TEST(PermasErgebnisse, FaelleHabenEineZahl) {
  enum { WEGE, SPANNUNGEN };
  struct Blockangabe {
    int art;
    const char* kopf;
    float wert;
  };
  // Each entry lists the blocks in file order and the load cases they must become. Times in
  // different spellings are one case, and 86400.001 and 86400.002 are two although a float can't
  // tell them apart, its steps there being about 0.008. Equal frequencies are two modes, told
  // apart only by the repetition of their blocks. When time goes back to 0, the later way 3
  // replaces the 1 of the first case.
  const struct {
    std::vector<Blockangabe> bloecke;
    std::vector<std::pair<float, float>> faelle;  // way and stress
  } dateien[] = {
      {{{WEGE, "TIME = 1.001", 1},
        {SPANNUNGEN, "TIME = 1.0010E+00", 10},
        {WEGE, "TIME = 1.002", 2},
        {SPANNUNGEN, "TIME=+1.002", 20}},
       {{1, 10}, {2, 20}}},
      {{{WEGE, "TIME = 86400.001", 1},
        {WEGE, "TIME = 86400.002", 2},
        {SPANNUNGEN, "TIME = 86400.002", 20},
        {SPANNUNGEN, "TIME = 86400.001", 10}},
       {{1, 10}, {2, 20}}},
      {{{WEGE, "TIME = 0.333333", 1},  // which stresses tell with fewer digits
        {WEGE, "TIME = 0.333353", 2},
        {SPANNUNGEN, "TIME = 3.3333E-01", 10},
        {SPANNUNGEN, "TIME = 3.3335E-01", 20}},
       {{1, 10}, {2, 20}}},
      {{{WEGE, "TIME = 0", 1}, {WEGE, "TIME = 1", 2}, {WEGE, "TIME = 0", 3}}, {{3, 0}, {2, 0}}},  // begins again
      {{{WEGE, "FREQUENCY = 50", 1},
        {SPANNUNGEN, "FREQUENCY = 50", 10},
        {WEGE, "FREQUENCY = 50", 2},
        {SPANNUNGEN, "FREQUENCY = 50", 20}},
       {{1, 10}, {2, 20}}},
      {{{WEGE, "FREQUENCY = 50", 1},
        {WEGE, "FREQUENCY = 50", 2},
        {SPANNUNGEN, "FREQUENCY = 50", 10},
        {SPANNUNGEN, "FREQUENCY = 50", 20}},
       {{1, 10}, {2, 20}}},
  };
  Fremdlauf lauf("blech_klotz.inp");
  for (const auto& d : dateien) {
    SCOPED_TRACE(&d - dateien);
    std::string text;
    for (const auto& [art, kopf, wert] : d.bloecke)
      for (const bool klotz : {false, true}) {  // the solid has blocks of its own
        const std::string anfang = std::string("& ") + kopf + "\n& NCOL = ";
        if (art == WEGE) {
          text += "$DATA DISP\n" + anfang + "6\n";
          for (const int k : klotz ? std::vector{28, 21} : std::vector{14, 5})
            text += std::to_string(k) + zahlen({wert, 0, 0, 0, 0, 0});
          continue;
        }
        std::vector<float> werte(48);
        for (std::size_t i = 0; i < werte.size(); i += 6) werte[i] = wert;
        text += "$DATA X_ELSTRESS\n" + anfang + "48\n& ELTYPE = X\n";
        for (const int e : klotz ? std::vector{9} : std::vector{7, 3}) text += std::to_string(e) + zahlen(werte, 12);
      }
    lauf.schreiben("blech_klotz.post", text + "$FIN\n");
    ASSERT_TRUE(lauf.umwandeln("blech_klotz.post")) << umwandlungsmeldung();
    EXPECT_TRUE(umwandlungsmeldungen().empty()) << umwandlungsmeldung();
    // The number of the last block shows that no case was split or added.
    EXPECT_EQ(lauf.bloecke().back().lastfall, std::ssize(d.faelle));
    for (int fall = 1; fall <= std::ssize(d.faelle); ++fall) {
      const auto [weg, spannung] = d.faelle[static_cast<std::size_t>(fall) - 1];
      auto wege = lauf.zeilen(fall, EB_VERSCHIEBUNG), spannungen = lauf.zeilen(fall, EB_KNOTENSPANNUNG);
      // Node 5 belongs to the sheets and 21 to the solid, so both blocks of a pair are checked.
      for (const int k : {5, 21}) {
        nahe(wege[k], {weg, 0, 0}, 0);
        // A 0 in the table stands for a case without stresses, where there is nothing to compare.
        if (spannung != 0) nahe(spannungen[k], {spannung, 0, 0}, 0);
      }
    }
  }
}

// Two sheets, each with a block of its own, and both begin with a node that they share: still two modes.
TEST(PermasErgebnisse, TeileMitGemeinsamemErstenKnoten) {
  Fremdlauf lauf("blech_klotz.inp");
  const auto block = [](const char* art, const std::vector<int>& knoten, float wert) {
    std::string text = std::string("$DATA ") + art + "\n& FREQUENCY = 50\n& NCOL = 6\n";
    for (const int k : knoten) text += std::to_string(k) + zahlen({wert, 0, 0, 0, 0, 0});
    return text;
  };
  const auto wege = [&](float wert) { return block("DISP", {11, 12, 13, 14, 5, 6}, wert); };
  // Both blocks begin with node 12, but the second goes on with node 5, which the first lacks. The
  // repeated first node alone must therefore not count as the start of a new mode.
  const auto spannungen = [&](float wert) { return block("NPSTRESS", {12, 11}, wert) + block("NPSTRESS", {12, 5}, wert); };
  // First each mode has its ways and stresses together, then all ways come before all stresses.
  // The first ways belong to the first stresses in both orders.
  for (const std::string& text :
       {wege(1) + spannungen(10) + wege(2) + spannungen(20), wege(1) + wege(2) + spannungen(10) + spannungen(20)}) {
    lauf.schreiben("blech_klotz.post", text + "$FIN\n");
    ASSERT_TRUE(lauf.umwandeln("blech_klotz.post")) << umwandlungsmeldung();
    EXPECT_EQ(lauf.bloecke().back().lastfall, 2);
    for (const int fall : {1, 2}) {
      const float wert = static_cast<float>(fall);
      nahe(lauf.zeilen(fall, EB_VERSCHIEBUNG)[12], {wert, 0, 0}, 0);
      for (const int k : {11, 12, 5}) nahe(lauf.zeilen(fall, EB_KNOTENSPANNUNG)[k], {10 * wert, 0, 0}, 0);
    }
  }
}

// Two parts give their stresses at the nodes that they share, one of them with a node that isn't a number; an element has too
// few.
TEST(PermasErgebnisse, WasNichtPasstWirdGesagt) {
  Fremdlauf lauf("blech_klotz.inp");
  const std::string knoten = "$DATA NPSTRESS\n& TIME = 1\n& NCOL = 6\n12" + zahlen({7, 0, 0, 0, 0, 0}),
                    element = "$DATA X_ELSTRESS\n& TIME = 1\n& NCOL = 48\n& ELTYPE = X\n7";
  // Input that doesn't fit leads to a message, not to a failed conversion, and what was readable
  // remains: node 12 has 7 in every case. The second entry has 36 values where 48 are announced.
  // The last one loses its line end and the final digit, so the file stops within a number.
  const struct {
    std::string text;
    bool meldung;
  } faelle[] = {{"$DATA NPSTRESS\n& TIME = 1\n& NCOL = 6\n12 3 0 0 0 0 0\n" + knoten + "$FIN\n", false},
                {knoten + element + zahlen(std::vector<float>(36, 1)) + "$FIN\n", true},
                {knoten + "13 ******* 0 0 0 0 0\n$FIN\n", true},
                {knoten, false},  // nothing has to follow the last block
                {knoten.substr(0, knoten.size() - 2), true}};
  for (const auto& f : faelle) {
    SCOPED_TRACE(&f - faelle);
    lauf.schreiben("blech_klotz.post", f.text);
    ASSERT_TRUE(lauf.umwandeln("blech_klotz.post")) << umwandlungsmeldung();
    EXPECT_EQ(!umwandlungsmeldungen().empty(), f.meldung);
    EXPECT_EQ(lauf.bloecke().back().lastfall, 1);
    nahe(lauf.zeilen(1, EB_KNOTENSPANNUNG)[12], {7, 0, 0}, 0);
  }
}

TEST(AdamsErgebnisse, FaelleMitNamen) {
  Fremdlauf lauf("koerper.inp");
  // Each node is followed by one line for each load case, and the number -1 ends the list. The
  // lines of node 999 have a single value each, and no message is expected for them.
  lauf.schreiben("koerper.asc",
                 adamskopf + ("Node ID = 999\n1\n2\nNode ID = 13\n" + zahlen(pruefzeile(1))) + "1 2 3 4 5 6\nNode ID = -1\n");
  ASSERT_TRUE(lauf.umwandeln("koerper.asc")) << umwandlungsmeldung();
  EXPECT_EQ(umwandlungsmeldung(), "");
  nahe(lauf.zeilen(1, EB_KNOTENSPANNUNG)[13], pruefspannung, 1e-3f);
  // The file has yz before xz, so the last two values change places on the way in.
  nahe(lauf.zeilen(2, EB_KNOTENSPANNUNG)[13], {1, 2, 3, 4, 6, 5}, 0);
  EXPECT_EQ(lauf.bloecke().front().name, "Volllast");
  EXPECT_EQ(lauf.bloecke().back().name, "2");

  // The list of load case names is written to the file named in this record, so it is pointed into
  // the folder of the test and reset at the end.
  record_setzen(korvex_geometriedatei(), (lauf.ordner / "liste.txt").string());
  std::string pfad = lauf.ordner / "koerper.asc";
  adams_ergebnislastfallname_in_bof_datei(pfad);
  EXPECT_EQ(dateiinhalt(lauf.ordner / "liste.txt"),
            "   <Lastfall Nummer=\"1\" Name=\"Volllast\"/>\n   <Lastfall Nummer=\"2\" Name=\"2\"/>\n");
  record_setzen(korvex_geometriedatei(), "");
}

TEST(RecurdynErgebnisse, LetzterLastfallUndSchalenInIhrerFlaeche) {
  Fremdlauf lauf("koerper.inp");
  Srd koerper;
  // The numbers 3 and 5 have a gap and must be kept as they are, not counted anew.
  koerper.lastfall(3, pruefspannung);
  koerper.lastfall(5, {1, 2, 3, 4, 5, 6});
  lauf.schreiben("koerper.srd", koerper.inhalt);
  ASSERT_TRUE(lauf.umwandeln("koerper.srd")) << umwandlungsmeldung();
  for (const auto& [nummer, werte] : lauf.zeilen(3, EB_KNOTENSPANNUNG)) nahe(werte, pruefspannung, 1e-3f);
  nahe(lauf.zeilen(5, EB_KNOTENSPANNUNG)[1], {1, 2, 3, 4, 5, 6}, 0);

  Fremdlauf platte("platte.inp");
  // The coordinates belong to the model loaded last, so the swap has to come after platte is
  // created and before its conversion.
  for (int k = 1; k <= knoten_anzahl(); ++k) std::swap(knotenkoordinaten(k)[0], knotenkoordinaten(k)[2]);  // into the y-z plane
  Srd schale;
  // zz = 100 becomes the first stress in the plane of the shell, yy = 20 the second and yz = 5 the
  // shear.
  schale.lastfall(1, {0, 20, 100, 0, 0, 5});
  platte.schreiben("platte.srd", schale.inhalt);
  ASSERT_TRUE(platte.umwandeln("platte.srd")) << umwandlungsmeldung();
  // Its x axis is z, and its y axis y or against it.
  for (const char* titel : {"Unterspannungen", "Spannungen"}) {
    std::vector<float> s = platte.zeilen(1, EB_KNOTENSPANNUNG, titel)[2];
    // Looking up a node that is missing would give an empty vector, and s[3] below would then
    // reach past its end.
    ASSERT_EQ(s.size(), 6u);
    // The direction of the y axis is left open, and turning it round changes only the sign of the
    // shear.
    s[3] = std::abs(s[3]);
    nahe(s, {100, 20, 0, 5, 0, 0}, 1e-4f);
  }
}

// The file has no numbers of nodes: only their count can tell that it belongs to another model.
TEST(RecurdynErgebnisse, KnotenzahlWirdVerglichen) {
  Fremdlauf lauf("blech_klotz.inp");
  const float neben_dem_modell[] = {99, 0, 0};
  knoten_schreiben(99, neben_dem_modell);  // a reference, behind the 14 nodes of the elements
  // 15 values fit all nodes and 14 fit those of the elements, so neither gives a message. 13 and
  // 16 fit nothing, and with five components SZX is absent.
  for (const auto& [werte, komponenten, meldungen] : {std::tuple{15, 6, 0}, {14, 6, 0}, {13, 6, 1}, {16, 6, 1}, {14, 5, 1}}) {
    SCOPED_TRACE(werte);
    Srd srd;
    constexpr const char* namen[] = {"SX", "SY", "SZ", "SXY", "SYZ", "SZX"};
    for (int i = 0; i < komponenten; ++i) {
      std::vector<float> s(static_cast<std::size_t>(werte));
      // SX counts up from 1 and so shows which place a node was given. In ascending order 5, 6,
      // 11, 12, 13, 14 come before 21, which makes it the seventh; node 99 comes behind them and
      // shifts nothing.
      for (std::size_t k = 0; i == 0 && k < s.size(); ++k) s[k] = static_cast<float>(k + 1);
      srd.komponente((std::string("FE_POST_STRESS_") + namen[i]).c_str(), 1, s);
    }
    lauf.schreiben("blech_klotz.srd", srd.inhalt);
    ASSERT_TRUE(lauf.umwandeln("blech_klotz.srd")) << umwandlungsmeldung();
    EXPECT_EQ(std::ssize(umwandlungsmeldungen()), meldungen);
    nahe(lauf.zeilen(1, EB_KNOTENSPANNUNG)[21], {7, 0, 0, 0, 0, 0}, 0);
  }
}

TEST(Textergebnisse, BeschaedigteDateien) {
  Fremdlauf lauf("koerper.inp");
  Srd srd;
  srd.lastfall(1, pruefspannung);
  const std::pair<const char*, std::string> dateien[] = {
      {"k.post", permas_koerper(true)}, {"k.asc", adamskopf + ("Node ID = 13\n" + zahlen(pruefzeile(1)))}, {"k.srd", srd.inhalt}};
  // The fixed seed makes a failure repeatable.
  std::mt19937 zufall(1);
  for (const auto& [name, inhalt] : dateien)
    for (std::size_t i = 0; i < 50; ++i) {
      std::string kaputt = inhalt;
      kaputt[zufall() % kaputt.size()] = static_cast<char>(zufall());
      lauf.schreiben(name, kaputt);
      // One changed byte may still leave a valid file, so the result is not checked; the
      // conversion only has to return.
      lauf.umwandeln(name);
      // Cuts the file at steps of a fiftieth, from empty to 49 / 50 of its length. A shortened
      // file may convert or fail, but a failure needs a message.
      lauf.schreiben(name, inhalt.substr(0, i * inhalt.size() / 50));
      EXPECT_TRUE(lauf.umwandeln(name) || !umwandlungsmeldung().empty()) << name << i;
    }
}
