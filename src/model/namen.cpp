/*
 * Gives records that were added behind the first `vorher` ones another name where an earlier
 * record of their kind has the same. Names lie packed inside records of varying length, so a new
 * one moves all that follows it. The position of the name is found first, then the end of the
 * record is replaced, and last the words that hold positions or lengths are corrected.
 */
#include "model/namen.h"

#include <string>
#include <unordered_map>
#include <unordered_set>

#include "model/randbedingung.h"
#include "model/text.h"

namespace korvex {

namespace {

// The word of the record at which its packed name begins; 0 = it has none.
int namenswort(Speicherart art, const int* satz) {
  if (art == KNOTENSETS || art == ELEMENTSETS) return 2;
  if (art != RANDBEDINGUNGEN) return satz[1];
  const int* werte = satz + 1;
  // The name of a curve stands behind its values, whose number of words is werte[3]: with 6 of
  // them it begins at word 11.
  if (werte[RW_TYP] == R_AMPLITUDE) return 1 + 4 + werte[3];
  return randbedingungsart(werte[RW_TYP]).ziel == ZIEL_KNOTENSETS && werte[0] > KONTAKT_NAME ? 1 + KONTAKT_NAME : 0;
}

std::string name_lesen(Speicherart art, int i) {
  const int* satz = satz_lesen(speicher[art], i);
  const int wort = namenswort(art, satz);
  return std::string(wort ? satzname(satz + wort) : std::string_view());
}

// Words that tell where in the record something stands.
std::span<const int> ortswoerter(Speicherart art) {
  static constexpr int material[] = {2, 3, 4, 5, 6, 7, 8}, property[] = {5}, set[] = {1};
  switch (art) {
    case MATERIALIEN: return material;
    case PROPERTIES: return property;
    case KNOTENSETS:
    case ELEMENTSETS: return set;
    default: return {};
  }
}

void umbenennen(Speicherart art, int i, const std::string& name) {
  const std::span<const int> satz = satzwoerter(speicher[art], i);
  // A packed name is a word with its length in words and then the words themselves, hence the 1.
  const int wort = namenswort(art, satz.data()), bisher = 1 + satz[wort];
  std::vector<int> rest = packname(name);
  const int laenger = static_cast<int>(rest.size()) - bisher;
  rest.insert(rest.end(), satz.begin() + wort + bisher, satz.end());
  satzende_ersetzen(speicher[art], i, wort, rest);
  int* neu = satz_lesen(speicher[art], i);
  // Only positions behind the name shift. If it grows by one word, 12 becomes 13, while the
  // position of the name itself and a 0 stay.
  for (const int ort : ortswoerter(art))
    if (neu[ort] > wort) neu[ort] += laenger;
  // Word 1 of a condition is the number of its words and grows along.
  if (art == RANDBEDINGUNGEN) neu[1] += laenger;
}

}  // namespace

std::string freier_name(const std::string& name, const std::function<bool(const std::string&)>& vergeben) {
  std::string frei = name;
  for (int i = 1; vergeben(frei); ++i) {
    const std::string nummer = "(" + std::to_string(i) + ")";
    frei = name.substr(0, recordlaenge - nummer.size()) + nummer;  // a longer one would be cut, and be the old one again
  }
  return frei;
}

// `alte` decides who is renamed, `alle` which names are taken. With STAHL in the model and STAHL,
// STAHL(1), STAHL in the file, both new STAHL become STAHL(2), and STAHL(1) stays.
void gleiche_namen_aendern(Speicherart art, int vorher) {
  std::unordered_set<std::string> alte, alle;
  for (int i = 1; i <= satz_anzahl(speicher[art]); ++i) {
    const std::string name = name_lesen(art, i);
    if (name.empty()) continue;
    alle.insert(name);
    if (i <= vorher) alte.insert(name);
  }
  std::unordered_map<std::string, std::string> neue;  // what a file names twice stays one name
  for (int i = vorher + 1; i <= satz_anzahl(speicher[art]); ++i) {
    const std::string name = name_lesen(art, i);
    if (!alte.contains(name)) continue;
    // Empty when the name comes up for the first time. The name chosen then goes into `alle` too,
    // so that no other one ends up the same.
    std::string& neuer = neue[name];
    if (neuer.empty()) alle.insert(neuer = freier_name(name, [&](const std::string& n) { return alle.contains(n); }));
    umbenennen(art, i, neuer);
  }
}

}  // namespace korvex
