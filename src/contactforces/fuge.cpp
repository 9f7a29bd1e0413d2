#include "contactforces/fuge.h"

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <utility>

#include "model/protokoll.h"

namespace korvex {

namespace {

// More places may touch than the bodies have ways to give way: a node between two corners does so besides both. Rounding of the
// gaps would then decide the forces, beyond any bound, and with them who touches. So each place gives way a little by itself.
double weg_durch_weiches(const Fuge& f, std::size_t i, double kraft) {
  constexpr double anteil = 1e-5;  // of what it gives way by where nothing else does
  return anteil * f.eigene[i] * kraft;
}

Werte oeffnung_unter_kraft(const Fuge& f, const Werte& kraft, const Nachgeben& koerper) {
  Werte oeffnung = koerper.oeffnung(kraft);
  for (std::size_t i = 0; i < oeffnung.size(); ++i) oeffnung[i] += weg_durch_weiches(f, i, kraft[i]);
  return oeffnung;
}

// Gives back what the places gave way by themselves since the forces were `erhalten`: the most that is open again then of those
// that touch.
double weiches_zurueckgeben(Fuge& f, Werte& erhalten) {
  double offen = 0;
  for (std::size_t i = 0; i < f.luft.size(); ++i) {
    const double weg = weg_durch_weiches(f, i, f.kraft[i] - erhalten[i]);
    f.luft[i] -= weg;
    if (f.zu[i]) offen = std::max(offen, std::abs(weg));
  }
  erhalten = f.kraft;
  return offen;
}

void kraft_aendern(Fuge& f, const Werte& kraft, double faktor, const Werte& oeffnung) {
  addieren(f.kraft, faktor, kraft);
  addieren(f.luft, faktor, oeffnung);
}

// Conjugate gradients: the forces of closed places change until they have no gap. One solve a step, for ten places as for
// a hundred thousand, or a product with C.
void zudruecken(Fuge& f, double genau, const Nachgeben& koerper) {
  constexpr int hoechstens = 1000;
  constexpr double nichts = 1e-13;
  const auto ueberstand = [&] {
    Werte r(f.luft.size());
    for (std::size_t i = 0; i < r.size(); ++i) r[i] = f.zu[i] ? -f.luft[i] : 0;
    return r;
  };
  Werte r = ueberstand(), p;
  double quadrat = 0, groesste = 0;
  for (int i = 0; i < hoechstens && groesster_betrag(r) > genau; ++i) {
    const bool von_vorn = koerper.zerlegen(f.zu) || i == 0;
    Werte z = koerper.schaetzen(r);
    const double vorher = std::exchange(quadrat, produkt(r, z));
    p = von_vorn ? std::move(z) : summe(std::move(z), quadrat / vorher, p);
    const Werte oeffnung = oeffnung_unter_kraft(f, p, koerper);
    const double arbeit = produkt(p, oeffnung), nachgiebigkeit = arbeit / produkt(p, p);
    groesste = std::max(groesste, nachgiebigkeit);
    if (!(nachgiebigkeit > nichts * groesste)) break;  // a rigid part touches in more places than it has ways to move
    kraft_aendern(f, p, quadrat / arbeit, oeffnung);
    r = ueberstand();
  }
}

// Closed places that pull, and open ones that get through.
std::vector<std::size_t> falsche_stellen(const Fuge& f, double genau) {
  const double zug = -1e-8 * groesster_betrag(f.kraft);
  std::vector<std::size_t> falsch;
  for (std::size_t i = 0; i < f.zu.size(); ++i)
    if (f.zu[i] ? f.kraft[i] < zug : f.luft[i] < -genau) falsch.push_back(i);
  return falsch;
}

// They change sides, and whoever opens loses its force.
void seiten_wechseln(Fuge& f, const std::vector<std::size_t>& stellen, const Nachgeben& koerper) {
  Werte weg(f.kraft.size());
  for (const std::size_t i : stellen) {
    f.zu[i] = !f.zu[i];
    if (!f.zu[i]) weg[i] = -f.kraft[i];
  }
  if (groesster_betrag(weg) > 0) kraft_aendern(f, weg, 1, oeffnung_unter_kraft(f, weg, koerper));
}

// One change at a time, from forces that push to others that push: the energy that is left shrinks with each, so this ends, if
// closed gaps are exactly 0. On the way to forces that would pull, the first place to lose its own opens. Where all push, the
// deepest gap closes.
//
//   a o     |
//     |\    |
//   b o \   |
//     |\ \  |
//   0 +-x-\-+--    Here b opens, and a keeps the force that it has by then.
//     |  \ \|
//     |   \ o
//     |    \|
//     |     o
//   before  gaps closed
//
void vorsichtig_wechseln(Fuge& f, const Fuge& vorher, const std::vector<std::size_t>& falsch, const Nachgeben& koerper) {
  double weit = 1;
  std::vector<std::size_t> stellen;
  for (const std::size_t i : falsch) {
    if (!f.zu[i]) continue;
    const double kraft = std::max(vorher.kraft[i], 0.), anteil = kraft / (kraft - f.kraft[i]);
    if (anteil < weit) stellen.clear();
    if (anteil <= weit) weit = anteil, stellen.push_back(i);
  }
  if (stellen.empty())
    return seiten_wechseln(f, {*std::ranges::min_element(falsch, {}, [&](std::size_t i) { return f.luft[i]; })}, koerper);
  f.kraft = summe(vorher.kraft, weit, summe(std::move(f.kraft), -1, vorher.kraft));
  f.luft = summe(vorher.luft, weit, summe(std::move(f.luft), -1, vorher.luft));
  seiten_wechseln(f, stellen, koerper);
}

}  // namespace

// All places that are wrong change sides at once, as long as that helps. Who touches is soon clear: the gaps are only closed
// exactly when it is.
Werte fuge_schliessen(Fuge f, double genau, const Nachgeben& koerper) {
  constexpr int versuche = 1000, langmut = 10, rueckgaben = 20;
  constexpr double grob = 0.1, feiner = 0.01;
  Werte erhalten = f.kraft;
  std::size_t wenigste = f.zu.size() + 1;
  double grenze = std::max(genau, grob * groesster_betrag(f.luft));
  bool fertig = false;
  for (int versuch = 1, geduld = langmut, zurueck = 0; !fertig && versuch <= versuche && !fehler_anzahl(); ++versuch) {
    const Fuge vorher = f;
    zudruecken(f, geduld < 0 ? genau : grenze, koerper);
    const std::vector<std::size_t> falsch = falsche_stellen(f, grenze);
    if (falsch.empty() && grenze <= genau) {
      fertig = !(weiches_zurueckgeben(f, erhalten) > genau && ++zurueck < rueckgaben);
      continue;
    }
    geduld = falsch.size() < wenigste ? langmut : geduld - 1;
    wenigste = std::min(wenigste, falsch.size());
    if (falsch.empty())
      grenze = std::max(genau, feiner * grenze), wenigste = f.zu.size() + 1;
    else if (geduld < 0)
      vorsichtig_wechseln(f, vorher, falsch, koerper);
    else
      seiten_wechseln(f, falsch, koerper);
  }
  if (!fertig && !fehler_anzahl()) berechnung_fehler(FEHLER, " Es ist nicht zu bestimmen, welche Kontaktpunkte sich beruehren");
  for (double& k : f.kraft) k = std::max(k, 0.);
  return std::move(f.kraft);
}

}  // namespace korvex
