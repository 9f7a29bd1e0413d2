/*
 * Answers questions about the mesh by node: which corners a side has, which elements meet at a
 * node, which of them share several nodes, and which records belong in an output deck. Side
 * lookups combine the position tables of an element's shape with its own node list. The node
 * tables are filled in two passes over all elements, and the searches for common users rely on the
 * ascending order this gives. The marking for a deck spreads from shown elements and constraints
 * to whatever they name or touch, each step reading the marks of the steps before it.
 */
#include "model/topologie.h"

#include <algorithm>
#include <cmath>

#include "model/element.h"
#include "model/knoten.h"
#include "model/koordinatensystem.h"
#include "model/material.h"
#include "model/mpc.h"
#include "model/property.h"
#include "model/randbedingung.h"
#include "model/sets.h"

namespace korvex {

namespace {

// Positions count from 1 and word 0 of the node list is its count, so a position is used as an
// index without any shift. The list needs room for five words, the count and up to four corners.
void ecken_eintragen(const Elementseite& seite, const int* elementknoten, int* liste) {
  liste[0] = seite.anzahl;
  for (int i = 0; i < seite.anzahl; ++i) liste[i + 1] = elementknoten[seite.ecken[i]];
}

// Corners come first in every node list, so copying that many words drops the mid-side nodes: a
// Viereck8 gives {4, its first four nodes}.
void schalenflaeche_eintragen(const Elementgestalt& gestalt, const int* elementknoten, int* liste) {
  liste[0] = gestalt.ecken;
  std::copy_n(elementknoten + 1, gestalt.ecken, liste + 1);
}

// Sides of shells and lines: a number that names none gives an empty list.
void rand_eintragen(const Elementgestalt& gestalt, int seite, const int* elementknoten, int* liste) {
  if (seite >= 1 && seite <= gestalt.seiten)
    ecken_eintragen(gestalt.seite[seite - 1], elementknoten, liste);
  else
    liste[0] = 0;
}

// Faces of solids: a number that names no other face gives the last one.
void koerperseite_eintragen(const Elementgestalt& gestalt, int seite, const int* elementknoten, int* liste) {
  const int letzte = gestalt.seiten;
  ecken_eintragen(gestalt.seite[(seite >= 1 && seite < letzte ? seite : letzte) - 1], elementknoten, liste);
}

// Common values of two ascending counted arrays; `ergebnis` may be `a`.
void schneiden(const int* a, const int* b, int* ergebnis) {
  int n = 0;
  // Merges both arrays, moving on whichever side holds the smaller value, or both when equal: {3,
  // 2, 5, 9} and {2, 5, 9} give {2, 5, 9}. Each write goes with a step of i, so n never passes i
  // and no unread value of `a` is overwritten.
  for (int i = 1, j = 1; i <= a[0] && j <= b[0];) {
    const int links = a[i], rechts = b[j];
    if (links == rechts) ergebnis[++n] = links;
    if (links <= rechts) ++i;
    if (rechts <= links) ++j;
  }
  // The count comes last, because the loop still reads a[0], which may be this very word.
  ergebnis[0] = n;
}

// Holds each kind that the selection below can mark, so mode 0 reaches all of its marks. A new
// kind passed to waehlen belongs here too.
constexpr Speicherart ausgabearten[] = {KOORDINATENSYSTEME, MATERIALIEN, PROPERTIES, KNOTEN,         KNOTENSETS,
                                        ELEMENTE,           ELEMENTSETS, MPCS,       RANDBEDINGUNGEN};

// An index of 0 or below is passed over, so callers may hand on references that name nothing.
void waehlen(Speicherart art, int i) {
  if (i > 0) satz_markieren(speicher[art], i, GEWAEHLT);
}
bool gewaehlt(Speicherart art, int i) { return i > 0 && satz_markieren(speicher[art], i, 0) != 0; }

// Shown elements and constraints, and what they name.
void gezeigtes_netz_waehlen(int modus) {
  const auto gezeigt = [modus](int show) { return modus == 2 ? show != 0 : show == 1; };
  for (int e = 1; e <= element_anzahl(); ++e) {
    if (!gezeigt(elementshow_lesen(e))) continue;
    waehlen(ELEMENTE, e);
    waehlen(PROPERTIES, elementproperty_lesen(e));
    const int* knoten = elementknoten_lesen(e);
    for (int i = 1; i <= knoten[0]; ++i) waehlen(KNOTEN, knoten[i]);
  }
  for (int m = 1; m <= mpc_anzahl(); ++m) {
    if (!gezeigt(mpcshow_lesen(m))) continue;
    waehlen(MPCS, m);
    const int* paare = mpcknoten_lesen(m);
    // The nodes stand at the odd positions, hence the step of two.
    for (int i = 1; i <= paare[0]; i += 2) waehlen(KNOTEN, paare[i]);
    const bool mit_system = mpctyp_lesen(m) == MPC_RBE2 || mpctyp_lesen(m) == MPC_RBE3;
    if (mit_system && mpckoordinatensystem_lesen(m) <= koordinatensystem_anzahl())
      waehlen(KOORDINATENSYSTEME, mpckoordinatensystem_lesen(m));
  }
}

// One chosen member is enough to choose the set; its other members stay unmarked. An empty set is
// not chosen.
void beruehrte_sets_waehlen(Speicherart sets, Speicherart mitglieder) {
  for (int s = 1; s <= satz_anzahl(speicher[sets]); ++s) {
    const int* liste = setmitglieder(speicher[sets], s);
    if (std::any_of(liste + 1, liste + 1 + liste[0], [=](int i) { return gewaehlt(mitglieder, i); })) waehlen(sets, s);
  }
}

void werkstoffe_waehlen() {
  for (int p = 1; p <= property_anzahl(); ++p) {
    if (!gewaehlt(PROPERTIES, p)) continue;
    waehlen(KOORDINATENSYSTEME, propertykoordinatensystem_lesen(p));
    waehlen(MATERIALIEN, propertymaterial_lesen(p));
    for (const Laminatlage& l : lagen_lesen(p)) waehlen(MATERIALIEN, l.material);
  }
}

bool ganzes_set_gewaehlt(int set) {
  const int* knoten = set > 0 ? knotensetknoten_lesen(set) : nullptr;
  // The set is tested first: for a number of 0 or below the pointer is null, and the short circuit
  // keeps it from being read.
  return gewaehlt(KNOTENSETS, set) && std::all_of(knoten + 1, knoten + 1 + knoten[0], [](int k) { return gewaehlt(KNOTEN, k); });
}

// A positive target is a node or element, a negative one a set: -7 asks for set 7. A target of 0
// is never chosen.
bool ziel_gewaehlt(Speicherart art, Speicherart sets, int ziel) { return ziel > 0 ? gewaehlt(art, ziel) : gewaehlt(sets, -ziel); }

bool gleichung_gewaehlt(const int* r) {
  // Nodes stand in every third word from the second: with r[0] == 7, r[2] and r[5] are tested.
  for (int i = 2; i <= r[0]; i += 3)
    if (!gewaehlt(KNOTEN, r[i])) return false;
  return true;
}

// Loads, supports and contacts go with any node or element of theirs; what ties single nodes together needs all of them.
bool randbedingung_gehoert_dazu(const int* r) {
  const int typ = r[RW_TYP], ziel = r[RW_ZIEL];
  if (typ == R_GLEITFLAECHE_TRANSLATION || typ == R_GLEITFLAECHE_ROTATION) return false;  // their other side may be missing
  if (typ == R_ZYLINDERLAGERUNG && ziel < 0) return ganzes_set_gewaehlt(-ziel);
  if (typ == R_PROPERTYSYSTEM) return gewaehlt(PROPERTIES, r[4]);
  if (typ == R_GLEICHUNG) return gleichung_gewaehlt(r);
  switch (randbedingungsart(typ).ziel) {
    case ZIEL_KNOTEN: return ziel_gewaehlt(KNOTEN, KNOTENSETS, ziel);
    case ZIEL_ELEMENT: return ziel_gewaehlt(ELEMENTE, ELEMENTSETS, ziel);
    case ZIEL_KNOTENSET: return gewaehlt(KNOTENSETS, -ziel);
    case ZIEL_KNOTENSETS: return gewaehlt(KNOTENSETS, ziel) && gewaehlt(KNOTENSETS, r[RW_ZIEL + 1]);
    default: return false;
  }
}

void randbedingungen_waehlen() {
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    const int* r = randbedingungen_lesen(i);
    if (!randbedingung_gehoert_dazu(r)) continue;
    waehlen(RANDBEDINGUNGEN, i);
    // The amplitude is itself a record of this kind. Marks are only added here, so it may stand
    // before or after the record that names it.
    if (randbedingungsart(r[RW_TYP]).amplitude) waehlen(RANDBEDINGUNGEN, r[RW_AMPLITUDE]);
    if (r[RW_TYP] == R_PROPERTYSYSTEM) waehlen(KOORDINATENSYSTEME, r[2]);
  }
}

}  // namespace

