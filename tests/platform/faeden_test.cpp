#include "platform/faeden.h"

#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <atomic>
#include <numeric>
#include <vector>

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
