// Named sets of nodes and of elements: two stores of one layout.
//
//   int s = knotenset_schreiben("EINSPANNUNG");
//   knotensetknoten_schreiben(3);                // goes to the last set, so fill a set before the next one is appended
//   knotensetknoten_schreiben(7);
//   knotensetknoten_lesen(s);                    // {2, 3, 7}: internal indices
//   knotensetnummer_bestimmen("EINSPANNUNG") == s;
//
//   word 0 mark · 1 offset of the member count · 2 word count of the packed name, which follows; negative = drawn (older
//   flag) · then the display word, the member count and the members
//
// Conditions name a set by minus its index.
#pragma once

#include "model/speicher.h"

namespace korvex {

// The upper ones are for the partner product, which reads them from the model file.
enum Setdarstellung {
  SET_SICHTBAR = 0x1,
  SET_OHNE_UNTERSPANNUNGEN = 0x1000,
  SET_OHNE_OBERSPANNUNGEN = 0x2000,
  SET_GEWAEHLT = 0x4000
};

// Both kinds at once, with speicher[KNOTENSETS] or speicher[ELEMENTSETS].
int set_schreiben(Speicherpaar& sets, std::string_view name);
void setmitglied_schreiben(Speicherpaar& sets, int index);
void setmitglieder_ersetzen(Speicherpaar& sets, int set, std::span<const int> mitglieder);
int setnummer_bestimmen(const Speicherpaar& sets, std::string_view name);  // exact name, 0 = none
inline int* setmitglieder(const Speicherpaar& sets, int set) {
  int* satz = satz_lesen(sets, set);
  return satz + satz[1];
}
inline int& setdarstellung(const Speicherpaar& sets, int set) { return setmitglieder(sets, set)[-1]; }  // bits of Setdarstellung
inline std::string_view setname(const Speicherpaar& sets, int set) { return satzname(satz_lesen(sets, set) + 2); }

// Node sets.
inline int knotenset_schreiben(std::string_view name) { return set_schreiben(speicher[KNOTENSETS], name); }
inline void knotensetknoten_schreiben(int knoten) { setmitglied_schreiben(speicher[KNOTENSETS], knoten); }
inline int knotenset_anzahl() { return knotensetzeiger[0]; }
inline int knotenset_markieren(int set, int flag) { return satz_markieren(speicher[KNOTENSETS], set, flag); }
inline std::string_view knotensetname(int set) { return setname(speicher[KNOTENSETS], set); }
inline void knotensetname_lesen(int set, char* text) { record_setzen(text, knotensetname(set)); }
inline int knotensetnummer_bestimmen(std::string_view name) { return setnummer_bestimmen(speicher[KNOTENSETS], name); }
inline int* knotensetknoten_lesen(int set) { return setmitglieder(speicher[KNOTENSETS], set); }
inline int knotensetdarstellung_lesen(int set) { return setdarstellung(speicher[KNOTENSETS], set); }
inline void knotensetdarstellung_schreiben(int set, int wert) { setdarstellung(speicher[KNOTENSETS], set) = wert; }

// New members for an existing set: its index, name and display word stay, and with them every reference to it.
inline void knotensetknoten_ersetzen(int set, std::span<const int> knoten) {
  setmitglieder_ersetzen(speicher[KNOTENSETS], set, knoten);
}

// Element sets.
inline int elementset_schreiben(std::string_view name) { return set_schreiben(speicher[ELEMENTSETS], name); }
inline void elementsetelement_schreiben(int element) { setmitglied_schreiben(speicher[ELEMENTSETS], element); }
inline int elementset_anzahl() { return elementsetzeiger[0]; }
inline int elementset_markieren(int set, int flag) { return satz_markieren(speicher[ELEMENTSETS], set, flag); }
inline std::string_view elementsetname(int set) { return setname(speicher[ELEMENTSETS], set); }
inline void elementsetname_lesen(int set, char* text) { record_setzen(text, elementsetname(set)); }
inline int elementsetnummer_bestimmen(std::string_view name) { return setnummer_bestimmen(speicher[ELEMENTSETS], name); }
inline int* elementsetelement_lesen(int set) { return setmitglieder(speicher[ELEMENTSETS], set); }
inline int elementsetdarstellung_lesen(int set) { return setdarstellung(speicher[ELEMENTSETS], set); }
inline void elementsetdarstellung_schreiben(int set, int wert) { setdarstellung(speicher[ELEMENTSETS], set) = wert; }

// The older display flag, kept in the sign of the name's word count.
inline int knotenset_darstellen(int set) { return satz_lesen(speicher[KNOTENSETS], set)[2] < 0; }
inline int elementset_darstellen(int set) { return satz_lesen(speicher[ELEMENTSETS], set)[2] < 0; }

// Offered, and not called yet.
void knotenelementset_inhalt(int art);  // lists a store on standard output: 1 node sets, else element sets

// Switches the older display flag; returns the new word.
int set_einausblenden(const Speicherpaar& sets, int set, int flag);
inline int knotenset_darstellung_einausblenden(int set, int flag) { return set_einausblenden(speicher[KNOTENSETS], set, flag); }
inline int elementset_darstellung_einausblenden(int set, int flag) { return set_einausblenden(speicher[ELEMENTSETS], set, flag); }

// Older files have no display word: inserts one into every set.
void setlayout_anpassen(Speicherpaar& sets);
inline void knotenset_version_fuer_tolvare_anpassen() { setlayout_anpassen(speicher[KNOTENSETS]); }
inline void elementset_version_fuer_tolvare_anpassen() { setlayout_anpassen(speicher[ELEMENTSETS]); }

}  // namespace korvex
