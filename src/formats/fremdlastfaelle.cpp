#include "formats/fremdlastfaelle.h"

#include <algorithm>
#include <cmath>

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

int lastfall_der_amplitude(int amplitude) {
  const int* r = randbedingungen_lesen(amplitude);
  if (r[2] != AMPLITUDE_TABELLE || r[3] != 6) return 0;
  float werte[6];
  std::transform(r + 4, r + 10, werte, integer2float);
  const float k = werte[2], erwartet[] = {k - 1, 0, k, 1, k + 1, 0};
  return k >= 1 && k == std::floor(k) && std::equal(werte, werte + 6, erwartet) ? static_cast<int>(k) : 0;
}

bool wirkt_nie(int amplitude) {
  return amplitude > 0 && static_cast<float>(lastfall_der_amplitude(amplitude)) > std::max(gleitparameter(P_DAUER), 1.f);
}

}  // namespace korvex
