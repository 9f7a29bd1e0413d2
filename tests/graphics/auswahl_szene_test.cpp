/*
 * Checks that clicks and frames in the window take the node, element or line that is seen there,
 * also after cutting, zooming and turning. The tests build small nets and compare the picks with a
 * second judgement: a picture drawn with one colour per element, exact rays against triangles in
 * Klickbild, or the turns of an outline around a point. Auswahl3D provides OpenGL for this, while
 * Klicks sets just the size of the window. Net, view, transparency and cutting plane are shared
 * program state: the net comes before the surfaces, and the view before a matrix that is computed
 * from it.
 */
#include "graphics/auswahl.h"

#include <map>
#include <random>

#include "graphics/blick.h"
#include "graphics/grundformen.h"
#include "graphics/haut.h"
#include "graphics/schnittebene.h"
#include "graphics/szene.h"
#include "graphics/zeichen_gl.h"
#include "mesh/elementauswahl.h"
#include "mesh/oberflaechen.h"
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
    // The element number itself is the colour, so what bild_farbe returns can be compared with the
    // picked number directly.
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
  // The test also compares places where nothing is drawn. There the background has to read as 0,
  // the number a pick gives when it finds nothing.
  gl_bildanfang({});
  gl_zeichnen(zeichenliste());
  Bild bild;
  EXPECT_TRUE(gl_lesen(bild));
  return bild;
}

// Demands one colour in 5 x 5 pixels. At a border between elements the drawing and the pick may
// round to different sides, so such places aren't compared.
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
         // This gives 1.3 three times, then about 0.2, 0 and -0.2: a point inside the cube and an
         // oblique normal of the plane.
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
    // The grid has 57 x 71 = 4047 places. The count below makes sure that enough of them lay
    // inside one colour, as a picture full of borders would pass without a comparison.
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
  // Four lattice steps make one unit, so vorn at (8, 12, 1) stands a quarter of a unit before c,
  // the corner (2, 3).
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
  // The reach is a square and not a circle: 10 to the side and 10 down, 14 pixels away, still
  // finds the node, while 12 to the side alone does not.
  EXPECT_EQ(knotennummer_bestimmen(x(4, 0) + 10, y(4, 0) + 10), b);
  EXPECT_EQ(knotennummer_bestimmen(x(4, 0) + 12, y(4, 0)), 0);
  EXPECT_EQ(knotennummer_bestimmen(x(2, 3), y(2, 3)), c) << "both are seen";
  EXPECT_EQ(knotennummer_bestimmen(std::lround(bild(ort(vorn)).x), std::lround(bild(ort(vorn)).y)), vorn);
  EXPECT_EQ(elementnummer_bestimmen(x(3, 0), y(3, 0) + 9, 0x607F).teil, 1);
  EXPECT_EQ(elementnummer_bestimmen(x(3, 0), y(3, 0) + 12, 0x607F).teil, 0);
  EXPECT_EQ(elementnummer_bestimmen(x(2, 3), y(2, 3) - 5, 0x607F).teil, 2);
  // The place is the middle of the coupling's leg from a to c. A coupling is reported with its
  // number negated, here -1, and just when the filter lets it through; the two filters differ in
  // 0x180.
  EXPECT_EQ(elementnummer_bestimmen(x(1, 1.5), y(1, 1.5), 0x61FF).teil, -1);
  EXPECT_EQ(elementnummer_bestimmen(x(1, 1.5), y(1, 1.5), 0x607F).teil, 0);
}

// ---- What hides what

