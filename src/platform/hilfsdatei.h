// A scratch file that has no name: it is gone when it is closed, however the program ends.
#pragma once

#include <string>

namespace korvex {

struct Hilfsdatei {
  int nummer = -1;

  Hilfsdatei() = default;
  Hilfsdatei(const Hilfsdatei&) = delete;
  Hilfsdatei& operator=(const Hilfsdatei&) = delete;
  ~Hilfsdatei();
};

bool hilfsdatei_oeffnen(Hilfsdatei& datei, const std::string& ordner);
void hilfsdatei_schliessen(Hilfsdatei& datei);

// Any range of bytes, from several threads at once.
bool hilfsdatei_schreiben(const Hilfsdatei& datei, long long stelle, const void* daten, long long laenge);
bool hilfsdatei_lesen(const Hilfsdatei& datei, long long stelle, void* daten, long long laenge);

}  // namespace korvex
