// The run log <deck>.aof, and the debug lines and times that go into it.
//
//   protokolldatei_initialisieren();
//   berechnung_fehler(FEHLER, "Knoten > 17 < ist nicht definiert");
//   protokolldatei_schliessen();     // timing table, counts, end line
//
// Every writer opens the file, appends and closes it, so that the interface can read along. The run itself holds it all the
// time, and its results: a second one of the same deck is refused. Where somebody deletes the log, it begins anew with the next
// line. Where he has deleted both and computes again, they belong to the new run: what the old one has to say goes to standard
// error, and it ends.
#pragma once

#include <string>
#include <string_view>

namespace korvex {

enum Meldungsart { FEHLER = 1, WARNUNG = 2, TEXT = 3 };

int protokolldatei_initialisieren();                     // 0 = log created; 1 = refused, the message is on standard output
void berechnung_fehler(int art, std::string_view text);  // counts errors and warnings
void protokoll_schreiben(std::string_view text);         // as it stands; it is an error when the file can't take it
void meldung_anhaengen(const std::string& datei, std::string_view text);  // to standard error where the file can't take it
void protokolldatei_schliessen();
void abbruch_protokollieren(std::string_view grund);  // error and end line of a run that ends at once; takes no memory itself
void infomeldung_ausgeben(std::string_view text);

// "teil.bof" holds the newest run. While that has not succeeded, the last one that has stands beside it.
std::string alte_ergebnisse(const std::string& ergebnisdatei);              // "teil.letzter_erfolg.bof"
std::string hinweis_auf_alte_ergebnisse(const std::string& ergebnisdatei);  // a line for the log; empty: there are none

// One line "  >> DEBUG >> ..." where slot 2 sends it.
void debug(std::string_view text);

// Stopwatch of the process: 1 starts, anything else stops; milliseconds between the last start and stop.
int zeit_bestimmen(int art);

// Adds the seconds of a block to one of the times in the log.
//   { Zeitmessung zeit(ZEIT_AUFBAU); ... }
struct Zeitmessung {
  int art;
  double start;
  explicit Zeitmessung(int art);
  ~Zeitmessung();
  double sekunden() const;  // so far
  Zeitmessung(const Zeitmessung&) = delete;
  Zeitmessung& operator=(const Zeitmessung&) = delete;
};

// Offered, and not called yet.
void viewer_tolvare_debugdateiname(int speichern, char* name);
int datum_bestimmen(int* felder);  // year, month, day, second, minute, hour

}  // namespace korvex
