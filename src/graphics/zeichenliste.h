// What a picture consists of, without OpenGL: points, lines, faces and texts in drawing order. The layers of the 3D view
// fill the list, graphics/zeichen_gl draws it, tests read it.
//
//   stift({.farbe = rot, .breite = 3});       // holds until the next one; every layer begins with stift({})
//   linie(ort(knoten1), ort(knoten2));        // a node that does not exist: nothing is drawn
//   schrift(ort(knoten1), "4711");            // black, whatever the pen
//   stift().farbe = blau;                     // one property of the pen changes
//
// Pieces of one kind that follow one another with the same pen, but for its colour, are one run. Texts do not part them: many
// markers with a label each are two runs, and the labels lie over the markers.
//
//   zeichenliste().stuecke   {LINIEN, pen, 0, 2}  {SCHRIFTEN, pen, 0, 1}
//   zeichenliste().ecken     (x y z, red) (x y z, red)
//   zeichenliste().texte     {(x y z, black), "4711"}
#pragma once

#include <cmath>
#include <limits>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "model/vektor.h"

namespace korvex {

struct Farbe {
  unsigned char r = 0, g = 0, b = 0, a = 255;
  bool operator==(const Farbe&) const = default;
};
constexpr Farbe farbton(float r, float g, float b, float a = 1) {  // shares from 0 to 1
  constexpr auto byte = [](float x) { return static_cast<unsigned char>(x <= 0 ? 0 : x >= 1 ? 255 : x * 255 + 0.5f); };
  return {byte(r), byte(g), byte(b), byte(a)};
}
constexpr Farbe farbwort(int rrggbb) {
  return {static_cast<unsigned char>(rrggbb >> 16), static_cast<unsigned char>(rrggbb >> 8), static_cast<unsigned char>(rrggbb)};
}
inline constexpr Farbe schwarz = farbwort(0), weiss = farbwort(0xFFFFFF), rot = farbwort(0xFF0000), gruen = farbwort(0x00FF00),
                       blau = farbwort(0x0000FF);

enum Tiefe { VORNE, VORNE_ODER_GLEICH, IMMER };  // where something was drawn before: nearer, nearer or equal, always

// BILD: points (toolkit) from the top left corner of the 3D view, in front of the model: Vektor{x, y, 0}.
// ACHSENKREUZ: turned with the model about the place of the axes triad in the lower left corner; a length of 1 has there
// the size that it has in the model at a distance of 100.
enum Raum { MODELL, BILD, ACHSENKREUZ };

struct Stift {
  Farbe farbe = schwarz;
  float breite = 2, punkt = 10;  // points of the screen
  Tiefe tiefe = VORNE;           // IMMER leaves no trace: what comes later is not hidden by it
  Raum raum = MODELL;
  bool beleuchtet = false;  // faces are darker the more they turn away
  bool gemischt = false;    // the alpha of the colours counts
  float vorgezogen = 1;     // distance from the eye, as a share of the true one: node markers before the face they lie on
  bool operator==(const Stift&) const = default;
};

// The last two are the faces and the edges of the model, which are kept in arrays of their own (graphics/haut.h).
enum Stueckart { PUNKTE, LINIEN, DREIECKE, SCHRIFTEN, HAUTFLAECHEN, HAUTKANTEN };
struct Ecke {
  float ort[3];
  Farbe farbe;
  float normale[3];  // unit length, of lit faces
  bool operator==(const Ecke&) const = default;
};
struct Schriftzug {
  Ecke ecke;  // the lower left corner of the first glyph's cell
  std::string text;
  bool operator==(const Schriftzug&) const = default;
};
struct Stueck {
  Stueckart art;
  Stift stift;         // its colour stands at the corners
  int anfang, anzahl;  // of its corners in `ecken`: 1, 2 or 3 for each piece; of texts in `texte`
  bool operator==(const Stueck&) const = default;
};
struct Zeichenliste {
  std::vector<Stueck> stuecke;
  std::vector<Ecke> ecken;
  std::vector<Schriftzug> texte;
  bool operator==(const Zeichenliste&) const = default;
};
Zeichenliste& zeichenliste();  // the one that is being filled
void zeichenliste_leeren();

Stift& stift();
inline void stift(const Stift& neu) { stift() = neu; }

// A piece with a corner that is not finite is left out.
inline constexpr Vektor nirgends{std::numeric_limits<double>::quiet_NaN(), 0, 0};
inline bool ist_irgendwo(const Vektor& p) { return std::isfinite(p.x) && std::isfinite(p.y) && std::isfinite(p.z); }

void punkt(const Vektor& p);
void linie(const Vektor& a, const Vektor& b);
void dreieck(const Vektor& a, const Vektor& b, const Vektor& c);
void viereck(const Vektor& a, const Vektor& b, const Vektor& c, const Vektor& d);
// A convex face; with as many colours as corners it runs smoothly from one to the other. All its parts are lit alike: by
// this normal, or by that of its first four corners.
void vieleck(std::span<const Vektor> ecken, std::span<const Farbe> farben = {}, const Vektor& normale = nirgends);
void haut_zeichnen(Stueckart art);  // with a mixing pen the edges fade where they are dense
void schrift(const Vektor& p, std::string_view text, Farbe farbe = schwarz);

}  // namespace korvex
