/*
 * Checks how nodes of one mesh are hung on the faces of another. Each tie is a record that makes
 * one node depend, by weights, on the nodes of a face. The tests rely on properties being numbered
 * in the order in which they are written, and on a mark that tells which property a node belongs
 * to. The surfaces are determined before single nodes are tied, while netze_verbinden takes
 * elements and returns its records one behind the other. Places given as Ort count in quarters, so
 * 4 is a length of 1.
 */
#include "editing/netzkopplung.h"

#include <gtest/gtest.h>

#include "mesh/oberflaechen.h"
#include "model/mpc.h"
#include "model/property.h"
#include "model/pruefnetz.h"
#include "model/vektor.h"

using namespace korvex;

namespace {

constexpr float weit = kein_abstand;

// The mark holds the property in its tens: eigene 2 gives 21, and eigene 0 gives 1, a node without
// property. With ziel -1 the faces of other properties are open to the node, but not those of its
// own.
int koppeln(int knoten, int eigene, int ziel, float abstand, int projektion, int* satz) {
  knoten_markieren(knoten, -1);
  knoten_markieren(knoten, 10 * eigene + 1);
  return rbe3_fuer_inkompatibles_netz_erzeugt(knoten, ziel, abstand, projektion, satz);
}

}  // namespace

// Nodes of a finer, shifted grid hang on the squares and triangles of the plate below.
TEST(Netzkopplung, GewichteGebenLineareFelderWieder) {
  Pruefnetz netz;
  for (const char* name : {"GROB", "FEIN"}) property_schreiben(name, PROPERTY_SCHALE, 0);
  for (int i = 0; i < 16; ++i) {
    const std::vector<Ort> z = zelle(i % 4, i / 4, 0);
    // Cells 0, 3, 6, 9, 12 and 15 become two triangles each, so both shapes of face lie side by
    // side.
    if (i % 3) {
      netz.element(104, z, 1);
    } else {
      netz.element(103, {z[0], z[1], z[2]}, 1);
      netz.element(103, {z[0], z[2], z[3]}, 1);
    }
  }
  oberflaechen_bestimmen();
  const Koppelflaechen flaechen = koppelflaechen_bestimmen(-1);
  for (int i = 0; i < 30 * 30; ++i) {
    // The nodes run from 0.05 to 3.82 in x and from 0.02 to 3.79 in y, so they stay within the
    // plate, which ends at 4.
    const float xyz[] = {0.05f + 0.13f * static_cast<float>(i % 30), 0.02f + 0.13f * static_cast<float>(i / 30), 0};
    const int k = knoten_schreiben(i, xyz);
    knoten_markieren(k, 21);
    int satz[koppelsatzwoerter];
    ASSERT_EQ(rbe3_fuer_inkompatibles_netz_erzeugt(flaechen, k, 0.1f, 0, satz), 1);
    // Word 0 counts the words behind it, word 5 those from the dependent node on. A square gives 2
    // * (1 + 4) = 10 and thus 15. The pairs of node and weight start at word 8.
    ASSERT_EQ(satz[0], satz[5] + 5);
    double summe = 0;
    Vektor p = {0, 0, 0};
    for (int w = 8; w <= satz[0]; w += 2) {
      const double gewicht = integer2float(satz[w + 1]);
      summe += gewicht;
      p = p + gewicht * knotenort(satz[w]);
    }
    // Weights with the sum 1 give back a constant, and weights that lead to the node's own place
    // give back x and y. Together that covers linear fields.
    EXPECT_NEAR(summe, 1, 1e-6);
    EXPECT_LT(laenge(p - knotenort(k)), 1e-5);
  }
}

TEST(Netzkopplung, WelcheFlaecheUndWelcheMaske) {
  Pruefnetz netz;
  property_schreiben("A", PROPERTY_SOLID, 0);
  property_schreiben("B", PROPERTY_SCHALE, 0);
  property_schreiben("C", PROPERTY_SCHALE, 0);
  const auto schale = [&](int hoehe, int property) {
    std::vector<Ort> z = zelle(0, 0, 0);
    for (Ort& p : z) p[2] = hoehe;
    return netz.element(104, z, property);
  };
  // Elements 1 to 4 lie at the heights 0, 2, 3 and -2. Seen from the node at 0, elements 2 and 4
  // are equally far, and the distance must be below the limit: 2.01 ties the node, 2 does not.
  schale(0, 1), schale(8, 2), schale(12, 3), schale(-8, 3);
  oberflaechen_bestimmen();
  const int k = netz.knoten({2, 2, 0});
  const struct {
    const char* fall;
    // The mask goes by the node's property, not by that of the face: 7 for the solid, 63 for a
    // shell or for none, even on element 1, which has the solid's property.
    int eigene, ziel;
    float abstand;
    int element, maske;  // 0 = not tied
  } faelle[] = {
      {"never its own", 1, -1, weit, 2, 7},     {"as far from two: the first", 1, -1, 2.01f, 2, 7},
      {"the one asked for", 1, 3, weit, 4, 7},  {"at the limit", 1, -1, 2, 0, 0},
      {"its own asked for", 2, 2, weit, 0, 0},  {"shell node", 2, -1, weit, 1, 63},
      {"without property", 0, -1, weit, 1, 63},
  };
  for (const auto& f : faelle) {
    int satz[koppelsatzwoerter] = {};
    ASSERT_EQ(koppeln(k, f.eigene, f.ziel, f.abstand, 0, satz), f.element > 0) << f.fall;
    if (!f.element) continue;
    const int kopf[] = {15, MPC_RBE3, f.maske, 0, 0, 10, k, float2integer(-1)};
    EXPECT_TRUE(std::equal(std::begin(kopf), std::end(kopf), satz)) << f.fall;
    for (int i = 1; i <= 4; ++i) EXPECT_EQ(satz[6 + 2 * i], elementknoten_lesen(f.element)[i]) << f.fall;
  }
}

