// Conditions: everything that is applied to nodes, elements or sets, and the curves that go with it.
//
//   int last[] = {5, R_PUNKTLAST, -set, 3, amplitude, float2integer(100)};   // counted array: type, target, ...
//   int r = randbedingungen_schreiben(last);
//   randbedingungen_lesen(r)[RW_WERT];               // may be changed in place
//   randbedingungsart(R_PUNKTLAST).stelle == STELLENNUMMER;
//
// A new type needs its row in `randbedingungsarten`: the test build refuses it without. What it names beyond its target and
// its curve goes into the table of model/verweise.cpp, or the first deletion leaves it pointing at the wrong records.
#pragma once

#include <algorithm>
#include <array>

#include "model/speicher.h"

namespace korvex {

enum Randbedingungstyp {
  R_VERSCHIEBUNG = 1,
  R_ZYLINDERLAGERUNG = 6,
  R_PUNKTLAST = 51,
  R_FLAECHENLAST = 61,
  R_SCHWERKRAFT = 62,
  R_FSI_KNOTEN = 81,  // area vector and partner nodes of one coupled node
  R_FSI_DRUCKKRAFT = 82,
  R_FLUID = 101,
  R_GLEITFLAECHE_TRANSLATION = 111,
  R_GLEITFLAECHE_ROTATION = 112,
  R_WAND = 151,
  R_PROPERTYSYSTEM = 201,
  R_FSI_KNOTENSET = 211,
  R_TEMPERATUR = 401,
  R_KONTAKT = 701,  // may open, and slides without friction
  R_KONTAKT_KLEINES_GLEITEN = 702,
  R_KONTAKT_GESCHLOSSEN = 703,
  R_KONTAKT_FEST = 709,
  R_TOPOLOGIEOPTIMIERUNG = 801,
  R_RADIUSOPTIMIERUNG = 802,
  R_AMPLITUDE = 1001,  // {m, 1001, subtype, n, n values, packed name}
  R_LEBENSDAUERERGEBNIS = 1002,
  R_LEBENSDAUER = 1003,
  R_GLEICHUNG = 1101,
  R_INERTIARELIEF = 1121,
  R_KNOTENATTRIBUT = 18000,  // + 1 to 100: pairs of node and value
  R_ELEMENTATTRIBUT = 19000  // + 1 to 100: pairs of element and value
};

// Words of the counted array. Types without a target have a layout of their own, told where they are read and written.
enum Randbedingungswort {
  RW_TYP = 1,
  RW_ZIEL,       // an index, or minus the index of a set
  RW_STELLE,     // where at the target, see Stellenart
  RW_AMPLITUDE,  // the curve that scales the values, 0 = none
  RW_WERT        // the first value, a float; directions and places have three
};

// The two node sets of a contact stand at its target. A batch run has the pairs of nodes and faces where the name is here.
enum Kontaktwort {
  KONTAKT_SLAVE = RW_ZIEL,
  KONTAKT_MASTER,
  KONTAKT_OPTION,  // friction, or whether a contact with small sliding is open at first
  KONTAKT_NAME = 6,
  // in a batch run:
  KONTAKT_SEITEN = 5,  // place of the first face, behind the last pair
  KONTAKT_PAARE        // see Kontaktpaar
};
constexpr int KONTAKT_PAARWORTE = 4;

// A node of a contact, and what is known of it. Its words have three lives:
//
//                              kraft                  flaeche
//   as the deck was read       0                      place of its nearest face in the record
//   CLOSED, or natural modes   1: it keeps to a face  the coupling that sees to it, 0 = none
//   may open, while it runs    its force, a float     place of the face below it, negative: it is behind that one. 0: none so far
struct Kontaktpaar {
  int knoten, kraft, flaeche;
  int blick;  // in a contact that may open: with which of its surfaces the node touches, see contact/gegenueber.h
};

// A contact that may open anywhere has up to three records in a row, each with the sets of the one before exchanged:
//
//   {.., B, A, ..}   the nodes of B, for the places where its mesh is the finer one. Only if there are any
//   {.., A, B, ..}   the nodes of A, which is the finer one on the whole
//   {.., B, A, ..}   those at the edges of B: a coarse mesh may end between two nodes of A. None if there are no such edges, but
//                    where B has the first record
int kontaktsatz_davor(int satz);  // its neighbours, if they are of the same contact, else 0
int kontaktsatz_danach(int satz);
int erster_kontaktsatz(int satz);     // what is known of the contact as a whole is known of this one
int kontakt_des_randes(int satz);     // by the last one of several the one before, else 0
bool gibt_feinere_stellen(int satz);  // it is the first one of three

enum Bedingungsziel {
  OHNE_ZIEL,
  ZIEL_KNOTEN,     // a node or a node set
  ZIEL_ELEMENT,    // an element or an element set
  ZIEL_KNOTENSET,  // only ever a set
  ZIEL_KNOTENSETS  // two node sets, here and in the next word, both by their index
};

// A newer condition takes the place of an older one where both mean the same target and place.
enum Stellenart {
  GANZES_ZIEL,   // there is but one place
  STELLENMASKE,  // bit 0 is the first degree of freedom
  STELLENNUMMER  // one degree of freedom, or one side
};

// Bits of the display word (Randbedingungen_lesen): what the 3D view has symbols for. Conditions of one bit are one kind to
// the user, as both kinds of supports are.
enum Bedingungsanzeige {
  ZEIGE_SYMBOLE = 0x1,  // any at all
  ZEIGE_LAGER = 0x2,
  ZEIGE_PUNKTLASTEN = 0x4,
  ZEIGE_FLAECHENLASTEN = 0x8,
  ZEIGE_STROEMUNG = 0x10,
  ZEIGE_WAENDE = 0x20,
  ZEIGE_SCHWERKRAFT = 0x40,
  ZEIGE_TEMPERATUREN = 0x80,
  ZEIGE_FSI = 0x100,
  ZEIGE_GLEICHUNGEN = 0x200
};

// What is true of a type of condition. Whoever asks more of it adds a column.
struct Randbedingungsart {
  int typ;
  std::string_view name;
  int laenge;  // the least count of words
  Bedingungsziel ziel = OHNE_ZIEL;
  Stellenart stelle = GANZES_ZIEL;
  bool amplitude = false;  // RW_AMPLITUDE is one
  int anzeige = 0;
  bool last = false;  // pushes at a structure: those at one place add up. Of others a run takes the newest
};

// Ascending by type.
inline constexpr Randbedingungsart randbedingungsarten[] = {
    {R_VERSCHIEBUNG, "Lagerung", 5, ZIEL_KNOTEN, STELLENMASKE, true, ZEIGE_LAGER},
    {R_ZYLINDERLAGERUNG, "zylindrische Lagerung", 7, ZIEL_KNOTEN, GANZES_ZIEL, true, ZEIGE_LAGER},
    {R_PUNKTLAST, "Kraft oder Moment", 5, ZIEL_KNOTEN, STELLENNUMMER, true, ZEIGE_PUNKTLASTEN, true},
    {R_FLAECHENLAST, "Flaechenlast", 5, ZIEL_ELEMENT, STELLENNUMMER, true, ZEIGE_FLAECHENLASTEN, true},
    {R_SCHWERKRAFT, "Schwerkraft", 7, ZIEL_ELEMENT, GANZES_ZIEL, true, ZEIGE_SCHWERKRAFT, true},
    {R_FSI_KNOTEN, "Kopplungsknoten von Struktur und Stroemung", 5, OHNE_ZIEL, GANZES_ZIEL, false, ZEIGE_FSI},
    {R_FSI_DRUCKKRAFT, "Druckkraft der Stroemung", 5, OHNE_ZIEL, GANZES_ZIEL, false, ZEIGE_FSI},
    {R_FLUID, "Stroemungsgroesse", 5, ZIEL_KNOTEN, STELLENMASKE, true, ZEIGE_STROEMUNG},
    {R_GLEITFLAECHE_TRANSLATION, "verschobene Gleitflaeche", 7, ZIEL_KNOTEN},
    {R_GLEITFLAECHE_ROTATION, "gedrehte Gleitflaeche", 7, ZIEL_KNOTEN},
    {R_WAND, "Wand", 5, ZIEL_ELEMENT, STELLENNUMMER, false, ZEIGE_WAENDE},
    {R_PROPERTYSYSTEM, "Koordinatensystem einer Property", 4},
    {R_FSI_KNOTENSET, "Kopplungsflaeche von Struktur und Stroemung", 2, ZIEL_KNOTENSET},
    {R_TEMPERATUR, "Temperatur", 5, ZIEL_KNOTEN, GANZES_ZIEL, true, ZEIGE_TEMPERATUREN},
    {R_KONTAKT, "Kontakt", 4, ZIEL_KNOTENSETS},
    {R_KONTAKT_KLEINES_GLEITEN, "Kontakt mit kleinem Gleiten", 4, ZIEL_KNOTENSETS},
    {R_KONTAKT_GESCHLOSSEN, "geschlossener Kontakt", 4, ZIEL_KNOTENSETS},
    {R_KONTAKT_FEST, "fester Kontakt", 4, ZIEL_KNOTENSETS},
    {R_TOPOLOGIEOPTIMIERUNG, "Topologieoptimierung", 8},
    {R_RADIUSOPTIMIERUNG, "Radiusoptimierung", 3},
    {R_AMPLITUDE, "Funktionsverlauf", 4},
    {R_LEBENSDAUERERGEBNIS, "Lebensdauerdefinition", 2},
    {R_LEBENSDAUER, "Lebensdauer", 1},
    {R_GLEICHUNG, "Gleichung", 1, OHNE_ZIEL, GANZES_ZIEL, false, ZEIGE_GLEICHUNGEN},
    {R_INERTIARELIEF, "Inertia Relief", 5},
    {R_KNOTENATTRIBUT, "Knotenattribut", 1},
    {R_ELEMENTATTRIBUT, "Elementattribut", 1},
};

static_assert(std::ranges::is_sorted(randbedingungsarten, {}, &Randbedingungsart::typ));

// The row of a word RW_TYP: attributes share one, and a sign only switches a record off. Its type is 0 where there is none.
const Randbedingungsart& randbedingungsart(int typ);

// The types that have this value in a column: typen_mit<&Randbedingungsart::ziel, ZIEL_KNOTEN>
template <auto spalte, auto wert>
inline constexpr auto typen_mit = [] {
  std::array<int, static_cast<std::size_t>(std::ranges::count(randbedingungsarten, wert, spalte))> typen{};
  std::size_t n = 0;
  for (const Randbedingungsart& art : randbedingungsarten)
    if (art.*spalte == wert) typen[n++] = art.typ;
  return typen;
}();

// Word 2 of an amplitude. From AMPLITUDE_LEBENSDAUER on they belong to the fatigue evaluation.
enum Amplitudentyp { AMPLITUDE_TABELLE = 1, AMPLITUDE_FOURIER = 2, AMPLITUDE_LEBENSDAUER = 100 };

int randbedingungen_schreiben(const int* werte);
inline int* randbedingungen_lesen(int i) { return satz_lesen(speicher[RANDBEDINGUNGEN], i) + 1; }
inline int randbedingungstyp_lesen(int i) { return randbedingungen_lesen(i)[1]; }
inline std::span<Kontaktpaar> kontaktpaare(int i) {  // in a batch run
  int* satz = randbedingungen_lesen(i);
  return {reinterpret_cast<Kontaktpaar*>(satz + KONTAKT_PAARE), reinterpret_cast<Kontaktpaar*>(satz + satz[KONTAKT_SEITEN])};
}
inline int randbedingungen_anzahl() { return randbedingungszeiger[0]; }
bool kann_sich_oeffnen(int typ);  // a contact whose parts may part
bool kontakt_vorhanden();         // one of these
inline int randbedingungen_markieren(int i, int flag) { return satz_markieren(speicher[RANDBEDINGUNGEN], i, flag); }

int amplitude_schreiben(int typ, std::span<const float> werte, std::string_view name);
std::string_view amplitudenname(int i);  // i is a record of type 1001
inline void amplitudenname_lesen(int i, char* text) { record_setzen(text, amplitudenname(i)); }
bool ist_funktion(int i);                              // a curve that scales conditions: the fatigue evaluation has others
int funktionsnummer_bestimmen(std::string_view name);  // likewise among them alone

// Factor of an amplitude record at time t; 1 for record 0.
//   table (0, 0) (1, 10):  t = 0.5 -> 5,  t = 3 -> 10
float amplitudenwert_bestimmen(float t, int amplitude);

// All conditions in the order in which they replace each other at a node: as in the deck, but at time t behind those of other
// load cases.
std::vector<int> bedingungsfolge(float t);

// Offered, and not called yet.
int amplitudennummer_bestimmen(std::string_view name);  // exact name, 0 = none

}  // namespace korvex
