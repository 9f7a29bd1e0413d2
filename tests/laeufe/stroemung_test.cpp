// Flows, compared with what is known of them.
#include <gtest/gtest.h>

#include <array>
#include <cmath>
#include <functional>

#include "laeufe/lauf.h"

namespace {

using Ort = std::array<double, 3>;

// A box with n[0] x n[1] x n[2] steps from node to node, cut into elements of one type: two steps long where they have nodes on
// their edges. Its first axis can be laid along y or z instead of x.
struct Kasten {
  std::string typ;
  std::array<int, 3> n;
  Ort groesse;
  int drehung = 0;

  bool eben() const { return typ[0] == 'S'; }
  int punkte(int a) const { return a == 2 && eben() ? 1 : n[static_cast<std::size_t>(a)] + 1; }
  int knoten(int i, int j, int k) const { return 1 + i + punkte(0) * (j + punkte(1) * k); }
  int anzahl() const { return punkte(0) * punkte(1) * punkte(2); }

  // Of the three axes of the box, whatever the place it has in the deck.
  Ort ort(int nummer) const {
    const int i = nummer - 1, ebene = punkte(0) * punkte(1);
    return {i % punkte(0) * groesse[0] / n[0], i % ebene / punkte(0) * groesse[1] / n[1], i / ebene * groesse[2] / n[2]};
  }
  int achse(int a) const { return (a + drehung) % 3; }

  std::string netz() const {
    std::string text = "*NODE\n";
    for (int k = 1; k <= anzahl(); ++k) {
      Ort x{};
      for (int a = 0; a < 3; ++a) x[static_cast<std::size_t>(achse(a))] = ort(k)[static_cast<std::size_t>(a)];
      text += korvex::formatiert("%i, %.9f, %.9f, %.9f\n", k, x[0], x[1], x[2]);
    }
    text += "*ELEMENT, ELSET=A, TYPE=" + typ + "\n";
    const int s = typ == "C3D10" ? 2 : 1;
    int element = 0;
    for (int k = 0; k < (eben() ? 1 : n[2]); k += s)
      for (int j = 0; j < n[1]; j += s)
        for (int i = 0; i < n[0]; i += s)
          for (const std::string_view ecken : zellteile()) {
            const auto ecke = [&](std::size_t e) {
              const int z = ecken[e] - '0';
              return knoten(i + s * (z & 1), j + s * (z >> 1 & 1), k + s * (z >> 2));
            };
            text += std::to_string(++element);
            for (std::size_t e = 0; e < ecken.size(); ++e) text += ", " + std::to_string(ecke(e));
            if (s == 2)
              for (const auto& [a, b] : {std::pair(0, 1), {1, 2}, {2, 0}, {0, 3}, {1, 3}, {2, 3}})
                text += ", " + std::to_string((ecke(static_cast<std::size_t>(a)) + ecke(static_cast<std::size_t>(b))) / 2);
            text += "\n";
          }
    return text;
  }

  // Corners of a cell by the bits of their place: 1 along the first axis, 2 along the second, 4 along the third.
  std::vector<std::string_view> zellteile() const {
    if (typ == "S4") return {"0132"};
    if (typ == "S3") return {"013", "032"};
    if (typ == "C3D8") return {"01324576"};
    if (typ == "C3D6") return {"013457", "032476"};
    return {"0137", "0327", "0267", "0647", "0457", "0517"};
  }

  template <class F>
  std::string menge(const char* name, F drin) const {
    std::string text = std::string("*NSET, NSET=") + name + "\n";
    for (int k = 1; k <= anzahl(); ++k)
      if (drin(ort(k))) text += std::to_string(k) + "\n";
    return text;
  }

  std::string material(double viskositaet, double dichte, const std::string& physik = "FLUID") const {
    return korvex::formatiert("*MATERIAL, NAME=M\n*VISCOSITY\n%.9f\n*DENSITY\n%.9f\n", viskositaet, dichte) +
           (physik == "FLUID" ? "" : "*CONDUCTIVITY\n6.\n*SPECIFIC HEAT\n2.\n") +
           (eben() ? "*SHELL SECTION, ELSET=A, MATERIAL=M\n1.\n" : "*SOLID SECTION, ELSET=A, MATERIAL=M\n") +
           "*SECTION PHYSICS, TYPE=" + physik + "\nA\n";
  }

