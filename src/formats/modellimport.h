// Which kind of file is this, and what is to be done once it has been read?
//
//   modell_importieren("netz.inp");   // behind the model at hand; clashing numbers are moved up
//
// All paths may hold points in their folders: only the file name has an extension.
#pragma once

#include <string>

namespace korvex {

enum Datenformat {
  FORMAT_UNBEKANNT = 0,
  FORMAT_ABAQUS = 1,
  FORMAT_NASTRAN = 2,
  FORMAT_ANSYS = 3,
  FORMAT_MARC = 4,
  FORMAT_PERMAS = 5,
  FORMAT_KORVEX = 101,
};

enum Ergebnisformat {
  ERGEBNIS_UNBEKANNT = 0,
  ERGEBNIS_FIL = 1,
  ERGEBNIS_OP2 = 2,
  ERGEBNIS_RST = 3,
  ERGEBNIS_POST = 5,
  ERGEBNIS_SRD = 11,
  ERGEBNIS_ASC = 12,
  ERGEBNIS_FRD = 21,
  ERGEBNIS_BOF = 101,
  ERGEBNIS_EXP = 201,
  ERGEBNIS_LST = 202,
};

int datenformat_bestimmen(const std::string& pfad);     // by extension, else by the first line with a known keyword
int ergebnisformat_bestimmen(const std::string& pfad);  // by extension; the file is not opened

// Reads a model file of any known format and returns the format; 0 = unknown or unreadable, nothing read.
// A foreign model comes behind the one at hand, the own format replaces it.
int modell_importieren(const std::string& pfad);

// Records of each kind before a model is read, in the order of the interface's tree.
struct Datenanzahlen {
  int koordinatensysteme = 0, knoten = 0, knotensets = 0, elemente = 0, elementsets = 0, mpcs = 0, materialien = 0,
      properties = 0, randbedingungen = 0;
};
Datenanzahlen datenanzahlen_bestimmen();

// Completes what a reader has appended behind `anzahlen`: numbers that clash, uses of nodes, show words, colours.
void einlesen_daten_anpassen(int groesste_knotennummer, int groesste_elementnummer, const Datenanzahlen& anzahlen);

int dateiname_enthaelt_keinen_punkt(const std::string& pfad);  // 1 = the file name has no extension
int verzeichnis_schreibgeschuetzt(const std::string& pfad);    // 1 = no file can be created beside this one
std::string namensende(const std::string& pfad);               // what debug lines show of a long path

// "lauf.fil" -> "lauf.bof"; the partner's "lauf.exp" -> "lauf_exp.bof", while window 3 is active "lauf_exp003.bof".
std::string korvexdateiname_mit_ergebnisdatei_erzeugen(int format, const std::string& quelle);

// Offered, and not called yet.
int dateidatum_lesen(const std::string& pfad);  // last change in seconds, the low 32 bits

// The model kept beside its source as "<base>.kvx": mode 2 writes it, every other mode reads it when it is newer; 1 = read.
int korvexdatei_format_einlesen(int modus, const std::string& quelle);

// 1 = the own result file beside this one is newer and can serve instead; its name replaces `pfad`.
// `gewuenscht` asks for its content: 1 displacements, 2 node stresses, 4 element stresses. A negative format leaves the
// scaling of the stresses aside.
int korvexergebnis_format_einlesen(int format, int gewuenscht, std::string& pfad);

// The n-th load case with this result key in the open result file.
std::string lastfallname_lesen(int ergebniskey, int lastfall);

}  // namespace korvex
