#include "geometry/innenschicht.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <unordered_map>

namespace korvex {

namespace {

struct Raumzellen {
  double breite;
  std::unordered_map<std::int64_t, std::vector<Vektor>> punkte = {};

  std::int64_t ort(double x) const { return static_cast<std::int64_t>(std::floor(x / breite)); }
  static std::int64_t schluessel(std::int64_t x, std::int64_t y, std::int64_t z) { return (x << 42) + (y << 21) + z; }

  void eintragen(const Vektor& p) { punkte[schluessel(ort(p.x), ort(p.y), ort(p.z))].push_back(p); }
  bool ist_nahe(const Vektor& p, double abstand) const {
    const auto hat_nahen = [&](const auto& zelle) {
      return std::ranges::any_of(zelle.second, [&](const Vektor& q) { return laenge(p - q) < abstand; });
    };
    if (std::pow(2 * abstand / breite, 3) > punkte.size()) return std::ranges::any_of(punkte, hat_nahen);
    for (std::int64_t x = ort(p.x - abstand); x <= ort(p.x + abstand); ++x)
      for (std::int64_t y = ort(p.y - abstand); y <= ort(p.y + abstand); ++y)
        for (std::int64_t z = ort(p.z - abstand); z <= ort(p.z + abstand); ++z)
          if (const auto zelle = punkte.find(schluessel(x, y, z)); zelle != punkte.end() && hat_nahen(*zelle)) return true;
    return false;
  }
};

}  // namespace

std::vector<Vektor> innenschicht(const Tetraederhuelle& huelle, const std::vector<int>& runde) {
  constexpr double tiefe = 0.8, von_aussen = 0.7, untereinander = 0.8;  // in edges of the surface there
  // Along a fillet the triangles are long and narrow. Points as deep as they are long would leave large elements below it, and
  // its stresses too small: there an edge counts no more than this, in widths.
  constexpr double breit = 2;
  struct Umgebung {
    Vektor normale = {0, 0, 0};
    double kanten = 0, kuerzeste = HUGE_VAL;
    int anzahl = 0;
  };
  std::vector<Umgebung> umgebung(huelle.punkte.size() + 1);
  double kanten = 0;
  for (const auto& [a, b, c] : huelle.dreiecke) {
    const Vektor &p = huelle.punkte[a - 1], &q = huelle.punkte[b - 1], &r = huelle.punkte[c - 1];
    const Vektor normale = kreuzprodukt(q - p, r - p);
    const double umfang = laenge(q - p) + laenge(r - q) + laenge(p - r);
    const double kuerzeste = std::min({laenge(q - p), laenge(r - q), laenge(p - r)});
    for (const int k : {a, b, c}) {
      Umgebung& u = umgebung[k];
      u.normale = u.normale + normale, u.kanten += umfang / 3, ++u.anzahl;
      u.kuerzeste = std::min(u.kuerzeste, kuerzeste);
    }
    kanten += umfang / 3;
  }
  const double mittlere_kante = kanten / huelle.dreiecke.size();
  Raumzellen aussen = {mittlere_kante}, innen = {mittlere_kante};
  for (const Vektor& p : huelle.punkte) aussen.eintragen(p);
  // Far from all corners a point may still lie close under the other side of a wall, and would fill it with small elements.
  for (const auto& [a, b, c] : huelle.dreiecke) {
    const Vektor &p = huelle.punkte[a - 1], &q = huelle.punkte[b - 1], &r = huelle.punkte[c - 1];
    for (const Vektor& mitte : {1. / 3 * (p + q + r), 0.5 * (p + q), 0.5 * (q + r), 0.5 * (r + p)}) aussen.eintragen(mitte);
  }
  std::vector<Vektor> schicht;
  for (const int k : runde) {
    const Umgebung& u = umgebung[k];
    const double kante = std::min(u.kanten / u.anzahl, breit * u.kuerzeste);
    const Vektor p = huelle.punkte[k - 1] - tiefe * kante * normiert(u.normale);
    if (aussen.ist_nahe(p, von_aussen * kante) || innen.ist_nahe(p, untereinander * kante)) continue;
    innen.eintragen(p), schicht.push_back(p);
  }
  return schicht;
}

}  // namespace korvex
