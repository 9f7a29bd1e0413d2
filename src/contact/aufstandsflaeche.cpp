#include "contact/aufstandsflaeche.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <span>

#include "mesh/oberflaechen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/property.h"

namespace korvex {

namespace {

constexpr double streifen[] = {-0.75, -0.25, 0.25, 0.75};  // the middles of four, in halves of a side

// The face below the foot.
struct Grund {
  std::vector<Vektor> ecken;
  Vektor normale;

  bool ist_schmaler(const Vektor& richtung, double breite) const {
    constexpr double gerundet = 0.999;
    const auto entlang = [&](const Vektor& ecke) { return punktprodukt(ecke, richtung); };
    const auto [von, bis] = std::ranges::minmax(ecken, {}, entlang);
    return entlang(bis) - entlang(von) < gerundet * breite;
  }
  bool traegt(const Vektor& achse) const {
    constexpr double liegt = 0.342;  // by more than 70 degrees from the normal
    return std::abs(punktprodukt(achse, normale)) > liegt;
  }
  Vektor treffen(const Vektor& p, const Vektor& achse) const {
    return p + punktprodukt(ecken[0] - p, normale) / punktprodukt(achse, normale) * achse;
  }
};

// Of a section only the area and its moments are known. A solid carries the rectangle that has them, also where it lies askew. A
// sheet stays flat below a post and carries its rim: that of the pipe that has them.
//
//   {I22, I12; I12, I11} / A = L L'      place = L (s, t)
void balken_anfuegen(int element, const Vektor& fuss, const Grund& grund, bool auf_blech, std::vector<Vektor>& orte) {
  const int* enden = elementknoten_lesen(element);
  const Querschnitt q = querschnitt_lesen(elementproperty_lesen(element));
  const Vektor achse = normiert(knotenort(enden[2]) - knotenort(enden[1]));
  const Vektor e3 = normiert(kreuzprodukt(achse, q.orientierung)), e2 = kreuzprodukt(e3, achse);
  if (!(q.A > 0 && q.I22 > 0 && q.I11 * q.I22 > q.I12 * q.I12) || !grund.traegt(achse)) return;
  const double a = std::sqrt(q.I22 / q.A), schief = q.I12 / q.A / a, b = std::sqrt(q.I11 / q.A - schief * schief);
  const double seite = std::numbers::sqrt3, rand = std::sqrt(2 + q.A / (2 * std::numbers::pi * a * b));
  if (!auf_blech && !grund.ist_schmaler(e2, 2 * seite * a) && !grund.ist_schmaler(e3, 2 * seite * b)) return;
  for (int i = 0; i < 16; ++i) {
    const double winkel = (i + 0.5) * std::numbers::pi / 8;
    const double s = auf_blech ? rand * std::cos(winkel) : seite * streifen[i % 4];
    const double t = auf_blech ? rand * std::sin(winkel) : seite * streifen[i / 4];
    orte.push_back(grund.treffen(fuss + s * a * e2 + (s * schief + t * b) * e3, achse));
  }
}

// Lines across the thickness. Where the next node along the foot is farther away than the faces are wide, two of them lead half
// of the way to it.
void blech_anfuegen(int element, int knoten, const Grund& grund, std::vector<Vektor>& orte) {
  constexpr double steigt = 0.5, nur_hier[] = {0}, bis_zur_haelfte[] = {0.125, 0.375};
  const double dicke = schalendicke(elementproperty_lesen(element));
  float normale[3];
  elementnormale(element, normale);
  const Vektor fuss = knotenort(knoten), quer = vektor(normale);
  const Vektor achse = normiert(grund.normale - punktprodukt(grund.normale, quer) * quer);
  if (!grund.traegt(achse) || !grund.ist_schmaler(quer, dicke)) return;
  const auto zum_nachbarn = [&](int nachbar) {
    const Vektor weg = knotenort(nachbar) - fuss;
    if (std::abs(punktprodukt(weg, achse)) > steigt * laenge(weg)) return;
    const bool weit = grund.ist_schmaler(normiert(weg), laenge(weg));
    for (const double anteil : weit ? std::span<const double>(bis_zur_haelfte) : std::span<const double>(nur_hier))
      for (const double s : streifen) orte.push_back(grund.treffen(fuss + anteil * weg + s * dicke / 2 * quer, achse));
  };
  elementkanten_besuchen(elementtyp_lesen(element), elementknoten_lesen(element), [&](int a, int b, int mitte) {
    if (a == knoten || b == knoten) zum_nachbarn(mitte ? mitte : a == knoten ? b : a);
    if (mitte == knoten) zum_nachbarn(a), zum_nachbarn(b);
  });
}

}  // namespace

std::vector<Vektor> aufstandsorte_bestimmen(int knoten, const Formpunkte& flaeche, bool auf_blech, const Knotenelemente& netz) {
  Grund grund;
  for (int i = 1; i <= flaeche.ecken; ++i) grund.ecken.push_back(flaeche.punkt(i));
  grund.normale = flaechennormale(grund.ecken);
  std::vector<Vektor> orte;
  for (const int e : netz.am_knoten(knoten)) {
    if (elementtyp_lesen(e) == E_BALKEN) balken_anfuegen(e, knotenort(knoten), grund, auf_blech, orte);
    if (!auf_blech && ist_schale(elementtyp_lesen(e))) blech_anfuegen(e, knoten, grund, orte);
  }
  return orte;
}

}  // namespace korvex
