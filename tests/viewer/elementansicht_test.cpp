/*
 * Plays menu commands against a row of four elements and one constraint, then reads back what is
 * shown and which parameters are set. A mesh builder and a list of actions go to spielen together,
 * and the checks are actions in that list, so each sees the state that the commands before it have
 * left.
 */
#include "model/mpc.h"
#include "model/pruefnetz.h"
#include "viewer/spieler.h"

namespace korvex {
namespace {

struct Elementansicht : Spieler {
  // Elements 1 to 4, then the constraint.
  static Handlung zu_sehen(const std::vector<int>& erwartet) {
    // Copies the expected values, because the check runs later, while the list is played. Only
    // elements at 1 have a surface: {-1, -1, 0, 1, 1} asks for two, as the last entry is the
    // constraint and is left out of the count.
    return [=] {
      std::vector<int> worte;
      for (int e = 1; e <= element_anzahl(); ++e) worte.push_back(elementshow_lesen(e));
      worte.push_back(mpcshow_lesen(1));
      EXPECT_EQ(worte, erwartet);
      EXPECT_EQ(oberflaechen_anzahl(), std::ranges::count(worte.begin(), worte.end() - 1, 1));
    };
  }
};

void blech_mit_rbe() {
  Pruefnetz().gitter(104, 4, 1);
  // The 4 counts the words behind it: two pairs of node and weight.
  const int eins = float2integer(1), rbe[] = {MPC_RBE2, 63, 0, 5, 4, 1, eins, 2, eins};
  mpcshow_setzen(mpc_schreiben(rbe), 1);
  mpcnamen_schreiben("RBE2_5", "RBE2_5");
  for (const int k : {1, 2}) element_am_knoten(k);
}

// What is deactivated comes back by that way alone, and Undo gives every way back.
TEST_F(Elementansicht, AusblendenUndDeaktivieren) {
  // Undo goes back one pick at a time: three of them undo the last Noshow, the deactivation and
  // the first hiding. One more finds nothing to take back, and the mode is still Noshow, so that
  // picking 4 hides it.
  spielen(blech_mit_rbe, {"MI_ElementNoShow",        "EY_Elementauswahl = 1:2",     "RB_ElementshowDeaktivieren",
                          "EY_Elementauswahl = 1 3", zu_sehen({-1, -1, 0, 1, 1}),   "RB_ElementshowShow",
                          "EY_Elementauswahl = A",   zu_sehen({1, 1, 0, 1, 1}),     "RB_ElementshowAktivieren",
                          "EY_Elementauswahl = A",   zu_sehen({1, 1, 1, 1, 1}),     "BT_ElementauswahlUndo",
                          "BT_ElementauswahlUndo",   zu_sehen({-1, -1, 0, 1, 1}),   "RB_ElementshowNoshow",
                          "EY_Elementauswahl = S",   zu_sehen({-1, -1, 0, -1, -1}), "BT_ElementauswahlUndo",
                          "BT_ElementauswahlUndo",   "BT_ElementauswahlUndo",       zu_sehen({1, 1, 1, 1, 1}),
                          "BT_ElementauswahlUndo",   "EY_Elementauswahl = 4",       "BT_MenuVerlassen",
                          zu_sehen({1, 1, 1, -1, 1})});
}

TEST_F(Elementansicht, Parameter) {
  const auto werte = [](float winkel, int breite) -> Handlung {
    return [=] {
      EXPECT_EQ(Absolutwert_Flaechenwinkel_lesen(), winkel);
      EXPECT_EQ(Balkenbreite_lesen(), breite);
    };
  };
  // A typed angle keeps the sign that is in force: 25.5 is stored as -25.5, but 30 as 30 once
  // BT_Flaechenkanten was pressed. An empty entry leaves the old value.
  spielen(blech_mit_rbe,
          {"MI_Elementparameter", werte(-10, 2), "EY_ElementKantenwinkel = 25.5", werte(-25.5f, 2), "EY_ElementBalkenbreite = 5",
           "BT_MenuSpeichern", werte(-25.5f, 5), "EY_ElementKantenwinkel = ", werte(-25.5f, 5), "BT_MenuVerlassen",
           "BT_Flaechenkanten", "MI_Elementparameter", "EY_ElementKantenwinkel = 30", werte(30, 5)});
}

}  // namespace
}  // namespace korvex
