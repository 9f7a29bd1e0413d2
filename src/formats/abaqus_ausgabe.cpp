/*
 * Builds a deck line by line in the buffer of Deckausgabe and passes finished lines to the file.
 * deckausgabe_beginnen comes first, since it settles the names that deckname and the target
 * functions look up later. keyword and the data line functions start a line through
 * zeile_beginnen, which first sends off the previous one; deckausgabe_beenden does so for the
 * last. The im_deck functions choose the records to be written by their marks.
 */
#include "formats/abaqus_ausgabe.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <unordered_set>

#include "model/element.h"
#include "model/knoten.h"
#include "model/koordinatensystem.h"
#include "model/material.h"
#include "model/property.h"
#include "model/randbedingung.h"
#include "model/sets.h"
#include "model/text.h"

namespace korvex {

namespace {

// Where the records of a kind lie and how to ask for their names, so that namen_bestimmen can
// serve all kinds.
struct Namensart {
  Speicherart speicher;
  std::string_view (*name)(int i);
  bool ist_ziel;  // a target of digits only would be read as the number of a node or element
};

// In the order of Decknamen.
constexpr Namensart namensarten[] = {
    {KNOTENSETS, knotensetname, true},
    {ELEMENTSETS, elementsetname, true},
    {MATERIALIEN, materialname, false},
    {PROPERTIES, propertyname, false},
    {KOORDINATENSYSTEME, koordinatensystemname, false},
    {RANDBEDINGUNGEN, amplitudenname, false},
};

// True for an empty text too; lesbarer_name tests for that case itself.
bool nur_ziffern(std::string_view text) { return text.find_first_not_of("0123456789") == std::string_view::npos; }

// What the reader would find again: no blanks around it, and something that begins no keyword line.
std::string lesbarer_name(const Namensart& art, std::string_view name) {
  // "*A" becomes "_A" and an empty name "_". A set "12" becomes "_12", while a material "12" keeps
  // its name.
  std::string lesbar;
  text_anfuegen(lesbar, gekuerzt(name));
  if (lesbar.starts_with('*')) lesbar.front() = '_';
  return lesbar.empty() || (art.ist_ziel && nur_ziffern(lesbar)) ? "_" + lesbar : lesbar;
}

std::vector<std::string> namen_bestimmen(const Namensart& art) {
  const int anzahl = satz_anzahl(speicher[art.speicher]);
  // Has its full size from the start because vergeben holds views into these strings; growing the
  // vector could leave them dangling. For the same reason a name is inserted only once it is
  // final.
  std::vector<std::string> namen(static_cast<std::size_t>(anzahl) + 1);
  std::unordered_set<std::string_view> vergeben = {namen[0] = "(FEHLT)"};
  for (int i = 1; i <= anzahl; ++i) {
    // Boundary conditions of other types keep an empty name, so that the index stays that of the
    // record.
    if (art.speicher == RANDBEDINGUNGEN && randbedingungstyp_lesen(i) != R_AMPLITUDE) continue;
    const std::string name = lesbarer_name(art, art.name(i));
    std::string& eigener = namen[i] = name;
    // Each try starts from the plain name, so suffixes do not pile up: three records TOP become
    // TOP, TOP(1) and TOP(2).
    for (int k = 1; vergeben.contains(eigener); ++k) eigener = name + "(" + std::to_string(k) + ")";
    vergeben.insert(eigener);
  }
  return namen;
}

// A text wider than the field is written whole, never cut.
void rechtsbuendig_anfuegen(std::string& zeile, const char* text, int laenge, int breite) {
  if (laenge < breite) zeile.append(static_cast<std::size_t>(breite - laenge), ' ');
  zeile.append(text, static_cast<std::size_t>(laenge));
}

}  // namespace

bool deckausgabe_beginnen(Deckausgabe& d, const std::string& pfad) {
  // Decknamen counts from 1, the table from 0. Records added after this have no name here.
  for (std::size_t art = DECK_KNOTENSET; art <= DECK_AMPLITUDE; ++art) d.namen[art] = namen_bestimmen(namensarten[art - 1]);
  return datei_oeffnen(d.datei, pfad);
}

bool deckausgabe_beenden(Deckausgabe& d) {
  // The last line is still in the buffer and would be missing from the file.
  zeile_beginnen(d);
  return datei_schliessen(d.datei);
}

void trennlinien(Deckausgabe& d) {
  // The stars go straight to the file, so the waiting line has to go before them.
  zeile_beginnen(d);
  const std::string linie = std::string(61, '*') + "\n";
  datei_schreiben(d.datei, linie + linie);
}

bool im_deck(Speicherart art, int i) {
  // The index is tested first, so 0 and negative ones are never looked up. Marking with 0 only
  // reads the marks.
  return i > 0 && satz_markieren(speicher[art], i, 0) & GEWAEHLT && (art != ELEMENTE || elementtyp_lesen(i) > 0);
}

std::vector<int> im_deck(Speicherart art) {
  std::vector<int> saetze;
  for (int i = 1; i <= satz_anzahl(speicher[art]); ++i)
    if (im_deck(art, i)) saetze.push_back(i);
  return saetze;
}

std::vector<int> bedingungen_im_deck(std::initializer_list<int> typen) {
  std::vector<int> saetze = im_deck(RANDBEDINGUNGEN);
  std::erase_if(saetze, [&](int i) { return std::ranges::find(typen, randbedingungstyp_lesen(i)) == typen.end(); });
  return saetze;
}

std::vector<int> abschnitt_beginnen(Deckausgabe& d, std::vector<int> saetze) {
  if (!saetze.empty()) trennlinien(d);
  return saetze;
}

// The index is not checked: it must lie between 0 and the number of records at
// deckausgabe_beginnen.
const std::string& deckname(const Deckausgabe& d, Decknamen art, int i) { return d.namen[art][i]; }

void text_anfuegen(std::string& zeile, int wert) { text_anfuegen(zeile, Nummer{wert, 0}); }

void text_anfuegen(std::string& zeile, float wert) {
  char text[64];
  zeile.append(text, static_cast<std::size_t>(floatwert_genau_ausgeben(wert, text)));
}

void text_anfuegen(std::string& zeile, std::string_view wert) {
  // Blanks stay, but commas, tabs and line ends are replaced: "A,B C" becomes "A_B C".
  std::transform(wert.begin(), wert.end(), std::back_inserter(zeile),
                 [](char c) { return c == ',' || (c != ' ' && ist_leerzeichen(c)) ? '_' : c; });
}

void text_anfuegen(std::string& zeile, Nummer wert) {
  char text[12];
  // to_chars sets no terminating zero, so the length comes from the end pointer.
  const char* ende = std::to_chars(text, text + sizeof text, wert.wert).ptr;
  rechtsbuendig_anfuegen(zeile, text, static_cast<int>(ende - text), wert.breite);
}

// From 1 to 100000 with five decimals, beyond with an exponent. What an exponent would round to one of the limits has a
// fixed point too, so that a deck that is read and written again stays the same. Where that loses digits, all are written: a
// computation must not depend on whether its deck was written in between.
void text_anfuegen(std::string& zeile, Koordinate koordinate) {
  const double x = koordinate.wert, betrag = std::abs(x);
  char text[64];
  int laenge;
  // Zero needs its own case, or it would fall to the exponent form. 0.9999995 is the lower limit
  // because 9.999995e-001 would round to 1.00000e+000.
  if (betrag == 0)
    laenge = festkomma_ausgeben(x, 1, text);
  else if (betrag >= 0.9999995 && betrag <= 100000.5)
    laenge = festkomma_ausgeben(x, 5, text);
  else
    laenge = exponentzahl_ausgeben(x, 5, text);
  float gelesen;
  // Reads its own text back as a check: the float next above 1 prints as 1.00000, which reads as
  // 1, so it is written with all its digits.
  if (floatwert_lesen({text, static_cast<std::size_t>(laenge)}, &gelesen) != 0 || gelesen != koordinate.wert)
    laenge = floatwert_genau_ausgeben(koordinate.wert, text);
  rechtsbuendig_anfuegen(zeile, text, laenge, 12);
}

// With an empty buffer nothing is written, so calling it twice makes no blank line.
void zeile_beginnen(Deckausgabe& d) {
  if (!d.zeile.empty()) {
    d.zeile += '\n';
    datei_schreiben(d.datei, d.zeile);
  }
  d.zeile.clear();
  d.felder = 0;
}

void keyword(Deckausgabe& d, std::string_view name) {
  zeile_beginnen(d);
  d.zeile = name;
  // The keyword counts as a field, so the next one is set off by a comma; the first field of a
  // data line gets a blank instead.
  d.felder = 1;
}

void zahlenzeile(Deckausgabe& d, std::span<const float> werte) {
  // An empty span leaves the buffer empty and therefore no line in the file.
  zeile_beginnen(d);
  for (const float wert : werte) feld(d, wert);
}

// Positive is an internal node index, negative a set. 0 ends up as "(FEHLT)".
void knotenziel(Deckausgabe& d, int ziel) {
  if (ziel > 0)
    feld(d, Nummer{knotennummer_lesen(ziel)});
  else
    feld(d, deckname(d, DECK_KNOTENSET, -ziel));
}

void elementziel(Deckausgabe& d, int ziel) {
  if (ziel > 0)
    feld(d, Nummer{elementnummer_lesen(ziel)});
  else
    feld(d, deckname(d, DECK_ELEMENTSET, -ziel));
}

// The mask 11 with highest degree 6 has the bits of degrees 1, 2 and 4: degree 2 extends the run
// of 1, the gap at 3 starts a new one, and the result is {1, 2}, {4, 4}. Bits above the highest
// degree are ignored.
std::vector<Gradbereich> gradbereiche(int maske, int hoechster) {
  std::vector<Gradbereich> bereiche;
  for (int grad = 1; grad <= hoechster; ++grad) {
    if (!(maske & 1 << (grad - 1))) continue;
    if (bereiche.empty() || bereiche.back().letzter != grad - 1) bereiche.push_back({grad, grad});
    bereiche.back().letzter = grad;
  }
  return bereiche;
}

}  // namespace korvex
