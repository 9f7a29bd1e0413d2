#include "formats/knotenachsen.h"

#include <cmath>

#include "formats/lesemeldungen.h"
#include "model/randbedingung.h"

namespace korvex {

namespace {

void lager_schreiben(int knoten, int maske, float wert) {
  const int satz[] = {5, R_VERSCHIEBUNG, knoten, maske, 0, float2integer(wert)};
  randbedingungen_schreiben(satz);
}

}  // namespace

void term_in_achsen_anfuegen(std::vector<int>& satz, const Knotenachsen* achsen, int knoten, int freiheitsgrad, float faktor) {
  if (!achsen) {
    satz.insert(satz.end(), {knoten, freiheitsgrad, float2integer(faktor)});
    return;
  }
  const Vektor& r = (*achsen)[static_cast<std::size_t>((freiheitsgrad - 1) % 3)];
  const int erster = freiheitsgrad > 3 ? 4 : 1;
  const double anteile[] = {r.x, r.y, r.z};
  constexpr double keiner = 1e-7;
  for (int i = 0; i < 3; ++i)
    if (std::abs(anteile[i]) > keiner)
      satz.insert(satz.end(), {knoten, erster + i, float2integer(static_cast<float>(faktor * anteile[i]))});
}

void gleichung_abschliessen(std::vector<int> satz) {
  satz[0] = static_cast<int>(satz.size()) - 1;
  randbedingungen_schreiben(satz.data());
}

void lager_in_achsen_schreiben(const Knotenachsen* achsen, int knoten, int maske, float wert, int zeile) {
  int global = achsen ? 0 : maske;
  for (const int drei : {7, 7 << 3})  // all three directions are the same whatever the axes
    if (achsen && wert == 0 && (maske & drei) == drei) global |= drei;
  for (int grad = 1; achsen && grad <= 6; ++grad) {
    if (!(maske >> (grad - 1) & 1) || (global >> (grad - 1) & 1)) continue;
    std::vector<int> satz = {0, R_GLEICHUNG};
    term_in_achsen_anfuegen(satz, achsen, knoten, grad, 1);
    const bool an_globaler_achse = satz.size() == 5;
    if (an_globaler_achse)
      lager_schreiben(knoten, 1 << (satz[3] - 1), wert == 0 ? 0 : wert * integer2float(satz[4]));
    else if (wert == 0)
      gleichung_abschliessen(std::move(satz));
    else
      auslassung(AUSGELASSENES_LAGER, "Verschiebung in schraeger Richtung", zeile);
  }
  if (global) lager_schreiben(knoten, global, wert);
}

}  // namespace korvex
