// Dense lower triangles are stored in block columns, so that little room goes to the upper half and every block is an
// ordinary column-major matrix for the BLAS:
//
//   0            block column j holds the rows from its own first column on;
//   0 0          its leading dimension is the number of these rows
//   0 0 1
//   0 0 1 1
//
// The tiles follow from the size of a front alone. So every number is computed by the same calls, whoever makes them.
#pragma once

namespace korvex {

constexpr int kachelbreite_maximal = 192;

struct Kacheln {
  int laenge = 0, anzahl = 0, breite = 1;  // `laenge` rows or columns in `anzahl` tiles; the last one may be narrower

  constexpr explicit Kacheln(int n) : laenge(n), anzahl((n + kachelbreite_maximal - 1) / kachelbreite_maximal) {
    if (anzahl) breite = ((n + anzahl - 1) / anzahl + 3) / 4 * 4;
  }
  constexpr int anfang(int i) const { return i * breite < laenge ? i * breite : laenge; }
  constexpr int groesse(int i) const { return anfang(i + 1) - anfang(i); }
};

// Values before block column j of a trapezoid with `hoehe` rows in its first column.
constexpr long long spaltenanfang(const Kacheln& k, int hoehe, int j) {
  const long long b = k.breite, voll = j < k.anzahl ? j : k.anzahl - 1;
  long long summe = voll > 0 ? b * (voll * hoehe - b * (voll * (voll - 1) / 2)) : 0;
  if (j >= k.anzahl && k.anzahl > 0) summe += static_cast<long long>(k.groesse(k.anzahl - 1)) * (hoehe - k.anfang(k.anzahl - 1));
  return summe;
}

// Values of the factor's part of a front, and of its remainder.
constexpr long long faktorwerte(int spalten, int hoehe) {
  return spaltenanfang(Kacheln(spalten), hoehe, Kacheln(spalten).anzahl);
}
constexpr long long restwerte(int rest) { return faktorwerte(rest, rest); }

}  // namespace korvex
