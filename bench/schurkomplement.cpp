// What couplings cost: whole runs of a plate of m x m x 10 nodes, loaded at each node of its top face, by a rigid coupling of
// the face, and by one that only distributes the load. The second and third may take a tenth longer than the first.
//
//   bench_schurkomplement [m]     m = 100
//
//   Knotenlasten 11.0 s   starr 11.2 s (1.02)   verteilend 11.1 s (1.01)
#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <string>

#include "platform/datei.h"
#include "platform/prozess.h"
#include "platform/uhr.h"

namespace {

constexpr int lagen = 10;

void deck_schreiben(const std::string& pfad, int m, const std::string& kopplung) {
  const int oben = m * m * (lagen - 1) + 1, letzter = m * m * lagen, referenz = letzter + 1;
  std::ofstream deck(pfad);
  deck << "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*NODE\n";
  for (int i = 0; i < letzter; ++i) deck << i + 1 << ", " << i % m << ", " << i / m % m << ", " << i / m / m << "\n";
  if (!kopplung.empty()) deck << referenz << ", " << m / 2 << ", " << m / 2 << ", " << 2 * lagen << "\n";
  deck << "*SOLID SECTION, ELSET=V, MATERIAL=M\n*ELEMENT, TYPE=C3D8, ELSET=V\n";
  for (int i = 0; i < m * m * (lagen - 1); ++i) {
    if (i % m == m - 1 || i / m % m == m - 1) continue;
    deck << i + 1;
    for (const int ecke : {1, 2, 2 + m, 1 + m, 1 + m * m, 2 + m * m, 2 + m + m * m, 1 + m + m * m}) deck << ", " << i + ecke;
    deck << "\n";
  }
  deck << "*NSET, NSET=UNTEN, GENERATE\n1, " << m * m << "\n*NSET, NSET=OBEN, GENERATE\n" << oben << ", " << letzter << "\n";
  if (!kopplung.empty()) {
    deck << "*COUPLING, CONSTRAINT NAME=C, REF NODE=" << referenz << ", SURFACE=F\n*" << kopplung << "\n1, 6\n"
         << "*SURFACE, NAME=F, TYPE=NODE\n";
    for (int k = oben; k <= letzter; ++k) deck << k << ", 1.\n";
  }
  deck << "*STEP\n*STATIC\n*BOUNDARY\nUNTEN, 1, 3\n*CLOAD\n"
       << (kopplung.empty() ? "OBEN" : std::to_string(referenz)) << ", 1, 1.\n*NODE FILE\nU\n*END STEP\n";
}

double laufzeit(const std::string& pfad) {
  const std::string programm = (std::filesystem::path(korvex::programmdatei()).parent_path() / "KORVEX").string();
  double dauer = HUGE_VAL;
  for (int i = 0; i < 3; ++i) {
    const double start = korvex::uhr_sekunden();
    if (korvex::prozess_ausfuehren({programm, "INPUT=" + pfad}) != 0) std::puts("Der Lauf ist gescheitert");
    dauer = std::min(dauer, korvex::uhr_sekunden() - start);
  }
  return dauer;
}

}  // namespace

int main(int anzahl, char** argumente) {
  const int m = anzahl > 1 ? std::atoi(argumente[1]) : 100;
  const std::filesystem::path ordner = std::filesystem::temp_directory_path() / "korvex_schurkomplement";
  std::filesystem::create_directories(ordner);
  const std::string deck = (ordner / "teil.inp").string();
  double dauer[3];
  for (int i = 0; i < 3; ++i) {
    constexpr const char* arten[] = {"", "KINEMATIC", "DISTRIBUTING"};
    deck_schreiben(deck, m, arten[i]);
    dauer[i] = laufzeit(deck);
  }
  std::printf("Knotenlasten %.1f s   starr %.1f s (%.2f)   verteilend %.1f s (%.2f)\n", dauer[0], dauer[1], dauer[1] / dauer[0],
              dauer[2], dauer[2] / dauer[0]);
  std::filesystem::remove_all(ordner);
}
