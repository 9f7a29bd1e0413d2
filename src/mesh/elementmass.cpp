/*
 * Measures elements by their corners and answers questions about their shape. Ecken takes the
 * corners from the node list or from given positions, so the same formulas serve elements of the
 * model and corners that belong to none. Volumes come from middle lines and triple products;
 * angles, edge ratio and warp come from one walk over the corners and their neighbours. Middle
 * nodes play no part in these measures, only in the functions for sides and for straightening
 * edges.
 */
#include "mesh/elementmass.h"

#include <algorithm>
#include <cmath>
#include <initializer_list>

#include "model/arbeitsfelder.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/property.h"
#include "model/text.h"
#include "model/topologie.h"
#include "model/vektor.h"

namespace korvex {

namespace {

constexpr double grad = 180 / 3.14159265358979323846;

// The corners, numbered from 1.
struct Ecken {
  // Slot 0 stays unused, so eight corners need nine places.
  Vektor p[9];

  Ecken(const Elementgestalt& gestalt, const int* knotenliste) {
    for (int i = 1; i <= gestalt.ecken; ++i) p[i] = knotenort(knotenliste[i]);
  }
  explicit Ecken(std::span<const Vektor> orte) { std::ranges::copy(orte, p + 1); }
  const Vektor& operator[](int i) const { return p[i]; }
  Vektor kante(int von, int nach) const { return p[nach] - p[von]; }

