/*
 * Hands texts and pictures on to the current anschluss(); a picture travels as PNG, and one that
 * yields no PNG data gives false.
 */
#include "platform/ablage.h"

#include "platform/fenster_intern.h"
#include "platform/png.h"

namespace korvex {

bool ablage_text_setzen(const std::string& text) { return anschluss().text_setzen(text); }

bool ablage_text_lesen(std::string& text) {
  text.clear();
  return anschluss().text_lesen(text);
}

bool ablage_bild_setzen(const Bild& bild) {
  const std::string png = png_inhalt(bild);
  return !png.empty() && anschluss().bild_setzen(png);
}

}  // namespace korvex
