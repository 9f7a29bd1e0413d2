// Two dialogs that refine picked elements: all of their edges are halved, or they are cut into layers along one edge.
//
//   journal   {32130, n, elements}
//             {32140, n, layers, ratio of the last layer to the first (a float word), edge 1 to 3, elements}
#include <cstdint>
#include <set>
#include <string>
#include <unordered_set>

#include "dialogs/versteifungsmeldung.h"
#include "editing/randanpassung.h"
#include "editing/versteifung.h"
#include "graphics/eintragsformen.h"
#include "model/element.h"
#include "model/geometrie.h"
#include "model/topologie.h"
#include "model/verweise.h"
#include "toolkit/button.h"
#include "toolkit/container.h"
#include "toolkit/dienste.h"
#include "toolkit/label.h"
#include "toolkit/tastenfilter.h"
#include "viewer/dialog.h"

namespace korvex {

namespace {

constexpr int halbierung = 32130, zerlegung = 32140, alle_arten = 511;

// What keeps an element from being divided, beyond its use by sets and loads.
struct Hindernis {
  // Asked with the element type alone, so all elements of one type get the same answer. A plain
  // function pointer lets both named functions and lambdas without captures stand in the constexpr
  // tables below.
  bool (*trifft_zu)(int typ);
  Text text;
};

// The order is elements first, then table. With a pyramid picked ahead of an element with mid-side
// nodes, the pyramid text comes back. An empty result means that nothing hinders, which is also
// the answer for an empty list.
Text hindernis_suchen(std::span<const int> elemente, std::span<const Hindernis> hindernisse) {
  for (const int e : elemente)
    for (const Hindernis& h : hindernisse)
      if (h.trifft_zu(elementtyp_lesen(e))) return h.text;
  return {};
}

// ---- halving

constexpr Text rand_anpassen_box = "CB_ElementhalbierenRand", balkenhinweis = "LB_ElementhalbierenBalken",
               randbereich = "CO_ElementhalbierenRand";

constexpr Dialogmodus halbierungsmodi[] = {{.schluessel = halbierung,
                                            .menue = "MI_ElementHalbieren",
                                            .titel = "Elementkanten halbieren",
                                            .speichern = "Aenderung speichern",
                                            .elementmodi = alle_arten,
                                            .elementfilter = 0x7F}};
constexpr Vorschau halbierungsvorschauen[] = {{.key = halbierung, .liste = elemente_zeigen, .bildfarbe = INFO_GEWAEHLT}};
constexpr Dialogteil halbierungsteile[] = {
    {randbereich, "", 0, 0, 215, 45},
    {rand_anpassen_box, randbereich, 10, 0, 200, 20, "Rand anpassen",
     "bei Dreiecken, Vierecken und Tetraedern werden nicht ausgewaehlte Element am Rand so angepasst, dass ein nahtloser "
     "Uebergang besteht"},
    {balkenhinweis, randbereich, 10, 25, 204, 20},
    {"CO_Elementhalbieren_OkAbbrechen", "", 0, 0, 215, 40},
    {"CO_Elementhalbieren_Elementauswahl", "", 0, 0, 215, 210},
};

constexpr Hindernis halbierungshindernisse[] = {
    {hat_kantenmitten,
     "bei Elementen mit Zwischenknoten koennen die Kanten nicht halbiert werden. Ein Bauteil aus CAD mit "
     "kleineren Elementen neu einlesen"},
    {[](int typ) { return typ == E_PYRAMIDE5; }, "bei Pyramiden koennen die Kanten nicht halbiert werden"},
};

// A beam along an edge of a sheet would have no part in the node that comes up there: the edge would bend and twist freely
// between its ends. So it goes with the sheet, unless a set or a load names it.
void randbalken_mitnehmen(std::vector<int>& gewaehlt) {
  // The beams are looked up by the key of their two end nodes. A beam may run against the
  // direction of the sheet's edge, so the match relies on kantenschluessel not depending on the
  // order of the nodes.
  std::unordered_set<std::uint64_t> kanten;
  for (const int e : gewaehlt)
    if (ist_schale(elementtyp_lesen(e)))
      elementkanten_besuchen(elementtyp_lesen(e), elementknoten_lesen(e),
                             [&](int a, int b, int) { kanten.insert(kantenschluessel(a, b)); });
  // Without a sheet among the picks no beam can join, so the marks stay untouched and the pass
  // over all elements is saved.
  if (kanten.empty()) return;
  loeschbare_elemente_markieren(1);
  // A beam that was picked itself has to carry a mark before the search, or it would be appended a
  // second time.
  for (const int e : gewaehlt) element_markieren(e, GEWAEHLT);
  // Element numbers start at 1. The nodes k[1] and k[2] are looked up only after the type and mark
  // tests have passed, as the && chain stops at the first failure. Appending is harmless here
  // because the loop runs over numbers, not over gewaehlt.
  for (int e = 1; e <= element_anzahl(); ++e)
    if (const int* k = elementknoten_lesen(e);
        elementtyp_lesen(e) == E_BALKEN && !element_markieren(e, 0) && kanten.contains(kantenschluessel(k[1], k[2])))
      gewaehlt.push_back(e);
  // Ends what the call with 1 began. The early return above lies before that call, so the two stay
  // paired on both ways out.
  loeschbare_elemente_markieren(0);
}

// In the view they can't be told from the edges on which they lie.
void balken_nennen(std::span<const int> gewaehlt) {
  // An element can stand in more than one journal entry. The set makes it count once.
  const std::set<int> verschiedene(gewaehlt.begin(), gewaehlt.end());
  const int anzahl = static_cast<int>(std::ranges::count(verschiedene, E_BALKEN, elementtyp_lesen));
  kwLabel_Text_setzen(balkenhinweis, anzahl ? formatiert(element_sprache("darunter %i Balken"), anzahl) : std::string());
  kwContainer_Update(randbereich);
}

// The picks are tested first and the beams join afterwards, so a refusal leaves the journal as it
// was. The beams need no test against the obstacle table: their type is E_BALKEN, and those in use
// are left out while they are gathered.
int elemente_zum_halbieren_waehlen() {
  std::vector<int> gewaehlt = elemente_uebernehmen();
  if (elemente_in_gebrauch(gewaehlt))
    return ablehnen(
        "bei einem oder mehreren ausgewaehlten Elemente koennen die Kanten nicht halbiert werden, da ein Elementset oder eine "
        "Randbedingung sie beinhaltet");
  if (const Text hindernis = hindernis_suchen(gewaehlt, halbierungshindernisse); !hindernis.empty()) return ablehnen(hindernis);
  randbalken_mitnehmen(gewaehlt);
  journal_eintragen(halbierung, gewaehlt);
  // The label is counted from all entries under this key, not from the latest pick alone, so it
  // covers earlier picks too.
  balken_nennen(journal_lesen(halbierung));
  return 0;
}

// Returns -1 and deletes nothing if no entry of this dialog is shown. The deleting call takes no
// key, so this check has to come first. The label is recounted afterwards from what remains.
int halbierung_zuruecknehmen() {
  if (gezeigter_eintrag(halbierung).empty()) return -1;
  letzter_preposteintrag_loeschen();
  balken_nennen(journal_lesen(halbierung));
  return 0;
}

int halbieren() {
  // Both counts have to be read before the first division, since they describe the old mesh. The
  // adjustment at the border needs the old element count, and the message at the end needs the old
  // count of stiffened sides.
  const int elemente = element_anzahl(), versteifte = versteifte_seiten();
  Zerlegung z = zerlegung_beginnen();
  // Two layers with a ratio of 1 on all edges give equal halves. Elements whose mark is already
  // set are passed over.
  for (const int e : journal_lesen(halbierung))
    if (!element_markieren(e, 0)) element_zerlegen(z, e, 2, 1.f, ALLE_KANTEN);
  // Works on the division while it is still open, so it belongs between the last element_zerlegen
  // and zerlegung_abschliessen.
  if (kwCheckbutton_Checkbox_lesen(rand_anpassen_box)) rand_anpassen(z, elemente);
  zerlegung_abschliessen(z);
  versteifung_melden(versteifte);
  balken_nennen({});
  return 1;
}

bool halbierung_oeffnen(Text) {
  balken_nennen({});
  return true;
}

// Undo is handled here, unlike in the layers dialog, because the beam count in the label has to
// follow the journal.
int halbierung_auswerten(int ereignis) {
  switch (ereignis) {
    case AUSWAHL:
    case EINGABE: return elemente_zum_halbieren_waehlen();
    case OK: return halbieren();
    case RUECKGAENGIG: return halbierung_zuruecknehmen();
    default: return -1;
  }
}

// ---- layers

constexpr Text kantenbereich = "CO_ElementzerlegungKante", schichtanzahl = "EY_ElementzerlegungTeiler",
               verzerrung = "EY_ElementzerlegungVerzerrung";
// The position gives the edge number that goes into the journal: index 0 is edge 1. Reordering the
// buttons would change which edge is cut.
constexpr Text kantenknoepfe[] = {"RB_Elementzerlegung1Kante", "RB_Elementzerlegung2Kante", "RB_Elementzerlegung3Kante"};

constexpr Dialogmodus zerlegungsmodi[] = {{.schluessel = zerlegung,
                                           .menue = "MI_ElementZerlegung",
                                           .titel = "Elementkante zerlegen",
                                           .speichern = "Aenderung speichern",
                                           .elementmodi = alle_arten,
                                           .elementfilter = 0x1A}};
constexpr Vorschau zerlegungsvorschauen[] = {{.key = zerlegung, .form = teilung_zeichnen}};
constexpr Dialogteil zerlegungsteile[] = {
    {kantenbereich, "", 0, 0, 215, 175},
    {kantenknoepfe[0], kantenbereich, 10, 0, 204, 20, "erste Kante",
     "bei Vierecken und Hexaedern werden die Kanten parallel zur Kante zwischen Knoten 1 und 2 zerlegt", 0, ANGEKREUZT},
    {kantenknoepfe[1], kantenbereich, 10, 25, 204, 20, "zweite Kante",
     "bei Vierecken und Hexaedern werden die Kanten parallel zur Kante zwischen Knoten 2 und 3 zerlegt"},
    {kantenknoepfe[2], kantenbereich, 10, 50, 204, 20, "dritte Kante",
     "bei Prismen und Hexaedern werden die Kanten parallel zur Kante zwischen Knoten 1 und 4 (Prisma) bzw. 5 (Hexaeder) "
     "zerlegt"},
    {"LB_ElementzerlegungTeiler", kantenbereich, 10, 75, 204, 20, "Schichtanzahl:"},
    {schichtanzahl, kantenbereich, 90, 100, 124, 20, "2", "Anzahl der Unterteilungen, die erzeugt werden", EINGABE_NUMMER},
    {"LB_ElementzerlegungVerzerrung", kantenbereich, 10, 125, 204, 20, "Verzerrung:"},
    {verzerrung, kantenbereich, 90, 150, 124, 20, "1.0",
     "bei einem Wert ungleich eins werden die unterteilten Abschnitte ungleich lang", EINGABE_GROESSE},
    {"CO_Elementzerlegung_OkAbbrechen", "", 0, 0, 215, 40},
    {"CO_Elementzerlegung_Elementauswahl", "", 0, 0, 215, 210},
};

constexpr Hindernis zerlegungshindernisse[] = {
    {hat_kantenmitten, "bei Elementen mit Zwischenknoten kann keine Kante zerlegt werden"}};
constexpr Hindernis hindernisse_der_dritten_kante[] = {{ist_schale, "bei Vierecken kann keine dritte Kante zerlegt werden"}};

// With the third button ticked the distance is 2 and the result 3. With none ticked the result is
// edge 1, the same edge that the dialog presets with ANGEKREUZT.
int gewaehlte_kante() {
  const auto knopf = std::ranges::find_if(kantenknoepfe, kwRadiobutton_Markierung_lesen);
  return knopf == std::end(kantenknoepfe) ? 1 : static_cast<int>(knopf - kantenknoepfe) + 1;
}

// The table for the third edge is asked only if the general one found nothing and edge 3 is
// chosen. A sheet without mid-side nodes passes with edge 2 and is refused with edge 3.
Text schnitthindernis(std::span<const int> elemente, int kante) {
  const Text hindernis = hindernis_suchen(elemente, zerlegungshindernisse);
  return hindernis.empty() && kante == 3 ? hindernis_suchen(elemente, hindernisse_der_dritten_kante) : hindernis;
}

// The picks are taken over before the fields are read, and the fields are checked before the
// picks. Each refusal leaves ahead of the journal entry.
int elemente_zum_zerlegen_waehlen() {
  const std::vector<int> gewaehlt = elemente_uebernehmen();
  const int kante = gewaehlte_kante();
  int schichten = 0;
  float faktor = 0;
  if (nummern_lesen(schichtanzahl, {&schichten, 1}) != 1) return ablehnen("es ist keine Schichtanzahl angegeben");
  if (schichten < 1) return ablehnen("die Anzahl der Schichten muss groesser gleich eins sein");
  if (zahlen_lesen(verzerrung, {&faktor, 1}) != 1) return ablehnen("es ist keine Verzerrung angegeben");
  if (elemente_in_gebrauch(gewaehlt))
    return ablehnen(
        "bei einem oder mehreren ausgewaehlten Elemente kann die Kante nicht zerlegt werden, da ein Elementset oder eine "
        "Randbedingung sie beinhaltet");
  if (const Text hindernis = schnitthindernis(gewaehlt, kante); !hindernis.empty()) return ablehnen(hindernis);
  // Comes after the checks, so wrong numbers are reported even when nothing is picked, but no
  // entry without elements is written.
  if (gewaehlt.empty()) return 0;
  // The ratio is stored as the bits of a float in an int word, and zerlegen turns it back with
  // integer2float. A typed 0 is stored as 1, that is, equal layers. Four layers, ratio 2, edge 3
  // and the elements 7 and 9 give {4, bits of 2.0, 3, 7, 9}.
  std::vector<int> eintrag = {schichten, float2integer(faktor == 0 ? 1 : faktor), kante};
  eintrag.insert(eintrag.end(), gewaehlt.begin(), gewaehlt.end());
  journal_eintragen(zerlegung, eintrag);
  return 0;
}

int zerlegen() {
  const int versteifte = versteifte_seiten();
  Zerlegung z = zerlegung_beginnen();
  // Goes entry by entry instead of through one joined list, because each entry has its own layer
  // count, ratio and edge.
  for (int i = 1; i <= prepost_anzahl(); ++i) {
    if (prepostkey(i) != zerlegung) continue;
    // The +1 steps over the key to the count word. What follows starts with the three values
    // written by elemente_zum_zerlegen_waehlen, so the elements begin at index 3.
    const std::span<const int> eintrag = zaehlinhalt(prepost_lesen(i) + 1);
    for (const int e : eintrag.subspan(3))
      if (!element_markieren(e, 0)) element_zerlegen(z, e, eintrag[0], integer2float(eintrag[1]), eintrag[2]);
  }
  zerlegung_abschliessen(z);
  versteifung_melden(versteifte);
  return 1;
}

int zerlegung_auswerten(int ereignis) {
  switch (ereignis) {
    case AUSWAHL:
    case EINGABE: return elemente_zum_zerlegen_waehlen();
    case OK: return zerlegen();
    default: return -1;
  }
}

}  // namespace

// A const at namespace scope has internal linkage unless it is declared otherwise; extern makes
// the dialog reachable from other source files.
extern const Dialog dialog_elementhalbieren = {.name = "Elementhalbieren",
                                               .auswerten = halbierung_auswerten,
                                               .oeffnen = halbierung_oeffnen,
                                               .modi = halbierungsmodi,
                                               .teile = halbierungsteile,
                                               .merkmale = ERGEBNIS_AUS,
                                               .vorschauen = halbierungsvorschauen,
                                               .hilfe = "elemente/ElementeModifizierenHalbieren"};
extern const Dialog dialog_elementzerlegung = {.name = "Elementzerlegung",
                                               .auswerten = zerlegung_auswerten,
                                               .modi = zerlegungsmodi,
                                               .teile = zerlegungsteile,
                                               .merkmale = ERGEBNIS_AUS | AUSWAHL_HAT_WERTE,
                                               .vorschauen = zerlegungsvorschauen,
                                               .hilfe = "onlinehilfeKORVEX#ElementeModifizierenZerlegen"};

}  // namespace korvex
