// One element of an incompressible flow, in units of the run: velocities over the characteristic velocity U, lengths over L,
// pressures over rho U^2, times over L / U.
//
//   each node:  u  v  w  p  [k  omega]  [surface]        stroemungsfreiheitsgrade(typ) of them
//
//   du/dt + a grad u - nu lap u + cp grad p + f = 0      cp: characteristic density over that of the fluid
//   div u = 0
//
// a is the velocity as the element sees it: without that of the mesh, which may follow a structure. In a region that turns with W
// it is u - W x r, and f = W x u; a porous one has f = R u.
//
// Linear functions for velocities and pressure alike need help: along the stream, and against pressures that change from node
// to node. It acts on the part of a grad u and grad p that is rougher than the mesh can hold, which is what remains when their
// means at the nodes are taken away. So a flow that the mesh can represent is computed exactly:
//
//   tau (a grad N) (a grad u - mean),   tau grad N (cp grad p + R u - mean)
//
// At the edge of a porous body the gradient of the pressure jumps, by what its pores hold back: together they don't.
//
// How the equations are solved together is told in flow/stroemungsloesung.h.
#pragma once

#include <array>
#include <string_view>

#include "elements/turbulenz.h"
#include "model/einstellungen.h"
#include "model/topologie.h"
#include "model/vektor.h"

namespace korvex {

constexpr int stroemungsknoten = 10;                                  // of an element, at most
enum Stroemungsgroesse { DRUCK = 3, WIRBELENERGIE, WIRBELFREQUENZ };  // behind the three velocities

// Degrees of freedom per node that an element type has in a flow; 0 = it cannot carry one.
int stroemungsfreiheitsgrade(int typ);

// A wall that conducts heat is none, though its nodes may belong to the flow as well.
bool stroemungselement(int element);

inline int oberflaechengroesse() { return 4 + turbulenz(); }  // the place of the distance to a free surface

// A tetrahedron with nodes on its edges is a flow of eight small ones: where the functions are linear the pressure stays calm.
inline constexpr std::array<int, 4> teiltetraeder[] = {{0, 4, 6, 7}, {4, 1, 5, 8}, {6, 5, 2, 9}, {7, 8, 9, 3},
                                                       {6, 8, 4, 5}, {6, 8, 5, 9}, {6, 8, 9, 7}, {6, 8, 7, 4}};

// Of a fluid at rest the weight and the pressure cancel each other out. A float would leave a force that moves thin fluids: the
// rest of its digits stands in the run's state.
double stroemungsdruck(int knoten);
void stroemungsdruck_erhoehen(int knoten, double zuwachs);

// None of it lies below a free surface, as that was when the time step began: so the iterations agree on what is fluid.
bool stroemungselement_leer(int element);
bool stroemungsteil_leer(const int* elementknoten, const std::array<int, 4>& ecken);  // of one small tetrahedron

struct Stroemungspunkt {
  const double* n;              // shape functions
  Vektor dn[stroemungsknoten];  // their gradients; on a surface they lie in it
  double dv;
  Vektor schub;  // how far a pressure gets the fluid here in the time of an iteration: nodes that are held don't yield
};

struct Stroemungselement {
  int element, typ, anzahl, punktzahl;
  const int* knoten;
  Stroemungspunkt punkte[32];
  Vektor u[stroemungsknoten], a[stroemungsknoten];
  Vektor normale;  // of a face in space, in which everything happens; else 0
  double p[stroemungsknoten];

  double viskositaet, druckfaktor;  // nu with that of turbulence, cp
  Vektor drehung, schwere;          // W, acceleration
  double widerstand[6];             // R: xx, yy, zz, xy, xz, yz
  Turbulenz turbulenz;
  double traegheit;  // 1 / time step; 0 in a static run
  double tau;        // time in which the stream, or diffusion, crosses the element
  double glaettung;  // time over which rough pressures are smoothed: tau, or what CONTINUITY REINFORCEMENT asks for
  double gamma;      // resistance against volume that comes or goes
  double schritt;    // of the iteration: the time step, or in a static run what suits the element
  double anschub;    // how far the pressure gets the fluid in this time, also through a porous body
};

// The error of a structure that its water throws about.
inline constexpr std::string_view kopplung_laeuft_auseinander =
    " Die Kopplung von Stroemung und Struktur laeuft auseinander. Bei gleicher\n"
    " Dichte hilft RELAXATION DISPLACEMENT=0.2, bei fuenffacher Dichte des Fluids\n"
    " 0.05 mit ITERATION=300, an einer duennen Platte 0.02. Wo das nicht reicht, hilft\n"
    " ARTIFICAL COMPRESSIBILITY=0.1 mit ITERATION=400";

// False, with the element reported, when its shape is degenerate.
bool stroemungselement_lesen(int element, Stroemungselement* e);

Vektor porenwiderstand(const Stroemungselement& e, const Vektor& u);  // R u
double porendurchlass(const Stroemungselement& e);  // what is left of a push after one iteration: 1 in free fluid

// Small tetrahedra above a free surface are no fluid, though others of the element are.
void trockene_teile_weglassen(Stroemungselement& e);

// What the flow is at a point of the element.
struct Punktstroemung {
  Vektor u{}, strom{}, druck{}, gradient[3] = {};  // u, a, cp grad p, and grad u by row
  Vektor konvektion() const {
    return {punktprodukt(strom, gradient[0]), punktprodukt(strom, gradient[1]), punktprodukt(strom, gradient[2])};
  }
  double divergenz() const { return gradient[0].x + gradient[1].y + gradient[2].z; }
};
Punktstroemung punktstroemung_bestimmen(const Stroemungselement& e, const Stroemungspunkt& p);

// Dense and row-major, n x n with n = nodes x stroemungsfreiheitsgrade; the system of the increments is (K + S) du = f. S is
// skew: what the stream carries. The row of the pressure has no f: continuity depends on what the velocities become.
void fluid_matrix_und_vektor_erzeugen(int element, double* matrix, double* schief, double* vektor);

}  // namespace korvex
