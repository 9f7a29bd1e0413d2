// A model that goes out to another program computes there as here: each one is exported, read again, and run.
#include <gtest/gtest.h>

#include "laeufe/importlauf.h"

using namespace korvex;

namespace {

// 10 x 10 x 10, held on x = 0 and free to shrink, pulled along x by little.
std::string wuerfel(const std::string& material) {
  return "*MATERIAL, NAME=M\n" + material +
         "\n*NODE\n1, 0., 0., 0.\n2, 10., 0., 0.\n3, 10., 10., 0.\n4, 0., 10., 0.\n5, 0., 0., 10.\n6, 10., 0., 10.\n"
         "7, 10., 10., 10.\n8, 0., 10., 10.\n*ELEMENT, TYPE=C3D8, ELSET=BLOCK\n1, 1, 2, 3, 4, 5, 6, 7, 8\n"
         "*SOLID SECTION, ELSET=BLOCK, MATERIAL=M\n*PARAMETER, ITERATION=20\n*STEP\n*STATIC\n"
         "*BOUNDARY\n1, 1, 3\n4, 1, 1\n5, 1, 2\n8, 1, 1\n*CLOAD\n2, 1, 0.01\n3, 1, 0.01\n6, 1, 0.01\n7, 1, 0.01\n*END STEP\n";
}

}  // namespace

TEST(Ausfuhr, EinWuerfelDehntSichNachJedemFormatGleich) {
  const struct {
    const char* material;
    double e;  // along x
  } faelle[] = {
      {"*ELASTIC\n210000., 0.3", 210000},
      {"*ELASTIC, TYPE=ENGINEERING CONSTANTS\n11000., 900., 500., 0.4, 0.4, 0.3, 700., 650.\n60.", 11000},
      {"*ELASTIC, TYPE=LAMINA\n130000., 9000., 0.28, 5000., 5000., 3500.", 130000},
      {"*HYPERELASTIC, NEO HOOKE\n1.5, 0.1", 8.5714},
  };
  for (const auto& f : faelle) {
    const double soll = 0.04 / 100 / f.e * 10;
    for (const char* neu : {"neu.dat", "neu.cdb"}) {
      SCOPED_TRACE(std::string(neu) + ": " + f.material);
      Importlauf lauf;
      ASSERT_EQ(lauf.importieren_und_rechnen("modell.inp", wuerfel(f.material)), 0) << lauf.protokoll;
      EXPECT_NEAR(lauf.verschiebung(7, 0), soll, 0.01 * soll);
      ASSERT_EQ(lauf.exportieren_und_rechnen(neu), 0) << lauf.protokoll;
      EXPECT_NEAR(lauf.verschiebung(7, 0), soll, 0.01 * soll);
    }
  }
}

// The load of a bolt acts on a node of its own, which hands it on to the face. A mass there changes nothing.
TEST(Ausfuhr, LastenAnKopplungenKommenInJedemFormatAn) {
  const std::string bolzen = "*NODE\n99, 15., 5., 5.\n*COUPLING, CONSTRAINT NAME=BOLZEN, REF NODE=99, SURFACE=KOPF\n";
  const std::string kopf = "*SURFACE, NAME=KOPF, TYPE=NODE\n2, 1.\n3, 1.\n6, 1.\n7, 1.\n";
  const std::string masse = "*ELEMENT, TYPE=MASS, ELSET=PUNKT\n9, 99\n*MASS, ELSET=PUNKT\n0.001\n";
  for (const std::string art : {"*KINEMATIC\n1, 6\n", "*KINEMATIC\n1, 3\n", "*DISTRIBUTING\n1, 6\n", "*DISTRIBUTING\n1, 3\n"})
    for (const std::string& dazu : {std::string(), masse}) {
      std::string deck = wuerfel("*ELASTIC\n210000., 0.3");
      deck.replace(deck.find("C3D8"), 4, "C3D8R");
      deck.replace(deck.find("*STEP"), 0, bolzen + art + kopf + dazu);
      deck.replace(deck.find("*END STEP"), 0, "99, 3, -100.\n");
      for (const char* neu : {"neu.dat", "neu.cdb"}) {
        SCOPED_TRACE(neu + (": " + art) + dazu);
        Importlauf lauf;
        ASSERT_EQ(lauf.importieren_und_rechnen("modell.inp", deck), 0) << lauf.protokoll;
        const double soll = lauf.verschiebung(99, 2);
        EXPECT_LT(soll, 0);
        ASSERT_EQ(lauf.exportieren_und_rechnen(neu), 0) << lauf.protokoll;
        EXPECT_NEAR(lauf.verschiebung(99, 2), soll, -1e-3 * soll);
      }
    }
}

// Here two pressures on one face add up. In the archive the second one would take the place of the first, unless it says so.
TEST(Ausfuhr, ZweiDrueckeAufEinerFlaecheBleibenZwei) {
  std::string deck = wuerfel("*ELASTIC\n210000., 0.3");
  deck.replace(deck.find("C3D8"), 4, "C3D8R");
  deck.replace(deck.find("*END STEP"), 0, "*DLOAD\n1, P4, 1.\n1, P4, 2.\n");
  Importlauf lauf;
  ASSERT_EQ(lauf.importieren_und_rechnen("modell.inp", deck), 0) << lauf.protokoll;
  for (const char* neu : {"neu.dat", "neu.cdb"}) {
    ASSERT_EQ(lauf.exportieren_und_rechnen(neu), 0) << lauf.protokoll;
    EXPECT_NEAR(lauf.verschiebung(7, 0), -3. / 210000 * 10, 1e-6) << neu;
  }
  const std::string archiv = dateiinhalt(lauf.ordner / "neu.cdb");
  EXPECT_LT(archiv.find("\nSFCUM,PRES,ADD\n"), archiv.find("\nSFE,"));
}
