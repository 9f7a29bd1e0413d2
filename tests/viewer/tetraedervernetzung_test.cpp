/*
 * Plays the dialog that fills closed surfaces with volume elements. The tests build a shell mesh,
 * hand a script of user actions to the player and then look at the messages, volumes and nodes
 * that result; the model stays readable after the play. The builders count in cells, and a cell
 * has the volume 1, so the expected volumes are whole numbers. Element and property numbers in the
 * scripts follow from the order in which the builders write.
 */
#include "dialogs/tetraedervernetzung.h"

#include <array>
#include <set>

#include "mesh/elementmass.h"
#include "model/element.h"
#include "model/property.h"
#include "model/pruefnetz.h"
#include "model/topologie.h"
#include "viewer/spieler.h"

namespace korvex {
namespace {

struct Tetraedervernetzung : Spieler {};

// The six sides of a cube, n x n quadrilaterals each.
void huelle(int n) {
  Pruefnetz netz;
  // One pass makes six elements, 6 * n * n together: 54 for n = 3, so "1:53" in the script below
  // leaves a hole.
  for (int i = 0; i < n; ++i)
    for (int j = 0; j < n; ++j)
      for (const int h : {0, n}) {
        // Turns a side's own u and v into space by cyclic axes: achse = 2, h = 3, u = 1, v = 0
        // lies at (1, 0, 3) in cells. Both sides of an axis get the same winding, so those at h =
        // 0 face into the cube and the filling has to cope with that.
        const auto ort = [&](int achse, int u, int v) {
          Ort o = {};
          o[achse] = zellenschritt * h, o[(achse + 1) % 3] = zellenschritt * u, o[(achse + 2) % 3] = zellenschritt * v;
          return o;
        };
        for (int achse = 0; achse < 3; ++achse)
          netz.element(E_VIERECK4, {ort(achse, i, j), ort(achse, i + 1, j), ort(achse, i + 1, j + 1), ort(achse, i, j + 1)});
      }
  property_schreiben("BLECH", PROPERTY_SCHALE, 0);
}

// The volume in E_TETRAEDER10 elements alone; the shells are passed over.
double volumen() {
  double summe = 0;
  for (int e = 1; e <= element_anzahl(); ++e)
    if (elementtyp_lesen(e) == E_TETRAEDER10) summe += elementvolumen_bestimmen(E_TETRAEDER10, elementknoten_lesen(e));
  return summe;
}

TEST_F(Tetraedervernetzung, FuelltWasAusgewaehltIst) {
  // The button is pressed six times. The first five presses fail in turn for want of a property, a
  // name for the new one, a property that fits, a selection and a closed surface. The sixth fills,
  // and the 54 elements counted before saving show that the filling isn't in the model until then.
  const Spiel spiel =
      spielen([] { huelle(3); },
              {"MI_ElementErzeugenTetraeder", "BT_ElementtetraederErzeugen", "CX_ElementtetraederProperty = neue Property",
               "BT_ElementtetraederErzeugen", "EY_ElementtetraederProperty = BLECH", "BT_ElementtetraederErzeugen",
               "EY_ElementtetraederProperty = KERN", "BT_ElementtetraederErzeugen", "EY_Elementauswahl = 1:53",
               "BT_ElementtetraederErzeugen", "Bild tetraeder_offen", "EY_Elementauswahl = A", "BT_ElementtetraederErzeugen",
               "Bild tetraeder", [] { EXPECT_EQ(element_anzahl(), 54); }, "BT_MenuSpeichern",
               [] {
                 EXPECT_NEAR(volumen(), 27, 1e-4);
                 EXPECT_EQ(propertyname(property_anzahl()), "KERN");
                 EXPECT_EQ(propertytyp_lesen(property_anzahl()), PROPERTY_SOLID);
               },
               "BT_MenuVerlassen"});
  EXPECT_EQ(
      spiel.meldungen,
      "Nachricht: es muss eine Property angegeben werden\n"
      "Nachricht: es ist keine Property angegeben\n"
      "Nachricht: die angegebene Property existiert bereits und passt nicht zum Elementtyp\n"
      "Nachricht: es sind keine Elemente ausgewaehlt\n"
      "Nachricht: die Oberflaeche kann nicht mit Tetraedern gefuellt werden, da sie nicht geschlossen ist bzw. degenerierte "
      "Elemente vorhanden sind (magenta markiert)\n");
}

// Two cubes that share a wall: the skin of the one is 1 to 6, that of the other 6 to 11.
void zwei_kammern() {
  Pruefnetz netz;
  const auto viereck = [&](std::vector<Ort> ecken) {
    for (Ort& ort : ecken)
      for (int& x : ort) x *= zellenschritt;
    netz.element(E_VIERECK4, ecken);
  };
  viereck({{0, 0, 0}, {0, 0, 1}, {0, 1, 1}, {0, 1, 0}});
  // A pass adds five sides and leaves out the one at x: for x = 0 that is element 1, for x = 1 it
  // is element 6, the wall, which the first pass made last.
  for (const int x : {0, 1}) {
    viereck({{x, 0, 0}, {x, 1, 0}, {x + 1, 1, 0}, {x + 1, 0, 0}});
    viereck({{x, 0, 1}, {x + 1, 0, 1}, {x + 1, 1, 1}, {x, 1, 1}});
    viereck({{x, 0, 0}, {x + 1, 0, 0}, {x + 1, 0, 1}, {x, 0, 1}});
    viereck({{x, 1, 0}, {x, 1, 1}, {x + 1, 1, 1}, {x + 1, 1, 0}});
    viereck({{x + 1, 0, 0}, {x + 1, 1, 0}, {x + 1, 1, 1}, {x + 1, 0, 1}});
  }
  // The order gives STAHL the number 1 and ALU the number 2; volumen(1) and volumen(2) below rely
  // on it.
  for (const char* name : {"STAHL", "ALU"}) property_schreiben(name, PROPERTY_SOLID, 0);
}

// A block of 3 x 3 x 3 around a cavity of 1: the outer skin is 1 to 6, that of the cavity 7 to 12.
void hohler_block() {
  Pruefnetz netz;
  // The pairs are the near and far sides of the outer and the inner cube. These enclose 27 and 1,
  // so the body between them has 26.
  for (const auto& [von, bis] : {std::pair{0, 3}, {1, 2}})
    for (int achse = 0; achse < 3; ++achse)
      for (const int h : {von, bis}) {
        const auto ort = [&](int u, int v) {
          Ort o = {};
          o[achse] = zellenschritt * h, o[(achse + 1) % 3] = zellenschritt * u, o[(achse + 2) % 3] = zellenschritt * v;
          return o;
        };
        netz.element(E_VIERECK4, {ort(von, von), ort(bis, von), ort(bis, bis), ort(von, bis)});
      }
  for (const char* name : {"STAHL", "ALU"}) property_schreiben(name, PROPERTY_SOLID, 0);
}

// Goes by property and takes each element's own type, so it isn't bound to tetrahedra.
double volumen(int property) {
  double summe = 0;
  for (int e = 1; e <= element_anzahl(); ++e)
    if (elementproperty_lesen(e) == property) summe += elementvolumen_bestimmen(elementtyp_lesen(e), elementknoten_lesen(e));
  return summe;
}

bool zwei_knoten_an_einem_ort() {
  // Compares the floats exactly, so it finds nodes with the same coordinates, not those that are
  // merely close.
  std::set<std::array<float, 3>> orte;
  for (int k = 1; k <= knoten_anzahl(); ++k) {
    const float* p = knotenkoordinaten(k);
    if (!orte.insert({p[0], p[1], p[2]}).second) return true;
  }
  return false;
}

// What OK saves is one body in each skin, with the property that was shown when it was filled; or OK asks.
TEST_F(Tetraedervernetzung, EinKoerperJeHaut) {
  // This text and the next two are questions: unless the script answers "Ja", nothing of that save
  // gets into the model.
  const std::string frage =
      "Nachricht: eine Eingabe wurde nach der letzten Auswahl geaendert und gilt fuer sie nicht. Trotzdem speichern?\n";
  const std::string bleibt_leer =
      "Nachricht: eine Vernetzung ersetzt eine fruehere, fuer die noch weitere Elemente ausgewaehlt waren. Was nur die fruehere "
      "ausfuellt, bleibt leer. Trotzdem speichern?\n";
  const std::string ineinander = "Nachricht: wo die neuen Volumenelemente hinkommen, stehen schon andere. Trotzdem speichern?\n";
  const Handlung fuellen = "BT_ElementtetraederErzeugen", alu = "CX_ElementtetraederProperty = ALU",
                 erste = "EY_Elementauswahl = 1:6", zweite = "EY_Elementauswahl = 6:11", beide = "EY_Elementauswahl = 1:11",
                 eine_seite = "EY_Elementauswahl = 3", aussen = erste, hohlraum = "EY_Elementauswahl = 7:12",
                 block = "EY_Elementauswahl = 1:12", speichern = "BT_MenuSpeichern";
  const struct {
    const char* was;
    std::vector<Handlung> handlungen;
    // Expected volumes of the properties 1 and 2 after the last save. In "both at once, then one
    // of them" STAHL first fills both chambers, 2 in all; then the second skin is filled with ALU,
    // which replaces the body there, and 1 and 1 remain.
    double stahl, alu;
    // Rows that leave out the last two fields expect no message and use the two chambers.
    std::string meldungen = {};
    void (*modell)() = zwei_kammern;
  } faelle[] = {
      {"OK fills", {erste, [] { EXPECT_TRUE(dialog_hat_offenes()); }}, 1, 0},
      {"the property is read when it fills", {erste, alu}, 0, 1},
      {"filled, and clicked once more", {erste, fuellen, eine_seite}, 1, 0},
      {"filled once more", {erste, fuellen, alu, erste, fuellen}, 0, 1},
      {"the second one waits", {erste, fuellen, zweite}, 2, 0},
      {"each has its own, also with a click too many", {erste, fuellen, alu, eine_seite, zweite}, 1, 1},
      {"both at once, then one of them", {beide, fuellen, alu, zweite, fuellen}, 1, 1},
      {"the same without the button", {beide, fuellen, alu, zweite}, 1, 1},
      {"one of them, then both at once", {erste, fuellen, alu, beide}, 0, 2},
      {"only the property is changed", {erste, fuellen, alu}, 0, 0, frage},
      {"the same behind a click too many", {erste, fuellen, eine_seite, alu}, 0, 0, frage},
      {"Undo brings the first filling back", {erste, fuellen, alu, erste, fuellen, "BT_ElementauswahlUndo", "Ja"}, 1, 0},
      {"an open skin saves nothing, neither what is filled",
       {erste, fuellen, "EY_Elementauswahl = 7:10"},
       0,
       0,
       "Nachricht: die Oberflaeche kann nicht mit Tetraedern gefuellt werden, da sie nicht geschlossen ist bzw. degenerierte "
       "Elemente vorhanden sind (magenta markiert)\n"},
      {"the outer skin clicked once more", {block, fuellen, aussen}, 26, 0, "", hohler_block},
      {"the skin of the cavity", {block, fuellen, hohlraum}, 26, 0, "", hohler_block},
      {"the cavity gets a core of its own", {block, fuellen, alu, hohlraum}, 26, 1, "", hohler_block},
      {"a cavity was forgotten", {aussen, fuellen, block, fuellen}, 26, 0, "", hohler_block},
      {"a core in the cavity", {hohlraum, fuellen, alu, block}, 1, 26, "", hohler_block},
      {"no cavity any more", {block, fuellen, aussen, fuellen}, 0, 0, bleibt_leer, hohler_block},
      {"no cavity any more, and that is right", {block, fuellen, aussen, fuellen, "Ja"}, 27, 0, "", hohler_block},
      {"the cavity of a block that is full", {aussen, fuellen, hohlraum, fuellen}, 0, 0, ineinander, hohler_block},
      {"the same, and the block is saved", {aussen, speichern, alu, hohlraum}, 27, 0, ineinander, hohler_block},
      {"the cavity of a hollow one", {block, speichern, alu, hohlraum}, 26, 1, "", hohler_block},
      {"a full block where a core stands", {hohlraum, speichern, alu, aussen}, 1, 0, ineinander, hohler_block},
      {"a skin that is saved", {erste, speichern, erste}, 1, 0, ineinander},
      {"the one beside it", {erste, speichern, alu, zweite}, 1, 1},
      {"it and the one beside it", {erste, speichern, alu, beide}, 1, 0, ineinander},
  };
  for (const auto& f : faelle) {
    SCOPED_TRACE(f.was);
    std::vector<Handlung> handlungen = {"MI_ElementErzeugenTetraeder", "CX_ElementtetraederProperty = STAHL"};
    handlungen.insert(handlungen.end(), f.handlungen.begin(), f.handlungen.end());
    // Saving also fills: the row with erste and alu doesn't press the button and still ends with 1
    // in ALU.
    handlungen.push_back("BT_MenuSpeichern");
    EXPECT_EQ(einmal_spielen(DEUTSCH, f.modell, handlungen).meldungen, f.meldungen);
    EXPECT_NEAR(volumen(1), f.stahl, 1e-4);
    EXPECT_NEAR(volumen(2), f.alu, 1e-4);
    // Bodies on both sides of a wall have to share its nodes; a second node at the same place
    // would mean that they aren't joined.
    EXPECT_FALSE(zwei_knoten_an_einem_ort()) << "the wall has come apart";
  }
}

// The next skin gets the property that was used last.
TEST_F(Tetraedervernetzung, DieBoxZeigtDieLetzteProperty) {
  const Handlung fuellen = "BT_ElementtetraederErzeugen", alu = "CX_ElementtetraederProperty = ALU";
  einmal_spielen(DEUTSCH, zwei_kammern,
                 {"MI_ElementErzeugenTetraeder", "EY_Elementauswahl = 1:11", fuellen, alu, "EY_Elementauswahl = 6:11", fuellen,
                  "BT_MenuSpeichern", [] { EXPECT_EQ(text_lesen("CX_ElementtetraederProperty"), "ALU"); }});
  // Both chambers were filled first, then the second again with ALU, so the property 1 keeps one
  // cell.
  EXPECT_NEAR(volumen(1), 1, 1e-4);
}

int anzahl(int typ) {
  int n = 0;
  for (int e = 1; e <= element_anzahl(); ++e) n += elementtyp_lesen(e) == typ;
  return n;
}

TEST_F(Tetraedervernetzung, BevorzugtHexaederWennErDarf) {
  viewer_hexaeder_vernetzung(1);
  // The grid of the skin carries over to the inside: one hexahedron for each of the 3 x 3 x 3
  // cells.
  const Spiel spiel = spielen([] { huelle(3); }, {"MI_ElementErzeugenTetraeder", "CX_ElementtetraederProperty = neue Property",
                                                  "EY_ElementtetraederProperty = KERN", "EY_Elementauswahl = A",
                                                  "BT_ElementtetraederErzeugen", "Bild hexaeder", "BT_MenuSpeichern",
                                                  [] { EXPECT_EQ(anzahl(E_HEXAEDER8_REDUZIERT), 27); }, "BT_MenuVerlassen"});
  // Set back for the tests to come: the setting isn't part of the play, and volumen() without a
  // property would miss hexahedra.
  viewer_hexaeder_vernetzung(0);
  EXPECT_EQ(spiel.meldungen, "");
}

}  // namespace
}  // namespace korvex
