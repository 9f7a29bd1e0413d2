// Heat: temperatures that conduction evens out. The element system holds the temperatures themselves, not their increments.
#include <algorithm>
#include <cmath>
#include <limits>
#include <string>
#include <vector>

#include "analysis/gleichgewicht.h"
#include "analysis/physik.h"
#include "analysis/rechenprotokoll.h"
#include "elements/stroemung.h"
#include "elements/waerme.h"
#include "model/arbeitsfelder.h"
#include "model/element.h"
#include "model/fensterwarnungen.h"
#include "model/knoten.h"
#include "model/protokoll.h"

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

// In a steady flow heat is only mixed, and nothing else heats: where a fluid is colder or warmer than all that is given, the warm
// layer at its wall is thinner than one element. Small ripples say nothing, nor do those of a wall that conducts itself.
bool netz_am_rand_pruefen(bool ruht) {
  constexpr double zulaessig = 0.05, gerundet = 1e-4;  // parts of the given range, and of the temperatures themselves
  if (!ruht || !stationaer() || !stroemung_vorhanden()) return true;  // what goes on warming isn't there yet
  struct {
    double kleinste = std::numeric_limits<double>::max(), groesste = -kleinste;
    void aufnehmen(double T) { kleinste = std::min(kleinste, T), groesste = std::max(groesste, T); }
  } gegeben, fluid;
  std::vector<char> in_der_wand(static_cast<std::size_t>(knoten_anzahl()) + 1);
  for (int e = 1; e <= element_anzahl(); ++e)
    for (const int k : zaehlinhalt(elementknoten_lesen(e))) in_der_wand[k] |= !stroemungselement(e);
  for (int k = 1; k <= knoten_anzahl(); ++k) {
    if (!temperaturknoten(k)) continue;
    const int stelle = am_knoten(k).erster;
    const double T = knotenberechnungsgroessen(k)[stelle];
    if (*knotenfixierung(k) >> stelle & 1) gegeben.aufnehmen(T);
    if (!in_der_wand[k] && laufzustand.erwaermt[k]) fluid.aufnehmen(T);
  }
  const double daneben = std::max(gegeben.kleinste - fluid.kleinste, fluid.groesste - gegeben.groesste);
  if (gegeben.kleinste <= gegeben.groesste &&
      daneben > zulaessig * (gegeben.groesste - gegeben.kleinste) +
                    gerundet * std::max(std::abs(gegeben.kleinste), std::abs(gegeben.groesste)))
    berechnung_fehler(WARNUNG, formatiert(stroemung_zu_kalt.data(), zahltext(static_cast<float>(daneben))) +
                                   "\n das Netz ist an den Waenden zu grob" + im_lastfall());
  return true;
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
    .ende_pruefen = netz_am_rand_pruefen,
    .protokoll = waermeprotokoll,
};

}  // namespace korvex
