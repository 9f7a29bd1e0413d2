// A model file of another program on its way through the interface: import, the deck that is written of it, and the run.
//
//   Importlauf lauf;
//   ASSERT_EQ(lauf.importieren_und_rechnen("balken.bdf", text), 0) << lauf.protokoll;
//   lauf.verschiebung(11, 1);                                     // y of node 11
//   lauf.exportieren_und_rechnen("neu.cdb");                      // the same model once more, as that file has it
#pragma once

#include "formats/abaqus_schreiben.h"
#include "formats/ansys.h"
#include "formats/lesemeldungen.h"
#include "formats/modellimport.h"
#include "formats/nastran.h"
#include "laeufe/lauf.h"
#include "model/einstellungen.h"
#include "model/speicher.h"
#include "model/topologie.h"

struct Importlauf : Lauf {
  std::string meldung;                          // of the import
  std::string schritt = "*NODE FILE\nU, RF\n";  // what the step of the written deck gets besides

  int importieren_und_rechnen(const std::string& name, const std::string& text) {
    std::ofstream(ordner / name, std::ios::binary) << text;
    return datei_rechnen(name);
  }
  int exportieren_und_rechnen(const std::string& name) {
    const std::string pfad = (ordner / name).string();
    const int geschrieben = name.ends_with("cdb") ? korvex::ansysdaten_schreiben(pfad, 1) : korvex::nastrandaten_schreiben(pfad);
    return geschrieben ? datei_rechnen(name) : -1;
  }
  double verschiebung(int knoten, std::size_t richtung) const { return werte(korvex::EB_VERSCHIEBUNG).at(knoten).at(richtung); }

 private:
  int datei_rechnen(const std::string& name) {
    korvex::parameter_initialisieren();
    korvex::parameter_schreiben(korvex::P_PREPOST, 1);
    korvex::daten_initialisieren();
    korvex::lesemeldungen_abholen();  // of others
    korvex::modell_importieren((ordner / name).string());
    const korvex::Lesemeldungen m = korvex::lesemeldungen_abholen();
    meldung = m.erste.empty() ? "" : m.erste.front();
    const std::string deck = (ordner / "geschrieben.inp").string(), ende = "*END STEP";
    korvex::ausgabegroessen_markieren(1);
    korvex::ausgabedatei_schreiben(deck);
    korvex::ausgabegroessen_markieren(0);
    const std::string text = dateiinhalt(deck);
    return rechnen(text.substr(0, text.rfind(ende)) + schritt + ende + "\n");
  }
};
