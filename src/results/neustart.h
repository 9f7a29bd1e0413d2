// The state of an earlier run as the start of this one.
//
//   knotennummern_anlegen();
//   neustart_lesen("teil_1.bof", 0.5f);        // of each quantity the block closest to this time, at 0 the last one
//   nummernkarten_loeschen();
#pragma once

#include <optional>
#include <string>

namespace korvex {

// The time that was found. None: no such file, or it holds nothing for these nodes.
std::optional<float> neustart_lesen(const std::string& pfad, float zeit);

// One block of the file into the computed values of the nodes: displacements, velocities, accelerations, densities, flow,
// temperatures.
// Returns how many nodes took something.
int restart_knotenergebnisse_zuweisen(const std::string& pfad, long long blockanfang);

// Now and at the steps before.
void temperatur_in_alle_zeitebenen(int knoten, float temperatur);

}  // namespace korvex
