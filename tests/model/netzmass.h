// Measures that hold for any mesh of these elements: flux through the sides, exact for warped faces too.
#pragma once

#include <random>
#include <set>

#include "model/mpc.h"
#include "model/pruefnetz.h"
#include "model/vektor.h"

namespace korvex {

inline Vektor ort(int knoten) { return knotenort(knoten); }

// Volume of the cone from the origin to the face with these corners.
inline double kegel(const std::vector<int>& f) {
  const auto dreieck = [&](int a, int b, int c) { return spatprodukt(ort(f[a]), ort(f[b]), ort(f[c])) / 6; };
  if (f.size() < 4) return dreieck(0, 1, 2);
  return (dreieck(0, 1, 2) + dreieck(0, 2, 3) + dreieck(0, 1, 3) + dreieck(1, 2, 3)) / 2;
}

// Corners of all sides of a solid, or of a shell itself.
inline std::vector<std::vector<int>> seiten(int element) {
  const Elementgestalt& gestalt = elementgestalt(elementtyp_lesen(element));
  std::vector<std::vector<int>> liste;
  for (int s = 1; s <= (gestalt.dimension == 3 ? gestalt.seiten : 1); ++s) {
    int ecken[5];
    seitenknoten_ohne_physik_bestimmen(1, element, s, ecken);
    liste.emplace_back(ecken + 1, ecken + 1 + ecken[0]);
  }
  return liste;
}

// Of a solid; of shells the share in the volume that they enclose.
inline double volumen(int element) {
  double summe = 0;
  for (const auto& seite : seiten(element)) summe += kegel(seite);
  return elementgestalt(elementtyp_lesen(element)).dimension == 3 ? -summe : summe;  // sides of solids point inwards
}
inline double gesamtvolumen() {
  double summe = 0;
  for (int e = 1; e <= element_anzahl(); ++e) summe += volumen(e);
  return summe;
}

// The smallest Jacobian at the corners of a tetrahedron, wedge or hexahedron.
inline double kleinste_jacobideterminante(int element) {
  const int *k = elementknoten_lesen(element) + 1, ecken = elementgestalt(elementtyp_lesen(element)).ecken, ring = ecken / 2;
  if (ecken == 4) return 6 * volumen(element);
  double kleinste = HUGE_VAL;
  for (int i = 0; i < ecken; ++i) {
    const int ebene = i / ring * ring, naechste = ebene + (i + 1) % ring, vorige = ebene + (i + ring - 1) % ring;
    const Vektor p = ort(k[i]);
    const double j = spatprodukt(ort(k[naechste]) - p, ort(k[vorige]) - p, ort(k[(i + ring) % ecken]) - p);
    kleinste = std::min(kleinste, ebene ? -j : j);
  }
  return kleinste;
}

// n x n x n cells of hexahedra, two wedges or six tetrahedra each.
inline void block(Pruefnetz& netz, int typ, int n) {
  const int ecken = elementgestalt(typ).ecken;
  std::vector<std::vector<int>> teile = {{0, 1, 2, 3, 4, 5, 6, 7}};
  if (ecken == 6) teile = {{0, 1, 2, 4, 5, 6}, {0, 2, 3, 4, 6, 7}};
  if (ecken == 4) teile = {{0, 1, 2, 6}, {0, 2, 3, 6}, {0, 3, 7, 6}, {0, 7, 4, 6}, {0, 4, 5, 6}, {0, 5, 1, 6}};
  for (int i = 0; i < n * n * n; ++i) {
    const std::vector<Ort> z = zelle(i % n, i / n % n, i / n / n);
    for (const auto& teil : teile) {
      std::vector<Ort> orte;
      for (const int ecke : teil) orte.push_back(z[ecke]);
      netz.element(typ, orte);
    }
  }
}

inline void verzerren(std::mt19937& zufall, float weite) {
  std::uniform_real_distribution<float> schritt(-weite, weite);
  for (int k = 1; k <= knoten_anzahl(); ++k)
    for (int i = 0; i < 3; ++i) knotenkoordinaten(k)[i] += schritt(zufall);
}

// How often an element or a constraint stands at each node, counted anew.
inline bool zaehler_stimmen() {
  std::vector<int> zaehler(knoten_anzahl() + 1);
  for (int e = 1; e <= element_anzahl(); ++e)
    for (const int k : zaehlinhalt(elementknoten_lesen(e))) ++zaehler[k];
  for (int m = 1; m <= mpc_anzahl(); ++m)
    for (int i = 1; i < mpcknoten_lesen(m)[0]; i += 2) ++zaehler[mpcknoten_lesen(m)[i]];
  for (int k = 1; k <= knoten_anzahl(); ++k)
    if (elementanzahl_am_knoten(k) != zaehler[k]) return false;
  return true;
}

}  // namespace korvex
