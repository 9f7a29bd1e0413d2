// Flows, compared with what is known of them.
#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>

#include "laeufe/lauf.h"

namespace {

using Ort = std::array<double, 3>;

// A box with n[0] x n[1] x n[2] steps from node to node, cut into elements of one type: two steps long where they have nodes on
// their edges. Its first axis can be laid along y or z instead of x.
struct Kasten {
  // The first letter decides between a plane and a solid box, and the exact name picks the cutting
  // of the cells in zellteile(). A name not listed there is cut like C3D4 into six tetrahedra, so
  // a new element type needs its own line there.
  std::string typ;
  // For C3D10 these must be even, because a cell takes two steps and the nodes between its corners
  // lie on the odd places. In a plane box n[2] counts for nothing.
  std::array<int, 3> n;
  // Lengths along the box's own axes, before drehung lays them into the deck. Predicates given to
  // menge() and places from ort() use these axes, too.
  Ort groesse;
  int drehung = 0;
  double schief = 0;  // by which share of a step the nodes inside leave their rows

  bool eben() const { return typ[0] == 'S'; }
  // A plane box has a single layer of nodes whatever n[2] says: {4, 8, 1} gives 5 x 9 x 1 = 45
  // nodes as S4, and 5 x 9 x 2 = 90 as C3D8.
  int punkte(int a) const { return a == 2 && eben() ? 1 : n[a] + 1; }
  // Numbers start at 1 and run fastest along the first axis, then the second. With 5 nodes along
  // the first axis, knoten(2, 3, 0) = 1 + 2 + 5 * 3 = 18. ort() is the inverse, so the two must
  // change together; several tests also write such numbers straight into the deck.
  int knoten(int i, int j, int k) const { return 1 + i + punkte(0) * (j + punkte(1) * k); }
  int anzahl() const { return punkte(0) * punkte(1) * punkte(2); }

  // Of the three axes of the box, whatever the place it has in the deck.
  Ort ort(int nummer) const {
    // Undoes knoten(): for 18 in a box with 5 x 9 nodes per layer i is 17, which gives column 17 %
    // 5 = 2, row 17 % 45 / 5 = 3 and layer 0.
    const int i = nummer - 1, ebene = punkte(0) * punkte(1);
    // The whole-number divisions come first from left to right, and only then does a length turn
    // the product into a double. In the reverse order the row would become a fraction.
    return {i % punkte(0) * groesse[0] / n[0], i % ebene / punkte(0) * groesse[1] / n[1], i / ebene * groesse[2] / n[2]};
  }
  // Exchanges the axes in a cycle, so a right-handed box stays right-handed and no element turns
  // inside out. With drehung = 1 the first axis lies along y, the second along z and the third
  // along x. Results in the deck's axes are read back with werte[achse(a)].
  int achse(int a) const { return (a + drehung) % 3; }
  // A coordinate is moved only where it lies strictly inside the box. A node on a wall may slide
  // along it but never leaves it, so the sets that menge() makes from the straight places still
  // fit the crooked mesh.
  Ort schiefer_ort(int nummer) const {
    Ort x = ort(nummer);
    // The sine of the node number gives the same shifts in each run and stays within 1. With
    // schief = 0.3 two neighbours approach each other by at most 0.6 of a step, so they keep their
    // order.
    for (std::size_t a = 0; a < (eben() ? 2 : 3); ++a)
      if (x[a] > 1e-6 && x[a] < groesse[a] - 1e-6)
        x[a] += schief * groesse[a] / n[a] * std::sin(7. * nummer + 2. * static_cast<double>(a));
    return x;
  }

  // Nodes first, then one element set A, numbered from 1 without gaps in the order of the cells.
  // Tests cut this text at *ELEMENT or put a second *ELEMENT line in front of a certain number, so
  // order and line format are part of what they rely on.
  std::string netz() const {
    std::string text = "*NODE\n";
    for (int k = 1; k <= anzahl(); ++k) {
      Ort x{};
      // The coordinate of box axis a goes to the deck axis that achse(a) names. With drehung = 1
      // the box place (x, y, z) is written as (z, x, y).
      for (int a = 0; a < 3; ++a) x[achse(a)] = schiefer_ort(k)[a];
      text += korvex::formatiert("%i, %.9f, %.9f, %.9f\n", k, x[0], x[1], x[2]);
    }
    text += "*ELEMENT, ELSET=A, TYPE=" + typ + "\n";
    // Quadratic tetrahedra have nodes on their edges, so their cells reach over two steps and use
    // the place between as the middle of an edge.
    const int s = typ == "C3D10" ? 2 : 1;
    int element = 0;
    for (int k = 0; k < (eben() ? 1 : n[2]); k += s)
      for (int j = 0; j < n[1]; j += s)
        for (int i = 0; i < n[0]; i += s)
          for (const std::string_view ecken : zellteile()) {
            // Each digit in a string of zellteile() is a corner of the cell, and its bits say
            // along which axes to go s steps further. Digit 3 is 1 + 2, thus knoten(i + s, j + s,
            // k).
            const auto ecke = [&](std::size_t e) {
              const int z = ecken[e] - '0';
              return knoten(i + s * (z & 1), j + s * (z >> 1 & 1), k + s * (z >> 2));
            };
            // The count goes on through the parts of a cell: the six tetrahedra of the first cell
            // are 1 to 6, those of the second 7 to 12. schwerkraft() and the tests that split a
            // mesh work out numbers from this.
            text += std::to_string(++element);
            for (std::size_t e = 0; e < ecken.size(); ++e) text += ", " + std::to_string(ecke(e));
            // Node numbers are linear in i, j and k, and the corners of a cell differ by 0 or 2
            // steps, so the mean of two corner numbers is the number of the node midway. With 5
            // nodes in a row, corners 1 and 13 lie at (0, 0) and (2, 2), and 7 is the node at (1,
            // 1). The pairs follow the order in which C3D10 expects its edge nodes.
            if (s == 2)
              for (const auto& [a, b] : {std::pair(0, 1), {1, 2}, {2, 0}, {0, 3}, {1, 3}, {2, 3}})
                text += ", " + std::to_string((ecke(static_cast<std::size_t>(a)) + ecke(static_cast<std::size_t>(b))) / 2);
            text += "\n";
          }
    return text;
  }

  // Corners of a cell by the bits of their place: 1 along the first axis, 2 along the second, 4 along the third.
  std::vector<std::string_view> zellteile() const {
    // The corners go round the square, hence 0, 1, 3, 2 and not 0, 1, 2, 3, which would cross over
    // itself.
    if (typ == "S4") return {"0132"};
    // Both triangles share the diagonal from corner 0 to corner 3. As each cell is cut the same
    // way, neighbours meet edge to edge.
    if (typ == "S3") return {"013", "032"};
    if (typ == "C3D8") return {"01324576"};
    // Two prisms, each with its lower triangle first and then the upper one in the same order,
    // divided by the plane through corners 0, 3, 4 and 7.
    if (typ == "C3D6") return {"013457", "032476"};
    // All six tetrahedra contain the diagonal from corner 0 to corner 7. Opposite faces of the
    // cell are cut along parallel diagonals, which is what lets neighbouring cells fit together
    // without gaps.
    return {"0137", "0327", "0267", "0647", "0457", "0517"};
  }

  // The predicate sees the straight place in the axes of the box, neither turned nor made crooked,
  // so one lambda serves each drehung and schief. If nothing matches, a set without nodes is
  // written.
  template <class F>
  std::string menge(const char* name, F drin) const {
    std::string text = std::string("*NSET, NSET=") + name + "\n";
    for (int k = 1; k <= anzahl(); ++k)
      if (drin(ort(k))) text += std::to_string(k) + "\n";
    return text;
  }

  // With heat the fixed values 6 and 2 give a diffusivity of 6 / (2 rho); at a density of 3 that
  // is 1, which the tests with heat build on. Nine decimals are the limit for viscosity and
  // density: 1e-9 still appears, anything below half of that would be written as zero.
  std::string material(double viskositaet, double dichte, const std::string& physik = "FLUID") const {
    return korvex::formatiert("*MATERIAL, NAME=M\n*VISCOSITY\n%.9f\n*DENSITY\n%.9f\n", viskositaet, dichte) +
           (physik == "FLUID" ? "" : "*CONDUCTIVITY\n6.\n*SPECIFIC HEAT\n2.\n") +
           (eben() ? "*SHELL SECTION, ELSET=A, MATERIAL=M\n1.\n" : "*SOLID SECTION, ELSET=A, MATERIAL=M\n") +
           "*SECTION PHYSICS, TYPE=" + physik + "\nA\n";
  }

  // A condition on the velocity along one axis of the box, or on all.
  std::string geschwindigkeit(const char* set, int a, double wert) const {
    // Takes an axis of the box and writes the deck's component 1 to 3, so a turned box needs no
    // other call. The pressure is component 4 and has no direction; the tests write it by hand.
    return korvex::formatiert("%s, %i, %i, %.9f\n", set, achse(a) + 1, achse(a) + 1, wert);
  }
};

// Places come from divisions such as 3 * 0.2 / 5 and miss the round number by a rounding error.
// The bound is absolute, so it only tells nodes apart that are farther than 1e-6 from each other.
bool gleich(double a, double b) { return std::abs(a - b) < 1e-6; }

// Water slides along the walls of a tank, but not through them. In a closed one the top holds the pressure.
std::string tank(const Kasten& k) {
  // Sets WAND0 and WAND1 hold the nodes at both ends of their axis. A node in a corner is in both,
  // and each set later stops only its own direction.
  std::string text;
  for (int a = 0; a < 3; ++a)
    text += k.menge(korvex::formatiert("WAND%i", a).c_str(), [&](const Ort& x) {
      // For the third axis the set takes every node, not just the two ends: nothing moves along
      // it, which makes even a solid box a plane problem.
      const double groesse = k.groesse[a];
      return a == 2 || gleich(x[a], 0) || gleich(x[a], groesse);
    });
  return text;
}
// Each set is held only across its own wall, so the water may slide along it. The pressure is left
// open here; a closed tank without a free surface still needs one node with component 4 given.
std::string tankwaende(const Kasten& k) {
  return "*BOUNDARY, TYPE=FLUID\n" + k.geschwindigkeit("WAND0", 0, 0) + k.geschwindigkeit("WAND1", 1, 0) +
         k.geschwindigkeit("WAND2", 2, 0);
}
// The vector g is in the axes of the box and is turned into those of the deck, so "down" remains
// the second axis of the box in a turned one. Length and direction both lie in the three numbers;
// there is no separate factor.
std::string schwerkraft(const Kasten& k, const double* g) {
  double a[3];
  for (int i = 0; i < 3; ++i) a[k.achse(i)] = g[i];
  // The set WASSER has to end at the last element that netz() wrote. For C3D10 a cell fills 2 x 2
  // x 2 steps, hence the division by 8 before the multiplication: {4, 10, 2} gives 80 / 8 * 6 =
  // 60.
  return "*ELSET, ELSET=WASSER, GENERATE\n1, " +
         std::to_string(k.n[0] * k.n[1] * (k.eben() ? 1 : k.n[2]) / (k.typ == "C3D10" ? 8 : 1) *
                        static_cast<int>(k.zellteile().size())) +
         korvex::formatiert(", 1\n*DLOAD\nWASSER, GRAV, %.6f, %.6f, %.6f\n", a[0], a[1], a[2]);
}

// No run here has nearly so many increments, so what is read from such a deck is the state at the
// end of the step. It also closes the step and therefore has to come last.
const std::string ausgabe = "*NODE FILE, FREQUENCY=100000\nFL\n*END STEP\n";

// Between two resting walls a pressure drives u = 4 y (1 - y).
std::string kanal(const Kasten& k, const std::string& parameter = "") {
  // Length 2 and height 1 are fixed here and not taken from k, so the box must have just this
  // size, otherwise the walls or the outflow find no nodes. The drop 8 nu rho L = 1.6 then gives a
  // highest speed of 1 halfway between the walls.
  constexpr double nu = 0.05, rho = 2, laenge = 2;
  const auto wand = [](const Ort& x) { return gleich(x[1], 0) || gleich(x[1], 1); };
  // What is in parameter continues the first line, so it has to begin with a comma. AufHalbemWeg
  // looks for the text ", ITERATION=500" in the finished deck and must change along with it.
  std::string deck = "*PARAMETER, ITERATION=500" + parameter + "\n" + k.netz() +
                     k.menge("ALLE", [](const Ort&) { return true; }) + k.menge("WAND", wand) +
                     k.menge("EIN", [](const Ort& x) { return gleich(x[0], 0); }) +
                     k.menge("AUS", [](const Ort& x) { return gleich(x[0], laenge); }) +
                     k.menge("OFFEN", [](const Ort& x) { return gleich(x[0], 0) || gleich(x[0], laenge); }) + k.material(nu, rho);
  // The flow is held across the open ends, so that it comes in and leaves straight. The walls hold
  // components 1 to 3 at once and need no turning, and a pressure at both ends takes the place of
  // a given speed.
  deck += "*STEP\n*STATIC\n*BOUNDARY, TYPE=FLUID\n" + k.geschwindigkeit("ALLE", 2, 0) + k.geschwindigkeit("OFFEN", 1, 0) +
          "WAND, 1, 3, 0.\n" + korvex::formatiert("EIN, 4, 4, %.9f\nAUS, 4, 4, 0.\n", 8 * nu * rho * laenge);
  return deck + ausgabe;
}

// Between two resting walls: to flow at v on average, the pressure falls by 12 mu v / h^2.
std::string spalt(const Kasten& k, double nu, double v, int iterationen, const std::string& schritt, const std::string& rand) {
  constexpr double rho = 900;
  // Length and height come from the box here, unlike in kanal(). The conditions below are written
  // in the axes of the deck, so only a box with drehung = 0 fits.
  const auto [laenge, h, _] = k.groesse;
  // Both schritt and rand are pasted in as whole lines and must end with a line break. For nu =
  // 1e-5, v = 0.1333, h = 0.01 and a length of 0.5 the pressure at the inflow becomes 12 * 1e-5 *
  // 900 * 0.1333 / 1e-4 * 0.5 = 72.
  return korvex::formatiert("*PARAMETER, ITERATION=%i\n", iterationen) + k.netz() +
         k.menge("ALLE", [](const Ort&) { return true; }) +
         k.menge("WAND", [h](const Ort& x) { return gleich(x[1], 0) || gleich(x[1], h); }) +
         k.menge("EIN", [](const Ort& x) { return gleich(x[0], 0); }) +
         k.menge("AUS", [laenge](const Ort& x) { return gleich(x[0], laenge); }) + k.material(nu, rho) + "*STEP\n" + schritt +
         "*BOUNDARY, TYPE=FLUID\nALLE, 3, 3, 0.\nWAND, 1, 2, 0.\n" + rand +
         korvex::formatiert("EIN, 4, 4, %.9f\nAUS, 4, 4, 0.\n", 12 * nu * rho * v / (h * h) * laenge) +
         "*NODE FILE\nFL\n*END STEP\n";
}

}  // namespace

// Runs one and the same channel through each element type, and for C3D8 through all three
// positions in space, then compares speed and pressure at each node with the exact parabola and
// the straight fall of the pressure.
TEST(Stroemung, EbenerKanal) {
  const std::array<int, 3> n = {4, 8, 1};
  const Ort groesse = {2, 1, 0.2};
  // The size has to be the one that kanal() assumes. C3D10 gets two steps through the thickness,
  // since one of its cells needs both.
  for (const Kasten& k : {Kasten{"S4", n, groesse}, Kasten{"S3", n, groesse, 1}, Kasten{"C3D8", n, groesse, 0},
                          Kasten{"C3D8", n, groesse, 1}, Kasten{"C3D8", n, groesse, 2}, Kasten{"C3D6", n, groesse},
                          Kasten{"C3D4", n, groesse}, Kasten{"C3D10", {4, 8, 2}, groesse}}) {
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(kanal(k)), 0) << k.typ << lauf.protokoll;
    const double genau = k.typ == "C3D10" ? 0.035 : 1e-3;  // its small ones do not lie in rows
    for (const auto& [knoten, werte] : lauf.werte(korvex::EB_STROEMUNG)) {
      const double y = k.ort(knoten)[1];
      // The first three values of a node are the velocity in the axes of the deck, so the one
      // along the channel is found through achse(0). Its place y, on the other hand, comes from
      // the box.
      EXPECT_NEAR(werte[k.achse(0)], 4 * y * (1 - y), genau) << k.typ << k.drehung << knoten;
      // The pressure falls from 1.6 to 0 over a length of 2, thus by 0.8 for each unit.
      EXPECT_NEAR(werte[3], 0.8 * (2 - k.ort(knoten)[0]), genau) << k.typ << k.drehung << knoten;
    }
  }
}

