// Which widget does what: one map from the name of a button, menu item or control to the function that it calls.
//
//   constexpr Befehl ansicht[] = {{"MI_Klein", perspektive_waehlen, 1}, {"MI_Normal", perspektive_waehlen, 12}};
//   befehle_eintragen(ansicht);
//   befehl_ausfuehren("MI_Normal");   // perspektive_waehlen(12)
//
// The tables stand beside the code that they call. bausteine.inc names them, and the start enters them.
#pragma once

#include <span>
#include <string>

#include "viewer/sprache.h"

namespace korvex {

struct Befehl {
  Text name;
  void (*ausfuehren)(int wert) = nullptr;
  int wert = 0;
};

// Clocks have rows too: KW_ANIMATION and KW_UEBERWACHUNG (toolkit/ansicht.h), and this one for what follows the start.
constexpr int startuhr = 3;
void uhr_ausfuehren(int id);

void befehle_eintragen(std::span<const Befehl> befehle);  // a name that is there already keeps its first row
bool befehl_vorhanden(Text name);
void befehl_ausfuehren(Text name);  // nothing for a name without a row
void befehle_leeren();

// The set, material or other object whose tree item the menu was opened on; empty for a group.
const std::string& menueobjekt();
void menueobjekt_setzen(Text name);

}  // namespace korvex
