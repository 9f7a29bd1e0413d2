// Visible surfaces of a cube of hexahedra, next to the plain way: for every side the elements that its corners share.
//
//   bench_oberflaechen [edge]     edge^3 elements, default 100
//
//   Elemente   Flaechen   Oberflaechen s   Kanten s   Schnittmengen s   Verhaeltnis
#include <cstdio>
#include <cstdlib>

#include "model/einstellungen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/oberflaechen.h"
#include "platform/uhr.h"

using namespace korvex;

namespace {

void wuerfel_erzeugen(int n) {
  const int m = n + 1;
  for (int i = 0; i < m * m * m; ++i) {
    const float xyz[] = {static_cast<float>(i % m), static_cast<float>(i / m % m), static_cast<float>(i / m / m)};
    knoten_schreiben(i + 1, xyz);
  }
  for (int i = 0; i < n * n * n; ++i) {
    const int k = 1 + i % n + i / n % n * m + i / n / n * m * m;
    const int satz[] = {112, i + 1, 0, 8, k, k + 1, k + m + 1, k + m, k + m * m, k + m * m + 1, k + m * m + m + 1, k + m * m + m};
    elementshow_setzen(element_schreiben(satz), 1);
  }
}

int freie_seiten_zaehlen() {
  const Knotenelemente tabelle = knotenelemente_bestimmen();
  int frei = 0;
  for (int e = 1; e <= element_anzahl(); ++e)
    for (int s = 1; s <= 6; ++s) {
      int ecken[5], elemente[100];
      seitenknoten_ohne_physik_bestimmen(1, e, s, ecken);
      gemeinsame_elemente_der_seitenflaechen(ecken, tabelle.start.data(), tabelle.liste.data(), elemente);
      frei += elemente[0] == 1;
    }
  return frei;
}

}  // namespace

int main(int argc, char** argv) {
  const int n = argc > 1 ? std::atoi(argv[1]) : 100;
  parameter_initialisieren();
  daten_initialisieren();
  Flaechenwinkel_aktivieren(1);
  wuerfel_erzeugen(n);

  double start = uhr_sekunden();
  oberflaechen_ermitteln();
  const double flaechen = uhr_sekunden() - start;
  start = uhr_sekunden();
  darstellung_flaechenkanten();
  const double kanten = uhr_sekunden() - start;
  start = uhr_sekunden();
  const int frei = freie_seiten_zaehlen();
  const double schnitt = uhr_sekunden() - start;
  std::printf("Elemente   Flaechen   Oberflaechen s   Kanten s   Schnittmengen s   Verhaeltnis\n");
  std::printf("%8d   %8d   %14.3f   %8.3f   %15.3f   %11.2f\n", n * n * n, oberflaechen_anzahl(), flaechen, kanten, schnitt,
              flaechen / schnitt);
  if (frei != oberflaechen_anzahl()) std::printf("%d freie Seiten nach Schnittmengen\n", frei);
  return frei != oberflaechen_anzahl();
}
