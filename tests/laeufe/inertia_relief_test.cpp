// Bodies that fly freely under their loads.
#include <gtest/gtest.h>

#include <cmath>

#include "laeufe/lauf.h"
#include "laeufe/quader.h"

// A bar pulled at one end drags the rest behind it: the force falls to 0 towards the free end, the ends part by F L / (2 E A),
// and what is left has no rigid part.
TEST(InertiaRelief, GezogenerStab) {
  constexpr int n = 20;
  constexpr double E = 210000, A = 100, L = 200, F = 1000;
  std::ostringstream deck;
  deck << "*NODE\n";
  for (int i = 0; i <= n; ++i)
    for (int e = 0; e < 4; ++e)
      deck << 4 * i + e + 1 << ", " << 10 * i << ", " << 10 * (e == 1 || e == 2) << ", " << 10 * (e / 2) << "\n";
  deck << "*ELEMENT, TYPE=C3D8, ELSET=S\n";
  for (int i = 0; i < n; ++i) {
    deck << i + 1;
    for (int e = 1; e <= 8; ++e) deck << ", " << 4 * i + e;
    deck << "\n";
  }
  deck << "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.\n*DENSITY\n7.85e-9\n*SOLID SECTION, ELSET=S, MATERIAL=M\n*STEP\n*STATIC\n"
          "*INERTIA RELIEF\n1, 2, 3, 4, 5, 6\n*CLOAD\n81, 1, 250.\n82, 1, 250.\n83, 1, 250.\n84, 1, 250.\n"
          "*NODE FILE\nU, RF\n*EL FILE\nS\n*END STEP\n";
  Lauf lauf;
  ASSERT_EQ(lauf.rechnen(deck.str(), {"DEBUG"}), 0) << lauf.protokoll;
  EXPECT_EQ(lauf.anzahl("WARNING"), 0) << lauf.protokoll;
  EXPECT_GT(lauf.anzahl("Berechnung T-Matrix mit 6 Inertia Relief-Bedingungen"), 0) << lauf.protokoll;
  const auto u = lauf.werte(korvex::EB_VERSCHIEBUNG), kraft = lauf.werte(korvex::EB_REAKTIONSKRAFT);
  const double soll = F * L / (2 * E * A);
  EXPECT_NEAR(u.at(81)[0] - u.at(1)[0], soll, 1e-3 * soll);
  for (const auto& [k, r] : kraft)
    for (int i = 0; i < 3; ++i) EXPECT_NEAR(r[i], 0, 1e-6 * F) << k;
  double schwerpunkt = 0;  // end nodes carry half the mass of the others
  for (const auto& [k, w] : u) {
    schwerpunkt += w[0] * (k <= 4 || k > 80 ? 0.5 : 1);
    EXPECT_NEAR(w[1], 0, 1e-5 * soll) << k;
  }
  EXPECT_NEAR(schwerpunkt / (4 * n), 0, 1e-3 * soll);
  const auto s = lauf.werte(korvex::EB_ELEMENTSPANNUNG);
  EXPECT_NEAR(s.at(10)[0], F / A * 9.5 / n, 0.02 * F / A);
}

// A sudden force on one face of a cube. Balanced, the cube swings about its resting centre of gravity; without that it flies
// away by F t^2 / 2m.
TEST(InertiaRelief, WuerfelUeberDieZeit) {
  const std::string deck =
      "*NODE\n1, 0., 0., 0.\n2, 1., 0., 0.\n3, 1., 1., 0.\n4, 0., 1., 0.\n5, 0., 0., 1.\n6, 1., 0., 1.\n7, 1., 1., 1.\n"
      "8, 0., 1., 1.\n*ELEMENT, TYPE=C3D8, ELSET=W\n1, 1, 2, 3, 4, 5, 6, 7, 8\n*MATERIAL, NAME=M\n*ELASTIC\n1000., 0.3\n"
      "*DENSITY\n1.\n*SOLID SECTION, ELSET=W, MATERIAL=M\n*STEP\n*DYNAMIC\n0.1, 1.\n*CLOAD\n5, 1, 1.\n6, 1, 1.\n7, 1, 1.\n"
      "8, 1, 1.\n*NODE FILE\nU, V, A\n";
  const auto mittel = [](const Lauf& lauf, int schluessel, int schritt) {
    double groesstes = 0;
    for (std::size_t i = 0; i < 3; ++i) groesstes = std::max(groesstes, std::abs(lauf.summe(schluessel, i, schritt) / 8));
    return groesstes;
  };
  Lauf frei, ausgeglichen;
  ASSERT_EQ(frei.rechnen(deck + "*END STEP\n"), 0) << frei.protokoll;
  ASSERT_EQ(ausgeglichen.rechnen(deck + "*INERTIA RELIEF\n1, 2, 3, 4, 5, 6\n*END STEP\n"), 0) << ausgeglichen.protokoll;
  EXPECT_NEAR(mittel(frei, korvex::EB_VERSCHIEBUNG, 9), 2, 0.02);
  double ausschlag = 0;
  for (int schritt = 0; schritt < 10; ++schritt) {
    EXPECT_LT(mittel(ausgeglichen, korvex::EB_VERSCHIEBUNG, schritt), 1e-8);
    EXPECT_LT(mittel(ausgeglichen, korvex::EB_GESCHWINDIGKEIT, schritt), 1e-6);
    EXPECT_LT(mittel(ausgeglichen, korvex::EB_BESCHLEUNIGUNG, schritt), 1e-4);
    ausschlag = std::max(ausschlag, std::abs(ausgeglichen.werte(korvex::EB_VERSCHIEBUNG, schritt).at(1)[0]));
  }
  EXPECT_NEAR(ausschlag, 0.0013, 0.0001);
}

