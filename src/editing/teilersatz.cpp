/*
 * Swaps old meshes for new ones in one pass over pairs of properties. The pairs are gathered by
 * new part and the old elements marked; then each new part takes over the sets and the property or
 * material of its predecessors. Deletion comes last, because both meshes are read until then. The
 * marks are shared state: those on elements and properties are cleared here, so an earlier
 * selection is lost.
 */
#include "editing/teilersatz.h"

#include <algorithm>
#include <map>
#include <vector>

#include "model/element.h"
#include "model/knoten.h"
#include "model/property.h"
#include "model/randbedingung.h"
#include "model/sets.h"
#include "model/verweise.h"

namespace korvex {

namespace {

bool ist_koerper(int property) { return propertytyp_lesen(property) == PROPERTY_SOLID; }

struct Netz {
  std::vector<int> elemente, knoten;  // ascending
};
Netz netz_lesen(const std::vector<int>& properties) {
  Netz netz;
  for (int e = 1; e <= element_anzahl(); ++e) {
    if (!std::ranges::count(properties, elementproperty_lesen(e))) continue;
    netz.elemente.push_back(e);
    netz.knoten.insert(netz.knoten.end(), elementknoten_lesen(e) + 1, elementknoten_lesen(e) + 1 + elementknoten_lesen(e)[0]);
  }
  std::ranges::sort(netz.knoten);
  netz.knoten.erase(std::ranges::unique(netz.knoten).begin(), netz.knoten.end());
  return netz;
}

// A force on each node, or a pressure on the sides 1 of solids, is another load on another mesh.
bool last_haengt_am_netz(Speicherart art, int set, bool koerper) {
  // Loads name a set by its negative number: set 4 is looked for as -4.
  return ersten_suchen(randbedingungen_anzahl(), [=](int i) {
    const int* b = randbedingungen_lesen(i);
    const Randbedingungsart& r = randbedingungsart(b[RW_TYP]);
    return r.stelle == STELLENNUMMER && r.ziel == (art == KNOTENSETS ? ZIEL_KNOTEN : ZIEL_ELEMENT) && b[RW_ZIEL] == -set &&
           (koerper || art == KNOTENSETS);
  });
}

void sets_erweitern(Speicherart art, const std::vector<int>& alte, const std::vector<int>& neue, bool koerper) {
  for (int s = 1; s <= satz_anzahl(speicher[art]); ++s) {
    const std::span<const int> mitglieder = zaehlinhalt(setmitglieder(speicher[art], s));
    std::vector<int> alle(mitglieder.begin(), mitglieder.end());
    std::ranges::sort(alle);
    // Both lists have to be ascending for includes and set_union. One old member missing from the
    // set is enough to leave it as it is.
    if (!std::ranges::includes(alle, alte) || last_haengt_am_netz(art, s, koerper)) continue;
    std::vector<int> mit_neuen;
    std::ranges::set_union(alle, neue, std::back_inserter(mit_neuen));
    setmitglieder_ersetzen(speicher[art], s, mit_neuen);
  }
}

}  // namespace

void netze_ersetzen(std::span<const Teilepaar> paare) {
  const auto gleich = [](const Teilepaar& t) { return ist_koerper(t.erstes) == ist_koerper(t.zweites); };
  std::map<int, std::vector<int>> vorgaenger;  // of each new part, of its own kind where there is one
  std::vector<int> alle_alten;
  for (const Teilepaar& t : paare) {
    alle_alten.push_back(t.erstes);
    // If solid 7 replaces skin 3 and solid 4, only 4 is its predecessor; the elements of 3 are
    // deleted all the same.
    if (gleich(t) || std::ranges::none_of(paare, [&](const Teilepaar& u) { return u.zweites == t.zweites && gleich(u); }))
      vorgaenger[t.zweites].push_back(t.erstes);
  }
  marken_loeschen(speicher[ELEMENTE]);
  // Marked before the loop gives new elements the old property: a later search by property would
  // find and delete them too.
  for (const int e : netz_lesen(alle_alten).elemente) element_markieren(e, GEWAEHLT);

  std::vector<int> abgeloeste = alle_alten;
  for (const auto& [neues, alte] : vorgaenger) {
    const Netz vorher = netz_lesen(alte), nachher = netz_lesen({neues});
    sets_erweitern(ELEMENTSETS, vorher.elemente, nachher.elemente, ist_koerper(neues));
    sets_erweitern(KNOTENSETS, vorher.knoten, nachher.knoten, ist_koerper(neues));
    // The first old property that has a material is kept; if none has, alte[0] is taken and
    // material is 0.
    const auto bekannt = std::ranges::find_if(alte, propertymaterial_lesen);
    const int altes = bekannt == alte.end() ? alte[0] : *bekannt, material = propertymaterial_lesen(altes);
    const auto anders = [=](int p) { return propertymaterial_lesen(p) && propertymaterial_lesen(p) != material; };
    if (std::ranges::any_of(alte, anders)) {
      std::erase_if(abgeloeste, [&](int p) { return std::ranges::count(alte, p); });  // the user says which goes where
    } else if (ist_koerper(altes) == ist_koerper(neues)) {
      for (const int e : nachher.elemente) elementproperty_aendern(e, altes);
      // It has just lost its elements, whereas altes, listed as well, has gained them and stays.
      abgeloeste.push_back(neues);
    } else if (material > 0) {  // a layered skin has several
      propertymaterial_aendern(neues, material);
    }
  }
  markierte_elemente_mit_allem_loeschen();
  marken_loeschen(speicher[PROPERTIES]);
  for (const int p : abgeloeste) property_markieren(p, GEWAEHLT);
  markierte_properties_loeschen();  // those without elements
}

}  // namespace korvex
