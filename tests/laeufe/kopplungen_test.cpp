// Whole runs with couplings, each beside a run that says the same without them, or beside statics.
#include <gtest/gtest.h>

#include <array>
#include <cmath>
#include <numbers>

#include "laeufe/lauf.h"
#include "model/fensterwarnungen.h"
#include "model/vektor.h"

using korvex::Vektor;

namespace {

using Ort = std::array<double, 3>;
using Knotenliste = std::map<int, Ort>;

// n[0] x n[1] x n[2] hexahedra of steel from `von` to `bis`. Numbers begin at `erster`.
struct Quader {
  // Keyed by node number and therefore sorted. The constructor and ebene() both rely on walking
  // the nodes in ascending order.
  Knotenliste knoten;
  std::string elemente;

  // Node numbers run fastest along x, then y, then z. With n = {4, 2, 2} a row has 5 nodes and a
  // layer 15, so i = 44 splits into 44 % 5 = 4, 44 / 5 % 3 = 2 and 44 / 15 = 2: number 45, the
  // corner at `bis`. The entries of n are divisors and must be at least 1.
  Quader(const std::array<int, 3>& n, const Ort& von, const Ort& bis, int erster = 1) {
    const int mx = n[0] + 1, my = n[1] + 1, mz = n[2] + 1;
    for (int i = 0; i < mx * my * mz; ++i) {
      const int gitter[] = {i % mx, i / mx % my, i / mx / my};
      // Multiplying before dividing puts whole-number positions exactly on their values. Tests
      // that match nodes of two meshes with == depend on that.
      for (int d = 0; d < 3; ++d) knoten[erster + i][d] = von[d] + (bis[d] - von[d]) * gitter[d] / n[d];
    }
    std::ostringstream text;
    // Elements count from the same start as the nodes, so parts with separate node ranges also get
    // separate element numbers.
    int nummer = erster;
    for (const auto& [k, ort] : knoten) {
      const int i = k - erster;
      // A node on a far side has no neighbour beyond it and can't be the first corner of an
      // element.
      if (i % mx == n[0] || i / mx % my == n[1] || i / mx / my == n[2]) continue;
      text << nummer++;
      // One ring of four around the lower side, then the same ring a layer higher: node 1 of a 4 x
      // 2 x 2 part gives 1, 2, 7, 6, 16, 17, 22, 21. The order fixes the face labels used below:
      // S2 is the upper z side, S4 the upper x side and S6 the lower x side.
      for (const int ecke : {0, 1, 1 + mx, mx, mx * my, mx * my + 1, mx * my + 1 + mx, mx * my + mx}) text << ", " << k + ecke;
      text << "\n";
    }
    elemente = text.str();
  }

  // The nodes of one plane across an axis, in ascending number. Callers pick single nodes by their
  // place in the list, such as [0] for the lowest corner or [4] for the middle of a 3 x 3 face. If
  // no node lies within 1e-9 of the plane the list is empty.
  std::vector<int> ebene(int achse, double wert) const {
    std::vector<int> liste;
    for (const auto& [k, ort] : knoten)
      if (std::abs(ort[achse] - wert) < 1e-9) liste.push_back(k);
    return liste;
  }
};

// One data line per node. An empty `dahinter` leaves just the number and a comma, which is how
// node and element sets are written. An empty list gives no text.
std::string zeilen(const std::vector<int>& knoten, const std::string& dahinter) {
  std::ostringstream text;
  for (const int k : knoten) text << k << ", " << dahinter << "\n";
  return text.str();
}

// The parts share one material and become element sets V1, V2 and so on in the order given. Their
// numbers must not overlap, since nothing here renumbers them. `weitere_knoten` lands inside the
// *NODE block, so it may hold plain node lines and no other cards.
std::string netz(const std::vector<Quader>& teile, const std::string& weitere_knoten = "") {
  std::ostringstream text;
  // Six digits, the default of a stream, would turn 2.82842712 into 2.82843, which matters for
  // tilted or unevenly spaced meshes.
  text.precision(9);
  text << "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*NODE\n" << weitere_knoten;
  for (const Quader& teil : teile)
    for (const auto& [k, ort] : teil.knoten) text << k << ", " << ort[0] << ", " << ort[1] << ", " << ort[2] << "\n";
  int nummer = 0;
  for (const Quader& teil : teile) {
    const std::string name = "V" + std::to_string(++nummer);
    text << "*ELEMENT, TYPE=C3D8, ELSET=" << name << "\n"
         << teil.elemente << "*SOLID SECTION, ELSET=" << name << ", MATERIAL=M\n";
  }
  return text.str();
}

// The dependent nodes form surface F and the constraint is called C, both fixed names. A deck with
// a second coupling has to name its own, as the last test does with D and G. `grade` is the line
// with the first and last degree of freedom.
std::string coupling(const std::string& art, int referenz, const std::vector<int>& knoten, const std::string& grade = "1, 6") {
  return "*COUPLING, CONSTRAINT NAME=C, REF NODE=" + std::to_string(referenz) + ", SURFACE=F\n*" + art + "\n" + grade +
         "\n*SURFACE, NAME=F, TYPE=NODE\n" + zeilen(knoten, "1.");
}

// `lager` continues the *BOUNDARY card and may open further cards itself. Without loads the *CLOAD
// card is left out, so that no card stands without data.
std::string schritt(const std::string& lager, const std::string& lasten = "") {
  return "*STEP\n*STATIC\n*BOUNDARY\n" + lager + (lasten.empty() ? "" : "*CLOAD\n" + lasten) + "*NODE FILE\nU, RF\n*END STEP\n";
}

// In ten steps, or more, with large rotations.
std::string weit(const std::string& lager, const std::string& lasten = "", int schritte = 10) {
  // The output interval equals the planned number of increments, so results are written at the end
  // of the step and not on the way there.
  const std::string am_ende = ", FREQUENCY=" + std::to_string(schritte);
  // Amplitude A rises from 0 to 1 over the step and is applied to the loads. The supports don't
  // get it here: a test that wants a support to move gradually ends its fixed lines and opens
  // *BOUNDARY, AMPLITUDE=A within `lager`.
  return "*AMPLITUDE, NAME=A\n0., 0., 1., 1.\n*STEP\n*PARAMETER, ITERATION=30, NONLINEAR STRAIN\n*STATIC\n" +
         std::to_string(1. / schritte) + ", 1.\n*BOUNDARY\n" + lager + (lasten.empty() ? "" : "*CLOAD, AMPLITUDE=A\n" + lasten) +
         "*NODE FILE" + am_ende + "\nU, RF\n*EL FILE" + am_ende + "\nS\n*END STEP\n";
}

Vektor vektor(const Ort& p) { return korvex::vektor(p.data()); }

// Force and moment about `punkt` of the reactions at these nodes.
struct Resultierende {
  Vektor kraft{0, 0, 0}, moment{0, 0, 0};
};
// Sums f and (r - p) x f over the nodes. The levers come from the undeformed mesh, so the moment
// is right where the nodes stay in place or move very little. The nodes must belong to `teil` and
// have a reaction in the results, or at() throws.
Resultierende lagerkraefte(const Lauf& lauf, const Quader& teil, const std::vector<int>& knoten, const Ort& punkt) {
  const auto werte = lauf.werte(251);
  Resultierende r;
  for (const int k : knoten) {
    const Vektor f = korvex::vektor(werte.at(k).data());
    r.kraft = r.kraft + f;
    r.moment = r.moment + korvex::kreuzprodukt(vektor(teil.knoten.at(k)) - vektor(punkt), f);
  }
  return r;
}

// `b` is the yardstick: its largest displacement component among these nodes scales the tolerance,
// so one relative accuracy serves small and large motions alike. The node numbers must mean the
// same place in both runs.
void vergleichen(const Lauf& a, const Lauf& b, const std::vector<int>& knoten, double genauigkeit) {
  const auto u = a.werte(231), v = b.werte(231);
  double groesster = 0;
  for (const int k : knoten)
    for (int i = 0; i < 3; ++i) groesster = std::max(groesster, std::abs(v.at(k)[i]));
  for (const int k : knoten)
    for (int i = 0; i < 3; ++i) EXPECT_NEAR(u.at(k)[i], v.at(k)[i], genauigkeit * groesster) << k << " " << i;
}

std::vector<int> alle(const Quader& teil) {
  std::vector<int> liste;
  for (const auto& [k, ort] : teil.knoten) liste.push_back(k);
  return liste;
}

// Must agree with the text in the next line, because the moments are taken about this point. It
// lies 2 in front of the face x = 4 and half a unit off its centre (4, 1, 1) both ways, so a force
// there bends and twists the beam.
const Ort hebelende = {6, 1.5, 0.5};
const std::string hebelknoten = "1000, 6., 1.5, 0.5\n";

}  // namespace

