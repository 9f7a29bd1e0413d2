// Faces of elements: which ones lie between nodes, which are outer ones, how large they are, and where a node stands over them.
//
// A face is a number, element x 10 + side.
//
//   const std::vector<int> flaechen = aussenseiten(seiten_zwischen(knoten, netz));
//   const Flaechensuche suche = seitensuche_bilden(flaechen);
//   const Flaechentreffer t = naechste_flaeche(suche, knotenkoordinaten(k));
//   Formpunkte seite = seite_lesen(flaechen[t.flaeche - 1]);
//   formpunkt_setzen(seite, 0, k);
//   if (formgewichte_bestimmen(seite, gewichte)) hebel_bestimmen(seite, gewichte);   // from its place in the face to the node
//
// `verformt`: as they are in the run, else as in the model.
#pragma once

#include <span>
#include <vector>

#include "mesh/flaechensuche.h"
#include "mesh/mpcgewichte.h"
#include "model/topologie.h"
#include "model/vektor.h"

namespace korvex {

int seitenanzahl(int element);  // a sheet has one, a beam none
bool ist_blech(int seite);

// Those that have all their corners among these nodes, ascending.
std::vector<int> seiten_zwischen(std::span<const int> knoten, const Knotenelemente& netz);
std::vector<int> aussenseiten(std::vector<int> seiten);                                     // without those that two solids share
std::vector<int> aussenseiten_an(std::span<const int> knoten, const Knotenelemente& netz);  // with one of these nodes or more

Flaechensuche seitensuche_bilden(std::span<const int> seiten, bool verformt = false);

Vektor verschiebung(int knoten);
Vektor knotenort(int knoten, bool verformt);
Formpunkte seite_lesen(int seite, bool verformt = false);
void punkt_setzen(Formpunkte& seite, int i, int knoten, bool verformt);
inline int naechste_ecke(const Formpunkte& seite, int ecke) { return ecke % seite.ecken + 1; }
// Faces go on smoothly from each other where the cosine between them is larger: twelve are a circle.
constexpr double glatt_weiter = 0.85;

Vektor seitenmitte(const Formpunkte& seite);                   // of its corners
Vektor seitennormale(const Formpunkte& seite, bool verformt);  // into a solid, and where a sheet looks
Vektor flaechenvektor(const Formpunkte& seite);                // the same as in the model, as long as the face is large

// Of a triangle the longest edge, else the way from the first corner to the third.
double seitengroesse(const Formpunkte& seite, bool verformt = false);

// From its place in the face to the node that is point 0.
Vektor hebel_bestimmen(const Formpunkte& seite, const float* gewichte, bool verformt = false);

}  // namespace korvex
