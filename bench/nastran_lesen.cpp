// Reads a bulk-data deck of n x n x n hexahedra in each of its formats and compares with a plain read of the file.
//
//   bench_nastran_lesen [n]      n = 100: a million nodes and elements
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <string>

#include "formats/nastran.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "platform/datei.h"
#include "platform/uhr.h"

using namespace korvex;

namespace {

struct Feldformat {
  const char *name, *knoten, *element;
} constexpr formate[] = {
    {"free field", "GRID,%i,,%.4f,%.4f,%.4f\n", "CHEXA,%i,1,%i,%i,%i,%i,%i,%i\n,%i,%i\n"},
    {"small field", "GRID    %-8i        %-8.3f%-8.3f%-8.3f\n",
     "CHEXA   %-8i1       %-8i%-8i%-8i%-8i%-8i%-8i+\n+       %-8i%-8i\n"},
    {"large field", "GRID*   %-16i                %-16.9f%-16.9f\n*       %-16.9f\n",
     "CHEXA*  %-16i1               %-16i%-16i\n*       %-16i%-16i%-16i%-16i\n*       %-16i%-16i\n"},
};

void deck_schreiben(const std::string& pfad, const Feldformat& format, int n) {
  std::FILE* datei = std::fopen(pfad.c_str(), "w");
  std::fputs("SOL 101\nCEND\nBEGIN BULK\nMAT1,1,210000.,,0.3\nPSOLID,1,1\n", datei);
  const int m = n + 1;
  for (int i = 0; i < m * m * m; ++i)
    std::fprintf(datei, format.knoten, i + 1, i % m * 1.25, i / m % m * 1.25, i / m / m * 1.25);
  for (int i = 0; i < n * n * n; ++i) {
    const int e = 1 + i % n + i / n % n * m + i / n / n * m * m, o = e + m * m;
    std::fprintf(datei, format.element, i + 1, e, e + 1, e + 1 + m, e + m, o, o + 1, o + 1 + m, o + m);
  }
  std::fputs("ENDDATA\n", datei);
  std::fclose(datei);
}

}  // namespace

int main(int argc, char** argv) {
  const int n = argc > 1 ? std::atoi(argv[1]) : 100;
  const std::string pfad = (std::filesystem::temp_directory_path() / "korvex_bench.bdf").string();
  for (const Feldformat& format : formate) {
    deck_schreiben(pfad, format, n);
    parameter_initialisieren();
    daten_initialisieren();
    std::string inhalt;
    double start = uhr_sekunden();
    datei_einlesen(pfad, inhalt);
    const double kopie = uhr_sekunden() - start;
    const double mb = static_cast<double>(inhalt.size()) / 1e6;
    std::string().swap(inhalt);

    start = uhr_sekunden();
    nastrandaten_einlesen(pfad);
    const double dauer = uhr_sekunden() - start;
    std::printf("%s: %i nodes, %i elements, %.0f MB in %.2f s: %.0f MB/s, %.1f times a plain read of the file\n", format.name,
                knoten_anzahl(), element_anzahl(), mb, dauer, mb / dauer, dauer / kopie);
    start = uhr_sekunden();
    nastrandaten_schreiben(pfad);
    std::printf("  written: %.0f MB in %.2f s\n", static_cast<double>(dateigroesse(pfad)) / 1e6, uhr_sekunden() - start);
  }
  std::filesystem::remove(pfad);
}
