/*
 * Tests the drawing canvas at two levels. The first tests call the clipping functions and the
 * solver for two equations directly, with numbers only. The others put a canvas into the test
 * window, draw shapes in canvas coordinates, update, and read single points back from the screen.
 * The shapes are kept until they are cleared, so each case clears the canvas for the next one.
 */
#include "toolkit/leinwand.h"

#include <array>

#include "toolkit/buehne.h"
#include "toolkit/pixmap.h"

namespace korvex {
namespace {

constexpr std::uint32_t weiss = 0xFFFFFF, rot = 0xFF0000, grund = 0xBFCDDB;

// 100 x 80 points, the lower left corner at (50, 90) in the window.
struct Leinwand : Buehne {
  Leinwand() {
    kwPaint_erzeugen("KW", "Fenster");
    kwPaint_Abmessungen_setzen("KW", 50, 10, 100, 80);
    kwPaint_Farbe_setzen("KW", 255, 0, 0);
  }
  // Canvas y runs upwards and window y downwards, so (10, 20) is read at (60, 70) in the window.
  static std::uint32_t farbe(int x, int y) { return bild_farbe(schirm(), 50 + x, 90 - y); }
};

TEST(Leinwandrand, Linie) {
  struct Linie {
    int x1, y1, x2, y2;
    bool operator==(const Linie&) const = default;
  };
  // Where a line is cut, the other coordinate moves along it: from (-50, 10) to (50, 30) the left
  // edge is met halfway, at y = 20. The last line lies outside although neither end rules it out
  // alone: at x = 0 it is already at y = 90.
  const struct {
    Linie linie;
    int bleibt;
    Linie rest;
  } faelle[] = {
      {{10, 20, 90, 60}, 1, {10, 20, 90, 60}},
      {{-50, 10, 50, 30}, 1, {0, 20, 50, 30}},
      {{150, 0, 50, 80}, 1, {100, 40, 50, 80}},
      {{10, -40, 10, 120}, 1, {10, 0, 10, 80}},
      {{-100, -100, 200, 200}, 1, {0, 0, 80, 80}},
      {{-1, 10, -20, 50}, 0, {}},
      {{101, 10, 140, 50}, 0, {}},
      {{10, 81, 50, 90}, 0, {}},
      {{-30, 60, 40, 130}, 0, {}},  // past the corner
  };
  for (const auto& f : faelle) {
    // Works on a copy, since the function changes the coordinates in place.
    Linie l = f.linie;
    EXPECT_EQ(kwPaint_Linie_anpassen(100, 80, &l.x1, &l.y1, &l.x2, &l.y2), f.bleibt) << f.linie.x1 << " " << f.linie.y1;
    // The coordinates count only if something is left of the line.
    if (f.bleibt) {
      EXPECT_EQ(l, f.rest) << f.linie.x1 << " " << f.linie.y1;
    }
  }
}

TEST(Leinwandrand, Rechteck) {
  // What is cut off at the left or below also comes off the size: 40 wide from -10 leaves 30 from
  // 0.
  const struct {
    Rechteck r;
    int bleibt;
    Rechteck rest;
  } faelle[] = {{{10, 10, 20, 30}, 1, {10, 10, 20, 30}},
                {{-10, -5, 40, 30}, 1, {0, 0, 30, 25}},
                {{90, 70, 40, 30}, 1, {90, 70, 10, 10}},
                {{-10, -10, 300, 300}, 1, {0, 0, 100, 80}},
                {{-40, 10, 30, 30}, 0, {}},
                {{10, 81, 30, 30}, 0, {}}};
  for (const auto& f : faelle) {
    Rechteck r = f.r;
    EXPECT_EQ(kwPaint_Rechteck_anpassen(100, 80, &r.x, &r.y, &r.breite, &r.hoehe), f.bleibt) << f.r.x << " " << f.r.y;
    if (f.bleibt) {
      EXPECT_EQ((std::array{r.x, r.y, r.breite, r.hoehe}), (std::array{f.rest.x, f.rest.y, f.rest.breite, f.rest.hoehe}));
    }
  }
}

// x = 2 and y = 3, in any order of the lines: one of them has no x.
TEST(Leinwandrand, Schnittpunkt) {
  // Each row holds two equations of two coefficients and a right side. The first says x + y = 5
  // and x - y = -1. In the second the first equation has 0 before x, so it cannot be used to
  // eliminate x.
  const float geraden[][6] = {{1, 1, 5, 1, -1, -1}, {0, 2, 6, 1, 0, 2}, {1, 0, 2, 0, 2, 6}};
  for (const auto& g : geraden) {
    float x[2] = {};
    kwGleichungssystem(2, g, x);
    EXPECT_FLOAT_EQ(x[0], 2);
    EXPECT_FLOAT_EQ(x[1], 3);
  }
}

struct Stelle {
  int x, y;
  std::uint32_t farbe;
};

TEST_F(Leinwand, FormenStehenWoSieSollen) {
  constexpr static const char* punkt[] = {"2 2 1 1", "a c #00FF00", "aa", "aa"};
  kwPixmap_erzeugen_mit_char("Punkt", punkt);
  // A thin line stops short of its end point: from 10 to 30 the last red point is 29. A filled
  // rectangle covers x from 10 to 29 and y from 11 to 40, while its outline reaches both corners.
  struct {
    void (*zeichnen)();
    std::vector<Stelle> stellen;
  } faelle[] = {
      {[] { kwPaint_Linie("KW", 10, 20, 30, 20); }, {{10, 20, rot}, {29, 20, rot}, {30, 20, weiss}, {20, 21, weiss}}},
      {[] { kwPaint_Linie("KW", 0, 0, 100, 0); }, {{0, 0, rot}, {99, 0, rot}, {50, -1, grund}}},
      {[] { kwPaint_Rechteck("KW", 1, 10, 10, 20, 30); }, {{10, 11, rot}, {29, 40, rot}, {30, 20, weiss}, {20, 10, weiss}}},
      {[] { kwPaint_Rechteck("KW", 0, 10, 10, 20, 30); }, {{10, 10, rot}, {30, 40, rot}, {20, 20, weiss}}},
      {[] { kwPaint_Dreieck("KW", 1, 10, 10, 60, 10, 35, 60); }, {{35, 20, rot}, {35, 50, rot}, {12, 30, weiss}}},
      {[] { kwPaint_Dreieck("KW", 0, 10, 10, 60, 10, 35, 60); }, {{35, 20, weiss}, {35, 10, rot}}},
      {[] { kwPaint_Viereck("KW", 1, 10, 10, 60, 10, 60, 50, 10, 50); }, {{11, 49, rot}, {59, 11, rot}, {61, 30, weiss}}},
      {[] { kwPaint_Kreis("KW", 1, 50, 40, 20); }, {{50, 40, rot}, {50, 59, rot}, {35, 30, rot}, {50, 62, weiss}}},
      {[] { kwPaint_Linienstaerke_setzen("KW", 3), kwPaint_Kreis("KW", 0, 50, 40, 20); },
       {{50, 40, weiss}, {30, 40, rot}, {70, 40, rot}}},
      {[] { kwPaint_Kreisbogen("KW", 1, 50, 40, 20, 0, 90); }, {{55, 50, rot}, {45, 50, weiss}, {55, 30, weiss}}},
      {[] { kwPaint_Pixmap("KW", "Punkt", 10, 20); }, {{10, 21, 0x00FF00}, {11, 22, 0x00FF00}, {10, 20, weiss}}},
      {[] { kwPaint_Rechteck("KW", 1, -500, -500, 2000, 2000); },
       {{0, 0, rot}, {-1, 10, grund}, {50, 81, grund}, {101, 10, grund}}},
  };
  eingabe_aufruf([&faelle] {
    for (const auto& f : faelle) {
      f.zeichnen();
      kwPaint_Update("KW");
      for (const Stelle& s : f.stellen) EXPECT_EQ(farbe(s.x, s.y), s.farbe) << &f - faelle << ": " << s.x << ", " << s.y;
      EXPECT_TRUE(wie_neu_gezeichnet()) << &f - faelle;
      kwPaint_Loeschen("KW");
      // The first point of a case has to lie inside the canvas, because outside it the window's
      // own colour would be found.
      EXPECT_EQ(farbe(f.stellen[0].x, f.stellen[0].y), weiss) << &f - faelle;
    }
  });
  ablaufen();
}

// Colour and width are changed between two lines that are both still to be drawn, so each must
// keep what was set when it was added.
TEST_F(Leinwand, JedesStueckBehaeltFarbeUndDicke) {
  kwPaint_Linienstaerke_setzen("KW", 4);
  kwPaint_Linie("KW", 10, 40, 50, 40);
  kwPaint_Farbe_setzen("KW", 0, 0, 255);
  kwPaint_Linienstaerke_setzen("KW", 1);
  kwPaint_Linie("KW", 10, 10, 50, 10);
  eingabe_aufruf([] {
    // Counts the red points in one column across the line, which gives its width wherever exactly
    // it lies.
    int dicke = 0;
    for (int y = 20; y < 60; ++y) dicke += farbe(30, y) == rot;
    EXPECT_EQ(dicke, 4);
    EXPECT_EQ(farbe(30, 10), 0x0000FFu);
    EXPECT_EQ(farbe(30, 11), weiss);
  });
  ablaufen();
}

TEST_F(Leinwand, TextNurWoErHineinpasst) {
  eingabe_aufruf([] {
    const auto gefaerbt = [](int x, int y) {
      kwPaint_Loeschen("KW");
      kwPaint_Text("KW", "MMMMMMMMMMMMMMMMMMMM", x, y);
      kwPaint_Update("KW");
      int anzahl = 0;
      // Both edges belong to the canvas, so there are 101 x 81 points, taken row by row.
      for (int i = 0; i < 101 * 81; ++i) anzahl += farbe(i % 101, i / 101) != weiss;
      return anzahl;
    };
    // A text that starts left of or below the canvas is dropped whole, and so is one too high: 66
    // still fits, 67 does not. Only the right edge cuts a text.
    EXPECT_GT(gefaerbt(0, 0), 0);
    EXPECT_GT(gefaerbt(0, 66), gefaerbt(60, 66));  // the end is cut off
    EXPECT_EQ(gefaerbt(-1, 10), 0);
    EXPECT_EQ(gefaerbt(0, 67), 0);
    EXPECT_EQ(gefaerbt(0, -1), 0);
  });
  ablaufen();
}

}  // namespace
}  // namespace korvex
