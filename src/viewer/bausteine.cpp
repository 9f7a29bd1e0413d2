/*
 * Expands the list in bausteine.inc three times with different macros: into declarations, into
 * calls that register each dialog and command table, and into an array of the dialogs.
 */
#include "viewer/bausteine.h"

#include "viewer/befehle.h"
#include "viewer/dialog.h"

namespace korvex {

#define DIALOG(name) extern const Dialog dialog_##name;
#define BEFEHLE(name) extern const std::span<const Befehl> befehle_##name;
#include "viewer/bausteine.inc"
#undef DIALOG
#undef BEFEHLE

void bausteine_anlegen() {
#define DIALOG(name) dialog_anlegen(dialog_##name);
#define BEFEHLE(name) befehle_eintragen(befehle_##name);
#include "viewer/bausteine.inc"
#undef DIALOG
#undef BEFEHLE
}

std::span<const Dialog* const> alle_dialoge() {
#define DIALOG(name) &dialog_##name,
#define BEFEHLE(name)
  // Static, so the returned span stays valid after the call.
  static constexpr const Dialog* dialoge[] = {
#include "viewer/bausteine.inc"
  };
#undef DIALOG
#undef BEFEHLE
  return dialoge;
}

}  // namespace korvex
