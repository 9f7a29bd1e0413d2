#include "elements/mitdrehung.h"

#include <algorithm>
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

// The angle of a sine and a cosine. It grows up to half a turn: an element that gave way beyond a right angle would come to rest
// folded over.
Balkenwert winkel(const Balkenwert& sinus, const Balkenwert& cosinus) {
  constexpr double fast_gerade = 1e-3, kleinstes = 1e-12;
  const double c = cosinus.wert, q = 1 - c;
  double f = 1 + q * (1. / 3 + q * (2. / 15 + q * 2 / 35)), erste = -1. / 3 - q * (4. / 15 + q * 6 / 35),
         zweite = 4. / 15 + q * 12 / 35;
  if (q > fast_gerade) {
    const double s2 = std::max(q * (1 + c), kleinstes);
    f = std::acos(std::max(c, -1.)) / std::sqrt(s2);
    erste = (c * f - 1) / s2;
    zweite = (f + 3 * c * erste) / s2;
  }
  return funktion(cosinus, f, erste, zweite) * sinus;
}

// How much longer a beam is than its chord, by the slopes of both ends against that.
Balkenwert bogen(double ruhelaenge, const Balkenwert& a, const Balkenwert& b) {
  const Balkenwert s = a * (a + a - b) + (b + b) * b;
  return funktion(s, ruhelaenge / 30 * s.wert, ruhelaenge / 30, 0);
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
  const Vektor E2 = normiert(quer);
  return {E1, E2, kreuzprodukt(E1, E2)};
}

Balkenverformung balkenverformung_bestimmen(const Vektor (&achsen)[3], const Stabachse& stab, const double* verschiebungen,
                                            bool gebogen) {
  Richtung a[2], b[2], c[2];
  for (int k = 0; k < 2; ++k) {
    const Vektor t = vektor(verschiebungen + 6 * k + 3);
    a[k] = gedreht(achsen[0], t, 3 + 3 * k);
    b[k] = gedreht(achsen[1], t, 3 + 3 * k);
    c[k] = gedreht(achsen[2], t, 3 + 3 * k);
  }
  const Richtung w = sehne(stab.laenge * stab.richtung), E1 = einheitsrichtung(w), mittel = b[0] + b[1],
                 E2 = einheitsrichtung(mittel - punktprodukt(mittel, E1) * E1), gegen_E3 = kreuzprodukt(E2, E1);
  const Balkenwert quer = punktprodukt(c[0], b[1]) - punktprodukt(b[0], c[1]),
                   laengs = punktprodukt(b[0], b[1]) + punktprodukt(c[0], c[1]),
                   kehrwert = kehrwurzel(quer * quer + laengs * laengs);
  Balkenverformung v;
  v[STRECKUNG] = punktprodukt(w, E1);
  v[STRECKUNG].wert = stab.dehnung * stab.ruhelaenge;
  for (int k = 0; k < 2; ++k) {
    const Balkenwert entlang = punktprodukt(a[k], E1);
    v[NEIGUNG3_ANFANG + k] = winkel(punktprodukt(a[k], E2), entlang);
    v[NEIGUNG2_ANFANG + k] = winkel(punktprodukt(a[k], gegen_E3), entlang);
  }
  v[VERDREHUNG] = winkel(kehrwert * quer, kehrwert * laengs);
  for (const int anfang : {NEIGUNG3_ANFANG, NEIGUNG2_ANFANG})
    if (gebogen) v[STRECKUNG] = v[STRECKUNG] + bogen(stab.ruhelaenge, v[anfang], v[anfang + 1]);
  return v;
}

}  // namespace korvex