// Parts by cells, two lattice steps thick where they are to be thin.
void quader_bauen(Pruefnetz& netz, int x, int y, int z, int dicke = zellenschritt) {
  for (int i = 0; i < x * y * z; ++i) {
    // Cells are counted along x, then y, then z. With 12 x 8 x 2, i = 100 is the cell (4, 0, 1).
    std::vector<Ort> ecken = zelle(i % x, i / x % y, i / x / y);
    // Divides first: the heights are multiples of zellenschritt, so nothing is lost. With dicke =
    // 1 the heights 0, 4 and 8 become 0, 1 and 2.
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
    // Rounded corners and the middles of chords go back onto their circle. A middle at the bore
    // has a radius near 5 * cos 15° = 4.83 and outside near 11.59, both less than 0.6 away from 5
    // and 12. The middles of the radial edges, at about 8.5, are far from 12 and stay.
    const float r = std::hypot(p[0], p[1]), soll = r < 8 ? innen / 4.f : aussen / 4.f;
    if (std::abs(r - soll) < 0.6f) p[0] *= soll / r, p[1] *= soll / r;
  }
}

// The same in shells, with beams along every fourth line.
void rippenblech() {
  Pruefnetz netz;
  netz.gitter(E_VIERECK4, 12, 8);
  for (int y = 0; y <= 8; y += 4)
    for (int x = 0; x < 12; ++x) netz.element(E_BALKEN, {{4 * x, 4 * y, 0}, {4 * x + 4, 4 * y, 0}});
}
void stabwerk() {
  Pruefnetz netz;
  for (int i = 0; i < 36; ++i) {
    const Ort p{12 * (i % 3), 12 * (i / 3 % 3), 12 * (i / 9)};
    for (int achse = 0; achse < 3; ++achse) {
      Ort q = p;
      // Moves q one bay along the axis and tests the new place at once. Beams that would leave the
      // lattice of 3 x 3 x 4 points are left out, which gives 24 + 24 + 27 = 75.
      if ((q[achse] += 12) <= (achse < 2 ? 24 : 36)) netz.element(E_BALKEN, {p, q});
    }
  }
}
// A plate, and a coupling that stands before it with its legs.
void spinne() {
  Pruefnetz netz;
  quader_bauen(netz, 8, 8, 1, 2);
  std::vector<int> rbe2 = {MPC_RBE2, 63, 0, 999, 0, netz.knoten({16, 16, 12}), 0};
  for (const auto& [x, y] : {std::array{2, 2}, {2, 6}, {6, 2}, {6, 6}})
    rbe2.insert(rbe2.end(), {netz.knoten({zellenschritt * x, zellenschritt * y, 2}), 0});
  // Now that the legs are known, index 4 gets the number of values behind it: 7 + 4 * 2 = 15
  // values in the vector, less the first 5, are 10.
  rbe2[4] = static_cast<int>(rbe2.size()) - 5;
  mpcshow_setzen(mpc_schreiben(rbe2.data()), 1);
}

struct Teil {
  const char* name;
  void (*bauen)();
};

// What can be clicked, as the eye sees it: judged by exact rays and not point by point.
struct Klickbild {
  struct Dreieck {
    Vektor a, b, c;
    int flaeche;
  };
  struct Linie {
    int teil;
    Vektor von, bis;
  };
  struct Treffer {
    double abstand = INFINITY;  // from the eye; 1 is the distance of the place that was aimed at
    int flaeche = 0;
  };
  Transformationsmatrix m;
  std::vector<Dreieck> dreiecke;
  std::vector<Linie> linien;

