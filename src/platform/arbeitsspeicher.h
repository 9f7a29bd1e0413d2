// Large memory: what the machine has free, and ranges of addresses that fill with memory as they are needed.
//
//   Speicherbereich bereich;
//   if (bereich_reservieren(bereich, 1ll << 33)) ...         // addresses for 8 GB, no memory yet
//   if (bereich_bereitstellen(bereich, 1 << 20)) ...         // the first megabyte may be used; it reads as zeros
#pragma once

#include <limits>

namespace korvex {

// Bytes that the system, its control groups and the limit of addresses still grant, less what the threads take.
long long freier_arbeitsspeicher();

// Addresses that are left of the limit `ulimit -v`. A thread takes some for its stack and its heap, and some for the BLAS.
constexpr long long fadenadressen = 136ll << 20, adressen_je_faden = fadenadressen + (128ll << 20);
constexpr long long unbegrenzt = std::numeric_limits<long long>::max();
long long freie_adressen();

struct Speicherbereich {
  char* anfang = nullptr;
  long long reserviert = 0, bereit = 0;

  Speicherbereich() = default;
  Speicherbereich(const Speicherbereich&) = delete;
  Speicherbereich& operator=(const Speicherbereich&) = delete;
  ~Speicherbereich();
};

bool bereich_reservieren(Speicherbereich& bereich, long long bytes);  // gives up what it had before
bool bereich_bereitstellen(Speicherbereich& bereich, long long bytes);
void bereich_leeren(void* anfang, long long bytes);  // gives back memory but not its addresses; it reads as zeros again
void bereich_freigeben(Speicherbereich& bereich);

}  // namespace korvex
