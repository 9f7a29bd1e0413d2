/*
 * Plays the material dialog, the library metal and the deletion of materials, and compares the
 * stored tables, number for number. tabelle() builds an expected table, material() stores one and
 * werte() reads back the blocks of a material, so the three have to agree on the layout.
 * Properties and their layers refer to materials by number. Deleting or saving may change these
 * numbers, so several checks look the number up by name at the end instead of relying on the one
 * from the start.
 */
#include "elements/materialwerte.h"
#include "model/material.h"
#include "model/property.h"
#include "viewer/spieler.h"

namespace korvex {
namespace {

struct Materialien : Spieler {};

using Tabelle = std::vector<int>;

// The first entry counts those after it, the identifier included: tabelle(1, {7, T}) gives 3, 1,
// 7, T, the last two as the bits of floats.
Tabelle tabelle(int kennung, std::initializer_list<float> werte) {
  Tabelle t = {static_cast<int>(werte.size()) + 1, kennung};
  for (const float wert : werte) t.push_back(float2integer(wert));
  return t;
}

// The values of a material in all their blocks.
std::vector<Tabelle> werte(Text material) {
  // Block b stands at place b - 1, and a block the material lacks is an empty table. An unknown
  // name has the number 0 and gives an empty list, which is how a test sees that no material was
  // made. The tables are copied, so they can be compared after the model has changed.
  std::vector<Tabelle> alle;
  const int m = materialnummer_bestimmen(material);
  for (int block = MATERIAL_ELASTIZITAET; m && block <= MATERIAL_WAERMEKAPAZITAET; ++block) {
    const int* t = materialwerte_lesen(m, block);
    alle.push_back(t ? Tabelle(t, t + t[0] + 1) : Tabelle{});
  }
  return alle;
}

// The values name no material, they go to the one just written. The name therefore has to come
// first.
void material(Text name, const std::vector<std::pair<int, Tabelle>>& bloecke) {
  material_schreiben(name);
  for (const auto& [block, t] : bloecke) materialwerte_schreiben(block, t.data());
}

// Stands in the temperature column of a row that holds for no particular temperature.
constexpr float T = keine_temperatur;

TEST_F(Materialien, NeuesMaterialIstDasDerBibliothek) {
  // Both decimal signs are typed, 2,1e5 and 1.2e-5, and have to give the same floats as the
  // library. Feder is material 1, so the metal becomes number 2.
  spielen([] {}, {"TI_Material", "MI_Material1Neu", "EY_MaterialName = Feder", "EY_MaterialIsotropEmodul = 2,1e5",
                  "EY_MaterialIsotropQuerkontraktion = 0,3", "EY_MaterialDichte = 7,85e-9",
                  "EY_MaterialWaermeausdehnung = 1.2e-5", "BT_MenuSpeichern", "BT_MenuVerlassen", [] {
                    befehl_ausfuehren("MI_Material1Stahl");
                    const Text stahl = materialname(2);
                    EXPECT_EQ(stahl, sprache() == ENGLISCH ? "Steel" : "Stahl");
                    EXPECT_EQ(werte("Feder"), werte(stahl));
                    // The tree entry is found by the material's name, so it goes before the
                    // material does.
                    kwElement_loeschen("TI_Mat_" + std::string(stahl));
                    material_markieren(2, GEWAEHLT);
                    saetze_verdichten(speicher[MATERIALIEN]);  // its name is the language's
                  }});
}

// Solids without a material take the metal: a single one at once, several after a question, sheets never.
TEST_F(Materialien, DieBibliothekVersorgtVolumen) {
  // Gummi is material 1, the metal becomes 2, and 0 is a property without a material. In the
  // second case two properties lack one, but one of them is a sheet: a single solid is left, so no
  // question comes. A question without an answer is logged as a message and counts as no.
  const struct {
    std::vector<int> typen, vorher, nachher;
    bool ja;
    std::string meldungen;
  } faelle[] = {
      {{PROPERTY_SOLID}, {0}, {2}, false, ""},
      {{PROPERTY_SOLID, PROPERTY_SCHALE, PROPERTY_SOLID}, {0, 0, 1}, {2, 0, 1}, false, ""},
      {{PROPERTY_SOLID, PROPERTY_SOLID}, {0, 0}, {2, 2}, true, ""},
      {{PROPERTY_SOLID, PROPERTY_SOLID},
       {0, 0},
       {0, 0},
       false,
       "Nachricht: Soll Stahl fuer alle 2 Properties ohne Material gelten?\n"},
      {{PROPERTY_SOLID}, {1}, {1}, false, "Nachricht: die Volumen behalten ihr Material, bis ihre Property ein anderes nennt\n"},
  };
  for (const auto& f : faelle) {
    const auto modell = [&] {
      material_schreiben("Gummi");
      for (std::size_t i = 0; i < f.typen.size(); ++i) property_schreiben("P" + std::to_string(i), f.typen[i], f.vorher[i]);
    };
    std::vector<Handlung> handlungen = {"TI_Material", "MI_Material1Stahl"};
    // An answer is laid down ahead of the action that asks, hence at the front.
    if (f.ja) handlungen.insert(handlungen.begin(), "Ja");
    // The question names the metal, and that name depends on the language; the play is therefore
    // bound to German.
    EXPECT_EQ(einmal_spielen(DEUTSCH, modell, handlungen).meldungen, f.meldungen);
    for (std::size_t i = 0; i < f.nachher.size(); ++i) EXPECT_EQ(propertymaterial_lesen(static_cast<int>(i) + 1), f.nachher[i]);
  }
}

// A metal that is there already goes to the parts that came since, and is refused when all have it.
TEST_F(Materialien, DieBibliothekVersorgtAuchSpaetereVolumen) {
  // The first call makes the metal and gives it to A, the second finds it there and gives it to B.
  // By the third no solid is without one, so the message appears once and the count stays 1.
  const Spiel spiel = einmal_spielen(DEUTSCH, [] { property_schreiben("A", PROPERTY_SOLID, 0); },
                                     {"TI_Material", "MI_Material1Stahl", [] { property_schreiben("B", PROPERTY_SOLID, 0); },
                                      "TI_Material", "MI_Material1Stahl", "TI_Material", "MI_Material1Stahl"});
  EXPECT_EQ(spiel.meldungen, "Nachricht: das Material existiert bereits\n");
  EXPECT_EQ(material_anzahl(), 1);
  for (const int p : {1, 2}) EXPECT_EQ(propertymaterial_lesen(p), 1);
}

// What the fields say, and the tables that come of it; or the messages, and no material.
TEST_F(Materialien, Eingaben) {
  const struct {
    const char* was;
    // These run after the name M has been typed, so a case may overwrite it, with ALT or with
    // nothing. A plastic row is typed as strain and stress but stored as stress, strain,
    // temperature: "0.1 150.0" becomes 150, 0.1, T. Three moduli need three numbers in one field;
    // a lone 0.302504 is refused.
    std::vector<Handlung> eingaben;
    // The checks do not stop at the first fault, so one save can give several lines, in the order
    // of the checks. The rows 0.05 100, 0.04 110, 0.06 90 break three rules at once: the first
    // strain is not zero, the second falls below it, and the stress drops from 110 to 90. A number
    // too large for a float, such as 1e99, counts as no number.
    std::string meldungen;
    // Empty means that nothing may be stored. The third row in kinematic hardening is the
    // exception among the messages: it is dropped with a note, and the material is still made. The
    // limits differ by field: a ratio of 0 or 0.5 is taken for an isotropic material and 0.51 is
    // not, an expansion of 0 is stored, a density of 0 is refused.
    std::vector<std::pair<int, Tabelle>> soll;
  } faelle[] = {
      {"strain and stress",
       {"EY_MaterialIsotropEmodul = 100", "EY_MaterialIsotropQuerkontraktion = 0.5", "RB_MaterialIsotropIsotropePlastizitaet",
        "TB_MaterialIsotropPlastizitaet = 0.0 100.0;0.1 150.0"},
       "",
       {{MATERIAL_ELASTIZITAET, tabelle(ISOTROP, {100, 0.5f, T})},
        {MATERIAL_PLASTIZITAET, tabelle(ISOTROPE_VERFESTIGUNG, {100, 0, T, 150, 0.1f, T})}}},
      {"kinematic hardening takes two rows",
       {"EY_MaterialIsotropEmodul = 100", "EY_MaterialIsotropQuerkontraktion = 0", "RB_MaterialIsotropKinematischePlastizitaet",
        "TB_MaterialIsotropPlastizitaet = 0 100;0.1 150;0.2 160"},
       "bei kinematischer Plastizitaet werden nur die beiden ersten Zeilen beruecksichtigt\n",
       {{MATERIAL_ELASTIZITAET, tabelle(ISOTROP, {100, 0, T})},
        {MATERIAL_PLASTIZITAET, tabelle(KINEMATISCHE_VERFESTIGUNG, {100, 0, T, 150, 0.1f, T})}}},
      {"lamina",
       {"CX_MaterialTyp = ebene Elastizitaet", "EY_MaterialLaminatEmodul = 140000 9000",
        "EY_MaterialLaminatQuerkontraktion = 0.33333", "EY_MaterialLaminatGmodul = 5 6 7", "EY_MaterialWaermeausdehnung = 0"},
       "",
       {{MATERIAL_ELASTIZITAET, tabelle(LAMINA, {140000, 9000, 0.33333f, 5, 6, 7, T})},
        {MATERIAL_AUSDEHNUNG, tabelle(1, {0, T})}}},
      {"orthotropic, with a density",
       {"CX_MaterialTyp = orthotrope Elastizitaet", "EY_MaterialOrthotropEmodul = 1 2 3",
        "EY_MaterialOrthotropQuerkontraktion = 0.1 0.2 0.3", "EY_MaterialOrthotropGmodul = 4 5 6", "EY_MaterialDichte = 7"},
       "",
       {{MATERIAL_ELASTIZITAET, tabelle(INGENIEURKONSTANTEN, {1, 2, 3, 0.1f, 0.2f, 0.3f, 4, 5, 6, T})},
        {MATERIAL_DICHTE, tabelle(1, {7, T})}}},
      {"beech, whose fibres allow more than 0.5",
       {"CX_MaterialTyp = orthotrope Elastizitaet", "EY_MaterialOrthotropEmodul = 14000 2280 1160",
        "EY_MaterialOrthotropQuerkontraktion = 0.45 0.51 0.75", "EY_MaterialOrthotropGmodul = 1640 1080 470"},
       "",
       {{MATERIAL_ELASTIZITAET, tabelle(INGENIEURKONSTANTEN, {14000, 2280, 1160, 0.45f, 0.51f, 0.75f, 1640, 1080, 470, T})}}},
      {"the same the other way round",
       {"CX_MaterialTyp = orthotrope Elastizitaet", "EY_MaterialOrthotropEmodul = 1160 2280 14000",
        "EY_MaterialOrthotropQuerkontraktion = 0.45 0.51 0.75", "EY_MaterialOrthotropGmodul = 1640 1080 470"},
       "die Querkontraktionen sind zu gross fuer diese Emodule\n",
       {}},
      {"0.3,0.25,0.4, as the entry takes it",
       {"CX_MaterialTyp = orthotrope Elastizitaet", "EY_MaterialOrthotropEmodul = 1 1 1",
        "EY_MaterialOrthotropQuerkontraktion = 0.302504", "EY_MaterialOrthotropGmodul = 1 1 1"},
       "eine Eingabe ist keine Zahl\n",
       {}},
      {"no name, no modulus",
       {"EY_MaterialName = "},
       "es ist kein Materialname angegeben\nder Emodul muss groesser null sein\n"
       "die Querkontraktion muss zwischen null und 0.5 liegen\n",
       {}},
      {"beyond all numbers",
       {"EY_MaterialIsotropEmodul = 1e99", "EY_MaterialIsotropQuerkontraktion = 0.3"},
       "eine Eingabe ist keine Zahl\n",
       {}},
      {"a name that exists",
       {"EY_MaterialName = ALT", "EY_MaterialIsotropEmodul = 100", "EY_MaterialIsotropQuerkontraktion = 0.51"},
       "das Material existiert bereits\ndie Querkontraktion muss zwischen null und 0.5 liegen\n",
       {}},
      {"sheets and fibres have one too",
       {"CX_MaterialTyp = ebene Elastizitaet", "EY_MaterialLaminatEmodul = 9 9", "EY_MaterialLaminatGmodul = 3 3 3"},
       "es ist keine Querkontraktion angegeben\n",
       {}},
      {"one row is no curve",
       {"EY_MaterialIsotropEmodul = 100", "RB_MaterialIsotropIsotropePlastizitaet", "TB_MaterialIsotropPlastizitaet = 0 100"},
       "die Querkontraktion muss zwischen null und 0.5 liegen\n"
       "bei Plastizitaet muessen mindestens zwei Zeilen angegeben werden\n",
       {}},
      {"a curve that begins late, then falls",
       {"EY_MaterialIsotropEmodul = 100", "EY_MaterialIsotropQuerkontraktion = 0", "RB_MaterialIsotropIsotropePlastizitaet",
        "TB_MaterialIsotropPlastizitaet = 0.05 100;0.04 110;0.06 90", "EY_MaterialDichte = 0"},
       "die plastische Dehnung in der ersten Zeile muss gleich null sein\ndie plastische Dehnung muss aufsteigend sein\n"
       "die Spannung in der Plastizitaetsdefinition muss groesser null und aufsteigend sein\ndie Dichte muss groesser null sein\n",
       {}},
  };
  // For orthotropic materials the limit depends on the moduli: the square of a ratio has to stay
  // below the quotient of the two moduli it couples. With the third ratio between the second and
  // third direction, 0.75 squared is 0.56, which fits under 2280 / 1160 = 1.97 but not under 2280
  // / 14000 = 0.16.
  for (const auto& f : faelle) {
    SCOPED_TRACE(f.was);
    std::vector<Handlung> handlungen = {"TI_Material", "MI_Material1Neu", "EY_MaterialName = M"};
    handlungen.insert(handlungen.end(), f.eingaben.begin(), f.eingaben.end());
    handlungen.insert(handlungen.end(), {"BT_MenuSpeichern", "BT_MenuVerlassen"});
    // ALT is there beforehand so that a case can collide with it.
    const Spiel spiel = spielen([] { material("ALT", {}); }, handlungen);
    EXPECT_EQ(spiel.meldungen, nachrichten(f.meldungen));
    // Shaped like the result of werte(): no entries for a material that was not made, otherwise
    // one for each block, with those not named in soll left empty.
    std::vector<Tabelle> tabellen(f.soll.empty() ? 0 : MATERIAL_WAERMEKAPAZITAET);
    for (const auto& [block, t] : f.soll) tabellen[block - 1] = t;
    EXPECT_EQ(werte("M"), tabellen);
  }
}

// The branches below it move down.
TEST_F(Materialien, NeueBrauchenPlatzImBaum) {
  // The tree's branch is open, so a new material needs a row. The height is read before the tree
  // is updated by hand; if the dialog had left that update out, the call would change it.
  einmal_spielen(
      DEUTSCH, [] { material("ALT", {}); },
      {[] { kwTreeviewItem_Expandieren_setzen("TI_Material", 1), kwTreeview_Update("TV_Strukturbaum"); }, "MI_Material1Neu",
       "EY_MaterialIsotropEmodul = 100", "BT_MenuSpeichern", "EY_MaterialName = M2", "BT_MenuSpeichern", "BT_MenuVerlassen",
       [] {
         const Element& baum = *kwElement_suchen(KW_TREEVIEW, "TV_Strukturbaum");
         const int hoehe = baum.hoehe;
         kwTreeview_Update("TV_Strukturbaum");
         EXPECT_EQ(baum.hoehe, hoehe);
       }});
}

// A material as decks bring it: two temperatures, conductivity. The dialog shows a part of it.
void warmer_stahl() {
  // WARM is material 1 and GUMMI 2 when the model was empty before. The modulus falls from 206843
  // at 20 degrees to 190000 at 400.
  material("WARM", {{MATERIAL_ELASTIZITAET, tabelle(ISOTROP, {206843, 0.33333f, 20, 190000, 0.33333f, 400})},
                    {MATERIAL_DICHTE, tabelle(1, {7.8e-9f, 20})},
                    {MATERIAL_PLASTIZITAET, tabelle(ISOTROPE_VERFESTIGUNG, {100.1f, 0, 20, 150, 0.1f, 20})},
                    {MATERIAL_WAERMELEITUNG, tabelle(1, {50, T})}});
  material("GUMMI", {{MATERIAL_ELASTIZITAET, tabelle(NEO_HOOKE, {1, 2, T})}});
  // After the count 8 come two layers of four entries, each with its material in third place:
  // entry 3 is GUMMI, entry 7 is WARM. These numbers fit an empty model; with materials ahead of
  // them they have to be set anew, as Loeschen does.
  const int schichten[] = {8, 0, 5, 2, 0, 0, 5, 1, 0};
  property_schreiben("LAGEN", PROPERTY_SCHALE, -1);
  propertywerte_schreiben(schichten);
}

TEST_F(Materialien, WasNiemandBeruehrtBleibt) {
  spielen(warmer_stahl, {"TI_Mat_WARM", "MI_Material2Bearbeiten", "BT_MenuSpeichern", "BT_MenuVerlassen", "TI_Mat_GUMMI",
                         "MI_Material2Bearbeiten", "BT_MenuSpeichern", "BT_MenuVerlassen", [] {
                           // The image of the played model has to be taken before the reset. The
                           // same model is then built afresh, and the two must not differ in any
                           // number, including the temperatures and the conductivity that the
                           // dialog does not show.
                           const std::vector<int> gespielt = modellabbild();
                           daten_initialisieren();
                           warmer_stahl();
                           EXPECT_EQ(gespielt, modellabbild());
                         }});
}

TEST_F(Materialien, ZahlenStehenDaWieGetippt) {
  // The texts are compared, not the numbers: 210000 written as 2.1e+05 would be the same value and
  // still fail.
  spielen([] {},
          {"TI_Material", "MI_Material1Neu", "EY_MaterialName = M", "EY_MaterialIsotropEmodul = 210000",
           "EY_MaterialDichte = 7.85e-9", "BT_MenuSpeichern", "BT_MenuVerlassen", "TI_Mat_M", "MI_Material2Bearbeiten", [] {
             EXPECT_EQ(text_lesen("EY_MaterialIsotropEmodul"), "210000");
             EXPECT_EQ(text_lesen("EY_MaterialDichte"), "7.85e-9");
           }});
}

TEST_F(Materialien, EineNeueDichteAendertNurDieDichte) {
  std::vector<Tabelle> vorher;
  // The model is built inside the play, so the old tables can be read no earlier than in its first
  // action.
  spielen(warmer_stahl, {[&] { vorher = werte("WARM"); }, "TI_Mat_WARM", "MI_Material2Bearbeiten", "EY_MaterialDichte = 8e-9",
                         "BT_MenuSpeichern", "BT_MenuVerlassen",
                         [&] {
                           // The typed density keeps the temperature 20 of the row it replaces;
                           // the other blocks stay as they were.
                           vorher[MATERIAL_DICHTE - 1] = tabelle(1, {8e-9f, 20});
                           EXPECT_EQ(werte("WARM"), vorher);
                           EXPECT_EQ(propertywerte_lesen(1)[7], materialnummer_bestimmen("WARM")) << "a layer lost its material";
                           EXPECT_EQ(propertywerte_lesen(1)[3], materialnummer_bestimmen("GUMMI"));
                         }});
}

// Two moduli are stored, one is shown: a question before they become one.
TEST_F(Materialien, VerdeckteTemperaturenErstNachEinerFrage) {
  // Block 0 of the list is the elasticity. Without the answer both rows remain; with it one row is
  // left, with the ratio as it was and no temperature.
  for (const bool ja : {false, true}) {
    std::vector<Handlung> handlungen = {"TI_Mat_WARM", "MI_Material2Bearbeiten", "EY_MaterialIsotropEmodul = 1000"};
    if (ja) handlungen.push_back("Ja");
    handlungen.push_back("BT_MenuSpeichern");
    spielen(warmer_stahl, handlungen);
    EXPECT_EQ(werte("WARM")[0],
              ja ? tabelle(ISOTROP, {1000, 0.33333f, T}) : tabelle(ISOTROP, {206843, 0.33333f, 20, 190000, 0.33333f, 400}));
  }
}

// GUMMI and WARM are in layers, FREI is in no property.
TEST_F(Materialien, Loeschen) {
  const auto modell = [] {
    material("FREI", {});
    material("AUCH", {});
    warmer_stahl();
    // With FREI and AUCH written first, WARM is material 3 and GUMMI 4, so the layers get these
    // numbers in place of 1 and 2.
    propertywerte_lesen(1)[3] = 3, propertywerte_lesen(1)[7] = 4;
  };
  // WARM is refused, AUCH goes and leaves three, then FREI goes as well and leaves two. GUMMI
  // thereby moves from 4 to 2, and its layer has to carry the new number, or it would point past
  // the end.
  const Spiel spiel = spielen(modell, {"TI_Mat_WARM", "MI_Material2Loeschen", "TI_Mat_AUCH", "MI_Material2Loeschen",
                                       [] { EXPECT_EQ(material_anzahl(), 3); }, "TI_Material", "MI_Material1FreieLoeschen",
                                       [] {
                                         EXPECT_EQ(material_anzahl(), 2);
                                         EXPECT_FALSE(kwElementnummer_bestimmen(KW_ALLE, "TI_Mat_FREI"));
                                         EXPECT_EQ(propertywerte_lesen(1)[7], materialnummer_bestimmen("GUMMI"));
                                       }});
  EXPECT_EQ(spiel.meldungen, "Nachricht: das Material kann nicht geloescht werden, da eine Property es besitzt\n");
}

}  // namespace
}  // namespace korvex