  // The matrix is taken from the view at this moment, so a Klickbild must be built after the view
  // is set; a later turn or zoom makes it stale.
  explicit Klickbild(bool ueber_mitten) {
    transformationsmatrix_berechnen(m);
    for (int i = 1; i <= oberflaechen_anzahl(); ++i) {
      const int* f = oberflaechen_lesen(i);
      // A surface without a node at index 4 has just two, at 2 and 3: it is a line. Index 0 is the
      // element's number.
      if (!f[4]) linien.push_back({f[0], im_auge(f[2]), im_auge(f[3])});
      const Flaechenstuecke stuecke = oberflaechenstuecke(f, ueber_mitten);
      for (const auto& s : stuecke.alle()) {
        const std::span<const int> e = oberflaechenecken(s.data());
        // A fan from the first corner: four corners give the triangles 0 1 2 and 0 2 3. Both keep
        // the surface's number, so it doesn't matter which of them a ray meets.
        for (std::size_t k = 2; k < e.size(); ++k) dreiecke.push_back({im_auge(e[0]), im_auge(e[k - 1]), im_auge(e[k]), i});
      }
    }
    // The list starts with its length, then nodes alternate with other values. With a length of
    // 10, k takes 3, 5, 7 and 9: four legs from the node at index 1. The negative number is how a
    // pick reports a coupling.
    for (int i = 1; i <= mpc_anzahl(); ++i)
      for (int k = 3; k < mpcknoten_lesen(i)[0]; k += 2)
        linien.push_back({-i, im_auge(mpcknoten_lesen(i)[1]), im_auge(mpcknoten_lesen(i)[k])});
  }
  Vektor im_auge(int knoten) const { return augpunkt(m, ort(knoten)); }
  // The eye is the origin. u, v and w, divided by their sum, are the shares of the corners a, b
  // and c at the point where the ray meets the triangle's plane; a negative share means outside.
  // The tolerance of 1e-9 keeps rays from slipping through between two triangles at a shared edge.
  // A ray parallel to the plane has the sum 0. For a triangle twice as far away as ziel, abstand
  // is 2; behind the eye it is negative and ignored.
  Treffer strahl(const Vektor& ziel) const {
    Treffer t;
    for (const Dreieck& d : dreiecke) {
      const double u = spatprodukt(ziel, d.b, d.c), v = spatprodukt(ziel, d.c, d.a), w = spatprodukt(ziel, d.a, d.b),
                   summe = u + v + w;
      if (summe == 0 || std::min({u / summe, v / summe, w / summe}) < -1e-9) continue;
      const double abstand = spatprodukt(d.a, d.b, d.c) / summe;
      if (abstand > 0 && abstand < t.abstand) t = {abstand, d.flaeche};
    }
    return t;
  }
  // A target on a surface meets this surface at a distance of about 1, so the small margin keeps
  // it from hiding itself. When the ray hits nothing, the distance is INFINITY and the target
  // counts as seen.
  bool gesehen(const Vektor& ziel) const { return strahl(ziel).abstand > 1 - 1e-5; }
  // Distance from the pixel to the segment on the screen: t is the nearest place on it, clamped to
  // its ends. A line seen end-on has quadrat = 0 and is treated as a point. ausser is compared by
  // address, so it must point into linien of this same object.
  bool linie_nahe(int x, int y, double weite, const Linie* ausser = nullptr) const {
    for (const Linie& l : linien) {
      const Vektor a = bildpunkt(m, l.von), b = bildpunkt(m, l.bis);
      const double dx = b.x - a.x, dy = b.y - a.y, quadrat = dx * dx + dy * dy;
      const double t = quadrat > 0 ? std::clamp(((x - a.x) * dx + (y - a.y) * dy) / quadrat, 0., 1.) : 0;
      if (&l != ausser && std::hypot(a.x + t * dx - x, a.y + t * dy - y) < weite) return true;
    }
    return false;
  }
};

// Nodes, faces and lines, each clicked where it is seen. The clicks need no window.
struct Klicks : testing::Test {
  static constexpr int breite = 500, hoehe = 400, alles = ~0;
  int geklickt = 0;

  static void ansehen(float alpha, float beta, float gamma, float blickwinkel) {
    prepost_definieren();
    ausschnitt_definieren();
    kwUserOpenGL_konfigurieren(1, breite, hoehe);
    alpha_schreiben(alpha), beta_schreiben(beta), gamma_schreiben(gamma);
    bildschirm_zentrieren();
    viewer_perspektive_aendern(blickwinkel);
  }

