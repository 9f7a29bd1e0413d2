// Function curves: a table of times and values, typed or made from a formula, =[start:step:end]expression. What it looks like
// can be seen before it is stored.
#include <array>
#include <string>

#include "dialogs/eingabewert.h"
#include "graphics/formelwerte.h"
#include "graphics/kurven.h"
#include "model/einstellungen.h"
#include "model/geometrie.h"
#include "model/randbedingung.h"
#include "model/verweise.h"
#include "toolkit/button.h"
#include "toolkit/eingabe.h"
#include "toolkit/tastenfilter.h"
#include "toolkit/textfeld.h"
#include "viewer/dialog.h"
#include "viewer/strukturbaum.h"
#include "viewer/teile.h"

namespace korvex {

namespace {

// Turns a typed table or a formula into one flat list, time, value, time, value, which both the
// preview and the stored function are made from. paare_lesen is the common way in: zeichnen puts
// its result into the journal as a picture, speichern writes it as an amplitude. Only the pairs
// are stored, so a curve made from a formula comes back as a table when oeffnen reads it.
constexpr int neue_funktion = 2280, vorhandene_funktion = 2285, schaubild = 70105;
constexpr int darstellen = 13;

constexpr Text name = "EY_FunktionName", tafel = "CO_FunktionTabelle", tabelle = "TB_FunktionTabelle",
               knopf = "BT_FunktionDarstellen";

constexpr Dialogmodus modi[] = {
    {.schluessel = neue_funktion, .menue = "MI_Funktion1Neu", .titel = "Funktionsverlauf", .speichern = "Funktion speichern"},
    {.schluessel = vorhandene_funktion,
     .menue = "MI_Funktion2Bearbeiten",
     .titel = "Funktionsverlauf",
     .speichern = "Funktion speichern"}};
// Journal entries with the key schaubild are what zeichnen creates and removes.
constexpr Vorschau vorschauen[] = {{.key = schaubild, .nummer = viewer_info_funktionsverlaeufe}};
constexpr Dialogteil teile[] = {
    {"CO_FunktionName", "", 0, 0, 215, 45},
    {"LB_FunktionName", "CO_FunktionName", 10, 0, 204, 20, "Funktionsname:"},
    {name, "CO_FunktionName", 90, 25, 124, 20, "", "", EINGABE_FREI},
    {tafel, "", 0, 0, 215, 152},
    {"LB_FunktionTabelle", tafel, 10, 0, 204, 20, "Zeit- und Funktionswert:"},
    {tabelle, tafel, 10, 25, 204, 80, "",
     "pro Zeile muessen Zeit- und Funktionswert angegeben werden, zum Beispiel:;1.0  1.0;2.0  -1.0;3.0  2.0", EINGABE_FREI},
    {knopf, tafel, 10, 115, 32, 32, "", "der definierte Funktionsverlauf wird grafisch dargestellt", BUTTON_WEISS, 0, "Funktion"},
    {"CO_Funktion_OkAbbrechen", "", 0, 0, 215, 40},
};
// The button raises the event darstellen, which auswerten hands to zeichnen; nothing is stored by
// it.
constexpr Steuerung steuerungen[] = {{knopf, darstellen, true}};

constexpr Text zu_wenige = "die Funktion muss aus mindestens zwei Wertepaare bestehen";

// Pairs of time and value; `false` after a message.
bool formel_lesen(std::string_view formel, std::vector<float>& paare) {
  constexpr Text fehlerhaft = "die analytische Funktion kann nicht dargestellt werden, da sie fehlerhaft eingegeben ist";
  double intervall[3];
  // A result other than 0 means that the interval could not be read. Both messages appear, and the
  // second one supplies the false.
  if (viewer_intervallgrenzen_bestimmen(formel, intervall)) return ablehnen(fehlerhaft), ablehnen(zu_wenige);
  if (!formel_zulassen(formel)) return false;
  paare = kurve_auswerten(formel, intervall);
  // An empty result counts as a faulty formula; the message comes only in that case.
  return !paare.empty() || ablehnen(fehlerhaft);
}

// The first line alone decides: if it begins with =, the rest of it is the formula and further
// lines are not read.
bool paare_lesen(std::vector<float>& paare) {
  char zeile[kwtextpuffer] = "";
  kwTextbox_Zeile_lesen(tabelle, 1, zeile);
  const Text erste = gekuerzt(zeile);
  if (erste.starts_with('=')) return formel_lesen(erste.substr(1), paare);
  if (!tabelle_lesen(tabelle, 2, paare)) return false;
  bool richtig = true;
  // Times stand at the even places, so each is compared with the one two places before. Equal
  // times are refused too: with 0, 1, 1 the third pair fails at i = 4. A single pair passes, which
  // is why speichern counts for itself.
  for (std::size_t i = 2; i < paare.size(); i += 2)
    if (paare[i] <= paare[i - 2]) richtig = ablehnen("die Zeitwerte muessen aufsteigend sein");
  return richtig;
}

int zeichnen() {
  std::vector<float> paare;
  // A picture that is still the last entry is taken away first, so that repeated drawing does not
  // pile them up. It is gone even if the new input turns out to be faulty.
  if (prepost_anzahl() && prepostkey(prepost_anzahl()) == schaubild) letzter_preposteintrag_loeschen();
  if (!paare_lesen(paare) || paare.empty()) return 0;
  std::vector<float> zeiten;
  Kurvenwerte kurve = {text_lesen(name), {}};
  for (std::size_t i = 0; i < paare.size(); i += 2) {
    zeiten.push_back(paare[i]);
    kurve.y.push_back(paare[i + 1]);
  }
  journal_eintragen(schaubild, kurveneintrag(std::move(zeiten), {kurve}, 5, 0));
  return 0;
}

int speichern() {
  const std::string eingabe = text_lesen(name);
  const Text funktion = gekuerzt(eingabe);
  const bool neu = key_lesen() == neue_funktion;
  // For a new function any hit is a name already in use; for an existing one it is the record to
  // be replaced.
  const int alt = funktionsnummer_bestimmen(funktion);
  if (funktion.empty()) return ablehnen("es ist kein Funktionsname angegeben");
  if (neu && alt) return ablehnen("es besteht bereits eine Funktion mit dem angegebenen Namen");
  if (!neu && !beruehrt({tabelle})) return 0;
  std::vector<float> paare;
  if (!paare_lesen(paare)) return 0;
  if (paare.size() < 4) return ablehnen(zu_wenige);
  // Written before the old record is given up, and after all checks, so that a faulty table leaves
  // the old function in place.
  amplitude_schreiben(AMPLITUDE_TABELLE, paare, funktion);
  if (neu)
    baumeintrag_hinzufuegen(BAUM_FUNKTION, funktion);
  else
    satz_abloesen(RANDBEDINGUNGEN, alt);
  return 1;
}

int auswerten(int ereignis) {
  if (ereignis == darstellen) return zeichnen();
  return ereignis == OK ? speichern() : -1;
}

bool oeffnen(Text objekt) {
  const bool neu = key_lesen() == neue_funktion;
  const int funktion = neu ? 0 : funktionsnummer_bestimmen(objekt);
  if (!neu && !funktion) return false;
  std::vector<float> paare;
  // The counted block at word 3 holds times and values as floats kept in integer words, and
  // integer2float turns them back. For a new function the list stays empty, and so does the table.
  if (funktion)
    for (const int wort : zaehlinhalt(randbedingungen_lesen(funktion) + 3)) paare.push_back(integer2float(wort));
  tabelle_zeigen(tabelle, 2, paare);
  // The name of an existing function is locked: speichern finds the old record by it.
  kwEntry_Typ_setzen(name, neu ? EINGABE_FREI : EINGABE_GESPERRT);
  kwEntry_Text_setzen(name, neu ? physik_sprache("neue_Funktion") : objekt);
  return true;
}

}  // namespace

extern const Dialog dialog_funktion = {.name = "Funktion",
                                       .auswerten = auswerten,
                                       .oeffnen = oeffnen,
                                       .modi = modi,
                                       .teile = teile,
                                       .steuerungen = steuerungen,
                                       .sprache = physik_sprache,
                                       .vorschauen = vorschauen,
                                       .hilfe = "physik/FestigkeitsberechnungFunktionsverlauf"};

}  // namespace korvex
