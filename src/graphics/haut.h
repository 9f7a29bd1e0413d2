// The visible faces of the model as arrays that OpenGL keeps: a model of a million faces is sent once and then only turned.
//
//   const Haut& haut = haut_bestimmen();   // as model, result and settings are now
//
// Nobody has to say what has changed. Each call reads the stores again, compares, and makes anew only what depends on the
// difference; the counters tell which arrays that were.
//
//   4---3      Every node has one corner for all its faces. A face takes its colour and its normal from the last corner of
//   | \ |      its triangles (2 3 1) (3 4 1), so each face has one of its corners for itself, or gets an extra one.
//   1---2      Faces that are cut, by the cutting plane or by a bound of the colour scale, bring corners of their own.
//
// While values of nodes are shown, quadratic faces and their edges run over their mid-side nodes.
//
// Edges are sorted as in graphics/netzkanten.h, so that each class of them can fade on its own.
#pragma once

#include <array>
#include <vector>

#include "graphics/netzkanten.h"
#include "graphics/zeichenliste.h"

namespace korvex {

constexpr unsigned ohne_ecke = ~0u;  // in `knotenecke`
struct Haut {
  std::vector<Ecke> ecken;
  std::vector<unsigned> dreiecke, linien;  // places in `ecken`
  std::vector<Kantenklasse> klassen;       // of the ends in `linien`
  std::vector<unsigned> knotenecke;        // the corner of each node, if it has one
  std::vector<int> staebe, punkte;         // display faces that are none: trusses and beams, point masses
  std::array<float, 3> unten, oben;        // the box around the corners
  int eckenstand = 0, dreiecksstand = 0, linienstand = 0;
};
const Haut& haut_bestimmen();
const Haut& haut_lesen();  // as it was determined last

// Display faces that name nodes or elements which are gone belong to another model: they are left out until new ones are made.
bool flaeche_gilt(const int* flaeche);

// The displayed value of a mid-side node; without one the mean of its edge's ends, so that a result at the corners alone fills
// the faces too.
float mittenwert(int mitte, const std::array<int, 2>& enden);

}  // namespace korvex
