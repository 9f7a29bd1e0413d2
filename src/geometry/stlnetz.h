// Work store in which every import ends: points, surface elements, and the tetrahedra that fill them.
//
//   stlfelder_definieren(1);
//   const int a = stlknoten_schreiben({0, 0, 0}), b = ..., c = ...;
//   const int e = stlelement_schreiben({a, b, c, 0}, 1);            // a triangle of group 1
//   viewer_stldatei_elemente_nachbarelement_bestimmen();            // geometry/stlflaechen.h
//   stlelement(e).nachbarn[0];                                      // the element across its edge a-b, 0 = none
//   viewer_stldatei_elemente_schreiben(...);                        // geometry/stlmodell.h: into the model
//   stlfelder_definieren(0);
//
// Records count from 1. Corners run counter-clockwise, seen from outside. A group is a plane face, a part, or whatever the
// import that fills the store divides its elements into; 0 = none yet.
#pragma once

#include "geometry/kantennetz.h"
#include "model/vektor.h"

namespace korvex {

struct Stlelement {
  Ecken ecken;  // the fourth one of a triangle is 0
  Ecken nachbarn = {};
  int gruppe = 0;
  bool volumen = false;  // a tetrahedron
  int bauteil = 0;       // of the file. A part can only be hollow where another surface of its component lies
};

void stlfelder_definieren(int flag);  // 1 creates the store empty, 0 frees it

int stlknoten_anzahl();
int stlknoten_schreiben(const Vektor& ort);  // returns the index
const Vektor& stlknoten(int i);              // valid until the next node is written
void stlknoten_anpassen(int i, const Vektor& ort);

// The point of the surface halfway between two nodes. Without one the edge is straight.
void stlkantenmitte_schreiben(int a, int b, const Vektor& ort);
const Vektor* stlkantenmitte(int a, int b);  // valid until the next one is written

int stlelement_anzahl();
int stlelement_schreiben(const Ecken& ecken, int gruppe, bool volumen = false);
Stlelement& stlelement(int i);  // valid until the next element is written

void stlelement_anzahl_anpassen(int n);  // drops the elements behind n
void stlelemente_bis_loeschen(int n);    // drops the first n; the others move up
void stlknoten_aufraeumen();             // drops the nodes that no element uses; all edges are straight then

// The triangles of a surface element: f(a, b, c).
template <class Funktion>
void dreiecke_besuchen(const Ecken& e, Funktion f) {
  f(stlknoten(e[0]), stlknoten(e[1]), stlknoten(e[2]));
  if (e[3]) f(stlknoten(e[2]), stlknoten(e[3]), stlknoten(e[0]));
}

int groesste_stlgruppe();
Vektor stlnormale(int element);  // length = twice the area

// Offered, and not called yet.
void stlelement_ausgeben(int i);  // for inspection, on standard output

}  // namespace korvex
