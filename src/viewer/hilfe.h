// The pages behind the help button. They lie in the folder onlinehilfe beside the program, those of each language in a folder
// of their own; the build target onlinehilfe writes them from the dialogs themselves (src/handbuch).
//
//   hilfeseite(15100) == "knoten/KnotenInfoNummer";   // .hilfe of the dialog, or of its use
//   hilfeseite(0) == startseite;                      // the whole manual
//
// A dialog without a page of its own names its chapter of the manual: "onlinehilfeKORVEX#ElementeInfoQualitaet".
#pragma once

#include "viewer/dialog.h"

namespace korvex {

constexpr Text startseite = "onlinehilfeKORVEX";
constexpr Text sprachordner[] = {"deutsch", "englisch"};  // by language
Text hilfeseite(int schluessel);

Text hilfekapitel(const Dialog& d, const Dialogmodus& m);  // by which texte/hilfe.inc knows it; empty: none

}  // namespace korvex
