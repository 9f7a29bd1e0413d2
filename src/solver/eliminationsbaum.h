// The plan of a factorisation, made from the graph of the matrix alone.
//
// Whoever is eliminated links its later neighbours with each other. Nodes that see the same later nodes are eliminated
// together in one dense front; what remains of it is added into the front of its parent:
//
//      front 3: nodes 5 6 7            front 1 eliminates its `spalten` columns,        x            spalten
//       /            \                 the rest of its rows and columns goes up:        x x
//   1: nodes 1 2   2: nodes 3 4                                                         x x r        rows below:
//      below: 5 7     below: 5 6                                                        x x r r      `reihen`
//
// Fronts are numbered from 0 so that children come before their parent and every subtree is a run of consecutive fronts
// and of consecutive values in the factor: whole subtrees can be handed to a thread, a file or another process.
#pragma once

#include <span>
#include <vector>

namespace korvex {

// Nodes and degrees of freedom count from 1. Row i is feld[zeiger[i]] to feld[zeiger[i + 1] - 1], both halves of the matrix;
// node i has the degrees of freedom freiheitsgrad[i] to freiheitsgrad[i + 1] - 1.
struct Knotengraf {
  int knoten = 0;
  const int *zeiger = nullptr, *feld = nullptr, *freiheitsgrad = nullptr;

  int breite(int knoten) const { return freiheitsgrad[knoten + 1] - freiheitsgrad[knoten]; }
};

// Rows of a remainder that stay together in the parent's front.
struct Lauf {
  int von, nach, laenge;
};

struct Front {
  int anfang, ende;                  // its nodes: folge[anfang] to folge[ende - 1]
  int spalten, hoehe;                // columns eliminated here; rows, these columns included
  int elter = -1;                    // -1: a root
  long long reihen, laeufe, faktor;  // first entry in the lists below and first value in the factor
  double aufwand;                    // multiplications
  int rest() const { return hoehe - spalten; }
};

constexpr double frontaufwand(double spalten, double hoehe) {  // multiplications
  return spalten * hoehe * hoehe - spalten * spalten * hoehe + spalten * spalten * spalten / 3;
}

struct Eliminationsbaum {
  std::vector<int> folge;      // nodes in the order of elimination; those without degrees of freedom are left out
  std::vector<int> platz;      // node -> its place in `folge`, -1 for those left out
  std::vector<int> stelle;     // place -> first row in the order of elimination; one more entry: all rows
  std::vector<Front> fronten;  // and one more, that only ends the lists
  std::vector<int> reihen, kindzeiger, kinder;
  std::vector<Lauf> laeufe;

  int anzahl() const { return static_cast<int>(fronten.size()) - 1; }
  std::span<const int> kinder_von(int f) const { return {kinder.data() + kindzeiger[f], kinder.data() + kindzeiger[f + 1]}; }
  std::span<const int> reihen_von(int f) const {  // places of the nodes below the front's own, ascending
    return {reihen.data() + fronten[f].reihen, reihen.data() + fronten[f + 1].reihen};
  }
  std::span<const Lauf> laeufe_von(int f) const {
    return {laeufe.data() + fronten[f].laeufe, laeufe.data() + fronten[f + 1].laeufe};
  }
  int breite(int platz) const { return stelle[platz + 1] - stelle[platz]; }
  long long faktorwerte() const { return fronten.back().faktor; }
};

// `knotenfolge`: all nodes with degrees of freedom in the order that keeps the factor sparse; empty where their numbers are that.
Eliminationsbaum eliminationsbaum_bestimmen(const Knotengraf& graf, const std::vector<int>& knotenfolge = {});
std::vector<double> aufwand_der_baeume(const Eliminationsbaum& baum);  // by front: of all below it, too
int erste_front(const Eliminationsbaum& baum, int wurzel);             // of its subtree

// The tree behind it, by node and in the given order: the parent is the first later neighbour in the factor, 0 at a root.
// All earlier neighbours of a node lie below it.
std::vector<int> elternknoten_bestimmen(const Knotengraf& graf);

}  // namespace korvex
