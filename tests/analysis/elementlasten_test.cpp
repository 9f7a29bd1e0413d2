/*
 * Checks the nodal loads from pressure and gravity, and the size and mass of elements, against
 * values worked out by hand. Each case starts with modell_beginnen(), since nodes and materials
 * are then addressed by small fixed numbers. Most cases get their element from einzelelement(),
 * which places the nodes by the reference coordinates of the type. The load functions return lists
 * of node, force and moment, which the tests add up or feed into a calculation.
 */
#include "analysis/elementlasten.h"

#include <gtest/gtest.h>

#include <cmath>
#include <random>

#include "elements/formfunktionen.h"
#include "elements/materialwerte.h"
#include "elements/rechnung.h"
#include "elements/volumen.h"
#include "model/topologie.h"

namespace korvex {
namespace {

// The density 8 enters the expected numbers below by value, such as 8 * 6 = 48 in VolumenUndMasse.
int stahl() { return material({{MATERIAL_ELASTIZITAET, {ISOTROP, 210000, 0.3f, -275}}, {MATERIAL_DICHTE, {1, 8, -275}}}); }

// The first word counts those behind it, as in {2, thickness, 5}; the length of the vector is not
// passed on. propertywerte_schreiben() gets no property number either, so it stays directly behind
// property_schreiben().
int section_mit_woertern(int typ, const std::vector<int>& woerter, int material) {
  const int p = property_schreiben("SECTION", typ, material);
  propertywerte_schreiben(woerter.data());
  propertyphysik_schreiben(p, PHYSIK_STRUKTUR);
  return p;
}

// One element of side 1, or a distorted one with straight edges.
int einzelelement(int typ, int property, double verzerrung = 0) {
  const Elementgestalt& gestalt = elementgestalt(typ);
  // Types above 200 take the node positions of the type 100 below them: 212 is laid out like 112.
  const int dimension = gestalt.dimension, haupttyp = typ > 200 ? typ - 100 : typ;
  // Seeded with the type, so a failure with a distorted shape can be repeated.
  std::mt19937 zufall(typ);
  std::uniform_real_distribution<double> versatz(-verzerrung, verzerrung);
  std::vector<int> liste;
  std::vector<std::array<double, 3>> ecken;
  for (int k = 0; k < gestalt.knoten; ++k) {
    std::array<double, 3> xi{}, ort{};
    knotenstuetzstellen_bestimmen(dimension, haupttyp, k, &xi[0], &xi[1], &xi[2]);
    // Corners come first in the node order, so `ecken` is complete when the first node between
    // them is placed.
    if (k < gestalt.ecken) {
      for (int d = 0; d < dimension; ++d) ort[d] = xi[d] + versatz(zufall);
      ecken.push_back(ort);
    } else {
      for (int e = 0; e < gestalt.ecken; ++e) {
        double n, dn;
        // The linear shape functions of the corners, taken at the place of this node: halfway
        // along an edge both ends weigh 0.5, which keeps the edge straight however the corners
        // have moved. The derivatives are not needed and overwrite each other in `dn`.
        lokale_formfunktionen(dimension, gestalt.ecken, e, xi[0], xi[1], xi[2], &n, &dn, &dn, &dn);
        for (int d = 0; d < 3; ++d) ort[d] += n * ecken[e][d];
      }
    }
    liste.push_back(knoten(ort[0], ort[1], ort[2]));
  }
  return element(typ, property, liste);
}

// Reaches only the nodes that exist at the time of the call, so it has to follow the last one.
void als_struktur_kennzeichnen() {
  for (int k = 1; k <= knoten_anzahl(); ++k) knotenphysik_schreiben(k, STRUKTURKNOTEN);
}

// A body under the same pressure on every side has this stress everywhere, whatever its shape.
TEST(Elementlasten, DruckVonAllenSeiten) {
  for (const int typ : {106, 107, 109, 110, 112, 212, 113}) {
    SCOPED_TRACE(typ);
    modell_beginnen();
    const int e = einzelelement(typ, section(PROPERTY_SOLID, stahl()), 0.1);
    als_struktur_kennzeichnen();
    knotenwerte_anlegen(3);
    Rechnung r(3);
    // Sides count from 1, and each one has to be loaded: without one of them a net force would
    // remain for the supports, and the stress would no longer be uniform.
    for (int seite = 1; seite <= elementgestalt(typ).seiten; ++seite)
      for (const auto& [knoten, kraft, moment] : flaechenlast_auf_knoten_projizieren(e, seite, 100))
        r.last(knoten, 0, kraft.x), r.last(knoten, 1, kraft.y), r.last(knoten, 2, kraft.z);
    // Six displacements held at zero, just enough to stop three shifts and three rotations. The
    // loads balance each other, so the supports carry nothing and do not disturb the stress.
    for (const auto& [k, d] : {std::pair{1, 0}, {1, 1}, {1, 2}, {2, 1}, {2, 2}, {3, 2}}) r.vorgeben(k, d, 0);
    r.iterieren(1);
    for (int k = 1; k <= elementgestalt(typ).knoten; ++k) {
      float werte[12];
      solid_elementergebnisse(2, k, e, werte);
      // Three normal stresses equal to the pressure with its sign turned, then three shear
      // stresses of zero.
      for (int i = 0; i < 6; ++i) EXPECT_NEAR(werte[i], i < 3 ? -100 : 0, 0.02) << k << " " << i;
    }
  }
}

// A sixteenth of a ring between the radii 10 and 15, 6 high, and the outer face of it: the size and the centre of the bent body.
TEST(Elementlasten, GebogeneElementeSindSoGrossWieDasTeil) {
  constexpr double winkel = M_PI / 8, innen = 10, aussen = 15, hoehe = 6;
  // The centre of gravity of an arc lies closer to the axis than the arc by this factor, about
  // 0.9936 for 22.5 degrees.
  const double zur_mitte = std::sin(winkel / 2) / (winkel / 2);
  for (const int typ : {E_HEXAEDER20, E_KEIL15, E_VIERECK8, E_DREIECK6}) {
    SCOPED_TRACE(typ);
    modell_beginnen();
    const Elementgestalt& gestalt = elementgestalt(typ);
    const bool flaeche = gestalt.dimension == 2,
               halb = gestalt.ecken % 3 == 0;  // the half before the diagonal, and one behind it
    double groesse = 0;
    Vektor moment = {};
    // Wedges and triangles, with 6 and 3 corners, fill half of the body and take two passes; the
    // other two types fill it in one.
    for (int haelfte = 0; haelfte <= halb; ++haelfte) {
      std::vector<int> liste;
      for (int k = 0; k < gestalt.knoten; ++k) {
        std::array<double, 3> xi{};
        knotenstuetzstellen_bestimmen(gestalt.dimension, typ, k, &xi[0], &xi[1], &xi[2]);
        // This is half a turn about the middle and not a reflection, so the nodes count in the
        // same sense and the sizes of both halves add up with the same sign.
        if (haelfte) xi[0] = 1 - xi[0], xi[1] = 1 - xi[1];
        // In a solid, xi = (0.5, 1, 0) lies at the radius 12.5, the angle 22.5 degrees and the
        // height 0. A face stays at the radius 15 and uses xi[0] for the height.
        const double r = flaeche ? aussen : innen + xi[0] * (aussen - innen), bogen = xi[1] * winkel;
        liste.push_back(knoten(r * std::cos(bogen), r * std::sin(bogen), hoehe * xi[flaeche ? 0 : 2]));
      }
      // The number of nodes is expected in front of the nodes themselves.
      liste.insert(liste.begin(), gestalt.knoten);
      const Elementausdehnung a = elementausdehnung_bestimmen(typ, liste.data());
      // Centres are weighted by size, so dividing by the total gives the common centre; a negative
      // sign of the size cancels out there.
      groesse += a.groesse, moment = moment + a.groesse * a.mitte;
    }
    // For the solid 2/3 * (3375 - 1000) / (225 - 100) = 12.67, a little outside of the middle
    // radius 12.5, because more of the volume lies there.
    const double radius =
        flaeche ? aussen : 2. / 3 * (std::pow(aussen, 3) - std::pow(innen, 3)) / (aussen * aussen - innen * innen);
    // About 147.26 for the solid and 35.34 for the face. The comparison is relative, as quadratic
    // edges only come close to an arc.
    const double soll = winkel * hoehe * (flaeche ? aussen : (aussen * aussen - innen * innen) / 2);
    EXPECT_NEAR(std::abs(groesse), soll, 1e-4 * soll);
    EXPECT_NEAR(laenge(1 / groesse * moment -
                       Vektor{radius * zur_mitte * std::cos(winkel / 2), radius * zur_mitte * std::sin(winkel / 2), hoehe / 2}),
                0, 2e-3);
  }
}

// The edges of a shell in any plane are pushed towards its inside, whichever way its nodes count.
TEST(Elementlasten, DruckAufSchalen) {
  for (const int typ : {103, 104, 105, 191, 204})
    for (const bool umgedreht : {false, true}) {
      SCOPED_TRACE(testing::Message() << typ << umgedreht);
      modell_beginnen();
      const int e = einzelelement(typ, section_mit_woertern(PROPERTY_SCHALE, {2, float2integer(0.1f), 5}, stahl()));
      for (int k = 1; k <= knoten_anzahl(); ++k) {  // into the plane x = 0, seen from either side
        float* x = knotenkoordinaten(k);
        // x[0] has to be copied before it is cleared. A node (x, y, 0) moves to (0, y, x), and to
        // (0, y, -x) when turned over.
        x[2] = x[0], x[0] = 0;
        if (umgedreht) x[2] = -x[2];
      }
      als_struktur_kennzeichnen();
      // The node order gives a normal along -x in the first position and along +x in the other.
      // Pressure acts against the normal, so the square gets +10 in x first and -10 when turned
      // over, the triangles half of that.
      const double flaeche = elementgestalt(typ).ecken == 3 ? 0.5 : 1, richtung = umgedreht ? 1 : -1;
      Vektor druck{}, kante{};
      for (const auto& [knoten, kraft, moment] : flaechenlast_auf_knoten_projizieren(e, 1, 10)) druck = druck + kraft;
      const auto last = flaechenlast_auf_knoten_projizieren(e, 11, 10);  // the edge on the z axis
      for (const auto& [knoten, kraft, moment] : last) kante = kante + kraft;
      EXPECT_NEAR(druck.x, -10 * flaeche * richtung, 1e-6);
      EXPECT_NEAR(std::abs(druck.y) + std::abs(druck.z) + std::abs(kante.x) + std::abs(kante.z), 0, 1e-6);
      // Pressure times thickness times length of the edge, 10 * 0.1 * 1 = 1, and towards positive
      // y in both positions.
      EXPECT_NEAR(kante.y, 10 * 0.1, 1e-6);
      // An edge with three nodes shares its load as 1/6, 4/6 and 1/6, one with two nodes in
      // halves.
      EXPECT_NEAR(last[0].kraft.y, last.size() == 3 ? 1. / 6 : 0.5, 1e-6);
      // For a side number that loads nothing on a shell, an empty list is expected.
      EXPECT_TRUE(flaechenlast_auf_knoten_projizieren(e, 7, 10).empty());
    }
}

// Share of the first and of the last node in the weight of an element of side 1.
TEST(Elementlasten, Gewicht) {
  // Shares can be zero or negative at the corners of quadratic elements; the nodes between them
  // make up for it. Type 113 has 8 * (-1/8) + 12 * 1/6 = 1, type 107 has 4 * (-1/20) + 6 * 1/5 =
  // 1. Shell volumes are the area times the thickness 0.1.
  const struct {
    int typ;
    double erster, letzter, volumen;
  } faelle[] = {{106, 1. / 4, 1. / 4, 1. / 6},  {107, -1. / 20, 1. / 5, 1. / 6}, {109, 1. / 6, 1. / 6, 0.5},
                {112, 1. / 8, 1. / 8, 1},       {212, 1. / 8, 1. / 8, 1},        {113, -1. / 8, 1. / 6, 1},
                {103, 1. / 3, 1. / 3, 0.1 / 2}, {191, 0, 1. / 3, 0.1 / 2},       {104, 1. / 4, 1. / 4, 0.1},
                {105, -1. / 12, 1. / 3, 0.1}};
  for (const auto& f : faelle) {
    SCOPED_TRACE(f.typ);
    modell_beginnen();
    const int m = stahl(), schale = section_mit_woertern(PROPERTY_SCHALE, {2, float2integer(0.1f), 5}, m);
    const int e = einzelelement(f.typ, elementgestalt(f.typ).dimension == 2 ? schale : section(PROPERTY_SOLID, m));
    knotenwerte_anlegen(6);
    const double gewicht = 8 * f.volumen * 9.81;
    const auto kraefte = schwerkraft_auf_knoten_projizieren(e, {0, 0, -9.81});
    double summe = 0;
    for (const auto& [knoten, kraft, moment] : kraefte) summe += kraft.z;
    EXPECT_NEAR(summe, -gewicht, 1e-6 * gewicht);
    // A negative share turns the force upwards: type 113 weighs 8 * 1 * 9.81 = 78.48, and its
    // first node gets +9.81.
    EXPECT_NEAR(kraefte.front().kraft.z, -f.erster * gewicht, 1e-6 * gewicht);
    EXPECT_NEAR(kraefte.back().kraft.z, -f.letzter * gewicht, 1e-6 * gewicht);
  }
}

// Every section has its own idea of what an element is made of.
TEST(Elementlasten, VolumenUndMasse) {
  const auto f = [](double x) { return float2integer(static_cast<float>(x)); };
  // Line elements are 2 long, so an area of 3 gives the volume 6. The tube with radius 0.5 and
  // wall 0.2 has pi * (0.25 - 0.09) * 2 = 0.32 pi. Layers add up by their own densities, 0.1 * 8 +
  // 0.2 * 2 = 1.2 for the square and half of it for the triangle.
  const struct {
    int typ, section;
    std::vector<int> werte;
    int material;  // -1: the layers have their own
    double volumen, masse;
  } faelle[] = {{101, PROPERTY_STAB, {1, f(3)}, 1, 6, 48},
                {101, PROPERTY_STAB, {0}, 1, 2, 16},
                {102, PROPERTY_BALKEN, {9, 1, f(3), f(1), 0, f(1), f(1), 0, f(1), 0}, 1, 6, 48},
                {102, PROPERTY_BALKEN, {5, 2, f(0.5), 0, f(1), 0}, 1, M_PI / 2, 4 * M_PI},
                {102, PROPERTY_BALKEN, {6, 3, f(0.5), f(0.2), 0, f(1), 0}, 1, M_PI * 0.32, M_PI * 2.56},
                {104, PROPERTY_SCHALE, {2, f(0.1), 5}, 1, 0.1, 0.8},
                {104, PROPERTY_SCHALE, {8, f(0.1), 3, 1, 0, f(0.2), 3, 2, 0}, -1, 0.3, 0.1 * 8 + 0.2 * 2},
                {191, PROPERTY_SCHALE, {8, f(0.1), 3, 1, 0, f(0.2), 3, 2, 0}, -1, 0.15, 0.6},
                {113, PROPERTY_SOLID, {0}, 1, 1, 8},
                {199, PROPERTY_MASSE, {1, f(2.5)}, 0, 0, 2.5}};
  for (const auto& fall : faelle) {
    SCOPED_TRACE(testing::Message() << "Typ " << fall.typ << " Woerter " << fall.werte[0]);
    modell_beginnen();
    // The order of the two materials matters: the rows name them by number, 1 with the density 8
    // and 2 with the density 2.
    stahl();
    material({{MATERIAL_ELASTIZITAET, {ISOTROP, 210000, 0.3f, -275}}, {MATERIAL_DICHTE, {1, 2, -275}}});
    const int p = section_mit_woertern(fall.section, fall.werte, fall.material), dimension = elementgestalt(fall.typ).dimension;
    // Shells and solids have side 1; a line gets two nodes at a distance of 2, and a point mass a
    // single node.
    const int e = dimension > 1 ? einzelelement(fall.typ, p)
                  : dimension   ? element(fall.typ, p, {knoten(0, 0, 0), knoten(2, 0, 0)})
                                : element(fall.typ, p, {knoten(0, 0, 0)});
    for (const int temperaturen : {0, 1}) {  // of the model: the window knows none of the nodes
      parameter_schreiben(P_TEMPERATUR_DEFINIERT, temperaturen);
      float volumen, masse;
      elementvolumen_und_elementmasse(e, elementknoten_lesen(e), &volumen, &masse);
      EXPECT_NEAR(volumen, fall.volumen, 1e-6);
      EXPECT_NEAR(masse, fall.masse, 1e-5);
    }
    knotenwerte_anlegen(6);
    double summe = 0;
    // Under an acceleration of 1 the sum of the forces is the mass itself, so the nodal loads are
    // held against the same number as elementvolumen_und_elementmasse().
    for (const auto& [knoten, kraft, moment] : schwerkraft_auf_knoten_projizieren(e, {1, 0, 0})) summe += kraft.x;
    EXPECT_NEAR(summe, fall.masse, 1e-5);
  }
}

}  // namespace
}  // namespace korvex
