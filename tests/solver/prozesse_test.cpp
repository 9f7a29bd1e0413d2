/*
 * Checks the pipes between processes and the calls built on them: places in the pipe table,
 * reductions, sending, and the end of a group that has lost a member. Reductions need every
 * process to take part in the same order, so two tests run one function in all copies. The last
 * test forks by itself, because one of its children is killed.
 */
#include "solver/prozesse.h"

#include <cmath>
#include <csignal>
#include <limits>
#include <numeric>

#include "solver/prozessgruppe.h"

using namespace korvex;

TEST(Prozesse, PlatzDerRohre) {
  parameter_initialisieren();
  parameter_schreiben(P_PROZESSE, 4);
  // Two entries for each ordered pair of different processes: those from 1 take 0 to 5, (2, 1)
  // starts at 6 and (4, 3) is the last of 24.
  EXPECT_EQ(kwAdressefd(1, 2), 0);
  EXPECT_EQ(kwAdressefd(2, 1), 6);
  EXPECT_EQ(kwAdressefd(4, 3), 22);
  parameter_initialisieren();
}

TEST(Prozesse, ReduktionIstUeberallDieselbe) {
  auf_prozessen(4, [](int nummer) {
    // In float 1e8 + 1 is still 1e8, so adding in order gives 0 after three processes and 1 at the
    // end. Adding both ones last would give 2.
    const float anteil[] = {1e8f, 1, -1e8f, 1};
    float summe;
    parallel_float_reduzieren(SUMME, 1, &anteil[nummer - 1], &summe);
    EXPECT_EQ(summe, 1.f) << "added in the order of the processes";
    int werte[] = {nummer, -nummer}, groesste[2], kleinste[2];
    parallel_integer_reduzieren(MAXIMUM, 2, werte, groesste);
    parallel_integer_reduzieren(MINIMUM, 2, werte, kleinste);
    EXPECT_EQ(groesste[0] * 10 + groesste[1], 39);
    EXPECT_EQ(kleinste[0] * 10 + kleinste[1], 6);
    // The maximum passes over the NaN of process 3, and input and output may be the same place.
    double mit_nan = nummer == 3 ? std::numeric_limits<double>::quiet_NaN() : nummer;
    parallel_double_reduzieren(MAXIMUM, 1, &mit_nan, &mit_nan);
    EXPECT_EQ(mit_nan, 4);
  });
}

TEST(Prozesse, FelderKommenGanzAn) {
  // 16384 integers are 64 KiB, the usual capacity of a pipe on Linux; one more no longer fits in
  // one go.
  for (const long long anzahl : {1, 16384, 16385, 700'000})
    auf_prozessen(4, [anzahl](int nummer) {
      std::vector<int> folge(anzahl), daten(anzahl);
      std::iota(folge.begin(), folge.end(), 7);
      if (nummer == 3) daten = folge;
      parallel_integer_verschicken(3, 0, anzahl, daten.data());
      EXPECT_TRUE(daten == folge);
      std::vector<double> doppelt(anzahl, nummer);
      parallel_double_verschicken(2, 1, anzahl, doppelt.data());
      EXPECT_EQ(doppelt.back(), nummer == 1 ? 2 : nummer);
    });
}

// Process 3 dies while all others wait for each other: process 1 goes on with numbers that nobody takes for results, and the
// helpers end.
TEST(Prozesse, EinToterHaeltNiemandenAuf) {
  parameter_initialisieren();
  parameter_schreiben(P_PROZESSE, 4);
  const std::vector<int> rohre = rohre_anlegen(4);
  std::vector<pid_t> kopien;
  for (int k = 2; k <= 4; ++k) {
    kopien.push_back(fork());
    if (kopien.back() != 0) continue;
    parameter_schreiben(P_PROZESSNUMMER, k);
    rohre_uebernehmen(rohre);
    if (k == 3) std::raise(SIGKILL);
    double x = 0;
    parallel_double_verschicken(3, 2, 1, &x);  // process 2 waits for the dead one
    // The child must never return into the test program; it leaves this loop only when the
    // reduction ends the process.
    for (;;) parallel_double_reduzieren(SUMME, 1, &x, &x);
  }
  rohre_uebernehmen(rohre);
  double summe = 1;
  parallel_double_reduzieren(SUMME, 1, &summe, &summe);
  EXPECT_TRUE(std::isnan(summe));
  EXPECT_TRUE(parallel_gestoert());
  parallel_beenden();
  int beendet = 0;
  for (const pid_t kopie : kopien) beendet += waitpid(kopie, nullptr, 0) == kopie;
  EXPECT_EQ(beendet, 3);
  parameter_initialisieren();
}
