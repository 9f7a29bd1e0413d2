// Entries of the journal that no dialog of the window writes: CAD geometry, joints, streamlines, ground, fatigue log. Whoever
// writes one sees its picture, most of them in files only. An open dialog may use the same keys for its own: it is asked first.
#pragma once

#include <span>

#include "graphics/eintragsbilder.h"

namespace korvex {

extern const std::span<const Vorschau> uebrige_vorschauen;

}  // namespace korvex
