#include "contactforces/neigung.h"

#include <vector>

#include "contactforces/wertevektor.h"
#include "mesh/seiten.h"
#include "model/laufzustand.h"

namespace korvex {

namespace {

// `jetzt` where it leans far from `zuvor`, else that.
Vektor ohne_kleine_neigung(const Vektor& jetzt, const Vektor& zuvor) {
  constexpr double gering = 0.01, deutlich = 0.02;
  return jetzt + abnehmend(laenge(jetzt - zuvor), gering, deutlich) * (zuvor - jetzt);
}

}  // namespace

Vektor ohne_neigung(const Vektor& jetzt, int flaeche, int andere) {
  const std::vector<char>& ruht = laufzustand.kontakt.neigung_ruht;
  if (ruht.empty() || !andere) return jetzt;
  const Formpunkte seite = seite_lesen(flaeche);
  if (!ruht[seite.knoten[1]] && !ruht[seite_lesen(andere).knoten[1]]) return jetzt;
  const Vektor eben = seitennormale(seite, false);
  return normiert(ohne_kleine_neigung(jetzt, (punktprodukt(jetzt, eben) < 0 ? -1. : 1.) * eben));
}

}  // namespace korvex
