// The own model file (.kvx): parameter block, a text and eleven stores, as they stand in memory.
//
//   if (!korvexdaten_schreiben("teil.kvx")) melden();   // the old file is still whole
//   if (!korvexdaten_einlesen("teil.kvx")) melden();    // the old model is still there
//
// byte 0     1000 parameter slots            (4000 bytes)
// byte 4000  korvex_sicherungsdatei()        (256 bytes)
// byte 4256  22 arrays, index and data of each store in turn, each as its word 0 = n and n further words
//
// All numbers are little-endian words of 32 bits. An empty model takes 4344 bytes.
#pragma once

#include <string>

namespace korvex {

constexpr int modelldateiversion = 6;
constexpr int aelteste_modelldateiversion = 4;

// 1 = written, 0 = not written: also a damaged model isn't, which nobody could read (modellfehler_bestimmen tells the reason).
// Marks go into the file as 0 and stay in memory.
int korvexdaten_schreiben(const std::string& pfad);

// Replaces the model; 1 = read. 0 = the file is missing or damaged and nothing has changed.
// While the interface runs, the state of the run (errors, processes, open dialog) stays its own; a child process takes it
// from the file. A file may end between two arrays; the stores behind are then empty.
int korvexdaten_einlesen(const std::string& pfad);

void daten_auf_null_setzen();  // an empty model; window, language and mode of the program stay
void alle_markieren_loeschen();
void dateinamen_auf_null_setzen();

void aktuelle_version_speichern();
int veraltete_korvexdateiversion(const std::string& pfad);  // 1 = written by a version that can't be read any more
int aktuelle_bof_version();

}  // namespace korvex
