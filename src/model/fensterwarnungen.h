// Warnings that change what a result means. Nobody scrolls through a log that ends with "erfolgreich", so the window shows them
// in a message when the run is over: each from its first line, by which it is found, to its empty line.
//
// Whoever writes such a warning takes its first line from here. The line is whole and holds no number:
//
//   berechnung_fehler(WARNUNG, std::string(knoten_ohne_temperatur) + formatiert("\n (%i ist der erste von %i)", ...));
//
// In an English window they take the English of viewer/texte/weitere.inc line by line, with %i for numbers.
#pragma once

#include <string_view>

namespace korvex {

inline constexpr std::string_view nichts_wirkt = " Auf das Modell wirkt nichts: alle Ergebnisse sind 0";
inline constexpr std::string_view lager_durch_kopplung_ersetzt = " Vorgegebene Verschiebungen werden durch Kopplungen ersetzt";
inline constexpr std::string_view modale_daempfung_wirkungslos = " Modale Daempfung wirkt nur in Berechnungen mit Eigenformen";
inline constexpr std::string_view langsame_eigenformen_fehlen = " Unter dem Shiftparameter fehlen langsame Eigenformen:";
inline constexpr std::string_view lasten_ohne_eigenformen =
    " Die Lasten bewegen das Bauteil auch in langsamen Eigenformen, die hier fehlen:";
inline constexpr std::string_view druck_gegenlaeufig =
    " Derselbe Druck wirkt auf benachbarte Schalen in entgegengesetzte Richtungen:";
inline constexpr std::string_view scharnier_am_volumen =
    " Bleche und Balken drehen sich an Volumenelementen wie in einem Scharnier:";
inline constexpr std::string_view bewegungen_gehalten = " Inertia Relief gleicht nicht alle Bewegungen aus:";
inline constexpr std::string_view lager_ohne_fluid = " Lager in einer Stroemung wirken nur mit TYPE=FLUID";
inline constexpr std::string_view zufluss_ohne_turbulenz = " Am Zufluss fehlt die Turbulenz";

inline constexpr std::string_view freie_zwischenknoten = " Freie Knoten zwischen den gelagerten Ecken einer Flaeche";
inline constexpr std::string_view knoten_ohne_temperatur =
    " Knoten ohne Temperatur neben Knoten mit Temperatur: sie zaehlen mit 0";

inline constexpr std::string_view fensterwarnungen[] = {
    freie_zwischenknoten,
    knoten_ohne_temperatur,
    nichts_wirkt,
    lager_durch_kopplung_ersetzt,
    modale_daempfung_wirkungslos,
    langsame_eigenformen_fehlen,
    lasten_ohne_eigenformen,
    druck_gegenlaeufig,
    scharnier_am_volumen,
    bewegungen_gehalten,
    lager_ohne_fluid,
    zufluss_ohne_turbulenz,
};

}  // namespace korvex
