/*
 * Checks what the model derives from its elements: the nodes of a face, the number of a face, the
 * elements at a node and the parts that belong to an export. The tests fill global stores through
 * small helpers; indices count from 1 in the order of writing, so the expected lists name records
 * by number. Node lists carry their length in word 0. The last test builds a whole model and reads
 * the marks that ausgabegroessen_markieren leaves in the stores.
 */
#include "model/topologie.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "model/element.h"
#include "model/knoten.h"
#include "model/koordinatensystem.h"
#include "model/material.h"
#include "model/mpc.h"
#include "model/parameter.h"
#include "model/property.h"
#include "model/randbedingung.h"
#include "model/sets.h"

using namespace korvex;

namespace {

using Liste = std::vector<int>;

// The stores are global. Emptying them before each test is what makes the first record written
// there number 1 again.
class Topologie : public testing::Test {
 protected:
  void SetUp() override {
    parameter_initialisieren();
    daten_initialisieren();
  }
};

int element(int typ, const Liste& knoten, int property = 0) {
  Liste satz = {typ, element_anzahl() + 1, property, static_cast<int>(knoten.size())};
  satz.insert(satz.end(), knoten.begin(), knoten.end());
  const int e = element_schreiben(satz.data());
  elementshow_setzen(e, 1);
  return e;
}

void knoten(int anzahl) {
  const float xyz[3] = {};
  for (int i = 0; i < anzahl; ++i) knoten_schreiben(knoten_anzahl() + 1, xyz);
}

// Returns the count and that many nodes. -1 means that the element has no faces at all, 0 that it
// has none of this number; for -1 the std::max keeps just the count.
Liste seite(int e, int nummer) {
  int liste[5] = {-1, 0, 0, 0, 0};
  seitenknoten_bestimmen(e, nummer, liste);
  return {liste, liste + std::max(liste[0], 0) + 1};
}

// Setting a mark to 0 hands back the former one, so reading also clears: a second call without new
// marking returns an empty list.
Liste gewaehlt(Speicherart art) {
  Liste liste;
  for (int i = 1; i <= satz_anzahl(speicher[art]); ++i)
    if (satz_markieren(speicher[art], i, 0)) liste.push_back(i);
  return liste;
}

int randbedingung(const Liste& worte) {
  Liste satz = {static_cast<int>(worte.size())};
  satz.insert(satz.end(), worte.begin(), worte.end());
  return randbedingungen_schreiben(satz.data());
}

}  // namespace

TEST_F(Topologie, SeitenBegrenzenJedenKoerperVonInnen) {
  constexpr float ecken[][8][3] = {
      {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {0, 0, 1}},
      {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {0, 0, 1}, {1, 0, 1}, {0, 1, 1}},
      {{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}, {0, 0, 1}, {1, 0, 1}, {1, 1, 1}, {0, 1, 1}},
      {{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}, {.5f, .5f, 1}},
  };
  constexpr struct {
    int typ, form;
  } koerper[] = {{106, 0}, {107, 0}, {109, 1}, {110, 1}, {112, 2}, {212, 2}, {113, 2}, {192, 3}, {193, 3}};
  for (const auto& [typ, form] : koerper) {
    const Elementgestalt& g = elementgestalt(typ);
    Liste k;
    // Nodes beyond the corners all go to corner 0, since the face lists checked here hold corners
    // alone.
    for (int i = 0; i < g.knoten; ++i) k.push_back(knoten_schreiben(1, ecken[form][i < g.ecken ? i : 0]));
    const int e = element(typ, k);
    float summe[3] = {}, mitte[3] = {};
    for (int i = 0; i < g.ecken; ++i)
      for (int r = 0; r < 3; ++r) mitte[r] += knotenkoordinaten(k[i])[r] / static_cast<float>(g.ecken);
    for (int s = 1; s <= g.seiten; ++s) {
      const Liste liste = seite(e, s);
      const float *a = knotenkoordinaten(liste[1]), *b = knotenkoordinaten(liste[2]), *c = knotenkoordinaten(liste[3]);
      // A triangle is treated as a quad with d = a, which gives half of (c - a) x (a - b), its
      // area vector. For the unit square the diagonals (1, 1) and (-1, 1) give 2 / 2 = 1.
      const float* d = liste[0] == 4 ? knotenkoordinaten(liste[4]) : a;
      float nach_innen = 0;  // area vector from the diagonals
      for (int r = 0; r < 3; ++r) {
        const int s1 = (r + 1) % 3, s2 = (r + 2) % 3;
        const float flaeche = ((c[s1] - a[s1]) * (d[s2] - b[s2]) - (c[s2] - a[s2]) * (d[s1] - b[s1])) / 2;
        summe[r] += flaeche;
        nach_innen += flaeche * (mitte[r] - a[r]);
      }
      EXPECT_GT(nach_innen, 0) << typ << " " << s;
    }
    // The area vectors of a closed surface cancel out. A missing or doubled face shows here, even
    // if each single one points inwards.
    for (const float x : summe) EXPECT_NEAR(x, 0, 1e-6f) << typ;
  }
}

