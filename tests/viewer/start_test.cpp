/*
 * Pins down how command line keys and the lines of an ini file become fields of Startangaben, with
 * repeated keys, lower-case keys and values out of range.
 */
#include "viewer/start.h"

#include <gtest/gtest.h>

#include <fstream>

using namespace korvex;

TEST(Start, SchluesselDerKommandozeile) {
  // PROCESSES=3 gives 2 and 6 gives 4, 20 ends at 8, and zero, negative or unreadable values give
  // 1. CHILD=4003 is taken apart into 4 processes and the number 3. A lower-case key has no
  // effect.
  struct {
    const char* argument;
    int prozesse, nummer;
    bool stapellauf;
  } faelle[] = {{"PROCESSES=3", 2, 1, false}, {"PROCESSES=6", 4, 1, false},   {"PROCESSES=20", 8, 1, false},
                {"PROCESSES=0", 1, 1, false}, {"PROCESSES=abc", 1, 1, false}, {"PROCESSES=-4", 1, 1, false},
                {"CHILD=4003", 4, 3, true},   {"processes=4", 1, 1, false}};
  for (const auto& f : faelle) {
    const Startangaben a = startangaben_lesen({"KORVEX", f.argument});
    EXPECT_EQ(a.prozesse, f.prozesse) << f.argument;
    EXPECT_EQ(a.prozessnummer, f.nummer) << f.argument;
    EXPECT_EQ(a.stapellauf, f.stapellauf) << f.argument;
  }

  // The last INPUT wins, without its leading blanks; the lower-case one behind it doesn't count.
  const Startangaben a = startangaben_lesen({"KORVEX", "INPUT=a.inp", "DEBUG", "INPUT=  b.inp", "METIS", "input=c.inp"});
  EXPECT_EQ(a.deck, "b.inp");
  EXPECT_EQ(a.debugmodus, 2);
  EXPECT_EQ(a.knotensortierung, 3);
  EXPECT_EQ(startangaben_lesen({"KORVEX", "GBYTE=12", "GBYTE=-1"}).gigabytes, 12);

  EXPECT_EQ(startangaben_lesen({"KORVEX", "TOLVARE_VIEWER=1234"}).partner, 4);
  EXPECT_EQ(startangaben_lesen({"KORVEX", "TOLVARE_DATEI=/gibt/es/nicht"}).partner, 1);
}

TEST(Start, IniDatei) {
  const std::string pfad = testing::TempDir() + "start.ini";
  // Neither the 99 nor the lower-case 700 becomes the width. Blanks and carriage returns around a
  // value are dropped.
  std::ofstream(pfad) << "BREITE=99\r\n   HOEHE=900  \r\nbreite=700\nGEOMETRIE= m\xC3\xBC"
                         "hle.kvx\n";
  Startangaben a;
  inidatei_lesen(pfad, a);
  EXPECT_EQ(a.breite, 1000);
  EXPECT_EQ(a.hoehe, 900);
  EXPECT_EQ(a.geometrie,
            "m\xC3\xBC"
            "hle.kvx");
  EXPECT_EQ(a.dateien, 1);
}
