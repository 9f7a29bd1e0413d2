// K = L S L' for a matrix of node blocks, and the solution of K x = b. Knows no model: plain arrays in, plain arrays out.
//
//   Matrixzerlegung z;
//   zerlegung_planen(z, matrix.graf);                  // once for a graph
//   if (!zerlegen(z, matrix, false)) ...               // true: the factor goes to a scratch file
//   einsetzen(z, pivots, 1, b, N);                     // b[1 .. N] becomes x
//
// Every number is computed by the same operations in the same order on any number of threads and processes.
#pragma once

#include <cstddef>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "platform/hilfsdatei.h"
#include "solver/fronten.h"
#include "solver/frontspeicher.h"

namespace korvex {

// A subtree that one thread works off alone: fronts von to wurzel.
struct Teilbaum {
  int von, wurzel;
  long long stapel;  // values that the remainders below its root need at once
  double aufwand;
};

// A larger one that another process works off, and whose factor stays there.
struct Prozessanteil {
  int prozess, von, wurzel;
};

// Kept from one solve to the next: fresh pages would cost as much as a tenth of the work.
struct Arbeitsvektor {
  std::unique_ptr<double[]> werte;
  std::size_t anzahl = 0;

  double* holen(std::size_t n) {
    if (anzahl < n) werte = std::make_unique_for_overwrite<double[]>(n), anzahl = n;
    return werte.get();
  }
};

struct Matrixzerlegung {
  Eliminationsbaum baum;
  std::vector<Teilbaum> teilbaeume;    // ascending
  std::vector<int> obere;              // the fronts above them, ascending; all threads share each of them
  std::vector<Prozessanteil> anteile;  // ascending; what is left belongs to process 1
  std::vector<char> prozess;           // by front, where there are shares
  std::vector<int> freiheitsgrad;      // row in the order of elimination -> degree of freedom
  std::vector<double> pivots;          // by row
  Speicherbereich faktor;
  Frontspeicher reste;
  Arbeitsvektor loesung;
  bool ausgelagert = false;
  Hilfsdatei datei;  // the factor at the same positions
};

void zerlegung_planen(Matrixzerlegung& z, const Knotengraf& graf, const std::vector<int>& knotenfolge = {});

// Divides the work among so many processes. Each then calls zerlegen with the rows of its own nodes, and einsetzen_helfen when
// process 1 calls an einsetzen that needs them.
void anteile_bestimmen(Matrixzerlegung& z, int prozesse);
std::vector<char> knoten_des_anteils(const Matrixzerlegung& z, int prozess);  // by node
bool eigene_front(const Matrixzerlegung& z, int front);
bool hilft(const Matrixzerlegung& z);  // works off a share for process 1

double gesamtaufwand(const Matrixzerlegung& z);  // multiplications

// Bytes for the factor, and for the remainders at the worst moment with this many threads.
long long faktorspeicher(const Matrixzerlegung& z);
long long restespeicher(const Matrixzerlegung& z, int faeden);
long long speicherbedarf(const Matrixzerlegung& z);  // both, with the threads that there are

// false: the scratch file in `ordner` cannot be written.
bool zerlegen(Matrixzerlegung& z, const Blockmatrix& matrix, bool auslagern, const std::string& ordner = ".");

// Right-hand sides `abstand` apart, each from entry 1 on. Pivots by degree of freedom from entry 1: those of the
// factorisation (pivots_lesen), or what has been put in their place. false: the scratch file cannot be read.
//
// Where a right-hand side is 0 but at a few nodes, and only their own values are asked for, the fronts of these nodes and
// those above them are enough. All others keep their values.
bool einsetzen(Matrixzerlegung& z, const double* pivots, int anzahl, double* werte, long long abstand,
               const std::vector<char>& fronten = {});
std::vector<char> fronten_waehlen(const Matrixzerlegung& z, const std::vector<char>& knoten);  // marks by front; by node from 1
bool einsetzen_braucht_helfer(const Matrixzerlegung& z, const std::vector<char>& fronten);
void einsetzen_helfen(Matrixzerlegung& z);
void pivots_lesen(const Matrixzerlegung& z, double* pivots);

// How forces move each other's places: C = F' inv(K) F = Y' S Y with Y = inv(L) F. The forward half of a solve is enough, and a
// force only leaves something at the fronts of its nodes and above them.
using Einzelkraft = std::vector<std::pair<int, double>>;  // by degree of freedom

// Neighbours in the tree that go through the factor together.
struct Kraftgruppe {
  std::vector<std::size_t> kraefte = {};
  std::vector<char> fronten = {};  // marks by front
  std::vector<double> werte = {};  // Y at these, a row per row of the matrix; or nothing
};

// Forces that are in no group yet get theirs, and their rows of C. `wege` is its lower half, in the order of the groups and with
// columns `schritt` apart. The groups keep their Y where all of them fit into `platz` bytes; otherwise some are computed again.
// Uses the helpers, if there are shares. false: the scratch file cannot be read.
bool wege_bestimmen(Matrixzerlegung& z, const double* pivots, const std::vector<Einzelkraft>& kraefte,
                    std::vector<Kraftgruppe>& gruppen, double* wege, std::size_t schritt, long long platz);

}  // namespace korvex
