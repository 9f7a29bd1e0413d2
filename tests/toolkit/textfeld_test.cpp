/*
 * Plays keys, clicks and wheel turns into a text box with four visible rows and compares its rows,
 * line numbers, pixels and clipboard text with what is expected. The eingabe_ calls build up a
 * script in which eingabe_aufruf places a piece of code between two inputs, and ablaufen at the
 * end of a test plays it. Calls made outside the script act at once. What a step needs later is
 * therefore copied into its lambda or kept static. One test edits at random and holds the box
 * against a plain vector of lines after each step.
 */
#include "toolkit/textfeld.h"

#include <random>

#include "platform/tasten.h"
#include "toolkit/buehne.h"
#include "toolkit/container.h"
#include "toolkit/dienste.h"
#include "toolkit/eingabe.h"
#include "toolkit/farben.h"

namespace korvex {
namespace {

// Four rows of 18 points at (10, 10), and 8 points below them.
struct Textfeld : Buehne {
  int n;
  Textfeld() {
    n = kwTextbox_erzeugen("TB", "Fenster");
    kwTextbox_Abmessungen_setzen("TB", 10, 10, 120, 80);
  }
  // Not a second click after the last one.
  static void klick(int x, int y) {
    eingabe_warten(1000);
    eingabe_mausklick(x, y);
  }
  static void einfuegen(int nummer, const std::string& text) { kwTextbox_Zeile_einfuegen("TB", nummer, text); }
  // What the rows show, the one with the cursor marked: "7 8> 9 10"
  std::string zu_sehen() const {
    // The separator is left out while the text is still empty, so empty rows at the top leave no
    // trace, while those further down show as blanks: "1 2>  " means two rows with text and two
    // without.
    std::string text;
    for (int t = kwElementtochter_lesen(n); t; t = kwElementschwester_lesen(t))
      text += (text.empty() ? "" : " ") + element(t).text + (t == kw.fokus ? ">" : "");
    return text;
  }
  static std::string ablage() { return kwRecord_aus_Zwischenablage(); }
  static void strg(int taste) {
    // Ctrl goes up again after the key, otherwise the keys that follow in the script would count
    // as shortcuts too.
    eingabe_taste(TASTE_STRG, 1);
    eingabe_taste(taste, 1);
    eingabe_taste(TASTE_STRG, 0);
  }
};

TEST_F(Textfeld, TastenBewegenCursorUndAusschnitt) {
  // Paging moves by the four rows but stops when the last line has reached the bottom row: with
  // ten lines SR leads from 1 to 5, then to 7 instead of 9, and a third one changes nothing.
  constexpr int H = TASTE_HOCH, R = TASTE_RUNTER, SH = TASTE_SEITE_HOCH, SR = TASTE_SEITE_RUNTER;
  struct {
    int zeilen;
    std::vector<int> tasten;
    const char* zu_sehen;
    int zeilennummer;
  } faelle[] = {
      {2, {R, R}, "1 2>  ", 2},
      {10, {R, R, R}, "1 2 3 4>", 4},
      {10, {R, R, R, R}, "2 3 4 5>", 5},
      {10, {SR}, "5> 6 7 8", 5},
      {10, {SR, SR}, "7> 8 9 10", 7},
      {10, {SR, SR, SR, H}, "6> 7 8 9", 6},
      {10, {SR, SH, H}, "1> 2 3 4", 1},
      {3, {SR}, "1> 2 3 ", 1},
      {10, {SR, TASTE_RUECK}, "45> 6 7 8", 4},  // joined with the line above the rows
      {3, {TASTE_ENDE, TASTE_ENTF}, "12> 3  ", 1},
      {10, {R, R, R, TASTE_ENDE, TASTE_ENTF}, "1 2 3 45>", 4},  // joined with the line below the rows
      {3, {R, R, TASTE_ENDE, TASTE_ENTF}, "1 2 3> ", 3},
      {4, {R, R, R, TASTE_RETURN}, "2 3  4>", 5},
      {0, {R, H, TASTE_RUECK}, ">   ", 1},
  };
  for (const auto& f : faelle) {
    eingabe_aufruf([f] {
      kwTextbox_Zeilen_loeschen("TB", 1, textende);
      for (int i = f.zeilen; i > 0; --i) einfuegen(1, std::to_string(i));
      kwTextbox_Update("TB");
    });
    // The click falls on the left edge of the first row, so the cursor stands before the text. The
    // cases with TASTE_RUECK need that, for only there does the key join two lines.
    klick(11, 15);
    for (const int taste : f.tasten) eingabe_taste(taste, 1);
    eingabe_aufruf([this, f] {
      EXPECT_EQ(zu_sehen(), f.zu_sehen);
      EXPECT_EQ(kwTextbox_Zeilennummer("TB"), f.zeilennummer) << f.zu_sehen;
      EXPECT_TRUE(wie_neu_gezeichnet()) << f.zu_sehen;
    });
  }
  eingabe_aufruf([] { EXPECT_EQ(kwTextbox_Zeilenanzahl("TB"), 0); });  // nothing was typed into it
  ablaufen();
}

TEST_F(Textfeld, DasRadBewegtDieZeilen) {
  for (int i = 1; i <= 10; ++i) einfuegen(textende, std::to_string(i));
  const struct {
    int code;
    const char* zu_sehen;
  } schritte[] = {{MAUS_RAD_VOR, "4 5 6 7x"},     {MAUS_RAD_VOR, "1 2 3 4"},       {MAUS_RAD_VOR, "1 2 3 4"},
                  {MAUS_RAD_ZURUECK, "4 5 6 7x"}, {MAUS_RAD_ZURUECK, "7x 8 9 10"}, {MAUS_RAD_ZURUECK, "7x 8 9 10"}};
  klick(20, 15);
  eingabe_text("x");  // stays, and the cursor goes
  for (const auto& s : schritte) {
    eingabe_maus(20, 30, s.code, 0);
    eingabe_aufruf([this, s] {
      EXPECT_EQ(zu_sehen(), s.zu_sehen);
      EXPECT_TRUE(wie_neu_gezeichnet()) << s.zu_sehen;
    });
  }
  ablaufen();
}

// Also while something is typed beside it.
TEST_F(Textfeld, EinPfeilZeigtAufVerborgeneZeilen) {
  // Six lines in four rows: at first two are hidden below. Each TASTE_RUNTER from the bottom row
  // moves the view by one line, so that first 1 and 6 are hidden, then 1 and 2.
  for (int i = 1; i <= 6; ++i) einfuegen(1, "x");
  const auto pfeile = [](bool oben, bool unten) {
    eingabe_aufruf([oben, unten] {
      // Both points lie at the right edge of the box, one in the first row and one in the fourth.
      // The colour is compared with the expected flag, so an arrow that should be gone fails as
      // well.
      EXPECT_EQ(bild_farbe(schirm(), 122, 20) == FARBE_RAND, oben);
      EXPECT_EQ(bild_farbe(schirm(), 122, 73) == FARBE_RAND, unten);
    });
  };
  klick(20, 70);
  eingabe_text("y");
  pfeile(false, true);
  eingabe_taste(TASTE_RUNTER, 1);
  eingabe_text("y");
  pfeile(true, true);
  eingabe_taste(TASTE_RUNTER, 1);
  pfeile(true, false);
  ablaufen();
}

TEST_F(Textfeld, EinfuegenUndLoeschenZeigenDieStelle) {
  // No row has the cursor here, and the number is that of the last line in view: 10 for the rows
  // "7 8 9 10".
  const auto stand = [this] { return zu_sehen() + " #" + std::to_string(kwTextbox_Zeilennummer("TB")); };
  for (int i = 1; i <= 10; ++i) einfuegen(textende, std::to_string(i));
  EXPECT_EQ(stand(), "7 8 9 10 #10");
  einfuegen(5, "neu");
  EXPECT_EQ(stand(), "2 3 4 neu #5");
  // A number below 1 counts as 1.
  einfuegen(-3, "vorn");
  EXPECT_EQ(stand(), "vorn 1 2 3 #4");
  kwTextbox_Zeilen_loeschen("TB", 8, 9);
  EXPECT_EQ(stand(), "3 4 neu 5 #7");
  kwTextbox_Zeilen_loeschen("TB", 11, textende);  // there are only ten
  EXPECT_EQ(kwTextbox_Zeilenanzahl("TB"), 10);
  kwTextbox_Zeilen_loeschen("TB", 2, textende);
  EXPECT_EQ(stand(), "vorn    #1");
  char text[kwtextpuffer] = "x";
  kwTextbox_Zeile_lesen("TB", 1, text);
  EXPECT_STREQ(text, "vorn");
  // Lines that do not exist give an empty text, so the "vorn" of the read before must not stay in
  // the buffer.
  for (const int fehlend : {0, 2}) {
    kwTextbox_Zeile_lesen("TB", fehlend, text);
    EXPECT_STREQ(text, "");
  }
}

// An empty line of the application is a line. One that the user has left empty is not.
TEST_F(Textfeld, LeereZeilen) {
  einfuegen(textende, "");
  einfuegen(textende, "a");
  EXPECT_EQ(kwTextbox_Zeilenanzahl("TB"), 2);
  kwTextbox_Zeilen_loeschen("TB", 1, textende);
  klick(20, 15);
  eingabe_text("x");
  eingabe_taste(TASTE_RUECK, 1);
  // The line is still counted while the user has it empty, but the insert takes its place instead
  // of following it, so the count stays at 1.
  eingabe_aufruf([] {
    EXPECT_EQ(kwTextbox_Zeilenanzahl("TB"), 1);
    einfuegen(textende, "a");
    EXPECT_EQ(kwTextbox_Zeilenanzahl("TB"), 1);
  });
  ablaufen();
}

// Ctrl+A marks what cannot be seen, too. A key that only moves the cursor leaves the lines.
TEST_F(Textfeld, AllesAuswaehlen) {
  const struct {
    std::vector<int> tasten;
    const char* zeilen;
  } faelle[] = {{{TASTE_0 + 7}, "7|"},
                {{TASTE_0 + 3, TASTE_0 + 4, TASTE_RETURN, TASTE_0 + 5}, "34|5|"},  // 3 is what the row had
                {{TASTE_ENTF, TASTE_ENTF}, ""},
                {{TASTE_RUECK, TASTE_0 + 7}, "7|"},
                {{TASTE_RETURN, TASTE_0 + 7}, "|7|"},
                {{TASTE_RECHTS, TASTE_0 + 7}, "1|2|37||5|6|"},
                {{TASTE_RUNTER, TASTE_0 + 7}, "1|2|3|7|5|6|"}};
  for (const auto& f : faelle) {
    eingabe_aufruf([] {
      kwTextbox_Zeilen_loeschen("TB", 1, textende);
      // The lines read 1, 2, 3, an empty one, 5 and 6, so two are out of view. The click at y 50
      // falls into the third row, 46 to 64, the one with the 3.
      for (const char* zeile : {"6", "5", "", "3", "2", "1"}) einfuegen(1, zeile);
      kwTextbox_Update("TB");
    });
    klick(20, 50);
    strg(TASTE_A);
    eingabe_aufruf([this] {
      EXPECT_EQ(bild_farbe(schirm(), 15, 22), FARBE_AUSWAHL);  // also in a row without the cursor
      EXPECT_TRUE(wie_neu_gezeichnet());
    });
    for (const int taste : f.tasten) eingabe_taste(taste, 1);
    eingabe_aufruf([this, f] {
      std::string text;
      for (const std::string& zeile : element(n).zeilen) text += zeile + "|";
      EXPECT_EQ(text, f.zeilen);
      EXPECT_TRUE(wie_neu_gezeichnet()) << f.zeilen;
    });
  }
  // A click takes the mark away, in the same row and beside the box.
  for (const int y : {50, 200}) {
    klick(20, 50);
    strg(TASTE_A);
    klick(20, y);
    klick(20, 50);
    // If the mark were still there, the 8 would replace all the text. So it is appended to the
    // third line in both rounds, which makes "388" of the 3 and keeps the six lines.
    eingabe_taste(TASTE_ENDE, 1);
    eingabe_taste(TASTE_0 + 8, 1);
  }
  eingabe_aufruf([this] {
    EXPECT_EQ(element(n).zeilen.size(), 6u);
    EXPECT_EQ(element(n).zeilen[2], "388");
    EXPECT_TRUE(wie_neu_gezeichnet());
  });
  ablaufen();
}

TEST_F(Textfeld, NichtsGehtVerloren) {
  const std::string lang(200, 'a');
  einfuegen(textende, lang);
  // The box takes 256 characters of these, as the expected text below shows. Together with the 200
  // of the first line they exceed the limit, so TASTE_RUECK must leave both lines alone.
  einfuegen(textende, std::string(300, 'b'));
  klick(11, 70);  // below the second line: that one
  eingabe_taste(TASTE_POS1, 1);
  eingabe_taste(TASTE_RUECK, 1);  // both do not fit into one line
  strg(TASTE_C);
  eingabe_aufruf([lang] { EXPECT_EQ(ablage(), lang + "\n" + std::string(256, 'b') + "\n"); });
  ablaufen();
}

TEST_F(Textfeld, EinfuegenAusDerZwischenablage) {
  // Half a line would be another one: what is too long stays outside, whole.
  const struct {
    int typ;
    std::size_t laenge;
  } faelle[] = {{0, 5}, {1, 256}, {1, 257}};
  for (const auto& [typ, laenge] : faelle) {
    eingabe_aufruf([typ, laenge] {
      kwTextbox_Zeilen_loeschen("TB", 1, textende);
      for (const char* zeile : {"a", "b", "c"}) einfuegen(textende, zeile);
      kwTextbox_Typ_setzen("TB", typ);
      // As lines this reads: empty, "1.5 x" with the comma turned into a point and the tab into a
      // blank, empty, and the run of d. Both \r\n and \n end a line.
      kwRecord_in_Zwischenablage("\r\n1,5\tx\r\n\n" + std::string(laenge, 'd'));
    });
    klick(20, 50);  // the third row loses the cursor: it must not write its old text back
    strg(TASTE_V);
    strg(TASTE_C);
    const bool passt = typ && laenge <= 256;
    // The paste replaces the old lines or changes nothing. It needs type 1 and no line above 256
    // characters, so 257 leaves a, b and c. Copying afterwards overwrites the pasted text in the
    // clipboard, so the comparison sees what the box holds.
    eingabe_aufruf([=] { EXPECT_EQ(ablage(), passt ? "\n1.5 x\n\n" + std::string(laenge, 'd') + "\n" : "a\nb\nc\n"); });
  }
  ablaufen();
}

TEST_F(Textfeld, TabellenzeileBleibtImPuffer) {
  char text[256] = "1.0";
  kwText_mit_Tabulator_zusammensetzen(text, "2.0");
  EXPECT_EQ(std::string(text).substr(0, 4), "1.0 ");
  EXPECT_GE(kwTextbreite(std::string(text).substr(0, std::string(text).size() - 4)), 60);
  std::string(250, 'a').copy(text, 250);
  // std::string::copy writes no terminator. With 250 characters in place just 5 of the 300 fit
  // before the one at the end of the 256 bytes.
  text[250] = '\0';
  kwText_mit_Tabulator_zusammensetzen(text, std::string(300, 'b'));
  EXPECT_EQ(std::string(text).size(), 255u);
}

// The text as a plain editor would have it, with the longest line that an entry takes.
struct Modell {
  std::vector<std::string> zeilen;
  std::size_t zeile = 0, spalte = 0;

