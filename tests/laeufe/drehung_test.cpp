// The same model at many angles in space: nothing in nature knows where the global axes point. What leans on them, a frame, a
// material matrix or a support, shows here.
#include <gtest/gtest.h>

#include <array>
#include <cmath>
#include <functional>
#include <map>
#include <numbers>
#include <sstream>

#include "laeufe/lauf.h"
#include "model/fensterwarnungen.h"
#include "model/vektor.h"

using korvex::Vektor;

namespace {

// Builds input decks as text, runs them through Lauf and compares the results of turned models
// with a known answer. rechnen assembles a small strip in unturned coordinates, turns nodes and
// forces only while writing them, and returns displacements turned back plus stress invariants, so
// that runs at different angles can be compared directly. Ring supplies meshes for a glued joint
// that is turned by a large angle during the run itself. The last two tests compare a coupling and
// a glued rib under NONLINEAR STRAIN with what small motions would give.
constexpr double grad = std::numbers::pi / 180;

// Turns a vector about an axis of length 1.
struct Drehung {
  Vektor achse;
  double winkel;

  // Rodrigues' formula with the double cross product. With the axis z and 90°, x gives quer = y,
  // and the second product is -x, so x + y - x = y. Nothing normalises the axis here; another
  // length would distort the vector.
  Vektor operator()(const Vektor& v) const {
    const Vektor quer = korvex::kreuzprodukt(achse, v);
    return v + std::sin(winkel) * quer + (1 - std::cos(winkel)) * korvex::kreuzprodukt(achse, quer);
  }
  // The inverse is the same turn by the negative angle, so no matrix has to be kept.
  Vektor zurueck(const Vektor& v) const { return Drehung{achse, -winkel}(v); }
};

// Nine significant digits keep the rounding of turned coordinates far below the tolerances of the
// comparisons.
std::string text(const Vektor& v, const char* trenner = ", ") {
  std::ostringstream s;
  s.precision(9);
  s << v.x << trenner << v.y << trenner << v.z;
  return s.str();
}

// The angle of the turned x axis in the surface with the turned z axis as its normal, as layers count it.
double faserwinkel(const Drehung& r) {
  // The reference direction is the global x axis, or z where the normal is almost parallel to x
  // and the projection would vanish. The quarter turn about y needs this second case.
  const Vektor n = r({0, 0, 1}), x = std::abs(n.x) < 0.99999 ? Vektor{1, 0, 0} : Vektor{0, 0, 1};
  // e1 is not normalised: its length scales both arguments of atan2 alike and drops out.
  const Vektor e1 = x - korvex::punktprodukt(x, n) * n, faser = r({1, 0, 0});
  const double winkel =
      std::atan2(korvex::punktprodukt(korvex::kreuzprodukt(e1, faser), n), korvex::punktprodukt(e1, faser)) / grad;
  // A fibre has no front or back, so the angle is folded into -90 to 90 degrees. The quarter turn
  // about y puts the fibre on -z against a reference of z: 180 becomes 0.
  return winkel > 90 ? winkel - 180 : winkel < -90 ? winkel + 180 : winkel;
}

// A strip of three elements, 3 x 1 x 0.5, clamped at its beginning and pulled, bent and twisted at its end.
struct Form {
  const char *name, *typ;
  std::vector<Vektor> knoten;  // of an element, in units of its own lengths
  // Receives the rotation because axes written into a section must turn with the nodes.
  std::function<std::string(const Drehung&)> section;
};

// Corners come first, counter-clockwise, then the middles of the edges, beginning between the
// first two corners. The functions below pick by these index ranges. It must stay defined above
// formen, whose initialisation already reads it.
const std::vector<Vektor> flaeche = {{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}, {.5, 0, 0}, {1, .5, 0}, {.5, 1, 0}, {0, .5, 0}};
std::vector<Vektor> ecken(const std::vector<double>& hoehen) {
  std::vector<Vektor> liste;
  for (const double z : hoehen)
    for (int i = 0; i < 4; ++i) liste.push_back({flaeche[i].x, flaeche[i].y, z});
  return liste;
}
// The order is that of C3D20: lower and upper corners, lower and upper edge middles, and last the
// middles of the upright edges at half the height of 0.5.
std::vector<Vektor> zwanzig() {
  std::vector<Vektor> liste = ecken({0, .5});
  for (const double z : {0., .5})
    for (int i = 4; i < 8; ++i) liste.push_back({flaeche[i].x, flaeche[i].y, z});
  for (int i = 0; i < 4; ++i) liste.push_back({flaeche[i].x, flaeche[i].y, .25});
  return liste;
}

// Both are called M, so the same section text works with either. The ninth constant of the wood
// needs a second data line.
const std::string
    stahl = "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n",
    holz = "*MATERIAL, NAME=M\n*ELASTIC, TYPE=ENGINEERING CONSTANTS\n11000., 900., 500., 0.4, 0.4, 0.3, 700., 650.\n60.\n";

// Steel is isotropic, so the rotation can be ignored.
std::string gleich(const std::string& section, const Drehung&) { return stahl + section; }
auto immer(const char* section) { return std::bind_front(gleich, std::string(section)); }

// The two directions are perpendicular and of length 1. They put the grain about 37° from the
// strip's own x axis, so stretching and shear are coupled, and a grain left behind by the rotation
// would change the result.
std::string faserkoerper(const Drehung& r) {
  return holz + "*ORIENTATION, NAME=F\n" + text(r({0.8, 0.6, 0})) + ", " + text(r({-0.6, 0.8, 0})) +
         "\n*SOLID SECTION, ELSET=V, MATERIAL=M, ORIENTATION=F\n";
}
std::string faserblech(const Drehung& r) {
  return holz + "*ORIENTATION, NAME=F\n" + text(r({0.8, 0.6, 0})) + ", " + text(r({-0.6, 0.8, 0})) +
         "\n*SHELL SECTION, ELSET=V, MATERIAL=M, ORIENTATION=F\n0.5\n";
}
// The layers add up to 0.1 + 0.3 + 0.1 = 0.5, the thickness of the other shells. The wood takes
// its angle from faserwinkel since no orientation is given; for the steel core the angle doesn't
// matter.
std::string lagen(const Drehung& r) {
  std::ostringstream s;
  s.precision(9);
  s << holz << "*MATERIAL, NAME=S\n*ELASTIC\n210000., 0.3\n*SHELL SECTION, ELSET=V, COMPOSITE\n0.1, 3, M, " << faserwinkel(r)
    << "\n0.3, 3, S, 0.\n0.1, 3, M, " << faserwinkel(r) << "\n";
  return s.str();
}
// The mixed moment of area of 0.01 makes the section unsymmetric, so a wrongly turned section
// direction changes the bending.
std::string winkelprofil(const Drehung& r) {
  return stahl + "*BEAM SECTION, ELSET=V, MATERIAL=M, SECTION=GENERAL\n0.5, 0.02, 0.01, 0.04, 0.03\n" + text(r({0, 1, 0})) + "\n";
}

const Form formen[] = {
    {"hexahedra", "C3D8", ecken({0, .5}), immer("*SOLID SECTION, ELSET=V, MATERIAL=M\n")},
    {"hexahedra with one point", "C3D8R", ecken({0, .5}), immer("*SOLID SECTION, ELSET=V, MATERIAL=M\n")},
    {"quadratic hexahedra", "C3D20", zwanzig(), immer("*SOLID SECTION, ELSET=V, MATERIAL=M\n")},
    {"wood", "C3D8", ecken({0, .5}), faserkoerper},
    {"solids as shells", "C3D8", ecken({0, .5}), immer("*SOLID SECTION, ELSET=V, MATERIAL=M, INTERNAL SHELL\n")},
    {"shells", "S4", ecken({0}), immer("*SHELL SECTION, ELSET=V, MATERIAL=M\n0.5\n")},
    {"quadratic shells", "S8R", flaeche, immer("*SHELL SECTION, ELSET=V, MATERIAL=M\n0.5\n")},
    {"layers", "S4", ecken({0}), lagen},
    {"sheets of wood", "S4", ecken({0}), faserblech},
    {"beams", "B31", {{0, 0, 0}, {1, 0, 0}}, winkelprofil},
};

struct Ergebnis {
  std::vector<Vektor> wege;        // turned back
  std::vector<double> spannungen;  // what does not depend on axes: of each output point the trace and the square of the tensor
};

Ergebnis rechnen(const Form& form, const Drehung& r) {
  // The keys are unturned coordinates. These are halves and quarters plus whole numbers, exact in
  // binary, so nodes shared by neighbours match exactly; turned ones could differ in the last
  // digit.
  std::map<std::array<double, 3>, int> nummern;
  std::ostringstream knoten, elemente, lager, lasten;
  for (int e = 0; e < 3; ++e) {
    elemente << e + 1;
    for (std::size_t i = 0; i < form.knoten.size(); ++i) {
      const Vektor p = form.knoten[i] + Vektor{1. * e, 0, 0};
      // The size is read before the insertion, so new nodes are numbered 1, 2, 3 without gaps.
      const auto [k, neu] = nummern.try_emplace({p.x, p.y, p.z}, static_cast<int>(nummern.size()) + 1);
      // Only the element with twenty nodes gets as far as index 10 and is continued on a second
      // line.
      elemente << (i == 10 ? ",\n, " : ", ") << k->second;
      // A shared node gets its coordinates, support and load once, from the first element that has
      // it.
      if (!neu) continue;
      knoten << k->second << ", " << text(r(p)) << "\n";
      // Solids have three degrees of freedom at a node, shells and beams six. All of them are
      // held, so the clamp itself prefers no direction.
      if (p.x == 0) lager << k->second << ", 1, " << (form.typ[0] == 'C' ? 3 : 6) << "\n";
      // The force depends on the unturned place and is turned afterwards. At y = 1, z = 0.5 it is
      // (2, -0.3, 0.8) before the turn.
      const Vektor kraft = r({1 + p.y, 0.2 - p.z, 0.3 + 0.5 * p.y});
      const double komponenten[] = {kraft.x, kraft.y, kraft.z};
      for (int d = 0; d < 3 && p.x == 3; ++d) lasten << k->second << ", " << d + 1 << ", " << komponenten[d] << "\n";
    }
    elemente << "\n";
  }
  Lauf lauf;
  // EXPECT and not ASSERT, because the latter can't be used in a function that returns a value.
  EXPECT_EQ(lauf.rechnen("*NODE\n" + knoten.str() + "*ELEMENT, TYPE=" + form.typ + ", ELSET=V\n" + elemente.str() +
                         form.section(r) + "*STEP\n*STATIC\n*BOUNDARY\n" + lager.str() + "*CLOAD\n" + lasten.str() +
                         "*NODE FILE\nU\n*EL FILE, POSITION=NODES\nS\n*END STEP\n"),
            0)
      << lauf.protokoll;
  Ergebnis ergebnis;
  for (const Lauf::Zeile& z : lauf.zeilen(231)) ergebnis.wege.push_back(r.zurueck(korvex::vektor(z.werte.data())));
  for (const int flaeche : {0, 1})
    for (const Lauf::Zeile& z : lauf.zeilen(599, flaeche)) {
      const std::vector<double>& s = z.werte;
      // The sum of the normal stresses is the same in any axes.
      ergebnis.spannungen.push_back(s[0] + s[1] + s[2]);
      // The shear stresses count twice because each stands in the symmetric tensor two times: a
      // pure shear of 1 gives the root of 2.
      ergebnis.spannungen.push_back(
          std::sqrt(s[0] * s[0] + s[1] * s[1] + s[2] * s[2] + 2 * (s[3] * s[3] + s[4] * s[4] + s[5] * s[5])));
    }
  return ergebnis;
}

}  // namespace

