#include "elements/mitdrehung.h"

#include <cmath>

#include "elements/aufbauart.h"
#include "elements/direktor.h"
#include "model/knoten.h"

namespace korvex {

namespace {

constexpr int n = Balkenwert::variablen;

// ---- Arithmetic that carries the derivatives along

// A value that depends on a and b: f and g are its derivatives by them, h the one by both.
Balkenwert verknuepfen(double wert, double f, const Balkenwert& a, double g, const Balkenwert& b, double h) {
  Balkenwert v;
  v.wert = wert;
  for (int i = 0, ij = 0; i < n; ++i) {
    v.erste[i] = f * a.erste[i] + g * b.erste[i];
    const double ai = h * a.erste[i], bi = h * b.erste[i];
    for (int j = 0; j <= i; ++j, ++ij) v.zweite[ij] = f * a.zweite[ij] + g * b.zweite[ij] + ai * b.erste[j] + bi * a.erste[j];
  }
  return v;
}

Balkenwert operator+(const Balkenwert& a, const Balkenwert& b) { return verknuepfen(a.wert + b.wert, 1, a, 1, b, 0); }
Balkenwert operator-(const Balkenwert& a, const Balkenwert& b) { return verknuepfen(a.wert - b.wert, 1, a, -1, b, 0); }
Balkenwert operator*(const Balkenwert& a, const Balkenwert& b) { return verknuepfen(a.wert * b.wert, b.wert, a, a.wert, b, 1); }
// A function of one value, from its own value and derivatives there.
Balkenwert funktion(const Balkenwert& a, double wert, double erste, double zweite) {
  return verknuepfen(wert, erste, a, 0, a, zweite / 2);
}

Balkenwert kehrwurzel(const Balkenwert& a) {
  const double f = 1 / std::sqrt(a.wert);
  return funktion(a, f, -f / (2 * a.wert), 3 * f / (4 * a.wert * a.wert));
}

// The arc of a sine, as far as an element may bend. Unlike the whole series it bears any value that an iteration tries.
Balkenwert winkel(const Balkenwert& sinus) {
  const double s = sinus.wert;
  return funktion(sinus, s + s * s * s / 6, 1 + s * s / 2, s);
}

struct Richtung {
  Balkenwert x, y, z;
};
Richtung operator+(const Richtung& a, const Richtung& b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
Richtung operator-(const Richtung& a, const Richtung& b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
Richtung operator*(const Balkenwert& f, const Richtung& a) { return {f * a.x, f * a.y, f * a.z}; }
Balkenwert punktprodukt(const Richtung& a, const Richtung& b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
Richtung kreuzprodukt(const Richtung& a, const Richtung& b) {
  return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}
Richtung einheitsrichtung(const Richtung& a) { return kehrwurzel(punktprodukt(a, a)) * a; }

// ---- Where the variables come in

Richtung sehne(const Vektor& jetzt) {
  Richtung r;
  r.x.wert = jetzt.x, r.y.wert = jetzt.y, r.z.wert = jetzt.z;
  r.x.erste[0] = r.y.erste[1] = r.z.erste[2] = 1;
  return r;
}

// The direction e at rest, turned by the rotation t of an end, whose first variable is `stelle`.
Richtung gedreht(const Vektor& e, const Vektor& t, int stelle) {
  constexpr Vektor einheit[3] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
  double erste[3][3], zweite[3][3];
  const Vektor jetzt = e + direktorweg(e, t, true, erste);
  Richtung r;
  r.x.wert = jetzt.x, r.y.wert = jetzt.y, r.z.wert = jetzt.z;
  Balkenwert* const komponenten[3] = {&r.x, &r.y, &r.z};
  for (int c = 0; c < 3; ++c) {
    direktorkruemmung(e, t, einheit[c], zweite);
    for (int i = 0; i < 3; ++i) {
      komponenten[c]->erste[stelle + i] = erste[c][i];
      for (int j = 0; j <= i; ++j) komponenten[c]->zweite[Balkenwert::stelle(stelle + i, stelle + j)] = zweite[i][j];
    }
  }
  return r;
}

}  // namespace

// The stretch from the displacements alone: as the difference of two lengths it would lose its digits.
Stabachse stabachse_bestimmen(const int* knoten, const double* verschiebungen) {
  const Vektor ruhe = knotenort(knoten[2]) - knotenort(knoten[1]), weg = vektor(verschiebungen + 6) - vektor(verschiebungen);
  const double L = laenge(ruhe);
  if (!aufbau_mit_grossen_wegen()) return {1 / L * ruhe, L, L, punktprodukt(weg, 1 / L * ruhe) / L};
  const Vektor jetzt = ruhe + weg;
  const double l = laenge(jetzt);
  return {1 / l * jetzt, l, L, (2 * punktprodukt(ruhe, weg) + punktprodukt(weg, weg)) / (L * (l + L))};
}

std::array<Vektor, 3> mitgedrehte_achsen(const Vektor (&achsen)[3], const Stabachse& stab, const double* verschiebungen) {
  double ableitung[3][3];
  Vektor quer = 2 * achsen[1];
  for (int k = 0; k < 2; ++k) quer = quer + direktorweg(achsen[1], vektor(verschiebungen + 6 * k + 3), true, ableitung);
  const Vektor& E1 = stab.richtung;
  quer = quer - punktprodukt(quer, E1) * E1;
  const Vektor E2 = 1 / laenge(quer) * quer;
  return {E1, E2, kreuzprodukt(E1, E2)};
}

Balkenverformung balkenverformung_bestimmen(const Vektor (&achsen)[3], const Stabachse& stab, const double* verschiebungen) {
  Richtung a[2], b[2], c[2];
  for (int k = 0; k < 2; ++k) {
    const Vektor t = vektor(verschiebungen + 6 * k + 3);
    a[k] = gedreht(achsen[0], t, 3 + 3 * k);
    b[k] = gedreht(achsen[1], t, 3 + 3 * k);
    c[k] = gedreht(achsen[2], t, 3 + 3 * k);
  }
  const Richtung w = sehne(stab.laenge * stab.richtung), E1 = einheitsrichtung(w), mittel = b[0] + b[1],
                 E2 = einheitsrichtung(mittel - punktprodukt(mittel, E1) * E1), gegen_E3 = kreuzprodukt(E2, E1);
  const Balkenwert verdrehung = punktprodukt(c[0], b[1]) - punktprodukt(b[0], c[1]);  // twice its sine
  Balkenverformung v = {punktprodukt(w, E1),
                        winkel(punktprodukt(a[0], E2)),
                        winkel(punktprodukt(a[1], E2)),
                        winkel(punktprodukt(a[0], gegen_E3)),
                        winkel(punktprodukt(a[1], gegen_E3)),
                        winkel(funktion(verdrehung, verdrehung.wert / 2, 0.5, 0))};
  v[STRECKUNG].wert = stab.dehnung * stab.ruhelaenge;
  return v;
}

}  // namespace korvex
