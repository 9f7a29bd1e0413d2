// The solver knows no pyramids: a batch run stores four tetrahedra in place of each, one behind the other.
//
//      D-----C        The new node M in the middle of the base moves as the face of the neighbour does there, which has no
//      | \ / |        such node. Quadratic pyramids also get the middles of the edges from M to the corners, and to the tip.
//      |  M  |
//      | / \ |        With the right weights the pyramid pulls at the nodes of the face as evenly as the neighbour does.
//      A-----B        Otherwise a bar under pull would show 331 MPa for 210.
#pragma once

#include <vector>

#include "formats/abaqus_elemente.h"

namespace korvex {

void pyramiden_vergessen();                         // those of the last deck
void pyramide_zerlegen(const int* satz, int code);  // {type, number, property, n, nodes}, and the mark of its parts
void pyramidenteile_nummerieren();                  // the first part has the number of the pyramid, the others get new ones
void pyramiden_binden();                            // the last step of the reader: the new nodes follow those of the base

// What the results of a run have more than the model in the window, where pyramids are whole.
struct Pyramidenzuwachs {
  int knoten = 0, elemente = 0;
};
Pyramidenzuwachs pyramidenzuwachs();

int erster_pyramidenteil(int element);                              // 0: the element is none
int naechster_pyramidenteil(int element);                           // 0 behind the last one, and for any other element
std::vector<Elementflaeche> pyramidenseite(int erster, int seite);  // none of another part

}  // namespace korvex
