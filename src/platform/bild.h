// A picture: a plain array of RGB words that everything of the interface is drawn into.
//
//   Bild b;
//   bild_groesse(b, 200, 100, 1);
//   bild_fuellen(b, {10, 10, 50, 20}, 0xFFFFFF);
//   bild_linie(b, 0, 0, 10, 0, 1, 0x000000);  // sets the points 0 to 9: the end point stays free
//   bild_farbe(b, 9, 0) == 0x000000;
//
// All coordinates are points. A point is `massstab` x `massstab` pixels, so that the interface has the same layout on
// every screen: one pixel on a common one, two by two on a 4K screen. What would be drawn beyond the edge is cut off.
#pragma once

#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

namespace korvex {

struct Rechteck {
  int x = 0, y = 0, breite = 0, hoehe = 0;

  bool operator==(const Rechteck&) const = default;
};
Rechteck schnittmenge(Rechteck a, Rechteck b);   // no width or no height when they have nothing in common
Rechteck umschliessend(Rechteck a, Rechteck b);  // the smallest around both; an empty one does not count
inline bool leer(Rechteck r) { return r.breite <= 0 || r.hoehe <= 0; }

struct Bild {
  int breite = 0, hoehe = 0;       // points
  int massstab = 1;                // pixels per point
  Rechteck ausschnitt;             // nothing is drawn outside; at first everything
  std::vector<std::uint32_t> rgb;  // 0x00RRGGBB, breite * massstab pixels a row, the top row first
};
inline Rechteck in_pixeln(Rechteck r, int massstab) {
  return {r.x * massstab, r.y * massstab, r.breite * massstab, r.hoehe * massstab};
}

void bild_groesse(Bild& bild, int breite, int hoehe, int massstab);  // the content stays where it is, what is new is 0
std::uint32_t bild_farbe(const Bild& bild, int x, int y);            // 0 outside

void bild_fuellen(Bild& bild, Rechteck r, std::uint32_t farbe);
void bild_linie(Bild& bild, int x0, int y0, int x1, int y1, int dicke, std::uint32_t farbe);
// Around (mx, my), from one angle counter-clockwise to the other, in degrees; dicke 0 fills the sector.
void bild_bogen(Bild& bild, int mx, int my, int radius, float von, float bis, int dicke, std::uint32_t farbe);
void bild_vieleck(Bild& bild, std::span<const int> punkte, std::uint32_t farbe);  // filled; x, y, x, y, ...

// Copies r of the source to (x, y). Both have the same scale.
void bild_kopieren(Bild& ziel, int x, int y, const Bild& quelle, Rechteck r);

// A shape with smooth edges, at home on any scale: icons, check marks, polygons.
//   M x y  begin      L x y  line to      C x y x y x y  curve to      Z  close      O x y r  circle
// dicke 0 fills the shape, otherwise it is drawn as a line of that width with round ends.
//   bild_pfad(b, 20, 10, {0x3399FF, 2, "M3 7 L6 10 L11 4"});  // a tick, its corner (0, 0) at (20, 10)
struct Pfad {
  std::uint32_t farbe;
  float dicke;
  std::string_view verlauf;
};
void bild_pfad(Bild& bild, int x, int y, const Pfad& pfad);

}  // namespace korvex
