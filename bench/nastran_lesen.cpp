// Reads a bulk-data deck of n x n x n hexahedra in each of its formats and compares with a plain read of the file.
//
//   bench_nastran_lesen [n]      n = 100: a million nodes and elements
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <string>

#include "messung.h"
#include "formats/nastran.h"
#include "model/einstellungen.h"

using namespace korvex;

namespace {

// Writes one cube mesh as a deck in each format, times the program's reader on it and compares
// with a plain read. The patterns feed the two fprintf calls in deck_schreiben, so all of them
// take the same arguments in the same order: number and three coordinates for a node, number and
// eight corners for an element. The model just read is then written back over the deck, which is
// why each round of main starts with a new deck and a reset model.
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
  // Each CHEXA names property 1, so the header defines it, together with the material it points
  // to.
  std::fputs("SOL 101\nCEND\nBEGIN BULK\nMAT1,1,210000.,,0.3\nPSOLID,1,1\n", datei);
  const Wuerfel w{n};
  for (int k = 1; k <= w.knoten(); ++k) {
    const auto [x, y, z] = w.ort(k);
    std::fprintf(datei, format.knoten, k, x * 1.25, y * 1.25, z * 1.25);
  }
  for (int e = 1; e <= w.elemente(); ++e) {
    const auto k = w.ecken(e);
    std::fprintf(datei, format.element, e, k[0], k[1], k[2], k[3], k[4], k[5], k[6], k[7]);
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
    const auto [mb, kopie] = datei_abschreiben(pfad);
    const double lesen = dauer([&] { nastrandaten_einlesen(pfad); });
    std::printf("%s: %i nodes, %i elements, %.0f MB in %.2f s: %.0f MB/s, %.1f times a plain read of the file\n", format.name,
                knoten_anzahl(), element_anzahl(), mb, lesen, mb / lesen, lesen / kopie);
    const double schreiben = dauer([&] { nastrandaten_schreiben(pfad); });
    // Asked after the writing, so this is the size of the new file and not of the deck read above.
    std::printf("  written: %.0f MB in %.2f s\n", static_cast<double>(dateigroesse(pfad)) / 1e6, schreiben);
  }
  std::filesystem::remove(pfad);
}
