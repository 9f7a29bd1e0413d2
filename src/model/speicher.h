// The model store: one growing pair of int arrays for each kind of record.
//
//   knotenzeiger  {3, 1, 11, 21}                     number of records, then the word at which each one starts
//   knotenfeld    {30, 0, 4711, x, y, z, 0, ...}     words in use, then the records back to back
//
// Records are addressed by their index from 1; 0 means none. Word 0 of a record is its mark. Each kind has its own header
// (model/knoten.h, model/element.h, ...), which tells the other words.
//
//   int* satz = satz_lesen(speicher[KNOTEN], 2);   // satz[1] == knotennummer_lesen(2)
//
// An address into a store, and a name read as a view, is valid until the next record is appended to that store. A record
// can grow only while it is the last one of its store.
#pragma once

#include <algorithm>
#include <cassert>
#include <cstdint>
#include <span>
#include <string_view>
#include <utility>
#include <vector>

#include "model/text.h"

namespace korvex {

// The first ones stand in the model file, in this order.
// clang-format off
enum Speicherart {
  KOORDINATENSYSTEME, MATERIALIEN, PROPERTIES, KNOTEN, KNOTENSETS, ELEMENTE, ELEMENTSETS, MPCS, RANDBEDINGUNGEN,
  BERECHNUNGEN, KOPPLUNGEN,
  gespeicherte_arten,
  ERGEBNISSE = gespeicherte_arten, ERGEBNISDARSTELLUNGEN, GEOMETRIEN, TEXTURES,
  speicherarten
};
// clang-format on

// Marks that the store itself sets or reads; others are free for whoever works on a selection.
enum Markierung { GEWAEHLT = 1, GESCHUETZT = 2, IM_ELEMENT = 4 };

// A growing array. Word 0 counts the words behind it that are in use.
struct Wortfeld {
  int* woerter = nullptr;
  std::int64_t bereit = 0;  // words behind word 0 that can be used at once; fresh ones are 0
  std::int64_t platz = 0;   // words behind word 0 that are allocated
  int block = 1000;         // belongs to the place, not to the content: an assignment leaves it

