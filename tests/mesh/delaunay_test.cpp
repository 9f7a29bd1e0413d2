/*
 * Checks the Delaunay mesher for triangles (art 2) and tetrahedra (art 3) by building small meshes
 * and testing what must hold for them. The calls take no mesh object: nodes, elements and edges to
 * be forced in live in state that the tests share, so each test starts with rechteck or wuerfel,
 * which clear it and lay down a frame. Points then go in one by one, edges are registered as
 * fronts and forced in, and what lies outside them is cut away. After such steps the helpers read
 * the mesh back and compare neighbours, total size and empty circumcircles. Nodes and elements
 * count from 1, and neighbour 0 means a free side.
 */
#include "mesh/delaunay.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <random>
#include <set>
#include <vector>

#include "platform/datei.h"

using namespace korvex;

namespace {

using Punkt = std::array<double, 3>;

// Lays down corners 1 to 4 counterclockwise and two triangles that share the diagonal 1-3.
// Neighbour s belongs to the side from corner s to the next one, so both triangles name each other
// in the third place: 3-1 in the first, 1-3 in the second.
void rechteck(double x0, double y0, double x1, double y1) {
  tetfelder_auf_null_setzen();
  tetknoten_schreiben(0, x0, y0, 0);
  tetknoten_schreiben(0, x1, y0, 0);
  tetknoten_schreiben(0, x1, y1, 0);
  tetknoten_schreiben(0, x0, y1, 0);
  tetelement_schreiben(1, 2, 3, 0, 0, 0, 2, 0);
  tetelement_schreiben(3, 4, 1, 0, 0, 0, 1, 0);
}

// A cube of the given edge, cut into six tetrahedra around its diagonal 1-7.
void wuerfel(double a) {
  tetfelder_auf_null_setzen();
  // Nodes 1 to 4 run around the bottom and 5 to 8 above them. For i = 6 all three conditions hold,
  // so node 7 is at (a, a, a), opposite node 1.
  for (int i = 0; i < 8; ++i) tetknoten_schreiben(0, i % 4 == 1 || i % 4 == 2 ? a : 0, i % 4 > 1 ? a : 0, i > 3 ? a : 0);
  const int t[6][4] = {{1, 2, 3, 7}, {1, 3, 4, 7}, {1, 4, 8, 7}, {1, 8, 5, 7}, {1, 5, 6, 7}, {1, 6, 2, 7}};
  for (int e = 0; e < 6; ++e) {
    int n[4] = {};
    const int seiten[4][3] = {{0, 1, 2}, {1, 0, 3}, {2, 1, 3}, {0, 2, 3}};
    // The neighbour across a side is the other tetrahedron that holds all three of its nodes. For
    // the first one, 1-2-3-7, this gives 0, 6, 0, 2: sides 1-2-3 and 2-3-7 lie on the surface of
    // the cube, 1-2-7 is shared with the sixth and 1-3-7 with the second.
    for (int s = 0; s < 4; ++s)
      for (int f = 0; f < 6; ++f)
        if (f != e && std::all_of(seiten[s], seiten[s] + 3, [&](int k) { return std::count(t[f], t[f] + 4, t[e][k]); }))
          n[s] = f + 1;
    tetelement_schreiben(t[e][0], t[e][1], t[e][2], t[e][3], n[0], n[1], n[2], n[3]);
  }
}

// For a triangle only the first three entries count.
std::array<int, 4> knoten(int e) {
  std::array<int, 4> k;
  tetelement_lesen(e, &k[0], &k[1], &k[2], &k[3]);
  return k;
}
std::array<int, 4> nachbarn(int e) {
  std::array<int, 4> n;
  tetelement_nachbar_lesen(e, &n[0], &n[1], &n[2], &n[3]);
  return n;
}
Punkt ort(int k) {
  Punkt p;
  int nummer;
  tetknoten_lesen(k, &nummer, p.data());
  return p;
}

// Every neighbour holds the shared nodes and names the element in return; faces without neighbour occur once.
void erwarte_gueltige_nachbarn(int art) {
  // The order of the sides is that of the neighbour entries. An edge repeats its second node,
  // which the set drops, so edges and faces share one map.
  const int seiten[2][4][3] = {{{0, 1, 1}, {1, 2, 2}, {2, 0, 0}}, {{0, 1, 2}, {1, 0, 3}, {2, 1, 3}, {0, 2, 3}}};
  std::map<std::set<int>, std::vector<int>> flaechen;
  for (int e = 1; e <= tetelement_anzahl(); ++e)
    for (int s = 0; s <= art; ++s) {
      const auto k = knoten(e);
      const int* seite = seiten[art - 2][s];
      flaechen[{k[seite[0]], k[seite[1]], k[seite[2]]}].push_back(e);
    }
  for (int e = 1; e <= tetelement_anzahl(); ++e)
    for (int s = 0; s <= art; ++s) {
      const auto k = knoten(e);
      const int* seite = seiten[art - 2][s];
      auto elemente = flaechen[{k[seite[0]], k[seite[1]], k[seite[2]]}];
      // What is left must be exactly the stored neighbour, or nothing where that is 0. A side held
      // by three elements fails here too.
      std::erase(elemente, e);
      ASSERT_EQ(elemente, nachbarn(e)[s] ? std::vector{nachbarn(e)[s]} : std::vector<int>{}) << e;
    }
}

// Area or volume of the whole mesh. The determinant is twice a triangle's area and six times a
// tetrahedron's volume. Each must be positive, or overlapping and inverted elements could cancel
// out in the sum.
double gesamtgroesse(int art) {
  double summe = 0;
  for (int e = 1; e <= tetelement_anzahl(); ++e) {
    EXPECT_GT(tetdeterminante(art, e), 0);
    summe += tetdeterminante(art, e);
  }
  return summe / (art == 2 ? 2 : 6);
}

// No node may lie inside the circle or sphere of any element.
void erwarte_leere_umkreise(int art) {
  for (int e = 1; e <= tetelement_anzahl(); ++e) {
    const auto k = knoten(e);
    for (int i = 1; i <= tetknoten_anzahl(); ++i) {
      if (std::count(k.begin(), k.end(), i)) continue;
      const Punkt p = ort(i);
      // One row for each corner q: q - p, then its squared length. The sign of the determinant
      // tells on which side of the circle or sphere p lies, without computing a centre. For the
      // triangle (0,0), (1,0), (0,1) and p = (0.5, 0.5), the centre, it is 0.5.
      long double M[4][4];
      for (int r = 0; r <= art; ++r) {
        const Punkt q = ort(k[r]);
        M[r][art] = 0;
        for (int d = 0; d < art; ++d) {
          M[r][d] = static_cast<long double>(q[d]) - p[d];
          M[r][art] += M[r][d] * M[r][d];
        }
      }
      // Elimination with pivoting: the determinant is the product of the pivots, and each exchange
      // of rows turns its sign.
      long double det = 1;
      for (int c = 0; c <= art; ++c) {
        int pivot = c;
        for (int r = c; r <= art; ++r)
          if (std::abs(M[r][c]) > std::abs(M[pivot][c])) pivot = r;
        if (pivot != c) std::swap(M[pivot], M[c]), det = -det;
        det *= M[c][c];
        // j runs downwards because M[r][c] is part of the factor and may be overwritten only at
        // the end.
        for (int r = c + 1; r <= art; ++r)
          for (int j = art; j >= c; --j) M[r][j] -= M[r][c] / M[c][c] * M[c][j];
      }
      // Inside is positive in the plane but negative in space for elements of positive
      // determinant, hence the change of sign. Points on the circle itself give about 0 and are
      // allowed, as several triangulations are then equally good.
      ASSERT_LT(art == 2 ? det : -det, 1e-12) << "Element " << e << " Knoten " << i;
    }
  }
}

// Registers a closed loop; the modulo joins the last node to the first.
void kanten_registrieren(const std::vector<int>& schleife) {
  for (std::size_t i = 0; i < schleife.size(); ++i)
    tetfront_schreiben(schleife[i], schleife[(i + 1) % schleife.size()], 0, 0, 0, 0, 0, 0);
}

}  // namespace

