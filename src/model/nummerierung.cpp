/*
 * Puts the nodes into a new order and keeps the chained tables for edges. Renumbering reads the
 * marks, moves the records, numbers the degrees of freedom and only then turns to whatever refers
 * to nodes. The tables share two word arrays whose word 0 counts the words in use; they must be
 * created before anything is written to them.
 */
#include "model/nummerierung.h"

#include <algorithm>

#include "model/arbeitsfelder.h"
#include "model/knoten.h"
#include "model/mpc.h"
#include "model/verweise.h"

namespace korvex {

namespace {

// The terms of a coupling behind its dependent one stand in ascending order.
void terme_sortieren(int* kopplung) {
  struct Term {
    int freiheitsgrad, faktor;
  };
  // Terms are pairs from word 4 on, word 0 is the number of words behind it: with 7 there are two
  // terms, in words 4 to 7.
  Term* ende = reinterpret_cast<Term*>(kopplung + kopplung[0] + 1);
  std::stable_sort(reinterpret_cast<Term*>(kopplung + 4), ende,
                   [](const Term& a, const Term& b) { return a.freiheitsgrad < b.freiheitsgrad; });
}

void knotenwerte_umordnen(float* (*knotenwert)(int), std::span<const int> neu) {
  const int anzahl = knoten_anzahl();
  // Copied first, because writing in the new order would overwrite values that are still to be
  // read.
  const std::vector<float> alt(knotenwert(0), knotenwert(anzahl) + 1);
  for (int i = 1; i <= anzahl; ++i) *knotenwert(neu[i]) = alt[i];
}

// Word 5 of every node holds its number of degrees of freedom and becomes its first one.
void freiheitsgrade_nummerieren() {
  int erster = 1;
  // The exchange stores the running number and hands back the count: 6, 3, 6 become 1, 7, 10. The
  // sentinel gets 16, one more than the total, so each node's count is the difference to the next.
  for (int i = 1; i <= knoten_anzahl(); ++i) erster += std::exchange(*knotenfreiheitsgrad(i), erster);
  *knotenfreiheitsgrad(knoten_anzahl() + 1) = erster;
}

Wortfeld schurzeiger, schurfeld(100000);

}  // namespace

void knotennummern_zuweisen() {
  const int anzahl = knoten_anzahl();
  std::vector<int> neu(static_cast<std::size_t>(anzahl) + 1), alt(static_cast<std::size_t>(anzahl) + 2);
  for (int i = 1; i <= anzahl; ++i) {
    neu[i] = knoten_markieren(i, 0);
    // The inverse order: marks 3, 1, 2 give alt[1] = 2, alt[2] = 3, alt[3] = 1.
    alt[neu[i]] = i;
    *knotenfreiheitsgrad(i) = knotenfreiheitsgradanzahl(i);
  }
  marken_loeschen(speicher[KNOTEN]);

  ++knotenzeiger[0];  // the sentinel moves along as the last record
  alt.back() = anzahl + 1;
  saetze_umordnen(speicher[KNOTEN], alt);
  --knotenzeiger[0];
  // Comes after the move, since the first numbers must ascend in the new order.
  freiheitsgrade_nummerieren();

  verweise_umnummerieren(KNOTEN, neu);
  // New numbers can break the ascending order of the terms.
  for (int i = 1; i <= kopplungs_anzahl(); ++i) terme_sortieren(kopplungen_lesen(i));
  // Every second word from 2 on is ten times a node plus a digit that is kept: 57 becomes 127 when
  // node 5 becomes 12.
  for (std::vector<int>& satz : laufzustand.klebschicht.saetze)
    for (std::size_t j = 2; j < satz.size(); j += 2) satz[j] = 10 * neu[satz[j] / 10] + satz[j] % 10;
  laufzustand.mittelbewegungen.reset();  // these name nodes, and are made again
  laufzustand.drehfuesse.reset();
  laufzustand.zylinderlager.reset();
  if (temperatur_definiert()) knotenwerte_umordnen(knotentemperatur, neu);
  if (topologie_optimierung()) knotenwerte_umordnen(knotenoptimierung, neu);
}

void schurzeiger_erzeugen(int knoten) { wortfeld_anlegen(schurzeiger, knoten), schurzeiger.woerter[0] = 0; }
void schurfeld_erzeugen(int woerter) { wortfeld_anlegen(schurfeld, woerter), schurfeld.woerter[0] = 0; }
int* schurfeld_schreiben(int wert) { return wort_schreiben(schurfeld, wert); }
int* schurzeiger_lesen() { return schurzeiger.woerter; }
int* schurfeld_lesen() { return schurfeld.woerter; }
void schurzeiger_loeschen() { wortfeld_freigeben(schurzeiger); }
void schurfeld_loeschen() { wortfeld_freigeben(schurfeld); }

int schureintrag_schreiben(int zeile, int key) {
  const int kopf = schurzeiger.woerter[zeile];
  for (int stelle = kopf; stelle; stelle = schurfeld.woerter[stelle + 1])
    if (schurfeld.woerter[stelle] == key) return stelle;

  const int neu = schurfeld.woerter[0] + 1;
  schurfeld_schreiben(key);
  // Appending may move the array, so the pointer is taken from the last write.
  int* feld = schurfeld_schreiben(kopf);
  schurzeiger.woerter[zeile] = neu;
  int stelle = neu;
  // The new entry is at the head and its key sinks by swapping keys, while the links stay. Adding
  // 5 to 3, 8 gives 5, 3, 8 and then 3, 5, 8. Positions returned earlier can therefore hold
  // another key afterwards.
  for (int naechste = kopf; naechste && feld[naechste] < feld[stelle]; naechste = feld[naechste + 1]) {
    std::swap(feld[stelle], feld[naechste]);
    stelle = naechste;
  }
  return stelle;
}

}  // namespace korvex
