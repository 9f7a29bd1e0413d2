/*
 * Types, pastes and clicks into entries and other controls and compares their text, cursor,
 * messages and picture with what is expected. Input goes two ways: taste and tippen call the entry
 * directly and take effect at once, while the eingabe_ calls are listed and run in ablaufen,
 * passing through focus and mouse handling. Most tables set the entry type, then the text, then
 * send keys. The shared state is kw, with focus and shift key, and the callbacks in kwRueckrufe,
 * which report to static variables.
 */
#include "toolkit/eingabe.h"

#include <random>

#include "platform/buchstaben.h"
#include "platform/tasten.h"
#include "toolkit/buehne.h"
#include "toolkit/button.h"
#include "toolkit/dienste.h"
#include "toolkit/farben.h"
#include "toolkit/routing.h"
#include "toolkit/slider.h"
#include "toolkit/tastatur.h"
#include "toolkit/tastenfilter.h"

namespace korvex {
namespace {

struct Feld : Buehne {
  int n;
  Feld() {
    kwEntry_erzeugen("EY", "Fenster");
    kwEntry_Abmessungen_setzen("EY", 10, 10, 100, 22);
    n = kwElementnummer_bestimmen(KW_ENTRY, "EY");
    kw.fokus = n;
  }
  std::string text() const { return element(n).text; }
  // Bypasses the event list. The shift state is global, so it is put back to 0 or the next key
  // would count as shifted too.
  void taste(int t, int umschaltung = 0) {
    kw.shifttaste = umschaltung;
    kwEntry_Key_einfuegen(n, t);
    kw.shifttaste = 0;
  }
  // Takes one byte at a time, so it is fit for ASCII only; umlauts go through eingabe_text. A
  // failed ASSERT leaves this function, not the calling test.
  void tippen(const std::string& zeichen) {
    for (const char c : zeichen) {
      int t, umschaltung;
      ASSERT_TRUE(taste_zuordnen(c, &t, &umschaltung)) << c;
      taste(t, umschaltung);
    }
  }
};

// What is left of a text that is typed character by character.
TEST_F(Feld, WasJederTypAnnimmt) {
  // A refused character is dropped and the next one is tried against what is there. With type 28,
  // "1.5.3 -2 3,25 4" loses its second point, which joins 5 and 3 to 1.53, and the 4, because
  // three numbers are already complete.
  struct {
    int typ;
    const char *getippt, *angenommen;
  } faelle[] = {
      {0, "a1", ""},
      {1, " a$(1,5)", " a$(1,5)"},
      {11, "010 2.5-$", "10 "},
      {12, " 12  34 5", "12  34 "},
      {13, "1 2 3 4", "1 2 3 "},
      {14, "1 2 3 4 5 6", "1 2 3 4 5 6"},
      {15, "-0 1--2", "-012"},
      {16, "-1 -2", "-1 "},
      {17, "-1 -2 -3", "-1 -2 "},
      {19, "-1 0 -3 4", "-1 0 -3 4"},
      {20, "1 2", "12"},
      {21, "0.5.2-1 3", "0.521 "},
      {22, "0,5 .2 3", "0,5 .2 "},
      {24, "1.5 2,5 3.5 4", "1.5 2,5 3.5 4"},
      {25, "-1.5 2", "-1.52"},
      {28, "1.5.3 -2 3,25 4", "1.53 -2 3,25 "},
      {28, "-.5 - 5", "-.5 -5"},
      {26, "2.1e5", "2.1e5"},
      {21, "1e-3", "1e-3"},
      {21, "-1,5E+-3.e2", "1,5E+32"},
      {29, ".5e ee-. 1.e-7 2", ".5e-17 2"},
      {19, "1e5 .3 -+4", "15 3 -4"},
      {30, "-1.5 2", "-1.52"},
      {33, "1 -2.5 3 4", "1 2.5 3 "},
      {101, ":1:10 5,-x A0 20 : 30", "1:10 5  0 20 : 30"},
      {101, "xa1A", "a1"},
      {102, "-1.5 e3", "-1.5e3"},
      {35, "1a ", ""},
      {77, "1a ", ""},
  };
  for (const auto& f : faelle) {
    kwEntry_Typ_setzen("EY", f.typ);
    kwEntry_Text_setzen("EY", "");
    tippen(f.getippt);
    EXPECT_EQ(text(), f.angenommen) << f.typ << ": " << f.getippt;
  }
}

// What comes into an entry are the numbers that were meant, or it tells what it has left out.
TEST_F(Feld, WasFehltWirdGenannt) {
  static std::string gehoert;
  // Called once for each refused character; 0 in place of a character means that the text is too
  // long.
  kwRueckrufe.kwUserEntry_abgelehnt = [](const char* name, unsigned zeichen) {
    EXPECT_STREQ(name, "EY");
    gehoert += zeichen ? buchstabe_schreiben(zeichen) : "zu lang";
  };
  const std::string ziffern(255, '1');
  // Each text is typed and then pasted. Typing filters by character: "2*50" becomes 250 and the *
  // is reported. Pasting puts the same text in whole, so no number changes unnoticed. A refused
  // space is not reported, as in "-9 810". Of 257 digits typed the last two are reported one by
  // one; pasted, they are refused together with a single report and "alt" stays.
  const struct {
    int typ;
    std::string text, getippt, gemeldet, eingefuegt;
  } faelle[] = {
      {28, "0;50;0", "0 50 0", "", "0 50 0"},
      {28, "0.0,0.0,50.0", "0.0 0.0 50.0", "", "0.0 0.0 50.0"},
      {28, "0, 0, 50", "0, 0, 50", "", "0. 0. 50"},
      {28, "0,50,0", "0,500", ",", "0.50.0"},
      {27, "0.5,45", "0.5 45", "", "0.5 45"},
      {101, "1,5,7", "1 5 7", "", "1 5 7"},
      {101, "1:10; 5", "1:10  5", "", "1:10  5"},
      {101, "1-5", "15", "-", "1-5"},
      {26, "2*50", "250", "*", "2*50"},
      {26, "5 mm", "5 ", "mm", "5 mm"},
      {26, "-1.5E+5", "-1.5E+5", "", "-1.5E+5"},
      {21, "210 000", "210 ", "000", "210 000"},
      {102, "-9 810", "-9810", "", "-9 810"},
      {102, "1;5", "15", ";", "1 5"},
      {1, "=max(0;$x)", "=max(0;$x)", "", "=max(0;$x)"},
      {0, "12", "", "", "alt"},
      {14, ziffern, ziffern, "", ziffern},
      {14, ziffern + "23", ziffern, "zu langzu lang", "alt"},
  };
  for (const auto& f : faelle) {
    SCOPED_TRACE(f.text);
    gehoert.clear();
    kwEntry_Typ_setzen("EY", f.typ);
    kwEntry_Text_setzen("EY", "");
    tippen(f.text);
    EXPECT_EQ(text(), f.getippt);
    EXPECT_EQ(gehoert, f.gemeldet);
    gehoert.clear();
    kwEntry_Text_setzen("EY", "alt");
    kwRecord_in_Zwischenablage(f.text);
    kwEntry_aus_Zwischenablage(n);
    EXPECT_EQ(text(), f.eingefuegt);
    EXPECT_EQ(gehoert, f.text.size() > kwtextlaenge ? "zu lang" : "");
  }
}

// "|" is the cursor, "[" the other end of the selection.
std::string als_bild(const Element& e) {
  std::string s = e.text;
  const int c = e.wort[ENTRY_CURSOR], a = e.wort[ENTRY_AUSWAHL];
  // The mark further right goes in first, so that the index of the other stays valid: with cursor
  // 1 and selection 4, "abcdef" becomes "abcd[ef" and then "a|bcd[ef". -1 means no selection.
  if (a > c) s.insert(a, "[");
  s.insert(c, "|");
  if (a >= 0 && a < c) s.insert(a, "[");
  return s;
}
void aus_bild(Element& e, std::string s) {
  const auto nehmen = [&s](char c) {
    const std::size_t i = s.find(c);
    if (i != std::string::npos) s.erase(i, 1);
    return static_cast<int>(i);
  };
  // The mark in front must be taken out first, or it would be counted in the position of the
  // other. In "a|bcd[ef" the cursor is 1, and after its removal "[" is found at 4. Without "["
  // find gives npos, which nehmen turns into the -1 for no selection.
  const bool cursor_vorn = s.find('|') < s.find('[');
  int c = cursor_vorn ? nehmen('|') : 0;
  const int a = nehmen('[');
  if (!cursor_vorn) c = nehmen('|');
  e.text = s;
  e.wort[ENTRY_CURSOR] = c;
  e.wort[ENTRY_AUSWAHL] = a;
}

// In the middle of a text a number may be unfinished while it is typed.
TEST_F(Feld, ZahlenWerdenAuchMittenImTextGeaendert) {
  // A key is judged with the text on both sides of the cursor. In "2|e5" the point and the 5 are
  // taken, but a second e is refused, so "2.5|e5" remains. A minus may stand before the 5 in "1 |5
  // 3", but not behind the 1 in "1| 2".
  struct {
    const char *vorher, *getippt, *nachher;
  } faelle[] = {{"1 |5 3", "-", "1 -|5 3"}, {"1 2| 3", "e-4", "1 2e-4| 3"}, {"1| 2", "-", "1| 2"},
                {"1.5| 2", ".", "1.5| 2"},  {"1 | 2", "-.5", "1 -.5| 2"},   {"|5", "e", "|5"},
                {"1|.5", ".", "1|.5"},      {"2|e5", ".5e", "2.5|e5"}};
  kwEntry_Typ_setzen("EY", 29);
  for (const auto& f : faelle) {
    aus_bild(element(n), f.vorher);
    tippen(f.getippt);
    EXPECT_EQ(als_bild(element(n)), f.nachher) << f.vorher << " and " << f.getippt;
  }
}

// A refused key is not to be overlooked: what is left would be another number.
TEST_F(Feld, EineAbgelehnteTasteBlinkt) {
  // Looks at a point of the entry to the right of the short text. soll is captured by value, as
  // the check runs after this lambda has returned.
  const auto farbe = [](std::uint32_t soll) { eingabe_aufruf([soll] { EXPECT_EQ(bild_farbe(schirm(), 100, 20), soll); }); };
  kwEntry_Typ_setzen("EY", 26);
  eingabe_mausklick(20, 20);
  eingabe_text("1e5");
  eingabe_taste(TASTE_POS1, 1);
  eingabe_taste(TASTE_RUECK, 1);  // nothing to remove, nothing refused
  farbe(FARBE_WEISS);
  eingabe_text("x");
  farbe(FARBE_ABGELEHNT);
  eingabe_warten(1000);
  farbe(FARBE_WEISS);
  ablaufen();
}

TEST_F(Feld, CursorUndAuswahl) {
  constexpr int frei = 0, shift = 1, alt = 4;
  // With Shift the cursor stays and the other end moves: "ab|c" and left give "a[b|c". When the
  // two meet, the selection is gone, as in "a|b[c" to "a|bc". Without Shift the step starts from
  // that other end: from "a|bc[", with "[" at 3, the cursor lands at 2.
  struct {
    const char* vorher;
    int taste, umschaltung;
    const char* nachher;
  } faelle[] = {
      {"a|bcd[ef", TASTE_A + 23, frei, "ax|ef"}, {"a|bcd[ef", TASTE_ENTF, frei, "a|ef"},
      {"a[bcd|ef", TASTE_ENTF, frei, "a|ef"},    {"ab|c", TASTE_ENTF, frei, "ab|"},
      {"abc|", TASTE_ENTF, frei, "abc|"},        {"abc|def", TASTE_RUECK, frei, "ab|def"},
      {"|abc", TASTE_RUECK, frei, "|abc"},       {"ab|cd[e", TASTE_RUECK, frei, "ab|e"},
      {"ab|c", TASTE_LINKS, frei, "a|bc"},       {"|abc", TASTE_LINKS, frei, "|abc"},
      {"a|bc[", TASTE_LINKS, frei, "ab|c"},      {"abc|", TASTE_RECHTS, frei, "abc|"},
      {"ab|c", TASTE_LINKS, shift, "a[b|c"},     {"a|b[c", TASTE_LINKS, shift, "a|bc"},
      {"|abc", TASTE_LINKS, shift, "|abc"},      {"ab|c", TASTE_RECHTS, shift, "ab|c["},
      {"ab|c[", TASTE_RECHTS, shift, "ab|c["},   {"ab|c", TASTE_LINKS, alt, "ab|c"},
      {"ab|c", TASTE_POS1, frei, "|abc"},        {"ab|c", TASTE_POS1, shift, "[ab|c"},
      {"a|bc", TASTE_ENDE, frei, "abc|"},        {"a|bc", TASTE_ENDE, shift, "a|bc["},
      {"a|bc", TASTE_HOCH, frei, "a|bc"},        {"a|bc", TASTE_ESC, frei, "a|bc"},
      {"a|bc", TASTE_AE, frei, "aa|bc"},
  };
  for (const auto& f : faelle) {
    aus_bild(element(n), f.vorher);
    taste(f.taste, f.umschaltung);
    EXPECT_EQ(als_bild(element(n)), f.nachher) << f.vorher << " and key " << f.taste << ", " << f.umschaltung;
  }
}

// Cursor, deletion and the filter go by letters, not by bytes; a text from an older file may hold umlauts of one byte.
TEST_F(Feld, Umlaute) {
  // In UTF-8 ä takes two bytes and € three, and one key has to pass or remove them all. \xE4 is a
  // lone byte that is no valid UTF-8 and must still go as one letter.
  struct {
    const char* vorher;
    int taste, umschaltung;
    const char* nachher;
  } faelle[] = {
      {"Trä|ger", TASTE_RUECK, 0, "Tr|ger"},   {"Tr|äger", TASTE_ENTF, 0, "Tr|ger"},     {"Tr|äger", TASTE_RECHTS, 0, "Trä|ger"},
      {"Trä|ger", TASTE_LINKS, 1, "Tr[ä|ger"}, {"Tr\xE4|ger", TASTE_RUECK, 0, "Tr|ger"}, {"€|", TASTE_LINKS, 0, "|€"},
  };
  for (const auto& f : faelle) {
    aus_bild(element(n), f.vorher);
    taste(f.taste, f.umschaltung);
    EXPECT_EQ(als_bild(element(n)), f.nachher) << f.vorher;
  }
  kwEntry_Text_setzen("EY", std::string(253, 'a') + "öü");  // of the last letter only half would fit
  EXPECT_EQ(text(), std::string(253, 'a') + "ö");
  kwEntry_Text_setzen("EY", "");
  eingabe_mausklick(20, 20);
  eingabe_text("Stäbe {@ß}");
  eingabe_aufruf([this] {
    EXPECT_EQ(text(), "Stäbe {@ß}");
    kwEntry_Typ_setzen("EY", 26);
    kwEntry_Text_setzen("EY", "");
  });
  eingabe_text("ä1ĭ");  // the last letter's number ends like that of a minus
  eingabe_aufruf([this] { EXPECT_EQ(text(), "1"); });
  ablaufen();
}

TEST_F(Feld, LaengeUndTabulator) {
  kwEntry_Text_setzen("EY", std::string(254, 'a'));
  // Setting a text leaves the cursor in front. The x fills the entry to 255 bytes, so y and z are
  // refused, and the tabulator adds nothing either.
  tippen("xyz");
  EXPECT_EQ(text(), "x" + std::string(254, 'a'));
  taste(TASTE_TAB);
  EXPECT_EQ(text().size(), 255u);
  kwEntry_Text_setzen("EY", std::string(300, 'a'));
  taste(TASTE_ENDE);
  taste(TASTE_RUECK);
  EXPECT_EQ(text(), std::string(255, 'a'));
  kwEntry_Text_setzen("EY", "ab");
  taste(TASTE_ENDE);
  taste(TASTE_TAB);
  EXPECT_EQ(text().substr(0, 3), "ab ");
  EXPECT_GE(kwTextbreite(text()), 60);
  // The tabulator adds spaces until the text is 60 wide. Being narrower than 60 without its first
  // letter shows that it stopped soon after.
  EXPECT_LT(kwTextbreite(text().substr(1)), 60);
}

TEST_F(Feld, ReturnMeldetUndZwischenablage) {
  static int returns;
  // A static keeps its value when the test is repeated in one process.
  returns = 0;
  kwRueckrufe.kwUserEntry_Returnevent = [](const char* name) { returns += name == std::string("EY"); };
  eingabe_mausklick(20, 20);
  eingabe_taste(TASTE_RETURN, 1);
  eingabe_taste(TASTE_RETURN, 1);  // held
  eingabe_aufruf([] { EXPECT_EQ(returns, 0); });
  // Return is reported when the key is let go, so holding it, which repeats the press, counts
  // once.
  eingabe_taste(TASTE_RETURN, 0);
  eingabe_aufruf([] { EXPECT_EQ(returns, 1); });
  // What pasting makes of a text: the line end at the back goes, line breaks and tabs inside
  // become spaces, and a comma between digits becomes a point while the one in "a,b" stays. Type 0
  // takes nothing, and an empty clipboard leaves the old text.
  struct {
    int typ;
    const char *ablage, *text;
  } faelle[] = {{21, "1,5\r\n", "1.5"}, {1, "a,b 2,5", "a,b 2.5"}, {14, "1\n2\t3", "1 2 3"}, {0, "neu", "alt"}, {1, "", "alt"}};
  for (const auto& f : faelle) {
    eingabe_aufruf([f] {
      kwEntry_Typ_setzen("EY", f.typ);
      kwEntry_Text_setzen("EY", "alt");
      kwRecord_in_Zwischenablage(f.ablage);
    });
    eingabe_taste(TASTE_STRG, 1);
    eingabe_taste(TASTE_V, 1);
    eingabe_aufruf([this, f] { EXPECT_EQ(text(), f.text) << f.ablage; });
    // Strg is still held from the paste. Nothing is selected, so the whole text is copied, in its
    // changed form: "1,5" with a line end comes back as "1.5".
    eingabe_taste(TASTE_C, 1);
    eingabe_taste(TASTE_STRG, 0);
    eingabe_aufruf([f] { EXPECT_EQ(kwRecord_aus_Zwischenablage(), f.text); });
  }
  ablaufen();
}

TEST_F(Feld, StrgAWaehltAllesAus) {
  kwEntry_Text_setzen("EY", "1.0");
  eingabe_mausklick(20, 20);
  eingabe_taste(TASTE_STRG, 1);
  eingabe_taste(TASTE_A, 1);
  eingabe_taste(TASTE_STRG, 0);
  eingabe_text("7");
  eingabe_aufruf([this] { EXPECT_EQ(text(), "7"); });
  ablaufen();
}

TEST_F(Feld, MausSetztCursorUndAuswahl) {
  kwEntry_Text_setzen("EY", "abcdef");
  const int x = 14;      // the text begins here
  eingabe_warten(1000);  // nobody has clicked before
  // One point into the c, so the cursor goes to the nearer edge, between b and c.
  eingabe_maus(x + kwTextbreite("ab") + 1, 20, MAUS_LINKS, 1);
  eingabe_aufruf([this] { EXPECT_EQ(als_bild(element(n)), "ab|cdef"); });
  eingabe_maus(x + kwTextbreite("abcd"), 200, MAUS_BEWEGT, 0);
  // The drag selects even below the entry. Letting go at the left edge must not extend the
  // selection, which still ends behind the d.
  eingabe_maus(x, 200, MAUS_LINKS, 0);
  eingabe_maus(x, 20, MAUS_BEWEGT, 0);  // no longer held
  eingabe_aufruf([this] {
    EXPECT_EQ(als_bild(element(n)), "ab|cd[ef");
    EXPECT_EQ(bild_farbe(schirm(), x + kwTextbreite("abcd") - 1, 12), std::uint32_t{FARBE_AUSWAHL});
    EXPECT_TRUE(wie_neu_gezeichnet());
  });
  // Soon enough after the first press to count as a double click, which selects everything: the
  // cursor goes to the end, the other end to 0.
  eingabe_maus(x, 20, MAUS_LINKS, 1);
  eingabe_maus(x, 20, MAUS_LINKS, 0);
  eingabe_aufruf([this] { EXPECT_EQ(als_bild(element(n)), "[abcdef|"); });
  eingabe_aufruf([this] {
    fokus_aendern(0);
    EXPECT_EQ(element(n).wort[ENTRY_CURSOR], -1);
    EXPECT_TRUE(wie_neu_gezeichnet());
  });
  ablaufen();
}

// Wherever the cursor goes in a text longer than its field, it stays in sight.
TEST_F(Feld, LangerTextFolgtDemCursor) {
  kwEntry_Text_setzen("EY", "0123456789012345678901234567890123456789");
  eingabe_mausklick(20, 20);
  // Searches one row of pixels across the entry for the pure red of the caret.
  const auto caret_zu_sehen = [] {
    for (int x = 10; x <= 110; ++x)
      if (bild_farbe(schirm(), x, 20) == 0xFF0000) return true;
    return false;
  };
  for (const int t : {TASTE_ENDE, TASTE_LINKS, TASTE_POS1, TASTE_RECHTS})
    for (int i = 0; i < 20; ++i) {
      eingabe_taste(t, 1);
      eingabe_aufruf([=] { ASSERT_TRUE(caret_zu_sehen()) << t << ", " << i; });
    }
  ablaufen();
}

// Half a number must not pass for a whole one.
TEST_F(Feld, LangerTextEndetMitPunkten) {
  const std::string lang = "100000 10000 10000";
  const auto bild = [](const std::string& text) {
    kwEntry_Text_setzen("EY", text);
    kwView_Update();
    return schirm().rgb;
  };
  eingabe_aufruf([&] {
    // Without the focus there is no caret to disturb the comparison of the pictures.
    kw.fokus = 0;
    const auto gezeigt = bild(lang);
    std::string soll;  // as much as fits into the entry with its dots
    // Keeps the longest beginning that fits with its dots into 100 - 8 = 92. lang has to be wider
    // than that: past its end substr returns the whole text, and the loop would not stop.
    for (std::size_t i = 1; kwTextbreite(lang.substr(0, i) + "…") <= 100 - 2 * 4; ++i) soll = lang.substr(0, i) + "…";
    EXPECT_TRUE(bild(soll) == gezeigt) << soll;
    EXPECT_FALSE(bild("100000 1000") == bild("100000 1000…")) << "what fits has none";
  });
  ablaufen();
}

// A text box hears of its rows: what they did with a key, and that one is left.
TEST_F(Buehne, ZeilenEinerTextbox) {
  static std::string gehoert;
  // A box that only writes down what its row tells it. fokus_verloren gets the number of the row,
  // so the name heard is "Zeile" and not "TB".
  constexpr static Elementart textbox = {.typ = KW_TEXTBOX,
                                         .taste = [](int, int code) { gehoert += std::to_string(code) + " "; },
                                         .fokus_verloren = [](int n) { gehoert += element(n).name + " "; },
                                         .toechter_treffen = true};
  kwElementposition_schreiben(kwElement_erzeugen(textbox, "TB", "Fenster"), 0, 0, 100, 36);
  kwElement_suchen(KW_TEXTBOX, "TB")->wort[ENTRY_TYP] = 1;
  kwEntry_erzeugen("Zeile", "TB");
  kwEntry_Abmessungen_setzen("Zeile", 0, 0, 100, 18);
  eingabe_mausklick(20, 10);
  eingabe_text("a$");
  for (const int t : {TASTE_RUECK, TASTE_RETURN, TASTE_HOCH, TASTE_POS1, TASTE_RUECK}) eingabe_taste(t, 1);
  eingabe_taste(TASTE_SHIFT, 1);
  eingabe_taste(TASTE_RETURN, 1);
  eingabe_maus(200, 200, MAUS_LINKS, 1);
  eingabe_maus(20, 10, MAUS_LINKS, 1);
  eingabe_aufruf([] {
    fokus_aendern(0);
    const auto code = [](int c) { return std::to_string(c) + " "; };
    // The first backspace is used up by the row and gives 0; the second, after Pos1, finds nothing
    // in front of the cursor and is passed on as CODE_RUECK. Shift and the Return after it add a
    // single 0. The loss of focus is heard once, in spite of the two clicks.
    const std::string tasten = code(0) + code(CODE_RETURN) + code(CODE_HOCH) + code(0) + code(CODE_RUECK) + code(0);
    EXPECT_EQ(gehoert, code('a') + code('$') + tasten + "Zeile ");
  });
  ablaufen();
}

// Random input on every control that shows a value: each event leaves the window as it should look.
TEST_F(Buehne, JedesEreignisHinterlaesstDasRichtigeBild) {
  for (int i = 0; i < 4; ++i) {
    const std::string nummer = std::to_string(i);
    kwButton_erzeugen("BT" + nummer, "Fenster");
    kwButton_Abmessungen_setzen("BT" + nummer, 10, 10 + 40 * i, 80, 25);
    kwButton_Typ_setzen("BT" + nummer, i);
    kwRadiobutton_erzeugen("RB" + nummer, "Fenster");
    kwRadiobutton_Abmessungen_setzen("RB" + nummer, 100, 10 + 40 * i, 50, 20);
    kwEntry_erzeugen("EY" + nummer, "Fenster");
    kwEntry_Abmessungen_setzen("EY" + nummer, 200, 10 + 40 * i, 60 + 10 * i, 22);
    kwSlider_erzeugen("SL" + nummer, "Fenster");
    kwSlider_Abmessungen_setzen("SL" + nummer, 300, 10 + 40 * i, 80, 20 + i);
    kwSlider_Button_setzen("SL" + nummer, 10 * i);
  }
  std::mt19937 zufall(1);
  const auto wuerfeln = [&zufall](int bis) { return static_cast<int>(zufall() % bis); };
  constexpr int tasten[] = {TASTE_LINKS, TASTE_RECHTS, TASTE_POS1, TASTE_ENDE, TASTE_RUECK, TASTE_ENTF, TASTE_TAB, TASTE_SHIFT};
  for (int i = 0; i < 4000; ++i) {
    const int art = wuerfeln(4);
    // 170 reaches just below the fourth row of controls, which ends at 130 + 25 = 155, so few
    // events fall into empty space.
    if (art == 0) eingabe_maus(wuerfeln(400), wuerfeln(170), MAUS_BEWEGT, 0);
    if (art == 1) eingabe_maus(wuerfeln(400), wuerfeln(170), MAUS_LINKS + wuerfeln(5), wuerfeln(2));
    // One printable ASCII character, from the space at 32 to 32 + 94 = 126, repeated one to five
    // times.
    if (art == 2) eingabe_text(std::string(1 + wuerfeln(5), static_cast<char>(' ' + wuerfeln(95))));
    // Press and release are drawn independently, so keys may repeat, stay down or be let go
    // without a press.
    if (art == 3) eingabe_taste(tasten[wuerfeln(std::size(tasten))], wuerfeln(2));
    eingabe_aufruf([i] { ASSERT_TRUE(wie_neu_gezeichnet()) << i; });
  }
  ablaufen();
}

}  // namespace
}  // namespace korvex
