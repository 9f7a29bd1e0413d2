/*
 * Fills the paged tables that lead from external numbers to indices, and finds numbers that are
 * still free. The two tables are global and are emptied before each filling, so they know one
 * range of records at a time.
 */
#include "model/nummernkarte.h"

#include <climits>

#include "model/element.h"
#include "model/knoten.h"

namespace korvex {

Nummernkarte interne_knotennummer, interne_elementnummer;

void nummer_eintragen(Nummernkarte& karte, int nummer, int index) {
  if (nummer <= 0) return;
  const std::size_t s = static_cast<std::size_t>(nummer) / Nummernkarte::seite;
  if (s >= karte.seiten.size()) karte.seiten.resize(s + 1);
  if (!karte.seiten[s]) karte.seiten[s] = std::make_unique<int[]>(Nummernkarte::seite);
  // Number 4711 is at place 615 of page 1. New pages are all zero, and 0 means that the number has
  // no index yet.
  int& eintrag = karte.seiten[s][nummer % Nummernkarte::seite];
  if (!eintrag) eintrag = index;
}

void knotennummern_anlegen(int erster) {
  interne_knotennummer = {};
  for (int k = erster; k <= knoten_anzahl(); ++k) nummer_eintragen(interne_knotennummer, knotennummer_lesen(k), k);
}

void elementnummern_anlegen(int erstes) {
  interne_elementnummer = {};
  for (int e = erstes; e <= element_anzahl(); ++e) nummer_eintragen(interne_elementnummer, elementnummer_lesen(e), e);
}

void nummernkarten_loeschen() {
  interne_knotennummer = {};
  interne_elementnummer = {};
}

std::vector<int> freie_nummern(int erste, std::size_t anzahl, std::span<const int> vergebene) {
  // The last one looked for is at most as far away as there are numbers in use and numbers wanted.
  std::vector<bool> belegt(anzahl + vergebene.size());
  for (const int nummer : vergebene)
    if (nummer >= erste && static_cast<std::size_t>(nummer - erste) < belegt.size()) belegt[nummer - erste] = true;
  std::vector<int> freie;
  // For 10, 3 and {4, 11, 12} there are six places, for 10 to 15. Places 1 and 2 are taken, so 0,
  // 3 and 4 give 10, 13 and 14.
  for (std::size_t i = 0; freie.size() < anzahl; ++i) {
    // Asked before the sum is formed, which would overflow otherwise.
    if (i > static_cast<std::size_t>(INT_MAX - erste)) return {};
    if (!belegt[i]) freie.push_back(erste + static_cast<int>(i));
  }
  return freie;
}

}  // namespace korvex
