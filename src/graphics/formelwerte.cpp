#include "graphics/formelwerte.h"

#include <array>

#include "toolkit/formel.h"

namespace korvex {

int viewer_analytische_funktion_auswerten(int variablen, const float* werte, std::string_view formel, float* ergebnis) {
  constexpr std::string_view ort_und_zeit[] = {"T", "X", "Y", "Z"};
  constexpr std::string_view spannungen[] = {"SX", "SY", "SZ", "TXY", "TXZ", "TYZ", "S1", "S2", "S3", "SM"};
  std::array<Variable, std::size(spannungen)> bekannte{};
  std::size_t anzahl = 0;
  if (variablen == FORMEL_SPANNUNG)
    for (std::size_t i = 0; i < std::size(spannungen); ++i) bekannte[anzahl++] = {spannungen[i], werte[i]};
  else
    for (std::size_t i = 0; i < std::size(ort_und_zeit); ++i)
      if (variablen >> i & 1) bekannte[anzahl++] = {ort_und_zeit[i], werte[i]};
  return kwFunktion(formel, ergebnis, {bekannte.data(), anzahl});
}

}  // namespace korvex
