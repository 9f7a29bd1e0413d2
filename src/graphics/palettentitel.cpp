/*
 * Looks up the name of a result in the language chosen and adds remarks on how its numbers are to
 * be read. anzeigetitel takes key and component from the current settings, while palettentitel
 * answers for any pair.
 */
#include "graphics/palettentitel.h"

#include "formats/ergebnisgroessen.h"
#include "model/einstellungen.h"
#include "results/attribute.h"
#include "results/ergebnisanzeige.h"

namespace korvex {

namespace {

// What is computed from a stress: the roots of a random response have lost the signs for it.
bool aus_spannungen(int schluessel, int komponente) {
  // Components 1 to 6 are the stresses themselves; any other number of a stress result is derived
  // from them.
  const Ergebnisgroesse* g = ergebnisgroesse(schluessel);
  return g && g->form == SPANNUNG && (komponente < 1 || komponente > 6);
}

}  // namespace

std::string_view palettentitel(int schluessel, int komponente) {
  const auto titel = [](const auto& t) { return Sprache_lesen() == 1 ? t.englisch : t.deutsch; };
  // Attributes are looked up first and by key alone. Their numbers count from 1, so 0 means that
  // the key is none.
  if (const int nummer = attributnummer(schluessel)) return titel(attribute[nummer - 1]);
  const Ergebniskomponente* k = ergebniskomponente(schluessel, komponente);
  return k ? titel(*k) : std::string_view{};
}

std::string anzeigetitel() {
  const bool englisch = Sprache_lesen() == 1;
  std::string titel(palettentitel(Ergebniskey_lesen(), Ergebniskomponente_lesen()));
  // A result without a name stays empty instead of showing remarks alone.
  if (titel.empty()) return titel;
  if (elementmitten_gezeigt()) titel += englisch ? " (element centre)" : " (Elementmitte)";
  if (attributnummer(Ergebniskey_lesen())) return titel;  // whatever case is shown
  if (amplituden_gezeigt()) {
    titel += englisch ? " (amplitude)" : " (Amplitude)";
    if (aus_spannungen(Ergebniskey_lesen(), Ergebniskomponente_lesen())) titel += englisch ? " (inexact)" : " (ungenau)";
  }
  if (eigenformen_gezeigt) titel += englisch ? " (mode shape)" : " (Eigenform)";
  return titel;
}

}  // namespace korvex
