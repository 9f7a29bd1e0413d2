/*
 * Builds the graph of the global matrix and gives each block its place in the array of values.
 * Elements and couplings must both be in the graph before addresses are given, and the diagonal
 * nodes must be marked by then, since block sizes depend on the marks.
 */
#include "solver/matrixgraf.h"

#include <vector>

#include "couplings/schurgraf.h"
#include "mesh/elementgraf.h"
#include "model/arbeitsfelder.h"
#include "model/kopplungssatz.h"
#include "model/protokoll.h"

namespace korvex {

namespace {

// With 6 and 3 degrees of freedom, a full node takes 21 values for itself and 18 with its
// neighbour.
long long blockgroesse(int i, int k) {
  const long long d = knotenfreiheitsgradanzahl(i);
  if (diagonalknoten(i) && diagonalknoten(k)) return d;
  return i == k ? d * (d + 1) / 2 : d * knotenfreiheitsgradanzahl(k);
}

}  // namespace

void matrixgraf_erzeugen() {
  if (fehler_anzahl()) return;
  debug("Beginn Matrixgraf erzeugen");
  elementgraf_erzeugen();
  schurgraf_durch_kopplungen_ergaenzen();
  diagonalknoten_kennzeichnen();
  grafadressen_bestimmen();
  debug("Ende Matrixgraf erzeugen");
}

void diagonalknoten_kennzeichnen() {
  debug("  Diagonalknoten kennzeichnen");
  std::vector<char> voll(knoten_anzahl() + 1);
  // The temperature of a wall is its first value, that of the fluid beside it the last.
  const bool stroemung = ersten_suchen(knoten_anzahl(), fluidknoten) != 0;
  for (int k = 1; k <= knoten_anzahl(); ++k) voll[k] = strukturknoten(k) || (stroemung && !fluidknoten(k));
  for (int i = 1; i <= kopplungs_anzahl(); ++i)
    for (const Kopplungsterm& t : gleichungsterme(kopplungen_lesen(i))) voll[t.knoten()] = 1;
  for (int k = 1; k <= knoten_anzahl(); ++k)
    if (!voll[k]) knotenphysik_schreiben(k, knotenphysik_lesen(k) | DIAGONALKNOTEN);
}

// Trailing nodes without degrees of freedom are cut from the graph's own node count, so later
// readers do not see them either. Entry 0 of the addresses holds the number of values.
void grafadressen_bestimmen() {
  debug("  Grafadressen bestimmen");
  int *zeiger = grafzeiger_lesen(), *feld = graffeld_lesen();
  while (zeiger[0] > 0 && knotenfreiheitsgradanzahl(zeiger[0]) == 0) --zeiger[0];
  long long* adresse = grafadresse_erzeugen(feld[0]);
  adresse[0] = blockadressen_vergeben(zeiger[0], zeiger, feld, adresse, blockgroesse);
}

// Needs a symmetric graph with ascending neighbours, each node in its own list. The higher node
// owns a block; the lower one gets the negated address. Three linked nodes with blocks of one
// value: node 2 gets 2 and 3, node 3 gets 4, 5 and 6, and node 1 holds 1, -2, -4.
long long blockadressen_vergeben(int knoten, const int* zeiger, const int* feld, long long* adresse,
                                 const std::function<long long(int, int)>& groesse) {
  long long stelle = 1;
  std::vector<int> naechster(zeiger, zeiger + knoten + 1);  // first higher neighbour without an address
  for (int i = 1; i <= knoten; ++i) {
    for (int e = zeiger[i]; feld[e] <= i; ++e) {
      adresse[e] = stelle;
      stelle += groesse(i, feld[e]);
      if (feld[e] == i) {
        naechster[i] = e + 1;
        break;
      }
      adresse[naechster[feld[e]]++] = -adresse[e];
    }
  }
  return stelle - 1;
}

}  // namespace korvex
