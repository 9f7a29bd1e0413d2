// Warnings that change what a result means. Nobody scrolls through a log that ends with "erfolgreich", so the window shows them
// in a message when the run is over: each from its first line, by which it is found, to its empty line.
//
// Whoever writes such a warning gives its first line a name in model/fensterwarnungen.inc. The line is whole and holds no number,
// but may hold the name of something as %s:
//
//   berechnung_fehler(WARNUNG, std::string(knoten_ohne_temperatur) + formatiert("\n (%i ist der erste von %i)", ...));
//
// In an English window they take the English of viewer/texte/weitere.inc line by line, with %i for numbers.
#pragma once

#include <algorithm>
#include <string_view>

namespace korvex {

#define FENSTERWARNUNG(name, zeile) inline constexpr std::string_view name = zeile;
#include "model/fensterwarnungen.inc"
#undef FENSTERWARNUNG

// Behind ITERATION=...: whoever works in the window knows no keywords.
inline constexpr std::string_view iterationen_im_fenster =
    "\n (im Fenster 'Iterationen pro Zeitschritt' bei den Berechnungsparametern)";

inline constexpr std::string_view fensterwarnungen[] = {
#define FENSTERWARNUNG(name, zeile) name,
#include "model/fensterwarnungen.inc"
#undef FENSTERWARNUNG
};

inline bool ist_fensterwarnung(std::string_view zeile) {
  return std::ranges::any_of(fensterwarnungen, [=](std::string_view warnung) {
    const std::size_t name = warnung.find("%s");
    if (name == warnung.npos) return zeile == warnung;
    return zeile.starts_with(warnung.substr(0, name)) && zeile.ends_with(warnung.substr(name + 2));
  });
}

}  // namespace korvex
