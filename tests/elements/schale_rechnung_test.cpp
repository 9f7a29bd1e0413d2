// Shells in small computations: what a user could check by hand.
#include <gtest/gtest.h>

#include <cmath>

#include "elements/schale.h"
#include "elements/schale_solid.h"
#include "schalennetz.h"

namespace korvex {
namespace {

constexpr int typen[] = {103, 203, 104, 204, 105, 191};

int stahl(float alpha = 0) {
  return material({{MATERIAL_ELASTIZITAET, {ISOTROP, 210000, 0.3f, -275}}, {MATERIAL_AUSDEHNUNG, {1, alpha, -275}}});
}

// Five distorted quadrilaterals around an inner one, or as many pairs of triangles, in an oblique plane.
struct Flicken {
  Vektor e1{0.36, 0.48, -0.8}, e2{-0.8, 0.6, 0}, n{0.48, 0.64, 0.6};
  std::vector<std::array<double, 2>> orte = {{0, 0},     {.24, 0},   {.24, .12}, {0, .12},
                                             {.04, .02}, {.18, .03}, {.16, .08}, {.08, .08}};

  Flicken(int typ, int property) {
    const std::vector<std::vector<int>> vierecke = {{0, 1, 5, 4}, {1, 2, 6, 5}, {2, 3, 7, 6}, {3, 0, 4, 7}, {4, 5, 6, 7}};
    std::vector<std::vector<int>> elemente;
    const bool dreieck = typ == 103 || typ == 203 || typ == 191;
    for (const auto& v : vierecke) {
      if (!dreieck) elemente.push_back(v);
      if (dreieck) elemente.push_back({v[0], v[1], v[2]}), elemente.push_back({v[0], v[2], v[3]});
    }
    std::map<std::pair<int, int>, int> mitten;
    for (auto& e : elemente) {
      const std::size_t n = e.size();
      for (std::size_t i = 0; (typ == 105 || typ == 191) && i < n; ++i) {
        const auto kante = std::minmax(e[i], e[(i + 1) % n]);
        if (!mitten.contains(kante)) {
          mitten[kante] = static_cast<int>(orte.size());
          orte.push_back(
              {(orte[kante.first][0] + orte[kante.second][0]) / 2, (orte[kante.first][1] + orte[kante.second][1]) / 2});
        }
        e.push_back(mitten[kante]);
      }
    }
    for (const auto& [x, y] : orte) {
      const Vektor p = x * e1 + y * e2;
      knoten(p.x, p.y, p.z);
    }
    for (auto e : elemente) {
      for (int& k : e) ++k;
      element(typ, property, e);
    }
    knotenwerte_anlegen(6);
  }
  bool innen(std::size_t k) const { return orte[k][0] > 0 && orte[k][0] < .24 && orte[k][1] > 0 && orte[k][1] < .12; }
};

// A curved strip under a moment at its end has the same stress everywhere: at centres, nodes and integration points.
TEST(Schalenrechnung, GebogenerStreifenUnterMoment) {
  constexpr double spannung = 60, dicke = 0.01, breite = 0.25, anfang = 0.4, bogen = 0.6;
  for (const int typ : typen) {
    modell_beginnen();
    const int m = material({{MATERIAL_ELASTIZITAET, {ISOTROP, 210000, 0, -275}}});
    const Schalennetz netz(typ, 5, 1, schalensection(PROPERTY_SCHALE, m, dicke), [&](double x, double y) {
      return Ort{std::cos(anfang + bogen * x), std::sin(anfang + bogen * x), breite * y};
    });
    Rechnung r(6);
    const bool mitten = typ == 105 || typ == 191;
    for (int j = 0; j <= 2; ++j) {
      const auto rand = netz.gitter.find({0, j}), ende = netz.gitter.find({10, j});
      if (rand == netz.gitter.end()) continue;
      for (int d = 0; d < 6; ++d) r.vorgeben(rand->second, d, 0);
      const double anteil = j == 1 ? 4. / 6 : mitten ? 1. / 6 : 0.5;
      r.last(ende->second, 5, anteil * spannung * breite * dicke * dicke / 6);
    }
    r.iterieren(2);
    const int knoten = elementknoten_lesen(1)[0], punkte = typ > 200 ? 1 : knoten % 3 == 0 ? 3 : 4;
    for (int e = 1; e <= element_anzahl(); ++e)
      for (const auto& [art, anzahl] : {std::pair{1, 1}, {2, knoten}, {3, punkte}})
        for (int punkt = 1; punkt <= anzahl; ++punkt)
          for (const int flaeche : {1, 2}) {
            float werte[12];
            schale_elementergebnisse(art, flaeche, punkt, e, werte);
            EXPECT_NEAR(std::abs(werte[0]), spannung, 0.03 * spannung) << typ << " " << e << " " << art << " " << punkt;
          }
  }
}

// A surface curved both ways and twisted, held at one corner: when it grows warm it gets larger and keeps its shape, and nothing
// in it is under stress.
TEST(Schalenrechnung, GewoelbteSchaleDehntSichFrei) {
  constexpr double alpha = 1e-5, warm = 100;
  for (const int typ : typen) {
    modell_beginnen();
    const Schalennetz netz(typ, 6, 6, schalensection(PROPERTY_SCHALE, stahl(alpha), 0.02f), [](double x, double y) {
      return Ort{x, y, 0.2 * x * x - 0.1 * y * y + 0.15 * x * y};
    });
    temperaturen_setzen(warm);
    Rechnung r(6);
    for (int d = 0; d < 6; ++d) r.vorgeben(netz.knoten(0, 0), d, 0);
    r.iterieren(2);
    for (const auto& [stelle, k] : netz.gitter)
      for (int d = 0; d < 3; ++d)
        EXPECT_NEAR(knotenberechnungsgroessen(k)[d], alpha * warm * knotenkoordinaten(k)[d], 0.01 * alpha * warm)
            << typ << " " << k;
    for (int e = 1; e <= element_anzahl(); ++e) {
      float werte[12];
      schale_elementergebnisse(1, 2, 1, e, werte);
      for (int i = 0; i < 6; ++i) EXPECT_NEAR(werte[i], 0, 0.002 * 210000 * alpha * warm) << typ << " " << e;
    }
  }
}

// Prescribed around the patch, a constant membrane strain or a constant curvature must continue inside. (Eight nodes of a
// distorted quadrilateral cannot form a parabola.)
TEST(Schalenrechnung, Patchtest) {
  for (const int typ : typen)
    for (const bool biegung : {false, true}) {
      if (biegung && typ == 105) continue;
      SCOPED_TRACE(std::to_string(typ) + (biegung ? " Biegung" : " Membran"));
      modell_beginnen();
      const Flicken f(typ, schalensection(PROPERTY_SCHALE, stahl(), 0.01f));
      Rechnung r(6);
      // u = 1e-3 (x + y / 2), v = 1e-3 (y + x / 2), or w = 1e-3 (x x + x y + y y) / 2 with its slopes
      const auto soll = [&](std::size_t k) {
        const auto [x, y] = f.orte[k];
        const double wx = 1e-3 * (x + y / 2), wy = 1e-3 * (y + x / 2);
        const Vektor u = biegung ? 1e-3 * (x * x + x * y + y * y) / 2 * f.n : wx * f.e1 + wy * f.e2;
        const Vektor drehung = biegung ? wy * f.e1 - wx * f.e2 : Vektor{};
        return std::array{u.x, u.y, u.z, drehung.x, drehung.y, drehung.z};
      };
      for (std::size_t k = 0; k < f.orte.size(); ++k)
        for (int d = 0; d < 6 && !f.innen(k); ++d) r.vorgeben(static_cast<int>(k) + 1, d, soll(k)[d]);
      r.iterieren(2);
      for (std::size_t k = 0; k < f.orte.size(); ++k)
        for (int d = 0; d < (biegung ? 6 : 3); ++d)
          EXPECT_NEAR(knotenberechnungsgroessen(static_cast<int>(k) + 1)[d], soll(k)[d], biegung ? 2e-7 : 1e-9) << k << " " << d;
    }
}

// A strip of length 10 and height 1 in the x-y plane, clamped at x = 0.
struct Streifen {
  Schalennetz netz;
  Rechnung r{6};
  Streifen(int typ, int property) : netz(typ, 10, 1, property, [](double x, double y) { return Ort{10 * x, y - 0.5, 0}; }) {
    for (int k = 1; k <= knoten_anzahl(); ++k)
      for (int d = 0; d < 6; ++d)
        if (knotenkoordinaten(k)[0] == 0 && (d != 1 || knotenkoordinaten(k)[1] == -0.5f)) r.vorgeben(k, d, 0);
  }
  const float* ende(double y) const { return knotenberechnungsgroessen(netz.knoten(10, y)); }
};

// Bent in its plane by a couple: a circle, and stresses along the strip alone.
TEST(Schalenrechnung, StreifenBiegtInSeinerEbene) {
  for (const int typ : {104, 204, 105}) {
    modell_beginnen();
    Streifen s(typ, schalensection(PROPERTY_SCHALE, stahl(), 0.1f));
    s.r.last(s.netz.knoten(10, 1), 0, 10);
    s.r.last(s.netz.knoten(10, 0), 0, -10);
    s.r.iterieren(2);
    const double I = 0.1 / 12;
    EXPECT_NEAR(s.ende(0)[1], -10 * 100 / (2 * 210000 * I), 0.003) << typ;
    float werte[12];
    schale_elementergebnisse(2, 1, 3, 5, werte);
    EXPECT_NEAR(werte[0], 10 * 0.5 / I, 6) << typ;
    EXPECT_NEAR(werte[1], 0, 3) << typ;
  }
}

// Two layers that grow differently curl up: curvature 3/2 (a1 - a2) T / h. It takes what membrane and bending have in common.
TEST(Schalenrechnung, BimetallKruemmtSich) {
  for (const int section : {PROPERTY_SCHALE, PROPERTY_ALLGEMEINE_SCHALE})
    for (const int typ : typen) {
      modell_beginnen();
      const auto metall = [](float alpha) {
        return material({{MATERIAL_ELASTIZITAET, {ISOTROP, 210000, 0, -275}}, {MATERIAL_AUSDEHNUNG, {1, alpha, -275}}});
      };
      Streifen s(typ, schichtsection(section, {{0.05f, metall(2e-5f), 0}, {0.05f, metall(1e-5f), 0}}));
      temperaturen_setzen(100);
      s.r.iterieren(3);
      const double kruemmung = 1.5 * 1e-5 * 100 / 0.1;
      EXPECT_NEAR(s.ende(0)[2], kruemmung * 100 / 2, 0.002) << typ;
      EXPECT_NEAR(s.ende(0)[0], 1.5e-3 * 10, 1e-5) << typ;
    }
}

// A soft core gives way between stiff faces, and more than bending does: w = P L^3 / 3 B + P L / (G d^2 / c).
TEST(Schalenrechnung, SandwichGibtImSchubNach) {
  for (const int typ : typen) {
    modell_beginnen();
    const int haut = material({{MATERIAL_ELASTIZITAET, {ISOTROP, 70000, 0, -275}}});
    const int kern = material({{MATERIAL_ELASTIZITAET, {ISOTROP, 5, 0, -275}}});
    Streifen s(typ, schichtsection(PROPERTY_SCHALE, {{0.02f, haut, 0}, {0.4f, kern, 0}, {0.02f, haut, 0}}));
    s.r.last(s.netz.knoten(10, 0), 2, 0.5);
    s.r.last(s.netz.knoten(10, 1), 2, 0.5);
    s.r.iterieren(2);
    const double d = 0.42, biegung = 70000 * 0.02 * d * d / 2, schub = 2.5 * d * d / 0.4;
    EXPECT_NEAR(s.ende(0)[2] / (1000 / (3 * biegung) + 10 / schub), 1, 0.025) << typ;
  }
}

const std::vector<float> fliesskurve = {1, 200, 0, -275, 400, 0.1f, -275};

// A sheet with a soft mat on one side bends about its own middle, clamped all round, also where it yields: with one point as
// with four.
TEST(Schalenrechnung, WeicheMatteAufEinerSeite) {
  for (const double kraft : {20, 300}) {
    std::map<int, float> wege;
    for (const int typ : {104, 204}) {
      modell_beginnen();
      const int blech = material({{MATERIAL_ELASTIZITAET, {ISOTROP, 210000, 0.3f, -275}}, {MATERIAL_PLASTIZITAET, fliesskurve}});
      const int matte = material({{MATERIAL_ELASTIZITAET, {ISOTROP, 5, 0.3f, -275}}});
      plastizitaet_definieren();
      const Schalennetz netz(typ, 6, 6, schichtsection(PROPERTY_SCHALE, {{1, blech, 0}, {10, matte, 0}}), [](double x, double y) {
        return Ort{200 * x, 200 * y, 0};
      });
      Rechnung r(6);
      for (int i = 0; i <= 6; ++i)
        for (int j = 0; j <= 6; ++j)
          for (int f = 0; f < 6 && (i % 6 == 0 || j % 6 == 0); ++f) r.vorgeben(netz.knoten(i, j), f, 0);
      r.last(netz.knoten(3, 3), 2, kraft);
      r.iterieren(12);
      wege[typ] = knotenberechnungsgroessen(netz.knoten(3, 3))[2];
    }
    EXPECT_NEAR(wege[204] / wege[104], 1, 0.05) << kraft << " " << wege[104];
  }
}

// Pulled to a strain of 0.005, a shell yields like a bar, and nothing changes below the yield stress.
TEST(Schalenrechnung, ZugUeberDieFliessgrenze) {
  for (const int typ : typen)
    for (const double dehnung : {0.0009, 0.005}) {
      modell_beginnen();
      const int m = material({{MATERIAL_ELASTIZITAET, {ISOTROP, 210000, 0.3f, -275}}, {MATERIAL_PLASTIZITAET, fliesskurve}});
      plastizitaet_definieren();
      Streifen s(typ, schalensection(PROPERTY_SCHALE, m, 0.1f));
      for (int k = 1; k <= knoten_anzahl(); ++k) s.r.vorgeben(k, 0, dehnung * knotenkoordinaten(k)[0]);
      s.r.iterieren(8);
      float werte[12];
      schale_elementergebnisse(1, 2, 1, 5, werte);
      EXPECT_NEAR(werte[0], dehnung < 0.001 ? 210000 * dehnung : 208.0189, 0.02) << typ;
      EXPECT_NEAR(werte[1], 0, 0.02) << typ;
    }
}

// Bent far beyond yielding, a section of perfect plasticity carries half as much again as at its first yielding, less what
// five points across it miss.
TEST(Schalenrechnung, VollplastischesMoment) {
  for (const int typ : {204, 104, 103}) {
    modell_beginnen();
    const int m = material({{MATERIAL_ELASTIZITAET, {ISOTROP, 210000, 0, -275}}, {MATERIAL_PLASTIZITAET, {1, 200, 0, -275}}});
    plastizitaet_definieren();
    Streifen s(typ, schalensection(PROPERTY_SCHALE, m, 0.1f));
    const double kruemmung = 20 * 200 / (210000 * 0.05);
    for (int k = 1; k <= knoten_anzahl(); ++k) {
      const double x = knotenkoordinaten(k)[0];
      s.r.vorgeben(k, 4, -kruemmung * x);
      s.r.vorgeben(k, 2, kruemmung * x * x / 2);
    }
    s.r.iterieren(3);
    std::vector<double> K;
    const std::vector<double> rest = s.r.aufbauen(&K);
    double moment = 0;
    for (int k = 1; k <= knoten_anzahl(); ++k)
      if (knotenkoordinaten(k)[0] == 10) moment += rest[6 * (k - 1) + 4];
    EXPECT_NEAR(moment, 0.95 * 200 * 0.01 / 4, 0.005) << typ;
  }
}

// ---- Solids computed as shells

constexpr int als_schale = PHYSIK_STRUKTUR | PHYSIK_ALS_SCHALE;

// A plate 1 x 1 x 0.1, or the half of it that a wedge can be.
void plattenelement(int typ) {
  const int p = section(PROPERTY_SOLID, stahl(1e-5f), {}, als_schale);
  for (const double z : {-0.05, 0.05})
    for (const auto& [x, y] : {std::pair{0., 0.}, {1., 0.}, {1., 1.}, {0., 1.}}) knoten(x, y, z);
  if (typ == 109)
    element(typ, p, {1, 2, 3, 5, 6, 7});
  else
    element(typ, p, {1, 2, 3, 4, 5, 6, 7, 8});
  knotenwerte_anlegen(3);
}

// Six rigid motions; the thickness at each pair of nodes is left to the couplings.
TEST(SolidAlsSchale, NurStarreBewegungenUndDickenSindFrei) {
  for (const int typ : {109, 112, 212}) {
    modell_beginnen();
    plattenelement(typ);
    const Elementsystem s = elementsystem(1);
    const std::vector<double> w = eigenwerte(s.n, {s.K.begin(), s.K.begin() + s.n * s.n});
    const auto frei = std::count_if(w.begin(), w.end(), [&](double x) { return std::abs(x) < 1e-10 * w.back(); });
    EXPECT_EQ(frei, 6 + s.n / 6) << typ;
  }
}

// Pulled, bent and sheared, a sheet is as stiff as it is thick, also where it was extruded askew.
TEST(SolidAlsSchale, SchraegGezogeneDicke) {
  constexpr double dicke = 0.1, dehnung = 1e-4, kruemmung = 1e-3, schub = 1e-4;
  for (const int typ : {112, 212})
    for (const double schraeg : {0., 1., 2.}) {
      modell_beginnen();
      const int m = material({{MATERIAL_ELASTIZITAET, {ISOTROP, 210000, 0, -275}}});
      const int p = section(PROPERTY_SOLID, m, {}, als_schale);
      for (const double z : {-dicke / 2, dicke / 2})
        for (const auto& [x, y] : {std::pair{0., 0.}, {1., 0.}, {1., 1.}, {0., 1.}}) knoten(x, y + schraeg * z, z);
      element(typ, p, {1, 2, 3, 4, 5, 6, 7, 8});
      const auto kraefte = [](double dehnung, double kruemmung, double schub) {
        knotenwerte_anlegen(3);
        Rechnung r(3);
        for (int k = 1; k <= 8; ++k) {
          const double x = knotenkoordinaten(k)[0], z = knotenkoordinaten(k)[2];
          const double weg[] = {x * (dehnung - kruemmung * z), 0, kruemmung * x * x / 2 + schub * x};
          for (int i = 0; i < 3; ++i) r.vorgeben(k, i, weg[i]);
        }
        r.iterieren(2);
        std::vector<double> K;
        const std::vector<double> rest = r.aufbauen(&K);
        std::array<double, 3> summe{};  // along, moment, across
        for (const int k : {2, 3, 6, 7}) {
          const double* f = &rest[3 * (k - 1)];
          summe[0] -= f[0], summe[1] += f[0] * knotenkoordinaten(k)[2], summe[2] -= f[2];
        }
        return summe;
      };
      const auto [kraft, moment, keine] = kraefte(dehnung, kruemmung, 0);
      EXPECT_NEAR(kraft / (210000 * dicke * dehnung), 1, 1e-4) << typ << " " << schraeg;
      EXPECT_NEAR(moment / (210000 * std::pow(dicke, 3) / 12 * kruemmung), 1, 1e-4) << typ << " " << schraeg;
      EXPECT_NEAR(kraefte(0, 0, schub)[2] / (5. / 6 * 105000 * dicke * schub), 1, 1e-4) << typ << " " << schraeg;
    }
}

// A turn by 40 degrees strains nothing, however far the pairs have drawn apart; bent as well, the matrix is the derivative of
// the force.
TEST(SolidAlsSchale, GrosseBewegungen) {
  for (const int typ : {109, 112, 212}) {
    modell_beginnen();
    parameter_schreiben(P_GEOMETRISCH_NICHTLINEAR, 1);
    plattenelement(typ);
    const Vektor a = {0.6, 0, 0.8};
    for (int k = 1; k <= 8; ++k) {
      const Vektor quer = kreuzprodukt(a, knotenort(k)), dicke = {0, 0, k > 4 ? 0.02 : -0.02};
      const Vektor gedehnt =
          dicke + std::sin(0.7) * kreuzprodukt(a, dicke) + (1 - std::cos(0.7)) * kreuzprodukt(a, kreuzprodukt(a, dicke));
      ablegen(std::sin(0.7) * quer + (1 - std::cos(0.7)) * kreuzprodukt(a, quer) + gedehnt, knotenberechnungsgroessen(k));
    }
    const Elementsystem gedreht = elementsystem(1);
    const double groesster = *std::max_element(gedreht.K.begin(), gedreht.K.begin() + gedreht.n * gedreht.n);
    for (int i = 0; i < gedreht.n; ++i) EXPECT_NEAR(gedreht.f[i], 0, 1e-6 * groesster) << typ;

    for (int k = 1; k <= 8; ++k)
      for (int d = 0; d < 3; ++d) knotenberechnungsgroessen(k)[d] += 0.01f * static_cast<float>(std::sin(7 * k + 3 * d));
    const Elementsystem s = elementsystem(1);
    for (int i = 0; i < s.n; ++i) {
      float& u = knotenberechnungsgroessen(elementknoten_lesen(1)[1 + i / 3])[i % 3];
      const float mitte = u, orte[] = {mitte - 2e-4f, mitte + 2e-4f};
      std::vector<double> f[2];
      for (int seite = 0; seite < 2; ++seite) u = orte[seite], f[seite] = elementsystem(1).f;
      u = mitte;
      for (int j = 0; j < s.n; ++j)
        EXPECT_NEAR((f[0][j] - f[1][j]) / (static_cast<double>(orte[1]) - orte[0]), s.K[s.n * i + j], 2e-5 * groesster)
            << typ << " " << i << " " << j;
    }
  }
}

// Warm at the top and cold at the bottom: held flat, the faces carry a a E T / (1 - nu), and nothing acts across them.
TEST(SolidAlsSchale, TemperaturgefaelleDurchDieDicke) {
  for (const int typ : {109, 112, 212}) {
    modell_beginnen();
    plattenelement(typ);
    temperaturen_setzen(0);
    for (int k = 1; k <= 8; ++k) *knotentemperatur(k) = k > 4 ? 50 : -50;
    const int oben = typ == 109 ? 4 : 5;
    for (const auto& [nummer, seite] : {std::pair{1, -1}, {oben, 1}}) {
      float werte[12];
      solid_als_schale_elementergebnisse(2, nummer, 1, werte);
      const double soll[] = {-150. * seite, -150. * seite, 0, 0, 0, 0};
      for (int i = 0; i < 6; ++i) EXPECT_NEAR(werte[i], soll[i], 1e-3) << typ << " " << i;
    }
    const Elementsystem s = elementsystem(1);
    double moment = 0;  // about y, on the side x = 1
    for (int k = 0; k < s.n / 3; ++k)
      if (knotenkoordinaten(elementknoten_lesen(1)[k + 1])[0] == 1) moment += s.f[3 * k] * (3 * k < s.n / 2 ? -0.05 : 0.05);
    EXPECT_NEAR(moment, 150 * 0.01 / 6 / (typ == 109 ? 2 : 1), 1e-6) << typ;
  }
}

}  // namespace
}  // namespace korvex
