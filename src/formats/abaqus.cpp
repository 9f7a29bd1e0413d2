#include "formats/abaqus.h"

#include <cstdio>

#include "formats/abaqus_anforderungen.h"
#include "formats/abaqus_elemente.h"
#include "formats/abaqus_knoten.h"
#include "formats/abaqus_kontakt.h"
#include "formats/abaqus_kopplungen.h"
#include "formats/abaqus_lasten.h"
#include "formats/abaqus_material.h"
#include "formats/abaqus_meldungen.h"
#include "formats/abaqus_namen.h"
#include "formats/abaqus_schritt.h"
#include "formats/abaqus_section.h"
#include "formats/abaqus_token.h"
#include "model/einstellungen.h"
#include "model/nummernkarte.h"
#include "model/protokoll.h"

namespace korvex {

void (*abaqus_filkonverter)(int art, const std::string& pfad) = nullptr;

namespace {

// Later readers find what earlier ones have made: amplitudes, systems, materials and sections by name, then nodes and
// elements by number, then sets.
struct Keywordleser {
  const char* meldung;
  void (*einlesen)();
};
constexpr Keywordleser keywordleser[] = {
    {"  Amplitudendaten", abaqusamplitude_einlesen},
    {"  Stepdaten ", abaqusstep2korvexberechnung},
    {"  Koordinatensystemdaten", abaqusorientation_einlesen},
    {"  Materialdaten ", abaqusmaterial_einlesen},
    {"  Sectiondaten", abaqussection_einlesen},
    {"  Knotendaten", abaqusknoten_einlesen},
    {"  Knotensetdaten", abaqusknotenset_einlesen},
    {"  Elementdaten", abaquselement_einlesen},
    {"  Elementsetdaten", abaquselementset_einlesen},
    {"  Couplingdaten", abaquscoupling_einlesen},
    {"  Tiedaten", abaqustie_einlesen},
    {"  Equationdaten", abaqusequation_einlesen},
    {"  Inertia Relief", abaqusinertiarelief_einlesen},
    {"  Boundarydaten", abaqusboundary_einlesen},
    {"  Loaddaten", abaqusload_einlesen},
    {"  Temperaturdaten", abaqustemperature_einlesen},
    {nullptr, abaqusfluidstrukturkopplung_einlesen},
    {"  Kontaktdaten", abaquskontakt_einlesen},
    {"  Optimierungsdaten", abaqusoptimierung_einlesen},
    {"  Ergebnisdaten", abaqusergebnis_einlesen},
    {nullptr, abaqustexture_einlesen},
};

void ergebnisdatei_lesen(const std::string& pfad) {
  abaqus_filzeile_lesen(0, pfad);
  if (abaqus_filkonverter)
    abaqus_filkonverter(32, pfad);
  else
    abaqus_fehler(1, 0, pfad);
  abaqus_filzeile_lesen(2, pfad);
}

void lesedauer_melden() {
  const float sekunden = static_cast<float>(zeit_bestimmen(2)) / 1000;
  *rechendauer_lesen(ZEIT_DATEIEN) += sekunden;
  char text[80];
  std::snprintf(text, sizeof text, "  - Einlesedauer: %.2f sec -", static_cast<double>(sekunden));
  debug(text);
}

}  // namespace

int eingabedatei_lesen(const std::string& pfad) {
  debug("Beginn ABAQUS-Daten konvertieren");
  zeit_bestimmen(1);
  const bool ergebnisdatei = pfad.ends_with(".fil");
  (ergebnisdatei ? ergebnisdatei_lesen : abaqusdaten_lesen)(pfad);
  if (fehler_anzahl() > 0 && !ergebnisdatei) return fehler_anzahl();

  abaqusnamen_merken();
  for (const Keywordleser& leser : keywordleser) {
    if (leser.meldung) debug(leser.meldung);
    leser.einlesen();
  }
  abaqusdaten_loeschen();
  nummernkarten_loeschen();
  lesedauer_melden();
  debug("Ende ABAQUS-Daten konvertieren");
  return fehler_anzahl();
}

}  // namespace korvex
