#include "model/randbedingung.h"

#include <climits>
#include <cstdlib>

namespace korvex {

const Randbedingungsart& randbedingungsart(int typ) {
  static constexpr Randbedingungsart keine = {0, "", 1};
  typ = std::abs(std::max(typ, -INT_MAX));
  if (typ > R_KNOTENATTRIBUT && typ <= R_KNOTENATTRIBUT + 100) typ = R_KNOTENATTRIBUT;
  if (typ > R_ELEMENTATTRIBUT && typ <= R_ELEMENTATTRIBUT + 100) typ = R_ELEMENTATTRIBUT;
  const auto* art = std::ranges::lower_bound(randbedingungsarten, typ, {}, &Randbedingungsart::typ);
  return art == std::end(randbedingungsarten) || art->typ != typ ? keine : *art;
}

int randbedingungen_schreiben(const int* werte) {
  assert(randbedingungsart(werte[RW_TYP]).typ);
  return zaehlsatz_schreiben(speicher[RANDBEDINGUNGEN], werte);
}

int amplitude_schreiben(int typ, std::span<const float> werte, std::string_view name) {
  std::vector<int> satz = {0, R_AMPLITUDE, typ, static_cast<int>(werte.size())};
  for (const float wert : werte) satz.push_back(float2integer(wert));
  const std::vector<int> text = packname(name);
  satz.insert(satz.end(), text.begin(), text.end());
  satz[0] = static_cast<int>(satz.size()) - 1;
  return randbedingungen_schreiben(satz.data());
}

std::string_view amplitudenname(int i) {
  const int* werte = randbedingungen_lesen(i);
  return satzname(werte + 4 + werte[3]);
}

int amplitudennummer_bestimmen(std::string_view name) {
  return ersten_suchen(randbedingungen_anzahl(),
                       [&](int i) { return randbedingungstyp_lesen(i) == R_AMPLITUDE && amplitudenname(i) == name; });
}

bool ist_funktion(int i) { return randbedingungstyp_lesen(i) == R_AMPLITUDE && randbedingungen_lesen(i)[2] == AMPLITUDE_TABELLE; }

int funktionsnummer_bestimmen(std::string_view name) {
  return ersten_suchen(randbedingungen_anzahl(), [&](int i) { return ist_funktion(i) && amplitudenname(i) == name; });
}

}  // namespace korvex