// A long gap, whose flow is the same all along it: within an iteration the velocity across is nothing but rounding errors, and
// where fluid comes in freely the matrix is no longer positive.
TEST(Stroemung, LangerSpalt) {
  // The mean speed for which spalt() chooses the pressure. What is checked is therefore whether
  // the run finds its way back from the pressure to this speed.
  constexpr double v = 0.1333;
  const Kasten k{"S4", {40, 20, 1}, {0.5, 0.01, 1}};
  // Over time the flow starts from rest. A disturbance across the gap dies away within about h^2 /
  // (pi^2 nu) = 1, so after 20 the result may be compared with the steady one.
  for (const char* schritt : {"*STATIC\n", "*DYNAMIC\n10., 20.\n"}) {
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(spalt(k, 1e-5, v, 300, schritt, "EIN, 2, 2, 0.\nAUS, 2, 2, 0.\n")), 0) << schritt << lauf.protokoll;
    // spalt() asks for output without a frequency, so a run over time may leave several blocks.
    // Only the last one is near the steady state.
    const auto werte = lauf.werte(korvex::EB_STROEMUNG, static_cast<int>(lauf.bloecke.size()) - 1);
    double mittel = 0;
    // Adds up the column of nodes at half the length. The 21 values are divided by 20 because the
    // two at the walls are zero, which makes this the trapezoidal rule. For a parabola it lies 1 /
    // 20^2 = 0.25 percent too low, well inside the 2 percent allowed.
    for (int j = 0; j <= k.n[1]; ++j) mittel += werte.at(k.knoten(k.n[0] / 2, j, 0))[0] / k.n[1];
    EXPECT_NEAR(mittel, v, 0.02 * v) << schritt;
  }
}

// What a pressure drives in comes in askew unless the deck holds it along the edge. Slow oil doesn't, and what leaves may do as
// it likes. A flow that was refused tells no more than that nothing holds it.
TEST(Stroemung, SchraegerZustrom) {
  // The two last numbers say how often each message has to appear. Holding the cross flow at the
  // outflow changes nothing about the inflow, so the first two rows expect the same; only the line
  // for EIN or the hundredfold viscosity silences the message. The rows with 5 iterations stop too
  // early and are refused.
  const struct {
    double nu;
    const char* rand;
    int iterationen, schraeg, ohne_richtung;
  } faelle[] = {{1e-5, "", 600, 1, 0}, {1e-5, "AUS, 2, 2, 0.\n", 600, 1, 0}, {1e-5, "EIN, 2, 2, 0.\n", 600, 0, 0},
                {1e-3, "", 600, 0, 0}, {1e-5, "AUS, 2, 2, 0.\n", 5, 0, 1},   {1e-5, "EIN, 2, 2, 0.\n", 5, 0, 0}};
  const Kasten k{"S4", {16, 12, 1}, {0.1, 0.01, 1}};
  for (const auto& fall : faelle) {
    Lauf lauf;
    const int status = lauf.rechnen(spalt(k, fall.nu, 0.1, fall.iterationen, "*STATIC\n", fall.rand));
    // Only the rows with 5 iterations may fail. The comparison of two truth values also catches a
    // run that succeeds although it was stopped that early.
    EXPECT_EQ(status != 0, fall.iterationen == 5) << fall.nu << fall.rand << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl("stroemt das Fluid schraeg herein"), fall.schraeg) << fall.nu << fall.rand << lauf.protokoll;
    // The second message belongs to refused flows alone, and only if the inflow isn't held: of the
    // two rows with 5 iterations the one with EIN must stay silent.
    EXPECT_EQ(lauf.anzahl("nichts haelt es dabei gerade"), fall.ohne_richtung) << fall.rand << lauf.protokoll;
  }
}

// The plane channel in a bent sheet: the flow follows it round the corner.
TEST(Stroemung, GebogenerKanal) {
  // The radius is chosen so that a quarter of the circle is as long as the flat channel: 2 * 2 /
  // pi = 1.273, times pi / 2 gives 2 again. Along the arc the solution of the flat channel can
  // thus be used unchanged.
  constexpr double nu = 0.05, laenge = 2, radius = 2 * laenge / M_PI;
  for (const char* typ : {"S4", "S3"}) {
    const Kasten k{typ, {12, 8, 1}, {laenge, 1, 1}};
    std::string netz = "*NODE\n";
    for (int n = 1; n <= k.anzahl(); ++n) {
      // The length s along the flat channel becomes the angle s / radius, and the height y becomes
      // the third axis of the deck. The distances between nodes along the sheet hardly change.
      const auto [s, y, z] = k.ort(n);
      netz += korvex::formatiert("%i, %.9f, %.9f, %.9f\n", n, radius * std::cos(s / radius), radius * std::sin(s / radius), y);
    }
    // Only the element lines are taken from here. They stay valid since the bent nodes carry the
    // same numbers as the flat ones.
    const std::string eben = k.netz();
    Lauf lauf;
    // The sets are still found in the flat box. Across the channel now means component 3, which is
    // why EIN and AUS hold this one, while the two others are free to follow the bend.
    ASSERT_EQ(lauf.rechnen("*PARAMETER, ITERATION=200\n" + netz + eben.substr(eben.find("*ELEMENT")) +
                           k.menge("WAND", [](const Ort& x) { return gleich(x[1], 0) || gleich(x[1], 1); }) +
                           k.menge("EIN", [](const Ort& x) { return gleich(x[0], 0); }) +
                           k.menge("AUS", [](const Ort& x) { return gleich(x[0], laenge); }) + k.material(nu, 1) +
                           "*STEP\n*STATIC\n*BOUNDARY, TYPE=FLUID\nWAND, 1, 3, 0.\nEIN, 3, 3, 0.\nAUS, 3, 3, 0.\n" +
                           korvex::formatiert("EIN, 4, 4, %.9f\nAUS, 4, 4, 0.\n", 8 * nu * laenge) + ausgabe),
              0)
        << typ << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl("WARNING"), 0) << typ << lauf.protokoll;
    for (const auto& [knoten, werte] : lauf.werte(korvex::EB_STROEMUNG)) {
      const double y = k.ort(knoten)[1];
      // The direction turns from node to node, so only the size of the velocity can be compared
      // with the parabola.
      EXPECT_NEAR(std::hypot(werte[0], werte[1], werte[2]), 4 * y * (1 - y), 0.005) << typ << knoten;
    }
  }
}

// Stopped on its way a steady flow has no result, and says so; near its end it has one with a warning.
TEST(Stroemung, AufHalbemWeg) {
  // Without ITERATION and with 2 the run has to end with an error, with 10 it is close enough for
  // a warning, and with 100 it is silent. An error and a warning exclude each other in this table.
  const struct {
    const char* parameter;
    int status, warnungen;
  } faelle[] = {{"", 1, 0}, {", ITERATION=2", 1, 0}, {", ITERATION=10", 0, 1}, {", ITERATION=100", 0, 0}};
  std::string deck = kanal({"S4", {4, 8, 1}, {2, 1, 1}});
  // Takes the number of iterations out again, so that each row can put in its own or none. If
  // kanal() no longer wrote this text, find() would return npos and erase() would throw.
  deck.erase(deck.find(", ITERATION=500"), std::string(", ITERATION=500").size());
  for (const auto& fall : faelle) {
    Lauf lauf;
    // A fresh copy for each row, because insert() changes the string it works on. The first line
    // break is the end of the *PARAMETER line, so the parameter lands there.
    std::string mit = deck;
    EXPECT_EQ(lauf.rechnen(mit.insert(mit.find('\n'), fall.parameter)), fall.status) << fall.parameter << lauf.protokoll;
    // The text that is searched runs over a line break of the log, so it fits only if the message
    // is broken at this very place. It appears once with an error and otherwise not at all, hence
    // the status itself serves as the count.
    EXPECT_EQ(lauf.anzahl("Prozent von\n ihrem Endzustand"), fall.status) << fall.parameter << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl("WARNING"), fall.warnungen) << fall.parameter << lauf.protokoll;
  }
}

// Between walls that hold nothing back a stream arrives as it came: a few iterations are enough.
TEST(Stroemung, GleichmaessigerStrom) {
  const Kasten k{"S4", {8, 4, 1}, {2, 1, 1}};
  Lauf lauf;
  // tank() also writes WAND0, but no condition uses it here, since the two ends are open. The side
  // walls stop only what goes through them, so nothing slows the stream down and the speed of 1
  // from the inflow must be found at each node.
  ASSERT_EQ(lauf.rechnen("*PARAMETER, ITERATION=10\n" + k.netz() + k.menge("EIN", [](const Ort& x) { return gleich(x[0], 0); }) +
                         k.menge("AUS", [](const Ort& x) { return gleich(x[0], 2); }) + tank(k) + k.material(0.01, 1) +
                         "*STEP\n*STATIC\n*BOUNDARY, TYPE=FLUID\n" + k.geschwindigkeit("WAND1", 1, 0) +
                         k.geschwindigkeit("WAND2", 2, 0) + k.geschwindigkeit("EIN", 0, 1) + k.geschwindigkeit("EIN", 1, 0) +
                         "AUS, 4, 4, 0.\n" + ausgabe),
            0)
      << lauf.protokoll;
  for (const auto& [knoten, werte] : lauf.werte(korvex::EB_STROEMUNG)) EXPECT_NEAR(werte[0], 1, 0.002) << knoten;
}

// Water stands still in a closed tank, however thin it is and however crooked its mesh, also while its weight grows.
TEST(Stroemung, RuhendesWasser) {
  // The crooked nodes are the point here: on a regular mesh the pressure and the weight could
  // cancel by symmetry. The tetrahedra lie turned as well, with their height along the third axis
  // of the deck.
  for (const Kasten& k : {Kasten{"S4", {12, 12, 1}, {1, 1, 1}, 0, 0.3}, Kasten{"S3", {12, 12, 1}, {1, 1, 1}, 0, 0.3},
                          Kasten{"C3D8", {5, 5, 5}, {1, 1, 1}, 0, 0.3}, Kasten{"C3D4", {5, 5, 5}, {1, 1, 1}, 1, 0.2}})
    for (const auto& [schritt, verlauf] : {std::pair("*STATIC\n", ""), {"*DYNAMIC\n0.1, 0.5\n", ", AMPLITUDE=VERLAUF"}}) {
      const double g[] = {0, -9.81, 0};
      std::string last = schwerkraft(k, g);
      // Puts the amplitude on the *DLOAD line itself, right behind the six letters of the keyword.
      // For the steady case the inserted text is empty and the line remains as it was.
      last.insert(last.find("*DLOAD") + 6, verlauf);
      Lauf lauf;
      // The amplitude reaches 1 at 0.5, the end of the run over time, so both cases end under the
      // full weight and have the same solution. Node 1 at the bottom holds the pressure, because a
      // closed tank fixes it only up to a constant.
      ASSERT_EQ(lauf.rechnen("*PARAMETER, ITERATION=20\n*AMPLITUDE, NAME=VERLAUF\n0., 0., 0.5, 1.\n" + k.netz() + tank(k) +
                             k.material(1e-6, 1000) + "*STEP\n" + schritt + tankwaende(k) + "1, 4, 4, 0.\n" + last + ausgabe),
                0)
          << k.typ << lauf.protokoll;
      EXPECT_EQ(lauf.anzahl("WARNING"), 0) << k.typ << schritt << lauf.protokoll;
      for (const auto& [knoten, werte] : lauf.werte(korvex::EB_STROEMUNG)) {
        EXPECT_LT(std::hypot(werte[0], werte[1], werte[2]), 1e-9) << k.typ << schritt << knoten;
        // Here the crooked place counts and not the one in the row, as that is where the node
        // really lies. The pressure is zero at the bottom, so at the top it is -1000 * 9.81 * 1 =
        // -9810.
        EXPECT_NEAR(werte[3], -9810 * k.schiefer_ort(knoten)[1], 0.01) << k.typ << schritt << knoten;
      }
    }
}

// What flows in must find a way out, at rest and over time. A node that holds the pressure is none, though it lets volume vanish.
TEST(Stroemung, WasNichtHinausKannIstEinFehler) {
  const Kasten k{"S4", {18, 8, 1}, {3, 1, 1}};
  const auto wand = [](const Ort& x) { return gleich(x[1], 0) || gleich(x[1], 1); };
  // Inflow and outflow leave out the corners, which belong to the walls. Otherwise the same node
  // would have to rest and to let the fluid in at speed 1.
  const std::string modell = k.netz() + k.menge("ALLE", [](const Ort&) { return true; }) + k.menge("WAND", wand) +
                             k.menge("EIN", [&](const Ort&x) { return gleich(x[0], 0) && !wand(x); }) +
                             k.menge("AUS", [&](const Ort&x) { return gleich(x[0], 3) && !wand(x); }) + k.material(0.05, 1),
                    zulauf = "*BOUNDARY, TYPE=FLUID\nALLE, 3, 3, 0.\nWAND, 1, 2, 0.\nEIN, 1, 1, 1.\nEIN, 2, 2, 0.\n";
  // An empty grund stands for a run that has to succeed. In the third row node 1 holds the
  // pressure as well, and still the same error is expected as in the row before it.
  const struct {
    const char *rand, *parameter, *grund;
  } faelle[] = {
      {"AUS, 4, 4, 0.\n", "", ""},
      {"AUS, 1, 2, 0.\n", "", "fliesst mehr hinein als hinaus"},
      {"AUS, 1, 2, 0.\n1, 4, 4, 0.\n", "", "fliesst mehr hinein als hinaus"},
      {"AUS, 1, 1, 2.\nAUS, 2, 2, 0.\n", "", "fliesst weniger hinein als hinaus"},
      {"AUS, 4, 4, 0.\n", ", RELAXATION VELOCITY=2., RELAXATION PRESSURE=2.", "laufen auseinander"},
  };
  for (const char* schritt : {"*STATIC\n", "*DYNAMIC\n0.1, 0.5\n"})
    for (const auto& fall : faelle) {
      // The second letter tells *DYNAMIC from *STATIC, so the row with the large relaxation runs
      // only as a steady flow.
      if (*fall.parameter && schritt[1] == 'D') continue;  // there it ends in numbers without end
      Lauf lauf;
      const int status = lauf.rechnen(std::string("*PARAMETER, ITERATION=") + (*fall.parameter ? "100" : "40") + fall.parameter +
                                      "\n" + modell + "*STEP\n" + schritt + zulauf + fall.rand + ausgabe);
      // The status depends on whether a reason is expected. The line after it looks for the reason
      // itself; an empty one is found in any log, so for the successful row only the status says
      // anything.
      EXPECT_EQ(status, *fall.grund ? 1 : 0) << schritt << fall.rand << lauf.protokoll;
      EXPECT_NE(lauf.protokoll.find(fall.grund), std::string::npos) << schritt << fall.rand << lauf.protokoll;
    }
}

// The lid of a square vessel drags its water round. Accurate computations agree on -0.2140, 0.1796 and -0.2538 on the lines
// through the middle. What lies in x and y must also come out in z and x.
TEST(Stroemung, GetriebeneKavitaet) {
  // The speed of the lid, the side and the viscosity give a Reynolds number of 1 * 1 / 0.01 = 100.
  // The second box is a single layer of solids, turned so that its first axis lies along z and its
  // second along x.
  for (const Kasten& k : {Kasten{"S4", {20, 20, 1}, {1, 1, 1}}, Kasten{"C3D8", {20, 20, 1}, {1, 1, 0.05}, 2}}) {
    // The two upper corners are left to the walls, so no node gets both the speed of the lid and
    // rest. If the lid took them, it would drive fluid at a different strength and the values in
    // the middle would shift.
    const auto deckel = [](const Ort& x) { return gleich(x[1], 1) && !gleich(x[0], 0) && !gleich(x[0], 1); };
    const auto wand = [](const Ort& x) { return gleich(x[1], 0) || gleich(x[0], 0) || gleich(x[0], 1); };
    std::string deck = "*PARAMETER, ITERATION=100\n" + k.netz() + k.menge("ALLE", [](const Ort&) { return true; }) +
                       k.menge("DECKEL", deckel) + k.menge("WAND", wand) +
                       k.menge("ECKE", [](const Ort& x) { return gleich(x[0], 0) && gleich(x[1], 0); }) + k.material(0.01, 1);
    // Nothing flows in or out, so the pressure needs the set ECKE to fix its level. Holding the
    // third axis everywhere makes the layer of solids behave like the plane mesh.
    deck += "*STEP\n*STATIC\n*BOUNDARY, TYPE=FLUID\n" + k.geschwindigkeit("ALLE", 2, 0) + "WAND, 1, 3, 0.\nECKE, 4, 4, 0.\n" +
            k.geschwindigkeit("DECKEL", 0, 1) + k.geschwindigkeit("DECKEL", 1, 0);
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(deck + ausgabe), 0) << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl("WARNING"), 0) << "pressures in corners creep" << lauf.protokoll;
    double u_min = 0, v_min = 0, v_max = 0;
    for (const auto& [knoten, werte] : lauf.werte(korvex::EB_STROEMUNG)) {
      const Ort x = k.ort(knoten);
      const double u = werte[k.achse(0)], v = werte[k.achse(1)];
      // With 20 steps along each side there is a row of nodes exactly in the middle, so nothing
      // has to be interpolated. The speed along the lid is read on the upright line, the one
      // across it on the level line.
      if (gleich(x[0], 0.5)) u_min = std::min(u_min, u);
      if (gleich(x[1], 0.5)) v_min = std::min(v_min, v), v_max = std::max(v_max, v);
    }
    EXPECT_NEAR(u_min, -0.2140, 0.004) << k.typ;
    EXPECT_NEAR(v_max, 0.1796, 0.004) << k.typ;
    EXPECT_NEAR(v_min, -0.2538, 0.004) << k.typ;
  }
}

