#include "analysis/fluid_struktur.h"

#include <algorithm>
#include <cmath>

#include "analysis/aufbau.h"
#include "analysis/lasten.h"
#include "analysis/loesung.h"
#include "analysis/rechenprotokoll.h"
#include "formats/bof_datei.h"
#include "model/arbeitsfelder.h"
#include "model/protokoll.h"
#include "results/ergebnisausgabe.h"
#include "results/reaktionskraefte.h"
#include "solver/ldlt.h"
#include "solver/schurkomplement.h"

namespace korvex {

namespace {

// One iteration; true when the step may end with it.
bool iteration_rechnen(int iteration) {
  Iterationsbericht bericht;
  iteration_setzen(iteration);
  matrix_und_vektor_auf_null_setzen();
  randbedingungen_einbauen();
  matrix_und_vektor_erzeugen();
  if (fehler_anzahl()) return true;
  schurkomplement();
  residuum_berechnen();
  reaktion_rechte_seite_merken(bvek_lesen());
  lineares_gleichungssystem_loesen();
  reaktion_loesung_merken(bvek_lesen() + gesamtfreiheitsgrade_lesen() + 1);
  if (!berechnungsgroessen_zuweisen(bericht)) return true;
  protokoll_berechnung(iteration, zeit_lesen(), bericht);
  return konvergenz_pruefen(bericht);
}

// Returns false when the step used up its iterations without coming to rest.
bool schritt_rechnen() {
  const int optimierung = std::max(topologie_optimierung(), radius_optimierung());
  bool konvergiert = true;
  for (int k = 1; k <= std::max(gesamtiterationen(), optimierung) && !fehler_anzahl(); ++k) {
    konvergiert = iteration_rechnen(k);
    if (konvergiert && (k >= 2 || gesamtiterationen() == 0)) break;
  }
  return konvergiert;
}

}  // namespace

int konvergenz_pruefen(const Iterationsbericht& bericht) {
  return std::all_of(std::begin(bericht.aenderung), std::end(bericht.aenderung), [](float a) { return std::abs(static_cast<double>(a)) <= 1e-6; });
}

int fluid_struktur() {
  if (fehler_anzahl()) return fehler_anzahl();
  debug("Beginn Fluid-Strukturberechnung");
  rechenbeginn_protokollieren();
  ergebnisdatei_initialisieren(1, korvex_ergebnisdatei());

  int nicht_konvergiert = 0;
  float zeit = 0;
  for (int schritt = 1; berechnungsdauer() - zeit > schrittweite() / 10 && !fehler_anzahl(); ++schritt) {
    zeit = std::min(zeit + schrittweite(), berechnungsdauer());
    zeit_setzen(schritt, zeit);
    if (!schritt_rechnen()) ++nicht_konvergiert;
    if (fehler_anzahl()) break;
    instationaere_berechnungsgroessen_zuweisen();
    ergebnisdatei_schreiben(korvex_ergebnisdatei());
  }
  if (nicht_konvergiert && gesamtiterationen() >= 2 && !fehler_anzahl())
    berechnung_fehler(WARNUNG, formatiert(" %i Zeitschritte endeten nach %i Iterationen ohne Konvergenz", nicht_konvergiert, gesamtiterationen()));

  ergebnisdatei_schliessen(korvex_ergebnisdatei());
  berechnungsdateien_loeschen();
  debug("Ende Fluid-Strukturberechnung");
  return fehler_anzahl();
}

}  // namespace korvex
