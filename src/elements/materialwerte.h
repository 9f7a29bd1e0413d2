// Material values at a temperature.
//
// A table is {words that follow, kind, rows}; the last value of a row is its temperature. Below the first and above the
// last row that row holds, between two rows the values are linear:
//
//   rows (7.8, 0) (7.0, 100):   -10 -> 7.8   50 -> 7.4   150 -> 7.0
#pragma once

namespace korvex {

// The temperature of a row, from 0. One that names none holds at 0, where a part has no thermal strain. If it begins the table
// and the next one isn't warmer than that, it holds below all others.
//
//   rows (7.8) (7.0, 100):   7.8 at 0      (7.8) (7.0, -50):   7.8 below -50
double zeilentemperatur(const int* tabelle, int breite, int zeile);

// The row that holds at a temperature; `breite` counts its values with the temperature, which is not written.
void materialzeile_bestimmen(const int* tabelle, int breite, double temperatur, double* werte);
inline int materialzeilen(const int* tabelle, int breite) { return (tabelle[0] - 1) / breite; }

// Kinds of the elastic table, and the words of their rows.
enum Elastizitaet { ISOTROP = 1, LAMINA = 2, INGENIEURKONSTANTEN = 3, NEO_HOOKE = 11 };
constexpr int elastizitaetsbreite(int art) { return art == LAMINA ? 7 : art == INGENIEURKONSTANTEN ? 10 : 3; }
int elastizitaet_bestimmen(int material);  // the kind, 0 = the material has no such table
bool elastizitaet_haengt_an_temperatur(int material);
inline bool hyperelastisch(int material) { return elastizitaet_bestimmen(material) == NEO_HOOKE; }

// Whether a body with such constants resists every strain: nu12 has to stay below sqrt(E1 / E2), and all three together below
// what makes `orthotrope_reserve` negative. w: E1, E2, E3, nu12, nu13, nu23.
bool querkontraktion_moeglich(float nu, float e1, float e2);
float orthotrope_reserve(const float* w);

// Laws that are told by two constants, from the first row of the table. Other laws get those that come nearest: what holds along
// the first axis, or at small strains. `genau`: both numbers say all. Without a table they are 0.
struct Isotroper_ersatz {
  double e, nu;
  bool genau;
};
Isotroper_ersatz isotroper_ersatz(int material);

void strukturdichte(int material, double temperatur, double* dichte);        // 0 without a density
int ausdehnung_bestimmen(int material, double temperatur, double* dehnung);  // thermal strains along the material's axes

// How a material hardens; 0 = it does not yield. The table shares its place with the viscosity of fluids.
enum Verfestigung { ISOTROPE_VERFESTIGUNG = 1, KINEMATISCHE_VERFESTIGUNG = 2 };
int plastisch(int material);

// Its stress is proportional to its strain: the matrix of a part of such materials doesn't change with its displacements.
inline bool lineares_material(int material) { return !hyperelastisch(material) && !plastisch(material); }

// Temperature at a point of an element; 0 when the model has no temperatures.
double stuetzstellentemperatur(int dimension, const int* knoten, double xi, double eta, double zeta);

// Topology optimisation: a point of density s keeps the share s + (1 - s) / 100 of its material matrix, which is 5 x 5 for
// dimension 2, else 6 x 6. Which properties are optimised is looked up once, before an assembly.
void optimierte_properties_bestimmen();
bool radius_wird_optimiert(int property);  // of beams
void materialmatrix_bei_topologie_optimierung(int dimension, int element, const int* knoten, double xi, double eta, double zeta,
                                              double* matrix);

}  // namespace korvex
