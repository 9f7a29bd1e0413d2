#include "geometry/stlimport.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "geometry/stldatei.h"
#include "geometry/stlflaechen.h"
#include "geometry/stlmodell.h"
#include "geometry/stlnetz.h"
#include "geometry/stlpflege.h"
#include "geometry/stltetraeder.h"
#include "geometry/stlvernetzung.h"

namespace korvex {

namespace {

struct Stlmass {
  double flaeche = 0, kanten = 0, volumen = 0, mittlere_kante = 0;
};
Stlmass stlmass() {
  Stlmass mass;
  int anzahl = 0;
  for (int i = 1; i <= stlelement_anzahl(); ++i) {
    const Ecken& e = stlelement(i).ecken;
    mass.flaeche += laenge(stlnormale(i)) / 2;
    for (int k = 0; k < eckenzahl(e); ++k, ++anzahl)
      mass.kanten += laenge(stlknoten(e[(k + 1) % eckenzahl(e)]) - stlknoten(e[k]));
  }
  for (const Stlteil& teil : stlteile_bestimmen()) mass.volumen += std::abs(teil.volumen);
  mass.mittlere_kante = mass.kanten / anzahl;
  return mass;
}

// Before anything is meshed: a length typed a hundred times too small would take all the memory. The store is in units of
// that length.
bool waere_zu_fein(const Stlauftrag& auftrag) {
  constexpr double hoechstens = 2e7, tetraeder_je_volumen = 10, tetraeder_je_volumen_frei = 3;
  const Stlmass mass = stlmass();
  if (auftrag.modus == ELEMENTGROESSE_VORGEBEN) return tetraeder_je_volumen_frei * mass.volumen > hoechstens;
  const double tetraeder = auftrag.arten & VOLUMEN ? tetraeder_je_volumen * mass.volumen : 0;
  return std::max(mass.flaeche, mass.kanten) + tetraeder > hoechstens;
}

void flaechen_optimieren() {
  viewer_stldatei_elemente_ebene_flaechen(EBENE_FLAECHEN);
  viewer_stldatei_flaechen_vernetzen();
  viewer_stldatei_elemente_nachbarelement_bestimmen();
  viewer_stldatei_nach_kleine_elementekanten_loeschen();
  viewer_stldatei_elemente_nachbarelement_bestimmen();
}

// Nobody has named a size for facets that stay: then it is theirs.
Tetgenschalter tetgenschalter(Stlmodus modus) {
  return {modus == FACETTEN_UEBERNEHMEN ? stlmass().mittlere_kante : 1, modus == ELEMENTGROESSE_VORGEBEN};
}

Importergebnis importieren(const Stlauftrag& auftrag) {
  const bool groesse_gegeben = auftrag.modus != FACETTEN_UEBERNEHMEN;
  const double kante = groesse_gegeben ? auftrag.kantenlaenge : 1;
  if (viewer_stldatei_einlesen(auftrag.datei, auftrag.faktor / kante) == 0) return {MELDUNG_KEINE_GEOMETRIE, ""};
  viewer_stldatei_elemente_nachbarelement_bestimmen();
  if (groesse_gegeben) {
    stlelemente_ausrichten();
    if (waere_zu_fein(auftrag)) return {MELDUNG_ZU_FEIN, ""};
  }
  if (auftrag.modus == ELEMENTGROESSE_VORGEBEN_UND_OPTIMIEREN) flaechen_optimieren();
  viewer_stldatei_elemente_ebene_flaechen(TEILE);

  const int arten = auftrag.modus == ELEMENTGROESSE_VORGEBEN ? VOLUMEN : auftrag.arten;
  std::vector<int> leere;
  if (arten & VOLUMEN) leere = viewer_stldatei_tetraedervernetzung(tetgenschalter(auftrag.modus));
  viewer_stldatei_elemente_schreiben(kante, stl_propertyname, [&](const Stlelement& e) {
    return e.volumen || arten & FLAECHEN || std::ranges::find(leere, e.gruppe) != leere.end();
  });
  if (leere.empty()) return {};
  std::string betroffene;
  for (const int gruppe : leere) betroffene += (betroffene.empty() ? "" : ", ") + stl_propertyname(gruppe, false);
  return {MELDUNG_OHNE_VOLUMEN, betroffene};
}

}  // namespace

Importergebnis stldatei_importieren(const Stlauftrag& auftrag) {
  stlfelder_definieren(1);
  const Importergebnis ergebnis = importieren(auftrag);
  stlfelder_definieren(0);
  return ergebnis;
}

}  // namespace korvex
