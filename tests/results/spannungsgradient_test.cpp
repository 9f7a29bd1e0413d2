/*
 * Checks how fast a stress falls from the surface into a body, relative to the stress at the
 * surface itself. The tests build small meshes whose stress varies linearly or not at all, so the
 * expected value is the slope divided by the stress at the node. Solids go straight from model,
 * normals and nodal stresses to gradients; the shell writes a result file, reads it back and takes
 * the component shown at one node. The model is shared state, so a mesh has to be complete before
 * its normals are determined.
 */
#include "results/spannungsgradient.h"

#include <random>

#include "elements/formfunktionen.h"
#include "formats/ergebnisverzeichnis.h"
#include "model/topologie.h"
#include "results/ausgabe.h"
#include "results/ergebnisanzeige.h"
#include "results/fremdergebnisse.h"

using namespace korvex;

namespace {

// A box of 4 x 4 by `lagen` layers with a height of 10, of one kind of solid.
void balken(int typ, int lagen) {
  // The lambda nummer counts on nodes numbered from 1 in the order of creation, x fastest, then y,
  // then z, so the model has to be empty here. With n = 4 the node i = 1, j = 2, k = 1 is 1 + 1 +
  // 5 * (2 + 5) = 37.
  modell_beginnen();
  constexpr int n = 4;
  const auto nummer = [](int i, int j, int k) { return 1 + i + (n + 1) * (j + (n + 1) * k); };
  for (int k = 0; k <= lagen; ++k)
    for (int j = 0; j <= n; ++j)
      for (int i = 0; i <= n; ++i) knoten(i * 2, j * 2, -5. + 10. * k / lagen);
  for (int k = 0; k < lagen; ++k)
    for (int j = 0; j < n; ++j)
      for (int i = 0; i < n; ++i) {
        const int e[] = {nummer(i, j, k),     nummer(i + 1, j, k),     nummer(i + 1, j + 1, k),     nummer(i, j + 1, k),
                         nummer(i, j, k + 1), nummer(i + 1, j, k + 1), nummer(i + 1, j + 1, k + 1), nummer(i, j + 1, k + 1)};
        if (typ == E_HEXAEDER8 || typ == E_HEXAEDER8_REDUZIERT) element(typ, 0, {std::begin(e), std::end(e)});
        if (typ == E_KEIL6) {
          element(typ, 0, {e[0], e[1], e[2], e[4], e[5], e[6]});
          element(typ, 0, {e[0], e[2], e[3], e[4], e[6], e[7]});
        }
        // All six share the diagonal from corner 0 to corner 6. Opposite faces of the brick are
        // cut along parallel diagonals, such as 0-2 and 4-6, so neighbouring bricks fit together.
        constexpr int tetraeder[][4] = {{0, 1, 2, 6}, {0, 2, 3, 6}, {0, 3, 7, 6}, {0, 7, 4, 6}, {0, 4, 5, 6}, {0, 5, 1, 6}};
        for (const auto& t : tetraeder)
          if (typ == E_TETRAEDER4) element(typ, 0, {e[t[0]], e[t[1]], e[t[2]], e[t[3]]});
      }
}

Knotenspannungen zug(float (*spannung)(const float* ort)) {
  // Node numbers serve as indices, so entry 0 is spare.
  Knotenspannungen s(static_cast<std::size_t>(knoten_anzahl()) + 1);
  for (int k = 1; k <= knoten_anzahl(); ++k) s[k][0] = spannung(knotenkoordinaten(k));
  return s;
}

}  // namespace

TEST(Spannungsgradient, BalkenInBiegungUndZug) {
  for (const int typ : {E_HEXAEDER8, E_HEXAEDER8_REDUZIERT, E_KEIL6, E_TETRAEDER4})
    for (const int lagen : {2, 3, 4}) {
      balken(typ, lagen);
      const Normalenfeld normalen = lstdatei_normale_bestimmen();
      // At z = 5 the stress is 100 and its slope 20, which gives 20 / 100 = 0.2; at z = -5 it is
      // -100 and its size falls inwards just as fast.
      const auto biegung =
          lstdatei_knoten_spannungsgradient_bestimmen(normalen, zug([](const float* ort) { return 20 * ort[2]; }));
      const auto gleichmaessig = lstdatei_knoten_spannungsgradient_bestimmen(normalen, zug([](const float*) { return 100.f; }));
      int geprueft = 0;
      for (int k = 1; k <= knoten_anzahl(); ++k) {
        const std::size_t i = static_cast<std::size_t>(k);
        if (std::abs(normalen[i][2]) < 0.999f) continue;  // top and bottom, away from the edges
        ++geprueft;
        for (const Gradient g : {GR_GESAMT, GR_11, GR_MISES}) {
          EXPECT_NEAR(biegung[i][g], 0.2f, 1e-5f) << typ << " " << lagen << " " << k << " " << g;
          EXPECT_NEAR(gleichmaessig[i][g], 0, 1e-5f) << typ << " " << lagen;
        }
      }
      // Three by three inner nodes on top and as many below, whatever the number of layers.
      // Without this count the test would also pass if the normals made it skip every node.
      EXPECT_EQ(geprueft, 18);
    }
}

