// Small maths, and where a point lies in a line, a face or a solid: the base of every coupling weight.
//
//   float x[] = {2, 0, 1}, y[] = {0, 0, 0}, z[] = {0, 0, 0};   // entry 0: the point, then the corners
//   float t, abstand;
//   mpcwerte_auf_gerade_berechnen(x, y, z, &t, &abstand);       // t == 2, abstand == 1
//   mpcwerte_begrenzen(2, &t);                                  // t == 1: the nearest point of the line
//
// Local coordinates run from 0 to 1, with corner 1 at the origin:
//
//   3 triangle    xi, eta         P1 + xi (P2 - P1) + eta (P3 - P1)
//   4 face        s, t            (0,0) (1,0) (1,1) (0,1)
//   6 tetrahedron xi, eta, zeta   P1 + xi (P2 - P1) + eta (P3 - P1) + zeta (P4 - P1)
//   9 wedge       r, s, t         (0,0,0) (1,0,0) (0,1,0), then the same with t = 1
//  12 hexahedron  r, s, t         (0,0,0) (1,0,0) (1,1,0) (0,1,0), then the same with t = 1
//
// They are not clipped, since some callers ask how far outside a point lies; the distance is always that to the
// clipped point. Whoever makes weights clips first: mpcwerte_begrenzen.
#pragma once

#include <cmath>

namespace korvex {

constexpr int zwei_hoch(int n) { return n <= 0 ? 1 : n < 32 ? static_cast<int>(1u << n) : 0; }
constexpr long long fakultaet(long long n) { return n * (n + 1) / 2; }  // words of a packed symmetric n x n block
constexpr int maximum_bestimmen(int a, int b) { return a > b ? a : b; }
constexpr int minimum_bestimmen(int a, int b) { return a < b ? a : b; }
constexpr float float_maximum_bestimmen(float a, float b) { return a > b ? a : b; }
constexpr float float_minimum_bestimmen(float a, float b) { return a < b ? a : b; }
constexpr float quadrat(float x) { return x * x; }

inline float punktabstand(const float* p, const float* q) {
  const float summe = quadrat(p[0] - q[0]) + quadrat(p[1] - q[1]) + quadrat(p[2] - q[2]);
  return static_cast<float>(std::sqrt(static_cast<double>(summe)));
}
void vektor_normieren(int n, float* v);  // a vector shorter than 1e-12 becomes zero

// Normal of a face from its corners (from entry 0): 2 a line in the x-y plane, 3 or 6 a triangle, else four corners.
// einheit 0 gives the area vector, anything else unit length.
void flaechennormale_bestimmen(int einheit, int anzahl, const float* x, const float* y, const float* z, float* normale);

// Reference values of the flow quantities: three velocities, pressure, turbulent energy and its second quantity.
void stroemungsskalierung(float* skala);

// The distance of a degenerate target is 1e9: no match.
constexpr float kein_abstand = 1e9f;
void mpcwerte_im_dreieck_berechnen(const float* x, const float* y, const float* z, float* lokal, float* abstand,
                                   float* ebenenabstand);
void mpcwerte_im_viereck_berechnen(const float* x, const float* y, const float* z, float* lokal, float* abstand,
                                   float* ebenenabstand);
void mpcwerte_im_tetraeder_berechnen(const float* x, const float* y, const float* z, float* lokal, float* abstand);
void mpcwerte_im_prisma_berechnen(const float* x, const float* y, const float* z, float* lokal, float* abstand);
void mpcwerte_im_hexaeder_berechnen(const float* x, const float* y, const float* z, float* lokal, float* abstand);

// The same by shape: the corner count of a line or face (2, 3, 4) or the element type, of which the last two digits
// count (E_DREIECK3, E_VIERECK4, E_TETRAEDER4, E_KEIL6, E_HEXAEDER8 and the reduced ones). Other shapes give kein_abstand.
void mpcwerte_berechnen(int form, const float* x, const float* y, const float* z, float* lokal, float* abstand);
void mpcwerte_begrenzen(int form, float* lokal);                          // moves local coordinates into the shape
void mpcwerte_gewichten(int ecken, const float* lokal, float* gewichte);  // corner weights of a line or face; sum 1

// The box of all points to which a distance may be measured. That of a solid is larger than the solid.
void mpcwerte_kasten(int form, const float* x, const float* y, const float* z, float* unten, float* oben);

float vierecksumfang_berechnen(const float* x, const float* y, const float* z);  // corners from entry 1

// Offered, and not called yet.
void mpcwerte_auf_gerade_berechnen(const float* x, const float* y, const float* z, float* t, float* abstand);

// Ascending. Pairs are {count, value, key, value, key, ...}; equal keys keep their order.
// art 0 sorts the ints; any other art the floats, whose count is a float too.
void vektor_sortieren(int n, int* werte);
void feld_sortieren(int art, int* paare, float* gleitpaare);

// Three candidates wait in the entries 5 to 7 of three parallel arrays; into the entries 2 to 4 they go as 5 6 7 (art 0), as
// 5 7 6 (1) or as 6 5 7. The order with the shortest way round has no crossing edges.
void permutation_zuweisen(int art, float* werte, int* a, int* b);

}  // namespace korvex
