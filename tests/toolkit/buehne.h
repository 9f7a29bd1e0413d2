// A window without a screen for one test: 400 x 300 inside, blue-grey, named "Fenster".
//
//   struct Knopf : Buehne {};
//   TEST_F(Knopf, MeldetDenDruck) {
//     kwButton_erzeugen("BT_A", "Fenster"); ...
//     eingabe_mausklick(20, 20);
//     ablaufen();                 // everything put in so far, then the window closes
//   }
#pragma once

#include <gtest/gtest.h>

#include "platform/decke.h"
#include "platform/fenster.h"
#include "toolkit/ansicht.h"
#include "toolkit/zeichnen.h"

namespace korvex {

struct Buehne : testing::Test {
  Buehne() {
    kwView_zuruecksetzen();
    fenster_ohne_anzeige();
    kwView_initialisieren("Fenster", 420, 350);
    kwView_Hintergrundfarbe_setzen("Fenster", 191, 205, 219);
  }
  void ablaufen() { ASSERT_EQ(kwView_starten(0), 0); }
};

// The window as the user sees it, with the menu, list or tooltip that lies over it.
inline Bild fensterbild() {
  kwDecke_zeichnen();
  Bild bild = schirm();
  decke_auflegen(bild);
  return bild;
}

// Drawing everything anew must change nothing: each event has left the window as it should look.
inline testing::AssertionResult wie_neu_gezeichnet() {
  static Bild vorher;  // its memory serves the thousands of calls of one test
  vorher = schirm();
  kwView_Update();
  if (vorher.rgb == schirm().rgb) return testing::AssertionSuccess();
  const std::size_t stelle = std::mismatch(vorher.rgb.begin(), vorher.rgb.end(), schirm().rgb.begin()).first - vorher.rgb.begin();
  const int zeile = vorher.breite * vorher.massstab;
  return testing::AssertionFailure() << "differs at " << stelle % zeile << ", " << stelle / zeile;
}

}  // namespace korvex
