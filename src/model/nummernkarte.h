// External numbers to internal indices, for the duration of one file.
//
//   const int erster = knoten_anzahl() + 1;
//   ...                                     // read the nodes of the file
//   knotennummern_anlegen(erster);
//   interne_knotennummer[4711];             // the index of node 4711, 0 when the file has none
//   nummern_besuchen(interne_knotennummer, 1, 9, 2, f);   // f(index) for those of the nodes 1, 3, 5, 7 and 9 that exist
//   nummernkarten_loeschen();
//
// Any int may be asked for. Of records with the same number the first one counts.
#pragma once

#include <algorithm>
#include <cstddef>
#include <memory>
#include <span>
#include <vector>

namespace korvex {

// Numbers may be large and far apart: only pages with numbers in use take memory.
struct Nummernkarte {
  static constexpr int seite = 4096;
  std::vector<std::unique_ptr<int[]>> seiten;  // index of number n at seiten[n / seite][n % seite]

  int operator[](int nummer) const {
    const std::size_t s = static_cast<std::size_t>(nummer) / seite;  // of a negative number a very large one
    return s < seiten.size() && seiten[s] ? seiten[s][nummer % seite] : 0;
  }
};

extern Nummernkarte interne_knotennummer, interne_elementnummer;

void nummer_eintragen(Nummernkarte& karte, int nummer, int index);  // a number that has an index keeps it

// Records of the store from this index on.
void knotennummern_anlegen(int erster = 1);
void elementnummern_anlegen(int erstes = 1);
void nummernkarten_loeschen();

// The next `anzahl` numbers from `erste` on that nobody has; none when the largest int is reached before.
//
//   freie_nummern(10, 3, {{4, 11, 12}}) == {10, 13, 14}
std::vector<int> freie_nummern(int erste, std::size_t anzahl, std::span<const int> vergebene);

// A range may name far more numbers than there are.
template <class Funktion>
void nummern_besuchen(const Nummernkarte& karte, long long von, long long bis, int schritt, Funktion f) {
  constexpr int seite = Nummernkarte::seite;
  bis = std::min(bis, seite * static_cast<long long>(karte.seiten.size()) - 1);
  for (long long n = std::max(von, 1LL); n <= bis; ++n) {
    const int* indizes = karte.seiten[n / seite].get();
    if (!indizes)
      n |= seite - 1;  // the last one of the page
    else if (indizes[n % seite] && (n - von) % schritt == 0)
      f(indizes[n % seite]);
  }
}

}  // namespace korvex
