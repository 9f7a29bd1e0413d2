#include "viewer/rueckfragen.h"

#include "platform/fenster.h"
#include "toolkit/dienste.h"
#include "toolkit/element.h"
#include "viewer/hauptfenster.h"

namespace korvex {

std::string datei_erfragen(Dateiauswahl art, Text endung, Text titel, Text vorschlag) {
  char pfad[kwtextpuffer] = "";
  vorschlag.copy(pfad, sizeof pfad - 1);
  kwDateiname_bestimmen(art == DATEI_OEFFNEN, pfad, 0, endung, einaus_sprache(titel));
  return pfad;
}

void melden(Text text, const std::string& wozu) {
  const std::string ganz = std::string(einaus_sprache(text)) + wozu;
  if (fenster_offen())
    kwNachricht(1, ganz);
  else
    nach_dem_start_melden(ganz);
}

bool bestaetigen(Text frage) { return kwNachricht(2, einaus_sprache(frage)) == ANTWORT_OK; }

}  // namespace korvex
