// Every quantity that a result file may hold: what its block is called, how a value comes from a row, and the names of its
// components. A new one is a row of the table.
//
//   const Ergebnisgroesse* g = ergebnisgroesse(EB_VERSCHIEBUNG);
//   g->ort == BOF_KNOTEN, g->werte == 6;                      // a row: {node, x, y, z, rx, ry, rz}
//   ergebniskomponente(EB_VERSCHIEBUNG, 2)->kurz == "uy";     // component 2 as slot 631 counts it
#pragma once

#include <span>
#include <string_view>

namespace korvex {

// Keys of result blocks.
enum Ergebnisblock {
  EB_TEMPERATUR = 204,
  EB_VERSCHIEBUNG = 231,
  EB_GESCHWINDIGKEIT = 232,
  EB_BESCHLEUNIGUNG = 233,
  EB_OPTIMIERUNGSDICHTE = 239,
  EB_REAKTIONSKRAFT = 251,
  EB_KONTAKTKRAFT = 252,
  EB_STROEMUNG = 281,
  EB_FLUIDANTEIL = 282,
  EB_ELEMENTSPANNUNG = 599,
  EB_KNOTENSPANNUNG = 619,
  EB_BALKENRADIUS = 631,
  EB_LEBENSDAUER = 701,
  EB_ELEMENTLEBENSDAUER = 702,
  EB_SCHWEISSNAHT = 711,
  EB_ELEMENTSCHWEISSNAHT = 712,
  EB_SCHWEISSAMPLITUDE = 721,
  EB_ELEMENTSCHWEISSAMPLITUDE = 722,
  EB_AMPLITUDE = 731,
  EB_ELEMENTAMPLITUDE = 732,
  EB_FKM = 741,
  EB_ELEMENTFKM = 742,
  EB_SCHWEISSNAHT_ERWEITERT = 751,  // with the structural stress that was used
  EB_ELEMENTSCHWEISSNAHT_ERWEITERT = 752,
  EB_PROZESSOR = 1001,
  // Only ever shown, no file has them:
  EB_KNOTENATTRIBUT = 18000,  // + 1 to 99: the partner's attribute of this number
  EB_ELEMENTATTRIBUT = 19000  // + 1 to 99
};

// What a row begins with: the number of its node, or of its element and the node of its output point. Counts these words.
enum Bofart { BOF_UNBEKANNT = 0, BOF_KNOTEN = 1, BOF_ELEMENT = 2 };

// How a component comes from the values of a row.
enum Werteform {
  EINZELWERT,  // there is one, whatever the component
  VEKTORWERT,  // 0 the magnitude of the first three, k value k
  SPANNUNG,    // 0 von Mises, 1 to 6 the tensor, then what is computed from it (results/ergebnisanzeige.h)
  SPALTEN      // k value k + 1
};

struct Ergebniskomponente {
  int nummer;                          // slot 631
  std::string_view auswahl;            // in the component box
  std::string_view deutsch, englisch;  // under the legend
  std::string_view kurz;               // in front of the value of a node or element
};

struct Ergebnisgroesse {
  int schluessel;
  Bofart ort;
  int werte;  // in a row, behind its numbers
  Werteform form;
  std::string_view titel;    // of a block that a run writes
  std::string_view auswahl;  // in the type box
  std::span<const Ergebniskomponente> komponenten;
  int an_knoten = 0;  // of elements: the same as a mean at the nodes. 0: it stays at its elements
};

std::span<const Ergebnisgroesse> ergebnisgroessen();                           // in the order of the type box
const Ergebnisgroesse* ergebnisgroesse(int schluessel);                        // null: no reader knows it
const Ergebniskomponente* ergebniskomponente(int schluessel, int komponente);  // null: the quantity has none of this number

Bofart bof_schluesselart(int schluessel);

}  // namespace korvex
