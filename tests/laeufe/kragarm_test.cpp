// One cantilever of each type of element, 100 x 5 x 5 mm, beside beam theory.
#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <memory>
#include <numbers>
#include <sstream>

#include "laeufe/lauf.h"
#include "model/topologie.h"

namespace {

// Appended after the mesh when a run needs its load or pull raised linearly from 0 at time 0 to
// full at time 1.
const std::string rampe = "*AMPLITUDE, NAME=R\n0., 0., 1., 1.\n";
constexpr double L = 100, b = 5, E = 210000, rho = 7.85e-9, A = b * b, EI = E * A * A / 12;

using Gitterort = std::array<int, 3>;  // in half cells

// Builds the input deck for one mesh and keeps the node positions, so results can be read back by
// place. Numbers run from 1 without gaps, which the generated set ALLE relies on.
struct Kragarm {
  std::map<Gitterort, int> knoten;
  std::ostringstream netz;
  int laengs;

  Kragarm(const char* name, int typ, int nx, int n) : laengs(nx) {
    const korvex::Elementgestalt& g = korvex::elementgestalt(typ);
    std::ostringstream elemente;
    int nummer = 0;
    // Takes corners only and appends the midside nodes the type asks for. Corners have even
    // coordinates, so halving the sum is exact: (0,0,0) and (2,0,0) give (1,0,0). Position is the
    // map key, so neighbouring elements reuse one number and hang together.
    const auto element = [&](std::vector<Gitterort> ecken) {
      for (const korvex::Kantenmitte& m : g.mitten) {
        const Gitterort p = ecken[m.ecke1 - 1], q = ecken[m.ecke2 - 1];
        ecken.push_back({(p[0] + q[0]) / 2, (p[1] + q[1]) / 2, (p[2] + q[2]) / 2});
      }
      elemente << ++nummer;
      for (std::size_t i = 0; i < ecken.size(); ++i)
        elemente << (i == 10 ? ",\n, " : ", ") << knoten.try_emplace(ecken[i], static_cast<int>(knoten.size()) + 1).first->second;
      elemente << "\n";
    };
    // Bars and beams get one cell across, shells are divided in width only, solids in width and
    // height.
    const int ny = g.dimension > 1 ? n : 1, nz = g.dimension > 2 ? n : 1;
    for (int i = 0; i < 2 * nx; i += 2)
      for (int j = 0; j < 2 * ny; j += 2)
        for (int k = 0; k < 2 * nz; k += 2) {
          const auto e = [&](int x, int y, int z) { return Gitterort{i + 2 * x, j + 2 * y, k + 2 * z}; };
          const std::vector<Gitterort> w = {e(0, 0, 0), e(1, 0, 0), e(1, 1, 0), e(0, 1, 0),
                                            e(0, 0, 1), e(1, 0, 1), e(1, 1, 1), e(0, 1, 1)};
          if (g.dimension == 1) element({w[0], w[1]});
          if (g.dimension == 2 && g.ecken == 4) element({w[0], w[1], w[2], w[3]});
          if (g.dimension == 2 && g.ecken == 3) element({w[0], w[1], w[2]}), element({w[0], w[2], w[3]});
          if (g.ecken == 8) element(w);
          if (g.ecken == 6) element({w[0], w[1], w[2], w[4], w[5], w[6]}), element({w[0], w[2], w[3], w[4], w[6], w[7]});
          // Six tetrahedra share that diagonal. Opposite faces of the cell are cut along parallel
          // diagonals (0-7 and 1-6, for example), so neighbouring cells fit without gaps.
          if (g.dimension == 3 && g.ecken == 4)  // around the diagonal from 0 to 6
            for (const auto& [p, q] : {std::pair{1, 2}, {2, 3}, {3, 7}, {7, 4}, {4, 5}, {5, 1}})
              element({w[0], w[p], w[q], w[6]});
        }
    netz << "*NODE\n";
    for (const auto& [p, k] : knoten)
      netz << k << ", " << L * p[0] / 2 / nx << ", " << b * p[1] / 2 / ny << ", " << b * p[2] / 2 / nz << "\n";
    // 52.08333 is b^4 / 12. Poisson's ratio is 0, so shells and solids show no lateral stiffening
    // and can be held against plain beam formulas. The material comes last, so a caller can append
    // more of its properties directly.
    netz << "*ELEMENT, TYPE=" << name << ", ELSET=E\n"
         << elemente.str() << "*NSET, NSET=FEST\n"
         << ebene(0) << "*NSET, NSET=ENDE\n"
         << ebene(2 * nx) << "*NSET, NSET=ALLE, GENERATE\n1, " << knoten.size() << "\n"
         << (typ == korvex::E_STAB ? "*SOLID SECTION, ELSET=E, MATERIAL=M\n25.\n"
             : typ == korvex::E_BALKEN
                 ? "*BEAM SECTION, ELSET=E, MATERIAL=M, SECTION=GENERAL\n25., 52.08333, 0., 52.08333, 88.\n0., 1., 0.\n"
             : g.dimension == 2 ? "*SHELL SECTION, ELSET=E, MATERIAL=M\n5.\n"
                                : "*SOLID SECTION, ELSET=E, MATERIAL=M\n")
         << "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.\n*DENSITY\n7.85e-9\n*EXPANSION\n1.2e-5\n";
  }
  std::string ebene(int i) const {
    std::ostringstream text;
    for (const auto& [p, k] : knoten)
      if (p[0] == i) text << k << "\n";
    return text.str();
  }
  // The set gives each end node the same load, so the total is divided by their number: 10 over
  // the 9 end nodes of a 2 x 2 mesh of C3D8 writes 1.11111. Directions count from 1 here,
  // components in ende() from 0.
  std::string last(int richtung, double kraft) const {
    std::ostringstream text;
    const double teile =
        static_cast<double>(std::ranges::count_if(knoten, [&](const auto& k) { return k.first[0] == 2 * laengs; }));
    text << "ENDE, " << richtung << ", " << kraft / teile << "\n";
    return text.str();
  }
  bool am_ende(int nummer) const {
    return std::ranges::any_of(knoten, [&](const auto& k) { return k.second == nummer && k.first[0] == 2 * laengs; });
  }
  // Mean over the nodes of the end face, so a single node's local distortion counts less.
  double ende(const Lauf& lauf, int schluessel, std::size_t komponente) const {
    double summe = 0;
    int n = 0;
    const auto werte = lauf.werte(schluessel);
    for (const auto& [p, k] : knoten)
      if (p[0] == 2 * laengs) summe += werte.at(k)[komponente], ++n;
    return summe / n;
  }
};

}  // namespace

