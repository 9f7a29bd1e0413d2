/*
 * Gathers at each corner the areas of the faces that meet there, then gives each face its own mean
 * at each of its points. Questions for a node or a weighted place only look these up, so they need
 * a face that was in the list; at() throws for others.
 */
#include "contact/maschenweite.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "mesh/seiten.h"
#include "model/vektor.h"

namespace korvex {

namespace {

Maschenweite& operator+=(Maschenweite& a, const Maschenweite& b) {
  a.flaeche += b.flaeche, a.je_knoten += b.je_knoten;
  return a;
}
Maschenweite operator*(double f, const Maschenweite& a) { return {f * a.flaeche, f * a.je_knoten}; }

// `a` and `b` are normals of faces, as long as these are large.
bool geht_glatt_weiter(const Vektor& a, const Vektor& b, bool blech) {
  // Multiplied out instead of divided, so a face without area gives 0 > 0, false, and no NaN.
  const double gleich = punktprodukt(a, b);
  return (blech ? std::abs(gleich) : gleich) > glatt_weiter * laenge(a) * laenge(b);
}

}  // namespace

bool Maschenweite::feiner_als(const Maschenweite& andere) const {
  constexpr double halb = 0.5;  // faces of even free meshes differ by nearly as much
  // Area 3 with eight nodes against 4 with four: 0.375 < 0.5 holds, 3 < 2 doesn't, so it isn't
  // finer.
  return flaeche < halb * andere.flaeche && je_knoten < halb * andere.je_knoten;
}

Maschenweite Maschenweiten::am_knoten(int flaeche, int knoten) const {
  const Formpunkte f = seite_lesen(flaeche);
  // The search stops before the last node: what isn't found counts as that one, so the node must
  // belong to the face.
  return an_punkten.at(flaeche)[std::find(f.knoten + 1, f.knoten + f.anzahl(), knoten) - (f.knoten + 1)];
}

Maschenweite Maschenweiten::an_stelle(int flaeche, std::span<const float> gewichte) const {
  Maschenweite summe;
  for (auto w = an_punkten.at(flaeche).begin(); const float g : gewichte) summe += static_cast<double>(g) * *w++;
  return summe;
}

Maschenweiten maschenweiten_bestimmen(std::span<const int> flaechen) {
  struct Flaeche {
    Vektor normale;
    Maschenweite weite;
  };
  std::unordered_map<int, std::vector<Flaeche>> am_knoten;
  for (const int flaeche : flaechen) {
    const Formpunkte f = seite_lesen(flaeche);
    const Vektor n = flaechenvektor(f);
    for (int i = 1; i <= f.ecken; ++i) am_knoten[f.knoten[i]].push_back({n, {laenge(n), laenge(n) / f.anzahl()}});
  }
  Maschenweiten weiten;
  for (const int flaeche : flaechen) {
    const Formpunkte f = seite_lesen(flaeche);
    const Vektor hier = flaechenvektor(f);
    auto& punkte = weiten.an_punkten[flaeche];
    for (int i = 1; i <= f.ecken; ++i) {
      Maschenweite summe;
      int anzahl = 0;
      for (const auto& [normale, weite] : am_knoten.at(f.knoten[i]))
        if (geht_glatt_weiter(hier, normale, ist_blech(flaeche))) summe += weite, ++anzahl;
      // A face without area matches nothing, not even itself: max() then keeps the divisor at 1,
      // the result at 0.
      punkte[i - 1] = 1. / std::max(anzahl, 1) * summe;
    }
    for (int i = 1; i <= f.mitten; ++i) {
      // A copy, as += below changes it; the corners must be complete by now.
      Maschenweite beide = punkte[i - 1];
      punkte[f.ecken + i - 1] = 0.5 * (beide += punkte[naechste_ecke(f, i) - 1]);
    }
  }
  return weiten;
}

}  // namespace korvex
