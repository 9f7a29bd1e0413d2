// Which runs may iterate without being told to: a mechanism, or a body that flies, is known to the factor alone.
#include "analysis/loeserwahl.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "analysis/berechnung.h"
#include "laeufe/gitter.h"
#include "model/einstellungen.h"
#include "model/speicher.h"

namespace korvex {
namespace {

// Two elements along each axis make 27 nodes, with coordinates equal to their indices. The decks
// below rely on their count running along x first, then y, then z: node 3 lies at (2, 0, 0), 9 at
// (2, 2, 0), 15 at (2, 1, 1) and 25 at (0, 2, 2).
const Gitter wuerfel{{2, 2, 2}, [](int i, int j, int k) { return Ort{1. * i, 1. * j, 1. * k}; }};

// A body with more elements in its mesh.
std::string koerper_mit(const std::string& weitere) {
  // The addition comes before the section card, and elements that it puts into ALLE get the solid
  // section and material M with the rest.
  return material() + wuerfel.netz() + weitere + "*SOLID SECTION, ELSET=ALLE, MATERIAL=M\n";
}

// Each case is a whole deck that is run and then judged by the solutions for each factor. The
// cases expect 0 where the solver or its tolerance is given, where time or modes are computed, and
// where a part could still move freely.
TEST(Loeserwahl, WerIterierenDarf) {
  // With nodes 9 and 18 of the cube, the nodes of ecken make a brick that shares just one edge.
  // The brick of daneben has nodes of its own at the cube's face x = 2: 201 lies where 3 does, but
  // nothing joins them until a contact does.
  const std::string ecken = "*NODE\n101, 3, 2, 0\n102, 3, 3, 0\n103, 2, 3, 0\n104, 3, 2, 1\n105, 3, 3, 1\n106, 2, 3, 1\n",
                    lager = "*BOUNDARY\nFEST, 1, 3\n", statik = "*STATIC\n", zehn = "*STATIC\n0.1, 1.\n",
                    daneben =
                        "*NODE\n201, 2, 0, 0\n202, 3, 0, 0\n203, 3, 1, 0\n204, 2, 1, 0\n205, 2, 0, 1\n206, 3, 0, 1\n"
                        "207, 3, 1, 1\n208, 2, 1, 1\n*ELEMENT, TYPE=C3D8, ELSET=ALLE\n100, 201, 202, 203, 204, 205, 206, "
                        "207, 208\n*NSET, NSET=S\n201, 204, 205, 208\n",
                    starr = "*NODE\n9000, 4., 1., 1.\n*SURFACE, NAME=F, TYPE=NODE\n" + wuerfel.seite(2, "1.") +
                            "*COUPLING, CONSTRAINT NAME=C, REF NODE=9000, SURFACE=F\n*KINEMATIC\n1, 6\n";
  // The two tetrahedra of spitze split the brick face 3, 6, 15, 12 along its diagonal 3-15, so
  // each hangs on three nodes of the cube. The string stab ends in an open element card, and the
  // case must append the line with the strut.
  const std::string tetraeder = "*ELEMENT, TYPE=C3D4, ELSET=ALLE\n",
                    spitze = "*NODE\n101, 3, 0.5, 0.5\n" + tetraeder + "100, 3, 6, 15, 101\n101, 3, 15, 12, 101\n",
                    stab = "*SOLID SECTION, ELSET=T, MATERIAL=M\n0.1\n*ELEMENT, TYPE=T3D2, ELSET=T\n";
  // The text in modell goes before the step card and schritt after it. An increment of 0.1 in a
  // time of 1 gives ten steps: with one matrix for all of them 10 solutions are expected, with
  // plasticity 1, although no section uses material N.
  const struct {
    const char* was;
    std::string modell, schritt;
    int loesungen;
  } faelle[] = {
      {"cube", koerper_mit(""), statik + lager, 1},
      {"with a mass at a rigid end", koerper_mit("") + starr + "*ELEMENT, TYPE=MASS, ELSET=P\n900, 9000\n*MASS, ELSET=P\n1e-7\n",
       statik + lager, 1},
      {"ten steps", koerper_mit(""), zehn + lager, 10},
      {"ten steps, a matrix for each", koerper_mit("") + "*MATERIAL, NAME=N\n*ELASTIC\n2e5, 0.3\n*PLASTIC\n200., 0.\n300., 0.1\n",
       zehn + lager, 1},
      {"direct solver", koerper_mit(""), "*PARAMETER, PRECONDITIONING=DIRECT\n" + statik + lager, 0},
      {"tolerance of the iterative one", koerper_mit(""), "*PARAMETER, CG-TOLERANCE=1e-3\n" + statik + lager, 0},
      {"over time", koerper_mit(""), "*DYNAMIC\n1e-6, 1e-6\n" + lager, 0},
      {"modes", koerper_mit(""), "*FREQUENCY\n1\n" + lager, 0},
      {"heat, too", koerper_mit("") + "*SECTION PHYSICS, TYPE=STRUCTURE AND TEMPERATURE\nALLE\n",
       statik + lager + "*TEMPERATURE\nFEST, 10.\n", 3},
      {"heat alone, in two parts", koerper_mit(daneben) + "*SECTION PHYSICS, TYPE=TEMPERATURE\nALLE\n",
       statik + "*TEMPERATURE\nFEST, 10.\n", 1},
      {"heat over time", koerper_mit("") + "*SECTION PHYSICS, TYPE=TEMPERATURE\nALLE\n",
       "*DYNAMIC\n1., 1.\n*TEMPERATURE\nFEST, 10.\n", 0},
      {"one shell", koerper_mit("") + "*ELEMENT, TYPE=S4, ELSET=B\n100, 1, 2, 5, 4\n*SHELL SECTION, ELSET=B, MATERIAL=M\n1.\n",
       statik + lager, 0},
      {"two that share an edge",
       koerper_mit(ecken + "*ELEMENT, TYPE=C3D8, ELSET=ALLE\n100, 9, 101, 102, 103, 18, 104, 105, 106\n"), statik + lager, 0},
      {"one that only a contact holds", koerper_mit(daneben) + "*CONTACT, NAME=K\nS, LAST\n", statik + lager, 0},
      {"two that are glued", koerper_mit(daneben) + "*CONTACT, NAME=K, FIXED\nS, LAST\n", statik + lager, 1},
      {"tetrahedra on the nodes of a brick", koerper_mit(spitze), statik + lager, 1},
      {"one that touches it at two nodes",
       koerper_mit("*NODE\n101, 3, 0, 0\n102, 3, 1, 0\n" + tetraeder + "100, 3, 6, 101, 102\n"), statik + lager, 0},
      {"a strut between corners", koerper_mit(stab + "300, 3, 25\n"), statik + lager, 1},
      {"a strut that ends in the open", koerper_mit("*NODE\n101, 3, 0, 0\n" + stab + "300, 3, 101\n"), statik + lager, 0},
      {"two that are glued at an edge",
       koerper_mit(daneben) + "*NSET, NSET=KANTE\n201, 205\n*CONTACT, NAME=K, FIXED\nKANTE, LAST\n", statik + lager, 0},
      {"one that nothing holds", koerper_mit(""), statik + "*BOUNDARY\n1, 1, 3\n", 0},
  };
  for (const auto& f : faelle) {
    const std::filesystem::path deck = std::filesystem::path(testing::TempDir()) / "loeserwahl.inp";
    // The unnamed stream closes the file at the end of this statement, so the deck is complete
    // before the run reads it.
    std::ofstream(deck) << f.modell << "*STEP\n" << f.schritt << "*NODE FILE\nU\n*END STEP\n";
    // Model and parameters outlive a run. They are reset for each case, and the parameter and file
    // name of this one are set only afterwards.
    parameter_initialisieren();
    daten_initialisieren();
    parameter_schreiben(P_STAPELLAUF, 2);
    record_setzen(korvex_geometriedatei(), deck.string());
    standard_berechnung();
    // The count has no argument and tells of the last run, so it must be read before the next case
    // begins.
    EXPECT_EQ(loesungen_je_faktor(), f.loesungen) << f.was;
  }
}

}  // namespace
}  // namespace korvex
