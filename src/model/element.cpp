/*
 * Appends element records, answers questions that need a walk over the elements, and keeps two
 * side tables by element index. The tables get their size on the first write. Whoever renumbers or
 * removes elements has to pass the new indices on, or entries would stay with the wrong element.
 */
#include "model/element.h"

#include "model/mpc.h"
#include "model/topologie.h"

namespace korvex {

namespace {

// By element; empty until the first one is set.
std::vector<int> darstellungsklassen;
std::vector<float> materialwinkel;

int art_am_knoten(int typ) {
  const Elementgestalt& gestalt = elementgestalt(typ);
  // Indexed by dimension: 1 gives 4, 2 gives 1, 3 gives 2, and dimension 0 adds nothing.
  constexpr int arten[] = {0, 4, 1, 2};
  return arten[gestalt.dimension];
}

}  // namespace

int element_schreiben(const int* werte) {
  // Mark, show word and display value start at 0; count and nodes follow from werte[3].
  const int kopf[] = {0, werte[0], werte[1], werte[2], 0, 0};
  return satz_schreiben(speicher[ELEMENTE], kopf, zaehlfeld(werte + 3));
}

int maximale_elementnummer_bestimmen() {
  int groesste = 0;
  for (int i = 1; i <= element_anzahl(); ++i) groesste = std::max(groesste, elementnummer_lesen(i));
  for (int i = 1; i <= mpc_anzahl(); ++i) groesste = std::max(groesste, mpcnummer_lesen(i));
  return groesste;
}

int knotentyp_bestimmen(int knoten) {
  int arten = 0;
  for (int i = 1; i <= element_anzahl(); ++i) {
    const std::span<const int> liste = zaehlinhalt(elementknoten_lesen(i));
    if (std::find(liste.begin(), liste.end(), knoten) != liste.end()) arten |= art_am_knoten(elementtyp_lesen(i));
  }
  return arten;
}

void element_tolvaredarstellung_einausblenden(int element, int klasse) {
  assert(element >= 1 && element <= element_anzahl());
  // One more than the count, as elements are numbered from 1.
  darstellungsklassen.resize(static_cast<std::size_t>(element_anzahl()) + 1);
  darstellungsklassen[element] = klasse >= 1 && klasse <= 10 ? klasse : 0;
}

int element_tolvaredarstellen(int element) {
  const auto i = static_cast<std::size_t>(element);
  // An index beyond the table, or any index while it is empty, reads as class 0.
  return i < darstellungsklassen.size() ? darstellungsklassen[i] : 0;
}

float* element_materialwinkel(int element) {
  assert(element >= 1 && element <= element_anzahl());
  materialwinkel.resize(static_cast<std::size_t>(element_anzahl()) + 1);
  // The pointer must not be kept: growing or clearing the table makes it invalid.
  return &materialwinkel[element];
}

void elementbeiwerte_umnummerieren(std::span<const int> neu) {
  beiwerte_umordnen(darstellungsklassen, neu);
  beiwerte_umordnen(materialwinkel, neu);
}

void elementbeiwerte_loeschen() {
  darstellungsklassen.clear();
  materialwinkel.clear();
}

}  // namespace korvex