// A load at the end of a rigid lever arrives at the supports. The face then moves as it did when its displacements are
// prescribed instead, and holding it there takes the same force and moment. Solids have nothing but translations to follow
// with, so it is the same whether the coupling names rotations or not.
TEST(Kopplungen, StarrerHebel) {
  const Quader balken({4, 2, 2}, {0, 0, 0}, {4, 2, 2});
  const std::vector<int> fest = balken.ebene(0, 0), stirn = balken.ebene(0, 4);
  for (const char* grade : {"1, 6", "1, 3"}) {
    SCOPED_TRACE(grade);
    Lauf hebel, vorgabe;
    ASSERT_EQ(hebel.rechnen(netz({balken}, hebelknoten) + coupling("KINEMATIC", 1000, stirn, grade) +
                            schritt(zeilen(fest, "1, 3"), "1000, 2, 30.\n1000, 3, -100.\n1000, 4, 55.\n")),
              0)
        << hebel.protokoll;
    // Taken about the loaded point itself, the two forces have no lever. What remains is the
    // opposite of the load: force (0, -30, 100) and moment (-55, 0, 0).
    const Resultierende lager = lagerkraefte(hebel, balken, fest, hebelende);
    EXPECT_NEAR(korvex::laenge(lager.kraft - Vektor{0, -30, 100}), 0, 1e-3);
    EXPECT_NEAR(korvex::laenge(lager.moment - Vektor{-55, 0, 0}), 0, 1e-3);

    // The face displacements of the coupled run become supports of the second, which has no
    // coupling. Nine digits keep rounding well below the comparison's 1e-5.
    std::ostringstream verschiebungen;
    verschiebungen.precision(9);
    const auto u = hebel.werte(231);
    for (const int k : stirn)
      for (int i = 0; i < 3; ++i) verschiebungen << k << ", " << i + 1 << ", " << i + 1 << ", " << u.at(k)[i] << "\n";
    ASSERT_EQ(vorgabe.rechnen(netz({balken}) + schritt(zeilen(fest, "1, 3") + verschiebungen.str())), 0) << vorgabe.protokoll;
    // The whole beam is compared and not the face alone, whose displacements agree by
    // construction.
    vergleichen(hebel, vorgabe, alle(balken), 1e-5);
    // These reactions stand for what the coupling put on the face, so they have the sign of the
    // load: (0, 30, -100) and moment 55. The tolerance is wider than at the supports because the
    // displacements went through text.
    const Resultierende halten = lagerkraefte(vorgabe, balken, stirn, hebelende);
    EXPECT_NEAR(korvex::laenge(halten.kraft - Vektor{0, 30, -100}), 0, 0.01);
    EXPECT_NEAR(korvex::laenge(halten.moment - Vektor{55, 0, 0}), 0, 0.01);
  }
}

// No element holds the node by which equations pull a face: it has the degrees of freedom that they need.
TEST(Kopplungen, GleichungenAnEinemFreienKnoten) {
  const Quader balken({4, 2, 2}, {0, 0, 0}, {4, 2, 2});
  const std::vector<int> stirn = balken.ebene(0, 4);
  std::string gleichungen = "*EQUATION\n";
  // Two terms per equation: the face node's x displacement minus that of node 1000 is zero. The
  // face node comes first and is the one eliminated, so node 1000 can lead all nine.
  for (const int k : stirn) gleichungen += "2\n" + std::to_string(k) + ", 1, 1., 1000, 1, -1.\n";
  Lauf lauf;
  ASSERT_EQ(
      lauf.rechnen(netz({balken}, hebelknoten) + gleichungen + schritt(zeilen(balken.ebene(0, 0), "1, 3"), "1000, 1, 30.\n")), 0)
      << lauf.protokoll;
  const auto u = lauf.werte(231);
  // Without this the equality below would also hold for a face that never moved.
  EXPECT_GT(u.at(1000)[0], 0);
  for (const int k : stirn) EXPECT_NEAR(u.at(k)[0], u.at(1000)[0], 1e-9);
  EXPECT_NEAR(lauf.summe(251, 0), -30, 1e-3);
}

// The reference node is the support itself, held, turned and lifted.
TEST(Kopplungen, GelagerterReferenzknotenTraegtKraftUndMoment) {
  const Quader balken({4, 2, 2}, {0, 0, 0}, {4, 2, 2});
  const std::vector<int> stirn = balken.ebene(0, 4), frei = balken.ebene(0, 0);
  Lauf lauf;
  // The reference node is first fixed in all six degrees of freedom. The lines after it give
  // direction 3 the value 0.5 and rotation 4 the value 0.001 instead of zero.
  ASSERT_EQ(lauf.rechnen(netz({balken}, hebelknoten) + coupling("KINEMATIC", 1000, stirn) +
                         schritt("1000, 1, 6\n1000, 3, 3, 0.5\n1000, 4, 4, 0.001\n", zeilen({frei[0]}, "3, -10."))),
            0)
      << lauf.protokoll;
  const auto r = lauf.werte(251).at(1000);  // the load acts at the origin
  // The load of -10 along z acts at (-6, -1.5, -0.5) from the reference node and has the moment
  // (15, -60, 0) about it. The support answers with the opposite.
  const double erwartet[] = {0, 0, 10, -15, 60, 0};
  for (int i = 0; i < 6; ++i) EXPECT_NEAR(r[i], erwartet[i], 1e-3) << i;
  const auto u = lauf.werte(231);
  // A small turn about x lifts a node by the angle times its y distance from the reference node:
  // at y = 2 that is 0.5 + 0.001 * 0.5 = 0.5005, at y = 0 it is 0.4985.
  for (const int k : stirn) EXPECT_NEAR(u.at(k)[2], 0.5 + 0.001 * (balken.knoten.at(k)[1] - 1.5), 1e-6) << k;
}

// Two thirds of half a turn about an axis through space: nothing holds the beam but the reference node.
TEST(Kopplungen, StarreArmeDrehenSichMit) {
  const Quader balken({8, 1, 1}, {0, 0, 0}, {80, 5, 5});
  // The rotation vector has three equal parts and the length 2 pi / 3, so each part is that
  // divided by the root of 3, about 1.209. The axis is the space diagonal, and 120 degrees about
  // it swaps the coordinates in a circle, which gives exact targets.
  const double t = 2 * std::numbers::pi / 3 / std::sqrt(3.);
  // The translations stay at zero on the card that weit() opened. The turn needs a card of its own
  // with the amplitude, or it would not grow along A.
  std::string drehung = "1000, 1, 3\n*BOUNDARY, AMPLITUDE=A\n";
  for (const char* d : {"4", "5", "6"}) drehung += std::string("1000, ") + d + ", " + d + ", " + std::to_string(t) + "\n";
  for (const auto& [art, schritte] : {std::pair("KINEMATIC", 10), {"DISTRIBUTING", 40}}) {
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(netz({balken}, "1000, -30., 10., 0.\n") + coupling(art, 1000, balken.ebene(0, 0)) +
                           weit(drehung, "", schritte)),
              0)
        << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl("WARNING"), 0) << lauf.protokoll;
    const auto u = lauf.werte(231);
    for (const auto& [k, ort] : balken.knoten) {  // x goes to y, y to z and z to x
      // The arm runs from the reference node (-30, 10, 0). For the node at the origin it is (30,
      // -10, 0) and turns into (0, 30, -10), so the node has to move by (-30, 40, -10).
      const Ort arm = {ort[0] + 30, ort[1] - 10, ort[2]};
      for (int i = 0; i < 3; ++i) EXPECT_NEAR(u.at(k)[i], arm[(i + 2) % 3] - arm[i], 0.001) << art << k << " " << i;
    }
    // A rigid turn strains nothing. A stress of 1 is a strain of about 5e-6 here, so a rotation
    // taken as linear anywhere would show up at once.
    for (const auto& [element, spannungen] : lauf.werte(599))
      for (const double spannung : spannungen) EXPECT_NEAR(spannung, 0, 1) << art << element;
  }
}

// A cantilever that bends by half its length: a rigid face at its end changes next to nothing. A moment arrives whole.
TEST(Kopplungen, WeitGebogenMitKopplungAmEnde) {
  const Quader balken({20, 1, 1}, {0, 0, 0}, {100, 2, 2});
  const std::vector<int> fest = balken.ebene(0, 0), stirn = balken.ebene(0, 100);
  const std::string lager = zeilen(fest, "1, 3"), referenz = "1000, 100., 1., 1.\n";
  Lauf ohne, starr;
  // Four face nodes carry 60 each, the same total as the 240 on the reference node in the next
  // run. That node sits at the centre of the face, so the force brings no moment along.
  ASSERT_EQ(ohne.rechnen(netz({balken}) + weit(lager, zeilen(stirn, "3, -60."))), 0) << ohne.protokoll;
  ASSERT_EQ(starr.rechnen(netz({balken}, referenz) + coupling("KINEMATIC", 1000, stirn) + weit(lager, "1000, 3, -240.\n")), 0)
      << starr.protokoll;
  EXPECT_EQ(starr.anzahl("WARNING"), 0) << starr.protokoll;
  // Makes sure that the bending is really large; otherwise the comparison would say little about
  // turning with the part.
  EXPECT_LT(ohne.werte(231)[stirn[0]][2], -50);
  vergleichen(ohne, starr, stirn, 0.005);

  Lauf verteilt;
  ASSERT_EQ(verteilt.rechnen(netz({balken}, referenz) + coupling("DISTRIBUTING", 1000, stirn) + weit(lager, "1000, 5, 2000.\n")),
            0)
      << verteilt.protokoll;
  EXPECT_EQ(verteilt.anzahl("WARNING"), 0) << verteilt.protokoll;
  // The load is a pure moment, so the reaction forces add up to nothing and the point of reference
  // doesn't matter. The supports must return the full 2000 with the opposite sign.
  EXPECT_NEAR(lagerkraefte(verteilt, balken, fest, {0, 1, 1}).moment.y, -2000, 1);
}

