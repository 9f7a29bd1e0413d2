#include "platform/ablage.h"

#include "platform/fenster_intern.h"
#include "platform/png.h"

namespace korvex {

namespace {

struct Umlaut {
  std::string_view utf8, ersatz;
};
constexpr Umlaut umlaute[] = {{"Ä", "Ae"}, {"Ö", "Oe"}, {"Ü", "Ue"}, {"ß", "ss"}, {"ä", "ae"}, {"ö", "oe"}, {"ü", "ue"}};

}  // namespace

bool ablage_text_setzen(const std::string& text) { return anschluss().text_setzen(text); }

bool ablage_text_lesen(std::string& text) {
  text.clear();
  if (!anschluss().text_lesen(text)) return false;
  for (const Umlaut& u : umlaute)  // as long as what takes its place
    for (std::size_t i = text.find(u.utf8); i != std::string::npos; i = text.find(u.utf8, i + 2)) text.replace(i, 2, u.ersatz);
  return true;
}

bool ablage_bild_setzen(const Bild& bild) {
  const std::string png = png_inhalt(bild);
  return !png.empty() && anschluss().bild_setzen(png);
}

}  // namespace korvex
