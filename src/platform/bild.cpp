/*
 * Draws shapes into the pixel array of a picture and copies between pictures. Rectangles, level
 * and upright lines and copies are cut to the clip rectangle in points, then scaled and written
 * row by row. Slanted lines, arcs, polygons and paths become outlines with float coordinates in
 * points, which the fill and stroke routines turn into pixels.
 */
#include "platform/bild.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <numbers>

#include "platform/pfad.h"

namespace korvex {

namespace {

// Here y counts rows of pixels, not points, so callers scale it first. The cast comes first so
// that the product is not computed in int.
std::uint32_t* zeile(Bild& bild, int y) { return bild.rgb.data() + static_cast<std::size_t>(y) * bild.breite * bild.massstab; }
const std::uint32_t* zeile(const Bild& bild, int y) { return zeile(const_cast<Bild&>(bild), y); }

// A square of w x w points moved from one point to another covers this hexagon.
//    +--+
//    |   \ .
//    +    +
//     \   |
//      +--+
Linienzug strich(int x0, int y0, int x1, int y1, int dicke) {
  // The square reaches from a to b around a point: 0 to 1 for width 1, -1 to 2 for width 3.
  const float a = -(dicke / 2), b = a + dicke;
  const float links = std::min(x0, x1), rechts = std::max(x0, x1), oben = std::min(y0, y1), unten = std::max(y0, y1);
  // y grows downwards, so the line falls when x and y grow together. The direction decides which
  // two corners of the bounding box the hexagon leaves out.
  const bool fallend = (x1 > x0) == (y1 > y0);
  if (fallend)
    return {{links + a, oben + a},   {links + b, oben + a},   {rechts + b, unten + a},
            {rechts + b, unten + b}, {rechts + a, unten + b}, {links + a, oben + b}};
  return {{rechts + b, oben + a}, {rechts + b, oben + b}, {links + b, unten + b},
          {links + a, unten + b}, {links + a, unten + a}, {rechts + a, oben + a}};
}

}  // namespace

Rechteck schnittmenge(Rechteck a, Rechteck b) {
  const int x = std::max(a.x, b.x), y = std::max(a.y, b.y);
  return {x, y, std::max(std::min(a.x + a.breite, b.x + b.breite) - x, 0),
          std::max(std::min(a.y + a.hoehe, b.y + b.hoehe) - y, 0)};
}

Rechteck umschliessend(Rechteck a, Rechteck b) {
  // An empty rectangle at (0, 0) would otherwise stretch the result to that corner.
  if (leer(a)) return b;
  if (leer(b)) return a;
  const int x = std::min(a.x, b.x), y = std::min(a.y, b.y);
  return {x, y, std::max(a.x + a.breite, b.x + b.breite) - x, std::max(a.y + a.hoehe, b.y + b.hoehe) - y};
}

void bild_groesse(Bild& bild, int breite, int hoehe, int massstab) {
  // Built apart from the old picture, whose pixels are still needed for the copy. The clip
  // rectangle starts again as the whole area.
  Bild neu{std::max(breite, 0), std::max(hoehe, 0), massstab, {}, {}};
  neu.ausschnitt = {0, 0, neu.breite, neu.hoehe};
  neu.rgb.resize(static_cast<std::size_t>(neu.breite) * neu.hoehe * massstab * massstab);
  // With another scale the old pixels no longer fit the points, so the picture stays 0 and has to
  // be drawn anew.
  if (massstab == bild.massstab) bild_kopieren(neu, 0, 0, bild, {0, 0, bild.breite, bild.hoehe});
  bild = std::move(neu);
}

std::uint32_t bild_farbe(const Bild& bild, int x, int y) {
  if (x < 0 || y < 0 || x >= bild.breite || y >= bild.hoehe) return 0;
  return zeile(bild, y * bild.massstab)[x * bild.massstab];
}

void bild_fuellen(Bild& bild, Rechteck r, std::uint32_t farbe) {
  const Rechteck p = in_pixeln(schnittmenge(r, bild.ausschnitt), bild.massstab);
  for (int y = p.y; y < p.y + p.hoehe; ++y) std::fill_n(zeile(bild, y) + p.x, p.breite, farbe);
}

void bild_linie(Bild& bild, int x0, int y0, int x1, int y1, int dicke, std::uint32_t farbe) {
  dicke = std::max(dicke, 1);
  const int d = dicke / 2;
  if (y0 == y1) {
    // The end point stays free in both directions: 0 to 10 covers 0 to 9, while 10 to 0 covers 1
    // to 10 and so starts at x1 + 1. With width 3 the first becomes -1 to 10, 12 points.
    const int von = x1 >= x0 ? x0 : x1 + 1;
    if (x0 != x1) bild_fuellen(bild, {von - d, y0 - d, std::abs(x1 - x0) - 1 + dicke, dicke}, farbe);
  } else if (x0 == x1) {
    const int von = y1 >= y0 ? y0 : y1 + 1;
    bild_fuellen(bild, {x0 - d, von - d, dicke, std::abs(y1 - y0) - 1 + dicke}, farbe);
  } else {
    flaeche_fuellen(bild, {strich(x0, y0, x1, y1, dicke)}, farbe);
  }
}

void bild_bogen(Bild& bild, int mx, int my, int radius, float von, float bis, int dicke, std::uint32_t farbe) {
  // Written as a negation, the test also turns away angles that are NaN.
  if (radius <= 0 || !(bis > von)) return;
  const float winkel = std::min(bis - von, 360.f) * std::numbers::pi_v<float> / 180;
  const float start = von * std::numbers::pi_v<float> / 180;
  // The count grows with the root of the radius in pixels, which keeps the chords within about
  // 1/32 pixel of the arc. A full circle of radius 100 at scale 1 takes 126 pieces.
  const int stuecke =
      std::max(8, static_cast<int>(std::ceil(winkel * std::sqrt(static_cast<float>(radius * bild.massstab)) * 2)));
  Linienzug zug;
  // A filled sector starts at its centre; 0.5 leads to the middle of a point.
  if (dicke <= 0) zug.push_back({mx + 0.5f, my + 0.5f});
  for (int i = 0; i <= stuecke; ++i) {
    const float w = start + winkel * i / stuecke;
    zug.push_back({mx + 0.5f + radius * std::cos(w), my + 0.5f - radius * std::sin(w)});
  }
  if (dicke <= 0) return flaeche_fuellen(bild, {zug}, farbe);
  linienzug_zeichnen(bild, zug, static_cast<float>(dicke), farbe);
}

void bild_vieleck(Bild& bild, std::span<const int> punkte, std::uint32_t farbe) {
  Linienzug zug;
  // A last x without its y is ignored.
  for (std::size_t i = 0; i + 1 < punkte.size(); i += 2) zug.push_back({punkte[i] + 0.5f, punkte[i + 1] + 0.5f});
  flaeche_fuellen(bild, {zug}, farbe);
}

void bild_kopieren(Bild& ziel, int x, int y, const Bild& quelle, Rechteck r) {
  // Whatever lies outside one of the two pictures falls away at the same place in both.
  Rechteck q = schnittmenge(r, {0, 0, quelle.breite, quelle.hoehe});
  // What the source lacks on the left moves the target: r from x = -2, 10 wide, copied to 0,
  // leaves 8 points that land at 2. The next line takes the target's own cut back to the source.
  const Rechteck z = schnittmenge({x + q.x - r.x, y + q.y - r.y, q.breite, q.hoehe}, ziel.ausschnitt);
  q = in_pixeln({r.x + z.x - x, r.y + z.y - y, z.breite, z.hoehe}, quelle.massstab);
  const Rechteck p = in_pixeln(z, ziel.massstab);
  for (int i = 0; i < p.hoehe; ++i) std::copy_n(zeile(quelle, q.y + i) + q.x, p.breite, zeile(ziel, p.y + i) + p.x);
}

void bild_pfad(Bild& bild, int x, int y, const Pfad& pfad) {
  std::vector<Linienzug> zuege = pfad_lesen(pfad.verlauf, static_cast<float>(x), static_cast<float>(y));
  // Filling takes all parts of the path as one shape, whereas a line is drawn for each part by
  // itself.
  if (pfad.dicke <= 0) return flaeche_fuellen(bild, zuege, pfad.farbe);
  for (const Linienzug& zug : zuege) linienzug_zeichnen(bild, zug, pfad.dicke, pfad.farbe);
}

}  // namespace korvex
