#include "platform/schrift.h"

#include <fontconfig/fontconfig.h>
#include <ft2build.h>
#include FT_FREETYPE_H

#include <cstdio>
#include <cstdlib>
#include <string>
#include <unordered_map>

#include "platform/buchstaben.h"
#include "platform/pfad.h"

namespace korvex {

namespace {

constexpr int schriftgroesse = 13;
constexpr int grundlinie = 12;  // from the top of the line
constexpr const char* familien[] = {"Liberation Sans", "DejaVu Sans"};

struct Glyphe {
  int breite = 0;           // points to the next character
  int links = 0, oben = 0;  // pixels from the pen on the base line to the top left corner
  int b = 0, h = 0;
  std::vector<unsigned char> deckung;
};

std::string schriftdatei(const char* familie) {
  std::string datei;
  FcPattern* muster = FcPatternBuild(nullptr, FC_FAMILY, FcTypeString, familie, FC_STYLE, FcTypeString, "Regular", FC_SCALABLE,
                                     FcTypeBool, FcTrue, static_cast<char*>(nullptr));
  FcConfigSubstitute(nullptr, muster, FcMatchPattern);
  FcDefaultSubstitute(muster);
  FcResult ergebnis;
  if (FcPattern* treffer = FcFontMatch(nullptr, muster, &ergebnis)) {
    FcChar8* name = nullptr;
    if (FcPatternGetString(treffer, FC_FILE, 0, &name) == FcResultMatch) datei = reinterpret_cast<const char*>(name);
    FcPatternDestroy(treffer);
  }
  FcPatternDestroy(muster);
  return datei;
}

// All installed ones of `familien`, for the whole run.
struct Schriften {
  FT_Library bibliothek = nullptr;
  std::vector<FT_Face> schriften;

  Schriften() {
    if (!FcInit() || FT_Init_FreeType(&bibliothek) != 0) return;
    for (const char* familie : familien) {
      FT_Face schrift;
      if (FT_New_Face(bibliothek, schriftdatei(familie).c_str(), 0, &schrift) == 0) schriften.push_back(schrift);
    }
  }
  ~Schriften() {
    FT_Done_FreeType(bibliothek);
    FcFini();
  }
};

// The first font that has the letter.
FT_Face schrift_fuer(unsigned zeichen) {
  static const Schriften alle;
  for (FT_Face schrift : alle.schriften)
    if (FT_Get_Char_Index(schrift, zeichen) != 0) return schrift;
  if (!alle.schriften.empty()) return alle.schriften[0];
  std::fputs("es ist keine Schrift installiert, zum Beispiel fonts-liberation\n", stderr);
  std::exit(1);
}

Glyphe glyphe_laden(unsigned zeichen, int massstab) {
  Glyphe g;
  FT_Face schrift = schrift_fuer(zeichen);
  // The width is that of the smallest scale on every screen, so that the layout is the same everywhere.
  FT_Set_Pixel_Sizes(schrift, 0, schriftgroesse);
  if (FT_Load_Char(schrift, zeichen, FT_LOAD_TARGET_LIGHT) == 0)
    g.breite = static_cast<int>((schrift->glyph->advance.x + 32) / 64);
  FT_Set_Pixel_Sizes(schrift, 0, schriftgroesse * massstab);
  if (FT_Load_Char(schrift, zeichen, FT_LOAD_RENDER | FT_LOAD_TARGET_LIGHT) != 0) return g;
  const FT_Bitmap& bild = schrift->glyph->bitmap;
  if (bild.pixel_mode != FT_PIXEL_MODE_GRAY) return g;
  g.links = schrift->glyph->bitmap_left;
  g.oben = schrift->glyph->bitmap_top;
  g.b = static_cast<int>(bild.width);
  g.h = static_cast<int>(bild.rows);
  for (int y = 0; y < g.h; ++y) {
    const unsigned char* zeile = bild.buffer + y * bild.pitch;
    g.deckung.insert(g.deckung.end(), zeile, zeile + g.b);
  }
  return g;
}

const Glyphe& glyphe(unsigned zeichen, int massstab) {
  static std::unordered_map<unsigned long long, Glyphe> geladen;
  const unsigned long long schluessel = static_cast<unsigned long long>(massstab) << 32 | zeichen;
  const auto stelle = geladen.find(schluessel);
  return stelle != geladen.end() ? stelle->second : geladen.emplace(schluessel, glyphe_laden(zeichen, massstab)).first->second;
}

void glyphe_zeichnen(Bild& bild, int x, int y, const Glyphe& g, std::uint32_t farbe) {
  const Rechteck r = schnittmenge({x, y, g.b, g.h}, in_pixeln(bild.ausschnitt, bild.massstab));
  for (int j = r.y; j < r.y + r.hoehe; ++j) {
    std::uint32_t* ziel = bild.rgb.data() + static_cast<std::size_t>(j) * bild.breite * bild.massstab;
    const unsigned char* deckung = g.deckung.data() + static_cast<std::size_t>(j - y) * g.b;
    for (int i = r.x; i < r.x + r.breite; ++i)
      if (deckung[i - x]) ziel[i] = gemischt(ziel[i], farbe, deckung[i - x] + 1);
  }
}

// Characters that steer a terminal or a printer leave a gap.
const Glyphe& naechste_glyphe(std::string_view& text, int massstab) {
  const unsigned c = buchstabe_lesen(text);
  return glyphe(c < ' ' || (c > '~' && c < 0xA0) ? ' ' : c, massstab);
}

}  // namespace

int textbreite(std::string_view text) {
  int summe = 0;
  while (!text.empty()) summe += naechste_glyphe(text, 1).breite;
  return summe;
}

std::string text_gekuerzt(std::string text, int breite) {
  constexpr std::string_view punkte = "…";
  if (textbreite(text) <= breite) return text;
  while (!text.empty() && textbreite(text) + textbreite(punkte) > breite) text.resize(buchstabe_davor(text, text.size()));
  return text.append(punkte);
}

void bild_text(Bild& bild, int x, int oben, std::string_view text, std::uint32_t farbe) {
  const int s = bild.massstab;
  while (!text.empty() && x < bild.breite) {
    const Glyphe& g = naechste_glyphe(text, s);
    glyphe_zeichnen(bild, x * s + g.links, (oben + grundlinie) * s - g.oben, g, farbe);
    x += g.breite;
  }
}

}  // namespace korvex
