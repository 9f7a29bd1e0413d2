// The section of a shell: what its layers answer to the strains of the mid-surface.
//
// Strains of the mid-surface and their resultants, in the frame of the point:
//   0-2 membrane xx, yy, xy    3-5 curvature xx, yy, xy    6-7 transverse shear xz, yz
// A strain at height z above the middle is membrane + z * curvature. Strains and stresses of a material point are ordered
// xx, yy, xy, xz, yz with engineering shear. A layer's material angle turns from e1 towards e2 of the frame.
//
//   const Schnittort ort = {property, {temperatur, temperatur}, 0, 0};
//   Schalenschnitt s;
//   schnitt_bestimmen(ort, &s);                          // once where nothing changes with the strains
//   schnittkraefte_bestimmen(s, dehnung, kraft);
#pragma once

#include <algorithm>
#include <array>

#include "elements/logdehnung.h"
#include "elements/plastizitaet.h"
#include "model/property.h"
#include "model/text.h"
#include "model/vektor.h"

namespace korvex {

struct Schicht {
  int nummer;  // from 0, the lowest
  double unten, oben;
  int punkte;  // of the rule through its thickness
  int material;
  double winkel;    // degrees
  int normale = 3;  // the axis of the material that stands on the sheet; the other two lie in it, in turn

  std::array<double, 3> momente() const {  // integrals of 1, z and z^2 across the layer
    const double a = unten, b = oben;
    return {b - a, (b * b - a * a) / 2, (b * b * b - a * a * a) / 3};
  }
};

struct Schnittort {
  int property;
  double temperatur[2];                 // at the bottom and at the top
  double dicke;                         // of a solid computed as a shell, which is one layer; 0: the property's layers hold
  double winkel;                        // by which all layers are turned
  int normale = 3;                      // of a solid: see Schicht
  std::array<double, 5> woelbung = {};  // of the unloaded surface: curvature xx, yy, twice xy; how far its directors lean

  double temperatur_bei(double z) const {
    const double oben = dicke > 0 ? 0.5 + z / dicke : 0;
    return (1 - oben) * temperatur[0] + oben * temperatur[1];
  }
};

struct Schalenschnitt {
  double steifigkeit[8][8], waerme[8];
};

// 5 x 5 matrix of plane stress with transverse shear; 0 = the material has no usable elastic values.
int schale_materialmatrix(int material, double winkel, double temperatur, double* matrix, int normale = 3);
int schale_temperaturdehnung(int material, double winkel, double temperatur, double* dehnung,
                             int normale = 3);  // 1 = there is one

double schale_dickendehnung(const Schicht& s, double temperatur, const double* spannung);  // elastic and thermal

// What a layer sees of a strain: a logarithmic one where strains are large and it can yield. The stress it answers with has to
// be turned back then (elements/logdehnung.h); D is 5 x 5, or null.
struct Schichtdehnung {
  double dehnung[5];
  bool logarithmisch;
  Logdehnung log;
};
Schichtdehnung schichtdehnung_bestimmen(int material, double temperatur, bool endlich, const double* dehnung);
void schichtspannung_umrechnen(const Schichtdehnung& d, double* spannung, double* D);

// Point i of the Gauss rule with m = 1 to 5 points across a layer: height from -0.5 to 0.5 of its thickness.
void schale_stuetzstelle_normale(int i, int m, double* zeta, double* gewicht);

// The elastic section. 0 = a layer has no usable elastic values, or there is no layer.
int schnitt_bestimmen(const Schnittort& ort, Schalenschnitt* schnitt);
void schnittkraefte_bestimmen(const Schalenschnitt& schnitt, const double* dehnung, double* kraft);

// The section at integration point `punkt` of an element with plastic states. fliessen: its layers yield and their states
// move on, and the stiffness is the tangent; otherwise it answers elastically with the plastic strains it has.
int plastischer_schnitt_bestimmen(const Schnittort& ort, const Plastizitaetsfeld& feld, int punkt, bool fliessen,
                                  const double* dehnung, Schalenschnitt* schnitt, double* kraft);

// Degrees from e1 towards e2, two directions in the surface, to where the angles of the layers begin: axis 1 of the section's
// coordinate system, laid into the surface. Without a system that is e1.
double schichtbezug(int property, const Vektor& e1, const Vektor& e2);

// A solid's material has three axes in space, and any of them can stand on the sheet that it is computed as.
struct Faserlage {
  double winkel;
  int normale;
};
Faserlage faserlage_bestimmen(int property, const Vektor& e1, const Vektor& e2);

// Calls f(schicht) from the lowest layer up.
template <class F>
void schichten_durchlaufen(int property, F f) {
  const int *werte = propertywerte_lesen(property), material = propertymaterial_lesen(property);
  Schicht s{0, 0, -schalendicke(property) / 2, 2, material, 0};
  const auto aufsetzen = [&](double dicke, int punkte) {
    s.unten = s.oben;
    s.oben += dicke;
    s.punkte = std::clamp(punkte, 1, 5);
    f(s);
    ++s.nummer;
  };
  if (material > 0 && werte && werte[0] > 0) aufsetzen(i2f(werte + 1), werte[0] > 1 ? werte[2] : s.punkte);
  for (const Laminatlage& l : lagen_lesen(property)) {
    s.material = l.material, s.winkel = l.winkel;
    aufsetzen(l.dicke, l.punkte);
  }
}

template <class F>
void schichten_durchlaufen(const Schnittort& ort, F f) {
  if (ort.dicke > 0)
    f(Schicht{0, -ort.dicke / 2, ort.dicke / 2, 5, propertymaterial_lesen(ort.property), ort.winkel, ort.normale});
  else
    schichten_durchlaufen(ort.property, [&](Schicht s) {
      s.winkel += ort.winkel;
      f(s);
    });
}

}  // namespace korvex
