// Dialogs that join what is there: a border becomes a face, two meshes one part.
#include "graphics/eintragszuwachs.h"
#include "mesh/elementmass.h"
#include "model/mpc.h"
#include "model/property.h"
#include "model/pruefnetz.h"
#include "viewer/spieler.h"

namespace korvex {
namespace {

// Plays the dialogs that mesh the inside of a closed truss border and that tie two meshes without
// common nodes, then checks the model they leave. Each test hands a function that builds a model
// and a list of actions to spielen or einmal_spielen. Lambdas among the actions run between them
// and look at the journal, where picks and new couplings stand before they are saved. The checks
// after the play read the model itself. Elements, nodes and properties are addressed by number in
// the order the builders write them, so a change of that order breaks the actions as well as the
// checks.
struct Netzverbindung : Spieler {};

// Two rectangles of 4 x 3, each of 14 trusses: elements 1 to 14 and 15 to 28. One above the other, or side by side in one plane.
// The first one may have a hole of 1 x 1: 29 to 32.
void rahmen_bauen(const Ort& versatz, bool mit_loch = false) {
  Pruefnetz netz;
  // Written first, this is property 1, which the trusses below name by number; shell properties
  // that follow start at 2.
  property_schreiben("STAB", PROPERTY_STAB, 0);
  for (const int r : {0, 1}) {
    // Walks once round the rectangle: i = 0 to 4 along the lower side, to 7 up the right one, to
    // 11 back along the top, to 13 down the left. For example, i = 5 gives x = 4, y = 1, hence
    // {16, 4, 8} without an offset. Four units of Ort are a length of 1, and z rises by half of x,
    // which tilts the plane.
    const auto ort = [=](int i) -> Ort {
      const int x = i <= 7 ? std::min(i, 4) : std::max(11 - i, 0), y = i <= 4 ? 0 : i <= 11 ? std::min(i - 4, 3) : 14 - i;
      return {4 * x + r * versatz[0], 4 * y, 2 * x + r * versatz[2]};
    };
    // The modulo ties the last truss to the first point and so closes the border. Equal places
    // become one node, which is why 14 trusses have 14 nodes.
    for (int i = 0; i < 14; ++i) netz.element(E_STAB, {ort(i), ort((i + 1) % 14)}, 1);
  }
  // The hole has to lie in the tilted plane of the first rectangle, so z is half of x here too.
  const Ort loch[] = {{4, 4, 2}, {8, 4, 4}, {8, 8, 4}, {4, 8, 2}};
  for (int i = 0; i < 4 && mit_loch; ++i) netz.element(E_STAB, {loch[i], loch[(i + 1) % 4]}, 1);
}

void zwei_rahmen() { rahmen_bauen({0, 0, 20}); }

double schalenflaeche() {
  double summe = 0;
  // Trusses are left out, as only shells give an area here.
  for (int e = 1; e <= element_anzahl(); ++e)
    if (ist_schale(elementtyp_lesen(e))) summe += elementvolumen_bestimmen(elementtyp_lesen(e), elementknoten_lesen(e));
  return summe;
}

// The first attempt lacks a truss. Undo after it takes back the pick; each plane is meshed once.
TEST_F(Netzverbindung, EbeneUmrandung) {
  const double eine = 12 * std::sqrt(1.25);  // they are tilted
  // The picks 1:5 and 6:13 leave truss 14 open, hence the message. Undo drops just the second pick
  // and five elements remain; 6:14 then completes the border. The second border is only picked:
  // saving has to mesh it without the create button.
  const Spiel spiel =
      spielen(zwei_rahmen, {"MI_ElementErzeugenEbene", "CX_ElementebenenvernetzungProperty = neue Property",
                            "EY_ElementebenenvernetzungProperty = BLECH", "EY_Elementauswahl = 1:5", "EY_Elementauswahl = 6:13",
                            "BT_ElementebenenvernetzungErzeugen", [] { EXPECT_EQ(journal_lesen(30522).size(), 2u); },
                            "BT_ElementauswahlUndo", [] { EXPECT_EQ(journal_lesen(30521).size(), 5u); },
                            "EY_Elementauswahl = 6:14", "BT_ElementebenenvernetzungErzeugen", "EY_Elementauswahl = 15:28",
                            "BT_MenuSpeichern", [=] { EXPECT_NEAR(schalenflaeche(), 2 * eine, 1e-4); }, "BT_MenuVerlassen"});
  EXPECT_EQ(spiel.meldungen, "Nachricht: die Umrandung ist nicht geschlossen\n");
  ASSERT_EQ(property_anzahl(), 2);
  EXPECT_EQ(propertytyp_lesen(2), PROPERTY_SCHALE);
  // Each rectangle gets 4 x 3 = 12 squares and, inside its border, 3 x 2 = 6 new nodes.
  EXPECT_EQ(element_anzahl(), 28 + 24);
  EXPECT_EQ(knoten_anzahl(), 28 + 12);
  std::vector<int> am_rand(29);
  for (int e = 29; e <= element_anzahl(); ++e) {
    EXPECT_EQ(elementproperty_lesen(e), 2);
    for (const int k : zaehlinhalt(elementknoten_lesen(e)))
      if (k <= 28) am_rand[k] = 1;
  }
  EXPECT_EQ(std::ranges::count(am_rand, 1), 28) << "the mesh has the nodes of the border";
}

TEST_F(Netzverbindung, ZweiUmrandungenNebeneinander) {
  const Spiel spiel = spielen(
      [] {
        // An offset of 24 in x needs 12 in z to stay in the same tilted plane. One pick of all
        // elements then holds two separate borders, and both must be filled.
        rahmen_bauen({24, 0, 12});
      },
      {"MI_ElementErzeugenEbene", "CX_ElementebenenvernetzungProperty = neue Property",
       "EY_ElementebenenvernetzungProperty = BLECH", "EY_Elementauswahl = A", "BT_ElementebenenvernetzungErzeugen",
       "BT_MenuSpeichern"});
  EXPECT_EQ(spiel.meldungen, "");
  EXPECT_EQ(element_anzahl(), 28 + 24);
  EXPECT_NEAR(schalenflaeche(), 24 * std::sqrt(1.25), 1e-4);
}

// A border that is meshed once more has one mesh, the last one.
TEST_F(Netzverbindung, UmrandungMitAndererProperty) {
  const auto netz = [] {
    rahmen_bauen({0, 0, 20}, true);
    for (const char* name : {"DICK", "DUENN"}) property_schreiben(name, PROPERTY_SCHALE, 0);
  };
  const Handlung vernetzen = "BT_ElementebenenvernetzungErzeugen", duenn = "CX_ElementebenenvernetzungProperty = DUENN",
                 rand = "EY_Elementauswahl = 1:14", rand_und_loch = "EY_Elementauswahl = 1:14 29:32";
  // DICK is property 2 and DUENN property 3. A full rectangle counts 12 squares, one with the hole
  // 11. Picking the border together with the hole replaces a full mesh, but the border alone does
  // not fill a hole that was left open. Saving with just the edge of the hole picked adds nothing
  // either, while the button with DUENN fills it with one square.
  const struct {
    std::vector<Handlung> handlungen;
    int dicke, duenne;  // squares of the border
  } faelle[] = {{{rand, vernetzen, duenn, rand, vernetzen}, 0, 12},
                {{rand, vernetzen, "EY_Elementauswahl = 5"}, 12, 0},
                {{rand, vernetzen, duenn, "EY_Elementauswahl = 15:28"}, 12, 12},
                {{rand, vernetzen, duenn, "Ja"}, 12, 0},
                {{rand, vernetzen, rand_und_loch}, 11, 0},
                {{rand_und_loch, vernetzen, rand}, 11, 0},
                {{rand_und_loch, vernetzen, "EY_Elementauswahl = 29:32"}, 11, 0},
                {{rand_und_loch, vernetzen, duenn, "EY_Elementauswahl = 29:32", vernetzen}, 11, 1}};
  for (const auto& f : faelle) {
    SCOPED_TRACE(&f - faelle);
    std::vector<Handlung> handlungen = {"MI_ElementErzeugenEbene"};
    handlungen.insert(handlungen.end(), f.handlungen.begin(), f.handlungen.end());
    handlungen.push_back("BT_MenuSpeichern");
    EXPECT_EQ(einmal_spielen(DEUTSCH, netz, handlungen).meldungen, "");
    // Indexed by property number: 1 gathers the trusses and is not checked, 0 stays unused.
    double flaeche[4] = {};
    for (int e = 1; e <= element_anzahl(); ++e)
      flaeche[elementproperty_lesen(e)] += elementvolumen_bestimmen(elementtyp_lesen(e), elementknoten_lesen(e));
    EXPECT_NEAR(flaeche[2], f.dicke * std::sqrt(1.25), 1e-4);
    EXPECT_NEAR(flaeche[3], f.duenne * std::sqrt(1.25), 1e-4);
  }
}

// The sides of a pyramid share their edges. All those of the last one have a mesh already, each from another side.
TEST_F(Netzverbindung, SeitenEinesFachwerks) {
  const auto netz = [] {
    Pruefnetz fachwerk;
    const Ort a = {0, 0, 0}, b = {4, 0, 0}, c = {0, 4, 0}, d = {0, 0, 4};
    // The order gives the numbers used in the picks: 1 = ab, 2 = bc, 3 = ca, 4 = ad, 5 = bd, 6 =
    // cd.
    for (const auto& [von, bis] : {std::pair{a, b}, {b, c}, {c, a}, {a, d}, {b, d}, {c, d}})
      fachwerk.element(E_STAB, {von, bis}, 1);
    property_schreiben("STAB", PROPERTY_STAB, 0);
    property_schreiben("BLECH", PROPERTY_SCHALE, 0);
  };
  const Handlung vernetzen = "BT_ElementebenenvernetzungErzeugen";
  const Spiel spiel =
      spielen(netz, {"MI_ElementErzeugenEbene", "EY_Elementauswahl = 1 2 3", vernetzen, "EY_Elementauswahl = 1 4 5", vernetzen,
                     "EY_Elementauswahl = 2 5 6", vernetzen, "EY_Elementauswahl = 3 4 6", "BT_MenuSpeichern"});
  EXPECT_EQ(spiel.meldungen, "");
  // Three right triangles with legs of 1 give 3 x 0.5, and the slanted one with sides of sqrt(2)
  // gives sqrt(0.75).
  EXPECT_NEAR(schalenflaeche(), 1.5 + std::sqrt(0.75), 1e-4);
}

TEST_F(Netzverbindung, UnebeneUmrandung) {
  const auto netz = [] {
    zwei_rahmen();
    // Lifting one border node by 0.01 is enough to be refused.
    knotenkoordinaten(3)[2] += 0.01f;
    property_schreiben("BLECH", PROPERTY_SCHALE, 0);
  };
  const Spiel spiel = spielen(netz, {"MI_ElementErzeugenEbene", "EY_Elementauswahl = 1:14", "BT_MenuSpeichern",
                                     [] { EXPECT_EQ(journal_lesen(30521).size(), 14u) << "the border stays picked"; }});
  EXPECT_EQ(spiel.meldungen, "Nachricht: die Umrandungelemente liegen in keiner Ebene\n");
}

// A coarse plate below a hexahedron whose lower nodes are 0.25 above it, its upper ones 1.25.
void platte_und_klotz() {
  Pruefnetz netz;
  property_schreiben("PLATTE", PROPERTY_SCHALE, 0);
  property_schreiben("KLOTZ", PROPERTY_SOLID, 0);
  // The plate takes nodes 1 to 4, so the hexahedron has 5 to 12, with 5 to 8 at the bottom.
  netz.element(E_VIERECK4, {{0, 0, 0}, {16, 0, 0}, {16, 16, 0}, {0, 16, 0}}, 1);
  std::vector<Ort> ecken = zelle(1, 1, 0);
  for (Ort& p : ecken) ++p[2];
  netz.element(E_HEXAEDER8, ecken, 2);
}

int wartende_kopplungen() {
  int anzahl = 0;
  // Counts the couplings that the journal holds but the model does not have yet.
  for (const Zuwachs& neu : journalzuwachs()) neue_kopplungen_besuchen(neu, [&](const int*) { ++anzahl; });
  return anzahl;
}

TEST_F(Netzverbindung, InkompatibleNetze) {
  const Spiel spiel =
      spielen(platte_und_klotz,
              {"MI_ElementErzeugenInkompatibel", "EY_Elementauswahl = 2", "CX_ElementinkompatibelProperty = PLATTE",
               "EY_ElementinkompatibelAbstand = 0", "EY_Elementauswahl = 2", "EY_ElementinkompatibelAbstand = 1",
               "EY_Elementauswahl = 2", [] { EXPECT_EQ(wartende_kopplungen(), 4); }, "EY_Elementauswahl = A",
               [] { EXPECT_EQ(wartende_kopplungen(), 4) << "tied twice"; }, "CX_ElementinkompatibelAuswahl = Knoten anbinden",
               "EY_Knotenauswahl = 5 9", "BT_MenuSpeichern", "BT_MenuVerlassen"});
  EXPECT_EQ(spiel.meldungen,
            "Nachricht: es muss eine Property ausgewaehlt werden\nNachricht: der maximale Abstand muss groesser null sein\n"
            "Nachricht: es wurde kein Knoten angebunden. Anbinden laesst sich nur an ein nahes Netz mit anderer Property\n");
  // Nodes 5 to 8 come from the element pick, within the distance of 1. Node 9 is 1.25 away and
  // comes from the node pick, so the distance does not limit that one. Node 5, picked again, gets
  // no second coupling.
  ASSERT_EQ(mpc_anzahl(), 5);
  for (int m = 1; m <= 5; ++m) {
    char name[recordpuffer] = "", flaeche[recordpuffer] = "";
    mpcnamen_lesen(m, name, flaeche);
    EXPECT_EQ(name, "RBE3_TIE_" + std::to_string(m + 2));
    EXPECT_EQ(mpcnummer_lesen(m), m + 2);
    EXPECT_EQ(mpcfreiheitsgrad_lesen(m), 7);
    const int* paare = mpcknoten_lesen(m);
    EXPECT_EQ(paare[1], m + 4);
    Vektor ort = {};
    // The list holds pairs of a node and a weight stored as float bits; paare[0] bounds it and the
    // first pair is the tied node. The weighted places of the others must meet the tied node in x
    // and y; z differs by the gap.
    for (int i = 3; i <= paare[0]; i += 2) ort = ort + i2f(paare + i + 1) * knotenort(paare[i]);
    EXPECT_NEAR(ort.x, knotenort(m + 4).x, 1e-3);
    EXPECT_NEAR(ort.y, knotenort(m + 4).y, 1e-3);
  }
  EXPECT_TRUE(RBE_lesen());
}

}  // namespace
}  // namespace korvex
