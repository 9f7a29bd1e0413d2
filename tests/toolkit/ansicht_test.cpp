/*
 * Plays mouse, keys, time and window sizes to the widgets and checks who hears of them and what is
 * on the screen. The eingabe functions put steps in a queue and ablaufen works them off, so checks
 * between two steps have to be queued as well, through eingabe_aufruf or erwarten. The test
 * widgets write what reaches them into the global list gehoert, which erwarten compares and
 * empties. Callbacks and queued functions run after the lines that set them up, so they hold
 * copies or use static data.
 */
#include "toolkit/ansicht.h"

#include "platform/tasten.h"
#include "toolkit/buehne.h"
#include "toolkit/container.h"
#include "toolkit/opengl.h"
#include "toolkit/routing.h"
#include "toolkit/tastatur.h"
#include "toolkit/tooltip.h"

namespace korvex {
namespace {

// A plain widget that remembers what reached it: "1/1/1" for event, button and held button.
std::vector<std::string> gehoert;

void probe_zeichnen(int n) {
  const Zeichnung z(n);
  // The state is the index, so a test can read from a pixel whether a widget is visible (grey) or
  // visited (blue).
  const int farben[] = {0, 0x808080, 0x3399FF, 0xFF0000};
  kwVordergrund(farben[element(n).zustand]);
  kwViereck(1, z.x, z.y, z.breite, z.hoehe);
}
// Notes the event first and reacts afterwards. Since besuch_aendern tells the widget visited
// before, its leaving appears in the list behind the move that caused it.
int probe_maus(int n, Mausevent e) {
  Element& p = element(n);
  gehoert.push_back(p.name + " " + std::to_string(e.ereignis) + "/" + std::to_string(e.taste) + "/" + std::to_string(e.gehalten));
  // Only the first move over a visible widget counts as a visit, so further moves do not ask for
  // the tooltip again.
  if (e.ereignis == MAUS_ZIEHEN && p.zustand == KW_SICHTBAR) {
    p.zustand = KW_BESUCHT;
    besuch_aendern(n);
    kwTooltip_anfordern(n);
  }
  // Leaving has the same event number as a turn of the wheel forwards, 4. The button tells them
  // apart: 0 for leaving, 4 for the wheel.
  if (e.ereignis == MAUS_VERLASSEN && e.taste == 0) p.zustand = KW_SICHTBAR;
  if (e.ereignis == MAUS_DRUECKEN) fokus_aendern(n);
  kwElement_zeichnen(n);
  return n;
}
// Writes the key and the state of shift, such as "A key 56+1".
void probe_taste(int n, int taste) {
  gehoert.push_back(element(n).name + " key " + std::to_string(taste) + "+" + std::to_string(kw.shifttaste));
}
constexpr Elementart probe = {.typ = KW_BUTTON, .zeichnen = probe_zeichnen, .maus = probe_maus, .nur_ganz = true};
// An entry that only notes what it is asked to do. With doppelklick set, a quick second press
// arrives as event 5.
constexpr Elementart feld = {.typ = KW_ENTRY,
                             .zeichnen = probe_zeichnen,
                             .maus = probe_maus,
                             .taste = probe_taste,
                             .auswaehlen = [](int) { gehoert.emplace_back("select"); },
                             .kopieren = [](int) { gehoert.emplace_back("copy"); },
                             .einfuegen = [](int) { gehoert.emplace_back("paste"); },
                             .doppelklick = true};
struct Ansicht : Buehne {
  // The list is global, so what an earlier test left in it has to go.
  Ansicht() { gehoert.clear(); }
  static int setzen(const Elementart& art, const char* name, const char* mutter, int x, int y) {
    const int n = kwElement_erzeugen(art, name, mutter);
    kwElementposition_schreiben(n, x, y, 40, 20);
    return n;
  }
  // Compares everything heard since the last call, then empties the list. An empty soll demands
  // that nobody heard anything. It is copied into the function, as the argument is gone when the
  // queue runs.
  static void erwarten(std::vector<std::string> soll) {
    eingabe_aufruf([soll] {
      EXPECT_EQ(gehoert, soll);
      gehoert.clear();
    });
  }
};

TEST_F(Ansicht, AufteilungDesHauptfensters) {
  // Static, because a callback without captures cannot reach a local variable.
  static std::vector<int> groessen;
  groessen.clear();
  kwView_zuruecksetzen();
  kwView_initialisieren("Viewer4KORVEX", 1260, 870);
  kwView_Randabstand_setzen("Viewer4KORVEX", 10);
  kwContainer_erzeugen("CO_Splitter", "Viewer4KORVEX");
  kwContainer_Abmessungen_setzen("CO_Splitter", 0, 49, 3000, 2000);
  kwContainer_Splitter_setzen("CO_Splitter", 1, 240, 10);
  kwContainer_erzeugen("CO_Zeichenflaeche", "CO_Splitter");
  kwContainer_Abmessungen_setzen("CO_Zeichenflaeche", 0, 0, 3000, 2000);
  kwContainer_Splitterfeld_zwei_setzen("CO_Zeichenflaeche");
  kwOpenGL_erzeugen("OpenGL", "CO_Zeichenflaeche");
  kwRueckrufe.kwUserOpenGL_konfigurieren = [](int erstmals, int b, int h) { groessen.insert(groessen.end(), {erstmals, b, h}); };
  eingabe_aufruf([] {
    // The margin of 10 is taken off on both sides: 1260 - 20 = 1240.
    EXPECT_EQ(element(kw.startelement).breite, 1240);
    EXPECT_EQ(element(kw.startelement).hoehe, 820);
    // The view begins behind the splitter, 240 + 10 = 250, and at the top of its container, 49.
    const Rechteck r = kwElementposition_bestimmen(kw.openglfenster);
    EXPECT_EQ(r.x, 250);
    EXPECT_EQ(r.y, 49);
  });
  for (const int breite : {900, 800, 1000}) eingabe_groesse(breite, 700);  // only the last one counts
  ablaufen();
  // Three numbers for each call: first time or not, width, height. The view is 260 narrower and 59
  // lower than the start element at first, 1240 by 820, and than the new window, 1000 by 700. The
  // sizes 900 and 800 must not appear.
  EXPECT_EQ(groessen, (std::vector<int>{1, 980, 761, 0, 740, 641}));
}

TEST_F(Ansicht, TastenDerMaus) {
  setzen(probe, "P", "Fenster", 10, 10);
  // The third number is the button held. A second button going down or up does not replace the
  // first, and a turn of the wheel leaves its 4 or 5 behind until a button is pressed.
  struct {
    int code, unten;
    const char* ereignis;
  } schritte[] = {
      {MAUS_LINKS, 1, "P 1/1/1"}, {MAUS_RECHTS, 1, "P 1/3/1"},  {MAUS_BEWEGT, 0, "P 3/99/1"}, {MAUS_RECHTS, 0, "P 2/3/1"},
      {MAUS_LINKS, 0, "P 2/1/0"}, {MAUS_RAD_VOR, 0, "P 4/4/4"}, {MAUS_BEWEGT, 0, "P 3/99/4"}, {MAUS_RAD_ZURUECK, 0, "P 5/5/5"},
      {MAUS_MITTE, 1, "P 1/2/2"}, {MAUS_MITTE, 0, "P 2/2/0"},
  };
  for (const auto& s : schritte) {
    // The widget reaches from 10 to 50 and from 10 to 30, both ends included; x = 51 is the first
    // place outside.
    eingabe_maus(50, 30, s.code, s.unten);  // the very corner still belongs to it
    erwarten({s.ereignis});
  }
  eingabe_maus(51, 30, MAUS_LINKS, 1);
  erwarten({});
  for (const int x : {20, 21, 22}) eingabe_maus(x, 20, MAUS_BEWEGT, 0);  // of a queue of moves the newest
  // The held 1 stems from the press at 51, which no widget heard.
  erwarten({"P 3/99/1"});
  ablaufen();
}

TEST_F(Ansicht, DerZeigerVerlaesstEinWidget) {
  setzen(probe, "A", "Fenster", 10, 10);
  setzen(probe, "B", "Fenster", 100, 10);
  eingabe_maus(20, 20, MAUS_BEWEGT, 0);
  eingabe_aufruf([] { EXPECT_EQ(bild_farbe(schirm(), 20, 20), 0x3399FFu); });
  eingabe_maus(110, 20, MAUS_BEWEGT, 0);
  eingabe_aufruf([] { EXPECT_EQ(bild_farbe(schirm(), 20, 20), 0x808080u); });
  eingabe_maus(300, 200, MAUS_BEWEGT, 0);
  // B hears of its move before A hears that it was left. The move to empty ground then makes B
  // leave.
  erwarten({"A 3/99/0", "B 3/99/0", "A 4/0/0", "B 4/0/0"});
  eingabe_aufruf([] { EXPECT_TRUE(wie_neu_gezeichnet()); });
  ablaufen();
}

TEST_F(Ansicht, DoppelklickNurSchnellUndAmSelbenOrt) {
  setzen(feld, "A", "Fenster", 10, 10);
  setzen(feld, "B", "Fenster", 100, 10);
  const auto klick = [](int x, int danach) {
    eingabe_maus(x, 20, MAUS_LINKS, 1);
    eingabe_warten(danach);
  };
  // The second press comes after 300 and is a double click, the third after 600 and is not. The
  // fourth comes after only 100, but on another widget.
  klick(20, 300), klick(20, 600), klick(20, 100), klick(110, 0);
  erwarten({"A 1/1/1", "A 5/1/1", "A 1/1/1", "B 1/1/1"});
  ablaufen();
}

TEST_F(Ansicht, TastenGehenAnDasFeldMitFokus) {
  setzen(feld, "A", "Fenster", 10, 10);
  eingabe_text("x");  // nobody listens yet
  eingabe_maus(20, 20, MAUS_LINKS, 1);
  erwarten({"A 1/1/1"});
  eingabe_text("x(");
  // A release is the key plus 256: 88 and 344 for x. The bracket lies on the key of the 8, 56,
  // with shift.
  erwarten({"A key 88+0", "A key 344+0", "A key 56+1", "A key 312+1"});
  eingabe_taste(TASTE_NUM0 + 3, 1);
  // While Ctrl is down, C, V and A reach the functions for copying, pasting and selecting instead
  // of the key function. After its release A is an ordinary key again, 65.
  eingabe_taste(TASTE_STRG, 1);
  eingabe_taste(TASTE_C, 1);
  eingabe_taste(TASTE_C, 0);
  eingabe_taste(TASTE_V, 1);
  eingabe_taste(TASTE_A, 1);
  eingabe_taste(TASTE_STRG, 0);
  eingabe_taste(TASTE_A, 1);
  erwarten({"A key 51+0", "copy", "paste", "select", "A key 65+0"});
  ablaufen();
}

TEST_F(Ansicht, UmschaltenUeberDer3DAnsicht) {
  kwContainer_erzeugen("CO", "Fenster");
  kwContainer_Abmessungen_setzen("CO", 100, 100, 200, 200);
  kwOpenGL_erzeugen("OpenGL", "CO");
  struct {
    int x, taste, unten, soll;
  } schritte[] = {
      {150, TASTE_SHIFT, 1, 1}, {150, TASTE_SHIFT, 0, 0}, {150, TASTE_STRG, 1, 2}, {150, TASTE_A, 1, 0},
      {150, TASTE_STRG, 1, 2},  {50, TASTE_A, 1, 2},      {50, TASTE_A, 0, 0},
  };
  for (const auto& s : schritte) {
    eingabe_maus(s.x, 150, MAUS_BEWEGT, 0);
    eingabe_taste(s.taste, s.unten);
    eingabe_aufruf([s] { EXPECT_EQ(kwOpenGL_Taste(), s.soll) << s.x << ", " << s.taste; });
  }
  ablaufen();
}

// A press or a turn of the wheel brings what is held down, wherever that went down and whoever heard of it.
TEST_F(Ansicht, UmschaltenNebenDer3DAnsicht) {
  kwContainer_erzeugen("CO", "Fenster");
  kwContainer_Abmessungen_setzen("CO", 100, 100, 200, 200);
  kwOpenGL_erzeugen("OpenGL", "CO");
  setzen(feld, "A", "Fenster", 10, 10);
  for (const int code : {MAUS_LINKS, MAUS_RAD_VOR})
    for (const auto& [taste, soll] : {std::pair{TASTE_STRG, 2}, {TASTE_SHIFT, 1}}) {
      // The click gives the focus to the entry, so the key goes down outside the view, with the
      // pointer over A.
      eingabe_mausklick(20, 20);
      eingabe_taste(taste, 1);
      eingabe_maus(150, 150, MAUS_BEWEGT, 0);
      // A button is pressed with 1 and released further down. The wheel has no release and is sent
      // with 0.
      eingabe_maus(150, 150, code, code == MAUS_LINKS);
      eingabe_aufruf([=] { EXPECT_EQ(kwOpenGL_Taste(), soll) << code; });
      if (code == MAUS_LINKS) eingabe_maus(150, 150, code, 0);
      eingabe_taste(taste, 0);
      // After the key is up, the next press or turn must bring 0, or the view would go on as if it
      // were held.
      eingabe_maus(150, 150, code, code == MAUS_LINKS);
      eingabe_aufruf([=] { EXPECT_EQ(kwOpenGL_Taste(), 0) << code; });
      if (code == MAUS_LINKS) eingabe_maus(150, 150, code, 0);
    }
  ablaufen();
}

// A fast hand leaves a button without ever being on the ground beside it.
TEST_F(Ansicht, DerZeigerSpringtVomKnopfInDie3DAnsicht) {
  kwContainer_erzeugen("CO", "Fenster");
  kwContainer_Abmessungen_setzen("CO", 100, 100, 200, 200);
  kwOpenGL_erzeugen("OpenGL", "CO");
  const int n = setzen(probe, "A", "Fenster", 10, 10);
  eingabe_maus(20, 20, MAUS_BEWEGT, 0);
  eingabe_aufruf([n] { EXPECT_EQ(element(n).zustand, KW_BESUCHT); });
  // The pointer goes from A to the view in one step, so no empty ground gives A the chance to
  // notice. Entering the view has to end the visit.
  eingabe_maus(200, 200, MAUS_BEWEGT, 0);
  eingabe_aufruf([n] { EXPECT_EQ(element(n).zustand, KW_SICHTBAR); });
  ablaufen();
}

TEST_F(Ansicht, TooltipKommtNachSeinerZeitUndGehtMitDemZeiger) {
  setzen(probe, "A", "Fenster", 10, 10);
  kwTooltip_erzeugen("TP_A", "A");
  kwTooltip_Text_setzen("TP_A", "Hinweis");
  setzen(probe, "B", "Fenster", 100, 10);
  // The pixel lies between A, which ends at 50, and B, which begins at 100. It has the colour of
  // the ground or, if the tooltip is open, that of the tooltip.
  const auto farbe = [](std::uint32_t soll) { eingabe_aufruf([soll] { EXPECT_EQ(bild_farbe(fensterbild(), 72, 12), soll); }); };
  eingabe_maus(20, 20, MAUS_BEWEGT, 0);
  // The delay lies between 400 and 600: nothing is to be seen yet after the first wait, and the
  // tooltip after the second.
  eingabe_warten(400);
  farbe(0xBFCDDB);
  eingabe_warten(200);
  farbe(0xF8F8F8);
  eingabe_maus(21, 20, MAUS_BEWEGT, 0);
  eingabe_maus(300, 20, MAUS_BEWEGT, 0);  // on nothing: it stays
  farbe(0xF8F8F8);
  eingabe_maus(110, 20, MAUS_BEWEGT, 0);
  farbe(0xBFCDDB);
  eingabe_maus(20, 20, MAUS_BEWEGT, 0);
  eingabe_warten(100);
  eingabe_maus(110, 20, MAUS_BEWEGT, 0);  // gone before it came
  // Longer than the delay, so a request that outlived the visit to A would show itself.
  eingabe_warten(1000);
  farbe(0xBFCDDB);
  ablaufen();
}

// The application may take everything away while a widget still handles its event.
TEST_F(Ansicht, EinRueckrufLoeschtDenAusloeser) {
  // After the callback this goes on using n, although the element may have been deleted by then.
  // element(n) must therefore bear a write and a drawing until the event is over.
  constexpr static Elementart knopf = {.typ = KW_BUTTON, .zeichnen = probe_zeichnen, .maus = [](int n, Mausevent e) {
                                         if (e.ereignis != MAUS_DRUECKEN) return 0;
                                         fokus_aendern(n);
                                         kwRueckruf(n, kwRueckrufe.kwUserButton_Mausevent, e);
                                         element(n).zustand = KW_BESUCHT;
                                         kwElement_zeichnen(n);
                                         return n;
                                       }};
  setzen(probe, "Vorher", "Fenster", 200, 10);
  kwContainer_erzeugen("CO", "Fenster");
  setzen(knopf, "Weg", "CO", 10, 10);
  setzen(knopf, "!Innen", "Fenster", 10, 150);
  setzen(probe, "Nachher", "Fenster", 10, 200);
  kwRueckrufe.kwUserButton_Mausevent = [](const char* name, const Mausevent&) {
    gehoert.emplace_back(name);
    // One element older than the sender goes, and the container of the sender with it. The 100 new
    // ones would show a number given out again too early or storage that has moved.
    kwElement_loeschen("Vorher");
    kwElement_loeschen("CO");
    for (int i = 0; i < 100; ++i) setzen(probe, ("Neu" + std::to_string(i)).c_str(), "Fenster", 300, 10);
    kwView_Update();
  };
  eingabe_mausklick(20, 20);
  erwarten({"Weg"});
  eingabe_mausklick(20, 160);  // its name keeps it from the application
  erwarten({});
  // The widget made before the deletions must still be found at its place.
  eingabe_maus(20, 210, MAUS_LINKS, 1);
  erwarten({"Nachher 1/1/1"});
  eingabe_aufruf([] { EXPECT_TRUE(wie_neu_gezeichnet()); });
  ablaufen();
}

// A popup with two rows, one of them with a submenu, below an item of a bar; rows have their place in the window.
struct Popup : Ansicht {
  static constexpr Elementart leiste = {.typ = KW_MENUBAR, .zeichnen = kwZeichnen, .toechter_treffen = true};
  static constexpr Elementart punkt = {.typ = KW_MENUITEM, .zeichnen = probe_zeichnen, .maus = probe_maus};
  static constexpr Elementart popupzeile = {.typ = KW_MENUITEM, .maus = probe_maus};
  int item, zeile, unterzeile;
  Popup() {
    // Item and Nachbar are placed relative to the bar, so Item begins at 10, 5 in the window and
    // Nachbar at 105, 5.
    kwElementposition_schreiben(kwElement_erzeugen(leiste, "Leiste", "Fenster"), 5, 5, 300, 25);
    item = setzen(punkt, "Item", "Leiste", 5, 0);
    setzen(punkt, "Nachbar", "Leiste", 100, 0);
    zeile = setzen(popupzeile, "Zeile", "Item", 10, 30);
    unterzeile = setzen(popupzeile, "Unterzeile", "Zeile", 30, 35);
    setzen(probe, "P", "Fenster", 10, 100);
    // Both rows stay hidden until oeffnen shows them.
    for (const int n : {zeile, unterzeile}) element(n).zustand = KW_VERBORGEN;
  }
  // Opens the popup by setting its state directly. This is queued, so it happens in turn with the
  // inputs around it.
  void oeffnen() {
    eingabe_aufruf([this] {
      kw.menuitem = zeile;
      element(zeile).zustand = element(unterzeile).zustand = KW_SICHTBAR;
    });
  }
};

TEST_F(Popup, BekommtAlleEreignisse) {
  oeffnen();
  eingabe_maus(15, 35, MAUS_LINKS, 1);
  // The point lies in both rows: Zeile covers 10 to 50 and 30 to 50, Unterzeile 30 to 70 and 35 to
  // 55.
  eingabe_maus(40, 45, MAUS_LINKS, 1);   // the submenu lies over the row
  eingabe_maus(15, 110, MAUS_LINKS, 0);  // not for the widget there
  eingabe_maus(15, 110, MAUS_RAD_VOR, 0);
  eingabe_maus(15, 110, MAUS_BEWEGT, 0);
  eingabe_maus(120, 10, MAUS_BEWEGT, 0);  // the bar still lights up
  // Release, wheel and move over P are swallowed. Still the wheel is remembered as held, hence the
  // 4 in the move over Nachbar.
  erwarten({"Zeile 1/1/1", "Unterzeile 1/1/1", "Nachbar 3/99/4"});
  eingabe_maus(15, 110, MAUS_LINKS, 1);  // closes it and is for the widget, too
  eingabe_aufruf([this] {
    EXPECT_EQ(kw.menuitem, 0);
    EXPECT_EQ(element(zeile).zustand + element(unterzeile).zustand, 0);
    EXPECT_NE(element(item).zustand, KW_VERBORGEN);
    EXPECT_TRUE(wie_neu_gezeichnet());
  });
  erwarten({"P 1/1/1"});
  oeffnen();
  // A new window size closes the popup, too.
  eingabe_groesse(500, 400);
  eingabe_aufruf([this] { EXPECT_EQ(kw.menuitem + element(zeile).zustand, 0); });
  ablaufen();
}

TEST_F(Ansicht, OffeneListeLaesstDieAnderenAufleuchten) {
  constexpr static Elementart liste = {.typ = KW_COMBOBOX, .zeichnen = probe_zeichnen, .maus = probe_maus};
  constexpr static Elementart eintrag = {.typ = KW_COMBOBOXITEM, .zeichnen = probe_zeichnen, .maus = probe_maus};
  const int l = setzen(liste, "Liste", "Fenster", 10, 10), a = setzen(eintrag, "A", "Liste", 10, 30);
  // An entry without size at 0, 0. Since borders belong to a widget, the release at 0, 0 below
  // would hit it if size were not looked at.
  kwElementposition_schreiben(setzen(eintrag, "Gesperrt", "Liste", 0, 0), 0, 0, 0, 0);
  setzen(probe, "P", "Fenster", 100, 100);
  eingabe_aufruf([l] { kw.comboitem = l; });
  eingabe_maus(15, 45, MAUS_BEWEGT, 0);
  eingabe_maus(0, 0, MAUS_LINKS, 0);
  eingabe_maus(110, 110, MAUS_BEWEGT, 0);
  eingabe_aufruf([l] { EXPECT_EQ(kw.comboitem, l); });
  // A press outside closes the list and still reaches P, while the move before it only lights P
  // up.
  eingabe_maus(110, 110, MAUS_LINKS, 1);
  erwarten({"A 3/99/0", "P 3/99/0", "A 4/0/0", "P 1/1/1"});
  eingabe_aufruf([a] { EXPECT_EQ(kw.comboitem + element(a).zustand, 0); });
  ablaufen();
}

TEST_F(Ansicht, ZeitgeberLaufenNebeneinander) {
  static int takte[3];
  std::fill(std::begin(takte), std::end(takte), 0);
  kwRueckrufe.kwUserTimer = [](int id) { ++takte[id]; };
  eingabe_aufruf([] { kwTimer(100), kwTimer_starten(KW_UEBERWACHUNG, 1000); });
  eingabe_warten(1050);
  eingabe_aufruf([] { kwTimer(500); });  // off again, and the other one goes on
  // The first timer ticks ten times up to 1000. The second ticks at 1000 and 2000, and the clock
  // stops at 2050. Had the second call of kwTimer started a new rhythm of 500, there would be more
  // than ten.
  eingabe_warten(1000);
  ablaufen();
  EXPECT_EQ(takte[KW_ANIMATION], 10);
  EXPECT_EQ(takte[KW_UEBERWACHUNG], 2);
}

TEST_F(Ansicht, SchliessenFragtDieAnwendung) {
  static int fragen = 0;
  // The window closes only if the application ends the view itself, which it does when asked for
  // the second time.
  kwRueckrufe.kwUserSchliessen = [] {
    if (++fragen == 2) kwView_beenden();
  };
  eingabe_schliessen();
  eingabe_schliessen();
  // Must never run: the end of the view drops what is still in the queue.
  eingabe_aufruf([] { FAIL() << "the window is still open"; });
  ablaufen();
  EXPECT_EQ(fragen, 2);
}

TEST(Tastatur, JedesZeichenHatEineTaste) {
  // All printable characters but those that no key of the layout gives.
  for (char c = ' '; c <= '~'; ++c) {
    // A character without a key leaves the 0 in place, and ziffer_zuordnen has to return 0 for it.
    int taste = 0, umschaltung = 0;
    const bool da = taste_zuordnen(c, &taste, &umschaltung);
    EXPECT_EQ(da, std::string("@^`{}").find(c) == std::string::npos) << c;
    // The way back from key to character reads shift from this global state. It is set back at the
    // end, so that later tests start without shift.
    kw.shifttaste = umschaltung;
    EXPECT_EQ(ziffer_zuordnen(taste), da ? c : 0);
  }
  kw.shifttaste = 0;
}

}  // namespace
}  // namespace korvex
