// What the buttons of the menu bar do with the view, and what they show of it.
#pragma once

namespace korvex {

void ansichtswinkel_zeigen();  // in their entry, after the view was turned
void ansicht_anzeigen();       // angles and perspective, after a model file has brought its own

}  // namespace korvex
