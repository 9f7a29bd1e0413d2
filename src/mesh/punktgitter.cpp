/*
 * Sorts nodes into cubic cells counted from their lowest coordinates, so that a visit finds each
 * row of cells by bisection.
 */
#include "mesh/punktgitter.h"

#include <tuple>

namespace korvex {

Punktgitter punktgitter_anlegen(std::span<const int> knoten, float abstand) {
  constexpr double zellen = 1 << 20;  // at most, in each direction
  Punktgitter g = {{}, abstand, static_cast<double>(abstand), {0, 0, 0}};
  for (int i = 0; i < 3 && !knoten.empty(); ++i) {
    const auto wert = [&](int k) { return static_cast<double>(knotenkoordinaten(k)[i]); };
    const auto [unten, oben] = std::ranges::minmax(knoten, {}, wert);
    g.anfang[i] = wert(unten);
    // Wider cells keep places within 21 bits: an extent of 1000 at distance 0.0001 gives about
    // 0.00095.
    g.kante = std::max(g.kante, (wert(oben) - wert(unten)) / zellen);
  }
  for (const int k : knoten) {
    const float* ort = knotenkoordinaten(k);
    const std::int64_t zelle = gitterzelle(gitterort(g, k, 0), gitterort(g, k, 1), gitterort(g, k, 2));
    g.plaetze.push_back({zelle, k, {ort[0], ort[1], ort[2]}});
  }
  // lower_bound needs the order by cell; the node settles ties whatever the input order.
  std::ranges::sort(g.plaetze,
                    [](const auto& a, const auto& b) { return std::tie(a.zelle, a.knoten) < std::tie(b.zelle, b.knoten); });
  return g;
}

}  // namespace korvex
