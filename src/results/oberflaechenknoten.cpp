/*
 * Marks nodes by the kind of face they lie on, by counting the visible solids that share a face.
 * Flags are only added, so marken has to be cleared by the caller, and a node on both an outer and
 * an inner face ends with 6. An axisymmetric model skips the faces and goes by the values alone.
 */
#include "results/oberflaechenknoten.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <vector>

#include "model/einstellungen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/topologie.h"

namespace korvex {

namespace {

constexpr int knotenwerte = 8;

bool sichtbarer_koerper(int element) {
  return elementgestalt(std::abs(elementtyp_lesen(element))).dimension == 3 && elementshow_lesen(element) == 1;
}

void seite_kennzeichnen(const int* ecken, const int* elemente, int* marken, float* werte) {
  int anzahl = static_cast<int>(std::count_if(elemente + 1, elemente + 1 + elemente[0], sichtbarer_koerper));
  // A face {a, b, b, a} has shrunk to an edge. Its count is halved, so that 2 passes for a single
  // solid.
  if (ecken[0] == 4 && ecken[4] == ecken[1] && ecken[3] == ecken[2]) {
    // Values count from 1: node 2 loses 9 to 15 and keeps 16.
    for (int i = 1; i <= 4; ++i) std::fill_n(werte + knotenwerte * (ecken[i] - 1) + 1, knotenwerte - 1, 0.f);
    anzahl /= 2;
  }
  // A count of 0, where the solids at the face are hidden, also gives 4.
  for (int i = 1; i <= ecken[0]; ++i) marken[ecken[i]] |= anzahl == 1 ? 2 : 4;
}

}  // namespace

void lstdatei_oberflaechenknoten_kennzeichnen(const int* start, const int* liste, int* marken, float* werte) {
  if (rotationssymmetrisch_lesen()) {
    for (int k = 1; k <= knoten_anzahl(); ++k)
      if (std::abs(werte[knotenwerte * (k - 1) + 1]) > 1e-6f) marken[k] |= 2;
    return;
  }
  std::vector<int> elemente(static_cast<std::size_t>(element_anzahl()) + 1);
  for (int e = 1; e <= element_anzahl(); ++e) {
    const Elementgestalt& gestalt = elementgestalt(elementtyp_lesen(e));
    const int* knoten = elementknoten_lesen(e);
    for (int i = 1; i <= knoten[0] && gestalt.dimension == 2; ++i) marken[knoten[i]] |= 1;
    for (int seite = 1; seite <= gestalt.seiten && gestalt.dimension == 3; ++seite) {
      int ecken[5];
      seitenknoten_bestimmen(e, seite, ecken);
      gemeinsame_elemente_der_seitenflaechen(ecken, start, liste, elemente.data());
      seite_kennzeichnen(ecken, elemente.data(), marken, werte);
    }
  }
}

}  // namespace korvex