// A rigid arm on the end of a beam is the same whichever of its nodes is named first: with a force at its free end, and with a
// support there.
TEST(Kopplungen, StarrerArmInBeidenReihenfolgen) {
  // Circular section of radius 5: A = pi r^2 and I = pi r^4 / 4, about 491. The arm is 50 long and
  // stands across the beam at its tip.
  constexpr double L = 100, arm = 50, E = 210000, r = 5, A = std::numbers::pi * r * r, I = A * r * r / 4;
  const std::string balken =
      "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*NODE\n1, 0., 0., 0.\n2, 100., 0., 0.\n3, 100., 0., 50.\n"
      "*ELEMENT, TYPE=B31, ELSET=B\n1, 1, 2\n*BEAM SECTION, ELSET=B, MATERIAL=M, SECTION=CIRC\n5.\n0., 1., 0.\n";
  const double gerade_kraft = 3 * E * I / (L * L * L);  // what holds a beam at its tip, per way
  for (const int referenz : {2, 3})
    for (const char* nichtlinear : {"", ", NONLINEAR STRAIN"}) {
      SCOPED_TRACE(testing::Message() << referenz << nichtlinear);
      // Nodes 2 and 3 are the ends of the arm, so 5 - referenz is the other one. The text stops
      // inside the *BOUNDARY block: the first run goes on with a load card, the second adds more
      // support lines to the same block.
      const std::string anfang = balken + coupling("KINEMATIC", referenz, {5 - referenz}) + "*STEP\n*PARAMETER, ITERATION=20" +
                                 nichtlinear + "\n*STATIC\n*BOUNDARY\n1, 1, 6\n";
      Lauf lauf;
      ASSERT_EQ(lauf.rechnen(anfang + "*CLOAD\n3, 1, 1.\n*NODE FILE\nU, RF\n*END STEP\n"), 0) << lauf.protokoll;
      // The unit force at the arm's end bends the beam with the moment `arm`. The tip turns by L *
      // arm / EI, which moves the arm's end by arm times that, about 0.002425, and the beam
      // stretches by another 0.000006. The tolerance of 1e-6 is fine enough to see the stretch
      // too.
      EXPECT_NEAR(lauf.werte(231)[3][0], L * arm * arm / (E * I) + L / (E * A), 1e-6);
      ASSERT_EQ(lauf.rechnen(anfang + "3, 2, 2\n3, 3, 3, 0.01\n*NODE FILE\nU, RF\n*END STEP\n"), 0) << lauf.protokoll;
      EXPECT_EQ(lauf.anzahl("WARNING"), 0) << lauf.protokoll;
      // The arm points along z, so a small turn about y does not change its height: the beam tip
      // has to rise by the same 0.01 as the support.
      EXPECT_NEAR(lauf.werte(231)[2][2], 0.01, 1e-6);
      // The arm's end is free to move along x and the support force runs along the arm, so the tip
      // gets no moment. What is measured is the plain tip stiffness 3 E I / L^3, about 309, times
      // 0.01.
      EXPECT_NEAR(lauf.werte(251)[3][2], 0.01 * gerade_kraft, 1e-3 * gerade_kraft);
    }
}

// A column bears a device above its top. When it leans, the weight has a lever: it moves sideways several times as far as under
// the push alone, and a distributing coupling says so as well as a rigid one.
TEST(Kopplungen, GewichtNebenDemBauteil) {
  const Quader saeule({20, 1, 1}, {0, 0, 0}, {100, 2, 2});
  const std::vector<int> kopf = saeule.ebene(0, 100);
  // Returns the sideways displacement of the device. It checks with EXPECT because an ASSERT can't
  // be used in a function that returns a value.
  const auto seitlich = [&](const char* art, const char* grade, const std::string& gewicht) {
    Lauf lauf;
    EXPECT_EQ(lauf.rechnen(netz({saeule}, "1000, 140., 1., 1.\n") + coupling(art, 1000, kopf, grade) +
                           weit(zeilen(saeule.ebene(0, 0), "1, 3"), gewicht + "1000, 3, 1.\n")),
              0)
        << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl("WARNING"), 0) << lauf.protokoll;
    return lauf.werte(231)[1000][2];
  };
  const std::string gewicht = "1000, 1, -100.\n";
  const double starr = seitlich("KINEMATIC", "1, 6", gewicht);
  // The push is the same in both runs, so the extra way comes from the weight, which only has a
  // lever once the geometry is followed. A run that kept the arm in its first direction would fall
  // short of the factor.
  EXPECT_GT(starr, 3 * seitlich("KINEMATIC", "1, 6", ""));
  for (const char* grade : {"1, 6", "1, 3"}) EXPECT_NEAR(seitlich("DISTRIBUTING", grade, gewicht), starr, 0.01 * starr);
}

// A support beside the part moves it far: the arm there turns with the part, whichever coupling it is.
TEST(Kopplungen, LagerNebenDemBauteil) {
  const Quader saeule({20, 1, 1}, {0, 0, 0}, {100, 2, 2});
  double laengs[2], kraft[2];
  for (const int verteilt : {0, 1}) {
    Lauf lauf;
    // The reference node is pushed 40 sideways along the amplitude and is free in its other
    // directions. Slot 0 holds the rigid and slot 1 the distributing coupling.
    ASSERT_EQ(lauf.rechnen(netz({saeule}, "1000, 140., 1., 1.\n") +
                           coupling(verteilt ? "DISTRIBUTING" : "KINEMATIC", 1000, saeule.ebene(0, 100)) +
                           weit(zeilen(saeule.ebene(0, 0), "1, 3") + "*BOUNDARY, AMPLITUDE=A\n1000, 3, 3, 40.\n")),
              0)
        << lauf.protokoll;
    laengs[verteilt] = lauf.werte(231)[1000][0], kraft[verteilt] = lauf.werte(251)[1000][2];
  }
  // Leaning draws the reference node back towards the foot. More than 5 of that shows that the
  // turn is large enough for the comparison to mean something.
  EXPECT_LT(laengs[0], -5);
  // The displacement is negative, so the minus sign makes the tolerance positive.
  EXPECT_NEAR(laengs[1], laengs[0], -0.01 * laengs[0]);
  EXPECT_NEAR(kraft[1], kraft[0], 0.01 * kraft[0]);
}

// With the centre c of the m nodes: f = F / m + (inv(M) (M_r + (r - c) x F)) x d / m
TEST(Kopplungen, VerteilendeKopplungWirktWieIhreKnotenkraefte) {
  const Quader balken({4, 2, 2}, {0, 0, 0}, {4, 2, 2});
  const std::vector<int> fest = balken.ebene(0, 0), stirn = balken.ebene(0, 4);
  Lauf verteilt, einzeln;
  ASSERT_EQ(verteilt.rechnen(netz({balken}, hebelknoten) + coupling("DISTRIBUTING", 1000, stirn) +
                             schritt(zeilen(fest, "1, 3"), "1000, 1, 20.\n1000, 3, -100.\n1000, 4, 55.\n")),
            0)
      << verteilt.protokoll;
  // The moment about the centre of the face. The lever is (2, 0.5, -0.5), its cross product with F
  // is (-50, 190, -10), and with the applied 55 about x that makes M = (5, 190, -10).
  const Vektor F{20, 0, -100}, mitte{4, 1, 1}, M = Vektor{55, 0, 0} + korvex::kreuzprodukt(vektor(hebelende) - mitte, F);
  // Divided by the mean squares of the distances: 2/3 + 2/3 about x and 2/3 about y and z, which
  // gives (3.75, 285, -15). The division by the number of nodes follows at the forces.
  const Vektor theta{M.x / (4. / 3), M.y / (2. / 3), M.z / (2. / 3)};  // mean y^2 and z^2 of the 3 x 3 nodes are 2/3
  std::ostringstream lasten;
  lasten.precision(9);
  for (const int k : stirn) {
    // The node distances from the centre add up to zero, so the second part adds moment but no net
    // force. At the corner (4, 0, 0) the force is (20 - 300, 3.75, -103.75) / 9, so the pull from
    // bending far outweighs the share of the load.
    const Vektor f = (1. / 9) * (F + korvex::kreuzprodukt(theta, vektor(balken.knoten.at(k)) - mitte));
    lasten << k << ", 1, " << f.x << "\n" << k << ", 2, " << f.y << "\n" << k << ", 3, " << f.z << "\n";
  }
  ASSERT_EQ(einzeln.rechnen(netz({balken}) + schritt(zeilen(fest, "1, 3"), lasten.str())), 0) << einzeln.protokoll;
  vergleichen(verteilt, einzeln, alle(balken), 1e-5);
}

// A load of 1 at 100 beside the end of a sheet 100 long: the edge turns by its own rotations, as a cantilever does with a load
// and a moment at its end, w = F l^3 / 3 EI + F 100 l^2 / 2 EI. A stiff plate between them adds nothing.
TEST(Kopplungen, KanteEinesBlechsNimmtDasMoment) {
  for (const char* grade : {"1, 3", "1, 6"}) {
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen("*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.\n*NODE\n1, 0., 0., 0.\n2, 50., 0., 0.\n3, 100., 0., 0.\n"
                           "4, 0., 20., 0.\n5, 50., 20., 0.\n6, 100., 20., 0.\n9, 200., 10., 0.\n*ELEMENT, TYPE=S4, ELSET=B\n"
                           "1, 1, 2, 5, 4\n2, 2, 3, 6, 5\n*SHELL SECTION, ELSET=B, MATERIAL=M\n2.\n" +
                           coupling("DISTRIBUTING", 9, {3, 6}, grade) + schritt("1, 1, 6\n4, 1, 6\n", "9, 3, -1.\n")),
              0)
        << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl("WARNING"), 0) << lauf.protokoll;
    // Width 20 and thickness 2 give 20 * 8 / 12 for the section. Poisson's ratio is zero in the
    // deck, so that beam theory applies to the sheet. The expected deflection is then 833333 /
    // 2.8e6, about 0.298, and the tolerance is 3 percent of it.
    const double EI = 210000 * 20 * 8 / 12.;
    EXPECT_NEAR(lauf.werte(231)[3][2], -(1e6 / 3 + 1e6 / 2) / EI, 0.025 * 1e6 / EI);
    // The clamped nodes lie at x = 0, where their forces have no lever about y. Their moments
    // alone must balance the load of 1 at a distance of 200.
    EXPECT_NEAR(lauf.summe(251, 4), -200, 0.01);
  }
}

// A strip is pressed by a load 100 beside its edge. As it leans the load keeps its lever, as at the end of a rigid arm.
TEST(Kopplungen, LastNebenDerKanteBehaeltIhrenHebel) {
  std::ostringstream blech;
  // Two rows along the strip, 1 to 21 and 31 to 51, so the partner across is always 30 higher. The
  // first element below is therefore 1, 2, 32, 31, and 21 and 51 form the loaded edge.
  for (int i = 0; i <= 20; ++i) blech << i + 1 << ", " << 10 * i << ", 0., 0.\n" << i + 31 << ", " << 10 * i << ", 10., 0.\n";
  blech << "*ELEMENT, TYPE=S4, ELSET=B\n";
  for (int i = 1; i <= 20; ++i) blech << i << ", " << i << ", " << i + 1 << ", " << i + 31 << ", " << i + 30 << "\n";
  double weg[2];
  for (const bool verteilt : {false, true}) {
    Lauf lauf;
    // The strip is pressed with 280 along its length, while 14 sideways decide to which side it
    // leans.
    ASSERT_EQ(lauf.rechnen("*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.\n*NODE\n1000, 300., 5., 0.\n" + blech.str() +
                           "*SHELL SECTION, ELSET=B, MATERIAL=M\n4.\n" +
                           coupling(verteilt ? "DISTRIBUTING" : "KINEMATIC", 1000, {21, 51}) +
                           weit("1, 1, 6\n31, 1, 6\n", "1000, 1, -280.\n1000, 3, 14.\n")),
              0)
        << lauf.protokoll;
    weg[verteilt] = lauf.werte(231).at(1000)[2];
  }
  // Guards the ratio below: with a small deflection both couplings would agree even if the lever
  // stayed as it was at the start.
  EXPECT_GT(weg[0], 60);
  EXPECT_NEAR(weg[1] / weg[0], 1, 0.02);
}

