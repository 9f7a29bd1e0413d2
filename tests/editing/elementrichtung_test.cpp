/*
 * Checks the turning of solids, so that a picked side becomes their first one, and the turning
 * over of shells. In both cases side numbers change, and loads and walls have to move along with
 * them. The tests therefore describe the loaded sides by their corner nodes before and after the
 * change and compare the two. For solids, the search first returns pairs of element and side,
 * which are then handed to the turning function.
 */
#include "editing/elementrichtung.h"

#include <gtest/gtest.h>

#include "model/netzmass.h"
#include "model/randbedingungsziele.h"

using namespace korvex;

namespace {

using Liste = std::vector<int>;

Liste knoten(int element) {
  const std::span<const int> liste = zaehlinhalt(elementknoten_lesen(element));
  return {liste.begin(), liste.end()};
}

void mitten_pruefen() {
  for (int e = 1; e <= element_anzahl(); ++e)
    for (const auto& [mitte, a, b] : kantenmitten(elementtyp_lesen(e))) {
      // This copy of the node list counts from 0, while the triples of kantenmitten count from 1.
      const Liste k = knoten(e);
      EXPECT_LT(laenge(2 * ort(k[mitte - 1]) - (ort(k[a - 1]) + ort(k[b - 1]))), 1e-6);
    }
}

// The corners of the sides that bear a load or a wall, with its value.
std::multiset<std::pair<std::set<int>, float>> belastete_seiten() {
  // Sets of corners depend neither on the side number nor on the order of the nodes, so the result
  // stays equal as long as the loads stay in place. The multiset keeps equal loads apart.
  std::multiset<std::pair<std::set<int>, float>> seiten;
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    const int* b = randbedingungen_lesen(i);
    for (const int e : zielelemente(b)) {
      // On shells, positions above 10 mean pressure on an edge: 11 is edge 1. Position 1 is the
      // face itself.
      const bool druckkante = b[RW_TYP] == R_FLAECHENLAST && ist_schale(elementtyp_lesen(e)) && b[RW_STELLE] > 10;
      const bool flaeche = b[RW_TYP] == R_FLAECHENLAST && ist_schale(elementtyp_lesen(e)) && b[RW_STELLE] == 1;
      int ecken[5] = {};
      seitenknoten_ohne_physik_bestimmen(flaeche, e, b[RW_STELLE] - (druckkante ? 10 : 0), ecken);
      seiten.emplace(std::set<int>(ecken + 1, ecken + 1 + ecken[0]), integer2float(b[RW_WERT]));
    }
  }
  return seiten;
}

void last(int typ, int ziel, int seite, float wert) {
  // The first entry counts the five that follow. A negative target is an element set, so -1 is the
  // first set. The value is stored as the bits of a float.
  const int b[] = {5, typ, ziel, seite, 0, float2integer(wert)};
  randbedingungen_schreiben(b);
}

}  // namespace

TEST(Elementrichtung, JedeSeiteKommtNachUnten) {
  const Liste zustaende[] = {{1, 2, 3, 4, 5, 6, 7, 8}, {5, 6, 2, 1, 8, 7, 3, 4}, {6, 7, 3, 2, 5, 8, 4, 1},
                             {7, 8, 4, 3, 6, 5, 1, 2}, {8, 5, 1, 4, 7, 6, 2, 3}, {6, 5, 8, 7, 2, 1, 4, 3}};
  int liste[] = {8, 1, 2, 3, 4, 5, 6, 7, 8};
  for (int schritt = 0; schritt < 6; ++schritt) {
    // The turns add up, as the same list is passed on from step to step. After six steps each side
    // has been at the first four places once.
    ausrichtungselement_drehen(schritt, E_HEXAEDER8, liste);
    EXPECT_EQ(Liste(liste + 1, liste + 9), zustaende[schritt]);
  }
}

