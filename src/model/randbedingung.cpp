#include "model/randbedingung.h"

#include "model/verweise.h"

namespace korvex {

int randbedingungen_schreiben(const int* werte) {
  assert(verweise_geregelt(werte[1]));
  return zaehlsatz_schreiben(speicher[RANDBEDINGUNGEN], werte);
}

std::string_view amplitudenname(int i) {
  const int* werte = randbedingungen_lesen(i);
  return satzname(werte + 4 + werte[3]);
}

int amplitudennummer_bestimmen(std::string_view name) {
  return ersten_suchen(randbedingungen_anzahl(),
                       [&](int i) { return randbedingungstyp_lesen(i) == R_AMPLITUDE && amplitudenname(i) == name; });
}

}  // namespace korvex
