// Surfaces of a CAD file: what its faces are cut out of.
//
//   const Grundflaeche f = flaeche_lesen(definition);               // the words of a geometry record
//   const Flaechenort o = flaechenort_bestimmen(f, punkt);          // where the point lies: {u, v}
//   flaechenpunkt_bestimmen(f, o) == punkt;
//
//   surface              u                              v
//   EBENE                length along x                 length along y
//   ZYLINDER             angle / pi                     height / (pi radius)
//   KEGEL                angle / pi                     -1 at the tip, 0 where the radius is the given one
//   KUGEL                angle / pi                     latitude / (pi / 2)
//   TORUS                angle / pi                     angle of the tube / (pi / 2)
//   SPLINEFLAECHE        0 to 1                         0 to 1
//   ZUGFLAECHE           0 to 1 along the curve         part of the way
//   DREHFLAECHE          0 to 1 along the curve         angle / pi
#pragma once

#include <memory>

#include "geometry/grundlinie.h"

namespace korvex {

enum Flaechentyp { EBENE = 31, ZYLINDER, KEGEL, KUGEL, TORUS, SPLINEFLAECHE, RATIONALE_SPLINEFLAECHE, ZUGFLAECHE, DREHFLAECHE };

using Flaechenort = std::array<double, 2>;

struct Grundflaeche {
  int nummer = 0;  // of the face in its file
  int typ = 0;
  double radius[2] = {};  // second one: of the tube, or half the opening angle of a cone
  Achsen achsen = {};     // of a drawn or turned curve: z is the direction or the axis
  double weg = 0;         // of a drawn curve
  Grundlinie linie;
  Spline spline[2];
  std::vector<Splinepunkt> punkte;  // (i, j) is number i * n + j
  // Found out when the surface is made:
  double periode[2] = {};                                      // the surface closes after this way, 0 = it doesn't
  double groesse = 1;                                          // roughly, for comparisons
  std::shared_ptr<const std::vector<Vektor>> suchpunkte = {};  // of a spline surface; copies share them
};
void flaeche_vorbereiten(Grundflaeche& flaeche);  // completes one whose other values are set

Grundflaeche flaeche_lesen(const int* definition);
std::vector<int> flaeche_ablegen(const Grundflaeche& flaeche);

Vektor flaechenpunkt_bestimmen(const Grundflaeche& flaeche, const Flaechenort& ort);
// A search begins at `start`, where there is one: the place of a point nearby.
Flaechenort flaechenort_bestimmen(const Grundflaeche& flaeche, const Vektor& punkt, const Flaechenort* start = nullptr);

// The parameter that has no meaning at a place, since the surface stands still along it: the angle at the tip of a cone. Else -1.
int unbestimmter_parameter(const Grundflaeche& flaeche, const Flaechenort& ort);

// Where the tube of a torus meets the axis: at this v and at -v. 0 = it doesn't.
double achsenort_des_torus(const Grundflaeche& flaeche);

// Offered, and not called yet.

// The same for a spline surface by halving boxes of parameters, without derivatives: it also gets over creases. False, and the
// place as it was, when the point doesn't lie on the surface.
bool bsplineflaechenpunkt_ueber_intervallhalbierung(const Grundflaeche& flaeche, const Vektor& punkt, Flaechenort& ort);

}  // namespace korvex
