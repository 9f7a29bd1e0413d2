#include "graphics/auswahl.h"

#include <random>

#include "graphics/blick.h"
#include "graphics/grundformen.h"
#include "graphics/haut.h"
#include "graphics/schnittebene.h"
#include "graphics/szene.h"
#include "graphics/zeichen_gl.h"
#include "model/einstellungen.h"
#include "model/mpc.h"
#include "model/oberflaechen.h"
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
  haut_bestimmen();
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
  EXPECT_EQ(knotennummer_bestimmen(x(2, 3), y(2, 3)), c) << "both are seen";
  EXPECT_EQ(knotennummer_bestimmen(std::lround(bild(ort(vorn)).x), std::lround(bild(ort(vorn)).y)), vorn);
  EXPECT_EQ(elementnummer_bestimmen(x(3, 0), y(3, 0) + 9, 0x607F).teil, 1);
  EXPECT_EQ(elementnummer_bestimmen(x(3, 0), y(3, 0) + 12, 0x607F).teil, 0);
  EXPECT_EQ(elementnummer_bestimmen(x(2, 3), y(2, 3) - 5, 0x607F).teil, 2);
  EXPECT_EQ(elementnummer_bestimmen(x(1, 1.5), y(1, 1.5), 0x61FF).teil, -1);
  EXPECT_EQ(elementnummer_bestimmen(x(1, 1.5), y(1, 1.5), 0x607F).teil, 0);
}

// ---- What hides what

// Parts by cells, two lattice steps thick where they are to be thin.
void quader_bauen(Pruefnetz& netz, int x, int y, int z, int dicke = zellenschritt) {
  for (int i = 0; i < x * y * z; ++i) {
    std::vector<Ort> ecken = zelle(i % x, i / x % y, i / x / y);
    for (Ort& e : ecken) e[2] = e[2] / zellenschritt * dicke;
    netz.element(E_HEXAEDER8, ecken);
  }
}
void blech() {
  Pruefnetz netz;
  quader_bauen(netz, 12, 8, 2, 1);
}
void stufe() {
  Pruefnetz netz;
  quader_bauen(netz, 6, 3, 2);
  for (int i = 0; i < 9; ++i) netz.element(E_HEXAEDER8, zelle(i % 3, i / 3, 2));
}
// Its edges at the bore are arcs through their middles.
void lochplatte() {
  constexpr int ecken = 12, innen = 20, aussen = 48, dicke = 12;
  Pruefnetz netz;
  const auto am = [](int i, int radius, int z) {
    const double winkel = 2 * M_PI * i / ecken;
    return Ort{static_cast<int>(std::lround(radius * std::cos(winkel))), static_cast<int>(std::lround(radius * std::sin(winkel))),
               z};
  };
  for (int i = 0; i < ecken; ++i) {
    std::vector<Ort> hexaeder;
    for (const int z : {0, dicke})
      hexaeder.insert(hexaeder.end(), {am(i, innen, z), am(i, aussen, z), am(i + 1, aussen, z), am(i + 1, innen, z)});
    netz.element(E_HEXAEDER20, hexaeder);
  }
  for (int k = 1; k <= knoten_anzahl(); ++k) {
    float* p = knotenkoordinaten(k);
    const float r = std::hypot(p[0], p[1]), soll = r < 8 ? innen / 4.f : aussen / 4.f;
    if (std::abs(r - soll) < 0.6f) p[0] *= soll / r, p[1] *= soll / r;
  }
}

// Whether a face comes between the eye and the node, by the ray between them.
bool von_flaeche_verdeckt(const Transformationsmatrix& m, int knoten) {
  const Vektor strahl = augpunkt(m, ort(knoten));
  for (int i = 1; i <= oberflaechen_anzahl(); ++i) {
    const Flaechenstuecke f = oberflaechenstuecke(oberflaechen_lesen(i), true);
    for (const auto& stueck : f.alle()) {
      const std::span<const int> ecken = oberflaechenecken(stueck.data());
      for (std::size_t k = 2; k < ecken.size(); ++k) {
        const Vektor a = augpunkt(m, ort(ecken[0])), b = augpunkt(m, ort(ecken[k - 1])), c = augpunkt(m, ort(ecken[k]));
        const double u = spatprodukt(strahl, b, c), v = spatprodukt(strahl, c, a), w = spatprodukt(strahl, a, b),
                     summe = u + v + w;
        const bool getroffen = summe != 0 && std::min({u / summe, v / summe, w / summe}) > -1e-9;
        if (getroffen && spatprodukt(a, b, c) / summe < 1 - 1e-6 && spatprodukt(a, b, c) / summe > 0) return true;
      }
    }
  }
  return false;
}

