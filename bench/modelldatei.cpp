// How fast a model of n x n x n hexahedra is saved and loaded, against plain writes and reads of as many bytes in the same
// run; and its node graph, against one pass over the entries that it gets.
//
//   bench_modelldatei [n] [folder]      n = 130: 2.2 million nodes, 270 MB
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <functional>
#include <string>
#include <vector>

#include "mesh/elementgraf.h"
#include "messung.h"
#include "model/arbeitsfelder.h"
#include "model/modelldatei.h"
#include "model/property.h"

using namespace korvex;

namespace {

double beste_zeit(const std::function<void()>& f) { return dauer(f, 5); }

void ausgeben(const char* was, double bytes, double sekunden, double grenze) {
  std::printf("%-10s %6.3f s  %5.2f GB/s  %4.2f x the limit\n", was, sekunden, bytes / sekunden / 1e9, sekunden / grenze);
}

}  // namespace

int main(int argc, char** argv) {
  const int n = argc > 1 ? std::atoi(argv[1]) : 130;
  const std::filesystem::path ordner = argc > 2 ? std::filesystem::path(argv[2]) : std::filesystem::temp_directory_path();
  const std::string modell = ordner / "bench_modell.kvx", kopie = ordner / "bench_kopie.kvx";
  parameter_initialisieren();
  daten_initialisieren();
  property_schreiben("WUERFEL", PROPERTY_SOLID, 0);
  wuerfel_anlegen({n}, 1, [](int) { return 1; });
  korvexdaten_schreiben(modell);
  std::string bytes;
  datei_einlesen(modell, bytes);
  const double groesse = static_cast<double>(bytes.size());

  const double schreibgrenze = beste_zeit([&] {
    Ausgabedatei datei;
    datei_oeffnen(datei, kopie);
    datei_schreiben(datei, bytes);
    datei_schliessen(datei);
  });
  const double lesegrenze = beste_zeit([&] {
    std::string neu;
    datei_einlesen(kopie, neu);
  });
  std::printf("%d nodes, %.0f MB\n", knoten_anzahl(), groesse / 1e6);
  ausgeben("save", groesse, beste_zeit([&] { korvexdaten_schreiben(modell); }), schreibgrenze);
  ausgeben("load", groesse, beste_zeit([&] { korvexdaten_einlesen(modell); }), lesegrenze);

  const double graf = beste_zeit([] { elementgraf_erzeugen(); });
  const double eintraege = graffeld_lesen()[0];
  const double durchlauf = beste_zeit([&] {
    std::vector<int> feld(graffeld_lesen(), graffeld_lesen() + graffeld_lesen()[0]);
    std::swap(feld.front(), feld.back());
  });
  ausgeben("graph", 4 * eintraege, graf, durchlauf);
  std::filesystem::remove(modell);
  std::filesystem::remove(kopie);
}
