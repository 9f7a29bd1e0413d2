/*
 * Builds binary result files word by word, converts them and compares the outcome with the
 * stresses and displacements put in. Rst appends records and fills in places, rst_datei assembles
 * a whole file with it, and a callback supplies the stresses of each element. The model must be
 * loaded before rst_datei runs, since the node and element numbers come from it. The tests vary
 * precision, kind of analysis, shell layers and the setting for the partner; others take ready
 * files or damage a valid one.
 */
#include <limits>
#include <random>

#include "results/fremdlauf.h"

using namespace korvex;

namespace {

enum Art { GANZ, EINFACH, DOPPELT };

// Records, addressed by their first word. Places that are known only later are put in with `setzen`.
struct Rst {
  std::vector<int> woerter;

  int ort() const { return static_cast<int>(woerter.size()); }
  // A record is its length, a word for its kind, the data and the length again, so it takes three
  // words more than its data: 100 words at place 0 put the next record at 103. The length counts
  // data words only. The returned place is that of the first length, which is what the file uses
  // as an address.
  int satz(const std::vector<int>& daten, unsigned kennung = 0x80000000u) {
    const int anfang = ort(), laenge = static_cast<int>(daten.size());
    woerter.insert(woerter.end(), {laenge, static_cast<int>(kennung)});
    woerter.insert(woerter.end(), daten.begin(), daten.end());
    woerter.push_back(laenge);
    return anfang;
  }
  // A double takes two words, so the length of such a record is twice the number of values. The
  // kind tells the reader which it is: 0 for doubles, 0x40000000 for floats, against 0x80000000
  // for integers.
  int satz(const std::vector<float>& werte, Art art) {
    std::vector<int> daten(werte.size() * (art == DOPPELT ? 2 : 1));
    for (std::size_t i = 0; i < werte.size(); ++i)
      if (art == DOPPELT)
        double2integer(static_cast<double>(werte[i]), &daten[2 * i]);
      else
        daten[i] = float2integer(werte[i]);
    return satz(daten, art == DOPPELT ? 0u : 0x40000000u);
  }
  // Counts from 0 within the data; the 2 skips the length and the kind.
  void setzen(int satz, int wort, int wert) { woerter[satz + 2 + wort] = wert; }
  std::string datei() const { return {reinterpret_cast<const char*>(woerter.data()), 4 * woerter.size()}; }
};

struct Lastset {
  int schritt;
  float weg;
};

// Every element has `spannungen(element)`. `speicherung`: an option of each kind of shells; none: the file doesn't tell.
template <class Spannungen>
std::string rst_datei(int analyse, const std::vector<Lastset>& sets, Art genauigkeit, Spannungen spannungen,
                      const std::vector<int>& speicherung = {}) {
  // Places in the header and in the index of the sets count from the start of the file. Below that
  // they are relative: displacements and element list to their set, an element to the list, its
  // stresses to the element. A reader that mixes the two lands in a wrong record.
  Rst r;
  r.satz(std::vector<int>(100));
  const int kopf = r.satz(std::vector<int>(80));
  std::vector<int> knoten, elemente, schritte;
  std::vector<float> zeiten;
  for (int k = knoten_anzahl(); k > 0; --k) knoten.push_back(knotennummer_lesen(k));  // not in the order of the model
  for (int e = 1; e <= element_anzahl(); ++e) elemente.push_back(elementnummer_lesen(e));
  for (const Lastset& s : sets) schritte.insert(schritte.end(), {s.schritt, 1, 1});
  r.setzen(kopf, 7, analyse);
  r.setzen(kopf, 8, static_cast<int>(sets.size()));
  r.setzen(kopf, 14, r.satz(knoten));
  r.setzen(kopf, 13, r.satz(elemente));
  for (const Lastset& s : sets) zeiten.push_back(s.weg / 100);
  r.setzen(kopf, 11, r.satz(zeiten, DOPPELT));
  r.setzen(kopf, 12, r.satz(schritte));
  // The sets aren't written yet, so the index starts with zeros and gets each place in the loop.
  const int index = r.satz(std::vector<int>(sets.size()));
  r.setzen(kopf, 10, index);
  for (std::size_t i = 0; i < sets.size(); ++i) {
    const int set = r.satz(std::vector<int>(200));
    r.setzen(index, static_cast<int>(i), set);
    // Three numbers for each node, as the displacements below have them.
    r.setzen(set, 19, 3);
    std::vector<float> wege;
    // The number of the node is part of its displacement, so a mix-up of nodes shows: with a weg
    // of 20, node 4 moves by 24. The third component is the huge number that marks a value as not
    // defined.
    for (const int k : knoten) wege.insert(wege.end(), {sets[i].weg + static_cast<float>(k), 0, 0x1p100f});
    r.setzen(set, 10, r.satz(wege, DOPPELT) - set);
    const int liste = r.satz(std::vector<int>(2 * elemente.size()));
    r.setzen(set, 11, liste - set);
    for (int e = 1; e <= element_anzahl(); ++e) {
      const int anfang = r.satz(std::vector<int>(25));
      r.setzen(anfang, 2, r.satz(spannungen(e), genauigkeit) - anfang);
      // The list has two words for each element; the second stays 0.
      r.setzen(liste, 2 * (e - 1), anfang - liste);
    }
  }
  // Only now is the header told about the kinds of shells; otherwise its word 15 stays 0 and the
  // reader has to work out the blocks by itself. The table of kinds has an absolute place, its
  // entries are relative to the table.
  if (!speicherung.empty()) {
    const int geometrie = r.satz(std::vector<int>(80)), arten = r.satz(std::vector<int>(speicherung.size()));
    r.setzen(kopf, 15, geometrie);
    r.setzen(geometrie, 20, arten);
    for (std::size_t i = 0; i < speicherung.size(); ++i) {
      const int art = r.satz(std::vector<int>(200));
      r.setzen(arten, static_cast<int>(i), art - arten);
      r.setzen(art, 0, static_cast<int>(i) + 1);
      r.setzen(art, 1, 181);
      r.setzen(art, 9, speicherung[i]);
    }
  }
  // The length of the whole file in words, known only after the last record.
  r.setzen(kopf, 9, r.ort());
  return r.datei();
}

std::vector<float> koerperspannungen(int element) {
  // Corners of the six elements in the order of the model. Each corner gets the same stress, with
  // the last two shears exchanged, since the file has them in the other order than pruefspannung.
  constexpr int ecken[] = {4, 6, 8, 4, 6, 8};
  const std::vector<float>& s = pruefspannung;
  std::vector<float> werte;
  for (int i = 0; i < ecken[element - 1]; ++i) werte.insert(werte.end(), {s[0], s[1], s[2], s[3], s[5], s[4]});
  return werte;
}

}  // namespace

