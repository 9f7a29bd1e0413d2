/*
 * Checks how a plane cuts solids and faces, mostly by area vectors: over a closed body they add up
 * to zero, so the section has to cancel what is left of the sides. The helpers give each corner
 * its value against the plane, where above 0 is cut away and 0 or less stays, then cut and collect
 * the polygons. Random bodies come from generators with fixed seeds, so a failing attempt can be
 * repeated. The fixture at the end runs the cut through the stored settings, nodes and results of
 * a model instead of through bare corners.
 */
#include "graphics/schnittebene.h"

#include <gtest/gtest.h>

#include <random>
#include <vector>

#include "mesh/oberflaechen.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/pruefnetz.h"
#include "model/topologie.h"

using namespace korvex;

namespace {

// One solid of the type, its corners moved by the same random matrix, so that its faces stay plane.
const Vektor ecken_nach_zahl[][8] = {
    {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {0, 0, 1}},
    {{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}, {0.5, 0.5, 1}},
    {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {0, 0, 1}, {1, 0, 1}, {0, 1, 1}},
    {{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}, {0, 0, 1}, {1, 0, 1}, {1, 1, 1}, {0, 1, 1}},
};
// Picks the row of the table by the number of corners: 4, 5 and 6 lead to rows 0, 1 and 2, and 8
// leads to row 3, as no row has 7. The span ends after the n corners in use, so the zeros that
// fill up a row aren't taken for corners.
std::span<const Vektor> ecken(int typ) {
  const int n = elementgestalt(typ).ecken;
  return {ecken_nach_zahl[n == 8 ? 3 : n - 4], static_cast<std::size_t>(n)};
}

// Half the cross products of the triangles that fan out from corner 0, added up: the length is the
// area and the direction follows the order of the corners. The unit square in the xy plane gives
// 0.5 + 0.5 in z. With fewer than three corners it stays zero.
Vektor flaechenvektor(const Vieleck& v) {
  Vektor summe{0, 0, 0};
  for (int i = 2; i < v.anzahl; ++i)
    summe = summe + 0.5 * kreuzprodukt(v.ecke[i - 1].ort - v.ecke[0].ort, v.ecke[i].ort - v.ecke[0].ort);
  return summe;
}

// The two halves of the remaining body's skin: the sections that the plane leaves, and the pieces
// of the sides on its near side.
struct Koerper {
  std::vector<Vieleck> schnitte, reste;
};
Koerper geschnitten(int typ, std::span<const Vektor> orte, const Schnittebene& ebene) {
  std::vector<Schnittecke> punkte;
  // The normal needn't have length 1. The value is then a multiple of the distance, but its sign
  // and the ratios along an edge stay the same, and the cut needs no more than these.
  for (const Vektor& p : orte) punkte.push_back({{p, 0}, punktprodukt(ebene.normale, p) - ebene.abstand});
  Koerper k;
  // The cutting function writes through a bare pointer, so the vector has to have room for the
  // largest number of sections before the call and is shortened to the returned count after it.
  k.schnitte.resize(groesste_schnittzahl);
  k.schnitte.resize(static_cast<std::size_t>(volumen_schneiden(typ, punkte, k.schnitte.data())));
  for (int s = 0; s < elementgestalt(typ).seiten; ++s) {
    const Elementseite& seite = elementgestalt(typ).seite[s];
    std::vector<Schnittecke> flaeche;
    // Corner numbers of a side count from 1, the points from 0.
    for (int i = 0; i < seite.anzahl; ++i) flaeche.push_back(punkte[seite.ecken[i] - 1]);
    Schnittstueck reste[groesste_restezahl];
    // 15 sets bits 0 to 3, which marks the edges of a side with up to four corners as drawn. The
    // areas don't depend on it.
    const int n = flaeche_schneiden(flaeche, 15, reste);
    k.reste.insert(k.reste.end(), reste, reste + n);
  }
  return k;
}

}  // namespace

TEST(Schnittebene, sections_of_the_unit_cube) {
  // The plane x + y + z = 1.5 goes through the cube's centre and cuts a regular hexagon with sides
  // of √0.5, so 1.5 · √3 · 0.5 = 1.299038. The last two planes, z = 1.5 and z = -0.5, pass the
  // cube by on either side and must give no area.
  const struct {
    Schnittebene ebene;
    double flaeche;
  } faelle[] = {{{{0, 0, 1}, 0.5}, 1}, {{{1, 1, 1}, 1.5}, 1.299038}, {{{0, 0, 1}, 1.5}, 0}, {{{0, 0, -1}, 0.5}, 0}};
  for (const auto& fall : faelle) {
    double summe = 0;
    for (const Vieleck& schnitt : geschnitten(E_HEXAEDER8, ecken(E_HEXAEDER8), fall.ebene).schnitte)
      summe += punktprodukt(flaechenvektor(schnitt), fall.ebene.normale) / laenge(fall.ebene.normale);
    EXPECT_NEAR(summe, fall.flaeche, 1e-6);
  }
}

