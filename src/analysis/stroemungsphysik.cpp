// Flow: velocities and a pressure that grow by increments until volume and momentum are in balance.
#include <algorithm>
#include <cmath>

#include "analysis/physik.h"
#include "analysis/rechenprotokoll.h"
#include "analysis/stroemungsloesung.h"
#include "elements/stroemung.h"
#include "model/arbeitsfelder.h"

namespace korvex {

namespace {

constexpr float kleinste_turbulenz = 1e-5f, schnellste_zunahme = 10;

// Turbulence is never negative, and grows by steps: it starts from a guess.
float turbulenz_begrenzen(float wert, float zuwachs) {
  return std::max(kleinste_turbulenz, wert + std::min(zuwachs, schnellste_zunahme + wert));
}

// A temperature comes last.
Anteil am_knoten(int knoten) { return {0, knotenfreiheitsgradanzahl(knoten) - (temperaturknoten(knoten) ? 1 : 0)}; }

void aktualisieren(int knoten, const double* x, Iterationsbericht& bericht) {
  float* u = knotenstroemungsgroessen(knoten);
  if (freie_oberflaeche())
    u[oberflaechengroesse()] += relaxation_lesen(stationaer() ? 6 : 7) * static_cast<float>(x[oberflaechengroesse()]);
  for (int i = 0; i < oberflaechengroesse(); ++i) {
    const float zuwachs = static_cast<float>(x[i]);
    if (turbulenz() && i >= WIRBELENERGIE)
      u[i] = turbulenz_begrenzen(u[i], relaxation_lesen(i) * zuwachs);
    else
      u[i] += relaxation_lesen(i) * zuwachs;
    bericht.groesste_stroemung[i] = std::max(bericht.groesste_stroemung[i], std::abs(u[i]));
    if (std::abs(zuwachs) > std::abs(bericht.aenderung[i])) {
      bericht.aenderung[i] = zuwachs;
      bericht.knoten[i] = knotennummer_lesen(knoten);
    }
  }
}

void verlauf(int knoten) {
  const int z = knotenfreiheitsgradanzahl(knoten), n = am_knoten(knoten).anzahl;
  float* u = knotenstroemungsgroessen(knoten);
  for (int satz = fluid_zeitdiskretisierung(); satz > 0; --satz) std::copy_n(u + (satz - 1) * z, n, u + satz * z);
}

}  // namespace

constinit const Physik stroemungsphysik = {
    .knotenbit = FLUIDKNOTEN,
    .am_knoten = am_knoten,
    .am_element = stroemungsfreiheitsgrade,
    .vorbereiten = stroemung_vorbereiten,
    .elementsystem = fluid_matrix_und_vektor_erzeugen,
    .stroemt = true,
    .vorgaben = [](double*) { return false; },  // what is prescribed stands in the values already
    .aktualisieren = aktualisieren,
    .pruefen = [](const Iterationsbericht&) { return true; },
    .verlauf = verlauf,
    .ende_pruefen = [] { return true; },
    .protokoll = stroemungsprotokoll,
};

}  // namespace korvex