TEST_F(Topologie, SeitenEinerSchaleFolgenDerPhysik) {
  knoten(18);
  const int hexaeder = element(112, {11, 12, 13, 14, 15, 16, 17, 18});
  const int viereck = element(104, {1, 2, 3, 4}), dreieck = element(191, {5, 6, 7, 8, 9, 10});
  const int balken = element(102, {1, 2});
  // The physics bits of the element's first node choose the faces of a shell. With STRUKTURKNOTEN
  // face 1 is the whole surface, and 14 of the quad is its edge 4-1. With FLUIDKNOTEN, which wins
  // when both bits are set, the edges count from 1. The solid has faces even without bits.
  struct {
    int element, physik, seite;
    Liste erwartet;
  } faelle[] = {
      {hexaeder, 0, 2, {4, 15, 18, 17, 16}},
      {hexaeder, 0, 7, {4, 11, 14, 18, 15}},
      {viereck, STRUKTURKNOTEN, 1, {4, 1, 2, 3, 4}},
      {viereck, STRUKTURKNOTEN, 14, {2, 4, 1}},
      {viereck, STRUKTURKNOTEN, 15, {0}},
      {viereck, STRUKTURKNOTEN | FLUIDKNOTEN, 4, {2, 4, 1}},
      {viereck, TEMPERATURKNOTEN, 1, {-1}},
      {dreieck, STRUKTURKNOTEN, 1, {3, 5, 6, 7}},
      {dreieck, FLUIDKNOTEN, 3, {2, 7, 5}},
      {dreieck, FLUIDKNOTEN, 4, {0}},
      {balken, STRUKTURKNOTEN, 1, {-1}},
  };
  wortsinn_freigeben();
  for (const auto& f : faelle) {
    knotenphysik_schreiben(elementknoten_lesen(f.element)[1], f.physik);
    EXPECT_EQ(seite(f.element, f.seite), f.erwartet) << f.element << " " << f.seite;
  }
  elementtyp_aendern(hexaeder, -1);
  EXPECT_EQ(seite(hexaeder, 1), Liste{-1});
}

TEST_F(Topologie, SeitennummerFindetJedeSeiteInBeliebigerFolge) {
  knoten(20);
  for (const int typ : {103, 104, 105, 191, 106, 107, 109, 110, 112, 113, 192, 193}) {
    Liste k;
    for (int i = 1; i <= elementgestalt(typ).knoten; ++i) k.push_back(i);
    const int e = element(typ, k);
    for (int s = 1; s <= elementgestalt(typ).seiten; ++s) {
      int liste[5];
      seitenknoten_ohne_physik_bestimmen(0, e, s, liste);
      // Neither the order nor the sense of rotation may matter. With one node exchanged for 20 the
      // list must match no face, so a partial match does not count.
      std::reverse(liste + 1, liste + 1 + liste[0]);
      EXPECT_EQ(seitennummer_bestimmen(e, liste), s) << typ;
      liste[1] = 20;
      EXPECT_EQ(seitennummer_bestimmen(e, liste), 0) << typ;
    }
  }
  // All four nodes belong to the tetrahedron, but it has no face with four nodes.
  const int vier[] = {4, 1, 2, 3, 4};
  EXPECT_EQ(seitennummer_bestimmen(element(106, {1, 2, 3, 4}), vier), 0);
}

