/*
 * Clicks rows of a tree view inside a scrolling container and checks the callbacks, the height of
 * the tree and what is painted. The fixture builds the tree and collects item and check callbacks
 * as strings in gehoert. druecken() turns a row number into a point, so rows are counted as they
 * stand after earlier presses. Functions queued with eingabe_aufruf run in ablaufen(); the
 * questions about daughters need no running window.
 */
#include "toolkit/baum.h"

#include "toolkit/buehne.h"
#include "toolkit/container.h"
#include "toolkit/menue.h"
#include "toolkit/routing.h"

namespace korvex {
namespace {

// Rows of 18 points in a white container of 200 x 100 that scrolls:
//
//   A                leaf
//   [+] B            with B1 [x], B2 [ ] greyed
//   [+]-[ ] C        with !C1
struct Baum : Buehne {
  static inline std::vector<std::string> gehoert;
  Baum() {
    gehoert.clear();
    kwRueckrufe.kwUserTreeviewItem_Mausevent = [](const char* name, const Mausevent& e) {
      // The name is followed by the mouse button: "B1" is item B pressed with button 1, and a
      // press on item B1 would give "B11".
      gehoert.push_back(name + std::to_string(e.taste));
    };
    kwRueckrufe.kwUserTreeviewItem_Checkevent = [](const char* name, int zustand) {
      gehoert.push_back(name + std::string("=") + std::to_string(zustand));
    };
    kwContainer_erzeugen("CO", "Fenster");
    kwContainer_Abmessungen_setzen("CO", 0, 0, 200, 100);
    kwContainer_Hintergrundfarbe_setzen("CO", 255, 255, 255);
    kwContainer_Yscroll_setzen("CO");
    kwTreeview_erzeugen("TV", "CO");
    for (const auto& [name, mutter] : {std::pair{"A", "TV"}, {"B", "TV"}, {"B1", "B"}, {"B2", "B"}, {"C", "TV"}, {"!C1", "C"}}) {
      kwTreeviewItem_erzeugen(name, mutter);
      kwTreeviewItem_Text_setzen(name, std::string("Item ") + name);
    }
    kwTreeviewItem_Checkbox_setzen("B1", CHECKBOX_MIT);
    kwTreeviewItem_Checkbox_setzen("B2", CHECKBOX_OHNE);
    kwTreeviewItem_Schriftfarbe_setzen("B2", 1);
    kwTreeviewItem_Checkbox_setzen("C", CHECKBOX_OHNE);
  }
  static void druecken(int x, int zeile, int taste = MAUS_LINKS) {
    for (const int unten : {1, 0}) kwWindowsMausevent(x, zeile * 18 + 9, taste, unten);
  }
  static int hoehe() { return kwElement_suchen(KW_TREEVIEW, "TV")->hoehe; }
};

TEST_F(Baum, WasEinDruckTrifft) {
  // The cases build on one another. Opening B moves C from row 2 to row 4; once C is open too,
  // closing B leaves 6 - 2 = 4 rows, with !C1 in row 3. A check event carries the new state: B1
  // starts with its check and reports 1, then 2.
  struct {
    int x, zeile;
    const char* gehoert;
    int hoehe;  // of the tree afterwards
  } faelle[] = {
      {5, 0, "A1", 3 * 18},    {190, 0, "", 3 * 18},    {25, 1, "B1", 3 * 18},   {4, 1, "", 5 * 18},  // opens B
      {46, 2, "B1=1", 5 * 18}, {46, 2, "B1=2", 5 * 18}, {46, 3, "B2=1", 5 * 18},                      // greyed: it stays
      {65, 3, "B21", 5 * 18},  {25, 4, "C=2", 5 * 18},  {45, 4, "C1", 5 * 18},   {4, 4, "", 6 * 18},
      {4, 1, "", 4 * 18},   // C opens, B closes
      {45, 3, "", 4 * 18},  // an internal item is the toolkit's own business
  };
  eingabe_aufruf([&] {
    for (const auto& f : faelle) {
      gehoert.clear();
      druecken(f.x, f.zeile);
      EXPECT_EQ(gehoert, *f.gehoert ? std::vector<std::string>{f.gehoert} : std::vector<std::string>{}) << f.x << ", " << f.zeile;
      EXPECT_EQ(hoehe(), f.hoehe) << f.x << ", " << f.zeile;
      EXPECT_TRUE(wie_neu_gezeichnet());
    }
  });
  ablaufen();
}

// 6 rows of 18 in 100 points: the last one is cut.
TEST_F(Baum, NurGanzeZeilen) {
  for (const char* name : {"B", "C"}) kwTreeviewItem_Expandieren_setzen(name, 1);
  eingabe_aufruf([] {
    const auto rand = [] { return kwElement_suchen(KW_CONTAINER, "CO")->wort[DAUMEN_Y] > 0; };
    // Looks for a point that is not white, and stops at 150 to keep clear of the scroll bar at the
    // right.
    const auto bemalt = [](int oben, int unten) {
      for (int y = oben; y < unten; ++y)
        for (int x = 0; x < 150; ++x)
          if (bild_farbe(schirm(), x, y) != 0xFFFFFF) return true;
      return false;
    };
    EXPECT_TRUE(rand());
    EXPECT_TRUE(bemalt(72, 90));
    EXPECT_FALSE(bemalt(91, 100));
    // Row 5 would cover 90 to 108 but is not drawn, and this press at 99 must not count for it.
    druecken(65, 5);
    EXPECT_EQ(kwElement_suchen(KW_TREEVIEW, "TV")->wort[0], 0);
    // Without B1 and B2 four rows need 72 points, which fit into 100, so the scroll bar goes.
    kwTreeviewItem_Expandieren_setzen("B", 0);
    kwTreeview_Update("TV");
    EXPECT_FALSE(rand());
  });
  ablaufen();
}

TEST_F(Baum, DieLetzteWahlLaesstNichtsZurueck) {
  kwContainer_Abmessungen_setzen("CO", 20, 0, 200, 100);
  eingabe_aufruf([] {
    druecken(25, 0);
    druecken(45, 1);
    EXPECT_EQ(gehoert, (std::vector<std::string>{"A1", "B1"}));
    EXPECT_TRUE(wie_neu_gezeichnet());
  });
  ablaufen();
}

TEST_F(Baum, MenueStehtNebenDemItem) {
  kwMenuItem_erzeugen("MI", "");
  kwMenuItem_erzeugen("MI1", "MI");
  kwRueckrufe.kwUserTreeviewItem_Mausevent = [](const char*, const Mausevent&) { kwMenuItem_aufrufen("MI"); };
  eingabe_aufruf([] {
    druecken(5, 0, MAUS_RECHTS);
    // The width of the text places the menu, not the pointer at x = 5.
    EXPECT_EQ(kwElement_suchen(KW_MENUITEM, "MI1")->x, kwTextbreite("Item A") + 6);
    EXPECT_TRUE(wie_neu_gezeichnet());
  });
  ablaufen();
}

TEST_F(Baum, Toechter) {
  char text[kwtextpuffer];
  EXPECT_EQ(kwTreeviewItem_Toechteranzahl("B"), 2);
  kwTreeviewItem_Tochtername("B", 2, text);
  EXPECT_STREQ(text, "B2");
  kwTreeviewItem_Tochtertext("B", 1, text);
  EXPECT_STREQ(text, "Item B1");
  // Daughters are numbered from 1. A number outside 1 to 2 must clear the buffer, which still
  // holds "Item B1" at first.
  for (const int nummer : {-1, 0, 3}) {
    kwTreeviewItem_Tochtername("B", nummer, text);
    EXPECT_STREQ(text, "");
  }
  kwElement_loeschen("B1");
  // The numbers close up after a deletion: B2 was 2 and is now 1.
  kwTreeviewItem_Tochtername("B", 1, text);
  EXPECT_STREQ(text, "B2");
}

}  // namespace
}  // namespace korvex
