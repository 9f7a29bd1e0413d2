#include "platform/ikone.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "platform/png.h"

namespace korvex {
namespace {

// A file with one icon: header, directory, then the picture at byte 22.
std::string ico(int breite, const std::string& bild) {
  std::string datei("\0\0\1\0\1\0", 6);
  datei += {static_cast<char>(breite), static_cast<char>(breite), 0, 0, 1, 0, 0, 0};
  datei += {static_cast<char>(bild.size()), static_cast<char>(bild.size() >> 8), 0, 0, 22, 0, 0, 0};
  return datei + bild;
}

std::string kopf(int breite, int tiefe) {
  std::string k(40, '\0');
  k[0] = 40, k[4] = static_cast<char>(breite), k[8] = static_cast<char>(2 * breite), k[12] = 1, k[14] = static_cast<char>(tiefe);
  return k;
}

std::vector<std::uint32_t> lesen(const std::string& inhalt) {
  const std::string pfad = testing::TempDir() + "/korvex_ikone.ico";
  std::ofstream(pfad, std::ios::binary) << inhalt;
  const Ikone ikone = ikone_lesen(pfad);
  std::remove(pfad.c_str());
  return ikone.argb;
}

TEST(Ikone, AlleArtenVonBildern) {
  const std::vector<std::uint32_t> soll{0xFF0000FF, 0xFF00FF00, 0xFFFF0000, 0};
  const std::string maske("\x40\0\0\0\0\0\0\0", 8);  // the bottom row first; its second pixel is transparent
  // Rows of 24 bits are filled up to 8 bytes, those of 8 bits to 4.
  const std::string bits24(
      "\0\0\xFF\xFF\xFF\xFF\0\0"
      "\xFF\0\0\0\xFF\0\0\0",
      16);
  const std::string palette(
      "\xFF\0\0\0"
      "\0\xFF\0\0"
      "\0\0\xFF\0",
      12);
  std::string kopf8 = kopf(2, 8);
  kopf8[32] = 3;
  EXPECT_EQ(lesen(ico(2, kopf(2, 24) + bits24 + maske)), soll);
  EXPECT_EQ(lesen(ico(2, kopf8 + palette + std::string("\2\0\0\0\0\1\0\0", 8) + maske)), soll);

  Bild bild;
  bild_groesse(bild, 2, 2, 1);
  bild.rgb = {0x0000FF, 0x00FF00, 0xFF0000, 0x123456};
  EXPECT_EQ(lesen(ico(2, png_inhalt(bild))), (std::vector<std::uint32_t>{0xFF0000FF, 0xFF00FF00, 0xFFFF0000, 0xFF123456}));
}

TEST(Ikone, KaputteDateienSindKeineIkonen) {
  const std::string ganz = ico(2, kopf(2, 24) + std::string(24, 'x'));
  for (std::size_t laenge = 0; laenge < 40; ++laenge) EXPECT_TRUE(lesen(ganz.substr(0, laenge)).empty()) << laenge;
  EXPECT_TRUE(lesen(ico(2, kopf(2, 17) + std::string(24, 'x'))).empty());
  EXPECT_TRUE(ikone_lesen("gibt es nicht").argb.empty());
}

// Wherever the program starts it has an icon. A file in the working directory comes first, if it is one.
TEST(Ikone, DieEigeneOderDieDesProgramms) {
  const std::filesystem::path vorher = std::filesystem::current_path(), ordner = testing::TempDir() + "ikone";
  std::filesystem::create_directories(ordner);
  std::filesystem::current_path(ordner);
  constexpr const char* name = "KORVEX_30.ico";
  EXPECT_EQ(fensterikone(name).breite, 30);
  std::ofstream(name, std::ios::binary) << ico(2, kopf(2, 24) + std::string(24, 'x'));
  EXPECT_EQ(fensterikone(name).breite, 2);
  std::ofstream(name, std::ios::binary) << "kein Bild";
  EXPECT_EQ(fensterikone(name).breite, 30);
  std::filesystem::current_path(vorher);
}

}  // namespace
}  // namespace korvex
