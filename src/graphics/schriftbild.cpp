/*
 * Makes the picture of the font from strokes and measures texts with it. init_font keeps one
 * picture and rebuilds it when the scale changes: zeichnen marks the samples under the pen, stufe
 * counts them for each pixel, and deckkraft turns the degree into a byte. At scale 1 two
 * characters are then overwritten with their handmade pixels. Rows count upwards from the bottom
 * in samples and picture alike, and darstellbar reduces texts to the characters that exist here.
 */
#include "graphics/schriftbild.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <numbers>
#include <utility>

#include "model/vektor.h"
#include "platform/buchstaben.h"

namespace korvex {

namespace {

constexpr double stiftbreite = 2;
constexpr int luecke = 2;  // behind each character
// Divided by the scale this gives the samples per pixel, so the scale must lie between 1 and 16;
// beyond that a pixel would have none.
constexpr int proben_je_punkt = 16;

enum Strichart { KEINER, BALKEN, HINAUF, HINAB, FLACH_HINAUF, FLACH_HINAB, BOGEN };
struct Strich {
  Strichart art = KEINER;
  double links, unten, rechts, oben;
  double von = 0, bis = 360;
};
struct Glyphenform {
  char zeichen;
  int breite;  // advance, points
  Strich striche[6];
};
constexpr Glyphenform formen[] = {
#include "graphics/glyphen.inc"
};
// formen is indexed by the character's code less erstes_zeichen. Only the number is checked here;
// the entries must also stand in the order of the codes.
static_assert(std::size(formen) == zeichenzahl);

// Two characters were set pixel by pixel: degrees of coverage, row by row from the top, without the gap behind them.
struct Handsatz {
  char zeichen;
  int oberste_zeile;
  std::string_view pixel;
};
// clang-format off
constexpr Handsatz handsaetze[] = {
    {'R', 17, "111114A..."
              "1111111A.."
              "11..E713.."
              "11...E11.."
              "11...E11.."
              "11..E716.."
              "1111114E.."
              "111111B..."
              "11..B11C.."
              "11...914.."
              "11....31A."
              "11....C11E"
              "11.....615"},
    {'g', 14, ".D5117E11"
              "E21111511"
              "813C.C311"
              "31C...C11"
              "11.....11"
              "11.....11"
              "31C...C11"
              "813C.C311"
              "E21111511"
              ".D5116D12"
              "......A14"
              ".5C.EA119"
              ".1111114."
              ".B51138E."}};
// clang-format on

// A pixel has one of 14 degrees of coverage, from 1 (full) to 14 (a trace that no longer shows).
constexpr int stufen = 14;
// Degree 1 gives 255, degree 7 gives 255 * 7 / 13, rounded 137, degree 14 gives 0, just like the 0
// for an empty pixel.
unsigned char deckkraft(int stufe) {
  return stufe ? static_cast<unsigned char>(std::lround(255. * (stufen - stufe) / (stufen - 1))) : 0;
}

double quadrat(double x) { return x * x; }

// A slanted stroke runs through the middle of its box at such an angle that the edges of the pen meet two corners. Its ends
// are cut level, those of a flat one upright.
Vektor richtung(const Strich& s) {
  // In a box of 6 by 8 the diagonal is 10 and the turn asin(0.2), about 11.5 degrees: a slanted
  // stroke rises at 64.7 degrees instead of 53.1, a flat one at 41.6.
  const double b = s.rechts - s.links, h = s.oben - s.unten, drehung = std::asin(stiftbreite / std::hypot(b, h));
  const bool flach = s.art == FLACH_HINAUF || s.art == FLACH_HINAB, hinab = s.art == HINAB || s.art == FLACH_HINAB;
  const double winkel = std::atan2(h, b) + (flach ? -drehung : drehung);
  return {(hinab ? -1 : 1) * std::cos(winkel), std::sin(winkel), 0};
}

bool im_bogen(const Strich& s, double dx, double dy) {
  const double a = (s.rechts - s.links) / 2, b = (s.oben - s.unten) / 2;
  if (quadrat(dx / a) + quadrat(dy / b) > 1) return false;
  // The inner ellipse is smaller by the pen on every side, so a box must be more than two pens
  // wide and high.
  if (quadrat(dx / (a - stiftbreite)) + quadrat(dy / (b - stiftbreite)) < 1) return false;
  if (s.bis - s.von >= 360) return true;
  // Measured as if the ellipse were a circle, from the right and anticlockwise. An arc from 90 to
  // 270 sees -120 as 240 and keeps it; 45 becomes 405 and falls out.
  const double winkel = std::atan2(dy / b, dx / a) * 180 / std::numbers::pi;
  return winkel + (winkel < s.von ? 360 : 0) <= s.bis;
}

bool unter_dem_stift(const Strich& s, const Vektor& entlang, double x, double y) {
  const double dx = x - (s.links + s.rechts) / 2, dy = y - (s.unten + s.oben) / 2;
  if (s.art == BALKEN) return true;
  if (s.art == BOGEN) return im_bogen(s, dx, dy);
  // entlang has length 1, so the cross product is the distance from the stroke's middle line.
  return std::abs(dx * entlang.y - dy * entlang.x) <= stiftbreite / 2;
}

// The character in samples, `fein` for each point along both axes: 1 where the pen was.
struct Raster {
  int breite;
  std::vector<unsigned char> proben;
};
Raster zeichnen(const Glyphenform& form, int fein) {
  Raster raster{form.breite * fein, {}};
  raster.proben.resize(static_cast<std::size_t>(raster.breite * glyphenhoehe * fein));
  // A sample counts by its centre. One exactly on a border belongs to the box that begins there,
  // not to the one that ends, so adjoining boxes share none.
  const auto probe = [fein](double punkte) { return static_cast<int>(std::ceil(punkte * fein - 0.5)); };  // the first behind
  for (const Strich& s : form.striche) {
    const Vektor entlang = richtung(s);
    // An unused stroke has a box without size and runs through no samples. Only the left side is
    // clipped; on the other three a stroke must keep within the character's cell.
    for (int y = probe(s.unten); y < probe(s.oben); ++y)
      for (int x = std::max(probe(s.links), 0); x < probe(s.rechts); ++x)
        if (unter_dem_stift(s, entlang, (x + 0.5) / fein, (y + 0.5) / fein)) raster.proben[y * raster.breite + x] = 1;
  }
  return raster;
}

int stufe(const Raster& r, int x, int y, int pixel) {  // 0: nothing there
  int getroffen = 0;
  for (int j = y * pixel; j < (y + 1) * pixel; ++j)
    for (int i = x * pixel; i < (x + 1) * pixel; ++i) getroffen += r.proben[j * r.breite + i];
  // Of 256 samples 64 hit give 1 + lround(9.75) = 11; all give 1, a single one gives 14.
  return getroffen ? 1 + static_cast<int>(std::lround((stufen - 1) * (1 - getroffen / quadrat(pixel)))) : 0;
}

int stufe(char ziffer) { return ziffer == '.' ? 0 : ziffer > '9' ? ziffer - 'A' + 10 : ziffer - '0'; }

void glyphe_ablegen(const Glyphenform& form, Schriftbild& bild, const Glyphe& ort) {
  // Whole samples for each pixel: at scale 3 there are 5, so the character is drawn with 15 for
  // each point rather than 16.
  const int pixel = proben_je_punkt / bild.massstab;
  const Raster raster = zeichnen(form, pixel * bild.massstab);
  for (int y = 0; y < glyphenhoehe * bild.massstab; ++y)
    for (int x = 0; x < ort.breite; ++x) bild.deckung[bild.platz(ort.x + x, ort.y + y)] = deckkraft(stufe(raster, x, y, pixel));
}

void handsatz_ablegen(const Handsatz& satz, Schriftbild& bild) {
  const Glyphe& ort = bild.glyphe(satz.zeichen);
  const int breite = ort.breite - luecke;
  for (int i = 0; const char ziffer : satz.pixel) {
    // The rows are set from the top but stored from the bottom. With a width of 10, i = 23 is
    // column 3, two rows below oberste_zeile.
    bild.deckung[bild.platz(ort.x + i % breite, ort.y + satz.oberste_zeile - i / breite)] = deckkraft(stufe(ziffer));
    ++i;
  }
}

Schriftbild schriftbild(int massstab) {
  // In points. Eight neighbouring characters must fit into 128, and 12 rows hold 96 characters at
  // most.
  constexpr int zeichen_je_zeile = 8, zeilenbreite = 128, zeilen = 12;
  Schriftbild bild{massstab, zeilenbreite * massstab, zeilen * glyphenhoehe * massstab, {}, {}};
  bild.deckung.resize(static_cast<std::size_t>(bild.breite * bild.hoehe));
  for (int i = 0, x = 0; i < zeichenzahl; ++i) {
    if (i % zeichen_je_zeile == 0) x = 0;
    bild.glyphen[i] = {x, i / zeichen_je_zeile * glyphenhoehe * massstab, formen[i].breite * massstab};
    glyphe_ablegen(formen[i], bild, bild.glyphen[i]);
    x += formen[i].breite * massstab;
  }
  // One digit is one pixel, which fits only at scale 1. This comes after the loop because it needs
  // the characters' places and replaces what was drawn there.
  if (massstab == 1)
    for (const Handsatz& satz : handsaetze) handsatz_ablegen(satz, bild);
  return bild;
}

}  // namespace

// Spells out umlauts and drops what the font lacks: "Größe" becomes "Groesse". The loop relies on
// buchstabe_lesen to shorten text.
std::string darstellbar(std::string_view text) {
  constexpr std::pair<unsigned, const char*> umlaute[] = {{0xC4, "Ae"}, {0xD6, "Oe"}, {0xDC, "Ue"}, {0xE4, "ae"},
                                                          {0xF6, "oe"}, {0xFC, "ue"}, {0xDF, "ss"}};
  std::string ascii;
  while (!text.empty()) {
    const unsigned z = buchstabe_lesen(text);
    if (z >= erstes_zeichen && z < erstes_zeichen + zeichenzahl) ascii += static_cast<char>(z);
    for (const auto& [umlaut, ersatz] : umlaute)
      if (umlaut == z) ascii += ersatz;
  }
  return ascii;
}

// In points, not pixels. It counts the characters after darstellbar, as the drawing does, so an
// umlaut is as wide as its two letters.
int schriftbreite(std::string_view text) {
  int breite = 0;
  for (const char c : darstellbar(text)) breite += formen[c - erstes_zeichen].breite;
  return breite;
}

const Schriftbild& init_font(int massstab) {
  // A call with another scale changes this same object, so references handed out earlier then show
  // the new picture.
  static Schriftbild bild;
  if (bild.massstab != massstab) bild = schriftbild(massstab);
  return bild;
}

}  // namespace korvex
