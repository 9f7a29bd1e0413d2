// What belongs together in the work store of the imports: neighbours, plane faces, connected parts, and which way is out.
//
//   viewer_stldatei_elemente_nachbarelement_bestimmen();
//   stlelemente_ausrichten();                                // where a file may hold facets that are turned over
//   viewer_stldatei_elemente_ebene_flaechen(EBENE_FLAECHEN); // a cube of twelve triangles: groups 1 to 6
//   viewer_stldatei_elemente_ebene_flaechen(TEILE);          // the same cube: group 1
#pragma once

#include <vector>

#include "model/vektor.h"

namespace korvex {

// Across an edge with two elements each is the other's neighbour. Where more sheets meet, each has the one beyond its own
// material as neighbour, so that bodies which touch along an edge stay apart:
//
//      \  1  /            1 and 2 bound one body, 3 and 4 the other.
//     --- o ---
//      /     \            An edge with one element, or with three, has no neighbours.
void viewer_stldatei_elemente_nachbarelement_bestimmen();

// Drops elements that lie back to back: whose neighbours are all one and the same. They are what is left of fine tips, and no
// part of their own.
void stlblaetter_loeschen();

// Gives every element a new group: faces that bend by less than 8 degrees from their first element, or connected parts.
enum Stlgruppierung { TEILE = 0, EBENE_FLAECHEN = 1 };
void viewer_stldatei_elemente_ebene_flaechen(Stlgruppierung art);

// Turns elements over until neighbours agree and closed parts show their outside, cavities towards the cavity.
void stlelemente_ausrichten();

// Gives each chamber of a body that walls divide a closed surface of its own: a wall is there twice then, and all faces show
// away from their chamber. Neighbours are to be determined anew. Returns the former number of each element, from 1.
//
//   +---+---+       +---+ +---+
//   |   |   |  ->   |   | |   |       What has only one element at an edge stays as it is.
//   +---+---+       +---+ +---+
std::vector<int> stlkammern_trennen();

// Gives closed bodies that touch nodes of their own, each with its cavities: else they would hang together by their corners.
// Open sheets that meet stay one. The store must be grouped by TEILE and have neighbours.
void stlkoerper_trennen();

// The parts of the store, which must be grouped by TEILE and have neighbours. Entry 0 is unused.
struct Stlteil {
  int elemente = 0;
  int offene_kanten = 0;
  double volumen = 0;
  int umgebendes = 0;  // the smallest closed part around it, of more volume and the same component; 0 = none
};
std::vector<Stlteil> stlteile_bestimmen();
bool ist_hohlraum(const std::vector<Stlteil>& teile, int teil);  // a shell in a cavity is a body of its own again

// How often closed elements go around a point: 0 outside, 1 or -1 inside.
double stlumlaeufe(const std::vector<int>& elemente, const Vektor& punkt);

}  // namespace korvex
