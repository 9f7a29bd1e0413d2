#include "contact/rundflaeche.h"

#include <gtest/gtest.h>

#include <cmath>
#include <functional>
#include <vector>

#include "mesh/seiten.h"
#include "model/mathe.h"
#include "model/pruefnetz.h"

using namespace korvex;

namespace {

constexpr double radius = 10;

// Half of a cylinder around the z axis.
Vektor zylinder(double x, double y) { return {radius * std::cos(M_PI * x), radius * std::sin(M_PI * x), 5 * y}; }
Vektor ungleiche_spalten(double x, double y) { return zylinder(x + 0.08 * std::sin(4 * M_PI * x), y); }
// A part of a sphere whose faces are twisted, as a cube has them that was blown up.
Vektor kugel(double x, double y) {
  const Vektor p{1.6 * x - 0.9, 1.4 * y - 0.6, 1};
  return radius / laenge(p) * p;
}

void gitter(Pruefnetz& netz, int typ, int spalten, int zeilen) {
  if (elementgestalt(typ).ecken != 3) return netz.gitter(typ, spalten, zeilen);
  for (int i = 0; i < spalten * zeilen; ++i) {
    const std::vector<Ort> z = zelle(i % spalten, i / spalten, 0);
    netz.element(typ, {z[0], z[1], z[2]}), netz.element(typ, {z[0], z[2], z[3]});
  }
}

std::vector<int> alle_flaechen() {
  std::vector<int> flaechen;
  for (int e = 1; e <= element_anzahl(); ++e)
    for (int s = 1; s <= (elementgestalt(elementtyp_lesen(e)).dimension == 2 ? 1 : 6); ++s) flaechen.push_back(10 * e + s);
  return flaechen;
}

struct Fall {
  const char* name;
  int typ;
  Vektor (*form)(double x, double y);
  double genau;  // of the normals: on a sphere those at the edge are a little off
};

Vektor nach_aussen(const Fall& f, Vektor p) {
  if (f.form != kugel) p.z = 0;
  return normiert(p);
}

}  // namespace

// Every node has its true normal, at the ends as well. A node over or under the surface has its place there where the normal
// leads to it, and the gap is that to the round surface.
TEST(Rundflaeche, FuehrtAufDerNormalen) {
  constexpr int spalten = 16, zeilen = 8;
  for (const Fall& f : {Fall{"cylinder", 104, ungleiche_spalten, 1e-5},
                        {"cylinder of triangles", 103, ungleiche_spalten, 0.01},
                        {"cylinder, quadratic", 105, zylinder, 1e-5},
                        {"sphere", 104, kugel, 0.003}}) {
    SCOPED_TRACE(f.name);
    Pruefnetz netz;
    gitter(netz, f.typ, spalten, zeilen);
    for (const auto& [ort, k] : netz.orte) ablegen(f.form(ort[0] / 4. / spalten, ort[1] / 4. / zeilen), knotenkoordinaten(k));
    const std::vector<int> flaechen = alle_flaechen();
    const Knotennormalen normalen = knotennormalen_bestimmen(flaechen);

    const int punkt = netz.knoten({-4, -4, -4});
    for (const int flaeche : flaechen) {
      Formpunkte seite = seite_lesen(flaeche, false);
      const Vektor eben = seitennormale(seite, false);
      for (int i = 1; i <= seite.ecken; ++i)
        EXPECT_LT(laenge(kreuzprodukt(eckennormale(seite, i, eben, normalen), nach_aussen(f, knotenort(seite.knoten[i])))),
                  f.genau);
      for (const double abstand : {-0.5, 0., 0.7}) {
        const Vektor a = knotenort(seite.knoten[1]), b = knotenort(seite.knoten[2]), c = knotenort(seite.knoten[3]);
        const Vektor innen = 0.3 * a + 0.4 * b + 0.3 * c, aussen = nach_aussen(f, innen);
        const Vektor auf_der_achse = f.form == kugel ? Vektor{0, 0, 0} : Vektor{0, 0, innen.z};
        ablegen(auf_der_achse + (radius + abstand) * aussen, knotenkoordinaten(punkt));
        formpunkt_setzen(seite, 0, punkt);
        float lokal[2], gewichte[groesste_seite];
        formkoordinaten_bestimmen(seite, lokal);
        const Vektor n = rundpunkt_bestimmen(seite, false, normalen, lokal, gewichte);
        Vektor platz{0, 0, 0};
        for (int i = 1; i <= seite.anzahl(); ++i)
          platz = platz + static_cast<double>(gewichte[i - 1]) * knotenort(seite.knoten[i]);
        EXPECT_LT(laenge(kreuzprodukt(n, aussen)), f.genau + 1e-3);
        EXPECT_LT(laenge(kreuzprodukt(n, knotenort(punkt) - platz)), 1e-5);
        const double hoehe = punktprodukt(n, knotenort(punkt) - platz) - rundung_bestimmen(seite, normalen, gewichte);
        EXPECT_NEAR(hoehe * (punktprodukt(n, aussen) > 0 ? 1 : -1), abstand, 0.002);
      }
    }
  }
}