TEST(Delaunay, ZufallspunkteInDerEbene) {
  std::mt19937 zufall(1);
  std::uniform_real_distribution<double> wert(0, 1);
  rechteck(0, 0, 3, 2);
  const int n = 1000;
  for (int i = 1; i <= n; ++i) {
    const double p[] = {3 * wert(zufall), 2 * wert(zufall), 0};
    ASSERT_EQ(tetknoten_einbauen(2, i, p), 0);
  }
  // Each point inside the frame adds two triangles to the two it starts with: 2002 for 1000
  // points.
  EXPECT_EQ(tetelement_anzahl(), 2 * n + 2);
  EXPECT_NEAR(gesamtgroesse(2), 6, 1e-10);
  erwarte_gueltige_nachbarn(2);
  erwarte_leere_umkreise(2);
  int nummer;
  double p[3];
  // The corners are nodes 1 to 4, so the 17th point is node 21 and must still carry the number it
  // was given.
  tetknoten_lesen(4 + 17, &nummer, p);
  EXPECT_EQ(nummer, 17);
}

TEST(Delaunay, ZufallspunkteImRaum) {
  std::mt19937 zufall(2);
  std::uniform_real_distribution<double> wert(0, 1);
  wuerfel(1);
  for (int i = 1; i <= 500; ++i) {
    const double p[] = {wert(zufall), wert(zufall), wert(zufall)};
    ASSERT_EQ(tetknoten_einbauen(3, i, p), 0);
  }
  EXPECT_NEAR(gesamtgroesse(3), 1, 1e-10);
  erwarte_gueltige_nachbarn(3);
  erwarte_leere_umkreise(3);
}

