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

// What the window repeats of the run log: whole messages, without the blank in front of each line. Those of the deck reader have
// their English in texte/leser.inc, the others stand line by line in weitere.inc, with %i for numbers and names:
//   "(5 ist der erste von 16)" ─► "(5 is the first of 16)"
std::string logmeldung_uebersetzen(Text deutsch);

// Offered, and not called yet.
Text lebens_sprache(Text deutsch);

}  // namespace korvex
