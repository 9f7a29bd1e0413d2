/*
 * Checks changes that replace elements by others: between linear and quadratic types, from pairs
 * of triangles to quadrilaterals, and from elements with coinciding corners to simpler ones.
 * Conversions are ordered through a prepost record that lists the elements, and the results are
 * read back from the model. Besides the new types, the tests follow what hangs on an element, such
 * as its number, property, sets, loads and visibility. Replaced elements are only marked at first,
 * so old and new ones stand side by side when they are compared.
 */
#include "editing/elementumbau.h"

#include <gtest/gtest.h>

#include "mesh/elementmass.h"
#include "model/einstellungen.h"
#include "model/geometrie.h"
#include "model/mpc.h"
#include "model/netzmass.h"
#include "model/randbedingung.h"
#include "model/sets.h"
#include "model/verweise.h"

using namespace korvex;

namespace {

using Liste = std::vector<int>;

// Opens a record under the key, adds the elements to it with key 0 and runs the conversion. After
// each run the counters and the references in the whole model have to be consistent.
void umwandeln(int key, int von, int bis) {
  prepost_definieren();
  prepost_eintrag(key, 0);
  for (int e = von; e <= bis; ++e) prepost_eintrag(0, e);
  element_typ_modifizieren_speichern(key);
  EXPECT_TRUE(zaehler_stimmen());
  EXPECT_EQ(verweisfehler_suchen().satz, 0);
}

void mitten_pruefen() {
  for (int e = 1; e <= element_anzahl(); ++e)
    for (const auto& [mitte, a, b] : kantenmitten(elementtyp_lesen(e))) {
      const int* k = elementknoten_lesen(e);
      EXPECT_LT(laenge(2 * ort(k[mitte]) - (ort(k[a]) + ort(k[b]))), 1e-6);
    }
}

Liste knotenliste(int element) {
  const std::span<const int> liste = zaehlinhalt(elementknoten_lesen(element));
  return {liste.begin(), liste.end()};
}

}  // namespace

// In two steps the second half takes over the mid-side nodes of the first.
TEST(Elementumbau, ZuQuadratischUndZurueck) {
  // 125 corners and one node on each of the 300 edges make 425 for n = 4. Mid-side nodes made
  // twice along the border of the two halves would exceed this.
  constexpr int n = 4, knoten = (n + 1) * (n + 1) * (n + 1) + 3 * n * (n + 1) * (n + 1);
  for (const int erste : {n * n * n, n * n * n / 2}) {
    Pruefnetz netz;
    netz.wuerfel(112, n);
    // Numbers that differ from the position show whether sets and loads still point to the same
    // element: position 40 has number 960, and position 41 has 959.
    for (int e = 1; e <= element_anzahl(); ++e) elementnummer_modifizieren(e, 1000 - e);
    elementset_schreiben("S");
    for (const int e : {2, 40}) elementsetelement_schreiben(e);
    const int last[] = {5, R_FLAECHENLAST, 41, 1, 0, 0};
    randbedingungen_schreiben(last);
    const Liste vorher = knotenliste(17);

    umwandeln(ZU_QUADRATISCH, 1, erste);
    if (erste < element_anzahl()) umwandeln(ZU_QUADRATISCH, erste + 1, element_anzahl());
    EXPECT_EQ(knoten_anzahl(), knoten);
    EXPECT_EQ(elementtyp_lesen(17), 113);
    mitten_pruefen();
    umwandeln(ZU_LINEAR, 1, element_anzahl());
    // The corners come back as they were, but the type doesn't: 112 returns as 212.
    EXPECT_EQ(knotenliste(17), vorher);
    EXPECT_EQ(elementtyp_lesen(17), 212);
    EXPECT_EQ(elementnummer_lesen(elementsetelement_lesen(1)[2]), 960);
    EXPECT_EQ(elementnummer_lesen(randbedingungen_lesen(1)[2]), 959);
  }
}

TEST(Elementumbau, JederTypHatSeinGegenstueck) {
  // Two linear types may share one quadratic type, so the way back can't restore the first one:
  // 103 and 203 both become 191, which turns into 103.
  const struct {
    int typ, quadratisch, zurueck;
  } faelle[] = {{103, 191, 103}, {203, 191, 103}, {104, 105, 104}, {204, 105, 104}, {106, 107, 106},
                {192, 193, 192}, {109, 110, 109}, {112, 113, 212}, {212, 113, 212}, {101, 101, 101}};
  for (const auto& [typ, quadratisch, zurueck] : faelle) {
    Pruefnetz netz;
    netz.element(typ, einzelecken(typ));
    elementshow_setzen(1, -1);
    parameter_schreiben(P_FEHLER, 3);  // of an earlier import
    umwandeln(ZU_QUADRATISCH, 1, 1);
    EXPECT_EQ(elementtyp_lesen(1), quadratisch);
    EXPECT_EQ(elementknoten_lesen(1)[0], elementgestalt(quadratisch).knoten);
    mitten_pruefen();
    umwandeln(ZU_LINEAR, 1, 1);
    EXPECT_EQ(elementtyp_lesen(1), zurueck);
    // A converted element becomes visible. Type 101 has no counterpart and keeps its state.
    EXPECT_EQ(elementshow_lesen(1), typ == 101 ? -1 : 1);
  }
}

