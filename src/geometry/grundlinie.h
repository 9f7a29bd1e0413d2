// Curves of a CAD file: what the edges of its faces lie on.
//
//   const Grundlinie bogen = linie_lesen(definition);    // the words of a geometry record
//   linienpunkt_bestimmen(bogen, 0.5);                   // halfway from its start to its end
//
//        anfang                     anfang, ende    the corners of the edge, 0 = it has none and closes
//       o------___                  gegensinnig     the edge runs against the direction of its curve
//                  ---o  ende       rueckwaerts     the face runs along the edge from its end to its start
//
// A curve is computed in double; its record holds floats.
#pragma once

#include <array>
#include <vector>

#include "model/vektor.h"

namespace korvex {

enum Linientyp { GERADE = 21, KREIS, ELLIPSE, SPLINELINIE, RATIONALE_SPLINELINIE };

struct Achsen {
  Vektor ursprung, x, y, z;
};
inline constexpr Achsen am_ursprung = {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
inline Vektor in_lage(const Achsen& a, const Vektor& p) { return a.ursprung + p.x * a.x + p.y * a.y + p.z * a.z; }

// Axes of length 1 at right angles. Directions that are missing, and 0 for that, are chosen.
Achsen achsen_bestimmen(const Vektor& ursprung, const Vektor& z, const Vektor& x);

// Spline of a degree one below its order. Points are {w x, w y, w z, w}.
using Splinepunkt = std::array<double, 4>;
constexpr int groesste_splineordnung = 30;
struct Spline {
  int ordnung = 0;
  std::vector<double> traeger;  // from 0 to 1
  int punktanzahl() const { return static_cast<int>(traeger.size()) - ordnung; }
};
// Points lie `schritt` apart in their field.
Splinepunkt splinepunkt_bestimmen(const Spline& spline, const Splinepunkt* punkte, int schritt, double t);
inline Vektor ort(const Splinepunkt& p) { return {p[0] / p[3], p[1] / p[3], p[2] / p[3]}; }
bool spline_gueltig(const Spline& spline);

struct Grundlinie {
  int nummer = 0;  // of the curve in its file
  int typ = 0;
  int anfang = 0, ende = 0;
  bool rueckwaerts = false, gegensinnig = false;
  Vektor anfangspunkt = {}, endpunkt = {};
  double radius[2] = {};  // of an ellipse along x and along y
  Achsen achsen = {};
  Spline spline;
  std::vector<Splinepunkt> punkte;
};

// Corners as the face runs along its edge.
inline int erste_ecke(const Grundlinie& l) { return l.rueckwaerts ? l.ende : l.anfang; }
inline int letzte_ecke(const Grundlinie& l) { return l.rueckwaerts ? l.anfang : l.ende; }

Grundlinie linie_lesen(const int* definition);
std::vector<int> linie_ablegen(const Grundlinie& linie);

Vektor linienpunkt_bestimmen(const Grundlinie& linie, double t);
double linienlaenge(const Grundlinie& linie, int sehnen);
std::vector<double> parameter_nach_laenge(const Grundlinie& linie, const std::vector<double>& anteile);  // of the length, 0 to 1

// Leaves of a spline what lies between two of its parameters.
void spline_zuschneiden(Grundlinie& linie, double von, double bis);
double naechster_linienparameter(const Grundlinie& linie, const Vektor& punkt);

}  // namespace korvex
