// Writes a model of n x n x n hexahedra as a deck and compares with the time that a plain write of the same bytes takes.
//
//   bench_deck_schreiben [n]      n = 100: a million nodes and elements
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <string>

#include "formats/abaqus_schreiben.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/property.h"
#include "model/topologie.h"
#include "platform/datei.h"
#include "platform/uhr.h"

using namespace korvex;

namespace {

// Two sections in turn, so that the writer has to gather the elements of each.
void wuerfel_erzeugen(int n) {
  const int m = n + 1;
  for (int i = 0; i < m * m * m; ++i) {
    const int x = i % m, y = i / m % m, z = i / m / m;
    const float xyz[] = {1.1f * static_cast<float>(x), 0.007f * static_cast<float>(y), 1.3f * static_cast<float>(z)};
    knoten_schreiben(i + 1, xyz);
  }
  for (const char* name : {"KERN", "SCHALE"}) property_schreiben(name, PROPERTY_SOLID, 0);
  for (int i = 0; i < n * n * n; ++i) {
    const int e = 1 + i % n + i / n % n * m + i / n / n * m * m, o = e + m * m;
    const int hexaeder[] = {112, i + 1, 1 + i % 2, 8, e, e + 1, e + 1 + m, e + m, o, o + 1, o + 1 + m, o + m};
    element_schreiben(hexaeder);
  }
}

}  // namespace

int main(int argc, char** argv) {
  const std::string pfad = (std::filesystem::temp_directory_path() / "korvex_bench.inp").string();
  parameter_initialisieren();
  daten_initialisieren();
  wuerfel_erzeugen(argc > 1 ? std::atoi(argv[1]) : 100);
  ausgabegroessen_markieren(1);

  double start = uhr_sekunden();
  const int geschrieben = ausgabedatei_schreiben(pfad);
  const double dauer = uhr_sekunden() - start;

  std::string inhalt;
  datei_einlesen(pfad, inhalt);
  start = uhr_sekunden();
  Ausgabedatei kopie;
  datei_oeffnen(kopie, pfad);
  datei_schreiben(kopie, inhalt);
  datei_schliessen(kopie);
  const double nur_schreiben = uhr_sekunden() - start;

  const double mb = static_cast<double>(inhalt.size()) / 1e6;
  std::printf("%i nodes, %i elements, %s\n", knoten_anzahl(), element_anzahl(), geschrieben ? "written" : "NOT WRITTEN");
  std::printf("%.0f MB in %.2f s: %.0f MB/s, ", mb, dauer, mb / dauer);
  std::printf("%.1f times a plain write of the same bytes\n", dauer / nur_schreiben);
  std::filesystem::remove(pfad);
}