// A body that is closed has no outward direction in sum. The sides of an element face inwards, the section outwards.
TEST(Schnittebene, what_remains_of_a_solid_is_closed) {
  std::mt19937 zufall(7);
  std::uniform_real_distribution<double> lage(-1, 1);
  const auto richtung = [&] { return Vektor{lage(zufall), lage(zufall), lage(zufall)}; };
  int geschnittene = 0;
  for (const Elementgestalt& g : elementgestalten)
    for (int versuch = 0; g.dimension == 3 && versuch < 300; ++versuch) {
      const Vektor a = richtung(), b = richtung(), c = richtung();
      // A negative product would mirror the solid and turn its sides inside out, and one near 0
      // would flatten it. Both are passed over.
      if (spatprodukt(a, b, c) < 0.1) continue;
      std::vector<Vektor> orte;
      for (const Vektor& p : ecken(g.typ)) orte.push_back(p.x * a + p.y * b + p.z * c);
      const Vektor normale = richtung();
      // 0.5 * (a + b + c) is where the centre of the unit cube goes. The factor between 0.7 and
      // 1.3 shifts the plane around it, so that many attempts hit the body and some miss it.
      const Koerper k = geschnitten(g.typ, orte, {normale, 0.5 * punktprodukt(normale, a + b + c) * (1 + 0.3 * lage(zufall))});
      Vektor schnitt{0, 0, 0}, rest{0, 0, 0};
      for (const Vieleck& v : k.schnitte) schnitt = schnitt + flaechenvektor(v);
      for (const Vieleck& v : k.reste) rest = rest + flaechenvektor(v);
      // Either sign is accepted here, since closedness needs just opposite directions. Which way
      // the section faces is checked on its own below, against the normal.
      EXPECT_LT(std::min(laenge(rest - schnitt), laenge(rest + schnitt)), 1e-9) << g.typ;
      geschnittene += !k.schnitte.empty();
      for (const Vieleck& v : k.schnitte) EXPECT_GT(punktprodukt(flaechenvektor(v), normale), -1e-12) << g.typ;
    }
  // Bodies that are missed pass with nothing but zeros, so enough real cuts are demanded.
  EXPECT_GT(geschnittene, 500);
}

// Of the square's edges, those that were drawn and remain are drawn, and the line of the cut; never a line between pieces.
TEST(Schnittebene, edges_of_what_remains_of_a_face) {
  const Vektor quadrat[] = {{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}};
  std::mt19937 zufall(3);
  std::uniform_real_distribution<double> lage(-1, 1);
  for (int versuch = 0; versuch < 2000; ++versuch) {
    // Triangles and squares take turns, and versuch / 2 % 16 gives both the same edge mask: after
    // 32 attempts each mask has met each shape.
    const std::size_t anzahl = 3 + static_cast<std::size_t>(versuch % 2);
    const Schnittebene ebene{{lage(zufall), lage(zufall), 0}, 0.3 * lage(zufall)};
    std::vector<Schnittecke> flaeche;
    for (std::size_t i = 0; i < anzahl; ++i)
      flaeche.push_back({{quadrat[i], 0}, punktprodukt(ebene.normale, quadrat[i]) - ebene.abstand});
    const int kanten = versuch / 2 % 16;
    double erwartet = 0, gezeichnet = 0;
    std::vector<Vektor> linie;
    for (std::size_t i = 0; i < anzahl; ++i) {
      const Schnittecke &p = flaeche[i], &q = flaeche[(i + 1) % anzahl];
      // The share of the edge from p to where the plane crosses it: values of -1 and 3 give -1 /
      // -4 = 0.25, so a quarter stays if p does. It is used just when p and q lie on different
      // sides, and then the divisor can't be 0.
      const double t = p.ueberstand / (p.ueberstand - q.ueberstand);
      const bool p_bleibt = p.ueberstand <= 0, q_bleibt = q.ueberstand <= 0;
      const double rest = p_bleibt && q_bleibt ? 1 : p_bleibt ? t : q_bleibt ? 1 - t : 0;
      if (kanten >> i & 1) erwartet += rest * laenge(q.ort - p.ort);
      if (p_bleibt != q_bleibt) linie.push_back(p.ort + t * (q.ort - p.ort));
    }
    // The border of a flat triangle or square is crossed twice or not at all. The line between the
    // crossings counts whatever the mask says.
    if (linie.size() == 2) erwartet += laenge(linie[1] - linie[0]);
    Schnittstueck reste[groesste_restezahl];
    const int n = flaeche_schneiden(flaeche, kanten, reste);
    // Bit i belongs to the edge from corner i to the next, the last one leading back to corner 0.
    // A drawn line between two pieces would make the sum too long.
    for (int s = 0; s < n; ++s)
      for (int i = 0; i < reste[s].anzahl; ++i)
        if (reste[s].kanten >> i & 1) gezeichnet += laenge(reste[s].ecke[(i + 1) % reste[s].anzahl].ort - reste[s].ecke[i].ort);
    ASSERT_NEAR(gezeichnet, erwartet, 1e-9) << versuch;
  }
}

