/*
 * Converts a NASTRAN deck, or the mesh inside an op2 file, into records behind the model at hand.
 * For a deck the order of the steps follows from what they hand on: properties need the materials,
 * elements the properties and node systems, and sets look up elements that must exist by then.
 */
#include "formats/nastran.h"

#include <string>

#include "formats/nastran_elemente.h"
#include "formats/nastran_karten.h"
#include "formats/nastran_lasten.h"
#include "formats/nastran_ungelesenes.h"
#include "formats/op2.h"
#include "model/nummernkarte.h"
#include "model/protokoll.h"
#include "platform/datei.h"

namespace korvex {

namespace {

bool deck_einlesen(const std::string& pfad) {
  if (!nastrandaten_lesen(pfad)) return false;
  debug("  Materialdaten");
  const Nummernverzeichnis materialien = nastranmaterial_einlesen();
  debug("  Propertydaten");
  Propertyverzeichnis properties = nastranproperty_einlesen(materialien);
  debug("  Knotendaten");
  const Knotensysteme systeme = nastranknoten_einlesen();
  debug("  Elementdaten");
  nastranelemente_einlesen(std::move(properties), systeme);
  debug("  Knoten- und Elementsetdaten");
  nastranset_einlesen();
  debug("  RBEdaten");
  nastranrbe_einlesen(systeme);
  debug("  Randbedingungsdaten");
  nastranrandbedingungen_einlesen(systeme);
  achsengleichungen_schreiben();
  ungelesenes_nennen();
  // Cards and number maps belong to one deck; they are emptied here so that the next import does
  // not find them.
  nastrandaten_loeschen();
  nummernkarten_loeschen();
  return true;
}

}  // namespace

int nastrandaten_einlesen(const std::string& pfad) {
  debug("Beginn NASTRAN-Daten konvertieren");
  bool gelesen = datei_vorhanden(pfad);
  if (pfad.ends_with("op2"))
    geometrie_aus_op2_datei(1, pfad);
  else
    gelesen = deck_einlesen(pfad);
  debug("Ende NASTRAN-Daten konvertieren");
  return gelesen;
}

}  // namespace korvex
