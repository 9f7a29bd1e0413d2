// The last step after new faces have been meshed: where they were narrow, or ended in many small edges, elements are bad.
#pragma once

namespace korvex {

// Draws short edges together where the surface keeps its shape, and rearranges bad elements that lie in one plane. Needs the
// neighbours of the work store; neighbours and groups are gone afterwards.
void viewer_stldatei_nach_kleine_elementekanten_loeschen();

// For a closed surface whose tetrahedra a run refuses: without the edges and triangles that leave no room for better ones. Needs
// the neighbours; neighbours, groups, components and bent edges are kept.
void stloberflaeche_putzen();

// Offered, and not called yet.
// For facets before they are meshed: only edges of less than a tenth of the element size.
void viewer_stldatei_vorab_kleine_elementekanten_loeschen();

}  // namespace korvex
