#include "geometry/elementgroesse.h"

#include <algorithm>
#include <cmath>

#include "geometry/stlflaechen.h"
#include "geometry/stlnetz.h"
#include "model/text.h"

namespace korvex {

namespace {

double passende_groesse(const Bauteilmass& mass) {
  constexpr double flaechenelemente = 1500, wuerfel = 2000, kantenelemente = 200;
  const double groesse = std::max(std::sqrt(mass.flaeche / flaechenelemente), std::cbrt(mass.volumen / wuerfel));
  return gerundet(groesse > 0 ? groesse : mass.kanten / kantenelemente, 3, std::round);
}

double kleinste_groesse(const Bauteilmass& mass, double tetraeder) {
  constexpr double hoechstens = 4e6, schritt = 1.01;
  const auto elemente = [&](double h) { return ((tetraeder * mass.volumen / h + mass.flaeche) / h + mass.kanten) / h; };
  double anfang = std::max(
      {std::cbrt(tetraeder * mass.volumen / hoechstens), std::sqrt(mass.flaeche / hoechstens), mass.kanten / hoechstens});
  double groesse = gerundet(anfang, 2, std::ceil);
  while (elemente(groesse) > hoechstens) groesse = gerundet(anfang *= schritt, 2, std::ceil);
  return groesse;
}

}  // namespace

double gerundet(double groesse, int stellen, double (*runden)(double)) {
  if (!(groesse > 0)) return 0;
  const int nachkomma = stellen - 1 - static_cast<int>(std::floor(std::log10(groesse)));
  const double stufe = std::pow(10., std::abs(nachkomma));
  return nachkomma > 0 ? runden(groesse * stufe) / stufe : runden(groesse / stufe) * stufe;
}

Bauteilmass stlmass() {
  Bauteilmass mass;
  for (int i = 1; i <= stlelement_anzahl(); ++i) {
    const Ecken& e = stlelement(i).ecken;
    const int n = eckenzahl(e);
    mass.flaeche += laenge(stlnormale(i)) / 2;
    for (int k = 0; k < n; ++k) mass.kanten += laenge(stlknoten(e[(k + 1) % n]) - stlknoten(e[k])) / 2;  // both sides have it
  }
  for (const Stlteil& teil : stlteile_bestimmen())
    if (!teil.offene_kanten) mass.volumen += teil.volumen;  // below 0 for a cavity
  mass.volumen = std::max(0., mass.volumen);
  return mass;
}

Importergebnis groesse_festlegen(double gewuenscht, const Bauteilmass& mass, int arten, Tetraederdichte dichte) {
  if (!std::isfinite(mass.flaeche + mass.kanten + mass.volumen)) return {MELDUNG_KEINE_GEOMETRIE, ""};
  const double groesse = gewuenscht > 0 ? gewuenscht : passende_groesse(mass);
  const double kleinste = kleinste_groesse({arten ? mass.flaeche : 0, mass.kanten, arten & VOLUMEN ? mass.volumen : 0}, dichte);
  if (groesse < kleinste) return {MELDUNG_ZU_FEIN, zahltext(static_cast<float>(kleinste))};
  return {.groesse = groesse};
}

}  // namespace korvex
