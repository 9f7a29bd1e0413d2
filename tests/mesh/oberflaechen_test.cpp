/*
 * Builds meshes of solids, shells and beams and checks which faces form their visible surface,
 * which face edges are drawn and how far one click on a face spreads. A face record holds the
 * element, a value combining colour and drawn edges, and four corners, the last being 0 for a
 * triangle. oberflaechen_bestimmen() delivers faces with their edges; after
 * oberflaechen_ermitteln() alone the edge part is still empty. Instead of comparing long lists,
 * the larger tests use properties of closed surfaces: faces per edge, Euler's formula and enclosed
 * volume.
 */
#include "mesh/oberflaechen.h"

#include <gtest/gtest.h>

#include <bit>
#include <cmath>
#include <numbers>
#include <random>

#include "mesh/elementmass.h"
#include "model/einstellungen.h"
#include "model/mathe.h"
#include "model/property.h"
#include "model/pruefnetz.h"
#include "model/vektor.h"

using namespace korvex;

namespace {

// The second entry is the colour plus 100 times a mask with one bit per edge. An edge shared by
// two faces counts twice if both draw it.
int gezeichnete_kanten() {
  int anzahl = 0;
  for (int i = 1; i <= oberflaechen_anzahl(); ++i) anzahl += std::popcount(static_cast<unsigned>(oberflaechen_lesen(i)[1] / 100));
  return anzahl;
}

// Cells of all solids in one mesh without cracks: every second cell stands on its middle with a pyramid or two tetrahedra
// on each side, whichever its neighbour there asks for.
struct Mischnetz : Pruefnetz {
  std::mt19937 zufall{7};
  std::map<Ort, bool> geteilt;  // sides of the cells between them, by their middle: two triangles instead of a square

  void seite_teilen(const std::vector<Ort>& z, const Elementseite& s) {
    // Corners 1 and 3 of a side lie opposite each other, so their mean is its middle. Both cells
    // at a side get the same key, whatever corner they start from; a cell measures 4 units, so the
    // halves are exact.
    const Ort &p = z[s.ecken[0] - 1], &q = z[s.ecken[2] - 1];
    geteilt[{(p[0] + q[0]) / 2, (p[1] + q[1]) / 2, (p[2] + q[2]) / 2}] = true;
  }

  void grundzelle(const std::vector<Ort>& z) {
    const auto teile = [&](int typ, std::initializer_list<std::vector<int>> liste) {
      for (const std::vector<int>& ecken : liste) {
        std::vector<Ort> orte;
        for (const int i : ecken) orte.push_back(z[i - 1]);
        element(typ, orte);
      }
    };
    switch (zufall() % 3) {
      case 0: return teile(112, {{1, 2, 3, 4, 5, 6, 7, 8}});
      case 1:
        teile(109, {{1, 2, 3, 5, 6, 7}, {1, 3, 4, 5, 7, 8}});
        // Only bottom and top of the cell are cut by the two wedges.
        for (const int s : {0, 1}) seite_teilen(z, hexaederseiten[s]);
        return;
      default:  // all six around the diagonal 1-7
        teile(106, {{1, 2, 3, 7}, {1, 3, 4, 7}, {1, 4, 8, 7}, {1, 8, 5, 7}, {1, 5, 6, 7}, {1, 6, 2, 7}});
        for (const Elementseite& s : hexaederseiten) seite_teilen(z, s);
    }
  }

  void zwischenzelle(const std::vector<Ort>& z) {
    // Half a cell of 4 units in each direction.
    const Ort mitte = {z[0][0] + 2, z[0][1] + 2, z[0][2] + 2};
    for (const Elementseite& s : hexaederseiten) {
      std::vector<Ort> e;
      for (const int i : s.ecken) e.push_back(z[i - 1]);
      // A side that no neighbour has cut, including one on the outside of the mesh, gets a
      // pyramid.
      if (!geteilt.contains({(e[0][0] + e[2][0]) / 2, (e[0][1] + e[2][1]) / 2, (e[0][2] + e[2][2]) / 2})) {
        element(192, {e[0], e[1], e[2], e[3], mitte});
        continue;
      }
      // The diagonal of the neighbour runs from the lowest to the highest corner.
      const auto tiefste = std::ranges::min_element(e);
      std::rotate(e.begin(), tiefste, e.end());
      element(106, {e[0], e[1], e[2], mitte});
      element(106, {e[0], e[2], e[3], mitte});
    }
  }

