#include "editing/zuwachs.h"

#include <gtest/gtest.h>

#include <numeric>

#include "model/einstellungen.h"
#include "model/mpc.h"
#include "model/netzmass.h"
#include "model/property.h"

namespace korvex {
namespace {

// Two pieces, each with its own count of new nodes; numbers go on from the highest ones, those of couplings among them.
TEST(Zuwachs, WirdAngefuegtUndGezeigt) {
  Pruefnetz netz;
  netz.gitter(E_VIERECK4, 1, 1);
  knotennummer_modifizieren(2, 70);
  const int rbe2[] = {MPC_RBE2, 63, 0, 40, 4, 1, 0, 2, 0};
  mpc_schreiben(rbe2);
  RBE_schreiben(0);
  FreieKnoten_schreiben(0);

  Zuwachs stab, spinne;
  stab.knoten = {{0, 0, 1}, {0.1f, 0, 2}};
  stab.elemente = {E_STAB, 0, 2, 1, -1, E_STAB, 0, 2, -1, -2};
  stab.property = packname("SEIL");
  stab.property[0] *= -1;
  stab.vorlage = NEUER_STAB;
  spinne.knoten = {{5, 5, 5}};
  spinne.kopplungen = {MPC_RBE3, 7, 0, 0, 6, -1, 0, 3, 0, 4, 0};
  const Zuwachs neue[] = {stab, spinne};
  zuwachs_anfuegen(neue);

  ASSERT_EQ(knoten_anzahl(), 7);
  EXPECT_EQ(knotennummer_lesen(5), 71);
  EXPECT_EQ(knotenort(6), (Vektor{0.1f, 0, 2}));
  ASSERT_EQ(element_anzahl(), 3);
  EXPECT_EQ(elementnummer_lesen(3), 42);
  EXPECT_EQ(zaehlfeld(elementknoten_lesen(3))[1], 5);
  EXPECT_EQ(zaehlfeld(elementknoten_lesen(3))[2], 6);
  EXPECT_EQ(propertyname(elementproperty_lesen(2)), "SEIL");
  EXPECT_EQ(propertytyp_lesen(elementproperty_lesen(3)), PROPERTY_STAB);
  ASSERT_EQ(mpc_anzahl(), 2);
  EXPECT_EQ(mpcnummer_lesen(2), 43);
  EXPECT_EQ(mpcknoten_lesen(2)[1], 7);
  EXPECT_EQ(mpcshow_lesen(2), 1);
  char name[recordpuffer], flaeche[recordpuffer];
  mpcnamen_lesen(2, name, flaeche);
  EXPECT_STREQ(name, "RBE3_43");
  EXPECT_EQ(elementanzahl_am_knoten(7), 1);
  EXPECT_TRUE(RBE_lesen());
  EXPECT_FALSE(FreieKnoten_lesen());

  Zuwachs punkt;
  punkt.knoten = {{1, 2, 3}};
  zuwachs_anfuegen({&punkt, 1});
  EXPECT_TRUE(FreieKnoten_lesen());
}

// Of 5 x 5 x 5 cells the outer 98. Copies hold together by their own nodes, the shells among them always count.
TEST(Zuwachs, AussenLiegendes) {
  Pruefnetz netz;
  netz.wuerfel(E_HEXAEDER8, 5);
  netz.element(E_VIERECK4, zelle(2, 2, 2));
  std::vector<int> alle(static_cast<std::size_t>(element_anzahl()));
  std::iota(alle.begin(), alle.end(), 1);
  Zuwachs neu;
  kopie_bilden(neu, alle, [](const Vektor& p, int) { return p; });
  EXPECT_EQ(aeussere_elemente(neu).size(), 99u);
}

}  // namespace
}  // namespace korvex
