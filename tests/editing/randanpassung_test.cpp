/*
 * Checks how the undivided neighbours of refined elements are fitted to them, so that the mesh
 * joins at its nodes and needs no ties. A Zerlegung gathers one refinement: elements or single
 * edges are divided in it, then rand_anpassen deals with the neighbours, and after that it is
 * closed. The finished mesh is judged by its volume or area, by the shape of its elements and by
 * how often a side occurs. Random choices start from fixed seeds.
 */
#include "editing/randanpassung.h"

#include <gtest/gtest.h>

#include <functional>
#include <map>

#include "editing/elementzerlegung.h"
#include "mesh/elementmass.h"
#include "model/mpc.h"
#include "model/netzmass.h"
#include "model/randbedingung.h"
#include "model/sets.h"
#include "model/verweise.h"

using namespace korvex;

namespace {

// Halves these elements and fits the others to them.
void halbieren_mit_rand(const std::vector<int>& elemente) {
  // Taken before the first division, because rand_anpassen needs the number of old elements and
  // dividing can add new ones.
  const int anzahl = element_anzahl();
  Zerlegung zerlegung = zerlegung_beginnen();
  for (const int e : elemente) element_zerlegen(zerlegung, e, 2, 1, ALLE_KANTEN);
  rand_anpassen(zerlegung, anzahl);
  zerlegung_abschliessen(zerlegung);
  EXPECT_EQ(zerlegung.knotennummer, knoten_anzahl());
  EXPECT_TRUE(zaehler_stimmen());
}

std::vector<int> sortiert(std::vector<int> knoten) {
  std::ranges::sort(knoten);
  return knoten;
}

// Comparing floats exactly works here: 0 and n are whole numbers, and a node halfway between two
// nodes of such a plane has the same coordinate as they do.
bool in_einer_aussenebene(const std::vector<int>& knoten, int n) {
  for (int achse = 0; achse < 3; ++achse)
    for (const float wand : {0.f, static_cast<float>(n)})
      if (std::ranges::all_of(knoten, [=](int k) { return knotenkoordinaten(k)[achse] == wand; })) return true;
  return false;
}

// Triangles that neither belong to two solids nor lie outside nor on the quadrilateral side of a wedge.
int risse(int n) {
  // Two solids list a common triangle from different corners and in different directions. Sorted
  // nodes give both the same key, and std::ranges::includes needs that order too.
  std::map<std::vector<int>, int> dreiecke;
  std::vector<std::vector<int>> keilseiten;
  for (int e = 1; e <= element_anzahl(); ++e)
    for (const std::vector<int>& seite : seiten(e))
      seite.size() == 4 ? keilseiten.push_back(sortiert(seite)) : void(++dreiecke[sortiert(seite)]);
  // A triangle should occur once on the outside and twice inside. One that occurs once inside
  // still passes if a quadrilateral side has its three nodes, as {2, 5, 7, 9} has {2, 5, 7}: two
  // triangles can cover one such side.
  return std::ranges::count_if(dreiecke, [&](const auto& d) {
    const bool am_keil = std::ranges::any_of(keilseiten, [&](const auto& k) { return std::ranges::includes(k, d.first); });
    return d.second != (in_einer_aussenebene(d.first, n) ? 1 : 2) && !(d.second == 1 && am_keil);
  });
}

}  // namespace