TEST(Drehung, JedesModellRechnetInJederRichtungGleich) {
  const Drehung drehungen[] = {{{0, 0, 1}, 45 * grad},
                               {{0, 1, 0}, 90 * grad},  // the normal of a plate becomes the x axis
                               {{1, 0, 0}, 180 * grad},
                               {{2. / 3, -1. / 3, 2. / 3}, 37 * grad}};
  for (const Form& form : formen) {
    // An angle of 0 takes the same path through the code and serves as the reference.
    const Ergebnis gerade = rechnen(form, {{0, 0, 1}, 0});
    // The largest values set the scale of the tolerances, as values near zero allow no relative
    // comparison.
    double weg = 0, spannung = 0;
    for (const Vektor& u : gerade.wege) weg = std::max(weg, korvex::laenge(u));
    for (const double s : gerade.spannungen) spannung = std::max(spannung, std::abs(s));
    // Without this, empty results would pass, since the loops below would compare nothing.
    ASSERT_GT(weg * spannung, 0) << form.name;
    for (const Drehung& r : drehungen) {
      SCOPED_TRACE(testing::Message() << form.name << " " << &r - drehungen);
      const Ergebnis gedreht = rechnen(form, r);
      // The sizes must agree before the lists are read by a common index.
      ASSERT_EQ(gedreht.wege.size(), gerade.wege.size());
      ASSERT_EQ(gedreht.spannungen.size(), gerade.spannungen.size());
      for (std::size_t i = 0; i < gerade.wege.size(); ++i)
        EXPECT_LT(korvex::laenge(gedreht.wege[i] - gerade.wege[i]), 1e-5 * weg) << i;
      for (std::size_t i = 0; i < gerade.spannungen.size(); ++i)
        EXPECT_NEAR(gedreht.spannungen[i], gerade.spannungen[i], 1e-4 * spannung) << i;
    }
  }
}

