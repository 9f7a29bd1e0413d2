// Replaces the facets of a file by quadrilaterals and triangles of one size, face by face.
//
//   viewer_stldatei_elemente_nachbarelement_bestimmen();
//   stlelemente_ausrichten();                                  // all in geometry/stlflaechen.h
//   viewer_stldatei_elemente_ebene_flaechen(EBENE_FLAECHEN);
//   viewer_stldatei_flaechen_vernetzen();                      // elements of about size 1
//   viewer_stldatei_elemente_nachbarelement_bestimmen();
//   viewer_stldatei_nach_kleine_elementekanten_loeschen();     // geometry/stlpflege.h
//
//   +-----------+      +--+--+--+--+      An edge that is too long is divided once, for all faces that meet there.
//   |         / |      |  |  |  |  |
//   |      /    |  ->  +--+--+--+--+
//   |   /       |      |  |  |  |  |
//   +-----------+      +--+--+--+--+
#pragma once

namespace korvex {

// Returns how many faces kept their facets, since their outline crosses itself in the plane. They
// still fit to the others.
int viewer_stldatei_flaechen_vernetzen();

// Offered, and not called yet.
// The facets themselves with no edge between faces longer than 1.5; edges within a face stay.
void viewer_stldatei_grosse_elementekanten_zerlegen();

}  // namespace korvex