// Every way in which up to three edges of a tetrahedron can be divided, in any order of the nodes.
TEST(Randanpassung, TetraederMitBisZuDreiGeteiltenKanten) {
  constexpr int n = 3;
  std::mt19937 zufall(11);
  std::set<int> muster;
  for (int lauf = 0; lauf < 8; ++lauf) {
    Pruefnetz netz;
    // The corners are made in random order before the block is built on them, so that node numbers
    // don't follow the places. Entry 27 is the corner x = 27 % 4 = 3, y = 6 % 4 = 2, z = 6 / 4 =
    // 1.
    std::vector<int> folge((n + 1) * (n + 1) * (n + 1));
    for (std::size_t i = 0; i < folge.size(); ++i) folge[i] = i;
    std::ranges::shuffle(folge, zufall);
    for (const int i : folge) netz.ecke(i % (n + 1), i / (n + 1) % (n + 1), i / (n + 1) / (n + 1));
    block(netz, 106, n);

    const int elemente = element_anzahl();
    Zerlegung zerlegung = zerlegung_beginnen();
    std::vector<int> geteilte(elemente + 1);                    // bits of the edges
    const auto kantenbit = [](int element, const int* enden) {  // 0 = not its edge
      const int* knoten = elementknoten_lesen(element);
      for (int s = 0; s < 6; ++s) {
        // Type 107 has a node on each of the six edges, so its table names the ends of the edges
        // of a 106 too. With minmax the direction of an edge doesn't matter.
        const Kantenmitte kante = kantenmitten(107)[s];
        if (std::minmax(knoten[kante.ecke1], knoten[kante.ecke2]) == std::minmax(enden[0], enden[1])) return 1 << s;
      }
      return 0;
    };
    for (int versuch = 0; versuch < 3 * elemente; ++versuch) {
      const int e = 1 + zufall() % elemente;
      const Kantenmitte kante = kantenmitten(107)[zufall() % 6];
      const int ecken[] = {elementknoten_lesen(e)[kante.ecke1], elementknoten_lesen(e)[kante.ecke2]};
      // Several tetrahedra share an edge, so its bit is tried in a copy for all of them first. If
      // one has the edges 0, 2 and 5 already, bits 37, a fourth edge is dropped for everybody.
      std::vector<int> danach = geteilte;
      for (int i = 1; i <= elemente; ++i) danach[i] |= kantenbit(i, ecken);
      if (std::ranges::any_of(danach, [](int bits) { return std::popcount(unsigned(bits)) > 3; })) continue;
      geteilte = danach;
      // This gives the edge its middle node and divides no element: splitting the tetrahedra is
      // left to rand_anpassen.
      mittelknoten_bestimmen(zerlegung, 2, ecken);
    }
    // Element numbers start at 1, so entry 0 belongs to no element and must not count as a
    // pattern.
    muster.insert(geteilte.begin() + 1, geteilte.end());
    rand_anpassen(zerlegung, elemente);
    zerlegung_abschliessen(zerlegung);
    EXPECT_EQ(mpc_anzahl(), 0);
    EXPECT_NEAR(gesamtvolumen(), n * n * n, 1e-5);
    for (int e = 1; e <= element_anzahl(); ++e) ASSERT_GT(kleinste_jacobideterminante(e), 1e-3);
    EXPECT_EQ(risse(n), 0);
    EXPECT_TRUE(zaehler_stimmen());
  }
  // None, one, two or three out of six edges: 42 patterns. With fewer runs or tries some may not
  // turn up, and this fails although the division is right.
  EXPECT_EQ(muster.size(), 1u + 6 + 15 + 20);
}

// Any choice of halved shells leaves a mesh without gaps: every edge inside belongs to two of them.
TEST(Randanpassung, SchalenNebenHalbierten) {
  constexpr int n = 6;
  std::mt19937 zufall(5);
  for (const int typ : {104, 203})
    for (int lauf = 0; lauf < 10; ++lauf) {
      Pruefnetz netz;
      for (int i = 0; i < n * n; ++i) {
        const std::vector<Ort> z = zelle(i % n, i / n, 0);
        if (typ == 104) netz.element(typ, z);
        if (typ == 203) netz.element(typ, {z[0], z[1], z[2]}), netz.element(typ, {z[0], z[2], z[3]});
      }
      std::vector<int> gewaehlte;
      // Run 0 halves nothing, run 9 about nine elements in ten.
      for (int e = 1; e <= element_anzahl(); ++e)
        if (zufall() % 10 < static_cast<unsigned>(lauf)) gewaehlte.push_back(e);
      halbieren_mit_rand(gewaehlte);
      EXPECT_EQ(mpc_anzahl(), 0);

      std::map<std::pair<int, int>, int> kanten;
      double flaeche = 0;
      for (int e = 1; e <= element_anzahl(); ++e) {
        // The number of nodes may change, but the hundreds must stay: a triangle is 103 in the
        // mesh of 104 and 203 in that of 203.
        EXPECT_EQ(elementtyp_lesen(e), typ / 100 * 100 + elementknoten_lesen(e)[0]);
        const std::vector<int> ecken = seiten(e)[0];
        for (std::size_t i = 0; i < ecken.size(); ++i) {
          const int a = ecken[i], b = ecken[(i + 1) % ecken.size()], c = ecken[(i + 2) % ecken.size()];
          // This is twice the area of three successive corners, positive if they turn left. An
          // element that is flipped, dented or almost straight at a corner fails.
          EXPECT_GT(kreuzprodukt(ort(b) - ort(a), ort(c) - ort(a)).z, 0.1);
          ++kanten[std::minmax(a, b)];
        }
        flaeche += elementvolumen_bestimmen(elementtyp_lesen(e), elementknoten_lesen(e));
      }
      EXPECT_NEAR(flaeche, n * n, 1e-4);
      for (const auto& [kante, anzahl] : kanten)
        EXPECT_EQ(anzahl, in_einer_aussenebene({kante.first, kante.second, kante.first}, n) && anzahl == 1 ? 1 : 2);
    }
}

