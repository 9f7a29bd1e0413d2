/*
 * Picks the stiffness and mass routines of an element by its type code, from a table built at
 * compile time. The preparation comes first, then the matrix calls go through the table, and a
 * failure left in laufzustand is turned into one log message at the end. Mass matrices can be made
 * diagonal here, after the element routine has filled them.
 */
#include "elements/strukturelement.h"

#include <algorithm>
#include <array>
#include <string>
#include <utility>

#include "elements/balken.h"
#include "elements/elementfehler.h"
#include "elements/materialwerte.h"
#include "elements/plastizitaet.h"
#include "elements/punktmasse.h"
#include "elements/schale.h"
#include "elements/schale_drehung.h"
#include "elements/schale_normalen.h"
#include "elements/schale_randbalken.h"
#include "elements/schale_solid.h"
#include "elements/stab.h"
#include "elements/volumen.h"
#include "elements/volumen_gummi.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/laufzustand.h"
#include "model/property.h"
#include "model/protokoll.h"

namespace korvex {

namespace {

void solid_oder_schale(int element, double* matrix, double* vektor) {
  (ist_solid_als_schale(element) ? solid_als_schale_steifigkeit : solid_steifigkeit)(element, matrix, vektor);
}

void schale_steifigkeit(int element, double* matrix, double* vektor) {
  const bool allgemein = propertytyp_lesen(elementproperty_lesen(element)) == PROPERTY_SCHALE;
  (allgemein ? allgemeine_schale_steifigkeit : mindlin_reisser_schale_steifigkeit)(element, matrix, vektor);
  // Works on the matrix and vector that the shell routine has just filled, so it has to come after
  // it.
  randbalken_binden(element, matrix, vektor);
}

// Both pointers are null for a type code that has nothing here, so callers test them before the
// call.
struct Elementfamilie {
  void (*steifigkeit)(int element, double* matrix, double* vektor);
  void (*masse)(int element, double* matrix);
};

constexpr auto elementfamilie = [] {
  // The braces set all entries to null; codes not assigned below stay that way.
  std::array<Elementfamilie, groesster_elementtyp + 1> f{};
  f[E_STAB] = {zugstab_steifigkeit, zugstab_masse};
  f[E_BALKEN] = {balken_steifigkeit, balken_masse};
  for (const int typ : {E_DREIECK3, E_VIERECK4, E_VIERECK8, E_DREIECK6, E_DREIECK3_REDUZIERT, E_VIERECK4_REDUZIERT})
    f[typ] = {schale_steifigkeit, schale_masse};
  for (const int typ : {E_TETRAEDER4, E_TETRAEDER10, E_KEIL15, E_HEXAEDER20}) f[typ] = {solid_steifigkeit, solid_masse};
  // These may be calculated as shells, but that choice touches the stiffness alone: their mass is
  // a solid's either way.
  for (const int typ : {E_KEIL6, E_HEXAEDER8, E_HEXAEDER8_REDUZIERT}) f[typ] = {solid_oder_schale, solid_masse};
  f[E_PUNKTMASSE] = {massenelement_steifigkeit, massenelement_masse};
  return f;
}();

// A type that bears something has its stiffness: without, an assembly would add what the element before it left behind.
#ifndef KORVEX_PRUEFBAU  // to the sanitizers the address of a function is no constant
static_assert(std::ranges::all_of(elementgestalten, [](const Elementgestalt& g) {
  return (g.freiheitsgrade > 0) == (elementfamilie[g.typ].steifigkeit != nullptr);
}));
#endif

Elementfamilie familie_bestimmen(int element) {
  const int typ = elementtyp_lesen(element);
  // A code outside the table gives an empty pair instead of a read past its end.
  return typ >= 0 && typ <= groesster_elementtyp ? elementfamilie[typ] : Elementfamilie{};
}

// Each diagonal entry takes up those of its own direction at the other nodes, and is all that is left.
void massen_zusammenfassen(int n, int freiheitsgrade, double* M) {
  for (int i = 0; i < n; ++i) {
    double *zeile = M + n * i, summe = 0;
    // With 3 degrees of freedom, row 4 (direction 1 of node 1) sums columns 1, 4, 7 and so on. The
    // total mass in a direction is kept, while coupling between directions is dropped.
    for (int j = i % freiheitsgrade; j < n; j += freiheitsgrade) summe += zeile[j];
    std::fill_n(zeile, n, 0.);
    zeile[i] = summe;
  }
}

}  // namespace

void strukturelemente_vorbereiten() {
  optimierte_properties_bestimmen();
  plastizitaet_vorbereiten();
  gummi_vorbereiten();
  schalennormalen_bestimmen();
  schalendrehungen_bestimmen();
  randbalken_suchen();
  gelagerte_dicken_bestimmen();
}

void struktur_steifigkeitsmatrix_und_vektor_erzeugen(int element, double* matrix, double* vektor) {
  const Elementfamilie familie = familie_bestimmen(element);
  if (familie.steifigkeit) familie.steifigkeit(element, matrix, vektor);
}

void struktur_massenmatrix_erzeugen(int element, double* matrix) {
  const Elementfamilie familie = familie_bestimmen(element);
  if (!familie.masse) return;
  familie.masse(element, matrix);
  const int freiheitsgrade = strukturfreiheitsgrade(elementtyp_lesen(element));
  // Entry 0 of the node list is the number of nodes, so the product is the number of rows.
  if (lumped_massenmatrix()) massen_zusammenfassen(freiheitsgrade * elementknoten_lesen(element)[0], freiheitsgrade, matrix);
}

int elementfehler_melden() {
  // Takes the error out and leaves an empty one, so a second call returns 0 and the next assembly
  // does not report it again.
  const auto [element, grund] = std::exchange(laufzustand.elementfehler, {});
  if (!element) return 0;
  const std::string ort = " Das Element > " + std::to_string(elementnummer_lesen(element)) + " < kann nicht berechnet werden: ";
  const std::string_view rat = grund == element_entartet && gebogene_kanten_falten(element) ? rat_bei_rundungen : "";
  // A reason that begins with a blank is a whole message of its own; others are put behind the
  // element's number.
  berechnung_fehler(FEHLER, (grund.starts_with(' ') ? grund : ort + grund) + std::string(rat));
  return 1;
}

}  // namespace korvex
