// One arena for the remainders of fronts. Memory given back is used again at once, while it is still warm: fresh pages for
// every front would cost more time than the arithmetic of the small ones.
#pragma once

#include <map>
#include <mutex>

#include "platform/arbeitsspeicher.h"

namespace korvex {

struct Frontspeicher {
  Speicherbereich bereich;
  std::mutex sperre;
  std::map<long long, long long> frei;  // start -> length, in values; never two neighbours
  long long warm = 0;                   // so many values from the start keep their memory

  void reservieren(long long werte, long long warm);  // all free again
  double* holen(long long werte);
  void zurueckgeben(double* anfang, long long werte);
  void aufgeben(double* anfang, long long werte);  // the same for large pieces: the system gets back what is not kept warm
};

// Remainders that are used up by their parent, in an area of their own for one thread. Those of even depth grow from the
// left, the others from the right: so a parent finds room while its children lie on top of the other pile.
struct Doppelstapel {
  double *links, *rechts;

  double* auflegen(int tiefe, long long werte) { return tiefe % 2 == 0 ? (links += werte) - werte : rechts -= werte; }
  void abnehmen(int tiefe, long long werte) { tiefe % 2 == 0 ? links -= werte : rechts += werte; }
};

// Every piece begins at a multiple of eight values: on a cache line.
constexpr long long aufgerundet(long long werte) { return (werte + 7) / 8 * 8; }

}  // namespace korvex
