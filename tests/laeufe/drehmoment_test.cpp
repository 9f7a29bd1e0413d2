// Torques that go into a seat or a bore arrive there, however the part lies and its mesh is written.
#include <gtest/gtest.h>

#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <functional>
#include <numbers>
#include <sstream>
#include <string>
#include <vector>

#include "laeufe/lauf.h"
#include "laeufe/quader.h"
#include "model/fensterwarnungen.h"
#include "model/vektor.h"

using namespace korvex;

namespace {

// The shear modulus follows from the elastic constants in the deck, 210000 / (2 * (1 + 0.3)),
// about 80769. Whoever changes the material in abschnitt has to change it here too.
constexpr double pi = std::numbers::pi, schub = 210000 / 2.6;

// As a mesher writes a place.
Vektor mit_stellen(const Vektor& p, int stellen) {
  // The digits are significant ones, not decimals. With 4 of them 8.66025 becomes 8.66, but
  // 6.123e-16 stays as small as it is and doesn't turn into 0.
  const auto runden = [=](double v) {
    char text[64];
    std::snprintf(text, sizeof text, "%.*g", stellen, v);
    return std::atof(text);
  };
  return {runden(p.x), runden(p.y), runden(p.z)};
}

std::array<double, 3> feld(const Vektor& p) { return {p.x, p.y, p.z}; }

std::string abschnitt(const Quader& q) {
  return "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n" + q.netz("E") + "*SOLID SECTION, ELSET=E, MATERIAL=M\n";
}

// What a support or a load says of each node.
std::string zeilen(const Quader& q, const std::string& dahinter, const std::function<bool(const Stelle&)>& gehoert_dazu) {
  // Just a space goes between the node and what follows it, so the comma has to come from q.knoten
  // already. If no node belongs, the text is empty.
  std::istringstream knoten(q.knoten(gehoert_dazu));
  std::string text;
  for (std::string zeile; std::getline(knoten, zeile);) text += zeile + " " + dahinter + "\n";
  return text;
}

// About the z axis, of all reactions.
double lagermoment(const Lauf& lauf, const Quader& q) {
  double moment = 0;
  const auto kraefte = lauf.werte(EB_REAKTIONSKRAFT);
  // The indices count half elements, so an axis with n elements runs from 0 to 2n. In a ring the
  // last j would be the first one again, and its reactions would count twice. Places without a
  // reaction are passed over.
  for (int k = 0; k <= 2 * q.teile[2]; ++k)
    for (int j = 0; j < 2 * q.teile[1] + !q.ring; ++j)
      for (int i = 0; i <= 2 * q.teile[0]; ++i)
        if (const auto r = kraefte.find(q.nummer({i, j, k})); r != kraefte.end()) {
          // The lever arm is that of the undeformed part, so q.form must still be the one the deck
          // was written with.
          const auto p = q.form({i, j, k});
          moment += p[0] * r->second[1] - p[1] * r->second[0];
        }
  return moment;
}

}  // namespace