TEST(Elementumbau, DreieckePaaren) {
  Pruefnetz netz;
  prepost_definieren();
  const Ort a = {0, 0, 0}, b = {4, 0, 0}, c = {4, 4, 0}, d = {0, 4, 0};
  const Ort e = {8, 0, 0}, f = {8, 4, 0}, g = {4, 4, 9}, h = {9, 9, 0};
  netz.element(203, {a, b, c}, 5);
  netz.element(103, {b, e, f});
  netz.element(103, {a, c, d});
  netz.element(103, {b, f, c});
  netz.element(103, {d, c, g});  // upright
  netz.element(103, {e, h, f});  // too flat an angle
  for (int i = 1; i <= 6; ++i) element_markieren(i, GEWAEHLT);
  EXPECT_EQ(ausgewaehle_dreiecke_zu_vierecken_vereinen(32220), 0);
  ASSERT_EQ(prepost_anzahl(), 1);
  // After the key comes the count 4, then the pairs: 1 and 3 share the diagonal from a to c, 2 and
  // 4 that from b to f.
  EXPECT_EQ(Liste(prepost_lesen(1), prepost_lesen(1) + 6), (Liste{32220, 4, 1, 3, 2, 4}));
  // Paired triangles lose their mark. The two without a partner keep it, which gives the sum of 2.
  EXPECT_EQ(element_markieren(4, 0) + element_markieren(5, 0) + element_markieren(6, 0), 2);

  // Entries 1 and 2 name the pair, and the call fills the four corners in from entry 4. Triangles
  // 2 and 3 have no common edge and are refused.
  int satz[8] = {0, 1, 3}, fremde[8] = {0, 2, 3};
  EXPECT_EQ(benachbarte_dreiecke(1, satz), 1);
  EXPECT_EQ(benachbarte_dreiecke(1, fremde), 0);
  benachbarte_dreiecke(3, satz);
  benachbarte_dreiecke(2, satz);
  // The two calls together make one quadrilateral, not one each. It takes number and property from
  // triangle 1.
  ASSERT_EQ(element_anzahl(), 7);
  EXPECT_EQ(knotenliste(7), Liste(satz + 4, satz + 8));
  EXPECT_EQ(elementtyp_lesen(7), 204);
  EXPECT_EQ(elementnummer_lesen(7), 1);
  EXPECT_EQ(elementproperty_lesen(7), 5);
  EXPECT_EQ(elementvolumen_bestimmen(204, elementknoten_lesen(7)), 1);
  EXPECT_EQ(element_markieren(1, 0) & element_markieren(3, 0), GEWAEHLT);
}

// Neither a twin nor a neighbour that lies the other way round, nor an edge of three triangles.
TEST(Elementumbau, DreieckeOhnePartner) {
  const std::vector<Ort> z = zelle(0, 0, 0);
  // In the second mesh both triangles run along their common edge from z[2] to z[0]. Neighbours
  // oriented alike would run along it in opposite directions.
  const std::vector<std::vector<std::vector<Ort>>> netze = {{{z[0], z[1], z[2]}, {z[0], z[1], z[2]}},
                                                            {{z[0], z[1], z[2]}, {z[0], z[3], z[2]}},
                                                            {{z[0], z[1], z[2]}, {z[0], z[2], z[3]}, {z[0], z[2], z[4]}}};
  for (const auto& dreiecke : netze) {
    Pruefnetz netz;
    prepost_definieren();
    for (const auto& ecken : dreiecke) element_markieren(netz.element(103, ecken), GEWAEHLT);
    ausgewaehle_dreiecke_zu_vierecken_vereinen(32220);
    EXPECT_EQ(prepost_anzahl(), 0);
  }
  // A triangle can't be paired with itself.
  int zwillinge[8] = {0, 1, 1};
  EXPECT_EQ(benachbarte_dreiecke(1, zwillinge), 0);
}

