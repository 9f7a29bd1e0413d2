/*
 * Operates menus with simulated mouse and key events and checks positions, visibility, reported
 * choices and the picture on the screen. The fixture supplies an empty menu bar and collects the
 * names that the toolkit reports as chosen. Tests add items to the bar or to a context menu
 * without a mother, then press them by name. Steps are lined up with the eingabe functions, and
 * ablaufen() comes last. Two pictures are compared: schirm() lacks an open menu, fensterbild()
 * shows it.
 */
#include "toolkit/menue.h"

#include "platform/tasten.h"
#include "toolkit/buehne.h"
#include "toolkit/button.h"
#include "toolkit/container.h"
#include "toolkit/opengl.h"
#include "toolkit/routing.h"

namespace korvex {
namespace {

constexpr int hoch = 26;  // a row

struct Menue : Buehne {
  // Static, so that the callback can reach it without a capture. It outlives a test and is
  // therefore emptied by the constructor.
  static inline std::vector<std::string> gewaehlt;
  Menue() {
    gewaehlt.clear();
    kwRueckrufe.kwUserMenuItem_ausgewaehlt = [](const char* name) { gewaehlt.emplace_back(name); };
    kwMenubar_erzeugen("MB", "Fenster");
    kwMenubar_Abmessungen_setzen("MB", 5, 5, 3000, 50);
  }
  static void items(std::string_view mutter, const std::vector<std::string>& namen) {
    for (const std::string& name : namen) {
      kwMenuItem_erzeugen(name, mutter);
      kwMenuItem_Text_setzen(name, name);
      kwMenuItem_Abmessungen_setzen(name, 0, 0, 50, 34);
      kwMenuItem_Textposition_setzen(name, 2, 20);
    }
  }
  // The item has to exist, as the pointer is followed at once.
  static Element& item(const char* name) { return *kwElement_suchen(KW_MENUITEM, name); }
  static Rechteck ort(const char* name) { return {item(name).x, item(name).y, item(name).breite, item(name).hoehe}; }
  static bool offen(const char* name) { return item(name).zustand != KW_VERBORGEN; }
  static void klick(int x, int y) {
    // The pointer is moved there first, as with a real mouse, and then pressed and released.
    kwWindowsMausevent(x, y, MAUS_BEWEGT, 0);
    for (const int unten : {1, 0}) kwWindowsMausevent(x, y, MAUS_LINKS, unten);
  }
  // Items of an open menu hold window coordinates, so ort() is enough for them. The place of an
  // item in the bar has to be worked out first.
  static void druecken(const char* name) {
    const bool leiste = kwElementtyp_lesen(item(name).mutter) == KW_MENUBAR;
    const Rechteck r = leiste ? kwElementposition_bestimmen(kwElementnummer_bestimmen(KW_MENUITEM, name)) : ort(name);
    klick(r.x + r.breite / 2, r.y + r.hoehe / 2);
  }
};

TEST_F(Menue, LeisteBrichtUmUndSchiebtDasFensterNachUnten) {
  // This test needs a larger window. It starts the view afresh, and so the bar of the fixture has
  // to be created again.
  kwView_zuruecksetzen();
  kwView_initialisieren("Fenster", 1260, 870);
  kwView_Randabstand_setzen("Fenster", 10);
  kwMenubar_erzeugen("MB", "Fenster");
  kwMenubar_Abmessungen_setzen("MB", 5, 5, 3000, 50);
  kwMenubar_Orientierung_setzen("MB", MENUBAR_REIHE | MENUBAR_UMBRUCH);
  items("MB", {"A", "B", "C", "D"});
  kwContainer_erzeugen("CO_Splitter", "Fenster");
  kwContainer_Abmessungen_setzen("CO_Splitter", 0, 0, 3000, 2000);
  kwContainer_Splitter_setzen("CO_Splitter", 1, 240, 10);
  kwContainer_erzeugen("CO_Zeichenflaeche", "CO_Splitter");
  kwContainer_Abmessungen_setzen("CO_Zeichenflaeche", 0, 0, 3000, 2000);
  kwContainer_Splitterfeld_zwei_setzen("CO_Zeichenflaeche");
  kwOpenGL_erzeugen("OpenGL", "CO_Zeichenflaeche");
  const auto erwarten = [](int leiste, Rechteck ansicht) {
    EXPECT_EQ(kwElement_suchen(KW_MENUBAR, "MB")->hoehe, leiste);
    const Rechteck r = kwElementposition_bestimmen(kw.openglfenster);
    EXPECT_EQ((std::array{r.x, r.y, r.breite, r.hoehe}), (std::array{ansicht.x, ansicht.y, ansicht.breite, ansicht.hoehe}));
  };
  // One row takes 5 + 34 + 5 = 44 points, so the view below starts at 5 + 44 = 49. Its left edge
  // is 240 for the first field plus 10 for the splitter.
  eingabe_aufruf([=] { erwarten(44, {250, 49, 980, 761}); });
  eingabe_groesse(240, 820);  // room for 225: a fourth item ends at 220
  eingabe_aufruf([=] { EXPECT_EQ(item("D").y, 5); });
  // Now there is room for 215 only, less than 5 + 4 * 50 + 3 * 5 = 220. D moves to a second row at
  // 5 + 34 + 5 = 44, and the bar grows to 83.
  eingabe_groesse(230, 820);
  eingabe_aufruf([=] {
    EXPECT_EQ(item("D").x, 5);
    EXPECT_EQ(item("D").y, 44);
    EXPECT_EQ(kwElement_suchen(KW_CONTAINER, "CO_Splitter")->y, 5 + 83);
    kwMenuItem_Abmessungen_setzen("A", 0, 0, 600, 20);  // alone in its row, however narrow the window
    // A hidden item takes no room: C starts the row below A, at 5 + 20 + 5 = 30.
    item("B").zustand = KW_VERBORGEN;
    kwMenubar_Update("MB");
    EXPECT_EQ(item("A").y, 5);
    EXPECT_EQ(item("C").y, 30);
    EXPECT_TRUE(wie_neu_gezeichnet());
  });
  ablaufen();
}

// Where a context menu of 120 points or so opens in a window of 400 x 300.
TEST_F(Menue, PasstInsFenster) {
  items("", {"M"});
  items("M", {"gesperrt", "eins", "zwei"});
  items("zwei", {"Unterpunkt mit Text", "zweiter"});
  // A disabled item is left out of the menu, so two rows remain, 52 points high.
  kwMenuItem_aktivieren("gesperrt", 0);
  struct {
    int x, y;
    bool rechts, unten, untermenue_links;
  } faelle[] = {{50, 50, false, false, false},
                {250, 50, false, false, true},
                {395, 50, true, false, true},
                {50, 290, false, true, false},
                {399, 299, true, true, true}};
  eingabe_aufruf([&] {
    for (const auto& f : faelle) {
      // The menu opens at the last known mouse position, which is set here without an event.
      kw.mausx = f.x, kw.mausy = f.y;
      kwMenuItem_aufrufen("M");
      const Rechteck r = ort("eins");
      EXPECT_FALSE(offen("gesperrt"));
      EXPECT_EQ(r.x, f.rechts ? 400 - r.breite : f.x + 1);
      // A menu that would pass the lower edge is moved up until it ends there: for y = 290 it
      // starts at 300 - 52 = 248.
      EXPECT_EQ(r.y, f.unten ? 300 - 2 * hoch : f.y);
      EXPECT_EQ(ort("zwei").y, r.y + hoch);
      EXPECT_EQ(bild_farbe(fensterbild(), r.x + 50, r.y), 0x808080u);  // the edge, though the first item is not there
      druecken("zwei");
      const Rechteck u = ort("zweiter");
      // The submenu overlaps its neighbour by one point. With the mouse at 250 the first menu
      // still fits on the right, but the submenu has to go left.
      EXPECT_EQ(u.x, f.untermenue_links ? std::max(std::min(r.x, f.x) - u.breite + 1, 0) : r.x + r.breite - 1) << f.x;
      EXPECT_LE(u.y + hoch, 300);
      klick(1, 150);
      EXPECT_TRUE(wie_neu_gezeichnet());
    }
  });
  ablaufen();
}

TEST_F(Menue, WahlSchliesstAllesUndWirdGemeldet) {
  items("MB", {"Datei", "Direkt"});
  items("Datei", {"Geometrie", "Ergebnis", "Ende"});
  items("Geometrie", {"Lesen", "Schreiben"});
  items("Ergebnis", {"Neu"});
  eingabe_aufruf([] {
    const Bild vorher = schirm();
    druecken("Datei");
    druecken("Geometrie");
    EXPECT_TRUE(offen("Lesen"));
    druecken("Ergebnis");  // takes the place of its neighbour's submenu
    EXPECT_TRUE(offen("Neu") && !offen("Lesen") && offen("Ende"));
    druecken("Neu");
    EXPECT_FALSE(offen("Neu") || offen("Ende"));
    // Nothing of the menus may remain on the screen after the choice.
    EXPECT_EQ(schirm().rgb, vorher.rgb);
    druecken("Direkt");
    druecken("Datei");
    druecken("Datei");  // closes it again
    for (const char* name : {"Direkt", "Geometrie", "Ergebnis", "Ende"}) kwMenuItem_aktivieren(name, 0);
    druecken("Direkt");
    druecken("Datei");  // there is nothing to show
    EXPECT_EQ(kw.menuitem, 0);
    // Opening a submenu is not reported. Datei is, the last time, because all its items are
    // disabled and it then acts like a plain item. The press on the disabled Direkt leaves no
    // entry.
    EXPECT_EQ(gewaehlt, (std::vector<std::string>{"Neu", "Direkt", "Datei"}));
  });
  ablaufen();
}

TEST_F(Menue, DruckDanebenSchliesstUndWirkt) {
  static int knopf;
  knopf = 0;
  kwRueckrufe.kwUserButton_Mausevent = [](const char*, const Mausevent&) { ++knopf; };
  kwButton_erzeugen("BT", "Fenster");
  kwButton_Abmessungen_setzen("BT", 250, 200, 50, 25);
  items("", {"M"});
  items("M", {"eins", "zwei"});
  eingabe_maus(100, 100, MAUS_BEWEGT, 0);
  eingabe_aufruf([] { kwMenuItem_aufrufen("M"); });
  // A release and a turn of the wheel over the button neither close the menu nor reach the button,
  // so the count is still 0 before the press.
  eingabe_maus(260, 210, MAUS_LINKS, 0);
  eingabe_maus(260, 210, MAUS_RAD_VOR, 0);
  eingabe_aufruf([] { EXPECT_TRUE(offen("eins")); });
  eingabe_maus(260, 210, MAUS_LINKS, 1);
  eingabe_aufruf([] {
    EXPECT_FALSE(offen("eins"));
    EXPECT_EQ(knopf, 1);
    kwMenuItem_aufrufen("M");
  });
  // Escape closes the menu as well, but nothing is passed on to the button.
  eingabe_taste(TASTE_ESC, 1);
  eingabe_aufruf([] {
    EXPECT_FALSE(offen("eins"));
    EXPECT_EQ(knopf, 1);
  });
  ablaufen();
}

// The application may redraw the window at any time: a clock ticks, a log grows.
TEST_F(Menue, BleibtObenauf) {
  items("", {"M"});
  items("M", {"eins", "zwei"});
  eingabe_maus(100, 100, MAUS_BEWEGT, 0);
  eingabe_aufruf([] {
    kwMenuItem_aufrufen("M");
    const Bild vorher = fensterbild();
    // Makes sure that the menu is visible at all, otherwise the comparison after the redraw would
    // prove nothing.
    EXPECT_NE(vorher.rgb, schirm().rgb);
    kwView_Update();
    EXPECT_EQ(fensterbild().rgb, vorher.rgb);
  });
  ablaufen();
}

}  // namespace
}  // namespace korvex
