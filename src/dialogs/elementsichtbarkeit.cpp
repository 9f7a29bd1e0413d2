// Hides, shows, deactivates and activates elements and constraints, at once. The journal serves Undo alone:
//
//   {35101 to 35104, n, elements, then constraints as negative numbers}    what this way has changed
#include <algorithm>

#include "mesh/oberflaechen.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/geometrie.h"
#include "model/mpc.h"
#include "viewer/dialog.h"
#include "viewer/ergebnisparameter.h"

namespace korvex {

namespace {

// The first is for the ways that start from visible things, the second is the element filter of
// all four.
constexpr int alle_arten = 511, elemente_und_rbe = 0x61FF;
constexpr int ohne_klick = 201;  // what is hidden can't be pointed at: number, set, results, property

// von does two jobs: umschalten() takes only what is in this state, and zuruecknehmen() puts it
// back into this state.
struct Schaltweg {
  int schluessel, von, nach;  // show words: 1 shown, -1 hidden, 0 deactivated
};
// Modes, switching and Undo all read this table. The second row reverses the first, the fourth the
// third.
constexpr Schaltweg schaltwege[] = {{35101, 1, -1}, {35102, -1, 1}, {35103, 1, 0}, {35104, 0, 1}};

// It opens with the first one. The others are reached from there.
constexpr Dialogmodus modus(const Schaltweg& weg, Text menue, Text auswahl, int arten) {
  return {.schluessel = weg.schluessel,
          .menue = menue,
          .auswahl = auswahl,
          .titel = "Noshow/Show",
          .elementmodi = arten,
          .elementfilter = elemente_und_rbe};
}
// Rows are taken by position, so the order of schaltwege has to stay in step with the captions
// here.
constexpr Dialogmodus modi[] = {modus(schaltwege[0], "MI_ElementNoShow", "RB_ElementshowNoshow", alle_arten),
                                modus(schaltwege[1], "", "RB_ElementshowShow", ohne_klick),
                                modus(schaltwege[2], "", "RB_ElementshowDeaktivieren", alle_arten),
                                modus(schaltwege[3], "", "RB_ElementshowAktivieren", ohne_klick)};
constexpr Dialogteil teile[] = {
    {"CO_TypElementshow", "", 0, 0, 215, 80},
    {"RB_ElementshowNoshow", "CO_TypElementshow", 10, 0, 204, 20, "Noshow (ausblenden)",
     "die ausgewaehlten Elemente werden ausgeblendet"},
    {"RB_ElementshowShow", "CO_TypElementshow", 10, 20, 204, 20, "Show (einlenden)",
     "die ausgewaehlten Elemente werden eingeblendet"},
    {"RB_ElementshowDeaktivieren", "CO_TypElementshow", 10, 40, 204, 20, "deaktivieren",
     "die ausgewaehlten Elemente sind verborgen, weder im Show noch im Noshow"},
    {"RB_ElementshowAktivieren", "CO_TypElementshow", 10, 60, 204, 20, "aktivieren",
     "die ausgewaehlten Elemente werden aktiviert und sind im Show"},
    {"CO_Elementshow_Elementauswahl", "", 0, 0, 215, 210},
};

// nullptr for a key outside the table. zuruecknehmen() tests for it; umschalten() doesn't, since
// its modes take their keys from the table.
const Schaltweg* schaltweg(int schluessel) {
  const auto weg = std::ranges::find(schaltwege, schluessel, &Schaltweg::schluessel);
  return weg == std::end(schaltwege) ? nullptr : &*weg;
}

// The sign tells the kind: 7 is element 7, -7 is constraint 7.
int sichtbarkeit(int teil) { return teil > 0 ? elementshow_lesen(teil) : mpcshow_lesen(-teil); }
int setzen(std::span<const int> teile, int wort) {
  for (const int t : teile) t > 0 ? elementshow_setzen(t, wort) : mpcshow_setzen(-t, wort);
  // Once after the loop, when all states are set, and not at all for an empty list.
  if (!teile.empty()) oberflaechen_bestimmen();
  // Only what becomes visible can widen the limits of the results.
  if (wort == 1) ergebnisgrenzen_erweitern();
  return !teile.empty();
}

int umschalten() {
  const Schaltweg& weg = *schaltweg(key_lesen());
  std::vector<int> gewaehlt = elemente_uebernehmen();
  // Without this Undo would change too much. If 7 is shown and 8 deactivated, hiding both notes 7
  // alone, and Undo shows 7 again while 8 stays deactivated.
  std::erase_if(gewaehlt, [&](int teil) { return sichtbarkeit(teil) != weg.von; });
  journal_eintragen(weg.schluessel, gewaehlt);
  return setzen(gewaehlt, weg.nach);
}

int zuruecknehmen() {
  const Schaltweg* weg = prepost_anzahl() ? schaltweg(prepostkey(prepost_anzahl())) : nullptr;
  // Nothing to take back: no entry, or one with a key of another kind.
  if (!weg) return 0;
  // Before the deletion, as the numbers are read from the entry itself.
  setzen(zaehlinhalt(prepost_lesen(prepost_anzahl()) + 1), weg->von);
  letzter_preposteintrag_loeschen();
  return 1;
}

// OK has no case because each change has already been made when it is picked.
int auswerten(int ereignis) {
  switch (ereignis) {
    case AUSWAHL:
    case EINGABE: return umschalten();
    case RUECKGAENGIG: return zuruecknehmen();
    default: return -1;
  }
}

}  // namespace

extern const Dialog dialog_elementsichtbarkeit = {.name = "Elementshow",
                                                  .auswerten = auswerten,
                                                  .modi = modi,
                                                  .teile = teile,
                                                  .merkmale = ALLES_MIT_MPC | NUR_ANSICHT,
                                                  .hilfe = "elemente/ElementeShow"};

}  // namespace korvex
