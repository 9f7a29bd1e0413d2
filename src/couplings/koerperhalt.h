// Which bodies their supports and couplings leave free, and how they can be held.
//
//   ▼ ▼ ▼ ▼
//   ███████   not held: only the contact carries it
//   ███████   held
//   ▲▲▲▲▲▲▲
//
// Whatever holds a body, or could, is a row of what the six rigid motions do there. As many rows as a body has motions hold it,
// if each of them holds something that those before it leave free:
//
//   const std::vector<Haltezeile> lager = halt_waehlen(supports);          // six of them: all is held
//   for (const Haltezeile& z : halt_waehlen(free_ones, lager)) ...          // one for each motion that is left
#pragma once

#include <array>
#include <cmath>
#include <numeric>
#include <vector>

#include "model/vektor.h"

namespace korvex {

constexpr std::size_t starre_bewegungen = 6;  // translations along x, y, z and rotations about them

struct Bewegungshalt {
  int knoten, komponente;  // from 0
};

struct Haltezeile {
  std::array<double, starre_bewegungen> weg{};  // lengths as parts of the body's size
  Bewegungshalt halt{};

  double hebel() const { return std::sqrt(std::inner_product(weg.begin(), weg.end(), weg.begin(), 0.)); }
};

// Each time the row that holds most, with what is left of it beside those before: its lever. A shorter one than `zu_kurz` holds
// nothing. `davor`: what an earlier call has chosen.
std::vector<Haltezeile> halt_waehlen(std::vector<Haltezeile> zeilen, const std::vector<Haltezeile>& davor = {},
                                     double zu_kurz = 1e-5);

std::vector<char> knoten_ohne_halt();  // by node: 1 = its body can move as a whole

// A part that may move without any force, and supports that would hold it: as many as it has such motions, so that they carry
// nothing unless the load drives the part.
struct LosesTeil {
  std::vector<int> knoten;
  Kasten kasten;
  double groesse = 0;     // its diagonal, of a single node hardly anything
  double unschaerfe = 0;  // levers that are shorter may come from rounded coordinates, as a part of the size
  Vektor achse{};         // of a row of beams that can spin about itself, of length 1; 0 where the part moves as a whole
  std::vector<Haltezeile> halte;
  double last = 0;                // the largest so far
  std::vector<LosesTeil> danach;  // what is still loose when a pull has made it stiff: the member that swings also spins
};

// What forces, by degree of freedom, ask of the holds if nothing but these stops the part. A moment counts as a force as far away
// as the part is large.
std::vector<double> haltkraefte_bestimmen(const LosesTeil& teil, const std::vector<double>& kraefte);

// Without parts that a contact may hold. Asked when the system is assembled.
std::vector<LosesTeil> lose_bewegungen();

// All elements are solids that hang together by faces or by joints as good as these, beside point masses and struts between
// them: nothing is a hinge.
bool ist_ein_koerper();

bool haengt_zusammen();  // by elements and couplings: no part only touches the others

}  // namespace korvex
