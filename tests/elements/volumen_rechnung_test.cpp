// Solids in small computations: what a user could check by hand.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <numeric>

#include "elements/formfunktionen.h"
#include "elements/materialwerte.h"
#include "elements/volumen.h"
#include "rechnung.h"

namespace korvex {
namespace {

using Orte = std::vector<std::array<double, 3>>;
using Netz = std::vector<std::vector<int>>;  // corners of each element, from 0

// A unit cube around seven distorted hexahedra: one inside, six between its faces and the skin.
const Orte hexaederorte = {{0, 0, 0},          {1, 0, 0},          {1, 1, 0},          {0, 1, 0},
                           {0, 0, 1},          {1, 0, 1},          {1, 1, 1},          {0, 1, 1},
                           {.249, .342, .192}, {.826, .288, .288}, {.85, .649, .263},  {.273, .75, .23},
                           {.32, .186, .643},  {.677, .305, .683}, {.788, .693, .644}, {.165, .745, .702}};
// Corners 0 to 7 are the cube's and 8 to 15 belong to the inner element. The other six each join
// one face of the cube to the matching inner face, so only the eight inner corners are free to
// move.
const Netz hexaeder = {{8, 9, 10, 11, 12, 13, 14, 15}, {0, 1, 2, 3, 8, 9, 10, 11},  {12, 13, 14, 15, 4, 5, 6, 7},
                       {0, 1, 9, 8, 4, 5, 13, 12},     {1, 2, 10, 9, 5, 6, 14, 13}, {2, 3, 11, 10, 6, 7, 15, 14},
                       {3, 0, 8, 11, 7, 4, 12, 15}};

// Four triangles around a point, two layers high; the point between the layers is free.
const Orte keilorte = {{0, 0, 0},  {1, 0, 0},       {1, 1, 0}, {0, 1, 0}, {.4, .6, 0}, {0, 0, .5}, {1, 0, .4}, {1, 1, .6},
                       {0, 1, .3}, {.55, .35, .45}, {0, 0, 1}, {1, 0, 1}, {1, 1, 1},   {0, 1, 1},  {.3, .4, 1}};
// Each layer of points holds four corners and a centre, so the upper triangle of a wedge is the
// lower one plus 5. The last wedge, with schicht 1 and i 3, becomes {8, 5, 9, 13, 10, 14}: j wraps
// round to 0 and closes the ring.
Netz keile() {
  Netz netz;
  for (int schicht = 0; schicht < 2; ++schicht)
    for (int i = 0; i < 4; ++i) {
      const int u = 5 * schicht, o = u + 5, j = (i + 1) % 4;
      netz.push_back({u + i, u + j, u + 4, o + i, o + j, o + 4});
    }
  return netz;
}

// Twelve tetrahedra between the cube's faces and a point inside.
const Orte tetraederorte = {{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0},     {0, 0, 1},
                            {1, 0, 1}, {1, 1, 1}, {0, 1, 1}, {.4, .55, .35}};
// Every face is listed so that its normal points into the cube, towards point 8. Split along the
// diagonal from f[0] to f[2], it gives two tetrahedra of positive volume; a face listed the other
// way round would turn both inside out.
Netz tetraeder() {
  Netz netz;
  for (const auto& f : Netz{{0, 1, 2, 3}, {4, 7, 6, 5}, {0, 4, 5, 1}, {1, 5, 6, 2}, {2, 6, 7, 3}, {3, 7, 4, 0}}) {
    netz.push_back({f[0], f[1], f[2], 8});
    netz.push_back({f[0], f[2], f[3], 8});
  }
  return netz;
}

// Writes the mesh; quadratic types get nodes in the middle of their edges.
void netz_schreiben(int typ, int knotenzahl, int property, const Orte& orte, const Netz& netz) {
  for (const auto& p : orte) knoten(p[0], p[1], p[2]);
  // Keyed by the two corners in ascending order, so that neighbouring elements find the same node
  // on a shared edge. With a node of its own in each element the mesh would come apart there.
  // Nodes count from 1, so the 0 of a new entry means that none exists yet.
  std::map<std::pair<int, int>, int> kantenmitten;
  const int haupttyp = typ == 212 ? 112 : typ;
  for (const auto& ecken : netz) {
    std::vector<int> liste;
    for (const int ecke : ecken) liste.push_back(ecke + 1);
    for (int k = static_cast<int>(ecken.size()); k < knotenzahl; ++k) {
      double m[3], a[3], b[3];
      knotenstuetzstellen_bestimmen(3, haupttyp, k, &m[0], &m[1], &m[2]);
      for (int i = 0; i < static_cast<int>(ecken.size()); ++i)
        for (int j = 0; j < i; ++j) {
          knotenstuetzstellen_bestimmen(3, haupttyp, i, &a[0], &a[1], &a[2]);
          knotenstuetzstellen_bestimmen(3, haupttyp, j, &b[0], &b[1], &b[2]);
          // An edge is recognised by its local coordinates: node k belongs to the two corners that
          // have it exactly in their middle. The comparison is exact and needs coordinates that a
          // double holds without rounding.
          if (a[0] + b[0] != 2 * m[0] || a[1] + b[1] != 2 * m[1] || a[2] + b[2] != 2 * m[2]) continue;
          const auto& [p, q] = std::minmax(ecken[i], ecken[j]);
          int& mitte = kantenmitten[{p, q}];
          if (!mitte) mitte = knoten((orte[p][0] + orte[q][0]) / 2, (orte[p][1] + orte[q][1]) / 2, (orte[p][2] + orte[q][2]) / 2);
          liste.push_back(mitte);
        }
    }
    // Fails if a middle node matched no pair of corners or more than one. A fatal assertion leaves
    // only this function, which therefore has to return void; the caller goes on.
    ASSERT_EQ(static_cast<int>(liste.size()), knotenzahl);
    element(typ, property, liste);
  }
}

// With nu = 0 nothing contracts sideways and G is E / 2, which is what the beam formulas below
// count on.
int stahl(double nu = 0.3, double alpha = 0) {
  return material({{MATERIAL_ELASTIZITAET, {ISOTROP, 210000, static_cast<float>(nu), -275}},
                   {MATERIAL_AUSDEHNUNG, {1, static_cast<float>(alpha), -275}}});
}

// A linear displacement on the skin: the nodes inside must follow it, and the stress is the same everywhere.
TEST(Volumenrechnung, Patchtest) {
  // The points are referred to in the tables above, while the mesh is held by value because
  // keile() and tetraeder() build theirs on each call.
  struct {
    int typ, knoten;
    const Orte& orte;
    Netz netz;
  } const faelle[] = {{106, 4, tetraederorte, tetraeder()}, {107, 10, tetraederorte, tetraeder()},
                      {109, 6, keilorte, keile()},          {110, 15, keilorte, keile()},
                      {112, 8, hexaederorte, hexaeder},     {113, 20, hexaederorte, hexaeder},
                      {212, 8, hexaederorte, hexaeder}};
  // H[d][j] is the derivative of displacement d along axis j. It is not symmetric on purpose of
  // the check: the part that is a pure turn must leave no stress, and only sums such as H[0][1] +
  // H[1][0] = 6e-4 count as shear.
  constexpr double H[3][3] = {{1e-3, 4e-4, -2e-4}, {2e-4, -5e-4, 3e-4}, {6e-4, -1e-4, 8e-4}};
  for (const auto& fall : faelle) {
    SCOPED_TRACE(fall.typ);
    modell_beginnen();
    netz_schreiben(fall.typ, fall.knoten, section(PROPERTY_SOLID, stahl()), fall.orte, fall.netz);
    knotenwerte_anlegen(3);
    Rechnung r(3);
    // The target uses the coordinates as stored, which are floats, so their rounding does not
    // count as an error of the solution.
    const auto soll = [&](int k, int d) {
      const float* x = knotenkoordinaten(k);
      return H[d][0] * x[0] + H[d][1] * x[1] + H[d][2] * x[2];
    };
    for (int k = 1; k <= knoten_anzahl(); ++k) {
      const float* x = knotenkoordinaten(k);
      // Exact comparison works because the middle of an edge within a face keeps the 0 or 1 of its
      // ends, while an edge that leads to an inner point has its middle strictly inside.
      const bool haut = std::any_of(x, x + 3, [](float w) { return w == 0 || w == 1; });
      for (int d = 0; haut && d < 3; ++d) r.vorgeben(k, d, soll(k, d));
    }
    // At least one value must be free, or the comparison below would only read back what was
    // prescribed.
    ASSERT_LT(r.vorgegeben.size(), 3u * knoten_anzahl());
    r.iterieren(2);
    for (int k = 1; k <= knoten_anzahl(); ++k)
      for (int d = 0; d < 3; ++d) EXPECT_NEAR(knotenberechnungsgroessen(k)[d], soll(k, d), 1e-9) << k;

    // Hooke's law with nu = 0.3: G = E / (2 * 1.3) and f = E / (1.3 * 0.4). The trace is 1.3e-3,
    // so the first stress is 403846 * (0.4 * 1e-3 + 0.3 * 1.3e-3), about 319. The order is xx, yy,
    // zz, xy, xz, yz.
    const double G = 210000 / 2.6, f = 210000 / (1.3 * 0.4), spur = H[0][0] + H[1][1] + H[2][2];
    const double sigma[] = {f * (0.4 * H[0][0] + 0.3 * spur), f * (0.4 * H[1][1] + 0.3 * spur), f * (0.4 * H[2][2] + 0.3 * spur),
                            G * (H[0][1] + H[1][0]),          G * (H[0][2] + H[2][0]),          G * (H[1][2] + H[2][1])};
    for (const auto& [art, nummer] : {std::pair{1, 1}, {2, fall.knoten}, {3, elementgestalt(fall.typ).punkte}}) {
      // Six stresses come first, then the six strains in the same order.
      float werte[12];
      solid_elementergebnisse(art, nummer, 1, werte);
      for (int i = 0; i < 6; ++i) EXPECT_NEAR(werte[i], sigma[i], 0.01) << art << " " << i;
    }
  }
}

// A row of hexahedra along x, one element in height and width.
void balken_schreiben(int typ, int property, int elemente, double laenge, double breite, double hoehe) {
  // Each station along x has four nodes, so element i takes nodes 4i + 1 to 4i + 8. Ten elements
  // give 44 nodes, the free end being 41 to 44. The node values are set up here as well, after the
  // last node.
  for (int i = 0; i <= elemente; ++i)
    for (const auto& [y, z] : {std::pair{0., 0.}, {breite, 0.}, {breite, hoehe}, {0., hoehe}})
      knoten(laenge * i / elemente, y, z);
  for (int i = 0; i < elemente; ++i) {
    std::vector<int> liste;
    for (int k = 1; k <= 8; ++k) liste.push_back(4 * i + k);
    element(typ, property, liste);
  }
  knotenwerte_anlegen(3);
}

// Holds all three directions of each node at x. The nodes must have been written with exactly this
// x, as the comparison has no tolerance.
void einspannen(Rechnung& r, double x) {
  for (int k = 1; k <= knoten_anzahl(); ++k)
    for (int d = 0; d < 3; ++d)
      if (knotenkoordinaten(k)[0] == static_cast<float>(x)) r.vorgeben(k, d, 0);
}

// One integration point with stabilisation bends and twists like a beam, and further iterations change nothing. A single
// element across the beam cannot warp: it twists with its polar moment.
TEST(Volumenrechnung, KragarmMitEinemPunkt) {
  // For a square of side 1. The four forces of 25 make 100: bending gives 1.905 and shear 0.011 at
  // the tip.
  constexpr double E = 210000, G = E / 2, I = 1. / 12, J = 1. / 6, L = 10;
  for (const bool drehen : {false, true})
    for (const int iterationen : {1, 5}) {
      modell_beginnen();
      balken_schreiben(212, section(PROPERTY_SOLID, stahl(0)), 10, L, 1, 1);
      Rechnung r(3);
      einspannen(r, 0);
      // When twisting, the forces along z and those along y each contribute a moment of 50 about
      // the axis. The angle is 100 * 10 / (G / 6) = 0.057, and node 43, half a side from the axis,
      // rises by half of that.
      for (int k = 41; k <= 44; ++k) r.last(k, 2, drehen && (k == 41 || k == 44) ? -25 : 25);
      for (int k = 41; k <= 44; ++k) r.last(k, 1, !drehen ? 0 : k < 43 ? 25 : -25);
      r.iterieren(iterationen);
      const double biegung = 100 * L * L * L / (3 * E * I) + 100 * L / (5. / 6 * G), drillung = 100 * L / (G * J) / 2;
      EXPECT_NEAR(knotenberechnungsgroessen(43)[2] / (drehen ? drillung : biegung), 1, 0.02) << drehen << iterationen;
    }
}

// A bar 100 long and 10 wide from bricks of one point, upright or sheared, its long axis along x, y or z.
struct Ziegelstab {
  double hoehe;
  bool schief;
  int achse;

