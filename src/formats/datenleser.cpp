/*
 * Reads a file through one window in memory that moves with the place being read. daten_oeffnen
 * comes first; after it `ort` stays between 0 and `laenge`. The reading functions get their bytes
 * from bereitstellen, which reloads the window when a request isn't wholly inside.
 */
#include "formats/datenleser.h"

#include <algorithm>

#include "platform/datei.h"

namespace korvex {

namespace {

constexpr long long fenstergroesse = 1 << 20;

// `anzahl` bytes from the current place on in memory.
const char* bereitstellen(Datenleser& leser, long long anzahl) {
  // Compared by subtraction, since ort + anzahl could overflow with a huge count.
  if (anzahl < 0 || anzahl > leser.laenge - leser.ort) return nullptr;
  const long long fensterende = leser.fensteranfang + static_cast<long long>(leser.fenster.size());
  if (leser.ort < leser.fensteranfang || leser.ort + anzahl > fensterende) {
    // At least the request, else up to 1 MiB: 4 bytes wanted with 3 MiB left load 1048576 bytes,
    // with 100 left 100.
    const std::size_t groesse = static_cast<std::size_t>(std::max(anzahl, std::min(fenstergroesse, leser.laenge - leser.ort)));
    leser.fenster.resize(groesse);
    leser.fensteranfang = leser.ort;
    if (std::fseek(leser.datei, leser.ort, SEEK_SET) != 0 ||
        std::fread(leser.fenster.data(), 1, groesse, leser.datei) != groesse) {
      leser.fenster.clear();
      leser.laenge = leser.ort;  // somebody has cut the file: it ends here
      return nullptr;
    }
  }
  return leser.fenster.data() + (leser.ort - leser.fensteranfang);
}

}  // namespace

Datenleser::~Datenleser() {
  if (datei) std::fclose(datei);
}

bool daten_oeffnen(Datenleser& leser, const std::string& pfad) {
  leser.datei = std::fopen(pfad.c_str(), "rbe");
  if (!leser.datei) return false;
  // The window is the buffer; a second one in stdio would just copy twice.
  std::setvbuf(leser.datei, nullptr, _IONBF, 0);
  leser.laenge = std::max(dateigroesse(pfad), 0LL);
  return true;
}

const char* daten_lesen(Datenleser& leser, long long anzahl) {
  const char* bytes = bereitstellen(leser, anzahl);
  if (bytes) leser.ort += anzahl;
  return bytes;
}

bool daten_ueberspringen(Datenleser& leser, long long anzahl) {
  if (anzahl < 0 || anzahl > leser.laenge - leser.ort) return false;
  leser.ort += anzahl;
  return true;
}

bool ort_setzen(Datenleser& leser, long long ort) {
  if (ort < 0 || ort > leser.laenge) return false;
  leser.ort = ort;
  return true;
}

bool zeile_lesen(Datenleser& leser, std::string_view& zeile) {
  const long long rest = leser.laenge - leser.ort;
  // Doubles the view until it holds a line feed or the file's rest: a line of 600 bytes takes 256,
  // 512, 1024. A reload may move the bytes, so `anfang` is fetched each round.
  for (long long anzahl = 256; rest > 0; anzahl *= 2) {
    const std::size_t sicht = static_cast<std::size_t>(std::min(anzahl, rest));
    const char* anfang = bereitstellen(leser, static_cast<long long>(sicht));
    if (!anfang) return false;
    const char* ende = static_cast<const char*>(std::memchr(anfang, '\n', sicht));
    if (!ende && anzahl < rest) continue;
    zeile = {anfang, ende ? static_cast<std::size_t>(ende - anfang) : sicht};
    // Counted before '\r' is cut off, so the place passes the whole line end.
    leser.ort += static_cast<long long>(zeile.size()) + (ende ? 1 : 0);
    if (zeile.ends_with('\r')) zeile.remove_suffix(1);
    return true;
  }
  return false;
}

}  // namespace korvex
