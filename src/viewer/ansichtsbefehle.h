// What the buttons of the menu bar do with the view.
#pragma once

namespace korvex {

void ansichtswinkel_zeigen();  // in their entry, after the view was turned

}  // namespace korvex
