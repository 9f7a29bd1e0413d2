/*
 * Saves, locks and replaces real files, then starts and ends real processes. A save runs through
 * datei_oeffnen, datei_schreiben and datei_schliessen, and only the last puts the new content
 * under the name and reports whether all went well; writing in place goes straight to the file and
 * keeps others out by a lock. Some tests fork, and the children leave through _exit, so that they
 * don't run on into the remaining tests.
 */
#include "platform/datei.h"

#include <gtest/gtest.h>
#include <sys/stat.h>
#include <unistd.h>

#include <csignal>
#include <fstream>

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
    // Leaving the block without datei_schliessen drops the save: the old content stays and the
    // file beside it goes.
    datei_schreiben(datei, "halb");
  }
  EXPECT_EQ(dateiinhalt(pfad), "alt");
  EXPECT_FALSE(datei_vorhanden(testing::TempDir() + ".teil.kvx.korvex1"));

  const std::string gross(3 << 20, 'x');
  Ausgabedatei datei;
  ASSERT_TRUE(datei_oeffnen(datei, pfad));
  datei_schreiben(datei, "a");
  datei_schreiben(datei, gross);
  datei_schreiben(datei, "z");
  ASSERT_TRUE(datei_schliessen(datei));
  EXPECT_EQ(dateiinhalt(pfad), "a" + gross + "z");
}

// Each of two processes writes a letter of its own, and whoever reads finds one of them alone.
TEST(Datei, ZweiSchreiberMischenNichts) {
  const std::string pfad = testing::TempDir() + "gemeinsam.kvx";
  constexpr std::size_t laenge = 3 << 20;
  std::vector<pid_t> schreiber;
  for (const char buchstabe : {'a', 'b'}) {
    schreiber.push_back(fork());
    // The parent goes on to fork the next writer; the child falls through to its ten saves.
    if (schreiber.back() != 0) continue;
    bool alle = true;
    for (int i = 0; i < 10; ++i, usleep(5000)) {
      Ausgabedatei datei;
      alle &= datei_oeffnen(datei, pfad);
      for (std::size_t n = 0; n < laenge; n += 1 << 16) datei_schreiben(datei, std::string(1 << 16, buchstabe));
      alle &= datei_schliessen(datei);
    }
    _exit(alle ? 0 : 1);
  }
  std::string inhalt;
  for (const pid_t prozess : schreiber) {
    int ende;
    do {
      ende = kindprozess_abwarten(prozess, 0.001);
      // Reading may fail as long as no save is complete. What can be read must have the full
      // length and repeat its first letter, which rules out both a part and a mixture.
      if (datei_einlesen(pfad, inhalt)) {
        ASSERT_EQ(inhalt, std::string(laenge, inhalt[0]));
      }
    } while (ende == laeuft_noch);
    EXPECT_EQ(ende, 0) << "a save has failed";
  }
  for (const char* rest : {"1", "2"}) EXPECT_FALSE(datei_vorhanden(testing::TempDir() + ".gemeinsam.kvx.korvex" + rest));
}

// Beside the file lie somebody's new version, what a killed program has left, what another one writes, and something that this
// one may not touch.
TEST(Datei, WasDanebenLiegtStoertNicht) {
  const std::string ordner = testing::TempDir() + "daneben/", zwischen = ordner + ".teil.kvx.korvex";
  mkdir(ordner.c_str(), 0777);
  const auto speichern = [&] {
    Ausgabedatei datei;
    EXPECT_TRUE(datei_oeffnen(datei, ordner + "teil.kvx"));
    datei_schreiben(datei, "neu");
    EXPECT_TRUE(datei_schliessen(datei));
    EXPECT_EQ(dateiinhalt(ordner + "teil.kvx"), "neu");
  };
  std::ofstream(ordner + "teil.kvx.neu") << "Version 2";
  // Longer than the new content, so a rest that was reused without being emptied would show at the
  // end.
  std::ofstream(zwischen + "1") << "ein abgebrochener langer Rest";
  speichern();
  EXPECT_FALSE(datei_vorhanden(zwischen + "1"));

  Ausgabedatei anderer;
  // This save stays open during the next one, which has to find a name beside it and beside the
  // folder. Closed last, it wins.
  ASSERT_TRUE(datei_oeffnen(anderer, ordner + "teil.kvx"));
  mkdir((zwischen + "2").c_str(), 0777);
  speichern();
  datei_schreiben(anderer, "der letzte");
  ASSERT_TRUE(datei_schliessen(anderer));
  EXPECT_EQ(dateiinhalt(ordner + "teil.kvx"), "der letzte");
  EXPECT_EQ(dateiinhalt(ordner + "teil.kvx.neu"), "Version 2");
}

