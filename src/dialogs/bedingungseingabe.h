// What the dialogs share that give values to picked nodes and elements.
//
//   x [0] y [5] z [0] ──pick──► {node, 5, curve, 0.0} {node, 2, curve, 5.0} ──OK──► conditions, in the place of old ones
//                                         └─ "ersetzt LF1", "dazu bleibt LF2": what OK will do to those
//
// The groups {target, place, curve, value} stand in the journal until then. Equal values of a node stand together where a type
// of condition takes several places at once.
//
// A pick keeps the entries of its moment. Where those of the dialog don't tell what the open picks hold, lines do:
//
//   x [0.0]  y [   ]  z [0.0]          9 Knoten: ux uy uz
//                                      9 Knoten: ux uz
#pragma once

#include <span>
#include <string>
#include <vector>

#include "dialogs/bedingungsworte.h"
#include "editing/randbedingungseingabe.h"
#include "viewer/sprache.h"

namespace korvex {

// How a dialog keeps its picks, and where it tells what becomes of the conditions that are there.
struct Bedingungstafel {
  std::vector<int> (*bedingungen)(int schluessel, std::span<const int> werte);  // those of an entry in the journal
  std::span<const Text> eingaben = {};                                          // what a pick keeps besides its curve
  Text funktion = {};                                                           // the box of the curves
  int kurve = 0, schritt = 0;  // where an entry holds the curve first, and how far it is to the next time; 0 = only once
  Text hinweise = {};          // the container of the lines below
  Text zusaetzlich = {};       // a check button: nothing gives way while it is ticked
  Text seite = {};             // an entry for the side of the elements; who picks the sides themselves types no number there
};
int auswahl_eintragen(const Bedingungstafel& tafel, int schluessel, std::vector<int> eintrag);  // a pick; returns 0
std::vector<int> offene_bedingungen(const Bedingungstafel& tafel);                              // of all picks
Abgleich offener_abgleich(const Bedingungstafel& tafel);

void hinweise_zeigen(const Bedingungstafel& tafel, std::span<const Hinweis> hinweise);
// What the open picks hold, or of a weight how much it takes where the entries tell the rest; the curves that go, and those that
// stay, of supports the directions.
void abgleich_zeigen(const Bedingungstafel& tafel);

// Entries for the degrees of freedom 1, 2, ... of a node.
struct Knotengroessen {
  int schluessel, typ;             // of the journal, of the condition
  std::span<const Text> eingaben;  // numbers, or formulas of the place
  Text leer;                       // the message when no entry is filled in
};
int knotengroessen_aufnehmen(const Bedingungstafel& tafel, const Knotengroessen& groessen,
                             std::span<const int> knoten);  // a pick

std::vector<int> bedingungen_bilden(int typ, std::span<const int> gruppen);

// OK: may what is pending be stored? Not when there is nothing. An entry that was changed behind the last pick holds for it too,
// and for those before it that had the same ones, once the user has said so.
bool speichern_erlaubt(const Bedingungstafel& tafel);

// The events of such a dialog: a pick, OK and Undo. `zeigen` renews the lines behind them. They go while something else is typed
// that OK would ask about.
int bedingungen_auswerten(const Bedingungstafel& tafel, int ereignis, int (*aufnehmen)(), int (*speichern)(), void (*zeigen)());

void symbole_zeigen(std::span<const int> neu);        // of their kind: the user sees what OK has done
int bedingungen_speichern(std::span<const int> neu);  // ends the journal; returns 1: the model has changed

}  // namespace korvex
