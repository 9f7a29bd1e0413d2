/*
 * Stores coordinate systems as named records and finds them by the beginning of a name or by the
 * whole name, with 0 for none.
 */
#include "model/koordinatensystem.h"

namespace korvex {

int koordinatensystem_schreiben(std::string_view name, const int* werte) {
  // The second word tells where the name begins, behind these twelve; koordinatensystemname relies
  // on it.
  int kopf[12] = {0, 12};
  std::copy_n(werte, 10, kopf + 2);
  return satz_schreiben(speicher[KOORDINATENSYSTEME], kopf, packname(name));
}

std::string_view koordinatensystemname(int system) {
  const int* satz = satz_lesen(speicher[KOORDINATENSYSTEME], system);
  return satzname(satz + satz[1]);
}

int koordinatensystemnummer_bestimmen(std::string_view anfang) {
  return ersten_suchen(koordinatensystem_anzahl(), [&](int i) { return koordinatensystemname(i).starts_with(anfang); });
}

int koordinatensystemnummer_genau_bestimmen(std::string_view name) {
  return ersten_suchen(koordinatensystem_anzahl(), [&](int i) { return koordinatensystemname(i) == name; });
}

}  // namespace korvex
