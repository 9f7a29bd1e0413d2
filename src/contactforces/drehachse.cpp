#include "contactforces/drehachse.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <utility>

#include "contactforces/wertevektor.h"
#include "model/matrizen.h"

namespace korvex {

namespace {

struct Matrix {
  double m[9] = {};

  void dazu(double faktor, const Vektor& a, const Vektor& b) {
    const double u[] = {a.x, a.y, a.z}, v[] = {b.x, b.y, b.z};
    for (int i = 0; i < 9; ++i) m[i] += faktor * u[i / 3] * v[i % 3];
  }
  Vektor mal(const Vektor& v) const {
    return {m[0] * v.x + m[1] * v.y + m[2] * v.z, m[3] * v.x + m[4] * v.y + m[5] * v.z, m[6] * v.x + m[7] * v.y + m[8] * v.z};
  }
  Vektor transponiert_mal(const Vektor& v) const {
    return {m[0] * v.x + m[3] * v.y + m[6] * v.z, m[1] * v.x + m[4] * v.y + m[7] * v.z, m[2] * v.x + m[5] * v.y + m[8] * v.z};
  }
};
struct Eigenrichtung {
  double wert;
  Vektor richtung;
};
std::array<Eigenrichtung, 3> eigenrichtungen(Matrix a) {
  double v[9];
  jacobiverfahren(3, 0, a.m, v);
  std::array<Eigenrichtung, 3> ergebnis;
  for (int i = 0; i < 3; ++i) ergebnis[i] = {a.m[4 * i], normiert({v[i], v[3 + i], v[6 + i]})};
  return ergebnis;
}

// What is far from touching says little about how they fit.
void stellen_gewichten(std::vector<Drehstelle>& stellen) {
  constexpr double nah = 0.02;  // of all that they reach over
  Kasten kasten;
  for (const Drehstelle& s : stellen) kasten.aufnehmen(s.fuss);
  double summe = 0;
  for (Drehstelle& s : stellen) s.gewicht = 1 / (1 + std::pow(s.luft / (nah * kasten.diagonale()), 4)), summe += s.gewicht;
  for (Drehstelle& s : stellen) s.gewicht /= summe;
}

void halt_suchen(Drehung& d, const std::vector<Drehstelle>& stellen) {
  constexpr double quer = 0.5, gleitet = 0.1;
  const double hoechstes = std::ranges::max(stellen, {}, &Drehstelle::gewicht).gewicht;
  for (int i = 0; i < std::ssize(stellen); ++i) {
    const Drehstelle& s = stellen[i];
    const Vektor weg = d.weg(s.fuss);
    if (s.gewicht <= hoechstes / 2 || std::abs(punktprodukt(s.normale, d.richtung)) >= quer ||
        std::abs(punktprodukt(weg, s.normale)) >= gleitet * laenge(weg))
      continue;
    d.stellen.push_back(i);
    d.halbmesser =
        std::max({d.halbmesser, laenge(weg), laenge(d.weg(s.fuss + s.luft * s.normale))});  // a pin with play is the smaller one
  }
}

// What comes nearest to all equations: a row times x is the value.
constexpr int unbekannte = 6;
using Zeile = std::array<double, unbekannte>;
struct Ausgleich {
  std::array<double, unbekannte* unbekannte> gleichungen = {};
  Zeile rechts = {};
  double quadrate = 0;
  int anzahl = 0;

