// Divides the edges of a CAD body once, so that the faces on both sides take the same points and fit together.
//
//   Kantenteilung teilung;
//   teilung.teiler = sehnen_bestimmen;
//   flaechen_bearbeiten(teilung, linien_aller_flaechen, [&](int i) {
//     const std::vector<Randzug> ringe = ringe_bilden(teilung, *linien_aller_flaechen[i]);     // the loops of a face
//     return ...;
//   });
#pragma once

#include <array>
#include <functional>
#include <map>
#include <vector>

#include "geometry/grundflaeche.h"

namespace korvex {

struct Randpunkt {
  int nummer = 0;  // equal numbers are one point in space
  Vektor ort = {};
  Flaechenort uv = {};   // on the surface of the face
  bool schnitt = false;  // what leads on from here is no edge of the body, but a cut that lays its face flat
};
using Randzug = std::vector<Randpunkt>;  // closed; the first point isn't repeated

// Where an edge gets points between its ends: parameters from 0 to 1. Each refinement asks for about twice as many.
using Kantenteiler = std::function<std::vector<double>(const Grundlinie& linie, int verfeinerungen)>;

struct Kantenteilung {
  using Kante = std::array<int, 4>;
  Kantenteiler teiler;
  std::vector<Vektor> punkte{1};  // from 1
  std::map<int, int> ecken;       // of the file, to points
  std::map<Kante, std::vector<int>> kanten;
  std::map<Kante, int> verfeinerungen;
};

Kantenteilung::Kante kantenschluessel(const Grundlinie& linie);  // equal for the faces on both sides

std::vector<Randzug> ringe_bilden(Kantenteilung& teilung, const std::vector<Grundlinie>& linien);

// Does something with every face whose edges are given. Where that fails, since loops cross between their points, the curved
// edges get more of them, and the faces on both sides are done again. Returns the indices of the faces that can't be done;
// their edges have as many points as at first.
std::vector<int> flaechen_bearbeiten(Kantenteilung& teilung, const std::vector<const std::vector<Grundlinie>*>& flaechen,
                                     const std::function<bool(int)>& bearbeiten);

// As many chords as a curve needs to look round.
std::vector<double> sehnen_bestimmen(const Grundlinie& linie, int verfeinerungen);

}  // namespace korvex