// A free beam under a force in its middle bends as one that its ends hold would under its weight, and the ends are free. Whoever
// asks for accelerations gets that of the body.
TEST(InertiaRelief, FreierBalken) {
  for (const int n : {2, 4})
    for (const bool mitte : {true, false}) {
      std::ostringstream deck;
      deck << "*NODE\n";
      for (int i = 0; i <= n; ++i) deck << i + 1 << ", " << 100. * i / n << ", 0., 0.\n";
      deck << "*ELEMENT, TYPE=B31, ELSET=B\n";
      for (int i = 1; i <= n; ++i) deck << i << ", " << i << ", " << i + 1 << "\n";
      deck << "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*DENSITY\n7.85e-9\n*BEAM SECTION, ELSET=B, MATERIAL=M, SECTION=CIRC\n"
              "5.\n0., 1., 0.\n*STEP\n*STATIC\n*INERTIA RELIEF\n1, 2, 3, 4, 5, 6\n*CLOAD\n"
           << (mitte ? n / 2 : n) + 1 << ", 3, 100.\n*NODE FILE\nNS, A\n*END STEP\n";
      Lauf lauf;
      ASSERT_EQ(lauf.rechnen(deck.str()), 0) << lauf.protokoll;
      const auto spannung = lauf.werte(korvex::EB_KNOTENSPANNUNG);
      EXPECT_NEAR(spannung.at(n / 2 + 1)[0], 12.732, 0.001);
      EXPECT_NEAR(spannung.at(1)[0], 0, 0.001);
      EXPECT_NEAR(spannung.at(n + 1)[0], 0, 0.001);
      const double masse = 7.85e-9 * std::acos(-1) * 25 * 100;
      EXPECT_NEAR(lauf.werte(korvex::EB_BESCHLEUNIGUNG).at(n / 2 + 1)[2], 100 / masse, 1e-4 * 100 / masse);
    }
}

// What the deck holds all the same holds the bar in earnest: it no longer flies, and its supports bear the load. At a plane of
// symmetry that changes nothing, and a prescribed temperature is no support.
TEST(InertiaRelief, MitLagerungen) {
  constexpr double E = 210000, I = 10000. / 12, L = 200, F = 1000, frei = F * L * L * L / (128 * E * I), gelagert = 8. / 3 * frei;
  const Quader balken{.typ = "C3D20", .teile = {8, 1, 1}, .laenge = {L, 10, 10}},
      haelfte{.typ = "C3D20", .teile = {4, 1, 1}, .laenge = {L / 2, 10, 10}, .ecke = {L / 2, 0, 0}};
  const auto knoten = [&](int x, int y) { return std::to_string(balken.nummer({x, y, 0})); };
  const struct {
    const Quader& teil;
    std::string lager, bewegungen;
    double durchbiegung, lagerkraft;
    int status = 0;
  } faelle[] = {
      {balken, "", "", frei, 0},
      {balken, knoten(0, 0) + ", 1, 3\n" + knoten(16, 0) + ", 2, 3\n" + knoten(0, 2) + ", 3, 3\n", "1, 2, 3, 4, 5, 6", gelagert,
       F},
      {haelfte, "MITTE, 1, 1\n", "1, 5, 6", frei, 0},
      {balken, knoten(0, 0) + ", 1, 3\n", "1, 2, 3, 4, 5, 6", 0, 0, 1},            // it can turn about this corner
      {balken, "*BOUNDARY, TYPE=ROTATION\nMITTE, 1, 0., 5., 5.\n", "2, 3", 0, F},  // a bearing
  };
  for (const auto& fall : faelle) {
    const bool halb = &fall.teil == &haelfte;
    const std::string mitte = fall.teil.ebene(0, halb ? 0 : 8);
    const auto anzahl = std::ranges::count(mitte, '\n');
    Lauf lauf;
    EXPECT_EQ(lauf.rechnen(fall.teil.netz("V") + "*NSET, NSET=MITTE\n" + mitte +
                           "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.\n*DENSITY\n7.85e-9\n*CONDUCTIVITY\n50.\n"
                           "*SOLID SECTION, ELSET=V, MATERIAL=M\n*SECTION PHYSICS, TYPE=STRUCTURE AND TEMPERATURE\nV\n"
                           "*STEP\n*STATIC\n*TEMPERATURE\nMITTE, 20.\n*INERTIA RELIEF\n1, 2, 3, 4, 5, 6\n*CLOAD\n" +
                           korvex::formatiert("MITTE, 3, %.6f\n", F / (halb ? 2. : 1.) / static_cast<double>(anzahl)) +
                           (fall.lager.empty() ? "" : "*BOUNDARY\n" + fall.lager) + "*NODE FILE\nU, RF\n*END STEP\n"),
              fall.status)
        << fall.lager << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl("Lagerungen halten " + fall.bewegungen + ", zuerst"), fall.lager.empty() ? 0 : 1) << lauf.protokoll;
    if (fall.status) continue;
    const auto u = lauf.werte(korvex::EB_VERSCHIEBUNG);
    const auto w = [&](int x) { return u.at(fall.teil.nummer({x, 0, 0}))[2]; };
    EXPECT_NEAR(w(halb ? 0 : 8) - w(halb ? 8 : 16), fall.durchbiegung, 0.02 * frei) << fall.lager;
    EXPECT_NEAR(lauf.summe(korvex::EB_REAKTIONSKRAFT, 2), -fall.lagerkraft, 1e-3 * F) << fall.lager;
  }
}
