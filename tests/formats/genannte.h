// What an import has named as lost since the last call: the lines of its list without their places, worst first.
//
//   genannte();                                                     // of other readers
//   archiv.importieren("N,1\nF,2,FX,5.\n");
//   genannte() == {"F mit fehlenden Knoten (ohne diese Last)"};     // empty when everything was read
#pragma once

#include <sstream>
#include <string>
#include <vector>

#include "formats/lesemeldungen.h"

inline std::vector<std::string> genannte() {
  std::vector<std::string> zeilen;
  for (const std::string& text : korvex::lesemeldungen_abholen().erste) {
    std::istringstream liste(text.substr(text.find('\n') + 1));
    for (std::string zeile; std::getline(liste, zeile);)
      if (!zeile.starts_with("ohne Einfluss auf das Ergebnis")) zeilen.push_back(zeile.substr(0, zeile.rfind(':')));
  }
  return zeilen;
}
