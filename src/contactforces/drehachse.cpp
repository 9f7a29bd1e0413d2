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
  constexpr double quer = 0.5;
  const double hoechstes = std::ranges::max(stellen, {}, &Drehstelle::gewicht).gewicht;
  for (int i = 0; i < std::ssize(stellen); ++i) {
    const Drehstelle& s = stellen[i];
    const Vektor weg = d.weg(s.fuss);
    if (s.gewicht <= hoechstes / 2 || std::abs(punktprodukt(s.normale, d.richtung)) >= quer) continue;
    d.stellen.push_back(i);
    d.halbmesser =
        std::max({d.halbmesser, laenge(weg), laenge(d.weg(s.fuss + s.luft * s.normale))});  // a pin with play is the smaller one
  }
}

// Shift and tilt of an axis, and the value of a row.
constexpr int unbekannte = 4;
using Zeile = std::array<double, unbekannte + 1>;

// One of the radii of a seat: what its rows have in common with it, with the next one, and with the axis.
struct Radius {
  double eigenes = 0, naechstes = 0;
  Zeile achse = {};
};

// Each node wants a shift and tilt, and two radii. A radius meets its neighbours alone, so they are solved one after the other,
// and what stays is small.
struct Ausgleich {
  std::array<Zeile, unbekannte + 1> gleichungen = {};
  int anzahl = 0;  // of the rows, without those that the unknowns take

  void dazu(double faktor, const Zeile& zeile) {
    for (int i = 0; i <= unbekannte; ++i)
      for (int k = 0; k <= unbekannte; ++k) gleichungen[i][k] += faktor * zeile[i] * zeile[k];
  }

  // Its nodes, by height. The radii stand a tenth apart, and farther where nodes are few: a ring that has two of its own, and is
  // seen a little askew, would pass for a steep cone, however far aside it lies.
  void sitz_aufnehmen(const std::vector<std::pair<double, Zeile>>& knoten) {
    constexpr double zehntel = 0.1;
    constexpr std::size_t wenige = 8;
    const std::size_t n = knoten.size();
    std::vector<Radius> radien(1);
    for (std::size_t von = 0, bis = 0; von < n; von = bis) {
      const double unten = knoten[von].first;
      for (bis = std::min(n, von + wenige); bis < n && knoten[bis].first - unten < zehntel;) ++bis;
      if (n - bis < wenige || knoten.back().first - knoten[bis].first < zehntel) bis = n;
      const double hoch = knoten[std::min(bis, n - 1)].first - unten;
      Radius &oberer = radien.emplace_back(), &unterer = radien.end()[-2];
      for (std::size_t i = von; i < bis; ++i) {
        const auto& [z, zeile] = knoten[i];
        const double oben = hoch < zehntel ? 0 : (z - unten) / hoch;
        unterer.eigenes += (1 - oben) * (1 - oben), unterer.naechstes += oben * (1 - oben), oberer.eigenes += oben * oben;
        for (int k = 0; k <= unbekannte; ++k) unterer.achse[k] += (1 - oben) * zeile[k], oberer.achse[k] += oben * zeile[k];
        dazu(1, zeile), ++anzahl;
      }
    }
    for (std::size_t i = 0; i < radien.size() && radien[i].eigenes > 0; ++i) {
      const Radius& r = radien[i];
      dazu(-1 / r.eigenes, r.achse), --anzahl;
      if (i + 1 == radien.size()) break;
      radien[i + 1].eigenes -= r.naechstes * r.naechstes / r.eigenes;
      for (int k = 0; k <= unbekannte; ++k) radien[i + 1].achse[k] -= r.naechstes / r.eigenes * r.achse[k];
    }
  }

  double loesen(std::array<double, unbekannte>& x) const {  // by how much a row is missed
    constexpr double unbestimmt = 1e-5;                     // a single ring tells no tilt
    const int freie = std::max(anzahl - unbekannte, 1);
    std::array<double, unbekannte * unbekannte> faktor;
    for (int i = 0; i < unbekannte; ++i) {
      x[i] = gleichungen[i][unbekannte];
      for (int k = 0; k < unbekannte; ++k) faktor[unbekannte * i + k] = gleichungen[i][k] + (i == k) * unbestimmt * freie;
    }
    cholesky_zerlegen(unbekannte, faktor.data());
    cholesky_einsetzen(unbekannte, faktor.data(), x.data());
    double quadrate = gleichungen[unbekannte][unbekannte];
    for (int i = 0; i < unbekannte; ++i) quadrate -= x[i] * gleichungen[i][unbekannte];
    return std::sqrt(std::max(quadrate, 0.) / freie);
  }
};

// By how much nodes miss the surface that was drawn, since their coordinates were written with few decimals: a pin of 3 mm has
// 0.01 of them.
double gerundet_um(std::span<const Sitz> sitze, double halbmesser) {
  constexpr double grob = 0.02, fein = 1e-4, genau = 0.02;
  const auto vielfaches = [](double x, double stelle) { return std::abs(x / stelle - std::round(x / stelle)) < genau; };
  for (double stelle = std::pow(10, std::floor(std::log10(grob * halbmesser))); stelle > fein * halbmesser; stelle /= 10)
    if (std::ranges::all_of(sitze, [&](const Sitz& sitz) {
          return std::ranges::all_of(sitz, [&](const Vektor& ort) {
            return vielfaches(ort.x, stelle) && vielfaches(ort.y, stelle) && vielfaches(ort.z, stelle);
          });
        }))
      return stelle / std::sqrt(12);
  return 0;
}

