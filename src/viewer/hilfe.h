// The pages behind the help button. They lie in the folder onlinehilfe beside the program; the build target onlinehilfe
// writes them from the dialogs themselves (src/handbuch).
//
//   hilfeseite(15100) == "knoten/KnotenInfoNummer";   // .hilfe of the dialog, or of its use
//   hilfeseite(0) == startseite;                      // the whole manual
//
// A dialog without a page of its own names its chapter of the manual: "onlinehilfeKORVEX#ElementeInfoQualitaet".
#pragma once

#include "viewer/dialog.h"

namespace korvex {

constexpr Text startseite = "onlinehilfeKORVEX";
Text hilfeseite(int schluessel);

Text hilfekapitel(const Dialog& d, const Dialogmodus& m);  // by which texte/hilfe.inc knows it; empty: none

}  // namespace korvex
