// About which axes two bodies turn and open no gap between them: a pin in its hole has one, a ball in its socket three, and a key
// none.
//
//   for (const Drehung& d : drehungen_bestimmen(stellen)) {
//     achse_nachmessen(d, seats, ball);   // the axis of the one part, and that of the other one: a pin with play lies aside
//     ...
//   }
#pragma once

#include <span>
#include <vector>

#include "model/vektor.h"

namespace korvex {

struct Drehachse {
  Vektor richtung, mitte;

  Vektor weg(const Vektor& ort) const { return kreuzprodukt(richtung, ort - mitte); }
};

// Where two bodies may touch, as they were drawn.
struct Drehstelle {
  Vektor fuss, normale;
  double luft, gewicht = 1;
};

struct Drehung : Drehachse {
  double klafft = 0;              // how far gaps open on its way, as the normals of the mesh tell it: roughly
  double anteil = 1;              // less where the nodes don't quite lie around the axis
  double halbmesser = 0;          // as far from the axis as the places where they hold each other
  std::vector<int> stellen = {};  // which these are
};

std::vector<Drehung> drehungen_bestimmen(const std::vector<Drehstelle>& stellen);  // the surest one first

using Sitz = std::vector<Vektor>;  // nodes of one round surface about the axis: behind a shoulder begins another one
Drehachse achse_nachmessen(Drehung& d, std::span<const Sitz> sitze, bool kugel);

}  // namespace korvex