TEST(RstErgebnisse, GleicheSpannungenInAllenAusgaben) {
  Fremdlauf lauf("koerper.inp");
  for (const Art genauigkeit : {EINFACH, DOPPELT}) {
    lauf.schreiben("koerper.rst", rst_datei(0, {{1, 0}}, genauigkeit, koerperspannungen));
    ASSERT_TRUE(lauf.umwandeln("koerper.rst")) << umwandlungsmeldung();
    EXPECT_EQ(umwandlungsmeldung(), "");
    // The stress is the same everywhere, so averaging or extrapolating can't hide an exchanged
    // component or a wrong corner count.
    for (const int schluessel : {EB_KNOTENSPANNUNG, EB_ELEMENTSPANNUNG})
      for (const auto& [nummer, werte] : lauf.zeilen(1, schluessel)) nahe(werte, pruefspannung, 1e-3f, std::to_string(nummer));
  }
}

// Layers from below, in the axes of the element: element 2 begins at its second corner and has its x axis along -y.
TEST(RstErgebnisse, FlaechenEinerSchale) {
  Fremdlauf lauf("platte.inp");
  int* knoten = elementknoten_lesen(2);
  // The last corner moves to the front: a, b, c, d becomes d, a, b, c. This turns the axes of the
  // element by a quarter while its place in the model stays.
  std::rotate(knoten + 1, knoten + 4, knoten + 5);
  lauf.schreiben("platte.rst", rst_datei(0, {{1, 0}}, EINFACH, [](int element) {
                   std::vector<float> werte;
                   // The lower side comes first and has the positive sign. Element 2 gives 20, 100
                   // and -5 in its turned axes; a quarter turn exchanges x and y and changes the
                   // sign of the shear, so both elements must end at 100, 20 and 5.
                   for (const float v : {1.f, -1.f})
                     for (int i = 0; i < 4; ++i)
                       werte.insert(werte.end(), {(element == 1 ? 100 : 20) * v, (element == 1 ? 20 : 100) * v, 0,
                                                  (element == 1 ? 5 : -5) * v, 0, 0});
                   return werte;
                 }));
  ASSERT_TRUE(lauf.umwandeln("platte.rst")) << umwandlungsmeldung();
  for (const auto& [nummer, werte] : lauf.zeilen(1, EB_KNOTENSPANNUNG, "Unterspannungen")) nahe(werte, {100, 20, 0, 5}, 1e-4f);
  for (const auto& [nummer, werte] : lauf.zeilen(1, EB_KNOTENSPANNUNG, "Spannungen")) nahe(werte, {-100, -20, 0, -5}, 1e-4f);
}

