// The two panels in which the user says how nodes and elements are picked. Every dialog docks the same ones and allows the
// ways that it can use; what is picked comes through viewer/auswahl.h.
//
//    Auswahl: [Elementnummer v]     the way: by number, box, polygon, set, chain, loop, range of results, edge angle
//    Nummer:  [12:10 3        ]     numbers, a range of results, or the list of sets or properties
//    [x] Dreieck  [x] Viereck       only the types that the dialog works on and the model has
//                          (undo)
#pragma once

namespace korvex {

// Way m is allowed by the bit 1 << (m - 1).
enum Auswahlart {
  AUSWAHL_NUMMER = 1,
  AUSWAHL_BOX = 2,
  AUSWAHL_POLYGON = 3,
  AUSWAHL_SET = 4,
  AUSWAHL_KNOTENZUG = 5,  // nodes only
  AUSWAHL_SCHLEIFE = 6,
  AUSWAHL_ERGEBNIS = 7,
  KNOTEN_KANTENWINKEL = 8,
  ELEMENT_PROPERTY = 8,
  ELEMENT_KANTENWINKEL = 9
};
extern int knotenauswahltyp, elementauswahltyp;  // the ways in use; 0: the dialog picks none of the kind

// Whether the marks of elements hold picked sides, in a dialog with SEITEN_WAEHLEN (viewer/dialog.h).
inline bool seiten_gewaehlt() { return elementauswahltyp == AUSWAHL_SCHLEIFE || elementauswahltyp == ELEMENT_KANTENWINKEL; }

void auswahltafeln_erzeugen();
void auswahltafeln_einrichten(int knotenmodi, int elementmodi, int elementfilter);  // for a dialog; all 0 when it closes

void auswahlumriss_vorbereiten();  // a box or an outline can be drawn again, if that is the way

int menutypfilter(int maske);  // stores what is left of it in this model; 0 reads that
int elementfilter_lesen();     // the ticked types
void typfilter_erneuern();     // after a change of the model: boxes of new types appear, the ticks stay

}  // namespace korvex
