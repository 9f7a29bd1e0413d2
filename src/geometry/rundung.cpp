#include "geometry/rundung.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <vector>

namespace korvex {

namespace {

struct Flaechenstelle {
  Vektor ort, normale;
};
Flaechenstelle stelle_bestimmen(const Grundflaeche& f, const Flaechenort& o, const Flaechenort& schritt) {
  const Vektor p = flaechenpunkt_bestimmen(f, o);
  const Vektor u = flaechenpunkt_bestimmen(f, {o[0] + schritt[0], o[1]}) - p;
  const Vektor v = flaechenpunkt_bestimmen(f, {o[0], o[1] + schritt[1]}) - p;
  return {p, normiert(kreuzprodukt(u, v))};
}

// On the shortest way along a line of the surface on which it turns inwards by the angle between two elements. So neither a small
// wave counts, nor a line that bends within a plane.
double engster_radius(const std::vector<Flaechenstelle>& linie, int sinn) {
  constexpr double wendung = std::numbers::pi / 8;
  double engster = HUGE_VAL;
  for (std::size_t anfang = 1; anfang < linie.size(); ++anfang) {
    double weg = 0, summe = 0;
    for (std::size_t i = anfang; i < linie.size() && weg < wendung * engster; ++i) {
      const Vektor schritt = linie[i].ort - linie[i - 1].ort;
      const double l = laenge(schritt);
      if (l > 0) weg += l, summe -= sinn / l * punktprodukt(linie[i].normale - linie[i - 1].normale, schritt);
      if (summe >= wendung) engster = std::min(engster, weg / summe);
    }
  }
  return engster;
}

// Beside its tip a cone has any radius, and none is that of a fillet.
bool hat_spitze(const Grundflaeche& f, const Flaechenort& von, const Flaechenort& bis) {
  const double u = (von[0] + bis[0]) / 2, v = (von[1] + bis[1]) / 2;
  return std::ranges::any_of(std::array<Flaechenort, 4>{{{u, von[1]}, {u, bis[1]}, {von[0], v}, {bis[0], v}}},
                             [&](const Flaechenort& o) { return unbestimmter_parameter(f, o) >= 0; });
}

double gemessener_radius(const Grundflaeche& f, int sinn, const Flaechenort& von, const Flaechenort& bis) {
  constexpr int teile = 24;
  constexpr double abstand = 1e-4;
  if (hat_spitze(f, von, bis)) return 0;
  const Flaechenort weite = {bis[0] - von[0], bis[1] - von[1]};
  double engster = HUGE_VAL;
  for (int c = 0; c < 2; ++c)
    for (const double quer : {1. / 3, 2. / 3}) {
      std::vector<Flaechenstelle> linie;
      for (int i = 0; i < teile; ++i) {
        Flaechenort o;
        o[c] = von[c] + (i + 0.5) / teile * weite[c], o[1 - c] = von[1 - c] + quer * weite[1 - c];
        linie.push_back(stelle_bestimmen(f, o, {abstand * weite[0], abstand * weite[1]}));
      }
      for (const int s : {1, -1})
        if (sinn != -s) engster = std::min(engster, engster_radius(linie, s));
    }
  return engster < HUGE_VAL ? engster : 0;
}

}  // namespace

double hohlradius_bestimmen(const Grundflaeche& f, int sinn, const Flaechenort& von, const Flaechenort& bis) {
  switch (f.typ) {
    case EBENE:
    case KEGEL: return 0;
    case ZYLINDER:
    case KUGEL: return sinn > 0 ? 0 : f.radius[0];
    case TORUS: return sinn > 0 ? 0 : f.radius[1];
    default: return gemessener_radius(f, sinn, von, bis);
  }
}

}  // namespace korvex