void seitenknoten_bestimmen(int element, int seite, int* liste) {
  const Elementgestalt& gestalt = elementgestalt(elementtyp_lesen(element));
  const int* knoten = elementknoten_lesen(element);
  if (gestalt.dimension == 3) koerperseite_eintragen(gestalt, seite, knoten, liste);
  if (gestalt.dimension != 2) return;
  // Structural edges are shifted to the table's numbering: 12 becomes 2, while 10 becomes 0 and
  // gives an empty list.
  constexpr int kante_eins = 11;
  if (fluidknoten(knoten[1]))
    rand_eintragen(gestalt, seite, knoten, liste);
  else if (strukturknoten(knoten[1]) && seite == 1)
    schalenflaeche_eintragen(gestalt, knoten, liste);
  else if (strukturknoten(knoten[1]))
    rand_eintragen(gestalt, seite - kante_eins + 1, knoten, liste);
}

void seitenknoten_ohne_physik_bestimmen(int modus, int element, int seite, int* liste) {
  const Elementgestalt& gestalt = elementgestalt(elementtyp_lesen(element));
  const int* knoten = elementknoten_lesen(element);
  if (gestalt.dimension == 3)
    koerperseite_eintragen(gestalt, seite, knoten, liste);
  else if (gestalt.dimension == 2 && modus == 1)
    schalenflaeche_eintragen(gestalt, knoten, liste);
  else if (gestalt.dimension > 0)
    rand_eintragen(gestalt, seite, knoten, liste);
}

