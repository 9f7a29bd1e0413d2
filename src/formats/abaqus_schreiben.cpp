/*
 * Writes the marked model and the run settings by passing one Deckausgabe through a fixed table of
 * section writers, from the heading to the last block. Control stays in ausgabedatei_schreiben: it
 * opens the output, calls each row of the table in turn and closes. The writers return nothing, so
 * success is known only from opening and closing.
 */
#include "formats/abaqus_schreiben.h"

#include "formats/abaqus_schreiben_lasten.h"
#include "formats/abaqus_schreiben_modell.h"
#include "formats/abaqus_schreiben_schritt.h"
#include "model/einstellungen.h"
#include "model/protokoll.h"

namespace korvex {

namespace {

struct Deckabschnitt {
  const char* meldung;
  void (*schreiben)(Deckausgabe& d);
};
// The rows run from top to bottom, so moving one moves its block in the deck. A null message only
// keeps the section out of the log.
constexpr Deckabschnitt deckabschnitte[] = {
    {nullptr, abaqusheader_schreiben},
    {"  Knotendaten", abaqusknoten_schreiben},
    {"  Knotensetdaten", abaqusknotenset_schreiben},
    {"  Elementdaten", abaquselement_schreiben},
    {"  Elementsetdaten", abaquselementset_schreiben},
    {"  Couplingdaten", abaquscoupling_schreiben},
    {"  Equationdaten", abaqusequation_schreiben},
    {"  Sectiondaten", abaqussection_schreiben},
    {"  Materialdaten", abaqusmaterial_schreiben},
    {"  Orientationdaten", abaqusorientation_schreiben},
    {"  Kontaktdaten", abaquskontakt_schreiben},
    {"  Optimierungsdaten", abaqusoptimierung_schreiben},
    {"  InertiaReliefdaten", abaqusinertiarelief_schreiben},
    {"  Stepdaten", abaqusstep_schreiben},
    {"  Amplitudendaten", abaqusamplituden_schreiben},
    {"  Boundarydaten", abaqusboundary_schreiben},
    {"  Loaddaten", abaqusload_schreiben},
    {"  Temperaturdaten", abaqustemperature_schreiben},
    {"  Fluidstrukturkopplungsdaten", abaqusfluidstrukturkopplung_schreiben},
    {"  Ergebnisdaten", abaqusergebnis_schreiben},
    {nullptr, abaqustexture_schreiben},
};

}  // namespace

int ausgabedatei_schreiben(const std::string& pfad) {
  if (fehler_anzahl() > 0) return 0;
  debug("Beginn ABAQUS-Datei schreiben");
  Deckausgabe d;
  if (!deckausgabe_beginnen(d, pfad)) return 0;
  for (const Deckabschnitt& abschnitt : deckabschnitte) {
    if (abschnitt.meldung) debug(abschnitt.meldung);
    abschnitt.schreiben(d);
  }
  // No section reports a failure of its own, so the result of closing decides between 1 and 0.
  const bool geschrieben = deckausgabe_beenden(d);
  debug("Ende ABAQUS-Datei schreiben");
  return geschrieben;
}

}  // namespace korvex
