// A model of n nodes and as many hexahedra: its memory, and the time of each operation against a plain copy of its words.
//
//   bench_speicher [millions]      default 10, which must fit in 1.2 GB
//
//   anlegen          2.32 s   35.4 x Kopie
#include <sys/resource.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <functional>
#include <vector>

#include "model/element.h"
#include "model/knoten.h"
#include "model/nummerierung.h"
#include "model/parameter.h"
#include "model/verweise.h"
#include "platform/uhr.h"

using namespace korvex;

namespace {

double sekunden(const std::function<void()>& f) {
  const double start = uhr_sekunden();
  f();
  return uhr_sekunden() - start;
}

double spitze_gb() {
  rusage r;
  getrusage(RUSAGE_SELF, &r);
  return static_cast<double>(r.ru_maxrss) / (1 << 20);
}

void anlegen(int n) {
  for (int i = 1; i <= n; ++i) {
    const float xyz[] = {static_cast<float>(i), 1, 2};
    knoten_schreiben(i, xyz);
  }
  for (int i = 1; i <= n; ++i) {
    int satz[12] = {112, i, 0, 8};
    for (int k = 0; k < 8; ++k) satz[4 + k] = (i + 215 * k) % n + 1;
    const int e = element_schreiben(satz);
    for (int k = 1; k <= 8; ++k) element_am_knoten(elementknoten_lesen(e)[k]);
  }
}

// Best of three copies of the element words, as seconds for the words of both stores.
double kopierdauer() {
  const int* quelle = elementfeld;
  std::vector<int> ziel(static_cast<std::size_t>(quelle[0]));
  double beste = 1e9;
  for (int i = 0; i < 3; ++i) beste = std::min(beste, sekunden([&] { std::copy_n(quelle + 1, quelle[0], ziel.begin()); }));
  return beste * (1 + static_cast<double>(knotenfeld[0]) / quelle[0]);
}

void zehntel_loeschen() {
  for (int i = 1; i <= element_anzahl(); i += 10) element_markieren(i, GEWAEHLT);
  markierte_elemente_und_mpc_loeschen();
}

void umnummerieren() {
  const int n = knoten_anzahl();
  for (int i = 1; i <= n; ++i) *knotenfreiheitsgrad(i) = 3 * i - 2;
  zusatzknoten_schreiben(-1, 3 * n + 1);
  for (int i = 1; i <= n; ++i) knoten_markieren(i, i <= n / 2 ? 2 * i : 2 * (i - n / 2) - 1);
  knotennummern_zuweisen();
}

}  // namespace

int main(int argc, char** argv) {
  const int n = static_cast<int>((argc > 1 ? std::atof(argv[1]) : 10) * 500000) * 2;
  parameter_initialisieren();
  daten_initialisieren();
  const double dauer = sekunden([=] { anlegen(n); });
  const double gb = spitze_gb();
  const double kopie = kopierdauer();

  std::printf("%d Knoten und Hexaeder: %.2f GB, Kopie in %.2f s\n", n, gb, kopie);
  const auto ausgeben = [=](const char* was, double s) { std::printf("%-14s %6.2f s  %5.1f x Kopie\n", was, s, s / kopie); };
  ausgeben("anlegen", dauer);
  ausgeben("loeschen", sekunden(zehntel_loeschen));
  ausgeben("umnummerieren", sekunden(umnummerieren));
}
