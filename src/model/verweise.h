// Which record names which, and everything that follows when records are deleted or renumbered.
//
//   loeschbare_knoten_markieren(0);        // clears the marks
//   knoten_markieren(17, GEWAEHLT);
//   markierte_knoten_loeschen();           // 17 is gone, unless something uses it
//
// A deletion removes the records whose mark is exactly 1, closes the gap and carries every reference along. What may not
// lose its target protects it: a dialog can ask before it deletes,
//
//   loeschbare_knoten_markieren(1);        // adds GESCHUETZT or IM_ELEMENT to everything in use
//   if (knoten_markieren(17, 0) != GEWAEHLT) ...   // in use
//
// The references stand in one table (verweise.cpp). A package that adds a record type adds its lines there.
#pragma once

#include "model/speicher.h"

namespace korvex {

// 1 marks what is in use, 0 clears all marks of the kind.
void loeschbare_knoten_markieren(int flag);
void loeschbare_elemente_markieren(int flag);
void loeschbare_knotenset_markieren(int flag);
void loeschbare_elementset_markieren(int flag);
void loeschbare_properties_markieren(int flag);
void loeschbare_materialien_markieren(int flag);

// Whether one of them is a member of a set or bears a load; constraints, which are negative, never are. The marks end as 0.
bool elemente_in_gebrauch(std::span<const int> elemente);

// Afterwards all marks of the kind are 0.
void markierte_knoten_loeschen();
void markierte_elemente_und_mpc_loeschen();
void markierte_knotenset_loeschen(int flag = 0);
void markierte_elementset_loeschen(int flag = 0);
void markierte_properties_loeschen(int flag = 0);
void markierte_materialien_loeschen(int flag = 0);

// The marked elements go with the nodes that only they use, and with all that names either: conditions, constraints, requests.
// Sets lose their members; an emptied one goes, too, with what stands on it.
void markierte_elemente_mit_allem_loeschen();

// Nothing protects these; what named a deleted one names none. The others keep their marks.
void markierte_randbedingungen_loeschen();
void markierte_berechnungen_loeschen();
void markierte_geometrien_loeschen();

// The last record steps into the place of record `alt`, which is gone: what named `alt` names the last one. No other record
// of the store is marked afterwards. Returns the new index of the last record.
//
//   material_schreiben(materialname(m));          // the changed material, with its values
//   m = satz_abloesen(MATERIALIEN, m);            // properties and layers have it
int satz_abloesen(Speicherart art, int alt);

// Every reference to records of a kind, for whoever moves them: neu[i] is the new index of record i, 0 = removed.
void verweise_umnummerieren(Speicherart ziel, std::span<const int> neu);

// Which records of a kind something names, by their index.
std::vector<bool> benannte_saetze(Speicherart ziel);

// A reference that names no existing record, or one of a wrong type, when there is one (satz > 0). Records are taken to be
// complete.
struct Verweisfehler {
  Speicherart quelle;
  int satz;
  Speicherart ziel;
  int index;
};
Verweisfehler verweisfehler_suchen();

// Offered, and not called yet.
void markierte_ergebnisdarstellungen_loeschen();

}  // namespace korvex