// What a coupling can't hand on is said, where the load has it: the lever of a force at a node that can't turn, and a moment
// about the edge of a solid.
TEST(Kopplungen, VerloreneMomente) {
  const Quader balken({2, 1, 1}, {0, 0, 0}, {4, 2, 2});
  std::vector<int> kante;
  for (const int k : balken.ebene(0, 4))
    if (balken.knoten.at(k)[2] == 2) kante.push_back(k);
  const std::string kein_hebel = "das Moment seiner Kraft geht verloren", kein_moment = "kein Moment um die Linie";
  // `warnung` is the one message that the case must produce, or empty if both must stay away. The
  // cases differ in whether the coupled directions can take the lever. Nodes of one x that follow
  // in z alone can't resist a moment about y, but with directions 1 to 3 the face can.
  const struct {
    const char *art, *grade, *last;
    const std::vector<int> knoten;
    std::string warnung;
  } faelle[] = {
      {"KINEMATIC", "3, 3", "1000, 3, 1.\n", balken.ebene(0, 4), kein_hebel},
      {"KINEMATIC", "2, 3", "1000, 2, 1.\n", balken.ebene(0, 4), kein_hebel},
      {"KINEMATIC", "1, 3", "1000, 3, 1.\n", balken.ebene(0, 4), ""},
      {"KINEMATIC", "3, 3", "1000, 3, 1.\n", balken.ebene(2, 0), ""},  // below its middle
      {"DISTRIBUTING", "1, 3", "1000, 3, 1.\n", kante, kein_moment},
      {"DISTRIBUTING", "1, 6", "1000, 3, 1.\n", kante, kein_moment},
      {"DISTRIBUTING", "1, 6", "1000, 1, 2.\n1000, 3, -1.\n", kante, ""},  // towards the edge
  };
  for (const auto& f : faelle) {
    SCOPED_TRACE(std::string(f.art) + " " + f.grade + " " + f.last);
    // For the bottom face the node hangs at (2, 1, -3), straight below its middle, so a vertical
    // force has no lever. The other cases place it 2 in front of the end.
    const std::string ort = f.knoten == balken.ebene(2, 0) ? "1000, 2., 1., -3.\n" : "1000, 6., 1., 1.\n";
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(netz({balken}, ort) + coupling(f.art, 1000, f.knoten, f.grade) +
                           schritt(zeilen(balken.ebene(0, 0), "1, 3"), f.last)),
              0)
        << lauf.protokoll;
    // Both messages are counted in every case, so a case also fails if the wrong one appears. The
    // comparison yields 0 or 1 and serves as the expected count.
    for (const std::string& warnung : {kein_hebel, kein_moment})
      EXPECT_EQ(lauf.anzahl(warnung), f.warnung == warnung) << lauf.protokoll;
  }

  // A support beside the edge.
  Lauf gehalten;
  // No force acts on the reference node here; its support produces one when the edge is pushed up.
  // The check has to see reactions as well as loads.
  ASSERT_EQ(
      gehalten.rechnen(netz({balken}, "1000, 6., 1., 1.\n") + coupling("DISTRIBUTING", 1000, kante, "1, 3") +
                       schritt(zeilen(balken.ebene(0, 0), "1, 3") + "1000, 1, 3\n", std::to_string(kante[0]) + ", 3, 1.\n")),
      0)
      << gehalten.protokoll;
  EXPECT_EQ(gehalten.anzahl(kein_moment), 1) << gehalten.protokoll;

  // A node of the part itself leads the others, as in the sets of other programs: its element keeps it from turning.
  std::vector<int> stirn = balken.ebene(0, 4);
  // The leader has to leave the list, since a node can't depend on itself. No extra node is added
  // to the mesh this time.
  const int erster = stirn[0];
  stirn.erase(stirn.begin());
  Lauf lauf;
  ASSERT_EQ(lauf.rechnen(netz({balken}) + coupling("KINEMATIC", erster, stirn, "3, 3") +
                         schritt(zeilen(balken.ebene(0, 0), "1, 3"), std::to_string(erster) + ", 3, 1.\n")),
            0)
      << lauf.protokoll;
  EXPECT_EQ(lauf.anzahl(kein_hebel), 0) << lauf.protokoll;
}

// Levers that a mesh or rounded coordinates only seem to have. A face is pulled in its middle, where its nodes stand closer on
// one side, or beside it: of a wide one, too, by much less than its width. A load acts on an edge of 4 but for the last digit,
// or beside one of 1000.
TEST(Kopplungen, VerlorenerHebelOderKeiner) {
  Quader ungleich({4, 6, 3}, {0, 0, 0}, {30, 10, 10});
  // Squeezes the rows towards y = 0: the middle one goes from 5 to about 3.79, while 0 and 10 stay
  // put. The mean of the nodes is then no longer the middle of the face. The element text holds
  // only numbers and stays valid.
  for (auto& [k, ort] : ungleich.knoten) ort[1] = 10 * std::pow(ort[1] / 10, 1.4);
  const Quader breit({4, 12, 1}, {0, 0, 0}, {100, 600, 5});
  const Quader kurz({4, 2, 2}, {0, 0, 0}, {20, 4, 4}), lang({2, 20, 2}, {0, 0, 0}, {100, 1000, 20});
  // Picks a line of nodes from an end face. The exact comparison works because z is a whole number
  // at the upper side of these parts.
  const auto kante = [](const Quader& q, double x, double z) {
    std::vector<int> knoten;
    for (const int k : q.ebene(0, x))
      if (q.knoten.at(k)[2] == z) knoten.push_back(k);
    return knoten;
  };
  // `teil` is a reference, so the parts above must outlive the table. The cases come in contrasts:
  // 0.2 off the middle of a face 10 wide and 1.5 off that of one 600 wide must warn, as must 0.5
  // beside an edge of 1000, while 0.001 beside an edge of 4 must not.
  const struct {
    const Quader& teil;
    const char *art, *grade;
    std::vector<int> knoten;
    Ort ort;
    const char* last;
    int warnungen;
  } faelle[] = {{ungleich, "KINEMATIC", "1, 1", ungleich.ebene(0, 30), {30, 5, 5}, "1000, 1, 1.\n", 0},
                {ungleich, "KINEMATIC", "1, 1", ungleich.ebene(0, 30), {30, 5.2, 5}, "1000, 1, 1.\n", 1},
                {breit, "KINEMATIC", "1, 1", breit.ebene(0, 100), {100, 300, 4}, "1000, 1, 1.\n", 1},
                {kurz, "DISTRIBUTING", "1, 6", kante(kurz, 20, 4), {20.001, 2, 4}, "1000, 3, 1.\n", 0},
                {lang, "DISTRIBUTING", "1, 6", kante(lang, 100, 20), {100.5, 500, 20}, "1000, 3, 1.\n", 1}};
  for (const auto& f : faelle) {
    Lauf lauf;
    // formatiert() writes six decimals, so the offset of 0.001 survives the way into the deck.
    ASSERT_EQ(lauf.rechnen(netz({f.teil}, korvex::formatiert("1000, %f, %f, %f\n", f.ort[0], f.ort[1], f.ort[2])) +
                           coupling(f.art, 1000, f.knoten, f.grade) + schritt(zeilen(f.teil.ebene(0, 0), "1, 3"), f.last)),
              0)
        << lauf.protokoll;
    // The two couplings word the loss differently. The counts are added so that one number covers
    // both kinds.
    EXPECT_EQ(lauf.anzahl("das Moment seiner Kraft geht verloren") + lauf.anzahl("kein Moment um die Linie"), f.warnungen)
        << lauf.protokoll;
  }
}

// Three springs: K = (5 -2; -2 3), and u2 = 2 u1 leaves 9 u1 = 9.
TEST(Kopplungen, GleichungZwischenZweiFedern) {
  Lauf lauf;
  // Bars of length 1 with E = 1 have their area as stiffness: 3, 2 and 1 in a row. The equation
  // reads u(3) - 2 u(2) = 0. Put into K it gives 5 - 8 + 12 = 9 against the load 1 + 2 * 4 = 9.
  ASSERT_EQ(
      lauf.rechnen("*NODE\n1, 0., 0., 0.\n2, 1., 0., 0.\n3, 2., 0., 0.\n4, 3., 0., 0.\n*MATERIAL, NAME=M\n*ELASTIC\n1., 0.\n"
                   "*ELEMENT, TYPE=T3D2, ELSET=A\n1, 1, 2\n*SOLID SECTION, ELSET=A, MATERIAL=M\n3.\n"
                   "*ELEMENT, TYPE=T3D2, ELSET=B\n2, 2, 3\n*SOLID SECTION, ELSET=B, MATERIAL=M\n2.\n"
                   "*ELEMENT, TYPE=T3D2, ELSET=C\n3, 3, 4\n*SOLID SECTION, ELSET=C, MATERIAL=M\n1.\n"
                   "*EQUATION\n2\n3, 1, 1., 2, 1, -2.\n" +
                   schritt("1, 1, 3\n2, 2, 3\n3, 2, 3\n4, 1, 3\n", "2, 1, 1.\n3, 1, 4.\n")),
      0)
      << lauf.protokoll;
  EXPECT_NEAR(lauf.werte(231).at(2)[0], 1, 1e-6);
  EXPECT_NEAR(lauf.werte(231).at(3)[0], 2, 1e-6);
  // The ends take 3 * 1 and 1 * 2, together the applied 5. The equation itself carries nothing,
  // because 5 * 1 - 2 * 2 = 1 and -2 * 1 + 3 * 2 = 4 are already the loads.
  EXPECT_NEAR(lauf.summe(251, 0), -5, 1e-5);
}

