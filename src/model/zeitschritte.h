// The steps of a run that is static or over time, from 1.
//
//   *STATIC            0.4, 0.8, 1.0: what is left behind the second one is a step of its own, unless it is a tiny rest
//   0.4, 1.0
#pragma once

#include <algorithm>
#include <cmath>

#include "model/einstellungen.h"
#include "model/text.h"

namespace korvex {

struct Zeitschritte {
  double weite = wie_geschrieben(schrittweite()), dauer = berechnungsdauer();
  long long anzahl = std::max(1LL, std::llround(std::ceil(dauer / weite - 0.1)));
  float ende(long long i) const { return static_cast<float>(std::min(static_cast<double>(i) * weite, dauer)); }
};

}  // namespace korvex
