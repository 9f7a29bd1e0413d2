// The mesh tools of the dialogs on a cube and on a plate of n^3 elements each.
//
//   bench_zerlegung [n]      default 60
//
//                              Elemente   nachher   Sekunden   gegen Anlegen
//   halbieren                    216000   1728000       0.82           0.7
//
// The ratio compares each with the plain appending of the nodes and elements that stand in the model afterwards.
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <initializer_list>
#include <vector>

#include "editing/elementbau.h"
#include "editing/elementumbau.h"
#include "editing/elementzerlegung.h"
#include "editing/randanpassung.h"
#include "mesh/elementgebiet.h"
#include "messung.h"
#include "model/geometrie.h"
#include "model/parameter.h"

using namespace korvex;

namespace {

// Times mesh operations on generated meshes and sets each against modell_kopieren, which appends
// the resulting model again piece by piece. main builds a mesh and messen runs an operation on it;
// the next messen goes on with the model left behind unless a new mesh is built in between.
// modell_kopieren saves both fields in vectors first, because daten_initialisieren resets the
// model they belong to. Word 0 of a field holds the number of words that follow it.
void modell_kopieren() {
  const std::vector<int> knotenwoerter_alt(knotenfeld, knotenfeld + knotenfeld[0] + 1);
  const std::vector<int> elementwoerter(elementfeld, elementfeld + elementfeld[0] + 1);
  daten_initialisieren();
  // Coordinates lie in the int field as the bits of floats from word 2 of a node, so they are
  // reinterpreted, not converted.
  for (std::size_t i = 1; i < knotenwoerter_alt.size(); i += knotenwoerter)
    knoten_schreiben(knotenwoerter_alt[i + 1], reinterpret_cast<const float*>(&knotenwoerter_alt[i + 2]));
  // Elements differ in length: word 6 holds the node count and the nodes follow from word 7, so
  // one with 8 nodes takes 15 words.
  for (std::size_t i = 1; i < elementwoerter.size(); i += 7 + elementwoerter[i + 6])
    element_anlegen(elementwoerter[i + 1], elementwoerter[i + 2], elementwoerter[i + 3],
                    {&elementwoerter[i + 7], std::size_t(elementwoerter[i + 6])});
}

// The order matters: f changes the model, so the first count must be read before it, and the copy
// must come after it to append what f produced. A ratio of 0.7 means that f took 0.7 times as long
// as the copy.
template <class Funktion>
void messen(const char* name, Funktion f) {
  const int vorher = element_anzahl();
  const double sekunden = dauer(f);
  const int nachher = element_anzahl();
  const double anlegen = dauer(modell_kopieren);
  std::printf("%-26s %8d %9d %10.2f %13.1f\n", name, vorher, nachher, sekunden, sekunden / anlegen);
}

// Each element takes the current count plus one as its number, so in a fresh model the numbers run
// from 1 without gaps.
void anlegen(int typ, std::initializer_list<int> knoten) {
  element_anlegen(typ, element_anzahl() + 1, 0, {knoten.begin(), knoten.size()});
}

void wuerfel(int typ, int n) {
  const Wuerfel w{n};
  daten_initialisieren();
  gitterknoten_anlegen(w.m, w.m, w.m);
  for (int i = 1; i <= w.elemente(); ++i) {
    const auto [a, b, c, d, e, f, g, h] = w.ecken(i);
    if (typ == 112) anlegen(typ, {a, b, c, d, e, f, g, h});
    // The other six corners in a cycle, with b repeated to close it. Each neighbouring pair forms
    // a tetrahedron with a and g: a b c g, then a c d g, up to a f b g.
    const int ring[] = {b, c, d, h, e, f, b};  // around the diagonal a-g
    for (int k = 0; typ == 106 && k < 6; ++k) anlegen(typ, {a, ring[k], ring[k + 1], g});
  }
}

void platte(int n) {
  const int m = n + 1;
  daten_initialisieren();
  gitterknoten_anlegen(m, m, 1);
  for (int i = 0; i < n * n; ++i) {
    // First node of cell i in rows of m nodes. For n = 3 and i = 4 it is 1 + 1 + 1 * 4 = 6, which
    // gives the triangles 6 7 11 and 6 11 10, both running the same way round.
    const int a = 1 + i % n + i / n * m;
    anlegen(103, {a, a + 1, a + m + 1});
    anlegen(103, {a, a + m + 1, a + m});
  }
}

// Every `schritt`-th element, and the border around them.
void zerlegen(int kante, int schritt, int teilung) {
  // Read once before the splitting, so the loop and rand_anpassen both refer to the count of the
  // starting mesh.
  const int anzahl = element_anzahl();
  Zerlegung zerlegung = zerlegung_beginnen();
  for (int i = 1; i <= anzahl; i += schritt) element_zerlegen(zerlegung, i, teilung, 2, kante);
  // With a step of 1 every element is divided, so no undivided neighbours are left to adapt.
  if (schritt > 1) rand_anpassen(zerlegung, anzahl);
  zerlegung_abschliessen(zerlegung);
}

void umwandeln(int key) {
  prepost_definieren();
  prepost_eintrag(key, 0);
  for (int e = 1; e <= element_anzahl(); ++e) prepost_eintrag(0, e);
  element_typ_modifizieren_speichern(key);
}

// Marking and clearing happen inside the function that messen times, so both count in the result.
// The marks are cleared so that the next measurement does not start with them.
template <class Funktion>
void auf_alle(Funktion f) {
  prepost_definieren();
  for (int e = 1; e <= element_anzahl(); ++e) element_markieren(e, GEWAEHLT);
  f();
  marken_loeschen(speicher[ELEMENTE]);
}

}  // namespace

int main(int argc, char** argv) {
  const int n = argc > 1 ? std::atoi(argv[1]) : 60;
  parameter_initialisieren();
  std::printf("                           Elemente   nachher   Sekunden   gegen Anlegen\n");
  wuerfel(112, n);
  messen("Hexaeder zu quadratisch", [] { umwandeln(ZU_QUADRATISCH); });
  // Needs the quadratic model that the measurement above left behind.
  messen("und zurueck", [] { umwandeln(ZU_LINEAR); });
  messen("in vier Schichten", [] { zerlegen(1, 1, 4); });
  wuerfel(112, n);
  messen("halbieren", [] { zerlegen(ALLE_KANTEN, 1, 2); });
  // Six tetrahedra per cube, so the edge shrinks by the cube root of 6 to keep the element count:
  // 60 becomes 33, and 6 * 33^3 is 215622 against 216000.
  wuerfel(106, static_cast<int>(n / std::cbrt(6.)));
  messen("Tetraeder halbieren", [] { zerlegen(ALLE_KANTEN, 1, 2); });
  // Two triangles per cell: for n = 60 the root of 108000 gives 328 cells a side, or 215168
  // triangles.
  platte(static_cast<int>(std::sqrt(n * n * n / 2)));
  messen("Dreiecke orientieren", [] { auf_alle(flaechenorientierung_anpassen_elemente_markieren); });
  messen("Dreiecke paaren", [] { auf_alle([] { ausgewaehle_dreiecke_zu_vierecken_vereinen(32220); }); });
  messen("jedes vierte halbieren", [] { zerlegen(ALLE_KANTEN, 4, 2); });
  return 0;
}
