// Parts that nothing but their contact holds: thin ones, which bend more easily than any spring that stands in for a support, and
// those that glide.
#include <gtest/gtest.h>

#include <cmath>
#include <map>
#include <numbers>
#include <set>

#include "laeufe/lauf.h"
#include "laeufe/quader.h"

namespace {

constexpr double E = 210000;

// The elements between two lines across a strip: their nodes as half steps along, across and up.
const std::map<std::string, std::vector<std::string>> muster = {
    {"C3D8R", {"000 200 220 020 002 202 222 022"}},
    {"C3D20", {"000 200 220 020 002 202 222 022 100 210 120 010 102 212 122 012 001 201 221 021"}},
    {"S4", {"000 200 220 020"}},
    {"S6", {"000 200 220 100 210 110", "000 220 020 110 120 010"}},
    {"S8R", {"000 200 220 020 100 210 120 010"}}};

// A strip along x, its lower side, or the middle of a sheet, at the height z.
struct Streifen {
  std::string typ;
  int teile;
  double laenge, breite, dicke, z = 0;

  bool ist_schale() const { return typ[0] == 'S'; }

  // The set B has all nodes, UNTEN the lower ones, and ANFANG and ENDE those of its ends.
  std::string deck() const {
    std::ostringstream knoten, elemente, sets[4];
    knoten.precision(9);
    std::set<int> bekannt;
    int element = 0;
    for (int i = 0; i < teile; ++i)
      for (const std::string& m : muster.at(typ)) {
        elemente << ++element;
        for (std::size_t n = 0; n < m.size(); n += 4) {
          const int a = 2 * i + m[n] - '0', b = m[n + 1] - '0', c = m[n + 2] - '0', k = 1 + b + 3 * c + 9 * a;
          elemente << (n == 40 ? ",\n" : ", ") << k;
          if (!bekannt.insert(k).second) continue;
          knoten << k << ", " << laenge * a / (2 * teile) << ", " << breite * b / 2 << ", " << z + dicke * c / 2 << "\n";
          const bool in[] = {true, c == 0, a == 0, a == 2 * teile};
          for (int s = 0; s < 4; ++s)
            if (in[s]) sets[s] << k << ",\n";
        }
        elemente << "\n";
      }
    std::string text = "*NODE\n" + knoten.str() + "*ELEMENT, TYPE=" + typ + ", ELSET=S\n" + elemente.str();
    const char* const namen[] = {"B", "UNTEN", "ANFANG", "ENDE"};
    for (int s = 0; s < 4; ++s) text += std::string("*NSET, NSET=") + namen[s] + "\n" + sets[s].str();
    return text + (ist_schale() ? korvex::formatiert("*SHELL SECTION, ELSET=S, MATERIAL=M\n%.9f\n", dicke)
                                : "*SOLID SECTION, ELSET=S, MATERIAL=M\n");
  }
};

// A rigid block whose upper side the strip may touch, and the material of both.
std::string unterlage(const Quader& q) {
  return q.netz("P") + "*NSET, NSET=FEST\n" + q.alle() + "*NSET, NSET=OBEN\n" + q.ebene(2, 2 * q.teile[2]) +
         "*SOLID SECTION, ELSET=P, MATERIAL=M\n*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.\n*CONTACT, NAME=K\nUNTEN, OBEN\n" +
         "*AMPLITUDE, NAME=A\n0., 0., 1., 1.\n";
}

double mittlerer_weg(const Lauf& lauf, int a, std::size_t richtung) {
  const auto u = lauf.werte(korvex::EB_VERSCHIEBUNG);
  return (u.at(1 + 9 * a)[richtung] + u.at(3 + 9 * a)[richtung]) / 2;
}

}  // namespace

// Half a beam, pushed down in its middle, with its end on a block: as theory says, up to a length of 600 times the thickness.
//
//    ↓
//    ━━━━━━━━━━━━━━━━━━━
//                  ▓▓▓▓▓▓▓
TEST(LoseTeile, DuennerStreifenAufKlotz) {
  for (const auto& [typ, _] : muster)
    for (const double schlank : {50., 600.})
      for (const bool gross : {false, true}) {
        SCOPED_TRACE(testing::Message() << typ << " " << schlank << " " << gross);
        constexpr int teile = 20;
        const Streifen s{.typ = typ, .teile = teile, .laenge = schlank / 2, .breite = schlank / 10, .dicke = 1};
        const double l = 0.85 * s.laenge, weg = (gross ? 0.02 : 0.001) * l, F = 3 * E * s.breite / 12 / (l * l * l) * weg;
        const Quader klotz{
            .typ = "C3D8R", .teile = {4, 2, 1}, .laenge = {s.laenge - l, s.breite, 10}, .ecke = {l, 0, -10}, .erster = 5001};
        Lauf lauf;
        ASSERT_EQ(
            lauf.rechnen(s.deck() + unterlage(klotz) + "*STEP\n*PARAMETER, ITERATION=30" + (gross ? ", NONLINEAR STRAIN" : "") +
                         "\n*STATIC\n0.5, 1.\n*BOUNDARY\nFEST, 1, 3\nANFANG, 1, 2\n" + (s.ist_schale() ? "ANFANG, 4, 6\n" : "") +
                         "*CLOAD, AMPLITUDE=A\n" + korvex::formatiert("1, 3, %.9f\n3, 3, %.9f\n", -F / 2, -F / 2) +
                         "*NODE FILE, FREQUENCY=2\nU\n*END STEP\n"),
            0)
            << lauf.protokoll;
        EXPECT_NEAR(mittlerer_weg(lauf, 0, 2), -weg, 0.01 * weg);
        EXPECT_EQ(lauf.anzahl("WARNING"), 1) << lauf.protokoll;
      }
}

