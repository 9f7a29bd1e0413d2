#include "platform/arbeitsspeicher.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <string>

#include "platform/hilfsdatei.h"

using namespace korvex;

TEST(Arbeitsspeicher, EinBereichFuelltSichNachBedarf) {
  const long long frei = freier_arbeitsspeicher();
  ASSERT_GT(frei, 0);
  Speicherbereich bereich;
  ASSERT_TRUE(bereich_reservieren(bereich, 2 * frei));  // more addresses than there is memory
  ASSERT_TRUE(bereich_bereitstellen(bereich, 100));
  EXPECT_EQ(bereich.anfang[99], 0);
  bereich.anfang[99] = 7;
  ASSERT_TRUE(bereich_bereitstellen(bereich, 200 << 20));
  bereich.anfang[(200 << 20) - 1] = 8;
  EXPECT_EQ(bereich.anfang[99], 7);
  EXPECT_FALSE(bereich_bereitstellen(bereich, bereich.reserviert + 1));
  bereich_freigeben(bereich);
  EXPECT_EQ(bereich.anfang, nullptr);
}

TEST(Hilfsdatei, HatKeinenNamenUndReichtUeberVierGigabyte) {
  const std::string ordner = testing::TempDir() + "korvex_hilfsdatei";
  std::filesystem::create_directory(ordner);
  Hilfsdatei datei;
  ASSERT_TRUE(hilfsdatei_oeffnen(datei, ordner));
  EXPECT_TRUE(std::filesystem::is_empty(ordner));
  const long long weit = 5ll << 30;
  char text[6] = "";
  EXPECT_TRUE(hilfsdatei_schreiben(datei, weit, "Front", 6));
  EXPECT_TRUE(hilfsdatei_lesen(datei, weit, text, 6));
  EXPECT_STREQ(text, "Front");
  EXPECT_FALSE(hilfsdatei_lesen(datei, weit + 3, text, 6));  // ends before that
  std::filesystem::remove(ordner);
  EXPECT_FALSE(hilfsdatei_oeffnen(datei, ordner));
}