// Meshes are regular: many points on one circle, one plane, one sphere, and in any unit of length.
TEST(Delaunay, GitterpunkteGehenAlleHinein) {
  for (double mass : {1e-4, 1., 1e4})
    for (int art : {2, 3})
      for (int mischen : {0, 1}) {
        const int n = art == 2 ? 20 : 8;
        std::vector<Punkt> punkte;
        // i is split into column, row and layer. With n = 20 the coordinates run from 0.1 to 2.0
        // times mass inside a frame of 2.1, so no point touches the border.
        for (int i = 0; i < n * n * (art == 2 ? 1 : n); ++i)
          punkte.push_back({mass * static_cast<float>(0.1 + i % n * 0.1), mass * static_cast<float>(0.1 + i / n % n * 0.1),
                            art == 2 ? 0 : mass * static_cast<float>(0.1 + i / n / n * 0.1)});
        if (mischen) std::shuffle(punkte.begin(), punkte.end(), std::mt19937(3));
        const double a = mass * (n + 1) * 0.1;
        art == 2 ? rechteck(0, 0, a, a) : wuerfel(a);
        for (const Punkt& p : punkte) ASSERT_EQ(tetknoten_einbauen(art, 1, p.data()), 0) << art << " " << mass;
        // Relative to the frame, since its area ranges from 4.41e-8 to 4.41e8 in the plane and an
        // absolute tolerance would fit only one unit.
        EXPECT_NEAR(gesamtgroesse(art) / std::pow(a, art), 1, 1e-10);
        erwarte_gueltige_nachbarn(art);
        for (const Punkt& p : punkte) ASSERT_EQ(tetknoten_einbauen(art, 1, p.data()), 1);  // they are there already
      }
}

TEST(Delaunay, AbgelehntePunkteAendernNichts) {
  rechteck(0, 0, 1, 1);
  const double mitte[] = {0.5, 0.5, 0};
  EXPECT_EQ(tetknoten_einbauen(2, 1, mitte), 0);
  EXPECT_EQ(tetelement_anzahl(), 4);
  // In turn: the point already inserted, a corner, a point on the outer edge, one outside, and one
  // that is not a number.
  const Punkt schlechte[] = {{0.5, 0.5, 0}, {0, 0, 0}, {0.5, 0, 0}, {2, 0.5, 0}, {NAN, 0, 0}};
  for (const Punkt& p : schlechte) EXPECT_EQ(tetknoten_einbauen(2, 1, p.data()), 1) << p[0];
  EXPECT_EQ(tetelement_anzahl(), 4);
  EXPECT_EQ(tetknoten_anzahl(), 5);
  erwarte_gueltige_nachbarn(2);
}

