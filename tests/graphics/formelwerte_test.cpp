/*
 * Evaluates formulas given as text, first for single values and then as curves over an interval. A
 * mask decides which variables a formula may use. For a curve the interval is first split off the
 * front of the text, then the rest is evaluated at each step into pairs of t and value. Refusals
 * show as a result other than 0 or as an empty curve.
 */
#include "graphics/formelwerte.h"

#include <gtest/gtest.h>

namespace korvex {
namespace {

TEST(Formelwerte, NurDieGenanntenVariablen) {
  // One array serves every mask: $t is read from the first place, $x from the second, so 2*$x
  // gives -5. Capitals count as small letters. A variable outside the mask gives 1 and leaves the
  // value at 0.
  constexpr float werte[] = {0.5f, -2.5f, 3, 4, 5, 6, 7, 8, 9, 10};
  struct Fall {
    int variablen;
    const char* formel;
    int ergebnis;
    float wert;
  };
  constexpr Fall faelle[] = {{FORMEL_ORT, "2*$x", 0, -5},
                             {FORMEL_ORT, "$X+$y*$z", 0, 9.5f},
                             {FORMEL_ORT, "$t", 1, 0},
                             {FORMEL_ZEIT, "$x", 1, 0},
                             {FORMEL_ZEIT, "2*$t", 0, 1},
                             {FORMEL_SPANNUNG, "$txy+$sm", 0, 14},
                             {FORMEL_SPANNUNG, "$s1-$sx", 0, 6.5f},
                             {0x2, "$x", 0, -2.5f}};
  for (const Fall& f : faelle) {
    float wert = 0;
    EXPECT_EQ(viewer_analytische_funktion_auswerten(f.variablen, werte, f.formel, &wert), f.ergebnis) << f.formel;
    EXPECT_FLOAT_EQ(wert, f.wert) << f.formel;
  }
}

// The end is always a point, and the one before it at least half a step or 1e-4 away. 0: refused.
TEST(Formelwerte, Kurvenpunkte) {
  // The interval is start, step, end. 0:1:2.5 gives 0, 1, 2 and 2.5. In 0:0.5:1.00005 the point 1
  // is dropped, being only 0.00005 before the end. 0:0.001:40000 would need 40 million points and
  // is refused.
  constexpr struct {
    const char* text;
    std::size_t punkte;
    float vorletzter = 0;
  } faelle[] = {{"[0:1:3]$t", 4, 2},
                {" [0:1:2.5]$t", 4, 2},
                {"[0:0.3:1]$t", 5, 0.9f},
                {"[0:0.5:1.00005]$t", 3, 0.5f},
                {"[0:0.00001:0.001]$t", 101, 0.00099f},
                {"[0:0.000001:0.0001]$t", 101, 0.000099f},
                {"[-2:1:-2]$t", 1},
                {"[0:0.001:40000]$t", 0},
                {"[2:1:1]$t", 0},
                {"[0:0:1]$t", 0},
                {"[0:1]$t", 0},
                {"$t", 0},
                {"", 0},
                {"[0:1:3]$x", 0},
                {"[0:1:3]1/$t", 0}};
  for (const auto& f : faelle) {
    SCOPED_TRACE(f.text);
    std::string_view text = f.text;
    double intervall[3];
    // On success text is moved on to the formula behind the bracket; on failure it must stay as it
    // was.
    const bool gelesen = viewer_intervallgrenzen_bestimmen(text, intervall) == 0;
    const std::vector<float> paare = gelesen ? kurve_auswerten(text, intervall) : std::vector<float>{};
    EXPECT_TRUE(gelesen || text == f.text);
    ASSERT_EQ(paare.size(), 2 * f.punkte);
    if (f.punkte < 2) continue;
    EXPECT_FLOAT_EQ(paare[2 * f.punkte - 4], f.vorletzter);
    EXPECT_EQ(paare[2 * f.punkte - 2], static_cast<float>(intervall[2]));
    // Where two or more points are expected the formula is $t itself, so both numbers of a pair
    // agree.
    EXPECT_EQ(paare[2 * f.punkte - 1], paare[2 * f.punkte - 2]);
  }
}

}  // namespace
}  // namespace korvex
