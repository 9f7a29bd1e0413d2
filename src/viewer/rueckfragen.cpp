#include "viewer/rueckfragen.h"

#include "toolkit/dienste.h"
#include "toolkit/element.h"

namespace korvex {

std::string datei_erfragen(Dateiauswahl art, Text endung, Text titel) {
  char pfad[kwtextpuffer] = "";
  kwDateiname_bestimmen(art == DATEI_OEFFNEN, pfad, 0, endung, einaus_sprache(titel));
  return pfad;
}

void melden(Text text, const std::string& wozu) { kwNachricht(1, std::string(einaus_sprache(text)) + wozu); }

bool bestaetigen(Text frage) { return kwNachricht(2, einaus_sprache(frage)) == ANTWORT_OK; }

}  // namespace korvex
