/*
 * Writes and changes sets of nodes or elements, whose records lie one behind the other in a store.
 * Members are found through the offset in word 1, so the code that puts words ahead of them has to
 * keep that offset right. Only the last set can grow by appending; any other has its end replaced.
 */
#include "model/sets.h"

#include <cstdio>
#include <cstdlib>

namespace korvex {

int set_schreiben(Speicherpaar& sets, std::string_view name) {
  std::vector<int> rest = packname(name);
  // Counted before the two zeros are added. If the packed name has 2 words, `rest` has 3 with
  // their count, and the offset is 6: display word at 5, member count at 6.
  const int kopf[] = {0, static_cast<int>(rest.size()) + 3};
  rest.insert(rest.end(), {0, 0});  // display word, member count
  return satz_schreiben(sets, kopf, rest);
}

void setmitglied_schreiben(Speicherpaar& sets, int index) {
  wort_schreiben(sets.feld, index);
  // The place of the count is looked up only after the append, so no pointer is held while the
  // store grows.
  ++setmitglieder(sets, satz_anzahl(sets))[0];
}

// The members are copied first, so they may come from the store that is being changed.
void setmitglieder_ersetzen(Speicherpaar& sets, int set, std::span<const int> mitglieder) {
  std::vector<int> neu = {static_cast<int>(mitglieder.size())};
  neu.insert(neu.end(), mitglieder.begin(), mitglieder.end());
  satzende_ersetzen(sets, set, satz_lesen(sets, set)[1], neu);
}

int setnummer_bestimmen(const Speicherpaar& sets, std::string_view name) {
  return ersten_suchen(satz_anzahl(sets), [&](int i) { return setname(sets, i) == name; });
}

int set_einausblenden(const Speicherpaar& sets, int set, int flag) {
  int& woerter = satz_lesen(sets, set)[2];
  // std::abs() first, so hiding or showing twice changes nothing: 2 becomes -2 and stays -2.
  woerter = flag ? -std::abs(woerter) : std::abs(woerter);
  return woerter;
}

void setlayout_anpassen(Speicherpaar& sets) {
  Speicherpaar neu;
  wortfeld_anlegen(neu.zeiger);
  wortfeld_anlegen(neu.feld);
  for (int i = 1; i <= satz_anzahl(sets); ++i) {
    const std::span<const int> satz = satzwoerter(sets, i);
    const auto mitglieder = static_cast<std::size_t>(satz[1]);
    std::vector<int> kopf(satz.begin(), satz.begin() + satz[1]);
    // Only an old record has its count right behind the name. With 2 name words its offset goes
    // from 5 to 6, and the new 0 takes place 5. Newer sets are copied as they are, so a second run
    // does no harm.
    if (satz[1] == std::abs(satz[2]) + 3) {
      ++kopf[1];
      kopf.push_back(0);
    }
    satz_schreiben(neu, kopf, satz.subspan(mitglieder));
  }
  sets = std::move(neu);
}

void knotenelementset_inhalt(int art) {
  const Speicherpaar& sets = speicher[art == 1 ? KNOTENSETS : ELEMENTSETS];
  const char* kind = art == 1 ? "KNOTEN" : "ELEMENT";
  std::printf(" **** EL: %i KN: %i\n", elementset_anzahl(), knotenset_anzahl());
  for (int i = 1; i <= satz_anzahl(sets); ++i)
    std::printf(" ** II: %i %sZEIGER: %i FELDGROESSEN: %i %i\n", i, kind, sets.zeiger.woerter[i], satz_anzahl(sets),
                sets.feld.woerter[0]);
  for (int i = 1; i <= satz_anzahl(sets); ++i) {
    const std::string name(setname(sets, i));
    int j = 0;
    for (const int wort : satzwoerter(sets, i))
      std::printf(" II: %i JJ: %i %sFELD: %i NAME: %s %i\n", i, j++, kind, wort, name.c_str(), static_cast<int>(name.size()));
  }
}

}  // namespace korvex