// Whoever clicks exactly on a node that is seen has it, or one so near to it that no eye tells them apart. Who sees through the
// faces reaches those inside too.
TEST_F(Auswahl3D, GeklickterKnoten) {
  struct Teil {
    const char* name;
    void (*bauen)();
  };
  for (const Teil& teil : {Teil{"sheet", blech}, {"step", stufe}, {"bore", lochplatte}})
    for (const float blickwinkel : {1.f, 12.f, 40.f})
      for (const bool schraeg : {false, true})
        for (const bool durchsichtig : {false, true}) {
          teil.bauen();
          if (schraeg) alpha_schreiben(20), beta_schreiben(30), gamma_schreiben(-60);
          ansicht_fertigstellen();
          viewer_perspektive_aendern(blickwinkel);
          Transparenz_schreiben(durchsichtig);
          Transformationsmatrix m;
          transformationsmatrix_berechnen(m);
          const auto bild = [&](int k) { return bildpunkt(m, augpunkt(m, ort(k))); };
          int gesehen = 0;
          for (int k = 1; k <= knoten_anzahl(); ++k) {
            if (!durchsichtig && von_flaeche_verdeckt(m, k)) continue;
            ++gesehen;
            const Vektor soll = bild(k);
            const int x = static_cast<int>(std::lround(soll.x)), y = static_cast<int>(std::lround(soll.y));
            const int ist = knotennummer_bestimmen(x, y);
            ASSERT_GT(ist, 0) << teil.name << " " << blickwinkel << " " << schraeg << " node " << k;
            if (ist == k) continue;
            const double weiter = std::hypot(bild(ist).x - x, bild(ist).y - y) - std::hypot(soll.x - x, soll.y - y);
            EXPECT_TRUE(weiter < 0 || (weiter < 1 && bild(ist).z >= soll.z))
                << teil.name << " " << blickwinkel << " " << schraeg << " node " << k << " took " << ist;
          }
          EXPECT_EQ(gesehen == knoten_anzahl(), durchsichtig) << teil.name;
        }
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

// A frame around a row takes the whole row, however deep the part is and however wide the view. From aside, where the end of the
// part is seen, its nodes count where they are seen.
//
//   frame   | |
//   o---o---o---o
//   |   |   |   |
TEST_F(Auswahl3D, ReiheImRahmen) {
  constexpr int spalten = 10, zeilen = 4;
  for (const int tiefe : {1, 4, 12})
    for (const float blickwinkel : {1.f, 12.f, 60.f})
      for (const float versatz : {0.f, 0.55f}) {
        Pruefnetz netz;
        quader_bauen(netz, spalten, zeilen, tiefe);
        ansicht_fertigstellen();
        viewer_perspektive_aendern(blickwinkel);
        zoom_schreiben(0.4f * zoom_lesen());
        xbmit_schreiben(versatz * blickwinkel / 12);  // the left end comes into view
        Transformationsmatrix m;
        transformationsmatrix_berechnen(m);
        const auto bild = [&](const Vektor& p) { return bildpunkt(m, augpunkt(m, p)); };
        for (const int spalte : {0, 1, 5, spalten}) {
          const double mitte = bild({1. * spalte, 0, 1. * tiefe}).x,
                       halbe = (bild({1, 0, 1. * tiefe}).x - bild({0, 0, 1. * tiefe}).x) / 2;
          const std::array rahmen = {static_cast<int>(mitte - halbe), static_cast<int>(mitte + halbe)};
          int erwartet = 0;
          for (int x = 0; x <= spalten; ++x)
            for (int y = 0; y <= zeilen; ++y)
              for (int z = 0; z <= tiefe; ++z) {
                const bool ende_gesehen = x == 0 && bild({0, 0, 0}).x < bild({0, 0, 1. * tiefe}).x;
                const double ort = bild({1. * x, 1. * y, ende_gesehen ? z : 1. * tiefe}).x;
                erwartet += ort >= rahmen[0] && ort <= rahmen[1];
              }
          umriss_schreiben({{rahmen[0], 0}, {rahmen[1], 400}});
          EXPECT_EQ(knoten_ueber_box_markieren(0), erwartet)
              << "depth " << tiefe << ", angle " << blickwinkel << ", moved " << versatz << ", row " << spalte;
        }
      }
}

// A cut face is none of the element's sides, and what is left of a part hides as the whole one did.
TEST_F(Auswahl3D, AmSchnitt) {
  Pruefnetz netz;
  quader_bauen(netz, 4, 4, 4);
  ansicht_fertigstellen();
  const float ebene[] = {0, 0, 2.5f, 0, 0, 1};
  const auto an_der_ecke = [&](int x, int y, int z) {
    Transformationsmatrix m;
    transformationsmatrix_berechnen(m);
    const Vektor bild = bildpunkt(m, augpunkt(m, ort(netz.ecke(x, y, z))));
    return knotennummer_bestimmen(static_cast<int>(std::lround(bild.x)), static_cast<int>(std::lround(bild.y)));
  };
  EXPECT_FALSE(elementnummer_bestimmen(250, 200, FILTER_MIT_FLAECHEN).schnitt);
  EXPECT_EQ(an_der_ecke(1, 1, 4), netz.ecke(1, 1, 4));
  for (int i = 0; i < 6; ++i) Schnittflaechenparameter_schreiben(1 + i, ebene[i]);
  Schnittflaeche_schreiben(1);
  EXPECT_TRUE(elementnummer_bestimmen(250, 200, FILTER_MIT_FLAECHEN).schnitt);
  EXPECT_EQ(an_der_ecke(1, 1, 2), 0) << "behind the section";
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

// Twenty notches of the wheel in and out: what stands in the middle stays there, and the first picture comes back. In the middle
// of the bore nothing stands: there the nearest rim stays where it is.
TEST_F(Auswahl3D, Heranzoomen) {
  struct Fall {
    const char* name;
    void (*bauen)();
    bool schraeg, leer;
  };
  constexpr auto balken = [] {
    Pruefnetz netz;
    quader_bauen(netz, 3, 3, 20);
  };
  for (const Fall& f : {Fall{"step", stufe, true, false},
                        {"beam along its axis", balken, false, false},
                        {"sheet", blech, true, false},
                        {"bore", lochplatte, false, true}}) {
    f.bauen();
    if (f.schraeg) alpha_schreiben(20), beta_schreiben(30), gamma_schreiben(-60);
    ansicht_fertigstellen();
    const auto bilder = [] {
      Transformationsmatrix m;
      transformationsmatrix_berechnen(m);
      std::vector<Vektor> orte;
      for (int k = 1; k <= knoten_anzahl(); ++k) orte.push_back(bildpunkt(m, augpunkt(m, ort(k))));
      return orte;
    };
    const auto am_auge = [] {  // the nearest node in the window
      Transformationsmatrix m;
      transformationsmatrix_berechnen(m);
      double naechster = INFINITY;
      for (int k = 1; k <= knoten_anzahl(); ++k)
        if (!jenseits(m, ort(k))) naechster = std::min(naechster, -augpunkt(m, ort(k)).z);
      return naechster;
    };
    mittelpunktsverschiebung_berechnen(7, 4);  // no edge in the middle
    const std::vector<Vektor> vorher = bilder();
    const int mitte = elementnummer_bestimmen(250, 200, FILTER_MIT_FLAECHEN).teil;
    EXPECT_EQ(mitte == 0, f.leer) << f.name;
    for (const int richtung : {1, -1})
      for (int i = 0; i < 20; ++i) {
        mitte_zum_zentrum();
        zoom_berechnen(1.5, richtung);
        ASSERT_EQ(elementnummer_bestimmen(250, 200, FILTER_MIT_FLAECHEN).teil, mitte) << f.name << " " << richtung << " " << i;
        ASSERT_TRUE(!f.leer || std::isfinite(am_auge())) << "nothing is seen at notch " << i;
      }
    const std::vector<Vektor> nachher = bilder();
    for (std::size_t i = 0; i < vorher.size(); ++i)
      ASSERT_LT(std::hypot(nachher[i].x - vorher[i].x, nachher[i].y - vorher[i].y), 1) << f.name << " node " << i + 1;
  }
}

}  // namespace
}  // namespace korvex
