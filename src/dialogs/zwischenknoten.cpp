// Nodes that cut the segment between two others into equal parts.
//
//   a --- 1 --- 2 --- 3 --- b
#include <utility>

#include "mesh/knotenauswahl.h"
#include "model/geometrie.h"
#include "model/knoten.h"
#include "toolkit/eingabe.h"
#include "toolkit/tastenfilter.h"
#include "viewer/dialog.h"
#include "viewer/teile.h"

namespace korvex {

namespace {

// The second key marks the journal entry of a first node that waits for its partner; finished
// nodes go under the first key.
constexpr int schluessel = 10110, erster_knoten = 10111;
constexpr Text anzahlbereich = "CO_ZwischenknotenAnzahl", knotenbereich = "CO_ZwischenknotenKnoten",
               anzahleingabe = "EY_ZwischenknotenAnzahl", knoteneingabe = "EY_ZwischenknotenKnoten";

constexpr Dialogmodus modi[] = {{.schluessel = schluessel,
                                 .menue = "MI_KnotenErzeugenZwischenknoten",
                                 .titel = "Zwischenknoten",
                                 .speichern = "Knoten speichern",
                                 .knotenmodi = 1}};
constexpr Vorschau vorschauen[] = {{.key = erster_knoten, .liste = knoten_zeigen, .bildfarbe = INFO_GEWAEHLT}};
constexpr Dialogteil teile[] = {
    {anzahlbereich, "", 0, 0, 215, 50},
    {"LB_ZwischenknotenAnzahl", anzahlbereich, 10, 0, 200, 20, "Zwischenknotenanzahl:"},
    {anzahleingabe, anzahlbereich, 90, 25, 124, 20, "1",
     "Anzahl der zu erzeugenden Knoten, die zwischen den beiden ausgewaehlten Knoten liegen", EINGABE_NUMMER},
    {"CO_Zwischenknoten_OkAbbrechen", "", 0, 0, 215, 40},
    {knotenbereich, "", 0, 0, 215, 50},
    {"LB_ZwischenknotenKnoten", knotenbereich, 10, 0, 200, 20, "zwei Knoten:"},
    {knoteneingabe, knotenbereich, 90, 25, 124, 20, "", "", EINGABE_ZWEI_NUMMERN},
    {"CO_Zwischenknoten_NurUndo", "", 0, 0, 215, 50},
};
// Only the node entry raises an event. The count is read when a pair is about to be formed.
constexpr Steuerung steuerungen[] = {{knoteneingabe, EINGABE, true}};

// The first node of a pair waits at the end of the journal for the second.
int wartender_knoten() {
  // Asking also removes: the node is read out of word 2, after key and length, and its entry
  // deleted. A second call therefore does not find the same node again. 0 means that none is
  // waiting.
  const int letzter = prepost_anzahl();
  if (!letzter || prepostkey(letzter) != erster_knoten) return 0;
  const int knoten = prepost_lesen(letzter)[2];
  letzter_preposteintrag_loeschen();
  return knoten;
}

// The message is chosen beforehand, by whether the field is empty or holds something that is no
// valid count. The callers take 0 as refused.
int knotenanzahl_lesen() {
  return anzahl_lesen(anzahleingabe, text_lesen(anzahleingabe).empty()
                                         ? "die Anzahl der Zwischenknoten muss angegeben werden"
                                         : "die Anzahl der Zwischenknoten muss groesser gleich eins sein");
}

int paar_eintragen(int a, int b, int anzahl) {
  if (a == b) return ablehnen("ein Knoten wurde doppelt ausgewaehlt");
  const Vektor von = knotenort(a), bis = knotenort(b);
  Zuwachs neu;
  for (int i = 1; i <= anzahl; ++i) {
    // Dividing by one more than the number of nodes leaves out both ends: three nodes get t =
    // 0.25, 0.5 and 0.75. The cast has to come before the division, which in whole numbers would
    // give 0 for every i.
    const double t = static_cast<double>(i) / (anzahl + 1);
    neu.knoten.push_back((1 - t) * von + t * bis);
  }
  zuwachs_eintragen(schluessel, std::move(neu));
  // Empties the field only after success, so a refused pair of numbers stays to be corrected.
  kwEntry_Text_setzen(knoteneingabe, "");
  kwEntry_Update(knoteneingabe);
  return 0;
}

int auswaehlen() {
  // The order matters: the waiting node is taken from the journal before the new selection is
  // fetched. Of several selected nodes the last one counts. The list must not be empty, as back()
  // needs an element.
  const int erster = wartender_knoten(), knoten = knoten_uebernehmen().back();
  const int anzahl = knotenanzahl_lesen();
  if (!anzahl) return 0;
  if (erster) return paar_eintragen(erster, knoten, anzahl);
  // Without a waiting node this one becomes the first of a pair and is found by wartender_knoten
  // at the next selection.
  journal_eintragen(erster_knoten, {&knoten, 1});
  return 0;
}

int eingeben() {
  int nummern[2] = {};
  const int anzahl = knotenanzahl_lesen();
  if (!anzahl || nummern_lesen(knoteneingabe, nummern) == 0) return 0;
  // The typed numbers are those the user sees and are turned into internal ones. 0 means that no
  // such node exists, so both must differ from 0 before the pair is entered.
  const int a = interne_knotennummer_bestimmen(nummern[0]), b = interne_knotennummer_bestimmen(nummern[1]);
  return a && b ? paar_eintragen(a, b, anzahl) : ablehnen("ein oder zwei angegebene Knoten existieren nicht");
}

// Undo with a waiting node takes back just that node, since wartender_knoten deletes its entry
// while looking. Without one the answer is -1, as for events not dealt with here.
int auswerten(int ereignis) {
  switch (ereignis) {
    case AUSWAHL: return auswaehlen();
    case EINGABE: return eingeben();
    case OK: return zuwachs_uebernehmen();
    case RUECKGAENGIG: return wartender_knoten() ? 0 : -1;
    default: return -1;
  }
}

}  // namespace

extern const Dialog dialog_zwischenknoten = {.name = "Zwischenknoten",
                                             .auswerten = auswerten,
                                             .modi = modi,
                                             .teile = teile,
                                             .steuerungen = steuerungen,
                                             .merkmale = ERGEBNIS_AUS | AUSWAHL_HAT_WERTE,
                                             .sprache = knoten_sprache,
                                             .vorschauen = vorschauen,
                                             .hilfe = "knoten/KnotenErzeugenZwischenknoten"};

}  // namespace korvex
