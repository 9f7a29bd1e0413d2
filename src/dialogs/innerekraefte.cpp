// The forces and moments at both ends of a truss or beam, drawn beside it.
//
//   journal   {70100, 15, element, twelve values, two errors}   the last element that was picked
#include <algorithm>

#include "formats/ergebnisverbindung.h"
#include "formats/lastfaelle.h"
#include "graphics/kurven.h"
#include "graphics/legende.h"
#include "mesh/elementauswahl.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/geometrie.h"
#include "model/topologie.h"
#include "results/innere_kraefte.h"
#include "toolkit/eingabe.h"
#include "toolkit/tastenfilter.h"
#include "viewer/dialog.h"

namespace korvex {

namespace {

constexpr int schluessel = 70100;
constexpr Text nummer = "EY_InnereKraefteNummer";

// The same two element types are tested again in eingeben, for numbers that are typed. A type
// added here has to be added there as well.
constexpr Dialogmodus modi[] = {{.schluessel = schluessel,
                                 .menue = "MI_InnereKraefte",
                                 .titel = "Innere Kraefte und Momente",
                                 .elementmodi = 1,
                                 .elementfilter = FILTER_STAEBE | FILTER_BALKEN}};
constexpr Vorschau vorschauen[] = {{.key = schluessel, .nummer = info_innere_kraefte}};
constexpr Dialogteil teile[] = {
    {"CO_InnereKraefteNummer", "", 0, 0, 215, 50},
    {"LB_InnereKraefteNummer", "CO_InnereKraefteNummer", 10, 0, 204, 20, "ein Zugstab oder Balken:"},
    {nummer, "CO_InnereKraefteNummer", 90, 25, 124, 20, "",
     "fuer einen ausgewaehlten Zugstab oder Balken werden die inneren Kraefte und Momente angezeigt", EINGABE_NUMMER},
    {"CO_InnereKraefte_NurUndo", "", 0, 0, 215, 50},
};
constexpr Steuerung steuerungen[] = {{nummer, EINGABE, true}};

// Makes room for the next result, so that picking one element after another leaves a single entry.
// An entry of another key at the end is left alone, and with an empty journal the count of 0 stops
// the test before prepostkey is asked.
void letzten_loeschen() {
  if (prepost_anzahl() && prepostkey(prepost_anzahl()) == schluessel) letzter_preposteintrag_loeschen();
}

constexpr Text unbekannt = "der angegebene Zugstab oder Balken existiert nicht";

// Both refusals come before letzten_loeschen, so an element without a result leaves the one shown
// before in the journal.
int zeigen(int element) {
  if (elementproperty_lesen(element) == 0) return ablehnen(unbekannt);  // without a cross-section there are no forces
  float kraefte[12] = {}, fehler[2] = {};
  // The function reports failure by a text: an empty one means that both arrays can be used, any
  // other is the message for the user.
  if (const Text grund = innere_kraefte_bestimmen(1, element, kraefte, fehler); !grund.empty()) return ablehnen(grund);
  letzten_loeschen();
  // One element, twelve values and two errors make the 15 words of the entry. The journal takes
  // integers, hence f2i for each float; the order has to stay as the reader of the entry expects
  // it.
  std::vector<int> eintrag = {element};
  for (const float& wert : kraefte) eintrag.push_back(f2i(&wert));
  for (const float& wert : fehler) eintrag.push_back(f2i(&wert));
  journal_eintragen(schluessel, eintrag);
  return 0;
}

// An empty field is no error and changes nothing. A count other than 1 sets the element to 0,
// which ends in the same message as an unknown number.
int eingeben() {
  int zahl = 0;
  const int anzahl = nummern_lesen(nummer, {&zahl, 1});
  if (anzahl == 0) return 0;
  const int element = anzahl == 1 ? interne_elementnummer_bestimmen(zahl) : 0;
  // The sign is tested first, so the type filter is asked only about an element number above zero.
  if (element <= 0 || !elementtypfiltervergleich(element, FILTER_STAEBE | FILTER_BALKEN)) return ablehnen(unbekannt);
  // Cleared only once the number has proved to be a truss or beam. A number refused above is not
  // cleared here and can be corrected.
  kwEntry_Text_setzen(nummer, "");
  kwEntry_Update(nummer);
  return zeigen(element);
}

// Of several picked elements the first is shown. front() needs a selection that is not empty.
int auswerten(int ereignis) {
  if (ereignis == AUSWAHL) return zeigen(elemente_uebernehmen().front());
  return ereignis == EINGABE ? eingeben() : -1;
}

// Forces follow from the displacements of the file and from what the model at hand makes of them.
bool oeffnen(Text) {
  // Without results the dialog stays shut. The second message is only a warning: its return value
  // is not used and the dialog opens all the same.
  if (!Ergebnis_lesen()) return ablehnen("es sind keine Ergebnisse eingeblendet");
  if (ergebnisse_verbunden() || modellaenderungen != aenderungen_im_ergebnis)
    ablehnen(
        "Querschnitte, Gewicht und Temperaturen sind die des Modells, wie es jetzt ist: die Ergebnisse koennen von einem "
        "anderen sein");
  return true;
}

}  // namespace

// The dialog is for viewing: auswerten answers a pick and an input, and gives -1 for other events,
// OK among them.
extern const Dialog dialog_innerekraefte = {.name = "InnereKraefte",
                                            .auswerten = auswerten,
                                            .oeffnen = oeffnen,
                                            .modi = modi,
                                            .teile = teile,
                                            .steuerungen = steuerungen,
                                            .merkmale = NUR_ANSICHT,
                                            .sprache = einaus_sprache,
                                            .vorschauen = vorschauen,
                                            .hilfe = "physik/ErgebnisseInnereKraefte"};

}  // namespace korvex
