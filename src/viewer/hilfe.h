// The pages behind the help button. They lie in the folder onlinehilfe beside the program; the build target onlinehilfe
// writes them from the dialogs themselves (src/handbuch).
//
//   hilfeseite(15104) == "knoten/KnotenInfoNummer";
//   hilfeseite(0) == startseite;   // also for dialogs without a page of their own: the whole manual
#pragma once

#include <span>

#include "viewer/sprache.h"

namespace korvex {

struct Hilfeseite {
  int von, bis;  // the first and last key of its dialogs
  Text datei;
};
std::span<const Hilfeseite> hilfeseiten();

constexpr Text startseite = "onlinehilfeKORVEX";
Text hilfeseite(int schluessel);

}  // namespace korvex
