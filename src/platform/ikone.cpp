/*
 * Finds the picture for a window in an icon file and turns it into 0xAARRGGBB words, top row
 * first. ikone_lesen picks the entry whose width is nearest to the wanted one and hands its bytes
 * to the PNG or the bitmap reader. Failure shows as an empty argb; a bitmap that is refused may
 * still carry its width and height.
 */
#include "platform/ikone.h"

#include <png.h>

#include <cstdlib>

#include "platform/datei.h"

namespace korvex {

namespace {

constexpr int wunschgroesse = 30;

// Little-endian numbers of the file; what lies behind its end is 0.
struct Inhalt {
  std::string_view bytes;
  unsigned byte(std::size_t i) const { return i < bytes.size() ? static_cast<unsigned char>(bytes[i]) : 0; }
  unsigned kurz(std::size_t i) const { return byte(i) | byte(i + 1) << 8; }
  unsigned lang(std::size_t i) const { return kurz(i) | kurz(i + 2) << 16; }
};

Ikone png_lesen(std::string_view bytes) {
  Ikone ikone;
  png_image bild{};
  bild.version = PNG_IMAGE_VERSION;
  if (!png_image_begin_read_from_memory(&bild, bytes.data(), bytes.size())) return ikone;
  bild.format = PNG_FORMAT_BGRA;  // the bytes of an 0xAARRGGBB word
  // Checked before memory is taken for the pixels. Leaving here skips the final read, which would
  // otherwise free what libpng holds.
  if (bild.width > 256 || bild.height > 256) {
    png_image_free(&bild);
    return ikone;
  }
  std::vector<std::uint32_t> argb(static_cast<std::size_t>(bild.width) * bild.height);
  if (!png_image_finish_read(&bild, nullptr, argb.data(), 0, nullptr)) return ikone;
  return {static_cast<int>(bild.width), static_cast<int>(bild.height), std::move(argb)};
}

// A bitmap of 1 to 32 bits a pixel, from the bottom row up, behind it one bit a pixel for what is transparent.
Ikone bitmap_lesen(const Inhalt& d) {
  // The height in the header counts the picture and its mask, so 64 stands for 32 rows.
  Ikone ikone{static_cast<int>(d.lang(4)), static_cast<int>(d.lang(8)) / 2, {}};
  const unsigned tiefe = d.kurz(14);
  if (ikone.breite < 1 || ikone.breite > 256 || ikone.hoehe < 1 || ikone.hoehe > 256) return ikone;
  if (tiefe != 1 && tiefe != 4 && tiefe != 8 && tiefe != 24 && tiefe != 32) return ikone;
  const std::size_t palette = d.lang(0), farben = tiefe > 8 ? 0 : d.lang(32) ? d.lang(32) : 1u << tiefe;
  // Rows are filled up to whole 4 bytes: 30 pixels of 4 bits are 120 bits and take 16 bytes, their
  // mask row takes 4.
  const std::size_t zeile = (ikone.breite * tiefe + 31) / 32 * 4, maskenzeile = (ikone.breite + 31) / 32 * 4;
  const std::size_t pixel = palette + 4 * farben, maske = pixel + zeile * ikone.hoehe;
  // Only the pixels must be complete. A mask that is cut off reads as 0, which is opaque.
  if (d.bytes.size() < maske) return ikone;
  for (int y = ikone.hoehe - 1; y >= 0; --y) {
    for (int x = 0; x < ikone.breite; ++x) {
      const std::size_t bit = x * tiefe, stelle = pixel + y * zeile + bit / 8;
      const bool durchsichtig = d.byte(maske + y * maskenzeile + x / 8) >> (7 - x % 8) & 1;
      // The leftmost pixel sits in the highest bits: with 4 bits, x = 0 shifts by 4 and x = 1 by
      // 0.
      const unsigned index = tiefe > 8 ? 0 : d.byte(stelle) >> (8 - tiefe - bit % 8) & ((1u << tiefe) - 1);
      const unsigned farbe = d.lang(tiefe > 8 ? stelle : palette + 4 * index);
      // With 32 bits the pixel's own alpha counts and the mask is ignored. With 24 the top byte
      // belongs to the next pixel and is covered by 0xFF.
      ikone.argb.push_back(tiefe == 32 ? farbe : durchsichtig ? 0 : 0xFF000000 | farbe);
    }
  }
  return ikone;
}

}  // namespace

Ikone ikone_lesen(const std::string& datei) {
  std::string inhalt;
  if (datei.empty() || !datei_einlesen(datei, inhalt)) return {};
  const Inhalt d{inhalt};
  std::size_t bester = 0;
  int abstand = 1000;
  for (std::size_t i = 0; i < d.kurz(4); ++i) {
    // A width of 256 does not fit into the byte and is stored as 0.
    const int breite = d.byte(6 + 16 * i) ? static_cast<int>(d.byte(6 + 16 * i)) : 256;
    // Of widths 16, 32 and 48 the distances are 14, 2 and 18, so 32 wins; between equals the first
    // stays.
    if (std::abs(breite - wunschgroesse) >= abstand) continue;
    abstand = std::abs(breite - wunschgroesse);
    bester = 6 + 16 * i;
  }
  if (d.kurz(2) != 1 || bester == 0 || d.lang(bester + 12) >= inhalt.size()) return {};
  const std::string_view bytes = std::string_view(inhalt).substr(d.lang(bester + 12), d.lang(bester + 8));
  return bytes.substr(0, 4) == "\x89PNG" ? png_lesen(bytes) : bitmap_lesen({bytes});
}

Ikone fensterikone(const std::string& name) {
  if (name.empty()) return {};
  const Ikone eigene = ikone_lesen(name);
  const std::string programm = programmdatei();
  // Where the name alone leads to no picture, it is looked for in the program's own folder.
  return eigene.argb.empty() ? ikone_lesen(programm.substr(0, programm.rfind('/') + 1) + name) : eigene;
}

}  // namespace korvex