// Flat faces keep the place below a node and their own normal, whatever goes on beyond a sharp edge.
TEST(Rundflaeche, FlacheBleibenFlach) {
  Pruefnetz netz;
  netz.wuerfel(112, 2);
  const std::vector<int> flaechen = alle_flaechen();
  const Knotennormalen normalen = knotennormalen_bestimmen(flaechen);
  for (const int flaeche : flaechen) {
    const Formpunkte seite = seite_lesen(flaeche, false);
    const Vektor eben = seitennormale(seite, false);
    for (int i = 1; i <= seite.ecken; ++i) EXPECT_EQ(laenge(kreuzprodukt(eckennormale(seite, i, eben, normalen), eben)), 0);
  }
}

// A flat relief with slanted ends is no arc: the faces beside it stay flat up to the edge.
//
//            ______
//     ______/      \______
//
TEST(Rundflaeche, ReliefIstKeinBogen) {
  constexpr int spalten = 5, zeilen = 3;
  for (const bool dreiecke : {false, true}) {
    Pruefnetz netz;
    gitter(netz, dreiecke ? 103 : 104, spalten, zeilen);
    for (const auto& [ort, k] : netz.orte)
      ablegen({8. * ort[0] / 4, 8. * ort[1] / 4, ort[0] == 8 || ort[0] == 12 ? 0.5 : 0.}, knotenkoordinaten(k));
    const std::vector<int> flaechen = alle_flaechen();
    const Knotennormalen normalen = knotennormalen_bestimmen(flaechen);
    for (const int flaeche : flaechen) {
      const Formpunkte seite = seite_lesen(flaeche, false);
      const Vektor eben = seitennormale(seite, false);
      for (int i = 1; i <= seite.ecken; ++i)
        if (seite.x[i] == 0 || seite.x[i] == 8 * spalten) {
          EXPECT_LT(laenge(kreuzprodukt(eckennormale(seite, i, eben, normalen), eben)), 1e-6) << dreiecke;
        }
    }
  }
}

