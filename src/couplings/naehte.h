// Joints: equations of which any node may be the one that follows. They come behind all couplings that name theirs for good.
//
//   u1 - 0.7 u2 - 0.3 u3 = 0        u1 is held, or hangs on a spider: u2 follows
//
//   Naehte naehte = naehte_beginnen();           // knows the supports, and the couplings that are there
//   equation_zu_kopplung_umwandeln(i);           // writes its coupling as if all were free
//   einbauen(naehte, "*EQUATION");               // puts what is new in order
//   naht_einbauen(naehte, mpc, false);           // the tie of one node
//   offene_nahtstellen_melden(naehte);
//
// Supports, spiders, corners and rings need no rules of their own: where nothing is free, others hold the joint already.
//
//   A tied node                                   Its equation
//     is free                                     it follows
//     is not, but lies on a node that is free     that one follows
//     neither, and others don't say the same yet  glue, the stronger the more is new in it (couplings/klebschicht.h)
//     neither, and others do                      is dropped
//
// Under NONLINEAR STRAIN glue takes all ways of its node together, or all rotations.
#pragma once

#include <string>
#include <vector>

#include "couplings/nahtstand.h"

namespace korvex {

Naehte naehte_beginnen();

// In a plane of symmetry across an axis of the model nothing turns about the other two, also where supports leave the spin of a
// sheet to itself. Wants the normals of shells.
void schnitte_halten(Naehte& naehte);

// Each new coupling of the store, in turn. The result has its index from then on, 0 = others hold the joint there. `genau`: to
// the last digit, as an equation is meant. Shapes of unlike meshes agree less well.
std::vector<int> einbauen(Naehte& naehte, const std::string& name, bool genau = true);

// `geht_mit`: the node turns far with the face (couplings/mittelbewegung.h), if nothing else holds or leads it.
void naht_einbauen(Naehte& naehte, int mpc, bool geht_mit);

void offene_nahtstellen_melden(const Naehte& naehte);

}  // namespace korvex