TEST(Kopplungen, VerbundeneNetzeTragenWieEines) {
  const Quader ganz({8, 2, 2}, {0, 0, 0}, {8, 2, 2}), links({4, 2, 2}, {0, 0, 0}, {4, 2, 2});
  const Quader gleich({4, 2, 2}, {4, 0, 0}, {8, 2, 2}, 1001), feiner({6, 3, 3}, {4, 0, 0}, {8, 2, 2}, 1001);
  // Lists the elements of an end layer by stepping over whole rows: 4, 8, 12, 16 for the left
  // part, 1001, 1005 and so on for the right one. The newlines in the element text give the number
  // of elements and so the number of rows.
  const auto elemente = [](const Quader& teil, int schrittweite, int erstes) {  // at one end of a part
    std::vector<int> liste;
    for (int i = 0; i * schrittweite < static_cast<int>(std::count(teil.elemente.begin(), teil.elemente.end(), '\n')); ++i)
      liste.push_back(erstes + i * schrittweite);
    return "\n" + zeilen(liste, "");
  };
  const auto rechnen = [&](Lauf& lauf, const std::vector<Quader>& teile, const std::string& tie) {
    const std::vector<int> ende = teile.back().ebene(0, 8);
    // A total of 90 whatever the mesh: nine end nodes get 10 each, the sixteen of the finer part
    // 5.625 each.
    const std::string last = "3, " + std::to_string(-90. / ende.size());
    return lauf.rechnen(netz(teile) + tie + schritt(zeilen(teile[0].ebene(0, 0), "1, 3"), zeilen(ende, last)));
  };
  // The left part offers its upper x side S4 and the right one its lower x side S6. The right face
  // is named first and is the dependent one.
  const auto tie = [&](const Quader& rechts, int schrittweite) {
    return "*ELSET, ELSET=L" + elemente(links, 4, 4) + "*ELSET, ELSET=R" + elemente(rechts, schrittweite, 1001) +
           "*SURFACE, NAME=SL\nL, S4\n*SURFACE, NAME=SR\nR, S6\n*TIE, NAME=T\nSR, SL\n";
  };
  Lauf eines, passend, unpassend;
  ASSERT_EQ(rechnen(eines, {ganz}, ""), 0) << eines.protokoll;
  ASSERT_EQ(rechnen(passend, {links, gleich}, tie(gleich, 4)), 0) << passend.protokoll;
  ASSERT_EQ(rechnen(unpassend, {links, feiner}, tie(feiner, 6)), 0) << unpassend.protokoll;
  const auto u = eines.werte(231), v = passend.werte(231), w = unpassend.werte(231);
  const double durchbiegung = u.at(ganz.ebene(0, 8)[0])[2];
  // Nodes are matched by position, since the tied parts have other numbers. Those at x = 4 occur
  // in both parts and are checked twice, which shows that the joint doesn't open.
  for (const auto& [k, ort] : ganz.knoten)
    for (const Quader* teil : {&links, &gleich})
      for (const auto& [i, stelle] : teil->knoten)
        for (int d = 0; stelle == ort && d < 3; ++d)
          EXPECT_NEAR(v.at(i)[d], u.at(k)[d], 1e-5 * std::abs(durchbiegung)) << i << " " << d;
  EXPECT_NEAR(w.at(feiner.ebene(0, 8)[0])[2] / durchbiegung, 1, 0.05);  // a finer mesh is softer
  for (const Lauf* lauf : {&passend, &unpassend}) EXPECT_NEAR(lauf->summe(251, 2), 90, 1e-3);
}

// Two elements in a row with nodes in the middle of their edges, in one piece or tied: pulled and bent, they resist alike.
TEST(Kopplungen, VerbundeneQuadratischeElementeTragenWieEines) {
  // Corners first and then the nodes in the middle of the edges, in the order of the shell
  // element.
  const std::vector<Ort> flaeche = {{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}, {.5, 0, 0}, {1, .5, 0}, {.5, 1, 0}, {0, .5, 0}};
  std::vector<Ort> koerper;
  // Builds the solid's twenty nodes from the same square: corners below, corners above, edge
  // middles below, edge middles above. The four upright edges follow after the loop.
  for (const int anfang : {0, 4})
    for (const double z : {0., 1.})
      for (int i = anfang; i < anfang + 4; ++i) koerper.push_back({flaeche[i][0], flaeche[i][1], z});
  for (int i = 0; i < 4; ++i) koerper.push_back({flaeche[i][0], flaeche[i][1], .5});
  const struct {
    const char *typ, *section, *master;
    const std::vector<Ort>& knoten;
  } faelle[] = {{"S8R", "*SHELL SECTION, ELSET=V, MATERIAL=M\n0.2\n", "S1", flaeche},
                {"C3D20", "*SOLID SECTION, ELSET=V, MATERIAL=M\n", "S4", koerper}};
  for (const auto& fall : faelle) {
    double kraft[2][2];
    for (const bool getrennt : {false, true}) {
      // The key decides whether the joint is shared. In one piece the part is always 0, so the
      // second element finds the nodes at x = 1 again; when separate, the same place gets a second
      // number.
      std::map<std::pair<int, Ort>, int> nummern;  // by part
      std::ostringstream knoten, elemente, naht, fest, gezogen;
      for (int e = 0; e < 2; ++e) {
        elemente << e + 1;
        for (const Ort& p : fall.knoten) {
          const Ort ort = {p[0] + e, p[1], p[2]};
          // The next number is worked out before the insertion, so numbers start at 1 without
          // gaps. A known node keeps its number.
          const auto [k, neu] = nummern.try_emplace({getrennt ? e : 0, ort}, static_cast<int>(nummern.size()) + 1);
          elemente << (&p - fall.knoten.data() == 10 ? ",\n, " : ", ") << k->second;
          // A node that was found again already has its coordinates and supports in the deck;
          // writing them twice is avoided here.
          if (!neu) continue;
          knoten << k->second << ", " << ort[0] << ", " << ort[1] << ", " << ort[2] << "\n";
          if (e == 1 && ort[0] == 1) naht << k->second << "\n";
          if (ort[0] == 0) fest << k->second << ", 1, 6\n";
          if (ort[0] == 2) gezogen << k->second << ", 1, 1, 0.001\n" << k->second << ", 3, 3, 0.01\n";
        }
        elemente << "\n";
      }
      const std::string tie = "*NSET, NSET=N\n" + naht.str() +
                              "*ELSET, ELSET=E\n1\n*SURFACE, NAME=S, TYPE=NODE\nN\n*SURFACE, NAME=M\nE, " + fall.master +
                              "\n*TIE, NAME=T\nS, M\n";
      Lauf lauf;
      ASSERT_EQ(lauf.rechnen("*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*NODE\n" + knoten.str() + "*ELEMENT, TYPE=" + fall.typ +
                             ", ELSET=V\n" + elemente.str() + fall.section + (getrennt ? tie : "") +
                             schritt(fest.str() + gezogen.str())),
                0)
          << lauf.protokoll;
      for (const int richtung : {0, 1}) {
        // Component 0 is the pull and component 2 the bending. Magnitudes are added because the
        // reactions at the two ends cancel.
        kraft[getrennt][richtung] = 0;
        for (const auto& [k, werte] : lauf.werte(251)) kraft[getrennt][richtung] += std::abs(werte[2 * richtung]);
      }
    }
    for (const int richtung : {0, 1})
      EXPECT_NEAR(kraft[true][richtung] / kraft[false][richtung], 1, 1e-5) << fall.typ << richtung;
  }
}

// Around the middle of a face: nodes above and beside it may not move up or sideways, those in the corners not along the
// diagonals.
// Two plates in a row, clamped at one end. The joint must carry the bending moment, in any unit of length.
TEST(Kopplungen, VerbundeneSchalenKnickenAmStossNichtEin) {
  for (const double mm : {1., 0.001}) {
    std::ostringstream knoten, elemente, sets;
    // Both counters run on from one plate to the next, so B continues after A, and `nummer` ends
    // as the last node of the free edge.
    int nummer = 0, element = 0;
    // Nodes run fastest across the width, ny + 1 to a column. The joint therefore has five nodes
    // of A, 51 to 55, and four of B, 56 to 59, which meet only at the two corners.
    const auto platte = [&](const char* name, int nx, int ny, double anfang) {
      const int erste = nummer + 1;
      for (int i = 0; i <= nx; ++i)
        for (int j = 0; j <= ny; ++j)
          knoten << ++nummer << ", " << mm * (anfang + 50. * i / nx) << ", " << mm * 20. * j / ny << ", 0.\n";
      elemente << "*ELEMENT, TYPE=S4, ELSET=" << name << "\n";
      for (int i = 0; i < nx; ++i)
        for (int j = 0; j < ny; ++j) {
          const int a = erste + i * (ny + 1) + j;
          elemente << ++element << ", " << a << ", " << a + ny + 1 << ", " << a + ny + 2 << ", " << a + 1 << "\n";
        }
      // The first and last columns are named for the clamp, the joint and the load. For A these
      // are 1 to 5 and 51 to 55, with elements 1 to 40.
      sets << "*NSET, NSET=" << name << "_ANFANG, GENERATE\n"
           << erste << ", " << erste + ny << "\n*NSET, NSET=" << name << "_ENDE, GENERATE\n"
           << nummer - ny << ", " << nummer << "\n*ELSET, ELSET=E" << name << ", GENERATE\n"
           << element - nx * ny + 1 << ", " << element << "\n";
    };
    platte("A", 10, 4, 0);
    platte("B", 10, 3, 50);
    const double E = 210000 / mm / mm;  // the same numbers with another unit of length
    Lauf lauf;
    std::ostringstream deck;
    deck << "*NODE\n"
         << knoten.str() << elemente.str() << sets.str() << "*MATERIAL, NAME=M\n*ELASTIC\n"
         << E << ", 0.\n*SHELL SECTION, ELSET=A, MATERIAL=M\n"
         << mm << "\n*SHELL SECTION, ELSET=B, MATERIAL=M\n"
         << mm << "\n*SURFACE, NAME=M1\nEA, S1\n*SURFACE, NAME=S1, TYPE=NODE\nB_ANFANG\n*TIE, NAME=T\nS1, M1\n"
         << "*STEP\n*STATIC\n*BOUNDARY\nA_ANFANG, 1, 6\n*CLOAD\nB_ENDE, 3, 0.25\n*NODE FILE\nU\n*END STEP\n";
    ASSERT_EQ(lauf.rechnen(deck.str()), 0) << lauf.protokoll;
    const double soll = 1. * 100 * 100 * 100 / (3 * 210000. * 20 / 12);
    // The displacement comes out in the unit of the mesh and is divided by mm, so both passes aim
    // at the same number.
    EXPECT_NEAR(lauf.werte(231).at(nummer)[2] / mm, soll, 0.005 * soll) << lauf.protokoll;
  }
}

