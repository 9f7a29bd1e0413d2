// The state of an earlier run as the start of this one.
//
//   knotennummern_anlegen();
//   neustart_lesen("teil_1.bof", 0.5f);        // of each quantity the block closest to this time, at 0 the last one
//   nummernkarten_loeschen();
#pragma once

#include <algorithm>
#include <optional>
#include <string>
#include <vector>

#include "formats/bof_datei.h"

namespace korvex {

struct Neustart {
  std::optional<float> zeit;               // of the state; none: the file holds nothing for these nodes
  std::vector<int> groessen;               // keys of what the file has
  bool optimiert = false;                  // it has densities of an optimisation
  bool warm = false;                       // it has temperatures other than 0
  int ohne_werte = 0;                      // nodes that lack a quantity which others got
  int erster_ohne_werte = 0;               // the first of them
  int fremde_nummer = 0;                   // of a node that only the file has
  Bofschritt schritt = SCHRITT_UNBEKANNT;  // of the displacements: neither a mode nor a spectrum is a state that loads leave
  bool hat(int schluessel) const { return std::ranges::count(groessen, schluessel) != 0; }
};
// Displacements, velocities, accelerations, densities, flow and temperatures into the computed values of the nodes.
Neustart neustart_lesen(const std::string& pfad, float zeit);

// Now and at the steps before.
void temperatur_in_alle_zeitebenen(int knoten, float temperatur);

}  // namespace korvex