  explicit Mischnetz(int n) {
    // Two passes are needed: cells with an even sum of indices choose their solids first and
    // record the cut sides, then the odd ones between them adapt. Mixed in one pass, an odd cell
    // could ask before its neighbour has decided, and a crack would remain.
    for (const int art : {0, 1})
      for (int i = 0; i < n * n * n; ++i) {
        const int x = i % n, y = i / n % n, z = i / n / n;
        if ((x + y + z) % 2 == art) art ? zwischenzelle(zelle(x, y, z)) : grundzelle(zelle(x, y, z));
      }
  }
};

// The corners of faces run so that their normals point into the solid.
double umschlossenes_volumen() {
  // Each triangle and the origin span a tetrahedron with a signed volume; over a closed surface
  // the parts outside the solid cancel. Subtracting makes the sum positive for normals that point
  // inwards.
  double volumen = 0;
  for (int i = 1; i <= oberflaechen_anzahl(); ++i) {
    const int* k = oberflaechen_lesen(i) + 2;
    const auto p = [k](int ecke) { return knotenort(k[ecke]); };
    volumen -= spatprodukt(p(0), p(1), p(2)) / 6;
    if (k[3]) volumen -= spatprodukt(p(0), p(2), p(3)) / 6;
  }
  return volumen;
}

std::map<std::pair<int, int>, int> flaechen_je_kante() {
  std::map<std::pair<int, int>, int> kanten;
  for (int i = 1; i <= oberflaechen_anzahl(); ++i) {
    const std::span<const int> k = oberflaechenecken(oberflaechen_lesen(i));
    // Sorting the two nodes lets both directions of an edge meet under one key.
    for (std::size_t j = 0; j < k.size(); ++j) ++kanten[std::minmax(k[j], k[(j + 1) % k.size()])];
  }
  return kanten;
}

}  // namespace

TEST(Oberflaechen, WuerfelMitUndOhneFlaechenwinkel) {
  for (const int typ : {112, 113}) {
    const int n = typ == 112 ? 10 : 3;
    Pruefnetz netz;
    netz.wuerfel(typ, n);
    oberflaechen_bestimmen();
    EXPECT_EQ(oberflaechen_anzahl(), 6 * n * n);
    // Without an angle, each square draws all four of its edges.
    EXPECT_EQ(gezeichnete_kanten(), 24 * n * n);
    Flaechenwinkel_aktivieren(1);
    darstellung_flaechenkanten();
    // Only the 12 edges of the cube remain, n pieces each, drawn by the faces on both sides: 12 *
    // n * 2.
    EXPECT_EQ(gezeichnete_kanten(), 24 * n);
    // The index n / 2 in all three directions gives the cell inside the cube, number 14 for n = 3.
    // Hiding it exposes one side of each of its six neighbours.
    elementshow_setzen(1 + n / 2 * (1 + n + n * n), -1);
    oberflaechen_bestimmen();
    EXPECT_EQ(oberflaechen_anzahl(), 6 * n * n + 6);
  }
}

TEST(Oberflaechen, JedesNetzAusKoerpernIstDichtUndUmschliesstSeinVolumen) {
  Mischnetz netz(5);
  oberflaechen_bestimmen();
  const auto kanten = flaechen_je_kante();
  std::map<int, int> ecken;
  for (const auto& [kante, flaechen] : kanten) {
    EXPECT_EQ(flaechen, 2);
    ecken[kante.first] = ecken[kante.second] = 1;
  }
  // Euler's formula for a surface without holes: corners - edges + faces = 2. The unsigned
  // difference wraps below zero and the cast brings the negative number back.
  EXPECT_EQ(static_cast<int>(ecken.size() - kanten.size()) + oberflaechen_anzahl(), 2);
  EXPECT_NEAR(umschlossenes_volumen(), 125, 1e-4);

  for (int durchgang = 0; durchgang < 10; ++durchgang) {
    double volumen = 0;
    for (int e = 1; e <= element_anzahl(); ++e) {
      // Switched off and hidden are independent states, set anew for each element in each pass. An
      // element counts only if it is both active and shown.
      const bool aus = netz.zufall() % 4 == 0;
      elementtyp_aendern(e, aus ? -1 : 1);
      elementshow_setzen(e, netz.zufall() % 3 ? 1 : -1);
      if (!aus && elementshow_lesen(e) == 1) volumen += elementvolumen_bestimmen(elementtyp_lesen(e), elementknoten_lesen(e));
    }
    oberflaechen_ermitteln();
    // Visible elements may touch along an edge only, which then has four faces; an odd count would
    // mean a gap.
    for (const auto& [kante, flaechen] : flaechen_je_kante()) EXPECT_EQ(flaechen % 2, 0);
    EXPECT_NEAR(umschlossenes_volumen(), volumen, 1e-4);
  }
}