// A star with deep bays around a hole. The hole may be registered, and its points inserted, first or last.
TEST(Delaunay, RandMitLoch) {
  const int n = 200, m = 30;
  std::vector<Punkt> stern, loch;
  for (int i = 0; i < n; ++i) {
    // Tips at radius 1 alternate with bays at 0.3 to 0.4. The hole stays within 0.2 or so of the
    // origin and so never touches the star.
    const double r = i % 2 ? 1 : 0.35 + 0.05 * std::sin(i), w = 2 * M_PI * i / n;
    stern.push_back({r * std::cos(w), r * std::sin(w), 0});
  }
  for (int i = 0; i < m; ++i) loch.push_back({0.2 * std::cos(2 * M_PI * i / m), 0.1 * std::sin(2 * M_PI * i / m) + 0.05, 0});
  // Signed area of a polygon, positive because both loops run counterclockwise.
  const auto inhalt = [](const std::vector<Punkt>& p) {
    double summe = 0;
    for (std::size_t i = 0; i < p.size(); ++i) {
      const Punkt &a = p[i], &b = p[(i + 1) % p.size()];
      summe += (a[0] * b[1] - b[0] * a[1]) / 2;
    }
    return summe;
  };
  for (int loch_zuerst : {0, 1}) {
    rechteck(-1.1, -1.1, 1.1, 1.1);
    std::vector<std::vector<Punkt>> schleifen = {stern, loch};
    if (loch_zuerst) std::swap(schleifen[0], schleifen[1]);
    std::vector<std::vector<int>> knotenschleifen;
    for (const auto& schleife : schleifen) {
      knotenschleifen.emplace_back();
      for (const Punkt& p : schleife) {
        ASSERT_EQ(tetknoten_einbauen(2, 1, p.data()), 0);
        // A new node is appended, so the count after a successful insertion is its number.
        knotenschleifen.back().push_back(tetknoten_anzahl());
      }
    }
    tetfronten_auf_null_setzen();
    for (const auto& schleife : knotenschleifen) kanten_registrieren(schleife);
    ASSERT_EQ(tetelementraender_einbauen(2), 0);
    EXPECT_NEAR(gesamtgroesse(2), 4.84, 1e-10);  // nothing turned over by the flips
    ASSERT_EQ(zusatztetelemente_loeschen(2), 0);

    EXPECT_NEAR(gesamtgroesse(2), inhalt(stern) - inhalt(loch), 1e-10);
    EXPECT_EQ(tetknoten_anzahl(), n + m);
    // All 230 nodes lie on a loop, so there are as many free edges: E = (3 F + 230) / 2. With V -
    // E + F = 0 that gives F = 230 and E = 460.
    EXPECT_EQ(tetelement_anzahl(), n + m);  // V - E + F = 0 with a hole
    erwarte_gueltige_nachbarn(2);
    std::set<std::set<int>> freie;
    for (int e = 1; e <= tetelement_anzahl(); ++e)
      for (int s = 0; s < 3; ++s) {
        ASSERT_LE(knoten(e)[s], n + m);
        if (!nachbarn(e)[s]) freie.insert({knoten(e)[s], knoten(e)[(s + 1) % 3]});
      }
    // Cutting away the outside also removes the four corners of the frame, so each node number has
    // dropped by 4 since it was noted.
    for (const auto& schleife : knotenschleifen)
      for (std::size_t i = 0; i < schleife.size(); ++i)
        EXPECT_TRUE(freie.count({schleife[i] - 4, schleife[(i + 1) % schleife.size()] - 4}));

    // Points go on into the trimmed face; those outside it are refused.
    int innen = 0;
    std::mt19937 zufall(5);
    std::uniform_real_distribution<double> wert(-1, 1);
    for (int i = 0; i < 2000; ++i) {
      const double p[] = {wert(zufall), wert(zufall), 0};
      innen += tetknoten_einbauen(2, 1, p) == 0;
    }
    EXPECT_NEAR(gesamtgroesse(2), inhalt(stern) - inhalt(loch), 1e-10);
    // 2000 points over a square of area 4 are 500 per unit of area, so the share accepted
    // estimates the area of the face.
    EXPECT_NEAR(innen / 500., inhalt(stern) - inhalt(loch), 0.1);
    erwarte_gueltige_nachbarn(2);
  }
}