// Quadratic faces bend: what hangs on them follows, also between the corners. A node of both meshes is left alone.
TEST(Netzkopplung, QuadratischeFlaechenKlaffenNicht) {
  Pruefnetz netz;
  for (const char* name : {"GROB", "FEIN"}) property_schreiben(name, PROPERTY_SCHALE, 0);
  netz.gitter(105, 3, 3, 1);
  // One corner is a node of the grid, at (3, 3, 0), and the other three are at least 1 away, which
  // is not below the limit. So records come from the four nodes of fein alone, 0.25 above the
  // grid.
  const int daneben = netz.element(104, {{12, 12, 0}, {16, 12, 0}, {16, 16, 0}, {12, 16, 0}}, 2);
  const int fein = netz.element(104, {{5, 1, 1}, {8, 1, 1}, {8, 3, 1}, {5, 3, 1}}, 2);
  const int elemente[] = {daneben, fein};
  // The field leaves z out, so a node has the same value as the point of the face below it.
  const auto feld = [](int k) {
    const Vektor p = knotenort(k);
    return p.x * p.x - 2 * p.x * p.y + p.y;
  };
  const std::vector<int> saetze = netze_verbinden(elemente, 1, 1);
  int anzahl = 0;
  // These records have no length in front. The fifth word counts the rest, 2 * (1 + 8) = 18 with
  // eight nodes on a face, so the next record starts 23 words on.
  for (std::size_t i = 0; i < saetze.size(); i += 5 + static_cast<std::size_t>(saetze[i + 4]), ++anzahl) {
    ASSERT_EQ(saetze[i + 4], 18);
    EXPECT_EQ(saetze[i + 5], elementknoten_lesen(fein)[anzahl + 1]);
    double wert = 0;
    for (std::size_t k = i + 7; k < i + 23; k += 2) wert += integer2float(saetze[k + 1]) * feld(saetze[k]);
    EXPECT_NEAR(wert, feld(saetze[i + 5]), 1e-4);
  }
  EXPECT_EQ(anzahl, 4);
  EXPECT_TRUE(netze_verbinden(elemente, 1, 0.2f).empty()) << "too far away";
}

// With projektion 1 the record carries the nearest point of the face as well, held within its
// edges: x = 3 becomes 1. If the node lies on the face or almost on it, the point is moved off,
// measured from the node: 0.0001 - 0.000707 = -0.000607.
TEST(Netzkopplung, ProjektionspunktLiegtNieAufDemKnoten) {
  Pruefnetz netz;
  for (const char* name : {"A", "B"}) property_schreiben(name, PROPERTY_SCHALE, 0);
  netz.element(104, zelle(0, 0, 0), 2);
  netz.element(103, {{0, 0, 40}, {4, 0, 40}, {0, 4, 40}}, 2);
  oberflaechen_bestimmen();
  const struct {
    Vektor knoten, punkt;
    // The values agree with a thousandth of the mean distance to the four corners: 0.707 in the
    // middle, (1.414 + 1 + 1 + 0) / 4 = 0.854 on a corner.
    double abstand;  // of the two, where the point is moved away
  } faelle[] = {
      {{0.25, 0.5, 2}, {0.25, 0.5, 0}, 0},
      {{3, 0.5, 1}, {1, 0.5, 0}, 0},
      {{0.25, 0.25, 9}, {0.25, 0.25, 10}, 0},
      {{0.5, 0.5, 0}, {0.5, 0.5, -0.000707}, 0.000707},
      {{0.5, 0.5, 0.0001}, {0.5, 0.5, -0.000607}, 0.000707},
      {{1, 1, 0}, {1, 1, -0.000854}, 0.000854},  // on a corner
  };
  for (const auto& f : faelle) {
    const float xyz[] = {static_cast<float>(f.knoten.x), static_cast<float>(f.knoten.y), static_cast<float>(f.knoten.z)};
    const int k = knoten_schreiben(99, xyz);
    int satz[koppelsatzwoerter];
    ASSERT_EQ(koppeln(k, 1, 2, weit, 1, satz), 1);
    ASSERT_EQ(satz[0], satz[5] + 8);
    const float* q = reinterpret_cast<const float*>(satz + satz[0] - 2);
    EXPECT_LT(laenge(vektor(q) - f.punkt), 1e-5) << q[0] << " " << q[1] << " " << q[2];
    if (f.abstand > 0) {
      EXPECT_NEAR(laenge(vektor(q) - f.knoten), f.abstand, 1e-5);
    }
  }
}
