// What an iteration of a flow costs: its assembly next to the solution of its equations, in a vessel of n x n x n hexahedra whose
// lid moves. The elements should take less than half as long as the solver. And what the solver costs in a plane vessel of 4000
// nodes, where the pressure takes most of it: it should be no more than 3 assemblies.
//
//   bench_stroemung [n]
//   30 x 30 x 30, 3 iterations:   assembly 1.3 s   solution 3.6 s   ratio 0.35
//   63 x 63, 40 iterations:   assembly 0.7 s   solution 2.0 s   ratio 2.8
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

void ebenes_deck_schreiben(const std::filesystem::path& pfad, int n, int iterationen) {
  std::ofstream d(pfad);
  const auto knoten = [n](int i, int j) { return 1 + i + (n + 1) * j; };
  d << "*PARAMETER, ITERATION=" << iterationen << "\n*NODE\n";
  for (int j = 0; j <= n; ++j)
    for (int i = 0; i <= n; ++i) d << knoten(i, j) << ", " << 1. * i / n << ", " << 1. * j / n << ", 0.\n";
  d << "*ELEMENT, TYPE=S4, ELSET=A\n";
  for (int j = 0; j < n; ++j)
    for (int i = 0; i < n; ++i)
      d << 1 + i + n * j << ", " << knoten(i, j) << ", " << knoten(i + 1, j) << ", " << knoten(i + 1, j + 1) << ", "
        << knoten(i, j + 1) << "\n";
  d << "*MATERIAL, NAME=M\n*VISCOSITY\n0.01\n*DENSITY\n1000.\n*SHELL SECTION, ELSET=A, MATERIAL=M\n1.\n"
       "*SECTION PHYSICS, TYPE=FLUID\nA\n*STEP\n*STATIC\n*BOUNDARY, TYPE=FLUID\n1, 4, 4, 0.\n";
  for (int j = 0; j <= n; ++j)
    for (int i = 0; i <= n; ++i) {
      const bool wand = i == 0 || i == n || j == 0;
      d << knoten(i, j) << (wand || j == n ? ", 1, 3, 0.\n" : ", 3, 3, 0.\n");
      if (!wand && j == n) d << knoten(i, j) << ", 1, 1, 1.\n";
    }
  d << "*NODE FILE\nFL\n*END STEP\n";
}

struct Dauer {
  double aufbau, loesung;
};
Dauer rechnen(const std::filesystem::path& deck) {
  parameter_initialisieren();
  daten_initialisieren();
  record_setzen(korvex_geometriedatei(), deck.string());
  standard_berechnung();  // with an error: the flow is stopped long before its end
  return {*rechendauer_lesen(ZEIT_AUFBAU), *rechendauer_lesen(ZEIT_ZERLEGUNG) + *rechendauer_lesen(ZEIT_LOESUNG)};
}

}  // namespace

int main(int argc, char** argv) {
  const int n = argc > 1 ? std::atoi(argv[1]) : 30;
  const std::filesystem::path ordner = std::filesystem::temp_directory_path() / "korvex_bench_stroemung";
  std::filesystem::create_directories(ordner);
  deck_schreiben(ordner / "teil.inp", n);
  std::freopen("/dev/null", "w", stdout);  // the run tells every iteration
  const Dauer raum = rechnen(ordner / "teil.inp");
  std::fprintf(stderr, "%i x %i x %i, %i iterations:   assembly %.1f s   solution %.1f s   ratio %.2f\n", n, n, n, iterationen,
               raum.aufbau, raum.loesung, raum.aufbau / raum.loesung);
  constexpr int eben = 63, ebene_iterationen = 40;
  ebenes_deck_schreiben(ordner / "eben.inp", eben, ebene_iterationen);
  const Dauer ebene = rechnen(ordner / "eben.inp");
  std::fprintf(stderr, "%i x %i, %i iterations:   assembly %.1f s   solution %.1f s   ratio %.1f\n", eben, eben,
               ebene_iterationen, ebene.aufbau, ebene.loesung, ebene.loesung / ebene.aufbau);
  std::filesystem::remove_all(ordner);
}