// One solve is the solution of a structure, not of a flow: over time it would be off without a word.
TEST(Stroemung, UeberDieZeitMitIterationen) {
  const Kasten k{"S4", {12, 6, 1}, {3, 1, 1}};
  // The step isn't cut out of the mesh: the nodes within the lower half of the first third are
  // held at rest instead. Because EIN leaves out all that is wall, only the nodes above the step
  // let fluid in.
  const auto wand = [](const Ort& x) { return gleich(x[1], 0) || gleich(x[1], 1) || (x[0] < 1.01 && x[1] < 0.51); };  // a step
  const std::string modell = k.netz() + k.menge("ALLE", [](const Ort&) { return true; }) + k.menge("WAND", wand) +
                             k.menge("EIN", [&](const Ort& x) { return gleich(x[0], 0) && !wand(x); }) +
                             k.menge("AUS", [&](const Ort& x) { return gleich(x[0], 3) && !wand(x); }) + k.material(0.01, 1) +
                             "*STEP\n*DYNAMIC\n0.1, 1.\n*BOUNDARY, TYPE=FLUID\nALLE, 3, 3, 0.\nWAND, 1, 2, 0.\nEIN, 1, 1, 1.\n"
                             "EIN, 2, 2, 0.\nAUS, 4, 4, 0.\n" +
                             ausgabe;
  // An empty ende means that the run has nothing to report. The number 10 in the messages is that
  // of the time steps, 1 / 0.1, and the number behind ITERATION is the one of the deck, or 1 if it
  // gives none.
  for (const auto& [parameter, ende] : {std::pair("", "es sind 10, mit ITERATION=1\n (Stroemungen"),
                                        {"*PARAMETER, ITERATION=2\n", "es sind 10, mit ITERATION=2\n (Stroemungen"},
                                        {"*PARAMETER, ITERATION=100\n", ""}}) {
    Lauf lauf;
    // The run counts as a success in all three cases. Too few iterations are only reported, so the
    // message below is the one thing that tells them apart.
    ASSERT_EQ(lauf.rechnen(parameter + modell), 0) << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl("ohne Konvergenz"), *ende ? 1 : 0) << lauf.protokoll;
    EXPECT_NE(lauf.protokoll.find(ende), std::string::npos) << lauf.protokoll;
  }
}

// A fluid that moves as fast as heat spreads (Peclet number 1) and one five times as fast: (exp(Pe x) - 1) / (exp(Pe) - 1).
TEST(Stroemung, MitgefuehrteWaerme) {
  // material() gives a diffusivity of 6 / (3 * 2) = 1 and the box is 1 long, so the speed is
  // itself the Peclet number. At 100 each of the 20 elements still has 5, and the whole rise of
  // the temperature lies within the last of them.
  for (const double peclet : {1., 5., 100.})
    for (const Kasten& k : {Kasten{"S4", {20, 1, 1}, {1, 0.05, 1}}, Kasten{"C3D8", {20, 1, 1}, {1, 0.05, 0.05}, 1}}) {
      // All velocities and the pressure are given, so only the temperature is left to find. The
      // line with the speed comes after the one that sets components 1 to 4 to zero and has to
      // prevail over it for axis 0.
      const std::string deck = "*PARAMETER, ITERATION=100\n" + k.netz() + k.menge("ALLE", [](const Ort&) { return true; }) +
                               k.menge("KALT", [](const Ort& x) { return gleich(x[0], 0); }) +
                               k.menge("WARM", [](const Ort& x) { return gleich(x[0], 1); }) +
                               k.material(1, 3, "FLUID AND TEMPERATURE") +
                               "*STEP\n*STATIC\n*BOUNDARY, TYPE=FLUID\nALLE, 1, 4, 0.\n" + k.geschwindigkeit("ALLE", 0, peclet) +
                               "*TEMPERATURE\nKALT, 0.\nWARM, 1.\n*NODE FILE, FREQUENCY=100000\nNT\n*END STEP\n";
      Lauf lauf;
      ASSERT_EQ(lauf.rechnen(deck), 0) << lauf.protokoll;
      // The place along the first axis is all that the solution depends on. expm1 is exp(x) - 1
      // without the loss of digits near zero, which matters close to the cold end.
      for (const auto& [knoten, werte] : lauf.werte(korvex::EB_TEMPERATUR))
        EXPECT_NEAR(werte[0], std::expm1(peclet * k.ort(knoten)[0]) / std::expm1(peclet), 0.005)
            << k.typ << peclet << ' ' << knoten;
    }
}

// A wall takes heat from the stream beside it as water does that stands still. Both have the nodes between them.
TEST(Stroemung, WarmeWand) {
  for (const Kasten& k : {Kasten{"S4", {8, 6, 1}, {2, 1, 1}}, Kasten{"C3D8", {6, 4, 1}, {2, 1, 0.2}, 1}})
    for (const char* schritt : {"*STATIC\n", "*DYNAMIC\n0.1, 1.\n"}) {
      // Filled by the first of the two runs, in which the upper half is a fluid held at rest. The
      // second run, with a plain conductor there, is compared with it node by node.
      std::map<int, std::vector<double>> stehend;
      for (const char* wand : {"FLUID AND TEMPERATURE", "TEMPERATURE"}) {
        std::string netz = k.netz();  // its upper half is the wall
        // Elements are numbered along the first axis, then upwards, so the upper half begins right
        // after n[0] * n[1] / 2: at 25 for 8 x 6. The line break in front and the comma behind
        // keep 25 from being found within 125 or 250. This counts on one layer and one element for
        // each cell.
        const std::string erstes = "\n" + std::to_string(k.n[0] * k.n[1] / 2 + 1) + ", ";
        // The search starts at *ELEMENT because a node has the same number and its line begins
        // alike. The new keyword line goes behind the line break, and all elements after it belong
        // to set B.
        netz.insert(netz.find(erstes, netz.find("*ELEMENT")) + 1, "*ELEMENT, ELSET=B, TYPE=" + k.typ + "\n");
        const std::string section =
            k.eben() ? "*SHELL SECTION, ELSET=B, MATERIAL=M\n1.\n" : "*SOLID SECTION, ELSET=B, MATERIAL=M\n";
        Lauf lauf;
        // STROM ends just below the middle, so the nodes shared with the wall rest, as they would
        // beside a solid. The heat comes in with the stream at 100 and leaves only through the
        // top, which is held at 0.
        ASSERT_EQ(
            lauf.rechnen("*PARAMETER, ITERATION=100\n" + netz + k.menge("ALLE", [](const Ort&) { return true; }) +
                         k.menge("STROM", [](const Ort& x) { return x[1] < 0.4999; }) +
                         k.menge("WARM", [](const Ort& x) { return gleich(x[0], 0) && x[1] < 0.4999; }) +
                         k.menge("KALT", [](const Ort& x) { return gleich(x[1], 1); }) +
                         k.material(1, 3, "FLUID AND TEMPERATURE") + section + "*SECTION PHYSICS, TYPE=" + wand + "\nB\n*STEP\n" +
                         schritt + "*BOUNDARY, TYPE=FLUID\nALLE, 1, 4, 0.\n" + k.geschwindigkeit("STROM", 0, 2) +
                         "*TEMPERATURE\nWARM, 100.\nKALT, 0.\n" + "*NODE FILE, FREQUENCY=100000\nNT\n*END STEP\n"),
            0)
            << k.typ << wand << lauf.protokoll;
        EXPECT_EQ(lauf.anzahl("waermer als alle vorgegebenen"), 0) << lauf.protokoll;  // the wall is held at its outside
        const auto T = lauf.werte(korvex::EB_TEMPERATUR);
        if (stehend.empty()) stehend = T;
        // In the first run this compares the result with itself and tells nothing; it counts from
        // the second on.
        for (const auto& [knoten, werte] : stehend) EXPECT_NEAR(T.at(knoten)[0], werte[0], 0.01) << k.typ << schritt << knoten;
      }
      // Looks one row of nodes above the contact, at the far end. Two runs in which no heat
      // reached the wall would agree as well, and this bound rules them out.
      EXPECT_GT(stehend[k.knoten(k.n[0], k.n[1] / 2 + 1, 0)][0], 5);
    }
}

// Where the warm layer at a wall is thinner than an element, the fluid beside it gets colder than where it comes from.
TEST(Stroemung, ZuGrobAnDerWarmenWand) {
  const Kasten k{"S4", {12, 6, 1}, {4, 1, 1}};
  // With a diffusivity of 1 the layer at the far end is about sqrt(4 / speed) thick: 0.14 at a
  // speed of 200, less than the element height of 1 / 6, but 0.9 at a speed of 5. In the second
  // row the wall is as warm as the inflow, so there is no layer at all, however fast it flows.
  const struct {
    double geschwindigkeit, wand;
    int warnungen;
  } faelle[] = {{200, 100, 1}, {200, 20, 0}, {5, 100, 0}};
  for (const auto& f : faelle) {
    Lauf lauf;
    // The corner where inflow and wall meet belongs to the inflow alone, so it gets one
    // temperature and not two.
    ASSERT_EQ(lauf.rechnen("*PARAMETER, ITERATION=300\n" + k.netz() + k.menge("ALLE", [](const Ort&) { return true; }) +
                           k.menge("EIN", [](const Ort& x) { return gleich(x[0], 0); }) +
                           k.menge("WAND", [](const Ort& x) { return gleich(x[1], 0) && !gleich(x[0], 0); }) +
                           k.material(1, 3, "FLUID AND TEMPERATURE") + "*STEP\n*STATIC\n*BOUNDARY, TYPE=FLUID\nALLE, 1, 4, 0.\n" +
                           k.geschwindigkeit("ALLE", 0, f.geschwindigkeit) +
                           korvex::formatiert("*TEMPERATURE\nEIN, 20.\nWAND, %.1f\n", f.wand) +
                           "*NODE FILE, FREQUENCY=100000\nNT\n*END STEP\n"),
              0)
        << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl("das Netz ist an den Waenden zu grob"), f.warnungen) << f.geschwindigkeit << lauf.protokoll;
  }
}

// Speeds are no ways: nodes that moved by them would turn the elements inside out.
TEST(Stroemung, GrosseWegeGibtEsNicht) {
  const Kasten k{"C3D8", {2, 2, 1}, {1, 1, 0.5}};
  std::string rand = "*BOUNDARY, TYPE=FLUID\n1, 4, 4, 0.\n";
  for (int i = 1; i <= k.anzahl(); ++i) {
    const Ort x = k.ort(i);
    // The velocity (-3 x, 3 y, 0) keeps the volume, so it is a possible flow. Taken as a
    // displacement it would send the side x = 1 to -2 and turn every element over, which NONLINEAR
    // STRAIN must not cause here.
    rand += korvex::formatiert("%i, 1, 1, %.6f\n%i, 2, 2, %.6f\n%i, 3, 3, 0.\n", i, -3 * x[0], i, 3 * x[1], i);
  }
  Lauf lauf;
  EXPECT_EQ(lauf.rechnen("*PARAMETER, NONLINEAR STRAIN, ITERATION=100\n" + k.netz() + k.material(1, 1) + "*STEP\n*STATIC\n" +
                         rand + ausgabe),
            0)
      << lauf.protokoll;
}

// A wall that starts to move draws the fluid along, layer by layer. Half the time step: half the error, with BDF2 a quarter.
TEST(Stroemung, AnlaufendeWand) {
  const Kasten k{"S4", {2, 40, 1}, {0.1, 1, 1}};
  constexpr double nu = 0.1, t = 2;
  // The value at half height at time t: the steady 0.5 plus the part of the start that hasn't died
  // away yet. The terms with even n vanish, and the first gives -2 / pi * exp(-1.97) = -0.088, so
  // about 0.412 is expected.
  double exakt = 0.5;
  for (int n = 1; n < 20; ++n)
    exakt += 2 / (n * M_PI) * (n % 2 ? -1 : 1) * std::exp(-n * n * M_PI * M_PI * nu * t) * std::sin(n * M_PI / 2);
  // Returns the error with its sign, since the differences below need it. The pressure is zero at
  // both ends, so the moving wall alone drives the fluid. Row 20 of 40 is the height 0.5 for which
  // exakt was computed.
  const auto fehler = [&](const std::string& verfahren, double dt) {
    Lauf lauf;
    const std::string deck = "*PARAMETER, ITERATION=5" + verfahren + "\n" + k.netz() +
                             k.menge("ALLE", [](const Ort&) { return true; }) +
                             k.menge("FEST", [](const Ort& x) { return gleich(x[1], 0); }) +
                             k.menge("BEWEGT", [](const Ort& x) { return gleich(x[1], 1); }) +
                             k.menge("OFFEN", [](const Ort& x) { return gleich(x[0], 0) || gleich(x[0], 0.1); }) +
                             k.material(nu, 1) + korvex::formatiert("*STEP\n*DYNAMIC\n%.9f, %.9f\n", dt, t) +
                             "*BOUNDARY, TYPE=FLUID\nALLE, 2, 3, 0.\nOFFEN, 4, 4, 0.\nFEST, 1, 1, 0.\nBEWEGT, 1, 1, 1.\n";
    EXPECT_EQ(lauf.rechnen(deck + ausgabe), 0) << lauf.protokoll;
    return lauf.werte(korvex::EB_STROEMUNG)[k.knoten(1, 20, 0)][0] - exakt;
  };
  // If the error is c + C dt^p, the part c of the mesh drops out of both differences and their
  // quotient is 2^p: 2 for a method of first order, 4 for one of second order.
  const auto verhaeltnis = [&](const std::string& verfahren) {  // without what the mesh adds to each
    const double ganz = fehler(verfahren, 0.1), halb = fehler(verfahren, 0.05), viertel = fehler(verfahren, 0.025);
    // The quotient is blind to an error that all three runs share, so the smallest step is checked
    // by itself, too.
    EXPECT_LT(std::abs(viertel), 0.005);
    return (ganz - halb) / (halb - viertel);
  };
  EXPECT_NEAR(verhaeltnis(""), 2, 0.2);
  EXPECT_NEAR(verhaeltnis(", BDF2"), 4, 0.6);
}

// Far from walls, without anything that feeds it: omega = omega0 / (1 + beta omega0 t), k = k0 (1 + beta omega0 t)^(-0.09 /
// beta).
TEST(Stroemung, AbklingendeTurbulenz) {
  const Kasten k{"C3D8", {1, 1, 1}, {1, 1, 1}};
  constexpr double beta = 0.0828, energie = 0.00375, frequenz = 2.78518, t = 5;
  // With U times the speed of the units the frequency becomes U times as large, the energy U^2
  // times, and the run U times shorter. The product beta omega0 t stays the same, and so does the
  // decay relative to the start.
  for (const double U : {1., 4.}) {
    Lauf lauf;
    ASSERT_EQ(
        lauf.rechnen(korvex::formatiert("*PARAMETER, ITERATION=20, BDF2, TURBULENCE=SST, CHARACTERISTIC VELOCITY=%.3f\n", U) +
                     k.netz() + k.menge("ALLE", [](const Ort&) { return true; }) + k.material(1e-3, 1) +
                     korvex::formatiert("*STEP\n*DYNAMIC\n%.6f, %.6f\n", t / U / 100, t / U) +
                     "*BOUNDARY, TYPE=FLUID\nALLE, 1, 4, 0.\n" + ausgabe),
        0)
        << lauf.protokoll;
    // One node is enough, as each has the same surroundings. Its values 4 and 5 are the energy and
    // the frequency of the turbulence.
    const auto werte = lauf.werte(korvex::EB_STROEMUNG)[1];
    // 1 + 0.0828 * 2.78518 * 5 = 2.153, so for U = 1 the frequency falls from 2.785 to 1.294 and
    // the energy from 0.00375 to 0.00163. The bounds are a thousandth of the values at the start.
    const double zerfall = 1 + beta * frequenz * t;
    EXPECT_NEAR(werte[5], U * frequenz / zerfall, 1e-3 * U * frequenz) << U;
    EXPECT_NEAR(werte[4], U * U * energie * std::pow(zerfall, -0.09 / beta), 1e-3 * U * U * energie) << U;
  }
}

