/*
 * Tests sliders and tooltips by feeding in mouse events and waiting times. Slider cases compare
 * the position and the number of callbacks after each event. A tooltip is found by comparing
 * pictures of the window, since fensterbild() contains it and schirm() does not. The tests line up
 * their events and checks in order, and ablaufen() follows at the end; only the setter test and
 * the last one ask the toolkit directly.
 */
#include "toolkit/slider.h"

#include "toolkit/buehne.h"
#include "toolkit/button.h"
#include "toolkit/eingabe.h"
#include "toolkit/routing.h"
#include "toolkit/tooltip.h"

namespace korvex {
namespace {

// Counts the slider callbacks. It is global because the callback captures nothing, and the fixture
// sets it back to 0.
int rufe = 0;

struct Regler : Buehne {
  Regler() {
    rufe = 0;
    kwRueckrufe.kwUserSlider_Schieberevent = [](const char*) { ++rufe; };
    kwSlider_erzeugen("SL", "Fenster");
    kwSlider_Abmessungen_setzen("SL", 100, 50, 110, 30);  // without buttons one point is one step
  }
};

TEST_F(Regler, SetzerBegrenzen) {
  EXPECT_EQ(kwSlider_Schieberposition_lesen("SL"), 50);
  // Values outside 0 to 100 are moved to the nearer end, not refused.
  for (const auto& [gesetzt, soll] : {std::pair{-5, 0}, {101, 100}, {7, 7}}) {
    kwSlider_Schieberposition_setzen("SL", gesetzt);
    EXPECT_EQ(kwSlider_Schieberposition_lesen("SL"), soll);
  }
}

TEST_F(Regler, ZiehenUndSchritte) {
  // Each row is an event and the state expected after it, continuing from the row before. Gripped
  // at 155, the slider moves from 50 to 70 when the mouse goes to 175. At the end of the track a
  // further move is still reported, although the position stays 100. With steps of 30 a press at
  // 105 leads back to 70, one at 205 to 100 again, and the next is reported without effect.
  struct {
    int x, code, unten, lage, rufe, schritt;
  } schritte[] = {
      {155, MAUS_LINKS, 1, 50, 0, 0},   {175, MAUS_BEWEGT, 0, 70, 1, 0},
      {300, MAUS_BEWEGT, 0, 100, 2, 0},  // outside, to the end
      {300, MAUS_BEWEGT, 0, 100, 3, 0}, {300, MAUS_LINKS, 0, 100, 3, 0},
      {150, MAUS_BEWEGT, 0, 100, 3, 0},  // let go
      {150, MAUS_LINKS, 1, 100, 3, 0},  {160, MAUS_BEWEGT, 0, 100, 3, 0},
      {160, MAUS_LINKS, 0, 100, 3, 0},  // on the track
      {105, MAUS_LINKS, 1, 70, 4, 30},  {105, MAUS_LINKS, 0, 70, 4, 30},
      {205, MAUS_LINKS, 1, 100, 5, 30}, {205, MAUS_LINKS, 0, 100, 5, 30},
      {205, MAUS_LINKS, 1, 100, 6, 30},
  };
  for (const auto& s : schritte) {
    eingabe_aufruf([s] {
      kwSlider_Button_setzen("SL", s.schritt);
      kwView_Update();
    });
    eingabe_maus(s.x, 65, s.code, s.unten);
    eingabe_aufruf([s] {
      EXPECT_EQ(kwSlider_Schieberposition_lesen("SL"), s.lage) << s.x << ", " << s.rufe;
      EXPECT_EQ(rufe, s.rufe) << s.x;
      EXPECT_TRUE(wie_neu_gezeichnet()) << s.x;
    });
  }
  ablaufen();
}

// Where the box of a tooltip is: what differs from the window without it.
Rechteck neu_gegen(const Bild& vorher) {
  const Bild jetzt = fensterbild();
  Rechteck r;
  // Grows the rectangle by each differing point. It stays empty if the pictures are equal, which
  // shows that no tooltip is left.
  for (int y = 0; y < vorher.hoehe; ++y)
    for (int x = 0; x < vorher.breite; ++x)
      if (bild_farbe(vorher, x, y) != bild_farbe(jetzt, x, y)) r = umschliessend(r, {x, y, 1, 1});
  return r;
}

TEST_F(Buehne, TooltipBrichtUmUndBleibtImFenster) {
  const std::string woerter = "eins zwei drei vier fuenf sechs sieben acht neun zehn";
  // A semicolon breaks the line, but one at the end adds no further line. Empty text still gives a
  // box one line high. A word wider than the limit is not split: the long one at limit 50 gets a
  // line of its own and sets the width.
  struct {
    int x, y;
    std::string text;
    int zeilenbreite, zeilen, breite;
  } faelle[] = {
      {10, 10, "kurz", 300, 1, kwTextbreite("kurz")},
      {10, 10, "kurz;laenger;", 300, 2, kwTextbreite("laenger")},
      {10, 10, "", 300, 1, 0},
      {10, 10, woerter, kwTextbreite("sechs sieben acht neun zehn"), 2, kwTextbreite("sechs sieben acht neun zehn")},
      {10, 10, "eins zwei drei;ende", 1000, 2, kwTextbreite("eins zwei drei")},
      {10, 10, "i mmmmmmmmmmmm i", 50, 3, kwTextbreite("mmmmmmmmmmmm")},
      {300, 270, "am Rand;zwei;drei", 300, 3, kwTextbreite("am Rand")},
  };
  for (const auto& f : faelle) {
    eingabe_aufruf([f] {
      // Removes the button of the case before, and its tooltip with it.
      kwElementtoechter_loeschen("Fenster");
      kwButton_erzeugen("BT", "Fenster");
      kwButton_Abmessungen_setzen("BT", f.x, f.y, 60, 25);
      kwTooltip_erzeugen("TP", "BT");
      kwTooltip_Text_setzen("TP", f.text);
      kwTooltip_Zeilenbreite("TP", f.zeilenbreite);
      kwView_Update();
    });
    eingabe_maus(f.x + 5, f.y + 5, MAUS_BEWEGT, 0);
    // Static, so that both lambdas can use it without a capture and it lasts beyond this round of
    // the loop.
    static Bild vorher;
    eingabe_aufruf([] { vorher = fensterbild(); });
    eingabe_warten(600);
    eingabe_aufruf([f] {
      const Rechteck r = neu_gegen(vorher);
      EXPECT_EQ(r.breite, f.breite + 10) << f.text;
      // Each line takes 20 points and the border 10, so three lines make 70. Near the lower edge
      // such a box starts at 300 - 70 = 230.
      EXPECT_EQ(r.hoehe, 20 * f.zeilen + 10) << f.text;
      // The box keeps 20 points from the button, which is 60 wide: to its right, or to its left
      // where the window ends.
      EXPECT_EQ(r.x, f.x < 200 ? f.x + 80 : f.x - r.breite - 20) << f.text;
      EXPECT_EQ(r.y, f.y < 200 ? f.y : 300 - r.hoehe) << f.text;
      kwTooltip_Timer(0);
      EXPECT_TRUE(leer(neu_gegen(vorher))) << f.text;
    });
  }
  ablaufen();
}

// The answer to a press may wait for the user: nothing is explained meanwhile.
TEST_F(Buehne, EinDruckKommtDemTooltipZuvor) {
  kwButton_erzeugen("BT", "Fenster");
  kwButton_Abmessungen_setzen("BT", 10, 10, 60, 25);
  kwTooltip_erzeugen("TP", "BT");
  eingabe_maus(15, 15, MAUS_BEWEGT, 0);
  eingabe_maus(15, 15, MAUS_LINKS, 1);
  // Longer than the 600 that are enough for a tooltip when no button is pressed.
  eingabe_warten(1000);
  eingabe_aufruf([] { EXPECT_EQ(fensterbild().rgb, schirm().rgb); });
  ablaufen();
}

// A tooltip that goes with its widget does not let the next one come at once.
TEST_F(Buehne, JederTooltipWartetSeineZeit) {
  for (const std::string name : {"A", "B"}) {
    kwButton_erzeugen("BT_" + name, "Fenster");
    kwButton_Abmessungen_setzen("BT_" + name, 10, name == "A" ? 10 : 100, 60, 25);
    kwTooltip_erzeugen("TP_" + name, "BT_" + name);
  }
  const auto zu_sehen = [](bool soll) { eingabe_aufruf([soll] { EXPECT_EQ(fensterbild().rgb != schirm().rgb, soll); }); };
  eingabe_maus(15, 15, MAUS_BEWEGT, 0);
  eingabe_warten(600);
  zu_sehen(true);
  // The tooltip is visible at this moment and goes with its button. B must still wait its full
  // time afterwards.
  eingabe_aufruf([] { kwElement_loeschen("BT_A"); });
  zu_sehen(false);
  eingabe_maus(15, 110, MAUS_BEWEGT, 0);
  eingabe_aufruf([] { kwView_Update(); });
  zu_sehen(false);
  eingabe_warten(600);
  zu_sehen(true);
  ablaufen();
}

TEST_F(Buehne, TooltipsLassenSichAbschalten) {
  kwButton_erzeugen("BT", "Fenster");
  kwButton_Abmessungen_setzen("BT", 10, 10, 60, 25);
  kwTooltip_erzeugen("TP", "BT");
  kwTooltip_Zeit_setzen("TP", 100);
  for (const bool an : {true, false, true}) {
    eingabe_maus(15, 15, MAUS_BEWEGT, 0);
    eingabe_warten(200);
    eingabe_aufruf([an] {
      // The box starts at 10 + 80 = 90 and at the height of the button, 10, so this point lies
      // just inside it.
      EXPECT_EQ(bild_farbe(fensterbild(), 92, 12) == 0xF8F8F8, an);
      // Each call switches over, so the tooltip appears in the first and third round but not in
      // the second.
      kwTooltips_aktivieren();
      EXPECT_TRUE(wie_neu_gezeichnet());  // one that was shown goes with it
    });
    // Leaves the button, so that the next round enters it anew and the waiting time starts again.
    eingabe_maus(200, 200, MAUS_BEWEGT, 0);
  }
  ablaufen();
}

// A text box has no tooltip of its own but one for each row.
TEST_F(Buehne, TooltipFuerDieZeilenEinerTextbox) {
  constexpr static Elementart textbox = {.typ = KW_TEXTBOX};
  kwElement_erzeugen(textbox, "TB", "Fenster");
  // The rows exist before the tooltip is created, which then makes one for each of them.
  for (const char* zeile : {"TB_Entry_1", "TB_Entry_2"}) kwEntry_erzeugen(zeile, "TB");
  kwTooltip_erzeugen("TP", "TB");
  kwTooltip_Text_setzen("TP", "hallo");
  for (const char* name : {"!TP_1", "!TP_2"}) {
    ASSERT_NE(kwElement_suchen(KW_TOOLTIP, name), nullptr) << name;
    EXPECT_EQ(kwElement_suchen(KW_TOOLTIP, name)->text, "hallo");
  }
  // No widget gets the name TP itself, yet setting the text under that name reached both rows.
  EXPECT_EQ(kwElementnummer_bestimmen(KW_ALLE, "TP"), 0);
}

}  // namespace
}  // namespace korvex
