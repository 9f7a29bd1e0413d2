// A STEP file becomes part of the model: its faces and components as geometry, its free curves as beams.
//
//   const Importergebnis e = viewer_stepdatei_einlesen("halter.stp", 2.5);
//   if (e.meldung) ...                                     // with the faces that are missing: "#47, #52"
#pragma once

#include "geometry/stlimport.h"

namespace korvex {

inline constexpr char MELDUNG_OHNE_FLAECHEN[] = "nicht verarbeitete Flaechen";

Importergebnis stepdatei_einlesen(const std::string& pfad);                         // without the beams
Importergebnis viewer_stepdatei_einlesen(const std::string& pfad, double groesse);  // beams of about this length

}  // namespace korvex