TEST(Schnittebene, a_warped_face_loses_two_corners_across) {
  // Corners 0 and 2 lie beyond the plane and 1 and 3 before it, so each edge is crossed at its
  // middle. What stays are two separate triangles with legs of 0.5, each with an area of 0.125.
  const std::vector<Schnittecke> flaeche = {{{{0, 0, 0}, 0}, 1}, {{{1, 0, 0}, 0}, -1}, {{{1, 1, 0}, 0}, 1}, {{{0, 1, 0}, 0}, -1}};
  Schnittstueck reste[groesste_restezahl];
  ASSERT_EQ(flaeche_schneiden(flaeche, 15, reste), 2);
  for (const Schnittstueck& rest : reste) EXPECT_NEAR(flaechenvektor(rest).z, 0.125, 1e-6);
}

// Solids with curved edges: the section meets the faces as they are drawn over the mid-side nodes, and where the result is a
// linear function of the place, it shows that function.
TEST(Schnittebene, quadratic_solids_are_cut_over_their_mid_side_nodes) {
  std::mt19937 zufall(11);
  std::uniform_real_distribution<float> versatz(-0.12f, 0.12f);
  const Vektor anstieg{1, -2, 3};
  int geschnittene = 0;
  for (int versuch = 0; versuch < 200; ++versuch)
    for (const int typ : {E_TETRAEDER10, E_KEIL15, E_HEXAEDER20, E_PYRAMIDE13}) {
      Pruefnetz netz;
      const int e = netz.element(typ, einzelecken(typ));
      Ergebnis_schreiben(1);
      for (int k = 1; k <= knoten_anzahl(); ++k) {
        // Nodes beyond the corners are the mid-side ones. Just these are moved, which bends the
        // edges while the corners keep their places.
        for (int d = 0; k > elementgestalt(typ).ecken && d < 3; ++d) knotenkoordinaten(k)[d] += versatz(zufall);
        ablegen(vektor(knotenkoordinaten(k)), knotenprepostverformung(k));
        *knotenprepostergebnis(k) = static_cast<float>(punktprodukt(anstieg, vektor(knotenkoordinaten(k))));
      }
      const Schnittebene ebene{{versatz(zufall), versatz(zufall), versatz(zufall)}, versatz(zufall) / 4};
      Vektor summe{0, 0, 0};
      // The drawn places equal the coordinates, so the value at each section corner can be checked
      // against its place directly.
      for (const Schnittflaeche& schnitt : schnittflaechen_bestimmen(ebene, true)) {
        summe = summe + flaechenvektor(schnitt);
        for (const Wertpunkt& p : schnitt.ecken()) EXPECT_NEAR(p.wert, punktprodukt(anstieg, p.ort), 1e-5);
        ++geschnittene;
      }
      const Vektor schnitt = summe;
      for (int s = 1; s <= elementgestalt(typ).seiten; ++s) {
        // The side is handed over as the element, a 0 and then its corners. The array from
        // seitenknoten_bestimmen starts with their number, hence the copy from ecken + 1.
        int ecken[5], seite[6] = {e};
        seitenknoten_bestimmen(e, s, ecken);
        std::copy_n(ecken + 1, ecken[0], seite + 2);
        const Flaechenstuecke f = oberflaechenstuecke(seite, true);
        for (const auto& stueck : f.alle()) {
          std::vector<Schnittecke> flaeche;
          for (const int k : oberflaechenecken(stueck.data()))
            flaeche.push_back({{vektor(knotenkoordinaten(k)), 0}, ueberstand(ebene, knotenkoordinaten(k))});
          // The middle piece is warped: its two triangles.
          for (std::size_t i = 2; i < flaeche.size(); ++i) {
            Schnittstueck reste[groesste_restezahl];
            const int n = flaeche_schneiden(std::vector{flaeche[0], flaeche[i - 1], flaeche[i]}, 0, reste);
            // The sides face inwards, so their areas are subtracted: together with the outward
            // sections the sum must vanish.
            for (int r = 0; r < n; ++r) summe = summe + -1 * flaechenvektor(reste[r]);
          }
        }
      }
      EXPECT_LT(laenge(summe), 1e-5) << typ << ": " << laenge(schnitt);
    }
  // Counts section polygons, not bodies: 800 bodies have to give more than six each on average.
  EXPECT_GT(geschnittene, 5000);
}