// Nodes on two lines along an axis lie on a circle about it, whatever the part is: the edge of a wedge isn't round yet.
bool ringsum(std::span<const Sitz> sitze, const Drehachse& achse) {
  constexpr std::size_t viele = 3;
  constexpr double anders = 0.1;
  std::vector<Vektor> richtungen;
  for (const Sitz& sitz : sitze)
    for (const Vektor& ort : sitz) {
      const Vektor r = normiert(achse.weg(ort));
      if (std::ranges::none_of(richtungen, [&](const Vektor& s) { return laenge(r - s) < anders; })) richtungen.push_back(r);
      if (richtungen.size() == viele) return true;
    }
  return false;
}

// A turn about a through the middle of all places p, whose normals are n, is followed by the way v that opens them least:
//
//   sum of (n · (a x p + v))²  is least for  v = - (sum of n n')⁻¹ (sum of n (p x n)') a
//
// What is left of the sum is a' S a, and the axes are those of S. A plate on a plate turns, too, but its forces lie along the
// axis. A pin that tilts in a sheet moves across them.
std::vector<Drehung> drehungen_suchen(std::vector<Drehstelle> stellen) {
  constexpr double gefuehrt = 0.02, klemmt = 0.3;  // parts of the way; a hexagon opens by half of it
  constexpr double eben = 0.1, kugel = 0.12;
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
    double quer = 0, weit = 0, ganz = 0;
    for (const Drehstelle& s : stellen) {
      const Vektor weg = d.weg(s.fuss);
      quer += s.gewicht * std::pow(punktprodukt(weg, s.normale), 2), ganz += s.gewicht * punktprodukt(weg, weg);
      for (const auto& [wert, richtung] : halt)
        if (wert > gefuehrt) weit += s.gewicht * std::pow(punktprodukt(weg, richtung), 2);
    }
    if (weit <= eben * eben * ganz) continue;
    d.klafft = std::sqrt(quer / weit);
    if (d.klafft < klemmt) drehungen.push_back(std::move(d));
  }
  std::ranges::sort(drehungen, {}, &Drehung::klafft);
  while (drehungen.size() > 1 && drehungen.back().klafft >= kugel) drehungen.pop_back();  // a short cone tilts a little, too
  for (Drehung& d : drehungen) halt_suchen(d, stellen);
  return drehungen;
}

}  // namespace

// A bolt with play touches with its head alone, and that lies on its plate as a block would. Its shaft holds it: the places that
// push across the nearest one.
std::vector<Drehung> drehungen_bestimmen(const std::vector<Drehstelle>& stellen) {
  constexpr double quer = 0.5;
  std::vector<Drehung> drehungen = drehungen_suchen(stellen);
  if (std::ranges::any_of(drehungen, [](const Drehung& d) { return !d.stellen.empty(); })) return drehungen;
  const Vektor kopf = std::ranges::min(stellen, {}, &Drehstelle::luft).normale;
  std::vector<Drehstelle> schaft;
  std::vector<int> dort;
  for (int i = 0; i < std::ssize(stellen); ++i)
    if (std::abs(punktprodukt(stellen[i].normale, kopf)) < quer) schaft.push_back(stellen[i]), dort.push_back(i);
  if (schaft.empty()) return {};
  drehungen = drehungen_suchen(std::move(schaft));
  for (Drehung& d : drehungen)
    for (int& s : d.stellen) s = dort[s];
  return drehungen;
}

// The normals of uneven meshes tell the axis roughly, and a support that a pin has on its own axis would hold it there. Its
// nodes lie on the surface that was drawn: their distance from the axis changes along it alone.
//
//   r = r(z) + e · (shift + z tilt)          e: from the axis to the node, of a ball from its middle
//
// Along the axis r may do anything, and in each seat something else. Where the nodes don't lie on such a surface, a flat or an
// eccentric step holds the part, however few places it has.
Drehachse achse_nachmessen(Drehung& d, std::span<const Sitz> sitze, bool kugel) {
  constexpr int runden = 4;
  constexpr double rund = 1e-3, unrund = 3e-3, spitze = 0.05;  // that of a cone lies on the axis, in no direction from it
  Drehachse achse = d;
  double abweichung = 1;
  for (int runde = 0; runde < runden; ++runde) {
    const Vektor a = achse.richtung, u = normiert(kreuzprodukt(a, std::abs(a.x) < 0.5 ? modellachsen[0] : modellachsen[1])),
                 v = kreuzprodukt(a, u);
    Ausgleich ausgleich;
    for (const Sitz& sitz : sitze) {
      std::vector<std::pair<double, Zeile>> knoten;
      for (const Vektor& ort : sitz) {
        const Vektor h = 1 / d.halbmesser * (ort - achse.mitte);
        const double z = punktprodukt(h, a), r = laenge(kugel ? h : h - z * a), eu = punktprodukt(h, u) / r,
                     ev = punktprodukt(h, v) / r;
        if (r > spitze)
          knoten.emplace_back(kugel ? 0 : z, kugel ? Zeile{eu, ev, z / r, 0, r - 1} : Zeile{eu, ev, z * eu, z * ev, r - 1});
      }
      std::ranges::sort(knoten);
      ausgleich.sitz_aufnehmen(knoten);
    }
    std::array<double, unbekannte> x;
    abweichung = ausgleich.loesen(x);
    achse.mitte = achse.mitte + d.halbmesser * (x[0] * u + x[1] * v + (kugel ? x[2] : 0) * a);
    if (!kugel) achse.richtung = normiert(a + x[2] * u + x[3] * v);
  }
  const double gerundet = gerundet_um(sitze, d.halbmesser) / d.halbmesser;
  abweichung = std::sqrt(std::max(abweichung * abweichung - gerundet * gerundet, 0.));
  d.anteil *= ringsum(sitze, achse) ? abnehmend(abweichung, rund, unrund) : 0;
  return achse;
}

}  // namespace korvex
