#include "platform/datei.h"

#include <gtest/gtest.h>
#include <sys/stat.h>
#include <unistd.h>

#include "dateiinhalt.h"
#include "platform/prozess.h"

using namespace korvex;

TEST(Datei, NurEineVollstaendigeDateiErsetztDieAlte) {
  const std::string pfad = testing::TempDir() + "teil.kvx";
  {
    Ausgabedatei datei;
    ASSERT_TRUE(datei_oeffnen(datei, pfad));
    datei_schreiben(datei, "alt");
    ASSERT_TRUE(datei_schliessen(datei));
  }
  {
    Ausgabedatei datei;
    ASSERT_TRUE(datei_oeffnen(datei, pfad));
    datei_schreiben(datei, "halb");
  }
  EXPECT_EQ(dateiinhalt(pfad), "alt");
  EXPECT_FALSE(datei_vorhanden(pfad + ".neu"));

  const std::string gross(3 << 20, 'x');
  Ausgabedatei datei;
  ASSERT_TRUE(datei_oeffnen(datei, pfad));
  datei_schreiben(datei, "a");
  datei_schreiben(datei, gross);
  datei_schreiben(datei, "z");
  ASSERT_TRUE(datei_schliessen(datei));
  EXPECT_EQ(dateiinhalt(pfad), "a" + gross + "z");
}

TEST(Datei, EinVollerDatentraegerWirdGemeldet) {
  Ausgabedatei datei;
  ASSERT_TRUE(datei_oeffnen(datei, "/dev/full"));
  datei_schreiben(datei, "verloren");
  EXPECT_FALSE(datei_schliessen(datei));
  EXPECT_FALSE(datei_oeffnen(datei, testing::TempDir() + "kein/ordner/x"));
}

TEST(Datei, EinPunktImOrdnerIstKeineEndung) {
  EXPECT_EQ(endungspunkt("/daten/v1.2/teil"), std::string::npos);
  EXPECT_EQ(endungspunkt("/daten/v1.2/teil.inp"), 16u);
  EXPECT_EQ(endungspunkt("C:\\v1.2\\teil"), std::string::npos);
}

TEST(Prozess, ArgumenteGehenOhneShellDurch) {
  EXPECT_EQ(prozess_ausfuehren({"/bin/sh", "-c", "test \"$1\" = \"a; exit 9\"", "x", "a; exit 9"}), 0);
  EXPECT_EQ(prozess_ausfuehren({"/bin/sh", "-c", "exit 3"}), 3);
  EXPECT_EQ(prozess_ausfuehren({"/gibt/es/nicht"}), -1);
  EXPECT_EQ(prozess_ausfuehren({"/bin/sh", "-c", "while :; do :; done"}, {.rechenzeit = 1}), -1);
  EXPECT_EQ(prozess_starten({"/gibt/es/nicht"}), -1);
  EXPECT_EQ(prozess_starten({"/bin/true"}), 0);
  int prozess;
  ASSERT_EQ(prozess_starten({"/bin/sleep", "0.3"}, &prozess), 0);
  EXPECT_TRUE(prozess_laeuft(prozess));
  while (prozess_laeuft(prozess)) usleep(1000);
  EXPECT_FALSE(prozess_laeuft(prozess));
  EXPECT_EQ(prozess_starten({"/gibt/es/nicht"}, &prozess), -1);
  EXPECT_FALSE(prozess_laeuft(prozess));
}
