// Writes n x n x n hexahedra as an ANSYS archive, in blocks and in commands, reads it back and compares with a plain read of
// the file.
//
//   bench_ansys_lesen [n]      n = 100: a million nodes and elements
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <string>

#include "formats/ansys.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/property.h"
#include "platform/datei.h"
#include "platform/uhr.h"

using namespace korvex;

namespace {

void netz_erzeugen(int n) {
  constexpr int keine_werte[] = {0};
  const int m = n + 1, property = property_schreiben("TEIL", PROPERTY_SOLID, 0);
  propertywerte_schreiben(keine_werte);
  for (int i = 0; i < m * m * m; ++i) {
    const int ort[] = {i % m, i / m % m, i / m / m};
    const float xyz[] = {1.1f * static_cast<float>(ort[0]), 1.1f * static_cast<float>(ort[1]), 1.1f * static_cast<float>(ort[2])};
    knoten_schreiben(i + 1, xyz);
  }
  for (int i = 0; i < n * n * n; ++i) {
    const int u = 1 + i % n + i / n % n * m + i / n / n * m * m, o = u + m * m;
    const int satz[] = {112, i + 1, property, 8, u, u + 1, u + 1 + m, u + m, o, o + 1, o + 1 + m, o + m};
    element_schreiben(satz);
  }
}

template <class Tun>
double dauer(Tun tun) {
  const double start = uhr_sekunden();
  tun();
  return uhr_sekunden() - start;
}

}  // namespace

int main(int argc, char** argv) {
  const int n = argc > 1 ? std::atoi(argv[1]) : 100;
  const std::string pfad = (std::filesystem::temp_directory_path() / "korvex_bench.cdb").string();
  for (const int modus : {1, 0}) {
    parameter_initialisieren();
    daten_initialisieren();
    netz_erzeugen(n);
    const double schreiben = dauer([&] { ansysdaten_schreiben(pfad, modus); });
    std::string inhalt;
    const double kopie = dauer([&] { datei_einlesen(pfad, inhalt); });
    const double mb = static_cast<double>(inhalt.size()) / 1e6;
    std::string().swap(inhalt);
    daten_initialisieren();
    const double lesen = dauer([&] { ansysdaten_einlesen(pfad); });
    std::printf("%s: %i nodes, %i elements, %.0f MB written in %.2f s, read in %.2f s: %.0f MB/s, %.1f times a plain read\n",
                modus ? "blocks" : "commands", knoten_anzahl(), element_anzahl(), mb, schreiben, lesen, mb / lesen, lesen / kopie);
  }
  std::filesystem::remove(pfad);
}
