// Lists those of the picked elements that are worse than a limit.
//
//   journal   {35540, n, numbers shown, listed elements}
#include <algorithm>
#include <string>

#include "analysis/elementsummen.h"
#include "model/element.h"
#include "model/geometrie.h"
#include "toolkit/button.h"
#include "toolkit/container.h"
#include "toolkit/eingabe.h"
#include "toolkit/label.h"
#include "toolkit/tastenfilter.h"
#include "toolkit/textfeld.h"
#include "viewer/dialog.h"
#include "viewer/teile.h"

namespace korvex {

namespace {

// The same key marks the mode, the journal entries and the preview.
constexpr int schluessel = 35540, alle_arten = 511, elemente_ohne_mpc = 0x607F;
enum { KRITERIUM = 11 };

constexpr Text kriterium = "CX_ElementqualitaetKriterium", grenzwert = "EY_ElementqualitaetGrenzwert",
               liste = "TB_ElementqualitaetElemente", listentitel = "LB_ElementqualitaetElemente",
               nummern = "CB_ElementqualitaetNummer";

constexpr Dialogmodus modi[] = {{.schluessel = schluessel,
                                 .menue = "MI_ElementInfoQualitaet",
                                 .titel = "Elementqualitaet",
                                 .elementmodi = alle_arten,
                                 .elementfilter = elemente_ohne_mpc}};
// The elements of an entry start at index 3, behind the key, the count and the flag for the
// numbers.
constexpr Vorschau vorschauen[] = {
    {.key = schluessel, .farbe = INFO_GEWAEHLT, .liste = elemente_zeigen, .erstes = 3, .beschriftung = zwei_bits}};
// The labels of the criteria must be the same words as the names in kriterien, because the chosen
// one is found by its text.
constexpr Dialogteil teile[] = {
    {"CO_ElementqualitaetKriterium", "", 0, 0, 215, 95},
    {"LB_ElementqualitaetKriterium", "CO_ElementqualitaetKriterium", 10, 0, 204, 20, "Qualitaetskriterium:"},
    {kriterium, "CO_ElementqualitaetKriterium", 10, 25, 204, 20, "Volumen<Grenzwert"},
    {"CI_ElementqualitaetMinVolumen", kriterium, 0, 0, 0, 0, "Volumen<Grenzwert"},
    {"CI_ElementqualitaetMaxVolumen", kriterium, 0, 0, 0, 0, "Volumen>Grenzwert"},
    {"CI_ElementqualitaetMinWinkel", kriterium, 0, 0, 0, 0, "min Winkel<Grenzwert"},
    {"CI_ElementqualitaetMaxWinkel", kriterium, 0, 0, 0, 0, "max Winkel>Grenzwert"},
    {"CI_ElementqualitaetKantenverhaeltnis", kriterium, 0, 0, 0, 0, "Kantenverhaeltnis>Grenzwert"},
    {"CI_ElementqualitaetWarpwinkel", kriterium, 0, 0, 0, 0, "Warpwinkel>Grenzwert"},
    {"LB_ElementqualitaetGrenzwert", "CO_ElementqualitaetKriterium", 10, 50, 204, 20, "Grenzwert:"},
    {grenzwert, "CO_ElementqualitaetKriterium", 90, 75, 124, 20, "",
     "es werden alle Elemente markiert, die das Kriterium erfuellen. Der Warpwinkel beschreibt die Abweicheung von Vierecken aus "
     "der Ebene",
     EINGABE_GROESSE},
    {"CO_ElementqualitaetElemente", "", 0, 0, 215, 145},
    {listentitel, "CO_ElementqualitaetElemente", 10, 0, 204, 20, "Elemente und Volumen:"},
    {liste, "CO_ElementqualitaetElemente", 10, 25, 204, 120},
    {"CO_ElementqualitaetAnzeige", "", 0, 0, 215, 20},
    {nummern, "CO_ElementqualitaetAnzeige", 10, 0, 204, 20, "Nummern anzeigen",
     "die Nummern der ausgewaehlten Elemente werden in der Darstellungsflaeche angezeigt"},
    {"CO_Elementqualitaet_Elementauswahl", "", 0, 0, 215, 210},
};
constexpr Steuerung steuerungen[] = {{kriterium, KRITERIUM, true}};

struct Kriterium {
  Text name, listentitel;
  Guetemass mass;
};
// Ties each label to the heading of the list and to the measure that elemente_pruefen applies. A
// new criterion needs a line here and one in teile.
constexpr Kriterium kriterien[] = {{"Volumen<Grenzwert", "Elemente und Volumen:", GUETE_MIN_VOLUMEN},
                                   {"Volumen>Grenzwert", "Elemente und Volumen:", GUETE_MAX_VOLUMEN},
                                   {"min Winkel<Grenzwert", "Elemente und min. Winkel:", GUETE_MIN_WINKEL},
                                   {"max Winkel>Grenzwert", "Elemente und max. Winkel:", GUETE_MAX_WINKEL},
                                   {"Kantenverhaeltnis>Grenzwert", "Elemente und Kantenverhaeltnis:", GUETE_KANTENVERHAELTNIS},
                                   {"Warpwinkel>Grenzwert", "Elemente und Warpwinkel:", GUETE_WARPWINKEL}};

// Compares in the language of the interface, since the combobox shows translated text. It relies
// on one of the names matching: the combobox must always hold one of them.
const Kriterium& viewer_elementqualitaet_kriterium_bestimmen() {
  return *std::ranges::find_if(kriterien, [](const Kriterium& k) { return text_lesen(kriterium) == element_sprache(k.name); });
}

// Entries count from 1, so an empty journal has to be ruled out before the last key is read.
bool endet_mit_liste() { return prepost_anzahl() && prepostkey(prepost_anzahl()) == schluessel; }

// A limit, and the elements found with it, mean nothing under another criterion, so entry, list
// and journal are emptied together. Deletion runs from the end and stops at the first entry with
// another key.
int viewer_elementqualitaet_anpassen() {
  kwEntry_Text_setzen(grenzwert, "");
  kwEntry_Update(grenzwert);
  kwLabel_Text_setzen(listentitel, element_sprache(viewer_elementqualitaet_kriterium_bestimmen().listentitel));
  kwTextbox_Zeilen_loeschen(liste, 1, textende);
  kwContainer_Update("CO_ElementqualitaetElemente");
  while (endet_mit_liste()) letzter_preposteintrag_loeschen();
  return 0;
}

// Tests the picked elements against the limit and puts those found into the list and the journal.
// A limit is required, as an empty field can't be told from an intended zero otherwise.
int aufnehmen() {
  const std::vector<int> gewaehlt = elemente_uebernehmen();
  float grenze = 0;
  if (zahlen_lesen(grenzwert, {&grenze, 1}) != 1) return ablehnen("es mus ein Grenzwert angegeben werden");
  // The flag comes first and is fixed at the time of the pick; switching the checkbox later does
  // not change entries already made.
  std::vector<int> eintrag = {kwCheckbutton_Checkbox_lesen(nummern)};
  std::vector<std::string> zeilen;
  for (const auto& [element, wert] : elemente_pruefen(viewer_elementqualitaet_kriterium_bestimmen().mass, grenze, gewaehlt)) {
    // The list shows the element's number, while the entry below takes its index. Both grow by one
    // per element, and zuruecknehmen relies on this match when it counts lines.
    zeilen.push_back(std::to_string(elementnummer_lesen(element)) + " " + zahltext(wert));
    eintrag.push_back(element);
  }
  // Without a hit no entry is made, so undo never meets one that has no lines.
  if (zeilen.empty()) return 0;
  journal_eintragen(schluessel, eintrag);
  kwTextbox_Zeilen_anfuegen(liste, zeilen);
  kwTextbox_Update(liste);
  return 0;
}

int zuruecknehmen() {
  // The count includes the flag, hence the minus one: {35540, 4, 1, 12, 15, 20} has a count of 4
  // and takes back 3 lines.
  if (endet_mit_liste()) eintrag_mit_zeilen_loeschen(liste, prepost_lesen(prepost_anzahl())[1] - 1);
  // Gives 0 rather than -1, as the entry has already been deleted here along with its lines.
  return 0;
}

// There is no case for OK: the dialog only lists elements and has nothing to carry out in the
// model.
int auswerten(int ereignis) {
  switch (ereignis) {
    case KRITERIUM: return viewer_elementqualitaet_anpassen();
    case AUSWAHL:
    case EINGABE: return aufnehmen();
    case RUECKGAENGIG: return zuruecknehmen();
    default: return -1;
  }
}

}  // namespace

// Opening empties the limit only; the comma lets the lambda return true after that call.
extern const Dialog dialog_elementqualitaet = {.name = "Elementqualitaet",
                                               .auswerten = auswerten,
                                               .oeffnen = [](Text) { return kwEntry_Text_setzen(grenzwert, ""), true; },
                                               .modi = modi,
                                               .teile = teile,
                                               .steuerungen = steuerungen,
                                               .vorschauen = vorschauen,
                                               .hilfe = "onlinehilfeKORVEX#ElementeInfoQualitaet"};

}  // namespace korvex
