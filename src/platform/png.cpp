#include "platform/png.h"

#include <png.h>

#include <cstdio>

namespace korvex {

namespace {

void anhaengen(png_structp png, png_bytep daten, png_size_t laenge) {
  static_cast<std::string*>(png_get_io_ptr(png))->append(reinterpret_cast<const char*>(daten), laenge);
}

void melden(png_structp png, png_const_charp) {
  std::fputs("Error during png creation\n", stderr);
  png_longjmp(png, 1);
}

// An error in libpng jumps back to here; everything with a destructor belongs to the caller.
bool schreiben(png_structp png, png_infop info, const Bild& bild, std::vector<png_byte>& zeile) {
  if (setjmp(png_jmpbuf(png))) return false;
  png_set_IHDR(png, info, bild.breite * bild.massstab, bild.hoehe * bild.massstab, 8, PNG_COLOR_TYPE_RGB, PNG_INTERLACE_NONE,
               PNG_COMPRESSION_TYPE_DEFAULT, PNG_FILTER_TYPE_DEFAULT);
  png_text titel{};
  titel.compression = PNG_TEXT_COMPRESSION_NONE;
  titel.key = const_cast<char*>("Title");
  titel.text = const_cast<char*>("kwview2png");
  png_set_text(png, info, &titel, 1);
  png_write_info(png, info);
  const std::uint32_t* p = bild.rgb.data();
  for (int y = 0; y < bild.hoehe * bild.massstab; ++y) {
    for (std::size_t i = 0; i < zeile.size(); i += 3, ++p) {
      zeile[i] = static_cast<png_byte>(*p >> 16);
      zeile[i + 1] = static_cast<png_byte>(*p >> 8);
      zeile[i + 2] = static_cast<png_byte>(*p);
    }
    png_write_row(png, zeile.data());
  }
  png_write_end(png, nullptr);
  return true;
}

}  // namespace

std::string png_inhalt(const Bild& bild) {
  std::string inhalt;
  std::vector<png_byte> zeile(static_cast<std::size_t>(bild.breite) * bild.massstab * 3);
  png_structp png = png_create_write_struct(PNG_LIBPNG_VER_STRING, nullptr, melden, nullptr);
  png_infop info = png ? png_create_info_struct(png) : nullptr;
  if (!info) {
    std::fputs(png ? "Could not allocate info struct\n" : "Could not allocate write struct\n", stderr);
  } else {
    png_set_write_fn(png, &inhalt, anhaengen, nullptr);
    if (!schreiben(png, info, bild, zeile)) inhalt.clear();
  }
  png_destroy_write_struct(&png, &info);
  return inhalt;
}

}  // namespace korvex