int seitennummer_bestimmen(int element, const int* knoten) {
  const Elementgestalt& gestalt = elementgestalt(elementtyp_lesen(element));
  if (gestalt.dimension < 2) return 0;
  for (int i = 1; i <= gestalt.seiten; ++i) {
    int seite[5];
    ecken_eintragen(gestalt.seite[i - 1], elementknoten_lesen(element), seite);
    // The counts must agree before the corners are compared, since the comparison reads as many
    // words from `knoten` as the side has corners.
    if (seite[0] == knoten[0] && std::is_permutation(seite + 1, seite + 1 + seite[0], knoten + 1)) return i;
  }
  return 0;
}

// Elements are visited in ascending order, which keeps the list at each node sorted for the binary
// search and the merge below.
constexpr auto elementknoten_besuchen = [](auto f) {
  for (int e = 1; e <= element_anzahl(); ++e)
    for (const int k : zaehlinhalt(elementknoten_lesen(e))) f(k, e);
};

// Pass 1 reserves a count word and the entries for each node: nodes with 2, 0 and 1 elements get
// the starts 1, 4 and 5, and 6 is returned. Pass 2 counts up in the list itself, so it must begin
// with zeros.
int elementanzahl_pro_knoten(int durchgang, int* start, int* liste) {
  return verwender_pro_knoten(durchgang, knoten_anzahl(), start, liste, elementknoten_besuchen);
}

