// A record of the journal (model/geometrie.h), read only as far as it reaches: word 0 is the key, word 1 the number of values,
// and everything behind the last one is 0.
//
//   const Eintrag e = eintrag_lesen(i);
//   for (int k = 2; k < e.ende(); ++k) info_knoten(e[k]);
//   punkt(e.punkt(5));                                         // nothing when its three words are not all there
#pragma once

#include <algorithm>
#include <span>
#include <string_view>

#include "graphics/zeichenliste.h"
#include "model/geometrie.h"

namespace korvex {

struct Eintrag {
  std::span<const int> woerter;
  std::int64_t stand = 0;  // the same only while the record is
  int ende() const { return static_cast<int>(woerter.size()); }
  bool hat(long long i) const { return i >= 0 && i < ende(); }
  int operator[](long long i) const { return hat(i) ? woerter[i] : 0; }
  float gleit(long long i) const { return integer2float((*this)[i]); }
  Vektor punkt(long long i) const { return i >= 0 && hat(i + 2) ? Vektor{gleit(i), gleit(i + 1), gleit(i + 2)} : nirgends; }
  std::string_view text(long long i) const {  // packed, from its count on; empty when it does not end within the record
    return hat(i) && (*this)[i] > 0 && hat(i + (*this)[i]) ? packtext(&woerter[i]) : std::string_view();
  }
};
inline Eintrag eintrag_lesen(int i) {
  const std::span<const int> satz = satzwoerter(prepostspeicher, i);
  return {satz.first(std::min(satz.size(), static_cast<std::size_t>(std::max(satz[1], 0)) + 2)), prepost_stand(i)};
}

// The word behind a property that is named at this one: its index, or minus the count of the words of a new name.
inline int hinter_property(const Eintrag& e, int wort) { return wort + 1 + std::max(0, -std::max(e[wort], -e.ende())); }

}  // namespace korvex
