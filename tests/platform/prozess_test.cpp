/*
 * Starts real shell commands and checks which pipe ends they inherit, how their end is reported
 * and that they do not outlive their parent. The exit codes of the commands carry the findings
 * back to the test.
 */
#include "platform/prozess.h"

#include <gtest/gtest.h>
#include <signal.h>
#include <unistd.h>

#include <string>

using namespace korvex;

namespace {

int shell(const std::string& befehl, const std::vector<int>& offene = {}) {
  return kindprozess_starten({"/bin/sh", "-c", befehl}, offene);
}

}  // namespace

TEST(Kindprozess, ErbtNurGenannteRohre) {
  Rohr seines, fremdes;
  ASSERT_TRUE(rohr_anlegen(seines) && rohr_anlegen(fremdes));
  const std::string eigen = std::to_string(seines.schreiben), fremd = std::to_string(fremdes.schreiben);
  // The shell ends with 9 if it finds the pipe it was not given, and with 3 after writing to its
  // own.
  const int kind =
      shell("test -e /dev/fd/" + fremd + " && exit 9; echo hallo > /dev/fd/" + eigen + "; exit 3", {seines.schreiben});
  ASSERT_GT(kind, 0);
  // While this copy of the writing end is open, the second read below would wait instead of seeing
  // the end.
  rohr_schliessen(seines.schreiben);
  std::string text(5, ' ');
  EXPECT_TRUE(rohr_lesen(seines.lesen, text.data(), 5));
  EXPECT_EQ(text, "hallo");
  EXPECT_FALSE(rohr_lesen(seines.lesen, text.data(), 5)) << "one character is left, then the other end is gone";
  EXPECT_EQ(kindprozess_abwarten(kind, 60), 3);
  for (int* ende : {&seines.lesen, &fremdes.lesen, &fremdes.schreiben}) rohr_schliessen(*ende);
}

TEST(Prozess, Befragen) {
  std::string antwort = "alt";
  EXPECT_EQ(prozess_befragen({"/bin/sh", "-c", "cat; echo hallo; echo leise >&2; exit 3"}, antwort), 3);
  EXPECT_EQ(antwort, "hallo\n");
  EXPECT_EQ(prozess_befragen({"/gibt/es/nicht"}, antwort), -1);
  EXPECT_EQ(antwort, "");
}

TEST(Kindprozess, EndeWirdGemeldet) {
  EXPECT_EQ(kindprozess_starten({"/gibt/es/nicht"}, {}), -1);
  const int kind = shell("kill -TERM $$");
  EXPECT_EQ(kindprozess_abwarten(kind, 60), -SIGTERM);
  // With exec the sleep takes over the id of the shell, so the kill hits it directly.
  const int langer = shell("exec sleep 1000");
  EXPECT_EQ(kindprozess_abwarten(langer, 0), laeuft_noch);
  kindprozess_toeten(langer);
  // Signal 0 only asks whether the process exists. An ended child that nobody has waited for still
  // does, so kindprozess_toeten has to collect it too.
  EXPECT_NE(kill(langer, 0), 0);
}

// A process in between starts one that would run for long, says its id and is killed.
TEST(Kindprozess, EndetMitDemElternprozess) {
  Rohr rohr;
  ASSERT_TRUE(rohr_anlegen(rohr));
  const pid_t mitte = fork();
  if (mitte == 0) {
    const int enkel = shell("exec sleep 1000", {rohr.schreiben});
    rohr_schreiben(rohr.schreiben, &enkel, sizeof enkel);
    for (;;) pause();
  }
  // From here on only the middle process and its child hold the writing end.
  rohr_schliessen(rohr.schreiben);
  int enkel = 0;
  ASSERT_TRUE(rohr_lesen(rohr.lesen, &enkel, sizeof enkel));
  EXPECT_GT(enkel, 0);
  kindprozess_toeten(mitte);
  EXPECT_FALSE(rohr_lesen(rohr.lesen, &enkel, 1)) << "ends only when nobody holds the other end any more";
  rohr_schliessen(rohr.lesen);
}
