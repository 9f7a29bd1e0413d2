/*
 * Turns the members of a node or element set into lines of user numbers and reads such text back
 * into record indices. Both directions find out what they deal with by comparing the address of
 * the store they were given, so a pair other than the node sets is treated as element sets, and a
 * copy of a pair would not be recognised.
 */
#include "model/settext.h"

#include <cerrno>
#include <climits>
#include <cstdlib>

#include "model/element.h"
#include "model/knoten.h"
#include "model/nummernkarte.h"
#include "model/sets.h"

namespace korvex {

namespace {

bool aus_knoten(const Speicherpaar& sets) { return &sets == &speicher[KNOTENSETS]; }

int nummer_lesen(const std::string& wort) {  // 0 = none
  char* ende = nullptr;
  errno = 0;
  const long zahl = std::strtol(wort.c_str(), &ende, 0);
  return errno == 0 && *ende == '\0' && zahl > 0 && zahl <= INT_MAX ? static_cast<int>(zahl) : 0;
}

}  // namespace

std::string settext(const Speicherpaar& sets, int set) {
  std::string text;
  for (const int i : zaehlinhalt(setmitglieder(sets, set)))
    text += formatiert("%8i\n", aus_knoten(sets) ? knotennummer_lesen(i) : elementnummer_lesen(i));
  return text;
}

std::vector<int> settext_lesen(const Speicherpaar& sets, std::string_view text) {
  const Speicherpaar& mitglieder = speicher[aus_knoten(sets) ? KNOTEN : ELEMENTE];
  Nummernkarte karte;
  for (int i = 1; i <= satz_anzahl(mitglieder); ++i)
    nummer_eintragen(karte, aus_knoten(sets) ? knotennummer_lesen(i) : elementnummer_lesen(i), i);
  std::vector<int> gelesen;
  // Trimming on every turn puts a word at the front, so at least one character goes each time and
  // the loop ends.
  for (text = gekuerzt(text); !text.empty(); text = gekuerzt(text)) {
    const auto ende = std::ranges::find_if(text, ist_leerzeichen);
    const std::string wort(text.begin(), ende);
    // Order and repeats of the text are kept: a number that stands there twice gives its index
    // twice.
    if (const int i = karte[nummer_lesen(wort)]) gelesen.push_back(i);
    text.remove_prefix(wort.size());
  }
  return gelesen;
}

}  // namespace korvex
