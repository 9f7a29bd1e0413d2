// Writes a model of n x n x n hexahedra as a deck and compares with the time that a plain write of the same bytes takes.
//
//   bench_deck_schreiben [n]      n = 100: a million nodes and elements
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <string>

#include "messung.h"
#include "formats/abaqus_schreiben.h"
#include "model/einstellungen.h"
#include "model/property.h"
#include "model/topologie.h"

using namespace korvex;

namespace {

// Two sections in turn, so that the writer has to gather the elements of each.
void wuerfel_erzeugen(int n) {
  for (const char* name : {"KERN", "SCHALE"}) property_schreiben(name, PROPERTY_SOLID, 0);
  wuerfel_anlegen({n}, 1.1f, [](int element) { return 1 + element % 2; });
}

}  // namespace

int main(int argc, char** argv) {
  const std::string pfad = (std::filesystem::temp_directory_path() / "korvex_bench.inp").string();
  parameter_initialisieren();
  daten_initialisieren();
  wuerfel_erzeugen(argc > 1 ? std::atoi(argv[1]) : 100);
  ausgabegroessen_markieren(1);

  int geschrieben = 0;
  const double deck = dauer([&] { geschrieben = ausgabedatei_schreiben(pfad); });

  std::string inhalt;
  datei_einlesen(pfad, inhalt);
  const double nur_schreiben = dauer([&] {
    Ausgabedatei kopie;
    datei_oeffnen(kopie, pfad);
    datei_schreiben(kopie, inhalt);
    datei_schliessen(kopie);
  });

  const double mb = static_cast<double>(inhalt.size()) / 1e6;
  std::printf("%i nodes, %i elements, %s\n", knoten_anzahl(), element_anzahl(), geschrieben ? "written" : "NOT WRITTEN");
  std::printf("%.0f MB in %.2f s: %.0f MB/s, ", mb, deck, mb / deck);
  std::printf("%.1f times a plain write of the same bytes\n", deck / nur_schreiben);
  std::filesystem::remove(pfad);
}
