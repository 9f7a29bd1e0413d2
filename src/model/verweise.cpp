/*
 * Keeps the numbers by which records name each other right when records are deleted or moved. One
 * table says where in a record a reference stands and what the loss of its target means; bereich
 * turns a line of it into a range of words, and verweise_besuchen walks these for whoever
 * protects, renumbers or checks. Deletions work on the marks in word 0: use adds bits, a record
 * marked GEWAEHLT and nothing else is removed, and the resulting map from old to new index is
 * written into the references.
 */
#include "model/verweise.h"

#include <climits>
#include <cstdlib>

#include "model/anforderung.h"
#include "model/element.h"
#include "model/geometrie.h"
#include "model/knoten.h"
#include "model/mpc.h"
#include "model/parameter.h"
#include "model/property.h"
#include "model/randbedingung.h"
#include "model/sets.h"

namespace korvex {

namespace {

// Where references stand. Words are counted in the record, or in its counted array {n, n words}: the nodes of an element,
// the members of a set, the pairs of a constraint, the values of a property, the whole of a condition.
enum Stelle {
  SATZWORT,       // this word of the record
  WORT,           // this word of the counted array
  BIS_ENDE,       // from this word on
  SCHICHTEN,      // likewise, in layered shells only
  KONTAKTPAARE,   // from this word on, below the position in word 5; contacts are paired in batch runs only
  KONTAKTSEITEN,  // from the position in word 5 on
  BILDPROPERTIES  // behind the texts of a picture
};

// How a word holds the index. A word that doesn't fit its form names nothing, so a node and a node
// set can share one word: 12 is node 12, -12 is set 12.
enum Form {
  INDEX,        // > 0
  MINUS_INDEX,  // < 0
  MIT_ZIFFER    // index x 10 + component, face or kind
};

// What the deletion of a target means for those who name it. The positive ones keep it from being deleted: they are the
// marks that it gets.
enum Folge { PAAR_ENTFAELLT = -2, SATZ_ENTFAELLT = -1, WIRD_NULL = 0, SCHUETZT = GESCHUETZT, SCHUETZT_IM_ELEMENT = IM_ELEMENT };

constexpr auto knotentypen = typen_mit<&Randbedingungsart::ziel, ZIEL_KNOTEN>;
constexpr auto elementtypen = typen_mit<&Randbedingungsart::ziel, ZIEL_ELEMENT>;
constexpr auto kontakte = typen_mit<&Randbedingungsart::ziel, ZIEL_KNOTENSETS>;
constexpr auto amplitudentypen = typen_mit<&Randbedingungsart::amplitude, true>;
constexpr int gleitflaechen[] = {R_GLEITFLAECHE_TRANSLATION, R_GLEITFLAECHE_ROTATION};
constexpr int fsi_knoten[] = {R_FSI_KNOTEN, R_FSI_DRUCKKRAFT};
constexpr int gekoppelte_kontakte[] = {R_KONTAKT_KLEINES_GLEITEN, R_KONTAKT_GESCHLOSSEN};
constexpr int knotenausgaben[] = {B_KNOTENDATEI, B_KNOTENPROTOKOLL};
constexpr int elementausgaben[] = {B_ELEMENTDATEI, B_ELEMENTPROTOKOLL};
constexpr int starre_mpc[] = {MPC_RBE2, MPC_RBE3};
template <int typ>
constexpr int nur[] = {typ};

// One line: records of `quelle` name records of `ziel`, first in `wort`, then every `schritt`
// words. KONTAKTSEITEN and BILDPROPERTIES find their start in the record and ignore `wort`.
struct Verweis {
  Speicherart ziel, quelle;
  std::span<const int> typen;  // of the records that hold it; none = all
  Stelle stelle;
  int wort, schritt;
  Form form;
  Folge folge;
  int zieltyp = 0;  // of the record that is named; 0 = any
};

// A word that two lines with the same target cover would be renumbered twice. With the step 2 of
// the constraints, an array {4, 7, 123, 9, 123} names nodes 7 and 9. WIRD_NULL needs no code of
// its own, as renumbering writes index 0 for what is gone.
constexpr Verweis verweise[] = {
    {KNOTEN, ELEMENTE, {}, BIS_ENDE, 1, 1, INDEX, SCHUETZT_IM_ELEMENT},
    {KNOTEN, MPCS, {}, BIS_ENDE, 1, 2, INDEX, SCHUETZT_IM_ELEMENT},
    {KNOTEN, KNOTENSETS, {}, BIS_ENDE, 1, 1, INDEX, SCHUETZT},
    {KNOTEN, RANDBEDINGUNGEN, knotentypen, WORT, RW_ZIEL, 1, INDEX, SCHUETZT},
    {KNOTEN, RANDBEDINGUNGEN, fsi_knoten, WORT, 2, 1, INDEX, SCHUETZT},
    {KNOTEN, RANDBEDINGUNGEN, fsi_knoten, BIS_ENDE, 6, 2, INDEX, SCHUETZT},
    {KNOTEN, RANDBEDINGUNGEN, nur<R_GLEICHUNG>, BIS_ENDE, 2, 3, INDEX, SCHUETZT},
    {KNOTEN, RANDBEDINGUNGEN, kontakte, KONTAKTPAARE, KONTAKT_PAARE, KONTAKT_PAARWORTE, INDEX, SCHUETZT},
    {KNOTEN, RANDBEDINGUNGEN, nur<R_KNOTENATTRIBUT>, BIS_ENDE, 2, 2, INDEX, PAAR_ENTFAELLT},
    {KNOTEN, BERECHNUNGEN, nur<B_KNOTENBEOBACHTUNG>, WORT, 2, 1, INDEX, SCHUETZT},
    {KNOTEN, KOPPLUNGEN, {}, BIS_ENDE, 2, 2, MIT_ZIFFER, SCHUETZT},

    {ELEMENTE, ELEMENTSETS, {}, BIS_ENDE, 1, 1, INDEX, SCHUETZT},
    {ELEMENTE, RANDBEDINGUNGEN, elementtypen, WORT, RW_ZIEL, 1, INDEX, SCHUETZT},
    {ELEMENTE, RANDBEDINGUNGEN, kontakte, KONTAKTPAARE, KONTAKT_PAARE + 3, KONTAKT_PAARWORTE, MIT_ZIFFER, SCHUETZT},
    {ELEMENTE, RANDBEDINGUNGEN, kontakte, KONTAKTSEITEN, 0, 1, MIT_ZIFFER, SCHUETZT},
    {ELEMENTE, RANDBEDINGUNGEN, nur<R_ELEMENTATTRIBUT>, BIS_ENDE, 2, 2, INDEX, PAAR_ENTFAELLT},
    {ELEMENTE, TEXTURES, nur<TEXTURE_AUSSCHNITT>, WORT, 2, 1, INDEX, SATZ_ENTFAELLT},

    {KNOTENSETS, RANDBEDINGUNGEN, knotentypen, WORT, RW_ZIEL, 1, MINUS_INDEX, SCHUETZT},
    {KNOTENSETS, RANDBEDINGUNGEN, nur<R_FSI_KNOTENSET>, WORT, RW_ZIEL, 1, MINUS_INDEX, SCHUETZT},
    {KNOTENSETS, RANDBEDINGUNGEN, kontakte, WORT, RW_ZIEL, 1, INDEX, SCHUETZT},
    {KNOTENSETS, RANDBEDINGUNGEN, kontakte, WORT, RW_ZIEL + 1, 1, INDEX, SCHUETZT},
    {KNOTENSETS, BERECHNUNGEN, knotenausgaben, WORT, 2, 1, INDEX, SATZ_ENTFAELLT},

    {ELEMENTSETS, RANDBEDINGUNGEN, elementtypen, WORT, RW_ZIEL, 1, MINUS_INDEX, SCHUETZT},
    {ELEMENTSETS, RANDBEDINGUNGEN, gleitflaechen, WORT, 4, 1, INDEX, SCHUETZT},
    {ELEMENTSETS, RANDBEDINGUNGEN, nur<R_TOPOLOGIEOPTIMIERUNG>, WORT, 8, 1, INDEX, SCHUETZT},
    {ELEMENTSETS, BERECHNUNGEN, elementausgaben, WORT, 2, 1, INDEX, SATZ_ENTFAELLT},
    {ELEMENTSETS, BERECHNUNGEN, nur<B_ELEMENTMATRIZEN>, WORT, 4, 1, INDEX, SATZ_ENTFAELLT},
    {ELEMENTSETS, TEXTURES, nur<TEXTURE_AUSSCHNITT>, WORT, 2, 1, MINUS_INDEX, SATZ_ENTFAELLT},

    {PROPERTIES, ELEMENTE, {}, SATZWORT, 3, 1, INDEX, SCHUETZT},
    {PROPERTIES, RANDBEDINGUNGEN, nur<R_TOPOLOGIEOPTIMIERUNG>, WORT, 4, 1, INDEX, SCHUETZT},
    {PROPERTIES, RANDBEDINGUNGEN, nur<R_RADIUSOPTIMIERUNG>, WORT, 3, 1, INDEX, SCHUETZT},
    {PROPERTIES, RANDBEDINGUNGEN, nur<R_PROPERTYSYSTEM>, WORT, 4, 1, INDEX, SCHUETZT},
    {PROPERTIES, TEXTURES, nur<TEXTURE_BILD>, BILDPROPERTIES, 0, 1, INDEX, SCHUETZT},

    {MATERIALIEN, PROPERTIES, {}, SATZWORT, 3, 1, INDEX, SCHUETZT},
    {MATERIALIEN, PROPERTIES, {}, SCHICHTEN, 3, 4, INDEX, SCHUETZT},

    {KOORDINATENSYSTEME, PROPERTIES, {}, SATZWORT, 7, 1, INDEX, SCHUETZT},
    {KOORDINATENSYSTEME, MPCS, starre_mpc, SATZWORT, 3, 1, INDEX, SCHUETZT},
    {KOORDINATENSYSTEME, RANDBEDINGUNGEN, nur<R_PROPERTYSYSTEM>, WORT, 2, 1, INDEX, SCHUETZT},

    {RANDBEDINGUNGEN, RANDBEDINGUNGEN, amplitudentypen, WORT, RW_AMPLITUDE, 1, INDEX, WIRD_NULL, R_AMPLITUDE},
    {RANDBEDINGUNGEN, RANDBEDINGUNGEN, nur<R_PROPERTYSYSTEM>, WORT, 5, 1, INDEX, WIRD_NULL},
    {RANDBEDINGUNGEN, RANDBEDINGUNGEN, nur<R_LEBENSDAUERERGEBNIS>, WORT, 2, 1, MIT_ZIFFER, WIRD_NULL},

    // From the moment on that the solver has turned contacts into couplings.
    {KOPPLUNGEN, RANDBEDINGUNGEN, gekoppelte_kontakte, KONTAKTPAARE, KONTAKT_PAARE + 2, KONTAKT_PAARWORTE, INDEX, WIRD_NULL},
};

// Conditions that the parameter block names.
constexpr struct {
  int slot;
  Form form;
} parameterverweise[] = {{P_INERTIARELIEF, INDEX}, {P_MODALE_DAEMPFUNG, INDEX}, {P_ROTATION, MIT_ZIFFER}};

// abs(INT_MIN) overflows, so the smallest value is raised by one first.
int betrag(int wort) { return std::abs(std::max(wort, -INT_MAX)); }

// 0 means that the word names nothing. MIT_ZIFFER drops the last digit: 123 is index 12 with digit
// 3, and 1 to 9 name nothing.
int index_lesen(Form form, int wort) {
  if (form == MINUS_INDEX) return wort < 0 ? betrag(wort) : 0;
  return wort <= 0 ? 0 : form == MIT_ZIFFER ? wort / 10 : wort;
}

// Keeps the digit: 123 with the new index 7 becomes 73. With 0 it becomes 3, which index_lesen
// takes for none.
int index_ersetzen(Form form, int wort, int neu) {
  return form == MINUS_INDEX ? -neu : form == MIT_ZIFFER ? 10 * neu + wort % 10 : neu;
}

// The result points to the count n. Sets and properties store the offset of their array in the
// record; a property with offset 0 has no values and gives nullptr.
int* werteliste(Speicherart art, int* satz) {
  switch (art) {
    case ELEMENTE: return satz + 6;
    case MPCS: return satz + 8;
    case KNOTENSETS:
    case ELEMENTSETS: return satz + satz[1];
    case PROPERTIES: return satz[5] ? satz + satz[5] : nullptr;
    default: return satz + 1;
  }
}

int satztyp(Speicherart art, const int* satz) {
  return art == MPCS ? satz[1] : art == RANDBEDINGUNGEN ? randbedingungsart(satz[1 + RW_TYP]).typ : betrag(satz[2]);
}

bool enthalten(std::span<const int> typen, int typ) { return std::find(typen.begin(), typen.end(), typ) != typen.end(); }

// Half open. In a record that is too short the start may lie behind the end, so loops have to
// compare with < and not with !=.
struct Bereich {
  int *anfang = nullptr, *ende = nullptr;
};

// The words of one record that the line may mean.
Bereich bereich(const Verweis& v, int* satz) {
  // Stands before werteliste, because a property without values still has its material and its
  // system.
  if (v.stelle == SATZWORT) return {satz + v.wort, satz + v.wort + 1};
  int* liste = werteliste(v.quelle, satz);
  if (!liste) return {};
  int* ende = liste + liste[0] + 1;
  // Held between 0 and n + 1, word 5 can't lead out of the array. With n = 12 and word 5 = 9 the
  // pairs end below word 9 and the sides are words 9 to 12; 0 leaves both empty.
  const int seiten = liste[0] >= 5 ? std::clamp(liste[5], 0, liste[0] + 1) : 0;
  switch (v.stelle) {
    case WORT: return {liste + v.wort, std::min(liste + v.wort + 1, ende)};
    case BIS_ENDE: return {liste + v.wort, ende};
    // A negative word 3 tells a layered shell. Otherwise that word is the material itself, which
    // has its own line in the table.
    case SCHICHTEN: return satz[3] < 0 ? Bereich{liste + v.wort, ende} : Bereich{};
    case KONTAKTPAARE: return {liste + v.wort, liste + seiten};
    case KONTAKTSEITEN: return seiten ? Bereich{liste + seiten, ende} : Bereich{};
    case BILDPROPERTIES: {
      // A text with 2 words at k = 3 leads on to k = 7. Only TEXTUR_ENDE stops the walk, so a
      // picture must have it.
      int k = 3;
      while (liste[k] != TEXTUR_ENDE) k += 2 + liste[k + 1];  // {mark, word count, words}
      return {liste + k + 2, liste + liste[2]};
    }
    default: return {};
  }
}

// Calls tat(wort, index, satznummer) for every reference of a line.
template <class Tat>
void verweise_besuchen(const Verweis& v, Tat tat) {
  // The word goes to tat by reference and may be rewritten in place, but tat must not add or
  // remove records of this store. An index above the count of the target is passed on, too.
  const Speicherpaar& quelle = speicher[v.quelle];
  for (int i = 1; i <= satz_anzahl(quelle); ++i) {
    int* satz = satz_lesen(quelle, i);
    if (!v.typen.empty() && !enthalten(v.typen, satztyp(v.quelle, satz))) continue;
    const Bereich b = bereich(v, satz);
    for (int* wort = b.anfang; wort < b.ende; wort += v.schritt)
      if (const int index = index_lesen(v.form, *wort)) tat(*wort, index, i);
  }
}

void schuetzen(Speicherart ziel) {
  // A selected record keeps its bit, but with another one beside it the mark is no longer exactly
  // GEWAEHLT, and the deletion passes it over.
  for (const Verweis& v : verweise)
    if (v.ziel == ziel && v.folge > 0)
      verweise_besuchen(v, [&](int&, int index, int) { satz_lesen(speicher[ziel], index)[0] |= v.folge; });
}

void in_gebrauch_markieren(Speicherart art, int flag) {
  if (flag == 1) schuetzen(art);
  if (flag == 0) marken_loeschen(speicher[art]);
}

// A reference out of range names nothing.
int neuer_index(std::span<const int> neu, int index) { return static_cast<std::size_t>(index) < neu.size() ? neu[index] : 0; }

// Drops the pairs of attributes whose node or element is gone.
void leere_paare_entfernen(const Verweis& v) {
  // Runs after the renumbering, which has put 0 where the removed indices stood. A line with
  // PAAR_ENTFAELLT must have exactly one type, as only the first is compared.
  Speicherpaar& quelle = speicher[v.quelle];
  for (int i = 1; i <= satz_anzahl(quelle); ++i) {
    int* satz = satz_lesen(quelle, i);
    if (satztyp(v.quelle, satz) != v.typen[0]) continue;
    // Count and type lead, the pairs follow. Of 5 words, the type and two pairs, 3 are left when
    // one pair goes.
    std::vector<int> rest = {0, satz[2]};
    for (int k = v.wort + 1; k <= satz[1]; k += 2)
      if (satz[k]) rest.insert(rest.end(), {satz[k], satz[k + 1]});
    rest[0] = static_cast<int>(rest.size()) - 1;
    if (rest[0] < satz[1]) satzende_ersetzen(quelle, i, 1, rest);
  }
}

// Those that make no sense without a record that is about to go. A request whose set were 0 would mean the whole model.
void nennende_saetze_loeschen(const Verweis& v) {
  // Marks left over in the naming store would otherwise be deleted along with the rest. They are
  // lost even when nothing is found.
  marken_loeschen(speicher[v.quelle]);
  bool gefunden = false;
  verweise_besuchen(v, [&](int&, int index, int satz) {
    if (index > satz_anzahl(speicher[v.ziel]) || satz_markieren(speicher[v.ziel], index, 0) != GEWAEHLT) return;
    satz_markieren(speicher[v.quelle], satz, GEWAEHLT);
    gefunden = true;
  });
  if (!gefunden) return;
  // A parameter may name a request, and that function carries it along. No line of the table has
  // textures as its target, so for them closing the gap is enough.
  if (v.quelle == BERECHNUNGEN)
    markierte_berechnungen_loeschen();
  else
    saetze_verdichten(speicher[v.quelle]);
}

void markierte_loeschen(Speicherart art) {
  // Needs the marks and the old indices, so it comes before the records are moved together.
  for (const Verweis& v : verweise)
    if (v.ziel == art && v.folge == SATZ_ENTFAELLT) nennende_saetze_loeschen(v);
  const int vorher = satz_anzahl(speicher[art]);
  const std::vector<int> neu = saetze_verdichten(speicher[art]);
  if (satz_anzahl(speicher[art]) == vorher) return;
  verweise_umnummerieren(art, neu);
  for (const Verweis& v : verweise)
    if (v.ziel == art && v.folge == PAAR_ENTFAELLT) leere_paare_entfernen(v);
}

// Once the marks say what is in use.
void ungeschuetzte_loeschen(Speicherart art) {
  markierte_loeschen(art);
  // The survivors still have their protection bits, which would spoil the next selection.
  marken_loeschen(speicher[art]);
}

// The nodes of a record that is about to go are used once less.
void knoten_freigeben(Speicherart art, int schritt) {
  for (int i = 1; i <= satz_anzahl(speicher[art]); ++i) {
    int* satz = satz_lesen(speicher[art], i);
    // Exactly this value: a selected record that is protected stays and goes on using its nodes.
    if (satz[0] != GEWAEHLT) continue;
    const int* liste = werteliste(art, satz);
    for (int k = 1; k <= liste[0]; k += schritt) element_weg_vom_knoten(liste[k]);
  }
}

// Sets that lose their last member are marked.
void mitglieder_entfernen(Speicherart art, Speicherart ziel) {
  const Speicherpaar& sets = speicher[art];
  for (int s = 1; s <= satz_anzahl(sets); ++s) {
    const std::span<const int> alle = zaehlinhalt(setmitglieder(sets, s));
    std::vector<int> rest(alle.begin(), alle.end());
    // A set that loses nothing is left alone, so one that was empty before isn't marked.
    if (!std::erase_if(rest, [=](int i) { return satz_markieren(speicher[ziel], i, 0) == GEWAEHLT; })) continue;
    setmitglieder_ersetzen(speicher[art], s, rest);
    if (rest.empty()) satz_markieren(sets, s, GEWAEHLT);
  }
}

// What can't do without a marked record is marked.
void marken_weitergeben(Speicherart ziel) {
  for (const Verweis& v : verweise) {
    // The weaker references are dealt with by the deletion itself. Elements are the caller's
    // choice and aren't marked by way of their nodes.
    if (v.ziel != ziel || v.folge <= 0 || v.quelle == ELEMENTE) continue;
    if (v.quelle == KNOTENSETS || v.quelle == ELEMENTSETS)
      mitglieder_entfernen(v.quelle, ziel);
    else
      verweise_besuchen(v, [&](int&, int index, int satz) {
        if (satz_markieren(speicher[ziel], index, 0) == GEWAEHLT) satz_markieren(speicher[v.quelle], satz, GEWAEHLT);
      });
  }
}

}  // namespace

void loeschbare_knoten_markieren(int flag) {
  in_gebrauch_markieren(KNOTEN, flag);
  if (flag != 1) return;
  // The count of uses at a node protects it as well as the table does. Whoever removes elements or
  // constraints has to lower it first (knoten_freigeben), or their nodes would stay.
  for (int i = 1; i <= knoten_anzahl(); ++i)
    if (elementanzahl_am_knoten(i) > 0) knoten_markieren(i, IM_ELEMENT);
}
void loeschbare_elemente_markieren(int flag) { in_gebrauch_markieren(ELEMENTE, flag); }
void loeschbare_knotenset_markieren(int flag) { in_gebrauch_markieren(KNOTENSETS, flag); }
void loeschbare_elementset_markieren(int flag) { in_gebrauch_markieren(ELEMENTSETS, flag); }
void loeschbare_properties_markieren(int flag) { in_gebrauch_markieren(PROPERTIES, flag); }
void loeschbare_materialien_markieren(int flag) { in_gebrauch_markieren(MATERIALIEN, flag); }

bool elemente_in_gebrauch(std::span<const int> elemente) {
  loeschbare_elemente_markieren(1);
  // Any mark counts, so a selection made before the call would pass for use.
  const bool gebraucht = std::ranges::any_of(elemente, [](int e) { return e > 0 && element_markieren(e, 0); });
  loeschbare_elemente_markieren(0);
  return gebraucht;
}

void markierte_knoten_loeschen() {
  loeschbare_knoten_markieren(1);
  ungeschuetzte_loeschen(KNOTEN);
}

void markierte_elemente_und_mpc_loeschen() {
  // Protection comes first, so that elements that stay don't give up their nodes. Nothing in the
  // table protects constraints; their nodes stand in every second word, hence the step 2 below.
  loeschbare_elemente_markieren(1);
  knoten_freigeben(ELEMENTE, 1);
  ungeschuetzte_loeschen(ELEMENTE);
  knoten_freigeben(MPCS, 2);
  ungeschuetzte_loeschen(MPCS);
}

void markierte_elemente_mit_allem_loeschen() {
  // A leftover mark here would delete a record that has nothing to do with the elements. Their own
  // marks are the input and stay.
  for (const Speicherart art : {KNOTEN, MPCS, RANDBEDINGUNGEN, BERECHNUNGEN, KNOTENSETS, ELEMENTSETS})
    marken_loeschen(speicher[art]);
  // If element 1 with nodes 1 2 3 4 goes and element 2 with nodes 3 4 5 6 stays, the first pass
  // marks 1 to 4, the second takes 3 and 4 back, and 1 and 2 go.
  for (const int marke : {+GEWAEHLT, -1})  // then those that others use lose it again
    for (int e = 1; e <= element_anzahl(); ++e)
      if ((element_markieren(e, 0) == GEWAEHLT) == (marke > 0))
        for (const int k : zaehlinhalt(elementknoten_lesen(e))) knoten_markieren(k, marke);
  // The sets come last, because the first two rounds mark those that they empty, and that has to
  // reach the conditions that stand on them.
  for (const Speicherart art : {ELEMENTE, KNOTEN, ELEMENTSETS, KNOTENSETS}) marken_weitergeben(art);
  // Users go before what they use, which they would protect otherwise: conditions before elements,
  // and nodes at the very end. Requests go before the element sets, whose deletion clears the
  // marks of the requests.
  markierte_randbedingungen_loeschen();
  markierte_berechnungen_loeschen();
  markierte_elemente_und_mpc_loeschen();
  markierte_elementset_loeschen();
  markierte_knotenset_loeschen();
  markierte_knoten_loeschen();
}

void markierte_knotenset_loeschen(int) {
  loeschbare_knotenset_markieren(1);
  ungeschuetzte_loeschen(KNOTENSETS);
}

void markierte_elementset_loeschen(int) {
  loeschbare_elementset_markieren(1);
  ungeschuetzte_loeschen(ELEMENTSETS);
}

void markierte_properties_loeschen(int) {
  loeschbare_properties_markieren(1);
  ungeschuetzte_loeschen(PROPERTIES);
}

void markierte_materialien_loeschen(int) {
  loeschbare_materialien_markieren(1);
  ungeschuetzte_loeschen(MATERIALIEN);
}

// No line of the table protects these three kinds, so no protecting pass is needed.
void markierte_randbedingungen_loeschen() { markierte_loeschen(RANDBEDINGUNGEN); }
void markierte_ergebnisdarstellungen_loeschen() { markierte_loeschen(ERGEBNISDARSTELLUNGEN); }
void markierte_geometrien_loeschen() { markierte_loeschen(GEOMETRIEN); }

void markierte_berechnungen_loeschen() {
  // Slot 325 is a plain switch, unless it names the request for the pressure force.
  const int nummer = parameter_lesen(P_WANDDRUCKKRAFT);
  // Decided before the gap is closed, as the number is an old index. When request 2 goes, a slot
  // that names 3 gets 2, and one that names 2 gets 0.
  const bool benannt = nummer >= 1 && nummer <= berechnungen_anzahl() && berechnungstyp_lesen(nummer) == B_DRUCKKRAFT;
  const std::vector<int> neu = saetze_verdichten(speicher[BERECHNUNGEN]);
  if (benannt) parameter_schreiben(P_WANDDRUCKKRAFT, neu[nummer]);
}

int satz_abloesen(Speicherart art, int alt) {
  marken_loeschen(speicher[art]);
  satz_markieren(speicher[art], alt, GEWAEHLT);
  // With five records and alt = 2 the map is {0, 1, 0, 2, 3, 4}. Setting neu[2] to 4 sends what
  // named 2 to the former record 5. The new record must already stand behind `alt`.
  std::vector<int> neu = saetze_verdichten(speicher[art]);
  const int letzter = satz_anzahl(speicher[art]);
  neu[alt] = letzter;
  verweise_umnummerieren(art, neu);
  return letzter;
}

void verweise_umnummerieren(Speicherart ziel, std::span<const int> neu) {
  for (const Verweis& v : verweise)
    if (v.ziel == ziel)
      verweise_besuchen(v, [&](int& wort, int index, int) { wort = index_ersetzen(v.form, wort, neuer_index(neu, index)); });
  if (ziel == KNOTEN) knotenbeiwerte_umnummerieren(neu);
  if (ziel == ELEMENTE) elementbeiwerte_umnummerieren(neu);
  if (ziel == RANDBEDINGUNGEN)
    for (const auto& [slot, form] : parameterverweise) {
      const int wort = parameter_lesen(slot);
      if (const int index = index_lesen(form, wort))
        parameter_schreiben(slot, index_ersetzen(form, wort, neuer_index(neu, index)));
    }
}

std::vector<bool> benannte_saetze(Speicherart ziel) {
  // One place more than records, so that an index fits as it is. A reference past the last record
  // makes at() throw.
  std::vector<bool> benannt(static_cast<std::size_t>(satz_anzahl(speicher[ziel])) + 1);
  for (const Verweis& v : verweise)
    if (v.ziel == ziel) verweise_besuchen(v, [&](int&, int index, int) { benannt.at(static_cast<std::size_t>(index)) = true; });
  if (ziel == RANDBEDINGUNGEN)
    for (const auto& [slot, form] : parameterverweise)
      benannt.at(static_cast<std::size_t>(index_lesen(form, parameter_lesen(slot)))) = true;  // 0: none
  return benannt;
}

Verweisfehler verweisfehler_suchen() {
  // satz = 0 means that all is well. A later fault overwrites an earlier one, so the last one
  // found is returned.
  Verweisfehler fehler{};
  for (const Verweis& v : verweise) {
    if (v.ziel == KOPPLUNGEN) continue;  // positions, until the solver has made the couplings
    verweise_besuchen(v, [&](int&, int index, int satz) {
      const bool passt = index <= satz_anzahl(speicher[v.ziel]) &&
                         (!v.zieltyp || satztyp(v.ziel, satz_lesen(speicher[v.ziel], index)) == v.zieltyp);
      if (!passt) fehler = {v.quelle, satz, v.ziel, index};
    });
  }
  return fehler;
}

}  // namespace korvex
