// Node results of one output moment: where the values come from, and their blocks in the result file.
//
//   float u[6];
//   knotenverschiebung_zuweisen(knoten, u);                               // by internal index
//   binaere_knotenergebnisse(0, 1 << KG_VERSCHIEBUNG, zeit, "teil.bof");  // all nodes, ascending by their number
//
// Reactions, contact forces and node stresses must have been computed for this moment: `ergebnisdatei_schreiben` does.
#pragma once

#include <string>
#include <vector>

#include "formats/bof_datei.h"
#include "model/anforderung.h"

namespace korvex {

// Each source fills six values; places without one are 0.
void knotenverschiebung_zuweisen(int knoten, float* werte);
void knotentemperaturen_zuweisen(int knoten, float* werte);
void knotenstroemungsgroessen_zuweisen(int knoten, float* werte);
void knotenprozessor_zuweisen(int knoten, float* werte);
void knotenreaktionskraefte_zuweisen(int knoten, float* werte);
void knotengeschwindigkeit_zuweisen(int knoten, float* werte);
void knotenbeschleunigung_zuweisen(int knoten, float* werte);
void fluidanteil_zuweisen(int knoten, float* werte);  // level set and 1 where there is fluid
void optimierungsdichte_zuweisen(int knoten, float* werte);
void knotenrotation_zuweisen(int knoten, float* werte);
void knotenkontaktkraefte_zuweisen(int knoten, float* werte);

// What is listed in an output: the user's number and the index in the store, ascending by number.
struct Ausgabepaar {
  int nummer, index;
};
std::vector<Ausgabepaar> ausgabeknoten(int knotenset);  // 0 = all nodes
void ausgabepaare_sortieren(std::vector<Ausgabepaar>& liste);

Bofschritt ausgabeschritt();                                                                       // what this run writes
bool binaere_knotenergebnisse(int knotenset, int groessen, float zeit, const std::string& datei);  // false = not written

}  // namespace korvex
