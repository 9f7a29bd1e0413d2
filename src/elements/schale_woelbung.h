// What curvature has to do with stretching.
//
//     ____       A fibre above the middle of a curved shell is longer by z / R. Where all fibres stretch alike the surface
//   /  __  \     turns, and the shell gets thinner or, when it is warm, thicker. So a membrane strain without any stress
//  | /    \ |    gradient has a curvature strain, and where directors lean a shear strain.
//
//   const Woelbungsanteil w = woelbungsanteil_bestimmen(ort);   // ort.woelbung says how the unloaded surface is curved
//   woelbung_abziehen(w, dehnung);                              // leaves what the layers see
//   ...                                                         // stiffness and resultants of the section
//   woelbung_zurueckgeben(w, &schnitt, kraft);                  // the same for the strains as they were
#pragma once

#include "elements/schale_schnitt.h"

namespace korvex {

struct Woelbungsanteil {
  bool eben;            // nothing comes off
  double anteil[5][3];  // [i][j]: of strain 3 + i for a membrane strain j
};
Woelbungsanteil woelbungsanteil_bestimmen(const Schnittort& ort);
void woelbung_abziehen(const Woelbungsanteil& w, double* dehnung);
void woelbung_zurueckgeben(const Woelbungsanteil& w, Schalenschnitt* schnitt, double* kraft);

// Curvature strain of a layer that grows warm by these strains in its plane, as the layers see it.
std::array<double, 3> waermekruemmung_bestimmen(const Schnittort& ort, const double* dehnung);

}  // namespace korvex