  void schreiben(const std::string& text) {
    if (zeilen.empty()) zeilen.emplace_back();
    // Joined lines may be longer than what can be typed into one. Without std::min the unsigned
    // difference would then wrap round and let the whole text in.
    const std::string passend = text.substr(0, entrylaenge - std::min<std::size_t>(zeilen[zeile].size(), entrylaenge));
    zeilen[zeile].insert(spalte, passend);
    spalte += passend.size();
  }
  void taste(int t) {
    // Return in an empty text first makes the line that it then splits, so two lines come of it.
    // The other keys find nothing to work on.
    if (t == TASTE_RETURN) schreiben("");
    if (zeilen.empty()) return;
    std::string& z = zeilen[zeile];
    switch (t) {
      case TASTE_LINKS: spalte -= spalte > 0; break;
      case TASTE_RECHTS: spalte += spalte < z.size(); break;
      case TASTE_POS1: spalte = 0; break;
      case TASTE_ENDE: spalte = z.size(); break;
      case TASTE_ENTF:
        if (spalte < z.size()) {
          z.erase(spalte, 1);
        } else if (zeile + 1 < zeilen.size() && z.size() + zeilen[zeile + 1].size() <= kwtextlaenge) {
          z += zeilen[zeile + 1];
          zeilen.erase(zeilen.begin() + static_cast<int>(zeile) + 1);
        }
        break;
      case TASTE_HOCH: springen(zeile - (zeile > 0)); break;
      case TASTE_RUNTER: springen(zeile + (zeile + 1 < zeilen.size())); break;
      case TASTE_RUECK:
        if (spalte > 0) {
          z.erase(--spalte, 1);
        } else if (zeile > 0 && zeilen[zeile - 1].size() + z.size() <= kwtextlaenge) {
          // The order matters: the column is the old length of the line above, and z refers into
          // the line that is erased, so it must be appended before. The zeile-- erases the old
          // index and leaves the cursor one line up.
          spalte = zeilen[zeile - 1].size();
          zeilen[zeile - 1] += z;
          zeilen.erase(zeilen.begin() + static_cast<int>(zeile--));
        }
        break;
      case TASTE_RETURN: {
        const std::string rest = z.substr(spalte);
        z.resize(spalte);
        zeilen.insert(zeilen.begin() + static_cast<int>(++zeile), rest);
        spalte = 0;
      }
    }
  }
  void springen(std::size_t neu) {
    zeile = neu;
    // The column is cut to the new line and not remembered: from column 9 through a line of 3
    // characters it comes out as 3.
    spalte = std::min(spalte, zeilen[zeile].size());
  }
};

TEST_F(Textfeld, ZufaelligeBearbeitungWieImVektor) {
  static Modell modell;
  modell = {};
  // The seed is fixed, so each run plays the same steps and the number printed with a failure can
  // be found again.
  std::mt19937 zufall(1);
  const auto wuerfeln = [&zufall](int bis) { return static_cast<int>(zufall() % bis); };
  constexpr int tasten[] = {TASTE_LINKS, TASTE_RECHTS, TASTE_POS1,   TASTE_ENDE,   TASTE_RUECK,  TASTE_RUECK, TASTE_ENTF,
                            TASTE_HOCH,  TASTE_HOCH,   TASTE_RUNTER, TASTE_RUNTER, TASTE_RETURN, TASTE_RETURN};
  klick(20, 20);
  for (int i = 0; i < 4000; ++i) {
    // Of twenty results eight type a character 1 to 12 times, ten press a key, one clicks, and one
    // lets the application change the text.
    const int art = wuerfeln(20);
    if (art < 8) {
      const std::string text(1 + wuerfeln(12), "aBW i1.-"[wuerfeln(8)]);
      eingabe_text(text);
      eingabe_aufruf([text] { modell.schreiben(text); });
    } else if (art < 18) {
      const int taste = tasten[wuerfeln(std::size(tasten))];
      eingabe_taste(taste, 1);
      eingabe_aufruf([taste] { modell.taste(taste); });
    } else if (art == 18) {  // the cursor goes to the start of some line that is to be seen
      eingabe_maus(15, 11 + wuerfeln(78), MAUS_LINKS, 1);
      eingabe_maus(15, 11, MAUS_LINKS, 0);
      eingabe_taste(TASTE_POS1, 1);
      // The model knows nothing of scrolling, so it takes the line from the box. TASTE_POS1 before
      // it makes the column certain.
      eingabe_aufruf([] { modell.zeile = kwTextbox_Zeilennummer("TB") - 1, modell.spalte = 0; });
    } else {  // the application changes the text under the cursor
      const int von = 1 + wuerfeln(10), anzahl = wuerfeln(3);
      eingabe_aufruf([von, anzahl] {
        auto& z = modell.zeilen;
        const int ende = static_cast<int>(z.size());
        // Into a single empty line the box would put the new one in its place, which the model
        // does not imitate, so this turn deletes instead.
        if (anzahl == 0 && !(ende == 1 && z[0].empty())) {
          einfuegen(von, "neu");
          z.insert(z.begin() + std::min(von - 1, ende), "neu");
        } else {
          kwTextbox_Zeilen_loeschen("TB", von, von + anzahl);
          if (von <= ende) z.erase(z.begin() + von - 1, z.begin() + std::min(von + anzahl, ende));
        }
        kwTextbox_Update("TB");
      });
      eingabe_maus(15, 11, MAUS_LINKS, 1);
      eingabe_taste(TASTE_POS1, 1);
      eingabe_aufruf([] { modell.zeile = kwTextbox_Zeilennummer("TB") - 1, modell.spalte = 0; });
    }
    eingabe_aufruf([this, i] {
      // An ASSERT leaves just this lambda. After the first difference the later steps would fail
      // as a consequence, so they are skipped.
      if (HasFailure()) return;
      ASSERT_EQ(element(n).zeilen, modell.zeilen) << i;
      ASSERT_EQ(kwTextbox_Zeilennummer("TB"), static_cast<int>(modell.zeile) + 1) << i;
      ASSERT_TRUE(wie_neu_gezeichnet()) << i;
    });
  }
  strg(TASTE_C);
  eingabe_aufruf([] {
    std::string text;
    for (const std::string& zeile : modell.zeilen) text += zeile + "\n";
    EXPECT_EQ(ablage(), text);
  });
  ablaufen();
}

}  // namespace
}  // namespace korvex