TEST_F(Topologie, ElementeAmKnotenUndIhreSchnittmengen) {
  int start[8], leer[2];
  EXPECT_EQ(elementanzahl_pro_knoten(1, leer, nullptr), 0);
  EXPECT_EQ(leer[1], 1);

  knoten(6);  // 1-2-3 over 4-5-6
  element(104, {1, 2, 5, 4});
  element(104, {2, 3, 6, 5});
  element(103, {2, 2, 6});
  // The first pass counts and fills start, the second fills the list. A node takes one word for
  // its count and one per element: 6 counts and 4 + 4 + 3 entries make 17. Element 3 names node 2
  // twice, so its block reads 4, 1, 2, 3, 3.
  const int gesamt = elementanzahl_pro_knoten(1, start, nullptr);
  EXPECT_EQ(gesamt, 6 + 11);
  Liste liste(static_cast<std::size_t>(gesamt) + 1);
  EXPECT_EQ(elementanzahl_pro_knoten(2, start, liste.data()), gesamt);
  EXPECT_EQ(liste, (Liste{0, 1, 1, 4, 1, 2, 3, 3, 1, 2, 1, 1, 2, 1, 2, 2, 2, 3}));
  EXPECT_EQ(start[7], gesamt + 1);

  struct {
    Liste knoten, elemente;
  } faelle[] = {{{1, 5}, {2, 1, 2}}, {{2, 5, 2}, {2, 1, 2}}, {{3, 2, 6, 5}, {1, 2}}, {{2, 1, 3}, {0}}, {{4, 1, 2, 5, 4}, {1, 1}}};
  for (const auto& f : faelle) {
    Liste elemente(5, -1);
    gemeinsame_elemente_der_seitenflaechen(f.knoten.data(), start, liste.data(), elemente.data());
    elemente.resize(static_cast<std::size_t>(elemente[0]) + 1);
    EXPECT_EQ(elemente, f.elemente);
  }
}

