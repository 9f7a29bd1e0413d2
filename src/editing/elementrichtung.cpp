/*
 * Turns elements in place by reordering their nodes, and keeps loads on numbered sides where they
 * were. Shells are flipped; solids with six or eight corners are brought step by step onto a
 * chosen bottom, spreading from one element through its side faces. ausrichtung_bestimmen only
 * computes pairs {element, n} on copies of the node lists and elemente_ausrichten applies them, so
 * the elements may not change in between. Both ways of turning go through elemente_drehen, which
 * notes the nodes of loaded sides beforehand and looks up their new numbers afterwards.
 */
#include "editing/elementrichtung.h"

#include <algorithm>
#include <array>
#include <utility>

#include "editing/elementbau.h"
#include "model/element.h"
#include "model/randbedingungsziele.h"
#include "model/topologie.h"
#include "model/verweise.h"

namespace korvex {

namespace {

// ---- loads on sides

// What acts on a numbered side of an element that is about to turn.
struct Seitenlast {
  int bedingung, element, seite;
  int ecken[5];
};

// Edges of shells have higher numbers under a pressure, which acts on the whole face as 1.
constexpr int druckkanten = 10;
int kantenversatz(const int* b, int element) {
  return b[RW_TYP] == R_FLAECHENLAST && ist_schale(elementtyp_lesen(element)) ? druckkanten : 0;
}

std::vector<Seitenlast> seitenlasten_bestimmen(const std::vector<bool>& dreht_sich) {
  std::vector<Seitenlast> lasten;
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    const int* b = randbedingungen_lesen(i);
    const Randbedingungsart& art = randbedingungsart(b[RW_TYP]);
    if (art.ziel != ZIEL_ELEMENT || art.stelle != STELLENNUMMER) continue;
    for (const int e : zielelemente(b)) {
      // Place 12 of a pressure on a shell is edge 2. Place 1, the whole face, becomes -9 and is
      // skipped, as it has no edge to follow.
      const int seite = b[RW_STELLE] - kantenversatz(b, e);
      if (!dreht_sich[e] || seite < 1) continue;
      // Entries of one condition end up next to each other and in the order of its targets;
      // seiten_nachfuehren and setlast_ausschreiben rely on both.
      Seitenlast& last = lasten.emplace_back(Seitenlast{i, e, b[RW_STELLE], {}});
      seitenknoten_ohne_physik_bestimmen(0, e, seite, last.ecken);
    }
  }
  return lasten;
}

// A load on a set has one side for all members: where they differ now, each gets a load of its own. The turned ones come in
// the order of the set.
void setlast_ausschreiben(int bedingung, std::span<const Seitenlast> gedrehte) {
  const std::span<const int> woerter = zaehlfeld(randbedingungen_lesen(bedingung));
  // A copy serves as the pattern for the single loads, so the original keeps its set as the
  // target.
  std::vector<int> einzelne(woerter.begin(), woerter.end());
  const int bisherige = einzelne[RW_STELLE];
  for (const int e : zielelemente(woerter.data())) {
    const bool gedreht = !gedrehte.empty() && gedrehte[0].element == e;
    einzelne[RW_ZIEL] = e;
    einzelne[RW_STELLE] = gedreht ? gedrehte[0].seite : bisherige;
    if (gedreht) gedrehte = gedrehte.subspan(1);
    randbedingungen_schreiben(einzelne.data());
  }
  // Only marked, because the remaining entries still refer to conditions by index. Deletion waits
  // until all groups are done.
  randbedingungen_markieren(bedingung, GEWAEHLT);
}

void seiten_nachfuehren(std::vector<Seitenlast>& lasten) {
  // When no side with these nodes is found, the entry keeps its old number.
  for (Seitenlast& last : lasten)
    if (const int seite = seitennummer_bestimmen(last.element, last.ecken))
      last.seite = seite + kantenversatz(randbedingungen_lesen(last.bedingung), last.element);
  for (auto anfang = lasten.begin(); anfang != lasten.end();) {
    const auto ende = std::find_if(anfang, lasten.end(), [=](const Seitenlast& l) { return l.bedingung != anfang->bedingung; });
    // Fetched again for each group, since setlast_ausschreiben adds conditions in between.
    int* b = randbedingungen_lesen(anfang->bedingung);
    // A positive target is a single element and can be changed directly. A load on a set stays
    // whole as long as each turned member keeps its side number.
    if (b[RW_ZIEL] > 0)
      b[RW_STELLE] = anfang->seite;
    else if (std::any_of(anfang, ende, [=](const Seitenlast& l) { return l.seite != b[RW_STELLE]; }))
      setlast_ausschreiben(anfang->bedingung, {anfang, ende});
    anfang = ende;
  }
  markierte_randbedingungen_loeschen();
}

// drehen(i) changes the node list of elemente[i].
template <class Drehen>
void elemente_drehen(std::span<const int> elemente, Drehen drehen) {
  std::vector<bool> dreht_sich(static_cast<std::size_t>(element_anzahl()) + 1);
  for (const int e : elemente) dreht_sich[e] = true;
  // Has to come before the turning: afterwards the old side number would lead to other nodes.
  std::vector<Seitenlast> lasten = seitenlasten_bestimmen(dreht_sich);
  for (std::size_t i = 0; i < elemente.size(); ++i) drehen(i);
  if (!lasten.empty()) seiten_nachfuehren(lasten);
}

// ---- solids in layers

using Knotenliste = std::array<int, 21>;  // {n, nodes}

// The new corner i takes the old one that stands there.
constexpr int kippen[] = {5, 6, 2, 1, 8, 7, 3, 4}, rollen[] = {2, 6, 7, 3, 1, 5, 8, 4}, stuerzen[] = {6, 2, 1, 5, 7, 3, 4, 8},
              wenden[] = {5, 4, 6, 2, 1, 3};
// Each step continues from the state that the one before it left, and step 0 is the element as it
// stands. The bottoms are in turn the original corners 1234, 5621, 6732, 7843, 8514 and 6587, so
// each of the six faces gets there once.
constexpr std::span<const int> hexaederschritte[] = {{}, kippen, rollen, rollen, rollen, stuerzen};
// The second state puts the original corners 5, 4, 6 at the bottom.
constexpr std::span<const int> keilschritte[] = {{}, wenden};

std::span<const std::span<const int>> schritte(int typ) {
  const int ecken = elementgestalt(typ).ecken;
  if (elementgestalt(typ).dimension != 3) return {};
  return ecken == 8   ? std::span(hexaederschritte)
         : ecken == 6 ? std::span(keilschritte)
                      : std::span<const std::span<const int>>{};
}

// Side faces between bottom and top; the lower edge comes first.
constexpr int hexaederwaende[][4] = {{1, 2, 6, 5}, {2, 3, 7, 6}, {3, 4, 8, 7}, {4, 1, 5, 8}};
constexpr int keilwaende[][4] = {{1, 2, 5, 4}, {2, 3, 6, 5}, {3, 1, 4, 6}};
std::span<const int[4]> waende(int typ) {
  // Meant for types that have steps: whatever lacks eight corners is treated as a wedge.
  return elementgestalt(typ).ecken == 8 ? std::span<const int[4]>(hexaederwaende) : std::span<const int[4]>(keilwaende);
}

Knotenliste knotenliste(int element) {
  Knotenliste liste{};
  std::ranges::copy(zaehlfeld(elementknoten_lesen(element)), liste.begin());
  return liste;
}

// How many steps bring the element into a state that fits; 0 = none does.
template <class Bedingung>
int schritte_bestimmen(int element, Bedingung passt) {
  const int typ = elementtyp_lesen(element), zustaende = static_cast<int>(schritte(typ).size());
  Knotenliste liste = knotenliste(element);
  // Tried on a copy, with the steps adding up. The result counts step 0 too: 1 means that the
  // element already fits, 3 that steps 1 and 2 are needed. Types without steps give 0.
  for (int schritt = 0; schritt < zustaende; ++schritt) {
    ausrichtungselement_drehen(schritt, typ, liste.data());
    if (passt(liste)) return schritt + 1;
  }
  return 0;
}

bool enthaelt(std::span<const int> liste, int knoten) { return std::ranges::find(liste, knoten) != liste.end(); }

// Neighbours see their common face from either side.
bool steht_an(const Knotenliste& liste, int typ, const int* flaeche) {
  return std::ranges::any_of(waende(typ), [&](const int(&w)[4]) {
    // Wall {1, 2, 6, 5} is read as 2, 1, 5, 6. The lower edges have to meet as well, so a
    // neighbour that shares the face but lies on its side does not fit yet.
    const std::array gesehen = {liste[w[1]], liste[w[0]], liste[w[3]], liste[w[2]]};
    return std::ranges::equal(gesehen, std::span(flaeche, 4));
  });
}

// The element behind the face, when exactly one other has it.
int nachbar_bestimmen(const Knotenelemente& tabelle, int element, const int* flaeche) {
  const std::vector<int> gemeinsame = gemeinsame_verwender(tabelle, std::span(flaeche, 4));
  // The sum less the element itself leaves the other one: 12 + 30 - 12 = 30. A face at the border,
  // or one shared by three, gives 0.
  return gemeinsame.size() == 2 ? gemeinsame[0] + gemeinsame[1] - element : 0;
}

void ausbreiten(std::vector<int>& paare) {
  const Knotenelemente tabelle = knotenelemente_bestimmen();
  std::vector<bool> erreicht(static_cast<std::size_t>(element_anzahl()) + 1);
  erreicht[paare[0]] = true;
  const int property = elementproperty_lesen(paare[0]);
  // The list is also the queue: neighbours found are appended and visited later. It is read by
  // index because the insertion may move it. Only side faces are crossed, so the spread does not
  // pass through bottoms or tops.
  for (std::size_t i = 0; i < paare.size(); i += 2) {
    const int element = paare[i], typ = elementtyp_lesen(element);
    Knotenliste liste = knotenliste(element);
    for (int schritt = 0; schritt < paare[i + 1]; ++schritt) ausrichtungselement_drehen(schritt, typ, liste.data());
    for (const auto& wand : waende(typ)) {
      const int flaeche[] = {liste[wand[0]], liste[wand[1]], liste[wand[2]], liste[wand[3]]};
      const int nachbar = nachbar_bestimmen(tabelle, element, flaeche);
      if (!nachbar || erreicht[nachbar] || elementproperty_lesen(nachbar) != property) continue;
      const int nachbartyp = elementtyp_lesen(nachbar);
      const int n = schritte_bestimmen(nachbar, [&](const Knotenliste& l) { return steht_an(l, nachbartyp, flaeche); });
      // Not marked as reached, so another neighbour may still bring this element in.
      if (!n) continue;
      erreicht[nachbar] = true;
      paare.insert(paare.end(), {nachbar, n});
    }
  }
}

}  // namespace

