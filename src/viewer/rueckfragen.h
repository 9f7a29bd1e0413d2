// Questions and messages to the user, outside of a dialog. Texts are German and translated here.
//
//   const std::string pfad = datei_erfragen(DATEI_SPEICHERN, ".png", "Bilddatei schreiben");
//   if (pfad.empty()) return;   // the user gave up
#pragma once

#include <initializer_list>
#include <string>

#include "platform/dialoge.h"
#include "viewer/sprache.h"

namespace korvex {

// The extension decides what the file dialog offers.
std::string datei_erfragen(Dateiauswahl art, Text endung, Text titel, Text vorschlag = {});

// To write a file: "bild.v2" becomes "bild.v2.png" where it ends with none of the extensions. Should there be such a file, the
// dialog opens again with its name and asks as always.
//   ausgabedatei_erfragen(".png", {".png", ".tif"}, "Bilddatei schreiben")
std::string ausgabedatei_erfragen(Text auswahl, std::initializer_list<Text> endungen, Text titel, std::string vorschlag = {});

void melden(Text text, const std::string& wozu = {});  // "die Datei kann nicht gelesen werden: " and a path
bool bestaetigen(Text frage);                          // OK or Cancel

}  // namespace korvex