// Along a profile: how far the round surface stands out over the middle of each face. A circle of eight faces turns as much as a
// chamfer does, and a narrow sole between two roundings looks like a chord.
TEST(Rundflaeche, StehtNurVonBoegenAb) {
  using Profil = std::vector<Vektor>;
  const auto kreis = [](int teile) {
    Profil p;
    for (int i = 0; i <= teile / 2; ++i)
      p.push_back({radius * std::cos(2 * M_PI * i / teile), radius * std::sin(2 * M_PI * i / teile), 0});
    return p;
  };
  const auto fuss = [](const Profil& rundung, int sohle) {  // the right half of it from the sole up, and its mirror image
    Profil p;
    for (std::size_t i = rundung.size(); i-- > 0;) p.push_back({-rundung[i].x, rundung[i].y, 0});
    for (int i = 1; i < sohle; ++i) p.push_back({rundung[0].x * (2. * i / sohle - 1), 0, 0});
    p.insert(p.end(), rundung.begin(), rundung.end());
    return p;
  };
  const Profil gerundet = {{10, 0, 0}, {13.536, 1.464, 0}, {15, 5, 0}, {15, 12, 0}, {15, 20, 0}},
               gefast = {{12, 0, 0}, {15, 3, 0}, {15, 12, 0}, {15, 20, 0}};
  const struct {
    const char* name;
    Profil profil;
    double hoehe;
    std::size_t erste, letzte;  // of the faces that are looked at
    bool eben = false;          // their corners press straight down
  } faelle[] = {{"8 around", kreis(8), radius * (1 - std::cos(M_PI / 8)), 0, 3},
                {"12 around", kreis(12), radius * (1 - std::cos(M_PI / 12)), 0, 5},
                {"24 around", kreis(24), radius * (1 - std::cos(M_PI / 24)), 0, 11},
                {"rounded, narrow sole", fuss(gerundet, 1), 0, 4, 4},
                {"rounded, wide sole", fuss(gerundet, 4), 0, 4, 7, true},
                {"chamfers, narrow sole", fuss(gefast, 1), 0, 2, 4},
                {"chamfers, wide sole", fuss(gefast, 2), 0, 3, 4, true},
                {"a slope", {{0, 0, 0}, {10, 0, 0}, {20, 0, 0}, {30, 2, 0}, {40, 4, 0}}, 0, 0, 3, true}};
  for (const auto& f : faelle)
    for (const int typ : {104, 105}) {
      SCOPED_TRACE(testing::Message() << f.name << " " << typ);
      const int spalten = static_cast<int>(f.profil.size()) - 1;
      Pruefnetz netz;
      netz.gitter(typ, spalten, 3);
      for (const auto& [ort, k] : netz.orte) {
        const std::size_t i = static_cast<std::size_t>(ort[0]) / 4;
        Vektor p = ort[0] % 4 ? 0.5 * (f.profil[i] + f.profil[i + 1]) : f.profil[i];
        p.z = ort[1];
        ablegen(p, knotenkoordinaten(k));
      }
      const Knotennormalen normalen = knotennormalen_bestimmen(alle_flaechen());
      for (std::size_t i = f.erste; i <= f.letzte; ++i) {
        const Formpunkte seite = seite_lesen(10 * static_cast<int>(spalten + i + 1) + 1, false);  // in the middle row
        const float mitte[] = {0.25f, 0.25f, 0.25f, 0.25f, 0, 0, 0, 0};
        EXPECT_NEAR(std::abs(rundung_bestimmen(seite, normalen, mitte)), f.hoehe, 1e-3) << i;
        EXPECT_EQ(rundung_am_knoten(seite, normalen, seite.knoten[2]), 0);
        if (f.eben)
          for (int ecke = 1; ecke <= seite.ecken; ++ecke) {
            const Vektor eben = seitennormale(seite, false);
            EXPECT_LT(laenge(kreuzprodukt(eckennormale(seite, ecke, eben, normalen), eben)), 1e-6) << i;
          }
        if (seite.mitten) {
          EXPECT_NEAR(std::abs(rundung_am_knoten(seite, normalen, seite.knoten[5])), f.hoehe, 1e-3) << i;
        }
      }
    }
}

// At its lower rim a cone turns into its end by 45 degrees, which could still be a coarse circle. Once that turns out to be a
// fold, its upper rim is round, too.
TEST(Rundflaeche, KegelIstBisZumRandRund) {
  constexpr int spalten = 8, zeilen = 3;
  constexpr double radien[] = {3, 6, 8, 10}, hoehen[] = {0, 0, 2, 4};
  for (const int typ : {103, 104}) {
    Pruefnetz netz;
    gitter(netz, typ, spalten, zeilen);
    for (const auto& [ort, k] : netz.orte) {
      const double winkel = M_PI * ort[0] / 4 / spalten, r = radien[ort[1] / 4];
      ablegen({r * std::cos(winkel), r * std::sin(winkel), hoehen[ort[1] / 4]}, knotenkoordinaten(k));
    }
    const Knotennormalen normalen = knotennormalen_bestimmen(alle_flaechen(), {.beidseitig = true});
    for (int i = 0; i <= spalten; ++i)
      for (const Knotennormale& n : normalen.at(netz.ecke(i, zeilen))) EXPECT_TRUE(n.im_bogen) << typ << " " << i;
  }
}

