#include "contactforces/neigung.h"

#include <algorithm>
#include <vector>

#include "contactforces/wertevektor.h"
#include "mesh/seiten.h"
#include "model/knoten.h"
#include "model/laufzustand.h"

namespace korvex {

namespace {

// Less than 1 where the surface would turn by more than a hair if it went on like this to the end of the contact.
double flachheit(const Kontaktseite& s, double weite) {
  constexpr double flach = 0.1, rund = 0.2;
  if (ist_blech(s.flaeche)) return 0;
  const Formpunkte seite = seite_lesen(s.flaeche);
  const Vektor eben = seitennormale(seite, false), mitte = seitenmitte(seite);
  double kruemmung = 0;
  for (int i = 1; i <= seite.ecken; ++i)
    kruemmung = std::max(kruemmung, laenge(bogennormale(seite, i, eben, s.anfangs) - eben) /
                                        std::max(laenge(knotenort(seite.knoten[i]) - mitte), 1e-300));
  return abnehmend(kruemmung * weite, flach, rund);
}

// `jetzt` where it leans far from `zuvor`, else that.
Vektor ohne_kleine_neigung(const Vektor& jetzt, const Vektor& zuvor) {
  constexpr double gering = 0.01, deutlich = 0.02;
  return jetzt + abnehmend(laenge(jetzt - zuvor), gering, deutlich) * (zuvor - jetzt);
}

}  // namespace

Vektor ohne_neigung(const Vektor& jetzt, const Kontaktseite& seite, const Kontaktseite& andere, double weite) {
  const std::vector<char>& ruht = laufzustand.kontakt.neigung_ruht;
  if (ruht.empty() || !andere.flaeche) return jetzt;
  const Formpunkte form = seite_lesen(seite.flaeche);
  if (!ruht[form.knoten[1]] && !ruht[seite_lesen(andere.flaeche).knoten[1]]) return jetzt;
  const Vektor eben = seitennormale(form, false),
               ruhig = ohne_kleine_neigung(jetzt, (punktprodukt(jetzt, eben) < 0 ? -1. : 1.) * eben);
  if (ruhig == jetzt) return jetzt;
  return normiert(jetzt + std::min(flachheit(seite, weite), flachheit(andere, weite)) * (ruhig - jetzt));
}

}  // namespace korvex
