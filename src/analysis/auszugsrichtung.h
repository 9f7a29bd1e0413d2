// A part that leaves its mould along an axis has no hollow between two places of material:
//
//   energy   |\    /|          |\____/|      Each node takes the largest energy that lies before it or behind it on the axis,
//            | \__/ |   ───►   |      |      whichever is less.
//            +------+ axis     +------+
#pragma once

#include <vector>

#include "model/vektor.h"

namespace korvex {

// By node; only those with a volume are looked at.
void auszugsrichtung_beruecksichtigen(const Vektor& richtung, const std::vector<double>& volumen, std::vector<double>& energie);

}  // namespace korvex
