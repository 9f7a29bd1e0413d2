// What the records of the journal add to the mesh: one row for each key of a dialog that makes nodes or elements.
//
//   journal_eintragen(10100, punkt);           // the pick is a record,
//   journalzuwachs().back().knoten;            // the record a piece of mesh: the preview draws it,
//   zuwachs_anfuegen(journalzuwachs());        // OK appends it
#pragma once

#include <span>

#include "graphics/eintrag.h"
#include "model/zuwachs.h"

namespace korvex {

constexpr int hoechste_wiederholung = 10000;  // of copies and layers

Zuwachs zuwachs_lesen(const Eintrag& e);  // empty for keys without a row

// One for each record, in journal order. Each is formed once, when it is first asked for, and kept while the record is.
std::span<const Zuwachs> journalzuwachs();
void zuwachs_merken(int schluessel, Zuwachs neu);  // a new entry without values, with this piece of mesh beside it
bool hat_netzstueck(int eintrag);
void zuwachs_vergessen();

void zuwachs_zeichnen(int eintrag);  // frames of the elements, lines of the couplings, nodes where there is nothing else

}  // namespace korvex
