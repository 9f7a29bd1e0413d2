// ANSYS archives as strings, imported into a fresh model as the interface does it.
//
//   const Testansys archiv;
//   archiv.importieren("N,1,0.,0.,0.\n");      // "/PREP7" comes in front
//   archiv.neu_importieren(1);                 // what the writer makes of the model at hand
#pragma once

#include "formats/ansys.h"
#include "formats/deck.h"
#include "formats/modellimport.h"

struct Testansys : Testdeck {
  Testansys() : Testdeck(IMPORT) {}

  int importieren(const std::string& befehle) const {
    schreiben("teil.cdb", "/PREP7\n" + befehle + "\nFINISH\n");
    korvex::daten_initialisieren();
    return korvex::modell_importieren(pfad("teil.cdb"));
  }
  std::string geschrieben(int modus) const {
    EXPECT_EQ(korvex::ansysdaten_schreiben(pfad("neu.cdb"), modus), 1);
    std::ostringstream text;
    text << std::ifstream(pfad("neu.cdb"), std::ios::binary).rdbuf();
    return text.str();
  }
  int neu_importieren(int modus) const {
    geschrieben(modus);
    korvex::daten_initialisieren();
    return korvex::modell_importieren(pfad("neu.cdb"));
  }
};