TEST(RstErgebnisse, LastschritteUndModen) {
  Fremdlauf lauf("platte.inp");
  struct {
    int analyse;
    std::vector<Lastset> sets;
    std::vector<float> wege;
  } faelle[] = {{0, {{1, 10}, {1, 20}, {2, 30}, {2, 40}}, {20, 40}},  // the last substep counts
                {1, {{1, 10}, {1, 20}}, {10, 20}},                    // buckling shapes
                {2, {{1, 10}, {1, 20}, {1, 30}}, {10, 20, 30}},
                {3, {{1, 10}, {1, 20}}, {10, 20}},
                {4, {{1, 10}, {1, 20}, {2, 30}}, {10, 20, 30}}};
  for (const auto& f : faelle) {
    // The stresses are mere zeros, because only displacements are converted. In the first case the
    // sets 10, 20 of step 1 and 30, 40 of step 2 leave 20 and 40; with the other analyses every
    // set stays.
    lauf.schreiben("platte.rst", rst_datei(f.analyse, f.sets, EINFACH, [](int) { return std::vector<float>(48); }));
    ASSERT_TRUE(lauf.umwandeln("platte.rst", UM_VERSCHIEBUNGEN)) << umwandlungsmeldung();
    ASSERT_EQ(lauf.bloecke().size(), f.wege.size());
    for (std::size_t i = 0; i < f.wege.size(); ++i) {
      // The name is the time, a hundredth of weg: 20 gives 0.2. This way of writing it works for
      // whole tens below 100.
      EXPECT_EQ(lauf.bloecke()[i].name, "0." + std::to_string(static_cast<int>(f.wege[i]) / 10));
      EXPECT_EQ(lauf.bloecke()[i].zeit, f.wege[i] / 100);
      nahe(lauf.zeilen(static_cast<int>(i) + 1, EB_VERSCHIEBUNG)[4], {f.wege[i] + 4, 0, 0}, 0);  // 2^100: not defined
    }
  }
}

