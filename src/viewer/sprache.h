// Visible texts. The code words them in German; in an English interface each passes through the table of its room.
//
//   viewer_sprache("Knotenwerte anzeigen") == "show node values";
//   knoten_sprache("Suchradius:") == "search radius:";
//
// A text takes the English of the longest key that it begins with, else it stays German. The tables are texte/*.inc, an
// entry a line. Messages that came later stand in texte/weitere.inc: they serve every room and match whole texts.
#pragma once

#include <string>
#include <string_view>

namespace korvex {

using Text = std::string_view;

enum Sprachwahl { DEUTSCH = 0, ENGLISCH = 1 };
int sprache();
void sprache_setzen(int wahl);
void sprache_bestimmen();  // English when the working directory has a file english.dat

// Texts of the main window, of file and result dialogs, of node, element and physics dialogs, of facet and CAD files, of
// fatigue life.
Text viewer_sprache(Text deutsch);
Text einaus_sprache(Text deutsch);
Text knoten_sprache(Text deutsch);
Text element_sprache(Text deutsch);
Text physik_sprache(Text deutsch);
Text stl_sprache(Text deutsch);

// For words among names that come from the user's files, and for what the deck reader says (texte/leser.inc): only whole
// texts match, also those of weitere.inc and of the physics dialogs.
Text meldungswort(Text deutsch);

// A line of the run log that the window repeats. In the table stands %i for each of its numbers, for a list
// like "2, 4, 6", and for what stands between > and <:
//   "(5 ist der erste von 16)" ─► "(%i ist der erste von %i)" ─► "(5 is the first of 16)"
std::string logzeile_uebersetzen(Text deutsch);

// A whole message of the run log, in as many lines as the log has, without the blank in front of each. What the deck reader says
// there has its English in texte/leser.inc.
std::string logmeldung_uebersetzen(Text deutsch);

// Offered, and not called yet.
Text lebens_sprache(Text deutsch);

}  // namespace korvex
