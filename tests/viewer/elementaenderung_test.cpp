// Dialogs that change elements in place or put finer ones there.
#include <set>

#include "model/mpc.h"
#include "model/pruefnetz.h"
#include "model/property.h"
#include "model/sets.h"
#include "toolkit/eingabe.h"
#include "model/verweise.h"
#include "viewer/spieler.h"

namespace korvex {
namespace {

// Plays scripts against the dialogs that change elements and checks the mesh and the messages that
// result. Each test hands spielen a function that builds the mesh and a list of steps, which are
// texts naming a widget, often with a value, or functions that check the model in between. Steps
// build on each other: a pick uses the fields set before it, and BT_MenuSpeichern puts the
// accepted picks into the mesh. Refused picks show up in the collected messages, which are
// compared as one string.
struct Elementaenderung : Spieler {};

// Brings the expected texts into the form in which they are collected, one prefix and line break
// each. Comparing the whole string also checks number and order, and an empty list stands for no
// message.
std::string meldungen(const std::vector<const char*>& texte) {
  std::string alle;
  for (const char* text : texte) alle += std::string("Nachricht: ") + text + "\n";
  return alle;
}

// Two hexahedra, two quadrilaterals and a triangle; the reduced one is a type of its own.
void verschiedene_elemente() {
  Pruefnetz netz;
  // The order gives the numbers used below: BLECH is 1, KLOTZ 2 and KLOTZ2 3.
  for (const auto& [name, typ] : {std::pair{"BLECH", PROPERTY_SCHALE}, {"KLOTZ", PROPERTY_SOLID}, {"KLOTZ2", PROPERTY_SOLID}})
    property_schreiben(name, typ, 0);
  netz.element(E_HEXAEDER8, zelle(0, 0, 0), 2);
  netz.element(E_HEXAEDER8, zelle(1, 0, 0), 2);
  netz.element(E_VIERECK4, zelle(0, 0, 1), 1);
  netz.element(E_VIERECK4, zelle(1, 0, 1), 1);
  netz.element(E_DREIECK3, zelle(2, 0, 1), 1);
  netz.element(E_DREIECK3_REDUZIERT, zelle(3, 0, 1), 1);
}

TEST_F(Elementaenderung, Property) {
  // Elements must suit the chosen property and each other. Quadrilaterals and triangles may be
  // picked together, as 3 and 5 are, but 5 and 6 may not, because the reduced triangle counts as
  // another type.
  constexpr char unpassend[] = "die angegebene Property passt nicht zum Typ eines gewaehlten Elements";
  constexpr char verschieden[] = "alle ausgewaehlten Elemente muessen vom gleichen Typ sein";
  const Spiel spiel =
      spielen(verschiedene_elemente, {"MI_ElementPropertyNummer",
                                      "EY_Elementauswahl = 1",  // no property chosen yet
                                      "CX_ElementmodifizierenProperty = KLOTZ2", "EY_Elementauswahl = 3",
                                      "EY_Elementauswahl = 1 3", "EY_Elementauswahl = 1",
                                      "CX_ElementmodifizierenProperty = neue Property", "EY_ElementmodifizierenProperty = DECKEL",
                                      "EY_Elementauswahl = 3 5", "EY_Elementauswahl = 5 6", "Bild element_modifizieren",
                                      "EY_Elementauswahl = 2",  // the new property has shells already
                                      "BT_MenuSpeichern",
                                      [] {
                                        ASSERT_EQ(property_anzahl(), 4);
                                        EXPECT_EQ(propertyname(4), "DECKEL");
                                        EXPECT_EQ(propertytyp_lesen(4), PROPERTY_SCHALE);
                                        // Index 0 is only filler, as elements count from 1.
                                        // Element 1 got KLOTZ2, while 3 and 5 got the new property
                                        // 4, which became one for shells through them. Elements 2,
                                        // 4 and 6 keep theirs after the refused picks.
                                        const int erwartet[] = {0, 3, 2, 4, 1, 4, 1};
                                        for (int e = 1; e <= 6; ++e) EXPECT_EQ(elementproperty_lesen(e), erwartet[e]) << e;
                                        EXPECT_EQ(text_lesen("CX_ElementmodifizierenProperty"), "DECKEL");
                                      },
                                      "BT_MenuVerlassen"});
  EXPECT_EQ(spiel.meldungen,
            meldungen({"es muss eine Property angegeben werden", unpassend, verschieden, verschieden, unpassend}));
}

// Numbers stay unique, over two picks with the same first number and beside a constraint.
TEST_F(Elementaenderung, Nummern) {
  const auto netz = [] {
    Pruefnetz().gitter(E_VIERECK4, 5, 1);
    // Number 11 is taken by element 5 and 13 by the constraint, so both lie in the way of numbers
    // counted up from 10.
    elementnummer_modifizieren(5, 11);
    const int rbe2[] = {MPC_RBE2, 7, 0, 13, 4, 1, 0, 2, 0};
    mpc_schreiben(rbe2);
    mpcnamen_schreiben("", "");
    for (const int k : {1, 2}) element_am_knoten(k);
  };
  const Spiel spiel =
      spielen(netz, {"MI_ElementPropertyNummer", "CX_ElementmodifizierenAuswahl = Elementnummer", "EY_Elementauswahl = 1",
                     "EY_ElementmodifizierenNummer = 0", "EY_Elementauswahl = 1", "EY_ElementmodifizierenNummer = 10",
                     "EY_Elementauswahl = 1 2", "EY_ElementmodifizierenNummer = 10", "EY_Elementauswahl = 3 4",
                     "Bild elementnummern", "BT_MenuSpeichern", [] {
                       // Elements 1 and 2 get 10 and, past 11, 12. The second pick starts at 10
                       // again, finds 10 to 13 taken and gives 14 and 15.
                       const int erwartet[] = {0, 10, 12, 14, 15, 11};
                       for (int e = 1; e <= 5; ++e) EXPECT_EQ(elementnummer_lesen(e), erwartet[e]) << e;
                     }});
  EXPECT_EQ(spiel.meldungen,
            meldungen({"es muss eine erste Elementnummer angegeben werden", "die Elementnummer muss groesser null sein"}));
}

void wuerfel_mit_set() {
  Pruefnetz().wuerfel(E_HEXAEDER8, 2);
  elementset_schreiben("DECKEL");
  elementsetelement_schreiben(8);
}

TEST_F(Elementaenderung, Halbieren) {
  // Element 8 is in the set, so the pick of 7 and 8 is refused as a whole and only element 1 is
  // halved: 8 - 1 + 8 = 15 elements.
  const Spiel spiel =
      spielen(wuerfel_mit_set, {"MI_ElementHalbieren", "EY_Elementauswahl = 7 8", "EY_Elementauswahl = 1", "BT_MenuSpeichern",
                                [] { EXPECT_EQ(element_anzahl(), 15); }, "CB_ElementhalbierenRand", "EY_Elementauswahl = 2",
                                "EY_Elementauswahl = 2 3", "Bild elemente_halbieren", "BT_MenuSpeichern",
                                [] {
                                  // Element 2 is picked twice but halved once: 15 - 2 + 16 = 29.
                                  EXPECT_EQ(element_anzahl(), 29);
                                  EXPECT_EQ(elementset_anzahl(), 1);
                                }});
  EXPECT_EQ(spiel.meldungen, meldungen({"bei einem oder mehreren ausgewaehlten Elemente koennen die Kanten nicht halbiert "
                                        "werden, da ein Elementset oder eine Randbedingung sie beinhaltet"}));
}

// Beams along edges of picked sheets go with them. One in a set stays, and so does one that only touches the sheet.
TEST_F(Elementaenderung, HalbierenNimmtRandbalkenMit) {
  const auto netz = [] {
    Pruefnetz blech;
    blech.gitter(E_VIERECK4, 2, 1);
    constexpr int s = zellenschritt;
    // These become elements 3 to 6: on an edge of sheet 1, on an edge of sheet 2 only, on an edge
    // of sheet 1 but in the set, and across the diagonal of sheet 1.
    const std::pair<Ort, Ort> balken[] = {
        {{0, 0, 0}, {s, 0, 0}}, {{s, 0, 0}, {2 * s, 0, 0}}, {{0, s, 0}, {s, s, 0}}, {{0, 0, 0}, {s, s, 0}}};
    for (const auto& [von, bis] : balken) blech.element(E_BALKEN, {von, bis});
    elementset_schreiben("HOLM");
    elementsetelement_schreiben(5);
  };
  spielen(netz, {"MI_ElementHalbieren", "EY_Elementauswahl = 1", "Bild blech_mit_randbalken", "BT_MenuSpeichern", [] {
                   int balken = 0;
                   for (int e = 1; e <= element_anzahl(); ++e) balken += elementtyp_lesen(e) == E_BALKEN;
                   // Only the first beam is split in two, the other three stay whole: 2 + 3 = 5.
                   EXPECT_EQ(balken, 5);
                   // The untouched sheet, four parts of the halved one and five beams.
                   EXPECT_EQ(element_anzahl(), 1 + 4 + 5);
                 }});
}

constexpr char zu_steif[] =
    "die Schicht daneben ist jetzt zu steif: ihre flachen Elemente biegen sich nicht zwischen den neuen Knoten. Alle Schichten "
    "uebereinander verfeinern";

// Two layers of bricks, flat or high. Refined alone, the upper one keeps flat ones below it from bending.
TEST_F(Elementaenderung, FlacheNachbarnWerdenZuSteif) {
  const std::vector<Handlung> quadratisch = {"MI_ElementTyp", "EY_Elementauswahl = 5:8", "BT_MenuSpeichern"};
  const auto halbieren = [](const char* elemente) -> std::vector<Handlung> {
    return {"MI_ElementHalbieren", std::string("EY_Elementauswahl = ") + elemente, "BT_MenuSpeichern"};
  };
  // The message is expected only where flat elements lie under a layer that alone was halved or
  // made quadratic. Taking both layers of a column (1 2 5 6), all elements, or bricks of full
  // height must bring none.
  const struct {
    float hoehe;
    std::vector<Handlung> handlungen;
    bool steif;
  } faelle[] = {{0.3f, halbieren("5:8"), true},
                {0.3f, quadratisch, true},
                {0.3f, halbieren("1 2 5 6"), false},
                {0.3f, halbieren("A"), false},
                {1, halbieren("5:8"), false}};
  for (const auto& f : faelle) {
    const auto netz = [&] {
      Pruefnetz().wuerfel(E_HEXAEDER8, 2);
      // Scales only z, so 0.3 turns the unit cubes into flat bricks with unchanged outlines.
      for (int k = 1; k <= knoten_anzahl(); ++k) knotenkoordinaten(k)[2] *= f.hoehe;
    };
    // The pointer difference gives the index of the case, as the cases have no names.
    EXPECT_EQ(spielen(netz, f.handlungen).meldungen, f.steif ? meldungen({zu_steif}) : "") << &f - faelle;
  }
}

TEST_F(Elementaenderung, Zerlegen) {
  // The early picks each meet one refusal: an element of the set, an empty layer count, a count of
  // 0, an empty distortion. Only then is element 1 picked with direction 3, and again together
  // with 2 in direction 1.
  const Spiel spiel = spielen(
      wuerfel_mit_set,
      {"MI_ElementZerlegung", "EY_Elementauswahl = 8", "EY_ElementzerlegungTeiler = ", "EY_Elementauswahl = 1",
       [] { kwEntry_Text_setzen("EY_ElementzerlegungTeiler", "0"), kwEntry_Update("EY_ElementzerlegungTeiler"); },
       "EY_Elementauswahl = 1", "EY_ElementzerlegungTeiler = 3", "EY_ElementzerlegungVerzerrung = ", "EY_Elementauswahl = 1",
       "EY_ElementzerlegungVerzerrung = 4", "RB_Elementzerlegung3Kante", "EY_Elementauswahl = 1", "RB_Elementzerlegung1Kante",
       "EY_Elementauswahl = 1 2", "Bild elemente_zerlegen", "BT_MenuSpeichern",
       [] {
         // Two elements give way to three layers each: 8 - 2 + 6 = 12.
         EXPECT_EQ(element_anzahl(), 12);
         std::set<float> hoehen, weiten;  // the first pick holds for element 1
         // The cube has 27 nodes of its own, so the new ones start at 28. Scaling by 70 and
         // rounding gives whole numbers that can be compared exactly.
         for (int k = 28; k <= knoten_anzahl(); ++k) {
           hoehen.insert(std::round(70 * knotenkoordinaten(k)[2]));
           weiten.insert(std::round(70 * knotenkoordinaten(k)[0]));
         }
         // Distortion 4 makes the last layer four times as thick as the first: 10, 20 and 40 of 70
         // put the cuts at 10 and 30. The 0 and 70 come from element 2, which is cut across x.
         EXPECT_EQ(hoehen, (std::set<float>{0, 10, 30, 70}));
         // Element 2 begins at 70, so its cuts lie at 80 and 100. The new nodes of element 1 stay
         // at 0 and 70, which shows that it was not cut across x.
         EXPECT_EQ(weiten, (std::set<float>{0, 70, 80, 100}));
       }});
  EXPECT_EQ(spiel.meldungen,
            meldungen({"bei einem oder mehreren ausgewaehlten Elemente kann die Kante nicht zerlegt werden, da "
                       "ein Elementset oder eine Randbedingung sie beinhaltet",
                       "es ist keine Schichtanzahl angegeben", "die Anzahl der Schichten muss groesser gleich eins sein",
                       "es ist keine Verzerrung angegeben", zu_steif}));
}

}  // namespace
}  // namespace korvex