TEST(Oberflaechen, WasJedesElementBeitraegt) {
  using Satz = std::vector<int>;
  // A solid whose bottom and top have the same nodes yields a single face in types 112 and 109,
  // while 212 keeps its six sides, even those with repeated corners. Middle nodes never reach a
  // face, and a beam reports its type instead of the colour 7.
  const struct {
    int typ;
    Satz knoten;
    std::vector<Satz> flaechen;
  } faelle[] = {
      {101, {1, 2}, {{1, 101, 1, 2, 0, 0}}},
      {199, {3}, {{1, 7, 3, 0, 0, 0}}},
      {203, {1, 2, 3}, {{1, 7, 1, 2, 3, 0}}},
      {191, {1, 2, 3, 4, 5, 6}, {{1, 7, 1, 2, 3, 0}}},
      {105, {1, 2, 3, 4, 5, 6, 7, 8}, {{1, 7, 1, 2, 3, 4}}},
      {112, {1, 2, 3, 4, 1, 2, 3, 4}, {{1, 7, 1, 2, 3, 4}}},
      {109, {1, 2, 3, 1, 2, 3}, {{1, 7, 1, 2, 3, 0}}},
      {106, {1, 2, 3, 4}, {{1, 7, 1, 2, 3, 0}, {1, 7, 2, 1, 4, 0}, {1, 7, 3, 2, 4, 0}, {1, 7, 1, 3, 4, 0}}},
      {212,
       {1, 2, 3, 4, 1, 2, 3, 4},
       {{1, 7, 1, 2, 3, 4}, {1, 7, 1, 4, 3, 2}, {1, 7, 2, 1, 1, 2}, {1, 7, 3, 2, 2, 3}, {1, 7, 4, 3, 3, 4}, {1, 7, 1, 4, 4, 1}}},
      {-104, {1, 2, 3, 4}, {}},
      {150, {1, 2, 3}, {}},
  };
  for (const auto& fall : faelle) {
    Pruefnetz netz;
    // Nodes 1 to 8 must exist before the element refers to them.
    for (int k = 0; k < 8; ++k) netz.ecke(k, 0);
    propertyfarbe_schreiben(property_schreiben("P", PROPERTY_SOLID, 0), 7);
    Satz satz = {std::abs(fall.typ), 1, 1, static_cast<int>(fall.knoten.size())};
    satz.insert(satz.end(), fall.knoten.begin(), fall.knoten.end());
    elementshow_setzen(element_schreiben(satz.data()), 1);
    // The record is written with a positive type; a negative one is set afterwards and switches
    // the element off.
    elementtyp_aendern(1, fall.typ);
    oberflaechen_ermitteln();
    std::vector<Satz> flaechen;
    for (int i = 1; i <= oberflaechen_anzahl(); ++i) flaechen.emplace_back(oberflaechen_lesen(i), oberflaechen_lesen(i) + 6);
    EXPECT_EQ(flaechen, fall.flaechen) << fall.typ;
  }
  Pruefnetz netz;
  oberflaechen_bestimmen();
  EXPECT_EQ(oberflaechen_anzahl(), 0);
  netz.element(102, zelle(0, 0, 0), 17);
  // Beams show their type, or with the switch on a colour: 17 becomes 17 % 16 = 1.
  for (const int farbe : {102, 17 % 16}) {
    Balkenfarbe_schreiben(farbe != 102);
    oberflaechen_ermitteln();
    EXPECT_EQ(oberflaechen_lesen(1)[1], farbe);
  }
}