// Three nodes of any side bring it to the bottom of all elements in its layer; loads stay on their sides.
TEST(Elementrichtung, VolumenInSchichten) {
  std::mt19937 zufall(3);
  for (const int typ : {E_HEXAEDER8, E_HEXAEDER20, E_KEIL6, E_KEIL15}) {
    Pruefnetz netz;
    block(netz, typ, 3);
    // Pairs of element and side bring the block into a mixed state first. Wedges only use sides 1
    // and 2, so that a triangle stays at the bottom.
    for (int e = 1; e <= element_anzahl(); ++e)  // in any state
      elemente_ausrichten(Liste{e, 1 + static_cast<int>(zufall() % (elementgestalt(typ).ecken == 8 ? 6 : 2))});
    elementset_schreiben("ALLE");
    for (int e = 1; e <= element_anzahl(); ++e) elementsetelement_schreiben(e);
    last(R_FLAECHENLAST, -1, 2, 5);
    // The value is the element number, so a load that ends up on another element is noticed. Sides
    // 1 to 5 exist on wedges and hexahedra alike.
    for (int e = 1; e <= element_anzahl(); ++e) last(e % 2 ? R_FLAECHENLAST : R_WAND, e, 1 + e % 5, static_cast<float>(e));
    const auto lasten = belastete_seiten();

    const auto knoten_bei = [&](int x, int y) { return netz.orte.at({4 * x, 4 * y, 12}); };
    const Liste paare = ausrichtung_bestimmen(std::array{knoten_bei(1, 1), knoten_bei(2, 1), knoten_bei(2, 2)});
    // Two entries per element and one of three layers: 27 hexahedra give 18 entries.
    EXPECT_EQ(paare.size(), 2u * element_anzahl() / 3);  // the upper layer
    elemente_ausrichten(paare);
    for (std::size_t i = 0; i < paare.size(); i += 2)
      for (int k = 0; k < elementgestalt(typ).ecken; ++k)
        EXPECT_EQ(ort(knoten(paare[i])[k]).z, k < elementgestalt(typ).ecken / 2 ? 3 : 2) << paare[i];
    EXPECT_EQ(belastete_seiten(), lasten);
    mitten_pruefen();
    for (int e = 1; e <= element_anzahl(); ++e) ASSERT_GT(kleinste_jacobideterminante(e), 0.9) << e;
    // Nodes that don't belong to one side, or a node given twice, pick no side.
    EXPECT_TRUE(ausrichtung_bestimmen(std::array{knoten_bei(0, 0), knoten_bei(2, 0), knoten_bei(2, 2)}).empty());
    EXPECT_TRUE(ausrichtung_bestimmen(std::array{knoten_bei(0, 0), knoten_bei(0, 0), knoten_bei(1, 0)}).empty());
  }
}

// Another property and a pyramid end the layer, a reduced hexahedron does not.
TEST(Elementrichtung, WasDieSchichtBegrenzt) {
  for (const auto& [typ, property, erreicht] :
       {std::tuple{E_HEXAEDER8, 1, 3}, {E_HEXAEDER8, 2, 1}, {E_HEXAEDER8_REDUZIERT, 1, 3}, {E_PYRAMIDE5, 1, 1}}) {
    Pruefnetz netz;
    netz.element(E_HEXAEDER8, zelle(0, 0, 0), 1);
    netz.element(typ, zelle(1, 0, 0), property);
    netz.element(E_HEXAEDER8, zelle(2, 0, 0), 1);
    const Liste k = knoten(1);
    // The last hexahedron would fit by itself, but it isn't reached once the middle element ends
    // the layer.
    EXPECT_EQ(ausrichtung_bestimmen(std::array{k[4], k[5], k[7]}).size(), 2u * erreicht) << typ;
  }
}

// Turned twice, everything is as before; once, each load is still on its edge.
TEST(Elementrichtung, SchalenUmdrehen) {
  for (const int typ : {E_DREIECK3, E_DREIECK6, E_VIERECK4_REDUZIERT, E_VIERECK8}) {
    Pruefnetz netz;
    netz.gitter(typ, 3, 1);
    elementset_schreiben("S");
    for (const int e : {1, 2}) elementsetelement_schreiben(e);
    last(R_FLAECHENLAST, 1, 1, 4);
    last(R_FLAECHENLAST, -1, 1, 5);
    last(R_FLAECHENLAST, 3, 11, 6);
    last(R_WAND, 3, 1, 7);
    const int ohne_set = randbedingungen_anzahl();
    last(R_FLAECHENLAST, -1, 12, 8);
    const auto lasten = belastete_seiten();
    const Liste vorher = knoten(3);
    schalen_umdrehen(Liste{1, 3});
    // The first corner stays and the others are reversed, so the second place now holds the former
    // last corner.
    EXPECT_EQ(knoten(3)[1], vorher[elementgestalt(typ).ecken - 1]);
    mitten_pruefen();
    EXPECT_EQ(belastete_seiten(), lasten);
    // Only shell 1 of the set is turned, so a load on edge 2 of the set may need two records. In a
    // triangle edge 2 keeps its number, but in a quadrilateral it becomes edge 3 and the record
    // has to be split.
    EXPECT_EQ(randbedingungen_anzahl(), ohne_set + (ist_schale(typ) && elementgestalt(typ).ecken == 3 ? 1 : 2)) << typ;
    schalen_umdrehen(Liste{1, 3});
    EXPECT_EQ(knoten(3), vorher);
    EXPECT_EQ(belastete_seiten(), lasten);
  }
}
