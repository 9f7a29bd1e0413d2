/*
 * Creates the arrays of a run in laufzustand.felder and finds places in them. The graph functions
 * turn a pair of nodes into a position in the matrix, while records of nodes and elements are
 * reached by arithmetic on their number. Records that mix numbers and coordinates are int arrays,
 * with floats kept as their bits. Plastic states alone grow during the run and are therefore
 * addressed by position. Each array must be dimensioned before its records are written or read.
 */
#include "model/arbeitsfelder.h"

#include <algorithm>
#include <cstdlib>
#include <limits>

namespace korvex {

template <class T>
T* feld_erzeugen(Arbeitsfeld<T>& feld, long long n) {
  // The old contents are given up before the new array is requested, so addresses into them end
  // with this call.
  feld_loeschen(feld);
  feld.werte = static_cast<T*>(std::calloc(static_cast<std::size_t>(n) + 1, sizeof(T)));
  if (!feld.werte) fehlender_arbeitsspeicher(1);
  feld.anzahl = n;
  return feld.werte;
}

template <class T>
void feld_loeschen(Arbeitsfeld<T>& feld) {
  feld = {};
}

// The template bodies stand only in this file, so a further element type needs its own pair of
// lines here, or it won't link.
template int* feld_erzeugen(Arbeitsfeld<int>&, long long);
template long long* feld_erzeugen(Arbeitsfeld<long long>&, long long);
template float* feld_erzeugen(Arbeitsfeld<float>&, long long);
template double* feld_erzeugen(Arbeitsfeld<double>&, long long);
template void feld_loeschen(Arbeitsfeld<int>&);
template void feld_loeschen(Arbeitsfeld<long long>&);
template void feld_loeschen(Arbeitsfeld<float>&);
template void feld_loeschen(Arbeitsfeld<double>&);

// Binary search, which needs the row ascending and a start entry behind the last node. If row 3
// starts at 8 and holds 1, 3, 7, neighbour 7 gives 10 and neighbour 5 gives 0. Position 0 is free
// to mean "not linked", as it holds the count.
int grafeintrag_bestimmen(int knoten, int nachbar) {
  const int *feld = graffeld_lesen(), *zeiger = grafzeiger_lesen();
  const int *ende = feld + zeiger[knoten + 1], *eintrag = std::lower_bound(feld + zeiger[knoten], ende, nachbar);
  return eintrag != ende && *eintrag == nachbar ? static_cast<int>(eintrag - feld) : 0;
}

long long grafdiagonaladresse(int knoten) {
  const int e = grafeintrag_bestimmen(knoten, knoten);
  return e ? grafadresse_lesen()[e] : 0;
}

// The first degree of freedom behind the last node, less one: nodes with 6 and 3 start at 1 and 7,
// the next would start at 10, so there are 9. Without a graph it is 0.
int gesamtfreiheitsgrade_lesen() {
  const int knoten = grafzeiger_lesen() ? grafzeiger_lesen()[0] : 0;
  return knoten ? ersterknotenfreiheitsgrad(knoten + 1) - 1 : 0;
}

int endwert_matrixmalvektor() {
  constexpr int letzter_knoten = 141;  // slot, 0 = the whole graph
  return parameter_lesen(letzter_knoten) ? parameter_lesen(letzter_knoten) : grafzeiger_lesen()[0];
}

// `freiheitsgrade` must be the sum over all nodes, or the offsets run past the array. With three
// sets and nodes of 6 and 3 degrees of freedom the nodes start at 1 and 19, and 27 values are
// used.
void berechnungsgroessen_dimensionieren(int saetze, int freiheitsgrade) {
  feld_erzeugen(laufzustand.felder.berechnungsgroessen, static_cast<long long>(saetze) * freiheitsgrade);
  int versatz = 1;
  for (int i = 1; i <= knoten_anzahl(); ++i) {
    *knotenwort(i, 8, RECHNUNG) = versatz;
    versatz += saetze * knotenfreiheitsgradanzahl(i);
  }
}

namespace {

// Needs plastizitaet_definieren before, which makes word 0. The address is taken after the resize,
// since that may move the array.
float* plastizitaet_erweitern(int n) {
  std::vector<float>& werte = laufzustand.felder.plastizitaet;
  const std::size_t alt = werte.size();
  if (alt + static_cast<std::size_t>(n) > std::numeric_limits<int>::max()) fehlender_arbeitsspeicher(1);  // positions are ints
#ifdef KORVEX_PRUEFBAU
  std::vector<float>(werte).swap(werte);  // without spare room, so that every append moves
#endif
  werte.resize(alt + static_cast<std::size_t>(n));
  werte[0] = static_cast<float>(plastizitaet_anzahl());
  return werte.data() + alt;
}

}  // namespace

void plastizitaet_definieren() { laufzustand.felder.plastizitaet = {0.f}; }
void plastizitaetsfeld_schreiben(float wert) { *plastizitaet_erweitern(1) = wert; }

// The position is read before the append: after 56 values the next block starts at 57. Unlike an
// address it stays valid when the array moves.
int plastizitaetsblock_anhaengen(int n) {
  const int erster = static_cast<int>(plastizitaet_anzahl()) + 1;
  plastizitaet_erweitern(n);
  return erster;
}

namespace {

int* fsi_knotenkopplung(int knoten) { return laufzustand.felder.fsiknotenkopplungen.werte + 4ll * knoten; }

}  // namespace

// Node k has words 4k to 4k + 3, so the last node needs three words beyond 4 x `knoten`.
void fsi_knotenkopplungen_dimensionieren(int knoten) { feld_erzeugen(laufzustand.felder.fsiknotenkopplungen, 4ll * knoten + 3); }

void fsi_knotenkopplungen_schreiben(int knoten, int element, float a, float b, float c) {
  if (!fluidknoten(knoten)) return;
  int* w = fsi_knotenkopplung(knoten);
  w[0] = element, w[1] = float2integer(a), w[2] = float2integer(b), w[3] = float2integer(c);
}

// For a node outside the flow nothing is written to the results, so the caller's values stay.
void fsi_knotenkopplungen_lesen(int knoten, int* element, float* a, float* b, float* c) {
  if (!fluidknoten(knoten)) return;
  const int* w = fsi_knotenkopplung(knoten);
  *element = w[0], *a = i2f(w + 1), *b = i2f(w + 2), *c = i2f(w + 3);
}

namespace {

// Seven words per background node: condition record, position, velocity.
int* hintergrundknoten(int knoten) { return laufzustand.felder.hintergrundknoten.werte + 7 * (knoten - 1) + 1; }

}  // namespace

void fsi_hintergrundknotenfeld_dimensionieren(int anzahl) {
  feld_erzeugen(laufzustand.felder.hintergrundknoten, 7ll * anzahl)[0] = anzahl;
}

void fsi_hintergrundknoten_schreiben(int knoten, int randbedingung, float x, float y, float z) {
  // Node 2 has words 8 to 14: the condition record in 8, the position in 9 to 11, the velocity, at
  // first zero, in 12 to 14.
  const int w[] = {randbedingung, float2integer(x), float2integer(y), float2integer(z), 0, 0, 0};
  std::copy_n(w, 7, hintergrundknoten(knoten));
}

int fsi_hintergrundknoten_anzahl() { return laufzustand.felder.hintergrundknoten.werte[0]; }
int fsi_hintergrundrandbedingungsnummer_lesen(int knoten) { return hintergrundknoten(knoten)[0]; }
// Points into the record itself, so writing through it moves the node.
float* fsi_hintergrundknotenkoordinaten(int knoten) { return reinterpret_cast<float*>(hintergrundknoten(knoten) + 1); }
float* fsi_hintergrundknotengeschwindigkeit(int knoten) { return reinterpret_cast<float*>(hintergrundknoten(knoten) + 4); }

void fsi_hintergrundelementfeld_dimensionieren(int anzahl) {
  feld_erzeugen(laufzustand.felder.hintergrundelement, 4ll * anzahl)[0] = anzahl;
}

void fsi_hintergrundelement_schreiben(int element, int k1, int k2, int k3, int k4) {
  const int w[] = {k1, k2, k3, k4};
  std::copy_n(w, 4, fsi_hintergrundelementknoten_lesen(element));
}

int fsi_hintergrundelement_anzahl() { return laufzustand.felder.hintergrundelement.werte[0]; }
// Word 0 is the count, so element 2 has words 5 to 8. The writer above uses this address too.
int* fsi_hintergrundelementknoten_lesen(int element) {
  return laufzustand.felder.hintergrundelement.werte + 4 * (element - 1) + 1;
}

}  // namespace korvex
