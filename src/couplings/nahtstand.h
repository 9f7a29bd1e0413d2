// What is known of all joints while they are put in order: couplings/naehte.h.
#pragma once

#include <map>
#include <string>
#include <unordered_map>
#include <vector>

namespace korvex {

// What a degree of freedom (node x 10 + component) has in an expression. What cancels leaves a small rest, which stays: without
// it a joint would no longer hand on the whole force.
struct Nahtterm {
  int stelle;
  double faktor;
  double teile;     // the sum of what came together, without signs
  int anzahl;       // and how many there were
  double herkunft;  // like `teile`, through all expressions that led here: a small part of it is rounding
};

struct Nahtausdruck {
  std::vector<Nahtterm> terme;
  bool in_arbeit = false;
};

struct Nahtvorgabe {
  int amplitude;
  double wert;
};

struct Naehte {
  int bekannte = 0;                                  // so many couplings are in order
  std::vector<int> kopplung;                         // by degree of freedom: who gives it, 0 = it is free, or held
  std::vector<char> fuehrt;                          // by degree of freedom: a coupling has it as a term
  std::vector<int> gehalten;                         // by node, as bits
  std::unordered_map<int, Nahtvorgabe> vorgaben;     // those that aren't 0
  std::unordered_map<int, Nahtausdruck> ausdruecke;  // of dependent ones, as far as they were asked for
  std::map<std::string, std::vector<int>> offene;    // by joint: nodes whose prescribed values contradict it
  int starres_lager = 0;                             // a node whose cylindrical support can't go round: a joint has taken it in
};

}  // namespace korvex
