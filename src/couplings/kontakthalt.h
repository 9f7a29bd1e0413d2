// Supports that hold both sides of a contact.
//
//      ══════════════      Both strips rest at their ends. Where their faces lean by 0.001, the contact asks for
//      ══════════════      0.001 (x1 - x2) = 0 there: they could no longer slide on each other, and would bend as one.
//      △            △
//
// So the contact leaves such places to their supports, and the faces beside them carry the load. Where all around is held, or
// nothing else stops a part, it is meant so: a guided wedge runs against a ramp.
#pragma once

#include <span>
#include <vector>

#include "elements/schale_drehung.h"

namespace korvex {

// By node: the ways that supports hold of it, and of any node of its part.
struct Kontaktlager {
  std::vector<Halteachsen> knoten, teil;
};

Kontaktlager kontaktlager_bestimmen(std::vector<Halteachsen> gehalten);

struct Haltestelle {
  int slave = 0;
  double frei = 0;      // of the normal, at that node of both sides which its supports hold least
  bool stoppt = false;  // nothing but contacts holds one of the parts along what is free

  void knoten_anfuegen(const Kontaktlager& lager, int knoten, const Vektor& anteil);  // the normal by its weight
};

std::vector<char> gehaltene_stellen(std::span<const Haltestelle> kontakt);  // of one condition: 1 = the contact leaves them alone

}  // namespace korvex
