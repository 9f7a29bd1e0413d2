/*
 * Checks which nodes get marked: across a face up to its edges, at the middle of element edges,
 * and by what is shown. Further tests cover boxes, a cutting plane and node numbers. Marks are
 * global and add up, so markierte() both reads and clears them between steps. Where surfaces are
 * used, oberflaechen_bestimmen() has to run after the mesh is built and before they are asked for.
 */
#include "mesh/knotenauswahl.h"

#include <gtest/gtest.h>

#include "mesh/oberflaechen.h"
#include "model/einstellungen.h"
#include "model/mpc.h"
#include "model/pruefnetz.h"

using namespace korvex;

namespace {

using Liste = std::vector<int>;

// Passing 0 to knoten_markieren only reads the mark. Clearing at the end lets the next step start
// without marks.
Liste markierte() {
  Liste liste;
  for (int k = 1; k <= knoten_anzahl(); ++k)
    if (knoten_markieren(k, 0)) liste.push_back(k);
  marken_loeschen(speicher[KNOTEN]);
  return liste;
}

}  // namespace

TEST(Knotenauswahl, FlaecheBisZurKante) {
  struct {
    // A side of 10 x 10 cells has 11 * 11 = 121 corners and 2 * 10 * 11 = 220 edges. With mid-side
    // nodes asked for that makes 341, otherwise they are left out.
    int typ, n, zwischen, knoten;
  } faelle[] = {{112, 10, 0, 121}, {113, 10, 0, 121}, {113, 10, 1, 341}};
  for (const auto& f : faelle) {
    Pruefnetz netz;
    netz.wuerfel(f.typ, f.n);
    Flaechenwinkel_aktivieren(1);
    oberflaechen_bestimmen();
    EXPECT_EQ(knoten_ueber_flaechenwinkel_markieren(1, 1, f.zwischen), f.knoten);
    // The marking must stop at the edges of the cube, so all nodes found lie in the bottom plane.
    for (const int k : markierte()) EXPECT_EQ(knotenkoordinaten(k)[2], 0);
    EXPECT_EQ(knoten_ueber_flaechenwinkel_markieren(1, 2, 0), 0);  // that side of element 1 is inside
  }
}

TEST(Knotenauswahl, ZweiAchtknotenschalenTeilenEineKante) {
  Pruefnetz netz;
  netz.gitter(105, 2, 1);
  Flaechenwinkel_aktivieren(1);
  oberflaechen_bestimmen();
  // Two faces of 8 nodes share the 3 on their common edge: 8 + 8 - 3 = 13. The result counts newly
  // marked nodes only.
  EXPECT_EQ(knoten_ueber_flaechenwinkel_markieren(2, 1, 1), 13);
  EXPECT_EQ(knoten_ueber_flaechenwinkel_markieren(2, 1, 1), 0);  // all marked by now
  Flaechenwinkel_aktivieren(0);
  darstellung_flaechenkanten();
  // Called only to clear the marks, or the next count would be 0 again.
  markierte();
  EXPECT_EQ(knoten_ueber_flaechenwinkel_markieren(2, 1, 1), 13) << "what is drawn makes no difference";
}

// The node numbers are the positions in the node list.
TEST(Knotenauswahl, ZwischenknotenEinerSeite) {
  // clang-format off
  const struct {
    int typ, seite;
    Liste mitten;
  } faelle[] = {{110, 4, {8, 11, 14, 15}}, {110, 1, {7, 8, 9}},   {110, 5, {9, 12, 13, 15}}, {193, 5, {9, 10, 13}},
                {193, 1, {6, 7, 8, 9}},    {107, 4, {7, 8, 10}},  {107, 1, {5, 6, 7}},       {113, 6, {12, 16, 17, 20}},
                {113, 2, {13, 14, 15, 16}}, {105, 1, {5, 6, 7, 8}}, {191, 1, {4, 5, 6}},       {192, 5, {}},
                {104, 1, {}}};
  // clang-format on
  for (const auto& f : faelle) {
    Pruefnetz netz;
    netz.element(f.typ, einzelecken(f.typ));
    oberflaechen_bestimmen();
    // The number of the side serves as the index of the surface, as a lone element lists its sides
    // in order.
    const int* flaeche = oberflaechen_lesen(f.seite);
    zwischenknoten_auf_oberflaeche_markieren(flaeche);
    EXPECT_EQ(markierte(), f.mitten) << f.typ << " " << f.seite;
    const std::span<const int> ecken = oberflaechenecken(flaeche);
    int mitten[4];
    zwischenknoten_auf_oberflaeche_bestimmen(flaeche, mitten);
    for (std::size_t i = 0; i < f.mitten.size(); ++i)  // one for each edge, in its order
      EXPECT_EQ(polynom_zwischenknoten_bestimmen(1, ecken[(i + 1) % ecken.size()], ecken[i]), mitten[i]);
    for (const int k : f.mitten) EXPECT_FALSE(knoten_ist_eckknoten(k));
    zwischenknoten_markieren();
    EXPECT_EQ(static_cast<int>(markierte().size()), elementgestalt(f.typ).knoten - elementgestalt(f.typ).ecken);
  }
  // Corners 1 and 3 lie across from each other and have no edge between them.
  EXPECT_EQ(polynom_zwischenknoten_bestimmen(1, 1, 3), 0);
}

