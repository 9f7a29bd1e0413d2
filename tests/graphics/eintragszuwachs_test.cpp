#include "graphics/eintragszuwachs.h"

#include <gtest/gtest.h>

#include "model/pruefnetz.h"

namespace korvex {
namespace {

int w(float x) { return float2integer(x); }

void eintragen(const std::vector<float>& orte) {
  prepost_eintrag(10100, 0);
  for (const float x : orte) prepost_eintrag(0, w(x));
}

// What stands in its place after Undo is another record, and so is one that goes on.
TEST(Eintragszuwachs, WirdJeEintragEinmalGebildet) {
  Pruefnetz netz;
  prepost_definieren();
  eintragen({1, 2, 3});
  eintragen({4, 5, 6});
  const Vektor* erster = journalzuwachs()[0].knoten.data();
  EXPECT_EQ(journalzuwachs()[1].knoten[0], (Vektor{4, 5, 6}));
  letzter_preposteintrag_loeschen();
  eintragen({7, 8, 9});
  EXPECT_EQ(journalzuwachs()[1].knoten[0], (Vektor{7, 8, 9}));
  for (const float x : {1.f, 1.f, 1.f}) prepost_eintrag(0, float2integer(x));
  EXPECT_EQ(journalzuwachs()[1].knoten.size(), 2u);
  EXPECT_EQ(journalzuwachs()[0].knoten.data(), erster) << "formed anew though nothing has changed";
  prepost_schliessen();
  EXPECT_TRUE(journalzuwachs().empty());
  prepost_loeschen();
}

}  // namespace
}  // namespace korvex
