#include "formats/fremdlastfaelle.h"

#include <algorithm>

#include "model/einstellungen.h"
#include "model/randbedingung.h"

namespace korvex {

int lastfallamplitude_schreiben(int k, std::string name) {
  std::ranges::replace_if(name, ist_leerzeichen, '_');
  const float zeit = static_cast<float>(k), werte[] = {zeit - 1, 0, zeit, 1, zeit + 1, 0};
  return amplitude_schreiben(AMPLITUDE_TABELLE, werte, name);
}

void lastfaelle_einstellen(int anzahl) {
  if (anzahl < 2) return;
  lastfall_schreiben(1);
  gleitparameter_schreiben(P_DAUER, static_cast<float>(anzahl));
  gleitparameter_schreiben(P_SCHRITTWEITE, 1);
}

}  // namespace korvex
