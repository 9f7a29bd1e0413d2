// What the files of other programs can't hold: silent as long as it changes nothing, and named with its consequence else.
#include "formats/ungeschriebenes.h"

#include <gtest/gtest.h>

#include "formats/ansys.h"
#include "formats/deck.h"
#include "formats/lesemeldungen.h"
#include "formats/modellimport.h"
#include "formats/nastran.h"
#include "model/element.h"

using namespace korvex;

namespace {

// A cube with a truss and a beam behind it, and places for what each case changes.
std::string deck_bauen(const std::string& material, const std::string& solid, const std::string& stab,
                       const std::string& weiteres) {
  // The arguments go in at different places of the deck: material as whole blocks below *MATERIAL,
  // solid and stab at the end of a section's keyword line, which is why they start with a comma as
  // in ", COMPRESSION", and weiteres at the very end, with line breaks of its own.
  return "*AMPLITUDE, NAME=HALB\n0., 0., 1., 0.5\n*AMPLITUDE, NAME=FALL\n0., 0., 1., 1., 2., 0.\n*MATERIAL, NAME=ST\n" +
         material +
         "\n*NODE\n1, 0., 0., 0.\n2, 1., 0., 0.\n3, 1., 1., 0.\n4, 0., 1., 0.\n5, 0., 0., 1.\n6, 1., 0., 1.\n7, 1., 1., 1.\n"
         "8, 0., 1., 1.\n9, 0., 0., 5.\n10, 0., 5., 5.\n*ELEMENT, TYPE=C3D8R, ELSET=BLOCK\n1, 1, 2, 3, 4, 5, 6, 7, 8\n"
         "*ELEMENT, TYPE=T3D2, ELSET=STAB\n2, 5, 9\n*ELEMENT, TYPE=B31, ELSET=BALKEN\n3, 9, 10\n"
         "*SOLID SECTION, ELSET=BLOCK, MATERIAL=ST" +
         solid + "\n*SOLID SECTION, ELSET=STAB, MATERIAL=ST" + stab +
         "\n2.\n"
         "*BEAM SECTION, ELSET=BALKEN, MATERIAL=ST, SECTION=CIRC\n1.\n1., 0., 0.\n" +
         weiteres;
}

// Ends with a line break, so that a case can append its next keyword directly.
const std::string elastisch = "*ELASTIC\n210000., 0.3\n";

}  // namespace