// At a re-entrant edge whose normal is that of one face, part lies behind the node and in front of it: o is the node, the stress
// falls to the left.
//
//    |  |
//    |__o──>___
//    |  |      |
TEST(Spannungsgradient, EinspringendeKante) {
  for (const bool vorn_zuerst : {false, true}) {
    modell_beginnen();
    for (const double z : {0., 1., 2.})
      for (const double y : {0., 1.})
        for (const double x : {0., 1., 3.}) knoten(x, y, z);
    // Node 8 is at (1, 0, 1). Cells 1 and 7 lie behind it, one above the other; cell 2 stands in
    // front of it, beside cell 1.
    const auto zelle = [](int k) { element(E_HEXAEDER8, 0, {k, k + 1, k + 4, k + 3, k + 6, k + 7, k + 10, k + 9}); };
    // The result must not depend on whether the element in front or those behind come first in the
    // model.
    if (vorn_zuerst) zelle(2);
    zelle(1);
    zelle(7);
    if (!vorn_zuerst) zelle(2);
    Normalenfeld normalen(static_cast<std::size_t>(knoten_anzahl()) + 1);
    normalen[8] = {1, 0, 0};
    // At x = 1 the stress is 125 and the slope 25, so 25 / 125 = 0.2.
    const auto g = lstdatei_knoten_spannungsgradient_bestimmen(normalen, zug([](const float* ort) { return 100 + 25 * ort[0]; }));
    EXPECT_NEAR(g[8][GR_GESAMT], 0.2f, 1e-5f) << vorn_zuerst;
  }
}

// Under shear alone the middles of edges lie between their corners as under any stress.
TEST(Spannungsgradient, KantenmittenUnterSchub) {
  modell_beginnen();
  std::vector<int> liste;
  for (int k = 0; k < 20; ++k) {
    double xi, eta, zeta;
    knotenstuetzstellen_bestimmen(3, E_HEXAEDER20, k, &xi, &eta, &zeta);
    liste.push_back(knoten(xi, eta, zeta));
  }
  element(E_HEXAEDER20, 0, liste);
  Knotenspannungen schub(21);
  // Component 3 is a shear that grows from 50 at z = -1 to 150 at z = 1.
  for (int k = 1; k <= 20; ++k) schub[k][3] = 100 + 50 * knotenkoordinaten(k)[2];
  const Knotengradienten g = lstdatei_knoten_spannungsgradient_bestimmen(lstdatei_normale_bestimmen(), schub);
  for (const auto& [mitte, ecke1, ecke2] : kantenmitten(E_HEXAEDER20))
    for (const Gradient i : {GR_GESAMT, GR_MISES, GR_HAUPT1})
      EXPECT_FLOAT_EQ(g[mitte][i], (g[ecke1][i] + g[ecke2][i]) / 2) << mitte << " " << i;
}

// A shell of thickness 2; the result file holds its faces in two blocks.
TEST(Spannungsgradient, SchaleUndFreierRand) {
  const Ausgabe a;
  const int p = section(PROPERTY_SCHALE, material({{MATERIAL_ELASTIZITAET, {1, 210000, 0.3f, -275}}}), {2});
  for (const double x : {0., 50., 100.})
    for (const double y : {0., 50., 100.}) knoten(x, y, 0);
  for (const int k : {1, 2, 4, 5}) element(E_VIERECK4, p, {k, k + 3, k + 4, k + 1});
  std::vector<float> werte(6 * 9);
  const auto zeigen = [&](int komponente, float oben, float unten, float rand) {
    for (std::size_t k = 0; k < 9; ++k) {  // the stress falls from x = 0 on
      const float anteil = k < 3 ? 1 : rand;
      // Slots 0 and 3 of the six values per node hold the first component of the one face and of
      // the other.
      werte[6 * k] = oben * anteil;
      werte[6 * k + 3] = unten * anteil;
    }
    ergebnisdatei_initialisieren(1, a.datei);
    for (int k = 1; k <= 9; ++k) knoten_markieren(k, 1);
    knotenergebnisse2korvex_schreiben(EB_KNOTENSPANNUNG, 1, werte.data(), a.datei, "", 1);
    knotenergebnisse2korvex_schreiben(-EB_KNOTENSPANNUNG, 1, werte.data(), a.datei, "", 1);
    marken_loeschen(speicher[KNOTEN]);
    ergebniskopf_einlesen(a.datei);
    for (const int block : {1, 2}) ergebnis_markieren(block, 1);
    Ergebniskomponente_schreiben(komponente);
    ergebnis_einlesen(1);
    return *knotenprepostergebnis(2);
  };
  // From 100 to -100 across the thickness of 2 is a slope of 100, which divided by 100 gives 1.
  EXPECT_NEAR(zeigen(10, 100, -100, 1), 1, 1e-6f);
  EXPECT_NEAR(zeigen(10, 100, 100, 1), 0, 1e-6f);
  EXPECT_NEAR(zeigen(23, 100, 100, 0), 0.02f, 1e-6f);  // to 0 over 50
  EXPECT_NEAR(zeigen(11, 100, 70, 1), 100, 1e-4f);     // in the surface
}