// Element 1 becomes four. Its neighbour is divided in two to take up the middle node of the common
// edge, 4 + 2 = 6. In a set, under a load or with its show value at 0 it stays whole, 4 + 1 = 5,
// and that node is tied.
TEST(Randanpassung, WasBleibenMuss) {
  const auto in_set = [](int e) { elementset_schreiben("S"), elementsetelement_schreiben(e); };
  const auto belastet = [](int e) {
    const int last[] = {5, R_FLAECHENLAST, e, 1, 0, 0};
    randbedingungen_schreiben(last);
  };
  const std::function<void(int)> vorgaben[] = {[](int) {}, in_set, belastet, [](int e) { elementshow_setzen(e, 0); }};
  // The reference matters: the address tells the first entry, which demands nothing, from the
  // others, and a copy would never match.
  for (const auto& vorgabe : vorgaben) {
    Pruefnetz netz;
    netz.gitter(104, 2, 1);
    vorgabe(2);
    halbieren_mit_rand({1});
    EXPECT_EQ(element_anzahl(), &vorgabe == vorgaben ? 6 : 5);
    EXPECT_EQ(mpc_anzahl(), &vorgabe == vorgaben ? 0 : 1);  // tied instead
  }
}

// Whatever is halved in a block, a ball or any choice: where more than three edges of a neighbour are divided, it is halved too,
// and everything fits.
TEST(Randanpassung, NahtlosUmJedeAuswahl) {
  std::mt19937 zufall(9);
  const auto in_der_kugel = [](int e) {
    // Starting from -3, a quarter of each corner adds up to the centroid as seen from (3, 3, 3),
    // the middle of the block with n = 6.
    Vektor mitte = {-3, -3, -3};
    for (int i = 1; i <= 4; ++i) mitte = mitte + 0.25 * ort(elementknoten_lesen(e)[i]);
    return laenge(mitte) < 2;
  };
  for (const int prozent : {0, 3, 10, 30, 60, 90}) {
    // 0 stands for the ball. With radius 2 it needs the larger block, where a layer of 1 remains
    // around it.
    const int n = prozent ? 3 : 6;
    Pruefnetz netz;
    block(netz, 106, n);
    std::vector<int> gewaehlte;
    for (int e = 1; e <= element_anzahl(); ++e)
      if (prozent ? static_cast<int>(zufall() % 100) < prozent : in_der_kugel(e)) gewaehlte.push_back(e);
    halbieren_mit_rand(gewaehlte);
    EXPECT_EQ(mpc_anzahl(), 0);
    EXPECT_EQ(risse(n), 0) << prozent;
    EXPECT_NEAR(gesamtvolumen(), n * n * n, 1e-4);
    // The sum of the volumes would not show a flattened element, so each one is checked by itself.
    for (int e = 1; e <= element_anzahl(); ++e) ASSERT_GT(kleinste_jacobideterminante(e), 1e-3);
  }
}
