#include "formats/abaqus_namen.h"

#include <unordered_map>
#include <unordered_set>

#include "formats/abaqus_meldungen.h"
#include "model/koordinatensystem.h"
#include "model/material.h"
#include "model/parameter.h"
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
  bool umbenennen;
  std::unordered_map<std::string, int> modell = {}, deck = {};
  std::unordered_set<std::string> mehrfach = {};  // in the deck
  int erfasst = 0;
};

std::string_view amplitude_oder_nichts(int i) {
  return randbedingungstyp_lesen(i) == R_AMPLITUDE ? amplitudenname(i) : std::string_view();
}

// In the order of Decknamen.
Namenstabelle tabellen[] = {
    {knotenset_anzahl, knotensetname, true},
    {elementset_anzahl, elementsetname, true},
    {material_anzahl, materialname, true},
    {property_anzahl, propertyname, true},
    {koordinatensystem_anzahl, koordinatensystemname, false},
    {randbedingungen_anzahl, amplitude_oder_nichts, false},
};

void erfassen(Namenstabelle& t, std::unordered_map<std::string, int>& namen) {
  while (t.erfasst < t.anzahl()) {
    const int i = ++t.erfasst;
    const std::string name(t.name(i));
    if (!name.empty() && !namen.try_emplace(name, i).second && &namen == &t.deck) t.mehrfach.insert(name);
  }
}

int suchen(const std::unordered_map<std::string, int>& namen, const std::string& name) {
  const auto eintrag = namen.find(name);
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

std::string abaqus_doppelname(Decknamen art, std::string_view name) {
  const Namenstabelle& t = tabellen[art - 1];
  std::string neu(name.substr(0, recordlaenge));
  if (parameter_lesen(P_STAPELLAUF) || !t.umbenennen) return neu;
  for (int i = 1; i < 1000 && t.modell.contains(neu); ++i) neu = std::string(name) + "(" + std::to_string(i) + ")";
  return t.modell.contains(neu) ? std::string(name) : neu;
}

int abaqusnummer_bestimmen(Decknamen art, std::string_view name, const Deckstelle& stelle) {
  Namenstabelle& t = tabellen[art - 1];
  erfassen(t, t.deck);
  const std::string deckname = abaqus_doppelname(art, name);
  if (stelle.code && t.mehrfach.contains(deckname)) abaqus_fehler(4, stelle, name);
  if (const int nummer = suchen(t.deck, deckname)) return nummer;
  const std::string wie_geschrieben(name.substr(0, recordlaenge));
  const int nummer = suchen(t.modell, wie_geschrieben);
  return nummer ? nummer : suchen(t.deck, wie_geschrieben);
}

}  // namespace korvex
