/*
 * Puts the numbers of one place, moment or stress state under their variable names and hands them
 * with the formula to kwFunktion, whose return code is passed on. For a typed curve the interval
 * is first split off the text; the sampler then evaluates what is left at each step. The sampler
 * divides by the step without checking it, so it needs an interval for which the reader returned
 * 0.
 */
#include "graphics/formelwerte.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "model/text.h"
#include "toolkit/formel.h"

namespace korvex {

int viewer_analytische_funktion_auswerten(int variablen, const float* werte, std::string_view formel, float* ergebnis) {
  constexpr std::string_view ort_und_zeit[] = {"T", "X", "Y", "Z"};
  constexpr std::string_view spannungen[] = {"SX", "SY", "SZ", "TXY", "TXZ", "TYZ", "S1", "S2", "S3", "SM"};
  std::array<Variable, std::size(spannungen)> bekannte{};
  std::size_t anzahl = 0;
  // FORMEL_SPANNUNG is compared as a whole, not as a bit. In the other branch `werte` is not
  // packed: FORMEL_ORT (0xE) skips werte[0] and binds X, Y and Z to werte[1] to werte[3].
  if (variablen == FORMEL_SPANNUNG)
    for (std::size_t i = 0; i < std::size(spannungen); ++i) bekannte[anzahl++] = {spannungen[i], werte[i]};
  else
    for (std::size_t i = 0; i < std::size(ort_und_zeit); ++i)
      if (variablen >> i & 1) bekannte[anzahl++] = {ort_und_zeit[i], werte[i]};
  return kwFunktion(formel, ergebnis, {bekannte.data(), anzahl});
}

int viewer_intervallgrenzen_bestimmen(std::string_view& text, double* intervall) {
  constexpr double kleinster_schritt = 1e-6;
  // Without a '[' the start becomes text.size(), so `rest` is empty and the first search fails.
  // For an empty text, size() - 1 wraps to the largest value and the + 1 brings it back to 0,
  // which substr accepts.
  std::string_view rest = text.substr(std::min(text.find('['), text.size() - 1) + 1);
  bool gelesen = !text.empty();
  for (int i = 0; i < 3 && gelesen; ++i) {
    const std::size_t ende = rest.find(i < 2 ? ':' : ']');
    gelesen = ende != rest.npos && doublewert_lesen(gekuerzt(rest.substr(0, ende)), &intervall[i]) == 0;
    if (gelesen) rest.remove_prefix(ende + 1);
  }
  if (gelesen && intervall[0] <= intervall[2] && intervall[1] >= kleinster_schritt) {
    text = rest;
    return 0;
  }
  intervall[0] = intervall[1] = 0, intervall[2] = -1e9;
  return 1;
}

// The last point is the end itself; a step that comes so close to it that they would be one is left out.
std::vector<float> kurve_auswerten(std::string_view formel, const double* intervall) {
  constexpr double meiste_punkte = 1e6;
  const auto [start, schritt, ende] = std::array{intervall[0], intervall[1], intervall[2]};
  if ((ende - start) / schritt > meiste_punkte) return {};
  const double vor_dem_ende = ende - std::min(1e-4, schritt / 2);
  std::vector<float> paare;
  bool fertig = false;
  for (int i = 0; !fertig; ++i) {
    // Multiplying instead of adding up keeps rounding errors from growing with the number of
    // steps.
    const double t = start + i * schritt;
    fertig = t >= vor_dem_ende;
    const float zeit = static_cast<float>(fertig ? ende : t);
    float wert = 0;
    if (viewer_analytische_funktion_auswerten(FORMEL_ZEIT, &zeit, formel, &wert) != 0 || !std::isfinite(wert)) return {};
    paare.insert(paare.end(), {zeit, wert});
  }
  return paare;
}

}  // namespace korvex
