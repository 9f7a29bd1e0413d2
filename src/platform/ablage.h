// The clipboard.
#pragma once

#include <string>

#include "platform/bild.h"

namespace korvex {

bool ablage_text_setzen(const std::string& text);
bool ablage_text_lesen(std::string& text);  // false: there is no text
bool ablage_bild_setzen(const Bild& bild);  // as image/png

}  // namespace korvex
