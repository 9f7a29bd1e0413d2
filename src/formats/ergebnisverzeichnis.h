// The results index of the model store: which blocks the open result file holds.
//
//   ergebniskopf_einlesen("teil.bof");          // one record per block, then one with the path
//   const int* block = ergebnis_lesen(1);       // {count, start, key, case, layer, time, title, name, step, start beyond 2^32}
//   float u[3];
//   knotenergebnisse_lesen(4711, ergebnisanfang(1), "teil.bof", u);
//
// Titles and names are packed texts, blocks start at a word of the file.
#pragma once

#include <cmath>
#include <span>
#include <string>

#include "formats/bof_datei.h"
#include "model/text.h"

namespace korvex {

int ergebniskopf_einlesen(const std::string& pfad);  // 0 = the file cannot be opened, the index stays
std::string ergebnispfad();                          // of the open file; empty: there is none

// What has become of the file since its index was read. It has grown when its run goes on.
enum Ergebniszustand { ERGEBNISSE_GLEICH, ERGEBNISSE_GEWACHSEN, ERGEBNISSE_ANDERE, ERGEBNISSE_FORT };
Ergebniszustand ergebniszustand_bestimmen(const std::string& pfad);

long long ergebnisanfang(int ergebnis);  // start of a listed block, also in files above 8 GB

Bofschritt ergebnisschritt(int ergebnis);  // of a listed block

// A random response stores the squares of its displacements and stresses: what the open file holds is shown as their roots.
bool ergebnis_quadriert(const Bofblock& block);
inline float ergebniswert(int wort, bool quadriert) {
  const float wert = integer2float(wort);
  return quadriert ? std::sqrt(wert) : wert;
}

// The values of a node's row, roots where it holds squares, as many as there is room for; 1 = found. A negative number asks for
// an element: zeros where the block holds stresses at element nodes and not at centres.
int knotenergebnisse_lesen(int nummer, long long blockanfang, const std::string& pfad, std::span<float> werte);

// Offered, and not called yet.
int elementergebnisse_lesen(int nummer, long long blockanfang, const std::string& pfad, std::span<float> werte);
void ergebnis_auswaehlen(const char* text);  // marks the block whose number follows the first 11 characters

}  // namespace korvex
