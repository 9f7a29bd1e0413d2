// Requests for output, result display, textures, and the index of the open result file.
//
//   int ausgabe[] = {5, B_KNOTENDATEI, 0, 0, 0x1, 0};   // a counted array: type, set, position, quantities, frequency
//   int i = berechnungen_schreiben(ausgabe);
//   berechnungen_lesen(i)[4] == 0x1;
#pragma once

#include "model/speicher.h"

namespace korvex {

enum Berechnungstyp {
  B_KNOTENDATEI = 1,   // *NODE FILE
  B_KNOTENPROTOKOLL,   // *NODE PRINT
  B_ELEMENTDATEI,      // *EL FILE
  B_ELEMENTPROTOKOLL,  // *EL PRINT
  B_KNOTENBEOBACHTUNG = 101,
  B_DRUCKKRAFT = 102,
  B_RESTART = 201,
  B_ELEMENTMATRIZEN = 279
};

// Bits of the quantities that an output request asks for, in word 4.
enum Knotengroesse {
  KG_VERSCHIEBUNG = 0,
  KG_TEMPERATUR = 3,
  KG_STROEMUNG = 4,
  KG_PROZESS = 5,
  KG_REAKTION = 6,
  KG_GESCHWINDIGKEIT = 7,
  KG_BESCHLEUNIGUNG = 8,
  KG_FLUIDANTEIL = 9,
  KG_OPTIMIERUNGSDICHTE = 10,
  KG_ROTATION = 11,
  KG_SPANNUNG = 14,
  KG_SCHALENSPANNUNG = 15,  // accompanies the stresses where there are shells, and asks for nothing by itself
  KG_KONTAKT = 16,
  KG_ENDE  // behind the last one
};
enum Elementgroesse { EG_SPANNUNG = 0, EG_BALKENRADIUS = 3 };

enum Texturtyp { TEXTURE_BILD = 1, TEXTURE_AUSSCHNITT = 11 };
enum Texturmarke { TEXTUR_NAME = 1, TEXTUR_DATEI = 2, TEXTUR_ENDE = 3 };  // in front of the texts of a picture

inline int berechnungen_schreiben(const int* werte) { return zaehlsatz_schreiben(speicher[BERECHNUNGEN], werte); }
inline int* berechnungen_lesen(int i) { return satz_lesen(speicher[BERECHNUNGEN], i) + 1; }
inline int berechnungstyp_lesen(int i) { return berechnungen_lesen(i)[1]; }
inline int berechnungen_anzahl() { return berechnungszeiger[0]; }
inline int berechnungen_markieren(int i, int flag) { return satz_markieren(speicher[BERECHNUNGEN], i, flag); }
inline int neustartanforderung() {  // the place of *RESTART, 0 = none
  return ersten_suchen(berechnungen_anzahl(), [](int i) { return berechnungstyp_lesen(i) == B_RESTART; });
}

inline int ergebnisdarstellung_schreiben(const int* werte) { return zaehlsatz_schreiben(speicher[ERGEBNISDARSTELLUNGEN], werte); }
inline int* ergebnisdarstellung_lesen(int i) { return satz_lesen(speicher[ERGEBNISDARSTELLUNGEN], i) + 1; }
inline int ergebnisdarstellungstyp_lesen(int i) { return ergebnisdarstellung_lesen(i)[1]; }
inline int ergebnisdarstellung_anzahl() { return ergebnisdarstellungszeiger[0]; }
inline int ergebnisdarstellung_markieren(int i, int flag) { return satz_markieren(speicher[ERGEBNISDARSTELLUNGEN], i, flag); }

inline int texture_schreiben(const int* werte) { return zaehlsatz_schreiben(speicher[TEXTURES], werte); }
inline int* texture_lesen(int i) { return satz_lesen(speicher[TEXTURES], i) + 1; }
inline int texture_anzahl() { return texturezeiger[0]; }
inline int texture_markieren(int i, int flag) { return satz_markieren(speicher[TEXTURES], i, flag); }

// One record per block of the open result file {m, position, key, ...}, and a last one that holds the packed path.
inline int ergebnis_schreiben(const int* werte) { return zaehlsatz_schreiben(speicher[ERGEBNISSE], werte); }
inline int* ergebnis_lesen(int i) { return satz_lesen(speicher[ERGEBNISSE], i) + 1; }
inline int ergebnis_anzahl() { return ergebniszeiger[0]; }
inline int ergebnis_markieren(int i, int flag) { return satz_markieren(speicher[ERGEBNISSE], i, flag); }
inline void ergebniszeiger_loeschen() { wortfeld_anlegen(speicher[ERGEBNISSE].zeiger); }
inline void ergebnisfeld_loeschen() { wortfeld_anlegen(speicher[ERGEBNISSE].feld); }
inline void ergebnisse_loeschen() { ergebniszeiger[0] = ergebnisfeld[0] = 0; }  // keeps the arrays

}  // namespace korvex