  // Another node may be taken that is so near that no eye tells them apart.
  void knoten_klicken() {
    const Klickbild bild(true);
    for (int k = 1; k <= knoten_anzahl(); ++k) {
      if (!Transparenz_lesen() && !bild.gesehen(bild.im_auge(k))) continue;
      const Vektor soll = bildpunkt(bild.m, bild.im_auge(k));
      const int x = static_cast<int>(std::lround(soll.x)), y = static_cast<int>(std::lround(soll.y));
      const int ist = knotennummer_bestimmen(x, y);
      ASSERT_GT(ist, 0) << "node " << k;
      const Vektor dort = bildpunkt(bild.m, bild.im_auge(ist));
      // weiter says how many pixels farther from the click the taken node is than the wanted one.
      // A nearer node is accepted, because the click was rounded to whole pixels. One that is 0.8
      // farther is accepted just when it isn't behind the wanted one; a greater z is nearer to the
      // eye.
      const double weiter = std::hypot(dort.x - x, dort.y - y) - std::hypot(soll.x - x, soll.y - y);
      EXPECT_TRUE(ist == k || weiter < 0 || (weiter < 1 && dort.z >= soll.z)) << "node " << k << " took " << ist;
      ++geklickt;
    }
  }
  void linien_klicken() {
    const Klickbild bild(false);
    for (const Klickbild::Linie& l : bild.linien) {
      const Vektor mitte = 0.5 * (l.von + l.bis), p = bildpunkt(bild.m, mitte);
      const int x = static_cast<int>(std::lround(p.x)), y = static_cast<int>(std::lround(p.y));
      // Where another line passes within 3 pixels, either may be taken, so the place is left out.
      if ((!Transparenz_lesen() && !bild.gesehen(mitte)) || bild.linie_nahe(x, y, 3, &l)) continue;
      EXPECT_EQ(elementnummer_bestimmen(x, y, alles).teil, l.teil);
      ++geklickt;
    }
  }
  void flaechen_klicken() {
    const Klickbild bild(false);
    for (int i = 1; i <= oberflaechen_anzahl(); ++i) {
      const int* f = oberflaechen_lesen(i);
      std::vector<Vektor> ecken;
      for (const int k : oberflaechenecken(f)) ecken.push_back(ort(k));
      if (ecken.empty()) continue;
      const Vektor p = bildpunkt(bild.m, augpunkt(bild.m, mittelpunkt(ecken)));
      const int x = static_cast<int>(std::lround(p.x)), y = static_cast<int>(std::lround(p.y));
      bool klar = !bild.linie_nahe(x, y, 4);
      // Asks for the same surface in the 3 x 3 pixels around the click, from (-1, -1) at j = 0 to
      // (1, 1) at j = 8. A pixel becomes a ray by undoing the projection: it is measured from the
      // middle, divided by the scale, and y is turned round because it runs down the window; the
      // eye looks along -z.
      for (int j = 0; j < 9 && klar; ++j) {
        const double rechts = x + j % 3 - 1 - bild.m.mitte_x, hinunter = y + j / 3 - 1 - bild.m.mitte_y;
        klar = bild.strahl({rechts / bild.m.masstab, -hinunter / bild.m.masstab, -1}).flaeche == i;
      }
      if (!klar) continue;
      const Elementfund fund = elementnummer_bestimmen(x, y, alles);
      EXPECT_EQ(fund.teil, f[0]);
      EXPECT_EQ(fund.seite, oberflaeche_ist_elementseite(f));
      ++geklickt;
    }
  }
};

TEST_F(Klicks, TreffenWasManSieht) {
  constexpr float ansichten[][4] = {{0, 0, 0, 12},    {20, 30, -60, 1},   {0, 0, -75, 40},  {-30, 60, 20, 12},
                                    {90, 0, -70, 12}, {170, 10, 130, 12}, {20, 30, 120, 40}};
  for (const Teil& teil : {Teil{"sheet", blech},
                           {"step", stufe},
                           {"bore", lochplatte},
                           {"ribs", rippenblech},
                           {"frame", stabwerk},
                           {"coupling", spinne}})
    for (const auto& [alpha, beta, gamma, blickwinkel] : ansichten)
      for (const bool durchsichtig : {false, true}) {
        SCOPED_TRACE(std::string(teil.name) + " " + std::to_string(alpha) + (durchsichtig ? ", transparent" : ""));
        teil.bauen();
        oberflaechen_bestimmen();
        ansehen(alpha, beta, gamma, blickwinkel);
        Transparenz_schreiben(durchsichtig);
        geklickt = 0;
        knoten_klicken();
        linien_klicken();
        if (!durchsichtig) flaechen_klicken();
        EXPECT_GT(geklickt, 30);
      }
}

