/*
 * Checks how the view of the model is fitted, turned, moved and repaired. The view is state shared
 * by free functions: a test changes it through one call and then reads zoom, angles or centre
 * back, or projects points with a freshly computed matrix. The fixture therefore builds its cube
 * and sets up the window anew for each test, passing 1 as the first argument, while tests that
 * only change the size pass 0.
 */
#include "graphics/blick.h"

#include <gtest/gtest.h>

#include <array>
#include <random>

#include "graphics/ansichtsbild.h"
#include "graphics/eintragszuwachs.h"
#include "graphics/grundformen.h"
#include "graphics/legende.h"
#include "mesh/oberflaechen.h"
#include "model/einstellungen.h"
#include "model/mpc.h"
#include "model/pruefnetz.h"
#include "model/randbedingung.h"

namespace korvex {
namespace {

using Drehmatrix = std::array<Vektor, 3>;

// The rows are the axes of the screen in model coordinates: 0 and 1 span the picture, 2 is the
// line of sight. The matrix is computed on each call, so a result kept from earlier does not
// follow later turns.
Drehmatrix drehmatrix() {
  Transformationsmatrix m;
  transformationsmatrix_berechnen(m);
  return {vektor(m.zeile[0]), vektor(m.zeile[1]), vektor(m.zeile[2])};
}
double abweichung(const Drehmatrix& a, const Drehmatrix& b) {
  double summe = 0;
  // Despite the name of the variable this is the largest distance between matching rows, not their
  // sum.
  for (std::size_t i = 0; i < 3; ++i) summe = std::max(summe, laenge(a[i] - b[i]));
  return summe;
}

// The cube of edge 1 around the origin, in an area of 1000 x 800.
struct Blick : testing::Test {
  Pruefnetz netz;
  Blick() {
    netz.wuerfel(E_HEXAEDER8, 1);
    // Moves the corners from 0 and 1 to -0.5 and 0.5. This comes before the surfaces are
    // determined and the view is set up, so both start from the final coordinates.
    for (int k = 1; k <= 8; ++k)
      for (int i = 0; i < 3; ++i) knotenkoordinaten(k)[i] -= 0.5f;
    oberflaechen_bestimmen();
    kwUserOpenGL_konfigurieren(1, 1000, 800);
  }
};

TEST_F(Blick, PasstInsFenster) {
  EXPECT_NEAR(zoom_lesen(), 1.551235, 1e-5);
  EXPECT_EQ(zbmit_lesen(), -11);
  Transformationsmatrix m;
  transformationsmatrix_berechnen(m);
  const float ecken[][3] = {{.5f, .5f, .5f}, {-.5f, -.5f, -.5f}};
  Bildschirmpunkt vorn, hinten;
  bildschirmkoordinaten_bestimmen(ecken[0], m, vorn);
  bildschirmkoordinaten_bestimmen(ecken[1], m, hinten);
  // Measured from the centre (500, 400), the nearer corner is 361 points away in x and in y, the
  // farther one only 313, which is the effect of perspective.
  EXPECT_EQ((std::array{vorn.x, vorn.y, hinten.x, hinten.y}), (std::array{861, 39, 187, 713}));
  EXPECT_GT(vorn.tiefe, hinten.tiefe);
}

// The part stands left of the legend, as large as it can be: its nearest side is as far from one edge as from the other.
TEST_F(Blick, PasstNebenDieLegende) {
  // Leftmost and rightmost corner of the cube in window points, under the view as it is at the
  // time of the call.
  const auto raender = [] {
    Transformationsmatrix m;
    transformationsmatrix_berechnen(m);
    double links = 1000, rechts = 0;
    for (int k = 1; k <= 8; ++k) {
      const double x = bildpunkt(m, augpunkt(m, ort(k))).x;
      links = std::min(links, x), rechts = std::max(rechts, x);
    }
    return std::array{links, rechts};
  };
  kwUserOpenGL_konfigurieren(1, 700, 1000);
  // Without a legend the part is centred, so the left edge plus the right edge gives the width of
  // 700.
  EXPECT_NEAR(raender()[0] + raender()[1], 700, 1);
  prepost_definieren();
  // The deformed positions get the plain coordinates, so they describe the same cube.
  for (int k = 1; k <= 8; ++k) std::copy_n(knotenkoordinaten(k), 3, knotenprepostverformung(k));
  Ergebnis_schreiben(1 | LEGENDE);
  erschienenes_einpassen();
  const auto [links, rechts] = raender();
  EXPECT_LT(rechts, 700 - legendenplatz());
  EXPECT_GT(rechts, 700 - legendenplatz() - 60);
  // The gap on the left must match the gap between the part and the legend, to within 10 points.
  EXPECT_NEAR(links, 700 - legendenplatz() - rechts, 10);
  zoom_berechnen(1, 1);
  // After a call that sets the zoom, another fitting must leave it exactly as it is.
  const float zoom = zoom_lesen();
  erschienenes_einpassen();
  EXPECT_EQ(zoom_lesen(), zoom);
  // Blick itself does not reset this setting, so the test puts it back for those that follow.
  Ergebnis_schreiben(0);
}

// The load of a coupling far beside the part comes into the window with its symbol, and only then.
TEST_F(Blick, HoltGekoppelteLastenHerein) {
  // The 4 counts the words after it: two pairs that begin with a node, here the reference node and
  // corner 1. At x = 40 the reference lies far outside a cube of edge 1.
  const int referenz = netz.knoten({40, 0, 0}), rbe2[] = {MPC_RBE2, 63, 0, 9, 4, referenz, 0, 1, 0};
  mpcshow_setzen(mpc_schreiben(rbe2), 1);
  // The first word counts those that follow; the load of -1 travels as the bits of a float.
  const int kraft[] = {5, R_PUNKTLAST, referenz, 3, 0, float2integer(-1)};
  randbedingungen_schreiben(kraft);
  RBE_schreiben(0);
  FreieKnoten_schreiben(0);
  bildschirm_zentrieren();
  const auto im_fenster = [&] {
    Transformationsmatrix m;
    transformationsmatrix_berechnen(m);
    return !jenseits(m, ort(referenz));
  };
  EXPECT_FALSE(im_fenster());
  Randbedingungen_schreiben(ZEIGE_SYMBOLE | ZEIGE_PUNKTLASTEN);
  erschienenes_einpassen();
  EXPECT_TRUE(im_fenster());
}

// A new size fits the view again, unless the user has put it where it is.
TEST_F(Blick, BleibtWoDerBenutzerIhnHat) {
  const auto groesse = [](int breite) { kwUserOpenGL_konfigurieren(0, breite, 800); };
  const float anfang = zoom_lesen();
  // Turning alone does not count as placing the view, so the new size below still changes the
  // zoom.
  drehwinkel_berechnen(50, 50);
  groesse(600);
  EXPECT_NE(zoom_lesen(), anfang);
  // The plus turns each lambda into a plain function pointer; without it the two would have
  // different types and could not share a list.
  for (const auto bewegen : {+[] { zoom_berechnen(1.5f, 1); }, +[] { mittelpunktsverschiebung_berechnen(20, 10); }}) {
    // Gives the view back to automatic fitting, so that the second movement is tested on its own.
    bildschirm_zentrieren();
    bewegen();
    const std::array vorher = {zoom_lesen(), xbmit_lesen(), ybmit_lesen()};
    for (const int breite : {700, 1000}) groesse(breite);
    EXPECT_EQ((std::array{zoom_lesen(), xbmit_lesen(), ybmit_lesen()}), vorher);
  }
}

TEST_F(Blick, FensterWirdQuadratisch) {
  struct Fall {
    int breite, hoehe, x, y, seite;
  };
  // The side is the longer edge and the offset half the difference, rounded down: (800 - 1001) / 2
  // is -100.5 and becomes -101, where integer division would give -100.
  for (const Fall& f : {Fall{1000, 800, 0, -100, 1000}, {800, 1001, -101, 0, 1001}}) {
    kwUserOpenGL_konfigurieren(0, f.breite, f.hoehe);
    EXPECT_EQ((std::array{vX_lesen(), vY_lesen(), vW_lesen(), vH_lesen()}), (std::array{f.x, f.y, f.seite, f.seite}));
  }
}

// Whatever the view, a drag turns about the axes of the screen; no view refuses it.
TEST_F(Blick, DrehtUmDieAchsenDesBildschirms) {
  std::mt19937 zufall(17);
  std::uniform_int_distribution<int> weite(-40, 40), achse(-2, 2);
  zoom_schreiben(1);
  for (int i = 0; i < 100000; ++i) {
    // Every tenth step starts from multiples of 90 degrees, where different sets of three angles
    // can describe the same orientation and a conversion back to angles is most delicate.
    if (i % 10 == 0) {
      alpha_schreiben(90.f * achse(zufall));
      beta_schreiben(90.f * achse(zufall));
      gamma_schreiben(90.f * achse(zufall));
    }
    const int hinunter = weite(zufall), rechts = weite(zufall);
    const Drehmatrix vorher = drehmatrix();
    // Five points of dragging are one degree, so a step turns by at most 8 degrees about each
    // axis.
    const double u = hinunter / 5.0 * M_PI / 180, v = rechts / 5.0 * M_PI / 180;
    // Expected rows, made from the matrix before the drag: first the turn about row 0 by u, then
    // the one about the new row 1 by v. Starting from the actual matrix each time keeps rounding
    // errors from adding up in the expectation.
    const Vektor r1 = std::cos(u) * vorher[1] - std::sin(u) * vorher[2], r2 = std::sin(u) * vorher[1] + std::cos(u) * vorher[2];
    const Drehmatrix soll = {std::cos(v) * vorher[0] + std::sin(v) * r2, r1, std::cos(v) * r2 - std::sin(v) * vorher[0]};
    drehwinkel_berechnen(hinunter, rechts);
    ASSERT_LT(abweichung(drehmatrix(), soll), 1e-5) << i;
    ASSERT_LE(std::max({std::abs(alpha_lesen()), std::abs(beta_lesen()), std::abs(gamma_lesen())}), 180.f) << i;
  }
}

TEST_F(Blick, HinUndZurueckIstWieVorher) {
  alpha_schreiben(0);
  beta_schreiben(-90);
  gamma_schreiben(-90);
  const Drehmatrix vorher = drehmatrix();
  drehwinkel_berechnen(5, 0);
  // One degree moves a row by about 0.017, so this shows that the drag was not swallowed;
  // otherwise the way back would prove nothing.
  EXPECT_GT(abweichung(drehmatrix(), vorher), 0.01);
  drehwinkel_berechnen(-5, 0);
  EXPECT_LT(abweichung(drehmatrix(), vorher), 1e-5);
}

// A stroke beside the centre takes the model with it, by a degree for 10 points, and leaves the line of sight alone.
TEST_F(Blick, DrehtUmDieBlickrichtung) {
  struct Strich {
    int x1, y1, x2, y2;
    float alpha;
  };
  for (const Strich& s : {Strich{900, 400, 900, 300, 10}, {900, 300, 900, 400, -10}, {100, 300, 100, 400, 10}}) {
    for (const float vorher : {0.f, 175.f, -175.f}) {
      alpha_schreiben(vorher);
      const Vektor blickrichtung = drehmatrix()[2];
      zwinkel_berechnen(s.x1, s.y1, s.x2, s.y2);
      // The angle wraps into -180 to 180: 175 + 10 gives -175, and -175 - 10 gives 175.
      EXPECT_NEAR(alpha_lesen(), std::remainder(vorher + s.alpha, 360.f), 1e-4);
      EXPECT_LT(laenge(drehmatrix()[2] - blickrichtung), 1e-6);
    }
  }
}

// The viewport is a square over the longer side: 1000 x 1000 points about the centre of 1000 x 800.
TEST_F(Blick, FensterpunktInDerSichtflaeche) {
  // Heights shrink by 800 / 1000 about the middle: 800 becomes 400 + 400 * 0.8 = 720, and 0
  // becomes 80.
  for (const auto& [x, y, soll] : {std::tuple{500, 400, 400.}, {900, 800, 720.}, {0, 0, 80.}}) {
    const Vektor p = ebenekoordinaten_bestimmen(x, y);
    EXPECT_NEAR(p.x, x, 1e-9);
    EXPECT_NEAR(p.y, soll, 1e-9);
  }
}

TEST_F(Blick, PunktUnterDemZeiger) {
  Transformationsmatrix m;
  transformationsmatrix_berechnen(m);
  for (const Vektor& p : {Vektor{0, 0, 0}, {999, 799, 0}, {123, 456, 0}}) {
    // There and back: the window point goes to the near plane and is projected again, and must
    // land where it began.
    const Vektor bild = bildpunkt(m, nearkoordinaten_bestimmen(p.x, p.y));
    EXPECT_NEAR(bild.x, p.x, 0.1);
    EXPECT_NEAR(bild.y, p.y, 0.1);
  }
}

// What a file may bring: none of it may leave the user without a picture.
TEST_F(Blick, UnbrauchbareEinstellungenWerdenBerichtigt) {
  const float gut = zoom_lesen();
  for (const float zoom : {NAN, INFINITY, 0.f, -1.f}) {
    zoom_schreiben(zoom);
    // The angle is spoiled only together with the zoom that is NAN; the other rounds test the zoom
    // alone.
    alpha_schreiben(std::isnan(zoom) ? NAN : 0.f);
    blick_berichtigen();
    EXPECT_FLOAT_EQ(zoom_lesen(), gut);
  }
  for (const float winkel : {-1.f, 500.f, NAN}) {
    Ansichtsperspektive_schreiben(1, winkel);
    blick_berichtigen();
    // A NAN left in place would fail this too, since no comparison with it holds.
    EXPECT_GE(Ansichtsperspektive_lesen(1), 1);
    EXPECT_LE(Ansichtsperspektive_lesen(1), 170);
  }
}

TEST(Blickanfang, LeereAnsichtZeigtWartendeKnoten) {
  Pruefnetz netz;
  prepost_definieren();
  kwUserOpenGL_konfigurieren(1, 1000, 800);
  for (const double x : {100, 102}) zuwachs_merken(1, {.knoten = {{x, 0, 0}}});
  anfangsbildschirm_zentrieren();
  // The stored centre is the negated middle of the waiting nodes, (100 + 102) / 2 = 101, although
  // the model has no nodes of its own.
  EXPECT_FLOAT_EQ(xgmit_lesen(), -101);
  EXPECT_NEAR(zoom_lesen(), 10 * std::tan(6 * M_PI / 180), 1e-4);
  prepost_loeschen();
}

}  // namespace
}  // namespace korvex
