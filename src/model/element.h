// Elements: seven words and the nodes.
//
//   int neu[] = {E_VIERECK4, 17, property, 4, k1, k2, k3, k4};   // type, number, property, count, internal node indices
//   int e = element_schreiben(neu);
//   for (int i = 1; i <= 4; ++i) element_am_knoten(elementknoten_lesen(e)[i]);
//
//   word 0 mark · 1 type, negative = switched off · 2 external number · 3 property · 4 show word: 1 shown, -1 hidden,
//   0 deactivated · 5 display value · 6 count of the nodes, which follow: corners first
//
// In a batch run word 4 holds the place of the element's plastic state, or its proposed radius.
// Constraints take their numbers from the same range as elements.
#pragma once

#include "model/speicher.h"

namespace korvex {

int element_schreiben(const int* werte);
inline int element_anzahl() { return elementzeiger[0]; }
inline int* elementsatz(int element) { return satz_lesen(speicher[ELEMENTE], element); }
inline int element_markieren(int element, int flag) { return satz_markieren(speicher[ELEMENTE], element, flag); }

inline int elementtyp_lesen(int element) { return elementsatz(element)[1]; }
inline void elementtyp_aendern(int element, int schalter) {  // > 0 switches the element on, < 0 off
  int& typ = elementsatz(element)[1];
  if (schalter > 0) typ = typ < 0 ? -typ : typ;
  if (schalter < 0) typ = typ < 0 ? typ : -typ;
}
inline int elementnummer_lesen(int element) { return elementsatz(element)[2]; }
inline void elementnummer_modifizieren(int element, int nummer) { elementsatz(element)[2] = nummer; }
int maximale_elementnummer_bestimmen();  // constraints included; 0 when there is none
inline int elementproperty_lesen(int element) { return elementsatz(element)[3]; }
inline void elementproperty_aendern(int element, int property) { elementsatz(element)[3] = property; }
inline int* elementwort(int element, int wort, Wortsinn sinn) {
  wortsinn_pruefen(sinn);
  return elementsatz(element) + wort;
}
inline int elementshow_lesen(int element) { return *elementwort(element, 4, BEARBEITUNG); }
inline void elementshow_setzen(int element, int wert) { *elementwort(element, 4, BEARBEITUNG) = wert; }
inline int* element_plastizitaet(int element) { return elementwort(element, 4, RECHNUNG); }
inline float* element_optimierungsradius(int element) { return reinterpret_cast<float*>(elementwort(element, 4, RECHNUNG)); }
inline float* elementprepostergebnis(int element) { return reinterpret_cast<float*>(elementwort(element, 5, BEARBEITUNG)); }
inline float* elementschwerkraft(int element) { return reinterpret_cast<float*>(elementwort(element, 5, RECHNUNG)); }
inline int* elementknoten_lesen(int element) { return elementsatz(element) + 6; }  // {n, nodes}

// Kinds of element that use a node: 1 shells, 2 solids, 4 trusses and beams. Looks at every element.
int knotentyp_bestimmen(int knoten);

// Partner product, not saved: the class 1 to 10 in which an element is shown, 0 = none.
int element_tolvaredarstellen(int element);

// For whoever moves element records: neu[i] is the new index of element i, 0 = removed.
void elementbeiwerte_umnummerieren(std::span<const int> neu);
void elementbeiwerte_loeschen();

// Offered, and not called yet.
void element_tolvaredarstellung_einausblenden(int element, int klasse);
float* element_materialwinkel(int element);

}  // namespace korvex