TEST(Oberflaechen, SchalenVerdeckenKeinenKoerper) {
  Pruefnetz netz;
  netz.element(112, zelle(0, 0, 0));
  netz.element(104, zelle(0, 0, 0));
  oberflaechen_bestimmen();
  // Six sides of the cube and the shell lying on one of them.
  EXPECT_EQ(oberflaechen_anzahl(), 7);
}

// Tetrahedra on the square side of a hexahedron: theirs are inside, the square has nothing on it that covers it whole.
TEST(Oberflaechen, DreieckeAufEinerViereckseite) {
  Pruefnetz netz;
  const std::vector<Ort> z = zelle(0, 0, 0);
  const Ort spitze = {2, 2, 8};
  netz.element(112, z);
  netz.element(106, {z[4], z[5], z[6], spitze});
  netz.element(106, {z[4], z[6], z[7], spitze});
  oberflaechen_bestimmen();
  // Of the 8 sides of the tetrahedra, the two between them and the two on the square disappear.
  EXPECT_EQ(oberflaechen_anzahl(), 6 + 4);
}

TEST(Oberflaechen, KantenFolgenDemWinkelUndDerArtDerNachbarn) {
  const struct {
    const char* fall;
    int typ1, typ2, hoehe;  // second square rises by hoehe / 16
    bool dritte;
    float winkel;
    int kante;  // whether the shared edge is drawn
  } faelle[] = {
      {"flat", 104, 104, 0, false, 10, 0},      {"inactive", 104, 104, 0, false, -10, 1},
      {"7 degrees", 104, 104, 2, false, 10, 0}, {"14 degrees", 104, 104, 4, false, 10, 1},
      {"14 of 20", 104, 104, 4, false, 20, 0},  {"T-junction", 104, 104, 0, true, 10, 1},
      {"mixed", 104, 105, 0, false, 10, 1},     {"quadratic", 105, 105, 0, false, 10, 0},
      {"series", 104, 204, 0, false, 10, 0},
  };
  for (const auto& f : faelle) {
    Pruefnetz netz;
    netz.element(f.typ1, zelle(0, 0, 0));
    netz.element(f.typ2, zelle(1, 0, 0));
    // Raising the far nodes tilts the second square: 2 / 16 is a slope of 7.1 degrees, 4 / 16 one
    // of 14.0.
    for (const int y : {0, 1}) knotenkoordinaten(netz.ecke(2, y))[2] = static_cast<float>(f.hoehe) / 16;
    if (f.dritte) netz.element(104, {{4, 0, 0}, {4, 4, 0}, {4, 4, 4}, {4, 0, 4}});
    Absolutwert_Flaechenwinkel_schreiben(f.winkel);
    oberflaechen_bestimmen();
    // Edges 1-2, 2-3, 3-4 and 4-1 have the bits 1, 2, 4 and 8. Without the shared edge the first
    // square has 13 = 15 - 2 and the second 7 = 15 - 8.
    EXPECT_EQ(oberflaechen_lesen(1)[1], 100 * (13 + 2 * f.kante)) << f.fall;  // its edge 2-3
    EXPECT_EQ(oberflaechen_lesen(2)[1], 100 * (7 + 8 * f.kante)) << f.fall;   // its edge 4-1
  }
}

