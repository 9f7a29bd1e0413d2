// Meshes in the formats of other programs, imported into a fresh model as the interface does it.
//
//   const Testnetz netz;
//   netz.importieren("$STRUCTURE\n$ELEMENT TYPE=TRIA3\n1 1 3 7\n$COOR\n" + gitterknoten("%i %f %f %f\n"));
//   elementnummern(1);   // {1, 3, 7}
//
// Every test takes its elements out of one lattice of 27 nodes, 1 apart. The number of a node between two others is the
// mean of theirs.
//
//   25--26--27
//   22  23  24     top, then the middle with 10 to 18
//   19--20--21
//
//    7---8---9
//    4   5   6     bottom
//    1---2---3
#pragma once

#include <algorithm>
#include <random>
#include <string>
#include <vector>

#include "formats/deck.h"
#include "formats/modellimport.h"
#include "model/element.h"
#include "model/topologie.h"
#include "model/knoten.h"

struct Testnetz : Testdeck {
  Testnetz() : Testdeck(IMPORT) {}

  int importieren(const std::string& text) const {
    korvex::daten_initialisieren();
    schreiben("netz.dat", text);
    return korvex::modell_importieren(pfad("netz.dat"));
  }
};

// `muster` has a number and three coordinates.
inline std::string gitterknoten(const char* muster) {
  std::string text;
  for (int i = 0; i < 27; ++i) text += korvex::formatiert(muster, i + 1, i % 3, i / 3 % 3, i / 9);
  return text;
}

inline std::vector<int> elementnummern(int element) {
  const int* knoten = korvex::elementknoten_lesen(element);
  std::vector<int> nummern;
  for (int i = 1; i <= knoten[0]; ++i) nummern.push_back(korvex::knotennummer_lesen(knoten[i]));
  return nummern;
}

inline bool kantenmitten_stimmen(int element) {
  const std::vector<int> k = elementnummern(element);
  return std::ranges::all_of(korvex::kantenmitten(korvex::elementtyp_lesen(element)), [&](const korvex::Kantenmitte& m) {
    return 2 * k[m.knoten - 1] == k[m.ecke1 - 1] + k[m.ecke2 - 1];
  });
}

// A file as a broken disk or a hurried editor leaves it: some characters are others, and often the end is missing.
inline std::string verstuemmelt(std::string text, std::mt19937& zufall) {
  for (int i = 0; i < 5; ++i) text[zufall() % text.size()] = "0123456789-+*.,$&!= \n\t\xff"[zufall() % 23];
  return text.substr(0, text.size() - zufall() % (zufall() % 2 ? text.size() : 1));
}
