// Parts that bend far in a linear run: the warning comes where the same deck with the line that it names gives other ways.
#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <string>

#include "laeufe/lauf.h"
#include "laeufe/quader.h"
#include "model/fensterwarnungen.h"

namespace {

using std::numbers::pi;

constexpr double E = 2400, L = 46, B = 8, T = 1.5, EI = E * B * T * T * T / 12;

// A clip of plastic, clamped at its first end, that runs in an arc; 0 = it is straight.
Quader clip(const std::string& typ, double bogen) {
  Quader q{.typ = typ, .teile = {12, 2, typ == "C3D8R" ? 3 : 1}};
  q.form = [=, teile = q.teile](const Stelle& s) -> std::array<double, 3> {
    const double x = s[0] / (2. * teile[0]), y = B * s[1] / (2. * teile[1]), z = T * s[2] / (2. * teile[2]);
    if (bogen == 0) return {L * x, y, z};
    const double R = L / bogen, r = R - z;
    return {r * std::sin(bogen * x), y, R - r * std::cos(bogen * x)};
  };
  return q;
}

std::string material(double nu = 0.3) {
  return "*SOLID SECTION, ELSET=C, MATERIAL=M\n*MATERIAL, NAME=M\n*ELASTIC\n" + std::to_string(E) + ", " + std::to_string(nu) +
         "\n";
}

// A load on a reference node that leads the free end.
std::string ueber_referenz(const Quader& q, const std::string& art, const std::string& last) {
  std::string text = "*NODE\n9999, 46., 4., 0.75\n*COUPLING, CONSTRAINT NAME=R, REF NODE=9999, SURFACE=R\n*" + art +
                     "\n1, 6\n*SURFACE, NAME=R, TYPE=NODE\n" + q.ebene(0, 2 * q.teile[0]);
  return text + "*CLOAD\n" + last;
}

double groesster_weg(const Lauf& lauf) {
  double weg = 0;
  for (const auto& [k, u] : lauf.werte(231)) weg = std::max(weg, std::hypot(u[0], u[1], u[2]));
  return weg;
}

// The warning as an English window repeats it.
std::string englisch(const std::string& protokoll) {
  std::string text = protokoll.substr(std::min(protokoll.find(korvex::verformt_sich_weit), protokoll.size()));
  text = text.substr(0, text.find("\n\n"));
  std::string zeilen;
  for (std::size_t i = 0; i < text.size(); ++i)
    if (text[i] != ' ' || (i > 0 && text[i - 1] != '\n')) zeilen += text[i];
  korvex::sprache_setzen(korvex::ENGLISCH);
  zeilen = korvex::logmeldung_uebersetzen(zeilen);
  korvex::sprache_setzen(korvex::DEUTSCH);
  return zeilen;
}

// How much farther the linear run moves, and whether it says so.
void vergleichen(const std::string& name, const std::string& deck, double von, double bis, bool warnt) {
  SCOPED_TRACE(name);
  Lauf linear, weit;
  const std::string ende = "*STATIC\n*NODE FILE\nU\n";
  ASSERT_EQ(linear.rechnen(deck + ende), 0) << linear.protokoll;
  ASSERT_EQ(weit.rechnen(deck + ende + "*PARAMETER, NONLINEAR STRAIN, ITERATION=20\n"), 0) << weit.protokoll;
  const double verhaeltnis = groesster_weg(linear) / groesster_weg(weit);
  EXPECT_GT(verhaeltnis, von);
  EXPECT_LT(verhaeltnis, bis);
  EXPECT_EQ(linear.anzahl(std::string(korvex::verformt_sich_weit)), warnt) << linear.protokoll;
  EXPECT_EQ(weit.anzahl(std::string(korvex::verformt_sich_weit)), 0);
  for (const char* wort : {"Bauteil", "Prozent", "Berechnungsdatei", "Fenster"})
    EXPECT_EQ(englisch(linear.protokoll).find(wort), std::string::npos) << englisch(linear.protokoll);
}

}  // namespace

