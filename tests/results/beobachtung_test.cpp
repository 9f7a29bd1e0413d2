/*
 * Builds one fluid element by hand, makes one side of it a wall and compares the pressure force in
 * the last line of the written file with a value worked out by hand.
 */
#include "results/beobachtung.h"

#include "model/randbedingung.h"
#include "model/topologie.h"
#include "results/ausgabe.h"

using namespace korvex;

// A channel of 2 x 1 with a pressure of 3 (times 4): the wall is pushed outwards, in space and in the plane.
TEST(Wanddruckkraft, FlaecheUndKante) {
  // The pressure counts as 3 * 4 = 12. On the face of 2 x 1 that gives 24; on the edge of length 2
  // and thickness 0.5 it gives 12, towards negative y.
  struct {
    int typ, seite;
    std::vector<int> knoten;
    std::vector<double> kraft;
  } faelle[] = {{E_HEXAEDER8, 2, {1, 2, 3, 4, 5, 6, 7, 8}, {0, 0, 24}},  // at z = 1
                {E_VIERECK4, 1, {1, 2, 3, 4}, {0, -2 * 0.5 * 12, 0}}};   // at y = 0, with a thickness of 0.5
  for (const auto& f : faelle) {
    const Ausgabe a;
    record_setzen(korvex_ergebnisdatei(), a.datei);
    for (const double z : {0., 1.}) knoten(0, 0, z), knoten(2, 0, z), knoten(2, 1, z), knoten(0, 1, z);
    const int p = section(PROPERTY_SCHALE, material({}), {0.5f}, PHYSIK_FLUID);
    element(f.typ, p, f.knoten);
    knotenwerte_anlegen(4);
    a.fertigstellen();
    for (int k = 1; k <= 8; ++k) {
      knotenphysik_schreiben(k, FLUIDKNOTEN);
      knotenberechnungsgroessen(k)[3] = 3;
    }
    gleitparameter_schreiben(316, 2);
    gleitparameter_schreiben(318, 1);
    parameter_schreiben(P_WANDDRUCKKRAFT, 1);
    // The same side is entered twice, once marked and once not. Only the marked entry may count,
    // or the force would double.
    for (const int markiert : {1, 0}) {
      const int wand[] = {5, R_WAND, 1, f.seite, markiert, 0};
      randbedingungen_schreiben(wand);
    }
    stroemung_wanddruckkraft_initialisieren();
    stroemung_wanddruckkraft_schreiben();
    const std::string datei = dateiinhalt(a.ordner / "OBSERVATION_WALL_PRESSURE_FORCE.dat");
    EXPECT_TRUE(datei.ends_with(formatiert(", %12.4e, %12.4e, %12.4e\n", f.kraft[0], f.kraft[1], f.kraft[2]))) << datei;
    record_setzen(korvex_ergebnisdatei(), "");
  }
}
