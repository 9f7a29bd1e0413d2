#include "contactforces/drehlager.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <memory>
#include <utility>
#include <vector>

#include "contactforces/beruehrung.h"
#include "contactforces/iterationsgruppen.h"
#include "contactforces/wertevektor.h"
#include "mesh/seiten.h"
#include "model/arbeitsfelder.h"
#include "model/einstellungen.h"
#include "model/knoten.h"
#include "model/laufzustand.h"
#include "model/matrizen.h"
#include "model/randbedingung.h"

namespace korvex {

// A turn that opens and closes no gap between two bodies, and the nodes of each that lie about its axis.
struct Drehlager {
  int satz;
  Vektor achse, mitte, versatz;  // a point moves by achse x (point - mitte) + versatz
  double anteil;                 // less than 1 where the gaps change a little, or the one holds the other on one side alone
  std::array<std::vector<int>, 2> knoten = {};

  Vektor weg(const Vektor& ort) const { return kreuzprodukt(achse, ort - mitte) + versatz; }
};
struct Drehlagerliste : std::vector<Drehlager> {};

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

// Where two bodies may touch, as they were drawn.
struct Stelle {
  Vektor fuss, normale;
  double luft, gewicht;
};

// What is far from touching says little about how they fit.
void stellen_gewichten(std::vector<Stelle>& stellen) {
  constexpr double nah = 0.02;  // of all that they reach over
  Kasten kasten;
  for (const Stelle& s : stellen) kasten.aufnehmen(s.fuss);
  double summe = 0;
  for (Stelle& s : stellen) s.gewicht = 1 / (1 + std::pow(s.luft / (nah * kasten.diagonale()), 4)), summe += s.gewicht;
  for (Stelle& s : stellen) s.gewicht /= summe;
}

// About which axes does one body turn and open no gap? A turn about a through the middle of all places p, whose normals are n, is
// followed by the way v that opens them least:
//
//   sum of (n · (a x p + v))²  is least for  v = - (sum of n n')⁻¹ (sum of n (p x n)') a
//
// What is left of the sum is a' S a, and the axes are those of S. A pin has one, a ball three, and a key none. A plate on a plate
// turns, too, but its forces lie along the axis. A body that lies in a half shell may leave it.
std::vector<Drehlager> drehungen_bestimmen(int satz, const std::vector<Stelle>& stellen) {
  constexpr double gefuehrt = 0.02, gleitet = 0.03, klemmt = 0.06;  // parts of the way
  constexpr double umschlossen = 0.55, offen = 0.64;                // a half shell has 0.64
  constexpr double eben = 0.1;
  Vektor mitte{0, 0, 0};
  for (const Stelle& s : stellen) mitte = mitte + s.gewicht * s.fuss;
  Matrix nn, np, pp;
  for (const Stelle& s : stellen) {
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
  std::vector<Drehlager> lager;
  for (const auto& [wert, achse] : eigenrichtungen(pp)) {
    const Vektor versatz = nachgeben(achse);
    Drehlager d{satz, achse, mitte, versatz - punktprodukt(versatz, achse) * achse, 1};  // it turns, and is no screw
    double quer = 0, weit = 0, radial = 0;
    Vektor summe{0, 0, 0};
    for (const Stelle& s : stellen) {
      const Vektor weg = d.weg(s.fuss), n = s.normale - punktprodukt(s.normale, achse) * achse;
      quer += s.gewicht * std::pow(punktprodukt(weg, s.normale), 2), weit += s.gewicht * punktprodukt(weg, weg);
      radial += s.gewicht * laenge(n), summe = summe + s.gewicht * n;
    }
    if (!(weit > 0) || radial < eben) continue;
    d.anteil = abnehmend(std::sqrt(quer / weit), gleitet, klemmt) * abnehmend(laenge(summe) / radial, umschlossen, offen);
    if (d.anteil > 0) lager.push_back(std::move(d));
  }
  return lager;
}

// As far from the axis as the places where they hold each other.
double halbmesser(const Drehlager& d, const std::vector<Stelle>& stellen) {
  constexpr double quer = 0.5, gleitet = 0.1;
  double r = 0, hoechstes = 0;
  for (const Stelle& s : stellen) hoechstes = std::max(hoechstes, s.gewicht);
  for (const Stelle& s : stellen) {
    const Vektor weg = d.weg(s.fuss);
    if (s.gewicht > hoechstes / 2 && std::abs(punktprodukt(s.normale, d.achse)) < quer &&
        std::abs(punktprodukt(weg, s.normale)) < gleitet * laenge(weg))
      r = std::max({r, laenge(weg), laenge(d.weg(s.fuss + s.luft * s.normale))});  // a pin with play is the smaller one
  }
  return r;
}

// By how much these nodes have turned with `d`.
double drehung_messen(const Drehlager& d, const std::vector<int>& knoten) {
  Vektor u{0, 0, 0}, f{0, 0, 0};
  double uf = 0, ff = 0;
  for (const int k : knoten) {
    const Vektor weg = d.weg(knotenort(k)), v = verschiebung(k);
    u = u + v, f = f + weg, uf += punktprodukt(v, weg), ff += punktprodukt(weg, weg);
  }
  const double n = static_cast<double>(knoten.size());
  const double quadrate = ff - punktprodukt(f, f) / n;
  return quadrate > 0 ? (uf - punktprodukt(u, f) / n) / quadrate : 0;
}

}  // namespace

void drehlager_finden() {
  constexpr double rand = 1.02;
  constexpr std::size_t wenige = 6;  // they hold six motions
  auto& lager = laufzustand.kontakt.drehlager;
  if (lager || !stationaer() || geometrisch_nichtlinear()) return;
  lager = std::make_shared<Drehlagerliste>();
  const std::vector<int> koerper = elementkoerper_bestimmen();
  std::map<std::array<int, 3>, std::vector<Stelle>> paare;  // by condition and bodies
  for (const Kontaktstelle& s : laufzustand.kontakt.stellen) {
    const int slave = slave_lesen(s), feiner = kontakt_des_randes(s.satz),
              flaeche = randbedingungen_lesen(s.satz)[std::abs(s.flaeche)];
    const auto [a, b] = std::minmax({koerper[slave], koerper[seite_lesen(flaeche).knoten[1]]});
    const Vektor n = schub(s);
    paare[{feiner ? feiner : s.satz, a, b}].push_back({knotenort(slave) - s.abstand * n, n, s.abstand, 1});
  }
  for (auto& [wo, stellen] : paare) {
    if (stellen.size() < wenige) continue;
    stellen_gewichten(stellen);
    for (Drehlager& d : drehungen_bestimmen(wo[0], stellen)) {
      const double weite = rand * halbmesser(d, stellen);
      for (int k = 1; k <= knoten_anzahl(); ++k)
        for (int i = 0; i < 2; ++i)
          if (koerper[k] == wo[i + 1] && strukturknoten(k) && laenge(d.weg(knotenort(k))) <= weite) d.knoten[i].push_back(k);
      lager->push_back(std::move(d));
    }
  }
}

void ungedreht_suchen(int satz, const std::function<void()>& suchen) {
  const int feiner = kontakt_des_randes(satz);
  std::map<int, Vektor> gemerkt;
  if (laufzustand.kontakt.drehlager)
    for (const Drehlager& d : *laufzustand.kontakt.drehlager)
      for (const std::vector<int>& knoten : d.knoten) {
        if (d.satz != (feiner ? feiner : satz)) continue;
        const double zurueck = d.anteil * drehung_messen(d, knoten);
        if (zurueck == 0) continue;
        for (const int k : knoten) {
          const Vektor jetzt = vektor(knotenverschiebungen(k));
          gemerkt.emplace(k, jetzt);
          ablegen(jetzt - zurueck * d.weg(knotenort(k)), knotenverschiebungen(k));
        }
      }
  suchen();
  for (const auto& [k, weg] : gemerkt) ablegen(weg, knotenverschiebungen(k));
}

}  // namespace korvex