TEST(Delaunay, UnmoeglicheKantenWerdenGemeldet) {
  // These become nodes 5 to 9. 5-7 and 6-8 are the diagonals of the inner square, so whichever one
  // the mesh already has, the other must be turned in.
  const Punkt ecken[] = {{0.2, 0.2, 0}, {0.8, 0.2, 0}, {0.8, 0.8, 0}, {0.2, 0.8, 0}, {0.5, 0.2, 0}};
  const struct {
    std::vector<std::array<int, 2>> kanten;
    int ergebnis;
  } faelle[] = {
      {{{5, 7}}, 0}, {{{6, 8}}, 0}, {{{7, 5}, {6, 7}}, 0}, {{{5, 7}, {6, 8}}, 1},  // they cross
      {{{5, 6}}, 1},                                                               // node 9 stands in the way
  };
  for (const auto& fall : faelle) {
    rechteck(0, 0, 1, 1);
    for (const Punkt& p : ecken) ASSERT_EQ(tetknoten_einbauen(2, 1, p.data()), 0);
    tetfronten_auf_null_setzen();
    for (const auto& [a, b] : fall.kanten) tetfront_schreiben(a, b, 0, 0, 0, 0, 0, 0);
    EXPECT_EQ(tetelementraender_einbauen(2), fall.ergebnis);
    // Even when an edge can't be put in, the mesh must stay whole and cover the square.
    erwarte_gueltige_nachbarn(2);
    EXPECT_NEAR(gesamtgroesse(2), 1, 1e-12);
  }
  tetfronten_auf_null_setzen();
  EXPECT_EQ(zusatztetelemente_loeschen(2), 1);  // without a boundary everything is outside
  tetfelder_definieren(0);
}

// The diagonal of a square is not there; one turn of the other diagonal puts it in.
TEST(Delaunay, KanteSchrittweiseEinbauen) {
  rechteck(0, 0, 1, 1);
  tetfronten_auf_null_setzen();
  tetfront_schreiben(2, 4, 0, 0, 0, 0, 0, 0);
  tetelemente_ausgangszustand();
  int weit;
  EXPECT_FALSE(tetelementkante_ist_eingebaut(2, 1));
  // The frame has 1-3, so the way from 2 to 4 takes one flip. Once the edge is there, the same
  // call has nothing to turn and must report 0.
  elemente_in_suchrichtung_swappen(2, 2, 4, &weit);
  EXPECT_EQ(weit, 4);
  EXPECT_TRUE(tetelementkante_ist_eingebaut(2, 1));
  elemente_in_suchrichtung_swappen(2, 2, 4, &weit);
  EXPECT_EQ(weit, 0);
}

TEST(Delaunay, NetzAlsEingabedatei) {
  // The height of 1e-3 forces an exponent into the file, which is expected with three digits. Here
  // 1 means success and 0 failure, the reverse of tetknoten_einbauen.
  rechteck(0, 0, 1.5, 1e-3);
  const std::string pfad = testing::TempDir() + "delaunay_netz.inp";
  ASSERT_EQ(tetnetz_ausgeben(2, pfad), 1);
  std::string inhalt;
  datei_einlesen(pfad, inhalt);
  datei_loeschen(pfad);
  EXPECT_EQ(inhalt,
            "*HEADING\n Dreiecks oder Tetraedervernetzung\n*NODE, NSET=ALL\n"
            "        1,          0.0,          0.0,          0.0\n"
            "        2,          1.5,          0.0,          0.0\n"
            "        3,          1.5,     1.0e-003,          0.0\n"
            "        4,          0.0,     1.0e-003,          0.0\n"
            "*ELEMENT, TYPE=S3, ELSET=HINTERGRUNDNETZ\n"
            "        1,        1,        2,        3\n"
            "        2,        3,        4,        1\n"
            "*SHELL SECTION, ELSET=HINTERGRUNDNETZ\n 1.0, 5\n");
  EXPECT_EQ(tetnetz_ausgeben(2, "/gibt/es/nicht.inp"), 0);
}
