/*
 * Compares pictures of the model drawn as one skin with the same model drawn face by face, and
 * checks single points for colour, light and edges. A test fills the global stores and settings,
 * takes the scene once with szene_aufnehmen and then reads points or draws further pictures from
 * the same state. The skin must match the slower drawing for every kind of display and after every
 * change. Small differences are allowed because rounding may move an edge by a pixel.
 */
#include "graphics/haut.h"

#include <algorithm>

#include "formats/bof_datei.h"
#include "graphics/blick.h"
#include "graphics/einzelflaechen.h"
#include "graphics/modellbild.h"
#include "graphics/szene.h"
#include "graphics/zeichen_gl.h"
#include "graphics/grundformen.h"
#include "model/einstellungen.h"
#include "model/pruefnetz.h"
#include "model/property.h"

namespace korvex {
namespace {

// The layers only fill the drawing list; the picture arises when gl_zeichnen draws it, and it must
// be read before the next one overwrites it. EXPECT is used because ASSERT cannot stand in a
// function that returns a value.
Bild bild_aus(void (*schichten)()) {
  Bild bild;
  zeichenliste_leeren();
  zeichnenHintergrund(Hintergrund_lesen());
  schichten();
  gl_bildanfang(hintergrundfarbe());
  gl_zeichnen(zeichenliste());
  EXPECT_TRUE(gl_lesen(bild));
  return bild;
}
Bild modell_gezeichnet() { return bild_aus(FEM_zeichnen); }
Bild einzeln_gezeichnet() {  // the same model, one face after the other
  return bild_aus([] {
    einzelflaechen_zeichnen(!Drehen_lesen(), true);
    if (Schnittflaeche_lesen()) schnittflaechen_zeichnen();
  });
}

// Share of the points that differ by more than rounding.
double anders(const Bild& a, const Bild& b) {
  EXPECT_EQ(a.rgb.size(), b.rgb.size());
  const auto weit = [](std::uint32_t p, std::uint32_t q) {
    for (const int farbe : {0, 8, 16})
      if (std::abs(static_cast<int>(p >> farbe & 255) - static_cast<int>(q >> farbe & 255)) > 2) return true;
    return false;
  };
  std::size_t summe = 0;
  for (std::size_t i = 0; i < a.rgb.size(); ++i) summe += weit(a.rgb[i], b.rgb[i]);
  return static_cast<double>(summe) / static_cast<double>(a.rgb.size());
}

void ansicht_drehen() {
  alpha_schreiben(-20);
  beta_schreiben(30);
  gamma_schreiben(-60);
}

// Shells and solids of all shapes with values that run over most of the scale and beyond it.
void gemischtes_netz() {
  // The cube comes first and takes elements 1 to 27 and nodes 1 to 64, the 18 single elements
  // follow from 28 on. Other tests rely on these numbers: element 33 is the first hexahedron of 20
  // nodes.
  Pruefnetz netz;
  for (int i = 1; i <= 3; ++i) propertyfarbe_schreiben(property_schreiben("P" + std::to_string(i), PROPERTY_SOLID, 0), 2 * i + 1);
  netz.wuerfel(E_HEXAEDER8, 3);
  constexpr int typen[] = {E_VIERECK4, E_DREIECK3, E_TETRAEDER10, E_KEIL15, E_PYRAMIDE5, E_HEXAEDER20};
  for (int i = 0; i < 18; ++i) {
    std::vector<Ort> ecken = einzelecken(typen[i % 6]);
    // Each of the 18 elements gets its own cell beside the cube, 3 by 3 by 2: number 17 goes to
    // column 4 + 2 = 6, row 2, layer 1.
    for (Ort& o : ecken)
      o = {o[0] + zellenschritt * (4 + i % 3), o[1] + zellenschritt * (i / 6), o[2] + zellenschritt * (i / 3 % 2)};
    netz.element(typen[i % 6], ecken, i % 4);
  }
  for (int k = 1; k <= knoten_anzahl(); ++k) {
    float* x = knotenkoordinaten(k);
    *knotenprepostergebnis(k) = x[0] * x[1] - x[2];
    // The displacement is a product of coordinates and so differs from node to node, which bends
    // the faces. It is computed from x alone, which stays unchanged.
    for (int i = 0; i < 3; ++i) knotenprepostverformung(k)[i] = x[i] + 0.2f * x[(i + 1) % 3] * x[0] / 7;
  }
  // Element values run from 0 to 16 and so pass the end of the scale at 12.
  for (int e = 1; e <= element_anzahl(); ++e) *elementprepostergebnis(e) = static_cast<float>(e % 17);
  Ergebnisminimum_schreiben(-2);
  Ergebnismaximum_schreiben(12);
  ansicht_drehen();
}
void ergebnis_zeigen(int key) {
  Ergebnis_schreiben(1);
  Ergebniskey_schreiben(key);
}
void schraeg_schneiden() {
  Schnittflaeche_schreiben(1);
  // The first three parameters are 1.6, the others 1.8, 2.0 and 2.2, so the plane runs along no
  // axis.
  for (int i = 1; i <= 6; ++i) Schnittflaechenparameter_schreiben(i, i <= 3 ? 1.6f : 1.f + 0.2f * static_cast<float>(i));
}

struct Hautbild : testing::Test {
  Hautbild() { EXPECT_TRUE(gl_bereitstellen()); }
};

TEST_F(Hautbild, WieFlaecheFuerFlaeche) {
  struct Fall {
    const char* name;
    void (*einstellen)();
  };
  constexpr Fall faelle[] = {
      {"haut_farben", [] {}},
      {"haut_baender", [] { ergebnis_zeigen(619); }},
      {"haut_elementweise", [] { ergebnis_zeigen(599); }},
      {"haut_schnitt", schraeg_schneiden},
      {"haut_schnitt_baender", [] { ergebnis_zeigen(619), schraeg_schneiden(); }},
      {"haut_umriss", [] { Drehen_schreiben(1); }},
  };
  for (const Fall& f : faelle) {
    gemischtes_netz();
    f.einstellen();
    // The scene has an empty set-up and shows what was prepared before it. Both drawings after it
    // use the same view.
    szene_aufnehmen({f.name, [] {}});
    EXPECT_LT(anders(modell_gezeichnet(), einzeln_gezeichnet()), 2e-4) << f.name;
  }
}

// A result that only mid-side nodes have: the middle of each face shows it, the corners do not.
TEST_F(Hautbild, SpitzenAnSeitenmitten) {
  for (const int typ : {E_VIERECK8, E_DREIECK6}) {
    Pruefnetz netz;
    const int e = netz.element(typ, zelle(0, 0, 0));
    const int *knoten = elementknoten_lesen(e), ecken = elementgestalt(typ).ecken;
    for (int k = 1; k <= knoten[0]; ++k) {
      // The node list starts with its length, so nodes count from 1, corners first. Corners get 0,
      // mid-side nodes 1.
      std::copy_n(knotenkoordinaten(knoten[k]), 3, knotenprepostverformung(knoten[k]));
      *knotenprepostergebnis(knoten[k]) = k > ecken;
    }
    ergebnis_zeigen(EB_KNOTENSPANNUNG);
    // Two bands from 0 to 1 change colour at 0.5, so each point is either pure blue or pure red.
    Ergebnisintervalle_schreiben(2);
    Ergebnisminimum_schreiben(0);
    Ergebnismaximum_schreiben(1);
    const Bild bild = szene_aufnehmen({typ == E_VIERECK8 ? "mitten_viereck" : "mitten_dreieck", [] {}});
    Transformationsmatrix blick;
    transformationsmatrix_berechnen(blick);
    Vektor mitte{0, 0, 0};
    for (int k = 1; k <= ecken; ++k) mitte = mitte + 1. / ecken * knotenort(knoten[k]);
    const auto farbe = [&](const Vektor& p) {
      // The way of a point to the screen: first into the system of the eye, then to pixels.
      const Vektor b = bildpunkt(blick, augpunkt(blick, p));
      return bild_farbe(bild, static_cast<int>(b.x), static_cast<int>(b.y));
    };
    // The point tested lies a tenth of the way towards the middle, inside the face and off its
    // edge lines.
    for (int k = 1; k <= knoten[0]; ++k)
      EXPECT_EQ(farbe(knotenort(knoten[k]) + 0.1 * (mitte - knotenort(knoten[k]))), k > ecken ? 0xFF0000u : 0x0000FFu)
          << typ << " " << k;
  }
}

// What is linear looks the same, whatever the elements.
TEST_F(Hautbild, MittenAendernNichtsAnEinemLinearenFeld) {
  Bild bilder[2];
  for (const int typ : {E_HEXAEDER8, E_HEXAEDER20}) {
    Pruefnetz().wuerfel(typ, 2);
    for (int k = 1; k <= knoten_anzahl(); ++k) {
      const float* x = knotenkoordinaten(k);
      std::copy_n(x, 3, knotenprepostverformung(k));
      *knotenprepostergebnis(k) = 3 * x[0] + x[1] - 2 * x[2];
    }
    ergebnis_zeigen(EB_KNOTENSPANNUNG);
    // On a cube of edge 2 from the origin the field runs from -2 * 2 = -4 to 3 * 2 + 2 = 8, just
    // the limits set here.
    Ergebnisminimum_schreiben(-4);
    Ergebnismaximum_schreiben(8);
    ansicht_drehen();
    bilder[typ == E_HEXAEDER20] = szene_aufnehmen({typ == E_HEXAEDER20 ? "linear_20" : "linear_8", [] {}});
  }
  // The limit is wider than for the comparison of skin and single faces, because here two
  // different meshes are drawn.
  EXPECT_LT(anders(bilder[0], bilder[1]), 1e-3);
}

// The light comes from the eye: a face keeps 1/5 of its colour and the cosine of its turn, from either side.
TEST_F(Hautbild, LichtNachDemWinkelZumAuge) {
  struct Fall {
    float winkel;
    std::uint32_t farbe;
  };
  // The colours follow from 127, 255, 127 times 0.2 + cosine. At 60 degrees the factor is 0.7,
  // giving 89, 178, 89; at 0 degrees it is 1.2, giving 152, while green stops at 255.
  for (const Fall& f : {Fall{0, 0x98FF98}, {30, 0x87FF87}, {60, 0x59B259}, {80, 0x2F5F2F}})
    for (const float seite : {0.f, 180.f}) {
      Pruefnetz netz;
      propertyfarbe_schreiben(property_schreiben("P", PROPERTY_SCHALE, 0), 1);
      netz.gitter(E_VIERECK4, 1, 1, 1);
      beta_schreiben(f.winkel + seite);
      const Bild bild = szene_aufnehmen({"licht", [] {}});
      EXPECT_EQ(bild_farbe(bild, 500, 400), f.farbe) << f.winkel << " " << seite;
    }
}

// Every element one pixel wide: a colour and a border. Ten pixels: every edge.
TEST_F(Hautbild, FeineNetzeBleibenFarbig) {
  constexpr int n = 50;
  Pruefnetz netz;
  netz.gitter(E_VIERECK4, n, n);
  Hintergrund_schreiben(0);
  const Bild gross = szene_aufnehmen({"platte_gross", [] {}, {}, 600, 600});
  // Only the zoom changes; the mesh is not built again. The skin must decide afresh whether edges
  // still have room.
  zoom_schreiben(zoom_lesen() / 12);
  const Bild klein = ansicht_lesen();
  szene_ablegen("platte_klein", klein);
  int innen = 0, kanten = 0;
  // At one pixel per element the plate is about 50 pixels wide around 300, so this square stays
  // inside its border: a black point here would be an inner edge.
  for (int y = 278; y < 322; ++y)
    for (int x = 278; x < 322; ++x) innen += bild_farbe(klein, x, y) == 0;
  for (int x = 0; x < 600; ++x) kanten += bild_farbe(gross, x, 304) == 0;
  EXPECT_EQ(innen, 0);
  // The border of a plate of that size has about 4 * 50 points; more than 150 must be black.
  EXPECT_GT(std::ranges::count(klein.rgb, 0u), 3 * n);
  // 50 elements side by side have 51 edges across the row.
  EXPECT_EQ(kanten, n + 1);
}

// In the hexahedron of 20 nodes; the display faces stay as they are.
void letzte_mitte_ersetzen() {
  // Place 0 holds the number of nodes, so 20 is the last mid-side node. The reference leads into
  // the element's own list, and assigning to it puts the new node in.
  int& mitte = elementknoten_lesen(33)[20];
  // The position is copied before the new node is written, so the source does not point into the
  // store that is being changed.
  const std::array<float, 3> ort = {knotenkoordinaten(mitte)[0], knotenkoordinaten(mitte)[1], knotenkoordinaten(mitte)[2] + 0.1f};
  mitte = knoten_schreiben(knoten_anzahl() + 1, ort.data());
  std::ranges::copy(ort, knotenprepostverformung(mitte));
  *knotenprepostergebnis(mitte) = 7;
}

// Whatever changes in the stores or settings: the next frame shows it as a program would that has just been started.
TEST_F(Hautbild, ZeigtJedeAenderung) {
  struct Aenderung {
    const char* was;
    void (*machen)();
  };
  // The changes add up, so their order counts: single values show only after the result is on, the
  // plane must be there before it moves, and the node that loses its value is the one put in just
  // before.
  constexpr Aenderung aenderungen[] = {
      {"node moved", [] { knotenkoordinaten(64)[1] += 0.4f; }},
      {"element hidden", [] { elementshow_setzen(27, -1), oberflaechen_bestimmen(); }},
      {"colour of a section", [] { propertyfarbe_schreiben(1, 9), oberflaechen_bestimmen(); }},
      {"palette", [] { FEMfarbe_schreiben(5, 0x123456); }},
      {"result", [] { ergebnis_zeigen(619); }},
      {"one value", [] { *knotenprepostergebnis(64) = 3; }},
      {"other mid-side node", letzte_mitte_ersetzen},
      {"mid-side node without a value", [] { *knotenprepostergebnis(elementknoten_lesen(33)[20]) = NAN; }},
      {"one displacement", [] { knotenprepostverformung(64)[0] += 0.3f; }},
      {"scale", [] { Ergebnismaximum_schreiben(5); }},
      {"cutting plane", schraeg_schneiden},
      {"plane moved", [] { Schnittflaechenparameter_schreiben(1, 1.2f); }},
      {"result off", [] { Ergebnis_schreiben(0); }},
      {"plane off", [] { Schnittflaeche_schreiben(0); }},
  };
  gemischtes_netz();
  szene_aufnehmen({"aenderung", [] {}});
  for (const Aenderung& a : aenderungen) {
    a.machen();
    // The view also turns a little each time, so the frame cannot simply repeat the last picture.
    drehwinkel_berechnen(7, 13);
    EXPECT_LT(anders(modell_gezeichnet(), einzeln_gezeichnet()), 2e-4) << a.was;
  }
}

}  // namespace
}  // namespace korvex
