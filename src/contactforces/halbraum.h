// How bodies in contact give way to each other, as far as it is known without another solve. At a distance r a body gives way by
// 1 / r, as a half space does, whatever it is made of: H. Each solve C p = q adds what is special about these bodies:
//
//   B = s H   at first,   then   B := B - b b' / (p' b) + q q' / (p' q)   with   b = B p,   so that   B p = q
//
//   Halbraum h{.ort = ..., .weite = ...};
//   geschlossene_zerlegen(h, zu);                                 // marks by place
//   const std::vector<double> kraft = kraefte_schaetzen(h, luft);   // that would open the closed places by these gaps
//   lernen(h, {{kraft, oeffnung}});                               // what it did in truth, at all places
#pragma once

#include <vector>

#include "contactforces/fuge.h"
#include "model/vektor.h"

namespace korvex {

struct Halbraum {
  std::vector<Vektor> ort;
  std::vector<double> weite;                                 // that the force of a place is spread over
  std::vector<char> starr = {};                              // places that no force opens
  double anteil = 0;                                         // s; 0: nothing has been solved yet
  std::vector<std::vector<double>> weniger = {}, mehr = {};  // b and q, already divided by the roots
  std::vector<std::size_t> stellen = {};                     // that are closed
  std::vector<double> faktor = {};                           // of B for these; empty: there are too many of them
};

void geschlossene_zerlegen(Halbraum& h, const std::vector<char>& zu);
std::vector<double> kraefte_schaetzen(const Halbraum& h, const std::vector<double>& luft);  // the gaps, without a factor
void lernen(Halbraum& h, const std::vector<Kontaktantwort>& antworten);

}  // namespace korvex
