// Node stresses of parts that can't bear whatever their strains seem to say: they yield, or hardly change their volume.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <utility>

#include "laeufe/gitter.h"
#include "laeufe/lauf.h"
#include "laeufe/quader.h"

using korvex::EB_KNOTENSPANNUNG;

namespace {

double misesspannung(const std::vector<double>& s) {
  return std::sqrt(s[0] * s[0] + s[1] * s[1] + s[2] * s[2] - s[0] * s[1] - s[1] * s[2] - s[2] * s[0] +
                   3 * (s[3] * s[3] + s[4] * s[4] + s[5] * s[5]));
}

template <class F>
std::pair<double, double> spanne(const Lauf& lauf, int block, F wert) {
  double kleinster = 1e30, groesster = -1e30;
  for (const auto& [knoten, s] : lauf.werte(EB_KNOTENSPANNUNG, block)) {
    kleinster = std::min(kleinster, wert(s));
    groesster = std::max(groesster, wert(s));
  }
  return {kleinster, groesster};
}

// An eighth of a flat bar with a waist, pulled at its end. Its edges follow the curve.
std::string taille(const std::string& typ, const std::string& gesetz, const std::string& schritt, double zug) {
  const Quader q{.typ = typ, .teile = {4, 1, 8}, .form = [](const Stelle& s) {
                   const double z = 6 * std::pow(s[2] / 16., 1.5), breite = 3 - 1.2 * std::exp(-z * z / 2.25);
                   return Ort{breite * s[0] / 8, s[1] / 2., z};
                 }};
  return q.netz("V") + "*NSET, NSET=X\n" + q.ebene(0, 0) + "*NSET, NSET=Y\n" + q.ebene(1, 0) + "*NSET, NSET=Z\n" + q.ebene(2, 0) +
         "*MATERIAL, NAME=M\n" + gesetz +
         "*SOLID SECTION, ELSET=V, MATERIAL=M\n*AMPLITUDE, NAME=A\n0., 0., 1., 1., 2., 0.\n*STEP\n" + schritt +
         "*BOUNDARY\nX, 1, 1\nY, 2, 2\nZ, 3, 3\n*DLOAD, AMPLITUDE=A\n" + q.druck_von_oben(-zug) +
         "*NODE FILE, FREQUENCY=10\nNS\n*END STEP\n";
}

}  // namespace

// Pulled until it yields, and let go. Another solver has the same for the first two; the third one has the stresses of a fine
// mesh.
TEST(Kerbspannung, TailleFliesst) {
  const struct {
    const char* typ;
    double gezogen, entlastet, genau;
  } faelle[] = {{"C3D10", 207.4, 237.3, 0.002}, {"C3D8", 205.3, 152.7, 0.002}, {"C3D20", 204, 191, 0.05}};
  for (const auto& f : faelle) {
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(taille(f.typ, "*ELASTIC\n210000., 0.3\n*PLASTIC\n200., 0.\n400., 0.1\n",
                                  "*PARAMETER, ITERATION=30\n*STATIC\n0.1, 2.\n", 120)),
              0)
        << lauf.protokoll;
    EXPECT_NEAR(spanne(lauf, 0, misesspannung).second, f.gezogen, f.genau * f.gezogen) << f.typ;
    EXPECT_NEAR(spanne(lauf, 1, misesspannung).second, f.entlastet, f.genau * f.entlastet) << f.typ;
  }
}

// Along the bar, as part of the pull: whatever keeps the volume, the waist makes it four times as much.
TEST(Kerbspannung, TailleBehaeltIhrVolumen) {
  const auto laengs = [](const std::vector<double>& s) { return s[2]; };
  for (const char* gesetz : {"*ELASTIC\n3., 0.3\n", "*ELASTIC\n3., 0.499\n", "*HYPERELASTIC, NEO HOOKE\n0.5, 0.004\n"}) {
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(taille("C3D10", gesetz, "*PARAMETER, ITERATION=10\n*STATIC\n1., 1.\n", 0.001)), 0) << lauf.protokoll;
    EXPECT_NEAR(spanne(lauf, 0, laengs).second, 0.0045, 0.0003) << gesetz;
  }
}

// A strip that yields at 240 and hardens a little, clamped and pulled, or bent until half of its section yields and more.
TEST(Kerbspannung, BlechFliesst) {
  const Gitter streifen{{6, 1, 0}, [](int i, int j, int) { return Ort{10. * i, 10. * j, 0}; }};
  const struct {
    const char *typ, *dicke, *last;
    double hoechstens;
  } faelle[] = {{"S4R", "2.", "LAST, 1, 3000.", 305},
                {"S4", "2.", "LAST, 5, 1100.", 245},
                {"S4R", "2.", "LAST, 5, 1100.", 245},
                {"S4", "2., 3", "LAST, 5, 1100.", 267}};
  for (const auto& f : faelle) {
    std::string deck = blech(streifen, f.dicke);
    deck.replace(deck.find("TYPE=S4") + 5, 2, f.typ);
    deck.replace(deck.find("210000., 0.3"), 12, "210000., 0.\n*PLASTIC\n240., 0.\n340., 0.1");
    Lauf lauf;
    ASSERT_EQ(
        lauf.rechnen(deck + "*AMPLITUDE, NAME=A\n0., 0., 1., 1.\n*STEP\n*PARAMETER, ITERATION=50\n*STATIC\n0.1, 1.\n" +
                     "*BOUNDARY\nFEST, 1, 6\n*CLOAD, AMPLITUDE=A\n" + f.last + "\n*NODE FILE, FREQUENCY=10\nNS\n*END STEP\n"),
        0)
        << lauf.protokoll;
    for (const int flaeche : {0, 1}) {
      const auto [kleinste, groesste] = spanne(lauf, flaeche, misesspannung);
      EXPECT_GE(kleinste, 239) << f.typ << f.dicke << f.last;
      EXPECT_LE(groesste, f.hoechstens) << f.typ << f.dicke << f.last;
    }
  }
}
