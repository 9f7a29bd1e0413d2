/*
 * Checks the making of properties and elements, the order of nodes in mirrored and inside-out
 * elements, nodal mean normals, the plane inside a ring of selected lines, and the spacing of
 * graded layers. Helpers in the unnamed namespace write properties, mirrored copies and marked
 * lines into the shared model, and the tests then read the model back. A test mesh or a fresh
 * initialisation comes before the model is filled, because node, element and property numbers are
 * expected to start at 1.
 */
#include "editing/elementbau.h"

#include <gtest/gtest.h>

#include "mesh/oberflaechen.h"
#include "model/geometrie.h"
#include "model/netzmass.h"
#include "model/property.h"

using namespace korvex;

namespace {

// The negated first entry tells property_anlegen that a name follows, while a positive one is
// taken as an index. The call has to turn the sign back even if it creates nothing, which is
// checked here for each use.
int anlegen(int vorlage, const char* name) {
  int verweis[66];
  character2integer(name, verweis);
  verweis[0] = -verweis[0];
  const int p = property_anlegen(vorlage, verweis);
  EXPECT_GT(verweis[0], 0);
  return p;
}

// Mirrors an element at the plane x = -1 and returns the copy.
int spiegeln(int element) {
  // Builds a record of three header entries, the node count and the nodes. The nodes therefore
  // start at index 4, where the loop below begins.
  std::vector<int> satz(elementsatz(element) + 1, elementsatz(element) + 4);
  const std::span<const int> liste = zaehlfeld(elementknoten_lesen(element));
  satz.insert(satz.end(), liste.begin(), liste.end());
  for (std::size_t i = 4; i < satz.size(); ++i) {
    const float* p = knotenkoordinaten(satz[i]);
    // Reflection at x = -1: a node at x = 1 goes to -3, and one at x = -1 stays.
    const float q[] = {-2 - p[0], p[1], p[2]};
    satz[i] = knoten_schreiben(0, q);
  }
  // Reflection alone would turn a solid inside out, so the node order has to be adjusted before
  // the element is written.
  gespiegelte_knoten_anpassen(satz.data());
  return element_schreiben(satz.data());
}

void linien(Pruefnetz& netz, const std::vector<std::array<int, 3>>& ecken, bool geschlossen) {
  // An open chain stops one line early: four corners give three lines. A closed one uses the
  // modulo to join the last corner to the first.
  for (std::size_t i = 0; i + !geschlossen < ecken.size(); ++i) {
    const auto &a = ecken[i], &b = ecken[(i + 1) % ecken.size()];
    element_markieren(netz.element(101, {a, b}), GEWAEHLT);
  }
}

}  // namespace

TEST(Elementbau, PropertiesNachVorlage) {
  Pruefnetz netz;
  const struct {
    int vorlage;
    const char* name;
    int typ, werte, farbe;
  } faelle[] = {{NEUE_SCHALE, "S", PROPERTY_SCHALE, 2, 1}, {NEUER_STAB, "T", PROPERTY_STAB, 1, 0},
                {NEUER_SOLID, "V", PROPERTY_SOLID, 0, 2},  {NEUER_BALKEN, "B", PROPERTY_BALKEN, 9, 0},
                {NEUE_MASSE, "M", PROPERTY_MASSE, 1, 0},   {NEUE_SCHALE, "S2", PROPERTY_SCHALE, 2, 3}};
  int p = 0;
  // Shells and solids draw from one sequence of colours, so S, V and S2 get 1, 2 and 3. The kinds
  // in between get 0 and use up none. The numbers returned have to run from 1 to 6 without a gap.
  for (const auto& fall : faelle) {
    ASSERT_EQ(anlegen(fall.vorlage, fall.name), ++p);
    EXPECT_EQ(propertytyp_lesen(p), fall.typ);
    EXPECT_EQ(propertywerte_lesen(p)[0], fall.werte);
    EXPECT_EQ(propertyfarbe_lesen(p), fall.farbe);
    EXPECT_EQ(propertyphysik_lesen(p), PHYSIK_STRUKTUR);
  }
  EXPECT_EQ(anlegen(NEUER_SOLID, "S"), 1);  // found, whatever its kind
  EXPECT_EQ(anlegen(50, "S"), 1);
  // Template 50 makes nothing, so an unknown name gives 0, although the same template still finds
  // S by its name.
  EXPECT_EQ(anlegen(50, "X"), 0);
  int index = 4;
  EXPECT_EQ(property_anlegen(NEUE_SCHALE, &index), 4);
  EXPECT_EQ(property_anzahl(), 6);
  // After colour 15 the sequence starts again at 1.
  propertyfarbe_schreiben(6, 15);
  EXPECT_EQ(propertyfarbe_lesen(anlegen(NEUER_SOLID, "V2")), 1);
}

