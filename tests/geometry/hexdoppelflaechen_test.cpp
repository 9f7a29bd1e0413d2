/*
 * Puts one or two cells with their sides into a front, folds the front so that two quadrilaterals
 * lie on each other, and checks how such double faces are resolved. zelle_anfuegen builds a cell
 * and links its sides, and an_kante_falten joins two of them at a common edge. pruefen and volumen
 * run before and after the call under test: links must stay mutual, cells positive and the volume
 * unchanged, while cells may be split and new nodes added.
 */
#include "geometry/hexdoppelflaechen.h"

#include <gtest/gtest.h>

#include <algorithm>

using namespace korvex;

namespace {

constexpr Vektor grundriss[] = {{0, 0, 0}, {2, 0, 0}, {2, 2, 0}, {0, 2, 0}, {4, 2, 0}, {-0.5, 2.5, 0}};  // nodes 1 to 6

Ecken zellseite(const Zelle& z, int seite) {  // seen from inside
  const Elementseite& s = elementgestalt(zellentypen[eckenzahl(z)]).seite[seite];
  Ecken e{};
  for (int i = 0; i < s.anzahl; ++i) e[i] = z[s.ecken[i] - 1];
  return e;
}

double volumen(const Hexnetz& netz) {
  double summe = 0;
  for (const Zelle& z : netz.zellen) {
    EXPECT_GT(zellguete(netz, z), 0);
    for (int s = 0; s < elementgestalt(zellentypen[eckenzahl(z)]).seiten; ++s) {
      const Ecken e = zellseite(z, s);
      // Splits the side into a fan of triangles and subtracts, because sides seen from inside
      // count negative.
      for (int i = 2; i < eckenzahl(e); ++i)
        summe -= spatprodukt(netz.knoten[e[0]], netz.knoten[e[i - 1]], netz.knoten[e[i]]) / 6;
    }
  }
  return summe;
}

// Sets a cell behind a quadrilateral, `tiefe` away from it, and appends its sides to the front. Returns the one on the face.
int zelle_anfuegen(Hexfront& front, int ecken, const Ecken& f, const Vektor& tiefe) {
  const auto mitte = [&](int a, int b) {
    front.netz.knoten.push_back(0.5 * (front.netz.knoten[a] + front.netz.knoten[b]) + tiefe);
    return static_cast<int>(front.netz.knoten.size()) - 1;
  };
  // The corners of the face in reverse order, as the cell sees it from its other side. This is the
  // complete base for 5 and 8 corners; a wedge replaces it below.
  Zelle z = {f[3], f[2], f[1], f[0]};
  // The tip of a pyramid, above the middle of a diagonal.
  if (ecken == 5) z[4] = mitte(f[0], f[2]);
  // A wedge whose ridge runs between the middles of two opposite edges of the face.
  if (ecken == 6) z = {f[2], f[3], mitte(f[2], f[3]), f[1], f[0], mitte(f[0], f[1])};
  // The middle of a node with itself is the node, so this sets a copy of each base corner at the
  // distance tiefe.
  for (int i = 0; ecken == 8 && i < 4; ++i) z[4 + i] = mitte(z[i], z[i]);
  front.netz.zellen.push_back(z);
  const int erste = static_cast<int>(front.flaechen.size());
  int auf_f = 0;
  for (int s = 0; s < elementgestalt(zellentypen[ecken]).seiten; ++s) {
    Ecken e = zellseite(z, s);
    // The front sees its faces from outside, so the order turns around. Only the used corners are
    // reversed, which keeps the 0 of a triangle at the end.
    std::reverse(e.begin(), e.begin() + eckenzahl(e));
    const int neue = frontflaeche_schreiben(front, e);
    if (e[3] && gedreht(e, f[0]) == f) auf_f = neue;
    for (int nachbar = erste; nachbar < neue; ++nachbar)
      for (int k = 0, n = eckenzahl(e); k < n; ++k)
        if (const int kante = frontkante(front.flaechen[nachbar].ecken, e[(k + 1) % n], e[k]); kante >= 0)
          viewer_hexaeder_flaechenwinkel(front, neue, k, nachbar, kante);
  }
  return auf_f;
}

// Two cells that touch in the plane of their faces. The front folds at the edge between the nodes 1 and 2.
void an_kante_falten(Hexfront& front, int f, int g) {
  const int kante_f = frontkante(front.flaechen[f].ecken, 1, 2), kante_g = frontkante(front.flaechen[g].ecken, 2, 1);
  // The walls have to be fetched before the next call, which gives f and g each other as
  // neighbours. Four faces meet at the edge, and the two walls left over are joined in turn.
  const int wand_f = front.flaechen[f].nachbarn[kante_f], wand_g = front.flaechen[g].nachbarn[kante_g];
  viewer_hexaeder_flaechenwinkel(front, f, kante_f, g, kante_g);
  viewer_hexaeder_flaechenwinkel(front, wand_f, frontkante(front.flaechen[wand_f].ecken, 2, 1), wand_g,
                                 frontkante(front.flaechen[wand_g].ecken, 1, 2));
}

int pruefen(const Hexfront& front) {  // returns the number of faces; each must be known to its neighbours
  int flaechen = 0;
  for (int f = 1; f < static_cast<int>(front.flaechen.size()); ++f) {
    const auto& [ecken, nachbarn, knicke, ruht, weg] = front.flaechen[f];
    if (weg) continue;
    ++flaechen;
    for (int k = 0, n = eckenzahl(ecken); k < n; ++k) {
      const Frontflaeche& nachbar = front.flaechen[nachbarn[k]];
      const int kante = frontkante(nachbar.ecken, ecken[(k + 1) % n], ecken[k]);
      EXPECT_TRUE(!nachbar.weg && kante >= 0 && nachbar.nachbarn[kante] == f) << f << ", " << k;
    }
  }
  return flaechen;
}

}  // namespace