// The file of a team stays one, whoever saves it.
TEST(Datei, GruppeUndRechteBleiben) {
  const std::string pfad = testing::TempDir() + "team.kvx";
  std::vector<gid_t> gruppen(100);
  // getgroups gives -1 for more than 100 groups, which becomes an empty list here.
  gruppen.resize(static_cast<std::size_t>(std::max(getgroups(100, gruppen.data()), 0)));
  // Root may give a file to any group number, even one that doesn't exist.
  if (geteuid() == 0) gruppen.push_back(4711);
  // New files usually get this group anyway, so it would prove nothing.
  std::erase(gruppen, getegid());
  if (gruppen.empty()) GTEST_SKIP() << "this user has one group alone";
  std::ofstream(pfad) << "alt";
  ASSERT_EQ(chown(pfad.c_str(), static_cast<uid_t>(-1), gruppen.back()), 0);
  // The umask doesn't touch chmod, whereas it usually takes the group's right to write from a new
  // file.
  ASSERT_EQ(chmod(pfad.c_str(), 0664), 0);
  Ausgabedatei datei;
  ASSERT_TRUE(datei_oeffnen(datei, pfad));
  datei_schreiben(datei, "neu");
  ASSERT_TRUE(datei_schliessen(datei));
  struct stat s;
  ASSERT_EQ(stat(pfad.c_str(), &s), 0);
  EXPECT_EQ(s.st_gid, gruppen.back());
  EXPECT_EQ(s.st_mode & 07777, 0664u);
}

TEST(Datei, AmOrtSchreibtNurEiner) {
  const std::string pfad = testing::TempDir() + "teil.aof";
  Ausgabedatei erste, zweite;
  ASSERT_TRUE(datei_an_ort_oeffnen(erste, pfad));
  // A POSIX record lock would be lost here, because closing any descriptor of a file drops the
  // locks its process has on it.
  std::ofstream(pfad, std::ios::app) << "eine Zeile, ";  // opening and closing it doesn't end the lock
  EXPECT_FALSE(datei_an_ort_oeffnen(zweite, pfad));
  EXPECT_TRUE(zweite.vergeben);
  EXPECT_TRUE(datei_wird_geschrieben(pfad));
  // Lands behind the text that came in meanwhile, so writing goes to the end of the file and not
  // to a remembered position.
  datei_schreiben(erste, "die letzte");
  ASSERT_TRUE(datei_schliessen(erste));
  EXPECT_EQ(dateiinhalt(pfad), "eine Zeile, die letzte");
  EXPECT_FALSE(datei_wird_geschrieben(pfad));
  EXPECT_TRUE(datei_an_ort_oeffnen(zweite, pfad));
  EXPECT_EQ(dateiinhalt(pfad), "");
  EXPECT_TRUE(datei_noch_da(zweite));
  datei_loeschen(pfad);
  EXPECT_FALSE(datei_noch_da(zweite));
  // The name exists again, but it is another file. zweite still holds the deleted one open, so its
  // inode can't be given to the new one.
  std::ofstream(pfad) << "eine andere";
  EXPECT_FALSE(datei_noch_da(zweite));
}

TEST(Datei, EinLinkBleibtAuchOhneSeineDatei) {
  const std::string ordner = testing::TempDir();
  mkdir((ordner + "ablage").c_str(), 0777);
  // The target is relative to the folder of the link, not to the working directory, and doesn't
  // exist yet.
  ASSERT_EQ(symlink("ablage/teil.kvx", (ordner + "link.kvx").c_str()), 0);
  Ausgabedatei datei;
  ASSERT_TRUE(datei_oeffnen(datei, ordner + "link.kvx"));
  datei_schreiben(datei, "da");
  ASSERT_TRUE(datei_schliessen(datei));
  EXPECT_EQ(dateiinhalt(ordner + "ablage/teil.kvx"), "da");
  EXPECT_TRUE(gleiche_datei(ordner + "ablage/teil.kvx", ordner + "link.kvx"));
}

