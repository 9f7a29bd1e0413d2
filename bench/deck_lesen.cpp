// Reads a deck of n x n x n hexahedra and compares with the time that a plain read of the file takes.
//
//   bench_deck_lesen [n]      n = 100: a million nodes and elements
#include <sys/resource.h>

#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <string>

#include "formats/abaqus.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "platform/datei.h"
#include "platform/uhr.h"

using namespace korvex;

namespace {

void deck_schreiben(const std::string& pfad, int n) {
  std::FILE* datei = std::fopen(pfad.c_str(), "w");
  std::fputs("*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*SOLID SECTION, ELSET=K, MATERIAL=M\n*NODE, NSET=ALL\n", datei);
  const int m = n + 1;
  for (int i = 0; i < m * m * m; ++i)
    std::fprintf(datei, " %8i, %12.5f, %12.5f, %12.5f\n", i + 1, i % m * 1.25, i / m % m * 1.25, i / m / m * 1.25);
  std::fputs("*ELEMENT, TYPE=C3D8, ELSET=K\n", datei);
  for (int i = 0; i < n * n * n; ++i) {
    const int e = 1 + i % n + i / n % n * m + i / n / n * m * m, o = e + m * m;
    std::fprintf(datei, " %8i, %8i, %8i, %8i, %8i, %8i, %8i, %8i, %8i\n",
                 i + 1, e, e + 1, e + 1 + m, e + m, o, o + 1, o + 1 + m, o + m);
  }
  std::fputs("*NODE FILE\nU\n", datei);
  std::fclose(datei);
}

long speicherspitze_mb() {
  rusage r;
  getrusage(RUSAGE_SELF, &r);
  return r.ru_maxrss / 1024;
}

}  // namespace

int main(int argc, char** argv) {
  const int n = argc > 1 ? std::atoi(argv[1]) : 100;
  const std::string pfad = (std::filesystem::temp_directory_path() / "korvex_bench.inp").string();
  deck_schreiben(pfad, n);
  parameter_initialisieren();
  daten_initialisieren();

  std::string inhalt;
  double start = uhr_sekunden();
  datei_einlesen(pfad, inhalt);
  const double kopie = uhr_sekunden() - start;
  const double mb = static_cast<double>(inhalt.size()) / 1e6;
  std::string().swap(inhalt);

  start = uhr_sekunden();
  eingabedatei_lesen(pfad);
  const double dauer = uhr_sekunden() - start;
  const double modell = 4e-6 * (knotenfeld[0] + knotenzeiger[0] + elementfeld[0] + elementzeiger[0]);
  std::printf("%i nodes, %i elements, %i errors\n", knoten_anzahl(), element_anzahl(), fehler_anzahl());
  std::printf("%.0f MB in %.2f s: %.0f MB/s, %.1f times a plain read of the file\n", mb, dauer, mb / dauer, dauer / kopie);
  std::printf("peak %li MB beside a model of %.0f MB\n", speicherspitze_mb(), modell);
  std::filesystem::remove(pfad);
  std::filesystem::remove(pfad.substr(0, pfad.size() - 3) + "aof");
}
