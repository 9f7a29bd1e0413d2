// A STEP file becomes geometry of the model: faces, free curves and components.
//
//   const int vorher = geometrie_anzahl();
//   const Importergebnis e = stepdatei_einlesen("halter.stp");
//   if (e.meldung) ...                                     // with the faces that are missing: "Deckel #47, Deckel #52"
//   balken_anlegen(vorher + 1, 2.5);                       // along the curves
#pragma once

#include <vector>

#include "geometry/stlimport.h"

namespace korvex {

inline constexpr char MELDUNG_OHNE_FLAECHEN[] = "nicht verarbeitete Flaechen";

std::string flaechenname(const std::string& bauteil, int nummer);
std::string aufzaehlung(const std::vector<std::string>& namen);  // the first ten and the count

Importergebnis stepdatei_einlesen(const std::string& pfad, double faktor = 1);  // lengths become mm, times the factor

// Beams of about one length along every curve from this record on. The curves don't share nodes.
void balken_anlegen(int erste_geometrie, double groesse);

}  // namespace korvex
