#include "analysis/anfangswerte.h"

#include "model/arbeitsfelder.h"
#include "model/knoten.h"
#include "model/protokoll.h"

namespace korvex {

namespace {

// Time levels per node: now, last step, velocity and acceleration for structures; the steps back of the flow otherwise.
int zeitebenen() {
  if (stationaer()) return 1;
  return ersten_suchen(knoten_anzahl(), strukturknoten) ? 4 : fluid_zeitdiskretisierung() + 1;
}

}  // namespace

void berechnungsgroessen_einlesen() {
  if (fehler_anzahl()) return;
  debug("  Berechnungsgroessen einlesen");
  const int freiheitsgrade = ersterknotenfreiheitsgrad(knoten_anzahl() + 1) - 1;
  berechnungsgroessen_dimensionieren(zeitebenen(), freiheitsgrade);
  if (!stationaer()) laufzustand.bewegungen.resize(static_cast<std::size_t>(freiheitsgrade) + 1);
}

}  // namespace korvex