TEST(Kopplungen, ZylinderlagerLaesstNurDieDrehungZu) {
  const Quader balken({4, 2, 2}, {0, -1, -1}, {4, 1, 1});
  const std::vector<int> lager = balken.ebene(0, 0);
  const std::string netztext = netz({balken}), fest = zeilen(lager, "1, 1") + zeilen(balken.ebene(0, 4), "1, 3");
  std::ostringstream gleichungen, aufsetzer;
  for (const int k : lager) {
    const double y = balken.knoten.at(k)[1], z = balken.knoten.at(k)[2];
    // For a node off both axes, y u_y + z u_z = 0 forbids the motion away from the centre line and
    // leaves the one around it. The condition on both coordinates keeps a zero out of the leading
    // factor.
    if (y != 0 && z != 0) gleichungen << "2\n" << k << ", 2, " << y << ", " << k << ", 3, " << z << "\n";
    // On an axis the radial direction is a plain coordinate, so a support does instead of an
    // equation. The node in the very middle has no radial direction and gets neither.
    if ((y == 0) != (z == 0)) aufsetzer << k << ", " << (y == 0 ? "3, 3" : "2, 2") << "\n";
  }
  // The two corners lie opposite each other, and both forces turn the same way about x: 500 and
  // 300 times a lever of 1. The face really does rotate in its bearing.
  const std::string lasten = zeilen({lager[0]}, "2, 500.") + zeilen({lager[8]}, "3, 300.");
  Lauf zylinder, einzeln;
  ASSERT_EQ(zylinder.rechnen(netztext + "*NSET, NSET=LAGER\n" + zeilen(lager, "") + "*STEP\n*STATIC\n*BOUNDARY\n" + fest +
                             "*BOUNDARY, TYPE=ROTATION\nLAGER, 1, 0., 0., 0.\n*CLOAD\n" + lasten + "*NODE FILE\nU\n*END STEP\n"),
            0)
      << zylinder.protokoll;
  ASSERT_EQ(einzeln.rechnen(netztext + "*EQUATION\n" + gleichungen.str() + schritt(fest + aufsetzer.str(), lasten)), 0)
      << einzeln.protokoll;
  vergleichen(zylinder, einzeln, alle(balken), 1e-5);
}

// The upper block is held sideways and pushed down and sideways. A closed contact hands on the pressure alone, a fixed one
// makes one body of the two.
TEST(Kopplungen, GeschlosseneUndFesteKontakte) {
  const Quader unten({2, 2, 2}, {0, 0, 0}, {4, 4, 2}), oben({2, 2, 2}, {0, 0, 2}, {4, 4, 4}, 1001),
      ganz({2, 2, 4}, {0, 0, 0}, {4, 4, 4});
  const auto kontakt = [&](const std::string& art) {
    return "*NSET, NSET=S\n" + zeilen(oben.ebene(2, 2), "") + "*NSET, NSET=M\n" + zeilen(unten.ebene(2, 2), "") +
           "*CONTACT, NAME=K, " + art + "\nS, M\n";
  };
  // Two corners of the top are held sideways, since a contact that passes on pressure alone would
  // let the upper block slide away. The glued and the one-piece run get the same supports so that
  // they can be compared.
  const auto mit_lasten = [](const Quader& unterer, const Quader& oberer) {
    const std::vector<int> deckel = oberer.ebene(2, 4);
    return schritt(zeilen(unterer.ebene(2, 0), "1, 3") + zeilen({deckel[0], deckel[2]}, "1, 2"),
                   zeilen(deckel, "3, -100.") + zeilen({deckel[4]}, "1, 50."));
  };
  Lauf geschlossen, fest, eines;
  ASSERT_EQ(geschlossen.rechnen(netz({unten, oben}) + kontakt("CLOSED") + mit_lasten(unten, oben)), 0) << geschlossen.protokoll;
  ASSERT_EQ(fest.rechnen(netz({unten, oben}) + kontakt("FIXED") + mit_lasten(unten, oben)), 0) << fest.protokoll;
  ASSERT_EQ(eines.rechnen(netz({ganz}) + mit_lasten(ganz, ganz)), 0) << eines.protokoll;
  const Resultierende boden = lagerkraefte(geschlossen, unten, unten.ebene(2, 0), {0, 0, 0});
  // Nine nodes push with 100 each and the floor takes the 900. The 50 sideways must not reach it:
  // it stays with the two held corners.
  EXPECT_NEAR(korvex::laenge(boden.kraft - Vektor{0, 0, 900}), 0, 1e-2);
  const auto u = fest.werte(231), v = eines.werte(231);
  // The top layer of the upper block has the numbers 1019 to 1027 and that of the single block 37
  // to 45, hence the shift by 1000 - 18.
  for (const int k : oben.ebene(2, 4))
    for (int i = 0; i < 3; ++i) EXPECT_NEAR(u.at(k)[i], v.at(k - 1000 + 18)[i], 1e-5 * std::abs(v.at(45)[2])) << k << " " << i;
}

// Four blocks around an edge, each glued to the next. Two of them stand on a clamped floor, a rigid lever pulls at the other two,
// so the nodes at the seams are held, or hang on the lever, on both sides. It is as one piece.
TEST(Kopplungen, GeklebteEckenRingeUndSpinnen) {
  const Quader ganz({4, 2, 4}, {0, 0, 0}, {4, 2, 4}), unten_links({2, 2, 2}, {0, 0, 0}, {2, 2, 2}, 1001),
      unten_rechts({2, 2, 2}, {2, 0, 0}, {4, 2, 2}, 2001), oben_links({2, 2, 2}, {0, 0, 2}, {2, 2, 4}, 3001),
      oben_rechts({2, 2, 2}, {2, 0, 2}, {4, 2, 4}, 4001);
  // The seams lie at the coordinate 2, either across x or across z, so the plane can be fixed and
  // the axis passed in. The number keeps the set and contact names apart.
  const auto kleben = [](int nummer, const Quader& a, const Quader& b, int achse) {
    const std::string n = std::to_string(nummer);
    return "*NSET, NSET=S" + n + "\n" + zeilen(a.ebene(achse, 2), "") + "*NSET, NSET=M" + n + "\n" +
           zeilen(b.ebene(achse, 2), "") + "*CONTACT, NAME=K" + n + ", FIXED\nS" + n + ", M" + n + "\n";
  };
  // A part that does not reach the floor or the top gives an empty list, so one loop serves the
  // single block and the four pieces.
  const auto rechnen = [](Lauf& lauf, const std::vector<Quader>& teile, const std::string& naehte) {
    std::vector<int> boden, deckel;
    for (const Quader& teil : teile) {
      for (const int k : teil.ebene(2, 0)) boden.push_back(k);
      for (const int k : teil.ebene(2, 4)) deckel.push_back(k);
    }
    return lauf.rechnen(netz(teile, "9000, 7., 1., 5.\n") + naehte + coupling("KINEMATIC", 9000, deckel) +
                        schritt(zeilen(boden, "1, 3"), "9000, 3, -100.\n9000, 2, 40.\n"));
  };
  Lauf eines, geklebt;
  ASSERT_EQ(rechnen(eines, {ganz}, ""), 0) << eines.protokoll;
  const std::vector<Quader> teile = {unten_links, unten_rechts, oben_rechts, oben_links};
  ASSERT_EQ(rechnen(geklebt, teile,
                    kleben(1, unten_links, unten_rechts, 0) + kleben(2, unten_rechts, oben_rechts, 2) +
                        kleben(3, oben_rechts, oben_links, 0) + kleben(4, oben_links, unten_links, 2)),
            0)
      << geklebt.protokoll;
  EXPECT_EQ(geklebt.anzahl("WARNING"), 0) << geklebt.protokoll;
  EXPECT_NEAR(geklebt.summe(251, 2), 100, 0.01);
  const auto u = eines.werte(231), v = geklebt.werte(231);
  for (const Quader& teil : teile)
    for (const auto& [k, ort] : teil.knoten)
      for (const auto& [i, stelle] : ganz.knoten)
        for (int d = 0; stelle == ort && d < 3; ++d)
          EXPECT_NEAR(v.at(k)[d], u.at(i)[d], 1e-4 * std::abs(u.at(9000)[2])) << k << d;
}

