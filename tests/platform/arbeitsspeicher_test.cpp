/*
 * Checks how memory is reserved and provided, how the limits of nested control groups become one
 * number, and how a scratch file without a name behaves. Order matters inside the tests: a range
 * is reserved before it is provided, and the group files are written only after the case without
 * limits. Groups and scratch file use real folders below the temporary directory.
 */
#include "platform/arbeitsspeicher.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <string>

#include "platform/hilfsdatei.h"
#include "platform/kontrollgruppe.h"

using namespace korvex;

TEST(Arbeitsspeicher, EinBereichFuelltSichNachBedarf) {
  const long long frei = freier_arbeitsspeicher();
  ASSERT_GT(frei, 0);
  Speicherbereich bereich;
  ASSERT_TRUE(bereich_reservieren(bereich, 2 * frei));  // more addresses than there is memory
  ASSERT_TRUE(bereich_bereitstellen(bereich, 100));
  EXPECT_EQ(bereich.anfang[99], 0);
  bereich.anfang[99] = 7;
  // Growing from 100 bytes to 200 MiB has to keep what is there, so byte 99 still holds 7.
  ASSERT_TRUE(bereich_bereitstellen(bereich, 200 << 20));
  bereich.anfang[(200 << 20) - 1] = 8;
  EXPECT_EQ(bereich.anfang[99], 7);
  EXPECT_FALSE(bereich_bereitstellen(bereich, bereich.reserviert + 1));
  bereich_freigeben(bereich);
  EXPECT_EQ(bereich.anfang, nullptr);
}

// The job of a queue is a group inside others, and the lowest limit of all of them counts.
TEST(Kontrollgruppe, DieNiedrigsteGrenzeZaehlt) {
  const std::string wurzel = testing::TempDir() + "cgroup";
  std::filesystem::create_directories(wurzel + "/slurm/job_17");
  // The line that begins with 0:: gives the path, which is climbed from the job up to the root;
  // /anders leaves no trace.
  const auto gruppen = kontrollgruppen("4:memory:/anders\n0::/slurm/job_17\n", wurzel);
  EXPECT_EQ(gruppen, (std::vector<std::string>{wurzel + "/slurm/job_17", wurzel + "/slurm", wurzel}));
  EXPECT_EQ(kontrollgruppen("0::/\n", wurzel), std::vector<std::string>{wurzel});
  EXPECT_EQ(gruppenspeicher(gruppen), -1);
  EXPECT_EQ(gruppenkerne(gruppen), 0);

  const auto schreiben = [&](const char* datei, const char* inhalt) { std::ofstream(wurzel + datei) << inhalt; };
  schreiben("/slurm/job_17/memory.max", "4000\n");
  schreiben("/slurm/job_17/memory.current", "1000\n");
  schreiben("/slurm/job_17/memory.stat", "anon 900\ninactive_file 50\n");
  schreiben("/slurm/job_17/cpu.max", "max 100000\n");
  schreiben("/slurm/memory.max", "max\n");
  schreiben("/slurm/memory.current", "9000\n");
  schreiben("/slurm/cpu.max", "250000 100000\n");
  schreiben("/cpu.max", "800000 100000\n");
  // The job may have 4000 and holds 1000, 50 of them inactive file cache: 4000 - (1000 - 50) =
  // 3050. The limit of slurm is max, so its 9000 don't matter. Of 2.5 and 8 cores the lower
  // counts, rounded up to 3.
  EXPECT_EQ(gruppenspeicher(gruppen), 3050);
  EXPECT_EQ(gruppenkerne(gruppen), 3);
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
  // Only 3 of the 6 bytes are left from there, and a short read is a failure.
  EXPECT_FALSE(hilfsdatei_lesen(datei, weit + 3, text, 6));  // ends before that
  std::filesystem::remove(ordner);
  EXPECT_FALSE(hilfsdatei_oeffnen(datei, ordner));
}