// `last`: force times L² / EI, along x and z. A hook is off by more than a straight clip that bends as far, and a load askew
// makes the part softer.
TEST(Linearfehler, Klammer) {
  const struct {
    std::string name, typ;
    double bogen, fx, fz, von, bis;
    bool warnt;
  } faelle[] = {
      {"straight, slope 0.67", "C3D20", 0, 0, 1.34, 1.1, 1.2, true},
      {"of tetrahedra", "C3D10", 0, 0, 1.34, 1.1, 1.2, true},
      {"of reduced bricks", "C3D8R", 0, 0, 1.34, 1.1, 1.2, true},
      {"straight, slope 0.25", "C3D20", 0, 0, 0.5, 1, 1.05, false},
      {"a hook, slope 0.11", "C3D20", pi / 2, 0, 0.5, 1.1, 1.2, true},
      {"a hook, slope 0.02", "C3D10", pi / 2, 0, 0.1, 1, 1.05, false},
      {"pressed askew, slope 0.17", "C3D20", 0, -0.354, 0.354, 0.8, 0.9, true},
      {"a column under 0.7 of what buckles it", "C3D20", 0, -1.727, 0.1, 0.28, 0.36, true},
  };
  for (const auto& f : faelle) {
    const Quader q = clip(f.typ, f.bogen);
    const std::string ende = "*NSET, NSET=ENDE\n" + q.ebene(0, 2 * q.teile[0]);
    const double knoten = static_cast<double>(std::ranges::count(q.ebene(0, 2 * q.teile[0]), ','));
    std::ostringstream deck;
    deck << q.netz("C") << material() << "*NSET, NSET=FEST\n"
         << q.ebene(0, 0) << ende << "*BOUNDARY\nFEST, 1, 3\n*CLOAD\nENDE, 1, " << f.fx * EI / L / L / knoten << "\nENDE, 3, "
         << f.fz * EI / L / L / knoten << "\n";
    vergleichen(f.name, deck.str(), f.von, f.bis, f.warnt);
  }
}

// Seven load cases would say the same seven times.
TEST(Linearfehler, NenntDenLastfall) {
  const Quader q = clip("C3D20", 0);
  Lauf lauf;
  ASSERT_EQ(lauf.rechnen(q.netz("C") + material() + "*NSET, NSET=FEST\n" + q.ebene(0, 0) + "*NSET, NSET=ENDE\n" +
                         q.ebene(0, 2 * q.teile[0]) + "*AMPLITUDE, NAME=A\n0., 0., 1., 0.01, 2., 1.\n*PARAMETER, LOADCASES\n" +
                         "*STATIC\n1., 2.\n*BOUNDARY\nFEST, 1, 3\n*CLOAD, AMPLITUDE=A\nENDE, 3, 0.3\n*NODE FILE\nU\n"),
            0)
      << lauf.protokoll;
  EXPECT_EQ(lauf.anzahl(std::string(korvex::verformt_sich_weit)), 1) << lauf.protokoll;
  EXPECT_EQ(lauf.anzahl(std::string(korvex::verformt_sich_weit) + "\n im Lastfall 2 ("), 1) << lauf.protokoll;
  EXPECT_EQ(englisch(lauf.protokoll).find("Lastfall"), std::string::npos) << englisch(lauf.protokoll);
}