  // A condition on the velocity along one axis of the box, or on all.
  std::string geschwindigkeit(const char* set, int a, double wert) const {
    return korvex::formatiert("%s, %i, %i, %.9f\n", set, achse(a) + 1, achse(a) + 1, wert);
  }
};

bool gleich(double a, double b) { return std::abs(a - b) < 1e-6; }

const std::string ausgabe = "*NODE FILE, FREQUENCY=100000\nFL\n*END STEP\n";

// Between two resting walls a pressure drives u = 4 y (1 - y).
std::string kanal(const Kasten& k, const std::string& parameter = "") {
  constexpr double nu = 0.05, rho = 2, laenge = 2;
  const auto wand = [](const Ort& x) { return gleich(x[1], 0) || gleich(x[1], 1); };
  std::string deck = "*PARAMETER, ITERATION=500" + parameter + "\n" + k.netz() +
                     k.menge("ALLE", [](const Ort&) { return true; }) + k.menge("WAND", wand) +
                     k.menge("EIN", [](const Ort& x) { return gleich(x[0], 0); }) +
                     k.menge("AUS", [](const Ort& x) { return gleich(x[0], laenge); }) +
                     k.menge("OFFEN", [](const Ort& x) { return gleich(x[0], 0) || gleich(x[0], laenge); }) + k.material(nu, rho);
  deck += "*STEP\n*STATIC\n*BOUNDARY, TYPE=FLUID\n" + k.geschwindigkeit("ALLE", 2, 0) + k.geschwindigkeit("OFFEN", 1, 0) +
          "WAND, 1, 3, 0.\n" + korvex::formatiert("EIN, 4, 4, %.9f\nAUS, 4, 4, 0.\n", 8 * nu * rho * laenge);
  return deck + ausgabe;
}

}  // namespace

TEST(Stroemung, EbenerKanal) {
  const std::array<int, 3> n = {4, 8, 1};
  const Ort groesse = {2, 1, 0.2};
  for (const Kasten& k : {Kasten{"S4", n, groesse}, Kasten{"S3", n, groesse, 1}, Kasten{"C3D8", n, groesse, 0},
                          Kasten{"C3D8", n, groesse, 1}, Kasten{"C3D8", n, groesse, 2}, Kasten{"C3D6", n, groesse},
                          Kasten{"C3D4", n, groesse}, Kasten{"C3D10", {4, 8, 2}, groesse}}) {
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(kanal(k)), 0) << k.typ << lauf.protokoll;
    const double genau = k.typ == "C3D10" ? 0.035 : 1e-3;  // its small ones do not lie in rows
    for (const auto& [knoten, werte] : lauf.werte(korvex::EB_STROEMUNG)) {
      const double y = k.ort(knoten)[1];
      EXPECT_NEAR(werte[static_cast<std::size_t>(k.achse(0))], 4 * y * (1 - y), genau) << k.typ << k.drehung << knoten;
      EXPECT_NEAR(werte[3], 0.8 * (2 - k.ort(knoten)[0]), genau) << k.typ << k.drehung << knoten;
    }
  }
}

