// The model and its files: open, add, export, save.
//
// Whatever fails says so in one message and leaves the model, its name and the tree as they were.
//
//   aenderung_merken();                             // an OK has changed the model: "kragarm.inp * - KORVEX"
//   if (verwerfen_erlaubt("KORVEX beenden?")) ...   // "die letzten Aenderungen ... sind nicht gespeichert. KORVEX beenden?"
#pragma once

#include <string>

#include "viewer/sprache.h"

namespace korvex {

bool modell_oeffnen(
    const std::string& pfad);  // any known format; the model at hand is replaced. Geometry opens its import dialog
bool modell_hinzufuegen(const std::string& pfad);  // a keyword deck or geometry comes behind the model at hand
bool modell_exportieren(const std::string& pfad);  // the extension decides: .inp .dat .bdf .nas .cdb .kvx .stl
void modell_schliessen();                          // an empty model without a name

// A deck of the whole model (auswahl 1) or of what is shown (3), see ausgabegroessen_markieren. It can be run: what the model
// does not ask for itself stands in the deck alone.
int deck_schreiben(const std::string& pfad, int auswahl);

// Work that is in no file yet. Reading, closing and saving end it, and so does the export of the whole model as .kvx or .inp.
void aenderung_merken();
bool ungesichert();
void dateien_vergessen();                               // a model begins that no file belongs to
void berechnungsdatei_merken(const std::string& deck);  // a run of the model begins with it
std::string deck_vorschlagen();  // for the next one: the same, or beside the model or its part, but none that it was read from
bool verwerfen_erlaubt(Text frage);  // asks in any case; with one more sentence in front when something would be lost

// The name under which the model will be saved, from the save dialog; empty when the user gave up. A model that began with a
// CAD file may take the name of that one.
std::string modelldatei_waehlen(Text titel);
void bauteil_merken(const std::string& pfad);  // a CAD file came into the model

// Asks, unless the file is as this program has read or written it: somebody else's work would be gone. Where the save dialog has
// asked already, only a file that has changed since then is worth another question. A partner's window never asks.
bool ueberschreiben_erlaubt(const std::string& datei, bool gefragt = false);

// "part.final.dat" is saved as "part.final.kvx"; a model without a name asks for one. Where nobody can be asked any more, a file
// that would need a question stays as it is.
bool viewer_korvexdatei_speichern(bool fragen = true);
std::string korvexdateiname(const std::string& pfad);  // empty when the path has no name to build on

}  // namespace korvex
