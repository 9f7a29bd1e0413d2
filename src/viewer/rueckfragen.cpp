/*
 * Passes questions and messages through einaus_sprache before the toolkit shows them. Asking where
 * to write repeats the plain file question until the name has a wanted extension, is free with one
 * added, or is empty.
 */
#include "viewer/rueckfragen.h"

#include <algorithm>

#include "platform/datei.h"
#include "platform/fenster.h"
#include "toolkit/dienste.h"
#include "toolkit/element.h"
#include "viewer/hauptfenster.h"

namespace korvex {

std::string datei_erfragen(Dateiauswahl art, Text endung, Text titel, Text vorschlag) {
  char pfad[kwtextpuffer] = "";
  // One byte stays free, so the zeroed array keeps its closing null and a longer suggestion is
  // cut.
  vorschlag.copy(pfad, sizeof pfad - 1);
  kwDateiname_bestimmen(art == DATEI_OEFFNEN, pfad, 0, endung, einaus_sprache(titel));
  return pfad;
}

std::string ausgabedatei_erfragen(Text auswahl, std::initializer_list<Text> endungen, Text titel, std::string vorschlag) {
  for (;;) {
    std::string pfad = datei_erfragen(DATEI_SPEICHERN, auswahl, titel, vorschlag);
    if (pfad.empty() || std::ranges::any_of(endungen, [&](Text endung) { return pfad.ends_with(endung); })) return pfad;
    pfad += *endungen.begin();
    if (!datei_vorhanden(pfad)) return pfad;
    vorschlag = pfad;
  }
}

void melden(Text text, const std::string& wozu) {
  const std::string ganz = std::string(einaus_sprache(text)) + wozu;
  // Before the main window is open the message waits for the clock of nach_dem_start_melden.
  if (fenster_offen())
    kwNachricht(1, ganz);
  else
    nach_dem_start_melden(ganz);
}

bool bestaetigen(Text frage) { return kwNachricht(2, einaus_sprache(frage)) == ANTWORT_OK; }

}  // namespace korvex