// Corners that fall together, each onto the one before it in the list. What is left fills the same space.
TEST(Elementumbau, ZusammengefalleneElemente) {
  // For a hexahedron, {1, 2, 5, 6} puts node 2 onto 1 and node 6 onto 5. Two opposite edges of a
  // side vanish and a wedge remains. If only one edge vanishes, or diagonal corners meet, no wedge
  // is left and the rest is 0.
  const struct {
    int typ;
    Liste paare;
    int rest;  // its type, 0 = none
  } faelle[] = {{104, {2, 3}, 103},       {204, {1, 4}, 203},       {104, {1, 2}, 103},       {104, {1, 3}, 0},
                {104, {1, 2, 3, 4}, 0},   {103, {1, 2}, 0},         {112, {1, 2}, 0},         {112, {1, 2, 5, 6}, 109},
                {112, {2, 3, 6, 7}, 109}, {212, {3, 4, 7, 8}, 109}, {112, {1, 4, 5, 8}, 109}, {112, {1, 5, 2, 6}, 109},
                {112, {2, 6, 3, 7}, 109}, {112, {3, 7, 4, 8}, 109}, {112, {1, 5, 4, 8}, 109}, {112, {1, 4, 2, 3}, 109},
                {112, {1, 2, 3, 4}, 109}, {112, {5, 8, 6, 7}, 109}, {112, {5, 6, 7, 8}, 109}, {112, {1, 3, 5, 7}, 0},
                {112, {1, 5, 3, 7}, 0},   {106, {1, 4}, 0}};
  for (const auto& [typ, paare, rest] : faelle) {
    SCOPED_TRACE(typ + 1000 * paare[0] + 10000 * paare[1]);
    Pruefnetz netz;
    netz.element(typ, einzelecken(typ), 3);
    EXPECT_EQ(element_ist_degeneriert(1), 0);
    int* knoten = elementknoten_lesen(1);
    // Entry 0 is the node count, so the corner numbers serve directly as indices.
    for (std::size_t i = 0; i < paare.size(); i += 2) knoten[paare[i + 1]] = knoten[paare[i]];
    EXPECT_EQ(element_ist_degeneriert(1), 1);
    // Measured after the corners have been joined, since the new element has to fill what is left
    // and not the former shape.
    const float flaeche = elementvolumen_bestimmen(typ, knoten);
    const double raum = volumen(1);
    // The result tells whether a replacement was written. The old element is marked in either
    // case.
    EXPECT_EQ(degenerierte_elmente_bearbeiten(1), rest != 0);
    EXPECT_EQ(element_markieren(1, 0), GEWAEHLT);
    ASSERT_EQ(element_anzahl(), rest ? 2 : 1);
    if (!rest) continue;
    EXPECT_EQ(elementtyp_lesen(2), rest);
    EXPECT_EQ(elementproperty_lesen(2), 3);
    EXPECT_NEAR(rest == 109 ? volumen(2) : elementvolumen_bestimmen(rest, elementknoten_lesen(2)), rest == 109 ? raum : flaeche,
                1e-6);
    EXPECT_EQ(element_ist_degeneriert(2), 0);
  }
}

TEST(Elementumbau, ConstraintsMitWiederholtenKnoten) {
  // Pairs of node and weight. Node 2 appears with 20 and 40 and is kept once, at its first place,
  // with 60. In the last row a single node remains, which is too few, so the constraint is marked.
  const struct {
    Liste paare, uebrig;
  } faelle[] = {{{1, 10, 2, 20, 3, 30}, {1, 10, 2, 20, 3, 30}},
                {{1, 10, 2, 20, 3, 30, 2, 40, 4, 50}, {1, 10, 2, 60, 3, 30, 4, 50}},
                {{1, 10, 1, 20, 1, 30}, {1, 10}}};
  for (const auto& [paare, uebrig] : faelle) {
    Pruefnetz netz;
    for (int x = 0; x < 4; ++x) netz.ecke(x, 0);
    Liste satz = {MPC_RBE3, 7, 0, 99, static_cast<int>(paare.size())};
    satz.insert(satz.end(), paare.begin(), paare.end());
    const int m = mpc_schreiben(satz.data());
    mpcnamen_schreiben("DECKEL", "FLANSCH");
    // Counts a node once per entry, so a repeated one starts too high. Removing the repetition has
    // to take the surplus off again.
    for (std::size_t i = 0; i < paare.size(); i += 2) element_am_knoten(paare[i]);
    // Negative numbers stand for constraints, positive ones for elements.
    EXPECT_EQ(element_ist_degeneriert(-m), paare != uebrig);
    degenerierte_elmente_bearbeiten(-m);
    const std::span<const int> rest = zaehlinhalt(mpcknoten_lesen(m));
    EXPECT_EQ(Liste(rest.begin(), rest.end()), uebrig);
    EXPECT_EQ(mpc_markieren(m, 0), uebrig.size() < 4);
    EXPECT_EQ(elementanzahl_am_knoten(1) + elementanzahl_am_knoten(2), uebrig.size() < 4 ? 1 : 2);
    char name[recordpuffer] = "", flaeche[recordpuffer] = "";
    mpcnamen_lesen(m, name, flaeche);
    EXPECT_STREQ(name, "DECKEL");
  }
}
