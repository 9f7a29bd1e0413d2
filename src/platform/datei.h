// Files and folders.
//
// What is written replaces an old file only when it is complete:
//
//   Ausgabedatei datei;
//   datei_oeffnen(datei, "teil.kvx");
//   datei_schreiben(datei, woerter.data(), 4 * woerter.size());  // a failure is remembered
//   if (!datei_schliessen(datei)) melden();                      // "teil.kvx" is still the old one
//
// Until then it is ".teil.kvx.korvex1" beside the old one, a name that nobody gives by hand. Two programs that write the same
// file don't meet there: what stands in the end is the whole file of the last one.
//
// Log and results of a run are written in place, since others read along. The run holds them until it ends:
//
//   if (!datei_an_ort_oeffnen(log, "teil.aof")) ...   // log.vergeben: another run writes it
//   if (!datei_noch_da(log)) ...                      // somebody has deleted it, or another file has its name
#pragma once

#include <cstddef>
#include <string>
#include <string_view>
#include <vector>

namespace korvex {

bool datei_vorhanden(const std::string& pfad);
long long dateigroesse(const std::string& pfad);          // -1 when there is none
long long datei_aenderungszeit(const std::string& pfad);  // seconds since 1970, 0 when there is none
bool datei_loeschen(const std::string& pfad);
bool datei_einlesen(const std::string& pfad, std::string& inhalt);

// Which file the name stands for, and its last change to the nanosecond. A size of -1: there is none.
struct Dateistand {
  unsigned long long nummer = 0;
  long long groesse = -1, zeit = 0;
  bool operator==(const Dateistand&) const = default;
};
Dateistand datei_stand(const std::string& pfad);

std::string arbeitsverzeichnis();
std::string programmdatei();  // the running executable, from the system and not from argv[0]

// Position of the point that begins the extension; npos when the file name has none.
// A point in a folder's name is none: "/daten/v1.2/teil" has no extension.
std::size_t endungspunkt(std::string_view pfad);

// An existing file whose name differs from the given one only in the case of its letters, else the given name.
std::string datei_ohne_schreibweise(const std::string& pfad);

// The file that another one names: beside it, or, where there is none, the name as it stands.
std::string pfad_neben_datei(const std::string& datei, std::string_view name);

// The file behind a link, which need not exist yet; the name itself where it is no link.
std::string datei_hinter_link(const std::string& pfad);
bool gleiche_datei(const std::string& a, const std::string& b);

struct Ausgabedatei {
  std::string pfad, neu;  // final name, and the name it is written under
  int nummer = -1;
  bool fehler = false;
  bool vergeben = false;  // not opened in place, since another process writes it
  long long laenge = 0;   // bytes taken so far
  std::vector<char> puffer;

  Ausgabedatei() = default;
  Ausgabedatei(const Ausgabedatei&) = delete;
  Ausgabedatei& operator=(const Ausgabedatei&) = delete;
  ~Ausgabedatei();  // an unfinished file is discarded
};

bool datei_oeffnen(Ausgabedatei& datei, const std::string& pfad);
bool datei_an_ort_oeffnen(Ausgabedatei& datei, const std::string& pfad);  // empties the old one, and others may append
bool datei_noch_da(const Ausgabedatei& datei);                            // its name still stands for the file that was opened
bool datei_wird_geschrieben(const std::string& pfad);                     // in place, by another process
void datei_schreiben(Ausgabedatei& datei, const void* daten, std::size_t laenge);
inline void datei_schreiben(Ausgabedatei& datei, std::string_view text) { datei_schreiben(datei, text.data(), text.size()); }
bool datei_schliessen(Ausgabedatei& datei);
bool datei_sichern(const std::string& pfad);  // all that was written to it is on the disk

}  // namespace korvex