// Sand lets the water through in proportion to the pressure: u = K dp / (nu rho L).
TEST(Stroemung, PoroeserKoerper) {
  const Kasten k{"C3D8", {4, 2, 2}, {2, 1, 1}, 1};
  Lauf lauf;
  std::string deck = "*PARAMETER, ITERATION=100\n" + k.netz() + k.menge("ALLE", [](const Ort&) { return true; }) +
                     k.menge("EIN", [](const Ort& x) { return gleich(x[0], 0); }) +
                     k.menge("AUS", [](const Ort& x) { return gleich(x[0], 2); }) + k.material(0.01, 2);
  // Replacing zero characters is an insertion: the permeability gets in front of *VISCOSITY and so
  // belongs to the same material.
  deck.replace(deck.find("*VISCOSITY"), 0, "*PERMEABILITY, TYPE=ISO\n1e-3\n");
  // No wall holds the flow back, only the sand does. The cross flow is stopped everywhere, which
  // leaves a problem along one axis.
  deck += "*STEP\n*STATIC\n*BOUNDARY, TYPE=FLUID\n" + k.geschwindigkeit("ALLE", 1, 0) + k.geschwindigkeit("ALLE", 2, 0) +
          "EIN, 4, 4, 8.\nAUS, 4, 4, 0.\n";
  ASSERT_EQ(lauf.rechnen(deck + ausgabe), 0) << lauf.protokoll;
  for (const auto& [knoten, werte] : lauf.werte(korvex::EB_STROEMUNG)) {
    // The box is turned by one, so the flow runs along the second axis of the deck and is value 1.
    // The expected speed is 1e-3 * 8 / (0.01 * 2 * 2) = 0.2.
    EXPECT_NEAR(werte[1], 1e-3 * 8 / (0.01 * 2 * 2), 1e-4) << knoten;
    EXPECT_NEAR(werte[3], 8 - 4 * k.ort(knoten)[0], 1e-3) << knoten;
  }
}

// Sand, or sand and gravel, in the middle third of a duct along which nothing else resists. The gradient of the pressure jumps
// there, and the water has the same speed everywhere: u = K dp / (nu rho L).
TEST(Stroemung, FilterImKanal) {
  // Lengths and permeabilities are in metres throughout; m turns them into the units of the deck
  // only when it is written. Viscosity and permeability grow with m^2, the density with 1 / m^3
  // and the pressure with 1 / m.
  struct Fall {
    const char* typ;
    double laengs, quer;  // of an element, in m
    double sand, kies;    // K in m2; 0: only sand
    double m = 1;         // one metre in the units of the deck
    const char* verlauf = "*STATIC\n";
  };
  // Twelve layers of elements: four free, four with sand or with two of sand and two of gravel,
  // and four free again.
  constexpr int teile = 12;
  constexpr double nu = 1e-6, rho = 1000, u = 0.01;
  for (const Fall& f : {Fall{"S4", 1e-3, 2.5e-3, 1e-7, 0}, Fall{"S4", 0.5e-3, 3.3e-3, 1e-11, 0},
                        Fall{"S4", 3.3e-3, 0.5e-3, 1e-9, 0, 1000}, Fall{"C3D8", 1e-3, 1e-3, 1e-9, 1e-7},
                        Fall{"C3D4", 1e-3, 1e-3, 1e-9, 0}, Fall{"C3D8", 1e-3, 1e-3, 1e-9, 0, 1, "*DYNAMIC\n0.01, 0.2\n"}}) {
    SCOPED_TRACE(f.typ + korvex::formatiert(" %.1e %.1e", f.laengs, f.sand));
    const bool eben = f.typ[0] == 'S';
    // The duct runs along the axis that is counted last, the second in a plane mesh and the third
    // in a solid one. Only then do the elements of one layer have consecutive numbers, which
    // ab_teil needs to split the mesh with a keyword line.
    const int laengs = eben ? 1 : 2;  // the cells of one step along the duct follow each other
    const double breite = 2 * f.quer * f.m, laenge = teile * f.laengs * f.m;
    const Kasten k{f.typ, {2, eben ? teile : 2, eben ? 1 : teile}, {breite, eben ? laenge : breite, eben ? 1 : laenge}};
    std::string deck = "*PARAMETER, ITERATION=500\n" + k.netz();
    // Puts a new *ELEMENT line in front of the first element of a layer, so that all from there up
    // to the next such line are in the given set. Layer 4 begins at element 9 for S4, at 17 for
    // C3D8 and at 97 for C3D4, whose cells have six parts.
    const auto ab_teil = [&](int teil, const char* set) {
      const int element = 1 + teil * (eben ? 2 : 4) * static_cast<int>(k.zellteile().size());
      deck.insert(deck.find("\n" + std::to_string(element) + ", ", deck.find("*ELEMENT")) + 1,
                  std::string("*ELEMENT, TYPE=") + f.typ + ", ELSET=" + set + "\n");
    };
    ab_teil(4, "B"), ab_teil(6, f.kies > 0 ? "C" : "B"), ab_teil(8, "A");
    // The resistances of the layers lie one behind the other, so their pressure drops add up. The
    // first row gives 1e-6 * 1000 * 0.01 * 4 * 1e-3 / 1e-7 = 0.4. With this drop at the inflow the
    // speed must come out as u in each case.
    double widerstand = 0;  // dp in Pa
    for (const auto& [set, K, dicke] : {std::tuple("A", 0., 0), {"B", f.sand, f.kies > 0 ? 2 : 4}, {"C", f.kies, 2}}) {
      if (K > 0) widerstand += nu * rho * u * dicke * f.laengs / K;
      // Without gravel no element is in set C, so neither a material nor a section is written for
      // it. Set A also has K = 0 but stays, as a fluid without resistance.
      if (K == 0 && *set == 'C') continue;
      deck += korvex::formatiert("*MATERIAL, NAME=M%s\n*VISCOSITY\n%.6e\n*DENSITY\n%.6e\n", set, nu * f.m * f.m,
                                 rho / (f.m * f.m * f.m)) +
              (K > 0 ? korvex::formatiert("*PERMEABILITY, TYPE=ISO\n%.6e\n", K * f.m * f.m) : "") +
              korvex::formatiert(
                  eben ? "*SHELL SECTION, ELSET=%s, MATERIAL=M%s\n1.\n" : "*SOLID SECTION, ELSET=%s, MATERIAL=M%s\n", set, set) +
              "*SECTION PHYSICS, TYPE=FLUID\n" + set + "\n";
    }
    // The returned predicate copies the place, since it is used after the call that made it has
    // ended.
    const auto schnitt = [&](double wo) { return [=](const Ort& x) { return gleich(x[laengs], wo); }; };
    // Of the axes 1 and 2 one is laengs, so 3 - laengs is the other. Together with axis 0 the flow
    // across the duct is stopped everywhere.
    deck += k.menge("ALLE", [](const Ort&) { return true; }) + k.menge("EIN", schnitt(0)) + k.menge("AUS", schnitt(laenge)) +
            "*STEP\n" + f.verlauf + "*BOUNDARY, TYPE=FLUID\n" + k.geschwindigkeit("ALLE", 0, 0) +
            k.geschwindigkeit("ALLE", 3 - laengs, 0) + korvex::formatiert("EIN, 4, 4, %.6e\nAUS, 4, 4, 0.\n", widerstand / f.m);
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(deck + ausgabe), 0) << lauf.protokoll;
    // The free layers and the porous ones share this one value, so a jump of the speed at the edge
    // of the sand would show up here at the nodes beside it.
    for (const auto& [knoten, werte] : lauf.werte(korvex::EB_STROEMUNG))
      EXPECT_NEAR(werte[laengs], u * f.m, 1e-3 * u * f.m) << knoten;
  }
}

// Water between two walls that turn with their region turns like a solid: u = W r, and its pressure grows by rho W^2 r^2 / 2.
// Where only another region turns, the same walls rest.
TEST(Stroemung, StarreDrehung) {
  constexpr int strahlen = 36, ringe = 6;
  constexpr double omega = 3, rho = 2;
  // A single element far away from the ring, with its own nodes and the set B. It lets the
  // rotation be given to another region, so the walls of the ring have to stay at rest. Its
  // numbers from 991 on lie above the 504 nodes of the ring.
  constexpr const char* daneben =
      "*NODE\n991, 5., 5., 0.\n992, 6., 5., 0.\n993, 6., 6., 0.\n994, 5., 6., 0.\n995, 5., 5., 1.\n996, 6., 5., 1.\n"
      "997, 6., 6., 1.\n998, 5., 6., 1.\n*ELEMENT, TYPE=C3D8, ELSET=B\n999, 991, 992, 993, 994, 995, 996, 997, 998\n"
      "*NSET, NSET=B, GENERATE\n991, 998, 1\n";
  for (const auto& [achse, gedreht] : {std::pair(1, "A"), {3, "A"}, {3, "B"}}) {
    std::string deck = "*PARAMETER, ITERATION=300\n*NODE\n", waende;
    // The ring closes by j % strahlen: the beam after the last one is the first again, so there is
    // no seam with double nodes.
    const auto knoten = [](int i, int j, int k) { return 1 + i + (ringe + 1) * (j % strahlen + strahlen * k); };
    // Reads the radius back from the number, from 1 at the inner wall to 2 at the outer one. It
    // holds for both layers, as each beam has ringe + 1 nodes in a row.
    const auto radius = [](int nummer) { return 1 + (nummer - 1) % (ringe + 1) / static_cast<double>(ringe); };
    for (int k = 0; k < 2; ++k)
      for (int j = 0; j < strahlen; ++j)
        for (int i = 0; i <= ringe; ++i) {
          const int n = knoten(i, j, k);
          const double phi = 2 * M_PI * j / strahlen, a = radius(n) * std::cos(phi), b = radius(n) * std::sin(phi), c = 0.2 * k;
          // For axis 1 the coordinates are exchanged in a cycle, (c, a, b) and not (c, b, a), so
          // the elements keep their sense of rotation.
          deck += korvex::formatiert("%i, %.9f, %.9f, %.9f\n", n, achse == 3 ? a : c, achse == 3 ? b : a, achse == 3 ? c : b);
        }
    deck += "*ELEMENT, TYPE=C3D8, ELSET=A\n";
    for (int j = 0, e = 1; j < strahlen; ++j)
      for (int i = 0; i < ringe; ++i, ++e) {
        deck += std::to_string(e);
        for (int k = 0; k < 2; ++k)
          for (const auto& [di, dj] : {std::pair(0, 0), {1, 0}, {1, 1}, {0, 1}})
            deck += ", " + std::to_string(knoten(i + di, j + dj, k));
        deck += "\n";
        // In the order in which the corners are written, side 6 of a C3D8 lies towards the axis
        // and side 4 away from it. These two are the walls; the faces above and below are left to
        // the condition along the axis.
        if (i == 0) waende += std::to_string(e) + ", P6\n";
        if (i == ringe - 1) waende += std::to_string(e) + ", P4\n";
      }
    // The walls get no speed of their own: *DWALL, ROTATION leaves it to *SECTION ROTATION. Node 1
    // on the inner wall holds the pressure at zero, and all nodes of the element beside the ring
    // are held, as nothing else determines them.
    deck += daneben +
            korvex::formatiert("*MATERIAL, NAME=M\n*VISCOSITY\n0.1\n*DENSITY\n%.3f\n*SOLID SECTION, ELSET=A, MATERIAL=M\n", rho) +
            "*SOLID SECTION, ELSET=B, MATERIAL=M\n*SECTION PHYSICS, TYPE=FLUID\nA\nB\n" +
            korvex::formatiert("*SECTION ROTATION, AXIS=%i, OMEGA=%.3f\n%s\n", achse, omega, gedreht) +
            "*NSET, NSET=ALLE, GENERATE\n1, " + std::to_string(2 * strahlen * (ringe + 1)) +
            ", 1\n*STEP\n*STATIC\n*DWALL, ROTATION\n" + waende +
            korvex::formatiert("*BOUNDARY, TYPE=FLUID\nALLE, %i, %i, 0.\n1, 4, 4, 0.\nB, 1, 4, 0.\n", achse, achse);
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(deck + ausgabe), 0) << lauf.protokoll;
    for (const auto& [n, werte] : lauf.werte(korvex::EB_STROEMUNG)) {
      if (n > 990) continue;
      // If the other element turns, the expected speed and pressure of the ring are zero.
      const double r = radius(n), w = *gedreht == 'A' ? omega : 0;
      EXPECT_NEAR(std::hypot(werte[0], werte[1], werte[2]), w * r, 0.015 * omega) << achse << ' ' << n;
      // Node 1 lies at r = 1, so the pressure is counted from there, hence r^2 - 1. At the outer
      // wall this gives 2 * 9 * 3 / 2 = 27.
      EXPECT_NEAR(werte[3], rho * w * w * (r * r - 1) / 2, 0.02 * rho * omega * omega) << achse << ' ' << n;
    }
  }
}

// Along smooth walls a fast flow has the same profile everywhere: u = ln(9 y) / 0.4, in units of the friction. The mesh leaves
// out the layer at the walls. What the run takes as its units changes nothing.
TEST(Stroemung, TurbulenterKanal) {
  constexpr double schicht = 0.05, nu = 1e-3;
  // The channel is 2 high, but the mesh begins and ends a layer away from its walls and is 1.9
  // high. A pressure drop of 50 over a length of 50 gives a friction speed of 1, which makes the
  // units of the profile those of the deck.
  const Kasten k{"S4", {2, 16, 1}, {50, 2 - 2 * schicht, 1}};
  std::string waende;
  // Side 1 of the lowest row and side 3 of the highest one are the walls, each with the thickness
  // of the layer that the mesh leaves out. For 2 x 16 elements these are 1 and 2, and 31 and 32.
  for (int i = 1; i <= k.n[0]; ++i)
    waende += korvex::formatiert("%i, P1, %.3f\n%i, P3, %.3f\n", i, schicht, k.n[0] * (k.n[1] - 1) + i, schicht);
  double erste_mitte = 0;
  for (const double einheit : {1., 20.}) {
    Lauf lauf;
    ASSERT_EQ(
        lauf.rechnen(
            korvex::formatiert("*PARAMETER, ITERATION=400, TURBULENCE=SST, CHARACTERISTIC VELOCITY=%.3f\n", einheit) + k.netz() +
            k.menge("ALLE", [](const Ort&) { return true; }) + k.menge("EIN", [](const Ort& x) { return gleich(x[0], 0); }) +
            k.menge("AUS", [](const Ort& x) { return gleich(x[0], 50); }) + k.material(nu, 1) + "*STEP\n*STATIC\n*DWALL\n" +
            waende + "*BOUNDARY, TYPE=FLUID\nALLE, 2, 3, 0.\nEIN, 4, 4, 50.\nAUS, 4, 4, 0.\n" + ausgabe),
        0)
        << lauf.protokoll;
    const auto werte = lauf.werte(korvex::EB_STROEMUNG);
    for (const int j : {0, 4, 8}) {
      // The distance from the wall includes the layer that has no elements. At j = 0 it is 0.05
      // and the speed ln(450) / 0.4 = 15.3, in the middle it is 1 and the speed ln(9000) / 0.4 =
      // 22.8.
      const double u = std::log(9 * (schicht + k.ort(k.knoten(1, j, 0))[1]) / nu) / 0.4;
      EXPECT_NEAR(werte.at(k.knoten(1, j, 0))[0], u, 0.05 * u) << j;
    }
    const double mitte = werte.at(k.knoten(1, 8, 0))[0];
    // The first run sets the reference. The comparison after it says something only for the
    // second, whose characteristic velocity is 20.
    if (einheit == 1) erste_mitte = mitte;
    EXPECT_NEAR(mitte, erste_mitte, 1e-3 * mitte);
  }
}

// A turbulent flow slides along its walls, a little off them. Held ones brake it far more.
TEST(Stroemung, GehalteneWaende) {
  // The warning is due only if all comes together: turbulence, a wall with friction, and a node on
  // it that rests along the wall. In the third row the later line makes the wall move along
  // itself, and in the last one the flow isn't turbulent.
  const struct {
    const char *parameter, *rand, *dicke;
    int warnungen;
  } faelle[] = {
      {", TURBULENCE=SST", "UNTEN, 1, 3, 0.\n", "0.02", 1},
      {", TURBULENCE=SST", "UNTEN, 2, 3, 0.\n", "0.02", 0},  // what is left of it may slide
      {", TURBULENCE=SST", "UNTEN, 1, 3, 0.\nUNTEN, 1, 1, 1.\n", "0.02", 0},
      {", TURBULENCE=SST", "UNTEN, 1, 3, 0.\n", "NO FRICTION", 0},
      {"", "UNTEN, 1, 3, 0.\n", "0.02", 0},
  };
  for (const Kasten& k : {Kasten{"S4", {6, 4, 1}, {2, 1, 1}}, Kasten{"C3D8", {6, 4, 2}, {2, 1, 0.5}}})
    for (const auto& fall : faelle) {
      // The lower side is number 1 on a quadrilateral and number 3 on a hexahedron. A single
      // element with a wall is enough to call up the message.
      const std::string seite = k.typ == std::string("S4") ? "1, P1, " : "1, P3, ";
      Lauf lauf;
      // The status isn't looked at. Two iterations don't settle such a flow, and only the message
      // counts here.
      lauf.rechnen(std::string("*PARAMETER, ITERATION=2") + fall.parameter + "\n" + k.netz() +
                   k.menge("EIN", [](const Ort& x) { return gleich(x[0], 0) && x[1] > 0.1; }) +
                   k.menge("AUS", [](const Ort& x) { return gleich(x[0], 2); }) +
                   k.menge("UNTEN", [](const Ort& x) { return gleich(x[1], 0); }) + k.material(1e-3, 1) +
                   "*STEP\n*STATIC\n*BOUNDARY, TYPE=FLUID\nEIN, 1, 1, 1.\nAUS, 4, 4, 0.\n" + fall.rand + "*DWALL\n" + seite +
                   fall.dicke + "\n" + ausgabe);
      EXPECT_EQ(lauf.anzahl("Gehaltene Waende bremsen"), fall.warnungen) << k.typ << fall.rand << lauf.protokoll;
    }
}

