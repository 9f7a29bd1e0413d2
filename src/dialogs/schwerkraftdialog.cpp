// Gravity on elements.
//
//   journal   {2530, n, curve, x, y, z, elements ...}
#include <array>

#include "dialogs/bedingungseingabe.h"
#include "dialogs/funktionswahl.h"
#include "mesh/elementauswahl.h"
#include "model/geometrie.h"
#include "model/randbedingung.h"
#include "toolkit/button.h"
#include "toolkit/eingabe.h"
#include "toolkit/tastenfilter.h"
#include "viewer/dialog.h"

namespace korvex {

namespace {

// The same key stands for the mode, the preview and the journal records.
constexpr int schluessel = 2530;
constexpr Text bereich = "CO_SchwerkraftEingabe", funktion = "CX_SchwerkraftFunktion", doppelte = "CB_SchwerkraftDoppelt";
constexpr Text richtungen[] = {"EY_SchwerkraftXWert", "EY_SchwerkraftYWert", "EY_SchwerkraftZWert"};
constexpr Text hinweise = "CO_SchwerkraftHinweise";
constexpr int doppelte_umgeschaltet = 11;

constexpr Dialogmodus modi[] = {{.schluessel = schluessel,
                                 .menue = "MI_SchwerkraftBearbeiten",
                                 .titel = "Schwerkraft",
                                 .speichern = "Schwerkraft speichern",
                                 .elementmodi = 511,
                                 .elementfilter = FILTER_MIT_GEWICHT}};
// Counted from 0, the elements begin at index 6 of a record, after key, n, curve, x, y and z.
constexpr Vorschau vorschauen[] = {{.key = schluessel, .liste = elemente_zeigen, .erstes = 6}};
constexpr Dialogteil teile[] = {
    {bereich, "", 0, 0, 215, 225},
    {"LB_SchwerkraftFunktion", bereich, 10, 0, 205, 20, "Funktionsverlauf:"},
    {funktion, bereich, 90, 25, 125, 20},
    {"LB_SchwerkraftXWert", bereich, 10, 50, 205, 20, "Erdbeschleunigung in x-Richtung:"},
    {richtungen[0], bereich, 90, 75, 125, 20, "", "den ausgewaehlten Elementen wird die Schwerkraft in x-Richtung zugewiesen",
     EINGABE_ZAHL},
    {"LB_SchwerkraftYWert", bereich, 10, 100, 205, 20, "Erdbeschleunigung in y-Richtung:"},
    {richtungen[1], bereich, 90, 125, 125, 20, "", "den ausgewaehlten Elementen wird die Schwerkraft in y-Richtung zugewiesen",
     EINGABE_ZAHL},
    {"LB_SchwerkraftZWert", bereich, 10, 150, 205, 20, "Erdbeschleunigung in z-Richtung:"},
    {richtungen[2], bereich, 90, 175, 125, 20, "", "den ausgewaehlten Elementen wird die Schwerkraft in z-Richtung zugewiesen",
     EINGABE_ZAHL},
    {doppelte, bereich, 10, 200, 205, 20, "doppelte pro Element", "pro Element kann mehr als eine Schwerkraft definiert werden"},
    {hinweise, "", 0, 0, 215, 20},
    {"CO_Schwerkraft_OkAbbrechen", "", 0, 0, 215, 40},
    {"CO_Schwerkraft_Elementauswahl", "", 0, 120, 215, 210},
};

constexpr Steuerung steuerungen[] = {{doppelte, doppelte_umgeschaltet}};

// Here w begins behind key and n: w[0] is the curve, w[1] to w[3] are the directions, and the
// elements follow from w[4]. Each element gets a block of its own, led by the 7 words that come
// after the count. Two elements thus give two blocks, 16 integers in all.
std::vector<int> bedingungen(int, std::span<const int> w) {
  std::vector<int> neu;
  for (const int element : w.subspan(4)) neu.insert(neu.end(), {7, R_SCHWERKRAFT, element, 1, w[0], w[1], w[2], w[3]});
  return neu;
}
constexpr Bedingungstafel tafel = {
    .bedingungen = bedingungen, .eingaben = richtungen, .funktion = funktion, .hinweise = hinweise, .zusaetzlich = doppelte};

// The three directions start empty, so values from an earlier use of the dialog aren't carried
// over.
bool oeffnen(Text) {
  funktionen_eintragen(funktion);
  for (const Text richtung : richtungen) kwEntry_Text_setzen(richtung, "");
  abgleich_zeigen(tafel);
  return true;
}

// Builds the part of the record behind key and n in the order that bedingungen reads: curve, x, y,
// z, elements. A direction that can't be read, or three zeros, ends it with 0 before anything is
// entered.
int aufnehmen() {
  const std::vector<int> elemente = elemente_uebernehmen();
  // The leading 0 keeps the place of the curve, so that the directions land at 1 to 3.
  std::vector<int> eintrag = {0};
  bool wirkt = false;
  for (const Text richtung : richtungen) {
    float wert;
    if (!werte_lesen(richtung, {&wert, 1})) return 0;
    // The record is a list of integers, so the float goes in through float2integer.
    eintrag.push_back(float2integer(wert));
    // One direction other than zero is enough: 0, 0, -9.81 is accepted, 0, 0, 0 is refused.
    wirkt |= wert != 0;
  }
  if (!wirkt) return ablehnen("mindestens in eine Richtung muss eine Erdbeschleunigung ungleich null angegeben werden");
  eintrag.insert(eintrag.end(), elemente.begin(), elemente.end());
  return auswahl_eintragen(tafel, schluessel, std::move(eintrag));
}

// Without the check box, bedingungen_speichern does the saving. With it, the conditions are
// written here one by one, so that an element can have more than one gravity.
int speichern() {
  if (!speichern_erlaubt(tafel)) return 0;
  // A list of its own, made before prepost_schliessen and still needed after it.
  const std::vector<int> neu = offene_bedingungen(tafel);
  if (!kwCheckbutton_Checkbox_lesen(doppelte)) return bedingungen_speichern(neu);
  symbole_zeigen(neu);
  prepost_schliessen();
  // The first number of a block counts the words after it, so the next block starts b[0] + 1
  // further on. With 7 that is a step of 8.
  for (const int* b = neu.data(); b < neu.data() + neu.size(); b += b[0] + 1) randbedingungen_schreiben(b);
  return 1;
}

int auswerten(int ereignis) {
  const auto zeigen = [] { abgleich_zeigen(tafel); };
  // Everything but the check box goes to the handling shared by conditions, which gets the
  // functions of this dialog for taking up, saving and showing.
  if (ereignis != doppelte_umgeschaltet) return bedingungen_auswerten(tafel, ereignis, aufnehmen, speichern, zeigen);
  zeigen();
  dialog_anordnen();
  return 0;
}

}  // namespace

extern const Dialog dialog_schwerkraft = {.name = "Schwerkraft",
                                          .auswerten = auswerten,
                                          .oeffnen = oeffnen,
                                          .modi = modi,
                                          .teile = teile,
                                          .steuerungen = steuerungen,
                                          .merkmale = NUR_ANSICHT | EINGABEN_VERFOLGEN,
                                          .sprache = physik_sprache,
                                          .vorschauen = vorschauen,
                                          .hilfe = "physik/FestigkeitsberechnungSchwerkraftErzeugen"};

}  // namespace korvex
