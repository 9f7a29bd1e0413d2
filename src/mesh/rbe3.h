// Distributing couplings (RBE3): the reference node moves as its nodes do on the average, and hands its load on to them.
//
//        F|                 c = centre of the nodes by weight, d = x - c, e = x(r) - c, lever l = w d
//         r                 r moves with the mean translation and the mean rotation about c:
//        . .                  theta = inv(M) sum l x u    with M = sum l d - d l'
//       1---2               u(r) = sum w u + theta x e
//
// Where the mesh gives the weights, it gives the levers, too: a moment acts linearly on the face then (mesh/flaechengewichte.h).
//
//   rbe3_zu_kopplungen_umwandeln(1, mpc);   // one coupling for each degree of freedom of r that the constraint names
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "model/topologie.h"
#include "model/vektor.h"

namespace korvex {

// The constraints of *TIE are called so. Their weights are those of a place in a face, in a quadratic one also below 0.
constexpr std::string_view nahtname = "RBE3_TIE_";
constexpr std::string_view netzrandname = "RBE3_TIE_NETZRAND_";  // of one mesh, see mesh/netzrand.h
bool ist_naht(int mpc);
// Of the joint to which it belongs: "FLANSCH" for "RBE3_TIE_FLANSCH_17", "" for "RBE3_TIE_17" from the window.
std::string nahtname_lesen(int mpc);

// A tied node has the weights of its place in a face: nothing at far nodes, less than that in curved faces. They tell where it
// moves. How it turns all nodes of the face tell, the near ones most.
std::vector<double> drehgewichte_einer_naht(std::vector<double> gewichte);

// About the normal that all its shells share a node spins as it likes. On a round sheet that isn't the normal of the face, and
// what is left of the spin would give way in the joint. At a fold nothing spins, and who only writes a file has no normals: there
// it is `sonst`.
Vektor spinachse(int knoten, const Vektor& sonst = {});

// Mode 1: nodes have their degrees of freedom (a batch run). Mode 0: the mark of a node is their number, 0 = not there.
// The weights of the constraint are left divided by their sum. Only what both it and `verlangte` name is coupled. Who turns many
// distributing couplings into equations hands on the table of elements.
void rbe3_zu_kopplungen_umwandeln(int modus, int mpc, int verlangte = 63, const Knotenelemente* netz = nullptr);
inline void rbe3_zu_kopplungen_umwandeln(int modus, int mpc, const Knotenelemente& netz) {
  rbe3_zu_kopplungen_umwandeln(modus, mpc, 63, &netz);
}

// For mode 0: 6 in beams and shells and where there is no element, 3 in other elements.
void freiheitsgrade_markieren();

}  // namespace korvex
