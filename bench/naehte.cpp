// Reads a deck of two plates and the bolts through them, each glued to both plates as a whole part, and compares with the time
// that the same deck takes without its joints.
//
//   bench_naehte [n]      n = 5: 4 x n bolts
//
//    ┌──┐      ┌──┐
//   ─┴┐┌┴──────┴┐┌┴─
//   ──┤├────────┤├──
//   ─┬┘└┬──────┬┘└┬─
//    └──┘      └──┘
#include <algorithm>
#include <array>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <map>
#include <string>
#include <utility>

#include "formats/abaqus.h"
#include "messung.h"
#include "model/einstellungen.h"

using namespace korvex;

namespace {

constexpr double abstand = 12, halbes_loch = 2, halber_kopf = 4, dicke = 4;  // of the bolts, and of a plate

// Squares around the next bolt become circles there, and stay squares farther out.
void runden(double& x, double& y) {
  // Signed distance from the middle of the 12 wide field around a bolt. Adding `abstand` first
  // keeps `fmod` from going negative just below zero. For w = 15: fmod(27, 12) - 6 = -3.
  const auto zur_mitte = [](double w) { return std::fmod(w + abstand, abstand) - abstand / 2; };
  const double dx = zur_mitte(x), dy = zur_mitte(y), quadrat = std::max(std::abs(dx), std::abs(dy));
  // `eckig` is 0 up to the edge of the hole, 1 from twice that distance on, and linear between.
  // The lower bound on `radius` avoids 0 / 0 in the middle of the bolt.
  const double eckig = std::clamp(quadrat / halbes_loch - 1, 0., 1.), radius = std::max(std::hypot(dx, dy), 1e-9);
  // The corner (2, 2) of the hole has `quadrat` 2 and radius 2.83, so the factor 0.71 pulls it
  // onto the circle of radius 2. The head corner (4, 4) has factor 1 and stays.
  const double faktor = eckig + (1 - eckig) * quadrat / radius;
  x += (faktor - 1) * dx, y += (faktor - 1) * dy;
}

// Collects the deck part by part. Both counters run on across the parts, so no node or element
// number occurs twice.
struct Deck {
  std::string text;
  int knoten = 0, elemente = 0;

  // A grid of nx x ny x nz cells; `da(x, y, z)` tells from its middle whether a cell is there.
  template <class Da>
  void teil(const std::string& name, int nx, int ny, int nz, const double (&ecke)[3], const double (&zelle)[3], Da da) {
    const auto ort = [&](int a, double i) { return ecke[a] + i * zelle[a]; };
    // From grid point to node number. Neighbouring cells find their common corners here, and
    // points without a cell get no node.
    std::map<std::array<int, 3>, int> gitter;
    std::string netz;
    for (int k = 0; k < nz; ++k)
      for (int j = 0; j < ny; ++j)
        for (int i = 0; i < nx; ++i) {
          if (!da(ort(0, i + 0.5), ort(1, j + 0.5), ort(2, k + 0.5))) continue;
          netz += std::to_string(++elemente);
          for (const int z : {k, k + 1})
            for (const auto& [x, y] : {std::pair{i, j}, {i + 1, j}, {i + 1, j + 1}, {i, j + 1}}) {
              // `neu` is true only if the grid point was not yet there, so `knoten` grows just
              // when its number has been used.
              const auto [ecke, neu] = gitter.try_emplace({x, y, z}, knoten + 1);
              knoten += neu;
              netz += ", " + std::to_string(ecke->second);
            }
          netz += "\n";
        }
    // The nodes of a part are numbered without gaps, which lets a GENERATE range name them: 4 new
    // nodes up to number 14 start at 11.
    const int erster = knoten + 1 - static_cast<int>(gitter.size());
    text += "*NSET, GENERATE, NSET=" + name + "\n" + std::to_string(erster) + ", " + std::to_string(knoten) + "\n*NODE\n";
    for (const auto& [stelle, nummer] : gitter) {
      double x = ort(0, stelle[0]), y = ort(1, stelle[1]);
      runden(x, y);
      char zeile[100];
      std::snprintf(zeile, sizeof zeile, "%i, %.6f, %.6f, %.6f\n", nummer, x, y, ort(2, stelle[2]));
      text += zeile;
    }
    text += "*ELEMENT, TYPE=C3D8R, ELSET=E\n" + netz;
  }
};

}  // namespace

int main(int argc, char** argv) {
  const int n = argc > 1 ? std::atoi(argv[1]) : 5;
  // Judged by cell middles. In a plate with cells of 1, the middle 4.5 is 1.5 away from the bolt
  // at 6 and falls into the hole, while 3.5 is 2.5 away and stays: 4 x 4 cells go.
  const auto im_loch = [](double x, double y) {
    const auto weg = [](double w) { return std::abs(std::fmod(w, abstand) - abstand / 2); };
    return std::max(weg(x), weg(y)) < halbes_loch;
  };
  Deck deck;
  deck.text = "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*SOLID SECTION, ELSET=E, MATERIAL=M\n";
  std::string naehte;
  for (const int platte : {0, 1})
    deck.teil("P" + std::to_string(platte), 12 * n, 48, 4, {0, 0, platte * dicke}, {1, 1, 1},
              [&](double x, double y, double) { return !im_loch(x, y); });
  for (int b = 0; b < 4 * n; ++b) {
    const std::string name = "B" + std::to_string(b);
    // Four bolts per column along y. Bolt 5 has its middle at (18, 18), so its grid starts at (14,
    // 14).
    const double x = abstand * (b / 4 + 0.5) - halber_kopf, y = abstand * (b % 4 + 0.5) - halber_kopf;
    deck.teil(name, 12, 12, 12, {x, y, -2}, {2 * halber_kopf / 12, 2 * halber_kopf / 12, 1},
              [&](double u, double v, double z) { return z < 0 || z > 2 * dicke || im_loch(u, v); });
    for (const char* platte : {"P0", "P1"})
      naehte += "*CONTACT, FIXED, NAME=" + name + platte + "\n" + name + ", " + platte + "\n";
  }

  const std::string pfad = (std::filesystem::temp_directory_path() / "korvex_bench_naehte.inp").string();
  double sekunden[2];
  // The deck with joints comes last, so the node and error counts printed below belong to it.
  for (const bool geklebt : {false, true}) {
    std::FILE* datei = std::fopen(pfad.c_str(), "w");
    std::fputs((deck.text + (geklebt ? naehte : "") + "*NODE FILE\nU\n").c_str(), datei);
    std::fclose(datei);
    sekunden[geklebt] = dauer(
        [&] {
          parameter_initialisieren();
          daten_initialisieren();
          parameter_schreiben(P_STAPELLAUF, 1);
          eingabedatei_lesen(pfad);
        },
        3);
  }
  std::printf("%i nodes, %i joints, %i errors\n", knoten_anzahl(), 8 * n, fehler_anzahl());
  std::printf("%.3f s: %.1f times as long as without the joints\n", sekunden[1], sekunden[1] / sekunden[0]);
  std::filesystem::remove(pfad);
  // Swaps the ending "inp" for "aof", keeping the dot.
  std::filesystem::remove(pfad.substr(0, pfad.size() - 3) + "aof");
}