TEST(Kragarm, JederElementtypWieDieBalkentheorie) {
  // The linear solids bend too stiffly, hence their finer meshes and wider tolerances. Cells are
  // cubes at 20 x 1, 40 x 2 and 60 x 3.
  const struct {
    const char* name;
    int typ, laengs, quer;
    double genau;  // of what bends
  } typen[] = {{"T3D2", korvex::E_STAB, 20, 1, 0.03},       {"B31", korvex::E_BALKEN, 20, 1, 0.01},
               {"S3", korvex::E_DREIECK3, 20, 1, 0.01},     {"S3R", korvex::E_DREIECK3_REDUZIERT, 20, 1, 0.01},
               {"S4", korvex::E_VIERECK4, 20, 1, 0.01},     {"S4R", korvex::E_VIERECK4_REDUZIERT, 20, 1, 0.01},
               {"S6", korvex::E_DREIECK6, 10, 1, 0.01},     {"S8R", korvex::E_VIERECK8, 20, 1, 0.01},
               {"C3D4", korvex::E_TETRAEDER4, 60, 3, 0.35}, {"C3D10", korvex::E_TETRAEDER10, 10, 1, 0.01},
               {"C3D6", korvex::E_KEIL6, 40, 2, 0.12},      {"C3D15", korvex::E_KEIL15, 10, 1, 0.01},
               {"C3D8", korvex::E_HEXAEDER8, 40, 2, 0.12},  {"C3D8R", korvex::E_HEXAEDER8_REDUZIERT, 20, 1, 0.01},
               {"C3D20", korvex::E_HEXAEDER20, 10, 1, 0.01}};
  // 1.8751041 is the first root of cos(x) cosh(x) = -1, the lowest bending mode of a cantilever:
  // about 2625 rad/s here, or 418 Hz.
  const double omega = 1.8751041 * 1.8751041 * std::sqrt(EI / (rho * A)) / (L * L);
  const double halbe_periode = std::numbers::pi / omega;
  for (const auto& t : typen) {
    SCOPED_TRACE(t.name);
    const Kragarm arm(t.name, t.typ, t.laengs, t.quer);
    const bool stab = t.typ == korvex::E_STAB;
    // A bar has no bending stiffness, so all its nodes are held sideways and only the axial motion
    // is left.
    const std::string fest = stab ? "*BOUNDARY\nFEST, 1, 1\nALLE, 2, 3\n" : "*BOUNDARY\nFEST, 1, 6\n";
    // Each call solves a fresh model. The text in davor lands right behind the material block, so
    // *PLASTIC there extends material M.
    const auto rechnen = [&](const std::string& schritt, const std::string& davor = "") {
      auto lauf = std::make_unique<Lauf>();
      EXPECT_EQ(lauf->rechnen(arm.netz.str() + davor + "*STEP\n" + schritt + "*END STEP\n"), 0) << lauf->protokoll;
      return lauf;
    };
    // Compares the ratio, so genau is a relative error and soll must not be zero.
    const auto nahe = [&](const char* was, double wert, double soll, double genau) {
      EXPECT_NEAR(wert / soll, 1, genau) << was << " of " << soll;
    };

    // The bar's lowest axial mode is a quarter wave, c / 4L with c = sqrt(E / rho).
    const double frequenz = stab ? std::sqrt(E / rho) / (4 * L) : omega / (2 * std::numbers::pi);
    const auto moden = rechnen("*FREQUENCY\n2\n" + fest + "*NODE FILE\nU\n");
    if (moden->bloecke.empty()) continue;
    nahe("mode", static_cast<double>(moden->bloecke[0].zeit), frequenz, t.genau);

    // A load at once swings to nearly twice the deflection at rest: sum of 4 (1 - cos) / lambda^4 over the modes.
    const double dauer = stab ? 2 * L / std::sqrt(E / rho) : halbe_periode;
    // to_string keeps six decimals, so a step of 1.99e-5 s would be written as 0.000020. Scaling
    // by 1e6 and adding e-6 keeps the digits.
    const auto stoss = rechnen("*DYNAMIC, DIRECT\n" + std::to_string(dauer * 1e6 / 60) + "e-6, " + std::to_string(dauer * 1e6) +
                               "e-6\n" + fest + "*CLOAD\n" + arm.last(stab ? 1 : 3, 10) + "*NODE FILE, FREQUENCY=1000\nU\n");
    // At rest the beam would give 1/3 in place of 0.6508, so the peak is 1.95 times that; the bar
    // reaches exactly twice PL / EA when the wave returns after 2L / c.
    nahe("load at once", arm.ende(*stoss, 231, stab ? 0 : 2), stab ? 2 * 10 * L / (E * A) : 0.6508 * 10 * L * L * L / EI,
         t.genau);

    // Free expansion: 1.2e-5 times 100 degrees times 100 mm is 0.12 mm at the end.
    const auto waerme = rechnen("*STATIC\n" + fest + "*TEMPERATURE\nALLE, 100.\n*NODE FILE\nU\n");
    nahe("heat", arm.ende(*waerme, 231, 0), 1.2e-3 * L, 0.01);

    // Linear theory would give L / 3, or 33.3 mm, where the large rotation leaves 30.2 mm. The bar
    // is left out because it is held sideways.
    if (!stab) {  // P L^2 / EI = 1
      const auto weit = rechnen("*PARAMETER, ITERATION=30, NONLINEAR STRAIN\n*STATIC\n0.25, 1.\n" + fest +
                                    "*CLOAD, AMPLITUDE=R\n" + arm.last(3, EI / (L * L)) + "*NODE FILE, FREQUENCY=4\nU\n",
                                rampe);
      nahe("large bending", arm.ende(*weit, 231, 2), 0.30172 * L, t.genau);
    }
    if (t.typ != korvex::E_BALKEN) {  // they stay elastic
      // Without any hardening nothing says which part of the bar gives way.
      const auto fliessen = rechnen("*PARAMETER, ITERATION=40\n*STATIC\n0.1, 1.\n" + fest +
                                        "*BOUNDARY, AMPLITUDE=R\nENDE, 1, 1, 1.\n*NODE FILE, FREQUENCY=10\nU, RF\n",
                                    "*PLASTIC\n300., 0.\n400., 1.\n" + rampe);
      double kraft = 0;
      // Only the pulled end is summed; with the reactions at the fixed end the total would cancel
      // to zero.
      for (const Lauf::Zeile& z : fliessen->zeilen(251))
        if (arm.am_ende(z.nummer)) kraft += z.werte[0];
      // Pulling by 1 mm is 1 % strain, far past yield at 0.14 %. The slight hardening adds about
      // 0.9 to the 300, which stays within the tolerance.
      nahe("limit load", kraft, 300 * A, 0.01);
    }
  }
}
