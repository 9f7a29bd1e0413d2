// Bodies whose closed places are glued by stiff springs D: one solve of them tells nearly how hard each place presses.
//
//   ▒▒▒▒▒▒▒▒▒▒▒
//   ⌇  ⌇  ⌇  ⌇     inv(C + inv(D))  =  D - D N' inv(K + N D N') N D        with   C = N' inv(K) N
//   ▓▓▓▓▓▓▓▓▓▓▓    N: what a force at each of them does to the solver's unknowns
//
//   Verklebt v{.matrix = ..., .kraefte = ..., .starr = ..., .eigene = ..., .speicher = ..., .schritte_ohne = ...};
//   geschlossene_zerlegen(v, zu);                                   // marks by place
//   const std::vector<double> kraft = kraefte_schaetzen(v, luft);   // that would open the closed ones by about these gaps
#pragma once

#include <cstddef>
#include <vector>

#include "solver/zerlegung.h"

namespace korvex {

struct Verklebt {
  Blockmatrix matrix;                // K
  std::vector<Einzelkraft> kraefte;  // N, by place
  std::vector<char> starr;           // places that no force opens
  std::vector<double> eigene;        // what each gives way by where nothing else does
  long long speicher;                // bytes that a factor may take; a larger one goes to a scratch file
  int schritte_ohne;                 // that come before anything is glued: often they are enough

  double genau = 0;                        // gaps that may stay
  std::vector<char> zu = {};               // those that are closed
  double rest = 0;                         // of their gaps, at the step before
  std::vector<std::size_t> geklebte = {};  // and those that are glued: they may lag behind a little
  std::vector<double> pivots = {};
  Matrixzerlegung zerlegung = {};
};

// To glue bodies costs as much as so many steps, of which each solves with this factor of K. Who has needed as many may need as
// many again.
int schritte_statt_kleber(const Matrixzerlegung& faktor);

bool geschlossene_zerlegen(Verklebt& v, const std::vector<char>& zu);  // true: from now on it estimates otherwise
std::vector<double> kraefte_schaetzen(Verklebt& v, const std::vector<double>& luft);

}  // namespace korvex