TEST(Elementbau, GespiegelteElementeBehaltenOrientierungUndKantenmitten) {
  for (const int typ : {101, 103, 203, 191, 104, 204, 105, 106, 107, 109, 110, 112, 212, 113, 192, 193, 199}) {
    SCOPED_TRACE(typ);
    Pruefnetz netz;
    const int e = netz.element(typ, einzelecken(typ)), kopie = spiegeln(e), zweite = spiegeln(kopie);
    const Elementgestalt& gestalt = elementgestalt(typ);
    const int *a = elementknoten_lesen(e), *b = elementknoten_lesen(kopie), *c = elementknoten_lesen(zweite);
    // Reflecting twice gives -2 - (-2 - x) = x, and the change of node order has to be its own
    // inverse, so node i must be back exactly where it was.
    for (int i = 1; i <= a[0]; ++i) EXPECT_EQ(knotenabstand(a[i], c[i]), 0);
    // The two distances add up to the edge length only if the mid-side node lies on its edge. This
    // fails if corners are swapped without their mid-side nodes.
    for (const auto& [mitte, von, nach] : kantenmitten(typ))
      EXPECT_FLOAT_EQ(knotenabstand(b[mitte], b[von]) + knotenabstand(b[mitte], b[nach]), knotenabstand(b[von], b[nach]));
    if (gestalt.dimension == 3) {
      EXPECT_NEAR(volumen(kopie), volumen(e), 1e-6);
    }
    // A reader turns what is inside out, and nothing else.
    std::vector<int> satz = {typ, 0, 0};
    satz.insert(satz.end(), a, a + a[0] + 1);
    const std::vector<int> richtig = satz;
    umgestuelpte_knoten_anpassen(satz.data());
    EXPECT_EQ(satz, richtig);
    gespiegelte_knoten_anpassen(satz.data());
    const std::vector<int> umgestuelpt = satz;
    umgestuelpte_knoten_anpassen(satz.data());
    // Only solids can be recognised as inside out by their shape. Shells and lines have to keep
    // the order they were given.
    EXPECT_EQ(satz, gestalt.dimension == 3 ? richtig : umgestuelpt);
    if (gestalt.dimension != 2) continue;
    float n[3], m[3];
    elementnormale(e, n);
    elementnormale(kopie, m);
    // A reflection in x leaves a normal along z as it is, so both have to point the same way.
    EXPECT_EQ(n[2] * m[2], 1);
  }
}

TEST(Elementbau, MittlereNormalen) {
  Pruefnetz netz;
  const std::vector<Ort> z = zelle(0, 0, 0);
  const int boden = netz.element(105, z), wand = netz.element(103, {z[0], z[1], z[5]}), fern = netz.element(104, zelle(9, 9, 9));
  const int eintrag[] = {30460, 4, 77, 88, boden, wand};
  // Four values per node, starting at index 1: node k owns 4k - 3 to 4k. The filling of 5 shows
  // that nodes without a listed element are reset to zero.
  std::vector<float> tabelle(4 * knoten_anzahl() + 1, 5.f);
  EXPECT_EQ(element_erzeugen_parallel_normalen(2, eintrag, tabelle.data()), knoten_anzahl());
  const auto werte = [&](int k) { return std::vector<float>(&tabelle[4 * k - 3], &tabelle[4 * k - 3] + 4); };
  // The count comes first, then the mean of the unit normals, which isn't normalised again: (0, 0,
  // 1) and (0, -1, 0) give (0, -0.5, 0.5).
  EXPECT_EQ(werte(elementknoten_lesen(boden)[1]), (std::vector<float>{2, 0, -.5f, .5f}));
  EXPECT_EQ(werte(elementknoten_lesen(boden)[7]), (std::vector<float>{1, 0, 0, 1}));
  EXPECT_EQ(werte(elementknoten_lesen(fern)[1]), (std::vector<float>{0, 0, 0, 0}));
}