namespace {

// A ring about the z axis, of solids or, where it has no thickness, of sheets.
struct Ring {
  int erster, teile;
  double innen, aussen, unten, oben;
  std::map<int, Vektor> knoten = {};
  std::string elemente = {};

  Ring(int erster, int teile, double innen, double aussen, double unten, double oben)
      : erster(erster), teile(teile), innen(innen), aussen(aussen), unten(unten), oben(oben) {
    // Equal radii mean a sheet; the same comparison decides type, section and thickness in netz.
    const bool blech = innen == aussen;
    // Each piece reserves four numbers, and the modulo closes the ring: with 12 pieces from 1001,
    // i = 12 leads back to 1001. A sheet uses only r = 0 and leaves gaps.
    const auto nummer = [&](int i, int r, int z) { return erster + 4 * (i % teile) + 2 * z + r; };
    std::ostringstream text;
    for (int i = 0; i < teile; ++i) {
      for (const int r : {0, 1})
        for (const int z : {0, 1})
          if (const double radius = r ? aussen : innen, w = 2 * std::numbers::pi * i / teile; !blech || !r)
            knoten[nummer(i, r, z)] = {radius * std::cos(w), radius * std::sin(w), z ? oben : unten};
      text << erster + i << ", " << nummer(i, 0, 0);
      if (blech)
        text << ", " << nummer(i + 1, 0, 0) << ", " << nummer(i + 1, 0, 1) << ", " << nummer(i, 0, 1) << "\n";
      else
        text << ", " << nummer(i, 1, 0) << ", " << nummer(i + 1, 1, 0) << ", " << nummer(i + 1, 0, 0) << ", " << nummer(i, 0, 1)
             << ", " << nummer(i, 1, 1) << ", " << nummer(i + 1, 1, 1) << ", " << nummer(i + 1, 0, 1) << "\n";
    }
    elemente = text.str();
  }
  // Nodes and elements share the set name. The caller must define material M.
  std::string netz(const std::string& name) const {
    std::string deck = "*NODE\n", nummern;
    for (const auto& [k, x] : knoten) deck += std::to_string(k) + ", " + text(x) + "\n", nummern += std::to_string(k) + "\n";
    return deck + "*NSET, NSET=" + name + "\n" + nummern + "*ELEMENT, TYPE=" + (innen == aussen ? "S4" : "C3D8R") +
           ", ELSET=" + name + "\n" + elemente + (innen == aussen ? "*SHELL SECTION, ELSET=" : "*SOLID SECTION, ELSET=") + name +
           ", MATERIAL=M\n" + (innen == aussen ? "2.\n" : "");
  }
};

}  // namespace