// Two moments of a motion. The whole part moves by 3 and 1 along x; the nodes at its end have axes of their own.
TEST(RstErgebnisse, ZweiZeitpunkteGepacktOderNicht) {
  Fremdlauf lauf("zwei.inp");
  // The same numbers are expected from both files, so unpacking must not change a value.
  for (const char* datei : {"werte.rst", "gepackt.rst"}) {
    SCOPED_TRACE(datei);
    lauf.kopieren(datei);
    ASSERT_TRUE(lauf.umwandeln(datei)) << umwandlungsmeldung();
    EXPECT_EQ(umwandlungsmeldung(), "");
    ASSERT_EQ(lauf.bloecke().size(), 6u);
    for (const int fall : {1, 2}) {
      // Three blocks belong to each moment, so its last one has index 2 or 5.
      EXPECT_EQ(lauf.bloecke()[3 * fall - 1].name, fall == 1 ? "0.1" : "0.2");
      const auto wege = lauf.zeilen(fall, EB_VERSCHIEBUNG), spannungen = lauf.zeilen(fall, EB_KNOTENSPANNUNG),
                 elemente = lauf.zeilen(fall, EB_ELEMENTSPANNUNG);
      EXPECT_EQ(wege.size(), 32u);
      // A plain shift along x must come out at the turned nodes as well, which needs their
      // displacements brought back from their own axes.
      for (const auto& [nummer, weg] : wege) nahe(weg, {fall == 1 ? 3.f : 1.f, 0, 0, 0, 0, 0}, 1e-6f, std::to_string(nummer));
      const std::vector<float> stahl = {fall == 1 ? 4e9f : 1e9f, 0, 0, 0, 0, 0}, alu = {fall == 1 ? -2e9f : 0, 0, 0, 0, 0, 0};
      nahe(elemente.at(1), stahl, 2e3f);
      nahe(elemente.at(2), alu, 2e3f);
      // Nodes at x = 10 belong to both materials. The larger magnitude counts, not the larger
      // number of signed values: 4e9 against -2e9, then 1e9 against 0.
      for (const auto& [nummer, s] : spannungen)  // the joint has the larger one
        nahe(s, knotenkoordinaten(nummer)[0] <= 10 ? stahl : alu, 0, std::to_string(nummer));
    }
  }
  lauf.kopieren("kraefte.rst");  // forces at the nodes are no stresses
  ASSERT_TRUE(lauf.umwandeln("kraefte.rst")) << umwandlungsmeldung();
  EXPECT_EQ(lauf.bloecke().size(), 2u);
}

// The record of a sheet has two blocks for each layer, or three with its middle: -300 below and 300 above.
TEST(RstErgebnisse, SchichtenEinerSchale) {
  // One stress along x for each block of four corners, the number of values kept for a corner, and
  // the options for rst_datei.
  struct Datensatz {
    std::vector<float> bloecke;
    std::size_t werte = 6;
    std::vector<int> speicherung = {};
  };
  // Within a layer the order is below, above, middle. With option 2 six blocks are two layers of
  // three, and the upper side is the fifth block, 300; taken as pairs it would be 290. With option
  // 1 they are three layers of two, and the upper side is the sixth, 300; taken as triples it
  // would be 100.
  std::vector<Datensatz> faelle = {{{-300, 300}, 11},
                                   {{-300, 300, 0}, 11},
                                   {{-300, -280, -250, 200, 300, 290}, 6, {2}},  // yields: its middles aren't the mean
                                   {{-300, -280, -250, 200, 300, 290}, 6, {2, 0}},
                                   {{-300, -200, -100, 500, 100, 300}, 6, {1}}};
  for (int schichten = 1; schichten <= 4; ++schichten)
    for (const bool mitten : {false, true}) {
      // Linear from -300 to 300. Without an option the count of blocks isn't enough: two layers
      // with middles give -300, 0, -150, 0, 300, 150 and three without give -300, -100, -100, 100,
      // 100, 300, six blocks each. Only the values tell them apart.
      const auto spannung = [&](int grenze) { return -300 + 600 * static_cast<float>(grenze) / static_cast<float>(schichten); };
      // The reference holds until the next emplace_back, which comes only when this case is
      // complete.
      Datensatz& d = faelle.emplace_back();
      for (int s = 0; s < schichten; ++s) {
        d.bloecke.insert(d.bloecke.end(), {spannung(s), spannung(s + 1)});
        if (mitten) d.bloecke.push_back((spannung(s) + spannung(s + 1)) / 2);
      }
    }
  Fremdlauf lauf("blech_klotz.inp");
  for (const Datensatz& d : faelle) {
    SCOPED_TRACE(&d - faelle.data());
    const auto spannungen = [&d](int element) {
      std::vector<float> werte;
      const bool klotz = elementtyp_lesen(element) == E_HEXAEDER8;
      // The solid has eight corners, written as two blocks of four with 50 each.
      for (const float s : klotz ? std::vector{50.f, 50.f} : d.bloecke)
        for (int ecke = 0; ecke < 4; ++ecke) {
          // Zero at both surfaces, 9 - 300 * 300 / 1e4, and 9 in the middle, so a wrongly chosen
          // block shows in this component, too.
          const float quer = klotz ? 0 : 9 - s * s / 1e4f;  // a parabola across the sheet
          werte.insert(werte.end(), {s, 0, 0, 0, quer, 0, std::max(s, 0.f), 0, std::min(s, 0.f), std::abs(s), std::abs(s)});
          // Eleven values were appended; a record with six for each corner keeps the stress
          // components and drops the rest.
          werte.resize(werte.size() - 11 + d.werte);
        }
      return werte;
    };
    lauf.schreiben("blech_klotz.rst", rst_datei(0, {{1, 0}}, EINFACH, spannungen, d.speicherung));
    ASSERT_TRUE(lauf.umwandeln("blech_klotz.rst")) << umwandlungsmeldung();
    EXPECT_TRUE(umwandlungsmeldungen().empty()) << umwandlungsmeldung();
    // Nodes above 20 belong to the solid and have 50 under both titles; the others must show the
    // surface of the sheet.
    for (const auto& [titel, s] : {std::pair{"Unterspannungen", -300.f}, {"Spannungen", 300.f}})
      for (const auto& [knoten, werte] : lauf.zeilen(1, EB_KNOTENSPANNUNG, titel))
        nahe(werte, {knoten > 20 ? 50 : s, 0, 0, 0, 0, 0}, 0.01f, titel + std::to_string(knoten));
  }
}