// One end is clamped, the other one is a rigid piece that stands in a bearing. It turns with the torque, and nothing holds it.
TEST(Drehmoment, KommtDurchEinLagerAmStarrenEnde) {
  constexpr double innen = 6, aussen = 10, laenge = 20, drehmoment = 1e5;
  // Twist of a round tube, T * L / (G * J) with J = pi / 2 * (10^4 - 6^4). That makes about 0.0018
  // rad.
  constexpr double drehung =
      drehmoment * laenge / (schub * pi / 2 * (aussen * aussen * aussen * aussen - innen * innen * innen * innen));
  // The rows below fill these fields by position, so a new field belongs at the end, with a
  // default.
  struct Welle {
    const char* name;
    bool hohl;
    int stellen;
    double winkel = 0, neigung = 0;  // about its own axis, and about x
    bool zwei_lager = false, weit = false;
    Vektor mitte = {0, 0, laenge};  // where it is driven
    // A factor on the torque. Above 1 it also changes what is expected: the warning has to come,
    // and the torque and the twist are no longer compared.
    double kraeftig = 1;
  };
  for (const Welle& w : std::vector<Welle>{{"hollow", true, 9},
                                           {"hollow, turned", true, 9, 0.1745},
                                           {"hollow, askew in its bearing", true, 9, 0, 0.1745},
                                           {"hollow, with 6.1e-16 for 0", true, 16},
                                           {"hollow, four digits", true, 4, 0.3},
                                           {"hollow, driven beside its axis", true, 9, 0, 0, false, false, {5, 3, 30}},
                                           {"solid", false, 16},
                                           {"solid, in two bearings", false, 16, 0, 0, true},
                                           {"hollow, large displacements", true, 9, 0, 0, false, true},
                                           {"hollow and askew, large displacements", true, 9, 0, 0.1745, false, true},
                                           {"the same, driven beside its axis", true, 9, 0, 0, false, true, {5, 3, 30}},
                                           {"and turned far", true, 9, 0, 0, false, true, {5, 3, 30}, 100}}) {
    SCOPED_TRACE(w.name);
    // Solid shafts are a square bar of 20 by 20, so the twist of a round tube doesn't apply to
    // them.
    Quader q{.typ = w.hohl ? "C3D10" : "C3D20", .teile = {w.hohl ? 1 : 2, w.hohl ? 12 : 2, 3}};
    q.ring = w.hohl;
    const auto lage = [&](const Vektor& p) {
      // The rounding comes after the tilt, so an askew mesh carries the errors of its written
      // digits as well. The bearing lines in the deck stay the same and don't tilt along.
      const double c = std::cos(w.neigung), s = std::sin(w.neigung);
      return mit_stellen({p.x, c * p.y - s * p.z, s * p.y + c * p.z}, w.stellen);
    };
    // This holds references to w and lage, and lagermoment calls it again after the run. It must
    // not outlive this pass of the loop.
    q.form = [&](const Stelle& s) {
      // The half steps go 0 to 2 through the wall, from radius 6 to 10, and 24 of them, 15 degrees
      // each, close the circle. Along z, 6 of them reach the length of 20.
      const double r = innen + (aussen - innen) * s[0] / 2, phi = w.winkel + pi * s[1] / 12, z = laenge * s[2] / 6;
      return feld(lage(w.hohl ? Vektor{r * std::cos(phi), r * std::sin(phi), z} : Vektor{5. * (s[0] - 2), 5. * (s[1] - 2), z}));
    };
    const auto vorn = [](const Stelle& s) { return s[2] == 6; };
    // The driven node tilts with the part, or else it would lie beside the axis of an askew tube.
    const Vektor mitte = lage(w.mitte);
    std::ostringstream deck;
    // The number 90000 has to stay clear of the mesh's own nodes. RF is asked for because
    // lagermoment reads it, and U for the turn of the driven node.
    deck << abschnitt(q) << "*NODE\n90000, " << mitte.x << ", " << mitte.y << ", " << mitte.z << "\n*SURFACE, NAME=S, TYPE=NODE\n"
         << q.knoten(vorn) << "*COUPLING, CONSTRAINT NAME=C, REF NODE=90000, SURFACE=S\n*KINEMATIC\n1, 6\n*STEP\n"
         << (w.weit ? "*PARAMETER, NONLINEAR STRAIN, ITERATION=30\n" : "") << "*STATIC\n*BOUNDARY\n"
         << zeilen(q, "1, 3", [](const Stelle& s) { return s[2] == 0; }) << "*BOUNDARY, TYPE=ROTATION\n"
         << zeilen(q, "3, 0., 0., 0.", [&](const Stelle& s) { return vorn(s) || (w.zwei_lager && s[2] == 2); })
         << "*CLOAD\n90000, 6, " << w.kraeftig * drehmoment << "\n*NODE FILE\nU, RF\n*END STEP\n";
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(deck.str()), 0) << lauf.protokoll;
    // Who is led beside the axis would have to go round it, and the support can't tell him how. That matters on long ways.
    EXPECT_EQ(lauf.anzahl(std::string(naht_neigt_sich_nicht)), w.kraeftig > 1) << lauf.protokoll;
    // With 100 times the torque the linear formula would give about 0.18 rad, some 10 degrees.
    // Here the warning is all that is checked.
    if (w.kraeftig > 1) continue;
    // The support answers against the load, hence -1. If the bearing took up part of the torque
    // about another axis, or the coupling lost some, the ratio would miss it.
    EXPECT_NEAR(lagermoment(lauf, q) / drehmoment, -1, 0.002);
    if (w.hohl) {
      // Index 5 is degree of freedom 6, the turn about z that the load drives. An askew tube
      // doesn't have its axis along z, so the formula fits it less closely and the bound is wider.
      EXPECT_NEAR(lauf.werte(EB_VERSCHIEBUNG)[90000][5] / drehung, 1, w.neigung ? 0.1 : 0.03);
    }
  }
}