// Around a bore the levers of glued nodes point everywhere. A joint that turns as a whole stresses nothing, whoever of it is led.
TEST(Drehung, EineNahtUmEineBohrungDrehtSichMit) {
  constexpr double winkel = 40 * grad;
  const Drehung r{{1, 0, 0}, winkel};
  // The numbers of hub and inner part don't overlap. The solids meet at radius 10; the pipe, at
  // radius 9 and 2 thick, reaches the same bore. Different numbers of pieces keep the meshes from
  // matching.
  const Ring nabe(1001, 12, 10, 16, 0, 8), bolzen(2001, 8, 5, 10, -6, 14), elf(2001, 11, 5, 10, -6, 14),
      rohr(2001, 10, 9, 9, -6, 14);
  struct {
    const char* name;
    const Ring* innen;
    const Ring* gefuehrt;
    double hoehe;  // up to there a rigid arm leads its nodes
  } const faelle[] = {{"bolt", &bolzen, &bolzen, -6},
                      {"pipe", &rohr, &rohr, -6},
                      {"bolt, its hub is led", &bolzen, &nabe, 0},
                      {"bolt, all nodes of its hub are led, a little finer ones", &elf, &nabe, 8}};
  for (const auto& f : faelle) {
    SCOPED_TRACE(f.name);
    std::string gefuehrte;
    // The height picks whole end faces: -6 takes the lower end of the inner part, 0 that of the
    // hub, and 8 both ends of the hub.
    for (const auto& [k, x] : f.gefuehrt->knoten)
      if (x.z <= f.hoehe) gefuehrte += std::to_string(k) + "\n";
    Lauf lauf;
    // Node 900 lies on the axis of the turn, so it only rotates. Four increments of 0.25 reach the
    // full angle, and FREQUENCY=4 writes just the last state.
    ASSERT_EQ(lauf.rechnen(stahl + nabe.netz("NABE") + f.innen->netz("INNEN") + "*NODE\n900, 0, 0, 0\n" +
                           "*CONTACT, NAME=K, FIXED\nINNEN, NABE\n*SURFACE, NAME=S, TYPE=NODE\n" + gefuehrte +
                           "*COUPLING, CONSTRAINT NAME=C, REF NODE=900, SURFACE=S\n*KINEMATIC\n1, 6\n" +
                           "*AMPLITUDE, NAME=A\n0., 0., 1., 1.\n*PARAMETER, NONLINEAR STRAIN, ITERATION=30\n*STEP\n" +
                           "*STATIC\n0.25, 1.\n*BOUNDARY\n900, 1, 3\n900, 5, 6\n*BOUNDARY, AMPLITUDE=A\n900, 4, 4, " +
                           std::to_string(winkel) + "\n*NODE FILE, FREQUENCY=4\nU\n*EL FILE, FREQUENCY=4\nS\n*END STEP\n"),
              0)
        << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl("WARNING"), 0) << lauf.protokoll;
    const auto wege = lauf.werte(231);
    for (const Ring* teil : {&nabe, f.innen})
      for (const auto& [k, x] : teil->knoten)
        EXPECT_LT(korvex::laenge(korvex::vektor(wege.at(k).data()) - (r(x) - x)), 1e-4) << k;
    for (const auto& [element, spannungen] : lauf.werte(599))
      for (std::size_t i = 0; i < 6; ++i) EXPECT_NEAR(spannungen.at(i), 0, 1) << element;
  }
}

