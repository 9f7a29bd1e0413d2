#include "geometry/stlimport.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "geometry/elementgroesse.h"
#include "geometry/stldatei.h"
#include "geometry/stlflaechen.h"
#include "geometry/stlmodell.h"
#include "geometry/stlnetz.h"
#include "geometry/stlpflege.h"
#include "geometry/stltetraeder.h"
#include "geometry/stlvernetzung.h"

namespace korvex {

namespace {

// Tetrahedra of one size divide the surface as they like.
Importergebnis groesse_bestimmen(const Stlauftrag& auftrag) {
  const Bauteilmass mass = stlmass();
  if (auftrag.modus == ELEMENTGROESSE_VORGEBEN_UND_OPTIMIEREN)
    return groesse_festlegen(auftrag.kantenlaenge, mass, auftrag.arten);
  return groesse_festlegen(auftrag.kantenlaenge, {.volumen = mass.volumen}, VOLUMEN, DICHTE_FREI);
}

double mittlere_kante() {
  double summe = 0;
  int anzahl = 0;
  for (int i = 1; i <= stlelement_anzahl(); ++i) {
    const Ecken& e = stlelement(i).ecken;
    for (int k = 0; k < eckenzahl(e); ++k, ++anzahl) summe += laenge(stlknoten(e[(k + 1) % eckenzahl(e)]) - stlknoten(e[k]));
  }
  return summe / anzahl;
}

void flaechen_optimieren() {
  viewer_stldatei_elemente_ebene_flaechen(EBENE_FLAECHEN);
  viewer_stldatei_flaechen_vernetzen();
  viewer_stldatei_elemente_nachbarelement_bestimmen();
  viewer_stldatei_nach_kleine_elementekanten_loeschen();
  viewer_stldatei_elemente_nachbarelement_bestimmen();
  stlblaetter_loeschen();
}

// Nobody has named a size for facets that stay: then it is theirs.
Tetgenschalter tetgenschalter(Stlmodus modus) {
  return {modus == FACETTEN_UEBERNEHMEN ? mittlere_kante() : 1, modus == ELEMENTGROESSE_VORGEBEN};
}

Importergebnis importieren(const Stlauftrag& auftrag) {
  if (viewer_stldatei_einlesen(auftrag.datei, auftrag.faktor) == 0) return {MELDUNG_KEINE_GEOMETRIE, ""};
  viewer_stldatei_elemente_nachbarelement_bestimmen();
  stlblaetter_loeschen();
  Importergebnis ergebnis;
  double kante = 1;
  if (auftrag.modus != FACETTEN_UEBERNEHMEN) {
    stlelemente_ausrichten();
    ergebnis = groesse_bestimmen(auftrag);
    if (ergebnis.meldung) return ergebnis;
    kante = ergebnis.groesse;
    for (int k = 1; k <= stlknoten_anzahl(); ++k) stlknoten_anpassen(k, 1 / kante * stlknoten(k));
  }
  if (auftrag.modus == ELEMENTGROESSE_VORGEBEN_UND_OPTIMIEREN) flaechen_optimieren();
  viewer_stldatei_elemente_ebene_flaechen(TEILE);
  const bool zu_weit_weg = liegt_zu_weit_weg(auftrag.modus == FACETTEN_UEBERNEHMEN ? mittlere_kante() : 1);

  const int arten = auftrag.modus == ELEMENTGROESSE_VORGEBEN ? VOLUMEN : auftrag.arten;
  std::vector<int> leere;
  if (arten & VOLUMEN) leere = viewer_stldatei_tetraedervernetzung(tetgenschalter(auftrag.modus));
  const Gruppenname name = freie_propertynamen(stl_propertyname);
  viewer_stldatei_elemente_schreiben(kante, name, [&](const Stlelement& e) {
    return e.volumen || arten & FLAECHEN || std::ranges::find(leere, e.gruppe) != leere.end();
  });
  const Importergebnis gefuellt = zu_weit_weg ? Importergebnis{MELDUNG_ZU_WEIT_WEG} : leere_melden(leere, name);
  ergebnis.meldung =
      gefuellt.meldung == MELDUNG_ZU_GROB && auftrag.modus == FACETTEN_UEBERNEHMEN ? MELDUNG_OHNE_VOLUMEN : gefuellt.meldung;
  ergebnis.betroffene = gefuellt.betroffene;
  return ergebnis;
}

}  // namespace

Importergebnis stldatei_importieren(const Stlauftrag& auftrag) {
  stlfelder_definieren(1);
  const Importergebnis ergebnis = importieren(auftrag);
  stlfelder_definieren(0);
  return ergebnis;
}

}  // namespace korvex
