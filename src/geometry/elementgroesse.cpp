/*
 * Chooses an element size from the surface, edges and volume of a part, and turns down sizes that
 * would give more than four million elements. The measures come from the triangle store or from
 * the caller; the fineness derived from them shrinks the size for thin walls. The same estimate
 * later tells whether a size already used was too coarse, and which one would help.
 */
#include "geometry/elementgroesse.h"

#include <algorithm>
#include <cmath>

#include "geometry/stlflaechen.h"
#include "geometry/stlnetz.h"
#include "model/text.h"

namespace korvex {

namespace {

double passende_groesse(const Bauteilmass& mass, double hoechste_feinheit) {
  constexpr double flaechenelemente = 1500, wuerfel = 2000, kantenelemente = 200;
  // The larger size wins. A cube of side 10 has sqrt(600 / 1500) = 0.632 and cbrt(1000 / 2000) =
  // 0.794, and so gets 0.794.
  const double groesse = std::max(std::sqrt(mass.flaeche / flaechenelemente), std::cbrt(mass.volumen / wuerfel));
  if (!(groesse > 0)) return gerundet(mass.kanten / kantenelemente, 3);
  // The number of elements on a face grows with 1 / size², hence the root.
  return gerundet(groesse / std::sqrt(std::min(hoechste_feinheit, feinheit(mass))), 3);
}

double kleinste_groesse(const Bauteilmass& mass, double tetraeder) {
  constexpr double hoechstens = 4e6, schritt = 1.01;
  const auto elemente = [&](double h) { return ((tetraeder * mass.volumen / h + mass.flaeche) / h + mass.kanten) / h; };
  // Each term alone fits at this size, but their sum may not, so the size grows by one percent at
  // a time. Rounding up keeps it from slipping below the limit, and the unrounded value is the one
  // that grows. The cube of side 10 at density 10 starts at 0.136, and 0.14 already fits with
  // about 3.7 million.
  double anfang = std::max(
      {std::cbrt(tetraeder * mass.volumen / hoechstens), std::sqrt(mass.flaeche / hoechstens), mass.kanten / hoechstens});
  double groesse = gerundet(anfang, 2, std::ceil);
  while (elemente(groesse) > hoechstens) groesse = gerundet(anfang *= schritt, 2, std::ceil);
  return groesse;
}

}  // namespace

double gerundet(double groesse, int stellen, double (*runden)(double)) {
  // Written this way round, the test also turns NaN into 0.
  if (!(groesse > 0)) return 0;
  const int nachkomma = stellen - 1 - static_cast<int>(std::floor(std::log10(groesse)));
  const double stufe = std::pow(10., std::abs(nachkomma));
  // Scaling by a whole power of ten on either side avoids inexact factors such as 0.01: to 3
  // digits, 12345 becomes 123 * 100.
  return nachkomma > 0 ? runden(groesse * stufe) / stufe : runden(groesse / stufe) * stufe;
}

// A panel of tetrahedra lacks a share of its way that grows with size² / (wall * width). For a box that is
//
//   surface / elements / (2 * volume / surface * sqrt(surface))  =  schlankheit / elements / 2
//
// No element needs to be shorter than two walls: that is the second term, which lets wires and strips be.
double feinheit(const Bauteilmass& mass) {
  constexpr double duenn = 90, zwei_waende = 24000;
  if (!mass.ein_koerper || !(mass.volumen > 0)) return 1;
  const double schlankheit = std::pow(mass.flaeche, 1.5) / mass.volumen;
  // The second term is the smaller one up to a slenderness of about 267 and exceeds 1 only above
  // 155. A cube has 14.7 and stays at 1; a plate of 100 x 100 x 1 has 291 and gets 3.2.
  return std::max(1., std::min(schlankheit / duenn, schlankheit * schlankheit / zwei_waende));
}

double laenge_neben_anderen(double feinheit) {
  constexpr double massiv = 4;
  return std::max(1., massiv / feinheit);
}

Bauteilmass stlmass() {
  Bauteilmass mass;
  for (int i = 1; i <= stlelement_anzahl(); ++i) {
    const Ecken& e = stlelement(i).ecken;
    const int n = eckenzahl(e);
    mass.flaeche += laenge(stlnormale(i)) / 2;
    for (int k = 0; k < n; ++k) mass.kanten += laenge(stlknoten(e[(k + 1) % n]) - stlknoten(e[k])) / 2;  // both sides have it
  }
  int teile = 0, offene = 0;
  for (const Stlteil& teil : stlteile_bestimmen()) {
    teile += teil.elemente > 0, offene += teil.offene_kanten > 0;
    if (!teil.offene_kanten) mass.volumen += teil.volumen;  // below 0 for a cavity
  }
  // A closed cavity is a part of its own, so a hollow body doesn't count as one body and its
  // fineness stays 1.
  mass.ein_koerper = teile == 1 && !offene;
  mass.volumen = std::max(0., mass.volumen);
  return mass;
}

Importergebnis groesse_festlegen(double gewuenscht, const Bauteilmass& mass, int arten, Tetraederdichte dichte) {
  if (!std::isfinite(mass.flaeche + mass.kanten + mass.volumen)) return {MELDUNG_KEINE_GEOMETRIE, ""};
  constexpr double hoechste_feinheit = 40;
  const double groesse = gewuenscht > 0 ? gewuenscht : passende_groesse(mass, arten & VOLUMEN ? hoechste_feinheit : 1);
  // Only what will be meshed counts towards the limit: no surface for beams alone, and no volume
  // unless it is asked for.
  const double kleinste = kleinste_groesse({arten ? mass.flaeche : 0, mass.kanten, arten & VOLUMEN ? mass.volumen : 0}, dichte);
  if (groesse < kleinste) return {MELDUNG_ZU_FEIN, zahltext(static_cast<float>(kleinste))};
  return {.groesse = groesse};
}

double hilfreiche_groesse(double laenge, const Bauteilmass& koerper, const Bauteilmass& datei) {
  constexpr double viel = 2;  // times as long as they should be, and more where walls are hardly thin
  const double feine = feinheit(koerper), passende = gerundet(passende_groesse(koerper, HUGE_VAL), 2);
  // The tolerance shrinks as walls get thinner: four times the fitting size at fineness 2, twice
  // from fineness 4 on.
  if (feine <= 1 || laenge <= viel * laenge_neben_anderen(feine) * passende) return 0;
  return groesse_festlegen(passende, datei, VOLUMEN).meldung ? 0 : passende;
}

Importergebnis grobe_waende_melden(double hilfreiche) {
  if (hilfreiche > 0) return {MELDUNG_WAENDE_GROB, zahltext(static_cast<float>(hilfreiche))};
  return {};
}

}  // namespace korvex
