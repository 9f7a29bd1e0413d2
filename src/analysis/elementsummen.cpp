/*
 * Picked elements are added up to area, volume, mass and centre of mass, or measured one by one
 * against a limit. Both walk the list as given, so an element named twice counts twice.
 */
#include "analysis/elementsummen.h"

#include "analysis/elementlasten.h"
#include "mesh/elementmass.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/topologie.h"

namespace korvex {

namespace {

// Relies on the order of Guetemass: both volume measures come first, and the others index winkel
// from GUETE_MIN_WINKEL on.
float guete(Guetemass mass, int typ, const int* knoten) {
  if (mass <= GUETE_MAX_VOLUMEN) return elementvolumen_bestimmen(typ, knoten);
  float winkel[4];  // smallest, largest, edge ratio, warp: in the order of the measures
  extreme_elementwinkel_bestimmen(typ, knoten, winkel);
  return winkel[mass - GUETE_MIN_WINKEL];
}

}  // namespace

Elementsumme elemente_summieren(std::span<const int> elemente) {
  Elementsumme s;
  Vektor moment = {};
  for (const int e : elemente) {
    const int* knoten = elementknoten_lesen(e);
    float volumen = 0, masse = 0;
    elementvolumen_und_elementmasse(e, knoten, &volumen, &masse);
    s.ohne_volumen |= volumen == 0;
    s.ohne_masse |= masse == 0;
    s.volumen += volumen;
    s.masse += masse;
    const Elementausdehnung a = elementausdehnung_bestimmen(elementtyp_lesen(e), knoten);
    if (ist_schale(elementtyp_lesen(e))) s.flaeche += a.groesse;
    moment = moment + masse * a.mitte;
  }
  // Masses 1 at x = 0 and 3 at x = 4 give 12 / 4 = 3. With no mass at all the centre stays at the
  // origin.
  if (s.masse != 0) s.schwerpunkt = 1 / s.masse * moment;
  return s;
}

std::vector<Elementguete> elemente_pruefen(Guetemass mass, float grenzwert, std::span<const int> elemente) {
  const bool darunter = mass == GUETE_MIN_VOLUMEN || mass == GUETE_MIN_WINKEL;
  std::vector<Elementguete> schlechte;
  for (const int e : elemente) {
    const Elementgestalt& gestalt = elementgestalt(elementtyp_lesen(e));
    if (mass == GUETE_WARPWINKEL && (gestalt.dimension != 2 || gestalt.ecken != 4)) continue;
    const float wert = guete(mass, gestalt.typ, elementknoten_lesen(e));
    // A value equal to the limit passes in both directions.
    if (darunter ? wert < grenzwert : wert > grenzwert) schlechte.push_back({e, wert});
  }
  return schlechte;
}

}  // namespace korvex
