// The window on a real X server: input through the server, the picture read back from it.
#ifdef KORVEX_XTEST
#include <png.h>
#include <sys/socket.h>

#include <atomic>
#include <filesystem>
#include <fstream>
#include <memory>
#include <mutex>

#include "platform/gl_befehle.h"
#include "toolkit/buehne.h"
#include "toolkit/button.h"
#include "toolkit/container.h"
#include "toolkit/dienste.h"
#include "toolkit/menue.h"
#include "toolkit/opengl.h"
#include "toolkit/routing.h"
#include "toolkit/tooltip.h"
#include "xserver.h"
// Its macros come last.
#include "platform/fenster_x11.h"

namespace korvex {
namespace {

// Guards gehoert, which the callbacks write in the thread of the window while the user's thread
// reads it. For the same reason bisher returns a copy made under the lock.
std::mutex sperre;
std::string gehoert;

void hoeren(const std::string& was) {
  const std::lock_guard<std::mutex> g(sperre);
  gehoert += was + ' ';
}
std::string bisher() {
  const std::lock_guard<std::mutex> g(sperre);
  return gehoert;
}

// Records presses and passes over the other mouse events. Taking the focus is what makes later
// keys arrive in feld_taste, so the tests click the field before they type.
int feld_maus(int n, Mausevent e) {
  if (e.ereignis != MAUS_DRUECKEN) return 0;
  fokus_aendern(n);
  hoeren("m" + std::to_string(e.taste));
  return n;
}
// Writes the code and the shift state, such as "88+0". Letting a key go arrives as its code plus
// 256, so x gives 88 and then 344.
void feld_taste(int, int taste) { hoeren(std::to_string(taste) + "+" + std::to_string(kw.shifttaste)); }
constexpr Elementart feldart = {.typ = KW_ENTRY, .maus = feld_maus, .taste = feld_taste};

// A split window: a column that scrolls, and the 3D view.
void aufbauen() {
  // The tests count on this layout. The splitter begins at y 20 and its bar takes x 150 to 160, so
  // in a window of 400 by 300 the 3D view has 240 by 280 points. The containers are made far
  // larger than the window so that they fill it at each size used here.
  kwContainer_erzeugen("CO_Splitter", "Fenster");
  kwContainer_Abmessungen_setzen("CO_Splitter", 0, 20, 3000, 2000);
  kwContainer_Splitter_setzen("CO_Splitter", 1, 150, 10);
  kwContainer_erzeugen("CO_Spalte", "CO_Splitter");
  kwContainer_Abmessungen_setzen("CO_Spalte", 0, 0, 3000, 2000);
  kwContainer_Yscroll_setzen("CO_Spalte");
  kwContainer_Toechteranordnung_setzen("CO_Spalte", 2, 10);
  // Five boxes of 120 points are higher than the column, so there is something to scroll, and each
  // has its own colour, so a wrong offset changes the picture.
  for (int i = 0; i < 5; ++i) {
    const std::string name = "CO_" + std::to_string(i);
    kwContainer_erzeugen(name, "CO_Spalte");
    kwContainer_Abmessungen_setzen(name, 0, 0, 120, 120);
    kwContainer_Hintergrundfarbe_setzen(name, 50 * i, 200, 120);
  }
  kwContainer_erzeugen("CO_Ansicht", "CO_Splitter");
  kwContainer_Abmessungen_setzen("CO_Ansicht", 0, 0, 3000, 2000);
  kwContainer_Splitterfeld_zwei_setzen("CO_Ansicht");
  kwOpenGL_erzeugen("OpenGL", "CO_Ansicht");
  kwElementposition_schreiben(kwElement_erzeugen(feldart, "EY", "Fenster"), 0, 0, 100, 20);
}

// Top half blue, bottom half red, and a green corner at the bottom left.
void ansicht_zeichnen(int) {
  const Rechteck r = kwElementposition_bestimmen(kw.openglfenster);
  // glClear keeps to the scissor box, which makes plain rectangles of it. OpenGL counts y from the
  // bottom, so the blue half starts at the middle and goes up. Later fills cover earlier ones,
  // hence the corner comes last.
  glEnable(GL_SCISSOR_TEST);
  const auto fuellen = [](int x, int y, int b, int h, float rot, float gruen, float blau) {
    glScissor(x, y, b, h);
    glClearColor(rot, gruen, blau, 1);
    glClear(GL_COLOR_BUFFER_BIT);
  };
  fuellen(0, 0, r.breite, r.hoehe, 1, 0, 0);
  fuellen(0, r.hoehe / 2, r.breite, r.hoehe, 0, 0, 1);
  fuellen(0, 0, 10, 10, 0, 1, 0);
  // Switched off again, because otherwise the box of 10 by 10 would also limit what is cleared
  // afterwards.
  glDisable(GL_SCISSOR_TEST);
  kwOpenGL_SwapBuffer();
}

struct X11Fenster : Buehne {
  static void SetUpTestSuite() { ASSERT_TRUE(xserver_starten("800x600x24")); }
  X11Fenster() {
    // No lock is needed here, as the thread of the user does not exist yet.
    gehoert.clear();
    anschluss_setzen(x11_anschluss());
    kwRueckrufe.kwUserOpenGL_zeichnen = ansicht_zeichnen;
  }
  // The window runs here, the user in a thread of its own.
  static void spielen(const std::function<void(Hand&, Window)>& nutzer, long long eltern = 0) {
    // An ASSERT that fails in nutzer leaves just nutzer, so the window is still told to end and
    // kwView_starten returns. The captures by reference hold because the thread is joined before
    // this method is left.
    std::thread t([&] {
      Hand hand;
      // Waiting for the title finds a window that stands by itself. An embedded one is not looked
      // up; there w is 0 and the test works with the parent.
      const Window w = eltern ? 0 : hand.fenster("KORVEX");
      nutzer(hand, w);
      fenster_beenden(0);
      if (w) hand.zeigen(w, 1, 1), hand.zeigen(w, 2, 2);  // wakes the loop
    });
    EXPECT_EQ(kwView_starten(eltern), 0);
    t.join();
  }
};

TEST_F(X11Fenster, ZeigtWasGezeichnetWurde) {
  aufbauen();
  constexpr int breite = 400, hoehe = 300;
  spielen([](Hand& hand, Window w) {
    // One click in the scroll bar, below its handle, moves the column by a page. Then the bar of
    // the splitter is dragged by 40 points, from 150 to 190, so the view begins at x 200.
    hand.zeigen(w, 145, 280), hand.knopf(1, true), hand.knopf(1, false);                            // scrolls
    hand.zeigen(w, 155, 200), hand.knopf(1, true), hand.zeigen(w, 195, 200), hand.knopf(1, false);  // moves the splitter
    std::vector<std::uint32_t> gesehen;
    const auto farbe = [&](int x, int y) { return gesehen[y * breite + x]; };
    // The view now covers y 20 to 300 and changes colour at 160: (205, 100) is blue and (399, 299)
    // red. The green corner takes x 200 to 210 and y 290 to 300, so a picture upside down would
    // fail.
    EXPECT_TRUE(bald([&] {  // the 3D view stands in its new place, the right way up
      gesehen = hand.bild(w, breite, hoehe);
      return farbe(205, 100) == 0x0000FF && farbe(399, 299) == 0xFF0000 && farbe(200, 299) == 0x00FF00;
    }));
    // Outside the 3D view the server must show point for point what the toolkit has drawn in its
    // own picture. A new picture is fetched for each attempt, as the last changes may still be on
    // their way.
    EXPECT_TRUE(bald([&] {
      gesehen = hand.bild(w, breite, hoehe);
      int falsch = 0;
      for (int y = 0; y < hoehe; ++y)
        for (int x = 0; x < breite; ++x) falsch += (x < 200 || y < 20) && farbe(x, y) != bild_farbe(schirm(), x, y);
      return falsch == 0;
    }));
  });
  EXPECT_EQ(kwElement_suchen(KW_CONTAINER, "CO_Spalte")->wort[VERSATZ_Y], 280 - 18);  // a page
  EXPECT_EQ(kwElement_suchen(KW_CONTAINER, "CO_Splitter")->wort[SPLITTER_LAGE], 190);
}

TEST_F(X11Fenster, TastenWieGetippt) {
  aufbauen();
  spielen([](Hand& hand, Window w) {
    hand.zeigen(w, 10, 10), hand.knopf(1, true), hand.knopf(1, false);
    // The field has no focus before the click has arrived, and keys typed earlier would be missing
    // from the record.
    ASSERT_TRUE(bald([] { return bisher() == "m1 "; }));
    hand.tippen(XK_x);
    hand.taste(XK_Shift_L, true), hand.tippen(XK_9), hand.taste(XK_Shift_L, false);  // "(" on this keyboard
    hand.tippen(XK_Left);
    hand.taste(XK_Alt_L, true), hand.taste(XK_y, true), hand.taste(XK_y, false), hand.taste(XK_Alt_L, false);
    hand.taste(XK_Return, true);  // held down
    // The server repeats a held key. The repeats must come as further 13s without a 269 between
    // them, which the last check of this test makes sure of.
    EXPECT_TRUE(bald([] { return bisher().find("13+0 13+0 13+0") != std::string::npos; }));
    hand.taste(XK_Return, false);
    EXPECT_TRUE(bald([] { return bisher().find("269+0") != std::string::npos; }));
    // Serves as an end mark: once its release, 90 + 256 = 346, is there, the keys before it have
    // been recorded as well.
    hand.tippen(XK_z);
    EXPECT_TRUE(bald([] { return bisher().find("346+0") != std::string::npos; })) << bisher();
  });
  std::string text = bisher();
  // The key arrives as 56 with shift, the 8, because a "(" stands above the 8 on the keyboard
  // whose codes the toolkit uses. Of Alt with y just the release of y reaches the field, 89 + 256
  // = 345.
  EXPECT_EQ(text.substr(0, text.find("13+0")), "m1 88+0 344+0 16+0 56+1 312+1 272+0 37+0 293+0 345+0 ");
  EXPECT_EQ(text.find("269+0", text.find("269+0") + 1), std::string::npos);  // let go once
}

TEST_F(X11Fenster, MausMitUmschalttaste) {
  aufbauen();
  static constexpr Elementart horcher = {.typ = KW_BUTTON, .maus = [](int n, Mausevent e) {
                                           if (e.ereignis == MAUS_DRUECKEN) hoeren(std::to_string(eingabe_umschaltung()));
                                           return n;
                                         }};
  kwElementposition_schreiben(kwElement_erzeugen(horcher, "BT", "Fenster"), 110, 0, 20, 20);
  spielen([](Hand& hand, Window w) {
    hand.zeigen(w, 120, 10);
    // Each key is held during a click of its own. Ctrl counts as 2 and Shift as 1, while an
    // ordinary key must leave the state at 0.
    for (const KeySym taste : {XK_Control_L, XK_Shift_L, XK_x}) {
      hand.taste(taste, true), hand.knopf(1, true), hand.knopf(1, false), hand.taste(taste, false);
    }
    EXPECT_TRUE(bald([] { return bisher() == "2 1 0 "; })) << bisher();
  });
}

TEST_F(X11Fenster, EinSchwallVonGroessen) {
  static std::atomic<int> anzahl, letzte;
  anzahl = letzte = 0;
  aufbauen();
  // If each of the 200 sizes were passed on, the pauses alone would take 4 seconds. The test wants
  // fewer than 100 calls, but the last width must not be among those left out.
  kwRueckrufe.kwUserOpenGL_konfigurieren = [](int, int breite, int) {
    ++anzahl;
    letzte = breite;
    std::this_thread::sleep_for(std::chrono::milliseconds(20));  // a model takes time
  };
  spielen([](Hand& hand, Window w) {
    // XSync makes the server carry out each change by itself, so that many events pile up. The
    // last width is 699, of which 160 belong to the column and the splitter.
    for (int i = 0; i < 200; ++i) XResizeWindow(hand.d, w, 500 + i, 300), XSync(hand.d, False);
    EXPECT_TRUE(bald([] { return letzte == 699 - 160; }));
  });
  EXPECT_LT(anzahl, 100);
}

// A tooltip and a menu lie over the 3D view while it goes on being drawn. When they go, it is asked once for what they have
// uncovered, and only for its last frame.
TEST_F(X11Fenster, PopupUeberDer3DAnsicht) {
  // The thread of the user sets schritt and reads the counters, the window does the reverse. The
  // counters are not set back, so they are compared with an earlier reading.
  static std::atomic<int> schritt, ganze, halbe;
  static std::atomic<bool> gewaehlt;
  schritt = 0;
  gewaehlt = false;
  aufbauen();
  kwButton_erzeugen("BT", "Fenster");
  kwButton_Abmessungen_setzen("BT", 105, 0, 80, 20);
  kwTooltip_erzeugen("TP", "BT");
  kwTooltip_Zeit_setzen("TP", 10);
  kwTooltip_Text_setzen("TP", "eins;zwei;drei");
  kwMenuItem_erzeugen("M", "");
  kwMenuItem_erzeugen("M1", "M");
  kwMenuItem_Text_setzen("M1", "eins");
  kwRueckrufe.kwUserOpenGL_zeichnen = [](int ganz) {
    // The argument tells a request for a full drawing from one for the last frame alone. The two
    // are counted apart, because uncovering the view may cost just the second kind.
    ++(ganz ? ganze : halbe);
    ansicht_zeichnen(ganz);
  };
  kwRueckrufe.kwUserOpenGL_Mausevent = [](const char*, const Mausevent& e) {
    if (e.ereignis == MAUS_DRUECKEN) kwMenuItem_aufrufen("M");
  };
  kwRueckrufe.kwUserMenuItem_ausgewaehlt = [](const char*) { gewaehlt = true; };
  kwRueckrufe.kwUserTimer = [](int) {
    if (schritt == 1) ansicht_zeichnen(1);
  };
  kwTimer(20);
  spielen([](Hand& hand, Window w) {
    const auto farbe = [&](int x, int y) { return hand.bild(w, 400, 300)[y * 400 + x]; };
    const auto wird = [&](int x, int y, std::uint32_t soll) { return bald([&] { return farbe(x, y) == soll; }); };
    const auto kosten = [&] { return std::pair<int, int>(ganze, halbe); };
    ASSERT_TRUE(wird(210, 50, 0x0000FF));
    hand.zeigen(w, 110, 10);
    EXPECT_TRUE(wird(207, 60, 0xF8F8F8));  // the tooltip
    schritt = 1;                           // an animation
    // Gives the animation time to draw over the tooltip, which the next check would then notice.
    std::this_thread::sleep_for(std::chrono::milliseconds(100));
    EXPECT_TRUE(wird(207, 60, 0xF8F8F8));
    schritt = 0;
    // Read after the animation has been stopped and before the pointer leaves the button. The
    // tooltip's end may then add one to the second counter and nothing to the first.
    auto vorher = kosten();
    hand.zeigen(w, 250, 200);
    EXPECT_TRUE(wird(207, 60, 0x0000FF));
    EXPECT_EQ(kosten(), std::pair(vorher.first, vorher.second + 1));

    hand.zeigen(w, 250, 100), hand.knopf(1, true), hand.knopf(1, false);
    EXPECT_TRUE(wird(280, 103, 0xFDFDFD));  // the menu
    vorher = kosten();
    hand.zeigen(w, 280, 110), hand.knopf(1, true), hand.knopf(1, false);
    EXPECT_TRUE(bald([] { return gewaehlt.load(); }));
    // Asked without bald on purpose: a menu that vanishes a little later would be a failure here.
    EXPECT_EQ(farbe(280, 103), 0x0000FFu);  // it has gone before the application begins to work
    // A second request for a drawing would come late, so the count is taken after a pause.
    std::this_thread::sleep_for(std::chrono::milliseconds(100));
    EXPECT_EQ(kosten(), std::pair(vorher.first, vorher.second + 1));
  });
}

// Where a submenu has gone, the 3D view is to be seen at once, though the menu it came from stays open.
TEST_F(X11Fenster, ErsetztesUntermenue) {
  aufbauen();
  // M opens with A and B. The submenu of A has three rows and that of B one, so the larger one
  // leaves an area behind when B replaces it.
  constexpr const char* items[][2] = {{"M", ""}, {"A", "M"}, {"A1", "A"}, {"A2", "A"}, {"A3", "A"}, {"B", "M"}, {"B1", "B"}};
  for (const auto& [name, mutter] : items) {
    kwMenuItem_erzeugen(name, mutter);
    kwMenuItem_Text_setzen(name, name);
  }
  kwRueckrufe.kwUserOpenGL_Mausevent = [](const char*, const Mausevent& e) {
    if (e.ereignis == MAUS_DRUECKEN) kwMenuItem_aufrufen("M");
  };
  spielen([](Hand& hand, Window w) {
    const auto klick = [&](int x, int y) { hand.zeigen(w, x, y), hand.knopf(1, true), hand.knopf(1, false); };
    constexpr int zeile = 26, x = 200, y = 50, untermenue = x + 80;
    // With the menu at y 50 and rows of 26 points this is y 112, the third row of A's submenu. The
    // one of B begins a row lower, at 76, and ends at 102, so the point must show the blue of the
    // view again.
    const auto unten = [&] { return hand.bild(w, 400, 300)[(y + 2 * zeile + 10) * 400 + untermenue]; };
    EXPECT_TRUE(bald([&] { return unten() == 0x0000FF; }));
    klick(x, y);
    klick(x + 10, y + 10);
    EXPECT_TRUE(bald([&] { return unten() == 0xF3F3F3 || unten() == 0xFDFDFD; }));
    klick(x + 10, y + zeile + 10);
    EXPECT_TRUE(bald([&] { return unten() == 0x0000FF; }));
  });
}

TEST_F(X11Fenster, MeldungWirdMitReturnBeantwortet) {
  static std::atomic<int> antwort;
  antwort = 0;
  aufbauen();
  kwRueckrufe.kwUserTimer = [](int) {
    // kwNachricht returns only when it has been answered, so the timer call stays in here
    // meanwhile. A nonzero answer keeps the next timer call from asking again.
    if (bisher() == "m1 " && !antwort) antwort = kwNachricht(2, "Datei ueberschreiben?");
  };
  kwTimer(20);
  spielen([](Hand& hand, Window w) {
    hand.zeigen(w, 10, 10), hand.knopf(1, true), hand.knopf(1, false);
    ASSERT_NE(hand.fenster("Nachricht"), 0u);
    const auto hat_tastatur = [&] {
      Window fokus = 0;
      int art;
      return XGetInputFocus(hand.d, &fokus, &art) && fokus == hand.fenster("Nachricht");
    };
    EXPECT_TRUE(bald(hat_tastatur));
    // The window behind it follows its size, and a click there takes nothing away from the dialog.
    XResizeWindow(hand.d, w, 600, 500);
    // The dialog is still open, so the window behind must go on handling its size. At 600 by 500
    // the view reaches from y 20 to 500 and is red below 260.
    EXPECT_TRUE(bald([&] { return hand.bild(w, 600, 500)[480 * 600 + 580] == 0xFF0000; }));
    hand.zeigen(w, 10, 10), hand.knopf(1, true), hand.knopf(1, false);
    EXPECT_TRUE(bald(hat_tastatur));
    hand.taste(XK_Return, true);
    // The press alone answers. Its release comes when the dialog may already be gone, and must not
    // end up in the field as 269.
    EXPECT_TRUE(bald([] { return antwort == 1; }));
    hand.taste(XK_Return, false);
    // The x shows that the field has the keyboard back. The click made during the dialog must be
    // missing from the record, so there is a single m1.
    hand.tippen(XK_x);
    EXPECT_TRUE(bald([] { return bisher().find("344+0") != std::string::npos; }));
  });
  EXPECT_EQ(bisher(), "m1 88+0 344+0 ");  // nothing of the Return
}

// Return is let go while the message closes, so its window takes that along. The next Return is a new one.
TEST_F(X11Fenster, KurzesReturnBeantwortetJedeMeldung) {
  static std::atomic<int> antworten;
  antworten = 0;
  aufbauen();
  kwRueckrufe.kwUserTimer = [](int) {
    if (antworten >= 3) return;
    kwNachricht(2, "Datei ueberschreiben?");
    ++antworten;
  };
  kwTimer(20);
  spielen([](Hand& hand, Window) {
    const int code = XKeysymToKeycode(hand.d, XK_Return);
    for (int i = 0; i < 3; ++i) {
      const Window meldung = hand.fenster("Nachricht");
      // Waits until this very message has the keyboard, otherwise the Return would go to the
      // window behind it.
      ASSERT_TRUE(bald([&] {
        Window fokus = 0;
        int art;
        return XGetInputFocus(hand.d, &fokus, &art) && fokus == meldung;
      }));
      // While the server is grabbed, the requests of other connections wait. The program can react
      // to the press, but its window still exists when the key is let go, so the release goes
      // there too. The fake keys come from the grabbing connection and pass.
      XGrabServer(hand.d);  // the window can't go yet
      XTestFakeKeyEvent(hand.d, code, True, 0);
      XSync(hand.d, False);
      std::this_thread::sleep_for(std::chrono::milliseconds(100));
      XTestFakeKeyEvent(hand.d, code, False, 0);
      XUngrabServer(hand.d);
      XSync(hand.d, False);
      // One Return, one answer: a release left over from the message before must neither answer
      // the next one nor block it.
      EXPECT_TRUE(bald([&] { return antworten == i + 1; })) << i;
    }
  });
}

TEST_F(X11Fenster, EingebettetInEinFremdesFenster) {
  aufbauen();
  Hand partner;
  const Window eltern = XCreateSimpleWindow(partner.d, partner.wurzel, 0, 0, 600, 500, 0, 0, 0);
  XMapWindow(partner.d, eltern);
  XSync(partner.d, False);
  spielen(
      [eltern](Hand& hand, Window) {
        // There is no title to wait for, so the click is repeated until the field has heard one.
        // The coordinates are those of the parent, in which the viewer begins at y 25.
        EXPECT_TRUE(bald([&] {
          hand.zeigen(eltern, 10, 25 + 10), hand.knopf(1, true), hand.knopf(1, false);  // it begins below the partner's bar
          return !bisher().empty();
        }));
        hand.tippen(XK_x);
        EXPECT_TRUE(bald([] { return bisher().find("88+0") != std::string::npos; }));
        XDestroyWindow(hand.d, eltern);  // the partner ends, and its window takes ours along
        XSync(hand.d, False);
      },
      static_cast<long long>(eltern));
  // Without it there is no window, and a message of its own says so.
  std::thread leser([] {
    // kwView_starten shows its error in a window and waits for an answer, so a second thread has
    // to press Return. Without it the call below would not come back.
    Hand hand;
    const Window meldung = hand.fenster("KORVEX");
    EXPECT_TRUE(bald([&] {
      Window fokus = 0;
      int art;
      return meldung && XGetInputFocus(hand.d, &fokus, &art) && fokus == meldung;
    }));
    hand.tippen(XK_Return);
  });
  testing::internal::CaptureStderr();
  EXPECT_EQ(kwView_starten(4711), -1);
  leser.join();
  EXPECT_EQ(testing::internal::GetCapturedStderr(),
            "CreateWindowEx mit Parentfenster 4711 fehlgeschlagen: das Parentfenster gibt es nicht\n");
}

// The viewer goes along with the partner's window, until the partner sets its size himself, also at the very same change.
TEST_F(X11Fenster, FolgtDemFensterDesPartners) {
  aufbauen();
  constexpr int breite = 400, hoehe = 300;
  for (const bool zugleich : {false, true}) {
    // The viewer begins as 400 by 300, which is 20 and 50 less than the start element. The parent
    // is larger by 60 and 80, so the two sizes can't be mixed up.
    kwElementposition_schreiben(kw.startelement, 0, 0, breite + 20, hoehe + 50);
    Hand partner;
    const Window eltern = XCreateSimpleWindow(partner.d, partner.wurzel, 0, 0, breite + 60, hoehe + 80, 0, 0, 0);
    XMapWindow(partner.d, eltern);
    XSync(partner.d, False);
    spielen(
        [&](Hand& hand, Window) {
          Window w, e, *kinder = nullptr;
          unsigned anzahl = 0;
          // The viewer is the single child of the parent, and it appears some time after the
          // start. XQueryTree hands over the list, so it has to be freed here.
          ASSERT_TRUE(bald([&] { return XQueryTree(hand.d, eltern, &w, &e, &kinder, &anzahl) && anzahl == 1; }));
          const Window viewer = kinder[0];
          XFree(kinder);
          XWindowAttributes a{};
          const auto wird = [&](int b, int h) {
            return bald([&] { return XGetWindowAttributes(hand.d, viewer, &a) && a.width == b && a.height == h; });
          };
          const auto vergroessern = [&](Window fenster, int b, int h) {
            XResizeWindow(hand.d, fenster, static_cast<unsigned>(b), static_cast<unsigned>(h));
          };
          ASSERT_TRUE(bald([&] { return XGetWindowAttributes(hand.d, viewer, &a) && a.map_state == IsViewable; }));
          // The last change counts, measured against the beginning: 30 wider and 60 higher gives
          // 430 by 360. The step from 100 back to 30 makes the viewer shrink as well.
          for (const int mehr : {1, 40, 100, 30}) vergroessern(eltern, breite + 60 + mehr, hoehe + 80 + 2 * mehr);
          XSync(hand.d, False);
          EXPECT_TRUE(wird(breite + 30, hoehe + 60));
          // Under the grab the changes are made in one go, before the program can answer the
          // first. With zugleich it finds the parent's new size together with the partner's own
          // size for the viewer, and the latter must win.
          XGrabServer(hand.d);
          if (zugleich) vergroessern(eltern, breite + 160, hoehe + 180);
          vergroessern(viewer, 210, 160);
          XUngrabServer(hand.d);
          XSync(hand.d, False);
          // The right size is there at once, so wird alone would prove nothing. The pause gives
          // the program time to follow the parent by mistake.
          std::this_thread::sleep_for(std::chrono::milliseconds(200));
          EXPECT_TRUE(wird(210, 160));
          vergroessern(eltern, breite + 200, hoehe + 200);
          XSync(hand.d, False);
          std::this_thread::sleep_for(std::chrono::milliseconds(200));
          EXPECT_TRUE(wird(210, 160));
          XDestroyWindow(hand.d, eltern);
          XSync(hand.d, False);
        },
        static_cast<long long>(eltern));
  }
}

// What the process of a death test does: it opens a window on a screen of its own and looks at it after a while.
[[noreturn]] void auf_eigenem_schirm(const char* bildschirm, void (*uhr)(int)) {
  // Each way out has its own code: 3 for no server, 4 for a window that closed normally and 5 for
  // one that could not be opened. The tests expect other codes, so none of these passes for a
  // success.
  if (!xserver_starten(bildschirm)) std::exit(3);
  kwView_initialisieren("Fenster", 400, 300);
  kwView_Hintergrundfarbe_setzen("Fenster", 191, 205, 219);
  kwRueckrufe.kwUserTimer = uhr;
  kwTimer(50);
  std::exit(kwView_starten(0) == 0 ? 4 : 5);
}

// Whatever the screen makes of a colour, it is this one.
TEST(AndereBildschirme, FarbenStimmen) {
  // In this style the child process runs the test program anew instead of going on from a fork, so
  // it begins without the threads and connections of earlier tests.
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  const auto ansehen = [](int) {
    Hand hand;
    XWindowAttributes a;
    const Window w = hand.fenster("KORVEX");
    XGetWindowAttributes(hand.d, w, &a);
    XImage* bild = XGetImage(hand.d, w, 10, 10, 1, 1, AllPlanes, ZPixmap);
    // Scales a channel to 0 to 255, whatever its width and position in the pixel. With 5 bits 191
    // may be stored as 23 of 31, which reads as 189. The tolerance of 8 allows for such rounding.
    const auto anteil = [&](unsigned long maske) { return 255. * (XGetPixel(bild, 0, 0) & maske) / maske; };
    const double farbe[] = {anteil(a.visual->red_mask), anteil(a.visual->green_mask), anteil(a.visual->blue_mask)};
    constexpr double soll[] = {191, 205, 219};
    bool gleich = true;
    for (int i = 0; i < 3; ++i) gleich &= std::abs(farbe[i] - soll[i]) < 8;
    // Ends the process from within the timer call, without running destructors or exit handlers
    // while the window is still open.
    std::_Exit(gleich ? 7 : 8);
  };
  for (const char* bildschirm : {"400x300x16", "400x300x24", "400x300x30"})
    EXPECT_EXIT(auf_eigenem_schirm(bildschirm, ansehen), testing::ExitedWithCode(7), "") << bildschirm;
}

// The server goes while the program works: one last call, without a screen, and then the end.
TEST(AndereBildschirme, EinVerlorenerWirdGemeldet) {
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  const auto starten = [] {
    // The callback runs when the connection is already dead. Both calls in it must return all the
    // same, and the message goes to stderr instead of a window.
    kwRueckrufe.kwUserAnzeige_verloren = [] {
      kwNachricht(1, "gesichert");  // nobody can see it
      kwView_Update();
    };
    // Closing the socket under the connection looks to the program as if the server had gone.
    auf_eigenem_schirm("400x300x24", [](int) { shutdown(ConnectionNumber(x11_verbinden()->anzeige), SHUT_RDWR); });
  };
  EXPECT_EXIT(starten(), testing::ExitedWithCode(1), "die Anzeige ist nicht mehr erreichbar\nNachricht: gesichert\n$");
}

// Somebody logs out: the same, and a terminal that closes says it twice.
TEST(AndereBildschirme, WerBeendetWirdHatNochEinenAufruf) {
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  const auto starten = [] {
    kwRueckrufe.kwUserAnzeige_verloren = [] { kwNachricht(1, "gesichert"); };
    auf_eigenem_schirm("400x300x24", [](int) {
      kwTimer(0);  // nothing else wakes the window
      // The signals come from a thread of their own after a pause, so that the timer call has
      // returned and the loop is waiting. They must wake it themselves.
      std::thread([] {
        std::this_thread::sleep_for(std::chrono::milliseconds(200));
        for (const int signal : {SIGHUP, SIGHUP, SIGTERM}) kill(getpid(), signal);
      }).detach();
    });
  };
  // Three signals, one message: the pattern covers the whole output, so a second call of the
  // callback would fail.
  EXPECT_EXIT(starten(), testing::ExitedWithCode(1), "^Nachricht: gesichert\n$");
}

// Ctrl+C asks each time anew. The second one that comes while nobody has answered ends the program.
TEST(AndereBildschirme, StrgCDarfFragen) {
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  const auto starten = [] {
    kwRueckrufe.kwUserAnzeige_verloren = [] { kwNachricht(1, "gesichert"); };
    kwRueckrufe.kwUserUnterbrochen = [] {
      static int fragen = 0;
      std::fprintf(stderr, "Frage %i\n", ++fragen);
      // The first question returns at once and the program goes on. The second opens a message
      // that nobody answers, so the third signal, 1200 ms later, finds it open and ends the
      // program after the last call.
      if (fragen == 2) kwNachricht(2, "beenden?");
    };
    auf_eigenem_schirm("400x300x24", [](int) {
      kwTimer(0);
      std::thread([] {
        for (const int pause : {200, 200, 1200}) {
          std::this_thread::sleep_for(std::chrono::milliseconds(pause));
          kill(getpid(), SIGINT);
        }
      }).detach();
    });
  };
  EXPECT_EXIT(starten(), testing::ExitedWithCode(1), "^Frage 1\nFrage 2\nNachricht: gesichert\n$");
}

// In a process of its own: a connection, once made, stays.
TEST(OhneAnzeige, SagtWoranEsLiegt) {
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  const auto starten = [](const char* anzeige) {
    // Has to happen before the window is opened, since DISPLAY is read when the connection is
    // made.
    anzeige ? setenv("DISPLAY", anzeige, 1) : unsetenv("DISPLAY");
    kwView_initialisieren("Fenster", 400, 300);
    std::exit(kwView_starten(0) == -1 ? 7 : 0);
  };
  EXPECT_EXIT(starten(nullptr), testing::ExitedWithCode(7), "CreateWindowEx fehlgeschlagen: .*DISPLAY ist nicht gesetzt");
  EXPECT_EXIT(starten(":4711"), testing::ExitedWithCode(7),
              "CreateWindowEx fehlgeschlagen: .*DISPLAY=:4711 ist nicht erreichbar");
}

// Gives an empty string for a file that can't be opened, so the comparisons fail instead of the
// reading.
std::string inhalt(const std::string& datei) {
  std::ifstream d(datei, std::ios::binary);
  return std::string(std::istreambuf_iterator<char>(d), {});
}

// Both files show the same, the right way up.
TEST_F(X11Fenster, BilderDerAnsicht) {
  static std::string tif, png;
  static std::atomic<bool> fertig;
  fertig = false;
  tif = testing::TempDir() + "/korvex_ansicht.tif";
  png = testing::TempDir() + "/korvex_ansicht.png";
  aufbauen();
  kwRueckrufe.kwUserTimer = [](int) {
    // Runs in the timer and so in the thread of the window. It is tried again on each call until
    // both files have been written.
    if (!fertig) fertig = kwOpenGL_in_tif(tif) == 0 && kwOpenGL_in_png(png) == 0;
  };
  kwTimer(20);
  spielen([](Hand&, Window) { EXPECT_TRUE(bald([] { return fertig.load(); })); });
  // What the layout leaves in a window of 400 by 300: 400 - 160 and 300 - 20.
  constexpr std::size_t breite = 240, hoehe = 280;
  const std::string daten = inhalt(tif);
  ASSERT_EQ(daten.size(), 8 + 4 * breite * hoehe + 250);
  // The first pixel is the top left one, blue and opaque, and the first of the last row lies in
  // the green corner. The lengths are given because the strings contain zero bytes.
  EXPECT_EQ(daten.substr(8, 4), std::string("\0\0\xFF\xFF", 4));
  EXPECT_EQ(daten.substr(8 + 4 * breite * (hoehe - 1), 4), std::string("\0\xFF\0\xFF", 4));
  png_image bild{};
  bild.version = PNG_IMAGE_VERSION;
  ASSERT_TRUE(png_image_begin_read_from_file(&bild, png.c_str()));
  // Has libpng deliver four bytes per pixel in the order of the TIFF data, so both pictures can be
  // compared as plain bytes.
  bild.format = PNG_FORMAT_RGBA;
  std::string pixel(PNG_IMAGE_SIZE(bild), 0);
  ASSERT_TRUE(png_image_finish_read(&bild, nullptr, pixel.data(), 0, nullptr));
  EXPECT_EQ(pixel, daten.substr(8, 4 * breite * hoehe));
  std::filesystem::remove(tif);
  std::filesystem::remove(png);
}

// What a desktop has: it takes over the clipboard of a program that ends. Its answers may take some time.
struct Ablageverwalter {
  std::string text;
  std::thread faden;
  std::atomic<bool> bereit{false}, ende{false};

