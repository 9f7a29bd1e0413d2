// Work store of the plane mesher: the loops around a region, and the elements that fill it.
//
//     4---7---3     const float rs[] = {0, 0}, xyz[] = {10, 0, 5};
//     |       |     geofelder_definieren(1);
//     8       6     geoknoten_schreiben(k, rs, xyz);           // nodes 1 to 8 in order, k = 0 or a number of the caller's own
//     |       |     georing_schreiben(1, 8);                   // closes the loop; holes are loops of their own
//     1---5---2     if (region_fuellen() == 0) ...             // geometry/region.h
//                   geoelement_lesen(1, &c1, &c2, &c3, &c4);
//                   geofelder_definieren(0);
//
// (r, s) is the place in the plane, in units of the element size. (x, y, z) belongs to the caller: the mesher gives a new
// node (r, s, 0), and whoever laid the region flat puts it back. New nodes follow those of the loops and have number 0.
//
// Records count from 1. Reading or changing one behind the last does nothing.
#pragma once

#include <string>

namespace korvex {

void geofelder_definieren(int flag);  // 1 creates the store empty, 0 frees it
void geofelder_auf_null_setzen();
void geofronten_auf_null_setzen();

int geoknoten_anzahl();
int geoelement_anzahl();
int geofront_anzahl();

int geoknoten_schreiben(int nummer, const float* rs, const float* xyz);  // returns the index
void geoknoten_lesen(int i, int* nummer, float* rs, float* xyz);
void geoknoten_modifizieren(int i, int nummer, const float* rs, const float* xyz);

// Corners run counter-clockwise; corner 4 of a triangle is 0.
int geoelement_schreiben(int ecke1, int ecke2, int ecke3, int ecke4);
void geoelement_lesen(int i, int* ecke1, int* ecke2, int* ecke3, int* ecke4);

// An edge of the region that is still to be filled, which lies on its left. The previous edge ends where this one starts.
int geofront_schreiben(int anfang, int ende, int vorige, int naechste);
void geofront_lesen(int i, int* anfang, int* ende, int* vorige, int* naechste);
void georing_schreiben(int erster, int letzter);  // a closed loop through these nodes

// The place of the component that a face record belongs to; false when it stands where it was drawn.
bool randknoten_koordinatensystem_wechsel(const int* flaeche, float* lage);

// Offered, and not called yet.
void geoelement_modifizieren(int i, int ecke1, int ecke2, int ecke3, int ecke4);
void geofront_modifizieren(int i, int anfang, int ende, int vorige, int naechste);

// Where a component stands in its assembly: x axis, y axis, z axis, origin.
constexpr int lagewerte = 12;
void geoknoten_koordinatensystem_wechseln(float* punkt, const float* lage);

// For inspection: the region as a keyword deck (1 = written), and single records on standard output.
int geonetz_ausgeben(const std::string& pfad);
void geoknotendaten_ausgeben(int i);
void geoelementdaten_ausgeben(int i);
void geofrontdaten_ausgeben(int i);

}  // namespace korvex
