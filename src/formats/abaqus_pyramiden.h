// The solver knows no pyramids: a batch run stores tetrahedra in place of each, one behind the other.
//
//      D-----C        Towards a neighbour there are four. Their new node M in the middle of the base moves as the face of the
//      | \ / |        neighbour does there, which has no such node. Quadratic pyramids also get the middles of the edges from M
//      |  M  |        to the corners, and to the tip. With the right weights the pyramid pulls at the nodes of the face as evenly
//      | / \ |        as the neighbour does. Otherwise a bar under pull would show 331 MPa for 210.
//      A-----B
//
//      D-----C        On the surface there are two. Whoever names the nodes of the base, as sets, contacts and couplings
//      |    /|        do, finds both triangles by their corners. Quadratic ones keep M between A and C, so that the face
//      |  M  |        moves as one of eight nodes.
//      |/    |
//      A-----B
#pragma once

#include <vector>

#include "formats/abaqus_elemente.h"

namespace korvex {

void pyramiden_vergessen();                       // those of the last deck
void pyramide_merken(const int* satz, int code);  // {type, number, property, n, nodes}, and the mark of its parts
void pyramiden_zerlegen();                        // when all elements are known. The first part has the number of the pyramid
void pyramiden_binden();                          // the last step of the reader: the new nodes follow those of the base

// Faces that no element has any more: corners, and in quadratic ones the middles of their edges from that of A B on.
std::vector<std::vector<int>> innere_pyramidenboeden();

// What the results of a run have more than the model in the window, where pyramids are whole: at most.
struct Pyramidenzuwachs {
  int knoten = 0, elemente = 0;
};
Pyramidenzuwachs pyramidenzuwachs();

int erster_pyramidenteil(int element);                              // 0: the element is none
int naechster_pyramidenteil(int element);                           // 0 behind the last one, and for any other element
std::vector<Elementflaeche> pyramidenseite(int erster, int seite);  // none of another part

}  // namespace korvex
