/*
 * Drives the import of an archive: ansysdaten_einlesen loads its commands, modell_einlesen lets
 * one reader after the other take its part of them, and the commands are dropped at the end. What
 * one reader finds out, such as node axes, elements and load cases, goes to the later ones as a
 * value, so the order of the calls is fixed.
 */
#include "formats/ansys.h"

#include "formats/ansys_befehle.h"
#include "formats/ansys_lasten.h"
#include "formats/ansys_netz.h"
#include "model/nummernkarte.h"
#include "model/protokoll.h"

namespace korvex {

namespace {

void modell_einlesen() {
  debug("  Materialdaten");
  Ansysmerkmale merkmale = ansysmerkmale_einlesen();
  debug("  Knotendaten");
  const Ansysknotenachsen achsen = ansysknoten_einlesen();
  debug("  Elementdaten");
  const Ansyselemente elemente = ansyselemente_einlesen(std::move(merkmale));
  debug("  Knoten- und Elementsetdaten");
  ansysknotenundelementset_einlesen();
  debug("  RBEdaten");
  ansysrbe_einlesen(achsen);
  debug("  Randbedingungsdaten");
  const Ansyslastfaelle faelle = ansyslastfaelle_einlesen();
  ansys_randbedingungen_lesen(achsen, faelle);
  achsengleichungen_schreiben();
  ansysdruecke_einlesen(elemente, faelle);
  orientierungsknoten_loeschen(elemente.orientierungsknoten);
}

}  // namespace

int ansysdaten_einlesen(const std::string& pfad) {
  debug("Beginn ANSYS-Daten konvertieren");
  const bool gelesen = ansysdaten_lesen(pfad);
  if (gelesen) modell_einlesen();
  // Also runs when the file could not be read, so that nothing is left for the next import.
  ansysdaten_loeschen();
  nummernkarten_loeschen();
  debug("Ende ANSYS-Datei konvertieren");
  return gelesen;
}

}  // namespace korvex