// Sheets of 8 x 8 elements. Ends and edges are sets: X0 and X1, Y0 and Y1. In equations a rotation may stand with a factor of 0.
TEST(Linearfehler, Blech) {
  constexpr int n = 8;
  const std::string rand = "X0, 3, 3\nX1, 3, 3\nY0, 3, 3\nY1, 3, 3\n", eingespannt = "X0, 1, 6\n",
                    schief =
                        "*EQUATION\n3\n1, 1, 1., 1, 2, 0.4, 1, 3, 0.2\n*EQUATION\n3\n1, 2, 1., 1, 1, -0.4, 1, 3, 0.3\n"
                        "*EQUATION\n3\n1, 3, 1., 1, 1, -0.2, 1, 2, 0.1\n";
  const struct {
    std::string name, halt, gleichungen, last;
    double laenge, breite, von, bis;
    bool warnt;
  } faelle[] = {
      {"rests on its rim", rand + "1, 1, 2\n9, 2, 2\n", "", "*DLOAD\nF, P1, 0.003\n", 100, 100, 2, 2.6, true},
      {"a corner is held by equations", "X1, 3, 3\nY1, 3, 3\n9, 2, 2\n", schief, "*DLOAD\nF, P1, 0.003\n", 100, 100, 1.3, 5,
       true},
      {"a strip 1000 times as long as thick, drawn while it bends", eingespannt, "", "*CLOAD\nX1, 1, 0.012\nX1, 3, 6e-5\n", 1000,
       25, 6, 12, true},
      {"stretched by a tenth", eingespannt, "", "*CLOAD\nX1, 1, 666.\n", 100, 25, 1.05, 1.3, false},
  };
  for (const auto& f : faelle) {
    std::ostringstream deck, elemente, flaeche, raender[4];
    deck << "*NODE\n";
    for (int j = 0; j <= n; ++j)
      for (int i = 0; i <= n; ++i) {
        const int k = 1 + i + (n + 1) * j;
        deck << k << ", " << f.laenge * i / n << ", " << f.breite * j / n << ", 0.\n";
        const bool am_rand[] = {i == 0, i == n, j == 0, j == n};
        for (int r = 0; r < 4; ++r)
          if (am_rand[r]) raender[r] << k << ",\n";
        if (i == n || j == n) continue;
        elemente << k << ", " << k << ", " << k + 1 << ", " << k + n + 2 << ", " << k + n + 1 << "\n";
        flaeche << k << ",\n";
      }
    deck << "*ELEMENT, TYPE=S4, ELSET=C\n" << elemente.str() << "*ELSET, ELSET=F\n" << flaeche.str();
    deck << "*SHELL SECTION, ELSET=C, MATERIAL=M\n1.\n*MATERIAL, NAME=M\n*ELASTIC\n" << E << ", 0.3\n";
    for (int r = 0; r < 4; ++r)
      deck << "*NSET, NSET="
           << "XXYY"[r] << r % 2 << "\n"
           << raender[r].str();
    vergleichen(f.name, deck.str() + f.gleichungen + "*BOUNDARY\n" + f.halt + f.last, f.von, f.bis, f.warnt);
  }
}

// What turns or is strained far, and is right all the same.
TEST(Linearfehler, WeitUndRichtig) {
  const Quader q = clip("C3D20", 0);
  const std::string fest = q.netz("C") + material() + "*NSET, NSET=FEST\n" + q.ebene(0, 0) + "*BOUNDARY\nFEST, 1, 3\n";
  const std::string moment = "9999, 5, " + std::to_string(-0.8 * EI / L) + "\n";
  vergleichen("bent by a moment, through rigid arms", fest + ueber_referenz(q, "KINEMATIC", moment), 1, 1.05, false);
  vergleichen("shared among the nodes", fest + ueber_referenz(q, "DISTRIBUTING", moment), 1, 1.05, false);

  const Quader matte{.typ = "C3D8R", .teile = {6, 6, 2}, .laenge = {40, 40, 6}};
  vergleichen("a mat that is sheared",
              matte.netz("C") + material(0.45) + "*NSET, NSET=UNTEN\n" + matte.ebene(2, 0) + "*NSET, NSET=OBEN\n" +
                  matte.ebene(2, 4) + "*BOUNDARY\nUNTEN, 1, 3\nOBEN, 1, 1, 1.8\nOBEN, 2, 3\n",
              0.99, 1.01, false);

  // There the run with large displacements is the one that is wrong: its law for large strains is none of rubber.
  const Quader block{.typ = "C3D8R", .teile = {4, 4, 4}, .laenge = {40, 40, 40}};
  vergleichen("a block that is pressed by a tenth",
              block.netz("C") + material(0.45) + "*NSET, NSET=UNTEN\n" + block.ebene(2, 0) + "*NSET, NSET=OBEN\n" +
                  block.ebene(2, 8) + "*BOUNDARY\nUNTEN, 1, 3\nOBEN, 1, 2\n*CLOAD\nOBEN, 3, -15000.\n",
              0.5, 0.9, false);
}
