/*
 * Decides by bit masks what passes a selection, and finds the side of an element that a display
 * face shows. The filters take the bit of the type from the element's shape or from a small table
 * and test it against the mask. The side functions all go through oberflaechenseite_bestimmen,
 * whose number from 1 becomes the bit to mark.
 */
#include "mesh/elementauswahl.h"

#include "mesh/oberflaechen.h"
#include "model/element.h"
#include "model/geometrie.h"
#include "model/mpc.h"
#include "model/topologie.h"

namespace korvex {

namespace {

struct Filterzeile {
  int typ, filter;
};
constexpr Filterzeile mpcfilter[] = {
    {MPC_RBE2, FILTER_RBE2},
    {MPC_RBE3, FILTER_RBE3},
    {MPC_TRANSLATION, FILTER_KOPPLUNGEN},
    {MPC_ROTATION, FILTER_KOPPLUNGEN},
};
constexpr Filterzeile geometriefilter[] = {{GEOMETRIE_KURVE, FILTER_KURVEN}, {GEOMETRIE_FLAECHE, FILTER_FLAECHEN}};

// A type without a row passes no filter, whatever the mask.
int zugelassen(std::span<const Filterzeile> zeilen, int typ, int filter) {
  const auto zeile = std::ranges::find(zeilen, typ, &Filterzeile::typ);
  return zeile != zeilen.end() && (zeile->filter & filter);
}

}  // namespace

int elementtypfiltervergleich(int element, int filter) {
  return (elementgestalt(elementtyp_lesen(element)).filter & filter) != 0;
}
int mpctypfiltervergleich(int mpc, int filter) { return zugelassen(mpcfilter, mpctyp_lesen(mpc), filter); }
int geometrietypfiltervergleich(int geometrie, int filter) {
  return zugelassen(geometriefilter, geometrietyp_lesen(geometrie), filter) != 0;
}

int oberflaechenseite_bestimmen(const int* flaeche) {
  const Elementgestalt& gestalt = elementgestalt(elementtyp_lesen(flaeche[0]));
  if (gestalt.dimension < 3) return 1;
  const int* knoten = elementknoten_lesen(flaeche[0]);
  // The corners must agree in their order too: a face with the same nodes from another starting
  // corner finds no side and gives 0.
  return ersten_suchen(gestalt.seiten, [&](int s) {
    const std::span ecken(gestalt.seite[s - 1].ecken, static_cast<std::size_t>(gestalt.seite[s - 1].anzahl));
    return std::ranges::equal(ecken, oberflaechenecken(flaeche), {}, [=](int ecke) { return knoten[ecke]; });
  });
}

int oberflaeche_ist_elementseite(const int* flaeche) {
  const int seite = oberflaechenseite_bestimmen(flaeche);
  // 1 is also the bit of side 1, so the marking below asks for the number instead, which tells the
  // two cases apart.
  return seite ? 1 << (seite - 1) : 1;
}

void element_mit_seite_markieren(const int* flaeche) {
  if (const int seite = oberflaechenseite_bestimmen(flaeche)) element_markieren(flaeche[0], 1 << (seite - 1));
}

void flaechenelement_markieren(const int* flaeche, bool seiten) {
  if (seiten)
    element_mit_seite_markieren(flaeche);
  else
    element_markieren(flaeche[0], GEWAEHLT);
}

int interne_elementnummer_bestimmen(int nummer) {
  const int element = ersten_suchen(element_anzahl(), [=](int i) { return elementnummer_lesen(i) == nummer; });
  return element ? element : -ersten_suchen(mpc_anzahl(), [=](int i) { return mpcnummer_lesen(i) == nummer; });
}

}  // namespace korvex