// A block lies in a groove of 90 degrees, without friction: the load is shared between the two sides, and the nodes at its lowest
// edge touch both.
TEST(Kopplungen, GeschlosseneKontakteInEinerKerbe) {
  // Turns by 45 degrees about y. It takes a copy: the parts stay upright for ebene(), which can
  // only pick planes across an axis, and the numbers it returns hold for the tilted mesh too.
  const auto kippen = [](Quader teil) {
    for (auto& [k, ort] : teil.knoten) ort = {(ort[0] - ort[2]) * std::sqrt(0.5), ort[1], (ort[0] + ort[2]) * std::sqrt(0.5)};
    return teil;
  };
  const Quader block({3, 2, 3}, {0, 0, 0}, {4, 2, 4}), rechts({3, 2, 1}, {0, 0, -1}, {4, 2, 0}, 1001),
      links({1, 2, 3}, {-1, 0, 0}, {0, 2, 4}, 2001);
  const auto kontakt = [](const char* name, const std::vector<int>& slave, const std::vector<int>& master) {
    const std::string n = name;
    return "*NSET, NSET=S" + n + "\n" + zeilen(slave, "") + "*NSET, NSET=M" + n + "\n" + zeilen(master, "") +
           "*CONTACT, NAME=" + n + ", CLOSED\nS" + n + ", M" + n + "\n";
  };
  const std::vector<int> hinten = rechts.ebene(2, -1), aussen = links.ebene(0, -1);
  Lauf lauf;
  ASSERT_EQ(
      lauf.rechnen(netz({kippen(block), kippen(rechts), kippen(links)}) + kontakt("A", block.ebene(2, 0), rechts.ebene(2, 0)) +
                   kontakt("B", block.ebene(0, 0), links.ebene(0, 0)) +
                   schritt(zeilen(hinten, "1, 3") + zeilen(aussen, "1, 3") + zeilen(block.ebene(1, 0), "2, 2"),
                           zeilen(block.ebene(0, 4), "3, -5."))),
      0)
      << lauf.protokoll;
  const auto r = lauf.werte(251);
  for (const auto* seite : {&hinten, &aussen}) {
    double x = 0, z = 0;
    for (const int k : *seite) x += r.at(k)[0], z += r.at(k)[2];
    // Without friction the two sides can only push at 45 degrees. Balance then leaves one answer,
    // wherever the load stands: 30 upwards from each and 30 sideways in opposite directions.
    EXPECT_NEAR(z, 30, 0.01);
    EXPECT_NEAR(x, seite == &hinten ? -30 : 30, 0.01);
  }
}

// A sheet lies on a bar, glued all over, and both are clamped at one end. There the joint has nothing to hold: it is as if it
// began behind the clamp.
TEST(Kopplungen, KlebungInDerEinspannung) {
  const Quader stab({10, 1, 1}, {0, 0, 0}, {100, 10, 4});
  std::ostringstream blech, unten;
  // The sheet is 2 thick and its nodes lie at z = 5, so its underside rests on the bar's top at z
  // = 4.
  for (int i = 0; i <= 10; ++i)
    blech << 1001 + i << ", " << 10 * i << ", 0., 5.\n" << 2001 + i << ", " << 10 * i << ", 10., 5.\n";
  blech << "*ELEMENT, TYPE=S4, ELSET=B\n";
  for (int i = 1; i <= 10; ++i) {
    blech << 1000 + i << ", " << 1000 + i << ", " << 1001 + i << ", " << 2001 + i << ", " << 2000 + i << "\n";
    // The bar's elements and nodes start from the same number, so the first node number serves as
    // the first element number.
    unten << stab.knoten.begin()->first + i - 1 << "\n";
  }
  double weg[2];
  for (const int erster : {0, 1}) {
    std::ostringstream naht;
    // The first pass includes the two clamped nodes at x = 0 in the joint, the second begins one
    // row further on.
    for (int i = erster; i <= 10; ++i) naht << 1001 + i << "\n" << 2001 + i << "\n";
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(
                  netz({stab}) + "*NODE\n" + blech.str() + "*SHELL SECTION, ELSET=B, MATERIAL=M\n2.\n*ELSET, ELSET=E\n" +
                  unten.str() + "*NSET, NSET=N\n" + naht.str() +
                  "*SURFACE, NAME=N, TYPE=NODE\nN\n*SURFACE, NAME=O\nE, S2\n*TIE, NAME=T, ADJUST=NO\nN, O\n" +
                  schritt(zeilen(stab.ebene(0, 0), "1, 3") + "1001, 1, 6\n2001, 1, 6\n", zeilen(stab.ebene(0, 100), "3, -1."))),
              0)
        << lauf.protokoll;
    weg[erster] = lauf.werte(231).at(stab.ebene(0, 100)[0])[2];
    EXPECT_EQ(lauf.anzahl("WARNING"), 0) << lauf.protokoll;
  }
  EXPECT_NEAR(weg[0] / weg[1], 1, 1e-4);
}

// What 100 N move the reference node by, prescribed, takes 100 N.
TEST(Kopplungen, VerschobeneMitteEinerVerteilendenKopplung) {
  const Quader balken({4, 2, 2}, {0, 0, 0}, {4, 2, 2});
  const std::string anfang = netz({balken}, hebelknoten) + coupling("DISTRIBUTING", 1000, balken.ebene(0, 4)),
                    fest = zeilen(balken.ebene(0, 0), "1, 3");
  Lauf gezogen, verschoben;
  ASSERT_EQ(gezogen.rechnen(anfang + schritt(fest, "1000, 3, 100.\n")), 0) << gezogen.protokoll;
  std::ostringstream weg;
  weg.precision(9);
  // The value goes into the support block as the only prescribed direction of the reference node.
  // The others stay free, as they were under the load.
  weg << "1000, 3, 3, " << gezogen.werte(231).at(1000)[2] << "\n";
  ASSERT_EQ(verschoben.rechnen(anfang + schritt(fest + weg.str())), 0) << verschoben.protokoll;
  EXPECT_NEAR(verschoben.werte(251).at(1000)[2], 100, 0.01);
  vergleichen(verschoben, gezogen, alle(balken), 1e-4);
}

// Both sides of a glued joint are held. One that is moved as well tears it open.
TEST(Kopplungen, VorgegebeneWerteOeffnenEineVerbindung) {
  const Quader unten({2, 2, 2}, {0, 0, 0}, {4, 4, 2}), oben({2, 2, 2}, {0, 0, 2}, {4, 4, 4}, 1001);
  for (const bool offen : {false, true}) {
    Lauf lauf;
    // The top layer of the lower block is elements 5 to 8, and their side S2 is the joint. In the
    // second pass the dependent side is prescribed 0.01 while the other is held at zero, which no
    // tie can satisfy.
    ASSERT_EQ(lauf.rechnen(netz({unten, oben}) + "*ELSET, ELSET=EU\n" + zeilen({5, 6, 7, 8}, "") + "*NSET, NSET=S\n" +
                           zeilen(oben.ebene(2, 2), "") +
                           "*SURFACE, NAME=S, TYPE=NODE\nS\n*SURFACE, NAME=M\nEU, S2\n*TIE, NAME=NAHT_7\nS, M\n" +
                           schritt(zeilen(unten.ebene(2, 2), "1, 3") + zeilen(oben.ebene(2, 2), offen ? "1, 3, 0.01" : "1, 3"))),
              0)
        << lauf.protokoll;
    // The message must name the tie and begin its list with the first node of the upper block.
    // `offen` is the expected count: once when torn, not at all when both sides agree.
    EXPECT_EQ(lauf.anzahl(" Die vorgegebenen Werte passen nicht zur Verbindung > NAHT_7 <, sie ist dort offen:\n Knoten 1001, "),
              offen)
        << lauf.protokoll;
  }
}

// A block on a plate, glued or sliding: whoever is named first, and with its face alone or all of its nodes. The plate's elements
// are as large as the block, or one carries it.
TEST(Kopplungen, JederDarfZuerstGenanntWerden) {
  const Quader klotz({2, 2, 2}, {40, 20, 5}, {60, 40, 25}, 2001);
  for (const int teile : {5, 1}) {
    // Five pieces along the plate make elements of 20 x 20, the size of the block's foot. For a
    // single piece 1 * 3 / 5 would be 0, so that case is set to one element across.
    const Quader platte({teile, teile == 1 ? 1 : teile * 3 / 5, 2}, {0, 0, 0}, {100, 60, 5});
    const std::vector<int> deckel = klotz.ebene(2, 25);
    const auto senkung = [&](const std::string& art, const std::string& sets) {
      const auto set = [](const char* name, const std::vector<int>& knoten) {
        return std::string("*NSET, NSET=") + name + "\n" + zeilen(knoten, "");
      };
      std::vector<int> ganze_platte, ganzer_klotz;
      for (const auto& [k, ort] : platte.knoten) ganze_platte.push_back(k);
      for (const auto& [k, ort] : klotz.knoten) ganzer_klotz.push_back(k);
      Lauf lauf;
      EXPECT_EQ(lauf.rechnen(netz({platte, klotz}) + set("OBEN", platte.ebene(2, 5)) + set("SOHLE", klotz.ebene(2, 5)) +
                             set("PLATTE", ganze_platte) + set("KLOTZ", ganzer_klotz) + "*CONTACT, NAME=K, " + art + "\n" + sets +
                             "\n" +
                             schritt(zeilen(platte.ebene(0, 0), "1, 3") + zeilen(platte.ebene(0, 100), "1, 3") +
                                         (art == "FIXED" ? "" : zeilen(deckel, "1, 2")),
                                     zeilen(deckel, "3, -10."))),
                0)
          << lauf.protokoll;
      EXPECT_EQ(lauf.anzahl("WARNING"), 0) << lauf.protokoll;
      return lauf.werte(231).at(deckel[4])[2];
    };
    for (const std::string art : {"FIXED", "CLOSED"}) {
      const double klotz_zuerst = senkung(art, "SOHLE, OBEN"), platte_zuerst = senkung(art, "OBEN, SOHLE");
      // Which side depends on the other changes the stiffness of the joint a little on such coarse
      // meshes, so 15 percent are allowed. Naming whole parts instead of faces must change
      // nothing: the lines below ask for 1e-5.
      EXPECT_NEAR(platte_zuerst / klotz_zuerst, 1, 0.15) << art << teile;
      EXPECT_NEAR(senkung(art, "KLOTZ, PLATTE") / klotz_zuerst, 1, 1e-5) << art << teile;
      EXPECT_NEAR(senkung(art, "PLATTE, KLOTZ") / platte_zuerst, 1, 1e-5) << art << teile;
    }
  }
}

