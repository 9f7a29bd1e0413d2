/*
 * Lays out nested containers and checks what scrolling, dragging a splitter and attaching a shared
 * panel do to numbers and pixels. The fixtures build the containers; a test then lists mouse input
 * with eingabe_maus and checks with eingabe_aufruf, and ablaufen works through both in that order,
 * so a check sees the state left by the events listed before it. Offsets and thumb lengths come
 * from the wort array of the element, colours from the drawn picture.
 */
#include "toolkit/container.h"

#include <random>

#include "toolkit/buehne.h"
#include "toolkit/opengl.h"
#include "toolkit/textfeld.h"

namespace korvex {
namespace {

void feld(const char* name, const char* mutter, int breite, int hoehe, int farbe) {
  kwContainer_erzeugen(name, mutter);
  kwContainer_Abmessungen_setzen(name, 0, 0, breite, hoehe);
  kwElement_suchen(KW_CONTAINER, name)->farbe = farbe;
}

// A column of five coloured fields, each 150 x 200, in a container of 100 x 300.
struct Spalte : Buehne {
  Spalte() {
    kwContainer_erzeugen("CO_Spalte", "Fenster");
    kwContainer_Abmessungen_setzen("CO_Spalte", 0, 0, 100, 300);
    kwContainer_Yscroll_setzen("CO_Spalte");
    kwContainer_Toechteranordnung_setzen("CO_Spalte", 2, 10);
    for (int i = 0; i < 5; ++i) feld(("CO_" + std::to_string(i)).c_str(), "CO_Spalte", 80, 186, 0x303030 * (i + 1));
  }
  // Static, so that lambdas without a captured this can call it.
  static int wort(int w) { return kwElement_suchen(KW_CONTAINER, "CO_Spalte")->wort[w]; }
};

// The ends of the bar take 34 points and leave 300 - 34 = 266 for the track. 266 * 300.5 / 1000 is
// 79.9, cut to 79; the horizontal test below spells out the same formula.
TEST_F(Spalte, DaumenNachInhalt) {
  // 5 x 186 + 4 x 10 between them + 10 above and 20 for the rule of the stack: 1000 in 300.
  eingabe_aufruf([] { EXPECT_EQ(wort(DAUMEN_Y), 79); });
  ablaufen();
}

// One mouse event and the offset expected after it. Code 1 is the button, pressed with unten 1 and
// let go with unten 0; code 99 is a move.
struct Schritt {
  int x, y, code, unten, versatz;
  const char* was;
};

// 412 points in 300: the thumb is 194 long on a track of 266, and moves by steps of 20 or as far as it is drawn.
TEST_F(Spalte, KurzerInhaltGehtMitDemDaumen) {
  for (const char* name : {"CO_2", "CO_3", "CO_4"}) kwContainer_Sichtbarkeit_setzen(name, 0);
  // Turns a thumb position into an offset: the thumb travels 266 - 194 = 72 while the content
  // travels 412 - 300 = 112. Position 20 gives 2240 / 72 = 31, and the end, 72, exactly 112.
  const auto bei = [](int lage) { return lage * 112 / 72; };
  // The thumb is taken at y 60 while it stands at 20. A drag of 25 points leaves it there; at 26
  // it makes up the whole way, to 20 + 26 = 46. After the release a move must change nothing.
  const Schritt schritte[] = {
      {95, 295, 1, 1, bei(20), "arrow down"},  {95, 295, 1, 0, bei(20), "let go"},
      {95, 250, 1, 1, bei(40), "track below"}, {95, 250, 1, 0, bei(40), "let go"},
      {95, 5, 1, 1, bei(20), "arrow up"},      {95, 5, 1, 0, bei(20), "let go"},
      {95, 60, 1, 1, bei(20), "on the thumb"}, {95, 85, 99, 0, bei(20), "25 points move nothing"},
      {95, 86, 99, 0, bei(46), "26 move it"},  {300, 600, 99, 0, 112, "outside, to the end"},
      {300, 299, 1, 0, 112, "let go outside"}, {95, 100, 99, 0, 112, "no longer held"},
  };
  // s is captured by value because the checks run in ablaufen, when the loop is long over.
  for (const Schritt& s : schritte) {
    eingabe_maus(s.x, s.y, s.code, s.unten);
    eingabe_aufruf([s] {
      EXPECT_EQ(wort(VERSATZ_Y), s.versatz) << s.was;
      EXPECT_TRUE(wie_neu_gezeichnet()) << s.was;
    });
  }
  ablaufen();
}

// 10,000 rows: every one can be brought into view.
TEST_F(Spalte, LangerInhaltGehtZeilenweise) {
  constexpr int hoehe = 180000, ende = hoehe + 4 * 186 + 5 * 10 + 20 - 300, seite = 300 - 18;
  kwContainer_Abmessungen_setzen("CO_0", 0, 0, 50, hoehe);
  // A thumb of 14 has 266 - 14 = 252 points to travel, so one point of drag is worth 180514 / 252
  // = 716 points of content, almost 40 rows. Only arrows and track reach the rows between. Back at
  // y 25, where it was taken, the thumb restores exactly 282.
  const Schritt schritte[] = {
      {95, 295, 1, 1, 18, "arrow down"},     {95, 295, 1, 0, 18, "let go"},
      {95, 200, 1, 1, 18 + seite, "track"},  {95, 200, 1, 0, 18 + seite, "let go"},
      {95, 5, 1, 1, seite, "arrow up"},      {95, 5, 1, 0, seite, "let go"},
      {95, 25, 1, 1, seite, "on the thumb"}, {95, 26, 99, 0, seite + ende / 252, "a single point moves it"},
      {95, 25, 99, 0, seite, "and back"},    {95, 500, 99, 0, ende, "to the end"},
      {95, 500, 1, 0, ende, "let go"},       {95, 5, 1, 1, ende - 18, "one row back"},
  };
  for (const Schritt& s : schritte) {
    eingabe_maus(s.x, s.y, s.code, s.unten);
    eingabe_aufruf([s] {
      EXPECT_EQ(wort(VERSATZ_Y), s.versatz) << s.was;
      EXPECT_EQ(wort(DAUMEN_Y), 14);
      EXPECT_TRUE(wie_neu_gezeichnet()) << s.was;
    });
  }
  ablaufen();
}

// A text box in it takes the wheel for itself, as long as it has lines to move.
TEST_F(Spalte, DasRadBewegtDenInhalt) {
  kwTextbox_erzeugen("TB", "CO_0");
  kwTextbox_Abmessungen_setzen("TB", 0, 100, 60, 40);
  constexpr int VOR = MAUS_RAD_VOR, ZURUECK = MAUS_RAD_ZURUECK, raste = 3 * reihenhoehe;
  // The box starts at 10 + 100 = 110, so y 120 hits it while the offset is 0. Once the content has
  // moved up by raste, y 70 hits it. The last step expects the offset unchanged: with nine lines
  // the box uses the wheel itself.
  const Schritt schritte[] = {{20, 20, ZURUECK, 0, raste, "three rows on"},
                              {20, 20, VOR, 0, 0, "back"},
                              {20, 20, VOR, 0, 0, "the first line stays"},
                              {20, 120, ZURUECK, 0, raste, "over an empty text box"},
                              {20, 70, ZURUECK, 0, raste, "over a full one"}};
  for (const Schritt& s : schritte) {
    if (s.y == 70) eingabe_aufruf([] { kwTextbox_Zeilen_anfuegen("TB", std::vector<std::string>(9, "x")); });
    eingabe_maus(s.x, s.y, s.code, s.unten);
    eingabe_aufruf([s] {
      EXPECT_EQ(wort(VERSATZ_Y), s.versatz) << s.was;
      EXPECT_TRUE(wie_neu_gezeichnet()) << s.was;
    });
  }
  ablaufen();
}

TEST_F(Spalte, ZeigtDenGerolltenInhalt) {
  eingabe_aufruf([] {
    EXPECT_EQ(bild_farbe(schirm(), 5, 15), 0x303030u);
    EXPECT_EQ(bild_farbe(schirm(), 5, 205), 0xBFCDDBu);  // between the first two
    Element& e = *kwElement_suchen(KW_CONTAINER, "CO_Spalte");
    // Far beyond the end: the update must hold the content at 1000 - 300 = 700. The thumb then
    // stands at 266 - 79 = 187, and the last field ends at 980 - 700 = 280.
    e.wort[VERSATZ_Y] = 5000;
    kwContainer_Update("CO_Spalte");
    EXPECT_EQ(e.wort[SCROLL_Y], 187);
    EXPECT_EQ(bild_farbe(schirm(), 5, 279), 0x303030u * 5);
    EXPECT_EQ(bild_farbe(schirm(), 5, 280), 0xBFCDDBu);  // 20 points are left below the last one
    // Everything fits again: the bar goes and the content returns.
    for (const char* name : {"CO_1", "CO_2", "CO_3", "CO_4"}) kwContainer_Sichtbarkeit_setzen(name, 0);
    kwContainer_Update("CO_Spalte");
    EXPECT_EQ(e.wort[DAUMEN_Y], 0);
    EXPECT_EQ(e.wort[SCROLL_Y], 0);
    EXPECT_EQ(bild_farbe(schirm(), 5, 10), 0x303030u);
  });
  ablaufen();
}

// Each bar takes 17 points, so 83 x 283 remain. The thumbs come to 49 * 83.5 / 90 = 45 and 249 *
// 283.5 / 1000 = 70.
TEST_F(Spalte, WaagrechterBalkenNimmtDemSenkrechtenPlatz) {
  kwContainer_Xscroll_setzen("CO_Spalte");
  kwContainer_Abmessungen_setzen("CO_0", 0, 0, 90, 186);
  eingabe_aufruf([] {
    // 90 fit into 100, but not into 83 beside the vertical bar.
    EXPECT_EQ(wort(DAUMEN_X), static_cast<int>((83 - 34) * (83.5f / 90)));
    EXPECT_EQ(wort(DAUMEN_Y), static_cast<int>((283 - 34) * (283.5f / 1000)));
    EXPECT_EQ(bild_farbe(schirm(), 90, 290), 0xFFFFFFu);  // the corner
  });
  ablaufen();
}

// A splitter 10 wide at position 100 with a field on either side. The sizes of 3000 x 2000 exceed
// the window, and the checks expect them cut to 110 + 280 = 390 by 290.
struct Geteilt : Buehne {
  Geteilt() {
    feld("CO_Splitter", "Fenster", 3000, 2000, 0xBFCDDB);
    kwContainer_Splitter_setzen("CO_Splitter", 1, 100, 10);
    feld("CO_Links", "CO_Splitter", 3000, 2000, 0xFFFFFF);
    feld("CO_Rechts", "CO_Splitter", 3000, 2000, 0x808080);
    kwContainer_Splitterfeld_zwei_setzen("CO_Rechts");
    kwView_Randabstand_setzen("Fenster", 10);
  }
  static Rechteck ort(const char* name) { return kwElementposition_bestimmen(kwElementnummer_bestimmen(KW_CONTAINER, name)); }
};

TEST_F(Geteilt, FelderFolgenDemSplitterErstBeimLoslassen) {
  static int groesse = 0;
  kwOpenGL_erzeugen("OpenGL", "CO_Rechts");
  kwRueckrufe.kwUserOpenGL_konfigurieren = [](int, int breite, int) { groesse = breite; };
  eingabe_aufruf([] {
    EXPECT_TRUE(ort("CO_Links") == (Rechteck{0, 0, 100, 290}));
    EXPECT_TRUE(ort("CO_Rechts") == (Rechteck{110, 0, 280, 290}));
    EXPECT_EQ(groesse, 280);
  });
  eingabe_maus(105, 50, 1, 1);
  eingabe_maus(108, 50, 99, 0);  // too little
  eingabe_aufruf([] { EXPECT_EQ(kwElement_suchen(KW_CONTAINER, "CO_Splitter")->wort[ZIEHLAGE], 100); });
  eingabe_maus(155, 50, 99, 0);
  eingabe_aufruf([] {
    EXPECT_TRUE(ort("CO_Links") == (Rechteck{0, 0, 100, 290}));
    EXPECT_EQ(bild_farbe(fensterbild(), 155, 100), 0xFF0000u);
  });
  eingabe_maus(155, 50, 1, 0);
  // The splitter moves by the drag, 155 - 105 = 50, to 150. The right field starts at 160 and
  // keeps 390 - 160 = 230, which the OpenGL callback must hear too.
  eingabe_aufruf([] {
    EXPECT_TRUE(ort("CO_Links") == (Rechteck{0, 0, 150, 290}));
    EXPECT_TRUE(ort("CO_Rechts") == (Rechteck{160, 0, 230, 290}));
    EXPECT_EQ(groesse, 230);
    EXPECT_TRUE(wie_neu_gezeichnet());
  });
  for (const int x : {-500, 5000}) {  // to either end
    eingabe_aufruf([] { eingabe_maus(0, 0, 99, 0); });
    // The splitter lies at 150 to 160 in the first round and at 0 to 10 in the second, hence 155
    // and 5 to take it. At the far end 390 - 10 = 380 remain.
    eingabe_maus(x < 0 ? 155 : 5, 50, 1, 1);
    eingabe_maus(x, 50, 99, 0);
    eingabe_maus(x, 50, 1, 0);
    eingabe_aufruf([x] { EXPECT_EQ(ort("CO_Links").breite, x < 0 ? 0 : 380); });
  }
  ablaufen();
}

TEST_F(Buehne, GeteilteTafelWandertVonPlatzZuPlatz) {
  for (const char* name : {"CO_A", "CO_B"}) feld(name, "Fenster", 100, 100, 0xFFFFFF);
  feld("CO_Tafel", "", 50, 50, 0x204060);
  feld("CO_Andere", "", 50, 50, 0x602040);
  const auto tochter = [](const char* name) {
    const int t = kwElementtochter_lesen(kwElementnummer_bestimmen(KW_CONTAINER, name));
    return t ? element(t).name : "";
  };
  kwContainer_Tochtercontainer_einbinden("CO_A", "CO_Tafel");
  EXPECT_EQ(tochter("CO_A"), "CO_Tafel");
  // A panel sits in one place at a time, so CO_A must be emptied here. Later CO_Andere pushes it
  // out of CO_B, and its return to CO_A must not clear CO_B again.
  kwContainer_Tochtercontainer_einbinden("CO_B", "CO_Tafel");
  EXPECT_EQ(tochter("CO_A") + "|" + tochter("CO_B"), "|CO_Tafel");
  kwContainer_Tochtercontainer_einbinden("CO_B", "CO_Andere");
  kwContainer_Tochtercontainer_einbinden("CO_A", "CO_Tafel");  // it had lost its place, the other one keeps it
  EXPECT_EQ(tochter("CO_A") + "|" + tochter("CO_B"), "CO_Tafel|CO_Andere");
  kwContainer_Tochtercontainer_einbinden("CO_Tafel", "CO_A");  // not into itself
  EXPECT_EQ(tochter("CO_A"), "CO_Tafel");
}

// Random input on everything that a container can do.
TEST_F(Geteilt, JedesEreignisHinterlaesstDasRichtigeBild) {
  feld("CO_Innen", "CO_Rechts", 200, 150, 0xFFFFFF);
  kwContainer_Rahmen_setzen("CO_Innen", 1);
  for (const char* name : {"CO_Links", "CO_Innen"}) {
    kwContainer_Xscroll_setzen(name);
    kwContainer_Yscroll_setzen(name);
    kwContainer_Toechteranordnung_setzen(name, 2, 7);
    for (const char* inhalt : {"0", "1", "2", "3"})
      feld((std::string(name) + inhalt).c_str(), name, 120 + 40 * (*inhalt - '0'), 90, 0x2F5F1F + 0x110000 * (*inhalt - '0'));
  }
  std::mt19937 zufall(1);
  for (int i = 0; i < 400; ++i) {
    const int x = static_cast<int>(zufall() % 400), y = static_cast<int>(zufall() % 300);
    // Each round is a whole drag, compared once after the release. The fixed seed lets a failing
    // round come again in the next run.
    eingabe_maus(x, y, MAUS_LINKS, 1);
    for (int k = 0; k < 3; ++k) eingabe_maus(static_cast<int>(zufall() % 400), static_cast<int>(zufall() % 300), MAUS_BEWEGT, 0);
    eingabe_maus(static_cast<int>(zufall() % 400), static_cast<int>(zufall() % 300), MAUS_LINKS, 0);
    eingabe_aufruf([i, x, y] { ASSERT_TRUE(wie_neu_gezeichnet()) << i << ": " << x << ", " << y; });
  }
  ablaufen();
}

}  // namespace
}  // namespace korvex
