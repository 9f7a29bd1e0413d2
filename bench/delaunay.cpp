// Triangulation of random points, next to qdelaunay (package qhull-bin), which reads and writes its points as text.
//
//   bench_delaunay [points]     default 100000
//
//           Sekunden   gegen qdelaunay   Elemente
//   Ebene       1.14              0.71     200002
//   Raum        2.38              0.43     672834
#include <algorithm>
#include <array>
#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <random>
#include <string>
#include <vector>

#include "mesh/delaunay.h"
#include "platform/datei.h"
#include "platform/prozess.h"
#include "platform/uhr.h"

using namespace korvex;

namespace {

using Punkt = std::array<double, 3>;

// A box ten times as large as the points' own, so that its corners hardly take part in the triangulation.
void kasten_beginnen(int art) {
  tetfelder_definieren(1);
  for (int i = 0; i < (art == 2 ? 4 : 8); ++i)
    tetknoten_schreiben(0, i % 4 == 1 || i % 4 == 2 ? 10 : -9, i % 4 > 1 ? 10 : -9, art == 2 ? 0 : i > 3 ? 10 : -9);
  if (art == 2) {
    tetelement_schreiben(1, 2, 3, 0, 0, 0, 2, 0);
    tetelement_schreiben(3, 4, 1, 0, 0, 0, 1, 0);
    return;
  }
  // Six tetrahedra around the diagonal 1-7; each has the next one behind its third face, the one before behind its first.
  constexpr int ring[] = {2, 3, 4, 8, 5, 6};
  for (int e = 0; e < 6; ++e) tetelement_schreiben(1, ring[e], ring[(e + 1) % 6], 7, 0, (e + 5) % 6 + 1, 0, (e + 1) % 6 + 1);
}

double eigene_zeit(int art, const std::vector<Punkt>& punkte) {
  const double start = uhr_sekunden();
  kasten_beginnen(art);
  int abgelehnt = 0;
  for (const Punkt& p : punkte) abgelehnt += tetknoten_einbauen(art, 1, p.data());
  if (abgelehnt) std::printf("%d Punkte abgelehnt\n", abgelehnt);
  return uhr_sekunden() - start;
}

double zeit_von_qdelaunay(int art, const std::vector<Punkt>& punkte, const std::string& pfad) {
  {
    std::ofstream datei(pfad);
    datei.precision(17);
    datei << art << "\n" << punkte.size() << "\n";
    for (const Punkt& p : punkte)
      for (int d = 0; d < art; ++d) datei << p[d] << (d + 1 < art ? " " : "\n");
  }
  const double start = uhr_sekunden();
  const int ergebnis = prozess_ausfuehren({"qdelaunay", "i", "TI", pfad, "TO", pfad + ".aus"});
  const double dauer = uhr_sekunden() - start;
  datei_loeschen(pfad);
  datei_loeschen(pfad + ".aus");
  return ergebnis == 0 ? dauer : 0;
}

}  // namespace

int main(int argc, char** argv) {
  const int anzahl = argc > 1 ? std::atoi(argv[1]) : 100000;
  std::mt19937 zufall(1);
  std::uniform_real_distribution<double> wert(0, 1);
  std::printf("        Sekunden   gegen qdelaunay   Elemente\n");
  for (int art : {2, 3}) {
    std::vector<Punkt> punkte(anzahl);
    for (Punkt& p : punkte) p = {wert(zufall), wert(zufall), art == 2 ? 0 : wert(zufall)};
    const double eigene = eigene_zeit(art, punkte);
    const int elemente = tetelement_anzahl();
    const double andere = zeit_von_qdelaunay(art, punkte, "bench_delaunay.txt");
    std::printf("%-6s  %8.2f   %15.2f   %8d\n", art == 2 ? "Ebene" : "Raum", eigene, andere > 0 ? eigene / andere : 0, elemente);
  }
}
