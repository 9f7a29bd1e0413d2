/*
 * Reads an entry as empty, a number or a formula, and works it out for a point. wert_lesen parses
 * once and tells the user what is wrong; wert_an can then be called for many points.
 */
#include "dialogs/eingabewert.h"

#include <cmath>

#include "graphics/formelwerte.h"
#include "model/text.h"
#include "toolkit/formel.h"
#include "viewer/dialog.h"
#include "viewer/teile.h"

namespace korvex {

bool wert_lesen(Text entry, Eingabewert& wert) {
  const std::string eingabe = text_lesen(entry);
  const Text text = gekuerzt(eingabe);
  // Also resets number and formula, so nothing remains of an earlier reading.
  wert = {.leer = text.empty()};
  // A lone "=" leaves the formula empty and goes on to the test for a number.
  if (text.starts_with('=')) wert.formel = gekuerzt(text.substr(1));
  if (!wert.formel.empty()) return formel_zulassen(wert.formel);
  if (wert.leer || zahlen_lesen(entry, {&wert.zahl, 1}) == 1) return true;
  ablehnen("eine Eingabe ist keine Zahl");
  return false;
}

bool wert_an(const Eingabewert& wert, const float* xyz, float* zahl) {
  *zahl = wert.zahl;
  if (wert.formel.empty()) return true;
  const float werte[] = {0, xyz[0], xyz[1], xyz[2]};
  // A formula that yields infinity or NaN counts as having no value at this point.
  return viewer_analytische_funktion_auswerten(FORMEL_ORT, werte, wert.formel, zahl) == 0 && std::isfinite(*zahl);
}

bool formel_zulassen(Text formel) {
  switch (kwFormelirrtum(formel)) {
    case KOMMA_STATT_SEMIKOLON:
      return ablehnen(
          "in MAX und MIN steht ein ; zwischen den beiden Werten, zum Beispiel max(0;$x). Ein Komma gehoert zu einer Zahl");
    case MIT_EXPONENT: return ablehnen("Zahlen in Formeln haben keinen Exponenten: aus 9.81e-6 wird 0.00000981");
    default: return true;
  }
}

}  // namespace korvex
