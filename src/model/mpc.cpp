/*
 * Builds and changes constraint records, and empties, shortens or reorders the couplings. A
 * constraint is written without names; these are appended to the last record, so
 * `mpcnamen_schreiben` must follow before another constraint is added.
 */
#include "model/mpc.h"

#include <string>

#include "model/knoten.h"
#include "model/verweise.h"

namespace korvex {

namespace {

// Appends a name to the last constraint; `stelle` is the word that holds its offset.
void name_anhaengen(int stelle, std::string_view name) {
  const int letzte = mpc_anzahl();
  // The name begins where the record ends so far: with 6 pair words at 9 + 6 = 15. Appending first
  // would falsify the length.
  mpcsatz(letzte)[stelle] = static_cast<int>(satzwoerter(speicher[MPCS], letzte).size());
  woerter_schreiben(speicher[MPCS].feld, packname(name));
}

// Offset 0 means no name; the number of the reference node then completes `ersatz`.
void name_lesen(int mpc, int stelle, const char* ersatz, char* text) {
  const int* satz = mpcsatz(mpc);
  if (satz[stelle]) return record_setzen(text, satzname(satz + satz[stelle]));
  record_setzen(text, ersatz + std::to_string(knotennummer_lesen(mpcknoten_lesen(mpc)[1])));
}

}  // namespace

int mpc_schreiben(const int* werte) {
  const int kopf[8] = {0, werte[0], werte[1], werte[2], 0, 0, 0, werte[3]};
  return satz_schreiben(speicher[MPCS], kopf, zaehlfeld(werte + 4));
}

void mpcnamen_schreiben(std::string_view name, std::string_view flaeche) {
  name_anhaengen(5, name);
  name_anhaengen(6, flaeche);
}

void mpcknoten_ersetzen(int mpc, std::span<const int> paare) {
  constexpr int namen = 5, anzahl = 8;  // words from where on the record changes
  const std::span<const int> satz = satzwoerter(speicher[MPCS], mpc);
  const int alte = satz[anzahl], neue = static_cast<int>(paare.size());
  for (int i = 1; i < alte; i += 2) element_weg_vom_knoten(satz[anzahl + i]);
  for (int i = 0; i < neue; i += 2) element_am_knoten(paare[i]);
  // Both counts are words, not pairs. From 6 to 10 words an offset of 15 becomes 19; 0 stays 0.
  const auto verschoben = [=](int offset) { return offset ? offset + neue - alte : 0; };  // the names stand behind the pairs
  std::vector<int> ende = {verschoben(satz[namen]), verschoben(satz[namen + 1]), satz[namen + 2], neue};
  ende.insert(ende.end(), paare.begin(), paare.end());
  ende.insert(ende.end(), satz.begin() + anzahl + 1 + alte, satz.end());
  satzende_ersetzen(speicher[MPCS], mpc, namen, ende);
}

void mpcnamen_lesen(int mpc, char* name, char* flaeche) {
  name_lesen(mpc, 5, "CONSTRAINT_", name);
  name_lesen(mpc, 6, "SURFACE_", flaeche);
}

void alle_kopplungen_loeschen() {
  if (!kopplungszeiger) return;
  wortfeld_anlegen(speicher[KOPPLUNGEN].zeiger);
  wortfeld_anlegen(speicher[KOPPLUNGEN].feld);
}

void kopplungen_kuerzen(int anzahl) {
  if (anzahl >= kopplungs_anzahl()) return;
  // The last word kept lies just before the first dropped record: if that begins at 15, 14 words
  // remain.
  kopplungsfeld[0] = kopplungszeiger[anzahl + 1] - 1;
  kopplungszeiger[0] = anzahl;
}

// The marks must name each coupling once. Marks 3, 1, 2 put the third one first; `neu` is the
// inverse, {2, 3, 1}, and tells references the new place of each old one.
void kopplungen_sortieren() {
  const auto anzahl = static_cast<std::size_t>(kopplungs_anzahl());
  std::vector<int> alt(anzahl + 1), neu(anzahl + 1);
  for (std::size_t i = 1; i <= anzahl; ++i) {
    alt[i] = kopplungen_markieren(static_cast<int>(i), 0);
    neu[alt[i]] = static_cast<int>(i);
  }
  saetze_umordnen(speicher[KOPPLUNGEN], alt);
  marken_loeschen(speicher[KOPPLUNGEN]);
  verweise_umnummerieren(KOPPLUNGEN, neu);
}

}  // namespace korvex
