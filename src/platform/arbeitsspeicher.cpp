/*
 * Estimates how much memory may still be taken, and provides it in two stages. A range is first
 * mapped without access rights, which takes addresses only; then its front part is opened for
 * reading and writing, further each time more is asked for. The estimate is the smallest figure
 * that the system, the control groups and the address limit give.
 */
#include "platform/arbeitsspeicher.h"

#include <sys/mman.h>
#include <sys/resource.h>
#include <unistd.h>

#include <algorithm>
#include <cstdint>

#include "platform/faeden.h"
#include "platform/kontrollgruppe.h"

namespace korvex {

namespace {

constexpr std::uintptr_t seite = 4096;

constexpr long long stufe = 64ll << 20;  // memory is asked for in steps of this size

}  // namespace

long long freier_arbeitsspeicher() {
  const long long kilobytes = zahl_aus_datei("/proc/meminfo", "MemAvailable: %lld");
  const long long gruppen = gruppenspeicher(eigene_kontrollgruppen());
  long long frei = std::max(freie_adressen() - fadenadressen * faeden_anzahl(), 0ll);
  // A negative number means that there is no figure, so it must not enter the minimum.
  if (kilobytes >= 0) frei = std::min(frei, kilobytes * 1024);
  return gruppen < 0 ? frei : std::min(frei, gruppen);
}

long long freie_adressen() {
  rlimit grenze;
  if (getrlimit(RLIMIT_AS, &grenze) != 0 || grenze.rlim_cur == RLIM_INFINITY) return unbegrenzt;
  const long long belegt = zahl_aus_datei("/proc/self/statm", "%lld") * sysconf(_SC_PAGESIZE);
  return std::max(static_cast<long long>(grenze.rlim_cur) - belegt, 0ll);
}

Speicherbereich::~Speicherbereich() { bereich_freigeben(*this); }

bool bereich_reservieren(Speicherbereich& bereich, long long bytes) {
  bereich_freigeben(bereich);
  // One step more than the full ones: 0 bytes become 64 MB, 64 MB become 128 MB. mmap refuses a
  // length of 0.
  const auto ganz = static_cast<std::size_t>((bytes / stufe + 1) * stufe);
  void* p = mmap(nullptr, ganz, PROT_NONE, MAP_PRIVATE | MAP_ANONYMOUS | MAP_NORESERVE, -1, 0);
  if (p == MAP_FAILED) return false;
  madvise(p, ganz, MADV_HUGEPAGE);  // touching new memory takes a third of a run in small ones
  bereich.anfang = static_cast<char*>(p);
  bereich.reserviert = static_cast<long long>(ganz);
  return true;
}

bool bereich_bereitstellen(Speicherbereich& bereich, long long bytes) {
  if (bytes <= bereich.bereit) return true;
  if (bytes > bereich.reserviert) return false;
  const long long ziel = std::min((bytes + stufe - 1) / stufe * stufe, bereich.reserviert);
  if (mprotect(bereich.anfang, static_cast<std::size_t>(ziel), PROT_READ | PROT_WRITE) != 0) return false;
  bereich.bereit = ziel;
  return true;
}

void bereich_leeren(void* anfang, long long bytes) {
  // The start is rounded up and the end down, so that neighbours on a shared page keep their data:
  // 8300 bytes from address 4000 drop only 4096 to 12287.
  const auto von = (reinterpret_cast<std::uintptr_t>(anfang) + seite - 1) / seite * seite;
  const auto bis = (reinterpret_cast<std::uintptr_t>(anfang) + static_cast<std::uintptr_t>(bytes)) / seite * seite;
  if (von < bis) madvise(reinterpret_cast<void*>(von), bis - von, MADV_DONTNEED);
}

void bereich_freigeben(Speicherbereich& bereich) {
  if (bereich.anfang) munmap(bereich.anfang, static_cast<std::size_t>(bereich.reserviert));
  // Reset, so that the destructor or a second call does not unmap the range again.
  bereich.anfang = nullptr;
  bereich.reserviert = bereich.bereit = 0;
}

}  // namespace korvex