// The lid of a square vessel drags its water round. Accurate computations agree on -0.2140, 0.1796 and -0.2538 on the lines
// through the middle. What lies in x and y must also come out in z and x.
TEST(Stroemung, GetriebeneKavitaet) {
  for (const Kasten& k : {Kasten{"S4", {20, 20, 1}, {1, 1, 1}}, Kasten{"C3D8", {20, 20, 1}, {1, 1, 0.05}, 2}}) {
    const auto deckel = [](const Ort& x) { return gleich(x[1], 1) && !gleich(x[0], 0) && !gleich(x[0], 1); };
    const auto wand = [](const Ort& x) { return gleich(x[1], 0) || gleich(x[0], 0) || gleich(x[0], 1); };
    std::string deck = "*PARAMETER, ITERATION=300\n" + k.netz() + k.menge("ALLE", [](const Ort&) { return true; }) +
                       k.menge("DECKEL", deckel) + k.menge("WAND", wand) +
                       k.menge("ECKE", [](const Ort& x) { return gleich(x[0], 0) && gleich(x[1], 0); }) + k.material(0.01, 1);
    deck += "*STEP\n*STATIC\n*BOUNDARY, TYPE=FLUID\n" + k.geschwindigkeit("ALLE", 2, 0) + "WAND, 1, 3, 0.\nECKE, 4, 4, 0.\n" +
            k.geschwindigkeit("DECKEL", 0, 1) + k.geschwindigkeit("DECKEL", 1, 0);
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(deck + ausgabe), 0) << lauf.protokoll;
    double u_min = 0, v_min = 0, v_max = 0;
    for (const auto& [knoten, werte] : lauf.werte(korvex::EB_STROEMUNG)) {
      const Ort x = k.ort(knoten);
      const double u = werte[static_cast<std::size_t>(k.achse(0))], v = werte[static_cast<std::size_t>(k.achse(1))];
      if (gleich(x[0], 0.5)) u_min = std::min(u_min, u);
      if (gleich(x[1], 0.5)) v_min = std::min(v_min, v), v_max = std::max(v_max, v);
    }
    EXPECT_NEAR(u_min, -0.2140, 0.004) << k.typ;
    EXPECT_NEAR(v_max, 0.1796, 0.004) << k.typ;
    EXPECT_NEAR(v_min, -0.2538, 0.004) << k.typ;
  }
}

// A fluid that moves as fast as heat spreads (Peclet number 1) and one five times as fast: (exp(Pe x) - 1) / (exp(Pe) - 1).
TEST(Stroemung, MitgefuehrteWaerme) {
  for (const double peclet : {1., 5., 100.})
    for (const Kasten& k : {Kasten{"S4", {20, 1, 1}, {1, 0.05, 1}}, Kasten{"C3D8", {20, 1, 1}, {1, 0.05, 0.05}, 1}}) {
      const std::string deck = "*PARAMETER, ITERATION=100\n" + k.netz() + k.menge("ALLE", [](const Ort&) { return true; }) +
                               k.menge("KALT", [](const Ort& x) { return gleich(x[0], 0); }) +
                               k.menge("WARM", [](const Ort& x) { return gleich(x[0], 1); }) +
                               k.material(1, 3, "FLUID AND TEMPERATURE") +
                               "*STEP\n*STATIC\n*BOUNDARY, TYPE=FLUID\nALLE, 1, 4, 0.\n" + k.geschwindigkeit("ALLE", 0, peclet) +
                               "*TEMPERATURE\nKALT, 0.\nWARM, 1.\n*NODE FILE, FREQUENCY=100000\nNT\n*END STEP\n";
      Lauf lauf;
      ASSERT_EQ(lauf.rechnen(deck), 0) << lauf.protokoll;
      for (const auto& [knoten, werte] : lauf.werte(korvex::EB_TEMPERATUR))
        EXPECT_NEAR(werte[0], std::expm1(peclet * k.ort(knoten)[0]) / std::expm1(peclet), 0.005)
            << k.typ << peclet << ' ' << knoten;
    }
}

// A wall that starts to move draws the fluid along, layer by layer. Half the time step: half the error, with BDF2 a quarter.
TEST(Stroemung, AnlaufendeWand) {
  const Kasten k{"S4", {2, 40, 1}, {0.1, 1, 1}};
  constexpr double nu = 0.1, t = 2;
  double exakt = 0.5;
  for (int n = 1; n < 20; ++n)
    exakt += 2 / (n * M_PI) * (n % 2 ? -1 : 1) * std::exp(-n * n * M_PI * M_PI * nu * t) * std::sin(n * M_PI / 2);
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
  const auto verhaeltnis = [&](const std::string& verfahren) {  // without what the mesh adds to each
    const double ganz = fehler(verfahren, 0.1), halb = fehler(verfahren, 0.05), viertel = fehler(verfahren, 0.025);
    EXPECT_LT(std::abs(viertel), 0.005);
    return (ganz - halb) / (halb - viertel);
  };
  EXPECT_NEAR(verhaeltnis(""), 2, 0.2);
  EXPECT_NEAR(verhaeltnis(", BDF2"), 4, 0.6);
}
