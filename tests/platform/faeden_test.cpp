#include "platform/faeden.h"

#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <atomic>
#include <cstdlib>
#include <filesystem>
#include <memory>
#include <numeric>
#include <string>
#include <thread>
#include <vector>

#include "platform/prozess.h"

using namespace korvex;

TEST(Faeden, JedesStueckEinmalBeiJederAnzahl) {
  for (const int faeden : {1, 3, 16}) {
    faeden_setzen(faeden);
    std::vector<int> besucht(1001), stueck(1001);
    parallel_schleife(1, 1000, 7, [&](long long von, long long bis) {
      for (long long i = von; i <= bis; ++i) ++besucht[i], stueck[i] = static_cast<int>(von);
    });
    EXPECT_EQ(std::accumulate(besucht.begin(), besucht.end(), 0), 1000);
    for (int i = 1; i <= 1000; ++i) EXPECT_EQ(stueck[i], (i - 1) / 7 * 7 + 1);
    parallel_schleife(5, 4, 7, [](long long, long long) { FAIL(); });
  }
  faeden_setzen(0);
  EXPECT_GE(faeden_anzahl(), 1);
}

// A task may wait for any earlier one, and a call from inside a task stays on its thread.
TEST(Faeden, FruehereAufgabenSindImGange) {
  faeden_setzen(4);
  std::vector<std::atomic<int>> fertig(200);
  std::atomic<int> innen{0};
  parallel_aufgaben(200, [&](int i, int faden) {
    EXPECT_LT(faden, 4);
    if (i > 0) fertig[i - 1].wait(0);
    parallel_aufgaben(3, [&](int, int innerer) { innen += innerer + 1; });
    fertig[i] = 1;
    fertig[i].notify_all();
  });
  EXPECT_EQ(innen, 600);
  faeden_setzen(0);
}

// The threads of a process are not in its copy.
TEST(Faeden, EineKopieHatEigene) {
  faeden_setzen(3);
  const auto summe = [] {
    std::atomic<int> s{0};
    for (int runde = 0; runde < 50; ++runde) parallel_aufgaben(10, [&](int i, int) { s += i; });
    return s.load();
  };
  EXPECT_EQ(summe(), 2250);
  const pid_t kopie = fork();
  if (kopie == 0) _exit(summe() == 2250 ? 0 : 1);
  int status = 1;
  waitpid(kopie, &status, 0);
  EXPECT_EQ(status, 0);
  faeden_setzen(0);
}

// The copy that starts a program takes no memory: another thread may hold the lock of the allocator. The test runs once more as a
// process of its own, since it may stand still, and in a build with sanitizers with an allocator that is seldom idle.
TEST(Faeden, ProgrammeStartenNebenher) {
  constexpr const char* eifrig = "quarantine_size_mb=1:thread_local_quarantine_size_kb=8";
  if (const char* schalter = std::getenv("ASAN_OPTIONS"); !schalter || std::string(schalter) != eifrig) {
    const std::string selbst = std::filesystem::read_symlink("/proc/self/exe");
    const int kind = kindprozess_starten(
        {"/usr/bin/env", std::string("ASAN_OPTIONS=") + eifrig, selbst, "--gtest_filter=Faeden.ProgrammeStartenNebenher"}, {});
    const int ende = kindprozess_abwarten(kind, 120);
    EXPECT_EQ(ende, 0) << (ende == laeuft_noch ? "it stands still" : "");
    if (ende == laeuft_noch) kindprozess_toeten(kind);
    return;
  }
  faeden_setzen(3);
  parallel_aufgaben(3, [](int, int) {});
  std::atomic<bool> fertig{false};
  const auto speicher_nehmen = [&] {
    while (!fertig) {
      std::vector<std::unique_ptr<char[]>> stuecke(4000);
      for (auto& stueck : stuecke) stueck = std::make_unique<char[]>(184);
    }
  };
  std::thread einer(speicher_nehmen), anderer(speicher_nehmen);
  std::thread startender([] {  // a new thread has no pieces of its own in store
    for (int i = 0; i < 100; ++i) EXPECT_EQ(prozess_ausfuehren({"/bin/true"}), 0);
  });
  startender.join();
  fertig = true;
  einer.join(), anderer.join();
}