TEST(Ungeschriebenes, WasDasErgebnisAendertWirdGenannt) {
  // Lacks the last two shear moduli, which each case adds. 2.1e5 / (2 * 1.3) = 80769 is the shear
  // modulus of an isotropic material, so with 80769 in both places nothing is lost; with 70000 in
  // one of them the material is named.
  const std::string konstanten = "*ELASTIC, TYPE=ENGINEERING CONSTANTS\n2.1e5, 2.1e5, 2.1e5, 0.3, 0.3, 0.3, 80769., ";
  // The boundary holds at zero, and half of zero is still zero, so HALB is expected to stay silent
  // here. The load that follows decides the case: FALL has the value 1 at time 1, HALB only 0.5.
  const std::string last = "*BOUNDARY, AMPLITUDE=HALB\n1, 1, 3\n*CLOAD, AMPLITUDE=";
  const struct {
    const char* zeile;  // of the list; empty: there is none
    // Has a default, so that cases without further blocks can leave it out.
    std::string material, solid, stab, weiteres = {};
  } faelle[] = {
      {"", elastisch, "", ""},
      {"", konstanten + "80769.\n80769.", "", ""},
      {"Materialgesetz ST (mit anderer Steifigkeit)", konstanten + "80769.\n70000.", "", ""},
      {"Materialgesetz ST (mit anderer Steifigkeit)", "*HYPERELASTIC, NEO HOOKE\n1.5, 0.1", "", ""},
      {"", elastisch, "", "", "*MATERIAL, NAME=UNBENUTZT\n*HYPERELASTIC, NEO HOOKE\n1.5, 0.1\n"},
      {"Fliesskurve ST (mit anderer Steifigkeit)", elastisch + "*PLASTIC\n235., 0.\n300., 0.1", "", ""},
      {"", "*ELASTIC\n210000., 0.3, 20.\n210000., 0.3, 500.", "", ""},
      {"Elastizitaetstabelle ST (mit anderer Steifigkeit)", "*ELASTIC\n210000., 0.3, 20.\n150000., 0.3, 500.", "", ""},
      {"Temperaturtabelle ST", elastisch + "*DENSITY\n7.8e-9, 0.\n7.7e-9, 500.", "", ""},
      {"Temperaturtabelle ST", elastisch + "*EXPANSION\n1.2e-5, 0.\n1.3e-5, 500.", "", ""},
      {"", elastisch + "*EXPANSION, TYPE=ORTHO\n1.2e-5, 1.2e-5, 1.2e-5", "", ""},
      {"Achsenausdehnung ST", elastisch + "*EXPANSION, TYPE=ORTHO\n1.2e-5, 1.2e-5, 2e-5", "", ""},
      {"Solidschale BLOCK (mit anderer Steifigkeit)", elastisch, ", INTERNAL SHELL", ""},
      {"Druckstab STAB (mit anderer Steifigkeit)", elastisch, "", ", COMPRESSION"},
      {"Stroemung BLOCK", elastisch, "", "", "*SECTION PHYSICS, TYPE=FLUID\nBLOCK\n"},
      {"Waermeleitung BLOCK", elastisch, "", "", "*SECTION PHYSICS, TYPE=STRUCTURE AND TEMPERATURE\nBLOCK\n"},
      {"Punktmasse (ohne diese Masse)", elastisch, "", "", "*ELEMENT, TYPE=MASS, ELSET=M\n4, 10\n*MASS, ELSET=M\n0.01\n"},
      {"Kopplung DREHT (ohne dieses Element)", elastisch, "", "",
       "*COUPLING, CONSTRAINT NAME=DREHT, REF NODE=10, SURFACE=OBEN\n*ROTATION\n3\n*SURFACE, NAME=OBEN, TYPE=NODE\n5\n6\n7\n"},
      {"", elastisch, "", "", last + "FALL\n9, 3, 1.\n"},
      {"Funktionsverlauf HALB", elastisch, "", "", last + "HALB\n9, 3, 1.\n"},
      {"Funktionsverlauf HALB", elastisch, "", "", "*BOUNDARY, AMPLITUDE=HALB\n1, 1, 1, 0.5\n"},
      {"", elastisch, "", "", "*STATIC\n"},
      {"dynamische Berechnung", elastisch, "", "", "*DYNAMIC\n"},
      {"Eigenwertberechnung", elastisch, "", "", "*FREQUENCY\n"},
      {"grosse Verschiebungen", elastisch, "", "", "*PARAMETER, NONLINEAR STRAIN\n*STATIC\n"},
      {"Schwerkraft (ohne diese Last)", elastisch, "", "", "*DLOAD\n1, GRAV, 9810., 0., 0., -1.\n"},
  };
  const Testdeck deck(IMPORT);
  for (const auto& f : faelle) {
    deck.schreiben("teil.inp", deck_bauen(f.material, f.solid, f.stab, f.weiteres));
    // Both writers start from the same deck, read anew for each, and are held to the same list.
    for (const bool nastran : {true, false}) {
      SCOPED_TRACE(f.material + f.solid + f.stab + f.weiteres + (nastran ? "bulk data" : "archive"));
      parameter_initialisieren();
      parameter_schreiben(P_PREPOST, 1);
      daten_initialisieren();
      ASSERT_EQ(modell_importieren(deck.pfad("teil.inp")), FORMAT_ABAQUS);
      // Takes away what the import itself reported. Otherwise it would stand before the messages
      // of the writer, and the first one is compared below.
      lesemeldungen_abholen();
      const std::string neu = deck.pfad(nastran ? "neu.dat" : "neu.cdb");
      ASSERT_TRUE(nastran ? nastrandaten_schreiben(neu) : ansysdaten_schreiben(neu, 1));
      const auto meldungen = lesemeldungen_abholen().erste;
      const std::string zeile = f.zeile;
      // A case expects one entry at most, and its element, load or table occurs once in the deck,
      // hence "1 mal". A case with an empty line demands that there is no message at all.
      EXPECT_EQ(meldungen.empty() ? "" : meldungen[0], zeile.empty() ? "" : "Nicht geschrieben:\n" + zeile + ": 1 mal");
      daten_initialisieren();
      modell_importieren(neu);
      EXPECT_TRUE(lesemeldungen_abholen().erste.empty());  // what is left is complete
      // Cube, truss and beam. The point mass, element 4 of its case, must not come back as an
      // element.
      EXPECT_EQ(element_anzahl(), 3);
    }
  }
}

// Both formats give back the brick that bends.
TEST(Ungeschriebenes, EinSteiferQuaderWirdWeicher) {
  const Testdeck deck(IMPORT);
  std::string text = deck_bauen(elastisch, "", "", "");
  // The only difference from the first case above, which is written in silence, so the message can
  // come from the element type alone. The 5 is the length of "C3D8R".
  text.replace(text.find("C3D8R"), 5, "C3D8");
  deck.schreiben("teil.inp", text);
  parameter_initialisieren();
  parameter_schreiben(P_PREPOST, 1);
  daten_initialisieren();
  modell_importieren(deck.pfad("teil.inp"));
  lesemeldungen_abholen();
  // Compared as a whole list: a second message would fail as well.
  const std::vector<std::string> erwartet = {"Nicht geschrieben:\nC3D8 (mit anderer Steifigkeit): 1 mal"};
  ASSERT_TRUE(ansysdaten_schreiben(deck.pfad("neu.cdb"), 1));
  // Fetched after each writer, so that the second list holds only what the second writer reports.
  EXPECT_EQ(lesemeldungen_abholen().erste, erwartet);
  ASSERT_TRUE(nastrandaten_schreiben(deck.pfad("neu.dat")));
  EXPECT_EQ(lesemeldungen_abholen().erste, erwartet);
}
