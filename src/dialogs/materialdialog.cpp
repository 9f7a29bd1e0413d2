// Materials: the dialog that makes and changes them, and four metals that come with the program.
//
// A part of a material that nobody touched stays word by word, with the rows that the dialog doesn't show.
#include <algorithm>
#include <array>

#include "elements/materialwerte.h"
#include "model/einstellungen.h"
#include "model/material.h"
#include "model/property.h"
#include "model/verweise.h"
#include "toolkit/auswahlliste.h"
#include "toolkit/baum.h"
#include "toolkit/button.h"
#include "toolkit/container.h"
#include "toolkit/dienste.h"
#include "toolkit/eingabe.h"
#include "toolkit/tastenfilter.h"
#include "viewer/befehle.h"
#include "viewer/dateien.h"
#include "viewer/dialog.h"
#include "viewer/rueckfragen.h"
#include "viewer/strukturbaum.h"
#include "viewer/teile.h"

namespace korvex {

namespace {

// The running key decides between two ways through the dialog. With neues_material, oeffnen leaves
// the name free and speichern reads every group and refuses a name that exists. With
// vorhandenes_material the name is locked and speichern reads only the groups that were touched;
// the others go back word by word.
constexpr int neues_material = 2100, vorhandenes_material = 2110;
constexpr int anordnung = 11;

// These names tie the rows of teile to the functions below. Parts that only the table of laws
// needs are spelled out there and in teile, and both spellings have to agree.
constexpr Text name = "EY_MaterialName", gesetz = "CX_MaterialTyp", dichte = "EY_MaterialDichte",
               ausdehnung = "EY_MaterialWaermeausdehnung", isotrop = "CO_MaterialIsotrop", orthotrop = "CO_MaterialOrthotrop",
               laminat = "CO_MaterialLaminat", fliesskurve = "CO_MaterialPlastizitaet",
               fliesswerte = "TB_MaterialIsotropPlastizitaet", elastisch = "RB_MaterialIsotropKeinePlastizitaet",
               isotrop_plastisch = "RB_MaterialIsotropIsotropePlastizitaet",
               kinematisch_plastisch = "RB_MaterialIsotropKinematischePlastizitaet", uebriges = "CO_MaterialDichteundWaerme";

constexpr Dialogmodus modi[] = {
    {.schluessel = neues_material, .menue = "MI_Material1Neu", .titel = "Material", .speichern = "Material speichern"},
    {.schluessel = vorhandenes_material,
     .menue = "MI_Material2Bearbeiten",
     .titel = "Material",
     .speichern = "Material speichern"}};
// The starting state has to fit together: the box names the isotropic law, so only its panel is
// visible, and elastisch is ticked, so the yield curve is hidden. The texts of the three CI_ rows
// must equal those in gesetze, because gewaehltes_gesetz finds the law by its text.
constexpr Dialogteil teile[] = {
    {"CO_MaterialName", "", 0, 0, 215, 45},
    {"LB_MaterialName", "CO_MaterialName", 10, 0, 204, 20, "Materialname:"},
    {name, "CO_MaterialName", 90, 25, 124, 20, "", "", EINGABE_FREI},
    {"CO_MaterialTyp", "", 0, 0, 215, 30},
    {gesetz, "CO_MaterialTyp", 10, 5, 204, 20, "isotrope Elastizitaet"},
    {"CI_MaterialIsotrop", gesetz, 0, 0, 0, 0, "isotrope Elastizitaet"},
    {"CI_MaterialOrthotrop", gesetz, 0, 0, 0, 0, "orthotrope Elastizitaet"},
    {"CI_MaterialLaminat", gesetz, 0, 0, 0, 0, "ebene Elastizitaet"},
    {isotrop, "", 0, 0, 215, 175},
    {"LB_MaterialIsotropEmodul", isotrop, 10, 0, 204, 20, "Emodul E:"},
    {"EY_MaterialIsotropEmodul", isotrop, 90, 25, 124, 20, "", "Elastizitaetsmodul eines isotropen Materials", EINGABE_GROESSE},
    {"LB_MaterialIsotropQuerkontraktion", isotrop, 10, 50, 204, 20, "Querkontraktion v:"},
    {"EY_MaterialIsotropQuerkontraktion", isotrop, 90, 75, 124, 20, "", "Querkontraktionszahl eines isotropen Materials",
     EINGABE_GROESSE},
    {elastisch, isotrop, 10, 100, 204, 20, "keine Plastizitaet", "linear-elastisches Material", 0, ANGEKREUZT},
    {isotrop_plastisch, isotrop, 10, 125, 204, 20, "isotrope Plastizitaet", "plastisches Material mit isotroper Plastizitaet"},
    {kinematisch_plastisch, isotrop, 10, 150, 204, 20, "kinematische Plastizitaet",
     "plastisches Material mit kinematischer Plastizitaet"},
    {fliesskurve, isotrop, 0, 150, 215, 65, "", "", 0, VERBORGEN},
    {"LB_MaterialIsotropPlastizitaet", fliesskurve, 30, 0, 184, 20, "plas. Dehnung und Spannung:"},
    {fliesswerte, fliesskurve, 90, 25, 124, 40, "",
     "in jeder Zeile steht ein Wertepaar des Polygonzugs des plastischen Spannungs-Dehnungsdiagramms, die erste plastische "
     "Dehnung muss gleich null sein, zum Beispiel:;0.0  100.0;0.1  150.0",
     EINGABE_ZWEI_GROESSEN},
    {orthotrop, "", 0, 0, 219, 145, "", "", 0, VERBORGEN},
    {"LB_MaterialOrthotropEmodul", orthotrop, 10, 0, 204, 20, "Emodul E1 E2 E3:"},
    {"EY_MaterialOrthotropEmodul", orthotrop, 90, 25, 124, 20, "", "drei Elastititaetsmodule in x-,y- und z-Richtung",
     EINGABE_DREI_GROESSEN},
    {"LB_MaterialOrthotropQuerkontraktion", orthotrop, 10, 50, 209, 20, "Querkontraktion v12 v13 v23:"},
    {"EY_MaterialOrthotropQuerkontraktion", orthotrop, 90, 75, 124, 20, "", "drei Querkontraktionswerte", EINGABE_DREI_GROESSEN},
    {"LB_MaterialOrthotropGmodul", orthotrop, 10, 100, 204, 20, "Gmodul G12 G13 G23:"},
    {"EY_MaterialOrthotropGmodul", orthotrop, 90, 125, 124, 20, "", "drei Schubmodule", EINGABE_DREI_GROESSEN},
    {laminat, "", 0, 0, 215, 145, "", "", 0, VERBORGEN},
    {"LB_MaterialLaminatEmodul", laminat, 10, 0, 204, 20, "Emodul E1 E2:"},
    {"EY_MaterialLaminatEmodul", laminat, 90, 25, 124, 20, "", "zwei Elastititaetsmodule fuer ebene Materialdefinition",
     EINGABE_ZWEI_GROESSEN},
    {"LB_MaterialLaminatQuerkontraktion", laminat, 10, 50, 204, 20, "Querkontraktion v12:"},
    {"EY_MaterialLaminatQuerkontraktion", laminat, 90, 75, 124, 20, "", "eine Querkontraktion fuer ebene Materialdefinition",
     EINGABE_GROESSE},
    {"LB_MaterialLaminatGmodul", laminat, 10, 100, 204, 20, "Gmodul G12 G13 G23:"},
    {"EY_MaterialLaminatGmodul", laminat, 90, 125, 124, 20, "", "drei Schubmodule fuer ebene Materialdefinition",
     EINGABE_DREI_GROESSEN},
    {uebriges, "", 0, 0, 215, 95},
    {"LB_MaterialDichte", uebriges, 10, 0, 204, 20, "Dichte:"},
    {dichte, uebriges, 90, 25, 124, 20, "", "Dichte wird nur bei dynamischer Berechnung und Schwerkraft benoetigt",
     EINGABE_GROESSE},
    {"LB_MaterialWaermeausdehnung", uebriges, 10, 50, 204, 20, "Waermeausdehnung:"},
    {ausdehnung, uebriges, 90, 75, 124, 20, "", "Waermeausdehnung wird nur bei temperaturabhaengigem Material benoetigt",
     EINGABE_GROESSE},
    {"CO_Material_OkAbbrechen", "", 0, 0, 215, 40},
};
// One event serves all four controls, since anordnen works out the whole layout from what is
// chosen now and needn't know which of them was used.
constexpr Steuerung steuerungen[] = {
    {gesetz, anordnung}, {elastisch, anordnung}, {isotrop_plastisch, anordnung}, {kinematisch_plastisch, anordnung}};

// ---- The laws of elasticity: what their panels ask for, in the order of the record

using Pruefung = bool (*)(float);
// Both ends, 0 and 0.5, are allowed for querkontraktion. A NaN fails either test, as its
// comparisons are false.
constexpr Pruefung positiv = [](float x) { return x > 0; }, querkontraktion = [](float v) { return v >= 0 && v <= 0.5f; };
constexpr Pruefung beliebig = [](float) { return true; };  // the other constants tell

// One entry of a panel with as many numbers as anzahl says. A Feld with anzahl 0 fills up the
// array of a law with fewer than three entries, so loops over felder have to skip it or cope with
// no numbers.
struct Feld {
  Text entry = {};
  std::size_t anzahl = 0;
  Pruefung pruefung = positiv;
  Text meldung = {};
};
// The order of felder, and of the numbers in each, is the order of the values in the record.
// Showing and reading both walk through it, so a swap here would shift values in both directions.
struct Gesetz {
  Elastizitaet kennung;
  Text text, tafel;
  std::array<Feld, 3> felder;
};
// Used with the test beliebig, which lets every number pass, so this message comes only when the
// entry is empty.
constexpr Text keine_querkontraktion = "es ist keine Querkontraktion angegeben";
// The rows hold 2, 6 and 9 values. The first law is also the fallback of elastizitaet_zeigen, so
// ISOTROP has to stay in front; the order of the others is free, as they are found by kind or by
// text.
constexpr Gesetz gesetze[] = {
    {ISOTROP,
     "isotrope Elastizitaet",
     isotrop,
     {{{"EY_MaterialIsotropEmodul", 1, positiv, "der Emodul muss groesser null sein"},
       {"EY_MaterialIsotropQuerkontraktion", 1, querkontraktion, "die Querkontraktion muss zwischen null und 0.5 liegen"}}}},
    {LAMINA,
     "ebene Elastizitaet",
     laminat,
     {{{"EY_MaterialLaminatEmodul", 2, positiv, "die Emodule E1 und E2 muessen groesser null sein"},
       {"EY_MaterialLaminatQuerkontraktion", 1, beliebig, keine_querkontraktion},
       {"EY_MaterialLaminatGmodul", 3, positiv, "die Gmodule G12, G13 und G23 muessen groesser null sein"}}}},
    {INGENIEURKONSTANTEN,
     "orthotrope Elastizitaet",
     orthotrop,
     {{{"EY_MaterialOrthotropEmodul", 3, positiv, "die Emodule E1, E2 und E3 muessen groesser null sein"},
       {"EY_MaterialOrthotropQuerkontraktion", 3, beliebig, keine_querkontraktion},
       {"EY_MaterialOrthotropGmodul", 3, positiv, "die Gmodule G12, G13 und G23 muessen groesser null sein"}}}},
};

// The box must hold one of the translated texts, since the result of the search is dereferenced as
// it is. The reference points into gesetze itself, which anordnen needs to compare addresses.
const Gesetz& gewaehltes_gesetz() {
  const std::string text = text_lesen(gesetz);
  return *std::ranges::find_if(gesetze, [&](const Gesetz& g) { return physik_sprache(g.text) == text; });
}

// 0 stands for elastic, and plastizitaet_eingeben takes it as the order to drop the yield curve.
int gewaehlte_verfestigung() {
  return kwRadiobutton_Markierung_lesen(isotrop_plastisch)       ? ISOTROPE_VERFESTIGUNG
         : kwRadiobutton_Markierung_lesen(kinematisch_plastisch) ? KINEMATISCHE_VERFESTIGUNG
                                                                 : 0;
}

// Both kinds of hardening share the one container with the yield curve, so what was typed stays
// when the user switches between them.
constexpr Klappzeile verfestigungen[] = {{elastisch}, {isotrop_plastisch, fliesskurve}, {kinematisch_plastisch, fliesskurve}};

// The panels and the height of the isotropic one are set first, and dialog_anordnen comes last to
// place the parts with these sizes. Called on opening and after each change of law or hardening.
void anordnen() {
  for (const Gesetz& g : gesetze) kwContainer_Sichtbarkeit_setzen(g.tafel, &g == &gewaehltes_gesetz());
  kwContainer_Abmessungen_setzen(isotrop, 0, 0, 215, aufklappen(verfestigungen, 100));
  dialog_anordnen();
}

// ---- Tables of values: {n, kind, rows that end with their temperature}

using Werte = std::array<std::vector<int>, MATERIAL_ENDE>;  // by block; empty: the material has none

// Copies the words, so speichern can compare old and new by value and still has the old tables
// while it writes the new record. Index 0 stays empty, as blocks count from 1.
Werte tabellen_lesen(int material) {
  Werte werte;
  for (int b = 1; b < MATERIAL_ENDE; ++b)
    if (const int* tabelle = materialwerte_lesen(material, b)) {
      const std::span<const int> woerter = zaehlfeld(tabelle);
      werte[b] = {woerter.begin(), woerter.end()};
    }
  return werte;
}

// Words in one row, its temperature included: a density takes 2 (value, temperature), a yield
// point 3 (stress, strain, temperature), an expansion of kind 2 takes 4, which is three values and
// the temperature.
int zeilenbreite(int block, int kennung) {
  switch (block) {
    case MATERIAL_ELASTIZITAET: return elastizitaetsbreite(kennung);
    case MATERIAL_PLASTIZITAET: return kennung == VISKOSITAET ? 2 : 3;
    case MATERIAL_AUSDEHNUNG: return kennung == 2 ? 4 : 2;
    default: return 2;
  }
}

// True when all rows end with the same word. The table must not be empty, because its kind is read
// first; both callers see to that.
bool hat_eine_temperatur(int block, std::span<const int> tabelle) {
  const std::size_t breite = static_cast<std::size_t>(zeilenbreite(block, tabelle[1]));
  // The count and the kind come first, so the first temperature is at 1 + breite. In a density
  // table {5, 1, a, T1, b, T2} the loop looks at words 3 and 5 and compares them with the last
  // word.
  for (std::size_t i = 1 + breite; i < tabelle.size(); i += breite)
    if (tabelle[i] != tabelle.back()) return false;
  return true;
}

// What is typed anew holds at the same temperature as before.
int bisherige_temperatur(int block, std::span<const int> tabelle) {
  // Rows with different temperatures leave no single one to take over, so the new table gets
  // keine_temperatur, just as when there was none before.
  return !tabelle.empty() && hat_eine_temperatur(block, tabelle) ? tabelle.back() : float2integer(keine_temperatur);
}

// Tells whether the entries show everything a table holds. speichern asks the user before it
// replaces one for which this is false; an empty table has nothing to lose.
bool ganz_zu_sehen(int block, std::span<const int> tabelle) {
  if (tabelle.empty()) return true;
  // The largest kind that the dialog has entries for, block by block. An expansion of kind 2 is
  // above 1 and counts as partly hidden, because only its first value gets an entry.
  const int groesste_kennung = block == MATERIAL_ELASTIZITAET   ? INGENIEURKONSTANTEN
                               : block == MATERIAL_PLASTIZITAET ? KINEMATISCHE_VERFESTIGUNG
                                                                : 1;
  return tabelle[1] <= groesste_kennung && hat_eine_temperatur(block, tabelle);
}

// Builds one row for every breite values and ends each with the temperature. The number of values
// has to be a multiple of breite, or the last row would lack its temperature. With {210000, 0.3},
// breite 2 and temperature T the result is {4, kind, 210000, 0.3, T}, the values as the bits of
// floats.
std::vector<int> tabelle_bauen(int kennung, std::span<const float> werte, std::size_t breite, int temperatur) {
  std::vector<int> tabelle = {0, kennung};
  for (std::size_t i = 0; i < werte.size(); ++i) {
    tabelle.push_back(float2integer(werte[i]));
    if ((i + 1) % breite == 0) tabelle.push_back(temperatur);
  }
  // The count leaves itself out: five words in the vector give 4. It can be set only now that all
  // rows are in.
  tabelle[0] = static_cast<int>(tabelle.size()) - 1;
  return tabelle;
}

// ---- Opening

void elastizitaet_zeigen(const int* tabelle) {
  // A material without this table is looked up as kind 0.
  const auto g = std::ranges::find(gesetze, tabelle ? tabelle[1] : 0, [](const Gesetz& g) { return int{g.kennung}; });
  kwCombobox_Text_setzen(gesetz, physik_sprache(g == std::end(gesetze) ? gesetze[0].text : g->text));
  // For a law that isn't in gesetze the box shows the first one and the entries stay empty, as
  // oeffnen left them. The record itself is kept as long as the user doesn't touch this group.
  if (g == std::end(gesetze)) return;
  // The values begin behind count and kind, and only the first row is shown. The pointer moves on
  // by the size of each field: for LAMINA the moduli are words 2 and 3, the Poisson's ratio is
  // word 4 and the shear moduli are 5 to 7.
  const float* wert = reinterpret_cast<const float*>(tabelle + 2);
  for (const Feld& f : g->felder) {
    if (f.anzahl) zahlen_wie_getippt_zeigen(f.entry, {wert, f.anzahl});
    wert += f.anzahl;
  }
}

// {stress, strain, temperature} in the record, strain and stress in the table.
void fliesskurve_zeigen(const int* tabelle) {
  std::vector<float> paare;
  // The last word has the index tabelle[0]. With a count of 7 the rows start at 2 and 5, and 8
  // ends the loop. Rows of every temperature are listed, without the temperature itself.
  for (int i = 2; i + 2 <= tabelle[0]; i += 3) paare.insert(paare.end(), {i2f(tabelle + i + 1), i2f(tabelle + i)});
  tabelle_zeigen(fliesswerte, 2, paare);
  kwRadiobutton_Markierung_setzen(tabelle[1] == KINEMATISCHE_VERFESTIGUNG ? kinematisch_plastisch : isotrop_plastisch);
}

// Fills in only what the record has, so oeffnen must have emptied the entries before. plastisch is
// asked first because fliesskurve_zeigen reads its table without a test for null.
void material_zeigen(int material) {
  elastizitaet_zeigen(materialwerte_lesen(material, MATERIAL_ELASTIZITAET));
  if (plastisch(material)) fliesskurve_zeigen(materialwerte_lesen(material, MATERIAL_PLASTIZITAET));
  for (const auto& [art, entry] : {std::pair(MATERIAL_DICHTE, dichte), std::pair(MATERIAL_AUSDEHNUNG, ausdehnung)})
    if (const int* tabelle = materialwerte_lesen(material, art)) {
      // Only the value behind count and kind is shown, that is the first one of the first row.
      // Further rows are what ganz_zu_sehen watches over.
      const float wert = i2f(tabelle + 2);
      zahlen_wie_getippt_zeigen(entry, {&wert, 1});
    }
}

bool oeffnen(Text objekt) {
  const bool neu = key_lesen() == neues_material;
  // 0 means that there is no material; the next line gives up if the name of an existing one isn't
  // found.
  const int material = neu ? 0 : materialnummer_bestimmen(objekt);
  if (!neu && !material) return false;
  // The entries of all laws are emptied, not just those of the visible panel. Otherwise numbers
  // from an earlier material would turn up when the user changes the law.
  for (const Gesetz& g : gesetze)
    for (const Feld& f : g.felder)
      if (f.anzahl) kwEntry_Text_setzen(f.entry, "");
  for (const Text entry : {dichte, ausdehnung}) kwEntry_Text_setzen(entry, "");
  tabelle_zeigen(fliesswerte, 2, {});
  kwRadiobutton_Markierung_setzen(elastisch);
  // speichern finds an existing material by the text in this entry, so it mustn't change while
  // that material is being edited.
  kwEntry_Typ_setzen(name, neu ? EINGABE_FREI : EINGABE_GESPERRT);
  kwEntry_Text_setzen(name, neu ? physik_sprache("neues_Material") : objekt);
  // This has to come before anordnen, which reads the law and the radio buttons that are set here.
  if (material) material_zeigen(material);
  anordnen();
  return true;
}

// ---- OK. Each part is read into its table; `false` after a message

// The same as in a deck: stiff fibres allow more than 0.5.
bool querkontraktionen_moeglich(int kennung, const std::vector<float>& w) {
  // The order is that of felder: {E1, E2, v12, ...} for LAMINA and {E1, E2, E3, v12, v13, v23,
  // ...} for INGENIEURKONSTANTEN. Each ratio is tested with the moduli of its own two directions,
  // so v13 in w[4] goes with w[0] and w[2].
  if (kennung == LAMINA) return querkontraktion_moeglich(w[2], w[0], w[1]);
  // Isotropic values pass here, since their field has its own limits. For the orthotropic law the
  // three ratios must also be possible together, which the last term tests on the whole set.
  return kennung != INGENIEURKONSTANTEN ||
         (querkontraktion_moeglich(w[3], w[0], w[1]) && querkontraktion_moeglich(w[4], w[0], w[2]) &&
          querkontraktion_moeglich(w[5], w[1], w[2]) && orthotrope_reserve(w.data()) >= 0);
}

// Goes on after a bad field, so the user hears about all of them at once. The table is built even
// then; speichern throws it away when the result is false.
bool elastizitaet_eingeben(std::vector<int>& tabelle) {
  const Gesetz& g = gewaehltes_gesetz();
  std::vector<float> werte;
  bool richtig = true;
  for (const Feld& f : g.felder) {
    std::array<float, 3> eingabe{};
    const std::span gelesen = std::span(eingabe).first(f.anzahl);
    const int zahlen = f.anzahl ? zahlen_lesen(f.entry, gelesen) : 0;
    // An empty entry gets the message of its field, and so does a number that fails the test. A
    // negative result or a wrong count means that the text can't be read as asked. An unused field
    // expects 0 numbers and gets 0, so it passes without a message.
    const bool fehlt = f.anzahl > 0 && zahlen == 0;
    if (fehlt || (zahlen >= 0 && !std::ranges::all_of(gelesen, f.pruefung)))
      richtig = ablehnen(f.meldung);
    else if (zahlen != static_cast<int>(f.anzahl))  // "0.3,0.25" is typed as 0.3025
      richtig = ablehnen("eine Eingabe ist keine Zahl");
    // The full number of values is added even after an error, which keeps the later ones at their
    // places.
    werte.insert(werte.end(), gelesen.begin(), gelesen.end());
  }
  // Tested only when each field is right by itself, so the moduli that go in are above zero.
  if (richtig && !querkontraktionen_moeglich(g.kennung, werte))
    richtig = ablehnen("die Querkontraktionen sind zu gross fuer diese Emodule");
  // All values form a single row. The old table is still needed here for its temperature and is
  // overwritten only after that.
  tabelle = tabelle_bauen(g.kennung, werte, werte.size(), bisherige_temperatur(MATERIAL_ELASTIZITAET, tabelle));
  return richtig;
}

// Pairs of strain and stress.
bool fliesskurve_pruefen(std::span<const float> paare) {
  constexpr Text spannung = "die Spannung in der Plastizitaetsdefinition muss groesser null und aufsteigend sein";
  bool richtig = true;
  // Steps by pairs: the row before has its strain at i - 2 and its stress at i - 1. Each row gives
  // at most one message, and the loop goes on to the end so that every bad row is named.
  for (std::size_t i = 0; i < paare.size(); i += 2) {
    const float dehnung = paare[i], vorige_spannung = i ? std::max(paare[i - 1], 0.f) : 0;
    if (i == 0 && dehnung != 0)
      richtig = ablehnen("die plastische Dehnung in der ersten Zeile muss gleich null sein");
    else if (i > 0 && dehnung < paare[i - 2])
      richtig = ablehnen("die plastische Dehnung muss aufsteigend sein");
    else if (paare[i + 1] < vorige_spannung)
      richtig = ablehnen(spannung);
  }
  return richtig;
}

// Leaves the table as it was when it refuses. For an elastic or a non-isotropic material it
// empties the table without reading the curve, so text left in the hidden part can't keep the
// material from being saved.
bool plastizitaet_eingeben(std::vector<int>& tabelle) {
  const int verfestigung = gewaehltes_gesetz().kennung == ISOTROP ? gewaehlte_verfestigung() : 0;
  if (!verfestigung) {
    tabelle.clear();
    return true;
  }
  std::vector<float> paare;
  if (!tabelle_lesen(fliesswerte, 2, paare)) return false;
  // Four numbers are two rows.
  if (paare.size() < 4) return ablehnen("bei Plastizitaet muessen mindestens zwei Zeilen angegeben werden");
  const bool zu_lang = verfestigung == KINEMATISCHE_VERFESTIGUNG && paare.size() > 4;
  if (zu_lang)
    kwNachricht(1, physik_sprache("bei kinematischer Plastizitaet werden nur die beiden ersten Zeilen beruecksichtigt"));
  // The whole curve is tested before it is cut, so a bad third row is refused even where only two
  // would be used. The test expects strain first and therefore has to come before the swap.
  if (!fliesskurve_pruefen(paare)) return false;
  if (zu_lang) paare.resize(4);
  // The record wants stress first. {0, 100, 0.1, 150} becomes {100, 0, 150, 0.1}, and the table is
  // then {7, kind, 100, 0, T, 150, 0.1, T}.
  for (std::size_t i = 0; i < paare.size(); i += 2) std::swap(paare[i], paare[i + 1]);
  tabelle = tabelle_bauen(verfestigung, paare, 2, bisherige_temperatur(MATERIAL_PLASTIZITAET, tabelle));
  return true;
}

// An empty entry takes the density away from the material; a typed one must be above zero and
// replaces all rows by one.
bool dichte_eingeben(std::vector<int>& tabelle) {
  float wert = 0;
  const bool leer = gekuerzt(text_lesen(dichte)).empty();
  if (!leer && !werte_lesen(dichte, {&wert, 1})) return false;
  if (!leer && wert <= 0) return ablehnen("die Dichte muss groesser null sein");
  tabelle = leer ? std::vector<int>{} : tabelle_bauen(1, {&wert, 1}, 1, bisherige_temperatur(MATERIAL_DICHTE, tabelle));
  return true;
}

// Works like the density, but a zero or negative expansion is accepted. The new table is of kind 1
// even if the old one had a value for each of three directions.
bool ausdehnung_eingeben(std::vector<int>& tabelle) {
  float wert = 0;
  const bool leer = gekuerzt(text_lesen(ausdehnung)).empty();
  if (!leer && !werte_lesen(ausdehnung, {&wert, 1})) return false;
  tabelle = leer ? std::vector<int>{} : tabelle_bauen(1, {&wert, 1}, 1, bisherige_temperatur(MATERIAL_AUSDEHNUNG, tabelle));
  return true;
}

// Only the entries of the chosen law count, along with the choice of the law itself.
bool beruehrt_elastizitaet() {
  const std::array<Feld, 3>& f = gewaehltes_gesetz().felder;
  return beruehrt({gesetz, f[0].entry, f[1].entry, f[2].entry});
}

// Only isotropic materials yield; a viscosity in the same place is none of the law's business.
bool beruehrt_plastizitaet(const Werte& alt) {
  const std::vector<int>& tabelle = alt[MATERIAL_PLASTIZITAET];
  // A change of law alone counts if the material has a yield curve, because plastizitaet_eingeben
  // then has to drop it when the new law isn't isotropic. A viscosity goes only when the user
  // touches the plasticity itself.
  return beruehrt({elastisch, isotrop_plastisch, kinematisch_plastisch, fliesswerte}) ||
         (beruehrt({gesetz}) && !tabelle.empty() && tabelle[1] != VISKOSITAET);
}

// Reads and checks all groups first, asks if hidden values would be lost, and only then writes. 0
// means that nothing was written, 1 that the material is stored.
int speichern() {
  const std::string eingabe = text_lesen(name);
  const Text materialname = gekuerzt(eingabe);
  const int alt = materialnummer_bestimmen(materialname);
  const bool neu = key_lesen() == neues_material;
  // A new material starts from empty tables, so there is no old temperature to take over and
  // nothing hidden to ask about.
  const Werte vorher = neu ? Werte{} : tabellen_lesen(alt);
  const struct {
    int block;
    bool beruehrt;
    bool (*eingeben)(std::vector<int>& tabelle);
  } gruppen[] = {{MATERIAL_ELASTIZITAET, beruehrt_elastizitaet(), elastizitaet_eingeben},
                 {MATERIAL_PLASTIZITAET, beruehrt_plastizitaet(vorher), plastizitaet_eingeben},
                 {MATERIAL_DICHTE, beruehrt({dichte}), dichte_eingeben},
                 {MATERIAL_AUSDEHNUNG, beruehrt({ausdehnung}), ausdehnung_eingeben}};

  bool richtig = true, verdeckt = false;
  if (materialname.empty()) richtig = ablehnen("es ist kein Materialname angegeben");
  if (neu && alt) richtig = ablehnen("das Material existiert bereits");
  Werte werte = vorher;
  for (const auto& g : gruppen) {
    std::vector<int>& tabelle = werte[g.block];
    if (!neu && !g.beruehrt) continue;
    // Must be asked before the group is read, since eingeben overwrites the same table.
    verdeckt |= !ganz_zu_sehen(g.block, tabelle);
    // The call stands on the right of &= and so runs even after an earlier failure; with && the
    // later groups would give no messages.
    richtig &= g.eingeben(tabelle);
  }
  // A touched entry may still give the same words as before. Then the old record stays and nothing
  // is written.
  if (!richtig || (!neu && werte == vorher)) return 0;
  if (verdeckt &&
      !bestaetigen("die Eingabe ersetzt auch Werte, die hier nicht zu sehen sind, fuer andere Temperaturen oder Richtungen"))
    return 0;

  // materialwerte_schreiben takes no material number, so the tables have to follow the material
  // they belong to. Blocks without a table are left out.
  material_schreiben(materialname);
  for (int b = 1; b < MATERIAL_ENDE; ++b)
    if (const std::vector<int>& tabelle = werte[b]; !tabelle.empty()) materialwerte_schreiben(b, tabelle.data());
  // An existing material is written anew under its old name, and only then is the record alt given
  // up for it. Its number was looked up before the writing, when the name could only mean the old
  // one.
  if (neu)
    baumeintrag_hinzufuegen(BAUM_MATERIAL, materialname);
  else
    satz_abloesen(MATERIALIEN, alt);
  return 1;
}

// Returns -1 for events that it doesn't handle itself.
int auswerten(int ereignis) {
  if (ereignis == anordnung) return anordnen(), 0;
  return ereignis == OK ? speichern() : -1;
}

// ---- The library: N, mm, t and K

struct Metall {
  Text name;
  float emodul, querkontraktion, dichte, ausdehnung;
};
// In these units a density is in t/mm³, so 7.85e-9 for steel is 7850 kg/m³, and the moduli are in
// N/mm². The places in this list are the numbers that bibliothek hands to metall_anlegen.
constexpr Metall metalle[] = {{"Stahl", 210000, 0.3f, 7.85e-9f, 1.2e-5f},
                              {"Aluminium", 70000, 0.35f, 2.7e-9f, 2.31e-5f},
                              {"Kupfer", 100000, 0.35f, 8.96e-9f, 1.65e-5f},
                              {"Magnesium", 44000, 0.35f, 1.74e-9f, 2.48e-5f}};

// A body from a CAD system has no material yet. Sheets and beams wait for their dialog, where their thickness is to be seen.
// False when all volumes have this material already.
bool volumen_versorgen(int material) {
  std::vector<int> ohne;
  bool andere = false;
  for (int p = 1; p <= property_anzahl(); ++p) {
    if (propertytyp_lesen(p) != PROPERTY_SOLID || propertymaterial_lesen(p) == material) continue;
    if (propertymaterial_lesen(p) == 0)
      ohne.push_back(p);
    else
      andere = true;
  }
  const int anzahl = static_cast<int>(ohne.size());
  // Said only when no volume lacks a material but some have another one, as nothing is changed
  // then.
  if (anzahl == 0 && andere)
    kwNachricht(1, physik_sprache("die Volumen behalten ihr Material, bis ihre Property ein anderes nennt"));
  // A single property gets the material without a question. A no returns true, so metall_anlegen
  // doesn't go on to complain that the material exists. Translations have to keep %s before %i.
  const std::string frage(physik_sprache("Soll %s fuer alle %i Properties ohne Material gelten?"));
  if (anzahl > 1 && !bestaetigen(formatiert(frage, materialname(material), anzahl))) return true;
  for (const int p : ohne) propertymaterial_aendern(p, material);
  if (anzahl) aenderung_merken();
  // False also when there are no volumes at all.
  return anzahl || andere;
}

// Makes the metal or, if its translated name is taken, leaves that material as it is and only
// offers it to the volumes. The message that it exists comes only when there was nothing to do for
// them.
void metall_anlegen(int nummer) {
  const Metall& m = metalle[nummer];
  const Text name = physik_sprache(m.name);
  if (const int vorhandenes = materialnummer_bestimmen(name)) {
    if (!volumen_versorgen(vorhandenes)) ablehnen(physik_sprache("das Material existiert bereits"));
    return;
  }
  const int ohne = float2integer(keine_temperatur);
  const float elastizitaet[] = {m.emodul, m.querkontraktion};
  // Comes before the three tables, which go to the material written last, and gives the number
  // that volumen_versorgen needs at the end.
  const int material = material_schreiben(name);
  materialwerte_schreiben(MATERIAL_ELASTIZITAET, tabelle_bauen(ISOTROP, elastizitaet, 2, ohne).data());
  materialwerte_schreiben(MATERIAL_DICHTE, tabelle_bauen(1, {&m.dichte, 1}, 1, ohne).data());
  materialwerte_schreiben(MATERIAL_AUSDEHNUNG, tabelle_bauen(1, {&m.ausdehnung, 1}, 1, ohne).data());
  baumeintrag_hinzufuegen(BAUM_MATERIAL, name);
  volumen_versorgen(material);
}

// The last number is the place in metalle, so both lists have to be changed together.
constexpr Befehl bibliothek[] = {{"MI_Material1Stahl", metall_anlegen, 0},
                                 {"MI_Material1Alu", metall_anlegen, 1},
                                 {"MI_Material1Kupfer", metall_anlegen, 2},
                                 {"MI_Material1Magnesium", metall_anlegen, 3}};

}  // namespace

// A const at namespace scope is local to its source file without extern, and other files couldn't
// link to it.
extern const std::span<const Befehl> befehle_materialbibliothek = bibliothek;
// The dialog gets the same translation that gewaehltes_gesetz uses when it compares the text of
// the box; two different ones would leave the law unfound.
extern const Dialog dialog_material = {.name = "Material",
                                       .auswerten = auswerten,
                                       .oeffnen = oeffnen,
                                       .modi = modi,
                                       .teile = teile,
                                       .steuerungen = steuerungen,
                                       .sprache = physik_sprache,
                                       .hilfe = "physik/MaterialNeu"};

}  // namespace korvex
