// A keyword deck while it is written, line by line.
//
//   keyword(d, "*NSET");                                           *NSET, NSET=TOP
//   parameter(d, "NSET", deckname(d, DECK_KNOTENSET, 1));
//   datenzeile(d, Nummer{17}, "P3", 0.5f);                                17, P3, 0.5
//
// A line goes to the file when the next one begins, so that fields can be added to it until then.
#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "formats/abaqus_namen.h"
#include "model/speicher.h"
#include "platform/datei.h"

namespace korvex {

struct Deckausgabe {
  Ausgabedatei datei;
  std::string zeile;
  int felder = 0;                                      // of the line
  std::vector<std::string> namen[DECK_AMPLITUDE + 1];  // by Decknamen and index
};

bool deckausgabe_beginnen(Deckausgabe& d, const std::string& pfad);
bool deckausgabe_beenden(Deckausgabe& d);  // true = the file is complete and in its place
void trennlinien(Deckausgabe& d);          // two lines of stars

// What the deck holds: the marked records, but no element that is switched off.
bool im_deck(Speicherart art, int i);
std::vector<int> im_deck(Speicherart art);
std::vector<int> bedingungen_im_deck(std::initializer_list<int> typen);

// The same records; before the first one stand two lines of stars.
std::vector<int> abschnitt_beginnen(Deckausgabe& d, std::vector<int> saetze);

// The name by which the deck calls a record. No two of a kind share one, and no set is called like a node or element.
// Record 0, the one that is missing, is called "(FEHLT)": so the reader reports it.
const std::string& deckname(const Deckausgabe& d, Decknamen art, int i);

// What a field can be, and how it looks:
//
//   17                  17
//   0.5f                0.5, with as many digits as it takes to read the same number back
//   "TOP"               TOP; characters that would end a field or a line become "_"
//   Nummer{17}          "      17"
//   Koordinate{1.5f}    "     1.50000", "5.00000e-001"
struct Nummer {
  int wert, breite = 8;
};
struct Koordinate {
  float wert;
};
void text_anfuegen(std::string& zeile, int wert);
void text_anfuegen(std::string& zeile, float wert);
void text_anfuegen(std::string& zeile, std::string_view wert);
void text_anfuegen(std::string& zeile, Nummer wert);
void text_anfuegen(std::string& zeile, Koordinate wert);

template <class T>
void feld(Deckausgabe& d, const T& wert) {
  d.zeile += d.felder++ ? ", " : " ";
  text_anfuegen(d.zeile, wert);
}

void zeile_beginnen(Deckausgabe& d);
void keyword(Deckausgabe& d, std::string_view name);
template <class T>
void parameter(Deckausgabe& d, std::string_view name, const T& wert) {
  feld(d, name);
  d.zeile += '=';
  text_anfuegen(d.zeile, wert);
}
template <class... T>
void datenzeile(Deckausgabe& d, const T&... felder) {
  zeile_beginnen(d);
  (feld(d, felder), ...);
}
void zahlenzeile(Deckausgabe& d, std::span<const float> werte);

// Adds a field to a data line that goes on in a new one after so many.
template <class T>
void listenfeld(Deckausgabe& d, int je_zeile, const T& wert) {
  if (d.felder == je_zeile) zeile_beginnen(d);
  feld(d, wert);
}

// Targets of conditions: the number of a node or element, or the name of a set.
void knotenziel(Deckausgabe& d, int ziel);
void elementziel(Deckausgabe& d, int ziel);

// Float words of a record.
inline std::span<const float> gleitwoerter(const int* woerter, int anzahl) {
  return {reinterpret_cast<const float*>(woerter), static_cast<std::size_t>(anzahl)};
}

// {3, 5} in a mask of the degrees of freedom 3, 4 and 5: the runs of bits up to the highest degree.
struct Gradbereich {
  int erster, letzter;
};
std::vector<Gradbereich> gradbereiche(int maske, int hoechster);

}  // namespace korvex
