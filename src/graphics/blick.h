// Where the eye stands: the view lives in the settings (slots 503 to 534), is saved with the model, and is read afresh for
// every picture and every pick.
//
//   p_eye = zoom * Rz(alpha) Ry(beta) Rx(gamma) * (p + centre) + offset      the eye looks down -z, x is right, y is up
//
//         +--------------+  viewport: a square over the longer side of the window,
//      +--|--------------|--+  so that one scale serves both axes
//      |  |    window    |  |
//      +--|--------------|--+
//
//   Transformationsmatrix m;
//   transformationsmatrix_berechnen(m);
//   const Vektor auge = augpunkt(m, knotenort(k));      // behind the eye: auge.z > -m.nah
//   const Vektor bild = bildpunkt(m, auge);                             // points from the top left corner, not rounded
#pragma once

#include <cmath>

#include "model/vektor.h"

namespace korvex {

struct Transformationsmatrix {
  double zeile[3][4];       // model to eye
  double mitte_x, mitte_y;  // of the viewport, in points of the window
  double masstab;           // points of a length 1 at distance 1
  double nah;               // distance of the near plane
};
void transformationsmatrix_berechnen(Transformationsmatrix& m);

inline Vektor augpunkt(const Transformationsmatrix& m, const Vektor& p) {
  const auto zeile = [&](const double* r) { return r[0] * p.x + r[1] * p.y + r[2] * p.z + r[3]; };
  return {zeile(m.zeile[0]), zeile(m.zeile[1]), zeile(m.zeile[2])};
}
inline Vektor bildpunkt(const Transformationsmatrix& m, const Vektor& auge) {  // z stays
  const double f = m.masstab / (auge.z != 0 ? std::abs(auge.z) : m.nah);
  return {m.mitte_x + f * auge.x, m.mitte_y - f * auge.y, auge.z};
}

// The edges of the window that a point lies beyond, and the near plane, one bit each: what has a bit in common for all its
// corners is not seen. `reichweite` is how far something around the point reaches, in the model.
int jenseits(const Transformationsmatrix& m, const Vektor& p, double reichweite = 0);

double punkte_je_laenge();  // on the screen, of a length in the model at the distance of its centre

// Size of what keeps its size on the screen, such as symbols: times this, divided by the zoom.
float blickwinkel_beruecksichtigen();

void bildschirm_zentrieren();         // fits what is shown into the window
void anfangsbildschirm_zentrieren();  // fits an empty view to the nodes that the journal is about to create
bool blick_ist_eingepasst();          // nobody has zoomed or moved it since: it may be fitted anew
void erschienenes_einpassen();        // such a view makes room for a legend or a load beside it that has appeared

// The mouse. Moves count in points of the window.
void drehwinkel_berechnen(int hinunter, int nach_rechts);  // a degree for 5 points, about axes that are fixed on the screen
void mittelpunktsverschiebung_berechnen(int nach_rechts, int hinunter);
void zoom_berechnen(float faktor, int richtung);                   // about the centre
void zentrum_verlegen(const Vektor& p);                            // to this point of the model; the picture stays as it is
void fenstermittelpunkt(int* x, int* y, int* breite, int* hoehe);  // of the selection outline

// Settings from a file that would give no picture become ones that do.
void blick_berichtigen();

// Offered, and not called yet.
void zwinkel_berechnen(int x1, int y1, int x2, int y2);  // about the line of sight: a degree for 10 points

// The point as a whole pixel, and its depth in millionths: the largest is the nearest to the eye.
struct Bildschirmpunkt {
  int x, y, tiefe;
};
void bildschirmkoordinaten_bestimmen(const float* p, const Transformationsmatrix& m, Bildschirmpunkt& bild);

// The point in front of the eye, just behind the near plane, that is seen at this place of the window.
Vektor nearkoordinaten_bestimmen(double x, double y);

// The place of the window as one of the viewport, about the centre that both have.
Vektor ebenekoordinaten_bestimmen(int x, int y);

// The model transform as 4 x 4 floats, row by row; the second form adds the inverse behind it and gives 1 when there is none.
void matrix_transformation(float* matrix);
int matrix_zum_nach_vorne_schieben(float* matrizen);

}  // namespace korvex
