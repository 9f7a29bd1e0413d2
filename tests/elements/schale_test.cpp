// Single shells: what holds for every type, whatever its shape and place.
#include "elements/schale.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <numbers>
#include <random>

#include "elements/schale_normalen.h"
#include "model/randbedingung.h"
#include "schalennetz.h"

namespace korvex {
namespace {

constexpr int typen[] = {103, 203, 104, 204, 105, 191};

int stahl() { return material({{MATERIAL_ELASTIZITAET, {ISOTROP, 210000, 0.3f, -275}}, {MATERIAL_DICHTE, {1, 7.85e-9f, -275}}}); }

// Curved, warped and oblique, away from the origin.
Ort verbogen(double x, double y) {
  return {3 + x + 0.2 * y, 1 + 1.1 * y - 0.1 * x * y, 5 + 0.2 * x * x - 0.15 * y * y + 0.3 * x * y};
}
Ort eben(double x, double y) { return {x + 0.1 * y, y, 2}; }

std::vector<double> steifigkeit(std::vector<double>* f = nullptr) {
  const Elementsystem s = elementsystem(1);
  if (f) f->assign(s.f.begin(), s.f.begin() + s.n);
  return {s.K.begin(), s.K.begin() + s.n * s.n};
}
int freiheitsgrade() { return 6 * elementknoten_lesen(1)[0]; }
float& wert(int i) { return knotenberechnungsgroessen(elementknoten_lesen(1)[1 + i / 6])[i % 6]; }

void zufaellig_bewegen(float groesse) {
  std::mt19937 zufall(5);
  std::uniform_real_distribution<float> u(-groesse, groesse);
  for (int i = 0; i < freiheitsgrade(); ++i) wert(i) += u(zufall);
}

// Everything turns about an axis through the origin.
void starr_drehen(const Vektor& achse, double winkel) {
  const Vektor a = normiert(achse);
  for (int k = 1; k <= knoten_anzahl(); ++k) {
    const Vektor quer = kreuzprodukt(a, knotenort(k));
    const Vektor u = std::sin(winkel) * quer + (1 - std::cos(winkel)) * kreuzprodukt(a, quer);
    const double werte[] = {u.x, u.y, u.z, winkel * a.x, winkel * a.y, winkel * a.z};
    std::copy_n(werte, 6, knotenberechnungsgroessen(k));
  }
}

// Six rigid motions, and at each node one spin about the director. Eight nodes with four integration points have more, in
// which no two neighbours agree.
TEST(Schale, NurStarreBewegungenSindFrei) {
  for (const int typ : typen)
    for (const auto& ort : {verbogen, eben}) {
      modell_beginnen();
      const Schalennetz netz(typ, 1, 1, schalensection(PROPERTY_SCHALE, stahl(), 0.1f), ort);
      const std::vector<double> w = eigenwerte(freiheitsgrade(), steifigkeit());
      const auto frei = std::count_if(w.begin(), w.end(), [&](double x) { return std::abs(x) < 1e-10 * w.back(); });
      EXPECT_EQ(frei, 6 + elementknoten_lesen(1)[0] + (typ == 105 ? 2 : 0)) << typ;
      EXPECT_GT(w.front(), -1e-10 * w.back()) << typ;
    }
}

// Both sections are linear and give the same elements; iterations after the first find the force that K says.
TEST(Schale, KraftPasstZurSteifigkeit) {
  for (const int typ : typen) {
    std::vector<double> K[2], f;
    for (const int section : {PROPERTY_SCHALE, PROPERTY_ALLGEMEINE_SCHALE}) {
      modell_beginnen();
      const Schalennetz netz(typ, 1, 1, schalensection(section, stahl(), 0.1f), verbogen);
      zufaellig_bewegen(0.01f);
      const int n = freiheitsgrade();
      std::vector<double>& k = K[section == PROPERTY_SCHALE] = steifigkeit(&f);
      const double groesster = *std::max_element(k.begin(), k.end());
      for (int i = 0; i < n; ++i) {
        double summe = f[i];
        for (int j = 0; j < n; ++j) {
          summe += k[n * i + j] * wert(j);
          EXPECT_NEAR(k[n * i + j], k[n * j + i], 1e-12 * groesster);
        }
        EXPECT_NEAR(summe, 0, 1e-12 * groesster) << typ << " " << i;
      }
    }
    for (std::size_t i = 0; i < K[0].size(); ++i) EXPECT_NEAR(K[0][i], K[1][i], 1e-9 * std::abs(K[0][0])) << typ;
  }
}

// Six triangles around the tip of a crooked pyramid, whose normals lie up to 50 degrees apart. In whatever order they come, each
// has a normal of the node near its own, and folds lie between these.
TEST(Schale, NormalenHaengenNichtAnDerReihenfolge) {
  constexpr double hoehen[][6] = {
      {0, -0.5, 0.1, -0.4, 0.05, -0.6}, {0.3, 0.5, 0.2, 0.4, 0.6, 0.3}, {-0.1, 0.3, 0.5, 0.1, -0.2, 0.2}};
  for (const auto& hoehe : hoehen) {
    std::array<int, 6> reihenfolge = {0, 1, 2, 3, 4, 5};
    std::array<Vektor, 6> soll;
    for (bool erste = true; erste || std::ranges::next_permutation(reihenfolge).found; erste = false) {
      modell_beginnen();
      const int p = schalensection(PROPERTY_SCHALE, stahl(), 0.1f), spitze = knoten(0, 0, 0);
      for (int i = 0; i < 6; ++i) knoten(std::cos(i * std::numbers::pi / 3), std::sin(i * std::numbers::pi / 3), hoehe[i]);
      for (const int i : reihenfolge) element(103, p, {spitze, spitze + 1 + i, spitze + 1 + (i + 1) % 6});
      knotenwerte_anlegen(6);
      strukturelemente_vorbereiten();
      for (int e = 1; e <= 6; ++e) {
        const Vektor eigene = gewoelbte_normale(e, 0), n = schalennormale(spitze, eigene);
        Vektor& s = soll[reihenfolge[e - 1]];
        if (erste) s = n;
        ASSERT_NEAR(laenge(n - s), 0, 1e-9);
        ASSERT_GT(punktprodukt(n, eigene), 0.85);
        for (int i = 0; i < 6 && !erste; ++i)
          ASSERT_TRUE(laenge(n - soll[i]) < 1e-9 || punktprodukt(n, soll[i]) < glatte_kante + 1e-9) << i;
      }
    }
  }
}

TEST(Schale, DrehungUmDieNormaleHatKeineZeile) {
  for (const int typ : typen) {
    modell_beginnen();
    const Schalennetz netz(typ, 1, 1, schalensection(PROPERTY_SCHALE, stahl(), 0.1f), eben);
    const std::vector<double> K = steifigkeit();
    const int n = freiheitsgrade();
    for (int i = 5; i < n; i += 6)
      for (int j = 0; j < n; ++j) ASSERT_EQ(K[n * i + j], 0) << typ;
  }
}

TEST(Schale, GrosseDrehungOhneSpannung) {
  for (const int typ : typen) {
    modell_beginnen();
    parameter_schreiben(P_GEOMETRISCH_NICHTLINEAR, 1);
    const Schalennetz netz(typ, 1, 1, schalensection(PROPERTY_SCHALE, stahl(), 0.1f), verbogen);
    starr_drehen({0.3, -0.5, 0.8}, std::numbers::pi / 6);
    float werte[12];
    for (const int flaeche : {1, 2}) {
      schale_elementergebnisse(2, flaeche, 2, 1, werte);
      for (int i = 0; i < 4; ++i) EXPECT_NEAR(werte[i], 0, 0.2) << typ;  // displacements are floats
    }
  }
}

// The derivative of the force by every displacement, after large motions. (The matrix also holds the spin of the nodes.)
TEST(Schale, TangenteBeiGrossenBewegungen) {
  for (const int typ : typen) {
    modell_beginnen();
    parameter_schreiben(P_GEOMETRISCH_NICHTLINEAR, 1);
    const Schalennetz netz(typ, 1, 1, schalensection(PROPERTY_SCHALE, stahl(), 0.1f), verbogen);
    starr_drehen({0.3, -0.5, 0.8}, 0.7);
    zufaellig_bewegen(0.05f);
    const std::vector<double> K = steifigkeit();
    const int n = freiheitsgrade();
    const double groesster = *std::max_element(K.begin(), K.end());
    for (int i = 0; i < n; ++i) {
      if (i % 6 > 2) continue;
      std::vector<double> f[2];
      const float mitte = wert(i), orte[] = {mitte - 1e-3f, mitte + 1e-3f};
      for (int s = 0; s < 2; ++s) wert(i) = orte[s], steifigkeit(&f[s]);
      wert(i) = mitte;
      for (int j = 0; j < n; ++j)
        EXPECT_NEAR(-(f[1][j] - f[0][j]) / (static_cast<double>(orte[1]) - orte[0]), K[n * i + j], 2e-5 * groesster) << typ;
    }
  }
}

// Moments at its nodes tie their spin to the surface. Then only rigid motions are free, a far turn strains nothing, and the
// matrix is the derivative of the force by each rotation too.
TEST(Schale, GebundenerSpin) {
  for (const int typ : typen)
    for (const int endlich : {0, 1}) {
      SCOPED_TRACE(testing::Message() << typ << " " << endlich);
      modell_beginnen();
      parameter_schreiben(P_GEOMETRISCH_NICHTLINEAR, endlich);
      const Schalennetz netz(typ, 1, 1, schalensection(PROPERTY_SCHALE, stahl(), 0.1f), verbogen);
      for (int k = 1; k <= knoten_anzahl(); ++k) {
        const int moment[] = {5, R_PUNKTLAST, k, 6, 0, 0};
        randbedingungen_schreiben(moment);
      }
      strukturelemente_vorbereiten();
      const int n = freiheitsgrade();
      std::vector<double> K = steifigkeit(), f[2];
      const double groesster = *std::max_element(K.begin(), K.end());
      const std::vector<double> w = eigenwerte(n, K);
      EXPECT_EQ(std::count_if(w.begin(), w.end(), [&](double x) { return std::abs(x) < 1e-9 * w.back(); }), typ == 105 ? 8 : 6);

      starr_drehen({0.3, -0.5, 0.8}, endlich ? 1.4 : 1e-4);
      steifigkeit(&f[0]);
      for (const double kraft : f[0]) EXPECT_NEAR(kraft, 0, (endlich ? 1e-6 : 1e-7) * groesster);
      K = steifigkeit();
      for (int i = 0; i < n; ++i) {
        const float mitte = wert(i), orte[] = {mitte - 1e-3f, mitte + 1e-3f};
        for (int s = 0; s < 2; ++s) wert(i) = orte[s], steifigkeit(&f[s]);
        wert(i) = mitte;
        for (int j = 0; j < n; ++j)
          EXPECT_NEAR(-(f[1][j] - f[0][j]) / (static_cast<double>(orte[1]) - orte[0]), K[n * i + j], 2e-5 * groesster)
              << i << " " << j;
      }
    }
}

// A plate of side 1: mass in each direction, and the moment of inertia of its thickness.
TEST(Schale, Masse) {
  for (const int typ : typen)
    for (const int zusammengefasst : {0, 1}) {
      modell_beginnen();
      parameter_schreiben(105, zusammengefasst);
      const int p = schalensection(PROPERTY_SCHALE, stahl(), 0.1f);
      const Schalennetz netz(typ, 1, 1, p, [](double x, double y) { return Ort{x, y, 0}; });
      double masse[6] = {}, M[elementmatrix_woerter];
      for (int e = 1; e <= element_anzahl(); ++e) {
        struktur_massenmatrix_erzeugen(e, M);
        const int n = 6 * elementknoten_lesen(e)[0];
        for (int i = 0; i < n; ++i)
          for (int j = i % 6; j < n; j += 6) masse[i % 6] += M[n * i + j];
      }
      const double m = 7.85e-9 * 0.1;
      if (!zusammengefasst) {  // no way to move is without mass but the spin about the normal
        const std::vector<double> w =
            eigenwerte(freiheitsgrade(), std::vector<double>(M, M + freiheitsgrade() * freiheitsgrade()));
        const auto masselos = std::count_if(w.begin(), w.end(), [&](double x) { return x < 1e-6 * w.back(); });
        EXPECT_EQ(masselos, elementknoten_lesen(1)[0]) << typ;
      }
      for (int d = 0; d < 6; ++d) EXPECT_NEAR(masse[d], d < 3 ? m : d < 5 ? m * 0.01 / 12 : 0, 1e-7 * m) << typ << " " << d;
    }
}

// Each layer has a bottom and a top face; what is not there stays as it is.
TEST(Schale, FlaechenDerSchichten) {
  modell_beginnen();
  const int m = stahl();
  const int p = schichtsection(PROPERTY_SCHALE, {{1, m, 0}, {3, m, 0}});
  const Schalennetz netz(104, 1, 1, p, [](double x, double y) { return Ort{x, y, 0}; });
  for (const int y : {0, 1}) knotenberechnungsgroessen(netz.knoten(1, y))[4] = 1e-3f;  // a curvature of 1e-3 along x
  const double hoehen[] = {-2, -1, -1, 2};
  for (int flaeche = 1; flaeche <= 5; ++flaeche) {
    float werte[12] = {-7, -7};
    schale_elementergebnisse(3, flaeche, 2, 1, werte);
    if (flaeche == 5) {
      EXPECT_EQ(werte[0], -7);
      continue;
    }
    const double sigma = 210000 / 0.91 * 1e-3 * hoehen[flaeche - 1];
    EXPECT_NEAR(werte[0], sigma, 1e-3);
    EXPECT_NEAR(werte[1], 0.3 * sigma, 1e-3);
    EXPECT_NEAR(werte[6], 1e-3 * hoehen[flaeche - 1], 1e-9);
    EXPECT_EQ(werte[2], 0);
    EXPECT_EQ(werte[4], 0);
  }
}

}  // namespace
}  // namespace korvex
