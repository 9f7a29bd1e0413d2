/*
 * Sends mouse and key events to the drawing area and checks the view, the menu and what is shown.
 * maus() sends a single event and ziehen() a whole drag, both straight to the handler of the
 * drawing area; the eingabe functions instead drive the window as a whole, with panel and keys.
 * The button that is held lives on between calls of maus(), so a press has to be followed by its
 * release before the next gesture.
 */
#include "viewer/maus.h"

#include <cmath>

#include "model/property.h"
#include "model/pruefnetz.h"
#include "viewer/spieler.h"

namespace korvex {
namespace {

void maus(int ereignis, int taste, int x, int y) {
  // A move carries no button of its own, so the one pressed last is kept here and passed along.
  // The release still reports it, which is why it is cleared after the call.
  static int gehalten = 0;
  if (ereignis == MAUS_DRUECKEN) gehalten = taste;
  kwUserOpenGL_Mausevent("OpenGL", {ereignis, ereignis == MAUS_ZIEHEN ? MAUS_BEWEGT : taste, gehalten, x, y});
  if (ereignis == MAUS_LOSLASSEN) gehalten = 0;
}
// The places are offsets from the press at 300, 300, not steps from one to the next: {0, 1}, {0,
// 2} ends two points below. The release is back at the start and must not turn the view.
void ziehen(int taste, std::initializer_list<std::array<int, 2>> orte) {
  maus(MAUS_DRUECKEN, taste, 300, 300);
  for (const auto& [x, y] : orte) maus(MAUS_ZIEHEN, taste, 300 + x, 300 + y);
  maus(MAUS_LOSLASSEN, taste, 300, 300);
}

struct Maus : Spieler {};

TEST_F(Maus, BlickBewegen) {
  // A point turns by 0.2 degrees, so 5 points give 1. A single point is too short to count as a
  // drag, but it is not lost: once a second follows, both count and give 0.4.
  struct {
    const char* fall;
    int taste, dialog, umschaltung;
    std::initializer_list<std::array<int, 2>> weg;
    float grad, zoom;
  } faelle[] = {{"5 points down", MAUS_LINKS, 0, 0, {{0, 5}}, 1, 1},
                {"1 point", MAUS_LINKS, 0, 0, {{0, 1}}, 0, 1},
                {"1 point, then another", MAUS_LINKS, 0, 0, {{0, 1}, {0, 2}}, 0.4f, 1},
                {"with a dialog", MAUS_LINKS, 34100, 0, {{0, 5}}, 0, 1},
                {"with a dialog and Ctrl", MAUS_LINKS, 34100, 2, {{0, 5}}, 1, 1},
                {"right button upwards", MAUS_RECHTS, 0, 0, {{0, -9}}, 0, 1.05f},
                {"right button to the left", MAUS_RECHTS, 0, 0, {{-9, 2}}, 0, 1 / 1.05f}};
  spielen([] { Pruefnetz().gitter(104, 2, 2); }, {[&] {
            for (const auto& f : faelle) {
              dialog_schliessen();
              if (f.dialog) dialog_oeffnen(f.dialog);
              // The angles start from zero for each case. The zoom is not reset, so the quotient
              // of after and before is checked.
              for (const auto schreiben : {alpha_schreiben, beta_schreiben, gamma_schreiben}) schreiben(0);
              const float zoom = zoom_lesen();
              kw.shifttaste = f.umschaltung;
              ziehen(f.taste, f.weg);
              kw.shifttaste = 0;
              EXPECT_NEAR(std::abs(gamma_lesen()), f.grad, 1e-4) << f.fall;
              EXPECT_NEAR(zoom_lesen() / zoom, f.zoom, 1e-4) << f.fall;
              EXPECT_EQ(Drehen_lesen(), 0) << f.fall;
            }
            dialog_schliessen();
          }});
}

// The whole window: Ctrl goes down over the panel, and the part is turned in place of picked. The view stays as it is,
// whatever size it gets.
TEST_F(Maus, StrgInEinemDialog) {
  // Static, so that the functions handed over below can share it without a capture.
  static float zoom;
  spielen([] { Pruefnetz().gitter(104, 2, 2); }, {[] {
            dialog_oeffnen(34100);
            eingabe_maus(60, 200, MAUS_BEWEGT, 0);
            eingabe_taste(TASTE_STRG, 1);
            eingabe_maus(600, 400, MAUS_BEWEGT, 0);
            eingabe_maus(600, 400, MAUS_LINKS, 1);
            // 20 points at 0.2 degrees each give the 4 degrees checked below. No pick may come of
            // it, hence the count of 0.
            eingabe_maus(600, 420, MAUS_BEWEGT, 0);
            eingabe_maus(600, 420, MAUS_LINKS, 0);
            eingabe_maus(600, 420, MAUS_RAD_VOR, 0);
            eingabe_taste(TASTE_STRG, 0);
            eingabe_aufruf([] {
              EXPECT_NEAR(std::abs(gamma_lesen()), 4, 1e-4);
              EXPECT_EQ(prepost_anzahl(), 0);
              zoom = zoom_lesen();
            });
            // The dialog closes while the window is small, then the window grows again. The zoom
            // has to be equal to the last bit, so it may not be scaled down and up on the way.
            eingabe_groesse(800, 700);
            eingabe_aufruf(dialog_schliessen);
            eingabe_groesse(1000, 800);
            eingabe_aufruf([] { EXPECT_EQ(zoom_lesen(), zoom); });
          }});
}

// A press without a move opens the menu of the area; a drag that began in a menu moves nothing.
TEST_F(Maus, RechterKlick) {
  spielen([] { Pruefnetz().gitter(104, 2, 2); }, {[] {
                                                    // 20 points are a drag and open nothing; 1 point
                                                    // still passes for a click.
                                                    ziehen(MAUS_RECHTS, {{0, 20}});
                                                    EXPECT_EQ(kw.menuitem, 0);
                                                    ziehen(MAUS_RECHTS, {{0, 1}});
                                                    EXPECT_EQ(element(kw.menuitem).name, "MI_Zeichenflaeche");
                                                  },
                                                  "MI_ZeichenflaecheZentrieren",
                                                  [] {
                                                    // The drag comes without a press, so the held button
                                                    // is 0. The pointer has also jumped from 300 to 500,
                                                    // which would turn the view clearly if it counted.
                                                    maus(MAUS_ZIEHEN, MAUS_LINKS, 500, 500);
                                                    EXPECT_EQ(gamma_lesen(), 0);
                                                  }});
}

// The buttons that ask for a box or a point: each serves for one time.
TEST_F(Maus, Gesten) {
  // The place is that of the middle of the drawing area in points, with 2 points of play. Both
  // helpers return an action and hold their number by value, as it runs after they have returned.
  const auto mitte = [](int knoten) {
    return [knoten] {
      const Bildort ort = bildort(knotenkoordinaten(knoten));
      EXPECT_NEAR(ort.x, 490, 2) << knoten;
      EXPECT_NEAR(ort.y, 380, 2) << knoten;
    };
  };
  const auto gezeigte = [](int anzahl) {
    return [anzahl] {
      int gezeigt = 0;
      for (int e = 1; e <= element_anzahl(); ++e) gezeigt += elementshow_lesen(e) == 1;
      EXPECT_EQ(gezeigt, anzahl);
    };
  };
  float zoom = 0;
  // 4 x 4 squares, the middle node is 13; the last row has the property 2.
  const auto netz = [] {
    // The last row is written after the grid, so its squares are the elements 13 to 16.
    Pruefnetz n;
    for (const char* name : {"BLECH", "RAND"}) property_schreiben(name, PROPERTY_SCHALE, 0);
    n.gitter(104, 4, 3, 1);
    for (int x = 0; x < 4; ++x) n.element(104, zelle(x, 3, 0), 2);
  };
  // A second click after each button shows that its gesture is used up: node 1 stays in the
  // middle, and the property of element 1 stays visible. Element 14 hides the four squares of its
  // property, 16 - 4 = 12, and the box around nodes 1 and 3 one more.
  spielen(netz,
          {[&] { zoom = zoom_lesen(); }, "BT_Drehpunkt", "Klick Knoten 1", mitte(1), "Klick Knoten 2", mitte(1), "BT_Zentrieren",
           "BT_PropertyAusblenden", "Klick Element 14", gezeigte(12), "Klick Element 1", gezeigte(12), "BT_AusschnittAusblenden",
           "Rahmen Knoten 1 3", gezeigte(11), "BT_Lupe", "Rahmen Knoten 2 6", [&] { EXPECT_GT(zoom_lesen(), 2 * zoom); }});
}

}  // namespace
}  // namespace korvex
