/*
 * Reads an entry that may hold a number, a formula behind "=" or nothing, and turns the result
 * into a number at a given point: wert_lesen fills the Eingabewert that wert_an evaluates.
 */
#include "viewer/eingabewert.h"

#include <cmath>

#include "graphics/formelwerte.h"
#include "model/text.h"
#include "viewer/dialog.h"
#include "viewer/teile.h"

namespace korvex {

bool wert_lesen(Text entry, Eingabewert& wert) {
  const std::string eingabe = text_lesen(entry);
  const Text text = gekuerzt(eingabe);
  wert = {.leer = text.empty()};
  if (text.starts_with('=')) wert.formel = gekuerzt(text.substr(1));
  // A lone "=" leaves the formula empty and is refused as no number.
  if (wert.leer || !wert.formel.empty() || zahlen_lesen(entry, {&wert.zahl, 1}) == 1) return true;
  ablehnen("eine Eingabe ist keine Zahl");
  return false;
}

bool wert_an(const Eingabewert& wert, const float* xyz, float* zahl) {
  *zahl = wert.zahl;
  if (wert.formel.empty()) return true;
  const float werte[] = {0, xyz[0], xyz[1], xyz[2]};
  return viewer_analytische_funktion_auswerten(FORMEL_ORT, werte, wert.formel, zahl) == 0 && std::isfinite(*zahl);
}

}  // namespace korvex