// A pipe of `n` elements round a hole of radius 10 and three along it. The last one widens by 15 degrees if there is a lead-in.
void rohr(int typ, int n, bool anschnitt) {
  constexpr int laengs = 3;
  Pruefnetz netz;
  // Places at the far end are mapped to the nodes at x = 0 before elements are created, so the
  // ring closes without double nodes.
  for (int y = 0; y <= zellenschritt; ++y)  // the last element ends where the first one begins
    for (int z = 0; z <= laengs * zellenschritt; ++z) netz.orte[{n * zellenschritt, y, z}] = netz.knoten({0, y, z});
  const std::vector<std::vector<int>> tetraeder = {{1, 2, 3, 7}, {1, 3, 4, 7}, {1, 4, 8, 7},
                                                   {1, 8, 5, 7}, {1, 5, 6, 7}, {1, 6, 2, 7}};
  for (int i = 0; i < n * laengs; ++i) {
    const std::vector<Ort> z = zelle(i % n, 0, i / n);
    if (typ != E_TETRAEDER10) netz.element(typ, z);
    for (const std::vector<int>& ecken : tetraeder)
      if (typ == E_TETRAEDER10) netz.element(typ, {z[ecken[0] - 1], z[ecken[1] - 1], z[ecken[2] - 1], z[ecken[3] - 1]});
  }
  for (int k = 1; k <= knoten_anzahl(); ++k) {
    float* p = knotenkoordinaten(k);
    const double winkel = 2 * std::numbers::pi * p[0] / n;
    // The third element along the pipe runs from 2 to 3 and reaches radius 10 + tan(15 degrees),
    // about 10.27. Radius and angle are computed before p[0] and p[1] are overwritten.
    const double r = 10 + p[1] + (anschnitt ? std::max(0.f, p[2] - 2) * std::tan(std::numbers::pi / 12) : 0);
    p[0] = static_cast<float>(r * std::cos(winkel)), p[1] = static_cast<float>(r * std::sin(winkel));
  }
  oberflaechen_bestimmen();
}

// One click takes a whole hole, and ends where it widens. Linear elements are flat: their edges are creases.
TEST(Oberflaechen, EineBohrungIstEineFlaeche) {
  for (const int typ : {E_HEXAEDER20, E_TETRAEDER10, E_HEXAEDER8})
    for (const int n : {8, 32})
      for (const bool anschnitt : {false, true}) {
        SCOPED_TRACE(formatiert("%i, %i elements, lead-in %i", typ, n, anschnitt));
        rohr(typ, n, anschnitt);
        const auto in_bohrung = [](int i) {
          // Corners in the widened part lie beyond 10.001, so its faces drop out although they
          // begin at radius 10.
          return std::ranges::all_of(oberflaechenecken(oberflaechen_lesen(i)), [](int k) {
            const Vektor p = knotenort(k);
            return std::hypot(p.x, p.y) < 10.001;
          });
        };
        const int start = ersten_suchen(oberflaechen_anzahl(), in_bohrung);
        const std::vector<int> flaechen = flaechen_ueber_flaechenwinkel(start), nummern = bauteilflaechen_bestimmen();
        EXPECT_TRUE(std::ranges::all_of(flaechen, in_bohrung));
        const int reihen = anschnitt ? 2 : 3;
        // Flat elements meet at 45 or 11.25 degrees, so the click takes just one strip along the
        // pipe. Curved ones give the whole round, with two triangles per cell for tetrahedra.
        EXPECT_EQ(flaechen.size(), typ == E_HEXAEDER8 ? reihen : reihen * n * (typ == E_TETRAEDER10 ? 2 : 1));
        // The numbering of all faces of the part must agree with the single click, neither
        // splitting the hole nor joining it with others.
        EXPECT_EQ(std::ranges::count(nummern, nummern[start]), flaechen.size());
      }
}

// Between a plane and a fillet there is no angle, but a face of the part ends there: one click is to choose only the plane.
TEST(Oberflaechen, EineFlaecheEndetWoDieRundungBeginnt) {
  for (const float biegung : {0.f, 0.003f, 0.02f}) {
    Pruefnetz netz;
    for (const int x : {0, 1}) netz.element(105, zelle(x, 0, 0));
    // Only the two middle nodes at x = 1.5 move, so the corners stay in one plane. A rise of 0.02
    // bends the second square by about 4.6 degrees at the shared edge: below the limit of 10, yet
    // the selection has to stop there.
    for (int k = 1; k <= knoten_anzahl(); ++k)
      if (float* p = knotenkoordinaten(k); p[0] > 1 && p[0] < 2) p[2] += biegung;
    Absolutwert_Flaechenwinkel_schreiben(10);
    oberflaechen_bestimmen();
    EXPECT_EQ(flaechen_ueber_flaechenwinkel(1).size(), biegung > 0.01f ? 1 : 2) << biegung;
  }
}
