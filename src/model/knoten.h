// Nodes: ten words each.
//
//   const float xyz[] = {0, 1, 0};
//   int k = knoten_schreiben(4711, xyz);
//   knotennummer_lesen(k) == 4711;  knotenkoordinaten(k)[1] == 1;
//
//   word  while a model is edited                        in a batch run, once the degrees of freedom are numbered
//   0     mark
//   1     external number
//   2-4   x, y, z
//   5     how often elements and constraints use it      its first global degree of freedom
//   6     display value                                  physics bits
//   7     displayed position, with words 8 and 9         fixation bits, or the process that owns it
//   8                                                    offset of its computed values (model/arbeitsfelder.h)
//   9                                                    wall distance, or offset of its place in the background mesh
//
// Numbered nodes end with a sentinel that is not counted: its word 5 is the number of degrees of freedom + 1.
#pragma once

#include "model/speicher.h"
#include "model/vektor.h"

namespace korvex {

enum Knotenphysik {
  STRUKTURKNOTEN = 0x1,
  FLUIDKNOTEN = 0x2,
  TEMPERATURKNOTEN = 0x4,
  DIAGONALKNOTEN = 0x100,
  ROTIERENDERKNOTEN = 0x400
};

constexpr int knotenwoerter = 10;

inline int* knotensatz(int knoten) {
  assert(knoten >= 1 && knoten <= knotenzeiger[0] + 1);  // the sentinel too
  return knotenfeld + knotenzeiger[knoten];
}

int knoten_schreiben(int nummer, const float* xyz);
inline int knoten_anzahl() { return knotenzeiger[0]; }
inline int knoten_markieren(int knoten, int flag) { return satz_markieren(speicher[KNOTEN], knoten, flag); }

inline int knotennummer_lesen(int knoten) { return knoten ? knotensatz(knoten)[1] : 0; }
inline void knotennummer_modifizieren(int knoten, int nummer) { knotensatz(knoten)[1] = nummer; }
int maximale_knotennummer_bestimmen();  // 0 when there is none

inline float* knotenkoordinaten(int knoten) { return reinterpret_cast<float*>(knotensatz(knoten) + 2); }
inline Vektor knotenort(int knoten) { return vektor(knotenkoordinaten(knoten)); }
inline void float_knotenkoordinaten(int knoten, float* xyz) {
  for (int i = 0; i < 3; ++i) xyz[i] = knotenkoordinaten(knoten)[i];
}
inline void double_knotenkoordinaten(int knoten, double* xyz) {
  for (int i = 0; i < 3; ++i) xyz[i] = static_cast<double>(knotenkoordinaten(knoten)[i]);
}

// Words 5 to 9, see above.
inline int* knotenwort(int knoten, int wort, Wortsinn sinn) {
  wortsinn_pruefen(sinn);
  return knotensatz(knoten) + wort;
}

// While a model is edited.
inline int elementanzahl_am_knoten(int knoten) { return *knotenwort(knoten, 5, BEARBEITUNG); }
inline void element_am_knoten(int knoten) { ++*knotenwort(knoten, 5, BEARBEITUNG); }
inline void element_weg_vom_knoten(int knoten) {
  if (knoten && elementanzahl_am_knoten(knoten) > 0) --*knotenwort(knoten, 5, BEARBEITUNG);
}
inline float* knotenprepostergebnis(int knoten) { return reinterpret_cast<float*>(knotenwort(knoten, 6, BEARBEITUNG)); }
inline float* knotenprepostverformung(int knoten) { return reinterpret_cast<float*>(knotenwort(knoten, 7, BEARBEITUNG)); }

// In a batch run.
inline int* knotenfreiheitsgrad(int knoten) { return knotenwort(knoten, 5, RECHNUNG); }
inline int ersterknotenfreiheitsgrad(int knoten) { return *knotenfreiheitsgrad(knoten); }
inline int knotenfreiheitsgradanzahl(int knoten) { return *knotenfreiheitsgrad(knoten + 1) - *knotenfreiheitsgrad(knoten); }
inline int knotenphysik_lesen(int knoten) { return *knotenwort(knoten, 6, RECHNUNG); }
inline void knotenphysik_schreiben(int knoten, int bits) { *knotenwort(knoten, 6, RECHNUNG) = bits; }
inline int strukturknoten(int knoten) { return knotenphysik_lesen(knoten) & STRUKTURKNOTEN; }
inline int fluidknoten(int knoten) { return knotenphysik_lesen(knoten) & FLUIDKNOTEN; }
inline int temperaturknoten(int knoten) { return knotenphysik_lesen(knoten) & TEMPERATURKNOTEN; }
// What moves: displacements and rotations, or a flow. A temperature stands behind them.
inline int bewegungsfreiheitsgrade(int knoten) { return knotenfreiheitsgradanzahl(knoten) - (temperaturknoten(knoten) ? 1 : 0); }
inline int diagonalknoten(int knoten) { return knotenphysik_lesen(knoten) & DIAGONALKNOTEN; }
inline int rotierenderknoten(int knoten) { return knotenphysik_lesen(knoten) & ROTIERENDERKNOTEN; }
inline int* knotenfixierung(int knoten) { return knotenwort(knoten, 7, RECHNUNG); }
inline int* knoten_mpiprozess(int knoten) { return knotenwort(knoten, 7, RECHNUNG); }
inline float* knoten_wandabstand(int knoten) { return reinterpret_cast<float*>(knotenwort(knoten, 9, RECHNUNG)); }
void zusatzknoten_schreiben(int nummer, int wert);  // the sentinel: word 5 becomes `wert`

// Partner product: the class 1 to 10 in which a node is shown, 0 = none. Not saved.
int knoten_tolvaredarstellen(int knoten);

// Mirror partners of the nodes across a plane, for results of half models.
//
//   spiegelknotenfeld_definieren(1, ebene);   // 0 drops the table
//   spiegelknoten_zuweisen(3, 8);
//   if (int partner = spiegelknoten_lesen(3)) ... spiegelwerte_lesen()[0 .. 3]
int spiegelknoten_lesen(int knoten);
float* spiegelwerte_lesen();

// For whoever moves node records: neu[i] is the new index of node i, 0 = removed.
void knotenbeiwerte_umnummerieren(std::span<const int> neu);
void knotenbeiwerte_loeschen();

// Offered, and not called yet.
void knoten_tolvaredarstellung_einausblenden(int knoten, int klasse);
void spiegelknotenfeld_definieren(int flag, const float* ebene);
void spiegelknoten_zuweisen(int knoten, int partner);

// Records longer than ten words, and the way back.
int verfeinerungsknoten_schreiben(const int* werte);
void interne_knoten_konfigurieren();

}  // namespace korvex