// A beam below a sheet is reached by who leaves the sheet out, or sees through it; also when a block stands behind the beam.
TEST_F(Klicks, HinterDemBlech) {
  enum { BLECH = 1, BALKEN, BLOCK };
  for (const bool block : {false, true}) {
    Pruefnetz netz;
    netz.element(E_VIERECK4, {{0, 0, 40}, {40, 0, 40}, {40, 40, 40}, {0, 40, 40}});
    netz.element(E_BALKEN, {{20, 0, 20}, {20, 40, 20}});
    if (block) netz.element(E_HEXAEDER8, zelle(0, 0, 0));
    // Stretches the one cell to 10 x 10 units, the size of the sheet, so that it also lies under
    // the middle. Without a block there is no element 3, hence the test of block in the condition.
    for (int k = 1; block && k <= 8; ++k) {
      float* p = knotenkoordinaten(elementknoten_lesen(BLOCK)[k]);
      p[0] *= 10, p[1] *= 10;
    }
    oberflaechen_bestimmen();
    ansehen(0, 0, 0, 12);
    const auto in_der_mitte = [](int filter) { return elementnummer_bestimmen(breite / 2, hoehe / 2, filter).teil; };
    EXPECT_EQ(in_der_mitte(alles), BLECH);
    EXPECT_EQ(in_der_mitte(alles & ~FILTER_VIERECKE), BALKEN) << block;
    EXPECT_EQ(in_der_mitte(FILTER_HEXAEDER), block ? BLOCK : 0);
    Transparenz_schreiben(1);
    EXPECT_EQ(in_der_mitte(alles), BALKEN) << block;
  }
}

void umriss_schreiben(const std::vector<std::array<int, 2>>& punkte) {
  // Starts from an empty outline. Two points are the opposite corners of a rectangle, three or
  // more a polygon. The state is set by hand at the end, as no event here closes the outline.
  ausschnitt_schliessen();
  for (const auto& [x, y] : punkte) bildschirmausschnitt(1, x, y);
  ausschnitt_lesen()[0] = AUSSCHNITT_FERTIG;
}
std::vector<int> umrahmte_knoten(const std::vector<std::array<int, 2>>& punkte) {
  umriss_schreiben(punkte);
  const int anzahl = knoten_ueber_box_markieren(0);
  std::vector<int> knoten;
  for (int k = 1; k <= knoten_anzahl(); ++k)
    if (knoten_markieren(k, 0)) knoten.push_back(k);
  marken_loeschen(speicher[KNOTEN]);
  EXPECT_EQ(anzahl, static_cast<int>(knoten.size()));
  return knoten;
}