// A cube far from the origin, drawn displaced: the cut and the slider's box follow the undeformed model.
class Wuerfel : public ::testing::Test {
 protected:
  void SetUp() override {
    daten_initialisieren();
    parameter_initialisieren();
    const int satz[] = {E_HEXAEDER8, 1, 0, 8, 1, 2, 3, 4, 5, 6, 7, 8};
    for (int k = 1; k <= 8; ++k) {
      const Vektor& p = ecken(E_HEXAEDER8)[k - 1];
      const float xyz[] = {static_cast<float>(10000 + p.x), static_cast<float>(p.y), static_cast<float>(p.z)};
      knoten_schreiben(k, xyz);
      // The drawn place stretches the cube from 1 to 6 along x, while the coordinates stay between
      // 10000 and 10001. Mixing up the two shows at once.
      ablegen(vektor(xyz) + Vektor{5 * p.x, 0, 0}, knotenprepostverformung(k));
      *knotenprepostergebnis(k) = static_cast<float>(p.x);
    }
    elementshow_setzen(element_schreiben(satz), 1);
    Ergebnis_schreiben(1);
    Ergebniskey_schreiben(231);
    ebene(10000.25f, 1);
  }
  // The first parameter is the plane's place on x and the fourth its direction; the side the
  // direction points to is cut away.
  void ebene(float x, float richtung) {
    Schnittflaeche_schreiben(1);
    for (int i = 1; i <= 6; ++i) Schnittflaechenparameter_schreiben(i, i == 1 ? x : i == 4 ? richtung : 0);
  }
};

TEST_F(Wuerfel, is_cut_where_the_undeformed_model_is) {
  float box[6];
  EXPECT_EQ(schnittebene_minmax_bestimmen(box), 8);
  EXPECT_EQ(box[0], 10000);
  EXPECT_EQ(box[3], 10001);
  EXPECT_EQ(knoten_markieren(1, 0), 0);
  const auto schnitte = schnittflaechen_bestimmen(schnittebene_lesen(), true);
  ASSERT_FALSE(schnitte.empty());
  double flaeche = 0;
  for (const Schnittflaeche& schnitt : schnitte) {
    flaeche += flaechenvektor(schnitt).x;
    EXPECT_EQ(schnitt.element, 1);
    for (const Wertpunkt& p : schnitt.ecken()) {
      EXPECT_NEAR(p.wert, 0.25, 1e-4);
      // The cut at 10000.25 is drawn at 10000 + 0.25 + 5 * 0.25. Floats of this size are about
      // 0.001 apart, hence the wide tolerance.
      EXPECT_NEAR(p.ort.x, 10001.5, 1e-2);
    }
  }
  EXPECT_NEAR(flaeche, 1, 1e-5);
}

TEST_F(Wuerfel, nodes_on_the_plane_stay) {
  ebene(10001, 1);
  EXPECT_TRUE(schnittflaechen_bestimmen(schnittebene_lesen(), true).empty());
  // The node lies exactly on the plane and still gets a value below 0, so rounding can't cut off a
  // face that just touches it. The same must hold with the direction turned round.
  EXPECT_LT(ueberstand(schnittebene_lesen(), knotenkoordinaten(2)), 0);
  ebene(10000, -1);
  EXPECT_LT(ueberstand(schnittebene_lesen(), knotenkoordinaten(1)), 0);
  // A hidden element gives no section, even with the plane through its middle.
  elementshow_setzen(1, -1);
  ebene(10000.5f, 1);
  EXPECT_TRUE(schnittflaechen_bestimmen(schnittebene_lesen(), true).empty());
  Schnittflaeche_schreiben(0);
  // With the cut switched off the value is 0, which counts as staying.
  EXPECT_EQ(ueberstand(schnittebene_lesen(), knotenkoordinaten(2)), 0);
}
