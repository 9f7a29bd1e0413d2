/*
 * Sums the contact forces into one array by degree of freedom, where each place adds its force
 * times its direction. Indices beyond the array read as 0.
 */
#include "results/kontaktkraefte.h"

#include "model/arbeitsfelder.h"

namespace korvex {

void kontaktkraefte_berechnen() {
  laufzustand.kontaktkraefte.assign(static_cast<std::size_t>(gesamtfreiheitsgrade_lesen()) + 1, 0.);
  for (const Kontaktstelle& s : laufzustand.kontakt.stellen)
    for (const auto& [d, wert] : s.richtung) laufzustand.kontaktkraefte[d] += s.kraft * wert;
}

double kontaktkraft(int freiheitsgrad) {
  const std::size_t d = static_cast<std::size_t>(freiheitsgrad);
  return d < laufzustand.kontaktkraefte.size() ? laufzustand.kontaktkraefte[d] : 0.;
}

}  // namespace korvex