// Seen from the side, a frame half way to its neighbours takes the row of nodes and nothing else, however deep the part is and
// wherever it stands in the window.
//
//      |   |
//   o--|-o-|--o---o   a sheet
//      |   |
TEST_F(Klicks, ReihenVonDerSeite) {
  struct Lage {
    float alpha, blickwinkel;
    int hinunter;
    float gekippt = 0;  // who turns the part by hand doesn't see it exactly from the side
  };
  constexpr auto blech_aus_schalen = [] { Pruefnetz().gitter(E_VIERECK8, 6, 6); };
  for (const Teil& teil : {Teil{"sheet", blech}, {"shells", blech_aus_schalen}, {"ribs", rippenblech}, {"step", stufe}})
    for (const auto& [alpha, blickwinkel, hinunter, gekippt] : {Lage{0, 1, 0},
                                                                {0, 12, 0},
                                                                {0, 40, 0},
                                                                {30, 1, 0},
                                                                {30, 12, 0},
                                                                {30, 40, 0},
                                                                {0, 12, 5},
                                                                {0, 12, 20},
                                                                {0, 12, 80},
                                                                {0, 12, 0, 0.5f},
                                                                {0, 12, 0, -0.5f},
                                                                {30, 12, 0, 0.5f}}) {
      teil.bauen();
      oberflaechen_bestimmen();
      ansehen(alpha, 0, gekippt - 90, blickwinkel);
      mittelpunktsverschiebung_berechnen(0, hinunter);
      Transformationsmatrix m;
      transformationsmatrix_berechnen(m);
      std::map<float, std::vector<int>> reihen;  // by their x
      // Rows are found by equal x, which works as the nodes of a row get the same value from the
      // lattice. The map sorts them, so stellen below has the same order.
      for (int k = 1; k <= knoten_anzahl(); ++k) reihen[knotenkoordinaten(k)[0]].push_back(k);
      // (c, s) is the direction of the sheet on the screen and (-s, c) the one across. s is
      // negated because y runs downwards: at alpha = 30 it is -0.5, so the sheet rises to the
      // right.
      const double c = std::cos(alpha * M_PI / 180), s = -std::sin(alpha * M_PI / 180);
      std::vector<double> stellen;  // along the sheet, of what stands in front
      for (const auto& [x, reihe] : reihen) {
        Vektor vorn{0, 0, -INFINITY};
        for (const int k : reihe)
          if (const Vektor p = bildpunkt(m, augpunkt(m, ort(k))); p.z > vorn.z) vorn = p;
        stellen.push_back((vorn.x - m.mitte_x) * c + (vorn.y - m.mitte_y) * s);
      }
      for (std::size_t i = 0; const auto& [x, reihe] : reihen) {
        // With rows at 0, 40 and 80 the frame of the middle one goes from 20 to 60. An end row has
        // one neighbour and gets 15 pixels on its free side.
        const double von = i ? (stellen[i - 1] + stellen[i]) / 2 : stellen[i] - 15,
                     bis = i + 1 < stellen.size() ? (stellen[i] + stellen[i + 1]) / 2 : stellen[i] + 15;
        std::vector<std::array<int, 2>> rahmen;
        for (const auto& [laengs, quer] : {std::pair{von, -150.}, {bis, -150.}, {bis, 150.}, {von, 150.}})
          rahmen.push_back({static_cast<int>(std::lround(m.mitte_x + laengs * c - quer * s)),
                            static_cast<int>(std::lround(m.mitte_y + laengs * s + quer * c))});
        EXPECT_EQ(umrahmte_knoten(rahmen), reihe)
            << teil.name << " " << alpha << " " << blickwinkel << " " << hinunter << " " << gekippt << " row " << i;
        ++i;
      }
    }
}

// Through the window of a plate one sees another one. A small frame around a node there holds it.
TEST_F(Klicks, DurchEinFenster) {
  Pruefnetz netz;
  netz.gitter(E_VIERECK4, 6, 6);
  for (int i = 0; i < 36; ++i)
    if (i % 6 % 5 == 0 || i / 6 % 5 == 0) {
      // The condition above holds for the first and last row and column, since of 0 to 5 just 0
      // and 5 leave no remainder. These 20 cells stand 3 units before the plate and leave a window
      // of 4 x 4.
      std::vector<Ort> ecken = zelle(i % 6, i / 6, 0);
      for (Ort& e : ecken) e[2] += 12;
      netz.element(E_VIERECK4, ecken);
    }
  oberflaechen_bestimmen();
  ansehen(20, 15, -10, 12);
  const Klickbild bild(false);
  int dahinter = 0;
  for (int k = 1; k <= knoten_anzahl(); ++k) {
    if (!bild.gesehen(bild.im_auge(k))) continue;
    const Vektor p = bildpunkt(bild.m, bild.im_auge(k));
    const int x = static_cast<int>(std::lround(p.x)), y = static_cast<int>(std::lround(p.y));
    EXPECT_TRUE(std::ranges::count(umrahmte_knoten({{x - 3, y - 3}, {x + 3, y + 3}}), k)) << k;
    dahinter += knotenkoordinaten(k)[2] == 0;
  }
  EXPECT_GT(dahinter, 9) << "in the window";
}