// Element 1 is shown, 2 hidden, 3 deactivated. What belongs to element 1 alone is written, and what both sides tie together
// is not.
TEST_F(Topologie, EinGezeigterTeilBringtMitWasErBraucht) {
  knoten(12);
  const int achsen[10] = {9};
  for (const char* name : {"UNBENUTZT", "FASER", "STARR", "SCHALE"}) koordinatensystem_schreiben(name, achsen);
  for (const char* name : {"STAHL", "ALU", "LACK"}) material_schreiben(name);
  property_schreiben("GELEGT", PROPERTY_SCHALE, -1);
  // Eight words for two layers of four, with the material in the third word of each: 1 and 3.
  // Material 2 belongs to the other property and must stay out.
  const int lagen[] = {8, 0, 5, 1, 0, 0, 5, 3, 0};
  propertywerte_schreiben(lagen);
  propertykoordinatensystem_schreiben(1, 2);
  property_schreiben("ANDERE", PROPERTY_SCHALE, 2);
  element(104, {1, 2, 3, 4}, 1);
  elementshow_setzen(element(104, {5, 6, 7, 8}, 2), -1);
  elementshow_setzen(element(104, {9, 10, 11, 12}, 2), 0);
  // Ties nodes 5 and 1 in coordinate system 3. Node 5 belongs to the hidden element and gets into
  // the export through this MPC.
  const int rbe[] = {MPC_RBE2, 63, 3, 9, 4, 5, 0, 1, 0};
  mpc_schreiben(rbe);
  mpcnamen_schreiben("A", "B");
  mpcshow_setzen(1, 1);
  knotenset_schreiben("INNEN");
  for (const int k : {1, 2}) knotensetknoten_schreiben(k);
  knotenset_schreiben("HALB");
  for (const int k : {3, 6}) knotensetknoten_schreiben(k);
  knotenset_schreiben("AUSSEN");
  knotensetknoten_schreiben(7);
  elementset_schreiben("E1");
  elementsetelement_schreiben(1);
  elementset_schreiben("E2");
  elementsetelement_schreiben(2);

  const int kurve = randbedingung({R_AMPLITUDE, 1, 2, 0, 0, 1, 0});
  // A braced list is evaluated from left to right, so the indices rise and can be compared with
  // what gewaehlt returns. Positive targets are single records, negative ones sets.
  const Liste gehoert_dazu = {
      kurve,
      randbedingung({R_VERSCHIEBUNG, 3, 1, 0, 0}),
      randbedingung({R_PUNKTLAST, -2, 1, kurve, 0}),
      randbedingung({R_ZYLINDERLAGERUNG, -1, 1, 0, 0, 0, 0}),
      randbedingung({R_FLAECHENLAST, -1, 1, 0, 0}),
      randbedingung({R_WAND, 1, 1, 3, 0}),
      randbedingung({R_PROPERTYSYSTEM, 4, 0, 1, 0}),
      randbedingung({R_FSI_KNOTENSET, -2}),
      randbedingung({R_KONTAKT, 1, 1, 0, 0, 1, 0}),
      randbedingung({R_KONTAKT_FEST, 1, 2, 0, 0, 1, 0}),  // a bolt in the holes of two plates, one of them hidden
      randbedingung({R_GLEICHUNG, 1, 1, 0, 5, 1, 0}),
  };
  // Node set 2 is half inside. The point load on it above is written, but the cylindrical bearing
  // on the same set is not, nor is an equation with the outside node 6.
  for (const Liste& fremd :
       {Liste{R_VERSCHIEBUNG, 7, 1, 0, 0}, Liste{R_PUNKTLAST, -3, 1, 0, 0}, Liste{R_PROPERTYSYSTEM, 1, 0, 2, 0},
        Liste{R_SCHWERKRAFT, -2, 1, 0, 0, 0, 0}, Liste{R_ZYLINDERLAGERUNG, -2, 1, 0, 0, 0, 0}, Liste{R_KONTAKT, 1, 3, 0, 0, 1, 0},
        Liste{R_GLEICHUNG, 1, 1, 0, 6, 1, 0}})
    randbedingung(fremd);

  // Mode 3 takes what is shown, 2 adds the hidden, 1 also the deactivated, and 0 clears the marks
  // in all stores.
  ausgabegroessen_markieren(3);
  EXPECT_EQ(gewaehlt(ELEMENTE), Liste{1});
  EXPECT_EQ(gewaehlt(KNOTEN), (Liste{1, 2, 3, 4, 5}));
  EXPECT_EQ(gewaehlt(KNOTENSETS), (Liste{1, 2}));
  EXPECT_EQ(gewaehlt(ELEMENTSETS), Liste{1});
  EXPECT_EQ(gewaehlt(PROPERTIES), Liste{1});
  EXPECT_EQ(gewaehlt(MATERIALIEN), (Liste{1, 3}));
  EXPECT_EQ(gewaehlt(KOORDINATENSYSTEME), (Liste{2, 3, 4}));
  EXPECT_EQ(gewaehlt(RANDBEDINGUNGEN), gehoert_dazu);

  ausgabegroessen_markieren(0);
  ausgabegroessen_markieren(2);
  EXPECT_EQ(gewaehlt(ELEMENTE), (Liste{1, 2}));
  ausgabegroessen_markieren(1);
  EXPECT_EQ(gewaehlt(KNOTEN).size(), 12u);
  ausgabegroessen_markieren(0);
  for (int art = 0; art < speicherarten; ++art) EXPECT_EQ(gewaehlt(static_cast<Speicherart>(art)), Liste{}) << art;
}
