// ANSYS archives as strings, imported into a fresh model as the interface does it.
//
//   const Testansys archiv;
//   archiv.importieren("N,1,0.,0.,0.\n");      // "/PREP7" comes in front
//   archiv.neu_importieren(1);                 // what the writer makes of the model at hand
#pragma once

#include "formats/ansys.h"
#include "formats/deck.h"
#include "formats/modellimport.h"

// Elements of one type, with their numbers and nodes, as an EBLOCK. Type, real constants and section have the same number.
struct Blockelement {
  int nummer;
  std::vector<int> knoten;
};
inline std::string elementblock(int typ, const std::vector<Blockelement>& elemente) {
  std::string text = "EBLOCK,19,SOLID\n(19i8)\n";
  for (const Blockelement& e : elemente) {
    std::vector<int> spalten = {1, typ, typ, typ, 0, 0, 0, 0, static_cast<int>(e.knoten.size()), 0, e.nummer};
    spalten.insert(spalten.end(), e.knoten.begin(), e.knoten.end());
    for (std::size_t i = 0; i < spalten.size(); ++i) text += korvex::formatiert(i == 19 ? "\n%8i" : "%8i", spalten[i]);
    text += "\n";
  }
  return text + "      -1\n";
}

struct Testansys : Testdeck {
  Testansys() : Testdeck(IMPORT) {}

  int importieren(const std::string& befehle) const {
    schreiben("teil.cdb", "/PREP7\n" + befehle + "\nFINISH\n");
    korvex::daten_initialisieren();
    return korvex::modell_importieren(pfad("teil.cdb"));
  }
  std::string geschrieben(int modus) const {
    EXPECT_EQ(korvex::ansysdaten_schreiben(pfad("neu.cdb"), modus), 1);
    return dateiinhalt(pfad("neu.cdb"));
  }
  int neu_importieren(int modus) const {
    geschrieben(modus);
    korvex::daten_initialisieren();
    return korvex::modell_importieren(pfad("neu.cdb"));
  }
};