// The other way to tell: how often the outline runs around the point.
bool umlaufen(const std::vector<std::array<int, 2>>& punkte, double x, double y) {
  // Adds up the angles under which the edges are seen from the point; remainder brings each into
  // -pi to pi, the short way round. A square around the point gives 4 * 90° = 360°, one turn. An
  // odd number of turns is inside, so a place that the outline runs around twice is outside.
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
  // The left side runs through the middle of the window, so 6 of 12 columns are inside: 6 * 12 =
  // 72 elements.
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
                // Nodes count at the place of the front node of their row, whatever their depth.
                // The exception is the left end once its rear edge appears left of the front edge:
                // then its nodes are visible and count at their own z. A frame around column 5 at
                // depth 4 thus expects 5 * 5 = 25 nodes.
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
  // Cuts at z = 2.5 with the normal along z. The upper part is gone, and the nodes at z = 2 lie
  // below the cut face and are hidden.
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
  // 1 starts the frame, 11 drags it and 2 ends it. This one lies in the empty corner, and zooming
  // there would lose the part, so zoom and middle must stay.
  for (const int ereignis : {1, 11, 2}) bildschirmausschnitt(ereignis, ereignis == 1 ? 2 : 30, ereignis == 1 ? 2 : 30);
  EXPECT_EQ(zoom_lesen(), zoom) << "nothing is there";
  EXPECT_EQ(xgmit_lesen(), mitte);
  EXPECT_EQ(Ausschnitt_lesen(), 0);
  Ausschnitt_schreiben(LUPE);
  // The frame is 100 x 50 in a window of 500 x 400. 500 / 100 = 5 is less than 400 / 50 = 8, so 5
  // is the zoom with which the frame fits. The end at (0, 0) has no effect: the last drag counts.
  bildschirmausschnitt(1, 200, 150);
  bildschirmausschnitt(11, 300, 200);
  bildschirmausschnitt(2, 0, 0);
  EXPECT_NEAR(zoom_lesen() / zoom, 5, 1e-4);
  for (int i = 0; i < 150; ++i) bildschirmausschnitt(1, i, i);
  EXPECT_EQ(ausschnitt_lesen()[1], 2 * ausschnittpunkte);
}

// The wheel turns on however near one is, and the way back is found. After each notch a click in the middle comes to an end.
TEST_F(Klicks, WeitHineinUndHeraus) {
  for (const Teil& teil : {Teil{"sheet", blech}, {"step", stufe}, {"bore", lochplatte}})
    for (const bool schraeg : {false, true}) {
      teil.bauen();
      oberflaechen_bestimmen();
      schraeg ? ansehen(20, 30, -60, 12) : ansehen(0, 0, 0, 12);
      kwUserOpenGL_konfigurieren(1, breite / 5, hoehe / 5);
      // 60 notches in and 120 out, so the way back is twice as long as the way in. The result of
      // the click isn't compared; the point is that the call returns.
      for (int i = 0; i < 60 + 120; ++i) {
        mitte_zum_zentrum();
        zoom_berechnen(1.5, i < 60 ? 1 : -1);
        knotennummer_bestimmen(breite / 10, hoehe / 10);
      }
      Transformationsmatrix m;
      transformationsmatrix_berechnen(m);
      for (int k = 1; k <= knoten_anzahl(); ++k) EXPECT_FALSE(jenseits(m, ort(k))) << teil.name << " node " << k;
    }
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
      // Stays INFINITY when no node is left before the eye, which the isfinite below reports. The
      // eye looks along -z, so -z is the distance.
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
        // mitte is 0 for the bore, so there the comparison demands that the middle stays empty.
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
