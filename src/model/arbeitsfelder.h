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

#include <vector>

#include "model/einstellungen.h"
#include "model/knoten.h"

namespace korvex {

template <class T>
struct Arbeitsfeld {
  T* werte = nullptr;
  long long anzahl = 0;
};

struct Arbeitsfelder {
  Arbeitsfeld<int> grafzeiger, graffeld, teilgebietzeiger;
  Arbeitsfeld<long long> grafadresse;
  Arbeitsfeld<double> Amat, Cmat, Mmat, Dmat, bvek, rvek, evek, svek;
  Arbeitsfeld<float> berechnungsgroessen, optimierung, temperatur;
  std::vector<float> plastizitaet;
  Arbeitsfeld<int> fsiknotenkopplungen, hintergrundknoten, hintergrundelement;
  Arbeitsfeld<int> empfangenzeiger, empfangenfeld, sendenzeiger, sendenfeld;
};
extern Arbeitsfelder arbeitsfelder;

// Replaces the array by n + 1 zeros; out of memory ends the program.
template <class T>
T* feld_erzeugen(Arbeitsfeld<T>& feld, long long n);
template <class T>
void feld_loeschen(Arbeitsfeld<T>& feld);

// Graph: grafzeiger[0] nodes, [i] start of row i in graffeld; graffeld[0] entries, each row ascending with the node itself;
// grafadresse[0] matrix values, [e] start of the entry's block, for a higher neighbour minus the start of the mirror block.
inline int* grafzeiger_erzeugen(long long n) { return feld_erzeugen(arbeitsfelder.grafzeiger, n); }
inline int* grafzeiger_lesen() { return arbeitsfelder.grafzeiger.werte; }
inline void grafzeiger_loeschen() { feld_loeschen(arbeitsfelder.grafzeiger); }
inline int* graffeld_erzeugen(long long n) { return feld_erzeugen(arbeitsfelder.graffeld, n); }
inline int* graffeld_lesen() { return arbeitsfelder.graffeld.werte; }
inline void graffeld_loeschen() { feld_loeschen(arbeitsfelder.graffeld); }
inline long long* grafadresse_erzeugen(long long n) { return feld_erzeugen(arbeitsfelder.grafadresse, n); }
inline long long* grafadresse_lesen() { return arbeitsfelder.grafadresse.werte; }
inline void grafadresse_loeschen() { feld_loeschen(arbeitsfelder.grafadresse); }
int grafeintrag_bestimmen(int knoten, int nachbar);  // position in graffeld, 0 when the two are not linked
int gesamtfreiheitsgrade_lesen();

// Matrices. While slot 931 is set the mass matrix stands in for the stiffness, so that one routine serves both.
inline double* Amat_erzeugen(long long n) { return feld_erzeugen(arbeitsfelder.Amat, n); }
inline double* Amat_lesen() { return (parameter_lesen(P_MASSENMATRIX_GILT) ? arbeitsfelder.Mmat : arbeitsfelder.Amat).werte; }
inline void Amat_loeschen() { feld_loeschen(arbeitsfelder.Amat); }
inline double* Cmat_erzeugen(long long n) { return feld_erzeugen(arbeitsfelder.Cmat, n); }  // incomplete factor
inline double* Cmat_lesen() { return arbeitsfelder.Cmat.werte; }
inline void Cmat_loeschen() { feld_loeschen(arbeitsfelder.Cmat); }
inline double* Mmat_erzeugen(long long n) { return feld_erzeugen(arbeitsfelder.Mmat, n); }
inline double* Mmat_lesen() { return arbeitsfelder.Mmat.werte; }
inline void Mmat_loeschen() { feld_loeschen(arbeitsfelder.Mmat); }

// Pivots of the direct factor, the one of degree of freedom d at position d - 1. What is written here counts in the next
// solve. The sub-domain table says with word 0 how many parts the factor has.
inline double* Dmat_lesen() { return arbeitsfelder.Dmat.werte + 1; }
inline int* teilgebietzeiger_lesen() { return arbeitsfelder.teilgebietzeiger.werte; }

// Vectors: right-hand side and solutions, reactions, and what is exchanged with other processes.
inline double* bvek_erzeugen(long long n) { return feld_erzeugen(arbeitsfelder.bvek, n); }
inline double* bvek_lesen() { return arbeitsfelder.bvek.werte; }
inline void bvek_loeschen() { feld_loeschen(arbeitsfelder.bvek); }
inline double* reaktionskraft_erzeugen(long long n) { return feld_erzeugen(arbeitsfelder.rvek, n); }
inline double* reaktionskraft_lesen() { return arbeitsfelder.rvek.werte; }
inline void reaktionskraft_loeschen() { feld_loeschen(arbeitsfelder.rvek); }
inline double* evek_erzeugen(long long n) { return feld_erzeugen(arbeitsfelder.evek, n); }
inline double* evek_lesen() { return arbeitsfelder.evek.werte; }
inline void evek_loeschen() { feld_loeschen(arbeitsfelder.evek); }
inline double* svek_erzeugen(long long n) { return feld_erzeugen(arbeitsfelder.svek, n); }
inline double* svek_lesen() { return arbeitsfelder.svek.werte; }
inline void svek_loeschen() { feld_loeschen(arbeitsfelder.svek); }

// Values per node: `saetze` consecutive sets of its degrees of freedom, for the time levels of the run.
//   float* u = knotenberechnungsgroessen(i);   // u[0 .. d - 1] now, u[d .. 2d - 1] at the last step
void berechnungsgroessen_dimensionieren(int saetze, int freiheitsgrade);
inline float* knotenberechnungsgroessen(int knoten) { return arbeitsfelder.berechnungsgroessen.werte + knotensatz(knoten)[8]; }
inline void berechnungsgroessen_loeschen() { feld_loeschen(arbeitsfelder.berechnungsgroessen); }

inline float* temperatur_dimensionieren(long long n) { return feld_erzeugen(arbeitsfelder.temperatur, n); }
inline float* knotentemperatur(int knoten) { return arbeitsfelder.temperatur.werte + knoten; }
inline void temperaturen_loeschen() { feld_loeschen(arbeitsfelder.temperatur); }

// Densities of the topology optimisation; prescribed displacements use the same array, never in the same run.
inline float* optimierung_dimensionieren(long long n) { return feld_erzeugen(arbeitsfelder.optimierung, n); }
inline float* knotenoptimierung(int knoten) { return arbeitsfelder.optimierung.werte + knoten; }
inline void optimierung_loeschen() { feld_loeschen(arbeitsfelder.optimierung); }
inline float* vorgegebene_verschiebungen_definieren(long long n) { return feld_erzeugen(arbeitsfelder.optimierung, n); }
inline float* vorgegebene_verschiebungen_lesen() { return arbeitsfelder.optimierung.werte; }
inline void vorgegebene_verschiebungen_loeschen() { feld_loeschen(arbeitsfelder.optimierung); }

// Plastic states: a growing array; elements remember the position of their first value. An address into it is valid until
// the next append, so threads read and write only what was appended before they started:
//   *element_plastizitaet(e) = plastizitaetsblock_anhaengen(8 * 7);   // eight points of seven values, all zero
void plastizitaet_definieren();
inline long long plastizitaet_anzahl() {  // word 0 mirrors it as a float, exact up to 2^24
  return arbeitsfelder.plastizitaet.empty() ? 0 : static_cast<long long>(arbeitsfelder.plastizitaet.size()) - 1;
}
void plastizitaetsfeld_schreiben(float wert);
int plastizitaetsblock_anhaengen(int n);  // position of the first of n zeros
inline float* plastizitaetsfeld_lesen() { return arbeitsfelder.plastizitaet.data(); }

// Place of each flow node in the background mesh of the fluid-structure coupling: element and three local coordinates.
void fsi_knotenkopplungen_dimensionieren(int fluidknoten);
void fsi_knotenkopplungen_schreiben(int knoten, int element, float a, float b, float c);
void fsi_knotenkopplungen_lesen(int knoten, int* element, float* a, float* b, float* c);

// The background mesh itself: moving nodes with their condition record, and elements of four nodes.
void fsi_hintergrundknotenfeld_dimensionieren(int anzahl);
void fsi_hintergrundknoten_schreiben(int knoten, int randbedingung, float x, float y, float z);
int fsi_hintergrundknoten_anzahl();
int fsi_hintergrundrandbedingungsnummer_lesen(int knoten);
float* fsi_hintergrundknotenkoordinaten(int knoten);
float* fsi_hintergrundknotengeschwindigkeit(int knoten);
void fsi_hintergrundelementfeld_dimensionieren(int anzahl);
void fsi_hintergrundelement_schreiben(int element, int k1, int k2, int k3, int k4);
int fsi_hintergrundelement_anzahl();
int* fsi_hintergrundelementknoten_lesen(int element);

// Nodes shared with other processes: zeiger[p] is the start of the block of process p in the feld, [P + 1] the end;
// a block begins with its number of degrees of freedom, then come the nodes.
inline int* empfangenzeiger_erzeugen(long long n) { return feld_erzeugen(arbeitsfelder.empfangenzeiger, n); }
inline int* empfangenzeiger_lesen() { return arbeitsfelder.empfangenzeiger.werte; }
inline int* empfangenfeld_erzeugen(long long n) { return feld_erzeugen(arbeitsfelder.empfangenfeld, n); }
inline int* empfangenfeld_lesen() { return arbeitsfelder.empfangenfeld.werte; }
inline int* sendenzeiger_erzeugen(long long n) { return feld_erzeugen(arbeitsfelder.sendenzeiger, n); }
inline int* sendenzeiger_lesen() { return arbeitsfelder.sendenzeiger.werte; }
inline int* sendenfeld_erzeugen(long long n) { return feld_erzeugen(arbeitsfelder.sendenfeld, n); }
inline int* sendenfeld_lesen() { return arbeitsfelder.sendenfeld.werte; }

}  // namespace korvex
