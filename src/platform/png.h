// Pictures as PNG files.
#pragma once

#include <string>

#include "platform/bild.h"

namespace korvex {

std::string png_inhalt(const Bild& bild);  // one pixel each, whatever the scale; empty on an error

}  // namespace korvex
