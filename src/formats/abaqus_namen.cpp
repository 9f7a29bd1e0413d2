#include "formats/abaqus_namen.h"

#include <unordered_map>
#include <unordered_set>

#include "formats/abaqus_meldungen.h"
#include "model/koordinatensystem.h"
#include "model/material.h"
#include "model/property.h"
#include "model/randbedingung.h"
#include "model/sets.h"
#include "model/text.h"

namespace korvex {

namespace {

// Index of the first record of each name, in the model before the read and among those of the deck. The deck's table
// grows with the store: each search first takes in what has been appended since.
struct Namenstabelle {
  int (*anzahl)();
  std::string_view (*name)(int);
  std::unordered_map<std::string, int> modell = {}, deck = {};
  std::unordered_set<std::string> mehrfach = {};  // in the deck
  int erfasst = 0;
};

std::string_view amplitude_oder_nichts(int i) {
  return randbedingungstyp_lesen(i) == R_AMPLITUDE ? amplitudenname(i) : std::string_view();
}

// In the order of Decknamen.
Namenstabelle tabellen[] = {
    {knotenset_anzahl, knotensetname},
    {elementset_anzahl, elementsetname},
    {material_anzahl, materialname},
    {property_anzahl, propertyname},
    {koordinatensystem_anzahl, koordinatensystemname},
    {randbedingungen_anzahl, amplitude_oder_nichts},
};

void erfassen(Namenstabelle& t, std::unordered_map<std::string, int>& namen) {
  while (t.erfasst < t.anzahl()) {
    const int i = ++t.erfasst;
    const std::string name(t.name(i));
    if (!name.empty() && !namen.try_emplace(name, i).second && &namen == &t.deck) t.mehrfach.insert(name);
  }
}

int suchen(const std::unordered_map<std::string, int>& namen, std::string_view name) {
  const auto eintrag = namen.find(std::string(name.substr(0, recordlaenge)));  // as it is stored
  return eintrag == namen.end() ? 0 : eintrag->second;
}

}  // namespace

void abaqusnamen_merken() {
  for (Namenstabelle& t : tabellen) {
    t.modell.clear();
    t.deck.clear();
    t.mehrfach.clear();
    t.erfasst = 0;
    erfassen(t, t.modell);
  }
}

bool abaqusname_vergeben(Decknamen art, std::string_view name) {
  Namenstabelle& t = tabellen[art - 1];
  erfassen(t, t.deck);
  return suchen(t.deck, name) != 0;
}

int abaqusnummer_bestimmen(Decknamen art, std::string_view name, const Deckstelle& stelle) {
  Namenstabelle& t = tabellen[art - 1];
  erfassen(t, t.deck);
  if (stelle.code && t.mehrfach.contains(std::string(name.substr(0, recordlaenge)))) abaqus_fehler(4, stelle, name);
  if (const int nummer = suchen(t.deck, name)) return nummer;
  // A load on a section of the deck that has no set means no part of the model.
  return art == DECK_ELEMENTSET && abaqusname_vergeben(DECK_PROPERTY, name) ? 0 : suchen(t.modell, name);
}

}  // namespace korvex
