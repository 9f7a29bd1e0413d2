/*
 * Computes the point of a surface at parameters (u, v), and the way back from a point in space to
 * (u, v). Planes, cylinders, cones, spheres and tori are solved in closed form; splines, extruded
 * and turned curves are searched by descending from a start place. The searches rely on the
 * periods, the size and the grid of start points that flaeche_vorbereiten sets, so it has to run
 * first; flaeche_lesen does this itself. Many branches compare types by order: plane, the round
 * ones up to the torus, splines, then extruded and turned curves.
 */
#include "geometry/grundflaeche.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>

#include "geometry/satzwoerter.h"
#include "model/mathe.h"

namespace korvex {

namespace {

constexpr double pi = std::numbers::pi;
constexpr double getroffen = 1e-5;  // of the surface's size: so near a place is the point's own

bool ist_spline(const Grundflaeche& f) { return f.typ == SPLINEFLAECHE || f.typ == RATIONALE_SPLINEFLAECHE; }

// Distance from the axis, and place along it.
struct Meridianpunkt {
  double radius, hoehe;
};
// A round surface is its meridian turned about the axis. On the cylinder, v = 1 lies pi * r up,
// the same scale as u along the circumference. On the cone, v = -1 is the tip; with r = 10 and a
// half angle of 45 degrees, v = 0.5 gives radius 15 and height 5. Sphere and torus take v in
// quarter turns, so the poles of the sphere are at -1 and 1.
Meridianpunkt meridianpunkt(const Grundflaeche& f, double v) {
  const double r = f.radius[0], winkel = v * pi / 2;
  switch (f.typ) {
    case ZYLINDER: return {r, pi * r * v};
    case KEGEL: return {(v + 1) * r, r / std::tan(f.radius[1]) * v};
    case KUGEL: return {r * std::cos(winkel), r * std::sin(winkel)};
    default: return {r + f.radius[1] * std::cos(winkel), f.radius[1] * std::sin(winkel)};
  }
}
// Inverse of meridianpunkt. Cylinder and cone use the height alone, so a point off the surface
// gets the v of its own height; sphere and torus use the angle seen from the centre of the
// meridian circle.
double meridianparameter(const Grundflaeche& f, const Meridianpunkt& m) {
  const double r = f.radius[0];
  switch (f.typ) {
    case ZYLINDER: return m.hoehe / (pi * r);
    case KEGEL: return m.hoehe / r * std::tan(f.radius[1]);
    case KUGEL: return std::atan2(m.hoehe, m.radius) / (pi / 2);
    default: return std::atan2(m.hoehe, m.radius - r) / (pi / 2);
  }
}

// The tube of a torus may be thicker than its ring. Then it goes on beyond the axis, half a turn away:
//
//       __|__
//     /  /|\  \        inside, the lemon: the head of a screw
//    |  | | |  |
//     \__\|/__/
bool liegt_jenseits_der_achse(const Grundflaeche& f, const Meridianpunkt& m) {
  if (achsenort_des_torus(f) == 0) return false;
  // Compares how far the point is from the tube's circle on its own side and on the other side of
  // the axis. With ring 3 and tube 5, a point at radius 1 and height 3 misses the circle by about
  // 1.39 at radius 1 but lies on it at radius -1, so it is beyond.
  const auto abstand = [&](double radius) { return std::abs(std::hypot(radius - f.radius[0], m.hoehe) - f.radius[1]); };
  return abstand(-m.radius) < abstand(m.radius);
}

Vektor gedreht(const Achsen& a, double radius, double winkel, double hoehe) {
  return a.ursprung + radius * std::cos(winkel) * a.x + radius * std::sin(winkel) * a.y + hoehe * a.z;
}

Vektor splineflaechenpunkt(const Grundflaeche& f, const Flaechenort& ort_uv) {
  double t[2];
  for (int c = 0; c < 2; ++c) {
    t[c] = ort_uv[c];
    // Only values outside 0 to 1 are wrapped: -0.25 becomes 0.75, while 1 stays 1 and does not
    // jump to the other end. Directions without a period are held at the edge by the clamp.
    if (f.periode[c] > 0 && (t[c] < 0 || t[c] > 1)) t[c] -= std::floor(t[c]);
    t[c] = std::clamp(t[c], 0., 1.);
  }
  const int nu = f.spline[0].punktanzahl(), nv = f.spline[1].punktanzahl();
  std::vector<Splinepunkt> reihe(nu);
  const auto& traeger = f.spline[0].traeger;
  // First each needed row is evaluated along v, then the results serve as control points along u.
  // Row i counts only between its knots i and i + ordnung; both ends are included, so a t on a
  // knot finds the rows of either side.
  for (int i = 0; i < nu; ++i)  // only the rows that count here
    if (traeger[i] <= t[0] && traeger[i + f.spline[0].ordnung] >= t[0])
      reihe[i] = splinepunkt_bestimmen(f.spline[1], &f.punkte[static_cast<std::size_t>(i) * nv], 1, t[1]);
  return ort(splinepunkt_bestimmen(f.spline[0], reihe.data(), 1, t[0]));
}

Flaechenort ableitungslaengen(const Grundflaeche& f, const Flaechenort& o, Vektor* ableitungen) {
  // Derivatives are difference quotients. At the edge of an open spline the step is cut to one
  // side and divided by its true width; splineflaechenpunkt would clamp the outer place, and a
  // division by 2h would halve the result.
  constexpr double h = 1e-6;
  Flaechenort laengen;
  for (int c = 0; c < 2; ++c) {
    const bool fest = ist_spline(f) && f.periode[c] == 0;
    Flaechenort a = o, b = o;
    a[c] = fest ? std::max(0., o[c] - h) : o[c] - h;
    b[c] = fest ? std::min(1., o[c] + h) : o[c] + h;
    ableitungen[c] = 1 / (b[c] - a[c]) * (flaechenpunkt_bestimmen(f, b) - flaechenpunkt_bestimmen(f, a));
    laengen[c] = laenge(ableitungen[c]);
  }
  return laengen;
}

struct Suchergebnis {
  Flaechenort ort;
  double abstand;
};

// Goes to the nearest point of the surface step by step, each time as if the surface were plane there.
Suchergebnis hinabsteigen(const Grundflaeche& f, const Vektor& punkt, Flaechenort o) {
  // The result is never farther from the point than the start, since a new place is taken only
  // when it is nearer. In periodic directions it may lie outside 0 to 1.
  Suchergebnis bestes = {o, laenge(punkt - flaechenpunkt_bestimmen(f, o))};
  for (int schritt = 0; schritt < 40 && bestes.abstand > 1e-12 * f.groesse; ++schritt) {
    Vektor d[2];
    ableitungslaengen(f, bestes.ort, d);
    const Vektor rest = punkt - flaechenpunkt_bestimmen(f, bestes.ort);
    // Where the two derivatives are parallel or one of them vanishes, a * c - b * b would be 0;
    // the small share added to a and c keeps the division possible.
    const double daempfung = 1e-10 * (punktprodukt(d[0], d[0]) + punktprodukt(d[1], d[1])) + 1e-300;
    const double a = punktprodukt(d[0], d[0]) + daempfung, b = punktprodukt(d[0], d[1]), c = punktprodukt(d[1], d[1]) + daempfung;
    const double p = punktprodukt(d[0], rest), q = punktprodukt(d[1], rest), nenner = a * c - b * b;
    const Flaechenort weg = {(c * p - b * q) / nenner, (a * q - b * p) / nenner};
    bool besser = false;
    // A full step may overshoot on a bent surface, so it is halved until the distance drops: 1,
    // 1/2, down to 1/64. If none helps, the search has come as near as it can from here.
    for (double teil = 1; teil > 0.01 && !besser; teil /= 2) {
      Flaechenort neu;
      for (int k = 0; k < 2; ++k) {
        neu[k] = bestes.ort[k] + teil * weg[k];
        // Splines end at 0 and 1, and so does the curve of an extruded or turned surface, unless
        // it is closed or straight. The other parameter of those two surfaces runs on freely.
        if ((ist_spline(f) || k == 0) && f.periode[k] == 0 && f.linie.typ != GERADE) neu[k] = std::clamp(neu[k], 0., 1.);
      }
      const double abstand = laenge(punkt - flaechenpunkt_bestimmen(f, neu));
      if (abstand < bestes.abstand) bestes = {neu, abstand}, besser = true;
    }
    if (!besser) break;
  }
  return bestes;
}

// What is known of v when a curve is drawn or turned.
double zweiter_parameter(const Grundflaeche& f, const Vektor& punkt, double u) {
  // Given u, the other parameter follows directly: for an extrusion the offset along the direction
  // in units of weg, for a turned curve the difference of the two angles about the axis in half
  // turns.
  if (f.typ == ZUGFLAECHE) return punktprodukt(punkt - linienpunkt_bestimmen(f.linie, u), f.achsen.z) / f.weg;
  const Vektor d = punkt - f.achsen.ursprung, c = linienpunkt_bestimmen(f.linie, u) - f.achsen.ursprung;
  return (std::atan2(punktprodukt(d, f.achsen.y), punktprodukt(d, f.achsen.x)) -
          std::atan2(punktprodukt(c, f.achsen.y), punktprodukt(c, f.achsen.x))) /
         pi;
}

// Places all over a spline surface, where searches may begin: row by row, as many as there are.
int suchspalten(const Grundflaeche& f) { return 2 * f.spline[1].punktanzahl() + 1; }
Flaechenort suchort(const Grundflaeche& f, int i) {
  const int spalten = suchspalten(f);
  // The first division is one of integers and gives the row. With 4 by 5 control points there are
  // 9 rows of 11 columns, and i = 25 is row 2, column 3: (0.25, 0.3).
  return {i / spalten / (2. * f.spline[0].punktanzahl()), i % spalten / (spalten - 1.)};
}
std::vector<Vektor> suchpunkte_bestimmen(const Grundflaeche& f) {
  std::vector<Vektor> punkte((2 * f.spline[0].punktanzahl() + 1) * suchspalten(f));
  for (std::size_t i = 0; i < punkte.size(); ++i) punkte[i] = flaechenpunkt_bestimmen(f, suchort(f, static_cast<int>(i)));
  // No search gets away from a tip: along one parameter the surface stands still there.
  const std::size_t spalten = suchspalten(f);
  // Marked in a copy, because the loop still compares with neighbours it has already passed. In
  // punkte itself a marked neighbour would be infinitely far away and hide the next point of the
  // same tip.
  std::vector<Vektor> ohne_spitzen = punkte;
  for (std::size_t i = 0; i < punkte.size(); ++i) {
    // The neighbour before in the row and in the column; the first column and the first row take
    // the one after instead.
    const Vektor &daneben = punkte[i % spalten ? i - 1 : i + 1], &darunter = punkte[i >= spalten ? i - spalten : i + spalten];
    if (std::min(laenge(punkte[i] - daneben), laenge(punkte[i] - darunter)) < getroffen * f.groesse)
      ohne_spitzen[i] = {HUGE_VAL, HUGE_VAL, HUGE_VAL};
  }
  return ohne_spitzen;
}

Flaechenort naechster_suchort(const Grundflaeche& f, const Vektor& punkt) {
  // Points marked as tips have an infinite square, which is never smaller than the start value, so
  // they are not chosen. If all are marked, place 0 remains.
  int naechster = 0;
  double abstand = std::numeric_limits<double>::infinity();
  for (std::size_t i = 0; i < f.suchpunkte->size(); ++i) {
    const Vektor d = punkt - (*f.suchpunkte)[i];
    if (const double quadrat = punktprodukt(d, d); quadrat < abstand) abstand = quadrat, naechster = static_cast<int>(i);
  }
  return suchort(f, naechster);
}

Flaechenort startort_bestimmen(const Grundflaeche& f, const Vektor& punkt) {
  if (ist_spline(f)) return naechster_suchort(f, punkt);
  Suchergebnis bestes = {{0, 0}, std::numeric_limits<double>::infinity()};
  // Only u has to be tried, as v follows from it. The steps grow with the points of the curve: 6
  // points give n = 28, so 29 places.
  const int n = 2 * (8 + static_cast<int>(f.linie.punkte.size()));
  for (int i = 0; i <= n; ++i) {
    const double u = static_cast<double>(i) / n;
    const Flaechenort o = {u, zweiter_parameter(f, punkt, u)};
    if (const double d = laenge(punkt - flaechenpunkt_bestimmen(f, o)); d < bestes.abstand) bestes = {o, d};
  }
  return bestes.ort;
}

// Turned curves count their angle from the first of these points that lies off the axis.
void drehachsen_bestimmen(Grundflaeche& f) {
  // A point on the axis has no angle, so start, middle and end of the curve are tried in turn. If
  // all three lie on the axis, the axes of the last try stay.
  for (const double t : {0., 0.5, 1.}) {
    const Vektor d = linienpunkt_bestimmen(f.linie, t) - f.achsen.ursprung, a = normiert(f.achsen.z);
    f.achsen = achsen_bestimmen(f.achsen.ursprung, a, d - punktprodukt(d, a) * a);
    if (laenge(kreuzprodukt(d, a)) > 1e-6 * laenge(d)) return;
  }
}

// A quarter of a box of parameters, and the point's place on the quadrilateral between its corners.
struct Viertel {
  Flaechenort von, bis, ort;
  double abstand, diagonale;
};
Viertel viertel_bestimmen(const Grundflaeche& f, const Vektor& punkt, const Flaechenort& von, const Flaechenort& bis) {
  const Flaechenort ecken[] = {von, {bis[0], von[1]}, bis, {von[0], bis[1]}};
  // The corners stand at index 1 to 4; index 0 is not filled.
  float x[5] = {}, y[5] = {}, z[5] = {};  // the point is the origin: so floats are fine enough far away from 0, too
  Vektor p[4];
  for (int i = 0; i < 4; ++i) {
    p[i] = flaechenpunkt_bestimmen(f, ecken[i]) - punkt;
    x[i + 1] = static_cast<float>(p[i].x), y[i + 1] = static_cast<float>(p[i].y), z[i + 1] = static_cast<float>(p[i].z);
  }
  float lokal[2] = {}, abstand, ebenenabstand;
  mpcwerte_im_viereck_berechnen(x, y, z, lokal, &abstand, &ebenenabstand);
  Viertel v = {von, bis, {}, 0, std::max(laenge(p[2] - p[0]), laenge(p[3] - p[1]))};
  // Back from the quadrilateral to the parameters: 0.4 of the way from 0.25 to 0.5 is 0.35. Places
  // outside the quadrilateral are drawn to its edge. The distance below is then measured to the
  // surface itself, not to the quadrilateral.
  for (int c = 0; c < 2; ++c) v.ort[c] = von[c] + std::clamp<double>(lokal[c], 0, 1) * (bis[c] - von[c]);
  v.abstand = laenge(flaechenpunkt_bestimmen(f, v.ort) - punkt);
  return v;
}

bool in_vierteln_suchen(const Grundflaeche& f, const Vektor& punkt, int tiefe, const Flaechenort& von, const Flaechenort& bis,
                        Flaechenort& ort) {
  // Each level halves the sides of the box, so quarters on level 16 have 1/65536 of its first
  // width. ort is written only when the point is found.
  constexpr int groesste_tiefe = 16, erste_pruefung = 3;
  if (tiefe > groesste_tiefe) return false;
  const Flaechenort mitte = {(von[0] + bis[0]) / 2, (von[1] + bis[1]) / 2};
  std::array<Viertel, 4> viertel = {
      viertel_bestimmen(f, punkt, von, mitte), viertel_bestimmen(f, punkt, {mitte[0], von[1]}, {bis[0], mitte[1]}),
      viertel_bestimmen(f, punkt, mitte, bis), viertel_bestimmen(f, punkt, {von[0], mitte[1]}, {mitte[0], bis[1]})};
  // The nearest quarter is tested and entered first; the others are turned to only when it leads
  // nowhere.
  std::ranges::sort(viertel, {}, &Viertel::abstand);
  if (viertel[0].abstand < getroffen * f.groesse) return ort = viertel[0].ort, true;
  for (const Viertel& v : viertel) {
    // A quarter farther away than twice its diagonal is given up, but not on the first two levels,
    // where the quarters are still large and the distance at one place says little about the rest.
    if (tiefe >= erste_pruefung && v.abstand > 2 * v.diagonale) continue;
    if (in_vierteln_suchen(f, punkt, tiefe + 1, v.von, v.bis, ort)) return true;
  }
  return false;
}

// Compares the edges at 0 and 1 in three places across. It has to be asked before periode[0] is
// set: for extruded and turned curves u = 1 would then wrap to 0, and the edge would be compared
// with itself.
bool ist_geschlossen(const Grundflaeche& f, int c) {
  for (const double t : {0., 0.3, 0.7}) {
    Flaechenort a, b;
    a[c] = 0, b[c] = 1, a[1 - c] = b[1 - c] = t;
    if (laenge(flaechenpunkt_bestimmen(f, a) - flaechenpunkt_bestimmen(f, b)) > 1e-6 * f.groesse) return false;
  }
  return true;
}

}  // namespace

// The order matters: the axes of a turned curve are needed for its points, the points for the
// size, the size for the test whether it is closed, and all of them for the search grid. Whoever
// changes the surface afterwards has to prepare it again.
void flaeche_vorbereiten(Grundflaeche& f) {
  if (f.typ == DREHFLAECHE) drehachsen_bestimmen(f);
  if (f.typ >= ZYLINDER && f.typ <= TORUS) f.periode[0] = 2, f.groesse = f.radius[0];
  if (f.typ == TORUS) f.periode[1] = 4, f.groesse = std::max(f.radius[0], f.radius[1]);
  if (f.typ < SPLINEFLAECHE) return;
  const Vektor p = flaechenpunkt_bestimmen(f, {0, 0});
  f.groesse = 0;
  // The middle counts too, since on a closed surface corners may fall on one another.
  for (const Flaechenort& o : {Flaechenort{1, 0}, {0, 1}, {1, 1}, {0.5, 0.5}})
    f.groesse = std::max(f.groesse, laenge(flaechenpunkt_bestimmen(f, o) - p));
  if (f.linie.typ != GERADE && ist_geschlossen(f, 0)) f.periode[0] = 1;
  if (f.typ == DREHFLAECHE) f.periode[1] = 2;
  if (!ist_spline(f)) return;
  if (ist_geschlossen(f, 1)) f.periode[1] = 1;
  // Copies of the surface share this grid.
  f.suchpunkte = std::make_shared<const std::vector<Vektor>>(suchpunkte_bestimmen(f));
}

Vektor flaechenpunkt_bestimmen(const Grundflaeche& f, const Flaechenort& o) {
  if (f.typ == EBENE) return f.achsen.ursprung + o[0] * f.achsen.x + o[1] * f.achsen.y;
  if (f.typ <= TORUS) {
    const Meridianpunkt m = meridianpunkt(f, o[1]);
    return gedreht(f.achsen, m.radius, pi * o[0], m.hoehe);
  }
  if (ist_spline(f)) return splineflaechenpunkt(f, o);
  // A closed curve goes round again: u = 1.25 is the place 0.25.
  const Vektor p = linienpunkt_bestimmen(f.linie, f.periode[0] > 0 ? o[0] - std::floor(o[0]) : o[0]);
  if (f.typ == ZUGFLAECHE) return p + o[1] * f.weg * f.achsen.z;
  const Vektor d = p - f.achsen.ursprung;
  const double x = punktprodukt(d, f.achsen.x), y = punktprodukt(d, f.achsen.y);
  // The curve need not lie in one plane with the axis, as the angle of its own point is added to
  // the turn. A curve point at x = 0, y = 2, height 5 comes to (-2, 0, 5) for v = 0.5.
  return gedreht(f.achsen, std::hypot(x, y), std::atan2(y, x) + pi * o[1], punktprodukt(d, f.achsen.z));
}

Flaechenort flaechenort_bestimmen(const Grundflaeche& f, const Vektor& punkt, const Flaechenort* start) {
  if (f.typ <= TORUS) {
    const Vektor d = punkt - f.achsen.ursprung;
    const double x = punktprodukt(d, f.achsen.x), y = punktprodukt(d, f.achsen.y);
    if (f.typ == EBENE) return {x, y};
    Meridianpunkt m = {std::hypot(x, y), punktprodukt(d, f.achsen.z)};
    double u = std::atan2(y, x) / pi;
    if (liegt_jenseits_der_achse(f, m)) m.radius = -m.radius, u += 1;
    // u counts half turns from 0 to 2, so -0.5 from atan2 becomes 1.5. start is not used for these
    // types.
    return {u < 0 ? u + 2 : u, meridianparameter(f, m)};
  }
  Suchergebnis ergebnis = {{0, 0}, std::numeric_limits<double>::infinity()};
  // A good start saves the look through all start places. Without one the distance stays infinite
  // and the wide search below runs; if both ran, the nearer result counts.
  if (start) ergebnis = hinabsteigen(f, punkt, *start);
  if (ergebnis.abstand <= getroffen * f.groesse) return ergebnis.ort;
  const Suchergebnis neu = hinabsteigen(f, punkt, startort_bestimmen(f, punkt));
  return neu.abstand < ergebnis.abstand ? neu.ort : ergebnis.ort;
}

bool bsplineflaechenpunkt_ueber_intervallhalbierung(const Grundflaeche& f, const Vektor& punkt, Flaechenort& ort) {
  if (!ist_spline(f)) return false;
  const Flaechenort start = startort_bestimmen(f, punkt);
  // The box reaches one control point interval of the coarser direction to each side: 5 by 10
  // points give 0.2. Around a start of 0.1 that is -0.1 to 0.3 when periodic, and 0 to 0.3
  // otherwise.
  const double weite = std::max(1. / f.spline[0].punktanzahl(), 1. / f.spline[1].punktanzahl());
  Flaechenort von, bis;
  for (int c = 0; c < 2; ++c) {
    von[c] = start[c] - weite, bis[c] = start[c] + weite;
    if (f.periode[c] == 0) von[c] = std::max(0., von[c]), bis[c] = std::min(1., bis[c]);
  }
  if (!in_vierteln_suchen(f, punkt, 1, von, bis, ort)) return false;
  for (double& t : ort)
    if (t < 0 || t > 1) t -= std::floor(t);  // found across the seam
  return true;
}

// Returns 0 for u, 1 for v, -1 for neither. At the pole of a sphere u only turns on the spot, its
// derivative vanishes, and the answer is 0.
int unbestimmter_parameter(const Grundflaeche& f, const Flaechenort& o) {
  constexpr double still = 1e-5;
  if (f.typ == EBENE || f.typ == ZYLINDER || f.typ == ZUGFLAECHE) return -1;
  Vektor d[2];
  const Flaechenort l = ableitungslaengen(f, o, d);
  return l[0] < still * f.groesse ? 0 : l[1] < still * f.groesse ? 1 : -1;
}

// The v at which the tube meets the axis, where the radius of meridianpunkt becomes 0; it does so
// at -v as well. Ring 3 and tube 6 give 120 degrees, so 4/3. The result 0 means that the tube does
// not cross the axis.
double achsenort_des_torus(const Grundflaeche& f) {
  return f.typ == TORUS && f.radius[1] > f.radius[0] ? std::acos(-f.radius[0] / f.radius[1]) / (pi / 2) : 0;
}

// flaeche_lesen takes the words in exactly this order, so both must change together. A turned
// curve is stored without its x axis, which flaeche_vorbereiten finds again from the curve.
std::vector<int> flaeche_ablegen(const Grundflaeche& f) {
  std::vector<int> woerter = {f.nummer, f.typ};
  if (f.typ >= ZYLINDER && f.typ <= TORUS) anfuegen(woerter, {f.radius[0], f.radius[1]});
  if (f.typ <= TORUS) {
    anfuegen(woerter, f.achsen.ursprung);
    anfuegen(woerter, f.achsen.z);
    anfuegen(woerter, f.achsen.x);
    return woerter;
  }
  if (f.typ == ZUGFLAECHE) anfuegen(woerter, {f.weg});
  if (f.typ == DREHFLAECHE) anfuegen(woerter, f.achsen.ursprung);
  if (f.typ >= ZUGFLAECHE) {
    anfuegen(woerter, f.achsen.z);
    const std::vector<int> linie = linie_ablegen(f.linie);
    woerter.insert(woerter.end(), linie.begin(), linie.end());
    return woerter;
  }
  for (const Spline& s : f.spline) woerter.push_back(s.punktanzahl());
  for (const Spline& s : f.spline) woerter.push_back(s.ordnung);
  for (const Spline& s : f.spline)
    for (const double t : s.traeger) anfuegen(woerter, {t});
  for (const Splinepunkt& p : f.punkte) anfuegen(woerter, ort(p)), anfuegen(woerter, {p[3]});
  return woerter;
}

Grundflaeche flaeche_lesen(const int* wort) {
  Grundflaeche f;
  f.nummer = wort[0], f.typ = wort[1];
  wort += 2;
  if (f.typ >= ZYLINDER && f.typ <= TORUS)
    for (double& r : f.radius) r = integer2float(*wort++);
  if (f.typ <= TORUS) {
    // Each call moves wort on. As separate declarations they run in this order; as arguments of
    // one call their order would be left open.
    const Vektor o = vektor_lesen(wort), z = vektor_lesen(wort), x = vektor_lesen(wort);
    f.achsen = achsen_bestimmen(o, z, x);
  } else if (f.typ >= ZUGFLAECHE) {
    if (f.typ == ZUGFLAECHE) f.weg = integer2float(*wort++);
    const Vektor o = f.typ == DREHFLAECHE ? vektor_lesen(wort) : Vektor{0, 0, 0};
    f.achsen = achsen_bestimmen(o, vektor_lesen(wort), {0, 0, 0});
    f.linie = linie_lesen(wort);
  } else {
    const int n[] = {wort[0], wort[1]}, ordnung[] = {wort[2], wort[3]};
    wort += 4;
    for (int c = 0; c < 2; ++c) {
      f.spline[c].ordnung = ordnung[c];
      for (int i = 0; i < n[c] + ordnung[c]; ++i) f.spline[c].traeger.push_back(integer2float(*wort++));
    }
    // Row by row with v running fastest, as splineflaechenpunkt expects.
    for (int i = 0; i < n[0] * n[1]; ++i) {
      const Vektor p = vektor_lesen(wort);
      const double w = integer2float(*wort++);
      // Points are stored plain but kept multiplied by their weight: (1, 2, 3) with weight 2
      // becomes {2, 4, 6, 2}.
      f.punkte.push_back({w * p.x, w * p.y, w * p.z, w});
    }
  }
  flaeche_vorbereiten(f);
  return f;
}

}  // namespace korvex