// Two sheets of 2, glued one on the other, bend as one of 4. Glued to a block by its edge, a sheet is clamped.
TEST(Kopplungen, GeklebteBlecheBiegenSichAlsEines) {
  // Nodes come in pairs across the width. An element takes the number of its first node and so
  // counts in twos, which is why the element set is generated with a step of 2: 1, 3 up to 39 for
  // the strip of twenty.
  const auto streifen = [](const char* name, int erster, double hoehe, int teile) {
    std::ostringstream text;
    text << "*NODE\n";
    for (int i = 0; i <= teile; ++i)
      for (const int j : {0, 1})
        text << erster + 2 * i + j << ", " << 100. * i / teile << ", " << 10 * j << ", " << hoehe << "\n";
    text << "*ELEMENT, TYPE=S4, ELSET=" << name << "\n";
    for (int i = 0; i < teile; ++i) {
      const int k = erster + 2 * i;
      text << k << ", " << k << ", " << k + 2 << ", " << k + 3 << ", " << k + 1 << "\n";
    }
    text << "*ELSET, ELSET=" << name << ", GENERATE\n" << erster << ", " << erster + 2 * teile - 2 << ", 2\n";
    text << "*NSET, NSET=" << name << ", GENERATE\n" << erster << ", " << erster + 2 * teile + 1 << "\n";
    return text.str() + "*SHELL SECTION, ELSET=" + name + ", MATERIAL=M\n2.\n";
  };
  // The sheet's edge at x = 0, z = 0 meets the middle of the block's face, so the block has
  // material above and below to resist its turning.
  const Quader block({2, 2, 2}, {-20, -5, -10}, {0, 15, 10}, 2001);
  const std::string flaechen = "*SURFACE, NAME=FO\nO, S1\n*SURFACE, NAME=FU\nU, S1\n", oben = streifen("O", 1001, 2, 24),
                    alle = "*NSET, NSET=B, GENERATE\n2001, 2027\n", last = "41, 3, -1.\n42, 3, -1.\n";
  // Tip deflection of one sheet of thickness 2 under two loads of 1: 2e6 / 4.2e6, about 0.476.
  // Twice the thickness is eight times as stiff, so a true bond gives an eighth of it; sheets that
  // merely slid on each other would give half.
  const double weich = 2 * 100. * 100 * 100 / (3 * 210000. * 10 * 8 / 12);
  // For the pair just the lower sheet is clamped, so the upper one works through the glue alone.
  // With the block the sheet itself has no support: the far side of the block is held, and the
  // joint must pass on the whole bending moment.
  const struct {
    std::string netz, naht, lager;
    double senkung;
  } faelle[] = {
      {netz({}) + oben, flaechen + "*TIE, NAME=T\nFO, FU\n", "1, 1, 6\n2, 1, 6\n", weich / 8},
      {netz({}) + oben, "*CONTACT, NAME=T, FIXED\nU, O\n", "1, 1, 6\n2, 1, 6\n", weich / 8},
      {netz({block}), alle + "*CONTACT, NAME=T, FIXED\nU, B\n", zeilen(block.ebene(0, -20), "1, 3"), weich},
      {netz({block}), alle + "*CONTACT, NAME=T, FIXED\nB, U\n", zeilen(block.ebene(0, -20), "1, 3"), weich},
  };
  for (const auto& f : faelle) {
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(f.netz + streifen("U", 1, 0, 20) + f.naht + schritt(f.lager, last)), 0) << lauf.protokoll;
    EXPECT_NEAR(-lauf.werte(231).at(41)[2] / f.senkung, 1, 0.05) << f.naht << lauf.protokoll;
  }
}

// A doubler whose nodes miss those of its sheet by a hair: nothing but that asks for their spin.
TEST(Kopplungen, DopplerMitHauch) {
  constexpr const char* eben =
      "1, 0, 0, 0\n2, 10, 0, 0\n3, 30, 0, 0\n4, 50, 0, 0\n5, 0, 10, 0\n6, 10, 10, 0\n7, 30, 10, 0\n8, 50, 10, 0\n"
      "12, 10, 0, 1\n13, 30, 0, 1\n14, 50, 0, 1\n16, 10, 10, 1\n17, 30, 10, 1\n18, 50, 10, 1\n";
  // The same nodes, each coordinate off by less than 5e-5. The sheets have different element edges
  // from the doubler in nothing but these digits, so the deflection must stay the same to a
  // thousandth.
  constexpr const char* hauch =
      "1, 0, 4.5e-5, -3.6e-5\n2, 10.000045, -1.9e-5, -8e-6\n3, 30.000033, -9e-6, 5e-6\n4, 49.999953, 2.5e-5, 4e-6\n"
      "5, -1.7e-5, 10.000029, -2e-5\n6, 9.999995, 9.999963, -1e-5\n7, 29.99997, 9.999976, 2.5e-5\n8, 49.999978, 9.999999, 4.8e-5\n"
      "12, 10.000046, 2.2e-5, 1.000004\n13, 29.999978, -3.4e-5, 1.000047\n14, 50.000002, -3.8e-5, 1.000012\n"
      "16, 10.000028, 10.000011, 1.000042\n17, 29.999954, 10.000003, 0.999996\n18, 49.999956, 10.000014, 1.000035\n";
  std::vector<double> wege;
  for (const char* knoten : {eben, hauch}) {
    Lauf lauf;
    ASSERT_EQ(
        lauf.rechnen(
            "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*NODE\n" + std::string(knoten) +
            "*ELEMENT, TYPE=S4, ELSET=BLECH\n1, 1, 2, 6, 5\n2, 2, 3, 7, 6\n3, 3, 4, 8, 7\n" +
            "*ELEMENT, TYPE=S4, ELSET=DOPPLER\n12, 12, 13, 17, 16\n13, 13, 14, 18, 17\n" +
            "*SHELL SECTION, ELSET=BLECH, MATERIAL=M\n1.\n*SHELL SECTION, ELSET=DOPPLER, MATERIAL=M\n1.\n" +
            "*ELSET, ELSET=UNTEN\n2, 3\n*ELSET, ELSET=OBEN\n12, 13\n*SURFACE, NAME=O\nOBEN, S1\n*SURFACE, NAME=U\nUNTEN, S1\n" +
            "*TIE, NAME=T\nO, U\n*STEP\n*STATIC\n*BOUNDARY\n1, 1, 6\n5, 1, 6\n*CLOAD\n4, 3, -1.\n8, 3, -1.\n" +
            "*NODE FILE\nU\n*END STEP\n"),
        0)
        << lauf.protokoll;
    wege.push_back(lauf.werte(231).at(4)[2]);
  }
  EXPECT_NEAR(wege[1] / wege[0], 1, 1e-3);
}

TEST(Kopplungen, VerbindungOhneKnotenWirdGenannt) {
  const Quader unten({1, 1, 1}, {0, 0, 0}, {1, 1, 1}), daneben({1, 1, 1}, {5, 5, 1}, {6, 6, 2}, 101);
  for (const std::string art : {"FIXED", "CLOSED"}) {
    Lauf lauf;
    // The status is not looked at, since the subject is the message. The faces lie in one plane
    // but 4 apart in x and y, so no node of one finds a partner on the other.
    lauf.rechnen(netz({unten, daneben}) + "*NSET, NSET=A\n" + zeilen(unten.ebene(2, 1), "") + "*NSET, NSET=B\n" +
                 zeilen(daneben.ebene(2, 1), "") + "*CONTACT, NAME=FUSS, " + art + "\nA, B\n" +
                 schritt(zeilen(unten.ebene(2, 0), "1, 3") + zeilen(daneben.ebene(2, 2), "1, 3")));
    // The message must be followed by the name of the contact, so that a deck with several joints
    // shows which one is meant.
    EXPECT_NE(lauf.protokoll.find(std::string(korvex::naht_ohne_knoten) + "\n (CONTACT-Definition > FUSS <)"), std::string::npos)
        << lauf.protokoll;
  }
}

TEST(Kopplungen, MeldungenNennenKnotenUndFreiheitsgrad) {
  const Quader balken({4, 2, 2}, {0, 0, 0}, {4, 2, 2});
  const std::string anfang = netz({balken}, hebelknoten) + coupling("KINEMATIC", 1000, balken.ebene(0, 4));
  const std::string fest = zeilen(balken.ebene(0, 0), "1, 3");
  // A second coupling with names of its own, for directions 1 and 2. Depending on the arguments it
  // takes a node that already follows, or makes the first coupling's reference node follow
  // another.
  const auto zweite = [](const char* referenz, const char* knoten) {
    return std::string("*COUPLING, CONSTRAINT NAME=D, REF NODE=") + referenz +
           ", SURFACE=G\n*KINEMATIC\n1, 2\n*SURFACE, NAME=G, TYPE=NODE\n" + knoten + ", 1.\n";
  };
  // Supports on dependent nodes bring one warning for both nodes together and the run goes on. A
  // node that would have to follow two leaders, or lead and follow at once, ends it with status 1.
  const struct {
    std::string kopplung, lager, meldung;
    int status, warnungen;
  } faelle[] = {
      {"", "", "", 0, 0},
      {"", "5, 2, 3\n10, 1, 1\n", " Knoten 5, Freiheitsgrade 2, 3\n Knoten 10, Freiheitsgrade 1\n", 0, 1},
      {zweite("1", "5"), "", " Die Freiheitsgrade > 1, 2 < des Knotens > 5 < sind\n in mehreren RBE als abhhaengig definiert", 1,
       0},
      {zweite("5", "1000"), "", " Die Freiheitsgrade > 1, 2 < des Knotens > 1000 < sind\n in mehreren COUPLING", 1, 0},
  };
  for (const auto& fall : faelle) {
    Lauf lauf;
    // The status is compared with EXPECT, because a failed run is the wanted result in two of the
    // cases and the log is examined either way.
    EXPECT_EQ(lauf.rechnen(anfang + fall.kopplung + schritt(fest + fall.lager, "1000, 3, -100.\n")), fall.status)
        << lauf.protokoll;
    EXPECT_NE(lauf.protokoll.find(fall.meldung), std::string::npos) << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl(">>> WARNING <<<"), fall.warnungen) << lauf.protokoll;
  }
}