// Whoever lets a turbulent flow in has to say how turbulent it is. Walls that move along themselves let nothing in. A flow that
// has this and still gets out of hand may lack the speed of its units.
TEST(Stroemung, TurbulenzAmZufluss) {
  // Component 5 is the energy of the turbulence and 6 its frequency; one of them alone isn't
  // enough, as the second row shows. In the rows with 1.e20 the flow gets out of hand, and the
  // hint at the characteristic velocity is due only when both are given, otherwise the earlier
  // warning covers it.
  const struct {
    const char* rand;
    int warnungen, ohne_geschwindigkeit = 0;
  } faelle[] = {
      {"EIN, 1, 1, 1.\nEIN, 2, 2, 0.\nAUS, 4, 4, 0.\n", 1},
      {"EIN, 1, 1, 1.\nEIN, 2, 2, 0.\nAUS, 4, 4, 0.\nEIN, 5, 5, 0.004\n", 1},
      {"EIN, 1, 1, 1.\nEIN, 2, 2, 0.\nAUS, 4, 4, 0.\nEIN, 5, 5, 0.004\nEIN, 6, 6, 1.5\n", 0},
      {"EIN, 1, 1, 1.e20\nAUS, 4, 4, 0.\n", 1},
      {"EIN, 1, 1, 1.e20\nAUS, 4, 4, 0.\nEIN, 5, 5, 0.004\nEIN, 6, 6, 1.5\n", 0, 1},
      {"EIN, 4, 4, 1.\nAUS, 4, 4, 0.\n", 0},
      {"EIN, 1, 2, 0.\nAUS, 1, 2, 0.\nUNTEN, 1, 2, 0.\nDECKEL, 1, 1, 1.\n1, 4, 4, 0.\n", 0},
  };
  for (const Kasten& k :
       {Kasten{"S4", {6, 4, 1}, {2, 1, 1}}, Kasten{"C3D8", {6, 4, 2}, {2, 1, 0.5}}, Kasten{"C3D4", {4, 3, 1}, {2, 1, 0.5}}})
    for (const auto& fall : faelle) {
      Lauf lauf;
      lauf.rechnen("*PARAMETER, ITERATION=2, TURBULENCE=SST\n" + k.netz() + k.menge("ALLE", [](const Ort&) { return true; }) +
                   k.menge("EIN", [](const Ort& x) { return gleich(x[0], 0); }) +
                   k.menge("AUS", [](const Ort& x) { return gleich(x[0], 2); }) +
                   k.menge("UNTEN", [](const Ort& x) { return gleich(x[1], 0); }) +
                   k.menge("DECKEL", [](const Ort& x) { return gleich(x[1], 1); }) + k.material(1e-3, 1) +
                   "*STEP\n*STATIC\n*BOUNDARY, TYPE=FLUID\n" + fall.rand + ausgabe);
      EXPECT_EQ(lauf.anzahl("Am Zufluss fehlt die Turbulenz"), fall.warnungen) << k.typ << fall.rand << lauf.protokoll;
      // Counts the name of the parameter in the log. The deck never sets it here, so each hit is
      // the hint of the program.
      EXPECT_EQ(lauf.anzahl("CHARACTERISTIC VELOCITY"), fall.ohne_geschwindigkeit) << k.typ << fall.rand << lauf.protokoll;
    }
}

// Stopped at half time and started again from the file, a warm flow ends as in one go.
TEST(Stroemung, NeustartNachDerHalbenZeit) {
  const Kasten k{"S4", {8, 8, 1}, {1, 1, 1}};
  const auto wand = [](const Ort& x) { return gleich(x[1], 0) || gleich(x[0], 0) || gleich(x[0], 1); };
  const std::string modell = "*PARAMETER, ITERATION=20\n" + k.netz() + k.menge("WAND", wand) +
                             k.menge("DECKEL", [&](const Ort& x) { return gleich(x[1], 1) && !wand(x); }) +
                             k.material(0.02, 1, "FLUID AND TEMPERATURE");
  // Shared by all three runs, so they differ only in their time and the restart. Both FL and NT
  // are written, because the second half starts from the velocities as well as from the
  // temperatures.
  const std::string rest =
      "*BOUNDARY, TYPE=FLUID\nWAND, 1, 3, 0.\nDECKEL, 1, 1, 1.\nDECKEL, 2, 3, 0.\n1, 4, 4, 0.\n"
      "*TEMPERATURE\nDECKEL, 10.\n*NODE FILE, FREQUENCY=100000\nFL, NT\n*END STEP\n";
  Lauf ganz, erste, zweite;
  ASSERT_EQ(ganz.rechnen(modell + "*STEP\n*DYNAMIC\n0.1, 2.\n" + rest), 0) << ganz.protokoll;
  ASSERT_EQ(erste.rechnen(modell + "*STEP\n*DYNAMIC\n0.1, 1.\n" + rest), 0) << erste.protokoll;
  // The file goes into the folder of the next run before that run starts, under another name, so
  // it can't be mixed up with the results which that run writes as teil.bof itself.
  std::filesystem::copy(erste.ordner / "teil.bof", zweite.ordner / "vorher.bof");
  // The step lasts 1 again and not 2: what is computed is the second half alone. Together with the
  // first it has the same 20 steps as the run in one go.
  ASSERT_EQ(zweite.rechnen(modell + "*STEP\n*RESTART, FILE=vorher.bof\n*DYNAMIC\n0.1, 1.\n" + rest), 0) << zweite.protokoll;
  for (const int schluessel : {korvex::EB_STROEMUNG, korvex::EB_TEMPERATUR}) {
    const auto erwartet = ganz.werte(schluessel);
    for (const auto& [knoten, werte] : zweite.werte(schluessel))
      for (std::size_t i = 0; i < werte.size(); ++i)
        EXPECT_NEAR(werte[i], erwartet.at(knoten)[i], 2e-4) << schluessel << ' ' << knoten;
  }
}

// A surface that no one has written begins anew, while the water goes on.
TEST(Stroemung, NeustartOhneOberflaeche) {
  const Kasten k{"S4", {6, 6, 1}, {1, 1, 1}};
  const double g[] = {1, -9.81, 0};
  // The restart line has to stand within the step, so it is put in right behind *STEP; an empty
  // text gives the first run. With 5 steps of 0.01 and a frequency of 5 the output is the state at
  // the end.
  const auto deck = [&](const char* neustart, const char* ergebnisse) {
    return "*PARAMETER, ITERATION=5, FREE SURFACE\n" + k.netz() + tank(k) +
           k.menge("LIQUID", [](const Ort& x) { return x[1] < 0.5001; }) + k.material(1e-3, 1000) + "*STEP\n" + neustart +
           "*DYNAMIC\n0.01, 0.05\n" + tankwaende(k) + schwerkraft(k, g) + "*NODE FILE, FREQUENCY=5\n" + ergebnisse +
           "*END STEP\n";
  };
  // The two runs of a pair write the same things. Without SF the first leaves no surface for the
  // second to take up, which is to be said once; with SF nothing is said.
  for (const auto& [ergebnisse, warnungen] : {std::pair("FL\n", 1), {"FL, SF\n", 0}}) {
    Lauf erste, zweite;
    ASSERT_EQ(erste.rechnen(deck("", ergebnisse)), 0) << erste.protokoll;
    std::filesystem::copy(erste.ordner / "teil.bof", zweite.ordner / "vorher.bof");
    ASSERT_EQ(zweite.rechnen(deck("*RESTART, FILE=vorher.bof\n", ergebnisse)), 0) << zweite.protokoll;
    EXPECT_EQ(zweite.anzahl("hat keine Oberflaeche (SF)"), warnungen) << zweite.protokoll;
  }
}

// A tank that is half full. Every node knows how far the surface is, and nothing moves.
TEST(Stroemung, RuhendeOberflaeche) {
  // In the first two meshes the surface at 0.5 lies on a row of nodes. The cells of C3D10 are two
  // steps or 0.2 high, so it cuts through the middle of those between 0.4 and 0.6.
  for (const Kasten& k : {Kasten{"S4", {8, 10, 1}, {0.8, 1, 1}}, Kasten{"C3D8", {4, 10, 2}, {0.4, 1, 0.2}, 1},
                          Kasten{"C3D10", {4, 10, 2}, {0.4, 1, 0.2}}}) {  // here the surface goes through the elements
    Lauf lauf;
    const double g[] = {0, -9.81, 0};
    // The set LIQUID names the nodes that are under water at the start. The bound lies a little
    // above 0.5 so that the row at the surface itself is included in spite of rounding.
    ASSERT_EQ(lauf.rechnen("*PARAMETER, ITERATION=20, FREE SURFACE\n" + k.netz() + tank(k) +
                           k.menge("LIQUID", [](const Ort& x) { return x[1] < 0.5001; }) + k.material(1e-6, 1000) +
                           "*STEP\n*DYNAMIC\n0.01, 0.2\n" + tankwaende(k) + schwerkraft(k, g) +
                           "*NODE FILE, FREQUENCY=100000\nFL, SF\n*END STEP\n"),
              0)
        << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl("WARNING"), 0) << k.typ << lauf.protokoll;
    // The value is a distance with a sign, positive in the water and negative above it: 0.5 at the
    // bottom and -0.5 at the top.
    for (const auto& [knoten, werte] : lauf.werte(korvex::EB_FLUIDANTEIL))
      EXPECT_NEAR(werte[0], 0.5 - k.ort(knoten)[1], 1e-4) << k.typ << knoten;
    for (const auto& [knoten, werte] : lauf.werte(korvex::EB_STROEMUNG)) {
      const double tiefe = 0.5 - k.ort(knoten)[1];
      EXPECT_NEAR(std::hypot(werte[0], werte[1], werte[2]), 0, 1e-4) << k.typ << knoten;
      // Above the surface only a pressure greater than zero would be wrong, so both sides are cut
      // off at zero. At the bottom 9810 * 0.5 = 4905 is expected, against which the bound of 10 is
      // small.
      EXPECT_NEAR(std::max(werte[3], 0.), 9810 * std::max(tiefe, 0.), 10) << k.typ << knoten;
    }
  }
}

// Tilted water in a tank does the same in mm, t, s as in m, kg, s.
TEST(Stroemung, OberflaecheInMillimetern) {
  std::map<int, std::vector<double>> in_metern;
  // f is the number of length units in a metre. From metres, kilograms and seconds to millimetres,
  // tonnes and seconds lengths and accelerations grow by f, the viscosity by f^2, and the density
  // shrinks by f^4: 1000 becomes 1e-9.
  for (const double f : {1., 1000.}) {
    const Kasten k{"S4", {8, 10, 1}, {0.04 * f, 0.05 * f, f}};
    const double neigung[] = {2 * f, -9.81 * f, 0};
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen("*PARAMETER, ITERATION=20, FREE SURFACE\n" + k.netz() + tank(k) +
                           k.menge("LIQUID", [&](const Ort& x) { return x[1] < 0.0251 * f; }) +
                           k.material(1e-6 * f * f, 1000 / (f * f * f * f)) + "*STEP\n*DYNAMIC\n0.002, 0.04\n" + tankwaende(k) +
                           schwerkraft(k, neigung) + ausgabe),
              0)
        << lauf.protokoll;
    if (f == 1) in_metern = lauf.werte(korvex::EB_STROEMUNG);
    for (const auto& [knoten, werte] : lauf.werte(korvex::EB_STROEMUNG)) {
      // Both results are brought back to metres: speeds are divided by f and pressures multiplied
      // by f^2. In the first round the values are compared with themselves.
      EXPECT_NEAR(std::hypot(werte[0], werte[1]) / f, std::hypot(in_metern[knoten][0], in_metern[knoten][1]), 1e-4) << knoten;
      EXPECT_NEAR(werte[3] * f * f, in_metern[knoten][3], 0.3) << knoten;
    }
  }
}

// Tilted a little, the water swings about its new level in waves of speed sqrt(g / q tanh(q h)), between walls that let it slide
// and between such that hold it.
TEST(Stroemung, SchwappendesWasser) {
  // q is the wave number of the longest wave in a tank of width 1, of which half a length fits
  // between the walls.
  constexpr double g = 9.81, hoehe = 0.5, q = M_PI;
  const Kasten k{"S4", {24, 24, 1}, {1, 0.8, 1}};
  // Half a period of that wave, pi / sqrt(9.81 * pi * tanh(pi / 2)) = 0.59. The run takes 50 steps
  // for it and lasts for two of them, thus a full swing.
  const double halbe = M_PI / std::sqrt(g * q * std::tanh(q * hoehe)), neigung[] = {0.5, -g, 0};
  std::string haftend = "*DWALL\n";
  // Side 4 of the first element in each row and side 2 of the last one. With 24 elements in a row
  // these are 1 and 24, then 25 and 48.
  for (int j = 0; j < k.n[1]; ++j) haftend += korvex::formatiert("%i, P4\n%i, P2\n", j * k.n[0] + 1, (j + 1) * k.n[0]);
  for (const std::string& waende : {std::string(), haftend}) {
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen("*PARAMETER, ITERATION=5, BDF2, FREE SURFACE\n" + k.netz() + tank(k) +
                           k.menge("LIQUID", [](const Ort& x) { return x[1] < hoehe + 1e-4; }) + k.material(1e-6, 1000) +
                           korvex::formatiert("*STEP\n*DYNAMIC\n%.6f, %.6f\n", halbe / 50, 2 * halbe) + tankwaende(k) + waende +
                           schwerkraft(k, neigung) + "*NODE FILE, FREQUENCY=1\nSF\n*END STEP\n"),
              0)
        << lauf.protokoll;
    std::vector<double> pegel;  // at the right wall
    for (int schritt = 0; schritt < 100; ++schritt) {
      const auto phi = lauf.werte(korvex::EB_FLUIDANTEIL, schritt);
      for (int j = 0; j < k.n[1]; ++j) {
        const double unten = phi.at(k.knoten(k.n[0], j, 0))[0], oben = phi.at(k.knoten(k.n[0], j + 1, 0))[0];
        // Looks for the edge at the wall along which the value turns from water to air and
        // interpolates within it. With 0.01 below and -0.02 above, the level is a third of an
        // element above the lower node.
        if (unten >= 0 && oben < 0) pegel.push_back((j + unten / (unten - oben)) * k.groesse[1] / k.n[1]);
      }
    }
    // The level must be found exactly once in each output. With none or two the list would get out
    // of step with the time, and the comparison below would take the wrong entries.
    ASSERT_EQ(pegel.size(), 100u);
    for (std::size_t schritt = 10; schritt <= 100; schritt += 10) {
      // Only waves with odd n are awakened by a tilt. Their factors 4 a / (g n^2 pi^2) add up to a
      // / (2 g) = 0.025, the height at the wall of the tilted level about which the water swings;
      // at the turning point it is about twice that.
      double erwartet = 0;  // all waves that the tilt wakes
      for (int n = 1; n < 20; n += 2)
        erwartet += 4 * neigung[0] / g / (n * n * M_PI * M_PI) *
                    (1 - std::cos(std::sqrt(g * n * q * std::tanh(n * q * hoehe)) * static_cast<double>(schritt) * halbe / 50));
      // Entry 0 belongs to the end of the first step, hence schritt - 1. The bound is a quarter of
      // the height of an element, 0.0083.
      EXPECT_NEAR(pegel[schritt - 1] - hoehe, erwartet, k.groesse[1] / k.n[1] / 4) << schritt;
    }
  }
}

// Tetrahedra with and without nodes on their edges carry the same wave, and few iterations of each step are enough.
TEST(Stroemung, WelleInTetraedern) {
  const double neigung[] = {0.5, -9.81, 0};
  std::map<int, std::vector<double>> linear;
  for (const char* typ : {"C3D4", "C3D10"}) {
    // Both types get the same nodes, so the results can be compared by number. The quadratic
    // elements are twice as large for that, and all three counts have to be even.
    const Kasten k{typ, {12, 12, 2}, {1, 0.8, 0.1}};
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen("*PARAMETER, ITERATION=5, BDF2, FREE SURFACE\n" + k.netz() + tank(k) +
                           k.menge("LIQUID", [](const Ort& x) { return x[1] < 0.4001; }) + k.material(1e-6, 1000) +
                           "*STEP\n*DYNAMIC\n0.012, 0.72\n" + tankwaende(k) + schwerkraft(k, neigung) + ausgabe),
              0)
        << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl("WARNING"), 0) << typ << lauf.protokoll;
    const auto werte = lauf.werte(korvex::EB_STROEMUNG);
    if (linear.empty()) linear = werte;
    // Three nodes at a height of 0.27, well below the surface at 0.4, so they stay under water
    // while the wave passes over them.
    for (const int i : {3, 6, 9}) {
      const int knoten = k.knoten(i, 4, 0);
      EXPECT_NEAR(werte.at(knoten)[0], linear.at(knoten)[0], 0.004) << typ << i;
    }
  }
}

