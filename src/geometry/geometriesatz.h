// Writes curves, faces and components as geometry records of the model (model/geometrie.h).
//
//   curve       2, component, colour, place of the definition, place of the points
//   face        3, component, colour, places of the surface, of its first curve, of the points and of the triangles
//   component   9, number, place of the name, place of its axes
//
// Places count from the record's first word. A definition stands behind its length + 1.
#pragma once

#include <string>

#include "geometry/flaechendreiecke.h"

namespace korvex {

// All return the record's index.
int kurvensatz_schreiben(const Grundlinie& linie);
int flaechensatz_schreiben(int bauteil, const Grundflaeche& flaeche, const std::vector<Grundlinie>& linien,
                           const Flaechendreiecke& dreiecke);
int bauteilsatz_schreiben(int bauteil, const std::string& name, const Achsen& lage);

// The definitions in the record of a face.
Grundflaeche grundflaeche_im_satz(const int* satz);
std::vector<Grundlinie> grundlinien_im_satz(const int* satz);

// Offered, and not called yet.

// The first words of a curve, without the rest. `block` is the word before its definition.
struct Linieninfo {
  int nummer, typ;
  int richtung;      // -1: the face runs along it from its end to its start
  int anfang, ende;  // corners; the end is negative when the edge runs against its curve
};
Linieninfo linieninfo(const int* block);

}  // namespace korvex
