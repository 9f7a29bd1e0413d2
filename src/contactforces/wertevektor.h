// Long vectors of a contact: a value for each degree of freedom from 1, or for each place where bodies may touch.
//
//   const Werte rest = summe(last, -1, getragen);   // last - getragen
//   if (norm(rest) < genau * norm(last)) ...
#pragma once

#include <cblas.h>

#include <algorithm>
#include <cmath>
#include <vector>

#include "model/arbeitsfelder.h"
#include "model/knoten.h"
#include "model/vektor.h"

namespace korvex {

using Werte = std::vector<double>;

inline double produkt(const Werte& a, const Werte& b) { return cblas_ddot(static_cast<int>(a.size()), a.data(), 1, b.data(), 1); }
inline double norm(const Werte& f) { return std::sqrt(produkt(f, f)); }
inline double groesster_betrag(const Werte& f) {
  return f.empty() ? 0 : std::abs(f[cblas_idamax(static_cast<int>(f.size()), f.data(), 1)]);
}

inline void addieren(Werte& a, double faktor, const Werte& b) {  // b may be empty
  cblas_daxpy(static_cast<int>(b.size()), faktor, b.data(), 1, a.data(), 1);
}
inline Werte summe(Werte a, double faktor, const Werte& b) {
  addieren(a, faktor, b);
  return a;
}

// How much of something still counts: all of it up to the one limit, nothing from the other one on.
inline double abnehmend(double x, double von, double bis) { return std::clamp((bis - x) / (bis - von), 0., 1.); }

// Of a node; `weg(k)` is where that of node k begins.
double groesster_weg(const auto& weg) {
  double groesster = 0;
  for (int k = 1; k <= knoten_anzahl(); ++k)
    if (strukturknoten(k)) groesster = std::max(groesster, laenge(vektor(weg(k))));
  return groesster;
}
inline double groesste_verschiebung() { return groesster_weg(knotenverschiebungen); }

}  // namespace korvex
