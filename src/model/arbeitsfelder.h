// The arrays of a computation: matrix graph, matrices, vectors, and what each node carries through the run.
//
// The global matrix is stored by pairs of nodes, lower half only. Node i's own block is a packed lower triangle, the
// block of (i, k) is d_i x d_k row by row; between two diagonal nodes (flow, heat) a block is one value per degree of
// freedom. Every walk over the lower neighbours ends at the node itself:
//
//   const int *zeiger = grafzeiger_lesen(), *feld = graffeld_lesen();
//   const long long* adresse = grafadresse_lesen();
//   for (int e = zeiger[i]; feld[e] <= i; ++e) {
//     const double* block = Amat_lesen() + adresse[e];   // (i, feld[e])
//     ...
//     if (feld[e] == i) break;
//   }
//
// Vectors hold N = gesamtfreiheitsgrade_lesen() values from entry 1 on. bvek is several of them, N + 1 apart: first the
// right-hand side, then the solution: x(d) = bvek_lesen()[N + 1 + d].
//
// All arrays count from 1: created for n elements they have n + 1, all zero, and entry 0 is free or holds a count.
// The matrix stands in memory as long as the run lasts, also after it was factorised: the factor has a place of its own
// (solver/ldlt.h). Positions of matrix values are 64-bit, since large models have more than 2^31 of them.
#pragma once

#include "model/einstellungen.h"
#include "model/knoten.h"
#include "model/laufzustand.h"

