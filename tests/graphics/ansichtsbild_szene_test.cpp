/*
 * Draws small scenes, reads the pixels back and compares them: the frame of a moving view with the
 * exact one, repeated frames with the first, frames before and after a preview, and a drawn point
 * with its computed screen position. In the first three tests szene_aufnehmen supplies the
 * reference picture. They also set langsames_bild, which the fixture puts back to INFINITY after a
 * test. The view and the settings are shared program state, so the order of calls within a test
 * matters.
 */
#include "graphics/ansichtsbild.h"

#include <algorithm>
#include <cmath>
#include <random>

#include "graphics/blick.h"
#include "graphics/eintragsbilder.h"
#include "graphics/szene.h"
#include "graphics/zeichen_gl.h"
#include "model/einstellungen.h"
#include "model/pruefnetz.h"
#include "model/sets.h"

namespace korvex {
namespace {

// A ring of n x n faces, each about two points wide.
void ring() {
  constexpr int n = 200;
  Pruefnetz netz;
  for (int i = 0; i < n * n; ++i) {
    // u runs around the ring and v around its tube, so r lies between 2 and 4. Node numbers start
    // at 1, hence i + 1.
    const double u = 2 * M_PI * (i % n) / n, v = 2 * M_PI * (i / n) / n, r = 3 + std::cos(v);
    const float ort[] = {static_cast<float>(r * std::cos(u)), static_cast<float>(r * std::sin(u)),
                         static_cast<float>(std::sin(v))};
    knoten_schreiben(i + 1, ort);
  }
  for (int i = 0; i < n * n; ++i) {
    // The modulo closes the ring in both directions: for i = 199, x is 199 and rechts is 0, so
    // this face joins node 200 to node 1 and no open edge remains.
    const int x = i % n, y = i / n, rechts = (x + 1) % n, oben = (y + 1) % n;
    const int satz[] = {E_VIERECK4, i + 1, 0, 4, 1 + x + n * y, 1 + rechts + n * y, 1 + rechts + n * oben, 1 + x + n * oben};
    elementshow_setzen(element_schreiben(satz), 1);
    for (int k = 4; k < 8; ++k) element_am_knoten(satz[k]);
  }
  Hintergrund_schreiben(0);
  beta_schreiben(40);
  gamma_schreiben(30);
}

struct Ansichtsbild : testing::Test {
  ~Ansichtsbild() { langsames_bild = INFINITY; }
};

// The sum of three channels, from 0 to 765. The limit of 60 used below is thus 20 for each channel
// on average.
int helligkeit(std::uint32_t rgb) { return static_cast<int>((rgb & 255) + (rgb >> 8 & 255) + (rgb >> 16 & 255)); }

// Something of the same brightness lies within five points: outlines may move that far, dark specks have no match.
bool aehnliches_in_der_naehe(const Bild& bild, int x, int y, int gesucht) {
  for (int dy = -5; dy <= 5; ++dy)
    for (int dx = -5; dx <= 5; ++dx)
      if (std::abs(helligkeit(bild_farbe(bild, x + dx, y + dy)) - gesucht) < 60) return true;
  return false;
}

TEST_F(Ansichtsbild, BewegtFastWieGenau) {
  langsames_bild = INFINITY;
  const Bild genau = szene_aufnehmen({"ring", ring, {}, 300, 300});
  const float winkel = alpha_lesen();
  // Turning away and drawing there makes the way back a movement. Without this step the view would
  // still be that of the exact picture, and nothing would have moved.
  alpha_schreiben(winkel + 20);
  ansicht_lesen();
  langsames_bild = 0;
  alpha_schreiben(winkel);
  const Bild grob = ansicht_lesen();
  szene_ablegen("ring_bewegt", grob);
  // A coarse frame equal to the exact one would give fremd = 0 without having tested anything.
  EXPECT_NE(genau.rgb, grob.rgb);
  int fremd = 0;
  // The margin of 5 keeps the search for a neighbour inside the 300 x 300 picture: x + dx runs
  // from 0 to 299.
  for (int y = 5; y < 295; ++y)
    for (int x = 5; x < 295; ++x)
      if (const std::uint32_t farbe = bild_farbe(grob, x, y); farbe != bild_farbe(genau, x, y))
        fremd += !aehnliches_in_der_naehe(genau, x, y, helligkeit(farbe));
  EXPECT_EQ(fremd, 0);
  EXPECT_EQ(ansicht_lesen().rgb, genau.rgb) << "nothing moves any more";
}

// A second frame, one for the previews alone, and one behind a copied picture are all the same.
TEST_F(Ansichtsbild, DasGemerkteBildGilt) {
  langsames_bild = INFINITY;
  const Bild erstes = szene_aufnehmen({"gemerkt", [] { Pruefnetz().wuerfel(E_HEXAEDER8, 2); }});
  const auto lesen = [](int ganz) {
    Bild bild;
    viewer_zeichnen(ganz);
    EXPECT_TRUE(gl_lesen(bild));
    return bild;
  };
  EXPECT_EQ(lesen(1).rgb, erstes.rgb);
  EXPECT_EQ(lesen(0).rgb, erstes.rgb);
  bildkopie = true;
  const Bild kopie = lesen(1);
  bildkopie = false;
  EXPECT_EQ(bild_farbe(kopie, 5, 795), 0xFFFFFFu) << "no gradient in pictures";
  EXPECT_EQ(lesen(0).rgb, erstes.rgb);
  // After the change of size the frame for the previews comes first, so it can't rely on a whole
  // frame of the new size.
  gl_lage({0, 0, 900, 700});
  kwUserOpenGL_konfigurieren(0, 900, 700);
  const Bild kleiner = lesen(0);
  EXPECT_EQ(lesen(1).rgb, kleiner.rgb);
}

// A preview lies over the picture and leaves nothing behind, also not on the markers of a shown set.
TEST_F(Ansichtsbild, VorschauLaesstNichtsZurueck) {
  constexpr int schluessel = 34100;
  static constexpr Vorschau vorschauen[] = {{.key = schluessel, .farbe = INFO_WEG, .liste = elemente_zeigen}};
  dialogvorschauen = vorschauen;
  langsames_bild = INFINITY;
  const Bild vorher = szene_aufnehmen({"vorschau", [] {
                                         Pruefnetz().wuerfel(E_HEXAEDER8, 2);
                                         knotenset_schreiben("K");
                                         for (int k = 1; k <= knoten_anzahl(); ++k) knotensetknoten_schreiben(k);
                                         knotensetdarstellung_schreiben(1, SET_SICHTBAR);
                                       }});
  const auto lesen = [](int ganz) {
    Bild bild;
    viewer_zeichnen(ganz);
    EXPECT_TRUE(gl_lesen(bild));
    return bild;
  };
  prepost_eintrag(schluessel, 0);
  prepost_eintrag(0, 8);
  // Shows that the preview is drawn at all; otherwise the two equalities below would prove
  // nothing.
  EXPECT_NE(lesen(0).rgb, vorher.rgb);
  letzter_preposteintrag_loeschen();
  EXPECT_EQ(lesen(0).rgb, vorher.rgb);
  EXPECT_EQ(lesen(1).rgb, vorher.rgb);
  dialogvorschauen = {};
}

// What is drawn stands where the picks look for it.
TEST_F(Ansichtsbild, GezeichnetWoGerechnetWird) {
  std::mt19937 zufall(23);
  std::uniform_real_distribution<float> winkel(-180, 180), ort(-0.4f, 0.4f);
  szene_aufnehmen({"punkte", [] { Pruefnetz().wuerfel(E_HEXAEDER8, 1); }});
  for (int versuch = 0; versuch < 60; ++versuch) {
    alpha_schreiben(winkel(zufall));
    beta_schreiben(winkel(zufall));
    gamma_schreiben(winkel(zufall));
    bildschirm_zentrieren();
    const float p[] = {0.5f + ort(zufall), 0.5f + ort(zufall), 0.5f + ort(zufall)};
    zeichenliste_leeren();
    stift({.farbe = rot, .punkt = 1});
    punkt(vektor(p));
    gl_bildanfang(weiss);
    gl_zeichnen(zeichenliste());
    Bild bild;
    ASSERT_TRUE(gl_lesen(bild));
    // The index counts row by row: in a picture 800 wide, 1605 is column 5 in row 2. One pixel of
    // tolerance covers rounding.
    const auto stelle = std::ranges::find(bild.rgb, 0xFF0000u) - bild.rgb.begin();
    Transformationsmatrix m;
    transformationsmatrix_berechnen(m);
    Bildschirmpunkt erwartet;
    bildschirmkoordinaten_bestimmen(p, m, erwartet);
    EXPECT_LE(std::abs(stelle % bild.breite - erwartet.x), 1);
    EXPECT_LE(std::abs(stelle / bild.breite - erwartet.y), 1);
  }
}

}  // namespace
}  // namespace korvex
