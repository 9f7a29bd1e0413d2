// Visible surfaces of cubes, and the searches that follow a click on a large plate.
//
//   bench_oberflaechen [edge]     edge^3 hexahedra, as many tetrahedra, edge^3 quadrilaterals; default 100
//
// Seconds, the best of three. The ratio compares the surfaces with the plain way: for every side of every solid the
// elements that its corners share.
#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>

#include "mesh/knotenauswahl.h"
#include "mesh/knotenzug.h"
#include "mesh/oberflaechen.h"
#include "messung.h"
#include "model/einstellungen.h"

using namespace korvex;

namespace {

// Times the search for free surfaces on cubes of hexahedra and tetrahedra, then node searches on a
// flat plate of quadrilaterals. Each measurement builds its own mesh in the global store, after
// emptying it, and the timed functions work on that store. A plain count of free sides serves
// twice: as the time to compare with and as a check of the number of surfaces. If the numbers
// differ, main says so and returns 1.
template <class Funktion>
double bestzeit(Funktion f) {
  return dauer(f, 3);
}

void element_erzeugen(int typ, std::initializer_list<int> knoten) {
  // Four words of head (type, number, 0, count of nodes), then the nodes: 12 words hold at most
  // eight of them.
  int satz[12] = {typ, element_anzahl() + 1, 0, static_cast<int>(knoten.size())};
  std::copy(knoten.begin(), knoten.end(), satz + 4);
  elementshow_setzen(element_schreiben(satz), 1);
}

void wuerfel_erzeugen(int typ, int n) {
  const Wuerfel w{n};
  daten_initialisieren();
  gitterknoten_anlegen(w.m, w.m, w.m);
  for (int i = 1; i <= w.elemente(); ++i) {
    const auto [a, b, c, d, e, f, g, h] = w.ecken(i);
    if (typ == 112) {
      element_erzeugen(typ, {a, b, c, d, e, f, g, h});
      continue;
    }
    // b stands at both ends, so that the sixth tetrahedron closes the ring as a, f, b, g. Opposite
    // sides of the cube are cut along parallel diagonals, a-c and e-g for example, so neighbouring
    // cubes meet in the same triangles and none of these counts as free.
    const int ring[] = {b, c, d, h, e, f, b};  // around the diagonal a-g
    for (int k = 0; k < 6; ++k) element_erzeugen(typ, {a, ring[k], ring[k + 1], g});
  }
}

int freie_seiten_zaehlen() {
  const Knotenelemente tabelle = knotenelemente_bestimmen();
  int frei = 0;
  for (int e = 1; e <= element_anzahl(); ++e)
    for (int s = 1; s <= elementgestalt(elementtyp_lesen(e)).seiten; ++s) {
      int ecken[5], elemente[100];
      seitenknoten_ohne_physik_bestimmen(1, e, s, ecken);
      gemeinsame_elemente_der_seitenflaechen(ecken, tabelle.start.data(), tabelle.liste.data(), elemente);
      // Word 0 is the number of elements at these corners. A side between two solids finds both
      // and is passed over from either one.
      frei += elemente[0] == 1;
    }
  return frei;
}

bool koerper_messen(int typ, int n) {
  wuerfel_erzeugen(typ, n);
  int frei = 0;
  const double flaechen = bestzeit(oberflaechen_ermitteln), kanten = bestzeit(darstellung_flaechenkanten);
  const double einfach = bestzeit([&] { frei = freie_seiten_zaehlen(); });
  std::printf("%3d   %8d   %8d   %12.3f   %8.3f   %13.3f   %11.2f\n", typ, element_anzahl(), oberflaechen_anzahl(), flaechen,
              kanten, einfach, flaechen / einfach);
  return frei == oberflaechen_anzahl();
}

void suchen_messen(int n) {
  const int m = n + 1;
  daten_initialisieren();
  gitterknoten_anlegen(m, m, 1);
  for (int i = 0; i < n * n; ++i) {
    // Rows have n elements but m = n + 1 nodes. With n = 3, i = 4 lies in column 1 of row 1: a = 1
    // + 1 + 4 = 6, and the corners are 6, 7, 11, 10.
    const int a = 1 + i % n + i / n * m;
    element_erzeugen(104, {a, a + 1, a + m + 1, a + m});
  }
  oberflaechen_bestimmen();
  const double flut = bestzeit([] { knoten_ueber_flaechenwinkel_markieren(1, 1, 0); });
  const auto ziehen = [](std::initializer_list<int> knoten) {
    prepost_definieren();
    for (const int k : knoten) knotenzug_bestimmen(2, 0, k);
  };
  const int mitte = n / 2 * (m + 1);
  const double nah = bestzeit([&] { ziehen({mitte, mitte + 10}); }), fern = bestzeit([&] { ziehen({1, m * m}); });
  const double schleife = bestzeit([&] {
    ziehen({1, m, m * m, m * m - n, 1});
    knotenschleife_auswerten(SCHLEIFE_KNOTEN);
  });
  std::printf("\n%d Vierecke: Flaechenwinkel %.3f, Knotenzug nah %.3f, quer %.3f, Schleife um alles %.3f\n", n * n, flut, nah,
              fern, schleife);
}

}  // namespace

int main(int argc, char** argv) {
  const int n = argc > 1 ? std::atoi(argv[1]) : 100;
  parameter_initialisieren();
  Flaechenwinkel_aktivieren(1);
  std::printf("Typ   Elemente   Flaechen   Oberflaechen   Kanten     einfacher Weg   Verhaeltnis\n");
  // A single & runs both measurements even if the first one fails. Six tetrahedra fill a cube, so
  // the edge shrinks by the cube root of 6: n = 100 gives 55, and 6 * 55^3 = 998,250 elements.
  const bool gleich = koerper_messen(112, n) & koerper_messen(106, static_cast<int>(n / std::cbrt(6.)));
  suchen_messen(static_cast<int>(std::sqrt(n * n * n)));
  if (!gleich) std::printf("Anzahl der Flaechen weicht ab\n");
  return !gleich;
}
