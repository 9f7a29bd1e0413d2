// Weights of the nodes that carry a point.
//
//   int rbe3[] = {MPC_RBE3, 7, 0, 0, 8, k, minus_eins, a, 0, b, 0, c, 0};   // as for mpc_schreiben
//   mpc_gewichtung(GEWICHT_INTERPOLIERT, rbe3);   // a, b and c get the weights of the place of k in their triangle
//
//   Formpunkte seite = elementseite_lesen(element, 3);
//   float gewichte[groesste_seite];
//   formpunkt_setzen(seite, 0, k);
//   formgewichte_bestimmen(seite, gewichte);      // sum 1; the nodes weighted with them meet the point below k
#pragma once

#include "model/vektor.h"

namespace korvex {

enum Gewichtung {
  GEWICHT_EINS = 1,      // 1.0 each
  GEWICHT_INTERPOLIERT,  // between the first one to four nodes; by distance where these span nothing
  GEWICHT_ABSTAND        // the nearer the heavier
};
void mpc_gewichtung(int modus, int* satz);  // other modes change nothing

// Two to four corners from entry 1, and in entry 0 the point that is looked at: the arrays of the mpcwerte functions. A
// quadratic face has the middles of its edges behind them: that between corners 1 and 2 first.
constexpr int groesste_seite = 8;
struct Formpunkte {
  int ecken = 0, mitten = 0;
  int knoten[groesste_seite + 1] = {};
  float x[groesste_seite + 1] = {}, y[groesste_seite + 1] = {}, z[groesste_seite + 1] = {};

  int anzahl() const { return ecken + mitten; }
  Vektor punkt(int i) const { return {x[i], y[i], z[i]}; }
};
void formpunkt_setzen(Formpunkte& form, int i, int knoten);
Formpunkte elementseite_lesen(int element, int seite);  // a shell is its own side, whatever the number

// Local coordinates as mpcwerte_berechnen gives them, but such that the weights there lead back to the point in any face,
// and not in flat parallelograms alone. Returns the distance from the corners' face.
float formkoordinaten_bestimmen(const Formpunkte& form, float* lokal);

// Whether they lie on a face with so many corners, or beside it by no more than this part of it.
bool ueber_der_seite(int ecken, const float* lokal, float rand = 0.01f);

// Weights at local coordinates. Beside the face its edges go on as bent as they are, from a tenth of it on straight.
void formgewichte_berechnen(const Formpunkte& form, const float* lokal, float* gewichte);

// The weights of the nearest point inside; false when the corners span nothing.
bool formgewichte_bestimmen(const Formpunkte& form, float* gewichte);

}  // namespace korvex