// Each block has three corners of a triangle, or four as if it were a quadrilateral. What fits neither has a message.
TEST(RstErgebnisse, DreieckMitDreiOderVierEcken) {
  Fremdlauf lauf;
  lauf.schreiben("dreieck.inp", "*NODE\n5, 0, 0, 0\n3, 10, 0, 0\n4, 0, 10, 0\n*ELEMENT, TYPE=S3\n2, 5, 3, 4\n");
  modell_importieren(lauf.ordner / "dreieck.inp");
  for (const auto& [ecken, speicherung] : {std::pair<std::size_t, int>{3, 0}, {4, 0}, {4, 2}, {5, 0}}) {
    const auto spannungen = [ecken = ecken, speicherung = speicherung](int) {
      // Option 2 adds a third block for the middle, which stays zero. With four corners the first
      // 24 values are the lower side and the next 24 the upper one.
      std::vector<float> werte((speicherung == 2 ? 18 : 12) * ecken);
      for (std::size_t i = 0; i < 12 * ecken; i += 6) werte[i] = i < 6 * ecken ? -300 : 300;
      return werte;
    };
    lauf.schreiben("dreieck.rst", rst_datei(0, {{1, 0}}, EINFACH, spannungen, {speicherung}));
    ASSERT_TRUE(lauf.umwandeln("dreieck.rst")) << umwandlungsmeldung();
    // Five corners fit no reading. The conversion still succeeds, but it leaves a message and
    // writes no stresses.
    EXPECT_EQ(umwandlungsmeldungen().empty(), ecken < 5);
    const auto zeilen = lauf.zeilen(1, EB_KNOTENSPANNUNG, "Spannungen");
    EXPECT_EQ(zeilen.size(), ecken < 5 ? 3u : 0u);
    for (const auto& [knoten, s] : zeilen) nahe(s, {300, 0, 0, 0, 0, 0}, 1e-3f, std::to_string(knoten));
  }
}

// Real and imaginary parts are two load cases. The partner has always had the last set.
TEST(RstErgebnisse, ErzwungeneSchwingung) {
  Fremdlauf lauf("zwei.inp");
  // Step and time are the same in both sets, so nothing but their order tells them apart.
  lauf.schreiben("zwei.rst", rst_datei(3, {{1, 210}, {1, 210}}, EINFACH, [](int) { return std::vector<float>(48); }));
  for (const bool partner : {false, true}) {
    viewer4tolvare_schreiben(partner);
    const int geschrieben = lauf.umwandeln("zwei.rst", UM_VERSCHIEBUNGEN);
    // Switched off before the ASSERT, which leaves the test at once on failure and would pass the
    // setting on to the next tests.
    viewer4tolvare_schreiben(0);
    ASSERT_TRUE(geschrieben) << umwandlungsmeldung();
    EXPECT_EQ(lauf.bloecke().size(), partner ? 1u : 2u);
    EXPECT_EQ(umwandlungsmeldung().starts_with("jede Frequenz hat zwei Lastfaelle"), !partner) << umwandlungsmeldung();
  }
}