// The water below the surface, and its highest speed, at each output of a plane mesh of quadrilaterals.
struct Wasserstand {
  double volumen = 0, geschwindigkeit = 0;
};
// Collects the outputs one after the other until there are none left. It reads both the surface
// and the velocities, so the deck has to write SF as well as FL for the same increments.
std::vector<Wasserstand> wasserstaende(const Lauf& lauf, const Kasten& k) {
  std::vector<Wasserstand> alle;
  for (int schritt = 0;; ++schritt) {
    const auto phi = lauf.werte(korvex::EB_FLUIDANTEIL, schritt), u = lauf.werte(korvex::EB_STROEMUNG, schritt);
    // This is the only way out of the loop: beyond the last output the values come back empty.
    if (phi.empty()) return alle;
    Wasserstand w;
    constexpr int fein = 10;  // points along each side of an element
    for (int zelle = 0; zelle < k.n[0] * k.n[1]; ++zelle) {
      const int i = zelle % k.n[0], j = zelle / k.n[0];
      // Lower left, lower right, upper left, upper right. The interpolation below counts on this
      // order, which isn't the one around the element.
      const double ecken[] = {phi.at(k.knoten(i, j, 0))[0], phi.at(k.knoten(i + 1, j, 0))[0], phi.at(k.knoten(i, j + 1, 0))[0],
                              phi.at(k.knoten(i + 1, j + 1, 0))[0]};
      for (int punkt = 0; punkt < fein * fein; ++punkt) {
        // Points in the middle of 10 x 10 small fields, thus 0.05, 0.15 and so on. None lies on an
        // edge, so none is counted for two elements.
        const double a = (punkt % fein + 0.5) / fein, b = (punkt / fein + 0.5) / fein;
        const double wert = (1 - b) * ((1 - a) * ecken[0] + a * ecken[1]) + b * ((1 - a) * ecken[2] + a * ecken[3]);
        // A point in the water stands for its whole field. That is exact to about one field for
        // each cut element side and avoids cutting polygons; the result is an area, the volume for
        // a thickness of 1.
        if (wert >= 0) w.volumen += k.groesse[0] * k.groesse[1] / (k.n[0] * k.n[1] * fein * fein);
      }
    }
    // Speeds in the air above the surface don't count, since only the water is asked for.
    for (const auto& [knoten, werte] : u)
      if (phi.at(knoten)[0] >= 0) w.geschwindigkeit = std::max(w.geschwindigkeit, std::hypot(werte[0], werte[1], werte[2]));
    alle.push_back(w);
  }
}

// However long waves run, they get no faster, and the water stays; also while more comes in.
TEST(Stroemung, WasserBleibtImTank) {
  const Kasten k{"S4", {12, 12, 1}, {1, 0.8, 1}};
  const double neigung[] = {1, -9.81, 0}, gerade[] = {0, -9.81, 0};
  const std::string modell = k.netz() + tank(k) + k.menge("LIQUID", [](const Ort&x) { return x[1] < 0.4001; }) +
                             k.menge("EIN", [](const Ort&x) { return gleich(x[0], 0) && x[1] < 0.2001; }) +
                             k.material(1e-6, 1000),
                    ergebnisse = "*NODE FILE, FREQUENCY=20\nFL, SF\n*END STEP\n";
  // zuwachs is the area that comes in within one unit of time. The nodes of the inflow reach up to
  // 0.2 and the next one is at rest, so the speed falls to zero over one element of 0.8 / 12; half
  // of it counts, which gives 0.2 * (0.2 + 0.033) = 0.047.
  const struct {
    const char *verfahren, *zulauf;
    const double* g;
    double zuwachs, schnellste;
  } faelle[] = {
      {"", "", neigung, 0, 0.35},
      {", BDF2", "", neigung, 0, 0.35},
      {", BDF2", "EIN, 1, 1, 0.2\nEIN, 2, 2, 0.\n", gerade, 0.2 * (0.2 + 0.4 / 12),
       0.3},  // half an element more than the nodes reach
  };
  for (const auto& fall : faelle) {
    Lauf lauf;
    // The inflow stands after the walls of the tank, because its nodes are in WAND0 as well and
    // the later speed has to hold for them.
    ASSERT_EQ(lauf.rechnen(std::string("*PARAMETER, ITERATION=5, FREE SURFACE") + fall.verfahren + "\n" + modell +
                           "*STEP\n*DYNAMIC\n0.02, 4.8\n" + tankwaende(k) + fall.zulauf + schwerkraft(k, fall.g) + ergebnisse),
              0)
        << lauf.protokoll;
    double zeit = 0;
    for (const Wasserstand& w : wasserstaende(lauf, k)) {
      // An output comes after each 20 steps of 0.02, and the first belongs to 0.4 and not to the
      // start. The time is added up before the comparison for this reason.
      zeit += 0.4;
      const double volumen = 0.4 + fall.zuwachs * zeit;
      EXPECT_NEAR(w.volumen, volumen, 0.005 * volumen) << fall.verfahren << fall.zulauf << zeit;
      EXPECT_LT(w.geschwindigkeit, fall.schnellste) << fall.verfahren << fall.zulauf << zeit;
    }
  }
}

// Two waves meet, and what was between them is water like the rest.
TEST(Stroemung, FrontenSchliessenSich) {
  const Kasten k{"S4", {20, 16, 1}, {1, 0.8, 1}};
  const double g[] = {0, -9.81, 0};
  Lauf lauf;
  // The column of nodes at x = 0.5 is left out of the water, which makes a narrow gap from the
  // bottom to the surface. The two halves fall towards each other and close it.
  ASSERT_EQ(lauf.rechnen("*PARAMETER, ITERATION=5, FREE SURFACE, BDF2\n" + k.netz() + tank(k) +
                         k.menge("LIQUID", [](const Ort& x) { return x[1] < 0.6001 && std::abs(x[0] - 0.5) > 0.01; }) +
                         k.material(1e-6, 1000) + "*STEP\n*DYNAMIC\n0.005, 0.5\n" + tankwaende(k) + schwerkraft(k, g) +
                         "*NODE FILE, FREQUENCY=10\nFL, SF\n*END STEP\n"),
            0)
      << lauf.protokoll;
  // Ten outputs are written, one each 0.05; the last five, from 0.3 on, are looked at. Even if the
  // gap were 0.1 wide, the closed water would stand at 0.6 * 0.9 = 0.54, so all nodes up to 0.5
  // must be wet.
  for (int schritt = 5; schritt < 10; ++schritt)
    for (const auto& [knoten, werte] : lauf.werte(korvex::EB_FLUIDANTEIL, schritt))
      if (k.ort(knoten)[1] < 0.5001) {
        EXPECT_GE(werte[0], 0) << schritt << ' ' << knoten;
      }
}

// Two meshes without common nodes make one channel: where they overlap each follows the other.
TEST(Stroemung, UeberlappendeNetze) {
  constexpr double nu = 0.05;
  // Each mesh is 5 elements or 1.25 long and the second begins at 0.75. Together they reach from 0
  // to 2 and overlap by 0.5, and their nodes there have the same places but different numbers.
  constexpr int hoch = 8, breit = 5;
  std::string knoten = "*NODE\n", elemente = "*ELEMENT, TYPE=S4, ELSET=A\n", wand = "*NSET, NSET=WAND\n", raender;
  for (const int netz : {0, 1}) {
    // The second mesh has its numbers 1000 higher, for nodes as for elements. The number within a
    // mesh can thus be had by n % 1000.
    const auto nummer = [=](int i, int j) { return 1000 * netz + i + (breit + 1) * j + 1; };
    std::string links = korvex::formatiert("*NSET, NSET=LINKS%i\n", netz),
                rechts = korvex::formatiert("*NSET, NSET=RECHTS%i\n", netz);
    for (int j = 0; j <= hoch; ++j) {
      for (int i = 0; i <= breit; ++i)
        knoten += korvex::formatiert("%i, %.6f, %.6f, 0.\n", nummer(i, j), 0.75 * netz + 0.25 * i, 1. * j / hoch);
      // The corners belong to the walls and are left out of the sets at the ends. Their pressure
      // is therefore given by number further down: 1 and 49 at the inflow, 1006 and 1054 at the
      // outflow.
      if (j > 0 && j < hoch) links += std::to_string(nummer(0, j)) + "\n", rechts += std::to_string(nummer(breit, j)) + "\n";
    }
    for (int i = 0; i <= breit; ++i) wand += korvex::formatiert("%i\n%i\n", nummer(i, 0), nummer(i, hoch));
    for (int j = 0, e = 1000 * netz + 1; j < hoch; ++j)
      for (int i = 0; i < breit; ++i, ++e)
        elemente +=
            korvex::formatiert("%i, %i, %i, %i, %i\n", e, nummer(i, j), nummer(i + 1, j), nummer(i + 1, j + 1), nummer(i, j + 1));
    raender +=
        links + rechts +
        korvex::formatiert("*ELSET, ELSET=NETZ%i, GENERATE\n%i, %i, 1\n", netz, 1000 * netz + 1, 1000 * netz + hoch * breit);
  }
  Lauf lauf;
  // The right edge of the first mesh takes its pressure from the second, and the left edge of the
  // second takes its velocity from the first. So the flow is carried downstream and the pressure
  // back up, and neither edge is left without a condition.
  ASSERT_EQ(
      lauf.rechnen(
          "*PARAMETER, ITERATION=600\n" + knoten + elemente + wand + raender +
          Kasten{"S4", {1, 1, 1}, {1, 1, 1}}.material(nu, 1) +
          "*STEP\n*STATIC\n*BOUNDARY, TYPE=FLUID\nWAND, 1, 3, 0.\nLINKS0, 2, 3, 0.\nRECHTS1, 2, 3, 0.\n" +
          korvex::formatiert("LINKS0, 4, 4, %.6f\n1, 4, 4, %.6f\n49, 4, 4, %.6f\n", 16 * nu, 16 * nu, 16 * nu) +
          "RECHTS1, 4, 4, 0.\n1006, 4, 4, 0.\n1054, 4, 4, 0.\n" +
          "*MOVING INTERFACE, TYPE=TRANSLATION, DIRECTION=1, LENGTH=1.\nRECHTS0, PRESSURE, NETZ1\nLINKS1, VELOCITY, NETZ0\n" +
          ausgabe),
      0)
      << lauf.protokoll;
  for (const auto& [n, werte] : lauf.werte(korvex::EB_STROEMUNG)) {
    // The whole-number division by the 6 nodes of a row gives the row: node 1020 is the 20th of
    // its mesh, 19 / 6 = 3, so y = 3 / 8. The conversion to double must come after it.
    const double y = static_cast<double>((n % 1000 - 1) / (breit + 1)) / hoch;
    EXPECT_NEAR(werte[0], 4 * y * (1 - y), 0.01) << n;
  }
}

// Water presses a bar together, and a piston drives water through a pipe: everywhere as fast as it moves itself.
TEST(Stroemung, WasserUndStruktur) {
  const Kasten k{"C3D8", {4, 2, 2}, {1, 1, 1}};
  constexpr double druck = 10, modul = 1000, tempo = 0.1;
  // A bar from x = -1 to 0 with a cross section of 1. Its front face lies where the water begins,
  // but it has nodes of its own; only the lines below *CFSI join the two. Without lateral
  // contraction it behaves like a plain spring of stiffness 1000.
  const std::string stab =
      "*NODE\n1001, -1., 0., 0.\n1002, 0., 0., 0.\n1003, 0., 1., 0.\n1004, -1., 1., 0.\n1005, -1., 0., 1.\n1006, 0., 0., 1.\n"
      "1007, 0., 1., 1.\n1008, -1., 1., 1.\n*ELEMENT, TYPE=C3D8, ELSET=B\n1001, 1001, 1002, 1003, 1004, 1005, 1006, 1007, 1008\n"
      "*SOLID SECTION, ELSET=B, MATERIAL=FEST\n*MATERIAL, NAME=FEST\n*ELASTIC\n1000., 0.\n*DENSITY\n1.\n";
  // Coupling goes both ways: each node of the water at x = 0 refers to the four front nodes of the
  // bar with the direction of the face, and each of these four refers back to nodes of the water
  // with its share of the area.
  std::string kopplung = "*CFSI\n", rand;
  for (int n = 1; n <= k.anzahl(); ++n)
    if (gleich(k.ort(n)[0], 0)) kopplung += std::to_string(n) + ", 1., 0., 0., 1002, 1003, 1007, 1006\n";
  // Both lists go round the face in the same order, so entry i of one lies at the same place as
  // entry i of the other. The loop below depends on that.
  const int ecken[] = {k.knoten(0, 0, 0), k.knoten(0, 2, 0), k.knoten(0, 2, 2), k.knoten(0, 0, 2)},
            feste[] = {1002, 1003, 1007, 1006};
  // A quarter of the face of area 1 falls to each node. The second node named is the next one
  // round, and the last takes the first again.
  for (int i = 0; i < 4; ++i)
    kopplung += korvex::formatiert("%i, 0.25, 0., 0., %i, %i\n", feste[i], ecken[i], ecken[(i + 1) % 4]);
  // Elements are numbered along the bar's axis in fours, so 1, 5, 9 and 13 are those at x = 0, and
  // side 6 is the one that faces the bar.
  for (int e = 1; e <= 16; e += 4) rand += std::to_string(e) + ", P6\n";
  // Only the density of the water changes between the runs. The set FEST holds all nodes of the
  // bar, HINTEN the four at its far end.
  const auto modell = [&](double dichte) {
    return k.netz() + stab + k.menge("ALLE", [](const Ort&) { return true; }) +
           k.menge("AUS", [](const Ort& x) { return gleich(x[0], 1); }) + k.material(0.01, dichte) +
           "*NSET, NSET=FEST, GENERATE\n1001, 1008, 1\n*NSET, NSET=HINTEN\n1001, 1004, 1005, 1008\n*FSI NODE, NSET=AUS\n" +
           kopplung;
  };
  const std::string ergebnisse = "*NODE FILE, FREQUENCY=100000\nU, FL\n*END STEP\n";
  Lauf ruhe, kolben;
  ASSERT_EQ(
      ruhe.rechnen("*PARAMETER, ITERATION=50\n" + modell(1) + "*STEP\n*STATIC\n*BOUNDARY\nHINTEN, 1, 3, 0.\nFEST, 2, 3, 0.\n" +
                       "*BOUNDARY, TYPE=FLUID\nALLE, 2, 3, 0.\n" + korvex::formatiert("AUS, 4, 4, %.3f\n*DWALL\n", druck) + rand +
                       ergebnisse,
                   {"DEBUG"}),
      0)
      << ruhe.protokoll;
  EXPECT_EQ(ruhe.anzahl("FSI-Hintergrundnetz "), 4) << "two steps, each with a beginning and an end";
  // A pressure of 10 on a bar of modulus 1000, length 1 and area 1 shortens it by 0.01. The node
  // of the water at the same face has to follow, while the mesh at the open end stays in place.
  EXPECT_NEAR(ruhe.werte(korvex::EB_VERSCHIEBUNG)[1002][0], -druck / modul, 1e-3 * druck / modul);
  EXPECT_NEAR(ruhe.werte(korvex::EB_VERSCHIEBUNG)[k.knoten(0, 1, 1)][0], -druck / modul, 1e-3 * druck / modul);
  EXPECT_NEAR(ruhe.werte(korvex::EB_VERSCHIEBUNG)[k.knoten(4, 1, 1)][0], 0, 1e-9);

  // The whole bar is moved by a displacement that grows evenly to 0.1 within a time of 1, so its
  // speed is 0.1 throughout. At the open end the pressure is zero, and at constant speed without
  // friction it has to be zero in the whole pipe.
  ASSERT_EQ(kolben.rechnen("*PARAMETER, ITERATION=20\n*AMPLITUDE, NAME=WEG\n0., 0., 1., 1.\n" + modell(1) +
                           "*STEP\n*DYNAMIC\n0.1, 1.\n*BOUNDARY\nFEST, 2, 3, 0.\n*BOUNDARY, AMPLITUDE=WEG\n" +
                           korvex::formatiert("FEST, 1, 1, %.3f\n", tempo) +
                           "*BOUNDARY, TYPE=FLUID\nALLE, 2, 3, 0.\nAUS, 4, 4, 0.\n*DWALL\n" + rand + ergebnisse),
            0)
      << kolben.protokoll;
  for (const auto& [n, werte] : kolben.werte(korvex::EB_STROEMUNG)) {
    // The nodes of the bar are numbered from 1001 and carry no flow.
    if (n > 1000) continue;
    EXPECT_NEAR(werte[0], tempo, 1e-3 * tempo) << n;
    EXPECT_NEAR(werte[3], 0, 1e-3) << n;
  }

  // Suddenly pressed, the bar swings with the water that it has to push: a third of its own mass, and all of the water's. What is
  // heavier than the bar needs smaller steps of the iterations, or to be soft on the way.
  const struct {
    double dichte;
    const char* parameter;
    bool gelingt;
  } faelle[] = {
      {0.1, "30", true},
      {1, "30, RELAXATION DISPLACEMENT=0.2", true},
      {5, "300, RELAXATION DISPLACEMENT=0.05", true},
      {20, "300, RELAXATION DISPLACEMENT=0.02", true},
      {1, "100, ARTIFICAL COMPRESSIBILITY=0.1", true},
      {1, "100", false},
      {5, "100", false},
  };
  for (const auto& fall : faelle) {
    // 80 steps make one period of the swing and 32 of them are computed, up to 0.4 of it. With an
    // output after each 8 steps there are four values to compare.
    constexpr int schritte = 80, gerechnet = 32;
    // The stiffness is 1000, and the moving mass is a third of the bar's 1 plus the water, which
    // fills a volume of 1. For a density of 1 this gives sqrt(1000 / 1.333) = 27.4 and a step of
    // 0.0029.
    const double omega = std::sqrt(modul / (1. / 3 + fall.dichte)), dt = 2 * M_PI / omega / schritte;
    Lauf schwingung;
    const int status = schwingung.rechnen(
        std::string("*PARAMETER, BDF2, ITERATION=") + fall.parameter + "\n" + modell(fall.dichte) +
        korvex::formatiert("*STEP\n*DYNAMIC\n%.9f, %.9f\n", dt, gerechnet * dt) +
        "*BOUNDARY\nHINTEN, 1, 3, 0.\nFEST, 2, 3, 0.\n*BOUNDARY, TYPE=FLUID\nALLE, 2, 3, 0.\n" +
        korvex::formatiert("AUS, 4, 4, %.3f\n*DWALL\n", druck) + rand + "*NODE FILE, FREQUENCY=8\nU\n*END STEP\n");
    // A failure is expected as firmly as a success. The message has to come exactly once when the
    // run fails, which is why the status can be compared with its count.
    EXPECT_EQ(status, fall.gelingt ? 0 : 1) << fall.dichte << fall.parameter;
    EXPECT_EQ(schwingung.anzahl("Die Kopplung von Stroemung und Struktur laeuft auseinander"), status)
        << fall.dichte << fall.parameter;
    // The bar starts unloaded and swings about its shortened length, thus between 0 and -2 p / E.
    // Output i belongs to step 8 i and is read at i - 1; after a failed run nothing is compared.
    for (int i = 1; fall.gelingt && i <= gerechnet / 8; ++i)
      EXPECT_NEAR(schwingung.werte(korvex::EB_VERSCHIEBUNG, i - 1)[1002][0], druck / modul * (std::cos(omega * 8 * i * dt) - 1),
                  4e-4)
          << fall.dichte << fall.parameter << i;
  }
}