  constexpr Wortfeld() = default;
  constexpr explicit Wortfeld(int block) : block(block) {}
  Wortfeld(Wortfeld&& anderes) noexcept { *this = std::move(anderes); }
  Wortfeld& operator=(Wortfeld&& anderes) noexcept {  // exchanges the contents
    std::swap(woerter, anderes.woerter);
    std::swap(bereit, anderes.bereit);
    std::swap(platz, anderes.platz);
    return *this;
  }
  ~Wortfeld();
};

void wortfeld_anlegen(Wortfeld& feld, std::int64_t n = 0);  // replaces the content by n words in use, all 0
void wortfeld_freigeben(Wortfeld& feld);
void wortfeld_erweitern(Wortfeld& feld, std::int64_t n);             // makes n words behind word 0 usable
void woerter_schreiben(Wortfeld& feld, std::span<const int> werte);  // appends words, also such of the array itself

// Appends one word and returns the array. In the test build every append moves it.
inline int* wort_schreiben(Wortfeld& feld, int wert) {
#ifndef KORVEX_PRUEFBAU
  if (feld.woerter[0] >= feld.bereit)
#endif
    wortfeld_erweitern(feld, std::int64_t{feld.woerter[0]} + 1);
  feld.woerter[++feld.woerter[0]] = wert;
  return feld.woerter;
}

struct Speicherpaar {
  Wortfeld zeiger, feld;
};
extern Speicherpaar speicher[speicherarten];

void daten_initialisieren();  // every store, and the list of display faces, empty
void datenfelder_loeschen();  // the stores are absent until they are created again
inline int datenfelder_initialisiert() { return speicher[KNOTEN].zeiger.woerter != nullptr; }

// The last words of nodes and elements hold one thing while a model is edited and another in a run. Whoever uses them first
// decides for which of the two; the test build stops at an accessor that takes one for the other.
enum Wortsinn { OFFEN, BEARBEITUNG, RECHNUNG };
void wortsinn_freigeben();  // what the words hold is void; comes with daten_initialisieren
#ifdef KORVEX_PRUEFBAU
void wortsinn_pruefen(Wortsinn sinn);
#else
inline void wortsinn_pruefen(Wortsinn) {}
#endif

// Records of any kind.
inline int satz_anzahl(const Speicherpaar& paar) { return paar.zeiger.woerter[0]; }
inline int* satz_lesen(const Speicherpaar& paar, int i) {
  assert(i >= 1 && i <= satz_anzahl(paar));
  return paar.feld.woerter + paar.zeiger.woerter[i];
}
std::span<int> satzwoerter(const Speicherpaar& paar, int i);

// Flag > 0 is added to the mark, < 0 clears it, 0 reads it.
inline int satz_markieren(const Speicherpaar& paar, int i, int flag) {
  int& marke = satz_lesen(paar, i)[0];
  if (flag == 0) return marke;
  marke = flag > 0 ? marke | flag : 0;
  return 0;
}
void marken_loeschen(const Speicherpaar& paar);

// Appends the record {kopf, rest} and returns its index. The rest may come from the store itself.
int satz_schreiben(Speicherpaar& paar, std::span<const int> kopf, std::span<const int> rest = {});

// Room for so many more records of this length, so that the store does not move while they come. A guess will do.
void saetze_erwarten(Speicherpaar& paar, std::int64_t anzahl, int woerter);

// Replaces the words of record i from word `ab` on; the records behind it move.
void satzende_ersetzen(Speicherpaar& paar, int i, int ab, std::span<const int> werte);

// Removes the records whose mark is exactly 1. The result maps old indices to new ones, 0 = removed.
std::vector<int> saetze_verdichten(Speicherpaar& paar);

// Puts record alt[k] at position k, from 1 to the last.
void saetze_umordnen(Speicherpaar& paar, std::span<const int> alt);

// Moves values that stand beside the records, by index from 1: neu[i] is the new index of record i, 0 = removed.
template <class T>
void beiwerte_umordnen(std::vector<T>& werte, std::span<const int> neu) {
  if (werte.empty()) return;
  std::vector<T> umgeordnet(neu.size());
  for (std::size_t i = 1; i < std::min(werte.size(), neu.size()); ++i)
    if (neu[i]) umgeordnet[neu[i]] = werte[i];
  werte = std::move(umgeordnet);
}

// A counted array {n, n words} with its count.
inline std::span<const int> zaehlfeld(const int* feld) {
  assert(feld[0] >= 0);
  return {feld, static_cast<std::size_t>(feld[0]) + 1};
}

// What hangs together: each member names another one of its group, the last one itself. The ways there get shorter.
inline int wurzel(std::vector<int>& vorgaenger, int k) {
  while (vorgaenger[k] != k) k = vorgaenger[k] = vorgaenger[vorgaenger[k]];
  return k;
}

inline std::span<const int> zaehlinhalt(const int* feld) { return zaehlfeld(feld).subspan(1); }  // without its count

// Appends the record {0, counted array}.
inline int zaehlsatz_schreiben(Speicherpaar& paar, const int* werte) {
  constexpr int marke[] = {0};
  return satz_schreiben(paar, marke, zaehlfeld(werte));
}

// Names: packed behind the fixed words of a record. A set shows with a negative word count that it is drawn.
std::vector<int> packname(std::string_view name);  // cut at 256 characters
std::string_view satzname(const int* packtext);

// The first index from 1 to `anzahl` that fits, 0 = none.
template <class Bedingung>
int ersten_suchen(int anzahl, Bedingung passt) {
  for (int i = 1; i <= anzahl; ++i)
    if (passt(i)) return i;
  return 0;
}

// Every pair under its own names: knotenzeiger, knotenfeld, knotenzeiger_schreiben(wort), knotenfeld_schreiben(wort).
#define KORVEX_PAAR(art, zeigername, feldname)                                                        \
  inline constexpr int* const& zeigername = speicher[art].zeiger.woerter;                             \
  inline constexpr int* const& feldname = speicher[art].feld.woerter;                                 \
  inline int* zeigername##_schreiben(int wort) { return wort_schreiben(speicher[art].zeiger, wort); } \
  inline int* feldname##_schreiben(int wort) { return wort_schreiben(speicher[art].feld, wort); }

KORVEX_PAAR(KOORDINATENSYSTEME, koordinatensystemzeiger, koordinatensystemfeld)
KORVEX_PAAR(MATERIALIEN, materialzeiger, materialfeld)
KORVEX_PAAR(PROPERTIES, propertyzeiger, propertyfeld)
KORVEX_PAAR(KNOTEN, knotenzeiger, knotenfeld)
KORVEX_PAAR(KNOTENSETS, knotensetzeiger, knotensetfeld)
KORVEX_PAAR(ELEMENTE, elementzeiger, elementfeld)
KORVEX_PAAR(ELEMENTSETS, elementsetzeiger, elementsetfeld)
KORVEX_PAAR(MPCS, mpczeiger, mpcfeld)
KORVEX_PAAR(RANDBEDINGUNGEN, randbedingungszeiger, randbedingungsfeld)
KORVEX_PAAR(BERECHNUNGEN, berechnungszeiger, berechnungsfeld)
KORVEX_PAAR(KOPPLUNGEN, kopplungszeiger, kopplungsfeld)
KORVEX_PAAR(ERGEBNISSE, ergebniszeiger, ergebnisfeld)
KORVEX_PAAR(ERGEBNISDARSTELLUNGEN, ergebnisdarstellungszeiger, ergebnisdarstellungsfeld)
KORVEX_PAAR(GEOMETRIEN, geometriezeiger, geometriefeld)
KORVEX_PAAR(TEXTURES, texturezeiger, texturefeld)
#undef KORVEX_PAAR

// Offered, and not called yet.
void verfeinerungsdaten_ergaenzen();  // room for the next append behind arrays that were created at an exact size

}  // namespace korvex
