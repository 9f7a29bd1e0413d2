#include "analysis/berechnung.h"

#include "model/einstellungen.h"
#include "model/protokoll.h"

namespace korvex {

int standard_berechnung() {
  if (protokolldatei_initialisieren() != 0) return 1;
  protokolldatei_schliessen();
  return fehler_anzahl() != 0;
}

}  // namespace korvex
