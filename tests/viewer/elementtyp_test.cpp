/*
 * Checks the change of element types: linear to quadratic and back, triangles to quadrilaterals
 * and back, and rigid to distributing couplings. Each test builds a small mesh whose loads, bent
 * edges or mixed types stand in the way of some change, then plays the dialog. A refused pick must
 * leave a message and no change, after which a permitted pick goes through in the same dialog.
 * Counts of nodes and elements, areas and weights show whether the result is whole.
 */
#include "mesh/elementmass.h"
#include "model/mpc.h"
#include "model/netzmass.h"
#include "model/property.h"
#include "model/randbedingung.h"
#include "model/sets.h"
#include "viewer/spieler.h"

namespace korvex {
namespace {

struct Elementtypwechsel : Spieler {};

// Puts the expected messages together as they are recorded, one line each and in order. As the
// whole text is compared, one message too many fails as well as one that is missing.
std::string meldungen(const std::vector<const char*>& texte) {
  std::string alle;
  for (const char* text : texte) alle += std::string("Nachricht: ") + text + "\n";
  return alle;
}

// A load on all nodes of a face, made quadratic, would lose what stands between the corners.
TEST_F(Elementtypwechsel, QuadratischUndZurueck) {
  // A linear cube followed by two quadratic ones in a row. The node set holds the far face of the
  // last: four corners and four nodes in the middle of edges, so that only element 3 has loaded
  // middle nodes.
  const auto netz = [] {
    Pruefnetz n;
    FreieKnoten_schreiben(0);
    n.element(E_HEXAEDER8, zelle(0, 0, 0));
    n.element(E_HEXAEDER20, zelle(1, 0, 0));
    n.element(E_HEXAEDER20, zelle(2, 0, 0));
    knotenset_schreiben("ENDE");
    const int* knoten = elementknoten_lesen(3);
    for (const int i : {2, 3, 6, 7, 10, 14, 18, 19}) knotensetknoten_schreiben(knoten[i]);
    const int last[] = {5, R_PUNKTLAST, -1, 3, 0, float2integer(1)};
    randbedingungen_schreiben(last);
  };
  // Making all three quadratic gives 20 + 12 + 12 = 44 nodes, as each further cube shares eight
  // with its neighbour. On the way back, picking all is refused because of the load on element 3,
  // and picking 1 and 2 is accepted.
  const Spiel spiel = spielen(netz, {"MI_ElementTyp", "EY_Elementauswahl = A", "BT_MenuSpeichern",
                                     [] {
                                       EXPECT_EQ(elementtyp_lesen(1), E_HEXAEDER20);
                                       EXPECT_EQ(knoten_anzahl(), 44);
                                       EXPECT_EQ(FreieKnoten_lesen(), 0);
                                     },
                                     "CX_ElementtypAuswahl = serendipity zu linear", "EY_Elementauswahl = A",
                                     "EY_Elementauswahl = 1 2", "BT_MenuSpeichern",
                                     [] {
                                       // The way back does not lead to the type that element 1 had
                                       // at first, but to the reduced one.
                                       EXPECT_EQ(elementtyp_lesen(1), E_HEXAEDER8_REDUZIERT);
                                       EXPECT_EQ(elementtyp_lesen(2), E_HEXAEDER8_REDUZIERT);
                                       EXPECT_EQ(elementtyp_lesen(3), E_HEXAEDER20);
                                       // The set still has its eight nodes, so none of the loaded
                                       // ones was lost with the middle nodes of the neighbours.
                                       EXPECT_EQ(knotensetknoten_lesen(1)[0], 8);
                                       EXPECT_EQ(knoten_anzahl(), 16 + 12);  // the last one keeps its own
                                       EXPECT_EQ(FreieKnoten_lesen(), 0);
                                       EXPECT_TRUE(zaehler_stimmen());
                                     }});
  EXPECT_EQ(spiel.meldungen, meldungen({"an Zwischenknoten der Elemente greifen Lasten an"}));
}

// An edge with a node in its middle bears no pressure: the next run would refuse it, and name a line that nobody wrote.
TEST_F(Elementtypwechsel, KanteUnterDruckBleibtLinear) {
  const auto netz = [] {
    Pruefnetz().gitter(E_VIERECK4, 3, 1);
    // Element 1 bears its pressure on side 1, the face, which does not hinder the change. Element
    // 2 bears it on side 12, an edge, and that alone makes the pick of all elements fail.
    const int flaeche[] = {5, R_FLAECHENLAST, 1, 1, 0, float2integer(1)},
              kante[] = {5, R_FLAECHENLAST, 2, 12, 0, float2integer(1)};
    randbedingungen_schreiben(flaeche), randbedingungen_schreiben(kante);
  };
  const Spiel spiel = spielen(netz, {"MI_ElementTyp", "EY_Elementauswahl = A", "EY_Elementauswahl = 1 3", "BT_MenuSpeichern", [] {
                                       for (int e = 1; e <= 3; ++e)
                                         EXPECT_EQ(elementtyp_lesen(e), e == 2 ? E_VIERECK4 : E_VIERECK8) << e;
                                     }});
  EXPECT_EQ(spiel.meldungen, meldungen({"auf Kanten der Elemente wirkt Druck, und Kanten mit Zwischenknoten tragen keinen. Dort "
                                        "helfen Kraefte an den Knoten"}));
}

// Declined, the pick stays. An edge that is bent by less than rounding would show has no question.
TEST_F(Elementtypwechsel, RundungenWerdenNurMitWissenEckig) {
  const std::string frage =
      "Rundungen werden eckig. Wer sie danach verfeinert, sieht in Kerben immer hoehere Spannungen: besser das Bauteil mit "
      "kleineren Elementen einlesen. Trotzdem speichern?";
  // Each case gives the type before and after, the choice in the box and how far the edge is bent,
  // as a part of the length between corners 1 and 2. Both ways of losing middle nodes are tried,
  // each with an edge that is bent enough to ask and one that is not.
  const struct {
    int typ, linear;
    const char* wahl;
    float biegung;
  } faelle[] = {{E_TETRAEDER10, E_TETRAEDER4, "serendipity zu linear", 0.05f},
                {E_TETRAEDER10, E_TETRAEDER4, "serendipity zu linear", 0.002f},
                {E_VIERECK8, E_DREIECK3, "Viereck zu Dreiecke", 0.05f},
                {E_VIERECK8, E_DREIECK3, "Viereck zu Dreiecke", 0}};
  for (const auto& f : faelle) {
    // Only sorts the cases of the table: 0.05 asks, 0.002 and 0 do not.
    const bool fragt = f.biegung > 0.01f;
    const auto netz = [&] {
      const int e = Pruefnetz().element(f.typ, einzelecken(f.typ)), *knoten = elementknoten_lesen(e);
      // Moves the middle node of the first edge out along z. With 0.05 and an edge of length 1
      // that would be 0.05.
      knotenkoordinaten(knoten[kantenmitten(f.typ)[0].knoten])[2] += f.biegung * knotenabstand(knoten[1], knoten[2]);
    };
    std::vector<Handlung> handlungen = {"MI_ElementTyp", std::string("CX_ElementtypAuswahl = ") + f.wahl, "EY_Elementauswahl = A",
                                        "BT_MenuSpeichern"};
    // The first Save finds no answer waiting and changes nothing. "Ja" has to stand before the
    // Save that asks, and no element is picked again in between, so the second Save works only if
    // the pick was kept.
    if (fragt) handlungen.insert(handlungen.end(), {[&] { EXPECT_EQ(elementtyp_lesen(1), f.typ); }, "Ja", "BT_MenuSpeichern"});
    handlungen.push_back([&] { EXPECT_EQ(elementtyp_lesen(1), f.linear); });
    // Where there is a question, it is expected once in the messages although Save is pressed
    // twice.
    EXPECT_EQ(spielen(netz, handlungen).meldungen, fragt ? meldungen({frage.c_str()}) : "") << f.typ << " " << f.biegung;
  }
}

// Four triangles in a strip, the last one quadratic.
void streifen() {
  Pruefnetz n;
  // The property has to exist before the first triangle refers to it as number 1.
  property_schreiben("BLECH", PROPERTY_SCHALE, 0);
  const std::vector<Ort> a = zelle(0, 0, 0), b = zelle(1, 0, 0);
  // Triangles 1 and 2 share the diagonal of the first square, 3 and 4 that of the second.
  // Triangles 2 and 3 have no edge in common, and 4 is the only one with middle nodes.
  n.element(E_DREIECK3, {a[0], a[1], a[2]}, 1);
  n.element(E_DREIECK3, {a[0], a[2], a[3]});
  n.element(E_DREIECK3, {b[0], b[1], b[2]});
  n.element(E_DREIECK6, {b[0], b[2], b[3]});
}

TEST_F(Elementtypwechsel, DreieckeVonHand) {
  constexpr char serendipity[] = "ein oder zwei Dreiecke sind vom Typ serendipity und koennen nicht vereinigt werden";
  // Compares the whole first record, or an empty list if there is none. Its second word counts the
  // words behind it: in {32221, 1, 2} that is one, so three words are copied.
  const auto journal = [](std::vector<int> erwartet) {
    return [=] {
      const std::vector<int> da =
          prepost_anzahl() ? std::vector<int>(prepost_lesen(1), prepost_lesen(1) + 2 + prepost_lesen(1)[1]) : std::vector<int>{};
      EXPECT_EQ(da, erwartet);
    };
  };
  // The five entries up to "2 3" are refused one after the other, in the order of the messages
  // below. A single click makes a record of its own, 32221, which Undo removes; the second click
  // turns it into the pair 32220 in the order of the clicks. Typing "1 2" afterwards replaces that
  // pair instead of adding another.
  const Spiel spiel =
      spielen(streifen, {"MI_ElementTyp", "CX_ElementtypAuswahl = Dreiecke zu Viereck", "RB_ElementtypManuell",
                         "EY_ElementtypNummer = ", "EY_ElementtypNummer = 1 9", "EY_ElementtypNummer = 1 4",
                         "EY_ElementtypNummer = 1 1", "EY_ElementtypNummer = 2 3", "Klick Element 2", journal({32221, 1, 2}),
                         "BT_NurUndo", journal({}), "Klick Element 2", "Klick Element 1", journal({32220, 2, 2, 1}),
                         "EY_ElementtypNummer = 1 2", journal({32220, 2, 1, 2}), "BT_MenuSpeichern", [] {
                           // Two triangles went and one quadrilateral came: 4 - 2 + 1 = 3, with
                           // the new one at the end. It has the number and the property of
                           // triangle 1, and the area of the unit square.
                           ASSERT_EQ(element_anzahl(), 3);
                           EXPECT_EQ(elementtyp_lesen(3), E_VIERECK4);
                           EXPECT_EQ(elementnummer_lesen(3), 1);
                           EXPECT_EQ(elementproperty_lesen(3), 1);
                           EXPECT_EQ(elementvolumen_bestimmen(E_VIERECK4, elementknoten_lesen(3)), 1);
                         }});
  EXPECT_EQ(spiel.meldungen,
            meldungen({"es muessen zwei Dreiecke angegeben werden", "ein oder zwei angegebene Dreiecke existieren nicht",
                       serendipity, "es wurde zweimal das gleiche Dreieck ausgewaehlt",
                       "die beiden Dreiecke sind nicht benachbart und koennen nicht zu einem Viereck vereinigt werden"}));
}

// All at once, and back again; a quadrilateral that is listed twice is divided once.
TEST_F(Elementtypwechsel, DreieckeUndVierecke) {
  // Only 1 and 2 can be joined, since 4 is quadratic and leaves 3 without a partner: three
  // elements remain. Dividing the quadrilateral gives 3 - 1 + 2 = 4.
  spielen(streifen,
          {"MI_ElementTyp", "CX_ElementtypAuswahl = Dreiecke zu Viereck", "RB_ElementtypAutomatisch", "EY_Elementauswahl = A",
           "BT_MenuSpeichern", [] { EXPECT_EQ(element_anzahl(), 3); }, "CX_ElementtypAuswahl = Viereck zu Dreiecke",
           "EY_Elementauswahl = 1", "EY_Elementauswahl = 1", "BT_MenuSpeichern",
           [] {
             ASSERT_EQ(element_anzahl(), 4);
             // The strip has the area 2. Were the quadrilateral divided once for each pick, its
             // area of 1 would be counted again and the sum would be 3. Corners are compared, not
             // types, because one of the triangles is still quadratic.
             double flaeche = 0;
             for (int e = 1; e <= 4; ++e) {
               EXPECT_EQ(elementgestalt(elementtyp_lesen(e)).ecken, 3);
               flaeche += elementvolumen_bestimmen(elementtyp_lesen(e), elementknoten_lesen(e));
             }
             EXPECT_NEAR(flaeche, 2, 1e-6);
             EXPECT_EQ(elementnummer_lesen(4), 6);
           }});
}

// A node above a unit square, at a quarter of its sides, and a rigid plate that becomes a distributing one.
TEST_F(Elementtypwechsel, Kopplungen) {
  const auto netz = [] {
    Pruefnetz n;
    n.element(E_VIERECK4, zelle(0, 0, 0));
    n.knoten({1, 1, 0});
    // The 10 counts the words behind it, five pairs of node and weight. Node 5 comes first, then
    // the corners of the square; all weights are zero here.
    const int rbe2[] = {MPC_RBE2, 63, 0, 2, 10, 5, 0, 1, 0, 2, 0, 3, 0, 4, 0};
    mpc_schreiben(rbe2);
    mpcnamen_schreiben("", "");
    for (int k = 1; k <= 5; ++k) element_am_knoten(k);
    mpcshow_setzen(1, 1);
    RBE_schreiben(1);
  };
  // Picks the constraint as a click would: it is marked first, and then the dialog is told that
  // the selection has changed.
  const auto waehlen = [] {
    mpc_markieren(1, GEWAEHLT);
    dialog_melden(AUSWAHL);
  };
  // Corner i stands behind the count and the pair of node 5: for i = 1 its weight is word 4.
  const auto gewicht = [](int i) { return integer2float(mpcknoten_lesen(1)[2 + 2 * i]); };
  // Both boxes are ticked at first. With both cleared the pick is refused with the one message;
  // with displacements ticked again it is taken, and Save makes the constraint a distributing one.
  const Spiel spiel =
      spielen(netz, {"MI_ElementTyp", "CX_ElementtypAuswahl = RBE2/RBE3", "EY_Elementauswahl = A", "EY_Elementauswahl = S",
                     [] { EXPECT_EQ(prepost_anzahl(), 0) << "among all would be ties, which have weights of their own"; },
                     "RB_ElementtypInterpolation", "CB_ElementtypDrehung", "CB_ElementtypVerschiebung", waehlen,
                     "CB_ElementtypVerschiebung", waehlen, "BT_MenuSpeichern",
                     [=] {
                       EXPECT_EQ(mpctyp_lesen(1), MPC_RBE3);
                       EXPECT_EQ(mpcfreiheitsgrad_lesen(1), 7);
                       // The shares of a point at a quarter of both sides: 0.75 * 0.75 = 0.5625
                       // for the nearest corner, 0.75 * 0.25 = 0.1875 for the two beside it and
                       // 0.25 * 0.25 = 0.0625 for the far one, together 1.
                       for (const auto& [i, g] : {std::pair{1, 0.5625f}, {2, 0.1875f}, {3, 0.0625f}, {4, 0.1875f}})
                         EXPECT_NEAR(gewicht(i), g, 1e-6) << i;
                     },
                     "RB_ElementtypRBE2", waehlen, "BT_MenuSpeichern",
                     [=] {
                       EXPECT_EQ(mpctyp_lesen(1), MPC_RBE2);
                       // Back as a rigid one, it has the weight 1 at each corner, neither the
                       // shares from before nor the zeros it was built with.
                       for (int i = 1; i <= 4; ++i) EXPECT_EQ(gewicht(i), 1);
                     }});
  EXPECT_EQ(spiel.meldungen, meldungen({"mindestens Verschiebungen oder Drehungen muessen ausgewaehlt sein"}));
}

}  // namespace
}  // namespace korvex
