/*
 * Checks the nodes, elements and couplings that are kept with a journal entry before they belong
 * to the model. One test adds and removes entries and looks at which additions remain, the other
 * draws additions and counts points and lines. Both work on the global journal, which the fixture
 * opens and closes.
 */
#include "graphics/eintragszuwachs.h"

#include <gtest/gtest.h>

#include "graphics/eintragsbilder.h"
#include "model/geometrie.h"
#include "model/mpc.h"
#include "model/pruefnetz.h"

namespace korvex {
namespace {

struct Eintragszuwachs : testing::Test {
  Pruefnetz netz;
  Eintragszuwachs() { prepost_definieren(); }
  ~Eintragszuwachs() { prepost_loeschen(); }
};

Zuwachs knoten(float x) { return {.knoten = {{x, 0, 0}}}; }

// Whichever way an entry goes, and whatever stands between them.
TEST_F(Eintragszuwachs, GehtMitSeinemEintrag) {
  // The x of its first node serves as the mark of an addition.
  const auto stellen = [] {
    std::vector<double> x;
    for (const Zuwachs& neu : journalzuwachs()) x.push_back(neu.knoten[0].x);
    return x;
  };
  const int auswahl[] = {1, 2};
  zuwachs_merken(10100, knoten(1));
  prepost_eintragen(30411, auswahl);
  zuwachs_merken(10100, knoten(2));
  zuwachs_merken(10100, knoten(3));
  preposteintraege_loeschen(30411);
  EXPECT_EQ(stellen(), (std::vector<double>{1, 2, 3}));
  // Positions count from 1, so this removes the addition with x = 2; the next call removes 3.
  preposteintrag_loeschen(2);
  letzter_preposteintrag_loeschen();
  zuwachs_merken(10100, knoten(4));
  EXPECT_EQ(stellen(), (std::vector<double>{1, 4}));
  EXPECT_TRUE(hat_zuwachs(2));
  letzter_preposteintrag_loeschen();
  // This entry takes position 2 but brings no addition.
  prepost_eintragen(30411, auswahl);
  EXPECT_FALSE(hat_zuwachs(2)) << "another entry stands in its place";
  prepost_schliessen();
  EXPECT_EQ(stellen(), std::vector<double>());
}

// Elements and couplings between new nodes and those of the model; nodes alone are points.
TEST_F(Eintragszuwachs, WirdOhneZeileGezeichnet) {
  // The grid supplies nodes 1 to 4, so the new apex of the pyramid is 5; its 8 edges give the 8
  // lines.
  netz.gitter(E_VIERECK4, 1, 1);
  const struct {
    Zuwachs neu;
    int punkte, linien;
  } faelle[] = {{knoten(1), 1, 0},
                {{.knoten = {{0, 0, 1}}, .elemente = {E_PYRAMIDE5, 0, 5, 1, 2, 3, 4, -1}}, 0, 8},
                {{.kopplungen = {MPC_RBE2, 63, 0, 0, 6, 1, 0, 2, 0, 3, 0}}, 1, 2}};
  for (const auto& f : faelle) {
    prepost_schliessen();
    zuwachs_merken(1, f.neu);
    zeichenliste_leeren();
    viewer_info_zeichnen(0);
    int anzahl[6] = {};
    for (const Stueck& s : zeichenliste().stuecke) anzahl[s.art] += s.anzahl;
    EXPECT_EQ(anzahl[PUNKTE], f.punkte);
    EXPECT_EQ(anzahl[LINIEN] / 2, f.linien);
    EXPECT_EQ(zeichenliste().ecken[0].farbe.b, 255);
  }
}

}  // namespace
}  // namespace korvex