TEST(Datei, EinGeraetOhneEndeWirdNichtGelesen) {
  std::string inhalt;
  EXPECT_FALSE(datei_einlesen("/dev/zero", inhalt));
}

TEST(Datei, EinVollerDatentraegerWirdGemeldet) {
  Ausgabedatei datei;
  // Opening this device works and each write to it fails for lack of space, so the error has to
  // come out of datei_schliessen.
  ASSERT_TRUE(datei_oeffnen(datei, "/dev/full"));
  datei_schreiben(datei, "verloren");
  EXPECT_FALSE(datei_schliessen(datei));
  EXPECT_FALSE(datei_oeffnen(datei, testing::TempDir() + "kein/ordner/x"));
}

TEST(Datei, EinPunktImOrdnerIstKeineEndung) {
  EXPECT_EQ(endungspunkt("/daten/v1.2/teil"), std::string::npos);
  // The dot at 8 belongs to the folder; the one at 16 follows the last separator. A backslash
  // separates too.
  EXPECT_EQ(endungspunkt("/daten/v1.2/teil.inp"), 16u);
  EXPECT_EQ(endungspunkt("C:\\v1.2\\teil"), std::string::npos);
}

TEST(Prozess, ArgumenteGehenOhneShellDurch) {
  // x becomes $0 and the last argument $1. If a shell took that apart, its exit 9 would show.
  EXPECT_EQ(prozess_ausfuehren({"/bin/sh", "-c", "test \"$1\" = \"a; exit 9\"", "x", "a; exit 9"}), 0);
  EXPECT_EQ(prozess_ausfuehren({"/bin/sh", "-c", "exit 3"}), 3);
  EXPECT_EQ(prozess_ausfuehren({"/gibt/es/nicht"}), -1);
  EXPECT_EQ(prozess_ausfuehren({"/bin/sh", "-c", "while :; do :; done"}, {.rechenzeit = 1}), -1);
  EXPECT_EQ(prozess_starten({"/gibt/es/nicht"}), -1);
  // 0 means started, whatever the program returns later.
  EXPECT_EQ(prozess_starten({"/bin/true"}), 0);
  int prozess;
  ASSERT_EQ(prozess_starten({"/bin/sleep", "0.3"}, &prozess), 0);
  EXPECT_TRUE(prozess_laeuft(prozess));
  while (prozess_laeuft(prozess)) usleep(1000);
  // Asking again after the end must still give false, although the child has already been waited
  // for.
  EXPECT_FALSE(prozess_laeuft(prozess));
  EXPECT_EQ(prozess_starten({"/gibt/es/nicht"}, &prozess), -1);
  EXPECT_FALSE(prozess_laeuft(prozess));
}

// The status stays that of the signal, and one that was ignored before stays ignored.
TEST(Prozess, VorDemAbbruchIstZeitFuerEinWort) {
  for (const int signal : {SIGTERM, SIGINT, SIGHUP}) {
    Rohr rohr;
    ASSERT_TRUE(rohr_anlegen(rohr));
    static int ende;
    // Static, because the function given to bei_abbruch captures nothing.
    ende = rohr.schreiben;
    const pid_t lauf = fork();
    if (lauf == 0) {
      // Set before bei_abbruch, which must leave it so: SIGHUP then does nothing, and the child
      // ends with 7.
      std::signal(SIGHUP, SIG_IGN);
      bei_abbruch([] { rohr_schreiben(ende, "!", 1); });
      raise(signal);
      _exit(7);
    }
    // With this end still open in the parent, reading would wait forever in the case of SIGHUP,
    // where nothing is written.
    rohr_schliessen(rohr.schreiben);
    char wort = 0;
    EXPECT_EQ(rohr_lesen(rohr.lesen, &wort, 1), signal != SIGHUP);
    EXPECT_EQ(kindprozess_abwarten(lauf, 10), signal != SIGHUP ? -signal : 7);
    rohr_schliessen(rohr.lesen);
  }
}
