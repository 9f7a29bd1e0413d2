// How tight a pin is in its hole.
//
// Coarse triangles know their round surface badly: a single gap is wrong by a part of what it stands out over them. But where
// there is play, the places agree on it, and all have their mean. Where the gaps scatter more than they are wide the pin fills
// its hole. Between these it touches one side. Each pin is judged on its own, or a tight one would glue the loose one beside it.
#pragma once

#include "contact/nahtteil.h"

namespace korvex {

// Each node gets the gap that counts for it.
void spiel_ausgleichen(Nahtteil& a, Nahtteil& b);

}  // namespace korvex
