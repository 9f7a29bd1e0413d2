// External numbers to internal indices, for the duration of one file.
//
//   const int erster = knoten_anzahl() + 1;
//   ...                                     // read the nodes of the file
//   knotennummern_anlegen(erster);
//   interne_knotennummer[4711];             // the index of node 4711, 0 when the file has none
//   nummernkarten_loeschen();
//
// Any int may be asked for. Of records with the same number the first one counts.
#pragma once

namespace korvex {

struct Nummernkarte {
  int groesste = 0;
  int* index = nullptr;  // index[n] for n from 1 to groesste; numbers that are not in use cost address space only

  int operator[](int nummer) const { return nummer > 0 && nummer <= groesste ? index[nummer] : 0; }
};

extern Nummernkarte interne_knotennummer, interne_elementnummer;

// Records of the store from this index on.
void knotennummern_anlegen(int erster = 1);
void elementnummern_anlegen(int erstes = 1);

// An empty map, for whoever enters other things.
void nummernkarte_anlegen(Nummernkarte& karte, int groesste);
void nummernkarten_loeschen();

}  // namespace korvex