  Ablageverwalter() : faden([this] { laufen(); }) {
    // The program under test must find the manager when it ends, so the constructor waits until
    // the selection has an owner.
    bald([this] { return bereit.load(); });
  }
  ~Ablageverwalter() {
    ende = true;
    faden.join();
  }
  // Two exchanges are nested here. SAVE_TARGETS arrives from the ending program, whereupon the
  // manager asks for CLIPBOARD itself. When that text has come, the first request is answered. The
  // program therefore has to serve its clipboard while it waits for its own answer.
  void laufen() {
    Hand hand;
    const auto atom = [&](const char* name) { return XInternAtom(hand.d, name, False); };
    const Window w = XCreateSimpleWindow(hand.d, hand.wurzel, 0, 0, 1, 1, 0, 0, 0);
    XSetSelectionOwner(hand.d, atom("CLIPBOARD_MANAGER"), w, CurrentTime);
    XSync(hand.d, False);
    bereit = true;
    XSelectionRequestEvent auftrag{};
    while (!ende) {
      std::this_thread::sleep_for(std::chrono::milliseconds(5));
      XEvent e;
      // XNextEvent would block without an event, and the thread would never see ende. So it looks
      // every 5 ms.
      if (XPending(hand.d) == 0) continue;
      XNextEvent(hand.d, &e);
      if (e.type == SelectionRequest && e.xselectionrequest.target == atom("SAVE_TARGETS")) {
        // Kept because the answer is sent on a later event and has to repeat the requestor,
        // selection, target, property and time of this request.
        auftrag = e.xselectionrequest;
        XConvertSelection(hand.d, atom("CLIPBOARD"), atom("UTF8_STRING"), atom("TEXT"), w, CurrentTime);
      }
      if (e.type != SelectionNotify) continue;
      XTextProperty p{};
      // The text is stored before the answer goes out, so it is complete when the program learns
      // that it may leave.
      if (XGetTextProperty(hand.d, w, &p, atom("TEXT")) && p.value) text = reinterpret_cast<char*>(p.value), XFree(p.value);
      XEvent antwort{};
      antwort.xselection = {SelectionNotify,  0,           True, hand.d, auftrag.requestor, auftrag.selection, auftrag.target,
                            auftrag.property, auftrag.time};
      XSendEvent(hand.d, auftrag.requestor, False, 0, &antwort);
      XSync(hand.d, False);
    }
  }
};

TEST_F(X11Fenster, AblageUeberlebtDasProgramm) {
  // Without a manager there is nobody to take the text, and the program must still end with 0.
  for (const bool mit_verwalter : {true, false}) {
    std::unique_ptr<Ablageverwalter> verwalter;
    if (mit_verwalter) verwalter = std::make_unique<Ablageverwalter>();
    kwRueckrufe.kwUserTimer = [](int) {
      // Ends the program directly after the copy, so the text can survive only by being handed
      // over on the way out.
      kwRecord_in_Zwischenablage("Größe 1.5");
      kwView_beenden();
    };
    kwTimer_starten(KW_ANIMATION, 20);
    EXPECT_EQ(kwView_starten(0), 0);
    if (verwalter) {
      EXPECT_EQ(verwalter->text, "Größe 1.5");
    }
  }
}

TEST_F(X11Fenster, Ablage) {
  namespace fs = std::filesystem;
  if (std::system("command -v xclip >/dev/null") != 0) GTEST_SKIP() << "xclip is missing";
  const fs::path ordner = fs::path(testing::TempDir()) / "korvex_ablage";
  fs::create_directories(ordner);
  const std::string ein = (ordner / "ein").string(), aus = (ordner / "aus").string(), png = (ordner / "png").string();
  static std::string lang;
  // Each line contains its own offset, so no two are alike, and a part that gets lost, doubled or
  // out of order would show in the comparison.
  lang.clear();
  while (lang.size() < 17000000) lang += "Zeile " + std::to_string(lang.size()) + "\n";
  std::ofstream(ein) << lang;
  // Passes work to the thread of the window: the user sets an odd number, and the timer does the
  // job and sets the next even one. As gelesen is written before schritt becomes 6, it can be read
  // once the 6 has been seen.
  static std::atomic<int> schritt;
  static std::string gelesen;
  schritt = 0;
  aufbauen();
  kwRueckrufe.kwUserTimer = [](int) {
    if (schritt == 1) kwRecord_in_Zwischenablage("1.5 -2\n3"), schritt = 2;
    if (schritt == 3) kwPixmap_in_Zwischenablage(), schritt = 4;
    if (schritt == 7) kwRecord_in_Zwischenablage(lang), schritt = 8;
    if (schritt == 5) gelesen = kwRecord_aus_Zwischenablage(), schritt = 6;
  };
  kwTimer(20);
  spielen([&](Hand&, Window) {
    const auto ausfuehren = [](const std::string& befehl) { return std::system(befehl.c_str()); };
    schritt = 1;
    ASSERT_TRUE(bald([] { return schritt == 2; }));
    // The command blocks just the thread of the user. The window goes on running and hands the
    // text to xclip.
    EXPECT_EQ(ausfuehren("xclip -selection clipboard -o > " + aus), 0);
    EXPECT_EQ(inhalt(aus), "1.5 -2\n3");
    schritt = 3;
    ASSERT_TRUE(bald([] { return schritt == 4; }));
    EXPECT_EQ(ausfuehren("xclip -selection clipboard -t image/png -o > " + png), 0);
    // The other program is done before the server has heard of its text.
    const auto lesen = [&](const std::string& vorher) {
      // Reads the clipboard again until the text differs from the earlier one, so a read that
      // comes too early is repeated.
      return bald([&] {
        schritt = 5;
        return bald([] { return schritt == 6; }) && gelesen != vorher;
      });
    };
    EXPECT_EQ(ausfuehren("xclip -selection clipboard -i " + ein + " >/dev/null 2>&1"), 0);
    ASSERT_TRUE(lesen(""));
    // Compared with EXPECT_TRUE so that a failure prints the length and not 17 million characters.
    EXPECT_TRUE(gelesen == lang) << gelesen.size();
    // The octal bytes are the UTF-8 form of ö and ß, so the result doesn't depend on the encoding
    // of the shell.
    EXPECT_EQ(ausfuehren("printf 'Gr\\303\\266\\303\\237e' | xclip -selection clipboard -i >/dev/null 2>&1"), 0);
    ASSERT_TRUE(lesen(lang));
    EXPECT_EQ(gelesen, "Größe");
    schritt = 7;
    ASSERT_TRUE(bald([] { return schritt == 8; }));
    EXPECT_EQ(ausfuehren("xclip -selection clipboard -o > " + aus), 0);
    EXPECT_TRUE(inhalt(aus) == lang) << inhalt(aus).size();
    // An owner that never answers.
    Hand stumm;
    const Window besitzer = XCreateSimpleWindow(stumm.d, stumm.wurzel, 0, 0, 1, 1, 0, 0, 0);
    // This connection owns the clipboard but never reads its events. The reading must give up by
    // itself, with an empty text, before bald loses patience.
    XSetSelectionOwner(stumm.d, XInternAtom(stumm.d, "CLIPBOARD", False), besitzer, CurrentTime);
    XSync(stumm.d, False);
    schritt = 5;
    EXPECT_TRUE(bald([] { return schritt == 6; }));
    EXPECT_EQ(gelesen, "");
  });
  const std::string bild = inhalt(png);
  EXPECT_EQ(bild.substr(1, 3), "PNG");
  // A PNG ends with the IEND chunk, whose name is followed by a checksum of four bytes. Finding it
  // 8 bytes before the end shows that the picture arrived whole.
  EXPECT_EQ(bild.substr(bild.size() - 8, 4), "IEND");
  fs::remove_all(ordner);
}

}  // namespace
}  // namespace korvex
#endif