TEST(Elementbau, EbeneInnerhalbEinerUmrandung) {
  prepost_definieren();
  int anzahl;
  float ebene[32];
  {
    Pruefnetz netz;  // 8 x 4 at z = 1; the first line has no length and stands apart
    element_markieren(netz.element(101, {{8, 8, 4}, {8, 8, 4}}), GEWAEHLT);
    linien(netz, {{4, 4, 4}, {36, 4, 4}, {36, 20, 4}, {4, 20, 4}}, true);
    ASSERT_EQ(ebene_flaeche_lineinzug_geschlossen(&anzahl, ebene), 0);
    // Three axes and the origin, then for each corner three global coordinates and two within the
    // plane. The corner (9, 5, 1) lies at (8, 4) from the origin (1, 1, 1).
    const float erwartet[] = {1, 0, 0, 0, 1, 0, 0, 0, 1, 1, 1, 1, 1, 1, 1, 0, 0, 9, 1, 1, 8, 0, 9, 5, 1, 8, 4, 1, 5, 1, 0, 4};
    for (int i = 0; i < 32; ++i) EXPECT_FLOAT_EQ(ebene[i], erwartet[i]) << i;
    knotenkoordinaten(3)[2] += 0.001f;
    EXPECT_EQ(ebene_flaeche_lineinzug_geschlossen(&anzahl, ebene), 2);
  }
  prepost_schliessen();
  {
    Pruefnetz netz;
    linien(netz, {{0, 0, 0}, {4, 0, 0}, {4, 4, 0}, {0, 4, 0}}, false);
    EXPECT_EQ(ebene_flaeche_lineinzug_geschlossen(&anzahl, ebene), 1);
    ASSERT_EQ(prepost_anzahl(), 1);
    // The record names the two loose ends of the chain, nodes 1 and 4.
    EXPECT_EQ(std::vector<int>(prepost_lesen(1), prepost_lesen(1) + 4), (std::vector<int>{OFFENE_UMRANDUNG, 2, 1, 4}));
  }
  Pruefnetz netz;
  // Closing two corners gives the same line there and back, which encloses no area.
  linien(netz, {{0, 0, 0}, {4, 0, 0}}, true);
  EXPECT_EQ(ebene_flaeche_lineinzug_geschlossen(&anzahl, ebene), 2);
}

// Flat rings of 20 lines, tilted and far from the origin: rounding alone lifts their nodes.
TEST(Elementbau, FeineUmrandungIstEben) {
  prepost_definieren();
  std::mt19937 zufall(115);
  std::uniform_real_distribution<double> eins(-1, 1);
  for (const double weite : {1e3, 2e4})
    for (int versuch = 0; versuch < 200; ++versuch) {
      daten_initialisieren();
      const auto richtung = [&] { return Vektor{eins(zufall), eins(zufall), eins(zufall)}; };
      // The product with n makes r perpendicular to it, so u and v below span the plane of the
      // ring.
      const Vektor mitte = weite * richtung(), n = richtung(), r = kreuzprodukt(n, richtung());
      const Vektor u = normiert(r), v = 1 / laenge(n) * kreuzprodukt(n, u);
      for (int i = 0; i < 20; ++i) {
        const double winkel = i * 0.1 * std::numbers::pi;
        float xyz[3];
        ablegen(mitte + 100 * std::cos(winkel) * u + 100 * std::sin(winkel) * v, xyz);
        knoten_schreiben(i + 1, xyz);
      }
      for (int i = 1; i <= 20; ++i) element_markieren(element_anlegen(E_BALKEN, i, 0, std::array{i, i % 20 + 1}), GEWAEHLT);
      int offene;
      float ebene[32];
      ASSERT_EQ(ebene_flaeche_lineinzug_geschlossen(&offene, ebene), 0) << versuch;
      EXPECT_NEAR(std::abs(punktprodukt(vektor(ebene + 6), n)) / laenge(n), 1, 1e-6);
      // At 2e4 neighbouring floats are about 0.002 apart, so an offset of 0.1 stands out clearly
      // from rounding and must be refused.
      const Vektor daneben = knotenort(7) + 0.1 / laenge(n) * n;
      ablegen(daneben, knotenkoordinaten(7));
      EXPECT_EQ(ebene_flaeche_lineinzug_geschlossen(&offene, ebene), 2) << versuch;
    }
}

TEST(Elementbau, Verzerrungsfaktor) {
  // clang-format off
  const struct {
    // A positive value is the ratio of the last section to the first, a negative one that of the
    // outer to the inner sections, symmetric about the middle. 0 and 1 divide evenly. For 4 and
    // three sections, 1 : 2 : 4 gives the factors 1/7, 3/7 and 1.
    float verzerrung;
    std::vector<float> abschnitte;  // any scale
  } faelle[] = {{1, {1, 1, 1}},      {0, {1, 1, 1, 1}},    {4, {1, 2, 4}},          {2, {1, 2}},  {0.25f, {4, 2, 1}},
                {-2, {2, 1, 1, 2}}, {-4, {4, 2, 1, 2, 4}}, {-9, {9, 3, 1, 1, 3, 9}}, {-3, {1, 1}}, {-3, {3, 1, 3}}, {7, {1}}};
  // clang-format on
  for (const auto& [verzerrung, abschnitte] : faelle) {
    float summe = 0, bis_c = 0;
    for (const float a : abschnitte) summe += a;
    for (std::size_t c = 1; c <= abschnitte.size(); ++c) {
      bis_c += abschnitte[c - 1];
      EXPECT_FLOAT_EQ(verzerrungsfaktor(c, abschnitte.size(), verzerrung), bis_c / summe) << verzerrung << " " << c;
    }
  }
}