void schalen_umdrehen(std::span<const int> schalen) {
  elemente_drehen(schalen,
                  [&](std::size_t i) { elementknoten_spiegeln(elementtyp_lesen(schalen[i]), elementknoten_lesen(schalen[i])); });
}

std::vector<int> ausrichtung_bestimmen(std::span<const int, 3> knoten) {
  // Three different nodes are needed to pick out a face.
  if (knoten[0] == knoten[1] || knoten[1] == knoten[2] || knoten[2] == knoten[0]) return {};
  const auto unten = [&](const Knotenliste& liste) {
    return std::ranges::all_of(knoten, [&](int k) { return enthaelt(std::span(liste).subspan(1, 4), k); });
  };
  for (int e = 1; e <= element_anzahl(); ++e) {
    const std::span<const int> liste = zaehlinhalt(elementknoten_lesen(e));
    // A mid-side node gets past this check but not past `unten`, which looks at corners only.
    if (!std::ranges::all_of(knoten, [=](int k) { return enthaelt(liste, k); })) continue;
    const int n = schritte_bestimmen(e, unten);
    if (!n) continue;
    std::vector<int> paare = {e, n};
    ausbreiten(paare);
    return paare;
  }
  return {};
}

void elemente_ausrichten(std::span<const int> paare) {
  std::vector<int> elemente;
  for (std::size_t i = 0; i < paare.size(); i += 2) elemente.push_back(paare[i]);
  elemente_drehen(elemente, [&](std::size_t i) {
    // Replays the steps below n that schritte_bestimmen went through, in the same order, since
    // each builds on the one before.
    for (int schritt = 0; schritt < paare[2 * i + 1]; ++schritt)
      ausrichtungselement_drehen(schritt, elementtyp_lesen(elemente[i]), elementknoten_lesen(elemente[i]));
  });
}

void ausrichtungselement_drehen(int schritt, int typ, int* knoten) {
  const auto folge = schritte(typ);
  // Step 0, steps beyond the table and types without steps change nothing, so callers can start
  // counting at 0.
  if (schritt < 1 || schritt >= static_cast<int>(folge.size())) return;
  elementecken_umstellen(typ, folge[schritt].data(), knoten);
}

}  // namespace korvex
