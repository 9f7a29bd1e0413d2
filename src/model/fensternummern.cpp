/*
 * Keeps window handles in numbered slots and remembers the active one. A slot holding 0 is free,
 * so one search finds both a known handle and room for a new one; slot 0 stays empty and stands
 * for no active window.
 */
#include "model/fensternummern.h"

#include "model/speicher.h"

namespace korvex {

namespace {

constexpr int fensteranzahl = 10;
Fensterhandle handlefeld[fensteranzahl + 1];  // from 1
int aktives_fenster = 0;

int eintrag_suchen(Fensterhandle handle) {
  return ersten_suchen(fensteranzahl, [=](int i) { return handlefeld[i] == handle; });
}

}  // namespace

int handle_fensternummer_zuordnen(Fensterhandle handle) {
  if (const int nummer = eintrag_suchen(handle)) return nummer;
  const int frei = eintrag_suchen(0);
  if (frei) handlefeld[frei] = handle;
  return frei;
}

Fensterhandle aktiver_handle_lesen() { return handlefeld[aktives_fenster]; }

void handle_loeschen(Fensterhandle handle) {
  if (const int nummer = eintrag_suchen(handle)) handlefeld[nummer] = 0;
  // Restarts from the top even when another window was active: with 1 and 4 left, 4 becomes
  // active.
  aktives_fenster = fensteranzahl;
  while (aktives_fenster && !handlefeld[aktives_fenster]) --aktives_fenster;
}

void aktives_fenster_schreiben(int nummer) { aktives_fenster = nummer; }
int aktives_fenster_lesen() { return aktives_fenster; }

}  // namespace korvex
