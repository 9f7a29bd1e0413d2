// Supports that hold both sides of a contact, and what is then left of its normal.
//
//      ══════════════      Both strips rest at their ends. Where their faces lean by 0.001, the contact asks for
//      ══════════════      0.001 (x1 - x2) = 0 there: they could no longer slide on each other, and would bend as one.
//      △            △
//
// A single row of nodes can't do that: what is between its supports gives way, and the faces beside it carry the load. Where all
// around is held, it is meant so: a guided wedge runs against a ramp.
#pragma once

#include <span>
#include <vector>

#include "elements/schale_drehung.h"

namespace korvex {

struct Haltestelle {
  int slave = 0;
  double frei = 0;  // of the normal, at that node of both sides which its supports hold least

  void knoten_anfuegen(const Halteachsen& gehalten, const Vektor& anteil);  // its share in the gap: the normal by its weight
};

enum Kontakthalt : char { KONTAKT_HAELT, KONTAKT_GIBT_NACH, KONTAKT_LIEGT_FEST };
std::vector<Kontakthalt> kontakthalt_bestimmen(std::span<const Haltestelle> kontakt);  // all places of one condition

}  // namespace korvex