// A bore with a flat chamfer of 25 degrees all around: each goes on round up to the fold between them, and a pin doesn't catch
// there on the corners of its mesh.
TEST(Rundflaeche, BohrungIstBisZurFaseRund) {
  constexpr int spalten = 8, zeilen = 5, falz = 3;
  constexpr double schraeg = 25 * M_PI / 180;
  Pruefnetz netz;
  netz.gitter(104, spalten, zeilen);
  for (const auto& [ort, k] : netz.orte) {
    const double winkel = M_PI * ort[0] / 4 / spalten, z = ort[1] / 4., r = radius + std::max(z - falz, 0.) * std::tan(schraeg);
    ablegen({r * std::cos(winkel), r * std::sin(winkel), z}, knotenkoordinaten(k));
  }
  const Knotennormalen normalen = knotennormalen_bestimmen(alle_flaechen(), {.beidseitig = true});
  for (const bool fase : {false, true}) {
    const Formpunkte seite = seite_lesen(10 * (spalten * (fase ? falz : falz - 1) + spalten / 2 + 1) + 1);
    const Vektor eben = seitennormale(seite, false);
    for (int i = 1; i <= seite.ecken; ++i) {
      const Vektor ort = knotenort(seite.knoten[i]), weg = normiert({ort.x, ort.y, 0}),
                   n = eckennormale(seite, i, eben, normalen), wahr = normiert(weg - Vektor{0, 0, fase ? std::tan(schraeg) : 0});
      EXPECT_LT(laenge(kreuzprodukt(n, wahr)), 0.01) << fase << " " << i;
      EXPECT_LT(laenge(kreuzprodukt(bogennormale(seite, i, eben, normalen), wahr)), 0.01) << fase << " " << i;
    }
  }
}

// Where a mesher put the middles of edges on the surface, these are parabolas, and a shaft would pinch its hole by the little
// that they lie inside of the circle. A quarter along an edge:
TEST(Rundflaeche, GebogeneKantenLiegenAufDemKreis) {
  constexpr int spalten = 5;
  const struct {
    int typ;
    double hoch;  // of an ellipse
    double genau;
  } faelle[] = {{E_VIERECK8, radius, 1e-5}, {E_DREIECK6, radius, 1e-4}, {E_VIERECK8, 0.3 * radius, 0.003}};
  for (const auto& [typ, hoch, genau] : faelle) {
    SCOPED_TRACE(testing::Message() << typ << " " << hoch);
    Pruefnetz netz;
    gitter(netz, typ, spalten, 3);
    for (const auto& [ort, k] : netz.orte) {
      const Vektor p = zylinder(ort[0] / 4. / spalten, ort[1] / 4.);
      ablegen({p.x, hoch / radius * p.y, p.z}, knotenkoordinaten(k));
    }
    const std::vector<int> flaechen = alle_flaechen();
    const Knotennormalen normalen = knotennormalen_bestimmen(flaechen);
    for (const int flaeche : flaechen) {
      const Formpunkte seite = seite_lesen(flaeche);
      float gewichte[groesste_seite] = {0.375f, -0.125f};
      gewichte[seite.ecken] = 0.75f;
      Vektor p{0, 0, 0};
      for (int i = 1; i <= seite.anzahl(); ++i) p = p + static_cast<double>(gewichte[i - 1]) * knotenort(seite.knoten[i]);
      if (std::abs(seite.x[1] - seite.x[2]) < 1e-3) continue;  // along the axis
      const double innen = radius - std::hypot(p.x, radius / hoch * p.y);
      EXPECT_NEAR(std::abs(rundung_bestimmen(seite, normalen, gewichte)), hoch == radius ? innen : 0, genau);
    }
  }
}

