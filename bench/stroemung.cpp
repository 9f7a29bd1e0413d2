// What an iteration of a flow costs: its assembly next to the solution of its equations, in a vessel of n x n x n hexahedra whose
// lid moves. The elements should take less than half as long as the solver.
//
//   bench_stroemung [n]
//   30 x 30 x 30, 3 iterations:   assembly 1.3 s   solution 3.6 s   ratio 0.35
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "analysis/berechnung.h"
#include "messung.h"
#include "model/parameter.h"
#include "model/speicher.h"

using namespace korvex;

namespace {

constexpr int iterationen = 3;

void deck_schreiben(const std::filesystem::path& pfad, int n) {
  const Wuerfel w{n};
  std::ofstream d(pfad);
  d << "*PARAMETER, ITERATION=" << iterationen << "\n*NODE\n";
  for (int k = 1; k <= w.knoten(); ++k) {
    d << k;
    for (const int x : w.ort(k)) d << ", " << static_cast<double>(x) / n;
    d << "\n";
  }
  d << "*ELEMENT, TYPE=C3D8, ELSET=A\n";
  for (int e = 1; e <= w.elemente(); ++e) {
    d << e;
    for (const int k : w.ecken(e)) d << ", " << k;
    d << "\n";
  }
  d << "*MATERIAL, NAME=M\n*VISCOSITY\n0.01\n*DENSITY\n1000.\n*SOLID SECTION, ELSET=A, MATERIAL=M\n"
       "*SECTION PHYSICS, TYPE=FLUID\nA\n*STEP\n*STATIC\n*BOUNDARY, TYPE=FLUID\n1, 4, 4, 0.\n";
  for (int k = 1; k <= w.knoten(); ++k) {
    const auto [x, y, z] = w.ort(k);
    const bool wand = x == 0 || x == n || y == 0 || z == 0 || z == n;
    if (wand || y == n) d << k << ", 1, 3, 0.\n";
    if (!wand && y == n) d << k << ", 1, 1, 1.\n";
  }
  d << "*NODE FILE\nFL\n*END STEP\n";
}

}  // namespace

int main(int argc, char** argv) {
  const int n = argc > 1 ? std::atoi(argv[1]) : 30;
  const std::filesystem::path ordner = std::filesystem::temp_directory_path() / "korvex_bench_stroemung";
  std::filesystem::create_directories(ordner);
  deck_schreiben(ordner / "teil.inp", n);
  std::freopen("/dev/null", "w", stdout);  // the run tells every iteration
  parameter_initialisieren();
  daten_initialisieren();
  record_setzen(korvex_geometriedatei(), (ordner / "teil.inp").string());
  const int status = standard_berechnung();
  const float aufbau = *rechendauer_lesen(ZEIT_AUFBAU),
              loesung = *rechendauer_lesen(ZEIT_ZERLEGUNG) + *rechendauer_lesen(ZEIT_LOESUNG);
  std::fprintf(stderr, "%i x %i x %i, %i iterations:   assembly %.1f s   solution %.1f s   ratio %.2f\n", n, n, n, iterationen,
               static_cast<double>(aufbau), static_cast<double>(loesung), static_cast<double>(aufbau / loesung));
  std::filesystem::remove_all(ordner);
  return status;
}