// A wall on springs, as heavy as the fluid below it, that a pressure runs along: it flies away before it crushes an element.
TEST(Stroemung, NachgiebigeWand) {
  constexpr int n = 20, oben = 1000;  // first node of the wall
  const Kasten k{"S4", {n, 4, 1}, {5, 1, 1}};
  std::string wand = "*NODE\n", federn = "*ELEMENT, TYPE=S4, ELSET=B\n", kopplung = "*CFSI\n", rand = "*DWALL\n";
  for (int i = 0; i <= n; ++i) {
    // A coupling line names two nodes, and the last one along the wall has none to its right, so
    // it takes the one to its left.
    const int unten = k.knoten(i, 4, 0), nachbar = i < n ? 1 : -1;
    // The lower row of the wall lies on the upper edge of the fluid, the other row one unit above
    // it. The sheet between them is the spring: its upper row is held and the lower one may move
    // only up and down.
    wand += korvex::formatiert("%i, %.2f, 1., 0.\n%i, %.2f, 2., 0.\n", oben + i, i * 0.25, oben + 100 + i, i * 0.25);
    // The share of each wall node is the spacing of 0.25, and half of that at the two ends, where
    // i % n is zero.
    kopplung += korvex::formatiert("%i, 0., -1., 0., %i, %i\n%i, 0., %.3f, 0., %i, %i\n", unten, oben + i, oben + i + nachbar,
                                   oben + i, i % n ? -0.25 : -0.125, unten, unten + nachbar);
    // There is one node more than elements along the wall, so the last round writes only nodes and
    // coupling.
    if (i == n) break;
    federn += korvex::formatiert("%i, %i, %i, %i, %i\n", oben + i, oben + i, oben + i + 1, oben + 101 + i, oben + 100 + i);
    // The fluid has four rows of 20 elements; the top one begins at 3 * 20 + 1 = 61, and its side
    // 3 is the one below the wall.
    rand += korvex::formatiert("%i, P3, NO FRICTION\n", 3 * n + i + 1);
  }
  // Begins with a line break since it is joined to an unfinished *PARAMETER line. The far end is
  // closed and the pressure at the inflow rises within 0.02, so the fluid can make room only by
  // lifting the wall.
  const std::string modell =
      "\n*AMPLITUDE, NAME=P\n0., 0., 0.02, 1., 1., 1.\n" + k.netz() + wand + federn +
      k.menge("ALLE", [](const Ort&) { return true; }) + k.menge("UNTEN", [](const Ort& x) { return gleich(x[1], 0); }) +
      k.menge("EIN", [](const Ort& x) { return gleich(x[0], 0) && x[1] < 0.99; }) +
      k.menge("AUS", [](const Ort& x) { return gleich(x[0], 5) && x[1] < 0.99; }) +
      korvex::formatiert("*NSET, NSET=WAND, GENERATE\n%i, %i, 1\n*NSET, NSET=FEST, GENERATE\n%i, %i, 1\n", oben, oben + n,
                         oben + 100, oben + 100 + n) +
      k.material(3e-5, 1) + "*MATERIAL, NAME=W\n*ELASTIC\n1000., 0.\n*DENSITY\n1.\n*SHELL SECTION, ELSET=B, MATERIAL=W\n1.\n" +
      kopplung +
      "*STEP\n*DYNAMIC\n0.004, 0.1\n*BOUNDARY\nFEST, 1, 6, 0.\nWAND, 1, 1, 0.\nWAND, 3, 6, 0.\n"
      "*BOUNDARY, TYPE=FLUID\nALLE, 3, 3, 0.\nUNTEN, 2, 2, 0.\nAUS, 1, 2, 0.\n*BOUNDARY, TYPE=FLUID, AMPLITUDE=P\n"
      "EIN, 4, 4, 1.\n" +
      rand + ausgabe;
  for (const char* parameter : {"30, RELAXATION DISPLACEMENT=0.2", "200, RELAXATION DISPLACEMENT=0.5", "200"}) {
    Lauf lauf;
    // The run has to fail for each setting, and through the message about the coupling. An end for
    // another reason, such as an element turned over, would leave the count below at zero.
    EXPECT_EQ(lauf.rechnen("*PARAMETER, BDF2, ITERATION=" + std::string(parameter) + modell), 1);
    EXPECT_EQ(lauf.anzahl("Die Kopplung von Stroemung und Struktur laeuft auseinander"), 1) << parameter << lauf.protokoll;
  }
}

// Edges that are joined: a channel without end that a force drives, and a part of a ring whose outer wall turns.
TEST(Stroemung, PeriodischeRaender) {
  const Kasten k{"S4", {6, 8, 1}, {2, 1, 1}, 1};
  const auto wand = [](const Ort& x) { return gleich(x[1], 0) || gleich(x[1], 1); };
  std::string raender;
  // Each row between the walls gets a surface of a single node and a coupling to the node at the
  // other end, for velocity and pressure together. The rows on the walls are left out, as their
  // speed is already given.
  for (int j = 1; j < k.n[1]; ++j)
    raender += korvex::formatiert(
        "*SURFACE, NAME=F%i, TYPE=NODE\n%i, 1.\n*COUPLING, CONSTRAINT NAME=K%i, REF NODE=%i, SURFACE=F%i\n*TRANSLATION\n1, 4\n",
        j, k.knoten(0, j, 0), j, k.knoten(k.n[0], j, 0), j);
  // No pressure is given along the channel, so the force alone drives the flow: 0.4 / (2 * 0.05) =
  // 4 is the factor before y (1 - y). Node 1 fixes the level of the pressure.
  const double kraft[] = {0.4, 0, 0};
  Lauf lauf;
  ASSERT_EQ(lauf.rechnen("*PARAMETER, ITERATION=100\n" + k.netz() + k.menge("ALLE", [](const Ort&) { return true; }) +
                         k.menge("WAND", wand) + k.material(0.05, 1) + raender + "*STEP\n*STATIC\n*BOUNDARY, TYPE=FLUID\n" +
                         k.geschwindigkeit("ALLE", 2, 0) + "WAND, 1, 3, 0.\n1, 4, 4, 0.\n" + schwerkraft(k, kraft) + ausgabe),
            0)
      << lauf.protokoll;
  EXPECT_EQ(lauf.anzahl("WARNING"), 0) << lauf.protokoll;
  for (const auto& [knoten, werte] : lauf.werte(korvex::EB_STROEMUNG)) {
    const double y = k.ort(knoten)[1];
    EXPECT_NEAR(werte[k.achse(0)], 4 * y * (1 - y), 1e-3) << knoten;
  }
}

// Between a resting wall at r = 1 and one at r = 2 that turns with speed 1, only a part of the
// ring is computed. Its two straight edges are joined by a rotation, so a velocity that leaves at
// one comes in at the other, turned by the angle between them.
TEST(Stroemung, EinStueckEinesRings) {
  constexpr int breit = 8, ringe = 8;
  const auto knoten = [](int i, int j) { return 1 + i + (breit + 1) * j; };
  for (const auto& [grad, achse] : {std::pair(45, 3), {90, 1}, {90, 2}, {120, 3}}) {
    // The two axes that follow the one of rotation in the cycle: 3 gives the plane x, y, 1 gives
    // y, z and 2 gives z, x. Angles therefore count in the positive sense about the axis in each
    // case.
    const int a = achse % 3, b = (achse + 1) % 3;  // the plane in which it lies
    std::string netz = "*NODE\n", elemente = "*ELEMENT, TYPE=S4, ELSET=A\n", raender, waende;
    for (int j = 0; j <= ringe; ++j)
      for (int i = 0; i <= breit; ++i) {
        const double phi = grad * M_PI / 180 * i / breit, r = 1 + 1. * j / ringe;
        double x[3] = {};
        x[a] = r * std::cos(phi), x[b] = r * std::sin(phi);
        netz += korvex::formatiert("%i, %.9f, %.9f, %.9f\n", knoten(i, j), x[0], x[1], x[2]);
        if (i < breit && j < ringe)
          elemente += korvex::formatiert("%i, %i, %i, %i, %i\n", i + breit * j + 1, knoten(i, j), knoten(i, j + 1),
                                         knoten(i + 1, j + 1), knoten(i + 1, j));
        // The comparison becomes 1 on the outer wall and 0 elsewhere, so the inner wall is held at
        // rest by the same lines that turn the outer one.
        const double tempo = j == ringe;
        if (j % ringe == 0)
          waende += korvex::formatiert("%i, %i, %i, %.9f\n%i, %i, %i, %.9f\n", knoten(i, j), a + 1, a + 1, -tempo * std::sin(phi),
                                       knoten(i, j), b + 1, b + 1, tempo * std::cos(phi));
      }
    // Between the walls velocity and pressure are joined, components 1 to 4. On the walls the
    // velocity is already given and only the pressure, component 4, is joined.
    for (int j = 0; j <= ringe; ++j)
      raender += korvex::formatiert(
          "*SURFACE, NAME=F%i, TYPE=NODE\n%i, 1.\n*COUPLING, CONSTRAINT NAME=K%i, REF NODE=%i, SURFACE=F%i, AXIS=%i\n"
          "*ROTATION\n%i, 4\n",
          j, knoten(0, j), j, knoten(breit, j), j, achse, j % ringe ? 1 : 4);
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen("*PARAMETER, ITERATION=100\n" + netz + elemente + Kasten{"S4", {1, 1, 1}, {1, 1, 1}}.material(0.5, 1) +
                           raender + korvex::formatiert("*NSET, NSET=ALLE, GENERATE\n1, %i\n", knoten(breit, ringe)) +
                           "*STEP\n*STATIC\n*BOUNDARY, TYPE=FLUID\n" + korvex::formatiert("ALLE, %i, %i, 0.\n", achse, achse) +
                           waende + "5, 4, 4, 0.\n" + ausgabe),
              0)
        << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl("WARNING"), 0) << grad << lauf.protokoll;
    auto werte = lauf.werte(korvex::EB_STROEMUNG);
    for (int i = 0; i <= breit; ++i) {
      // The row halfway lies at r = 1.5, where the exact speed is 2 / 3 * (r - 1 / r) = 0.5556. It
      // must be the same at each angle, also on the joined edges.
      const auto& w = werte[knoten(i, ringe / 2)];
      EXPECT_NEAR(std::hypot(w[0], w[1], w[2]), 0.5556, 0.0056) << grad << ' ' << achse << ' ' << i;
    }
  }
}

// It makes the pressure smoother, and lets the same flow through.
TEST(Stroemung, VerstaerkteKontinuitaet) {
  const Kasten k{"S4", {12, 8, 1}, {3, 1, 1}};
  const auto wand = [](const Ort& x) { return gleich(x[1], 0) || gleich(x[1], 1); };
  // Returns what flows out and the highest pressure, the two things that the setting is judged by.
  const auto rechnen = [&](const char* parameter, const char* schritt) {
    Lauf lauf;
    EXPECT_EQ(
        lauf.rechnen(std::string("*PARAMETER, ITERATION=200") + parameter + "\n" + k.netz() +
                     k.menge("ALLE", [](const Ort&) { return true; }) + k.menge("WAND", wand) +
                     k.menge("EIN", [&](const Ort& x) { return gleich(x[0], 0) && !wand(x); }) +
                     k.menge("AUS", [](const Ort& x) { return gleich(x[0], 3); }) + k.material(0.05, 1) + "*STEP\n" + schritt +
                     "*BOUNDARY, TYPE=FLUID\nALLE, 3, 3, 0.\nWAND, 1, 2, 0.\nEIN, 1, 1, 1.\nEIN, 2, 2, 0.\nAUS, 4, 4, 0.\n" +
                     ausgabe),
        0)
        << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl("WARNING"), 0) << parameter << schritt;
    double durchfluss = 0, druck = 0;
    for (const auto& [knoten, werte] : lauf.werte(korvex::EB_STROEMUNG)) {
      // The sum over the outflow divided by the number of elements is the trapezoidal rule, as the
      // speeds at both walls are zero. What comes in is 7 nodes at speed 1, thus 7 / 8.
      if (gleich(k.ort(knoten)[0], 3)) durchfluss += werte[0] / k.n[1];
      druck = std::max(druck, werte[3]);
    }
    return std::pair(durchfluss, druck);
  };
  for (const char* schritt : {"*STATIC\n", "*DYNAMIC\n0.2, 1.\n"}) {
    const auto [durchfluss, druck] = rechnen("", schritt);
    const auto [verstaerkt, glatter] = rechnen(", CONTINUITY REINFORCEMENT=10.", schritt);
    // The two checks belong together: the flow may change by 1 percent at most, while the highest
    // pressure has to fall by more than 5. Without the second a setting that does nothing would
    // pass.
    EXPECT_NEAR(verstaerkt, durchfluss, 0.01 * durchfluss) << schritt;
    EXPECT_LT(glatter, 0.95 * druck) << schritt;
  }
}

// Each run sets something that cannot act on it, and the log has to name it: turbulence beside
// heat, a parameter of the coupling in a plain flow, and one for flows in a plain structure.
TEST(Stroemung, EinstellungenOhneWirkungWerdenGenannt) {
  const Kasten k{"S4", {2, 2, 1}, {2, 1, 1}};
  Lauf stroemung, struktur, wirbel;
  EXPECT_EQ(wirbel.rechnen("*PARAMETER, TURBULENCE=SST\n" + k.netz() + k.material(1, 1, "FLUID AND TEMPERATURE") +
                           "*STEP\n*DYNAMIC\n0.1, 0.1\n*BOUNDARY, TYPE=FLUID\n1, 4, 4, 0.\n" + ausgabe),
            0);
  EXPECT_EQ(wirbel.anzahl("verteilen keine Waerme"), 1) << wirbel.protokoll;
  EXPECT_EQ(stroemung.rechnen(kanal(k, ", CONTINUITY REINFORCEMENT=1., ARTIFICAL COMPRESSIBILITY=1.")), 0);
  // Two settings are given but only one warning is due, since the reinforcement does act in a
  // flow. The next line checks that the right one is named.
  EXPECT_EQ(stroemung.anzahl("WARNING"), 1) << stroemung.protokoll;
  EXPECT_EQ(stroemung.anzahl("ARTIFICAL COMPRESSIBILITY wirkt nur"), 1);
  // The same mesh as a sheet, clamped along x = 0 at nodes 1, 4 and 7 and loaded at the opposite
  // corner 9. No fluid takes part.
  EXPECT_EQ(struktur.rechnen("*PARAMETER, CONTINUITY REINFORCEMENT=1.\n" + k.netz() +
                             "*MATERIAL, NAME=M\n*ELASTIC\n1000., 0.\n*SHELL SECTION, ELSET=A, MATERIAL=M\n1.\n"
                             "*STEP\n*STATIC\n*BOUNDARY\n1, 1, 6\n4, 1, 6\n7, 1, 6\n*CLOAD\n9, 3, 1.\n" +
                             ausgabe),
            0);
  EXPECT_EQ(struktur.anzahl("WARNING"), 1) << struktur.protokoll;
  EXPECT_EQ(struktur.anzahl("CONTINUITY REINFORCEMENT wirkt nur"), 1);
}

