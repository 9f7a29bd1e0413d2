/*
 * Finds the weights that turn values at integration points into one value at the middle, a node or
 * a point of an element. Element type, material and yielding first decide whether the points are
 * asked at all. The weights themselves depend on dimension and node count, so the first request
 * computes one table for each such pair and later ones look it up. Returned spans point into these
 * static tables or a static constant, so callers may keep them but don't own them.
 */
#include "elements/punktanteile.h"

#include <cmath>
#include <cstdlib>
#include <map>

#include "elements/formfunktionen.h"
#include "elements/materialwerte.h"
#include "elements/plastizitaet.h"
#include "model/arbeitsfelder.h"
#include "model/element.h"
#include "model/matrizen.h"
#include "model/property.h"
#include "model/topologie.h"

namespace korvex {

namespace {

// Bounds the points of a rule, as 20 bounds the nodes: a larger element needs both raised, and M
// below with them.
constexpr int hoechstens = 27;

struct Anteiltafel {
  int punkte;
  double mitte[hoechstens], knoten[20][hoechstens], ableitung[20][hoechstens], punkt[hoechstens][hoechstens];
};

// The point that stands in the middle of the corners, -1 without one.
int mittelpunkt_suchen(const Punkttabelle& punkte, const Punkttabelle& orte, int ecken) {
  for (int p = 0; p < punkte.punkte; ++p) {
    double abstand = 0;
    for (int i = 0; i < 3; ++i) {
      double mitte = 0;
      for (int k = 0; k < ecken; ++k) mitte += orte.xi[k][i] / ecken;
      abstand += std::abs(punkte.xi[p][i] - mitte);
    }
    if (abstand < 1e-6) return p;
  }
  return -1;
}

// The functions of the element's first nodes, fitted to the points, at all of its nodes.
void an_knoten_fortsetzen(const Elementgestalt& g, int funktionen, double (*anteile)[hoechstens]) {
  const auto tabelle = g.dimension == 2 ? schalen_punkttabelle : solid_punkttabelle;
  const Punkttabelle &punkte = tabelle(funktionen, g.punkte), &orte = tabelle(g.knoten, an_den_knoten);
  // Normal equations of a least squares fit. They can be inverted only if funktionen doesn't
  // exceed the number of points.
  double M[20 * 20] = {};
  for (int p = 0; p < g.punkte; ++p)
    for (int i = 0; i < funktionen; ++i)
      for (int j = 0; j < funktionen; ++j) M[funktionen * i + j] += punkte.n[p][i] * punkte.n[p][j];
  blas_double_matrix_invertieren(funktionen, M);
  for (int k = 0; k < g.knoten; ++k)
    for (int i = 0; i < funktionen; ++i) {
      double n, dxi, deta, dzeta;
      lokale_formfunktionen(g.dimension, funktionen, i, orte.xi[k][0], orte.xi[k][1], orte.xi[k][2], &n, &dxi, &deta, &dzeta);
      // This adds, so anteile has to start at zero. The shares of a node sum to 1, so an even
      // field stays even, but beyond the points some can be negative.
      for (int p = 0; p < g.punkte; ++p)
        for (int j = 0; j < funktionen; ++j) anteile[k][p] += n * M[funktionen * i + j] * punkte.n[p][j];
    }
}

Anteiltafel anteile_berechnen(const Elementgestalt& g) {
  const auto tabelle = g.dimension == 2 ? schalen_punkttabelle : solid_punkttabelle;
  Anteiltafel t{.punkte = g.punkte, .mitte = {}, .knoten = {}, .ableitung = {}, .punkt = {}};
  const int mittlerer = mittelpunkt_suchen(tabelle(g.ecken, g.punkte), tabelle(g.knoten, an_den_knoten), g.ecken);
  for (int p = 0; p < g.punkte; ++p) {
    // A middle point counts alone; without one, four points get 0.25 each.
    t.mitte[p] = mittlerer < 0 ? 1. / g.punkte : p == mittlerer;
    t.punkt[p][p] = 1;
  }
  an_knoten_fortsetzen(g, g.ecken, t.knoten);  // the functions of all nodes would swing beyond what has yielded
  // With 27 points, 20 nodes keep all their functions; with 4 points, 10 nodes fall back to those
  // of the corners.
  an_knoten_fortsetzen(g, g.knoten <= g.punkte ? g.knoten : g.ecken, t.ableitung);
  return t;
}

const Anteiltafel& anteiltafel(int dimension, int knoten) {
  static const auto tafeln = [] {
    std::map<std::pair<int, int>, Anteiltafel> t;
    // A variant with the node count of its base type would claim the same key, so only base types
    // enter.
    for (const Elementgestalt& g : elementgestalten)
      if (g.punkte && g.grundtyp == g.typ) t[{g.dimension, g.knoten}] = anteile_berechnen(g);
    return t;
  }();
  return tafeln.at({dimension, knoten});
}

bool schicht_ist_geflossen(int element, int schicht) {
  if (plastizitaet_anzahl() == 0) return false;
  const Plastizitaetsfeld f = plastizitaetsfeld_bestimmen(element);
  // One yielded point at any depth marks the whole layer. Without a field erster is null, and the
  // answer is no.
  for (int p = 0; p < f.punkte && f.erster; ++p)
    for (int t = 0; t < f.dickenpunkte; ++t)
      if (*f.punkt(p, schicht, t).jetzt > 0) return true;
  return false;
}

bool haelt_sein_volumen(int material) {
  constexpr double querkontraktion = 0.45;
  if (hyperelastisch(material)) return true;
  const Isotroper_ersatz ersatz = isotroper_ersatz(material);
  // At 0.45 the bulk modulus is about 9.7 times the shear modulus, at 0.3 only 2.2 times.
  return ersatz.genau && ersatz.nu >= querkontraktion;
}

}  // namespace

std::span<const double> punktanteile(int element, int art, int nummer, int schicht) {
  static constexpr double einziger[] = {1};
  const int typ = std::abs(elementtyp_lesen(element)), knoten = elementknoten_lesen(element)[0];
  const bool solid_als_schale = ist_solid_als_schale(element), flaeche = ist_schale(typ) || solid_als_schale;
  // A hexahedron with one point has eight at which its hourglass motions show, and is sound in its middle. Eight nodes follow a
  // curved shell only at its points: between them and beyond, their strains swing about the true ones.
  if (typ == E_HEXAEDER8_REDUZIERT && !flaeche && art == 1) return einziger;
  const bool immer =
      flaeche ? typ == E_VIERECK8
              : typ == E_HEXAEDER8_REDUZIERT || haelt_sein_volumen(propertymaterial_lesen(elementproperty_lesen(element)));
  if (!immer && !schicht_ist_geflossen(element, schicht)) return {};
  // Has to precede the lookup, which would give the shares of the full type's points.
  if (flaeche && ist_reduziert(typ)) return einziger;
  // A solid with eight nodes computed as a shell uses the table of four.
  const Anteiltafel& t = anteiltafel(flaeche ? 2 : 3, solid_als_schale ? knoten / 2 : knoten);
  const double* anteile = art == 1 ? t.mitte : art == 2 ? t.knoten[nummer - 1] : t.punkt[nummer - 1];
  return {anteile, static_cast<std::size_t>(t.punkte)};
}

// Asks neither material nor yielding; an unknown node count throws.
std::span<const double> ableitungsanteile(int knotenzahl, int art, int nummer) {
  const Anteiltafel& t = anteiltafel(3, knotenzahl);
  return {art == 1 ? t.mitte : t.ableitung[nummer - 1], static_cast<std::size_t>(t.punkte)};
}

}  // namespace korvex
