// Questions in a small window of their own. They wait for the answer; meanwhile everything goes on but input for the window
// behind: clocks tick, it follows a new size and is drawn.
//
//   if (meldung(MELDUNG_FRAGE, "Nachricht", "Datei ueberschreiben?") == ANTWORT_OK) ...
//
//   std::string pfad;
//   if (dateiauswahl(DATEI_OEFFNEN, "Modell einlesen", {{"*.inp *.kvx Files", "*.inp;*.kvx"}}, pfad)) ...
//
// Without a screen the text goes to standard error; a message is then answered with OK, a question with Cancel.
#pragma once

#include <string>
#include <utility>
#include <vector>

namespace korvex {

enum Meldungsfenster { MELDUNG_HINWEIS = 1, MELDUNG_FRAGE = 2 };
enum Antwort { ANTWORT_OK = 1, ANTWORT_ABBRUCH = 2 };
int meldung(int art, const std::string& titel, const std::string& text);
void meldung_ohne_fenster(const std::string& titel, const std::string& text);  // the program's own could not be opened
void dialogsprache(int englisch);

enum Dateiauswahl { DATEI_SPEICHERN = 0, DATEI_OEFFNEN = 1 };
using Dateifilter = std::vector<std::pair<std::string, std::string>>;  // description, patterns joined by ";"

// Opening takes existing files only. Saving adds the first pattern's extension to a name without one and asks before
// it overwrites a file. The name in `pfad` is proposed, in its folder if it has one; what is typed takes its place.
bool dateiauswahl(int art, const std::string& titel, const Dateifilter& filter, std::string& pfad);

}  // namespace korvex