// Without the word FLUID a wall holds nothing, and with it no support. A set may hold the nodes of a structure, too.
TEST(Stroemung, LagerOhneFluid) {
  const Kasten k{"S4", {4, 4, 1}, {2, 1, 1}};
  // A sheet of its own with nodes 101 to 104 lies beside the flow. The set ALLE joins its nodes
  // with the 25 of the flow, so a condition on it always reaches both.
  const std::string modell =
      k.netz() + k.menge("STROM", [](const Ort&) { return true; }) + k.material(1, 1) +
      "*NODE\n101, 5., 0., 0.\n102, 6., 0., 0.\n103, 6., 1., 0.\n104, 5., 1., 0.\n"
      "*ELEMENT, TYPE=S4, ELSET=B\n101, 101, 102, 103, 104\n*MATERIAL, NAME=S\n*ELASTIC\n1000., 0.\n"
      "*SHELL SECTION, ELSET=B, MATERIAL=S\n1.\n*NSET, NSET=ALLE, GENERATE\n1, 25, 1\n101, 104, 1\n*STEP\n*STATIC\n";
  // A condition on a mixed set is right for part of its nodes and gets no message. In the third
  // row ALLE with TYPE=FLUID touches node 101 too, yet the message has to name 102, the first
  // structural node given by itself.
  const struct {
    const char* lager;
    int ohne_fluid, an_struktur;
  } faelle[] = {{"STROM, 1, 2, 0.\n7, 3, 3, 0.\nALLE, 3, 6\n", 1, 0},
                {"ALLE, 1, 6\n", 0, 0},
                {"ALLE, 1, 6\n*BOUNDARY, TYPE=FLUID\nALLE, 1, 1, 0.\n102, 1, 1, 0.\n103, 1, 1, 0.\n", 0, 1}};
  for (const auto& [lager, ohne_fluid, an_struktur] : faelle) {
    Lauf lauf;
    EXPECT_EQ(
        lauf.rechnen(modell + "*BOUNDARY\n101, 1, 6\n104, 1, 6\n" + lager + "*BOUNDARY, TYPE=FLUID\nSTROM, 3, 4, 0.\n" + ausgabe),
        0)
        << lauf.protokoll;
    // The longer text proves which node is named first, the shorter one on the next line that
    // there is no second message for another node.
    EXPECT_EQ(lauf.anzahl("wirken nur mit TYPE=FLUID\n zuerst am Knoten > 1 <"), ohne_fluid) << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl("wirken nur mit TYPE=FLUID"), ohne_fluid) << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl("TYPE=FLUID wirkt nur in einer Stroemung\n zuerst am Knoten > 102 <"), an_struktur) << lauf.protokoll;
  }
}

// Whose nodes they are, and what has no flow, is said once and not for each element.
TEST(Stroemung, WasNichtStroemenKann) {
  const Kasten k{"C3D8", {3, 1, 1}, {3, 1, 1}};
  std::string gemeinsam = k.netz(), quadratisch = "*NODE\n";
  // Searches from the end, because node 3 has a line that begins in the same way as that of
  // element 3. The last of the three elements thus becomes a structure that shares four nodes with
  // the flow.
  gemeinsam.insert(gemeinsam.rfind("\n3, ") + 1, "*ELEMENT, ELSET=B, TYPE=C3D8\n");
  for (int i = 1; i <= 9; ++i) quadratisch += korvex::formatiert("%i, %i., %i., 0.\n", i, (i - 1) % 3, (i - 1) / 3);
  // Two quadratic triangles over the 9 nodes of a 3 x 3 grid, corners first and then the middles
  // of the edges. netz() knows no S6, so they are written by hand.
  quadratisch += "*ELEMENT, ELSET=A, TYPE=S6\n1, 1, 3, 9, 2, 6, 5\n2, 1, 9, 7, 5, 8, 4\n";
  const std::string ende = "*STEP\n*STATIC\n*BOUNDARY, TYPE=FLUID\n1, 4, 4, 0.\n" + ausgabe;
  Lauf lauf;
  EXPECT_EQ(lauf.rechnen(gemeinsam + k.material(1, 1) +
                         "*MATERIAL, NAME=S\n*ELASTIC\n1000., 0.3\n*SOLID SECTION, ELSET=B, MATERIAL=S\n" + ende),
            1);
  EXPECT_EQ(lauf.anzahl("brauchen eigene Knoten"), 1) << lauf.protokoll;
  EXPECT_EQ(lauf.anzahl("keine Waerme"), 0) << lauf.protokoll;
  EXPECT_EQ(lauf.rechnen(gemeinsam + k.material(1, 1, "FLUID AND TEMPERATURE") +
                         "*MATERIAL, NAME=S\n*ELASTIC\n1000., 0.3\n*CONDUCTIVITY\n1.\n*SOLID SECTION, ELSET=B, MATERIAL=S\n"
                         "*SECTION PHYSICS, TYPE=STRUCTURE AND TEMPERATURE\nB\n*TEMPERATURE\n1, 20.\n" +
                         ende),
            1);
  EXPECT_EQ(lauf.anzahl("leitet aber keine Waerme"), 1) << lauf.protokoll;
  // Of this Kasten only the material text is used; its type begins with S and so gives a shell
  // section.
  EXPECT_EQ(lauf.rechnen(quadratisch + Kasten{"S6", {1, 1, 1}, {1, 1, 1}}.material(1, 1) + ende), 1);
  // Both elements are of the wrong type, yet one message with the count 2 is expected.
  EXPECT_EQ(lauf.anzahl("kann keine Stroemung berechnen\n (insgesamt 2 mal)"), 1) << lauf.protokoll;
}

// What a flow takes no notice of is named, and only where it matters.
TEST(Stroemung, WasNichtZaehltWirdGenannt) {
  const char *gewicht = "fehlt das Gewicht des Fluids", *auftrieb = "Warmes Fluid steigt nicht auf",
             *zeile = "*PERMEABILITY > 1.0e-003 <", *kalt = "wirken nur mit TYPE=FLUID AND TEMPERATURE";
  const Ort nach_unten = {0, -9.81, 0}, laengs = {9.81, 0, 0};
  const std::string warm = "FLUID AND TEMPERATURE", langsam = "EIN, 1, 1, 0.5\nAUS, 4, 4, 0.\n",
                    poroes = "*PERMEABILITY\n1e-3, 0.\n", temperatur = "*TEMPERATURE\nEIN, 20.\n";
  // text is the one message that must appear, or empty if none may. In the fourth row the
  // pressures at the lower and the upper corner differ by 1 * 9.81 * 1, which is just the weight,
  // so it is already in the deck and nothing has to be said.
  const struct {
    std::string physik, material, rand;
    Ort schwere;
    const char* text;
  } faelle[] = {
      {"FLUID", "", langsam, nach_unten, gewicht},
      {"FLUID", "", langsam, laengs, ""},
      {"FLUID", "", "EIN, 1, 1, 20.\nAUS, 4, 4, 0.\n", nach_unten, ""},  // hardly feels it
      {"FLUID", "", "EIN, 1, 1, 0.5\nUNTEN, 4, 4, 9.81\nOBEN, 4, 4, 0.\n", nach_unten, ""},
      {"FLUID", "", "EIN, 4, 4, 1.\nAUS, 4, 4, 0.\n", nach_unten, gewicht},
      {"FLUID", "", "EIN, 4, 4, 1000.\nAUS, 4, 4, 0.\n", nach_unten, ""},  // driven far harder than its weight does
      {warm, "", "1, 4, 4, 0.\n" + temperatur, nach_unten, auftrieb},
      {warm, "", "EIN, 1, 1, 20.\n" + temperatur, nach_unten, ""},
      {warm, "", "EIN, 4, 4, 1000.\nAUS, 4, 4, 0.\n" + temperatur, nach_unten, ""},
      {"FLUID", poroes, langsam, laengs, ""},
      {"FLUID", poroes + "1e-4, 100.\n", langsam, laengs, zeile},
      {"FLUID", "", langsam + temperatur, laengs, kalt},
  };
  for (const Kasten& k : {Kasten{"S4", {6, 4, 1}, {2, 1, 1}}, Kasten{"C3D8", {6, 4, 2}, {2, 1, 0.5}, 1}})
    for (const auto& fall : faelle) {
      std::string material = k.material(1e-3, 1, fall.physik);
      // The extra lines come in front of *VISCOSITY and so belong to the material of the fluid. An
      // empty text changes nothing.
      material.insert(material.find("*VISCOSITY"), fall.material);
      Lauf lauf;
      // The status isn't checked, as two iterations are too few for a result. UNTEN and OBEN are
      // only the lower and upper corner of the outflow here, not whole walls.
      lauf.rechnen("*PARAMETER, ITERATION=2\n" + k.netz() + k.menge("EIN", [](const Ort& x) { return gleich(x[0], 0); }) +
                   k.menge("AUS", [](const Ort& x) { return gleich(x[0], 2); }) +
                   k.menge("UNTEN", [](const Ort& x) { return gleich(x[0], 2) && gleich(x[1], 0); }) +
                   k.menge("OBEN", [](const Ort& x) { return gleich(x[0], 2) && gleich(x[1], 1); }) + material +
                   "*STEP\n*STATIC\n" + schwerkraft(k, fall.schwere.data()) + "*BOUNDARY, TYPE=FLUID\n" + fall.rand + ausgabe);
      // All four messages are counted in each case. The comparison gives 1 for the expected one
      // and 0 for the others, so a message too many is found as well as one that stays away.
      for (const char* text : {gewicht, auftrieb, zeile, kalt})
        EXPECT_EQ(lauf.anzahl(text), text == std::string(fall.text)) << k.typ << text << fall.rand << lauf.protokoll;
    }
}

// A plate of beams closes a channel, under pressure from one side: p L^4 / 384 E I. The flow has its nodes on both sides at the
// same places. What lies in x and y, at any height, may also lie in y and z or z and x.
TEST(Stroemung, DuennePlatteZwischenZweiKammern) {
  constexpr int n = 4;
  constexpr double L = 0.1, druck = 1e5, E = 2.1e11, I = 1e-8;
  // An empty wand leaves out the *DWALL lines, and an empty text means that the run has nothing to
  // report. The last two rows name the first place concerned, so they depend on the numbering
  // below.
  const struct {
    int drehung;
    double z;
    const char *physik, *wand, *text;
  } faelle[] = {
      {0, 0, "", "*DWALL\n", ""},
      {0, 0.3, "", "*DWALL\n", ""},
      {1, 0.3, "", "*DWALL\n", ""},
      {2, 0, "", "*DWALL\n", ""},
      {0, 0, "", "", "fliesst durch ein Bauteil hindurch:\n zuerst am Element > 11 <, Seite > P2 <"},
      {0, 0, " AND TEMPERATURE", "*DWALL\n", "*CFSI leitet nicht:\n zuerst am Knoten > 21 <"},
  };
  for (const auto& fall : faelle) {
    // The same cycle as in Kasten, but counted from 1 as in the deck: with a rotation of 1 the
    // axes 1, 2, 3 become 2, 3, 1.
    const auto achse = [&](int a) { return (a - 1 + fall.drehung) % 3 + 1; };
    const auto richtung = [&](double x, double y, double z) {
      double v[3];
      v[achse(1) - 1] = x, v[achse(2) - 1] = y, v[achse(3) - 1] = z;
      return korvex::formatiert("%.9f, %.9f, %.9f", v[0], v[1], v[2]);
    };
    std::string knoten = "*NODE\n", elemente, platte = "*ELEMENT, TYPE=B31, ELSET=B\n", kopplung = "*CFSI\n", wand = fall.wand,
                sets[] = {"*NSET, NSET=EIN\n", "*NSET, NSET=AUS\n", "*NSET, NSET=WAND\n"};
    for (int j = 0; j <= n; ++j) {
      // Beam nodes are 101 to 105. A coupling line needs a second node beside the first, and the
      // last one takes that below it.
      const int fest = 101 + j, daneben = j < n ? 1 : -1;
      knoten += std::to_string(fest) + ", " + richtung(0.05, L * j / n, fall.z) + "\n";
      if (j < n) platte += korvex::formatiert("%i, %i, %i\n", fest, fest, fest + 1);
      for (int i = 0; i < 6; ++i) {  // three rows of nodes on each side
        const int k = 1 + j + 10 * i;
        // The whole-number division i / 3 takes one step back for the second half, so the rows lie
        // at 0, 0.025, 0.05 and again 0.05, 0.075, 0.1. Rows 2 and 3 are thus the two sides of the
        // plate.
        knoten += std::to_string(k) + ", " + richtung(0.025 * (i - i / 3), L * j / n, fall.z) + "\n";
        // Between rows 2 and 3 there is no element, as i % 3 is 2 there. The fluid is divided at
        // this place, and only the plate joins the chambers.
        if (j < n && i % 3 < 2) elemente += korvex::formatiert("%i, %i, %i, %i, %i\n", k, k, k + 10, k + 11, k + 1);
        // Row 0 goes to set 0, the inflow, and row 5 to set 1, the outflow. The lowest and the
        // highest node of each row are walls.
        if (i % 5 == 0) sets[i / 5] += std::to_string(k) + "\n";
        if (j % n == 0) sets[2] += std::to_string(k) + "\n";
        if (i != 2 && i != 3) continue;
        // The share of the plate that falls to a node is L / n, and half of it at the ends. The
        // sign tells from which side the fluid presses: the two chambers work against each other.
        const double flaeche = (i == 2 ? -1 : 1) * L / n / (j % n ? 1 : 2);
        kopplung += korvex::formatiert("%i, %s, %i, %i\n", k, richtung(1, 0, 0), fest, fest + daneben) +
                    korvex::formatiert("%i, %s, %i, %i\n", fest, richtung(flaeche, 0, 0), k, k + daneben);
        // The element left of row 2 touches the plate with its side 2 and has the number k - 10;
        // the one right of row 3 has the number k and touches it with side 4. The first of them is
        // 11 with P2, as the message in the fifth row says.
        if (j < n && !wand.empty()) wand += korvex::formatiert("%i, P%i, NO FRICTION\n", i == 2 ? k - 10 : k, i == 2 ? 2 : 4);
      }
    }
    Lauf lauf;
    ASSERT_EQ(
        lauf.rechnen("*PARAMETER, ITERATION=100\n" + knoten + "*ELEMENT, TYPE=S4, ELSET=A\n" + elemente + platte + sets[0] +
                     sets[1] + sets[2] + "*NSET, NSET=ALLE, GENERATE\n1, 55\n*NSET, NSET=FEST, GENERATE\n101, 105\n" + kopplung +
                     "*MATERIAL, NAME=W\n*DENSITY\n1000.\n*VISCOSITY\n1e-6\n*CONDUCTIVITY\n0.6\n*SPECIFIC HEAT\n4200.\n"
                     "*MATERIAL, NAME=S\n*ELASTIC\n2.1e11, 0.\n*CONDUCTIVITY\n50.\n*SHELL SECTION, ELSET=A, MATERIAL=W\n1.\n"
                     "*BEAM SECTION, ELSET=B, MATERIAL=S, SECTION=GENERAL\n0.005, 1e-8, 0., 1e-8, 2e-8\n" +
                     richtung(1, 0, 0) +
                     korvex::formatiert("\n*SECTION PHYSICS, TYPE=FLUID%s\nA\n*SECTION PHYSICS, TYPE=STRUCTURE%s\nB\n",
                                        fall.physik, fall.physik) +
                     (*fall.physik ? "*TEMPERATURE\nEIN, 20.\nFEST, 100.\n" : "") + wand +
                     "*FSI NODE, NSET=EIN\n*FSI NODE, NSET=AUS\n*STEP\n*STATIC\n*BOUNDARY\n101, 1, 6\n105, 1, 6\n" +
                     korvex::formatiert("FEST, %i, %i\n*BOUNDARY, TYPE=FLUID\nALLE, %i, %i, 0.\nWAND, %i, %i, 0.\n", achse(3),
                                        achse(3), achse(3), achse(3), achse(2), achse(2)) +
                     "EIN, 4, 4, 1e5\nAUS, 4, 4, 0.\n*NODE FILE\nU, FL\n*END STEP\n"),
        0)
        << lauf.protokoll;
    // A message has to appear once if it begins the expected text and not at all otherwise, so
    // each of the complete decks must be free of both.
    for (const char* text : {"fliesst durch ein Bauteil", "*CFSI leitet nicht"})
      EXPECT_EQ(lauf.anzahl(text), std::string(fall.text).find(text) != std::string::npos) << text << lauf.protokoll;
    EXPECT_NE(lauf.protokoll.find(fall.text), std::string::npos) << fall.text << lauf.protokoll;
    if (*fall.text) continue;
    // Node 103 is the middle of the plate. For both ends clamped the formula gives 1e5 * 1e-4 /
    // (384 * 2.1e11 * 1e-8) = 1.24e-5, and the bound is 1.6 percent of it.
    EXPECT_NEAR(lauf.werte(korvex::EB_VERSCHIEBUNG)[103][static_cast<std::size_t>(achse(1) - 1)],
                druck * std::pow(L, 4) / (384 * E * I), 2e-7)
        << fall.drehung << ' ' << fall.z;
  }
}
