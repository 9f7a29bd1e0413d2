// Heat: temperatures that conduction evens out. The element system holds the temperatures themselves, not their increments.
#include <algorithm>
#include <cmath>

#include "analysis/physik.h"
#include "analysis/rechenprotokoll.h"
#include "elements/waerme.h"
#include "model/arbeitsfelder.h"
#include "model/element.h"
#include "model/knoten.h"

namespace korvex {

namespace {

Anteil am_knoten(int knoten) { return {knotenfreiheitsgradanzahl(knoten) - 1, 1}; }

bool vorgaben(double* x) {
  bool vorhanden = false;
  for (int k = 1; k <= grafzeiger_lesen()[0]; ++k) {
    if (!temperaturknoten(k)) continue;
    const int i = am_knoten(k).erster;
    x[ersterknotenfreiheitsgrad(k) + i] = knotenberechnungsgroessen(k)[i];
    vorhanden = true;
  }
  return vorhanden;
}

// Materials and thermal strains read the temperature of the node.
void aktualisieren(int knoten, const double* x, Iterationsbericht& bericht) {
  float& T = knotenberechnungsgroessen(knoten)[am_knoten(knoten).erster];
  const float zuwachs = static_cast<float>(x[0]);
  T += relaxation_lesen(6) * zuwachs;
  *knotentemperatur(knoten) = T;
  bericht.hoechste_temperatur = std::max(bericht.hoechste_temperatur, std::abs(T));
  if (std::abs(zuwachs) > std::abs(bericht.temperaturaenderung)) {
    bericht.temperaturaenderung = zuwachs;
    bericht.temperaturknoten = knotennummer_lesen(knoten);
  }
}

void verlauf(int knoten) {
  const int z = knotenfreiheitsgradanzahl(knoten);
  float* T = knotenberechnungsgroessen(knoten) + am_knoten(knoten).erster;
  for (int satz = fluid_zeitdiskretisierung(); satz > 0; --satz) T[satz * z] = T[(satz - 1) * z];
}

}  // namespace

constinit const Physik waermephysik = {
    .knotenbit = TEMPERATURKNOTEN,
    .am_knoten = am_knoten,
    .am_element = waermefreiheitsgrade,
    .vorbereiten = [] {},
    .elementsystem = temperatur_matrix_und_vektor_erzeugen,
    .stroemt = true,
    .vorgaben = vorgaben,
    .aktualisieren = aktualisieren,
    .pruefen = [](const Iterationsbericht&) { return true; },
    .verlauf = verlauf,
    .ende_pruefen = [](bool) { return true; },
    .protokoll = waermeprotokoll,
};

}  // namespace korvex
