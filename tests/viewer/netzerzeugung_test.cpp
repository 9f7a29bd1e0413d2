// Dialogs that make new nodes and elements.
#include <set>

#include "elements/materialwerte.h"
#include "formats/abaqus.h"
#include "formats/abaqus_schreiben.h"
#include "laeufe/lauf.h"
#include "mesh/oberflaechen.h"
#include "model/material.h"
#include "model/mpc.h"
#include "model/netzmass.h"
#include "model/property.h"
#include "model/randbedingung.h"
#include "model/sets.h"
#include "viewer/spieler.h"
#include "viewer/start.h"

namespace korvex {
namespace {

// Plays scripted sessions in the dialogs that make nodes, elements and couplings, and checks the
// mesh they leave behind. A test hands over a function that builds the start mesh and a list of
// actions, which may include a function that checks something halfway. The actions run in order
// and share the dialog's state, so an entry typed earlier still holds for a later pick. Messages
// come back in the result, but nodes, elements and couplings are read from the global model, which
// holds the outcome of the latest play. Checks on the mesh therefore have to come before the next
// play.
struct Netzerzeugung : Spieler {};

// Coordinates that are not typed count as zero, so "5" becomes (5, 0, 0). Three places are typed
// and the undo takes back the one at 6, so two nodes remain. The empty entry before the save
// neither makes a node nor raises a message.
TEST_F(Netzerzeugung, KnotenAnGetipptenOrten) {
  const Spiel spiel = spielen([] { Pruefnetz(); }, {"MI_KnotenErzeugenKoordinaten", "EY_KnotenXYZKoordinaten = 0.1 -2e-3 33",
                                                    "EY_KnotenXYZKoordinaten = 5", "EY_KnotenXYZKoordinaten = 6", "BT_NurUndo",
                                                    "EY_KnotenXYZKoordinaten = ", "BT_MenuSpeichern", "BT_MenuVerlassen"});
  EXPECT_EQ(spiel.meldungen, "");
  ASSERT_EQ(knoten_anzahl(), 2);
  EXPECT_EQ(knotenort(1), (Vektor{0.1f, -2e-3f, 33}));
  EXPECT_EQ(knotenort(2), (Vektor{5, 0, 0}));
  EXPECT_EQ(knotennummer_lesen(2), 2);
}

// Refused: a node with itself, one that does not exist, no count. Undo takes back the node that waits.
TEST_F(Netzerzeugung, Zwischenknoten) {
  // The second click on node 1 is refused and also forgets the first one. If node 1 were still
  // waiting, the next click on 5 would make a pair with it, and the new nodes would not lie
  // between 5 and 4.
  const Spiel spiel =
      spielen([] { Pruefnetz().gitter(E_VIERECK4, 4, 1); },
              {"MI_KnotenErzeugenZwischenknoten", "EY_ZwischenknotenAnzahl = 3", "Klick Knoten 1", "BT_NurUndo", "Klick Knoten 1",
               "Klick Knoten 1", "Klick Knoten 5", "Klick Knoten 4", "EY_ZwischenknotenKnoten = 1 99",
               "EY_ZwischenknotenAnzahl = ", "EY_ZwischenknotenKnoten = 1 2", "BT_MenuSpeichern"});
  EXPECT_EQ(spiel.meldungen,
            "Nachricht: ein Knoten wurde doppelt ausgewaehlt\nNachricht: ein oder zwei angegebene Knoten existieren nicht\n"
            "Nachricht: die Anzahl der Zwischenknoten muss angegeben werden\n");
  // The grid of four by one squares has 5 * 2 = 10 nodes, and one accepted pair adds three. The
  // refused entries add none.
  ASSERT_EQ(knoten_anzahl(), 13);
  const Vektor von = knotenort(5), bis = knotenort(4);
  // Three nodes cut the way into four equal parts, counted from the node that was picked first.
  // For i = 1 the place is 3/4 of node 5 plus 1/4 of node 4. Picking in the other order would
  // number them the other way round.
  for (int i = 1; i <= 3; ++i) EXPECT_EQ(knotenort(10 + i), 0.25 * ((4 - i) * von + i * bis));
}

// Copies go where they are sent, the picked nodes stay. Refused: an axis and a plane without direction.
TEST_F(Netzerzeugung, KnotenVerschiebenDrehenSpiegeln) {
  // Picks act with the values that are in the dialog at that moment. Node 2 is first picked for
  // turning while the axis has no direction, and later for mirroring while the plane has no
  // normal. Both picks give a message and no node, and the values typed afterwards do not bring
  // them back.
  const Spiel spiel =
      spielen([] { Pruefnetz().gitter(E_VIERECK4, 2, 1); },
              {"MI_KnotenErzeugenVerschieben", "EY_KnotenverschiebenVektor = 1 2", "EY_Knotenauswahl = 1 5",
               "CX_KnotenverschiebenAuswahl = Knoten drehen", "EY_Knotenauswahl = 2", "EY_KnotenverschiebenAchse = 0 0 1",
               "EY_KnotenverschiebenWinkel = 90", "EY_Knotenauswahl = 5", "CX_KnotenverschiebenAuswahl = Knoten spiegeln",
               "EY_Knotenauswahl = 2", "EY_KnotenverschiebenSpiegeln = 0 0 2 5", "EY_Knotenauswahl = 2", "BT_MenuSpeichern"});
  EXPECT_EQ(spiel.meldungen,
            "Nachricht: der Richtungsvekter der Drehachse muss eine Komponente ungleich null besitzen\n"
            "Nachricht: mindestens einer der ersten drei Werte der Normalform muss ungleich null sein\n");
  ASSERT_EQ(knoten_anzahl(), 10);
  // Nodes 1 and 5 moved by (1, 2), node 5 turned by 90 degrees about z, node 2 mirrored. The plane
  // "0 0 2 5" lies at z = 5 and not at 2.5: the normal is brought to length one and the last value
  // is the distance along it. So the image of z = 0 is z = 10.
  const Vektor erwartet[] = {{1, 2, 0}, {3, 2, 0}, {0, 2, 0}, {1, 0, 10}};
  for (int i = 0; i < 4; ++i) EXPECT_LT(laenge(knotenort(7 + i) - erwartet[i]), 1e-6) << i;
  EXPECT_EQ(knotenort(5), (Vektor{2, 0, 0}));
}

// Four corners make a square; the last one picked twice a triangle. The new property comes with the first OK.
TEST_F(Netzerzeugung, FlaechenAusKnoten) {
  // A click list ends by itself at the fourth corner, or at the third when that one is clicked
  // again. The undo takes back node 5 alone and node 1 goes on waiting, so the clicks 1, 2, 3, 3
  // make the triangle.
  const Spiel spiel =
      spielen([] { Pruefnetz().gitter(E_VIERECK4, 2, 1); }, {"MI_ElementErzeugenKnoten",
                                                             "Klick Knoten 1",
                                                             "CX_ElementknotenProperty = neue Property",
                                                             "EY_ElementknotenProperty = HAUT",
                                                             "Klick Knoten 1",
                                                             "Klick Knoten 2",
                                                             "Klick Knoten 1",  // refused, and the two are forgotten
                                                             "Klick Knoten 1",
                                                             "Klick Knoten 5",
                                                             "BT_NurUndo",
                                                             "Klick Knoten 2",
                                                             "Klick Knoten 3",
                                                             "Klick Knoten 3",
                                                             "EY_ElementknotenKnoten = 1 5 6 4",
                                                             "EY_ElementknotenKnoten = 1 2",
                                                             "EY_ElementknotenKnoten = 1 2 3 1",
                                                             "EY_ElementknotenKnoten = 1 2 99",
                                                             "CX_ElementknotenTyp = Volumenelement",
                                                             "CX_ElementknotenProperty = neue Property",
                                                             "EY_ElementknotenProperty = HAUT",
                                                             "EY_ElementknotenKnoten = 1 2 3 4",
                                                             "BT_MenuSpeichern"});
  // The same text serves for too few numbers ("1 2") and for a number that does not exist ("1 2
  // 99"), so it is expected twice, with the message about doubled numbers between.
  constexpr char zu_wenig[] = "Nachricht: es sind nicht genuegend Knoten angegeben, oder Knotennummern die nicht existieren\n";
  // The last message shows an order of checks. HAUT already waits for shells and would not fit a
  // solid, but nodes 1 to 4 lie in one plane, and the shape is what gets reported.
  EXPECT_EQ(spiel.meldungen, std::string("Nachricht: es muss eine Property angegeben werden\n"
                                         "Nachricht: ein Knoten ist zweimal ausgewaehlt\n") +
                                 zu_wenig + "Nachricht: es sind doppelte Knotennummern angegeben\n" + zu_wenig +
                                 "Nachricht: es wuerden verdrehte Elemente entstehen\n");
  // Two squares from the grid, then the triangle as element 3 and the square 1 5 6 4 as element 4.
  // New elements are numbered in the order in which they were accepted, and the checks below rely
  // on it.
  ASSERT_EQ(element_anzahl(), 4);
  EXPECT_EQ(elementtyp_lesen(3), E_DREIECK3);
  EXPECT_EQ(elementtyp_lesen(4), E_VIERECK4);
  EXPECT_EQ(propertyname(elementproperty_lesen(4)), "HAUT");
  EXPECT_EQ(propertytyp_lesen(elementproperty_lesen(3)), PROPERTY_SCHALE);
  EXPECT_TRUE(zaehler_stimmen());
}

// Turned inside out it is mended, crosswise it is refused. A name that waits for shells is none for solids.
TEST_F(Netzerzeugung, VolumenAusKnoten) {
  // TEIL is first used by the triangle 1 2 3 and not yet saved when the solid asks for it. The
  // name has to be refused already then, or one property would end up with shells and solids. The
  // five nodes typed after the save are dropped by leaving the dialog without another save.
  const Spiel spiel = spielen(
      [] { Pruefnetz().wuerfel(E_HEXAEDER8, 1); },
      {"MI_ElementErzeugenKnoten", "CX_ElementknotenProperty = neue Property", "EY_ElementknotenProperty = TEIL",
       "EY_ElementknotenKnoten = 1 2 3", "CX_ElementknotenTyp = Volumenelement", "CX_ElementknotenProperty = neue Property",
       "EY_ElementknotenProperty = TEIL", "EY_ElementknotenKnoten = 1 2 3 4 5 6 7 8", "EY_ElementknotenProperty = FUELLUNG",
       "EY_ElementknotenKnoten = 1 4 3 2 5 8 7 6", "EY_ElementknotenKnoten = 1 3 2 4 5 7 6 8", "EY_ElementknotenKnoten = 1 2 4 5",
       "BT_MenuSpeichern", "Bild elemente_aus_knoten", "EY_ElementknotenKnoten = 1 2 3 4 5", "BT_MenuVerlassen"});
  EXPECT_EQ(spiel.meldungen,
            "Nachricht: die angegebene Property existiert bereits und passt nicht zum Elementtyp\n"
            "Nachricht: es wuerden verdrehte Elemente entstehen\n");
  // The cube, the triangle, the hexahedron that was mended and the tetrahedron. The numbers "1 4 3
  // 2 5 8 7 6" run round the cube the wrong way and would give a negative volume. Element 3 has
  // volume +1, so its nodes were put in order before they were stored.
  ASSERT_EQ(element_anzahl(), 4);
  EXPECT_NEAR(volumen(3), 1, 1e-6);
  EXPECT_NEAR(volumen(4), 1 / 6., 1e-6);
  EXPECT_EQ(propertytyp_lesen(elementproperty_lesen(3)), PROPERTY_SOLID);
}

// By clicks, the last node twice; and by numbers, the first one leading.
TEST_F(Netzerzeugung, KopplungenAusKnoten) {
  // For couplings the repeated click ends the list. "5, 5" has a leading node and nothing that
  // hangs on it, so it is refused, but node 5 stays picked: the clicks 4, 1, 1 then complete it to
  // a coupling of three nodes.
  const Spiel spiel =
      spielen([] { Pruefnetz().gitter(E_VIERECK4, 2, 1); },
              {"MI_ElementErzeugenKnoten", "CX_ElementknotenTyp = RBE2", "Klick Knoten 5", "Klick Knoten 5", "Klick Knoten 4",
               "Klick Knoten 1", "Klick Knoten 1", "CX_ElementknotenTyp = RBE3", "Bild kopplung", "CB_ElementknotenDrehung",
               "EY_Knotenauswahl = 6 1:4", "EY_Knotenauswahl = 99 1 2", "BT_MenuSpeichern"});
  EXPECT_EQ(spiel.meldungen,
            "Nachricht: es sind zu wenige Knoten fuer ein RBE2 ausgewahlt\n"
            "Nachricht: der erste angegebene Knoten existiert nicht\n");
  ASSERT_EQ(mpc_anzahl(), 2);
  const auto knoten = [](int mpc) {
    std::vector<int> k;
    // The list starts with the count of the numbers after it, and they come in pairs of a node and
    // its value. Nodes therefore stand at 1, 3, 5 and so on. With three nodes the count is 6 and
    // the loop reads 1, 3 and 5.
    for (int i = 1; i < mpcknoten_lesen(mpc)[0]; i += 2) k.push_back(mpcknoten_lesen(mpc)[i]);
    return k;
  };
  // The leading node stays in front, the others are sorted: clicked were 5, 4, 1.
  EXPECT_EQ(knoten(1), (std::vector{5, 1, 4}));
  EXPECT_EQ(knoten(2), (std::vector{6, 1, 2, 3, 4}));
  EXPECT_EQ(mpctyp_lesen(2), MPC_RBE3);
  // One bit per degree of freedom: 63 has all six, 7 just the three displacements. The box for
  // rotations is clicked between the two couplings, and it must change the second one without
  // touching the first.
  EXPECT_EQ(mpcfreiheitsgrad_lesen(1), 63);
  EXPECT_EQ(mpcfreiheitsgrad_lesen(2), 7);
  // Places 1 and 2 belong to the leading node 6, places 3 and 4 to node 1. Place 4 is thus the
  // weight of node 1, a float kept bit by bit in an integer, which has to be turned back before it
  // is compared.
  EXPECT_EQ(integer2float(mpcknoten_lesen(2)[4]), 1);
  EXPECT_TRUE(RBE_lesen());
}

// A bolt in its bore: one node, a whole face, save.
TEST_F(Netzerzeugung, KopplungMitEinerFlaeche) {
  // The first save comes too early, with the leading node alone. It is refused but must not clear
  // the pick, for the face that is clicked next has to be joined to node 5.
  const Spiel spiel = spielen([] { Pruefnetz().gitter(E_VIERECK8, 2, 1); },
                              {"MI_ElementErzeugenKnoten", "CX_ElementknotenTyp = RBE3", "Klick Knoten 5", "BT_MenuSpeichern",
                               "CX_Knotenauswahl1 = Kantenwinkel", "Klick Element 1", "BT_MenuSpeichern"});
  EXPECT_EQ(spiel.meldungen, "Nachricht: es sind zu wenige Knoten fuer ein RBE3 ausgewahlt\n");
  ASSERT_EQ(mpc_anzahl(), 1);
  // Two squares with eight nodes have 6 corners and 7 mid-side nodes. Node 5 leads and also lies
  // on the picked face, but it is counted once: 13 nodes with two numbers each are 26.
  EXPECT_EQ(mpcknoten_lesen(1)[0], 2 * 13);  // with all mid-side nodes
  EXPECT_EQ(mpcknoten_lesen(1)[1], 5);
}

// A coupling that is drawn and not finished stays the user's work when the box changes: from RBE2 to RBE3 it becomes one, and
// among elements it stays what it was.
TEST_F(Netzerzeugung, GezeichneteKopplungenBleiben) {
  // HOLM has to exist beforehand, because the last case chooses it from the list for its beam
  // instead of typing a new name.
  const auto netz = [] {
    Pruefnetz().gitter(E_VIERECK4, 2, 1);
    property_schreiben("HOLM", PROPERTY_BALKEN, 0);
  };
  // What is played after the coupling 5, 1, 2 has been drawn, and what must then be there: the
  // type of the coupling, its nodes and the elements of the model. The grid brings two elements,
  // so 3 means that a beam was added.
  const struct {
    std::vector<Handlung> danach;
    int typ, knoten, elemente;
  } faelle[] = {
      {{"CX_ElementknotenTyp = RBE3"}, MPC_RBE3, 3, 2},
      {{"CX_ElementknotenTyp = Masse"}, MPC_RBE2, 3, 2},
      {{"CX_ElementknotenTyp = Balken"}, MPC_RBE2, 3, 2},
      {{"CX_ElementknotenTyp = Balken", "CX_ElementknotenTyp = RBE2", "Klick Knoten 3", "Klick Knoten 4"}, MPC_RBE2, 5, 2},
      // finished by the first node of a beam, whatever is ticked or chosen then
      {{"CX_ElementknotenTyp = Balken", "CX_ElementknotenProperty = HOLM", "Klick Knoten 3", "Klick Knoten 6",
        "CX_ElementknotenTyp = RBE3", "CB_ElementknotenDrehung"},
       MPC_RBE2,
       3,
       3},
  };
  // The coupling is never ended by a repeated click. It is either still open when the save comes,
  // or closed by the first node of the beam. In the last case RBE3 and the box for rotations come
  // after that, so the type and the 63 must be those from before.
  for (const auto& f : faelle) {
    std::vector<Handlung> handlungen = {"MI_ElementErzeugenKnoten", "CX_ElementknotenTyp = RBE2", "Klick Knoten 5",
                                        "Klick Knoten 1", "Klick Knoten 2"};
    handlungen.insert(handlungen.end(), f.danach.begin(), f.danach.end());
    handlungen.push_back("BT_MenuSpeichern");
    EXPECT_EQ(spielen(netz, handlungen).meldungen, "");
    ASSERT_EQ(mpc_anzahl(), 1);
    EXPECT_EQ(mpctyp_lesen(1), f.typ);
    EXPECT_EQ(mpcfreiheitsgrad_lesen(1), 63);
    EXPECT_EQ(mpcknoten_lesen(1)[0], 2 * f.knoten);
    EXPECT_EQ(element_anzahl(), f.elemente);
  }
}

// Each use refuses what it can't work with and keeps the earlier picks.
TEST_F(Netzerzeugung, ElementeVerschiebenDrehenSpiegeln) {
  // Element 1 is picked again and again while something is missing, so that the messages follow
  // the order of the picks. The copies of the first use wait through all the refusals and are
  // saved together with the last one.
  const Spiel spiel =
      spielen([] { Pruefnetz().gitter(E_VIERECK4, 2, 1); }, {"MI_ElementErzeugenVerschieben",
                                                             "EY_Elementauswahl = 1",
                                                             "EY_ElementverschiebenVerschieben = 0 0 5",
                                                             "EY_ElementverschiebenWiederholung = 2",
                                                             "EY_Elementauswahl = A",
                                                             "CX_ElementverschiebenAuswahl = Elemente drehen",
                                                             "EY_Elementauswahl = 1",
                                                             "EY_ElementverschiebenStuetz = 0 0 0",
                                                             "EY_Elementauswahl = 1",
                                                             "CX_ElementverschiebenAuswahl = Elemente spiegeln",
                                                             "EY_Elementauswahl = 1",
                                                             "EY_ElementverschiebenSpiegeln = 0 0 0 5",
                                                             "EY_Elementauswahl = 1",
                                                             "CX_ElementverschiebenAuswahl = Koordinatentransformation",
                                                             "EY_Elementauswahl = 1",
                                                             "EY_ElementverschiebenXKoordinate = =1/$x",
                                                             "EY_ElementverschiebenYKoordinate = =$y",
                                                             "EY_ElementverschiebenZKoordinate = =$z+20",
                                                             "EY_Elementauswahl = 1",
                                                             "EY_Elementauswahl = 2",
                                                             "BT_MenuSpeichern"});
  // An empty mirror plane and one whose normal is typed as zeros have different texts. The last
  // message comes from the formula 1/$x, which has no value at x = 0, where element 1 has a side.
  // Element 2 reaches from x = 1 to 2 and passes.
  EXPECT_EQ(
      spiel.meldungen,
      "Nachricht: ein Verschiebungsvektor muss angegeben werden\n"
      "Nachricht: ein Stuetzpunkt der Drehachse muss angegeben werden\n"
      "Nachricht: der Richtungsvekter der Drehachse muss eine Komponente ungleich null besitzen\n"
      "Nachricht: mindestens einer der ersten drei Werte (Normale der Spiegelebene) der Normalform muss ungleich null sein\n"
      "Nachricht: die Normale der Spiegelebene (erste drei Werte der Normalform) muss einen Wert ungleich null besitzen\n"
      "Nachricht: fuer alle drei Koordinaten muss ein Wert vorgegeben werden\n"
      "Nachricht: ein analytischer Funktionsverlauf kann nicht ausgewertet werden\n");
  // Two squares, twice two shifted copies and one transformed copy. The repetition of 2 belongs to
  // the shift and does not double the transformation.
  ASSERT_EQ(element_anzahl(), 7);
  EXPECT_EQ(knoten_anzahl(), 6 + 2 * 6 + 4);
  // Element 6 is the second square of the second copy, so it was shifted by 2 * 5. Place 0 of a
  // node list is the count, the first node stands at 1.
  EXPECT_EQ(knotenort(elementknoten_lesen(6)[1]).z, 10);
  // Under 1/x the corners at x = 1 and 2 go to 1 and 0.5. Kept in the old order the square would
  // look down. With the order reversed, the corner from (2, 0) comes last and the normal still
  // points along +z.
  EXPECT_EQ(knotenort(elementknoten_lesen(7)[4]), (Vektor{0.5, 0, 20}));  // turned over: x runs backwards
}

TEST_F(Netzerzeugung, Extrudieren) {
  // The field for the height becomes the angle as soon as a solid of revolution is chosen. A
  // single layer of 270 degrees is refused like the axis through the element: its straight edges
  // join the two ends across the short way, which turns the solid inside out.
  const Spiel spiel = spielen([] { Pruefnetz().gitter(E_VIERECK4, 2, 1); }, {"MI_ElementErzeugenParallel",
                                                                             "EY_Elementauswahl = A",
                                                                             "EY_ElementparallelHoehe = 4",
                                                                             "EY_Elementauswahl = A",
                                                                             "CX_ElementparallelProperty = neue Property",
                                                                             "EY_ElementparallelProperty = BLOCK",
                                                                             "EY_ElementparallelSchichten = 2",
                                                                             "EY_Elementauswahl = A",
                                                                             "CX_ElementparallelAuswahl = Rotationsvolumen",
                                                                             "Bild extrudieren",
                                                                             "EY_ElementparallelHoehe = 90",
                                                                             "EY_ElementparallelStuetz = 0.5 0 0",
                                                                             "EY_ElementparallelAchse = 0 1 0",
                                                                             "CX_ElementparallelProperty = neue Property",
                                                                             "EY_ElementparallelProperty = BLOCK",
                                                                             "EY_Elementauswahl = 1",  // the axis runs through it
                                                                             "EY_ElementparallelHoehe = 270",
                                                                             "EY_ElementparallelSchichten = 1",
                                                                             "EY_Elementauswahl = 2",
                                                                             "EY_ElementparallelHoehe = 361",
                                                                             "EY_Elementauswahl = 2",
                                                                             "EY_ElementparallelHoehe = 90",
                                                                             "EY_Elementauswahl = 2",
                                                                             "CX_ElementparallelAuswahl = Parallelflaeche",
                                                                             "EY_Elementauswahl = 1",
                                                                             "EY_ElementparallelAbstand = -2",
                                                                             "EY_Elementauswahl = 1",
                                                                             "BT_MenuSpeichern"});
  EXPECT_EQ(spiel.meldungen,
            "Nachricht: es muss eine Gesamthoehe ungleich null angegeben werden\n"
            "Nachricht: es muss eine Property angegeben werden\n"
            "Nachricht: es wuerden verdrehte Elemente entstehen\n"
            "Nachricht: es wuerden verdrehte Elemente entstehen\n"
            "Nachricht: der Gesamtwinkel darf hoechstens 360 Grad betragen\n"
            "Nachricht: es muss ein Abstand ungleich null angegeben werden\n");
  // The squares, two layers on both of them, one layer of 90 degrees on element 2, and the
  // parallel face of element 1.
  ASSERT_EQ(element_anzahl(), 2 + 4 + 1 + 1);
  // BLOCK is typed as a new property in two uses, and both must end in the same one.
  EXPECT_EQ(property_anzahl(), 1);
  // The third corner of element 1 is (1, 1, 0). A negative distance goes against the normal, which
  // is +z here.
  EXPECT_EQ(knotenort(elementknoten_lesen(8)[3]), (Vektor{1, 1, -2}));
}

// This is a question, not a refusal. Without a "Ja" in the script the save does not happen and the
// picks stay. Two tests share the text.
constexpr char kein_platz[] = "Nachricht: wo die neuen Volumenelemente hinkommen, stehen schon andere. Trotzdem speichern?\n";

// Who makes a plate anew, and higher, has left the first one. Who looks again finds the picks as they were.
TEST_F(Netzerzeugung, NochEinmalExtrudiert) {
  // An action that is no text but a check. It runs between the actions of the script, so the model
  // can be looked at before later saves change it.
  const auto elemente = [](int anzahl) { return Handlung([=] { EXPECT_EQ(element_anzahl(), anzahl); }); };
  // Returns a builder and runs nothing yet. The number of the material decides whether the shells
  // count as load-bearing: 0 is none, 1 the first material, which the caller writes afterwards.
  const auto blech = [](int material) {
    return [=] {
      Pruefnetz netz;
      property_schreiben("BLECH", PROPERTY_SCHALE, material);
      netz.gitter(E_VIERECK4, 4, 1, 1);
    };
  };
  // The new plate of height 8 would stand where the one of height 4 is, so the first save leaves 4
  // + 4 elements. The undo takes back the second pick alone. Once it is picked again and "Ja" is
  // given, 4 shells times 2 layers are added. With height -8 the layers grow to the free side, and
  // the same number comes without a question.
  const std::vector<Handlung> handlungen = {
      "MI_ElementErzeugenParallel", "CX_ElementparallelProperty = neue Property", "EY_ElementparallelProperty = PLATTE",
      "EY_ElementparallelHoehe = 4", "EY_Elementauswahl = A", "BT_MenuSpeichern", elemente(4 + 4),
      // in two picks that become one
      "EY_ElementparallelHoehe = 8", "EY_ElementparallelSchichten = 2", "EY_Elementauswahl = 1:2", "EY_Elementauswahl = 3:4",
      "BT_MenuSpeichern", elemente(4 + 4), "BT_ElementauswahlUndo", "EY_Elementauswahl = 3:4", "Ja", "BT_MenuSpeichern",
      elemente(4 + 4 + 8), "EY_ElementparallelHoehe = -8", "EY_Elementauswahl = 1:4", "BT_MenuSpeichern", elemente(4 + 4 + 8 + 8),
      "BT_MenuVerlassen"};
  EXPECT_EQ(spielen(blech(0), handlungen).meldungen, kein_platz);
  const auto stahl = [=] {
    blech(1)();
    material_schreiben("STAHL");
  };
  // The hint about shells with a material is expected once, although the script extrudes the same
  // shells several times.
  EXPECT_EQ(spielen(stahl, handlungen).meldungen,
            "Nachricht: die extrudierten Flaechenelemente haben ein Material und tragen mit. Wo sie kein Blech sind, loescht sie "
            "\"Elemente loeschen\"\n" +
                std::string(kein_platz));
}

// A bar two long, and its copies.
TEST_F(Netzerzeugung, KopienInAnderenTeilen) {
  const auto stab = [] {
    Pruefnetz netz;
    for (int x = 0; x < 2; ++x) netz.element(E_HEXAEDER8, zelle(x, 0, 0));
  };
  const auto kopie = [](const char* vektor) { return std::string("EY_ElementverschiebenVerschieben = ") + vektor; };
  // The bar fills x from 0 to 2. A shift by 2 puts the copy right against it, and touching is
  // allowed. A shift by 3 would fill 3 to 5, where the first copy already has 3 to 4, so the
  // question comes and the count stays at 4. After the undo a shift by 4 finds free room.
  const Spiel spiel =
      spielen(stab, {"MI_ElementErzeugenVerschieben", kopie("2"), "EY_Elementauswahl = 1:2", "BT_MenuSpeichern", kopie("3"),
                     "EY_Elementauswahl = 1:2", "BT_MenuSpeichern", [] { EXPECT_EQ(element_anzahl(), 4); },
                     "BT_ElementauswahlUndo", kopie("4"), "EY_Elementauswahl = 1:2", "BT_MenuSpeichern",
                     [] { EXPECT_EQ(element_anzahl(), 6); }, "BT_MenuVerlassen"});
  EXPECT_EQ(spiel.meldungen, kein_platz);
}

// Squares turned about an axis that touches them nowhere, at an edge, at a corner or along a diagonal. Every inner face belongs
// to two solids: only the outer ones are free. A full turn has no ends, and no node stands on another.
TEST_F(Netzerzeugung, DrehkoerperAnDerAchse) {
  // The free faces are counted by hand. Two squares with an edge on the axis show two faces at
  // either end, which makes 4. In a layer the inner square has a top and a bottom and the outer
  // one also a rim, which makes 5. A square with a corner or its diagonal on the axis is cut into
  // two triangles, so its ends count double.
  const struct {
    const char* name;
    int spalten;
    std::string punkt, richtung;
    double radien;     // their squares, times the height
    int enden, freie;  // the latter in each layer
    // The largest angle that does not fill the same room twice. A square with its diagonal on the
    // axis has one half on either side, so after 180 degrees one half arrives where the other
    // began.
    int voll;
  } faelle[] = {{"away from the axis", 1, "-1 0 0", "0 1 0", 3, 2, 4, 360},
                {"an edge on the axis", 2, "0 0 0", "0 1 0", 4, 4, 5, 360},
                {"a corner on the axis", 2, "0 0 0", "1 -1 0", 3 * std::sqrt(2.), 6, 6, 360},
                {"a diagonal on the axis", 1, "0 0 0", "1 1 0", std::sqrt(2.) / 3, 4, 4, 180}};
  // Angle and layers are chosen together: both directions, a turn that is almost closed, and a
  // full turn with as few as three layers of 120 degrees.
  const struct { int grad, schichten; } drehungen[] = {{90, 9}, {-90, 9}, {180, 12}, {359, 8}, {360, 3}, {-360, 24}};
  for (const auto& f : faelle)
    for (const auto& [grad, schichten] : drehungen) {
      SCOPED_TRACE(f.name + (" " + std::to_string(grad)));
      einmal_spielen(DEUTSCH, [&] { Pruefnetz().gitter(E_VIERECK4, f.spalten, 1); },
                     {"MI_ElementErzeugenParallel", "CX_ElementparallelAuswahl = Rotationsvolumen",
                      "EY_ElementparallelHoehe = " + std::to_string(grad),
                      "EY_ElementparallelSchichten = " + std::to_string(schichten), "EY_ElementparallelStuetz = " + f.punkt,
                      "EY_ElementparallelAchse = " + f.richtung, "CX_ElementparallelProperty = neue Property",
                      "EY_ElementparallelProperty = RING", "EY_Elementauswahl = A", "BT_MenuSpeichern"});
      // Too large an angle must add nothing at all, not a part of the layers. It applies to the
      // diagonal at 359, 360 and -360 degrees.
      if (std::abs(grad) > f.voll) {
        EXPECT_EQ(element_anzahl(), f.spalten) << "the place would be filled twice";
        continue;
      }
      std::vector<int> neue;
      double summe = 0;
      for (int e = f.spalten + 1; e <= element_anzahl(); ++e) {
        neue.push_back(e);
        EXPECT_GT(volumen(e), 0);
        const std::span<const int> knoten = zaehlinhalt(elementknoten_lesen(e));
        // At the axis the lower and the upper node of a layer are the same one. The solid must
        // then be of a type with fewer corners, such as a wedge, and not a hexahedron that names a
        // node twice.
        EXPECT_EQ(std::set<int>(knoten.begin(), knoten.end()).size(), knoten.size()) << "a node stands twice";
        summe += volumen(e);
      }
      // Layers have flat sides, so a sector of angle w counts as sin(w) / 2 times the squared
      // radii, and not w / 2. Away from the axis, 90 degrees in 9 layers give 3 * 9 * sin(10
      // degrees) / 2 = 2.344, while the round body would have 2.356.
      EXPECT_NEAR(summe, f.radien * schichten * std::sin(std::abs(grad) * M_PI / 180 / schichten) / 2, 2e-5);
      // When the turn closes, the last layer has to use the nodes of the first. Then both ends
      // become inner faces and are no longer free.
      const int enden = std::abs(grad) == f.voll ? 0 : f.enden;
      // The list holds four numbers for a free face. A ring away from the axis with 9 layers has 2
      // + 4 * 9 = 38 free faces, which makes 152 numbers.
      EXPECT_EQ(std::ssize(freie_seiten_der_auswahl(neue)), 4 * (enden + f.freie * schichten));
      // Compares all pairs of nodes. A seam or an axis where nodes were doubled would not show in
      // the volume.
      for (int a = 1; a <= knoten_anzahl(); ++a)
        for (int b = 1; b < a; ++b) EXPECT_GT(laenge(knotenort(a) - knotenort(b)), 1e-4) << a << " stands on " << b;
    }
}

// The surface of a block of n x n x n cells, or its four sides along z alone, with normals that point outwards. `ort` gives the
// corners of the cells their places.
template <class Funktion>
void mantel(int n, bool deckel, bool dreiecke, Funktion ort) {
  Pruefnetz netz;
  // Sides 0 and 1 are the lids at the two ends of z, 2 and 3 stand across x, 4 and 5 across y.
  // Without lids the loop therefore begins at 2.
  for (int seite = deckel ? 0 : 2; seite < 6; ++seite)
    for (int i = 0; i < n * n; ++i) {
      std::vector<Ort> ecken;
      for (const auto& [a, b] : {std::pair{0, 0}, {1, 0}, {1, 1}, {0, 1}}) {
        // Cell i lies in column i % n and row i / n. `ende` is 0 for an even side and the full
        // length of the block for an odd one.
        const int u = zellenschritt * (i % n + a), v = zellenschritt * (i / n + b), ende = seite % 2 * n * zellenschritt;
        // The three places are the same cycle of axes shifted round. Going along u and then v
        // therefore gives a normal that points up the third axis in all three cases.
        ecken.push_back(seite < 2 ? Ort{u, v, ende} : seite < 4 ? Ort{ende, u, v} : Ort{v, ende, u});
      }
      // The odd sides lie at the far end and already look outwards. At the near end outwards is
      // the other direction, so the corners run backwards.
      if (seite % 2 == 0) std::ranges::reverse(ecken);
      if (!dreiecke) netz.element(E_VIERECK4, ecken);
      // In two of three cells the corners move on by one, and the diagonal goes the other way. The
      // number of triangles that meet at a node then varies, and a layer must not lean towards the
      // side that has more of them.
      if (dreiecke && i % 3) std::ranges::rotate(ecken, ecken.begin() + 1);
      if (dreiecke) netz.element(E_DREIECK3, ecken), netz.element(E_DREIECK3, {ecken[2], ecken[3], ecken[0]});
    }
  // The mesh is built on the integer places first, because that is where neighbouring cells find
  // their common corners. Afterwards the places are scaled to 0 to 1 and given to `ort`, which
  // makes the real shape.
  for (int k = 1; k <= knoten_anzahl(); ++k) ablegen(ort(1. / n * knotenort(k)), knotenkoordinaten(k));
}

// The layer is as thick as one has typed it, also along edges and at corners.
TEST_F(Netzerzeugung, ParallelvolumenIstUeberallGleichDick) {
  // The lambdas below go into plain function pointers, so they must not capture anything. They can
  // read these values because they are constexpr and used by value.
  constexpr double a = 40, l = 200, schraeg = 60 * M_PI / 180, r = 20;
  const auto quader = [](const Vektor& p) { return Vektor{a * p.x, a * p.y, l * p.z}; };
  // The sides lean by 60 degrees. The width along x is divided by sin(60 degrees), so that the
  // distance square to the slanted sides is again a. That is why the expected volume has a + 2t in
  // both directions, divided by the same sine.
  const auto spat = [](const Vektor& p) {
    return Vektor{a / std::sin(schraeg) * (p.x + std::cos(schraeg) * p.y), a * p.y, l * p.z};
  };
  const auto zylinder = [](const Vektor& p) {
    const Vektor q{p.x - 0.5, p.y - 0.5, p.z};  // each side becomes a quarter
    const bool quer = std::abs(q.y) > std::abs(q.x);
    // Within a side the ratio of the two coordinates runs from -1 to 1, and with it the angle by
    // 45 degrees either way. A negative radius carries the point to the opposite quarter, so two
    // formulas do for four sides. The middle of the square would divide by zero, but a tube
    // without lids has no node there.
    const double winkel = M_PI / 4 * (quer ? 2 - q.x / q.y : q.y / q.x), radius = (quer ? q.y : q.x) < 0 ? -r : r;
    return Vektor{radius * std::cos(winkel), radius * std::sin(winkel), l * p.z};
  };
  const struct {
    const char* name;
    int zellen;
    bool deckel;
    Vektor (*ort)(const Vektor&);
    // The volume of the body when its surface is moved outwards by `weiter`. Without lids the
    // length l does not grow, with lids it grows at both ends.
    double (*inhalt)(double weiter);
    double genau;
  } faelle[] = {
      {"square tube", 4, false, quader, [](double t) { return (a + 2 * t) * (a + 2 * t) * l; }, 1e-5},
      {"box", 4, true, quader, [](double t) { return (a + 2 * t) * (a + 2 * t) * (l + 2 * t); }, 1e-5},
      {"oblique box", 4, true, spat, [](double t) { return (a + 2 * t) * (a + 2 * t) / std::sin(schraeg) * (l + 2 * t); }, 1e-5},
      {"cylinder", 8, false, zylinder, [](double t) { return M_PI * (r + t) * (r + t) * l; }, 0.01},
  };
  // Two layers give two solids per shell, so with the shells there are three times as many
  // elements. For the square tube, 4 outwards must give (48 * 48 - 40 * 40) * 200 = 140800 and 4
  // inwards (40 * 40 - 32 * 32) * 200 = 115200. The cylinder may differ by one percent, since 32
  // flat cells stand for its circle.
  for (const auto& f : faelle)
    for (const bool dreiecke : {false, true})
      for (const int hoehe : {4, -4}) {
        SCOPED_TRACE(f.name + std::string(dreiecke ? ", triangles " : " ") + std::to_string(hoehe));
        int schalen = 0;
        einmal_spielen(DEUTSCH, [&] { mantel(f.zellen, f.deckel, dreiecke, f.ort), schalen = element_anzahl(); },
                       {"MI_ElementErzeugenParallel", "EY_ElementparallelHoehe = " + std::to_string(hoehe),
                        "EY_ElementparallelSchichten = 2", "CX_ElementparallelProperty = neue Property",
                        "EY_ElementparallelProperty = WAND", "EY_Elementauswahl = A", "BT_MenuSpeichern"});
        ASSERT_EQ(element_anzahl(), 3 * schalen);
        double summe = 0;
        for (int e = schalen + 1; e <= element_anzahl(); ++e) summe += volumen(e);
        const double erwartet = std::abs(f.inhalt(hoehe) - f.inhalt(0));
        EXPECT_NEAR(summe, erwartet, f.genau * erwartet);
      }
}

// A shell that lies the other way round has its layer on the other side: flat or at a bend, that is no body.
TEST_F(Netzerzeugung, ParallelvolumenBrauchtEineSeite) {
  for (const bool geknickt : {false, true}) {
    const Spiel spiel = spielen(
        [&] {
          Pruefnetz netz;
          netz.gitter(E_VIERECK4, 2, 1);
          // Lifts the two nodes at the far edge and leaves the middle edge where it is, so that
          // the second square rises from it.
          if (geknickt) knotenkoordinaten(netz.ecke(2, 0))[2] = knotenkoordinaten(netz.ecke(2, 1))[2] = 1;
          // Turns the second shell over. At the common edge the two normals now point to opposite
          // sides, and there is no single direction in which the nodes could move.
          elementknoten_spiegeln(E_VIERECK4, elementknoten_lesen(2));
        },
        {"MI_ElementErzeugenParallel", "EY_ElementparallelHoehe = 1", "CX_ElementparallelProperty = neue Property",
         "EY_ElementparallelProperty = WAND", "EY_Elementauswahl = A", "CX_ElementparallelAuswahl = Parallelflaeche",
         "EY_ElementparallelAbstand = 1", "EY_Elementauswahl = A", "EY_Elementauswahl = 2", "BT_MenuSpeichern"});
    constexpr char meldung[] =
        "Nachricht: Normalen benachbarter Schalen heben sich auf: \"Orientierung angleichen\" wendet die verkehrten\n";
    // Once for the parallel volume and once for the parallel face. Shell 2 picked alone has no
    // neighbour that contradicts it, so it is accepted and is the third element.
    EXPECT_EQ(spiel.meldungen, std::string(meldung) + meldung);
    EXPECT_EQ(element_anzahl(), 3);
  }
}

// Whichever way the shell looks and the height points.
TEST_F(Netzerzeugung, SchichtenHabenPositivesVolumen) {
  for (const bool umgedreht : {false, true})
    for (const std::string hoehe : {"3", "-3"}) {
      const auto schalen = [&] {
        Pruefnetz netz;
        netz.gitter(E_VIERECK4, 2, 1);
        // The grid places corners in steps of 4, so x = 8 is its right edge. The triangle shares
        // two nodes there and brings one new: 7 nodes and an area of 2.5.
        netz.element(E_DREIECK3, {{8, 0, 0}, {12, 0, 0}, {8, 4, 0}});
        if (umgedreht)
          for (int e = 1; e <= 3; ++e) elementknoten_spiegeln(elementtyp_lesen(e), elementknoten_lesen(e));
      };
      einmal_spielen(DEUTSCH, schalen,
                     {"MI_ElementErzeugenParallel", "EY_ElementparallelHoehe = " + hoehe, "EY_ElementparallelSchichten = 3",
                      "CX_ElementparallelProperty = neue Property", "EY_ElementparallelProperty = BLOCK", "EY_Elementauswahl = A",
                      "BT_MenuSpeichern"});
      ASSERT_EQ(element_anzahl(), 3 + 9);
      // Shells and solids that touch share their nodes: the 7 of the sheet and 7 more for each of
      // the three layers.
      EXPECT_EQ(knoten_anzahl(), 7 + 3 * 7);
      double summe = 0;
      for (int e = 4; e <= element_anzahl(); ++e) {
        EXPECT_GT(volumen(e), 0);
        summe += volumen(e);
      }
      // An area of 2.5 times a height of 3. The check on the single volumes above keeps an
      // inverted solid from hiding in the sum.
      EXPECT_NEAR(summe, 7.5, 1e-5);
    }
}

// A copy in the mirror and by the same formula: solids stay right, the normals of shells are the mirror image.
TEST_F(Netzerzeugung, GespiegelteKopienAllerTypen) {
  for (const Elementgestalt& gestalt : elementgestalten) {
    if (gestalt.dimension < 2) continue;
    SCOPED_TRACE(gestalt.name);
    // Both copies are mirrored, one at the plane x = 0 and one by x' = -x - 2, which has to be
    // recognised from the result of the formula. The entry for z does without the second equals
    // sign and is accepted as well.
    einmal_spielen(DEUTSCH, [&] { Pruefnetz().element(gestalt.typ, einzelecken(gestalt.typ)); },
                   {"MI_ElementErzeugenVerschieben", "CX_ElementverschiebenAuswahl = Elemente spiegeln",
                    "EY_ElementverschiebenSpiegeln = 1 0 0 0", "EY_Elementauswahl = 1",
                    "CX_ElementverschiebenAuswahl = Koordinatentransformation", "EY_ElementverschiebenXKoordinate = =-$x-2",
                    "EY_ElementverschiebenYKoordinate = =$y", "EY_ElementverschiebenZKoordinate = $z", "EY_Elementauswahl = 1",
                    "BT_MenuSpeichern"});
    ASSERT_EQ(element_anzahl(), 3);
    for (const int kopie : {2, 3}) {
      EXPECT_EQ(elementtyp_lesen(kopie), gestalt.typ);
      EXPECT_NEAR(volumen(kopie), volumen(1), 1e-6);
      float alt[3], neu[3];
      elementnormale(1, alt);
      elementnormale(kopie, neu);
      EXPECT_TRUE(gestalt.dimension == 3 || vektor(neu) == vektor(alt)) << "the mirror image of (0, 0, 1) is the same";
      // When the order of the corners is reversed, the mid-side nodes have to be sorted along with
      // them. If they were merely copied in the old order, they would sit in the middle of a wrong
      // edge.
      for (const auto& [mitte, a, b] : kantenmitten(gestalt.typ)) {
        const int* k = elementknoten_lesen(kopie);
        EXPECT_LT(laenge(knotenort(k[mitte]) - 0.5 * (knotenort(k[a]) + knotenort(k[b]))), 1e-6);
      }
    }
  }
}

// A second mesh in the place of the first one can't be seen. The last step of a full turn may get there.
TEST_F(Netzerzeugung, KopienAufDemOriginal) {
  // A shift by zero, a turn by 360 degrees and the formulas x, y, z put the whole copy onto the
  // original and are refused. Four steps of 90 degrees also end there, but the other three go
  // elsewhere, so all eight copies are kept.
  const Spiel spiel =
      spielen([] { Pruefnetz().gitter(E_VIERECK4, 2, 1); },
              {"MI_ElementErzeugenVerschieben", "EY_ElementverschiebenVerschieben = 0 0", "EY_Elementauswahl = A",
               "CX_ElementverschiebenAuswahl = Elemente drehen", "EY_ElementverschiebenStuetz = 0 0 0",
               "EY_ElementverschiebenAchse = 0 0 1", "EY_ElementverschiebenWinkel = 360", "EY_Elementauswahl = A",
               "EY_ElementverschiebenWinkel = 90", "EY_ElementverschiebenWiederholung = 4", "EY_Elementauswahl = A",
               "CX_ElementverschiebenAuswahl = Koordinatentransformation", "EY_ElementverschiebenXKoordinate = =$x",
               "EY_ElementverschiebenYKoordinate = =$y", "EY_ElementverschiebenZKoordinate = =$z", "EY_Elementauswahl = A",
               "BT_MenuSpeichern", [] { EXPECT_EQ(element_anzahl(), 2 + 4 * 2); }});
  std::string erwartet;
  for (int i = 0; i < 3; ++i) erwartet += "Nachricht: die Kopie wuerde auf dem Original liegen\n";
  EXPECT_EQ(spiel.meldungen, erwartet);
}

// Fibres along x stay there when their part is turned. A sheet that has no material yet has none.
TEST_F(Netzerzeugung, KopienMitFasernBrauchenEineProperty) {
  constexpr int keines = 0, cfk = 1, lagen = -1;
  const auto netz = [](int material) {
    Pruefnetz().gitter(E_VIERECK4, 1, 1);
    // The first number counts the ones after it, and the floats are stored bit by bit as integers.
    // The 9 against the 1 makes the material differ between its two directions.
    const int lamina[] = {
        7, LAMINA, float2integer(9), float2integer(1), float2integer(0.3f), float2integer(1), float2integer(1), float2integer(1)};
    material_schreiben("CFK");
    materialwerte_schreiben(MATERIAL_ELASTIZITAET, lamina);
    elementproperty_aendern(1, property_schreiben("ARM", PROPERTY_SCHALE, material));
  };
  const std::vector<Handlung> schieben = {"MI_ElementErzeugenVerschieben", "EY_ElementverschiebenVerschieben = 0 0 5",
                                          "EY_Elementauswahl = A"},
                              drehen = {"MI_ElementErzeugenVerschieben",       "CX_ElementverschiebenAuswahl = Elemente drehen",
                                        "EY_ElementverschiebenStuetz = 0 0 0", "EY_ElementverschiebenAchse = 0 0 1",
                                        "EY_ElementverschiebenWinkel = 90",    "EY_Elementauswahl = A"};
  // No save is played, so the message must already come with the pick. Moving keeps the directions
  // and is silent for all three values. Turning is silent just for 0, the property without a
  // material.
  for (const int material : {keines, cfk, lagen}) {
    EXPECT_EQ(spielen([&] { netz(material); }, schieben).meldungen, "");
    EXPECT_EQ(
        spielen([&] { netz(material); }, drehen).meldungen,
        material ? "Nachricht: die Materialrichtungen drehen sich nicht mit: die Kopien brauchen eine eigene Property\n" : "")
        << material;
  }
}

// A column is stiffer along x than along y. Turned by 90 degrees it is not any more, after a half turn and in a mirror it is.
// That the copies have no supports was said before, and keeps nothing back.
TEST_F(Netzerzeugung, KopienVonBalken) {
  // The column stands at the origin along z and is held at its foot. The support is there so that
  // the copies have something to lose and the first message really comes.
  const auto netz = [](float i12) {
    return [=] {
      Pruefnetz().element(E_BALKEN, {{0, 0, 0}, {0, 0, 8}});
      elementproperty_aendern(1, property_schreiben("STIEL", PROPERTY_BALKEN, 0));
      const int f = QUERSCHNITT_ALLGEMEIN;
      const int werte[] = {
          9, f, float2integer(1), float2integer(2), float2integer(i12), float2integer(5), float2integer(1), float2integer(1),
          0, 0};
      propertywerte_schreiben(werte);
      const int lager[] = {5, R_VERSCHIEBUNG, 1, 7, 0, 0};
      randbedingungen_schreiben(lager);
    };
  };
  const std::vector<Handlung> schieben = {"MI_ElementErzeugenVerschieben", "EY_ElementverschiebenVerschieben = 0 5",
                                          "EY_Elementauswahl = 1"};
  // The axis stands off at x = 9, and so does the mirror below. Through the column itself, half a
  // turn about z or the mirror would put the copy onto the original, and that is refused for
  // another reason.
  const auto drehen = [](const char* achse, const char* winkel) -> std::vector<Handlung> {
    return {"CX_ElementverschiebenAuswahl = Elemente drehen", "EY_ElementverschiebenStuetz = 9 0 0",
            std::string("EY_ElementverschiebenAchse = ") + achse, std::string("EY_ElementverschiebenWinkel = ") + winkel,
            "EY_Elementauswahl = 1"};
  };
  const std::vector<Handlung> spiegeln = {"CX_ElementverschiebenAuswahl = Elemente spiegeln",
                                          "EY_ElementverschiebenSpiegeln = 1 0 0 9", "EY_Elementauswahl = 1"};
  // With i12 = 0 the section is the same after half a turn and in a mirror, but not after a
  // quarter turn about its own axis. About x the stiff direction stays along x, about y it is
  // carried away to z. A mixed value i12 survives half a turn, while a mirror changes its sign, so
  // there the copy needs its own property.
  const struct {
    float i12;
    std::vector<Handlung> kopieren;
    bool verliert;
  } faelle[] = {{0, drehen("0 0 1", "90"), true},
                {0, drehen("0 0 1", "180"), false},
                {0, drehen("1 0 0", "90"), false},
                {0, drehen("0 1 0", "90"), true},
                {0, spiegeln, false},
                {1, spiegeln, true},
                {1, drehen("0 0 1", "180"), false}};
  for (const auto& f : faelle) {
    std::vector<Handlung> alle = schieben;
    alle.insert(alle.end(), f.kopieren.begin(), f.kopieren.end());
    // The shift comes first and uses up the message about supports. The turn or mirror that
    // follows must not say it again and must still give the one about directions.
    EXPECT_EQ(
        einmal_spielen(DEUTSCH, netz(f.i12), alle).meldungen,
        std::string("Nachricht: die Kopien haben weder Lasten noch Lagerungen noch Kontakte\n") +
            (f.verliert ? "Nachricht: die Materialrichtungen drehen sich nicht mit: die Kopien brauchen eine eigene Property\n"
                        : ""))
        << &f - faelle;
  }
}

// What is picked one after the other is one piece, as if it had been picked at once: solids on a sheet, its parallel, its copies.
// Other elements at the same place have nodes of their own.
TEST_F(Netzerzeugung, MehrereAuswahlenSindEinStueck) {
  const auto netz = [] {
    Pruefnetz blech;
    blech.gitter(E_VIERECK4, 3, 2);
    // Forgets which places already have nodes. The next element therefore gets four new ones,
    // although it lies exactly on the third square: 12 + 4 = 16 nodes.
    blech.orte.clear();
    blech.element(E_VIERECK4, zelle(2, 0, 0));
  };
  const std::vector<Handlung> dialoge[] = {
      {"MI_ElementErzeugenParallel", "CX_ElementparallelAuswahl = Parallelvolumen", "CX_ElementparallelProperty = neue Property",
       "EY_ElementparallelProperty = KLOTZ", "EY_ElementparallelHoehe = 3", "EY_ElementparallelSchichten = 2"},
      {"MI_ElementErzeugenParallel", "CX_ElementparallelAuswahl = Parallelflaeche", "EY_ElementparallelAbstand = 0,3"},
      {"MI_ElementErzeugenVerschieben", "CX_ElementverschiebenAuswahl = Elemente verschieben",
       "EY_ElementverschiebenVerschieben = 0.1 0.2 7", "EY_ElementverschiebenWiederholung = 2"}};
  for (const std::vector<Handlung>& dialog : dialoge)
    for (const std::vector<std::string>& auswahlen :
         {std::vector<std::string>{"1:6"}, {"1:3", "4:6"}, {"1", "3", "5", "2", "4", "6"}}) {
      std::vector<Handlung> alle = dialog;
      for (const std::string& elemente : auswahlen) alle.push_back("EY_Elementauswahl = " + elemente);
      alle.insert(alle.end(), {"EY_Elementauswahl = 7", "BT_MenuSpeichern", "BT_MenuVerlassen"});
      einmal_spielen(DEUTSCH, netz, alle);
      // The parallel face makes one copy, the other two dialogs make two.
      const int lagen = &dialog == &dialoge[1] ? 1 : 2;
      EXPECT_EQ(element_anzahl(), 7 + 7 * lagen);
      // If the picks did not share nodes, the count would grow with the number of picks. It must
      // be the same for one, two and six.
      EXPECT_EQ(knoten_anzahl(), 16 + 16 * lagen) << auswahlen.size();
      EXPECT_TRUE(zaehler_stimmen());
    }
}

// Round a bend each element alone would go its own way. One that is picked twice comes once.
TEST_F(Netzerzeugung, EinzelnGewaehltesGehtGemeinsamUmDieEcke) {
  const auto winkel = [] {
    Pruefnetz netz;
    netz.gitter(E_VIERECK4, 2, 1);
    // Nodes 5 and 6 are the free edge of the second square. Lowered to x = 1.5 and lifted to z =
    // 0.8 they make a bend at the edge that both squares share.
    for (const int k : {5, 6}) ablegen({1.5, knotenort(k).y, 0.8}, knotenkoordinaten(k));
  };
  const auto extrudieren = [&](const std::vector<Handlung>& auswahl) {
    std::vector<Handlung> alle = {"MI_ElementErzeugenParallel",
                                  "CX_ElementparallelAuswahl = Parallelvolumen",
                                  "CX_ElementparallelProperty = neue Property",
                                  "EY_ElementparallelProperty = KLOTZ",
                                  "EY_ElementparallelHoehe = 0,3",
                                  "EY_ElementparallelSchichten = 2"};
    alle.insert(alle.end(), auswahl.begin(), auswahl.end());
    alle.insert(alle.end(), {"BT_MenuSpeichern", "BT_MenuVerlassen"});
    return einmal_spielen(DEUTSCH, winkel, alle).modell;
  };
  // At the bend a node moves in a direction that depends on both shells, so a first pick has to be
  // worked out again when its neighbour is added. The whole models are compared, which means that
  // the numbering may not depend on the order of the picks either.
  const std::vector<int> auf_einmal = extrudieren({"EY_Elementauswahl = 1 2"});
  EXPECT_EQ(element_anzahl(), 6);
  EXPECT_EQ(extrudieren({"EY_Elementauswahl = 2", "EY_Elementauswahl = 1"}), auf_einmal);
  EXPECT_EQ(extrudieren({"EY_Elementauswahl = 1", "EY_Elementauswahl = 1 2"}), auf_einmal);
}

// What the original has is said once, and not of parts without anything.
TEST_F(Netzerzeugung, KopienOhneLasten) {
  const auto netz = [] {
    // The load sits on node 1, which belongs to element 1 alone. So the copies of 2 and 3 lose
    // nothing and stay silent, while picking 1 and then everything still gives the message once.
    Pruefnetz().gitter(E_VIERECK4, 3, 1);
    const int last[] = {5, R_PUNKTLAST, 1, 3, 0, float2integer(1)};
    randbedingungen_schreiben(last);
  };
  const std::vector<Handlung> anfang = {"MI_ElementErzeugenVerschieben", "EY_ElementverschiebenVerschieben = 0 0 5"};
  std::vector<Handlung> mit = anfang, ohne = anfang;
  mit.insert(mit.end(), {"EY_Elementauswahl = 1", "EY_Elementauswahl = A"});
  ohne.insert(ohne.end(), {"EY_Elementauswahl = 2 3"});
  EXPECT_EQ(spielen(netz, mit).meldungen, "Nachricht: die Kopien haben weder Lasten noch Lagerungen noch Kontakte\n");
  EXPECT_EQ(spielen(netz, ohne).meldungen, "");
  const auto kontakt = [] {
    Pruefnetz().gitter(E_VIERECK4, 3, 1);
    // The contact names two sets and no nodes. Nodes 1 and 4 are both in element 1, and the way to
    // them leads through the sets.
    for (const int k : {1, 4}) knotenset_schreiben(k == 1 ? "A" : "B"), knotensetknoten_schreiben(k);
    const int satz[] = {8, R_KONTAKT, 1, 2, 0, 0, 1, 0, 0};
    randbedingungen_schreiben(satz);
  };
  EXPECT_NE(spielen(kontakt, mit).meldungen, "");
}

// Formulas see all digits of a coordinate. Copies share their nodes among themselves, and couplings come along.
TEST_F(Netzerzeugung, KopienMitKopplungen) {
  const auto netz = [] {
    Pruefnetz().gitter(E_VIERECK4, 2, 1);
    // Thirds of a thousandth have no short decimal form. A coordinate that went through a text
    // with few digits on its way into the formula would come back changed.
    for (int k = 1; k <= knoten_anzahl(); ++k) knotenkoordinaten(k)[0] = 0.001f / 3 * static_cast<float>(k);
    // A coupling of the nodes 1 and 2 with the three displacements. The 9 is the length of the
    // whole record, the 4 counts the numbers of the two pairs at its end.
    const int rbe2[] = {MPC_RBE2, 7, 0, 9, 4, 1, 0, 2, 0};
    mpcshow_setzen(mpc_schreiben(rbe2), 1);
  };
  spielen(netz,
          {"MI_ElementErzeugenVerschieben", "EY_ElementverschiebenVerschieben = 10", "EY_ElementverschiebenWiederholung = 3",
           "EY_Elementauswahl = A", "BT_MenuSpeichern", "CX_ElementverschiebenAuswahl = Koordinatentransformation",
           "EY_ElementverschiebenXKoordinate = =2*$x", "EY_ElementverschiebenYKoordinate = =$y",
           "EY_ElementverschiebenZKoordinate = =$z", "EY_Elementauswahl = 1 2", "BT_MenuSpeichern",
           "EY_ElementverschiebenXKoordinate = =$x/2", "EY_Elementauswahl = 19 20", "BT_MenuSpeichern"});
  EXPECT_EQ(element_anzahl(), 2 + 3 * 2 + 2 + 2);
  // The original and the three shifted copies, picked with "A". The two copies by formula are
  // picked by element numbers and add no coupling.
  ASSERT_EQ(mpc_anzahl(), 4);
  EXPECT_EQ(mpcfreiheitsgrad_lesen(4), 7);
  // The fourth coupling must hang on the nodes of the third copy, 3 * 10 further on, and not on
  // those of the original.
  EXPECT_NEAR(knotenort(mpcknoten_lesen(4)[1]).x, 30 + knotenort(1).x, 1e-5);
  // Six nodes for the original and for each of the five copies, so the two squares share their
  // edge in the copies too.
  ASSERT_EQ(knoten_anzahl(), 6 * 6);
  // The last copy halves what the one before had doubled. Both steps are exact in binary floats,
  // so the places must be equal to the last bit.
  for (int k = 1; k <= 6; ++k) EXPECT_EQ(knotenort(k + 30), knotenort(k));
}

// A skin looks outwards: a pressure on it presses, and layers grow away from the body.
TEST_F(Netzerzeugung, HaeuteAllerTypen) {
  for (const Elementgestalt& gestalt : elementgestalten) {
    if (gestalt.dimension < 3) continue;
    SCOPED_TRACE(gestalt.name);
    einmal_spielen(DEUTSCH, [&] { Pruefnetz().element(gestalt.typ, einzelecken(gestalt.typ)); },
                   {"MI_ElementErzeugenOberflaechen", "CX_ElementoberflaechenProperty = neue Property",
                    "EY_ElementoberflaechenProperty = HAUT", "EY_Elementauswahl = 1", "BT_MenuSpeichern"});
    // For shells that close round a body, these values add up to the volume inside, provided that
    // the normals point outwards. A face that looks inwards would spoil the sum, so this one
    // number checks direction and completeness together.
    double huelle = 0;
    for (int e = 2; e <= element_anzahl(); ++e) huelle += volumen(e);
    EXPECT_GT(huelle, 0);
    EXPECT_NEAR(huelle, volumen(1), 1e-6);
  }
}

// A closed skin on 27 cells, an outline around nine squares, a pyramid on one.
TEST_F(Netzerzeugung, ElementraenderUndPyramiden) {
  const std::string property = "CX_ElementoberflaechenProperty = neue Property";
  // The block has 6 * 9 = 54 outer squares. Their sum is 27, the volume inside, and not their area
  // of 54. The faces between the cells must not get a skin.
  spielen([] { Pruefnetz().wuerfel(E_HEXAEDER8, 3); },
          {"MI_ElementErzeugenOberflaechen", property, "EY_ElementoberflaechenProperty = HAUT", "EY_Elementauswahl = A",
           "BT_MenuSpeichern", "BT_MenuVerlassen", [] {
             ASSERT_EQ(element_anzahl(), 27 + 54);
             double huelle = 0;
             for (int e = 28; e <= element_anzahl(); ++e) huelle += volumen(e);
             EXPECT_NEAR(huelle, 27, 1e-5);
           }});
  // The outline has 4 * 3 = 12 edges and becomes bars with the numbers 10 to 21. The first pick
  // for the pyramid comes without a height and is refused, the second makes element 22.
  const Spiel spiel = spielen(
      [] { Pruefnetz().gitter(E_VIERECK4, 3, 3); },
      {"MI_ElementErzeugenOberflaechen", "CX_ElementoberflaechenAuswahl = Flaechenumrandung", property,
       "EY_ElementoberflaechenProperty = SAUM", "EY_Elementauswahl = A", "BT_MenuSpeichern", "BT_MenuVerlassen",
       "MI_ElementErzeugenPyramiden", "EY_Elementauswahl = 5", "CX_ElementpyramidenProperty = neue Property",
       "EY_ElementpyramidenProperty = SPITZE", "EY_ElementpyramidenHoehe = 2", "EY_Elementauswahl = 5", "BT_MenuSpeichern"});
  EXPECT_EQ(spiel.meldungen, "Nachricht: es muss eine Pyramidenhoehe angegeben werden\n");
  ASSERT_EQ(element_anzahl(), 9 + 12 + 1);
  EXPECT_EQ(elementtyp_lesen(21), E_STAB);
  EXPECT_NEAR(volumen(22), 2 / 3., 1e-6);
  // The fifth node is the tip. It stands 2 above the middle of square 5, the centre of the grid.
  EXPECT_EQ(knotenort(elementknoten_lesen(22)[5]), (Vektor{1.5, 1.5, 2}));
}

// Ten elements are cut out of the middle of the cantilever. One is set in by hand, the others are its copies; then the nodes are
// merged. The end sinks as before, and by the bending of the ten new ones: ccx says so too.
TEST_F(Netzerzeugung, ReparierterKragarm) {
  const auto kragarm = [] {
    parameter_schreiben(P_PREPOST, 1);
    EXPECT_EQ(eingabedatei_lesen(std::string(KORVEX_QUELLE) + "/examples/kragarm.inp"), 0);
  };
  // Ten elements go and ten come back: one by hand, one copy beside it in y, two more in x, and
  // then the pair three times in z, 1 + 1 + 2 + 6. The last two uses both start from 3909 and 3910
  // and wait together for one save. Copies have nodes of their own, so without merging the new
  // part would not hold to the rest of the beam.
  spielen(kragarm, {"MI_ElementLoeschen",
                    "EY_Elementauswahl = 2001:2008 2101 2102",
                    "BT_MenuSpeichern",
                    "BT_MenuVerlassen",
                    "MI_ElementErzeugenKnoten",
                    "CX_ElementknotenTyp = Volumenelement",
                    "CX_ElementknotenProperty = KRAGARM",
                    "EY_ElementknotenKnoten = 2001 2101 2102 2002 2004 2104 2105 2005",
                    "BT_MenuSpeichern",
                    "BT_MenuVerlassen",
                    "MI_ElementErzeugenVerschieben",
                    "EY_ElementverschiebenVerschieben = 0 5 0",
                    "EY_Elementauswahl = 3909",
                    "BT_MenuSpeichern",
                    "EY_ElementverschiebenVerschieben = 2.5 0 0",
                    "EY_Elementauswahl = 3909 3910",
                    "EY_ElementverschiebenVerschieben = 0 0 2.5",
                    "EY_ElementverschiebenWiederholung = 3",
                    "EY_Elementauswahl = 3909 3910",
                    "BT_MenuSpeichern",
                    "BT_MenuVerlassen",
                    "MI_KnotenVerschmelzen",
                    "BT_KnotenverschmelzenSuchradius",
                    "EY_Knotenauswahl = A",
                    "BT_MenuSpeichern",
                    "BT_MenuVerlassen"});
  // Element and node counts show that the gap is filled and that no doubled node is left over.
  EXPECT_EQ(element_anzahl(), 320);
  EXPECT_EQ(knoten_anzahl(), 615);
  Lauf lauf;
  const std::string stamm = (lauf.ordner / "teil").string();
  ausgabegroessen_markieren(1);
  // The calls have different values for success: reading and running give 0, writing gives 1.
  ASSERT_EQ(ausgabedatei_schreiben(stamm + ".inp"), 1);
  // The program takes writable character pointers as main does, so the strings are kept in an
  // array that is not const and outlives the call.
  std::string argumente[] = {"KORVEX", "INPUT=" + stamm + ".inp"};
  char* zeiger[] = {argumente[0].data(), argumente[1].data()};
  ASSERT_EQ(programm_starten(2, zeiger), 0);
  bof_bloecke_lesen(stamm + ".bof", lauf.bloecke);
  EXPECT_NEAR(lauf.werte(231)[4008][2], -0.10973, 2e-5);
}

}  // namespace
}  // namespace korvex
