// What every tool that makes elements needs: the element itself, its property, its orientation, and the plane or the edge
// that it is to fill.
//
//   int name[66];
//   character2integer("BLECH", name);
//   name[0] = -name[0];                                    // a name, and no index
//   const int p = property_anlegen(NEUE_SCHALE, name);     // BLECH, made with default values when it is missing
//   const int knoten[] = {k1, k2, k3, k4};
//   element_anlegen(E_VIERECK4, ++nummer, p, knoten);
#pragma once

#include <span>
#include <vector>

namespace korvex {

// Appends an element that is shown and counted at its nodes. The nodes may not stand in the element store, which moves.
int element_anlegen(int typ, int nummer, int property, std::span<const int> knoten);

// The reference is an index, or a packed name with a negative word count, which becomes positive. Returns the index; 0 when
// there is no such property and no such kind to make one of.
enum Propertyvorlage { NEUE_SCHALE = 10, NEUER_SOLID = 20, NEUER_STAB = 30, NEUER_BALKEN = 40, NEUE_MASSE = 90 };
int property_anlegen(int vorlage, int* verweis);

// The property of elements without one: PTUBE, PBAR, PSHELL or PSOLID, with an id "PSHELL_17". Made when missing.
int zusatzproperty_bestimmen(int typ, int id);
int propertytyp_des_elements(int typ);  // the kind of property that it usually has

// Gives the mirrored copy of an element the orientation of its source: {type, number, property, n, nodes}.
void gespiegelte_knoten_anpassen(int* satz);
void elementknoten_spiegeln(int typ, int* knoten);  // the same for {n, nodes}

// For readers: other programs list the nodes of a solid from the other side too, which gives a negative volume here.
void umgestuelpte_knoten_anpassen(int* satz);  // what is no solid, or has the right orientation, stays

// Corner i of {n, nodes} becomes the one that was ecken[i - 1]. A mid-side node stays on its edge, wherever this comes to stand.
void elementecken_umstellen(int typ, const int* ecken, int* knoten);

// 0 = closed loops in one plane · 1 = open or branching: `anzahl` nodes, listed in a journal entry · 2 = no common plane
constexpr int OFFENE_UMRANDUNG = 30522;
int ebene_flaeche_lineinzug_geschlossen(int* anzahl, float* ebene);

// Where division point c of n lies on an edge, from 0 to 1. The last part is `verzerrung` times as long as the first; with
// a negative value both ends are |verzerrung| times as long as the middle.
//
//   verzerrungsfaktor(1, 2, 2.f)  == 1/3      |---|------|
//   verzerrungsfaktor(1, 4, -2.f) == 1/3      |------|---|---|------|
float verzerrungsfaktor(int c, int n, float verzerrung);

// Offered, and not called yet.

// Mean normals at the nodes of the shells that a journal entry lists behind its first `kopf` values. The table has 4 x
// knoten_anzahl() + 1 floats: from 4 (k - 1) + 1 on {elements at node k, x, y, z}. Returns the node count.
int element_erzeugen_parallel_normalen(int kopf, const int* eintrag, float* tabelle);

// The plane of the marked line elements, 32 floats:
//
//     4-------3    0 first axis · 3 second axis · 6 normal · 9 origin ·
//   t |   o   |    12 the corners 1 to 4 of the rectangle around them, {x, y, z, s, t} each
//     1-------2
//         s
int transformationmatrix_in_ebene(float* ebene);  // axes and origin alone; 1 = all lines are parallel

}  // namespace korvex
