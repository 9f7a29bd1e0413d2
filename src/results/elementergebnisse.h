// Element results of one output moment: stresses at output points, layer by layer for shells, and beam radii.
//
//   float s[12];
//   elementspannungen_bestimmen(AP_MITTELPUNKT, 1, 1, element, s);    // 6 stresses, then strains
//   binaere_elementergebnisse(0, AP_ELEMENTKNOTEN, 1 << EG_SPANNUNG, zeit, "teil.bof");
#pragma once

#include <string>
#include <vector>

#include "results/knotenergebnisse.h"

namespace korvex {

enum Ausgabepunkt { AP_MITTELPUNKT = 1, AP_ELEMENTKNOTEN = 2, AP_INTEGRATIONSPUNKT = 3 };
constexpr int elementergebnis_woerter = 12, groesste_punktzahl = 27;

// Elements without results leave zeros. Layer 1 is a shell's lower surface; the other elements know no layers. Several points
// from this one on, one behind the other, come faster at once.
void elementspannungen_bestimmen(int art, int schicht, int punkt, int element, float* werte, int anzahl = 1);
void balkenradien_zuweisen(int element, float* werte);  // one value
int ausgabepunkt_anzahl(int art, int element);
int elementschichten(int element);  // of a shell without a property 0

// The elements of a set (0 = all) that carry structure, ascending by number.
std::vector<Ausgabepaar> ausgabeelemente(int elementset);
int schicht_anzahl(const std::vector<Ausgabepaar>& elemente);
// Keeps the elements that have stresses in this layer; returns the number of their output points.
long long dimension_der_elementergebnisse_bestimmen(int schicht, int art, std::vector<Ausgabepaar>& elemente);

// false = not written
bool binaere_elementergebnisse(int elementset, int art, int groessen, float zeit, const std::string& datei);

}  // namespace korvex
