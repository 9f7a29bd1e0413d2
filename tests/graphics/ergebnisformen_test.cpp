/*
 * Feeds hand-made records of arrows, lines and faces to the store of result shapes and checks
 * which corners reach the drawing list. A record is a row of int words with its length in front,
 * floats being stored as bit patterns. The store keeps what earlier calls put in, while the
 * drawing list is emptied before each drawing.
 */
#include "graphics/ergebnisformen.h"

#include <gtest/gtest.h>

#include "graphics/grundformen.h"
#include "model/anforderung.h"
#include "model/einstellungen.h"
#include "model/pruefnetz.h"

namespace korvex {
namespace {

int w(float x) { return float2integer(x); }

struct Ergebnisformen : testing::Test {
  Pruefnetz netz;
  Ergebnisformen() {
    netz.ecke(0, 0);
    zoom_schreiben(1);
    Ergebnisdarstellung_schreiben(14);
  }
  // Takes the records by value because the length is put in front of each. The reference returned
  // is to the one global list, so the next call changes what it shows.
  static const Zeichenliste& zeichnen(std::vector<std::vector<int>> saetze) {
    for (std::vector<int>& s : saetze) {
      s.insert(s.begin(), static_cast<int>(s.size()));
      ergebnisdarstellung_schreiben(s.data());
    }
    zeichenliste_leeren();
    Ergebnisdarstellung_zeichnen();
    return zeichenliste();
  }
};

// The longest arrow is a quarter long; a negative scale gives red in the same direction.
TEST_F(Ergebnisformen, Pfeile) {
  // Lengths 4 and 2 become 0.25 and 0.125. An arrow has 50 corners, 2 for the shaft and 48 for the
  // head, so 100 corners mean that the zero vector and the missing node 99 draw nothing.
  const Zeichenliste& l = zeichnen({{FORM_PFEIL, w(1), 1, w(4), w(0), w(0), 0x0000FF00},
                                    {FORM_PFEIL, w(-1), 1, w(2), w(0), w(0), 0xFF},
                                    {FORM_PFEIL, w(1), 1, w(0), w(0), w(0), 1},
                                    {FORM_PFEIL, w(1), 99, w(1), w(0), w(0), 1}});
  ASSERT_EQ(l.ecken.size(), 100u);
  EXPECT_FLOAT_EQ(l.ecken[2].ort[0], 0.25f);
  EXPECT_EQ(l.ecken[0].farbe, gruen);
  EXPECT_FLOAT_EQ(l.ecken[52].ort[0], 0.125f);
  EXPECT_EQ(l.ecken[50].farbe, rot);
}

// Width 3, own colours, no dot; after a colour of 0 the line begins anew at the next point.
TEST_F(Ergebnisformen, Linien) {
  // The colour of a point holds for the piece that starts there: blue from x = 0 to 1, nothing
  // from 1 to 5, green from 5 to 6. In these words red is the lowest byte.
  const Zeichenliste& l = zeichnen(
      {{FORM_LINIE, 31, 1, w(0), w(0), w(0), 0xFF0000, w(1), w(0), w(0), 0, w(5), w(0), w(0), 0x00FF00, w(6), w(0), w(0), 0}});
  ASSERT_EQ(l.ecken.size(), 4u);
  EXPECT_EQ(l.stuecke[0].stift.breite, 3);
  EXPECT_EQ(l.ecken[0].farbe, blau);
  EXPECT_EQ(l.ecken[2].ort[0], 5);
  EXPECT_EQ(l.ecken[2].farbe, gruen);
}

TEST_F(Ergebnisformen, FlaechenUndVerstuemmeltes) {
  const std::vector<int> dreieck = {FORM_FLAECHEN, 0, 3, w(0), w(0), w(0), w(1), w(0), w(0), w(0), w(1), w(0)};
  EXPECT_EQ(zeichnen({dreieck}).ecken.size(), 3u);
  // The 3 corners come from the triangle stored by the call before; the broken records add none.
  // Three coordinates for each of 2000000000 corners would not fit an int.
  EXPECT_EQ(
      zeichnen({{FORM_FLAECHEN, 0, 4, w(0), w(0)}, {FORM_FLAECHEN, 0, 2000000000, 0}, {FORM_LINIE}, {FORM_PFEIL}}).ecken.size(),
      3u);
}

}  // namespace
}  // namespace korvex
