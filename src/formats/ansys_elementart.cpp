/*
 * Turns the node list of an ANSYS element into an element record by looking things up in constant
 * tables. A number first leads to a row with its form; the form and the repeated nodes then pick a
 * pattern, which gives the element type and the order of the nodes. Missing mid-side nodes lower
 * that type to a linear one, and solids with negative volume get their nodes swapped. Face numbers
 * are resolved separately, from the corners in ANSYS order. Nothing is kept between calls.
 */
#include "formats/ansys_elementart.h"

#include <algorithm>

#include "formats/lesemeldungen.h"
#include "mesh/elementmass.h"
#include "model/property.h"
#include "model/topologie.h"

namespace korvex {

namespace {

// Each number stands here once. A row without a fifth value takes its thickness from the real
// constants.
constexpr Ansyselementart elementarten[] = {
    {43, 4, PROPERTY_SCHALE, ANSYS_VIERECK},
    {63, 4, PROPERTY_SCHALE, ANSYS_VIERECK},
    {181, 4, PROPERTY_SCHALE, ANSYS_VIERECK, DICKE_QUERSCHNITT},
    {PLANE182, 4, PROPERTY_SCHALE, ANSYS_VIERECK, DICKE_ODER_EINS},
    {93, 8, PROPERTY_SCHALE, ANSYS_VIERECK_8},
    {281, 8, PROPERTY_SCHALE, ANSYS_VIERECK_8, DICKE_QUERSCHNITT},
    {PLANE183, 8, PROPERTY_SCHALE, ANSYS_VIERECK_8, DICKE_ODER_EINS},
    {PLANE183_ROTATIONSSYMMETRISCH, 8, PROPERTY_SOLID, ANSYS_EBENE},
    {45, 8, PROPERTY_SOLID, ANSYS_HEXAEDER},
    {185, 8, PROPERTY_SOLID, ANSYS_HEXAEDER},
    {190, 8, PROPERTY_SOLID, ANSYS_HEXAEDER},
    {92, 10, PROPERTY_SOLID, ANSYS_TETRAEDER},
    {187, 10, PROPERTY_SOLID, ANSYS_TETRAEDER},
    {95, 20, PROPERTY_SOLID, ANSYS_HEXAEDER_20},
    {186, 20, PROPERTY_SOLID, ANSYS_HEXAEDER_20},
    {188, 2, PROPERTY_BALKEN, ANSYS_LINIE},
    {180, 2, PROPERTY_STAB, ANSYS_STAB},
};

enum Gleichheit { KL = 1, MN = 2, OP = 4 };  // nodes 3 and 4, 5 and 6, 7 and 8 are the same

// The first row that fits: its element type, and where the nodes stand in the list of ANSYS.
struct Knotenmuster {
  Ansysform form;
  // `gleich` holds the pairs that must coincide; further ones may. I J K K M M M M has all three
  // and would fit the wedge and the pyramid as well, so the tetrahedron has to stand before them.
  int gleich, typ;
  // Counts from 1, corners first, so that a linear element can use the beginning of the same row.
  // A plane element names its nodes again for the second face, and its corners for the edges
  // between the two.
  int folge[20];
} constexpr knotenmuster[] = {
    {ANSYS_VIERECK, KL, E_DREIECK3, {1, 2, 3}},
    {ANSYS_VIERECK, 0, E_VIERECK4, {1, 2, 3, 4}},
    {ANSYS_VIERECK_8, KL, E_DREIECK6, {1, 2, 3, 5, 6, 8}},
    {ANSYS_VIERECK_8, 0, E_VIERECK8, {1, 2, 3, 4, 5, 6, 7, 8}},
    {ANSYS_TETRAEDER, 0, E_TETRAEDER10, {1, 2, 3, 4, 5, 6, 7, 8, 9, 10}},
    {ANSYS_HEXAEDER, KL | MN, E_TETRAEDER4, {1, 2, 3, 5}},
    {ANSYS_HEXAEDER, KL | OP, E_KEIL6, {1, 2, 3, 5, 6, 7}},
    {ANSYS_HEXAEDER, MN, E_PYRAMIDE5, {1, 2, 3, 4, 5}},
    {ANSYS_HEXAEDER, 0, E_HEXAEDER8_REDUZIERT, {1, 2, 3, 4, 5, 6, 7, 8}},
    {ANSYS_HEXAEDER_20, KL | MN, E_TETRAEDER10, {1, 2, 3, 5, 9, 10, 12, 17, 18, 19}},
    {ANSYS_HEXAEDER_20, KL | OP, E_KEIL15, {1, 2, 3, 5, 6, 7, 9, 10, 12, 13, 14, 16, 17, 18, 19}},
    {ANSYS_HEXAEDER_20, MN, E_PYRAMIDE13, {1, 2, 3, 4, 5, 9, 10, 11, 12, 17, 18, 19, 20}},
    {ANSYS_HEXAEDER_20, 0, E_HEXAEDER20, {1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16, 17, 18, 19, 20}},
    {ANSYS_EBENE, KL, E_KEIL15, {1, 2, 3, 1, 2, 3, 5, 6, 8, 5, 6, 8, 1, 2, 3}},
    {ANSYS_EBENE, 0, E_HEXAEDER20, {1, 2, 3, 4, 1, 2, 3, 4, 5, 6, 7, 8, 5, 6, 7, 8, 1, 2, 3, 4}},
    {ANSYS_LINIE, 0, E_BALKEN, {1, 2}},
    {ANSYS_STAB, 0, E_STAB, {1, 2}},
};

// Reads n[2] to n[7] whatever the form, so even a beam needs a list filled up with 0. Two zeros
// count as equal, which does no harm where no row of the form asks for that pair.
const Knotenmuster& muster_bestimmen(Ansysform form, std::span<const int> n) {
  const int gleich = (n[2] == n[3] ? KL : 0) | (n[4] == n[5] ? MN : 0) | (n[6] == n[7] ? OP : 0);
  const auto passt = [=](const Knotenmuster& m) { return m.form == form && (gleich & m.gleich) == m.gleich; };
  // There is always a hit: the last row of each form asks for no equal nodes. A new form needs
  // such a row too.
  return *std::ranges::find_if(knotenmuster, passt);
}

// Node pairs that change places when an element is inside out; the quadratic one has them all.
struct Tausch {
  int ecken;
  // Places count from 1; unused pairs are 0.
  int paare[8][2];
} constexpr umstuelpungen[] = {
    {4, {{2, 3}, {5, 7}, {9, 10}}},
    {5, {{2, 4}, {6, 9}, {7, 8}, {11, 13}}},
    {6, {{1, 4}, {2, 5}, {3, 6}, {7, 10}, {8, 11}, {9, 12}}},
    {8, {{1, 5}, {2, 6}, {3, 7}, {4, 8}, {9, 13}, {10, 14}, {11, 15}, {12, 16}}},
};

void umstuelpen(int ecken, int* knotenliste) {
  const auto& tausch = *std::ranges::find(umstuelpungen, ecken, &Tausch::ecken);
  // The count in knotenliste[0] keeps a linear element to its corners: with 4 nodes only 2 and 3
  // change places, with 10 also 5 and 7, 9 and 10.
  for (const auto& [a, b] : tausch.paare)
    if (a && b <= knotenliste[0]) std::swap(knotenliste[a], knotenliste[b]);
}

bool alle_verschieden(std::span<const int> knoten) {
  for (std::size_t i = 1; i < knoten.size(); ++i)
    if (std::ranges::count(knoten.first(i), knoten[i])) return false;
  return true;
}

}  // namespace

const Ansyselementart* ansyselementart(int nummer) {
  const auto* art = std::ranges::find(elementarten, nummer, &Ansyselementart::nummer);
  return art == std::end(elementarten) ? nullptr : art;
}

// `liste` needs room for five: the count and up to four nodes. An unknown face leaves the count 0.
// Face 4 of the wedge I J K K M N O O is K K O O and comes out as {2, K, O}, an edge, so callers
// must check the count.
void ansysseite_lesen(std::span<const int> ecken, int seite, int* liste) {
  constexpr int tetraeder[4][4] = {{2, 1, 3, 3}, {1, 2, 4, 4}, {2, 3, 4, 4}, {3, 1, 4, 4}};
  constexpr int quader[6][4] = {{2, 1, 4, 3}, {1, 2, 6, 5}, {2, 3, 7, 6}, {3, 4, 8, 7}, {4, 1, 5, 8}, {5, 6, 7, 8}};
  liste[0] = 0;
  const bool ist_quader = ecken.size() == 8;
  if (seite < 1 || seite > (ist_quader ? 6 : 4)) return;
  for (const int ecke : ist_quader ? quader[seite - 1] : tetraeder[seite - 1]) {
    const int knoten = ecken[ecke - 1];
    if (std::find(liste + 1, liste + 1 + liste[0], knoten) == liste + 1 + liste[0]) liste[++liste[0]] = knoten;
  }
}

std::string_view ansys_elementknoten_anpassen(const Ansyselementart& art, std::span<const int> knoten, std::vector<int>& satz) {
  const Knotenmuster& muster = muster_bestimmen(art.form, knoten);
  const auto fehlt = [&](int platz) { return knoten[platz - 1] == 0; };
  int typ = muster.typ;
  // One missing mid-side node is enough to drop them all.
  if (std::any_of(muster.folge, muster.folge + elementgestalt(typ).knoten, fehlt)) typ = elementgestalt(typ).linear;
  if (art.form == ANSYS_EBENE) typ = elementgestalt(typ).grundtyp;  // which is drawn as the one face that it is
  const Elementgestalt& gestalt = elementgestalt(typ);
  // Now only nodes that the final type needs are checked; `satz` is still untouched here.
  if (std::any_of(muster.folge, muster.folge + gestalt.knoten, fehlt)) return ohne_knoten;

  satz.assign({typ, 0, 0, gestalt.knoten});
  for (int i = 0; i < gestalt.knoten; ++i) satz.push_back(knoten[muster.folge[i] - 1]);
  // I J K K M N O P has only one equal pair, fits no lower shape and ends here as a brick with K
  // twice. `satz` is already filled then, so the returned text decides. Plane elements repeat
  // nodes on purpose.
  if (art.form != ANSYS_EBENE && !alle_verschieden(std::span(satz).subspan(4))) return "mit doppelten Knoten";
  if (gestalt.dimension == 3 && elementvolumen_bestimmen(typ, satz.data() + 3) < 0) umstuelpen(gestalt.ecken, satz.data() + 3);
  return {};
}

}  // namespace korvex
