/*
 * Keeps one table from widget names to functions and calls the entry with its stored value; beside
 * it stands the name of the object whose menu is open.
 */
#include "viewer/befehle.h"

#include <map>

namespace korvex {

namespace {

std::map<std::string, Befehl, std::less<>> tabelle;
std::string objekt;

}  // namespace

void befehle_eintragen(std::span<const Befehl> befehle) {
  for (const Befehl& b : befehle) tabelle.try_emplace(std::string(b.name), b);
}

bool befehl_vorhanden(Text name) { return tabelle.contains(name); }

void befehl_ausfuehren(Text name) {
  if (const auto zeile = tabelle.find(name); zeile != tabelle.end()) zeile->second.ausfuehren(zeile->second.wert);
}

void uhr_ausfuehren(int id) {
  // Clock ids start at 1: startuhr = 3 takes uhren[2], "KW_START". Other ids need a name here
  // first.
  constexpr Text uhren[] = {"KW_ANIMATION", "KW_UEBERWACHUNG", "KW_START"};
  befehl_ausfuehren(uhren[id - 1]);
}

void befehle_leeren() { tabelle.clear(); }

const std::string& menueobjekt() { return objekt; }
void menueobjekt_setzen(Text name) { objekt = name; }

}  // namespace korvex