Knotenelemente knotenelemente_bestimmen() { return knotentabelle(knoten_anzahl(), elementknoten_besuchen); }

std::vector<bool> knoten_in_elementen() {
  std::vector<bool> benutzt(static_cast<std::size_t>(knoten_anzahl()) + 1);
  for (int e = 1; e <= element_anzahl(); ++e)
    for (const int k : zaehlinhalt(elementknoten_lesen(e))) benutzt[k] = true;
  return benutzt;
}

bool ist_solid_als_schale(int element) {
  // The sign is dropped, so a type of -112 is judged like 112.
  const int typ = std::abs(elementtyp_lesen(element));
  return (typ == E_KEIL6 || typ == E_HEXAEDER8 || typ == E_HEXAEDER8_REDUZIERT) &&
         propertyphysik_lesen(elementproperty_lesen(element)) & PHYSIK_ALS_SCHALE;
}

Vektor seitenmitte(int element, int seite) {
  // Zeroed because a point or an unknown type leaves the list untouched; the result is then the
  // zero vector.
  int ecken[5] = {};
  seitenknoten_ohne_physik_bestimmen(1, element, seite, ecken);
  Vektor mitte{};
  for (int i = 1; i <= ecken[0]; ++i) mitte = mitte + 1. / ecken[0] * knotenort(ecken[i]);
  return mitte;
}

std::vector<int> gemeinsame_verwender(const Knotenelemente& tabelle, std::span<const int> knoten) {
  // Needs at least one node, as the first one's users are the candidates that the others thin out.
  const std::span<const int> erste = tabelle.am_knoten(knoten[0]);
  std::vector<int> alle(erste.begin(), erste.end());
  for (const int k : knoten.subspan(1))
    std::erase_if(alle, [&](int i) { return !std::ranges::binary_search(tabelle.am_knoten(k), i); });
  return alle;
}

void gemeinsame_elemente_der_seitenflaechen(const int* knoten, const int* start, const int* liste, int* elemente) {
  const int* erste = liste + start[knoten[1]];
  if (knoten[0] == 1) std::copy_n(erste, erste[0] + 1, elemente);
  // The first round cuts the lists of two nodes, later ones narrow the result in place. The result
  // never outgrows the first node's list, so that length plus the count word is room enough.
  for (int i = 2; i <= std::min(knoten[0], 4); ++i) schneiden(i == 2 ? erste : elemente, liste + start[knoten[i]], elemente);
}

float knotenabstand(int knoten1, int knoten2) {
  const float *a = knotenkoordinaten(knoten1), *b = knotenkoordinaten(knoten2);
  double quadrat = 0;
  // Differences and squares are formed in double; only the finished distance is rounded to float.
  for (int i = 0; i < 3; ++i) quadrat += (double{a[i]} - double{b[i]}) * (double{a[i]} - double{b[i]});
  return static_cast<float>(std::sqrt(quadrat));
}

void ausgabegroessen_markieren(int modus) {
  if (modus == 0 || modus == 1)
    for (const Speicherart art : ausgabearten)
      for (int i = 1; i <= satz_anzahl(speicher[art]); ++i) satz_markieren(speicher[art], i, modus ? GEWAEHLT : -1);
  if (modus != 2 && modus != 3) return;
  // The order matters: sets and materials follow from the marked nodes, elements and properties,
  // and boundary conditions ask for all but the materials. Modes 2 and 3 clear nothing, so marks
  // from an earlier selection would remain.
  gezeigtes_netz_waehlen(modus);
  beruehrte_sets_waehlen(KNOTENSETS, KNOTEN);
  beruehrte_sets_waehlen(ELEMENTSETS, ELEMENTE);
  werkstoffe_waehlen();
  randbedingungen_waehlen();
}

}  // namespace korvex
