/*
 * Clicks push, radio and check buttons and compares their states, colours and callbacks with the
 * expected ones. The callbacks append to the shared string gehoert, and a test alternates input
 * with erwarten(), which compares and empties it. Both are queued and run in that order in
 * ablaufen(). The test of widths asks the layout directly and needs no running window.
 */
#include "toolkit/button.h"

#include "toolkit/buehne.h"
#include "toolkit/container.h"
#include "toolkit/label.h"

namespace korvex {
namespace {

std::string gehoert;

// "BT_A1 " for a press on BT_A; radio and check buttons by their name alone.
struct Knoepfe : Buehne {
  Knoepfe() {
    gehoert.clear();
    kwRueckrufe.kwUserButton_Mausevent = [](const char* name, const Mausevent& e) {
      gehoert += name + std::to_string(e.ereignis) + " ";
    };
    kwRueckrufe.kwUserRadiobutton_Markierevent = [](const char* name) { gehoert += std::string(name) + " "; };
    kwRueckrufe.kwUserCheckbutton_Checkevent = kwRueckrufe.kwUserRadiobutton_Markierevent;
  }
  // Queues the check, so soll is copied for the time when the input runs. Emptying gehoert at the
  // end lets the next call see just the events that came after this one.
  static void erwarten(const std::string& soll) {
    eingabe_aufruf([soll] {
      EXPECT_EQ(gehoert, soll);
      EXPECT_TRUE(wie_neu_gezeichnet()) << soll;
      gehoert.clear();
    });
  }
};

void knopf(const char* name, int x, int y) {
  kwButton_erzeugen(name, "Fenster");
  kwButton_Abmessungen_setzen(name, x, y, 80, 25);
}
int zustand(const char* name) { return kwElement_suchen(KW_ALLE, name)->zustand; }

TEST_F(Knoepfe, MeldenDenDruckUndZeigenIhreZustaende) {
  knopf("BT_A", 10, 10);
  knopf("!Innen", 10, 50);
  knopf("BT_Aus", 10, 90);
  kwButton_aktivieren("BT_Aus", 0);
  // Each row is one event and what must follow it; zustand is that of BT_A, even where the pointer
  // is over another button. A press reports at once, its release is silent. Dragged off, BT_A
  // stays pressed until the release outside. !Innen and the switched-off BT_Aus report nothing.
  struct {
    int x, y, code, unten, zustand;
    std::uint32_t farbe;  // of the upper field
    const char* gehoert;
  } schritte[] = {
      {20, 20, MAUS_BEWEGT, 0, KW_BESUCHT, 0xE1F3FC, ""},        {20, 20, MAUS_LINKS, 1, KW_GEDRUECKT, 0xE5F4FC, "BT_A1 "},
      {20, 20, MAUS_LINKS, 0, KW_BESUCHT, 0xE1F3FC, ""},         {20, 20, MAUS_LINKS, 1, KW_GEDRUECKT, 0xE5F4FC, "BT_A1 "},
      {200, 20, MAUS_BEWEGT, 0, KW_GEDRUECKT, 0xE5F4FC, ""},     {200, 20, MAUS_LINKS, 0, KW_SICHTBAR, 0xEDEDED, ""},
      {20, 20, MAUS_LINKS, 1, KW_GEDRUECKT, 0xE5F4FC, "BT_A1 "}, {20, 20, MAUS_LINKS, 0, KW_BESUCHT, 0xE1F3FC, ""},
      {20, 60, MAUS_BEWEGT, 0, KW_SICHTBAR, 0xEDEDED, ""},       {20, 60, MAUS_LINKS, 1, KW_SICHTBAR, 0xEDEDED, ""},
      {20, 60, MAUS_LINKS, 0, KW_SICHTBAR, 0xEDEDED, ""},        {20, 100, MAUS_LINKS, 1, KW_SICHTBAR, 0xEDEDED, ""},
  };
  for (const auto& s : schritte) {
    eingabe_maus(s.x, s.y, s.code, s.unten);
    eingabe_aufruf([s] {
      EXPECT_EQ(zustand("BT_A"), s.zustand) << s.x << ", " << s.y;
      EXPECT_EQ(bild_farbe(schirm(), 50, 12), s.farbe);
      EXPECT_EQ(zustand("BT_Aus"), KW_SICHTBAR);
    });
    erwarten(s.gehoert);
  }
  ablaufen();
}

// A dialog that its own button closes must not leave anything on the screen, and must look untouched when it comes again.
TEST_F(Knoepfe, DerKnopfSchliesstSeinenDialog) {
  kwContainer_erzeugen("CO", "Fenster");
  kwButton_erzeugen("BT_Zu", "CO");
  kwButton_Abmessungen_setzen("BT_Zu", 10, 10, 50, 25);
  knopf("BT_Weg", 200, 10);
  // Replaces the fixture's callback, so gehoert stays empty and erwarten("") serves for its
  // comparison with a fresh drawing. The button vanishes during the press, before its release
  // arrives.
  kwRueckrufe.kwUserButton_Mausevent = [](const char* name, const Mausevent&) {
    name == std::string("BT_Zu") ? kwContainer_Sichtbarkeit_setzen("CO", 0) : kwButton_Sichtbarkeit_setzen("BT_Weg", 0);
    kwView_Update();
  };
  eingabe_mausklick(20, 20);
  erwarten("");
  eingabe_mausklick(210, 20);
  erwarten("");
  eingabe_maus(100, 200, MAUS_BEWEGT, 0);
  // Hiding the container does not hide the button's own state, which must have gone back from
  // pressed to plain visible. BT_Weg was hidden itself, and the late release must not bring it
  // back.
  eingabe_aufruf([] {
    EXPECT_EQ(zustand("BT_Zu"), KW_SICHTBAR);
    EXPECT_EQ(zustand("BT_Weg"), KW_VERBORGEN);
  });
  ablaufen();
}

// The release after the press went to the list that the press had opened. The next drag is not the button's any more.
TEST_F(Knoepfe, DerKnopfOeffnetEineListe) {
  static int moves;
  moves = 0;
  // Two bare kinds of element suffice: a list without functions, and an area that counts drags
  // with the left button held. Were the mouse still the button's, the count would stay 0.
  constexpr static Elementart liste = {.typ = KW_COMBOBOX};
  constexpr static Elementart flaeche = {.typ = KW_OPENGL, .maus = [](int n, Mausevent e) {
                                           moves += e.ereignis == MAUS_ZIEHEN && e.gehalten == MAUS_LINKS;
                                           return n;
                                         }};
  knopf("BT", 10, 10);
  kwElement_erzeugen(liste, "CX", "Fenster");
  kwElementposition_schreiben(kwElement_erzeugen(flaeche, "Flaeche", "Fenster"), 100, 100, 100, 100);
  kwRueckrufe.kwUserButton_Mausevent = [](const char*, const Mausevent&) {
    kw.comboitem = kwElementnummer_bestimmen(KW_COMBOBOX, "CX");
  };
  eingabe_mausklick(20, 20);
  eingabe_maus(150, 150, MAUS_LINKS, 1);
  eingabe_maus(160, 150, MAUS_BEWEGT, 0);
  eingabe_aufruf([] { EXPECT_EQ(moves, 1); });
  ablaufen();
}

TEST_F(Knoepfe, EineGruppeHatEineMarkierung) {
  kwContainer_erzeugen("CO", "Fenster");
  // The mother forms the group: RB_1 to RB_3 belong to the window, RB_X to CO. A new radio button
  // takes over the mark of its group, hence "0011" before the first click.
  for (int i = 0; const char* name : {"RB_1", "RB_2", "RB_3", "RB_X"}) {
    kwRadiobutton_erzeugen(name, i < 3 ? "Fenster" : "CO");
    kwRadiobutton_Abmessungen_setzen(name, 10, 110 + 30 * i++, 100, 20);
  }
  const auto markiert = [](const std::string& soll) {
    std::string ist;
    for (const char* name : {"RB_1", "RB_2", "RB_3", "RB_X"}) ist += std::to_string(kwRadiobutton_Markierung_lesen(name));
    EXPECT_EQ(ist, soll);
  };
  markiert("0011");
  eingabe_mausklick(18, 120);
  eingabe_aufruf([=] { markiert("1001"); });
  erwarten("RB_1 ");
  eingabe_mausklick(18, 120);
  erwarten("");
  eingabe_mausklick(40, 150);  // beside the indicator
  erwarten("");
  // Set by the program, the mark moves from RB_1 to RB_2 without a callback.
  eingabe_aufruf([=] {
    kwRadiobutton_Markierung_setzen("RB_2");
    kwView_Update();
    markiert("0101");
  });
  erwarten("");
  ablaufen();
}

TEST_F(Knoepfe, EinHakenWechseltMitJedemKlick) {
  kwCheckbutton_erzeugen("CB", "Fenster");
  kwCheckbutton_Abmessungen_setzen("CB", 10, 10, 100, 20);
  kwCheckbutton_Text_setzen("CB", "invers");
  for (const int soll : {1, 0}) {
    eingabe_mausklick(18, 20);
    eingabe_aufruf([soll] { EXPECT_EQ(kwCheckbutton_Checkbox_lesen("CB"), soll); });
    erwarten("CB ");
  }
  eingabe_mausklick(40, 20);
  erwarten("");
  ablaufen();
}

TEST_F(Knoepfe, BreiteNachText) {
  // A text of 100 plus 25 gives the radio button 125, within the 300 set, while -80 cuts the check
  // button to 80. A label with a negative width takes its text plus 10, up to 200 or 50 here; a
  // positive 300 is kept as it is.
  struct {
    int (*erzeugen)(std::string_view, std::string_view);
    int typ, gesetzt, soll;
  } faelle[] = {
      {kwRadiobutton_erzeugen, KW_RADIOBUTTON, 300, 125},
      {kwCheckbutton_erzeugen, KW_CHECKBUTTON, -80, 80},
      {kwLabel_erzeugen, KW_LABEL, -200, 110},
      {kwLabel_erzeugen, KW_LABEL, -50, 50},
      {kwLabel_erzeugen, KW_LABEL, 300, 300},
  };
  std::string text;
  while (kwTextbreite(text) < 100) text += text.size() % 2 ? "i" : " ";
  // The text stops growing at the first width of 100 or more. The excess counts where the text
  // decides the width: at 102 the radio button must have 127.
  const int rest = kwTextbreite(text) - 100;
  for (const auto& f : faelle) {
    const int n = f.erzeugen(kwWiederholt("Breite"), "Fenster");
    element(n).text = text;
    element(n).breite = f.gesetzt;
    EXPECT_EQ(kwElementposition_bestimmen(n).breite, f.soll + (f.soll == 125 || f.soll == 110 ? rest : 0)) << f.gesetzt;
  }
}

// In a column that scrolls, buttons are there wholly or not at all; labels go out at the bottom.
TEST_F(Knoepfe, AmRandEinesRollendenContainers) {
  kwContainer_erzeugen("CO", "Fenster");
  kwContainer_Abmessungen_setzen("CO", 0, 0, 200, 100);
  kwContainer_Yscroll_setzen("CO");
  // Row i begins at 30 * i: button 2 covers 60 to 85 and fits, button 3 would cover 90 to 115 and
  // passes the lower edge at 100.
  for (int i = 0; i < 10; ++i) {
    const std::string name = std::to_string(i);
    kwButton_erzeugen("BT" + name, "CO");
    kwButton_Abmessungen_setzen("BT" + name, 10, 30 * i, 60, 25);
    kwLabel_erzeugen("LB" + name, "CO");
    kwLabel_Abmessungen_setzen("LB" + name, 100, 30 * i, 60, 25);
    kwLabel_Hintergrundfarbe_setzen("LB" + name, 255, 0, 0);
  }
  eingabe_aufruf([] {
    EXPECT_EQ(bild_farbe(schirm(), 40, 62), 0xEDEDEDu);
    EXPECT_EQ(bild_farbe(schirm(), 40, 95), 0xBFCDDBu);  // the fourth is cut
    EXPECT_EQ(bild_farbe(schirm(), 120, 95), 0xFF0000u);
  });
  eingabe_mausklick(20, 95);
  erwarten("");
  eingabe_mausklick(120, 65);  // a label never takes a press
  eingabe_mausklick(20, 65);
  // This is BT2 with the press event 1; the clicks on the cut button and on the label have added
  // nothing.
  erwarten("BT21 ");
  ablaufen();
}

}  // namespace
}  // namespace korvex