// Two bearings that cross hold the rigid end fast, from however far it is driven.
TEST(Drehmoment, BleibtInGekreuztenLagern) {
  Quader q{.typ = "C3D10", .teile = {1, 12, 3}};
  q.ring = true;
  // The extra 0.5 rad is no multiple of the 15 degree step, so no node lies on the x or y axis.
  q.form = [](const Stelle& s) {
    const double r = 6 + 2. * s[0], phi = pi * s[1] / 12 + 0.5;
    return std::array{r * std::cos(phi), r * std::sin(phi), 5. * s[2]};
  };
  // The rigid end is at z = 5 * 6 = 30, so the driven node sits in its plane once and 300 beyond
  // it the other time.
  for (const char* ferne : {"30.", "330."}) {
    SCOPED_TRACE(ferne);
    // One bearing takes the outer edge of the end face, the other one its inner edge, so no node
    // gets two bearing lines.
    const auto lager = [&](int wo, const char* achse) {
      return "*BOUNDARY, TYPE=ROTATION\n" + zeilen(q, achse, [=](const Stelle& s) { return s[2] == 6 && s[0] == wo; });
    };
    Lauf lauf;
    ASSERT_EQ(
        lauf.rechnen(abschnitt(q) + "*NODE\n90000, 0., 0., " + ferne + "\n*SURFACE, NAME=S, TYPE=NODE\n" +
                     q.knoten([](const Stelle& s) { return s[2] == 6; }) +
                     "*COUPLING, CONSTRAINT NAME=C, REF NODE=90000, SURFACE=S\n*KINEMATIC\n1, 6\n*STEP\n*STATIC\n*BOUNDARY\n" +
                     zeilen(q, "1, 3", [](const Stelle& s) { return s[2] == 0; }) + lager(2, "3, 0., 0., 0.") +
                     lager(0, "1, 0., 0., 25.") + "*CLOAD\n90000, 6, 1e5\n*NODE FILE\nU\n*END STEP\n"),
        0)
        << lauf.protokoll;
    const std::vector<double> wege = lauf.werte(EB_VERSCHIEBUNG)[90000];
    // These are the shifts and the turns of the driven node. With the z bearing alone the tube
    // would twist by about 0.0027 rad, so 1e-7 means that it stands still.
    for (const double u : wege) EXPECT_NEAR(u, 0, 1e-7);
  }
}

// A quarter of a tube, whose cuts move as one: what one of them does along x the other one does along y.
TEST(Drehmoment, KommtDurchEinViertelRohr) {
  Quader q{.typ = "C3D20", .teile = {1, 3, 3}};
  q.form = [](const Stelle& s) {
    const double r = 6 + 2. * s[0], phi = pi * s[1] / 12;
    const Vektor p{r * std::cos(phi), r * std::sin(phi), 5. * s[2]};
    // Rounding to six decimals makes the 6.1e-16 at 90 degrees an exact 0, so both cuts lie
    // exactly on their axes.
    return std::array{std::round(1e6 * p.x) / 1e6, std::round(1e6 * p.y) / 1e6, p.z};
  };
  std::ostringstream schnitt, last;
  double drehmoment = 0;
  // Layer 0 is left out because its nodes are clamped, and a tied degree of freedom can't be held
  // a second time.
  for (int k = 1; k <= 6; ++k)
    for (int i = 0; i <= 2; ++i) {
      // With both indices odd this is the middle of an element face, where a C3D20 has no node.
      if (i % 2 + k % 2 == 2) continue;
      // Node b is node a turned by 90 degrees about z. The equations turn the displacement
      // likewise: x of b is minus y of a, y of b is x of a, and z is the same.
      const int a = q.nummer({i, 0, k}), b = q.nummer({i, 6, k});
      schnitt << "*EQUATION\n2\n"
              << b << ", 1, 1., " << a << ", 2, 1.\n*EQUATION\n2\n"
              << b << ", 2, 1., " << a << ", 1, -1.\n*EQUATION\n2\n"
              << b << ", 3, 1., " << a << ", 3, -1.\n";
    }
  // The cut at j = 6 gets no load of its own, since it is tied to the one at j = 0 and would count
  // twice.
  for (int j = 0; j < 6; ++j) {
    const auto p = q.form({2, j, 6});
    last << q.nummer({2, j, 6}) << ", 1, " << -p[1] << "\n" << q.nummer({2, j, 6}) << ", 2, " << p[0] << "\n";
    // The force (-y, x) has the moment x * x + y * y about z. At radius 10 that is 100 for each
    // node, and 600 for the six.
    drehmoment += p[0] * p[0] + p[1] * p[1];
  }
  Lauf lauf;
  ASSERT_EQ(lauf.rechnen(abschnitt(q) + schnitt.str() + "*STEP\n*STATIC\n*BOUNDARY\n" +
                         zeilen(q, "1, 3", [](const Stelle& s) { return s[2] == 0; }) + "*BOUNDARY, TYPE=ROTATION\n" +
                         zeilen(q, "3, 0., 0., 0.", [](const Stelle& s) { return s[2] > 2; }) + "*CLOAD\n" + last.str() +
                         "*NODE FILE\nU, RF\n*END STEP\n"),
            0)
      << lauf.protokoll;
  // What the ties do to one cut they do to the other one, turned and reversed, so their moments
  // about z cancel. The clamped end has to carry the whole 600.
  EXPECT_NEAR(lagermoment(lauf, q) / drehmoment, -1, 0.002);
}