  // From the middle of some corners to the middle of as many others.
  Vektor mittellinie(std::initializer_list<int> von, std::initializer_list<int> nach) const {
    // The sum is divided by the length of the first list alone, so both lists must be equally
    // long.
    Vektor summe{0, 0, 0};
    for (int i : nach) summe = summe + p[i];
    for (int i : von) summe = summe - p[i];
    return 1. / static_cast<double>(von.size()) * summe;
  }
};

// u x v of the middle lines: the area vector of a face with four corners, flat or not.
Vektor vierecksvektor(const Ecken& p) { return kreuzprodukt(p.mittellinie({1, 4}, {2, 3}), p.mittellinie({1, 2}, {3, 4})); }

// The sign comes from the corner order. For a wedge the two middle lines across span a
// parallelogram, twice the triangle, hence the half: legs 1 and 1 with height 1 give 1 / 2. The
// pyramid takes the area vector of its base times the edge to the tip, over 3.
double koerpervolumen(const Ecken& p, int ecken) {
  switch (ecken) {
    case 4: return spatprodukt(p.kante(1, 2), p.kante(1, 3), p.kante(1, 4)) / 6;
    case 5: return punktprodukt(vierecksvektor(p), p.kante(1, 5)) / 3;
    case 6:
      return spatprodukt(p.mittellinie({1, 4}, {2, 5}), p.mittellinie({1, 4}, {3, 6}), p.mittellinie({1, 2, 3}, {4, 5, 6})) / 2;
    default:
      return spatprodukt(p.mittellinie({1, 4, 5, 8}, {2, 3, 6, 7}), p.mittellinie({1, 2, 5, 6}, {3, 4, 7, 8}),
                         p.mittellinie({1, 2, 3, 4}, {5, 6, 7, 8}));
  }
}

// Corners that an edge joins with each corner.
constexpr int vierecksnachbarn[][3] = {{2, 4}, {3, 1}, {4, 2}, {1, 3}};
// The missing third entry is 0 and isn't read, as the walk takes only as many neighbours as the
// shape has dimensions.
constexpr int dreiecksnachbarn[][3] = {{2, 3}, {3, 1}, {1, 2}};
constexpr int tetraedernachbarn[][3] = {{2, 3, 4}, {3, 1, 4}, {1, 2, 4}, {1, 3, 2}};
constexpr int keilnachbarn[][3] = {{2, 3, 4}, {3, 1, 5}, {1, 2, 6}, {5, 6, 1}, {6, 4, 2}, {4, 5, 3}};
constexpr int hexaedernachbarn[][3] = {{2, 4, 5}, {3, 1, 6}, {4, 2, 7}, {1, 3, 8}, {6, 8, 1}, {7, 5, 2}, {8, 6, 3}, {5, 7, 4}};

// No table for lines and points, nor for pyramids: four edges meet at their tip, and a row holds
// three.
const int (*eckennachbarn(const Elementgestalt& gestalt))[3] {
  if (gestalt.dimension == 2) return gestalt.ecken == 3 ? dreiecksnachbarn : vierecksnachbarn;
  if (gestalt.dimension != 3 || gestalt.ecken == 5) return nullptr;
  return gestalt.ecken == 4 ? tetraedernachbarn : gestalt.ecken == 6 ? keilnachbarn : hexaedernachbarn;
}

// Degrees between two directions; false when one of them has no length.
bool winkel_bestimmen(const Vektor& a, const Vektor& b, double& winkel) {
  const double produkt = laenge(a) * laenge(b);
  if (!(produkt > 0)) return false;
  // Rounding can push the cosine of parallel directions just past 1, where acos would give NaN.
  winkel = grad * std::acos(std::clamp(punktprodukt(a, b) / produkt, -1., 1.));
  return true;
}

// The larger angle by which the face is folded along its two diagonals.
double verwindung(const Ecken& p) {
  // Each pair holds the normals of the two triangles beside one diagonal, both in the same sense,
  // so a flat convex face gives 0. A unit square with corner 3 raised by 1 is folded by 60 degrees
  // along 1-3 and by about 54.7 along 2-4: the result is 60.
  const Vektor normalen[][2] = {{kreuzprodukt(p.kante(1, 2), p.kante(1, 3)), kreuzprodukt(p.kante(3, 4), p.kante(3, 1))},
                                {kreuzprodukt(p.kante(1, 2), p.kante(1, 4)), kreuzprodukt(p.kante(3, 4), p.kante(3, 2))}};
  double groesste = 0, winkel;
  for (const auto& [a, b] : normalen)
    if (winkel_bestimmen(a, b, winkel)) groesste = std::max(groesste, winkel);
  return groesste;
}

void winkel_und_kanten_bestimmen(const Elementgestalt& gestalt, const int (*nachbarn)[3], const Ecken& p, float* ergebnis) {
  double kleinster = 360, groesster = 0, kuerzeste = 1e9, laengste = 0, winkel;
  for (int i = 1; i <= gestalt.ecken; ++i)
    for (int k = 0; k < gestalt.dimension; ++k) {
      const int* n = nachbarn[i - 1];
      const Vektor kante = p.kante(i, n[k]);
      kuerzeste = std::min(kuerzeste, laenge(kante));
      laengste = std::max(laengste, laenge(kante));
      // An edge without length has no direction; it still counts in the edge lengths above.
      if (!winkel_bestimmen(kante, p.kante(i, n[(k + 1) % gestalt.dimension]), winkel)) continue;
      kleinster = std::min(kleinster, winkel);
      groesster = std::max(groesster, winkel);
    }
  ergebnis[0] = static_cast<float>(kleinster);
  ergebnis[1] = static_cast<float>(groesster);
  // A collapsed edge gets 1e9 instead of a division by zero, which passes the limit in
  // gestaltfehler.
  ergebnis[2] = static_cast<float>(kuerzeste > 0 ? laengste / kuerzeste : 1e9);
  // Other shapes leave the fourth value alone, so callers fill it with 0 beforehand.
  if (gestalt.dimension == 2 && gestalt.ecken == 4) ergebnis[3] = static_cast<float>(verwindung(p));
}

// Lines have no angles, and pyramids come apart before a run sees them.
constexpr float ohne_winkel[] = {360, 0, 0, 0};

}  // namespace

float elementvolumen_bestimmen(int typ, const int* knotenliste) {
  const Elementgestalt& gestalt = elementgestalt(typ);
  if (gestalt.dimension == 0) return gestalt.typ ? 1.f : 0.f;
  // A list with fewer nodes than corners has no size, and its missing nodes aren't read.
  if (knotenliste[0] < gestalt.ecken) return 0;
  const Ecken p(gestalt, knotenliste);
  double groesse;
  if (gestalt.dimension == 1)
    groesse = laenge(p.kante(1, 2));
  else if (gestalt.dimension == 3)
    groesse = koerpervolumen(p, gestalt.ecken);
  else
    groesse = gestalt.ecken == 3 ? laenge(kreuzprodukt(p.kante(1, 2), p.kante(1, 3))) / 2 : laenge(vierecksvektor(p));
  return static_cast<float>(groesse);
}

// The type must be a solid: the corner count alone picks the formula, and the 4 of a quadrilateral
// would be taken for a tetrahedron.
double solidvolumen(int typ, std::span<const Vektor> ecken) {
  const int anzahl = elementgestalt(typ).ecken;
  return koerpervolumen(Ecken(ecken.first(anzahl)), anzahl);
}

void extreme_elementwinkel_bestimmen(int typ, const int* knotenliste, float* ergebnis) {
  const Elementgestalt& gestalt = elementgestalt(typ);
  std::ranges::copy(ohne_winkel, ergebnis);
  if (const auto nachbarn = eckennachbarn(gestalt); nachbarn && knotenliste[0] >= gestalt.ecken)
    winkel_und_kanten_bestimmen(gestalt, nachbarn, Ecken(gestalt, knotenliste), ergebnis);
}

int gestaltfehler(int typ, std::span<const Vektor> ecken, float* wert) {
  constexpr float kleinster_winkel = 0.01f, groesster_winkel = 179.99f, groesstes_verhaeltnis = 1000, groesste_verwindung = 72;
  std::ranges::copy(ohne_winkel, wert);
  const Elementgestalt& gestalt = elementgestalt(typ);
  if (const auto nachbarn = eckennachbarn(gestalt))
    winkel_und_kanten_bestimmen(gestalt, nachbarn, Ecken(ecken.first(gestalt.ecken)), wert);
  // Measures right on a limit still pass. {30, 120, 1500, 80} gives 4 | 8 = 12.
  return (wert[0] < kleinster_winkel ? ZU_KLEINER_WINKEL : 0) | (wert[1] > groesster_winkel ? ZU_GROSSER_WINKEL : 0) |
         (wert[2] > groesstes_verhaeltnis ? ZU_UNGLEICHE_KANTEN : 0) | (wert[3] > groesste_verwindung ? ZU_VERWUNDEN : 0);
}

bool solid_ist_flach(int typ, const int* knotenliste) {
  const Elementgestalt& gestalt = elementgestalt(typ);
  // Node numbers are compared, not positions: {8, 1, 2, 3, 4, 1, 2, 3, 4} is flat, while separate
  // nodes in the same place are not.
  const int haelfte = gestalt.ecken / 2;
  return gestalt.dimension == 3 && (gestalt.ecken == 6 || gestalt.ecken == 8) &&
         std::equal(knotenliste + 1, knotenliste + 1 + haelfte, knotenliste + 1 + haelfte);
}

bool balken_zeigt_in_richtung(const int* knotenliste, const Vektor& richtung) {
  const Vektor achse = knotenort(knotenliste[2]) - knotenort(knotenliste[1]);
  // Within about 0.8 degrees, in either sense. A beam or a vector without length gives 0 > 0, so
  // false.
  return std::abs(punktprodukt(achse, richtung)) > 0.9999 * laenge(achse) * laenge(richtung);
}

void balken_orientierung_ueberprufen(int typ, int property, const int* knotenliste, float* ergebnis) {
  *ergebnis = typ == E_BALKEN && property > 0 && balken_zeigt_in_richtung(knotenliste, querschnitt_lesen(property).orientierung);
}

int seitenmitten_anfuegen(int element, int* liste) {
  const int *knoten = elementknoten_lesen(element), ecken = liste[0];
  int* ziel = liste + ecken + 1;
  // Two corners have one edge, which the ring would otherwise visit twice. Edges match in either
  // direction. {3, 7, 9, 12} gets the middles of 7-9, 9-12 and 12-7 behind it, if the element has
  // them; liste[0] stays 3, and the list needs room for them.
  for (int i = 1; i <= (ecken == 2 ? 1 : ecken); ++i)
    for (const auto& [mitte, ecke1, ecke2] : kantenmitten(elementtyp_lesen(element)))
      if (std::minmax(knoten[ecke1], knoten[ecke2]) == std::minmax(liste[i], liste[i % ecken + 1])) *ziel++ = knoten[mitte];
  return static_cast<int>(ziel - liste) - ecken - 1;
}

double bauteilgroesse() {
  double groesse = 0;
  for (int i = 0; i < 3; ++i) {
    float unten = knotenkoordinaten(1)[i], oben = unten;
    // The node count comes from the head of the node graph, which must have been built before.
    for (int k = 1; k <= grafzeiger_lesen()[0]; ++k) {
      unten = std::min(unten, knotenkoordinaten(k)[i]);
      oben = std::max(oben, knotenkoordinaten(k)[i]);
    }
    groesse = std::max<double>(groesse, oben - unten);
  }
  // A model without extent counts as 1, so the result can serve as a divisor.
  return groesse > 0 ? groesse : 1;
}

int kruemmung_der_zwischenknoten_entfernen() {
  for (int e = 1; e <= element_anzahl(); ++e) {
    const int* knoten = elementknoten_lesen(e);
    for (const auto& [mitte, ecke1, ecke2] : kantenmitten(elementtyp_lesen(e)))
      for (int d = 0; d < 3; ++d)
        knotenkoordinaten(knoten[mitte])[d] = (knotenkoordinaten(knoten[ecke1])[d] + knotenkoordinaten(knoten[ecke2])[d]) * 0.5f;
  }
  return element_anzahl();
}

}  // namespace korvex
