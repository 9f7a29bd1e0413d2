// Writes n x n x n hexahedra as an ANSYS archive, in blocks and in commands, reads it back and compares with a plain read of
// the file.
//
//   bench_ansys_lesen [n]      n = 100: a million nodes and elements
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <string>

#include "messung.h"
#include "formats/ansys.h"
#include "model/einstellungen.h"
#include "model/property.h"

using namespace korvex;

namespace {

void netz_erzeugen(int n) {
  const int property = property_schreiben("TEIL", PROPERTY_SOLID, 0);
  propertywerte_schreiben(propertyvorgabe(PROPERTY_SOLID).data());
  wuerfel_anlegen({n}, 1.1f, [=](int) { return property; });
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
    const auto [mb, kopie] = datei_abschreiben(pfad);
    daten_initialisieren();
    const double lesen = dauer([&] { ansysdaten_einlesen(pfad); });
    std::printf("%s: %i nodes, %i elements, %.0f MB written in %.2f s, read in %.2f s: %.0f MB/s, %.1f times a plain read\n",
                modus ? "blocks" : "commands", knoten_anzahl(), element_anzahl(), mb, schreiben, lesen, mb / lesen,
                lesen / kopie);
  }
  std::filesystem::remove(pfad);
}
