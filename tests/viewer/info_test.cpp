// Dialogs that tell about the model and leave it as it is: the player sees to that after every Cancel, and that Undo takes
// back a pick.
#include "elements/materialwerte.h"
#include "model/material.h"
#include "model/mpc.h"
#include "model/pruefnetz.h"
#include "model/property.h"
#include "toolkit/textfeld.h"
#include "viewer/spieler.h"
#include "viewer/wertanzeige.h"

namespace korvex {
namespace {

// Adds readers for text boxes and entry fields to the player. liste and feld do not check at once:
// they return a step that compares when the player reaches it, so they can stand between the
// inputs of a script.
struct Info : Spieler {
  static std::string zeilen(Text textbox) {
    std::string text;
    // Lines count from 1. Each gets a line break, also the last, so an empty box gives an empty
    // string.
    for (int i = 1; i <= kwTextbox_Zeilenanzahl(textbox); ++i) {
      char zeile[kwtextpuffer];
      kwTextbox_Zeile_lesen(textbox, i, zeile);
      text += std::string(zeile) + "\n";
    }
    return text;
  }
  static Handlung liste(Text textbox, const std::string& erwartet) {
    // The step runs later than this call, so it keeps its own copy of the expected text; a
    // reference could outlive a temporary string.
    return [=] { EXPECT_EQ(zeilen(textbox), erwartet); };
  }
  static Handlung feld(Text entry, const std::string& erwartet) {
    return [=] { EXPECT_EQ(text_lesen(entry), erwartet) << entry; };
  }
};

void wuerfel() { Pruefnetz().wuerfel(112, 2); }

TEST_F(Info, Knoten) {
  constexpr Text box = "TB_KnoteninfoTextbox";
  // Picking "3 1" lists the nodes in ascending order. Changing the kind of information leaves the
  // lines already there, so the coordinates of node 7 are added below, and Undo removes just that
  // line.
  const std::string nummern = "1\n3\n", koordinaten = "7 xyz: 1.0, 1.0, 1.0\n";
  einmal_spielen(DEUTSCH, wuerfel,
                 {"MI_KnotenInfoNummer", "EY_Knotenauswahl = 3 1", liste(box, nummern), "CX_Knoteninfo = Koordinaten",
                  "EY_Knotenauswahl = 7", liste(box, nummern + koordinaten), "BT_KnotenauswahlUndo", liste(box, nummern),
                  "CX_Knoteninfo = Oberflaechenkoordinaten", "EY_Knotenauswahl = A",
                  [] {
                    const std::string text = zeilen(box);
                    // Node 7 at (1, 1, 1) is the centre of the 2 x 2 x 2 cube and touches no outer
                    // face. The line break in front of the number keeps the search from matching
                    // the end of a longer one.
                    EXPECT_NE(text.find("\n7 keine Oberflaechenkoordinaten\n"), text.npos) << text;
                    // Node 1 is a corner, so lz is the mean outward normal with -1/sqrt(3) =
                    // -0.5774 in each direction. The x axis laid into the plane across it is (2/3,
                    // -1/3, -1/3), at length one (0.8165, -0.4082, -0.4082), which is lx; ly is lz
                    // x lx.
                    EXPECT_NE(
                        text.find("\n1 lx: 0.8165, -0.4082, -0.4082 ly: 0.0, -0.7071, 0.7071 lz: -0.5774, -0.5774, -0.5774\n"),
                        text.npos)
                        << text;
                    // 27 nodes with four values each and one value more make 109. Node 7 counts
                    // too, although it has no surface coordinates.
                    EXPECT_EQ(journal_lesen(15104).size(), 1 + 4 * 27u);
                  },
                  "BT_KnotenauswahlUndo", liste(box, nummern), "CX_Knoteninfo = Ergebnisse", "EY_Knotenauswahl = 2",
                  liste(box, nummern + "2 no node results\n"), "BT_MenuVerlassen", liste(box, "")});
}

TEST_F(Info, KnotenanzahlUndAbstand) {
  const auto netz = [] {
    Pruefnetz n;
    n.gitter(104, 5, 5);
    // Lifts node 2 so little that the z part of the distance is shown as 0.0.
    knotenkoordinaten(2)[2] = 0.00005f;
  };
  // A new pick replaces the count instead of adding to it: 10 becomes 1. Each Undo goes back one
  // pick, to 10 and then to the empty field.
  spielen(netz, {"MI_KnotenInfoAnzahl", "EY_Knotenauswahl = 1:10", feld("EY_KnotenanzahlAnzahl", "10"), "EY_Knotenauswahl = 3",
                 feld("EY_KnotenanzahlAnzahl", "1"), "BT_KnotenauswahlUndo", feld("EY_KnotenanzahlAnzahl", "10"),
                 "BT_KnotenauswahlUndo", feld("EY_KnotenanzahlAnzahl", ""), "BT_MenuVerlassen"});
  // From (0, 0, 0) to (1, 0, 0.00005); then a pick and a typed number are a pair, and Undo brings the first one back.
  const Spiel spiel =
      spielen(netz, {"MI_KnotenInfoAbstand", "EY_KnotenabstandNummer = 1 2", feld("EY_KnotenabstandAbstand", "1.0"),
                     feld("EY_KnotenabstandVektor", "1.0 0.0 0.0"), "Klick Knoten 1", feld("EY_KnotenabstandAbstand", ""),
                     "EY_KnotenabstandNummer = 99", "EY_KnotenabstandNummer = 1", feld("EY_KnotenabstandAbstand", "0.0"),
                     "BT_NurUndo", "BT_NurUndo", feld("EY_KnotenabstandAbstand", "1.0"), "BT_MenuVerlassen"});
  // Node 99 brings the message but does not use up the pick of node 1. The next 1 therefore
  // completes the pair of node 1 with itself, at distance 0.0, and two Undos lead back to the pair
  // 1 and 2.
  EXPECT_EQ(spiel.meldungen, "Nachricht: ein oder zwei angegebene Knoten existieren nicht\n");
}

// A dialog without the panel takes single picks, and leaves the way that was chosen to the next one.
TEST_F(Info, AuswahlartBleibt) {
  spielen(wuerfel, {"MI_KnotenInfoNummer", "CX_Knotenauswahl1 = Box", "BT_MenuVerlassen", "MI_KnotenInfoAbstand",
                    [] { EXPECT_EQ(knotenauswahltyp, AUSWAHL_NUMMER); }, "BT_MenuVerlassen", "MI_KnotenInfoNummer",
                    [] { EXPECT_EQ(knotenauswahltyp, AUSWAHL_BOX); }, "BT_MenuVerlassen"});
}

// A gap of 0.05 mm in a model in metres is a gap.
TEST_F(Info, KleinerAbstand) {
  const auto netz = [] {
    Pruefnetz n;
    n.element(104, zelle(0, 0, 0));
    // Shrinks the unit square to an edge of 5e-5. The diagonal from node 1 to node 3 is then about
    // 7.07e-5 long, and its direction must still come out as 1/sqrt(2) = 0.7071 in x and y; a
    // fixed limit of 1e-4 for coincident nodes would lose it.
    for (int k = 1; k <= 4; ++k)
      for (int i = 0; i < 3; ++i) knotenkoordinaten(k)[i] *= 5e-5f;
  };
  spielen(netz, {"MI_KnotenInfoAbstand", "EY_KnotenabstandNummer = 1 3", feld("EY_KnotenabstandRichtung", "0.7071 0.7071 0.0"),
                 "BT_MenuVerlassen"});
}

// A hexahedron of steel 10 x 20 x 30 beside a square and an RBE2.
void gemischtes_netz() {
  Pruefnetz netz;
  // The table holds integers, so float2integer packs the floating point values into them. The
  // leading 3 matches the number of values that follow.
  const int dichte[] = {3, 1, float2integer(7.85e-9f), float2integer(-275)};
  material_schreiben("STAHL");
  materialwerte_schreiben(MATERIAL_DICHTE, dichte);
  property_schreiben("KLOTZ", PROPERTY_SOLID, 1);
  netz.element(112, zelle(0, 0, 0), 1);
  // Scales x, y and z by 10, 20 and 30, for nodes 1 to 8 only; the square keeps its unit edges.
  for (int k = 1; k <= 8; ++k)
    for (int i = 0; i < 3; ++i) knotenkoordinaten(k)[i] *= static_cast<float>(10 * (i + 1));
  netz.element(104, zelle(0, 0, 9));
  // Behind the first five values come three pairs of node and factor, for the nodes 1, 9 and 10.
  // The dialog shows the first of them as the central node, without its factor.
  const int eins = float2integer(1), rbe[] = {MPC_RBE2, 7, 0, 3, 6, 1, eins, 9, eins, 10, eins};
  mpcshow_setzen(mpc_schreiben(rbe), 1);
  mpcnamen_schreiben("RBE2_3", "RBE2_3");
  for (const int k : {1, 9, 10}) element_am_knoten(k);
}

TEST_F(Info, Elemente) {
  constexpr Text box = "TB_ElementinfoTextbox";
  // Kind of information and the text expected for both elements. The square was made without a
  // property, so its property line ends empty, and as a surface it has a volume of 0.0.
  const std::pair<const char*, const char*> faelle[] = {
      {"Elementnummer", "1\n2\n"},
      {"Elementknoten", "1 Knoten: 1, 2, 3, 4, 5, 6, 7, 8\n2 Knoten: 9, 10, 11, 12\n"},
      {"Ergebnisse", "1 keine Elementergebnisse\n2 keine Elementergebnisse\n"},
      {"Property", "1 Prop.: KLOTZ\n2 Prop.: \n"},
      {"Elementtyp", "1 typ: Hex8\n2 typ: Quad4\n"},
      {"Volumen", "1 Volumen: 6000.0\n2 Volumen: 0.0\n"},
      {"Spannungstensor", "1 no element stress\n2 no element stress\n"},
      {"Flaechenorientierung", "1 no surface element\n2 normal: 0.00 0.00 1.00\n"}};
  std::vector<Handlung> handlungen = {"MI_ElementInfoNummer"};
  // Undo empties the box at the end of each round, so every kind starts without lines from the one
  // before.
  for (const auto& [art, text] : faelle)
    handlungen.insert(handlungen.end(), {std::string("CX_Elementinfo = ") + art, "EY_Elementauswahl = A", liste(box, text),
                                         "BT_ElementauswahlUndo", liste(box, "")});
  handlungen.push_back("BT_MenuVerlassen");
  einmal_spielen(DEUTSCH, gemischtes_netz, handlungen);
  einmal_spielen(ENGLISCH, gemischtes_netz,
                 {"MI_ElementInfoNummer", "CX_Elementinfo = Elementknoten", "EY_Elementauswahl = 2",
                  liste(box, "2 nodes: 9, 10, 11, 12\n"), "BT_MenuVerlassen"});
}

TEST_F(Info, Kopplung) {
  // The position is worked out when the step is played, because it depends on the view at that
  // moment. Halfway between the two nodes the click meets the line of the coupling rather than one
  // of its ends.
  const auto klicken = [] {  // between its first and its last node
    const Bildort a = bildort(knotenkoordinaten(1)), b = bildort(knotenkoordinaten(10));
    ausfuehren(formatiert("Klick Punkt %i %i", static_cast<int>((a.x + b.x) / 2), static_cast<int>((a.y + b.y) / 2)));
  };
  einmal_spielen(DEUTSCH, gemischtes_netz,
                 {"MI_ElementInfoMPC", klicken, feld("EY_MPCinfoVerschiebungen", "RBE2, 123"),
                  liste("TB_MPCinfoKnoten", "1, Zentralknoten\n9, 1.0000\n10, 1.0000\n"), "BT_ElementauswahlUndo",
                  feld("EY_MPCinfoVerschiebungen", ""), liste("TB_MPCinfoKnoten", ""), "BT_MenuVerlassen"});
}

TEST_F(Info, KopplungUnterDemZeiger) {
  const auto nur_kopplung = [] {
    gemischtes_netz();
    // With both elements hidden, only the coupling is left under the pointer.
    for (const int e : {1, 2}) elementshow_setzen(e, -1);
  };
  spielen(nur_kopplung, {"Rechtsklick", "MI_ZeichenflaecheElementwerte",
                         [] {
                           const Bildort a = bildort(knotenkoordinaten(1)), b = bildort(knotenkoordinaten(10));
                           werte_anzeigen(static_cast<int>((a.x + b.x) / 2), static_cast<int>((a.y + b.y) / 2));
                           EXPECT_EQ(journal_lesen(901), (std::vector<int>{2, -1, -1}));
                         },
                         "MI_ZeichenflaecheElementwerte"});
}

TEST_F(Info, Elementsummen) {
  // The block has 10 * 20 * 30 = 6000 as its volume, 6000 * 7.85e-9 = 4.71e-5 as its mass and (5,
  // 10, 15) as its centre. With the square added, the area becomes 1.0 and the centre goes blank,
  // since the square has no material to weigh it by. Undo restores the centre of the block.
  const Spiel spiel =
      spielen(gemischtes_netz,
              {"MI_ElementInfoAnzahl", "EY_Elementauswahl = 1", feld("EY_ElementanzahlAnzahl", "1"),
               feld("EY_ElementanzahlVolumen", "6000.0"), feld("EY_ElementanzahlMasse", "4.71e-005"),
               feld("EY_ElementanzahlSchwerpunkt", "5.0 10.0 15.0"), "EY_Elementauswahl = A", feld("EY_ElementanzahlAnzahl", "2"),
               feld("EY_ElementanzahlFlaeche", "1.0"), feld("EY_ElementanzahlSchwerpunkt", ""), "BT_ElementauswahlUndo",
               feld("EY_ElementanzahlSchwerpunkt", "5.0 10.0 15.0"), "BT_MenuVerlassen"});
  const std::string meldung =
      "Nachricht: fuer ein oder mehr Elemente kann kein Volumen, keine Masse und kein Schwerpunkt angegeben werden\n";
  EXPECT_EQ(spiel.meldungen, meldung + meldung);  // the player picks twice
}

// Element 1 is inside out, a corner of element 3 is lifted by 0.1, element 4 is a rhombus of 60 degrees.
TEST_F(Info, Elementqualitaet) {
  const auto netz = [] {
    Pruefnetz n;
    const std::vector<Ort> z = zelle(0, 0, 0);
    // Naming the upper four corners before the lower four turns the element inside out and makes
    // its volume -1.
    n.element(112, {z[4], z[5], z[6], z[7], z[0], z[1], z[2], z[3]});
    n.element(112, zelle(1, 0, 0));
    n.element(104, zelle(5, 0, 0));
    // Node numbers start at index 1 here, so this is the third corner.
    knotenkoordinaten(elementknoten_lesen(3)[3])[2] += 0.1f;
    n.element(104, zelle(9, 0, 0));
    const float ecken[4][2] = {{9, 0}, {10, 0}, {10.5f, 0.8660254f}, {9.5f, 0.8660254f}};
    // Copies x and y only; z stays as the cell set it.
    for (int i = 0; i < 4; ++i) std::copy_n(ecken[i], 2, knotenkoordinaten(elementknoten_lesen(4)[i + 1]));
  };
  constexpr Text box = "TB_ElementqualitaetElemente";
  // Criterion, limit and the expected lines. Lifting the corner of element 3 gives an area of
  // sqrt(4.02) / 2 = 1.0025 and a longest edge of sqrt(1.01) = 1.005. The warp is the angle
  // between its two triangles, split along the diagonal through that corner: acos(1 / 1.01) =
  // 8.0693 degrees. The rhombus has an area of only 0.866 and so stays out of the list above 0.9.
  const struct {
    const char *kriterium, *grenze, *liste;
  } faelle[] = {{"Volumen<Grenzwert", "0", "1 -1.0\n"},
                {"Volumen>Grenzwert", "0.9", "2 1.0\n3 1.0025\n"},
                {"min Winkel<Grenzwert", "70", "4 60.0\n"},
                {"max Winkel>Grenzwert", "100", "4 120.0\n"},
                {"Kantenverhaeltnis>Grenzwert", "0.9999", "1 1.0\n2 1.0\n3 1.005\n4 1.0\n"},
                {"Warpwinkel>Grenzwert", "1", "3 8.0693\n"}};
  // This first pick comes before any limit is set and causes the one message expected at the end.
  std::vector<Handlung> handlungen = {"MI_ElementInfoQualitaet", "EY_Elementauswahl = A"};
  // Changing the criterion empties the list, so the limit and the pick have to be entered again
  // each time.
  for (const auto& f : faelle)
    handlungen.insert(handlungen.end(),
                      {std::string("CX_ElementqualitaetKriterium = ") + f.kriterium, liste(box, ""),
                       std::string("EY_ElementqualitaetGrenzwert = ") + f.grenze, "EY_Elementauswahl = A", liste(box, f.liste)});
  handlungen.insert(handlungen.end(), {"BT_ElementauswahlUndo", liste(box, ""), "BT_MenuVerlassen"});
  EXPECT_EQ(einmal_spielen(DEUTSCH, netz, handlungen).meldungen, "Nachricht: es mus ein Grenzwert angegeben werden\n");
}

}  // namespace
}  // namespace korvex
