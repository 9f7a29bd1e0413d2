// What open dialogs have recorded in the journal, drawn over the model; and the members of shown sets.
//
// How it is drawn is told by the dialog that records it:
//
//   constexpr Vorschau vorschauen[] = {{.key = 34100, .farbe = INFO_WEG, .liste = elemente_zeigen}};
//
// Pieces of mesh need no row: see graphics/eintragszuwachs.h.
#pragma once

#include <span>

#include "graphics/eintrag.h"
#include "graphics/grundformen.h"

namespace korvex {

// How the entries of a key, or of several in a row, are drawn. Most of them list nodes, elements or conditions from one word on,
// in equal steps; the others have a function of their own.
struct Vorschau {
  int key, bis = 0;
  Infofarbe farbe = INFO_NEU;
  void (*liste)(const Eintrag& e, const Vorschau& v) = nullptr;
  int erstes = 2, schritt = 1;
  int beschriftung = 0;                            // the bits of word 2 that ask for labels
  bool geschaltet = false;                         // drawn only while word 2 is not 0
  bool property = false;                           // word 2 names a property, and the list follows behind its name
  void (*form)(const Eintrag& e) = nullptr;        // an entry that tells all
  void (*nummer)(int eintrag) = nullptr;           // one that belongs to others
  bool nur_im_bild = false;                        // left out on the screen
  int bildfarbe = -1;                              // another Infofarbe in pictures for files
  void (*bildzusatz)(const Eintrag& e) = nullptr;  // what these show besides
};
constexpr int jedes_bit = ~0, zwei_bits = 3;  // for `beschriftung`: a node has one label, an element two

inline std::span<const Vorschau> dialogvorschauen;  // of the open dialog
const Vorschau* vorschau_zu(int eintrag);           // null: nothing is drawn for it

// For `liste`, or for a function that does more. What does not exist is left out.
template <class Funktion>
void liste_besuchen(const Eintrag& e, const Vorschau& v, Funktion f) {  // f(word) for each thing on the list
  if (v.geschaltet && !e[2]) return;
  for (int i = v.property ? hinter_property(e, 2) : v.erstes; i < e.ende(); i += v.schritt) f(i);
}
void knoten_zeigen(const Eintrag& e, const Vorschau& v);
void punkte_zeigen(const Eintrag& e, const Vorschau& v);    // x, y, z
void elemente_zeigen(const Eintrag& e, const Vorschau& v);  // a negative number is a constraint
void seiten_zeigen(const Eintrag& e, const Vorschau& v);    // element and side
void kopplungen_zeigen(const Eintrag& e, const Vorschau& v);
void bedingungen_zeigen(const Eintrag& e, const Vorschau& v);  // condition, and one node or element that it is applied to

void viewer_info_zeichnen(int flag);  // on the screen
void info_zeichnen(int flag);         // in pictures for files
void markierte_knoten_und_elementsets_zeichnen();
void markierte_knoten_und_elemente_darstellen();  // of the partner product, in pictures for files

}  // namespace korvex
