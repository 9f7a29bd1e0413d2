// Marks over elements that hang together: which shells to turn over, and what a pick on one of them selects with it.
#pragma once

#include <array>
#include <vector>

namespace korvex {

// By shell and edge the only other shell there, negative where both run along it the same way; 0 where there is none, or more
// than one. An edge is shared also where nodes of one shell hang on the other (mesh/netzrand.h).
using Schalennachbarn = std::vector<std::array<int, 4>>;
Schalennachbarn schalennachbarn_bestimmen(const std::vector<bool>& schalen);  // which of the elements take part

// Those that lie against the first shell of their group, which hangs together across such edges.
std::vector<bool> gewendete_schalen(const Schalennachbarn& nachbarn);

// Makes the orientation of the elements with mark GEWAEHLT consistent: those whose node order is to be reversed get
// UMDREHEN. The larger area of the whole sheet stays as it is, whether it was picked or not; of two equal ones that with the
// first shell.
constexpr int UMDREHEN = 2, BESUCHT = 4;  // mark bits
void flaechenorientierung_anpassen_elemente_markieren();

// Marks the elements of all display faces that hang together with this side of an element across edges that are not drawn, or
// those inside a closed node chain (mesh/knotenzug.h). Sides are bits (mesh/elementauswahl.h): with `seiten` the marks hold
// them. Returns the number of faces.
int elemente_ueber_flaechenwinkel_markieren(int element, int seite, bool seiten = false);
int elemente_ueber_knotenschleife_markieren(int knoten, bool seiten = false);

}  // namespace korvex
