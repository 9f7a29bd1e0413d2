// A shaft through two walls of sheet: a run makes a node in each of them.
#include <gtest/gtest.h>

#include "model/topologie.h"
#include "formats/abaqus_schreiben.h"
#include "laeufe/ansicht.h"
#include "model/element.h"
#include "results/innere_kraefte.h"

using namespace korvex;

namespace {

// The walls stand at x = 0 and 50. Temperatures rise along the shaft, which bears its weight, and a load at its end.
std::string welle(const std::vector<int>& orte, const std::string& verbindung = "*CONTACT, NAME=NABEN, FIXED\nREIHE, WAND\n") {
  std::ostringstream deck;
  deck << "*MATERIAL, NAME=M\n*ELASTIC\n210000, 0.3\n*DENSITY\n7.85e-6\n*EXPANSION\n1.2e-5\n*NODE\n";
  for (int i = 0; i < 18; ++i)
    deck << i + 1 << ", " << i / 9 * 50 << ", " << i % 3 * 30 - 30 << ", " << i / 3 % 3 * 30 - 30 << "\n";
  for (std::size_t i = 0; i < orte.size(); ++i) deck << 101 + i << ", " << orte[i] << ", 3.3, -2.1\n";
  deck << "*ELEMENT, TYPE=S4, ELSET=WAENDE\n";
  for (int i = 0, e = 0; i < 14; ++i)
    if (i % 9 < 5 && i % 9 != 2) deck << ++e << ", " << i + 1 << ", " << i + 2 << ", " << i + 5 << ", " << i + 4 << "\n";
  deck << "*ELEMENT, TYPE=B31, ELSET=WELLE\n";
  for (std::size_t i = 1; i < orte.size(); ++i) deck << 100 + i << ", " << 100 + i << ", " << 101 + i << "\n";
  deck << "*SHELL SECTION, ELSET=WAENDE, MATERIAL=M\n4\n*BEAM SECTION, ELSET=WELLE, MATERIAL=M, SECTION=CIRC\n4\n0.3, 0.5, 0.7\n"
       << "*ELSET, ELSET=ALLE, GENERATE\n101, " << 99 + orte.size()
       << "\n*NSET, NSET=WAND, GENERATE\n1, 18\n*NSET, NSET=REIHE, GENERATE\n101, " << 100 + orte.size() << "\n"
       << verbindung << "*STATIC\n*BOUNDARY\n1, 1, 6\n2, 1, 6\n3, 1, 6\n10, 1, 6\n11, 1, 6\n12, 1, 6\n"
       << "*TEMPERATURE\n";
  for (std::size_t i = 0; i < orte.size(); ++i) deck << 101 + i << ", " << 50 + orte[i] << "\n";
  deck << "*DLOAD\nALLE, GRAV, 9810., 0., 0., -1.\n*CLOAD\n"
       << 100 + orte.size() << ", 2, 100.\n*NODE FILE\nU, RF, NS\n*EL FILE\nS\n";
  return deck.str();
}

}  // namespace

TEST(Durchgang, WoDieKnotenLiegenIstGleich) {
  Lauf genau;
  ASSERT_EQ(genau.rechnen(welle({-20, 0, 50, 90})), 0) << genau.protokoll;
  const std::vector<double> soll = genau.werte(231)[104];
  for (const std::vector<int>& orte : {std::vector{-20, 90}, {-20, 35, 90}, {-20, 1, 48, 90}}) {
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(welle(orte)), 0) << lauf.protokoll;
    const std::vector<double> ist = lauf.werte(231)[100 + static_cast<int>(orte.size())];
    for (std::size_t i = 0; i < 6; ++i) EXPECT_NEAR(ist[i], soll[i], 1e-3 * std::abs(soll[1])) << orte.size() << i;
  }
}

// It bends most in a wall, where the window has no node: the end that is nearer shows the stress there.
TEST(Durchgang, DasNahereEndeZeigtDieSpannungDerWand) {
  constexpr int knotenspannung = 619, wand = 103;
  Lauf genau, geteilt;
  ASSERT_EQ(genau.rechnen(welle({-20, 0, 50, 90})), 0) << genau.protokoll;
  ASSERT_EQ(geteilt.rechnen(welle({-20, 90})), 0) << geteilt.protokoll;
  const double soll = genau.werte(knotenspannung)[wand][0];
  EXPECT_GT(std::abs(soll), 50);
  EXPECT_NEAR(geteilt.werte(knotenspannung)[102][0], soll, 1e-3 * std::abs(soll));
}

// The window has the whole beam, and its ends don't tell what happens between them.
TEST(Durchgang, InnereKraefteBrauchenEinenKnoten) {
  for (const bool geteilt : {false, true}) {
    Lauf lauf;
    float kraefte[12];
    ASSERT_EQ(lauf.rechnen(welle(geteilt ? std::vector{-20, 90} : std::vector{-20, 0, 50, 90})), 0) << lauf.protokoll;
    oeffnen(lauf);
    for (const int satz : letzter_fall(EB_VERSCHIEBUNG)) ergebnis_markieren(satz, GEZEIGT);
    const std::string grund(innere_kraefte_bestimmen(1, geteilt ? element_anzahl() : element_anzahl() - 1, kraefte));
    EXPECT_EQ(grund.starts_with("die Berechnung hat den Balken geteilt"), geteilt) << grund;
  }
}

// The window keeps the beam whole. What it writes is computed as before.
TEST(Durchgang, EinTieAusDemFensterTeiltNochImmer) {
  Lauf original, geschrieben;
  const std::string tie =
      "*ELSET, ELSET=TAFELN, GENERATE\n1, 8\n*SURFACE, NAME=A, TYPE=NODE\nREIHE\n*SURFACE, NAME=B\nTAFELN, S1\n*TIE, NAME=NABEN\nA, B\n";
  ASSERT_EQ(original.rechnen(welle({-20, 35, 90}, tie)), 0) << original.protokoll;
  oeffnen(original);
  ausgabegroessen_markieren(1);
  const std::string pfad = (original.ordner / "neu.inp").string();
  ASSERT_EQ(ausgabedatei_schreiben(pfad), 1);
  ausgabegroessen_markieren(0);
  parameter_initialisieren();
  ASSERT_EQ(geschrieben.rechnen(dateiinhalt(pfad)), 0) << geschrieben.protokoll;
  const double soll = original.werte(231)[103][1];
  EXPECT_NEAR(geschrieben.werte(231)[103][1], soll, 1e-3 * soll);
}