TEST(Knotenauswahl, WasGezeigtWird) {
  Pruefnetz netz;
  netz.gitter(104, 3, 1);  // nodes 1-2, 5, 7 to the left, 7 and 8 to the right
  elementshow_setzen(2, -1);
  elementshow_setzen(3, 0);
  netz.ecke(9, 9);
  // The fourth word is the number and the fifth counts the words behind it, which tie in nodes 8
  // and 7.
  const int rbe[] = {MPC_RBE2, 63, 0, 9, 4, 8, 0, 7, 0};
  mpcshow_setzen(mpc_schreiben(rbe), 1);
  const struct {
    int rbe, frei;
    Liste knoten;
  } faelle[] = {{0, 0, {1, 2, 3, 4}}, {2, 0, {1, 2, 3, 4, 7, 8}}, {0, 1, {1, 2, 3, 4, 9}}, {2, 1, {1, 2, 3, 4, 7, 8, 9}}};
  // Nodes 5 and 6 turn up in no case: only elements that are not shown use them, and no constraint
  // does.
  for (const auto& f : faelle) {
    RBE_schreiben(f.rbe);
    FreieKnoten_schreiben(f.frei);
    showknoten_markieren();
    EXPECT_EQ(markierte(), f.knoten);
  }
  oberflaechen_bestimmen();
  // The result is not the number of nodes, since four get marked.
  EXPECT_EQ(oberflaechenknoten_markieren(), 1);
  EXPECT_EQ(markierte(), (Liste{1, 2, 3, 4}));
  EXPECT_TRUE(knoten_ist_eckknoten(3));
  // Node 8 is a corner of element 3, but that element is not shown.
  EXPECT_FALSE(knoten_ist_eckknoten(8));
}

TEST(Knotenauswahl, KastenSchnittebeneUndNummer) {
  Pruefnetz netz;
  const int k = netz.ecke(1, 2, 3), spaeter = netz.ecke(0, 0, 0);
  const struct {
    // Lower and upper bound for x, y and z in turn. The bounds belong to the box: the first one is
    // just the point (1, 2, 3).
    float box[6];
    int innen;
  } kaesten[] = {{{1, 1, 2, 2, 3, 3}, 1},
                 {{0, 5, 0, 5, 0, 5}, 1},
                 {{1.1f, 5, 0, 5, 0, 5}, 0},
                 {{0, 5, 0, 1.9f, 0, 5}, 0},
                 {{0, 5, 0, 5, 0, 2.9f}, 0}};
  for (const auto& f : kaesten) EXPECT_EQ(knoten_in_minmaxbox(k, f.box), f.innen);

  const struct {
    // A point of the plane, then its normal. The result is 1 where (node - point) * normal is not
    // positive: for (0, 0, 4) and (0, 1, 1) it is 2 - 1 = 1, so 0, and for (0, 0, 6) it is 2 - 3 =
    // -1, so 1. A zero normal gives 1.
    float ebene[6];
    int hinten;
  } ebenen[] = {{{1, 0, 0, 5, 0, 0}, 1}, {{0.9f, 0, 0, 5, 0, 0}, 0}, {{0.9f, 0, 0, -5, 0, 0}, 1},
                {{0, 0, 0, 0, 0, 0}, 1}, {{0, 0, 4, 0, 1, 1}, 0},    {{0, 0, 6, 0, 1, 1}, 1}};
  for (const auto& f : ebenen) {
    for (int i = 0; i < 6; ++i) Schnittflaechenparameter_schreiben(i + 1, f.ebene[i]);
    EXPECT_EQ(schnittflaeche_knoten(k), f.hinten);
  }

  knotennummer_modifizieren(k, 17);
  knotennummer_modifizieren(spaeter, 17);
  // Two nodes now have number 17, and the one created first is found.
  EXPECT_EQ(interne_knotennummer_bestimmen(17), k);
  EXPECT_EQ(interne_knotennummer_bestimmen(0), 0);
}
