// How the elements see the run while they are assembled: as it is set, but for what the assembly asked for.
//
//   system_aufbauen({.kalt = true});   // analysis/aufbau.h: aufbau_mit_temperatur() is false until it ends
#pragma once

#include "model/einstellungen.h"
#include "model/laufzustand.h"

namespace korvex {

inline bool aufbau_mit_temperatur() { return temperatur_definiert() && !laufzustand.aufbauart.kalt; }
inline float aufbau_schrittweite() {
  return laufzustand.aufbauart.schrittweite > 0 ? laufzustand.aufbauart.schrittweite : schrittweite();
}

}  // namespace korvex
