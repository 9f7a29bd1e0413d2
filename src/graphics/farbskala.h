// Results become colours: one scale for faces, sections and legend.
//
//            minimum                      maximum
//               |  0  |  1  |  ...  | N-1 |              N bands, each of one flat colour
//        white   blue   cyan, green,  red    white       outside: or blue and red, when the white margin is off
//
//   const Farbskala skala = farbskala_lesen();               // the settings, once for a picture
//   bandfarbe(skala, farbband(skala, *knotenprepostergebnis(k)));
//
// A place on the scale counts in bands, so colours change at whole numbers, and faces are cut there.
#pragma once

#include <span>
#include <vector>

#include "graphics/zeichenliste.h"

namespace korvex {

struct Farbskala {
  float minimum = 0, maximum = 1;
  int baender = 15;
  bool logarithmisch = false;  // a decade for each band, down from the maximum
  bool umgekehrt = false;      // red first
  bool weisser_rand = true;
  bool operator==(const Farbskala&) const = default;
};
Farbskala farbskala_lesen();

// 0 at the minimum, N at the maximum. The logarithmic scale has nothing below 0.
float skalenlage(const Farbskala& skala, float wert);
float skalenwert(const Farbskala& skala, float lage);  // the way back

// 0 to N - 1 on the scale, N above it, and these:
constexpr int UNTER_DER_SKALA = -1, OHNE_WERT = -2;  // the latter for a value that is not finite
int band_an(const Farbskala& skala, float lage);
inline int farbband(const Farbskala& skala, float wert) { return band_an(skala, skalenlage(skala, wert)); }
Farbe bandfarbe(const Farbskala& skala, int band);

// A corner of a face, or of a piece that was cut from it.
struct Wertpunkt {
  Vektor ort;
  float wert;
};
Wertpunkt zwischenpunkt(const Wertpunkt& a, const Wertpunkt& b, double t);  // a at 0, b at 1

struct Vieleck {
  int anzahl = 0;
  Wertpunkt ecke[5];
  std::span<const Wertpunkt> ecken() const { return {ecke, static_cast<std::size_t>(anzahl)}; }
  void anfuegen(const Wertpunkt& p) { ecke[anzahl++] = p; }
};

// A face of three or four corners in flat colours. The pieces turn as the face does; their corners carry places on the scale.
// A quadrilateral is cut as the triangles (1, 2, 3) and (3, 4, 1). Two faces cut their common edge at the same points to the
// bit, so no gap opens between them.
//
//   Farbstueck stuecke[groesste_stueckzahl];
//   const int anzahl = diskrete_farbstufen(skala, flaeche, stuecke);
struct Farbstueck : Vieleck {
  int band;
};
constexpr int groesste_bandzahl = 25, groesste_stueckzahl = 2 * (groesste_bandzahl + 2);
int diskrete_farbstufen(const Farbskala& skala, std::span<const Wertpunkt> flaeche, Farbstueck* stuecke);

// The same face in cells, n along each edge, whose colours are to blend between their corners.
std::vector<Vieleck> feine_aufloesung(int n, std::span<const Wertpunkt> flaeche);

}  // namespace korvex
