// Results for display: the marked blocks of the results index become one value per node or element, and the deformed
// positions of the nodes.
//
//   ergebniskopf_einlesen("teil.bof");                       // formats/ergebnisverzeichnis.h
//   ergebnis_markieren(1, 1);                                // displacements: the shape
//   ergebnis_markieren(3, 1);                                // node stresses: the colours
//   Ergebniskomponente_schreiben(0);                         // von Mises
//   ergebnis_einlesen(1);
//   ergebnis_defaultminmax_bestimmen();                      // Ergebnisminimum_lesen(), Ergebnismaximum_lesen()
//   *knotenprepostergebnis(k);  knotenprepostverformung(k);
//
// Component (slot 631): of vectors 0 the magnitude, 1 to 6 the values; of stresses 0 von Mises, 1 to 6 the components, 7 to 9
// the principal stresses, 10 and 18 to 23 the gradients (spannungsgradient.h), 11 to 16 stresses in the surface, 17 the
// largest shear stress. Several stress blocks together show the largest magnitude.
//
// A node or element without a row has no value: it is no number.
#pragma once

#include <string>
#include <string_view>

namespace korvex {

// Marks of a block in the results index. Where one has the second, each node or element shows its topmost layer.
enum Satzmarke { GEZEIGT = 1, OBERSTE_SCHICHT = 2 };

void ergebnis_einlesen(int bits);  // an attribute (results/attribute.h) that is shown stays: it is in no file

// One block; art 1 reads displacements into the displayed positions, 0 into the display values.
void prepost_ergebnis_einlesen(int art, const std::string& pfad, long long blockanfang);

inline void prepost_ergebnis_zuweisen(int art, const std::string& pfad, long long blockanfang, int = 0) {
  prepost_ergebnis_einlesen(art, pfad, blockanfang);
}

// Whether a shown result has one value for each element (elementprepostergebnis) instead of one for each node.
bool elementweises_ergebnis(int schluessel);

// Stresses that are shown stand for the middle of each element, also where they were spread to its nodes. At its edge there is
// more of them.
bool elementmitten_gezeigt();

bool amplituden_gezeigt();  // of a random response

void ergebnis_defaultminmax_bestimmen();  // of the finite values that are shown, without nodes that no element has
void ergebnisse_spiegeln(float* punkt);   // at the mirror plane of the node store

// Offered, and not called yet.

// Event of a dialog: 11 also notes in the journal how the result is shown. A text with "1" in front asks for a new range.
int ergebnis_darstellen(int ereignis, std::string_view text);

}  // namespace korvex