// The mean of an edge is held by small ways: the edge turns by more than its reference node.
TEST(Drehung, WasSichNichtMitdrehtWirdGemeldet) {
  Lauf lauf;
  // The run has to succeed in spite of the warning. By the linear mean a straight edge would need
  // sin φ = 0.7, thus φ = 0.775 instead of 0.7.
  ASSERT_EQ(
      lauf.rechnen(stahl + "*NODE\n1, 0, 0, 0\n2, 10, 0, 0\n3, 0, 5, 0\n4, 10, 5, 0\n5, 0, 10, 0\n6, 10, 10, 0\n900, 0, 5, 0\n" +
                   "*ELEMENT, TYPE=S4, ELSET=E\n1, 1, 2, 4, 3\n2, 3, 4, 6, 5\n*SHELL SECTION, ELSET=E, MATERIAL=M\n1.\n" +
                   "*SURFACE, NAME=S, TYPE=NODE\n1, 1.\n3, 1.\n5, 1.\n*COUPLING, CONSTRAINT NAME=C, REF NODE=900, SURFACE=S\n" +
                   "*DISTRIBUTING\n1, 6\n*AMPLITUDE, NAME=A\n0., 0., 1., 1.\n*PARAMETER, NONLINEAR STRAIN, ITERATION=30\n" +
                   "*STEP\n*STATIC\n0.25, 1.\n*BOUNDARY\n900, 1, 5\n*BOUNDARY, AMPLITUDE=A\n900, 6, 6, 0.7\n" +
                   "*NODE FILE\nU\n*END STEP\n"),
      0)
      << lauf.protokoll;
  // One message for the whole run, not one for each increment.
  EXPECT_EQ(lauf.anzahl(std::string(korvex::naht_neigt_sich_nicht)), 1) << lauf.protokoll;
}

