// Pressures that act inside the part, where two solids meet, instead of on its surface.
#pragma once

namespace korvex {

void inneren_druck_melden();

}  // namespace korvex
