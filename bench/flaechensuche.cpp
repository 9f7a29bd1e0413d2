// The nearest face through the tree of boxes, next to the plain loop over all faces.
//
//   bench_flaechensuche [edge]     edge x edge faces and as many nodes above them, default 300
//
//   Flaechen   Aufbau s   Suche us/Knoten   Schleife us/Knoten   Verhaeltnis
#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <random>
#include <vector>

#include "mesh/flaechensuche.h"
#include "platform/uhr.h"

using namespace korvex;

namespace {

// Corners use slots 1 to 4. Slot 0 is kept for the query point, which `schleife` writes there
// before each call of `mpcwerte_berechnen`; so the faces cannot be const in that loop.
struct Viereck {
  float x[5], y[5], z[5];
};

// Tries every face and keeps the smallest distance. The comparison is strict, so of two equally
// near faces the one with the lower number wins. Numbers count from 1; 0 means that no face came
// closer than `kein_abstand`.
int schleife(std::vector<Viereck>& flaechen, const float* p) {
  float bester = kein_abstand, lokal[3], abstand;
  int flaeche = 0;
  for (std::size_t i = 0; i < flaechen.size(); ++i) {
    Viereck& f = flaechen[i];
    f.x[0] = p[0], f.y[0] = p[1], f.z[0] = p[2];
    mpcwerte_berechnen(4, f.x, f.y, f.z, lokal, &abstand);
    if (abstand < bester) bester = abstand, flaeche = static_cast<int>(i) + 1;
  }
  return flaeche;
}

}  // namespace

int main(int argc, char** argv) {
  const int n = argc > 1 ? std::atoi(argv[1]) : 300;
  const auto hoehe = [](float x, float y) { return 0.5f * std::sin(0.1f * x) * std::cos(0.07f * y); };
  std::vector<Viereck> flaechen;
  for (int i = 0; i < n * n; ++i) {
    Viereck f{};
    for (int k = 1; k < 5; ++k) {
      // Corners run around the square: x steps up at corners 2 and 3, y at 3 and 4. With n = 300,
      // face i = 301 gets (1,1), (2,1), (2,2), (1,2).
      f.x[k] = static_cast<float>(i % n + (k == 2 || k == 3));
      f.y[k] = static_cast<float>(i / n + (k > 2));
      f.z[k] = hoehe(f.x[k], f.y[k]);
    }
    flaechen.push_back(f);
  }
  double start = uhr_sekunden();
  Flaechensuche suche;
  // Appended in the order of the vector, since the comparison below sets the face numbers of the
  // tree against index + 1.
  for (const Viereck& f : flaechen) flaeche_anfuegen(suche, 4, f.x, f.y, f.z);
  flaechensuche_aufbauen(suche);
  const double aufbau = uhr_sekunden() - start;

  // A fixed seed gives the same sequence of random numbers on every run.
  std::mt19937 zufall(1);
  std::uniform_real_distribution<float> wert(0, static_cast<float>(n)), luft(0, 0.3f);
  std::vector<float> punkte;
  for (int i = 0; i < n * n; ++i) {
    const float x = wert(zufall), y = wert(zufall);
    punkte.insert(punkte.end(), {x, y, hoehe(x, y) + luft(zufall)});
  }
  std::vector<int> treffer(n * n);
  start = uhr_sekunden();
  for (int i = 0; i < n * n; ++i) treffer[i] = naechste_flaeche(suche, &punkte[3 * i]).flaeche;
  const double baum = (uhr_sekunden() - start) / (n * n);

  // One node costs the loop n * n distances, 90000 at the default, so at most 100 nodes go through
  // it. Both times are divided by their own number of nodes and stay comparable.
  const int stichprobe = std::min(100, n * n);
  int verschieden = 0;
  start = uhr_sekunden();
  for (int i = 0; i < stichprobe; ++i) verschieden += schleife(flaechen, &punkte[3 * i]) != treffer[i];
  const double einfach = (uhr_sekunden() - start) / stichprobe;
  std::printf("Flaechen   Aufbau s   Suche us/Knoten   Schleife us/Knoten   Verhaeltnis\n");
  std::printf("%8d   %8.3f   %15.2f   %18.0f   %11.5f\n", n * n, aufbau, 1e6 * baum, 1e6 * einfach, baum / einfach);
  if (verschieden) std::printf("%d Treffer weichen ab\n", verschieden);
  return verschieden > 0;
}
