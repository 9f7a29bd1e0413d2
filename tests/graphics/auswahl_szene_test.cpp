#include "graphics/auswahl.h"

#include <random>

#include "graphics/blick.h"
#include "graphics/grundformen.h"
#include "graphics/schnittebene.h"
#include "graphics/szene.h"
#include "graphics/zeichen_gl.h"
#include "model/einstellungen.h"
#include "model/mpc.h"
#include "model/pruefnetz.h"

namespace korvex {
namespace {

struct Auswahl3D : testing::Test {
  Auswahl3D() {
    EXPECT_TRUE(gl_bereitstellen());
    prepost_definieren();
    ausschnitt_definieren();
  }
  static void ansicht_fertigstellen() {
    oberflaechen_bestimmen();
    gl_lage({0, 0, 500, 400});
    kwUserOpenGL_konfigurieren(1, 500, 400);
  }
};

// Every face in a colour that tells its element, as OpenGL sees them.
Bild elementbild() {
  const Schnittebene ebene = schnittebene_lesen();
  zeichenliste_leeren();
  const auto malen = [](std::span<const Wertpunkt> ecken, int element) {
    std::vector<Vektor> orte;
    for (const Wertpunkt& p : ecken) orte.push_back(p.ort);
    stift({.farbe = farbwort(element)});
    vieleck(orte);
  };
  for (int i = 1; i <= oberflaechen_anzahl(); ++i) {
    const int* flaeche = oberflaechen_lesen(i);
    std::vector<Schnittecke> ecken;
    for (const int k : oberflaechenecken(flaeche)) ecken.push_back({{ort(k), 0}, ueberstand(ebene, knotenkoordinaten(k))});
    Schnittstueck reste[groesste_restezahl];
    const int anzahl = flaeche_schneiden(ecken, 0, reste);
    for (int r = 0; r < anzahl; ++r) malen(reste[r].ecken(), flaeche[0]);
  }
  for (const Schnittflaeche& f : schnittflaechen_bestimmen(ebene, false)) malen(f.ecken(), f.element);
  gl_bildanfang({});
  gl_zeichnen(zeichenliste());
  Bild bild;
  EXPECT_TRUE(gl_lesen(bild));
  return bild;
}

bool mitten_in_einer_farbe(const Bild& bild, int x, int y) {
  for (int dy = -2; dy <= 2; ++dy)
    for (int dx = -2; dx <= 2; ++dx)
      if (bild_farbe(bild, x + dx, y + dy) != bild_farbe(bild, x, y)) return false;
  return true;
}

// What is seen is picked: fitted, from so near that faces reach behind the eye, and with parts cut away.
TEST_F(Auswahl3D, ElementUnterDemZeiger) {
  struct Fall {
    const char* name;
    void (*einstellen)();
  };
  constexpr Fall faelle[] = {
      {"fitted", [] {}},
      {"near",
       [] {
         for (int i = 0; i < 8; ++i) zoom_berechnen(1.5, 1);
       }},
      {"cut",
       [] {
         Schnittflaeche_schreiben(1);
         for (int i = 1; i <= 6; ++i) Schnittflaechenparameter_schreiben(i, i <= 3 ? 1.3f : 1.f - 0.2f * static_cast<float>(i));
       }},
  };
  for (const Fall& f : faelle) {
    Pruefnetz().wuerfel(E_HEXAEDER8, 3);
    alpha_schreiben(-20);
    beta_schreiben(30);
    gamma_schreiben(-60);
    ansicht_fertigstellen();
    f.einstellen();
    const Bild bild = elementbild();
    int geprueft = 0;
    for (int y = 2; y < 398; y += 7)
      for (int x = 2; x < 498; x += 7) {
        if (!mitten_in_einer_farbe(bild, x, y)) continue;
        ++geprueft;
        ASSERT_EQ(elementnummer_bestimmen(x, y, 127).teil, static_cast<int>(bild_farbe(bild, x, y)))
            << f.name << " " << x << ", " << y;
      }
    EXPECT_GT(geprueft, 1000) << f.name;
  }
}

TEST_F(Auswahl3D, KnotenLinienUndPunkte) {
  Pruefnetz netz;
  const int a = netz.ecke(0, 0), b = netz.ecke(4, 0), c = netz.ecke(2, 3), vorn = netz.knoten({8, 12, 1});
  const int stab[] = {E_STAB, 1, 0, 2, a, b}, masse[] = {E_PUNKTMASSE, 2, 0, 1, c};
  for (const int* satz : {stab, masse}) elementshow_setzen(element_schreiben(satz), 1);
  const int rbe2[] = {MPC_RBE2, 63, 0, 9, 4, a, 0, c, 0};
  mpcshow_setzen(mpc_schreiben(rbe2), 1);
  ansicht_fertigstellen();
  Transformationsmatrix m;
  transformationsmatrix_berechnen(m);
  const auto bild = [&](const Vektor& p) { return bildpunkt(m, augpunkt(m, p)); };
  const auto x = [&](double px, double py) { return static_cast<int>(std::lround(bild({px, py, 0}).x)); };
  const auto y = [&](double px, double py) { return static_cast<int>(std::lround(bild({px, py, 0}).y)); };
  EXPECT_EQ(knotennummer_bestimmen(x(4, 0) + 10, y(4, 0) + 10), b);
  EXPECT_EQ(knotennummer_bestimmen(x(4, 0) + 12, y(4, 0)), 0);
  EXPECT_EQ(knotennummer_bestimmen(x(2, 3), y(2, 3)), vorn) << "the nearer one of two";
  EXPECT_EQ(elementnummer_bestimmen(x(3, 0), y(3, 0) + 9, 0x607F).teil, 1);
  EXPECT_EQ(elementnummer_bestimmen(x(3, 0), y(3, 0) + 12, 0x607F).teil, 0);
  EXPECT_EQ(elementnummer_bestimmen(x(2, 3), y(2, 3) - 5, 0x607F).teil, 2);
  EXPECT_EQ(elementnummer_bestimmen(x(1, 1.5), y(1, 1.5), 0x61FF).teil, -1);
  EXPECT_EQ(elementnummer_bestimmen(x(1, 1.5), y(1, 1.5), 0x607F).teil, 0);
}

void umriss_schreiben(const std::vector<std::array<int, 2>>& punkte) {
  ausschnitt_schliessen();
  for (const auto& [x, y] : punkte) bildschirmausschnitt(1, x, y);
  ausschnitt_lesen()[0] = AUSSCHNITT_FERTIG;
}

// The other way to tell: how often the outline runs around the point.
bool umlaufen(const std::vector<std::array<int, 2>>& punkte, double x, double y) {
  double winkel = 0;
  for (std::size_t i = 0; i < punkte.size(); ++i) {
    const auto &p = punkte[i], &q = punkte[(i + 1) % punkte.size()];
    const double a = std::atan2(p[1] - y, p[0] - x), b = std::atan2(q[1] - y, q[0] - x);
    winkel += std::remainder(b - a, 2 * M_PI);
  }
  return std::lround(winkel / (2 * M_PI)) & 1;
}

TEST_F(Auswahl3D, KnotenImUmriss) {
  std::mt19937 zufall(5);
  std::uniform_int_distribution<int> breite(0, 500), hoehe(0, 400), ecken(3, 9);
  Pruefnetz netz;
  netz.gitter(E_VIERECK4, 12, 12);
  ansicht_fertigstellen();
  Transformationsmatrix m;
  transformationsmatrix_berechnen(m);
  for (int versuch = 0; versuch < 200; ++versuch) {
    std::vector<std::array<int, 2>> punkte(static_cast<std::size_t>(ecken(zufall)));
    for (auto& p : punkte) p = {breite(zufall), hoehe(zufall)};
    umriss_schreiben(punkte);
    int erwartet = 0, geometriepunkte = 0;
    for (int k = 1; k <= knoten_anzahl(); ++k) {
      const Vektor bild = bildpunkt(m, augpunkt(m, ort(k)));
      erwartet += umlaufen(punkte, bild.x, bild.y);
      geometriepunkte += geometriepunkt_in_box(knotenkoordinaten(k), m);
    }
    ASSERT_EQ(knoten_ueber_box_markieren(0), erwartet);
    ASSERT_EQ(geometriepunkte, erwartet);
  }
  umriss_schreiben({{0, 0}, {500, 400}});
  EXPECT_EQ(elemente_ueber_box_markieren(0, 127), 144);
  EXPECT_EQ(elemente_ueber_box_markieren(0, 1), 0) << "no triangles";
  umriss_schreiben({{250, 0}, {500, 400}});
  EXPECT_EQ(elemente_ueber_box_markieren(0, 127), 72) << "all nodes must be inside";
}

TEST_F(Auswahl3D, LupeUndUmriss) {
  Pruefnetz().gitter(E_VIERECK4, 4, 4);
  ansicht_fertigstellen();
  const float zoom = zoom_lesen(), mitte = xgmit_lesen();
  Ausschnitt_schreiben(LUPE);
  for (const int ereignis : {1, 11, 2}) bildschirmausschnitt(ereignis, ereignis == 1 ? 2 : 30, ereignis == 1 ? 2 : 30);
  EXPECT_EQ(zoom_lesen(), zoom) << "nothing is there";
  EXPECT_EQ(xgmit_lesen(), mitte);
  EXPECT_EQ(Ausschnitt_lesen(), 0);
  Ausschnitt_schreiben(LUPE);
  bildschirmausschnitt(1, 200, 150);
  bildschirmausschnitt(11, 300, 200);
  bildschirmausschnitt(2, 0, 0);
  EXPECT_NEAR(zoom_lesen() / zoom, 5, 1e-4);
  for (int i = 0; i < 150; ++i) bildschirmausschnitt(1, i, i);
  EXPECT_EQ(ausschnitt_lesen()[1], 2 * ausschnittpunkte);
}

}  // namespace
}  // namespace korvex
