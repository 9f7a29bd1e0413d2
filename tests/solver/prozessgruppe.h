// The same function on several processes, joined by pipes as in a run. Copies of the test stand for the helpers; what they find
// wrong is a failure here, too.
//
//   auf_prozessen(4, [](int nummer) { parallel_warten(); EXPECT_EQ(summe(nummer), 10); });
#pragma once

#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>
#include <vector>

#include "model/laufzustand.h"
#include "model/parameter.h"
#include "solver/prozesse.h"

namespace korvex {

template <class F>
void auf_prozessen(int anzahl, F tun) {
  parameter_initialisieren();
  parameter_schreiben(P_PROZESSE, anzahl);
  const std::vector<int> rohre = rohre_anlegen(anzahl);
  std::vector<pid_t> kopien;
  std::fflush(stdout);
  for (int k = 2; k <= anzahl; ++k) {
    const pid_t kopie = fork();
    if (kopie != 0) {
      kopien.push_back(kopie);
      continue;
    }
    parameter_schreiben(P_PROZESSNUMMER, k);
    rohre_uebernehmen(rohre);
    tun(k);
    std::fflush(stdout);
    _exit(testing::Test::HasFailure());
  }
  rohre_uebernehmen(rohre);
  tun(1);
  parallel_beenden();
  for (const pid_t kopie : kopien) {
    int status = 1;
    waitpid(kopie, &status, 0);
    EXPECT_EQ(status, 0) << anzahl << " processes";
  }
  parameter_initialisieren();
}

}  // namespace korvex
