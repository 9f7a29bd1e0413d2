/*
 * Triangulates a face in its parameter plane, stretched so that one step turns the surface by
 * about four degrees, and carries the result back into space. The loops are divided to match these
 * steps and built into a frame of two triangles; then their edges are enforced and the surplus
 * triangles dropped, before inner points refine what is left. The triangulation lives in the work
 * store of the tetrahedron mesher, which is cleared at the start, so its former contents are lost
 * and the steps must keep their order.
 */
#include "geometry/flaechendreiecke.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

#include "mesh/delaunay.h"

namespace korvex {

namespace {

// The part of the parameter plane that a face covers, in steps within which its surface hardly bends:
//
//     +--+--+--+--+--+--+
//     |  |  |  |  |  |  |      A cylinder needs many steps around and one along. In these units triangles of the same width
//     +--+--+--+--+--+--+      and height are right for every surface.
struct Schrittnetz {
  // hin counts in steps from the lower corner of the range, and zurueck undoes it.
  Flaechenort anfang, schritt;
  int anzahl[2];
  Flaechenort hin(const Flaechenort& uv) const { return {(uv[0] - anfang[0]) / schritt[0], (uv[1] - anfang[1]) / schritt[1]}; }
  Flaechenort zurueck(double x, double y) const { return {anfang[0] + x * schritt[0], anfang[1] + y * schritt[1]}; }
};

// By how much the surface turns along one parameter, at most, when it is followed at several places.
double biegung(const Grundflaeche& f, int c, const Flaechenort& von, const Flaechenort& bis) {
  constexpr int wege = 5, teile = 48;
  if (f.typ == EBENE) return 0;
  double groesste = 0;
  for (int w = 0; w < wege; ++w) {
    double summe = 0;
    Vektor p = {0, 0, 0}, vorige = {0, 0, 0};
    for (int i = 0; i <= teile; ++i) {
      Flaechenort o;
      o[c] = von[c] + i * (bis[c] - von[c]) / teile;
      // The five paths run at 10, 30, 50, 70 and 90 percent of the other parameter, off the
      // borders, where a surface may shrink to a tip.
      o[1 - c] = von[1 - c] + (w + 0.5) * (bis[1 - c] - von[1 - c]) / wege;
      const Vektor q = flaechenpunkt_bestimmen(f, o);
      const Vektor sehne = i ? normiert(q - p) : Vektor{0, 0, 0};
      if (i > 1) summe += std::acos(std::clamp(punktprodukt(sehne, vorige), -1., 1.));
      p = q, vorige = sehne;
    }
    // 48 chords have only 47 angles between them, so the sum is scaled up. Around a full cylinder
    // 47 * 7.5 = 352.5 degrees become 360.
    groesste = std::max(groesste, summe * teile / (teile - 1));
  }
  return groesste;
}

Schrittnetz schrittnetz_bestimmen(const Grundflaeche& f, const std::vector<Randzug>& ringe) {
  constexpr double winkel = 4 * std::numbers::pi / 180;
  constexpr int hoechstens = 500;
  // Needs at least one loop with at least one point.
  Flaechenort von = ringe[0][0].uv, bis = von;
  for (const Randzug& ring : ringe)
    for (const Randpunkt& p : ring)
      for (int c = 0; c < 2; ++c) von[c] = std::min(von[c], p.uv[c]), bis[c] = std::max(bis[c], p.uv[c]);
  Schrittnetz netz = {von, {}, {}};
  for (int c = 0; c < 2; ++c) {
    // 360 degrees give 90 steps; the 0.01 keeps a rounding error from making it 91. A straight
    // direction has no bend and gets one step.
    netz.anzahl[c] = std::clamp(static_cast<int>(std::ceil(biegung(f, c, von, bis) / winkel - 0.01)), 1, hoechstens);
    // A range without width counts as 1, so that hin doesn't divide by zero.
    netz.schritt[c] = (bis[c] > von[c] ? bis[c] - von[c] : 1) / netz.anzahl[c];
  }
  // A plane has no steps: it keeps its shape.
  if (f.typ == EBENE) netz.schritt = {std::max(netz.schritt[0], netz.schritt[1]), std::max(netz.schritt[0], netz.schritt[1])};
  return netz;
}

void rahmen_anlegen(const Schrittnetz& netz) {
  // The margin keeps boundary points clear of the frame: 90 steps by 1 get 10 on each side.
  const double x = netz.anzahl[0], y = netz.anzahl[1], rand = 0.1 * std::max(x, y) + 1;
  tetfelder_auf_null_setzen();
  tetknoten_schreiben(0, -rand, -rand, 0);
  tetknoten_schreiben(0, x + rand, -rand, 0);
  tetknoten_schreiben(0, x + rand, y + rand, 0);
  tetknoten_schreiben(0, -rand, y + rand, 0);
  // Both triangles share the edge between nodes 1 and 3, and each names the other as the neighbour
  // across it.
  tetelement_schreiben(1, 2, 3, 0, 0, 0, 2, 0);
  tetelement_schreiben(3, 4, 1, 0, 0, 0, 1, 0);
}

// Loops may touch: a point that is there already, at the same place of the plane, isn't made again.
struct Randknoten {
  std::vector<const Randpunkt*> punkte;  // in the order of their nodes
  // One number can occur at several places of the plane, as along the seam of a closed surface.
  // Those become separate nodes, hence a multimap.
  std::multimap<int, int> nummern;

