// What the elements of a flow give to their nodes, added up.
//
//   // volume at each node
//   const auto v = knotensummen<1>([](const Stroemungselement& e, std::array<double, 1>* beitrag) {
//     for (int i = 0; i < e.punktzahl; ++i)
//       for (int k = 0; k < e.anzahl; ++k) beitrag[k][0] += e.punkte[i].n[k] * e.punkte[i].dv;
//   });
//   v[4711][0];
//
// All threads compute, a portion of elements at a time, and then add, each for nodes of its own. Every node gets its terms in
// element order, so the sum is the same for any number of threads.
#pragma once

#include <algorithm>
#include <array>
#include <vector>

#include "elements/stroemung.h"
#include "model/element.h"
#include "model/knoten.h"
#include "platform/faeden.h"

namespace korvex {

template <std::size_t breite, class Beitrag>
std::vector<std::array<double, breite>> knotensummen(Beitrag beitrag) {
  constexpr int portion = 2048;
  using Werte = std::array<double, breite>;
  std::vector<Werte> summe(static_cast<std::size_t>(knoten_anzahl()) + 1);
  std::vector<Werte> puffer(static_cast<std::size_t>(std::min(portion, element_anzahl())) * stroemungsknoten);
  const int teile = faeden_anzahl();
  for (int von = 1; von <= element_anzahl(); von += portion) {
    const int bis = std::min(von + portion - 1, element_anzahl());
    const auto platz = [&](int element) { return &puffer[static_cast<std::size_t>(element - von) * stroemungsknoten]; };
    parallel_schleife(von, bis, 32, [&](long long a, long long b) {
      for (int e = static_cast<int>(a); e <= b; ++e) {
        std::fill_n(platz(e), stroemungsknoten, Werte{});
        Stroemungselement s;
        if (!stroemungselement(e) || stroemungselement_leer(e) || !stroemungselement_lesen(e, &s)) continue;
        trockene_teile_weglassen(s);
        beitrag(s, platz(e));
      }
    });
    parallel_aufgaben(teile, [&](int teil, int) {
      for (int e = von; e <= bis; ++e) {
        if (!stroemungselement(e)) continue;
        const int* knoten = elementknoten_lesen(e);
        for (int k = 1; k <= knoten[0]; ++k) {
          if ((knoten[k] >> 6) % teile != teil) continue;
          for (std::size_t i = 0; i < breite; ++i) summe[knoten[k]][i] += platz(e)[k - 1][i];
        }
      }
    });
  }
  return summe;
}

}  // namespace korvex