// The middle of a chord of 22.5 degrees, under another surface:
//
//      ______            _____             _____  along the first one's axis: neither bends as the other one does
//      .---.    0       .---.   the arc    |   |
//
TEST(Rundflaeche, IstSoRundWieDieAndereSeiteSieLaesst) {
  constexpr int spalten = 20, drueben = 15;
  constexpr double schritt = M_PI / 8, bogen = radius * (1 - std::cos(schritt / 2));
  const auto rohr = [](double r, double x) { return Vektor{r * std::sin(x * schritt), r * std::cos(x * schritt), 0}; };
  const struct {
    const char* name;
    std::function<Vektor(double x, double z)> form;  // of the other side, in elements from the middle of its face
    double hoehe;
  } faelle[] = {{"flat",
                 [](double x, double z) {
                   return Vektor{4 * x, radius, 5 * z};
                 },
                 0},
                {"as round",
                 [&](double x, double z) {
                   return rohr(radius, x) + Vektor{0, 0, 5 * z};
                 },
                 bogen},
                {"half as round",
                 [&](double x, double z) {
                   return rohr(2 * radius, x / 2) + Vektor{0, 0, 5 * z};
                 },
                 bogen},
                {"hollow",
                 [&](double x, double z) {
                   return Vektor{0, 0, 5 * z} - rohr(radius, x);
                 },
                 0},
                {"round along the axis",
                 [&](double x, double z) {
                   return Vektor{4 * x, 0, 0} + Vektor{0, rohr(radius, z).y, rohr(radius, z).x};
                 },
                 0},
                {"flat, on the edge between two chords",
                 [&](double x, double z) {
                   return Vektor{4 * x, radius - 4 * x * std::tan(schritt / 2), 5 * z};
                 },
                 bogen}};
  for (const auto& f : faelle) {
    SCOPED_TRACE(f.name);
    Pruefnetz netz;
    netz.gitter(104, spalten, 3);
    for (const auto& [ort, k] : netz.orte) {
      const double x = ort[0] / 4., z = ort[1] / 4. - 1.5;
      ablegen(x < 10 ? rohr(radius, x - 4.5) + Vektor{0, 0, 5 * z} : f.form(x - drueben - 0.5, z), knotenkoordinaten(k));
    }
    const Knotennormalen normalen = knotennormalen_bestimmen(alle_flaechen(), {.beidseitig = true});
    const auto flaeche = [](int spalte) { return seite_lesen(10 * (spalten + spalte + 1) + 1); };  // in the middle row
    const Formpunkte seite = flaeche(4), andere = flaeche(drueben);
    const float mitte[] = {0.25f, 0.25f, 0.25f, 0.25f};
    const Rundanteil anteil = gemeinsame_rundung({seite, normalen, false}, {andere, normalen, false});
    EXPECT_NEAR(std::abs(rundung_bestimmen(seite, normalen, mitte, anteil)), f.hoehe, 1e-3);
  }
}

// The rim of a disc between two chamfers runs on a wheel that is as round, and straight across. A node over the rim is pushed the
// way on which its gap grows fastest: pushed aside by more than that, it would slide on in each iteration.
//
//      o                  o
//   /--'--\\            /--'--\\     rim, seen along the axis and across it
//
TEST(Rundflaeche, DruecktWohinDerSpaltWaechst) {
  constexpr int spalten = 20, drueben = 15;
  constexpr double schritt = M_PI / 12, fase = 2;
  Pruefnetz netz;
  netz.gitter(104, spalten, 3);
  for (const auto& [ort, k] : netz.orte) {
    const double x = ort[0] / 4., z = ort[1] / 4. - 1.5, w = schritt * (x - (x < 10 ? 4.5 : drueben + 0.5));
    const double r = x < 10 && std::abs(z) > 1 ? radius - fase : radius;
    ablegen(Vektor{r * std::sin(w), r * std::cos(w), 5 * z}, knotenkoordinaten(k));
  }
  const Knotennormalen normalen = knotennormalen_bestimmen(alle_flaechen(), {.beidseitig = true});
  const auto flaeche = [](int spalte) { return seite_lesen(10 * (spalten + spalte + 1) + 1); };  // in the middle row
  Formpunkte seite = flaeche(4);
  const Rundanteil anteil = gemeinsame_rundung({seite, normalen, false}, {flaeche(drueben), normalen, false});

  const int knoten = netz.ecke(0, 0, 9);
  ablegen({1, radius + 0.2, 2}, knotenkoordinaten(knoten));
  punkt_setzen(seite, 0, knoten, false);
  float lokal[3], gewichte[groesste_seite];
  formkoordinaten_bestimmen(seite, lokal);
  const Vektor schub = rundpunkt_bestimmen(seite, false, normalen, lokal, gewichte, anteil);
  EXPECT_LT(laenge(kreuzprodukt(schub, normiert({1, radius + 0.2, 0}))), 2e-3) << schub.z;
}