  void dazu(const Zeile& zeile, double wert) {
    for (int i = 0; i < unbekannte; ++i) {
      rechts[i] += zeile[i] * wert;
      for (int k = 0; k < unbekannte; ++k) gleichungen[unbekannte * i + k] += zeile[i] * zeile[k];
    }
    quadrate += wert * wert, ++anzahl;
  }
  bool loesen(Zeile& x) const {
    constexpr double unbestimmt = 1e-9;  // what no row tells is 0
    auto faktor = gleichungen;
    for (int i = 0; i < unbekannte; ++i) faktor[(unbekannte + 1) * i] += unbestimmt * anzahl;
    x = rechts;
    if (!cholesky_zerlegen(unbekannte, faktor.data())) return false;
    cholesky_einsetzen(unbekannte, faktor.data(), x.data());
    return true;
  }
  double abweichung(const Zeile& x) const {  // of one equation
    double summe = quadrate;
    for (int i = 0; i < unbekannte; ++i) {
      summe -= 2 * x[i] * rechts[i];
      for (int k = 0; k < unbekannte; ++k) summe += x[i] * gleichungen[unbekannte * i + k] * x[k];
    }
    return std::sqrt(std::max(summe, 0.) / anzahl);
  }
};

}  // namespace

// A turn about a through the middle of all places p, whose normals are n, is followed by the way v that opens them least:
//
//   sum of (n · (a x p + v))²  is least for  v = - (sum of n n')⁻¹ (sum of n (p x n)') a
//
// What is left of the sum is a' S a, and the axes are those of S. A plate on a plate turns, too, but its forces lie along the
// axis. A pin that tilts in a sheet moves across them. A body that lies in a half shell may leave it.
std::vector<Drehung> drehungen_bestimmen(std::vector<Drehstelle> stellen) {
  constexpr double gefuehrt = 0.02, gleitet = 0.03, klemmt = 0.06;  // parts of the way
  constexpr double umschlossen = 0.55, offen = 0.64;                // a half shell has 0.64
  constexpr double eben = 0.1;
  stellen_gewichten(stellen);
  Vektor mitte{0, 0, 0};
  for (const Drehstelle& s : stellen) mitte = mitte + s.gewicht * s.fuss;
  Matrix nn, np, pp;
  for (const Drehstelle& s : stellen) {
    const Vektor hebel = kreuzprodukt(s.fuss - mitte, s.normale);
    nn.dazu(s.gewicht, s.normale, s.normale), np.dazu(s.gewicht, s.normale, hebel), pp.dazu(s.gewicht, hebel, hebel);
  }
  const std::array<Eigenrichtung, 3> halt = eigenrichtungen(nn);
  const auto nachgeben = [&](const Vektor& achse) {
    const Vektor schub = np.mal(achse);
    Vektor v{0, 0, 0};
    for (const auto& [wert, richtung] : halt)
      if (wert > gefuehrt) v = v - punktprodukt(richtung, schub) / wert * richtung;
    return v;
  };
  for (const Vektor& achse : modellachsen) {
    const Vektor v = np.transponiert_mal(nachgeben(achse));
    pp.dazu(1, v, achse);
  }
  std::vector<Drehung> drehungen;
  for (const auto& [wert, achse] : eigenrichtungen(pp)) {
    Drehung d{
        {achse, mitte + kreuzprodukt(achse, nachgeben(achse))}};  // without the way along the axis: it turns, and is no screw
    double quer = 0, weit = 0, ganz = 0, radial = 0;
    Vektor summe{0, 0, 0};
    for (const Drehstelle& s : stellen) {
      const Vektor weg = d.weg(s.fuss), n = s.normale - punktprodukt(s.normale, achse) * achse;
      quer += s.gewicht * std::pow(punktprodukt(weg, s.normale), 2), ganz += s.gewicht * punktprodukt(weg, weg);
      for (const auto& [wert, richtung] : halt)
        if (wert > gefuehrt) weit += s.gewicht * std::pow(punktprodukt(weg, richtung), 2);
      radial += s.gewicht * laenge(n), summe = summe + s.gewicht * n;
    }
    if (weit <= eben * eben * ganz || radial < eben) continue;
    d.anteil = abnehmend(std::sqrt(quer / weit), gleitet, klemmt) * abnehmend(laenge(summe) / radial, umschlossen, offen);
    if (d.anteil > 0) halt_suchen(d, stellen), drehungen.push_back(std::move(d));
  }
  std::ranges::sort(drehungen, std::greater{}, &Drehung::anteil);
  return drehungen;
}

// The normals of uneven meshes tell the axis roughly, and a support that a pin has on its own axis would hold it there. Its
// corners lie on the surface that was drawn: their distance from the axis changes along it alone.
//
//   r = r0 + r1 z + e · (shift + z tilt)          e: from the axis to the corner, of a ball from its middle
//
// Where they don't lie on such a surface, a flat or an eccentric step holds the part, however few places it has.
Drehachse achse_nachmessen(Drehung& d, std::span<const Vektor> ecken, bool kugel) {
  constexpr int runden = 4;
  constexpr double rund = 1e-3, unrund = 3e-3, nah = 0.25;
  Drehachse achse = d;
  double abweichung = 1;
  for (int runde = 0; runde < runden; ++runde) {
    const Vektor a = achse.richtung, u = normiert(kreuzprodukt(a, std::abs(a.x) < 0.5 ? modellachsen[0] : modellachsen[1])),
                 v = kreuzprodukt(a, u);
    Ausgleich ausgleich;
    for (const Vektor& ort : ecken) {
      const Vektor h = 1 / d.halbmesser * (ort - achse.mitte);
      const double z = punktprodukt(h, a), r = laenge(kugel ? h : h - z * a), eu = punktprodukt(h, u) / r,
                   ev = punktprodukt(h, v) / r;
      ausgleich.dazu(kugel ? Zeile{1, eu, ev, z / r} : Zeile{1, eu, ev, z, z * eu, z * ev}, r);
    }
    Zeile x;
    if (!ausgleich.loesen(x)) return d;
    abweichung = ausgleich.abweichung(x);
    achse.mitte = achse.mitte + d.halbmesser * (x[1] * u + x[2] * v + (kugel ? x[3] : 0) * a);
    achse.richtung = normiert(a + x[4] * u + x[5] * v);
  }
  d.anteil *= abnehmend(abweichung, rund, unrund);
  const auto kaum_bewegt = [&](const Vektor& ort) { return laenge(achse.weg(ort) - d.weg(ort)) < nah * d.halbmesser; };
  return abweichung < rund && std::ranges::all_of(ecken, kaum_bewegt) ? achse : static_cast<const Drehachse&>(d);
}

}  // namespace korvex
