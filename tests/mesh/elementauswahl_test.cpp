/*
 * Checks how elements and constraints are picked: by type filter, by a displayed surface and by
 * number. The tests write into the global model through Pruefnetz and then question it. Marks on
 * an element are bits, one for each side, and the surface test compares them with the position of
 * the surface in the list.
 */
#include "mesh/elementauswahl.h"

#include <gtest/gtest.h>

#include "mesh/oberflaechen.h"
#include "model/mpc.h"
#include "model/pruefnetz.h"

using namespace korvex;

namespace {

int constraint(int typ, int nummer) {
  const int satz[] = {typ, 63, 0, nummer, 0};
  return mpc_schreiben(satz);
}

}  // namespace

TEST(Elementauswahl, JederTypHatGenauEinFilterbit) {
  const struct {
    int typ, bit;
  } elemente[] = {{103, 0x1},  {203, 0x1},  {191, 0x1},  {104, 0x2},    {204, 0x2},    {105, 0x2},
                  {106, 0x4},  {107, 0x4},  {109, 0x8},  {110, 0x8},    {112, 0x10},   {212, 0x10},
                  {113, 0x10}, {101, 0x20}, {102, 0x40}, {192, 0x2000}, {193, 0x2000}, {199, 0x4000}};
  const struct { int typ, bit; } constraints[] = {{1, 0x80}, {2, 0x100}, {101, 0x200}, {102, 0x200}};
  Pruefnetz netz;
  for (const auto& [typ, bit] : elemente) {
    const int e = netz.element(typ, einzelecken(typ));
    // Stops at bit 30, the highest that a positive int can hold.
    for (int i = 0; i < 31; ++i) EXPECT_EQ(elementtypfiltervergleich(e, 1 << i), 1 << i == bit) << typ;
    elementtyp_aendern(e, -1);
    // The filter -1 has all bits set, and still an element changed this way no longer matches.
    EXPECT_EQ(elementtypfiltervergleich(e, -1), 0) << typ;
  }
  for (const auto& [typ, bit] : constraints)
    for (int i = 0; i < 31; ++i) EXPECT_EQ(mpctypfiltervergleich(constraint(typ, 1), 1 << i), 1 << i == bit) << typ;
}

// Alone, a solid shows all of its sides in their order.
TEST(Elementauswahl, DisplayflaechenKennenIhreSeite) {
  for (const int typ : {104, 191, 101, 199, 106, 107, 109, 110, 112, 113, 212, 192, 193}) {
    Pruefnetz netz;
    const int e = netz.element(typ, einzelecken(typ));
    oberflaechen_bestimmen();
    int alle = 0;
    for (int i = 1; i <= oberflaechen_anzahl(); ++i) {
      // Passing -1 clears the marks and passing 0 reads them, so each surface is judged alone.
      element_markieren(e, -1);
      element_mit_seite_markieren(oberflaechen_lesen(i));
      EXPECT_EQ(element_markieren(e, 0), 1 << (i - 1)) << typ;
      EXPECT_EQ(oberflaeche_ist_elementseite(oberflaechen_lesen(i)), 1 << (i - 1)) << typ;
      alle |= 1 << (i - 1);
    }
    const Elementgestalt& gestalt = elementgestalt(typ);
    EXPECT_EQ(alle, gestalt.dimension == 3 ? (1 << gestalt.seiten) - 1 : 1) << typ;
  }
  // The loop ends with type 193, so element 1 is a pyramid here. Nodes 1, 3 and 5 span a cut
  // through its apex: nothing gets marked, while oberflaeche_ist_elementseite answers 1.
  const int fremd[] = {1, 0, 1, 3, 5, 0};  // no side of the pyramid
  element_markieren(1, -1);
  element_mit_seite_markieren(fremd);
  EXPECT_EQ(element_markieren(1, 0), 0);
  EXPECT_EQ(oberflaeche_ist_elementseite(fremd), 1);
}

// Constraints are returned as negative indices and unknown numbers as 0. Number 17 belongs to
// elements 2 and 3 and to constraint 2: the element goes before the constraint, and the lower
// index wins.
TEST(Elementauswahl, NummernVonElementenUndConstraints) {
  Pruefnetz netz;
  netz.gitter(104, 3, 1);
  elementnummer_modifizieren(2, 17);
  elementnummer_modifizieren(3, 17);
  for (const int nummer : {5, 17, 18}) constraint(MPC_RBE2, nummer);
  const struct { int nummer, index; } faelle[] = {{1, 1}, {17, 2}, {5, -1}, {18, -3}, {4711, 0}};
  for (const auto& [nummer, index] : faelle) EXPECT_EQ(interne_elementnummer_bestimmen(nummer), index);
}
