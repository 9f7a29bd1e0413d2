// Threads for the equation solver, the assembly and the search for contact. All else runs on one.
//
//   parallel_schleife(1, n, 500, [&](long long von, long long bis) {   // 1 to n in pieces of 500
//     for (long long i = von; i <= bis; ++i) y[i] = 2 * x[i];
//   });
//
// The pieces do not depend on the number of threads: a sum kept per piece and added up in order is the same on every
// machine. A call from inside a piece or task runs on the calling thread alone. Log, parameters and growing stores are
// not for these functions.
#pragma once

#include <functional>

namespace korvex {

int kerne_verfuegbar();     // cores that the system grants this process
int faeden_anzahl();        // threads in use, the caller included
void faeden_setzen(int n);  // 0: one per core

// The BLAS starts threads of its own when it is loaded, which nobody here needs. Where addresses are limited (`ulimit -v`) they
// take those of the model: the program then begins once more without them. First of all in main.
void ohne_blas_faeden_beginnen(char** argumente);

// Another number of threads until the end of a block.
struct Fadenzahl {
  int vorher;
  explicit Fadenzahl(int n);
  ~Fadenzahl();
  Fadenzahl(const Fadenzahl&) = delete;
  Fadenzahl& operator=(const Fadenzahl&) = delete;
};

// Tasks 0 to anzahl - 1. They start in ascending order and every one that has started goes on running, so a task may wait
// for an earlier one. `faden` is the number of the running thread, from 0 to faeden_anzahl() - 1.
void parallel_aufgaben(int anzahl, const std::function<void(int aufgabe, int faden)>& f);

void parallel_schleife(long long von, long long bis, long long stueck,
                       const std::function<void(long long von, long long bis)>& f);

}  // namespace korvex
