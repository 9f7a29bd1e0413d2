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

constexpr long long stufe = 64ll << 20;        // memory is asked for in steps of this size
constexpr long long grosse_seite = 2ll << 20;  // a range that starts with one costs a fraction of the page faults

}  // namespace

long long freier_arbeitsspeicher() {
  const long long kilobytes = zahl_aus_datei("/proc/meminfo", "MemAvailable: %lld");
  const long long gruppen = gruppenspeicher(eigene_kontrollgruppen());
  long long frei = std::max(freie_adressen() - fadenadressen * faeden_anzahl(), 0ll);
  if (kilobytes >= 0) frei = std::min(frei, kilobytes * 1024);
  return gruppen < 0 ? frei : std::min(frei, gruppen);
}

long long freie_adressen() {
  rlimit grenze;
  if (getrlimit(RLIMIT_AS, &grenze) != 0 || grenze.rlim_cur == RLIM_INFINITY) return unbegrenzt;
  const long long belegt = zahl_aus_datei("/proc/self/statm", "%lld") * sysconf(_SC_PAGESIZE);
  return std::max(static_cast<long long>(grenze.rlim_cur) - belegt, 0ll);
}

void grosse_seiten_wuenschen(void* anfang, long long bytes) {
  constexpr std::uintptr_t seite = 4096;
  if (bytes < 2 * grosse_seite) return;
  // The whole mapping: a wish for a part would split it, and realloc would have to copy instead of moving pages.
  const std::uintptr_t ort = reinterpret_cast<std::uintptr_t>(anfang);
  const std::uintptr_t von = ort / seite * seite, bis = (ort + static_cast<std::uintptr_t>(bytes) + seite - 1) / seite * seite;
  madvise(reinterpret_cast<void*>(von), bis - von, MADV_HUGEPAGE);
}

Speicherbereich::~Speicherbereich() { bereich_freigeben(*this); }

bool bereich_reservieren(Speicherbereich& bereich, long long bytes) {
  bereich_freigeben(bereich);
  const auto ganz = static_cast<std::size_t>((bytes / stufe + 1) * stufe);
  void* p = mmap(nullptr, ganz + grosse_seite, PROT_NONE, MAP_PRIVATE | MAP_ANONYMOUS | MAP_NORESERVE, -1, 0);
  if (p == MAP_FAILED) return false;
  char* von = static_cast<char*>(p);
  const std::size_t davor = -reinterpret_cast<std::uintptr_t>(p) % grosse_seite;
  if (davor) munmap(von, davor);
  munmap(von + davor + ganz, grosse_seite - davor);
  madvise(von + davor, ganz, MADV_HUGEPAGE);  // a wish: small pages do as well
  bereich.anfang = von + davor;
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
  const auto von = (reinterpret_cast<std::uintptr_t>(anfang) + grosse_seite - 1) / grosse_seite * grosse_seite;
  const auto bis = (reinterpret_cast<std::uintptr_t>(anfang) + static_cast<std::uintptr_t>(bytes)) / grosse_seite * grosse_seite;
  if (von < bis) madvise(reinterpret_cast<void*>(von), bis - von, MADV_DONTNEED);
}

void bereich_freigeben(Speicherbereich& bereich) {
  if (bereich.anfang) munmap(bereich.anfang, static_cast<std::size_t>(bereich.reserviert));
  bereich.anfang = nullptr;
  bereich.reserviert = bereich.bereit = 0;
}

}  // namespace korvex
