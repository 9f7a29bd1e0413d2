// Two dialogs that remove elements: those that were picked, and those whose nodes have fallen together.
#include <algorithm>

#include "editing/elementumbau.h"
#include "editing/nahtanpassung.h"
#include "editing/randerneuerung.h"
#include "mesh/elementauswahl.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/mpc.h"
#include "model/text.h"
#include "model/topologie.h"
#include "model/verweise.h"
#include "toolkit/dienste.h"
#include "viewer/dialog.h"

namespace korvex {

namespace {

// Both dialogs collect their picks in the journal under one of these keys and touch the mesh only
// on OK, when journal_lesen() gathers them again.
enum { LOESCHEN = 34100, DEGENERIERT = 34110 };
// The degenerate dialog uses the narrower filter: 0x7F is contained in 0x61FF, so it offers no
// type that the other does not.
constexpr int alle_arten = 511, alle_typen = 0x61FF, ohne_sonderformen = 0x7F;

constexpr Dialogmodus loeschmodi[] = {{.schluessel = LOESCHEN,
                                       .menue = "MI_ElementLoeschen",
                                       .titel = "Elemente loeschen",
                                       .speichern = "Elemente loeschen",
                                       .elementmodi = alle_arten,
                                       .elementfilter = alle_typen}};
constexpr Vorschau loeschvorschauen[] = {{.key = LOESCHEN, .farbe = INFO_WEG, .liste = elemente_zeigen}};
constexpr Dialogteil loeschteile[] = {{"CO_Elementloeschen_OkAbbrechen", "", 0, 0, 215, 40},
                                      {"CO_Elementloeschen_Elementauswahl", "", 0, 0, 215, 210}};

constexpr Dialogmodus degeneriertmodi[] = {{.schluessel = DEGENERIERT,
                                            .menue = "MI_ElementDegeneriert",
                                            .titel = "degenerierte Elemente",
                                            .speichern = "Elemente loeschen",
                                            .elementmodi = alle_arten,
                                            .elementfilter = ohne_sonderformen}};
// They have no area that could be seen.
void dick_zeigen(const Eintrag& e, const Vorschau& v) {
  // Has to be set before the drawing call, which is otherwise the usual one.
  stift().breite = 8;
  elemente_zeigen(e, v);
}
constexpr Vorschau degeneriertvorschauen[] = {{.key = DEGENERIERT, .farbe = INFO_WEG, .liste = dick_zeigen}};
constexpr Dialogteil degeneriertteile[] = {{"CO_Elementdegeneriert_OkAbbrechen", "", 0, 0, 215, 40},
                                           {"CO_Elementdegeneriert_Elementauswahl", "", 0, 0, 215, 210}};

constexpr Text in_gebrauch =
    "Elemente koennen nicht geloescht werden, da sie in einem Elementset oder in einer Randbedingung verwendet werden";

// What is gone holds nobody: neither a neighbour in the mesh nor what was glued on it.
int loeschen() {
  // The state of the seams has to be taken before the boundaries are renewed, because
  // naehte_erneuern() needs the earlier state as its measure.
  const Nahtstand vorher = nahtstand_bestimmen();
  raender_erneuern();
  // Only a message: the deletion stands, and the result is 1 in either case.
  if (!naehte_erneuern(vorher)) ablehnen("geklebte Knoten liegen auf keiner Flaeche mehr: sie sind jetzt lose");
  return 1;
}

int elementloeschen_auswerten(int ereignis) {
  if (ereignis == AUSWAHL || ereignis == EINGABE) {
    const std::vector<int> gewaehlt = elemente_uebernehmen();
    // One element in use refuses the whole pick. Since this happens before the entry is written,
    // none of these elements reach the journal.
    if (elemente_in_gebrauch(gewaehlt)) return ablehnen(in_gebrauch);
    journal_eintragen(LOESCHEN, gewaehlt);
    return 0;
  }
  if (ereignis != OK) return -1;
  // Negative values are couplings: -7 marks the MPC 7, 7 the element 7. The marks are all that
  // loeschen() gets to know of the choice, as it takes no argument.
  for (const int e : journal_lesen(LOESCHEN)) e > 0 ? element_markieren(e, GEWAEHLT) : mpc_markieren(-e, GEWAEHLT);
  return loeschen();
}

// A quadratic element has nodes in the middle of its edges. Couplings have negative values and
// must be sorted out before the type is looked up.
bool quadratisch(int element) { return element > 0 && !kantenmitten(elementtyp_lesen(element)).empty(); }

int elementdegeneriert_auswerten(int ereignis) {
  if (ereignis == AUSWAHL || ereignis == EINGABE) {
    std::vector<int> gewaehlt = elemente_uebernehmen();
    // Runs before the checks, so that a sound element caught in a large selection is dropped
    // silently and cannot cause a refusal by being in use or quadratic.
    std::erase_if(gewaehlt, [](int e) { return !element_ist_degeneriert(e); });
    if (elemente_in_gebrauch(gewaehlt)) return ablehnen(in_gebrauch);
    if (std::ranges::any_of(gewaehlt, quadratisch))
      return ablehnen("Elemente koennen nicht geloescht werden, da sie vom Typ serendipity sind");
    journal_eintragen(DEGENERIERT, gewaehlt);
    return 0;
  }
  if (ereignis != OK) return -1;
  std::vector<int> elemente = journal_lesen(DEGENERIERT);  // an element may have been picked twice
  // unique removes only neighbours that are equal, so the list is sorted first: 8 3 8 becomes 3 8
  // 8 and then 3 8. Otherwise element 8 would be worked on and perhaps counted twice.
  std::ranges::sort(elemente);
  elemente.erase(std::ranges::unique(elemente).begin(), elemente.end());
  int verlorene = 0;
  // The call stands on the left of && and so runs for each entry, couplings included. The test for
  // e > 0 only keeps couplings out of the count.
  for (const int e : elemente) verlorene += !degenerierte_elmente_bearbeiten(e) && e > 0;
  // Boundaries and seams are renewed once, after the last element has been worked on, and not
  // after each one.
  loeschen();
  // Elements that could be turned into another shape are not mentioned. The singular text has no
  // %i, and in a printf format a surplus argument is ignored.
  if (verlorene)
    kwNachricht(
        1, formatiert(
               element_sprache(verlorene == 1 ? "ein Element passt in keinen Keil und kein Dreieck: es ist jetzt geloescht"
                                              : "%i Elemente passen in keinen Keil und kein Dreieck: sie sind jetzt geloescht"),
               verlorene));
  return 1;
}

}  // namespace

extern const Dialog dialog_elementloeschen = {.name = "Elementloeschen",
                                              .auswerten = elementloeschen_auswerten,
                                              .modi = loeschmodi,
                                              .teile = loeschteile,
                                              .merkmale = ERGEBNIS_AUS,
                                              .vorschauen = loeschvorschauen,
                                              .hilfe = "elemente/ElementeLoeschen"};
// The same frame as the dialog above, but OK first tries to reshape each element and both end in
// loeschen(), so a change there affects the two.
extern const Dialog dialog_elementdegeneriert = {.name = "Elementdegeneriert",
                                                 .auswerten = elementdegeneriert_auswerten,
                                                 .modi = degeneriertmodi,
                                                 .teile = degeneriertteile,
                                                 .merkmale = ERGEBNIS_AUS,
                                                 .vorschauen = degeneriertvorschauen,
                                                 .hilfe = "elemente/ElementeDegeneriert"};

}  // namespace korvex
