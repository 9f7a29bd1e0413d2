/*
 * Maps result values to places on a scale of n bands and from there to colours, and divides faces
 * by them. skalenlage turns a value into a place from 0 to n, band_an into a band number,
 * bandfarbe into a colour. For flat bands, diskrete_farbstufen replaces the values at the corners
 * by places before anything is cut, so bounds are whole numbers on linear and logarithmic scales
 * alike. feine_aufloesung instead keeps the values and interpolates them in small cells.
 */
#include "graphics/farbskala.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "model/einstellungen.h"

namespace korvex {

namespace {

constexpr int kleinste_bandzahl = 2;
constexpr double weit_weg = 1e6;  // bands: farther out nothing can be told apart

// From blue (0) over cyan, green and yellow to red (1).
Farbe palette(float c) {
  // In each quarter one channel runs while the others stand still: 0.125 gives red 0, green 0.5,
  // blue 1.
  if (c <= 0.25f) return farbton(0, 4 * c, 1);
  if (c <= 0.5f) return farbton(0, 1, 2 - 4 * c);
  if (c <= 0.75f) return farbton(4 * c - 2, 1, 0);
  return farbton(1, 4 - 4 * c, 0);
}

// Takes from the polygon what lies below the bound. Each cut runs from the lower corner to the upper one, whichever way the
// polygon turns.
Vieleck unten_abschneiden(Vieleck& rest, float grenze) {
  Vieleck unten, oben;
  for (int i = 0; i < rest.anzahl; ++i) {
    const Wertpunkt &p = rest.ecke[i], &q = rest.ecke[(i + 1) % rest.anzahl];
    // A corner exactly on the bound belongs to both parts and needs no cut, which is why the test
    // below is strict; that also keeps the divisor above zero.
    if (p.wert <= grenze) unten.anfuegen(p);
    if (p.wert >= grenze) oben.anfuegen(p);
    const auto [tief, hoch] = std::minmax(p, q, [](const Wertpunkt& a, const Wertpunkt& b) { return a.wert < b.wert; });
    if (!(tief.wert < grenze && grenze < hoch.wert)) continue;
    // Neighbouring faces pass a shared edge in opposite directions. Starting from the lower value
    // gives both the same point, so no gap opens between them.
    Wertpunkt schnitt =
        zwischenpunkt(tief, hoch, (static_cast<double>(grenze) - tief.wert) / (static_cast<double>(hoch.wert) - tief.wert));
    // Set exactly, as a rounded value could fall on the wrong side of the bound.
    schnitt.wert = grenze;
    unten.anfuegen(schnitt);
    oben.anfuegen(schnitt);
  }
  rest = oben;
  return unten;
}

// Corners that carry places on the scale.
int dreieck_in_baender(const Farbskala& skala, Vieleck dreieck, Farbstueck* stuecke) {
  // No place may be NaN here. Places 0.5, 1.5 and 2.5 on a scale of five bands give a triangle in
  // band 0, a piece with five corners in band 1 and a triangle in band 2.
  const auto [kleinste, groesste] = std::ranges::minmax(dreieck.ecken(), {}, &Wertpunkt::wert);
  const int letztes = band_an(skala, groesste.wert);
  int anzahl = 0;
  const auto ablegen = [&](const Vieleck& stueck, int band) {
    // A corner or an edge that only touches a bound leaves one or two points, which are no face.
    if (stueck.anzahl > 2) stuecke[anzahl++] = {stueck, band};
  };
  for (int band = band_an(skala, kleinste.wert); band < letztes; ++band)
    ablegen(unten_abschneiden(dreieck, static_cast<float>(band + 1)), band);
  ablegen(dreieck, letztes);
  return anzahl;
}

}  // namespace

Farbskala farbskala_lesen() {
  return {.minimum = Ergebnisminimum_lesen(),
          .maximum = Ergebnismaximum_lesen(),
          .baender = std::clamp(Ergebnisintervalle_lesen(), kleinste_bandzahl, groesste_bandzahl),
          .logarithmisch = Ergebnisskalierung_lesen() == 1,
          .umgekehrt = Inverse_Palette_lesen() != 0,
          .weisser_rand = Weisser_Randbereich_lesen() != 0};
}

float skalenlage(const Farbskala& skala, float wert) {
  // With 0 to 10 in five bands, 4 lies at 2 and -2 at -1. On a logarithmic scale each band is a
  // tenth of the next: the full span lies at 5, a tenth of it at 4. Values at or below the minimum
  // have no logarithm and end at 0, so they count as the lowest band. A scale without span puts
  // finite values in the middle.
  if (!std::isfinite(wert)) return std::numeric_limits<float>::quiet_NaN();
  const double spanne = static_cast<double>(skala.maximum) - skala.minimum, n = skala.baender;
  if (spanne == 0) return static_cast<float>(n / 2);
  const double x = (static_cast<double>(wert) - skala.minimum) / spanne;
  const double lage = skala.logarithmisch ? n + std::log10(std::max(x, std::numeric_limits<double>::min())) : n * x;
  return static_cast<float>(std::clamp(lage, skala.logarithmisch ? 0 : -weit_weg, weit_weg));
}

float skalenwert(const Farbskala& skala, float lage) {
  // The inverse of skalenlage within the scale. Logarithmically, place 0 is not the minimum but
  // lies 10^-n of the span above it.
  const double n = skala.baender, x = skala.logarithmisch ? std::pow(10., lage - n) : lage / n;
  return static_cast<float>(skala.minimum + x * (static_cast<double>(skala.maximum) - skala.minimum));
}

int band_an(const Farbskala& skala, float lage) {
  if (std::isnan(lage)) return OHNE_WERT;
  // Tested before the conversion to int, which would turn -0.5 into band 0. The end of the scale
  // still belongs to the last band: of five, place 5 is band 4, while 5.1 is band 5, above the
  // scale.
  if (lage < 0) return UNTER_DER_SKALA;
  const float ende = static_cast<float>(skala.baender);
  return lage == ende ? skala.baender - 1 : static_cast<int>(std::min(lage, ende));
}

Farbe bandfarbe(const Farbskala& skala, int band) {
  const int n = skala.baender;
  if (band == OHNE_WERT || (skala.weisser_rand && (band < 0 || band >= n))) return weiss;
  if (band < 0) return palette(0);
  if (band >= n) return palette(1);
  // The outer bands get the pure ends of the palette, the others the colour of their middle: band
  // 1 of 5 has 0.3.
  const float c = band == 0 ? 0 : band == n - 1 ? 1 : (static_cast<float>(band) + 0.5f) / static_cast<float>(n);
  return palette(skala.umgekehrt ? 1 - c : c);
}

Wertpunkt zwischenpunkt(const Wertpunkt& a, const Wertpunkt& b, double t) {
  return {a.ort + t * (b.ort - a.ort), static_cast<float>(a.wert + t * (b.wert - a.wert))};
}

int diskrete_farbstufen(const Farbskala& skala, std::span<const Wertpunkt> flaeche, Farbstueck* stuecke) {
  // The face must have three or four corners; four are split along the diagonal 0-2. A corner
  // without a finite value leaves its whole triangle without bands, and both triangles if it lies
  // on the diagonal. The caller provides the room for the pieces.
  constexpr std::size_t dreiecke[][3] = {{0, 1, 2}, {2, 3, 0}};
  int anzahl = 0;
  for (std::size_t d = 0; d + 2 < flaeche.size(); ++d) {
    Vieleck dreieck;
    for (const std::size_t i : dreiecke[d]) {
      dreieck.anfuegen(flaeche[i]);
      dreieck.ecke[dreieck.anzahl - 1].wert = skalenlage(skala, flaeche[i].wert);
    }
    if (std::ranges::any_of(dreieck.ecken(), [](const Wertpunkt& p) { return std::isnan(p.wert); }))
      stuecke[anzahl++] = {dreieck, OHNE_WERT};
    else
      anzahl += dreieck_in_baender(skala, dreieck, stuecke + anzahl);
  }
  return anzahl;
}

//   4---3        3
//   |_|_|        |\         n = 2: columns along the edge 1-2, those of a triangle closed by one
//   | | |        |_|\ .
//   1---2        1---2
std::vector<Vieleck> feine_aufloesung(int n, std::span<const Wertpunkt> flaeche) {
  const bool dreieck = flaeche.size() == 3;
  const auto punkt = [&](int i, int j) {
    const float u = static_cast<float>(i) / static_cast<float>(n), v = static_cast<float>(j) / static_cast<float>(n);
    // Bilinear weights for four corners, area weights for three; n must be at least 1. Cells
    // compute a common corner from the same i and j, so they meet exactly.
    const float gewichte[2][4] = {{(1 - u) * (1 - v), u * (1 - v), u * v, (1 - u) * v}, {1 - u - v, u, v}};
    Wertpunkt p{};
    for (std::size_t k = 0; k < flaeche.size(); ++k) {
      p.ort = p.ort + static_cast<double>(gewichte[dreieck][k]) * flaeche[k].ort;
      p.wert += gewichte[dreieck][k] * flaeche[k].wert;
    }
    return p;
  };
  std::vector<Vieleck> zellen;
  for (int i = 0; i < n; ++i) {
    // Column i of a triangle has one quadrilateral fewer than the one before: n = 2 gives one and
    // a triangle, then only a triangle, three cells in all.
    const int vierecke = dreieck ? n - i - 1 : n;
    for (int j = 0; j < vierecke; ++j)
      zellen.push_back({4, {punkt(i, j), punkt(i + 1, j), punkt(i + 1, j + 1), punkt(i, j + 1)}});
    if (dreieck) zellen.push_back({3, {punkt(i, vierecke), punkt(i + 1, vierecke), punkt(i, vierecke + 1)}});
  }
  return zellen;
}

}  // namespace korvex
