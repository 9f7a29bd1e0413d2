// Stress states: principal and von Mises stresses, the frame of a surface and the stresses in it.
//
//   float s[6] = {0, 0, 50};
//   hauptspannungen_bestimmen(2, s);   // s = {50, -50, 0}
//
// A solid point has six values (xx, yy, zz, xy, xz, yz), a plane state three (x, y, xy), a shell point the plane
// states of both surfaces. Magnitudes up to 1e-6 count as zero.
#pragma once

#include <array>

namespace korvex {

inline std::array<float, 6> ebener_tensor(const float* ebene) { return {ebene[0], ebene[1], 0, ebene[2], 0, 0}; }

// Dimension 2: s = {larger, smaller, 0}; dimension 3: the three in descending order, s[3..5] minus infinity.
void hauptspannungen_bestimmen(int dimension, float* s);
void lstdatei_hauptspannungen_bestimmen(int art, float* ergebnis, const float* spannungen);  // 2 shell, 3 solid
float lstdatei_misesspannung_bestimmen(const float* s);

// Rows e1, e2 in the surface, e3 its unit normal; e1 is the global x axis laid into the surface.
void oberflaechenkoordinatensystem_bestimmen(const float* normale, double* achsen);

void lstdatei_oberflaechenspannungen_bestimmen(float* ebene, const float* spannungen, const float* normale);

// The surface stress that slot 631 selects (11 to 16) as a display value; component 16 uses `spannungen` as scratch.
void vergleich_oberflaechenspannungen_bestimmen(const float* normale, float* spannungen, float* wert);

}  // namespace korvex