TEST(Hexdoppelflaechen, FrontUndZellenPassenDanachZusammen) {
  constexpr char keine[] = " ANZAHL DER DOPPELFLAECHEN: 0\n", eine[] = " ANZAHL DER DOPPELFLAECHEN: 1\n";
  struct Fall {
    const char* name;
    int ecken;  // of both cells
    Ecken darueber;
    int zellen, neue_knoten, flaechen;
  };
  // With three common nodes the two faces share one triangle. Each face is split in two and the
  // shared halves vanish, so the number of faces stays: 12 + 2 - 2 = 12 for hexahedra. One new
  // node in each hexahedron gives 5 pyramids and 2 tetrahedra, 14 cells for both; a wedge gives 6,
  // so 12.
  for (const Fall& fall : {
           Fall{"eine Zelle", 8, {}, 1, 0, 6},
           {"Zwillinge", 8, {2, 1, 4, 3}, 2, 0, 10},
           {"gefaltete Pyramiden", 5, {2, 1, 3, 5}, 4, 0, 10},
           {"gefaltete Keile", 6, {2, 1, 3, 5}, 12, 2, 10},
           {"gefaltete Hexaeder", 8, {2, 1, 3, 5}, 14, 2, 12},
           {"zwei gemeinsame Kanten", 5, {2, 1, 6, 3}, 4, 0, 10},
       }) {
    SCOPED_TRACE(fall.name);
    Hexfront front = {.groesse = 2};
    front.netz.knoten.insert(front.netz.knoten.end(), std::begin(grundriss), std::end(grundriss));
    const int unten = zelle_anfuegen(front, fall.ecken, {1, 2, 3, 4}, {0, 0, -2});
    // A first corner of 0 means that there is no second cell. The second one lies above the plane,
    // the first below it, so they touch without overlapping.
    if (fall.darueber[0]) an_kante_falten(front, unten, zelle_anfuegen(front, fall.ecken, fall.darueber, {0, 0, 2}));
    pruefen(front);
    const double vorher = volumen(front.netz);
    const std::size_t knoten = front.netz.knoten.size();
    testing::internal::CaptureStdout();
    EXPECT_EQ(viewer_hexaeder_doppelflaechen(front), fall.darueber[0] != 0);
    // The number is printed once a round until a round finds none. One pair therefore gives a line
    // with 1 and then a line with 0.
    EXPECT_EQ(testing::internal::GetCapturedStdout(), fall.darueber[0] ? std::string(eine) + keine : keine);
    EXPECT_EQ(front.netz.zellen.size(), fall.zellen);
    EXPECT_EQ(front.netz.knoten.size() - knoten, fall.neue_knoten);
    EXPECT_EQ(pruefen(front), fall.flaechen);
    EXPECT_NEAR(volumen(front.netz), vorher, 1e-12);
  }
}
