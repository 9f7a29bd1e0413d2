// Reads a deck of n x n x n hexahedra and compares with the time that a plain read of the file takes.
//
//   bench_deck_lesen [n]      n = 100: a million nodes and elements
#include <sys/resource.h>

#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <string>

#include "messung.h"
#include "formats/abaqus.h"
#include "model/einstellungen.h"

using namespace korvex;

namespace {

// The section names the element set K before the element block further down fills it, so the
// reader has to cope with a set that is still unknown at that point.
void deck_schreiben(const std::string& pfad, int n) {
  std::FILE* datei = std::fopen(pfad.c_str(), "w");
  std::fputs("*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*SOLID SECTION, ELSET=K, MATERIAL=M\n*NODE, NSET=ALL\n", datei);
  const Wuerfel w{n};
  for (int k = 1; k <= w.knoten(); ++k) {
    const auto [x, y, z] = w.ort(k);
    std::fprintf(datei, " %8i, %12.5f, %12.5f, %12.5f\n", k, x * 1.25, y * 1.25, z * 1.25);
  }
  std::fputs("*ELEMENT, TYPE=C3D8, ELSET=K\n", datei);
  for (int e = 1; e <= w.elemente(); ++e) {
    std::fprintf(datei, " %8i", e);
    // The eight corners follow the element number on the same line, so every element takes one
    // line.
    for (const int ecke : w.ecken(e)) std::fprintf(datei, ", %8i", ecke);
    std::fputs("\n", datei);
  }
  std::fputs("*NODE FILE\nU\n", datei);
  std::fclose(datei);
}

// Linux reports this in kilobytes. It is the highest value since the process began, not the
// present one, so it includes whatever ran before the call.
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

  const auto [mb, kopie] = datei_abschreiben(pfad);
  const double sekunden = dauer([&] { eingabedatei_lesen(pfad); });
  // Word 0 of each field is the number of words in use, at four bytes each: 10 million words are
  // 40 MB. Only meaningful after the deck has been read.
  const double modell = 4e-6 * (knotenfeld[0] + knotenzeiger[0] + elementfeld[0] + elementzeiger[0]);
  std::printf("%i nodes, %i elements, %i errors\n", knoten_anzahl(), element_anzahl(), fehler_anzahl());
  std::printf("%.0f MB in %.2f s: %.0f MB/s, %.1f times a plain read of the file\n", mb, sekunden, mb / sekunden,
              sekunden / kopie);
  std::printf("peak %li MB beside a model of %.0f MB\n", speicherspitze_mb(), modell);
  std::filesystem::remove(pfad);
  // Cuts the three letters "inp" but keeps the dot, to remove the .aof file of the same name as
  // well.
  std::filesystem::remove(pfad.substr(0, pfad.size() - 3) + "aof");
}