// Two tubes slide in each other, and one bearing holds both. The outer one is turned, and the inner one feels nothing.
TEST(Drehmoment, GehtAnEinemZweitenRohrVorbei) {
  // Both tubes go into one deck, so the second one starts its numbers at 1001.
  Quader rohre[2] = {{.typ = "C3D8R", .teile = {1, 12, 3}}, {.typ = "C3D8R", .teile = {1, 12, 3}, .erster = 1001}};
  for (const int aussen : {0, 1}) {
    rohre[aussen].ring = true;
    // The copy is needed: the form is called long after this loop variable is gone.
    rohre[aussen].form = [=](const Stelle& s) {
      const double r = 8 + 2 * aussen + s[0], phi = pi * s[1] / 12, hauch = aussen ? 1e-4 : 0;  // as their mesher wrote them
      return std::array{r * std::cos(phi) + hauch, r * std::sin(phi) - hauch, 5. * s[2]};
    };
  }
  const auto& [innen, aussen] = rohre;
  std::ostringstream fuge, last;
  double drehmoment = 0;
  // A C3D8R has nodes at its corners alone, which are the even indices. That gives 12 places
  // around the joint.
  for (int j = 0; j < 24; j += 2) {
    const double phi = pi * j / 12, n[] = {std::cos(phi), std::sin(phi)};
    // The clamped layer at k = 0 stays out of the equations.
    for (int k = 2; k <= 6; k += 2) {
      std::string terme;
      int anzahl = 0;
      for (const int d : {0, 1})
        if (std::abs(n[d]) > 1e-9) {
          const std::string grad = ", " + std::to_string(d + 1) + ", ";
          terme += std::to_string(innen.nummer({2, j, k})) + grad + std::to_string(n[d]) + "\n" +
                   std::to_string(aussen.nummer({0, j, k})) + grad + std::to_string(-n[d]) + "\n";
          anzahl += 2;
        }
      fuge << "*EQUATION\n" << anzahl << "\n" << terme;
    }
    last << aussen.nummer({2, j, 6}) << ", 1, " << -n[1] << "\n" << aussen.nummer({2, j, 6}) << ", 2, " << n[0] << "\n";
    // A tangential force of 1 at the outer radius 8 + 2 + 2 = 12.
    drehmoment += 12;
  }
  const auto fest = [](const Stelle& s) { return s[2] == 0; };
  Lauf lauf;
  // The outer mesh joins the same set E, so the section written for the inner one covers it too.
  // The bearing lines take the two faces of the joint, index 2 of the inner tube and 0 of the
  // outer one, under one card.
  ASSERT_EQ(lauf.rechnen(abschnitt(innen) + aussen.netz("E") + fuge.str() + "*STEP\n*STATIC\n*BOUNDARY\n" +
                         zeilen(innen, "1, 3", fest) + zeilen(aussen, "1, 3", fest) + "*BOUNDARY, TYPE=ROTATION\n" +
                         zeilen(innen, "3, 0., 0., 0.", [](const Stelle& s) { return s[0] == 2 && s[2] > 0; }) +
                         zeilen(aussen, "3, 0., 0., 0.", [](const Stelle& s) { return s[0] == 0 && s[2] > 0; }) + "*CLOAD\n" +
                         last.str() + "*NODE FILE\nU, RF\n*END STEP\n"),
            0)
      << lauf.protokoll;
  // This is measured against the torque on the outer tube, because the inner one has no load to
  // compare with.
  EXPECT_NEAR(lagermoment(lauf, innen) / drehmoment, 0, 0.002);
  EXPECT_NEAR(lagermoment(lauf, aussen) / drehmoment, -1, 0.002);
}

