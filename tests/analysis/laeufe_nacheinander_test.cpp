// Runs of one process know nothing of each other: after any other, a run gives what it gives alone, bit for bit.
#include <gtest/gtest.h>

#include <filesystem>
#include <sstream>

#include "analysis/berechnung.h"
#include "dateiinhalt.h"
#include "laeufe/quader.h"
#include "model/einstellungen.h"
#include "model/speicher.h"
#include "platform/faeden.h"

namespace korvex {
namespace {

namespace fs = std::filesystem;

const std::string stahl = "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*DENSITY\n7.85e-9\n";
const std::string ausgabe = "*NODE FILE, FREQUENCY=1\nU, RF\n*EL FILE, FREQUENCY=1\nS\n*END STEP\n";

// A bar of n cells along x, held at its left end and loaded at its right one. Solids have four nodes in a cross-section,
// shells the lower two of them.
std::string stab(const std::string& typ, int n, const std::string& material, const std::string& schritt) {
  std::ostringstream d;
  const bool schale = typ == "S4";
  const int quer = schale ? 2 : 4;
  d << "*NODE\n";
  for (int i = 0; i <= n; ++i)
    for (int k = 0; k < quer; ++k) d << quer * i + k + 1 << ", " << i << ", " << (k == 1 || k == 2) << ", " << k / 2 << "\n";
  d << "*ELEMENT, TYPE=" << typ << ", ELSET=V\n";
  for (int i = 0; i < n; ++i) {
    const int a = quer * i + 1;
    d << i + 1 << ", " << a;
    if (schale) d << ", " << a + 2 << ", " << a + 3 << ", " << a + 1 << "\n";
    for (const int k : {1, 2, 3, 4, 5, 6, 7})
      if (!schale) d << ", " << a + k << (k == 7 ? "\n" : "");
  }
  d << (schale ? "*SHELL" : "*SOLID") << " SECTION, ELSET=V, MATERIAL=M\n"
    << (schale ? "0.1\n" : "") << material << "*STEP\n"
    << schritt;
  d << "*BOUNDARY\n";
  for (int k = 1; k <= quer; ++k) d << k << ", 1, " << (schale ? 6 : 3) << "\n";
  for (int k = 1; k <= quer; ++k) d << "*CLOAD\n" << quer * n + k << ", 3, " << (schale ? 0.05 : 5.) << "\n";
  return d.str() + ausgabe;
}

// Water that a lid drags round in a vessel of n x n cells, and takes heat along.
std::string wirbel(int n, const std::string& schritt) {
  std::ostringstream d;
  d << "*NODE\n";
  for (int i = 0; i < (n + 1) * (n + 1); ++i) d << i + 1 << ", " << i % (n + 1) << ", " << i / (n + 1) << ", 0\n";
  d << "*ELEMENT, TYPE=S4, ELSET=V\n";
  for (int i = 0; i < n * n; ++i) {
    const int a = i / n * (n + 1) + i % n + 1;
    d << i + 1 << ", " << a << ", " << a + 1 << ", " << a + n + 2 << ", " << a + n + 1 << "\n";
  }
  d << "*SHELL SECTION, ELSET=V, MATERIAL=M\n1.\n*SECTION PHYSICS, TYPE=FLUID AND TEMPERATURE\nV\n*MATERIAL, NAME=M\n"
       "*VISCOSITY\n0.1\n*DENSITY\n1.\n*CONDUCTIVITY\n1.\n*SPECIFIC HEAT\n1.\n*STEP\n"
    << schritt << "*BOUNDARY, TYPE=FLUID\n1, 4, 4, 0.\n";
  for (int i = 0; i <= n; ++i)
    for (const int k : {i + 1, i * (n + 1) + 1, (i + 1) * (n + 1), n * (n + 1) + i + 1}) d << k << ", 1, 3, 0.\n";
  for (int i = 1; i < n; ++i) d << n * (n + 1) + i + 1 << ", 1, 1, 1.\n";
  d << "*TEMPERATURE\n1, 10.\n" << (n + 1) * (n + 1) << ", 20.\n*NODE FILE\nFL, NT\n*END STEP\n";
  return d.str();
}

// Water on a bar: a cell of each, coupled at the four nodes between them.
std::string wasser_am_stab() {
  std::ostringstream d;
  d << "*NODE\n";
  for (int i = 0; i < 16; ++i) d << i + 1 << ", " << i % 2 - i / 8 << ", " << i / 2 % 2 << ", " << i / 4 % 2 << "\n";
  d << "*ELEMENT, TYPE=C3D8, ELSET=V\n1, 1, 2, 4, 3, 5, 6, 8, 7\n*ELEMENT, TYPE=C3D8, ELSET=B\n2, 9, 10, 12, 11, 13, 14, 16, 15\n"
       "*SOLID SECTION, ELSET=V, MATERIAL=M\n*SOLID SECTION, ELSET=B, MATERIAL=S\n*SECTION PHYSICS, TYPE=FLUID\nV\n"
       "*MATERIAL, NAME=M\n*VISCOSITY\n0.1\n*DENSITY\n1.\n*MATERIAL, NAME=S\n*ELASTIC\n1000., 0.\n*DENSITY\n1.\n"
       "*NSET, NSET=AUS\n2, 4, 6, 8\n*FSI NODE, NSET=AUS\n*CFSI\n";
  for (const int k : {1, 3, 5, 7})
    d << k << ", 1., 0., 0., 10, 12, 16, 14\n" << k + 9 << ", 0.25, 0., 0., " << k << ", " << 8 - k << "\n";
  d << "*PARAMETER, ITERATION=30, RELAXATION DISPLACEMENT=0.2, FSI MESH\n*STEP\n*DYNAMIC\n0.01, 0.03\n*BOUNDARY\n9, 1, 3\n11, 1, 3\n13, 1, 3\n15, 1, 3\n"
       "*BOUNDARY, TYPE=FLUID\nAUS, 4, 4, 1.\n*DWALL\n1, P6\n*NODE FILE\nU, FL\n*END STEP\n";
  return d.str();
}

// A block that is pressed against a larger one, whose edges are cut into `fein` times as many.
std::string stempel(const std::string& material, int fein = 1) {
  const Quader unten{.typ = "C3D8R", .teile = {3 * fein, 3 * fein, 1}, .laenge = {3, 3, 1}, .ecke = {0, 0, -1}},
      oben{.typ = "C3D8R", .teile = {2 * fein, 2 * fein, 1}, .laenge = {2.5, 2.5, 1}, .erster = 200 * fein * fein + 1};
  return unten.netz("V") + oben.netz("V") + "*NSET, NSET=U\n" + unten.ebene(2, 2) + "*NSET, NSET=O\n" + oben.ebene(2, 0) +
         "*NSET, NSET=FEST\n" + unten.ebene(2, 0) + "*NSET, NSET=KOPF\n" + oben.ebene(2, 2) +
         "*SOLID SECTION, ELSET=V, MATERIAL=M\n*AMPLITUDE, NAME=A\n0., 0., 1., 1.\n*CONTACT, NAME=K\nO, U\n" + material +
         "*STEP\n*PARAMETER, ITERATION=20, NONLINEAR STRAIN\n*STATIC\n0.5, 1.\n*BOUNDARY\nFEST, 1, 3\nKOPF, 1, 2\n"
         "*BOUNDARY, AMPLITUDE=A\nKOPF, 3, 3, -0.1\n" +
         ausgabe;
}

// A mast with an arm in a block that stands on one distributing coupling and bears a load beside it by another.
std::string mast_im_block() {
  const Quader block{.typ = "C3D8R", .teile = {2, 2, 2}, .laenge = {2, 2, 2}};
  const auto mitte = [&](int hoehe) { return std::to_string(block.nummer({2, 2, hoehe})); };
  return block.netz("V") + "*NODE\n901, 1., 1., 4.\n902, 2., 1., 4.\n903, 1., 1., -1.\n904, 5., 1., 1.\n" +
         "*ELEMENT, TYPE=B31, ELSET=B\n901, " + mitte(0) + ", " + mitte(2) + "\n902, " + mitte(2) + ", " + mitte(4) + "\n903, " +
         mitte(4) + ", 901\n904, 901, 902\n*SOLID SECTION, ELSET=V, MATERIAL=M\n" +
         "*BEAM SECTION, ELSET=B, MATERIAL=M, SECTION=CIRC\n0.1\n0., 1., 0.1\n" +
         "*COUPLING, CONSTRAINT NAME=C, REF NODE=903, SURFACE=C\n*DISTRIBUTING\n1, 6\n*SURFACE, NAME=C, TYPE=NODE\n" +
         block.ebene(2, 0) + "*COUPLING, CONSTRAINT NAME=D, REF NODE=904, SURFACE=D\n*DISTRIBUTING\n1, 6\n" +
         "*SURFACE, NAME=D, TYPE=NODE\n" + block.ebene(0, 4) + stahl +
         "*STEP\n*PARAMETER, ITERATION=20, NONLINEAR STRAIN\n*STATIC\n0.5, 1.\n*BOUNDARY\n903, 1, 5\n903, 6, 6, 0.5\n" +
         "*CLOAD\n902, 2, 0.5\n904, 3, -5.\n" + ausgabe;
}

// A warm block between two pressures, and a beam on ball joints under its weight. Nothing holds the one, and the other can spin.
std::string lose_teile(const std::string& drehmoment) {
  const Quader block{.typ = "C3D8R", .teile = {1, 1, 1}};
  return block.netz("V") +
         "*NODE\n901, 5., 0., 0.\n902, 6., 1., 0.\n903, 7., 2., 0.\n*ELEMENT, TYPE=B31, ELSET=B\n901, 901, 902\n"
         "902, 902, 903\n*SOLID SECTION, ELSET=V, MATERIAL=M\n*BEAM SECTION, ELSET=B, MATERIAL=M, SECTION=CIRC\n0.1\n0., 0., 1.\n" +
         stahl + "*EXPANSION\n1.2e-5\n*NSET, NSET=W\n" + block.alle() +
         "*STEP\n*STATIC\n0.5, 1.\n*BOUNDARY\n901, 1, 3\n903, 1, 3\n*TEMPERATURE\nW, 10.\n*DLOAD\n1, P1, 5.\n1, P2, 5.\n"
         "901, GRAV, 9810., 0., 0., -1.\n*CLOAD\n902, 4, " +
         drehmoment + "\n" + ausgabe;
}

struct Fall {
  const char* was;
  std::string deck;
  int status;
};

// Each kind of analysis and whatever remembers something has its line.
const std::vector<Fall>& faelle() {
  static const std::vector<Fall> alle = {
      {"transient", stab("C3D8", 1, stahl, "*DYNAMIC, DIRECT\n1e-5, 5e-5\n"), 0},
      {"transient, larger", stab("C3D8", 4, stahl, "*DYNAMIC, DIRECT\n1e-5, 5e-5\n"), 0},
      {"static, larger still", stab("C3D8", 8, stahl, "*STATIC\n"), 0},
      {"incomplete factor", stab("C3D8", 3, stahl, "*PARAMETER, PRECONDITIONING=ILU\n*STATIC\n"), 0},
      {"plastic, in steps",
       stab("C3D8", 2, stahl + "*PLASTIC\n10., 0.\n500., 0.1\n", "*PARAMETER, ITERATION=20\n*STATIC\n0.5, 1.\n"), 0},
      {"shells in large rotations", stab("S4", 4, stahl, "*PARAMETER, NONLINEAR STRAIN, ITERATION=20\n*STATIC\n"), 0},
      {"levers that turn", mast_im_block(), 0},
      {"loose parts", lose_teile("0."), 0},
      {"loose parts, one of them driven", lose_teile("1."), 1},
      {"contact", stempel(stahl), 0},
      {"contact of rubber", stempel("*MATERIAL, NAME=M\n*HYPERELASTIC, NEO HOOKE\n0.5, 0.02\n"), 0},
      {"steady flow", wirbel(4, "*PARAMETER, ITERATION=10\n*STATIC\n"), 0},
      {"transient flow", wirbel(6, "*PARAMETER, ITERATION=3, BDF2\n*DYNAMIC\n0.5, 2.\n"), 0},
      {"flow and structure", wasser_am_stab(), 0},
      {"free surface",
       wirbel(5,
              "*NSET, NSET=LIQUID, GENERATE\n1, 18, 1\n*PARAMETER, ITERATION=3, FREE SURFACE\n*DYNAMIC\n0.1, 0.3\n"
              "*DWALL\n6, P4\n"),
       0},
      {"free surface of nothing", wirbel(3, "*PARAMETER, FREE SURFACE\n*DYNAMIC\n0.1, 0.3\n"), 1},
      {"turbulent flow", wirbel(4, "*PARAMETER, ITERATION=4, TURBULENCE=SST\n*STATIC\n*DWALL\n1, P1, 0.1\n"), 0},
      {"element of no volume",
       "*NODE\n1, 0, 0, 0\n2, 1, 0, 0\n3, 2, 0, 0\n4, 0, 1, 0\n*ELEMENT, TYPE=C3D4, ELSET=V\n1, 1, 2, 3, 4\n"
       "*SOLID SECTION, ELSET=V, MATERIAL=M\n" +
           stahl + "*STEP\n*STATIC\n*BOUNDARY\n1, 1, 3\n" + ausgabe,
       1},
  };
  return alle;
}

// The result file without the time it was written at.
std::string rechnen(const Fall& fall) {
  const fs::path deck = fs::path(testing::TempDir()) / "teil.inp", datei = fs::path(deck).replace_extension("bof");
  fs::remove(datei);
  std::ofstream(deck) << fall.deck;
  parameter_initialisieren();
  daten_initialisieren();
  parameter_schreiben(P_STAPELLAUF, 1);
  record_setzen(korvex_geometriedatei(), deck.string());
  EXPECT_EQ(standard_berechnung(), fall.status) << dateiinhalt(fs::path(deck).replace_extension("aof"));
  std::string ergebnis = dateiinhalt(datei);
  return ergebnis.size() > 52 ? ergebnis.replace(36, 16, 16, ' ') : ergebnis;
}

TEST(Laeufe, EinerNachDemAnderenWieAllein) {
  std::vector<std::string> allein;
  for (const Fall& fall : faelle()) allein.push_back(rechnen(fall));
  for (const Fall& erster : faelle())
    for (std::size_t i = 0; i < faelle().size(); ++i) {
      rechnen(erster);
      EXPECT_TRUE(rechnen(faelle()[i]) == allein[i]) << faelle()[i].was << " after " << erster.was;
    }
}

// More elements than one portion, more nodes than one part, and more faces than one thread looks at.
TEST(Laeufe, MitJederZahlVonFaedenGleich) {
  for (const Fall& fall :
       {Fall{"flow", wirbel(48, "*PARAMETER, ITERATION=3\n*DYNAMIC\n0.1, 0.1\n"), 0}, Fall{"contact", stempel(stahl, 7), 0}}) {
    std::string einer;
    for (const int faeden : {1, 2, 8}) {
      faeden_setzen(faeden);
      const std::string ergebnis = rechnen(fall);
      if (faeden == 1) einer = ergebnis;
      EXPECT_TRUE(ergebnis == einer) << fall.was << " " << faeden;
    }
  }
  faeden_setzen(0);
}

}  // namespace
}  // namespace korvex
