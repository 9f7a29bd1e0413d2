// What the interface draws and records: CAD geometry, display faces, the journal of open dialogs, the selection outline.
// None of it stands in the model file.
#pragma once

#include "model/speicher.h"

namespace korvex {

// CAD geometry: counted arrays {m, kind, component, name offset or colour, offset of the definition, ...}.
enum Geometrietyp { GEOMETRIE_KURVE = 2, GEOMETRIE_FLAECHE = 3, GEOMETRIE_BAUTEIL = 9 };

int geometrie_schreiben(const int* werte);
inline int* geometrie_lesen(int i) { return satz_lesen(speicher[GEOMETRIEN], i) + 2; }
inline int geometrie_anzahl() { return geometriezeiger[0]; }
inline int geometrie_markieren(int i, int flag) { return satz_markieren(speicher[GEOMETRIEN], i, flag); }
inline int geometrieshow_lesen(int i) { return satz_lesen(speicher[GEOMETRIEN], i)[1]; }
inline void geometrieshow_setzen(int i, int wert) { satz_lesen(speicher[GEOMETRIEN], i)[1] = wert; }
inline int geometrietyp_lesen(int i) { return geometrie_lesen(i)[1]; }
inline int geometrie_bauteilnummer_lesen(int i) { return geometrie_lesen(i)[2]; }
inline int geometrienummer_lesen(int i) { return geometrie_lesen(i)[geometrie_lesen(i)[4] + 1]; }

// What is seen of a curve or face: its points, which a curve joins in their order, and the triangles of a face, each with
// the bits 1, 2 and 4 of its edges 1-2, 2-3 and 3-1 on the border, and three points. All count from 1.
inline const int* geometriepunkte(int i) {
  return geometrie_lesen(i) + geometrie_lesen(i)[geometrietyp_lesen(i) == GEOMETRIE_KURVE ? 5 : 6];
}
inline int geometriepunkt_anzahl(int i) { return *geometriepunkte(i); }
inline const float* geometriepunkt(int i, int punkt) {
  const int woerter = geometrietyp_lesen(i) == GEOMETRIE_KURVE ? 3 : 5;
  return reinterpret_cast<const float*>(geometriepunkte(i) + 1 + std::int64_t{woerter} * (punkt - 1));
}
inline int geometriedreieck_anzahl(int i) { return geometrie_lesen(i)[geometrie_lesen(i)[7]]; }
inline const int* geometriedreieck(int i, int dreieck) {
  return geometrie_lesen(i) + geometrie_lesen(i)[7] + 1 + 4 * std::int64_t{dreieck - 1};
}

std::string_view geometriename(int i);  // of a component; other kinds have none
inline void geometriename_lesen(int i, char* text) { record_setzen(text, geometriename(i)); }

// Display faces, six words each: element, colour + 100 x edge bits, four nodes (0 where there are fewer).
//
//   oberflaechenfeld_definieren(2);
//   oberflaechen_schreiben(1, {element, farbe, k1, k2, k3, 0});
//   oberflaechen_lesen(1)[2] == k1;
struct Oberflaeche {
  int element, farbe, knoten[4];
};
extern int* oberflaechenfeld;  // {faces, six words each}
void oberflaechenfeld_definieren(int anzahl);
void oberflaechenfeld_loeschen();
inline int* oberflaechen_lesen(int i) { return oberflaechenfeld + 6 * std::int64_t{i} - 5; }
void oberflaechen_schreiben(int i, const Oberflaeche& flaeche);
inline int oberflaechen_anzahl() { return oberflaechenfeld ? oberflaechenfeld[0] : 0; }
inline void oberflaechen_anzahl_setzen(int anzahl) { oberflaechenfeld[0] = anzahl; }  // only lower than created

// Journal: what open dialogs have recorded until OK applies it.
//
//   prepost_eintrag(10100, 0);      // a new entry of this key
//   prepost_eintrag(0, knoten);     // one more value
//   prepost_lesen(1);               // {10100, 1, knoten}
extern Speicherpaar prepostspeicher;
inline constexpr int* const& prepostzeiger = prepostspeicher.zeiger.woerter;
inline constexpr int* const& prepostfeld = prepostspeicher.feld.woerter;
inline int* prepostzeiger_schreiben(int wort) { return wort_schreiben(prepostspeicher.zeiger, wort); }
inline int* prepostfeld_schreiben(int wort) { return wort_schreiben(prepostspeicher.feld, wort); }
void prepost_definieren();
int* prepost_eintrag(int key, int wert);                      // the entry's words
void prepost_eintragen(int key, std::span<const int> werte);  // a whole entry
inline int prepost_anzahl() { return prepostzeiger[0]; }
inline int* prepost_lesen(int i) { return satz_lesen(prepostspeicher, i); }
inline int prepostkey(int i) { return prepost_lesen(i)[0]; }
std::int64_t prepost_stand(int i);  // the same only while the entry is: for whoever keeps something that follows from it
void letzter_preposteintrag_loeschen();
void preposteintrag_loeschen(int i);
void preposteintraege_loeschen(int key);  // all that have it
void prepost_schliessen();                // empties it

// Selection outline: {mode, count of the coordinate words, x, y, x, y, ...}.
constexpr int ausschnittpunkte = 100;
void ausschnitt_definieren();
int* ausschnitt_lesen();
inline int ausschnittkey() { return ausschnitt_lesen()[0]; }
inline void ausschnitt_auf_null_setzen() { ausschnitt_lesen()[1] = 0; }
inline void ausschnitt_schliessen() { ausschnitt_lesen()[0] = ausschnitt_lesen()[1] = 0; }

// Offered, and not called yet.
int maximale_geometrienummer_bestimmen();
int bauteilnummer_bestimmen(std::string_view name);                             // 0 = none
void bauteilname_lesen(int nummer, char* text);                                 // leaves the text when there is no such component
int geometrienummer_des_bauteils_bestimmen(int nummer, std::string_view name);  // by name when the number is 0
void prepost_loeschen();                                                        // absent until it is created again
void ausschnitt_loeschen();

}  // namespace korvex
