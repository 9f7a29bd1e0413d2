// Von Mises plasticity at a point of an element, with isotropic or kinematic hardening.
//
// N strains and stresses: 1 along a bar; 5 in a shell, xx, yy, xy, xz, yz, with no stress across it; 6 in a solid, xx, yy,
// zz, xy, xz, yz. Shear strains are engineering strains.
//
//   const Plastizitaetsfeld feld = plastizitaetsfeld_bestimmen(element);     // once per element, from any thread
//   double D[36], spannung[6];                                                // D: elastic, at this temperature
//   plastische_spannung<6>(material, temperatur, dehnung, feld.punkt(i), D, spannung);
//
// Where the point yields, D becomes the tangent d stress / d strain. Every iteration of a time step starts from the state at
// the end of the step before, so that a strain that one of them passes through leaves nothing behind.
#pragma once

namespace korvex {

constexpr int schalenstabilisierung = 24, solidstabilisierung = 48;

// A state is the accumulated plastic strain, the plastic strains and, with kinematic hardening, the back stresses. A bar has
// one of each; shells and solids have six, in the order of the solid.
struct Plastizitaetspunkt {
  const float* vorher;  // at the start of the time step; null: the point is elastic
  float* jetzt;
};

// The states of an element: layer by layer, point by point, each from the bottom of its layer upwards.
struct Plastizitaetsfeld {
  float* erster;  // null: the element has no states
  const float* vorher;
  int breite, schichten, punkte, dickenpunkte;

  Plastizitaetspunkt punkt(int punkt, int schicht = 0, int dickenpunkt = 0) const {  // all from 0
    const int stelle = breite * ((schicht * punkte + punkt) * dickenpunkte + dickenpunkt);
    return erster ? Plastizitaetspunkt{vorher + stelle, erster + stelle} : Plastizitaetspunkt{};
  }
  // Behind them, in an element with one point, what its stabilisation remembers: so many values, by its section.
  Plastizitaetspunkt stabilisierung() const { return punkt(0, schichten); }
};
Plastizitaetsfeld plastizitaetsfeld_bestimmen(int element);

// f -= force of the stabilisation K, n x n, that a shell with one point needs. Where it can yield, K follows the tangent, and
// the force grows by K du from the start of the step: K u would jump between loading and unloading.
void stabilisierungskraft_eintragen(const Plastizitaetsfeld& feld, int n, const double* K, const double* u, double* f);

// Place of strain i of N among those of a state.
template <int N>
constexpr int plastische_stelle(int i) {
  return N == 5 && i > 1 ? i + 1 : i;
}

// Before every assembly, alone: gives the elements of plastic materials their states, all zero, when there are none yet, and
// notes them when a time step begins.
void plastizitaet_vorbereiten();

// dehnung: the strain without its thermal part. A material without a yield curve is elastic. Returns by how much the stress
// would be beyond the yield stress if the point did not give way, 0 where it is elastic.
template <int N>
double plastische_spannung(int material, double temperatur, const double* dehnung, const Plastizitaetspunkt& punkt,
                           double* materialmatrix, double* spannung);

// Where a material yields that has yielded so far already, and by how much the stress grows with the plastic strain.
struct Fliessgrenze {
  double spannung, steigung;
};
Fliessgrenze fliessgrenze_bestimmen(int material, double temperatur, double plastische_dehnung);

// Equivalent stress of six values, by the stress at which a material begins to yield.
double fliessanteil(int material, double temperatur, const double* spannung);

// Largest plastic strain that the yield curve of a material tells of. Infinite where its end says nothing wrong: behind it the
// last line goes on, and only a rising one makes a part stronger than the curve has shown.
double fliesskurvenende(int material);

bool plastisch_verformt();  // in any state of the last assembly

// After a run: a warning for each material that has flowed beyond the end of its curve.
void ueberdehnung_melden();

}  // namespace korvex
