#include "model/nummernkarte.h"

#include "model/element.h"
#include "model/knoten.h"

namespace korvex {

Nummernkarte interne_knotennummer, interne_elementnummer;

void nummer_eintragen(Nummernkarte& karte, int nummer, int index) {
  if (nummer <= 0) return;
  const std::size_t s = static_cast<std::size_t>(nummer) / Nummernkarte::seite;
  if (s >= karte.seiten.size()) karte.seiten.resize(s + 1);
  if (!karte.seiten[s]) karte.seiten[s] = std::make_unique<int[]>(Nummernkarte::seite);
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

}  // namespace korvex