  // Maps 0, 1, 2 for length, width and height to x, y, z. Shifting in a circle keeps the axes
  // right-handed; swapping two of them would turn the elements inside out.
  int richtung(int i) const { return (i + achse) % 3; }
  void schreiben(int property) const {
    for (int i = 0; i <= elemente; ++i)
      for (const auto& [b, h] : {std::pair{0., 0.}, {10., 0.}, {10., hoehe}, {0., hoehe}}) {
        double x[3];
        // Only the stations between the ends are sheared, since i % elemente is 0 at both ends. At
        // a height of 10 the middle station runs from 45 at the bottom to 55 on top.
        x[richtung(0)] = 100. * i / elemente + (schief && i % elemente ? h - hoehe / 2 : 0);
        x[richtung(1)] = b;
        x[richtung(2)] = h;
        knoten(x[0], x[1], x[2]);
      }
    for (int i = 0; i < elemente; ++i) {
      std::vector<int> liste(8);
      std::iota(liste.begin(), liste.end(), 4 * i + 1);
      element(212, property, liste);
    }
    knotenwerte_anlegen(3);
  }
  float weg(int knoten, int i) const { return knotenberechnungsgroessen(knoten)[richtung(i)]; }
  // Mean stress at a node on top in the middle: along, across the width, across the height
  std::array<double, 3> spannung() const {
    std::array<double, 3> s{};
    // Both pairs name node 24: it is the eighth node of element 5, which starts at 17, and the
    // fourth of element 6, which starts at 21.
    for (const auto& [e, stelle] : {std::pair{elemente / 2, 8}, {elemente / 2 + 1, 4}}) {
      float werte[12];
      solid_elementergebnisse(2, stelle, e, werte);
      for (int i = 0; i < 3; ++i) s[i] += werte[richtung(i)] / 2;
    }
    return s;
  }
  static constexpr int elemente = 10, ende = 4 * elemente;
};

// Small strains, finite ones, and a yield stress that is not reached: each goes its own way through the code.
struct Rechenweg {
  const char* name;
  int geometrie;
  // Left empty, the material gets no plasticity row at all. The yield stress of 1e5 in the others
  // is far beyond the bending stress, which stays near 0.006.
  std::vector<float> fliesskurve;
};
const Rechenweg rechenwege[] = {{"small", 0, {}},
                                {"finite", 1, {}},
                                {"may yield", 0, {ISOTROPE_VERFESTIGUNG, 1e5, 0, -275}},
                                {"finite, may yield", 1, {KINEMATISCHE_VERFESTIGUNG, 1e5, 0, -275, 2e5, 1, -275}}};

int ziegelstahl(const Rechenweg& weg) {
  std::map<int, std::vector<float>> werte = {{MATERIAL_ELASTIZITAET, {ISOTROP, 210000, 0.3f, -275}},
                                             {MATERIAL_AUSDEHNUNG, {1, 1.2e-5f, -275}}};
  if (!weg.fliesskurve.empty()) werte[MATERIAL_PLASTIZITAET] = weg.fliesskurve;
  return section(PROPERTY_SOLID, material(werte));
}

TEST(Volumenrechnung, ZiegelBiegenSichWieEinBalken) {
  // The second moment of area is 10 * 10^3 / 12. Bending gives 1.905e-5 and shear 1.5e-7, the
  // latter with the factor 5/6 of a rectangle.
  constexpr double F = 0.01, biegung = F * 1e6 / (3 * 210000 * 1e4 / 12) + F * 100 / (5. / 6 * 210000 / 2.6 * 100);
  double anteil[2] = {};  // of a beam's deflection: one figure for all ways and axes
  for (const Rechenweg& weg : rechenwege)
    for (const bool schief : {false, true})
      for (int achse = 0; achse < 3; ++achse) {
        SCOPED_TRACE(testing::Message() << weg.name << (schief ? " sheared " : " upright ") << "xyz"[achse]);
        modell_beginnen();
        const Ziegelstab stab{10, schief, achse};
        stab.schreiben(ziegelstahl(weg));
        parameter_schreiben(106, weg.geometrie);
        plastizitaet_definieren();
        Rechnung r(3);
        for (int k = 1; k <= 4; ++k)
          for (int d = 0; d < 3; ++d) r.vorgeben(k, d, 0);
        for (int k = stab.ende + 1; k <= stab.ende + 4; ++k) r.last(k, stab.richtung(2), F / 4);
        r.iterieren(3);
        const double w = stab.weg(stab.ende + 1, 2) / biegung;
        // The first run of each shape sets the figure, with 0 meaning not yet set; the later ways
        // and axes must agree with it to 0.001.
        if (anteil[schief] == 0) anteil[schief] = w;
        EXPECT_GT(w, 0.93);
        EXPECT_LT(w, 1);
        EXPECT_NEAR(w, anteil[schief], 0.001);
        // In a sheared bar the node that spannung() reads lies at 55, not at 50, so the lever arm
        // below would not fit.
        if (schief) continue;
        const auto [laengs, quer, hoch] = stab.spannung();
        // The moment in the middle is 0.01 * 50 = 0.5 and W is 166.7, so the stress is 0.003. The
        // force points upwards, which presses the top: hence the minus sign.
        constexpr double W = 1000. / 6, soll = -F * 50 / W;
        EXPECT_NEAR(laengs, soll, 0.001 * std::abs(soll));
        EXPECT_NEAR(quer, 0, 0.001 * std::abs(soll));
        EXPECT_NEAR(hoch, 0, 0.001 * std::abs(soll));
      }
}

// One side warm, the other cold: a free strip becomes an arc, and nothing presses.
TEST(Volumenrechnung, ZiegelWoelbenSichInDerWaerme) {
  // Across the height of 1 the temperature differs by 1, which gives a curvature of 1.2e-5; times
  // 100^2 / 2 the end moves by 0.06.
  constexpr double grad = 0.5, pfeil = 1.2e-5 * 2 * grad * 100 * 100 / 2;
  for (const Rechenweg& weg : rechenwege)
    for (int achse = 0; achse < 3; ++achse) {
      SCOPED_TRACE(testing::Message() << weg.name << "xyz"[achse]);
      modell_beginnen();
      const Ziegelstab stab{1, false, achse};
      stab.schreiben(ziegelstahl(weg));
      parameter_schreiben(106, weg.geometrie);
      plastizitaet_definieren();
      temperaturen_setzen(0);
      // The first two nodes of each station are at the bottom and cold, the other two on top and
      // warm, so the strip bends downwards.
      for (int k = 1; k <= knoten_anzahl(); ++k) *knotentemperatur(k) = static_cast<float>((k - 1) % 4 < 2 ? -grad : grad);
      Rechnung r(3);
      // Six values stop the three shifts and three turns and nothing else. One more could hold
      // back the expansion and cause stress; one fewer would leave the strip loose.
      for (const auto& [k, i] : {std::pair{1, 0}, {1, 1}, {1, 2}, {2, 0}, {2, 2}, {4, 0}}) r.vorgeben(k, stab.richtung(i), 0);
      r.iterieren(5);
      EXPECT_NEAR(stab.weg(stab.ende + 1, 2), -pfeil, 0.001 * pfeil);
      // Measured against 1.26, the stress if the expansion at 0.5 degrees were blocked along one
      // axis.
      for (const double s : stab.spannung()) EXPECT_NEAR(s, 0, 0.002 * 210000 * 1.2e-5 * grad);
    }
}

TEST(Volumenrechnung, EingespannterStabWirdWarm) {
  modell_beginnen();
  balken_schreiben(112, section(PROPERTY_SOLID, stahl(0.3, 1e-5)), 3, 3, 1, 1);
  temperaturen_setzen(100);
  Rechnung r(3);
  // Both ends are held along x only, so the stress is -210000 * 1e-5 * 100 = -210 while the sides
  // stay free. They widen by 1e-3 from the heat and by another 0.3e-3 from the pressure along the
  // bar, hence 1.3e-3 below.
  for (const int k : {1, 2, 3, 4, 13, 14, 15, 16}) r.vorgeben(k, 0, 0);
  r.vorgeben(1, 1, 0), r.vorgeben(1, 2, 0), r.vorgeben(2, 2, 0);
  r.iterieren(2);
  float werte[12];
  solid_elementergebnisse(1, 1, 2, werte);
  EXPECT_NEAR(werte[0], -210, 0.01);
  EXPECT_NEAR(werte[1], 0, 0.01);
  EXPECT_NEAR(werte[7], 1.3e-3, 1e-6);
}

// A strip held at both ends carries more and more like a rope.
TEST(Volumenrechnung, EingespannterStreifenVersteift) {
  // Four times the load gives only 1.93 times the deflection, where a linear calculation would
  // give four times.
  for (const auto& [q, durchbiegung] : {std::pair{50., 4.357}, {200., 8.391}}) {
    modell_beginnen();
    balken_schreiben(112, section(PROPERTY_SOLID, stahl(0)), 16, 100, 5, 1);
    parameter_schreiben(106, 1);
    Rechnung r(3);
    einspannen(r, 0);
    einspannen(r, 100);
    for (int schritt = 1; schritt <= 10; ++schritt) {
      // An element is 100 / 16 long and its load falls on the four nodes of a station, which makes
      // 100 / 64 each, brought on in tenths. The shares of the two ends would go straight into the
      // clamps and are left out.
      for (int k = 5; k <= 64; ++k) r.last(k, 2, q * 100 / 64 / 10);
      r.iterieren(8);
    }
    EXPECT_NEAR(knotenberechnungsgroessen(33)[2], durchbiegung, 0.002);
  }
}

}  // namespace
}  // namespace korvex