// At rest, and for the partner, the last moment of each load step counts.
TEST(RstErgebnisse, LetzterZeitpunktEinesLastschritts) {
  Fremdlauf lauf("zwei.inp");
  std::string ruhend = Fremdlauf::vorlage("werte.rst");
  // 103 is the place of the header, 2 skips its length and kind, 7 is the word that rst_datei
  // fills with the analysis. Times 4 gives the byte.
  ruhend[4 * (103 + 2 + 7)] = 0;  // the analysis, in the header behind a record of 100 words
  for (const bool partner : {false, true}) {
    lauf.schreiben("zwei.rst", partner ? Fremdlauf::vorlage("werte.rst") : ruhend);
    viewer4tolvare_schreiben(partner);
    const int geschrieben = lauf.umwandeln("zwei.rst", UM_VERSCHIEBUNGEN);
    viewer4tolvare_schreiben(0);
    ASSERT_TRUE(geschrieben) << umwandlungsmeldung();
    ASSERT_EQ(lauf.bloecke().size(), 1u);
    EXPECT_EQ(lauf.bloecke()[0].name, partner ? "1" : "0.2");
    // The second moment moves by 1, the first by 3, so this also shows which of them was kept.
    nahe(lauf.zeilen(1, EB_VERSCHIEBUNG)[1], {1, 0, 0}, 0);
  }
}

TEST(RstErgebnisse, BeschaedigteDateien) {
  Fremdlauf lauf("koerper.inp");
  const std::string inhalt = rst_datei(0, {{1, 0}, {2, 5}}, EINFACH, koerperspannungen);
  std::mt19937 zufall(1);
  for (std::size_t i = 0; i < 50; ++i) {
    std::string kaputt = inhalt;
    // A changed byte may be harmless, so nothing is expected of this conversion except that it
    // returns. The fixed seed repeats the same damage in each run.
    kaputt[zufall() % kaputt.size()] = static_cast<char>(zufall());
    lauf.schreiben("zufall.rst", kaputt);
    lauf.umwandeln("zufall.rst");
    // From an empty file up to 49 of 50 parts: something is missing each time, so there has to be
    // a message.
    lauf.schreiben("kurz.rst", inhalt.substr(0, i * inhalt.size() / 50));
    lauf.umwandeln("kurz.rst");
    EXPECT_NE(umwandlungsmeldung(), "") << i;
  }
  EXPECT_FALSE(lauf.zeilen(1, EB_VERSCHIEBUNG).empty());
}

// Counts and places within a packed record come from the file, too.
TEST(RstErgebnisse, BeschaedigteGepackteDatensaetze) {
  Fremdlauf lauf("zwei.inp");
  const std::string inhalt = Fremdlauf::vorlage("gepackt.rst");
  const std::size_t wege = 4 * (797 + 2);  // the data of the first displacements: count, windows, place ...
  // Replaces the word at byte ort in a fresh copy, so damage doesn't add up from call to call.
  const auto mit_wort = [&](std::size_t ort, int wort) {
    std::string kaputt = inhalt;
    std::memcpy(&kaputt[ort], &wort, 4);
    lauf.schreiben("zwei.rst", kaputt);
    lauf.umwandeln("zwei.rst");
  };
  // The first four words of the packed data, one at a time, with values far below and above what
  // fits.
  for (std::size_t ort = wege; ort < wege + 16; ort += 4)
    for (const int wort : {std::numeric_limits<int>::min(), -1000, 1000, std::numeric_limits<int>::max()}) {
      if (ort == wege && wort == 1000) continue;  // more values than nodes do no harm
      mit_wort(ort, wort);
      EXPECT_NE(umwandlungsmeldung(), "") << ort - wege << ' ' << wort;
    }
  std::mt19937 zufall(1);
  // Whole words at random places, aligned to 4 bytes and within the file. Many may do no harm, so
  // the conversion only has to come back.
  for (int i = 0; i < 300; ++i) mit_wort(zufall() % (inhalt.size() / 4) * 4, static_cast<int>(zufall()));
}
