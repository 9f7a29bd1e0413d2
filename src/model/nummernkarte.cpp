#include "model/nummernkarte.h"

#include <cstdlib>

#include "model/element.h"
#include "model/knoten.h"
#include "model/parameter.h"

namespace korvex {

Nummernkarte interne_knotennummer, interne_elementnummer;

namespace {

void eintragen(Nummernkarte& karte, int nummer, int index) {
  if (nummer > 0 && karte.index[nummer] == 0) karte.index[nummer] = index;
}

}  // namespace

void nummernkarte_anlegen(Nummernkarte& karte, int groesste) {
  std::free(karte.index);
  karte.groesste = groesste;
  karte.index = static_cast<int*>(std::calloc(static_cast<std::size_t>(groesste) + 1, sizeof(int)));
  if (!karte.index) fehlender_arbeitsspeicher(1);
}

void knotennummern_anlegen(int erster) {
  nummernkarte_anlegen(interne_knotennummer, maximale_knotennummer_bestimmen());
  for (int k = erster; k <= knoten_anzahl(); ++k) eintragen(interne_knotennummer, knotennummer_lesen(k), k);
}

void elementnummern_anlegen(int erstes) {
  nummernkarte_anlegen(interne_elementnummer, maximale_elementnummer_bestimmen());
  for (int e = erstes; e <= element_anzahl(); ++e) eintragen(interne_elementnummer, elementnummer_lesen(e), e);
}

void nummernkarten_loeschen() {
  for (Nummernkarte* karte : {&interne_knotennummer, &interne_elementnummer}) {
    std::free(karte->index);
    *karte = {};
  }
}

}  // namespace korvex