// A rib glued on a plate by its edge, of few elements: under a small load it bends with NONLINEAR STRAIN as without it.
TEST(Drehung, EineGeklebteRippeBiegtSichAuchWeitWieLinear) {
  double weg[2];
  for (const bool weit : {false, true}) {
    std::ostringstream platte, nummern, elemente, rippe, lager, last;
    for (int i = 0; i <= 6; ++i)
      for (int j = 0; j <= 4; ++j) {
        // Node 10 i + j + 1 stands at x = 15 i, y = 10 j.
        platte << 10 * i + j + 1 << ", " << 15 * i << ", " << 10 * j << ", 0\n";
        nummern << 10 * i + j + 1 << "\n";
        // An element needs a row before it in both directions. For i = j = 1 it is number 11 with
        // the nodes 1, 11, 12, 2.
        if (i && j)
          elemente << 10 * i + j << ", " << 10 * i - 10 + j << ", " << 10 * i + j << ", " << 10 * i + j + 1 << ", "
                   << 10 * i - 9 + j << "\n";
        if (i == 0) lager << j + 1 << ", 1, 6\n";
        if (i == 6) last << 61 + j << ", 3, -0.01\n";
      }
    // The rib's nodes stand 22.5 apart and the plate's 15, so those at 22.5 and 67.5 are glued
    // between two plate nodes.
    for (int i = 0; i <= 4; ++i)
      rippe << 101 + i << ", " << 22.5 * i << ", 20, 0\n" << 201 + i << ", " << 22.5 * i << ", 20, 20\n";
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(stahl + "*NODE\n" + platte.str() + "*NODE\n" + rippe.str() + "*ELEMENT, TYPE=S4, ELSET=P\n" +
                           elemente.str() + "*ELEMENT, TYPE=S4, ELSET=R\n101, 101, 102, 202, 201\n102, 102, 103, 203, 202\n" +
                           "103, 103, 104, 204, 203\n104, 104, 105, 205, 204\n*SHELL SECTION, ELSET=P, MATERIAL=M\n3.\n" +
                           "*SHELL SECTION, ELSET=R, MATERIAL=M\n1.5\n*NSET, NSET=FUSS\n101, 102, 103, 104, 105\n" +
                           "*NSET, NSET=PLATTE\n" + nummern.str() + "*CONTACT, NAME=K, FIXED\nFUSS, PLATTE\n" +
                           (weit ? "*PARAMETER, NONLINEAR STRAIN, ITERATION=30\n" : "") + "*STEP\n*STATIC\n*BOUNDARY\n" +
                           lager.str() + "*CLOAD\n" + last.str() + "*NODE FILE\nU\n*END STEP\n"),
              0)
        << lauf.protokoll;
    // Node 63 is the middle of the loaded edge, where the rib ends; the third component is along
    // the load.
    weg[weit] = lauf.werte(231).at(63)[2];
  }
  EXPECT_NEAR(weg[true] / weg[false], 1, 0.005);
}
