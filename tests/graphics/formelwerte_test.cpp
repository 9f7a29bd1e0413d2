#include "graphics/formelwerte.h"

#include <gtest/gtest.h>

namespace korvex {
namespace {

TEST(Formelwerte, NurDieGenanntenVariablen) {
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

}  // namespace
}  // namespace korvex
