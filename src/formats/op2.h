// The mesh that a binary result file (.op2) carries in its tables GEOM1 and GEOM2.
#pragma once

#include <string>

#include "formats/nastran_knoten.h"

namespace korvex {

// Mode 0: 1 when the file holds a table of elements; the model stays as it is.
// Mode 1: reads its nodes, shells and solids behind the model at hand; 0.
int geometrie_aus_op2_datei(int modus, const std::string& pfad);

// The axes along which the values of the file count, for the nodes of the model: interne_knotennummer must stand. None: the file
// has no nodes.
std::optional<Knotensysteme> op2_knotensysteme(const std::string& pfad);

}  // namespace korvex
