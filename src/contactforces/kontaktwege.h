// How places move each other: C, how far a force of 1 at one opens another one. The solver tells that for many of them at once
// (solver/ldlt.h).
//
//   Kontaktwege w;                                       // for these places and this matrix
//   if (!stellen_dazunehmen(w, {3, 17, 20}, nachgiebigkeit)) ...    // too many: contactforces/verklebt.h
//   geschlossene_zerlegen(w, zu);                        // marks in the order of w.stellen, like all that follows
//   const std::vector<double> kraft = kraefte_schaetzen(w, luft);   // that would open the closed ones by about these gaps
//   const std::vector<double> weg = oeffnung_unter_kraft(w, kraft);
#pragma once

#include <array>
#include <cstddef>
#include <vector>

#include "solver/ldlt.h"

namespace korvex {

constexpr std::size_t viele_stellen = 5000;  // C grows with their square, its factor with their cube: a solve a step is quicker
std::size_t hoechste_wegezahl();             // as memory allows

// Places are found anew in each iteration, and this is how they are recognised: condition, pair, and which of its places.
using Stellenname = std::array<int, 3>;
constexpr std::size_t keine_stelle = static_cast<std::size_t>(-1);

// Forces of 1 at places, on the solver's unknowns: dependent ones hand theirs on to whoever leads them.
std::vector<Einzelkraft> einzelkraefte_bestimmen(const std::vector<std::size_t>& stellen);

// By place: both sides hang on the same nodes, on which next to nothing of such a force is left. `nachgiebigkeit`: of these
// places, `der_unbekannten`: of the solver's unknowns, in each case where nothing else gives way.
std::vector<char> starre_bestimmen(const std::vector<Einzelkraft>& kraefte, const std::vector<double>& nachgiebigkeit,
                                   const std::vector<double>& der_unbekannten);

struct Kontaktwege {
  std::size_t hoechstens = hoechste_wegezahl();
  std::vector<std::size_t> stellen = {};  // in laufzustand.kontakt.stellen, or keine_stelle
  std::vector<Stellenname> namen = {};
  bool von_frueher = false;  // C is that of places as they were in another iteration, and only about right
  std::vector<Einzelkraft> kraefte = {};
  std::vector<Kraftgruppe> gruppen = {};
  Arbeitsvektor wege = {};                 // the lower half of C, its columns `hoechstens` apart
  std::vector<double> eigene = {};         // what each place gives way by where nothing else does
  std::vector<char> zu = {};               // those that are closed
  std::vector<std::size_t> zerlegte = {};  // and those that the factor belongs to: it may lag behind a little
  Arbeitsvektor faktor = {};

  double* spalte(std::size_t i) const { return wege.werte.get() + hoechstens * i; }
};

// `nachgiebigkeit`: of all places, where nothing else gives way. Where C has next to nothing of it both sides hang on the same
// nodes, and no force opens them: C then has nothing at all. false: there are too many.
bool stellen_dazunehmen(Kontaktwege& w, const std::vector<std::size_t>& stellen, const std::vector<double>& nachgiebigkeit);

// The places have been found anew: what belongs to whom? Who has moved too far since, or is gone, takes no part any more. false:
// C is of no use.
bool stellen_wiederfinden(Kontaktwege& w);

inline bool beweglich(const Kontaktwege& w, std::size_t i) { return w.spalte(i)[i] > 0; }

std::vector<double> oeffnung_unter_kraft(const Kontaktwege& w, const std::vector<double>& kraft);
bool geschlossene_zerlegen(Kontaktwege& w, const std::vector<char>& zu);  // true: from now on it estimates otherwise
std::vector<double> kraefte_schaetzen(const Kontaktwege& w, const std::vector<double>& luft);

}  // namespace korvex