// A strap is pulled over a round pin by its end.
//
//     ━━━━━━╮
//     ▓▓▓▓▓▓┃▓
//     ▓▓▓▓▓▓┃▓
//           ↓
TEST(LoseTeile, RiemenUeberBolzen) {
  constexpr double R = 20, breite = 10, laenge = 80;
  constexpr int teile = 40;
  const Quader bolzen{.typ = "C3D8R", .teile = {24, 1, 1}, .erster = 5001, .form = [](const Stelle& s) {
                        const double winkel = std::numbers::pi / 2 * (s[0] - 4) / 40, r = R - 5 + 5. * s[2] / 2;
                        return std::array{r * std::sin(winkel), breite * s[1] / 2, r * std::cos(winkel)};
                      }};
  std::map<std::string, std::array<double, 2>> weg;
  for (const std::string typ : {"S4", "C3D8R"}) {
    const Streifen s{.typ = typ, .teile = teile, .laenge = laenge, .breite = breite, .dicke = 0.5, .z = R};
    Lauf lauf;
    ASSERT_EQ(
        lauf.rechnen(s.deck() + unterlage(bolzen) + "*STEP\n*PARAMETER, NONLINEAR STRAIN, ITERATION=60\n*STATIC\n0.05, 1.\n" +
                     "*BOUNDARY\nFEST, 1, 3\nANFANG, 1, 2\n" + (s.ist_schale() ? "ANFANG, 4, 6\n" : "") +
                     "*CLOAD, AMPLITUDE=A\nENDE, 3, " + (s.ist_schale() ? "-10.\n" : "-5.\n") +
                     "*NODE FILE, FREQUENCY=20\nU\n*END STEP\n"),
        0)
        << lauf.protokoll;
    weg[typ] = {mittlerer_weg(lauf, 2 * teile, 0), mittlerer_weg(lauf, 2 * teile, 2)};
    EXPECT_EQ(lauf.anzahl("WARNING"), 1) << lauf.protokoll;
  }
  EXPECT_LT(weg["S4"][1], -50);
  for (const std::size_t i : {0, 1}) EXPECT_NEAR(weg["S4"][i], weg["C3D8R"][i], 0.5);
}

// A block is pressed on a plate, and then pushed aside more and more. It glides until it meets a stop; without one the run ends,
// unless so little pushes it that friction would hold it.
TEST(LoseTeile, GleitenBisZumAnschlag) {
  const Quader platte{.typ = "C3D8R", .teile = {6, 4, 2}, .laenge = {30, 20, 10}, .ecke = {0, 0, -10}, .erster = 5001},
      wand{.typ = "C3D8R", .teile = {1, 4, 2}, .laenge = {5, 20, 10}, .ecke = {30, 0, 0}, .erster = 6001},
      klotz{.typ = "C3D8R", .teile = {2, 2, 2}, .laenge = {10, 10, 10}, .ecke = {5, 5, 0}, .erster = 1001};
  const std::string netz = klotz.netz("V") + platte.netz("V") + wand.netz("V") + "*NSET, NSET=FEST\n" + platte.alle() +
                           wand.alle() + "*NSET, NSET=OBEN\n" + platte.ebene(2, 4) + "*NSET, NSET=WAND\n" + wand.ebene(0, 0) +
                           "*NSET, NSET=KLOTZ\n" + klotz.alle() + "*NSET, NSET=SOHLE\n" + klotz.ebene(2, 0) +
                           "*NSET, NSET=DECK\n" + klotz.ebene(2, 4) + "*NSET, NSET=LINKS\n" + klotz.ebene(0, 0) +
                           "*NSET, NSET=RECHTS\n" + klotz.ebene(0, 4) +
                           "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*SOLID SECTION, ELSET=V, MATERIAL=M\n"
                           "*CONTACT, NAME=K\nSOHLE, OBEN\n*AMPLITUDE, NAME=S\n0., 0., 0.5, 0., 1., 1.\n";
  const std::string anschlag = "*CONTACT, NAME=A\nRECHTS, WAND\n", gehalten = "Ein Bauteil wird auf seinem Kontakt festgehalten",
                    lose = "noch durch seinen Kontakt gehalten";
  const struct {
    std::string kontakt;
    double quer;
    std::string meldung;
    double weg;
  } faelle[] = {{anschlag, 11.1111, "", 15}, {"", 11.1111, lose, 0}, {"", 0.5, gehalten, 0}};
  for (const auto& f : faelle) {
    SCOPED_TRACE(f.meldung);
    Lauf lauf;
    const int status = lauf.rechnen(netz + f.kontakt +
                                    "*STEP\n*PARAMETER, ITERATION=20\n*STATIC\n0.25, 1.\n*BOUNDARY\nFEST, 1, 3\nKLOTZ, 2, 2\n"
                                    "*CLOAD\nDECK, 3, -111.111\n*CLOAD, AMPLITUDE=S\nLINKS, 1, " +
                                    std::to_string(f.quer) + "\n*NODE FILE, FREQUENCY=4\nU\n*END STEP\n");
    ASSERT_EQ(status, f.meldung == lose) << lauf.protokoll;
    for (const std::string& meldung : {gehalten, lose}) EXPECT_EQ(lauf.anzahl(meldung), f.meldung == meldung) << lauf.protokoll;
    if (status == 0) {
      EXPECT_NEAR(lauf.werte(korvex::EB_VERSCHIEBUNG)[klotz.nummer({4, 2, 2})][0], f.weg, 1e-3);
    }
  }
}
