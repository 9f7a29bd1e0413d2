// The model and its files: open, add, export, save.
//
// Whatever fails says so in one message and leaves the model, its name and the tree as they were.
#pragma once

#include <string>

#include "viewer/sprache.h"

namespace korvex {

bool modell_oeffnen(const std::string& pfad);      // any known format; the model at hand is replaced
bool modell_hinzufuegen(const std::string& pfad);  // a keyword deck comes behind the model at hand
bool modell_exportieren(const std::string& pfad);  // the extension decides: .inp .dat .cdb .kvx .stl
void modell_schliessen();                          // an empty model without a name

// "part.final.dat" is saved as "part.final.kvx"; a model without a name asks for one.
bool viewer_korvexdatei_speichern();
std::string korvexdateiname(const std::string& pfad);  // empty when the path has no name to build on

}  // namespace korvex
