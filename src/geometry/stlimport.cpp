/*
 * Brings a facet file into the model in one of two ways: with a newly meshed surface, or with its
 * facets kept, as they are or divided by the volume mesher. All steps work on the one global work
 * store, which is set up before and freed after the import. Grouping, repair and filling go by the
 * neighbours of the elements, so these are determined anew after steps that write elements.
 * Lengths are divided by the element size where elements of a given size are wanted, so that the
 * meshers aim at an edge of 1.
 */
#include "geometry/stlimport.h"

#include <algorithm>
#include <map>
#include <vector>

#include "geometry/elementgroesse.h"
#include "geometry/koerperpruefung.h"
#include "geometry/netzuebernahme.h"
#include "geometry/stepimport.h"
#include "geometry/stldatei.h"
#include "geometry/stlflaechen.h"
#include "geometry/stlmodell.h"
#include "geometry/stlnetz.h"
#include "geometry/stlpflege.h"
#include "geometry/stltetraeder.h"
#include "geometry/stlvernetzung.h"
#include "platform/uhr.h"

namespace korvex {

namespace {

// An edge between two elements counts twice, in the sum as well as in the number. Needs at least
// one element, as an empty store would give 0 / 0.
double mittlere_kante() {
  double summe = 0;
  int anzahl = 0;
  for (int i = 1; i <= stlelement_anzahl(); ++i) {
    const Ecken& e = stlelement(i).ecken;
    for (int k = 0; k < eckenzahl(e); ++k, ++anzahl) summe += laenge(stlknoten(e[(k + 1) % eckenzahl(e)]) - stlknoten(e[k]));
  }
  return summe / anzahl;
}

// Surfaces of one size, which are meshed anew as often as it takes.
Importergebnis neu_vernetzen(const Stlauftrag& auftrag, double anfang) {
  const Bauteilmass mass = stlmass();
  const Importergebnis groesse = groesse_festlegen(auftrag.kantenlaenge, mass, auftrag.arten);
  if (groesse.meldung) return groesse;
  Netzauftrag netz = {.arten = auftrag.arten,
                      .groesse = groesse.groesse,
                      .vorgegeben = auftrag.kantenlaenge > 0,
                      .anfang = anfang,
                      .flaeche = mass.flaeche,
                      .bauteile = {0},
                      .volumen = {{0, mass.volumen}},
                      .namenlos = stl_propertyname};
  // Copies, since the meshing replaces what the store holds and each run of netz.vernetzen starts
  // from the original facets.
  std::vector<Vektor> knoten;
  std::vector<Ecken> facetten;
  for (int k = 1; k <= stlknoten_anzahl(); ++k) knoten.push_back(stlknoten(k));
  for (int i = 1; i <= stlelement_anzahl(); ++i) facetten.push_back(stlelement(i).ecken);
  if (std::ranges::any_of(stlteile_bestimmen(), &Stlteil::offene_kanten)) netz.offene = {0};
  netz.vernetzen = [&](const Durchgang& d) {
    // At a size of 2.5 a facet edge of 10 becomes 4 long, that is four elements.
    for (const Vektor& k : knoten) stlknoten_schreiben(1 / d.groesse * k);
    for (const Ecken& e : facetten) stlelement_schreiben(e, 0);
    viewer_stldatei_elemente_nachbarelement_bestimmen();
    viewer_stldatei_elemente_ebene_flaechen(EBENE_FLAECHEN);
    viewer_stldatei_flaechen_vernetzen();
    // Meshing and repair both leave new elements without neighbours, but the repair needs them to
    // tell sheets apart, and the search for leaves compares them.
    viewer_stldatei_elemente_nachbarelement_bestimmen();
    viewer_stldatei_nach_kleine_elementekanten_loeschen();
    viewer_stldatei_elemente_nachbarelement_bestimmen();
    stlblaetter_loeschen();
    return std::map<int, int>();
  };
  Importergebnis ergebnis = netz_uebernehmen(netz);
  if (!ergebnis.meldung && auftrag.arten & VOLUMEN)
    ergebnis = grobe_waende_melden(hilfreiche_groesse(groesse.groesse, mass, mass));
  // The call above may have replaced the whole result, so the size goes in last.
  ergebnis.groesse = groesse.groesse;
  return ergebnis;
}

// Even meshes of facets have edges of two to eight times the size that is taken where nobody names one, files from CAD systems
// twenty times and more.
bool facetten_sind_zu_lang() {
  // One edge is enough: where the size chosen for the part is 2, an edge of 21 says yes. Without
  // such a size there is nothing to compare with, and the answer is no.
  constexpr double zu_lang = 10;
  const Importergebnis groesse = groesse_festlegen(0, stlmass(), FLAECHEN);
  for (int i = 1; i <= stlelement_anzahl(); ++i) {
    const Ecken& e = stlelement(i).ecken;
    for (int k = 0; k < eckenzahl(e); ++k)
      if (laenge(stlknoten(e[(k + 1) % eckenzahl(e)]) - stlknoten(e[k])) > zu_lang * groesse.groesse) return !groesse.meldung;
  }
  return false;
}

// The facets as they are, or divided by the mesher of the volume.
Importergebnis facetten_fuellen(const Stlauftrag& auftrag) {
  const bool teilen = auftrag.modus == ELEMENTGROESSE_VORGEBEN;
  // The divided surface no longer fits the facets, so only tetrahedra are asked for here; facets
  // still go out for bodies that stay empty.
  const int arten = teilen ? VOLUMEN : auftrag.arten;
  Importergebnis ergebnis;
  double laenge = 1;
  if (teilen) {
    Bauteilmass mass = stlmass();
    if (mass.volumen > 0) mass = {.volumen = mass.volumen};  // the mesher divides the surface as it likes
    ergebnis = groesse_festlegen(auftrag.kantenlaenge, mass, VOLUMEN, DICHTE_FREI);
    if (ergebnis.meldung) return ergebnis;
    laenge = ergebnis.groesse;
    // The same factor is multiplied back in by viewer_stldatei_elemente_schreiben: at a size of 4
    // a node at 10 lies at 2.5 until then.
    for (int k = 1; k <= stlknoten_anzahl(); ++k) stlknoten_anpassen(k, 1 / laenge * stlknoten(k));
  }
  viewer_stldatei_elemente_ebene_flaechen(TEILE);
  stlkoerper_trennen();
  // Measured before the filling, because the tetrahedra it adds to the store would count as well.
  const bool zu_lang = !teilen && arten & VOLUMEN && facetten_sind_zu_lang();
  const double kante = teilen ? 1 : mittlere_kante();  // nobody has named a size for facets that stay: then it is theirs
  const bool zu_weit_weg = liegt_zu_weit_weg(kante);
  std::vector<int> leere;
  Leere leere_koerper;
  if (arten & VOLUMEN) leere = viewer_stldatei_tetraedervernetzung({kante, teilen}, &leere_koerper.voller_ordner);
  const Gruppenname name = freie_propertynamen(stl_propertyname);
  // A body that could not be filled keeps its surface even if only volumes were asked for, else it
  // would be absent from the model.
  viewer_stldatei_elemente_schreiben(laenge, name, [&](const Stlelement& e) {
    return e.volumen || arten & FLAECHEN || std::ranges::find(leere, e.gruppe) != leere.end();
  });
  leere_aufnehmen(leere_koerper, leere, name);
  Importergebnis gefuellt = leere_melden(leere_koerper);
  // Facets that stay have no element size to change, so the advice in MELDUNG_ZU_GROB would not
  // help. The comparison is one of addresses, which works as each message is a single inline
  // constant.
  if (gefuellt.meldung == MELDUNG_ZU_GROB && !teilen) gefuellt.meldung = MELDUNG_OHNE_VOLUMEN;
  std::vector<std::string> verzerrte;
  for (const int gruppe : verzerrte_gruppen((arten & FLAECHEN) != 0)) verzerrte.push_back(name(gruppe, (arten & VOLUMEN) != 0));
  // There is room for one message: unfilled bodies come before distorted ones, these before long
  // facets, and a part too far away replaces them all.
  if (!gefuellt.meldung && !verzerrte.empty()) gefuellt = {MELDUNG_FACETTEN_VERZERRT, aufzaehlung(verzerrte)};
  if (!gefuellt.meldung && zu_lang) gefuellt = {MELDUNG_FACETTEN_ZU_LANG};
  if (zu_weit_weg) gefuellt = {MELDUNG_ZU_WEIT_WEG};
  gefuellt.groesse = ergebnis.groesse;
  return gefuellt;
}

Importergebnis importieren(const Stlauftrag& auftrag) {
  const double anfang = uhr_sekunden();
  if (viewer_stldatei_einlesen(auftrag.datei, auftrag.faktor) == 0) return {MELDUNG_KEINE_GEOMETRIE, ""};
  viewer_stldatei_elemente_nachbarelement_bestimmen();
  stlblaetter_loeschen();
  // Only facets that are taken over unchanged keep the direction the file gives them.
  if (auftrag.modus != FACETTEN_UEBERNEHMEN) stlelemente_ausrichten();
  return auftrag.modus == ELEMENTGROESSE_VORGEBEN_UND_OPTIMIEREN ? neu_vernetzen(auftrag, anfang) : facetten_fuellen(auftrag);
}

}  // namespace

// The steps inside return early at several points; freeing the store here covers each of them.
Importergebnis stldatei_importieren(const Stlauftrag& auftrag) {
  stlfelder_definieren(1);
  const Importergebnis ergebnis = importieren(auftrag);
  stlfelder_definieren(0);
  return ergebnis;
}

}  // namespace korvex
