#include "graphics/palettentitel.h"

#include "formats/ergebnisgroessen.h"
#include "model/einstellungen.h"
#include "results/attribute.h"

namespace korvex {

std::string_view palettentitel(int schluessel, int komponente) {
  const auto titel = [](const auto& t) { return Sprache_lesen() == 1 ? t.englisch : t.deutsch; };
  if (const int nummer = attributnummer(schluessel)) return titel(attribute[nummer - 1]);
  const Ergebniskomponente* k = ergebniskomponente(schluessel, komponente);
  return k ? titel(*k) : std::string_view{};
}

}  // namespace korvex
