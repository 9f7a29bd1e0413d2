/*
 * Plays scripted input against the main window and checks its layout, the set tree, the display
 * buttons, the section plane, text widths, button commands and the question before closing. A test
 * hands the player a function that builds the model and a list of steps; a string is an input to
 * play, a function is a check run at that point. Steps share the state of the window and model, so
 * each expected value depends on the steps before it.
 */
#include "viewer/hauptfenster.h"

#include <set>

#include "model/element.h"
#include "model/pruefnetz.h"
#include "model/sets.h"
#include "toolkit/button.h"
#include "toolkit/auswahlliste.h"
#include "viewer/spieler.h"

namespace korvex {
namespace {

struct Hauptfenster : Spieler {};

// Two node sets that both hold node 1. The second, RECHTS, starts visible and carries a further
// flag, so that the tests can see whether switching visibility leaves that flag alone.
void mit_sets() {
  Pruefnetz().gitter(104, 2, 1);
  for (const char* name : {"LINKS", "RECHTS"}) {
    knotenset_schreiben(name);
    knotensetknoten_schreiben(1);
  }
  knotensetdarstellung_schreiben(2, SET_SICHTBAR | SET_OHNE_UNTERSPANNUNGEN);
}

TEST_F(Hauptfenster, Masse) {
  spielen([] { Pruefnetz(); }, {"Bild start", [] {
                                  EXPECT_EQ(schirm().breite, 1240);
                                  EXPECT_EQ(schirm().hoehe, 820);
                                  const Rechteck r = kwElementposition_bestimmen(kw.openglfenster);
                                  // The drawing area ends at 250 + 980 = 1230 and 49 + 761 = 810,
                                  // which leaves a margin of 10 at the right and at the bottom of
                                  // the 1240 x 820 window.
                                  EXPECT_EQ((std::array{r.x, r.y, r.breite, r.hoehe}), (std::array{250, 49, 980, 761}));
                                }});
}

TEST_F(Hauptfenster, SetsImBaum) {
  const auto gezeigt = [] { return std::array{knotensetdarstellung_lesen(1), knotensetdarstellung_lesen(2)}; };
  using Worte = std::array<int, 2>;
  constexpr int ober = SET_OHNE_UNTERSPANNUNGEN;
  spielen(mit_sets, {[&] { EXPECT_TRUE(baumeintrag_angekreuzt(BAUM_KNOTENSET, "RECHTS")); }, "TI_Kset_RECHTS = 0",
                     [&] {
                       // Only the visible bit of RECHTS is gone; its other flag stays.
                       EXPECT_EQ(gezeigt(), (Worte{0, ober}));
                     },
                     "TI_Kset_LINKS = 1",
                     [&] {
                       EXPECT_EQ(gezeigt(), (Worte{1, ober}));
                     },
                     "TI_Knotenset", "Bild menue", "MI_Knotenset1MarkierungUmkehren",
                     [&] {
                       // Inverting works on each set by itself: LINKS goes from 1 to 0 while
                       // RECHTS gets its visible bit back.
                       EXPECT_EQ(gezeigt(), (Worte{0, ober | 1}));
                     },
                     "MI_Knotenset1AlleMarkieren",
                     [&] {
                       EXPECT_EQ(gezeigt(), (Worte{1, ober | 1}));
                     },
                     "MI_Knotenset1KeinenMarkieren",
                     [&] {
                       EXPECT_EQ(gezeigt(), (Worte{0, ober}));
                     }});
}

TEST_F(Hauptfenster, Darstellung) {
  // Three elements with three different states: -1 for the first, 0 for the second, and the third
  // as the grid creates it.
  const auto netz = [] {
    Pruefnetz().gitter(104, 3, 1);
    elementshow_setzen(1, -1);
    elementshow_setzen(2, 0);
  };
  const auto show = [] { return std::array{elementshow_lesen(1), elementshow_lesen(2), elementshow_lesen(3)}; };
  using Worte = std::array<int, 3>;
  spielen(netz, {"BT_ShowNoshow",
                 [&] {
                   // The button flips the sign, so -1 becomes 1 and 1 becomes -1. An element at 0
                   // has no sign to flip and stays out of it.
                   EXPECT_EQ(show(), (Worte{1, 0, -1}));
                 },
                 "BT_AllesEinblenden",
                 [&] {
                   // Showing everything lifts -1 to 1 but again leaves 0 untouched.
                   EXPECT_EQ(show(), (Worte{1, 0, 1}));
                 },
                 "BT_Randbedingungen", [] { EXPECT_EQ(Randbedingungen_lesen(), 207); }, "BT_Randbedingungen",
                 [] { EXPECT_EQ(Randbedingungen_lesen(), 206); }, "BT_yzKoordinaten",
                 [] { EXPECT_EQ(text_lesen("EY_Ansichtswinkel"), "0.0  -90.0  -90.0"); }});
}

// Squares from x = 0 to 3. The slider stands in the middle.
TEST_F(Hauptfenster, Schnittebene) {
  const auto ebene = [] {
    std::array<float, 6> werte;
    // The parameters are numbered from 1, the array from 0. The first three are a point on the
    // plane, the last three its normal.
    for (int i = 0; i < 6; ++i) werte[i] = Schnittflaechenparameter_lesen(i + 1);
    return werte;
  };
  using Ebene = std::array<float, 6>;
  spielen([] { Pruefnetz().gitter(104, 3, 1); }, {"BT_Schnittebene", "Bild schnittebene",
                                                  [&] {
                                                    EXPECT_EQ(Schnittflaeche_lesen(), 1);
                                                    // The middle of x = 0 to 3 is 1.5, with the normal
                                                    // along x.
                                                    EXPECT_EQ(ebene(), (Ebene{1.5f, 0, 0, 1, 0, 0}));
                                                  },
                                                  "CB_Schnittebene", "CX_Schnittebene = y",
                                                  [&] {
                                                    // Choosing y moves the point to 0.5, the middle of y
                                                    // = 0 to 1, and turns the normal to -y. The x of 1.5
                                                    // from the previous direction is kept.
                                                    EXPECT_EQ(ebene(), (Ebene{1.5f, 0.5f, 0, 0, -1, 0}));
                                                  },
                                                  "BT_Schnittebene", [] { EXPECT_EQ(Schnittflaeche_lesen(), 0); }});
}

// In both languages: as the window starts, and behind every dialog and every way of picking.
TEST_F(Hauptfenster, KeinTextIstAbgeschnitten) {
  // Walks through the entries of a combo box, from its first child along the siblings, and selects
  // each in turn. A way of picking can bring up other controls, so the texts are checked again
  // after every choice.
  const auto arten_pruefen = [](const std::string& box) {
    for (int t = kwElementtochter_lesen(kwElementnummer_bestimmen(KW_COMBOBOX, box)); t; t = kwElementschwester_lesen(t)) {
      if (kwElementtyp_lesen(t) != KW_COMBOBOXITEM) continue;  // its tooltip
      kwCombobox_Text_setzen(box, std::string(element(t).text));
      // Setting the text is followed by the command of the box, so that the choice takes effect
      // before the check.
      befehl_ausfuehren(box);
      texte_pruefen(kwElement_angezeigt);
    }
  };
  spielen([] { Pruefnetz().wuerfel(112, 2); }, {[&] {
            // At the start every element is checked, displayed or not; later passes look only at
            // what is displayed.
            texte_pruefen([](int) { return true; });
            constexpr int letzter_schluessel = 500002;
            for (int schluessel = 1; schluessel <= letzter_schluessel; ++schluessel) {
              // Keys without a dialog are skipped, so the range may have gaps. A dialog whose key
              // lies above the upper limit would not be checked.
              if (!dialog_oeffnen(schluessel)) continue;
              SCOPED_TRACE(schluessel);
              texte_pruefen(kwElement_angezeigt);
              // A selection type of 0 means that the dialog offers no such picking, and its combo
              // box is left alone.
              if (knotenauswahltyp) arten_pruefen("CX_Knotenauswahl1");
              if (elementauswahltyp) arten_pruefen("CX_Elementauswahl1");
            }
            dialog_schliessen();
          }});
}

// Every button of the interface leads somewhere. Other controls may only be read.
TEST_F(Hauptfenster, JedesWidgetTutEtwas) {
  const auto pruefen = [] {
    for (int n = 1; n <= kwElementanzahl_lesen(); ++n) {
      if (kwElementtyp_lesen(n) != KW_BUTTON) continue;
      const std::string& name = element(n).name;
      // A button passes if it is internal, hidden or has a command under its name. The name is
      // printed on failure, because the loop goes on to the next button.
      EXPECT_TRUE(kwElement_intern(n) || element(n).zustand == KW_VERBORGEN || befehl_vorhanden(name)) << name;
    }
  };
  spielen([] { Pruefnetz(); }, {pruefen});
}

// The close button and the menu ask the same question.
TEST_F(Hauptfenster, BeendenWirdGefragt) {
  bool offen = false;
  // Answers the closing question with the given key and tells whether the program went on. Key and
  // callback are queued before closing is requested, since the question takes its answer from that
  // queue. The callback behind the key sets offen only if input is still processed after the
  // answer.
  const auto antworten = [&](int taste, void (*schliessen)()) {
    einmal_spielen(DEUTSCH, [] { Pruefnetz(); }, {[&offen, taste, schliessen] {
                     offen = false;
                     eingabe_dialog_taste(taste);
                     eingabe_aufruf([&offen] { offen = true; });
                     schliessen();
                   }});
    return offen;
  };
  // The plus turns each lambda into a plain function pointer. Without it the two would have
  // different types and could not stand in one list.
  for (const auto schliessen : {+[] { kwRueckrufe.kwUserSchliessen(); }, +[] { befehl_ausfuehren("MI_Ende"); }}) {
    // Escape keeps the window open, Return confirms and ends the program.
    EXPECT_TRUE(antworten(TASTE_ESC, schliessen));
    EXPECT_FALSE(antworten(TASTE_RETURN, schliessen));
  }
}

}  // namespace
}  // namespace korvex