// A coupled node turns the bore of a hub. Its load is even there, though the mesh is five times finer on one side.
TEST(Drehmoment, VerteiltSichGleichmaessigInDerBohrung) {
  constexpr double innen = 10, aussen = 20, breite = 10, drehmoment = 5e4;
  // Even shear on the bore is T / (2 * pi * r^2 * b), about 7.96, and sqrt(3) times that is the
  // equivalent stress, about 13.8.
  constexpr double spannung = std::numbers::sqrt3 * drehmoment / (2 * pi * innen * innen * breite);
  for (const auto& [typ, mit_mitten] : {std::pair{"C3D10", true}, {"C3D10", false}, {"C3D20", true}, {"C3D20", false}}) {
    SCOPED_TRACE(testing::Message() << typ << mit_mitten);
    Quader q{.typ = typ, .teile = {3, 16, 2}};
    q.ring = true;
    q.form = [](const Stelle& s) {
      // The spacing around the bore goes with 1 + 0.67 * cos(t), from 1.67 down to 0.33, which is
      // the factor of five. The factor has to stay below 1, or the angles would run backwards. The
      // radii grow by a constant ratio from 10 to 20.
      const double r = innen * std::pow(aussen / innen, s[0] / 6.), t = pi * s[1] / 16, phi = t + 0.67 * std::sin(t);
      return std::array{r * std::cos(phi), r * std::sin(phi), breite * s[2] / 4};
    };
    // Without the middle nodes just the element corners are coupled, those with even indices.
    const auto bohrung = [&](const Stelle& s) { return s[0] == 0 && (mit_mitten || (s[1] % 2 == 0 && s[2] % 2 == 0)); };
    std::ostringstream last;
    Lauf lauf;
    // The load is written out as 50000. in the deck and has to match drehmoment above.
    ASSERT_EQ(
        lauf.rechnen(abschnitt(q) + "*NODE\n90000, 0., 0., 5.\n*SURFACE, NAME=S, TYPE=NODE\n" + q.knoten(bohrung) +
                     "*COUPLING, CONSTRAINT NAME=C, REF NODE=90000, SURFACE=S\n*DISTRIBUTING\n1, 6\n*STEP\n*STATIC\n*BOUNDARY\n" +
                     zeilen(q, "1, 3", [](const Stelle& s) { return s[0] == 6; }) +
                     "*CLOAD\n90000, 6, 50000.\n*NODE FILE\nRF, NS\n*END STEP\n"),
        0)
        << lauf.protokoll;
    EXPECT_NEAR(lagermoment(lauf, q) / drehmoment, -1, 0.002);
    double groesste = 0;
    // The largest equivalent stress of all nodes, with the three normal stresses first and the
    // three shear stresses after them.
    for (const auto& [k, s] : lauf.werte(EB_KNOTENSPANNUNG))
      groesste =
          std::max(groesste, std::sqrt((std::pow(s[0] - s[1], 2) + std::pow(s[1] - s[2], 2) + std::pow(s[2] - s[0], 2)) / 2 +
                                       3 * (s[3] * s[3] + s[4] * s[4] + s[5] * s[5])));
    // Even shear falls with 1 / r^2, to a quarter at the outer radius, so the peak belongs at the
    // bore. A load that gathers on the fine or the coarse side would push it above the bound.
    EXPECT_NEAR(groesste / spannung, 1, 0.15);
  }
}
