// The plane-meshing tool: fills the region between marked line elements.
//
//   float ebene[32];
//   int offene;
//   if (ebene_flaeche_lineinzug_geschlossen(&offene, ebene) == 0) {   // editing/elementbau.h
//     geofelder_definieren(1);
//     if (ebene_vernetzen(ebene) == 0) ...                            // read the result: geometry/geonetz.h
//     geofelder_definieren(0);
//   }
#pragma once

namespace korvex {

// Elements are as long as the marked ones on average. Work nodes of the boundary have the index of their model node as
// number, inner ones 0. The marks are removed. 0 = filled, else the work store is of no use.
int ebene_vernetzen(const float* ebene);

}  // namespace korvex
