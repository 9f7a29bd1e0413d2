#include "graphics/eintragsbilder.h"

#include "graphics/grobhaut.h"
#include "graphics/grundformen.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/sets.h"

namespace korvex {

namespace {

constexpr float vor_der_flaeche = 0.999f;  // node markers of sets, whatever the previews have made of their own shift

// Members {n, indices} that no longer exist are left out.
template <class Funktion>
void mitglieder_besuchen(const int* mitglieder, int vorhanden, Funktion f) {
  for (int i = 1; i <= mitglieder[0]; ++i)
    if (mitglieder[i] >= 1 && mitglieder[i] <= vorhanden) f(mitglieder[i]);
}

void knoten_markiert_zeichnen(int knoten) {
  if (!knoten_vertreten(knoten)) info_knoten(knoten, vor_der_flaeche);
}
void element_markiert_zeichnen(int element) { info_element(elementtyp_lesen(element), elementknoten_lesen(element)); }

}  // namespace

void markierte_knoten_und_elementsets_zeichnen() {
  stift({});
  for (int s = 1; s <= knotenset_anzahl(); ++s)
    if (knotensetdarstellung_lesen(s) & SET_SICHTBAR)
      mitglieder_besuchen(knotensetknoten_lesen(s), knoten_anzahl(), knoten_markiert_zeichnen);
  for (int s = 1; s <= elementset_anzahl(); ++s)
    if (elementsetdarstellung_lesen(s) & SET_SICHTBAR)
      mitglieder_besuchen(elementsetelement_lesen(s), element_anzahl(), element_markiert_zeichnen);
}

void markierte_knoten_und_elemente_darstellen() {
  constexpr int klassen = 10;
  const auto farbe_setzen = [](int klasse) {
    if (klasse < 1 || klasse > klassen) return false;
    stift().farbe = farbwort(Tolvarefarbe_lesen(klasse));
    return true;
  };
  stift({});
  for (int k = 1; k <= knoten_anzahl(); ++k)
    if (farbe_setzen(knoten_tolvaredarstellen(k))) info_knoten(k, vor_der_flaeche);
  for (int e = 1; e <= element_anzahl(); ++e)
    if (farbe_setzen(element_tolvaredarstellen(e))) element_markiert_zeichnen(e);
}

}  // namespace korvex
