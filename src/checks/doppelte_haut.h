// A sheet that was drawn as a body, and meshed as the skin of that
//
//   ┌───────────────┐  ↕ t     Both sides are shells of the thickness t. They lie in each other, and the sheet is there twice.
//   └───────────────┘
#pragma once

namespace korvex {

void doppelte_haut_melden();

}  // namespace korvex
