// Surface frames in the short form that result files hold, and those of weld seams.
//
//   float rahmen[9], gepackt[3];                          // one number for each axis of the model:
//   normale_komprimieren(1, rahmen, gepackt);             // 0.1 signs | 600 of the first axis | 800 of the normal
#pragma once

#include <string>
#include <vector>

namespace korvex {

// Rows: first axis, second axis, normal. Mode 1 packs the first and the last one, to three digits; any other mode gives all back.
void normale_komprimieren(int modus, float* rahmen, float* gepackt);

// As the partner writes them beside its results. Records of one node hang together: the last one knows its predecessor, counted
// from 1. Slot 814 tells afterwards whether there was a file.
struct Nahtrahmen {
  int knoten, naht, vorheriger;
  float gepackt[3];
};
int normalenfeld_schreiben(const std::string& pfad, std::vector<Nahtrahmen>& saetze);  // the number of its data lines

}  // namespace korvex
