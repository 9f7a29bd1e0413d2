/*
 * Computes points on straight lines, arcs and splines, and turns such curves into integer records
 * and back. Whatever samples a curve here goes through linienpunkt_bestimmen, which takes 0 to 1
 * and settles both direction flags. For splines, spanne_bestimmen picks a stretch between knots
 * and bluete blends the points that act on it; cutting a spline uses the same two. linie_ablegen
 * and linie_lesen must keep the same order of words.
 */
#include "geometry/grundlinie.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <numbers>

#include "geometry/satzwoerter.h"

namespace korvex {

namespace {

constexpr double pi = std::numbers::pi;

// The curve between two knots, with a parameter of its own for each step: with all of them equal it is the point there, with
// knots of another sequence it is the point that belongs to them.
Splinepunkt bluete(const Spline& s, const Splinepunkt* punkte, int schritt, int spanne, const double* parameter) {
  Splinepunkt p[groesste_splineordnung];
  const int grad = s.ordnung - 1;
  for (int i = 0; i <= grad; ++i) p[i] = punkte[(spanne - grad + i) * schritt];
  // i runs downwards because p[i - 1] must still be the value of the round before.
  for (int r = 1; r <= grad; ++r)
    for (int i = grad; i >= r; --i) {
      const double links = s.traeger[spanne - grad + i], rechts = s.traeger[spanne + 1 + i - r];
      // The divisor isn't 0 as long as the span has a length: links is at most its first knot,
      // rechts at least its second. With order 2 and knots 0 0 1 1, t = 0.25 gives 0.75 of the
      // first point and 0.25 of the second.
      const double a = (parameter[r - 1] - links) / (rechts - links);
      for (int k = 0; k < 4; ++k) p[i][k] = (1 - a) * p[i - 1][k] + a * p[i][k];
    }
  return p[grad];
}

// The last knot that isn't behind t, with a length of the curve after it.
int spanne_bestimmen(const Spline& s, double t) {
  // With order 3 and knots 0 0 0 0.5 1 1 1 the search sees numbers 2 and 3 only, so t = 1 falls
  // into the span from 0.5 to 1.
  const auto anfang = s.traeger.begin() + s.ordnung - 1, ende = s.traeger.begin() + s.punktanzahl();
  auto spanne = std::upper_bound(anfang, ende, t) - 1;
  if (spanne < anfang) spanne = anfang;
  while (spanne > anfang && *spanne == *(spanne + 1)) --spanne;
  return static_cast<int>(spanne - s.traeger.begin());
}

// Angle at the centre, measured as the ellipse would be if it were a circle.
double bogenwinkel(const Grundlinie& l, const Vektor& punkt) {
  const Vektor d = punkt - l.achsen.ursprung;
  // Dividing by the radii undoes the stretching: the point (r0 cos w, r1 sin w) gives w back,
  // between -pi and pi.
  return std::atan2(punktprodukt(d, l.achsen.y) / l.radius[1], punktprodukt(d, l.achsen.x) / l.radius[0]);
}

Vektor bogenpunkt(const Grundlinie& l, double t) {
  // Ends closer than this angle count as one point and make a full turn, whichever side of 0
  // rounding puts them. From 170 to -170 degrees the difference of -340 becomes 20, or stays -340
  // against the sense.
  constexpr double kein_bogen = 1e-6;
  const double von = bogenwinkel(l, l.anfangspunkt);
  double weg = bogenwinkel(l, l.endpunkt) - von;
  if (l.gegensinnig) {
    while (weg > -kein_bogen) weg -= 2 * pi;
  } else {
    while (weg < kein_bogen) weg += 2 * pi;
  }
  const double winkel = von + t * weg;
  return l.achsen.ursprung + l.radius[0] * std::cos(winkel) * l.achsen.x + l.radius[1] * std::sin(winkel) * l.achsen.y;
}

}  // namespace

Achsen achsen_bestimmen(const Vektor& ursprung, const Vektor& z, const Vektor& x) {
  const Vektor achse = laenge(z) > 0 ? normiert(z) : Vektor{0, 0, 1};
  Vektor quer = x - punktprodukt(x, achse) * achse;
  // Also true for x = 0, where both sides are 0.
  if (laenge(quer) <= 1e-9 * laenge(x)) {
    const double a = std::abs(achse.x), b = std::abs(achse.y), c = std::abs(achse.z);
    // The coordinate axis along which achse is shortest can't be parallel to it: z = (0, 0, 2)
    // without an x gives (1, 0, 0).
    const Vektor hilfe = a <= b && a <= c ? Vektor{1, 0, 0} : b <= c ? Vektor{0, 1, 0} : Vektor{0, 0, 1};
    quer = hilfe - punktprodukt(hilfe, achse) * achse;
  }
  quer = normiert(quer);
  return {ursprung, quer, kreuzprodukt(achse, quer), achse};
}

bool spline_gueltig(const Spline& s) {
  // bluete and spanne_bestimmen rely on this. The number of points is tested before the last
  // comparison, since it keeps both indices inside the knots.
  return s.ordnung >= 2 && s.ordnung <= groesste_splineordnung && s.punktanzahl() >= s.ordnung &&
         std::ranges::is_sorted(s.traeger) && s.traeger[s.ordnung - 1] < s.traeger[s.punktanzahl()];
}

Splinepunkt splinepunkt_bestimmen(const Spline& spline, const Splinepunkt* punkte, int schritt, double t) {
  double parameter[groesste_splineordnung];
  std::fill_n(parameter, spline.ordnung, t);
  return bluete(spline, punkte, schritt, spanne_bestimmen(spline, t), parameter);
}

Vektor linienpunkt_bestimmen(const Grundlinie& l, double t) {
  if (l.rueckwaerts) t = 1 - t;
  if (l.typ == GERADE) return (1 - t) * l.anfangspunkt + t * l.endpunkt;
  if (l.typ == KREIS || l.typ == ELLIPSE) return bogenpunkt(l, t);
  // Arcs heed this flag in bogenpunkt, so only splines turn here. With both flags set, t is back
  // where it was.
  if (l.gegensinnig) t = 1 - t;
  return ort(splinepunkt_bestimmen(l.spline, l.punkte.data(), 1, std::clamp(t, 0., 1.)));
}

double linienlaenge(const Grundlinie& linie, int sehnen) {
  double summe = 0;
  Vektor p = linienpunkt_bestimmen(linie, 0);
  for (int i = 1; i <= sehnen; ++i) {
    const Vektor q = linienpunkt_bestimmen(linie, static_cast<double>(i) / sehnen);
    summe += laenge(q - p);
    p = q;
  }
  return summe;
}

std::vector<double> parameter_nach_laenge(const Grundlinie& linie, const std::vector<double>& anteile) {
  constexpr int sehnen = 500;
  std::vector<double> wege = {0}, parameter;
  Vektor p = linienpunkt_bestimmen(linie, 0);
  for (int i = 1; i <= sehnen; ++i) {
    const Vektor q = linienpunkt_bestimmen(linie, static_cast<double>(i) / sehnen);
    wege.push_back(wege.back() + laenge(q - p));
    p = q;
  }
  for (const double anteil : anteile) {
    const double weg = anteil * wege.back();
    // upper_bound skips chords of no length within the curve. The whole length would give 500; the
    // clamp makes it 499, whose fraction of 1 leads to parameter 1.
    const auto k = std::clamp<std::ptrdiff_t>(std::ranges::upper_bound(wege, weg) - wege.begin() - 1, 0, sehnen - 1);
    parameter.push_back((k + (weg - wege[k]) / (wege[k + 1] - wege[k])) / sehnen);
  }
  return parameter;
}

// von and bis are the spline's own parameters, not turned by the two flags as in
// linienpunkt_bestimmen. von must be less than bis.
void spline_zuschneiden(Grundlinie& linie, double von, double bis) {
  const Spline alt = linie.spline;
  const int grad = alt.ordnung - 1;
  std::vector<double> traeger(alt.ordnung, von);
  for (const double t : alt.traeger)
    if (t > von && t < bis) traeger.push_back(t);
  traeger.insert(traeger.end(), alt.ordnung, bis);
  std::vector<Splinepunkt> punkte;
  for (std::size_t i = 0; i + alt.ordnung < traeger.size(); ++i) {
    // New point i belongs to the grad knots after traeger[i]. This finds the first span of some
    // length that it acts on; the middle of that lies clearly within one old span.
    int m = static_cast<int>(i);
    while (traeger[m] == traeger[m + 1]) ++m;
    punkte.push_back(
        bluete(alt, linie.punkte.data(), 1, spanne_bestimmen(alt, (traeger[m] + traeger[m + 1]) / 2), &traeger[i + 1]));
  }
  // bluete uses only ratios of knot distances, so the points stay valid. Cut from 0.25 to 0.75, a
  // knot at 0.5 stays at 0.5.
  for (double& t : traeger) t = (t - von) / (bis - von);
  linie.spline = {grad + 1, std::move(traeger)};
  linie.punkte = std::move(punkte);
}

double naechster_linienparameter(const Grundlinie& linie, const Vektor& punkt) {
  // The halving below closes in on the minimum beside the best sample, so the samples decide which
  // one is found: 16 steps without spline points, 96 with ten.
  const int anfangsteile = 8 * static_cast<int>(linie.punkte.size()) + 16;
  double schritt = 1. / anfangsteile, bester = 0, abstand = laenge(punkt - linienpunkt_bestimmen(linie, 0));
  const auto versuchen = [&](double t) {
    if (t < 0 || t > 1) return;
    if (const double d = laenge(punkt - linienpunkt_bestimmen(linie, t)); d < abstand) abstand = d, bester = t;
  };
  for (int i = 1; i <= anfangsteile; ++i) versuchen(i * schritt);
  for (; schritt > 1e-12; schritt /= 2) {
    const double mitte = bester;
    versuchen(mitte - schritt);
    versuchen(mitte + schritt);
  }
  return bester;
}

// {number, type, start corner, end corner, ...}: a negative number stands for a face that runs backwards, a negative end
// corner for an edge that runs against its curve.
std::vector<int> linie_ablegen(const Grundlinie& l) {
  std::vector<int> woerter = {l.rueckwaerts ? -l.nummer : l.nummer, l.typ, l.anfang, l.gegensinnig ? -l.ende : l.ende};
  if (l.typ == KREIS || l.typ == ELLIPSE) {
    anfuegen(woerter, {l.radius[0], l.typ == KREIS ? 0 : l.radius[1]});
    anfuegen(woerter, l.achsen.ursprung);
    anfuegen(woerter, l.achsen.z);
    anfuegen(woerter, l.achsen.x);
  }
  if (l.typ <= ELLIPSE) {
    anfuegen(woerter, l.anfangspunkt);
    anfuegen(woerter, l.endpunkt);
    return woerter;
  }
  woerter.push_back(l.spline.punktanzahl());
  woerter.push_back(l.spline.ordnung);
  for (const double t : l.spline.traeger) anfuegen(woerter, {t});
  for (const Splinepunkt& p : l.punkte) anfuegen(woerter, ort(p)), anfuegen(woerter, {p[3]});
  return woerter;
}

Grundlinie linie_lesen(const int* wort) {
  Grundlinie l;
  l.nummer = std::abs(wort[0]), l.rueckwaerts = wort[0] < 0, l.typ = wort[1];
  l.anfang = wort[2], l.ende = std::abs(wort[3]), l.gegensinnig = wort[3] < 0;
  wort += 4;
  if (l.typ == KREIS || l.typ == ELLIPSE) {
    l.radius[0] = integer2float(wort[0]), l.radius[1] = l.typ == KREIS ? l.radius[0] : integer2float(wort[1]);
    wort += 2;
    // Declared one after the other because they must be read in this order; as arguments of one
    // call their order would be open.
    const Vektor mitte = vektor_lesen(wort), z = vektor_lesen(wort), x = vektor_lesen(wort);
    l.achsen = achsen_bestimmen(mitte, z, x);
  }
  if (l.typ <= ELLIPSE) {
    l.anfangspunkt = vektor_lesen(wort), l.endpunkt = vektor_lesen(wort);
    return l;
  }
  const int n = wort[0];
  l.spline.ordnung = wort[1];
  wort += 2;
  for (int i = 0; i < n + l.spline.ordnung; ++i) l.spline.traeger.push_back(integer2float(*wort++));
  for (int i = 0; i < n; ++i) {
    const Vektor p = vektor_lesen(wort);
    const double w = integer2float(*wort++);
    // The record holds place and weight apart; blending needs them multiplied.
    l.punkte.push_back({w * p.x, w * p.y, w * p.z, w});
  }
  return l;
}

}  // namespace korvex
