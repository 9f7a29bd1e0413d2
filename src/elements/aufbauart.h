// How the elements see the run while they are assembled or evaluated: as it is set, but for what the caller asked for.
//
//   system_aufbauen({.kalt = true});   // analysis/aufbau.h: aufbau_mit_temperatur() is false until it ends
#pragma once

#include "model/arbeitsfelder.h"
#include "model/einstellungen.h"
#include "model/knoten.h"
#include "model/laufzustand.h"
#include "model/vektor.h"

namespace korvex {

// Only a run has the temperatures of the nodes at hand: the window asks for the mass of an element without them.
inline bool aufbau_mit_temperatur() {
  return temperatur_definiert() && laufzustand.felder.temperatur.werte && !laufzustand.aufbauart.kalt;
}

// Modes are small motions about a state at rest: twice as much has twice the stress, and what heat has stretched counts with
// the state.
inline bool kleine_bewegung() {
  const Aufbauart& a = laufzustand.aufbauart;
  return a.ruhend || (berechnungsart() >= BERECHNUNG_EIGENWERTE && !a.ausgangszustand);
}
inline bool aufbau_mit_grossen_wegen() { return (geometrisch_nichtlinear() || laufzustand.aufbauart.wege) && !kleine_bewegung(); }

// Who only wants to know what elements push back with when they are moved far doesn't wait for their matrices.
inline bool aufbau_ohne_matrix() { return laufzustand.aufbauart.wege != nullptr; }

// Displacement or rotation of a node.
inline double aufbau_weg(int knoten, int i) {
  const double* wege = laufzustand.aufbauart.wege;
  return wege ? wege[ersterknotenfreiheitsgrad(knoten) + i] : static_cast<double>(knotenberechnungsgroessen(knoten)[i]);
}
inline Vektor aufbau_weg(int knoten) { return {aufbau_weg(knoten, 0), aufbau_weg(knoten, 1), aufbau_weg(knoten, 2)}; }
inline Vektor aufbau_drehung(int knoten) { return {aufbau_weg(knoten, 3), aufbau_weg(knoten, 4), aufbau_weg(knoten, 5)}; }

inline float aufbau_schrittweite() {
  return laufzustand.aufbauart.schrittweite > 0 ? laufzustand.aufbauart.schrittweite : schrittweite();
}

}  // namespace korvex