namespace korvex {

// Replaces the array by n + 1 zeros; out of memory ends the program.
template <class T>
T* feld_erzeugen(Arbeitsfeld<T>& feld, long long n);
template <class T>
void feld_loeschen(Arbeitsfeld<T>& feld);

// Graph: grafzeiger[0] nodes, [i] start of row i in graffeld; graffeld[0] entries, each row ascending with the node itself;
// grafadresse[0] matrix values, [e] start of the entry's block, for a higher neighbour minus the start of the mirror block.
inline int* grafzeiger_erzeugen(long long n) { return feld_erzeugen(laufzustand.felder.grafzeiger, n); }
inline int* grafzeiger_lesen() { return laufzustand.felder.grafzeiger.werte; }
inline void grafzeiger_loeschen() { feld_loeschen(laufzustand.felder.grafzeiger); }
inline int* graffeld_erzeugen(long long n) { return feld_erzeugen(laufzustand.felder.graffeld, n); }
inline int* graffeld_lesen() { return laufzustand.felder.graffeld.werte; }
inline void graffeld_loeschen() { feld_loeschen(laufzustand.felder.graffeld); }
inline long long* grafadresse_erzeugen(long long n) { return feld_erzeugen(laufzustand.felder.grafadresse, n); }
inline long long* grafadresse_lesen() { return laufzustand.felder.grafadresse.werte; }
inline void grafadresse_loeschen() { feld_loeschen(laufzustand.felder.grafadresse); }
int grafeintrag_bestimmen(int knoten, int nachbar);  // position in graffeld, 0 when the two are not linked
long long grafdiagonaladresse(int knoten);           // start of the node's own block in the matrix
int gesamtfreiheitsgrade_lesen();
inline std::size_t vektorlaenge() { return static_cast<std::size_t>(gesamtfreiheitsgrade_lesen()) + 1; }  // with entry 0

// Matrices: stiffness, mass, and what a flow carries from node to node: there the mirrored half counts with the other sign. Who
// works on one gets it as an argument, so that one routine serves all.
inline double* Amat_erzeugen(long long n) { return feld_erzeugen(laufzustand.felder.Amat, n); }
inline double* Amat_lesen() { return laufzustand.felder.Amat.werte; }
inline void Amat_loeschen() { feld_loeschen(laufzustand.felder.Amat); }
inline double* Mmat_erzeugen(long long n) { return feld_erzeugen(laufzustand.felder.Mmat, n); }
inline double* Mmat_lesen() { return laufzustand.felder.Mmat.werte; }
inline void Mmat_loeschen() { feld_loeschen(laufzustand.felder.Mmat); }
inline double* Smat_erzeugen(long long n) { return feld_erzeugen(laufzustand.felder.Smat, n); }
inline double* Smat_lesen() { return laufzustand.felder.Smat.werte; }
inline bool stroemung_vorhanden() { return Smat_lesen() != nullptr; }  // in this run

// Pivots of the direct factor, the one of degree of freedom d at position d - 1. What is written here counts in the next
// solve. The sub-domain table says with word 0 how many parts the factor has.
inline double* Dmat_lesen() { return laufzustand.felder.Dmat.werte + 1; }
inline int* teilgebietzeiger_lesen() { return laufzustand.felder.teilgebietzeiger.werte; }

// Vectors: right-hand side and solutions, reactions.
inline double* bvek_erzeugen(long long n) { return feld_erzeugen(laufzustand.felder.bvek, n); }
inline double* bvek_lesen() { return laufzustand.felder.bvek.werte; }
inline void bvek_loeschen() { feld_loeschen(laufzustand.felder.bvek); }
inline double* reaktionskraft_erzeugen(long long n) { return feld_erzeugen(laufzustand.felder.rvek, n); }
inline double* reaktionskraft_lesen() { return laufzustand.felder.rvek.werte; }
inline void reaktionskraft_loeschen() { feld_loeschen(laufzustand.felder.rvek); }

// Values per node: `saetze` consecutive sets of its degrees of freedom, for the time levels of the run.
//   float* u = knotenberechnungsgroessen(i);   // u[0 .. d - 1] now; at the last step: knotenaltwerte(i)
void berechnungsgroessen_dimensionieren(int saetze, int freiheitsgrade);
inline float* knotenberechnungsgroessen(int knoten) {
  return laufzustand.felder.berechnungsgroessen.werte + *knotenwort(knoten, 8, RECHNUNG);
}
inline float* knotenverschiebungen(int knoten) { return knotenberechnungsgroessen(knoten); }      // of a structure
inline float* knotenstroemungsgroessen(int knoten) { return knotenberechnungsgroessen(knoten); }  // of a flow
inline float* knotenaltwerte(int knoten) { return knotenberechnungsgroessen(knoten) + knotenfreiheitsgradanzahl(knoten); }
inline void berechnungsgroessen_loeschen() { feld_loeschen(laufzustand.felder.berechnungsgroessen); }

inline float* temperatur_dimensionieren(long long n) { return feld_erzeugen(laufzustand.felder.temperatur, n); }
inline float* knotentemperatur(int knoten) { return laufzustand.felder.temperatur.werte + knoten; }
inline void temperaturen_loeschen() { feld_loeschen(laufzustand.felder.temperatur); }

// Densities of the topology optimisation; prescribed displacements use the same array, never in the same run.
inline float* optimierung_dimensionieren(long long n) { return feld_erzeugen(laufzustand.felder.optimierung, n); }
inline float* knotenoptimierung(int knoten) { return laufzustand.felder.optimierung.werte + knoten; }
inline void optimierung_loeschen() { feld_loeschen(laufzustand.felder.optimierung); }
inline float* vorgegebene_verschiebungen_definieren(long long n) { return feld_erzeugen(laufzustand.felder.optimierung, n); }
inline float* vorgegebene_verschiebungen_lesen() { return laufzustand.felder.optimierung.werte; }
inline void vorgegebene_verschiebungen_loeschen() { feld_loeschen(laufzustand.felder.optimierung); }

// Plastic states: a growing array; elements remember the position of their first value. An address into it is valid until
// the next append, so threads read and write only what was appended before they started:
//   *element_plastizitaet(e) = plastizitaetsblock_anhaengen(8 * 7);   // eight points of seven values, all zero
void plastizitaet_definieren();
inline long long plastizitaet_anzahl() {  // word 0 mirrors it as a float, exact up to 2^24
  return laufzustand.felder.plastizitaet.empty() ? 0 : static_cast<long long>(laufzustand.felder.plastizitaet.size()) - 1;
}
int plastizitaetsblock_anhaengen(int n);  // position of the first of n zeros
inline float* plastizitaetsfeld_lesen() { return laufzustand.felder.plastizitaet.data(); }

// Place of each flow node in the background mesh of the fluid-structure coupling: element and three local coordinates.
void fsi_knotenkopplungen_dimensionieren(int knoten);  // of the model, whatever they are
void fsi_knotenkopplungen_schreiben(int knoten, int element, float a, float b, float c);
void fsi_knotenkopplungen_lesen(int knoten, int* element, float* a, float* b, float* c);

// The background mesh itself: moving nodes with their condition record, and elements of four nodes.
void fsi_hintergrundknotenfeld_dimensionieren(int anzahl);
void fsi_hintergrundknoten_schreiben(int knoten, int randbedingung, float x, float y, float z);
int fsi_hintergrundknoten_anzahl();
int fsi_hintergrundrandbedingungsnummer_lesen(int knoten);
float* fsi_hintergrundknotenkoordinaten(int knoten);
void fsi_hintergrundelementfeld_dimensionieren(int anzahl);
void fsi_hintergrundelement_schreiben(int element, int k1, int k2, int k3, int k4);
int fsi_hintergrundelement_anzahl();
int* fsi_hintergrundelementknoten_lesen(int element);

// Offered, and not called yet.
void plastizitaetsfeld_schreiben(float wert);  // appends one value
float* fsi_hintergrundknotengeschwindigkeit(int knoten);

}  // namespace korvex
