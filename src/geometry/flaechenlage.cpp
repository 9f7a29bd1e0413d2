/*
 * Builds the pair of maps that carry a face's boundary points into the plane and points of the
 * plane back to its surface. The parameter range of the loops is found first; the surface type,
 * and for a ball whether that range reaches a pole, then decides between three layouts. Each
 * layout works out its constants once and returns two closures that hold their own copies, the
 * surface included, so they don't depend on the arguments any more. The second closure undoes the
 * first: a scale or sign changed in one has to change in the other.
 */
#include "geometry/flaechenlage.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <numbers>

namespace korvex {

namespace {

constexpr double pi = std::numbers::pi;

struct Bereich {
  Flaechenort von, bis;
  double mitte(int c) const { return (von[c] + bis[c]) / 2; }
};
Bereich bereich_bestimmen(const std::vector<Randzug>& ringe) {
  // The first point seeds both corners, so the first loop has to exist and hold a point.
  Bereich b = {ringe[0][0].uv, ringe[0][0].uv};
  for (const Randzug& ring : ringe)
    for (const Randpunkt& p : ring)
      for (int c = 0; c < 2; ++c) b.von[c] = std::min(b.von[c], p.uv[c]), b.bis[c] = std::max(b.bis[c], p.uv[c]);
  return b;
}

// Surface length per unit of parameter c, as the mean of five paths of 30 chords. Paths that add
// up to 50 over a range of 0.5 give 50 / 5 / 0.5 = 20; with elements of 2.5, gestreckt lays 8
// elements to the unit.
double mittlere_streckung(const Grundflaeche& f, const Bereich& b, int c) {
  constexpr int wege = 5, teile = 30;
  // Without width there is nothing to divide by, and gestreckt's way back divides by the result.
  if (b.bis[c] <= b.von[c]) return 1;
  double summe = 0;
  for (int w = 0; w < wege; ++w) {
    Vektor p = {0, 0, 0};
    for (int i = 0; i <= teile; ++i) {
      Flaechenort o;
      o[c] = b.von[c] + i * (b.bis[c] - b.von[c]) / teile;
      o[1 - c] = b.von[1 - c] + (w + 0.5) * (b.bis[1 - c] - b.von[1 - c]) / wege;
      const Vektor q = flaechenpunkt_bestimmen(f, o);
      if (i) summe += laenge(q - p);
      p = q;
    }
  }
  return summe / wege / (b.bis[c] - b.von[c]);
}

Flaechenlage gestreckt(const Grundflaeche& f, const Bereich& b, double groesse) {
  const double u = b.mitte(0), v = b.mitte(1);
  const double laenge_u = mittlere_streckung(f, b, 0) / groesse, laenge_v = mittlere_streckung(f, b, 1) / groesse;
  return {[=](const Randpunkt& p) {
            return Planpunkt{(p.uv[0] - u) * laenge_u, (p.uv[1] - v) * laenge_v};
          },
          [=](const Planpunkt& p) {
            return flaechenpunkt_bestimmen(f, {u + p.r / laenge_u, v + p.s / laenge_v});
          }};
}

// Distance from the tip along the surface, and the angle that is left of a whole turn. Places count from the middle of the
// face: the tip of a cone that is nearly a cylinder lies far away.
Flaechenlage kegel_aufgerollt(const Grundflaeche& f, const Bereich& b, double groesse) {
  // The sine must not be zero. Radius 10, 30 degrees and elements of 2 give 10 / 0.5 / 2 = 10: the
  // tip is at v = -1, v = 0 lies 10 elements from it, and a whole turn, 2 units of u, opens to 180
  // degrees.
  const double sinus = std::sin(f.radius[1]), einheit = f.radius[0] / sinus / groesse;
  const double u = b.mitte(0), mitte = (b.mitte(1) + 1) * einheit;
  return {[=](const Randpunkt& p) {
            const double abstand = (p.uv[1] + 1) * einheit, winkel = (p.uv[0] - u) * pi * sinus;
            // The minus keeps the sense of rotation of (u, v); without it loops would come out
            // mirrored.
            return Planpunkt{abstand * std::cos(winkel) - mitte, -abstand * std::sin(winkel)};
          },
          [=](const Planpunkt& p) {
            const double abstand = std::hypot(p.r + mitte, p.s), winkel = std::atan2(-p.s, p.r + mitte);
            return flaechenpunkt_bestimmen(f, {u + winkel / (pi * sinus), abstand / einheit - 1});
          }};
}

// Where a loop comes back to a point, it has gone around a hole: seams and cuts join several of them in one loop.
std::vector<Randzug> einzelne_schleifen(const std::vector<Randzug>& ringe) {
  std::vector<Randzug> schleifen;
  for (const Randzug& ring : ringe) {
    Randzug offene;
    std::map<int, std::size_t> stellen;
    for (const Randpunkt& p : ring) {
      // In 1 2 3 4 2 5 the second 2 closes the loop 2 3 4. What stays open is 1, which takes the 2
      // again and ends as 1 2 5.
      if (const auto stelle = stellen.find(p.nummer); stelle != stellen.end()) {
        const auto anfang = offene.begin() + static_cast<std::ptrdiff_t>(stelle->second);
        schleifen.emplace_back(anfang, offene.end());
        for (auto q = anfang; q != offene.end(); ++q) stellen.erase(q->nummer);
        offene.erase(anfang, offene.end());
      }
      stellen[p.nummer] = offene.size();
      offene.push_back(p);
    }
    schleifen.push_back(std::move(offene));
  }
  return schleifen;
}

// The point opposite to the one of flattening becomes a circle around everything: it has to lie in a hole, as far from the
// face as can be.
Vektor mitte_bestimmen(const Grundflaeche& f, int sinn, const std::vector<Randzug>& ringe) {
  Vektor beste = {0, 0, 1};
  double groesster_abstand = -1;
  for (const Randzug& ring : einzelne_schleifen(ringe)) {
    // The cross products add up to twice the area vector of the loop, seen from the centre of the
    // ball; sinn turns it round.
    Vektor mitte = {0, 0, 0};
    for (std::size_t i = 0; i < ring.size(); ++i)
      mitte = mitte + sinn * kreuzprodukt(ring[i].ort - f.achsen.ursprung, ring[(i + 1) % ring.size()].ort - f.achsen.ursprung);
    if (laenge(mitte) < 1e-9 * f.radius[0] * f.radius[0]) continue;  // a cut, there and back
    mitte = normiert(mitte);
    // Measured from the point opposite to this candidate to the nearest boundary point of all
    // loops. Points of cuts don't count.
    double abstand = HUGE_VAL;
    for (const Randzug& anderer : ringe)
      for (const Randpunkt& p : anderer)
        if (!p.schnitt) abstand = std::min(abstand, laenge(p.ort - f.achsen.ursprung + f.radius[0] * mitte));
    if (abstand > groesster_abstand) groesster_abstand = abstand, beste = mitte;
  }
  return beste;
}

Flaechenlage kugel_geplaettet(const Grundflaeche& f, const Vektor& mitte, double groesse) {
  const Achsen a = achsen_bestimmen(f.achsen.ursprung, mitte, {0, 0, 0});
  const double radius = f.radius[0] / groesse;
  // Reads the place in space, where the other layouts read uv: a point made up by a caller needs
  // both.
  return {[=](const Randpunkt& p) {
            const Vektor d = p.ort - a.ursprung;
            const double x = punktprodukt(d, a.x), y = punktprodukt(d, a.y), quer = std::hypot(x, y);
            // Keeps the arc length from the centre: with radius 10 and elements of 2, a quarter
            // turn lies 5 * pi / 2 = 7.85 elements out. At the centre itself quer is 0 and can't
            // be divided by.
            const double weg = quer > 0 ? radius * std::atan2(quer, punktprodukt(d, a.z)) / quer : 0;
            return Planpunkt{weg * x, weg * y};
          },
          [=](const Planpunkt& p) {
            const double weg = laenge(p), winkel = weg / radius, teil = weg > 0 ? std::sin(winkel) / weg : 0;
            return a.ursprung + f.radius[0] * (teil * p.r * a.x + teil * p.s * a.y + std::cos(winkel) * a.z);
          }};
}

}  // namespace

Flaechenlage flaechenlage_bestimmen(const Grundflaeche& f, int sinn, const std::vector<Randzug>& ringe, double groesse) {
  constexpr double am_pol = 1 - 1e-6;
  const Bereich b = bereich_bestimmen(ringe);
  if (f.typ == KEGEL) return kegel_aufgerollt(f, b, groesse);
  // Stretching would draw the pole out into a line. The margin lets a pole count that rounding has
  // moved slightly inwards.
  if (f.typ == KUGEL && (b.von[1] < -am_pol || b.bis[1] > am_pol))
    return kugel_geplaettet(f, mitte_bestimmen(f, sinn, ringe), groesse);
  return gestreckt(f, b, groesse);
}

}  // namespace korvex
