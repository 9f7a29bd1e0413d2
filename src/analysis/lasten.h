// The conditions of the model at the current time: fixed degrees of freedom and the loads in the right-hand side.
//
//   randbedingungen_einbauen();            // knotenfixierung of every node, and bvek
//   matrix_und_vektor_erzeugen(...);
//
// A pressure on a side and the weight of an element become equal forces on the side's corners and the element's nodes.
#pragma once

namespace korvex {

void randbedingungen_einbauen();

// Factor of an amplitude record at time t; 1 for record 0.
//   table (0, 0) (1, 10):  t = 0.5 -> 5,  t = 3 -> 10
float amplitudenwert_bestimmen(float t, int amplitude);

// Force on each node: three floats. Side nodes and element nodes are counted arrays {n, nodes}.
void flaechenlast_auf_knoten_projizieren(int element, const int* seite, float druck, float* kraft);
void schwerkraft_auf_knoten_projizieren(int element, const int* knoten, const int* bedingung, float* kraft);

void elementvolumen_und_elementmasse(int element, const int* knoten, float* volumen, float* masse);

}  // namespace korvex
