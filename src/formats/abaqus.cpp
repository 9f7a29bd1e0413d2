#include "formats/abaqus.h"

#include <algorithm>
#include <set>

#include "formats/abaqus_anforderungen.h"
#include "formats/abaqus_elemente.h"
#include "formats/abaqus_fremdwoerter.h"
#include "formats/abaqus_knoten.h"
#include "formats/abaqus_kontakt.h"
#include "formats/abaqus_kopplungen.h"
#include "formats/abaqus_lasten.h"
#include "formats/abaqus_material.h"
#include "formats/abaqus_meldungen.h"
#include "formats/abaqus_namen.h"
#include "formats/abaqus_pyramiden.h"
#include "formats/abaqus_schritt.h"
#include "formats/abaqus_section.h"
#include "formats/abaqus_token.h"
#include "formats/abaqus_woerter.h"
#include "formats/netzuebergaenge.h"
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
    {nullptr, section_verfeinerung},
    {"  Knotendaten", abaqusknoten_einlesen},
    {"  Knotensetdaten", abaqusknotenset_einlesen},
    {"  Elementdaten", abaquselement_einlesen},
    {"  Elementsetdaten", abaquselementset_einlesen},
    {"  Couplingdaten", abaquscoupling_einlesen},
    {"  Equationdaten", abaqusequation_einlesen},
    {"  Inertia Relief", abaqusinertiarelief_einlesen},
    {"  Boundarydaten", abaqusboundary_einlesen},
    {"  Loaddaten", abaqusload_einlesen},
    {"  Temperaturdaten", abaqustemperature_einlesen},
    {nullptr, abaqusfluidstrukturkopplung_einlesen},
    {"  Tiedaten", abaqustie_einlesen},  // beams are divided there, and their loads with them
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
    abaqus_fehler(1, {}, pfad);
  abaqus_filzeile_lesen(2, pfad);
}

const Deckkeyword* deckkeyword_bestimmen(std::string_view keyword) {
  const auto* k = std::ranges::find_if(
      deckkeywords, [=](const Deckkeyword& d) { return d.art == K_ANFANG ? keyword.starts_with(d.name) : keyword == d.name; });
  return k == std::end(deckkeywords) ? nullptr : k;
}

// A misspelt *CLOAD would otherwise be a load that is missing without a word. Each is named once. The blocks count as done,
// so that a *DEPVAR of another program does not part a material from its *DENSITY.
void unbekannte_keywords_melden() {
  std::set<std::string_view> gemeldet;
  for (int block = 1; block <= abaqusblock_anzahl(); ++block) {
    const std::string_view keyword = abaquskeyword(block);
    if (deckkeyword_bestimmen(keyword)) continue;
    if (gemeldet.insert(keyword).second)
      abaqus_fehler(fremdes_keyword_aendert_das_modell(keyword) ? 3 : -2, keywordzeile(block), keyword);
    abaqusblock_erledigt(block);
  }
}

// What no reader has taken stands in the wrong place: a *DENSITY without its material.
void uebrige_keywords_melden() {
  for (int block = 1; block <= abaqusblock_anzahl(); ++block) {
    const std::string_view keyword = abaquskeyword(block);
    if (!keyword.empty() && deckkeyword_bestimmen(keyword)->art != K_BLEIBT) abaqus_fehler(-1, keywordzeile(block), keyword);
  }
}

void lesedauer_melden() {
  const float sekunden = static_cast<float>(zeit_bestimmen(2)) / 1000;
  *rechendauer_lesen(ZEIT_DATEIEN) += sekunden;
  debug(formatiert("  - Einlesedauer: %.2f sec -", sekunden));
}

}  // namespace

int eingabedatei_lesen(const std::string& pfad) {
  debug("Beginn ABAQUS-Daten konvertieren");
  zeit_bestimmen(1);
  const bool ergebnisdatei = pfad.ends_with(".fil");
  (ergebnisdatei ? ergebnisdatei_lesen : abaqusdaten_lesen)(pfad);
  if (fehler_anzahl() == 0 && abaqusblock_anzahl() == 0) abaqus_fehler(1, {}, pfad);  // empty, or no deck at all
  if (fehler_anzahl() > 0 && !ergebnisdatei) return fehler_anzahl();

  unbekannte_keywords_melden();
  abaqusnamen_merken();
  for (const Keywordleser& leser : keywordleser) {
    if (leser.meldung) debug(leser.meldung);
    leser.einlesen();
  }
  uebrige_keywords_melden();
  if (parameter_lesen(P_STAPELLAUF)) {  // in the window the import does it for all formats, and pyramids stay whole
    netzuebergaenge_binden();
    pyramiden_binden();
  }
  abaqusdaten_loeschen();
  nummernkarten_loeschen();
  lesedauer_melden();
  debug("Ende ABAQUS-Daten konvertieren");
  return fehler_anzahl();
}

}  // namespace korvex
