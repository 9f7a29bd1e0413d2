// The direct equation solver of the run: K = L D L' for the global matrix, kept until K changes.
//
//   speicherbedarf_ldlt_zerlegung();     // once, when the matrix graph stands: creates Amat, bvek and the pivots
//   ...                                  // assembly into Amat, right-hand side into bvek, fixation words of the nodes
//   ldlt_zerlegung(Amat_lesen());
//   ldlt_einsetzen(1, bvek_lesen());     // the right-hand side becomes the solution
//
// A fixed degree of freedom has a unit row: its value passes through unchanged. A pivot below 1e-12 becomes 1e-12 and its
// unknown stays undivided. The matrix is as before when it is done, whatever the size of the system: what exceeds
// the memory budget is the factor, and only the factor goes to a scratch file, which no end of the program leaves behind.
#pragma once

#include <vector>

#include "solver/gesamtmatrix.h"
#include "solver/zerlegung.h"

namespace korvex {

// Budget: slot 23 in gigabytes, or what the machine has free. Slot 108 stays 0: no matrix is ever kept in files.
void speicherbedarf_ldlt_zerlegung();

// The run has iterated so far, as the program chose: from now on this solver takes its place. false after an error.
bool auf_ldlt_wechseln();

void ldlt_zerlegung(double* matrix);
void ldlt_nichts_bereithalten();                 // no other factorisation follows soon: the memory kept for it becomes free
void ldlt_einsetzen(int anzahl, double* werte);  // right-hand sides N apart, each from entry 1 on

// A structure that can still move has a direction without stiffness: of one pivot only rounding is left, less than `grenze` of
// its diagonal. This one, after the matrix was factorised.
struct Schwachstelle {
  int knoten = 0, freiheitsgrad = 0;  // both from 1; 0 = there is none
};
Schwachstelle schwachstelle_suchen(const double* matrix, double grenze = 1e-12);

// The same for right-hand sides that are 0 but at these nodes, where alone the solution is asked for. Marks by node from 1.
void ldlt_knoten_waehlen(const std::vector<char>& knoten);
void ldlt_einsetzen_an_gewaehlten(int anzahl, double* werte);

// How these forces move each other's places, see wege_bestimmen in solver/zerlegung.h. The groups belong to the matrix as it is.
void ldlt_wege_bestimmen(const std::vector<Einzelkraft>& kraefte, std::vector<Kraftgruppe>& gruppen, double* wege,
                         std::size_t schritt);

const Matrixzerlegung& ldlt_faktor();  // what it costs, and whether it is in memory

// The part of the other processes (solver/helfer.h): each has the factor of its own subtrees.
Gesamtmatrix& ldlt_matrix();
std::vector<char> ldlt_knoten(int prozess);  // whose rows a process needs
void ldlt_planen(Gesamtmatrix gesamt);
void ldlt_zerlegen_helfen();
void ldlt_einsetzen_helfen();

int berechnungsdateien_loeschen();  // frees factors and scratch file at the end of an analysis

}  // namespace korvex
