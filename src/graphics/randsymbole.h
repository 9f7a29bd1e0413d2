// Supports, loads and other conditions as symbols at their nodes and faces.
#pragma once

namespace korvex {

void randbedingungen_zeichnen();

}  // namespace korvex
