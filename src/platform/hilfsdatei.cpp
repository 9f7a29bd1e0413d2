/*
 * Reads and writes a scratch file at given positions. Each call carries its own position, so
 * threads share no file offset that they would have to lock.
 */
#include "platform/hilfsdatei.h"

#include <fcntl.h>
#include <unistd.h>

#include <cerrno>
#include <cstdlib>

namespace korvex {

namespace {

// One call moves at most 2 GB.
template <class Zeiger, class Aufruf>
bool uebertragen(Aufruf aufruf, int nummer, long long stelle, Zeiger daten, long long laenge) {
  while (laenge > 0) {
    const ssize_t n = aufruf(nummer, daten, static_cast<std::size_t>(laenge), stelle);
    if (n < 0 && errno == EINTR) continue;
    // Zero is the end of the file when reading: a range that reaches beyond it fails, though its
    // first part has already been copied.
    if (n <= 0) return false;
    daten += n;
    stelle += n;
    laenge -= n;
  }
  return true;
}

}  // namespace

Hilfsdatei::~Hilfsdatei() { hilfsdatei_schliessen(*this); }

bool hilfsdatei_oeffnen(Hilfsdatei& datei, const std::string& ordner) {
  hilfsdatei_schliessen(datei);
  std::string name = ordner + "/korvex-XXXXXX";
  datei.nummer = mkostemp(name.data(), O_CLOEXEC);
  // The name goes at once, the content stays until the descriptor is closed.
  if (datei.nummer >= 0) unlink(name.c_str());
  return datei.nummer >= 0;
}

void hilfsdatei_schliessen(Hilfsdatei& datei) {
  if (datei.nummer >= 0) close(datei.nummer);
  // With -1 a second close, such as the destructor's, does nothing.
  datei.nummer = -1;
}

bool hilfsdatei_schreiben(const Hilfsdatei& datei, long long stelle, const void* daten, long long laenge) {
  return uebertragen(pwrite, datei.nummer, stelle, static_cast<const char*>(daten), laenge);
}

bool hilfsdatei_lesen(const Hilfsdatei& datei, long long stelle, void* daten, long long laenge) {
  return uebertragen(pread, datei.nummer, stelle, static_cast<char*>(daten), laenge);
}

}  // namespace korvex
