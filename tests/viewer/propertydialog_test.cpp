/*
 * Drives the dialogs and tree commands for properties and compares the stored model with what was
 * typed. netz builds two squares with the properties P and ANDERE, bearbeiten puts the entries for
 * P between opening the dialog and saving it, and the play returns the messages that came up.
 * Property values travel as integer words behind their count, floats as bit patterns, so both
 * sides of a comparison take the same form.
 */
#include "model/koordinatensystem.h"
#include "model/material.h"
#include "model/parameter.h"
#include "model/property.h"
#include "model/pruefnetz.h"
#include "model/randbedingung.h"
#include "viewer/spieler.h"

namespace korvex {
namespace {

struct Properties : Spieler {
  static Handlung farbe_waehlen(const std::string& box, int farbe) {
    // The word for colour is looked up when the step runs, not when the list of steps is made.
    return [=] { ausfuehren(box + " = " + std::string(physik_sprache("Farbe")) + " " + std::to_string(farbe)); };
  }
};

// 1.5 stands for a float, 5 for an integer.
struct Wort {
  int wort;
  // Both constructors convert implicitly, so the dot in a list decides: 2. writes the bits of a
  // float, 2 the integer.
  Wort(double x) : wort(float2integer(static_cast<float>(x))) {}
  Wort(int x) : wort(x) {}
};
using Woerter = std::vector<Wort>;
std::vector<int> woerter(const Woerter& werte) {
  // The count comes first: {1.5, 7} becomes 2, the bits of 1.5, and 7.
  std::vector<int> ergebnis = {static_cast<int>(werte.size())};
  for (const Wort& w : werte) ergebnis.push_back(w.wort);
  return ergebnis;
}
std::vector<int> werte(int property) {
  const int* w = propertywerte_lesen(property);
  return {w, w + w[0] + 1};
}

// Square 1 has the property P, square 2 has ANDERE. Materials are A, B and C.
void netz(int typ, int material, const Woerter& werte) {
  Pruefnetz().gitter(104, 2, 1);
  for (const char* name : {"A", "B", "C"}) material_schreiben(name);
  property_schreiben("P", typ, material);
  // The call names no property, so it has to come after P and before ANDERE is written.
  propertywerte_schreiben(woerter(werte).data());
  propertyfarbe_schreiben(1, 7);
  property_schreiben("ANDERE", PROPERTY_SOLID, 1);
  elementproperty_aendern(1, 1);
  elementproperty_aendern(2, 2);
}

std::vector<Handlung> bearbeiten(const std::vector<Handlung>& eingaben) {
  std::vector<Handlung> alle = {"TI_Prop_P", "MI_Property2Bearbeiten"};
  alle.insert(alle.end(), eingaben.begin(), eingaben.end());
  alle.insert(alle.end(), {"BT_MenuSpeichern", "BT_MenuVerlassen"});
  return alle;
}

// In allgemein the first word chooses the cross section (1 general, 2 full circle, 3 hollow
// circle); then come the area, Iyy, Iyz, Izz, It and the direction across the beam. wand is a
// thickness and an integer. lagen has four words for each layer: thickness, an integer, material
// number and angle.
const Woerter allgemein = {1, 100., 833., 0., 833., 1400., 0., 0., 1.}, wand = {1.5, 7},
              lagen = {0.5, 3, 2, 10., 0.25, 9, 3, 20.};

// Beam limits are tried at the edge. Bending 4 -6 9 passes because 4 * 9 = 36 equals the square of
// -6, while 6.001 squared is above 36 and is refused. A hollow circle may have a wall as thick as
// its radius, 5 5, but not 5 6. A refused entry leaves the old values.
TEST_F(Properties, Eingaben) {
  const struct {
    // For a layered shell the property's own material is -1 and each layer names one. Going
    // layered with B chosen puts 2 into each layer; going back to a single layer takes the
    // material of the first, here 2 out of 2 and 3.
    int typ, material;
    Woerter vorher;
    // Layers are separated by semicolons, an empty one is skipped, and angles are brought within
    // half a turn either way: 190 is stored as -170, 370 as 10 and -200 as 160.
    std::vector<Handlung> eingaben;
    // Editing the table keeps a layer's second word and its material; a newly made shell gets 5 as
    // its integer.
    Woerter nachher;
    int neues_material;
    // A new material for a layered shell is first a question. Without the step Ja the layers stay
    // as they are; with it the third word of each becomes 1.
    const char* meldungen = "";
  } faelle[] = {
      {PROPERTY_STAB, 1, {2.}, {"EY_PropertyZugstabQuerschnitt = 0"}, {0.}, 1},
      {PROPERTY_STAB, 1, {2.}, {"EY_PropertyName = Q", "EY_PropertyZugstabQuerschnitt = 3"}, {3.}, 1},  // it keeps its name
      {PROPERTY_MASSE, 0, {2.}, {"EY_PropertyMasse = 0,5"}, {0.5}, 0},
      {PROPERTY_BALKEN, 1, allgemein, {"EY_PropertyBalkenBiegung = 4 -6 9"}, {1, 100., 4., -6., 9., 1400., 0., 0., 1.}, 1},
      {PROPERTY_BALKEN, 1, allgemein, {"CX_PropertyMaterial = B"}, allgemein, 2},
      {PROPERTY_BALKEN,
       1,
       allgemein,
       {"RB_PropertyBalkenHohlkreis", "EY_PropertyBalkenHohlkreis = 5 5", "EY_PropertyBalkenRichtungsvektor = 0 0 -0.0001"},
       {3, 5., 5., 0., 0., -0.0001},
       1},
      {PROPERTY_BALKEN, 1, allgemein, {"RB_PropertyBalkenVollkreis", "EY_PropertyBalkenVollkreis = 3"}, {2, 3., 0., 0., 1.}, 1},
      {PROPERTY_BALKEN,
       1,
       allgemein,
       {"EY_PropertyBalkenBiegung = 4 6.001 9", "EY_PropertyBalkenTorsion = 0"},
       allgemein,
       1,
       "das Produkt Iyy * Izz muss groesser als das Quadrat des Deviationsmoment Iyz sein\n"
       "das Torsionsflaechentraegheitsmoment It muss groesser null sein\n"},
      {PROPERTY_BALKEN,
       1,
       allgemein,
       {"RB_PropertyBalkenHohlkreis", "EY_PropertyBalkenHohlkreis = 5 6"},
       allgemein,
       1,
       "der Radius muss groesser wie die Wandstaerke sein\n"},
      {PROPERTY_SCHALE, 1, wand, {"EY_PropertySchaleEinlagig = 2"}, {2., 7}, 1},
      {PROPERTY_SCHALE, 0, wand, {"EY_PropertySchaleEinlagig = 2"}, wand, 0, "es muss ein Material ausgewaehlt werden\n"},
      {PROPERTY_ALLGEMEINE_SCHALE, 1, {1.5}, {"EY_PropertySchaleEinlagig = 2"}, {2., 5}, 1},
      {PROPERTY_ALLGEMEINE_SCHALE, 1, {1.5}, {"CX_PropertyMaterial = B"}, {1.5, 5}, 2},
      {PROPERTY_ALLGEMEINE_SCHALE,
       -1,
       lagen,
       {"TB_PropertySchaleMehrlagig = 1 10;0.25 20"},
       {1., 3, 2, 10., 0.25, 9, 3, 20.},
       -1},
      {PROPERTY_SCHALE, 1, wand, {"EY_PropertySchaleEinlagig = 0"}, wand, 1, "die Wandstaerke muss groesser null sein\n"},
      {PROPERTY_SCHALE,
       1,
       wand,
       {"CX_PropertyMaterial = B", "RB_PropertySchaleMehrlagig", "TB_PropertySchaleMehrlagig = 1 190;2 370;;3 -200"},
       {1., 5, 2, -170., 2., 5, 2, 10., 3., 5, 2, 160.},
       -1},
      {PROPERTY_SCHALE, -1, lagen, {"TB_PropertySchaleMehrlagig = 1 11;0.25 20"}, {1., 3, 2, 11., 0.25, 9, 3, 20.}, -1},
      {PROPERTY_SCHALE, -1, lagen, {"CX_PropertyMaterial = A"}, lagen, -1, "alle Lagen erhalten das gewaehlte Material"},
      {PROPERTY_SCHALE, -1, lagen, {"CX_PropertyMaterial = A", "Ja"}, {0.5, 3, 1, 10., 0.25, 9, 1, 20.}, -1, ""},
      {PROPERTY_SCHALE, -1, lagen, {"RB_PropertySchaleEinlagig", "EY_PropertySchaleEinlagig = 2"}, {2., 5}, 2},
  };
  for (const auto& f : faelle) {
    SCOPED_TRACE(std::to_string(f.typ) + " " + f.eingaben[0].text);
    const Spiel spiel = spielen([&] { netz(f.typ, f.material, f.vorher); }, bearbeiten(f.eingaben));
    // Looked up by name, so the checks hold whichever number P has after saving.
    const int p = propertynummer_bestimmen("P");
    EXPECT_EQ(werte(p), woerter(f.nachher));
    EXPECT_EQ(propertymaterial_lesen(p), f.neues_material);
    EXPECT_NE(propertytyp_lesen(p), PROPERTY_ALLGEMEINE_SCHALE) << "it would never yield";
    EXPECT_EQ(propertyfarbe_lesen(p), 7);
    EXPECT_EQ(elementproperty_lesen(1), p);
    EXPECT_EQ(elementproperty_lesen(2), propertynummer_bestimmen("ANDERE"));
    EXPECT_EQ(spiel.meldungen, nachrichten(f.meldungen));
  }
}

TEST_F(Properties, HoechstensFuenfundzwanzigLagen) {
  std::string viele = "TB_PropertySchaleMehrlagig = 1 0";
  // One layer is there already, so 25 more make 26, one above the limit.
  for (int i = 0; i < 25; ++i) viele += ";1 0";
  const Spiel spiel =
      spielen([] { netz(PROPERTY_SCHALE, 1, wand); }, bearbeiten({"RB_PropertySchaleMehrlagig", Handlung(viele)}));
  EXPECT_EQ(spiel.meldungen, "Nachricht: die Anzahl der Lagen darf maximal 25 betragen\n");
  EXPECT_EQ(werte(1), woerter(wand));
}

// P and ANDERE share a system with an origin. New axes for P leave ANDERE as it is; new ones again turn the system of P.
TEST_F(Properties, NeueAchsenDrehenNurDieEigeneProperty) {
  const auto geteilt = [] {
    netz(PROPERTY_SOLID, 1, {});
    // Three points: one on the x axis, one for the transverse direction, and the origin. The
    // dialog shows the difference to the origin, so x is (2,1,1) - (1,1,1) = (1,0,0).
    const std::vector<int> system = woerter({2., 1., 1., 1., 2., 1., 1., 1., 1.});
    koordinatensystem_schreiben("P", system.data());
    for (const int p : {1, 2}) propertykoordinatensystem_schreiben(p, 1);
    propertyphysik_schreiben(1, PHYSIK_STRUKTUR | PHYSIK_ALS_SCHALE);
  };
  const auto achsen = [](Text property) {
    const float* a = koordinatensystemachsen_lesen(propertykoordinatensystem_lesen(propertynummer_bestimmen(property)));
    return std::vector(a, a + 9);
  };
  const std::vector<float> alte = {2, 1, 1, 1, 2, 1, 1, 1, 1}, neue = {1, 1, 0, 0, 1, 0, 0, 0, 0},
                           spaetere = {0, 0, -1, 0, 1, 0, 0, 0, 0};
  // Saving without a change must not rewrite the points. 0 3 0 is parallel to the transverse
  // direction (0,1,0) and is refused. The first valid axis gives P a system of its own with its
  // origin at zero.
  const Spiel spiel = spielen(
      geteilt, {"TI_Prop_P", "MI_Property2Bearbeiten", [] { EXPECT_EQ(text_lesen("EY_PropertySolidXAchse"), "1.0 0.0 0.0"); },
                "BT_MenuSpeichern", [&] { EXPECT_EQ(achsen("P"), alte); }, "EY_PropertySolidXAchse = 0 3 0", "BT_MenuSpeichern",
                [&] { EXPECT_EQ(achsen("P"), alte); }, "EY_PropertySolidXAchse = 1 1 0", "BT_MenuSpeichern",
                [&] {
                  EXPECT_EQ(achsen("P"), neue);
                  EXPECT_EQ(achsen("ANDERE"), alte);
                  EXPECT_TRUE(propertyphysik_lesen(propertynummer_bestimmen("P")) & PHYSIK_ALS_SCHALE)
                      << "axes have nothing to do with it";
                },
                "EY_PropertySolidXAchse = 0 0 -1", "BT_MenuSpeichern",
                [&] {
                  EXPECT_EQ(achsen("P"), spaetere);
                  // The shared system and P's own: the second turn reuses the latter and adds no
                  // third.
                  EXPECT_EQ(koordinatensystem_anzahl(), 2);
                },
                "RB_PropertySolidNichtOrientiert", "BT_MenuSpeichern",
                [] {
                  // Without orientation the property drops its system and also the shell flag that
                  // the axis changes left alone.
                  const int p = propertynummer_bestimmen("P");
                  EXPECT_EQ(propertykoordinatensystem_lesen(p), 0);
                  EXPECT_EQ(propertyphysik_lesen(p), PHYSIK_STRUKTUR);
                }});
  EXPECT_EQ(spiel.meldungen, "Nachricht: x-Achse und Querrichtungsvektor duerfen nicht parallel sein\n");
}

TEST_F(Properties, QuerZumBalken) {
  const auto modell = [] {
    netz(PROPERTY_BALKEN, 1, allgemein);
    const int laengs[] = {E_BALKEN, 3, 1, 2, 1, 2};  // in x
    element_schreiben(laengs);
  };
  // -2 0 0 points against the beam but still along it, so the sign does not help. -2 1 0 has a
  // part across it and is taken.
  const Spiel spiel = spielen(modell, {"TI_Prop_P", "MI_Property2Bearbeiten", "EY_PropertyBalkenRichtungsvektor = -2 0 0",
                                       "BT_MenuSpeichern", "EY_PropertyBalkenRichtungsvektor = -2 1 0", "BT_MenuSpeichern"});
  EXPECT_EQ(spiel.meldungen, "Nachricht: der Querrichtungsvektor darf nicht in Richtung der Balken zeigen\n");
  // Behind the count, words 7 to 9 hold the direction, so 8 is its y. It stays 1 as typed and is
  // not scaled to unit length.
  EXPECT_EQ(integer2float(propertywerte_lesen(propertynummer_bestimmen("P"))[8]), 1);
}

TEST_F(Properties, BefehleDesBaums) {
  // The steps below set this word to -1 for a hidden element and to 1 for a shown one.
  const auto zeigwort = [](int e) { return *elementwort(e, 4, BEARBEITUNG); };
  const auto modell = [] {
    netz(PROPERTY_SCHALE, 1, wand);
    property_schreiben("FREI", PROPERTY_BALKEN, 1);
  };
  // Hiding the rest turns off square 2, which belongs to ANDERE. Deleting P is refused because
  // square 1 has it, so the colouring still finds three properties. FREI has no element and is the
  // one removed at the end.
  const Spiel spiel = spielen(modell, {"TI_Prop_P", "MI_Property2Ausblenden", [&] { EXPECT_EQ(zeigwort(1), -1); },
                                       "MI_Property2Einblenden", [&] { EXPECT_EQ(zeigwort(1), 1); }, "MI_Property2RestAusblenden",
                                       [&] { EXPECT_EQ(zeigwort(2), -1); }, "MI_Property2Loeschen", "MI_Property1Einfaerben",
                                       [] {
                                         EXPECT_EQ(propertyfarbe_lesen(1), 1);
                                         EXPECT_EQ(propertyfarbe_lesen(2), 2);
                                         EXPECT_EQ(propertyfarbe_lesen(3), 0) << "beams have no faces";
                                       },
                                       "MI_Property1FreieLoeschen", [] { EXPECT_EQ(property_anzahl(), 2); }});
  EXPECT_EQ(spiel.meldungen, "Nachricht: die Property kann nicht geloescht werden, da ein Element sie besitzt\n");
}

TEST_F(Properties, NurEineOptimierungBrauchtSie) {
  const auto modell = [] {
    netz(PROPERTY_SCHALE, 1, wand);
    const int ziel = property_schreiben("ZIEL", PROPERTY_SOLID, 1);
    // The count 8 covers the words after it, and the number of ZIEL is one of them. No element has
    // ZIEL, so this reference alone has to stop the deletion.
    const int optimierung[] = {8, R_TOPOLOGIEOPTIMIERUNG, 20, float2integer(0.3f), ziel, 0, 0, 0, 0};
    randbedingungen_schreiben(optimierung);
  };
  const Spiel spiel =
      spielen(modell, {"TI_Prop_ZIEL", "MI_Property2Loeschen", [] { EXPECT_TRUE(propertynummer_bestimmen("ZIEL")); }});
  EXPECT_EQ(spiel.meldungen, nachrichten("die Property kann nicht geloescht werden, da eine andere Definition sie verwendet"));
}

TEST_F(Properties, Farben) {
  constexpr char grenzen[] = "Nachricht: die drei RGB-Farben muessen Werte zwischen 0 und 255 haben\n";
  const auto modell = [] {
    netz(PROPERTY_SCHALE, 1, wand);
    property_schreiben("BALKEN", PROPERTY_BALKEN, 1);
  };
  // Red fills the highest byte, so 255 0 0 reads back as 0xFF0000. 256 is out of range and leaves
  // that colour in place.
  const Spiel spiel =
      spielen(modell, {"MI_Property1RGB", farbe_waehlen("CX_PropertyRGBFarbe", 12), "EY_PropertyRGBFarbe = 255 0 0",
                       [] { EXPECT_EQ(FEMfarbe_lesen(12), 0xFF0000); }, "EY_PropertyRGBFarbe = 256 0 0",
                       [] { EXPECT_EQ(FEMfarbe_lesen(12), 0xFF0000); }, "BT_PropertyRGBFarbe",
                       [] {
                         // Read before the initialisation overwrites the table: the button has to
                         // give back the colour of a fresh one.
                         const int farbe = FEMfarbe_lesen(12);
                         FEMfarben_initialisieren();
                         EXPECT_EQ(farbe, FEMfarbe_lesen(12));
                       },
                       "BT_MenuVerlassen", "TI_Prop_P", "MI_Property2Farbe", farbe_waehlen("CX_PropertyFarbeNummer", 10),
                       [] { EXPECT_EQ(propertyfarbe_lesen(1), 10); }, "BT_MenuVerlassen", "TI_Prop_BALKEN", "MI_Property2Farbe",
                       [] { EXPECT_EQ(key_lesen(), 0); }});
  EXPECT_EQ(spiel.meldungen,
            std::string(grenzen) + "Nachricht: es koennen nur Flaechen- und Volumenelemente Farben zugeordnet werden\n");
}

}  // namespace
}  // namespace korvex