  int knoten(const Randpunkt& p, const Schrittnetz& netz) {
    constexpr double gleich = 1e-9;
    const auto [von, bis] = nummern.equal_range(p.nummer);
    for (auto i = von; i != bis; ++i) {
      const Flaechenort &a = punkte[i->second]->uv, &b = p.uv;
      if (std::abs(a[0] - b[0]) <= gleich * netz.schritt[0] && std::abs(a[1] - b[1]) <= gleich * netz.schritt[1])
        return i->second;
    }
    const Flaechenort ort = netz.hin(p.uv);
    const double punkt[] = {ort[0], ort[1], 0};
    if (tetknoten_einbauen(2, 0, punkt) != 0) return -1;
    // Added only once the node is built, so that an index here stays in step with the node
    // numbers. The pointers lead into the loops, which mustn't change from now on.
    punkte.push_back(&p);
    nummern.emplace(p.nummer, static_cast<int>(punkte.size()) - 1);
    return static_cast<int>(punkte.size()) - 1;
  }
};

bool raender_einbauen(const std::vector<Randzug>& ringe, const Schrittnetz& netz, Randknoten& rand) {
  constexpr int rahmenknoten = 4;
  std::vector<std::vector<int>> knoten;
  for (const Randzug& ring : ringe) {
    knoten.emplace_back();
    for (const Randpunkt& p : ring) {
      knoten.back().push_back(rand.knoten(p, netz));
      if (knoten.back().back() < 0) return false;
    }
  }
  // Fronts refer to nodes by number, so all points have to be in first. Index 0 is node 5, after
  // the four of the frame.
  tetfronten_auf_null_setzen();
  for (const std::vector<int>& ring : knoten)
    for (std::size_t i = 0; i < ring.size(); ++i)
      tetfront_schreiben(ring[i] + rahmenknoten + 1, ring[(i + 1) % ring.size()] + rahmenknoten + 1, 0, 0, 0, 0, 0, 0);
  return tetelementraender_einbauen(2) == 0 && zusatztetelemente_loeschen(2) == 0;
}

// One point in the middle of each step that the boundary doesn't run through.
void innere_punkte_einbauen(const std::vector<Randzug>& ringe, const Schrittnetz& netz) {
  const int nx = netz.anzahl[0], ny = netz.anzahl[1];
  // With a single step in one direction, as on a plane or a cylinder, the boundary points suffice.
  if (nx < 2 || ny < 2) return;
  std::vector<char> rand(static_cast<std::size_t>(nx) * ny);
  for (const Randzug& ring : ringe)
    for (std::size_t i = 0; i < ring.size(); ++i) {
      const Flaechenort a = netz.hin(ring[i].uv), b = netz.hin(ring[(i + 1) % ring.size()].uv);
      // Samples lie less than a quarter of a step apart, so that hardly a step the edge crosses
      // goes unmarked.
      const int teile = 1 + static_cast<int>(4 * std::hypot(b[0] - a[0], b[1] - a[1]));
      for (int k = 0; k <= teile; ++k) {
        const double t = static_cast<double>(k) / teile;
        // A point on the far border, at x = nx, belongs to the last step.
        const int x = std::clamp(static_cast<int>((1 - t) * a[0] + t * b[0]), 0, nx - 1);
        const int y = std::clamp(static_cast<int>((1 - t) * a[1] + t * b[1]), 0, ny - 1);
        rand[static_cast<std::size_t>(y) * nx + x] = 1;
      }
    }
  for (int y = 0; y < ny; ++y)
    for (int x = 0; x < nx; ++x) {
      const double punkt[] = {x + 0.5, y + 0.5, 0};
      if (!rand[static_cast<std::size_t>(y) * nx + x]) tetknoten_einbauen(2, 0, punkt);
    }
}

void dreiecke_uebernehmen(const Grundflaeche& f, const Schrittnetz& netz, const Randknoten& rand, Flaechendreiecke& ziel) {
  for (int i = 1; i <= tetknoten_anzahl(); ++i) {
    // The frame nodes are gone by now, so the boundary points come first. They keep their given
    // position instead of one computed from the surface, which lets adjoining faces meet exactly.
    if (i <= static_cast<int>(rand.punkte.size())) {
      ziel.punkte.push_back({rand.punkte[i - 1]->ort, rand.punkte[i - 1]->uv});
      continue;
    }
    int nummer;
    double p[3];
    tetknoten_lesen(i, &nummer, p);
    const Flaechenort uv = netz.zurueck(p[0], p[1]);
    ziel.punkte.push_back({flaechenpunkt_bestimmen(f, uv), uv});
  }
  for (int i = 1; i <= tetelement_anzahl(); ++i) {
    int k[4], nachbar[4];
    tetelement_lesen(i, &k[0], &k[1], &k[2], &k[3]);
    tetelement_nachbar_lesen(i, &nachbar[0], &nachbar[1], &nachbar[2], &nachbar[3]);
    const Vektor &a = ziel.punkte[k[0] - 1].ort, &b = ziel.punkte[k[1] - 1].ort, &c = ziel.punkte[k[2] - 1].ort;
    // Several nodes of the plane can share one position in space, and a triangle between two of
    // them has no area.
    if (a == b || b == c || c == a) continue;  // at a tip
    // An edge without a neighbour lies on the boundary: neighbours 0, 7, 0 give 1 + 4 = 5.
    ziel.dreiecke.push_back({!nachbar[0] + 2 * !nachbar[1] + 4 * !nachbar[2], {k[0], k[1], k[2]}});
  }
}

}  // namespace

void dreiecke_umdrehen(Flaechendreiecke& dreiecke) {
  for (Flaechendreiecke::Dreieck& d : dreiecke.dreiecke) {
    std::swap(d.punkt[1], d.punkt[2]);
    // Swapping corners 2 and 3 exchanges the edges 1-2 and 3-1 while 2-3 stays, so bits 1 and 4
    // change places: 3 becomes 6.
    d.rand = (d.rand & 2) | (d.rand & 1) << 2 | (d.rand & 4) >> 2;
  }
}

bool flaeche_in_dreiecke_zerlegen(const Grundflaeche& f, int sinn, std::vector<Randzug> ringe, Flaechendreiecke* ziel) {
  *ziel = {};
  const Schrittnetz netz = schrittnetz_bestimmen(f, ringe);
  // Works on the function's own copy of the loops, and has to be done before Randknoten points
  // into them.
  schnitte_teilen(f, ringe, [&](const Flaechenort& a, const Flaechenort& b) {
    return static_cast<int>(std::ceil(std::hypot((b[0] - a[0]) / netz.schritt[0], (b[1] - a[1]) / netz.schritt[1]) - 0.01));
  });
  rahmen_anlegen(netz);
  Randknoten rand;
  if (!raender_einbauen(ringe, netz, rand)) return false;
  innere_punkte_einbauen(ringe, netz);
  dreiecke_uebernehmen(f, netz, rand, *ziel);
  if (sinn < 0) dreiecke_umdrehen(*ziel);
  return !ziel->dreiecke.empty();
}

}  // namespace korvex
