/*
 * Opens, pages and closes a combobox named CX with simulated input and compares the rows it shows
 * with the expected ones. The fixture creates the box and notes its change callbacks in geaendert.
 * The tests put their steps into functions given to eingabe_aufruf, which run in order with the
 * other queued input once ablaufen() starts the window. Inside them druecken() clicks, and liste()
 * and text() read back the result.
 */
#include "toolkit/auswahlliste.h"

#include "platform/tasten.h"
#include "toolkit/buehne.h"
#include "toolkit/button.h"
#include "toolkit/eingabe.h"
#include "toolkit/routing.h"
#include "toolkit/tooltip.h"

namespace korvex {
namespace {

struct Auswahlliste : Buehne {
  // Static, because the callback is a lambda without captures. It outlives a single test, so the
  // constructor empties it.
  static inline std::vector<std::string> geaendert;
  Auswahlliste() {
    geaendert.clear();
    kwRueckrufe.kwUserCombobox_Text_geaendert = [](const char* name) { geaendert.emplace_back(name); };
    kwCombobox_erzeugen("CX", "Fenster");
    kwCombobox_Abmessungen_setzen("CX", 100, 50, 120, 22);
  }
  static void items(int anzahl) {
    for (int i = 1; i <= anzahl; ++i) {
      kwComboboxItem_erzeugen("CI" + std::to_string(i), "CX");
      kwComboboxItem_Text_setzen("CI" + std::to_string(i), std::to_string(i));
    }
  }
  // Hands the events over directly instead of queueing them, so the next line can check the
  // effect. The move comes first and puts the pointer over the target.
  static void druecken(int x, int y) {
    kwWindowsMausevent(x, y, MAUS_BEWEGT, 0);
    for (const int unten : {1, 0}) kwWindowsMausevent(x, y, MAUS_LINKS, unten);
  }
  // "1 2 3 @73": the rows from the top down and where they begin
  static std::string liste() {
    std::string text;
    int oben = -1;
    for (int t = kwElementtochter_lesen(kwElementnummer_bestimmen(KW_COMBOBOX, "CX")); t; t = kwElementschwester_lesen(t)) {
      // Items that are switched off or on another page are hidden, so the visible page remains. A
      // floating daughter such as a tooltip is no row.
      if (element(t).zustand == KW_VERBORGEN || element(t).art->schwebend) continue;
      if (oben < 0) oben = element(t).y;
      text += element(t).text + " ";
    }
    return oben < 0 ? "" : text + "@" + std::to_string(oben);
  }
  static std::string text() {
    char puffer[kwtextpuffer];
    kwCombobox_Text_lesen("CX", puffer);
    return puffer;
  }
};

TEST_F(Auswahlliste, PlatzUndBlaettern) {
  static const auto oeffnen = [](int y, int hoehe) {
    kwCombobox_Abmessungen_setzen("CX", 100, y, 120, hoehe);
    kwView_Update();
    druecken(150, y + 5);
  };
  constexpr int pfeil = 210;  // the right end of a row
  items(9);
  kwComboboxItem_aktivieren("CI1", 0);
  kwComboboxItem_aktivieren("CI5", 0);
  eingabe_aufruf([] {
    oeffnen(50, 22);
    EXPECT_EQ(liste(), "2 3 4 6 7 8 9 @73");
    druecken(pfeil, 72 + 6 * 20 + 10);  // nothing follows the last one, so this chooses it
    EXPECT_EQ(text(), "9");
    // A box of 16 has rows of 16, where one of 22 has rows of 20. CI2 stands at 67, one point
    // below the box, and CI3 one row lower at 83.
    oeffnen(50, 16);
    EXPECT_EQ(kwElement_suchen(KW_COMBOBOXITEM, "CI3")->y, 67 + 16);
    druecken(300, 200);
    oeffnen(210, 22);  // three rows of 20 fit below 232, but all of them above
    EXPECT_EQ(liste(), "2 3 4 6 7 8 9 @70");
    druecken(300, 5);
    EXPECT_TRUE(wie_neu_gezeichnet());
  });
  eingabe_groesse(400, 140);
  eingabe_aufruf([] {
    oeffnen(50, 22);  // three rows below, two above
    EXPECT_EQ(liste(), "2 3 4 @73");
    // The third row spans 113 to 133 and carries the arrow down. Counted from 0, the pages start
    // at row 0, then 3, then 4 instead of 6, so that three rows stay visible. Going up, 4 - 3 = 1
    // gives 3 4 6, and 1 - 3 is held at 0.
    druecken(pfeil, 122);
    EXPECT_EQ(liste(), "6 7 8 @73");
    druecken(pfeil, 122);
    EXPECT_EQ(liste(), "7 8 9 @73");  // the last page is full
    druecken(pfeil, 82);
    EXPECT_EQ(liste(), "3 4 6 @73");
    druecken(pfeil, 82);
    EXPECT_EQ(liste(), "2 3 4 @73");
    druecken(pfeil, 82);
    EXPECT_EQ(text(), "2");
  });
  eingabe_groesse(400, 75);
  eingabe_aufruf([] {
    oeffnen(30, 22);  // a single row has both arrows
    EXPECT_EQ(liste(), "2 @53");
    druecken(pfeil, 62);
    druecken(pfeil, 62);
    EXPECT_EQ(liste(), "4 @53");
    druecken(pfeil - 16, 62);
    EXPECT_EQ(liste(), "3 @53");
    druecken(150, 62);
    EXPECT_EQ(text(), "3");
  });
  ablaufen();
}

// Near the lower edge a long list opens upwards, as high as the window.
TEST_F(Auswahlliste, ZweihundertItemsUntenImFenster) {
  items(200);
  kwCombobox_Abmessungen_setzen("CX", 100, 650, 120, 22);
  eingabe_groesse(600, 700);
  eingabe_aufruf([] {
    // The 650 points above the box hold 32 rows of 20, and 650 - 640 = 10 is where they begin on
    // either page.
    const auto seite = [](int von, int bis) {
      std::string zeilen;
      for (int i = von; i <= bis; ++i) zeilen += std::to_string(i) + " ";
      return zeilen + "@10";
    };
    druecken(150, 660);
    EXPECT_EQ(liste(), seite(1, 32));
    druecken(210, 645);
    EXPECT_EQ(liste(), seite(33, 64));
    druecken(210, 15);
    EXPECT_EQ(liste(), seite(1, 32));
  });
  ablaufen();
}

// The longest text is to be read as a whole, also where the box is narrow and stands at the edge.
TEST_F(Auswahlliste, SoBreitWieDerLaengsteText) {
  items(3);
  const std::string lang = "Vergleichsspannung nach der Gestaltaenderungshypothese";
  kwComboboxItem_Text_setzen("CI2", lang);
  eingabe_aufruf([=] {
    for (const int x : {10, 330}) {
      kwCombobox_Abmessungen_setzen("CX", x, 50, 60, 22);
      druecken(x + 30, 60);
      const Element& e = *kwElement_suchen(KW_COMBOBOXITEM, "CI2");
      EXPECT_EQ(e.breite, kwTextbreite(lang) + 12);
      // The list starts at the left edge of its box, unless it would pass the window's right edge
      // at 400; then it moves left.
      EXPECT_EQ(e.x, std::min(x, 400 - e.breite));
      druecken(x + 30, 60);
    }
  });
  ablaufen();
}

TEST_F(Auswahlliste, OeffnenWaehlenSchliessen) {
  static int knopf;
  knopf = 0;
  kwRueckrufe.kwUserButton_Mausevent = [](const char*, const Mausevent&) { ++knopf; };
  kwButton_erzeugen("BT", "Fenster");
  kwButton_Abmessungen_setzen("BT", 250, 200, 50, 25);
  eingabe_aufruf([] {
    druecken(150, 60);
    EXPECT_EQ(kw.comboitem, 0);  // without items there is no list
    items(3);
    kwView_Update();
    // Puts the pointer on the box before the picture is taken, so that hovering makes no
    // difference between the two pictures.
    kwWindowsMausevent(150, 60, MAUS_BEWEGT, 0);
    const Bild vorher = schirm();
    druecken(150, 60);
    EXPECT_EQ(liste(), "1 2 3 @73");
    druecken(150, 60);
    EXPECT_EQ(liste(), "");
    EXPECT_EQ(schirm().rgb, vorher.rgb);
    druecken(150, 60);
    druecken(150, 102);
    EXPECT_EQ(text(), "2");
    EXPECT_EQ(geaendert, (std::vector<std::string>{"CX"}));
    druecken(150, 60);
    druecken(260, 210);  // closes the list and is for the button
    EXPECT_EQ(liste(), "");
    EXPECT_EQ(knopf, 1);
    EXPECT_EQ(geaendert.size(), 1u);
  });
  ablaufen();
}

// A tooltip stands among the items, but is none.
TEST_F(Auswahlliste, MitTooltip) {
  kwTooltip_erzeugen("TP", "CX");
  kwTooltip_Text_setzen("TP", "Hinweis");
  // Looks at a point right of the box, which ends at 220. It takes fensterbild(), because a
  // tooltip lies over the window.
  const auto tooltip = [](bool da) { eingabe_aufruf([da] { EXPECT_EQ(bild_farbe(fensterbild(), 245, 55) == 0xF8F8F8u, da); }); };
  eingabe_aufruf([] {
    druecken(150, 60);
    EXPECT_EQ(kw.comboitem, 0) << "there is nothing to choose";
    items(2);
    char name[kwtextpuffer];
    kwCombobox_Itemname_lesen("CX", 1, name);
    EXPECT_STREQ(name, "CI1");
    EXPECT_EQ(kwCombobox_Itemanzahl_lesen("CX"), 2);
  });
  eingabe_maus(150, 60, MAUS_BEWEGT, 0);
  // After 400 the tooltip is still absent, after 600 in all it is there.
  eingabe_warten(400);
  tooltip(false);
  eingabe_warten(200);
  tooltip(true);
  eingabe_mausklick(150, 60);
  eingabe_maus(151, 60, MAUS_BEWEGT, 0);
  eingabe_warten(1000);
  tooltip(false);
  eingabe_aufruf([] { EXPECT_EQ(liste(), "1 2 @73"); });
  eingabe_taste(TASTE_ESC, 1);
  eingabe_aufruf([] {
    EXPECT_EQ(liste(), "");
    EXPECT_TRUE(wie_neu_gezeichnet());
  });
  ablaufen();
}

TEST_F(Auswahlliste, MitEingabefeld) {
  items(3);
  for (const char* name : {"EY", "EY2"}) kwEntry_erzeugen(name, "Fenster");
  const auto zustand = [](const char* name) { return kwElement_suchen(KW_ENTRY, name)->zustand; };
  kwCombobox_Entry_zuweisen("CX", "EY2");
  kwCombobox_Entry_zuweisen("CX", "EY");
  EXPECT_EQ(zustand("EY2"), 0);
  EXPECT_EQ(kwCombobox_Entry_aktiv("CX"), 1);
  eingabe_aufruf([=] {
    // With a field assigned, a press on the text part gives it the focus and the list stays
    // closed; the right end at 210 opens the list.
    druecken(150, 60);
    EXPECT_EQ(element(kw.fokus).name, "EY");
    EXPECT_EQ(liste(), "");
    druecken(210, 60);
    EXPECT_EQ(liste(), "1 2 3 @73");
    druecken(150, 82);
    EXPECT_TRUE(wie_neu_gezeichnet());
    kwElement_loeschen("EY");
    EXPECT_EQ(kwCombobox_Entry_aktiv("CX"), 0);
    kwCombobox_Entry_zuweisen("CX", "EY2");
    kwCombobox_Entry_zuweisen("CX", "");
    EXPECT_EQ(zustand("EY2") + kwCombobox_Entry_aktiv("CX"), 0);
  });
  ablaufen();
}

}  // namespace
}  // namespace korvex
