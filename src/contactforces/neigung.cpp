/*
 * Draws a contact normal back towards the drawn one while both differ little, provided that either
 * face is marked in neigung_ruht.
 */
#include "contactforces/neigung.h"

#include <vector>

#include "contactforces/wertevektor.h"
#include "mesh/seiten.h"
#include "model/laufzustand.h"

namespace korvex {

Vektor ohne_neigung(const Vektor& jetzt, int flaeche, int andere) {
  constexpr double gering = 0.01, deutlich = 0.02;  // what leans farther counts
  const std::vector<char>& ruht = laufzustand.kontakt.neigung_ruht;
  if (ruht.empty() || !andere) return jetzt;
  const Formpunkte seite = seite_lesen(flaeche);
  if (!ruht[seite.knoten[1]] && !ruht[seite_lesen(andere).knoten[1]]) return jetzt;
  const Vektor eben = seitennormale(seite, false), gezeichnet = (punktprodukt(jetzt, eben) < 0 ? -1. : 1.) * eben;
  // Up to 0.01 apart the drawn normal counts, at 0.015 both count half, and from 0.02 on the
  // present one stays.
  return normiert(jetzt + abnehmend(laenge(jetzt - gezeichnet), gering, deutlich) * (gezeichnet - jetzt));
}

}  // namespace korvex
