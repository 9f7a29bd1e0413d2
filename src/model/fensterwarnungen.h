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

// The model and its loads
inline constexpr std::string_view nichts_wirkt = " Auf das Modell wirkt nichts: alle Ergebnisse sind 0";
inline constexpr std::string_view loses_teil = " Ein Teil des Modells ist lose und kann sich frei bewegen:";
inline constexpr std::string_view doppelte_elemente =
    " Elemente liegen auf den Knoten eines anderen: dort ist das Bauteil doppelt so steif";
inline constexpr std::string_view druck_gegenlaeufig =
    " Derselbe Druck wirkt auf benachbarte Schalen in entgegengesetzte Richtungen:";
inline constexpr std::string_view material_ohne_ausdehnung =
    " Temperaturen dehnen diese Materialien nicht: ihnen fehlt die Waermeausdehnung";
inline constexpr std::string_view knoten_ohne_temperatur =
    " Knoten ohne Temperatur neben Knoten mit Temperatur: sie zaehlen mit 0";

// Supports and couplings
inline constexpr std::string_view freie_zwischenknoten = " Freie Knoten zwischen den gelagerten Ecken einer Flaeche";
inline constexpr std::string_view scharnier_am_volumen =
    " Bleche und Balken drehen sich an Volumenelementen wie in einem Scharnier:";
inline constexpr std::string_view lager_durch_kopplung_ersetzt = " Vorgegebene Verschiebungen werden durch Kopplungen ersetzt";
inline constexpr std::string_view temperatur_durch_kopplung_ersetzt =
    " Vorgegebene Temperaturen werden durch Kopplungen ersetzt:";
inline constexpr std::string_view bewegungen_gehalten = " Inertia Relief gleicht nicht alle Bewegungen aus:";
inline constexpr std::string_view moment_verloren =
    " Ein Referenzknoten hat sich weit gedreht: *DISTRIBUTING gibt sein Moment nicht ganz weiter";

// What elements and materials cannot do
inline constexpr std::string_view steife_volumenelemente = " Alle Volumenelemente sind lineare Tetraeder, Pyramiden oder Keile:";
inline constexpr std::string_view balken_ohne_abmessungen = " Balken mit SECTION=GENERAL haben keine Abmessungen:";
inline constexpr std::string_view balken_elastisch = " Balken werden elastisch gerechnet, auch wo ihr Material fliesst:";
inline constexpr std::string_view gummi_ungenau =
    " Der letzte Zeitschritt verformt den Gummi so sehr, dass seine Kraefte ungenau sind:";
inline constexpr std::string_view fliesskurve_zu_ende =
    " Ein Material fliesst weiter, als seine Fliesskurve reicht. Sie wird geradlinig verlaengert:";

// Contact
inline constexpr std::string_view kontakt_ohne_reibung = " Kontakte werden ohne Reibung berechnet";
inline constexpr std::string_view kontakt_eckig =
    " Die gebogenen Flaechen eines Kontakts sind eckig vernetzt. Das verfaelscht die Kraefte:";
inline constexpr std::string_view spalt_geschlossen = " Ein Kontakt mit SMALL SLIDING gilt als geschlossen, wo ein Spalt ist:";

// Iterations and accuracy
inline constexpr std::string_view nichtlineares_linear =
    " Nichtlineares Verhalten braucht mehr als eine Iteration, so wird linear gerechnet:";
inline constexpr std::string_view waermedehnung_fehlt =
    " Waermedehnung braucht mehr als eine Iteration: die erste kennt die Temperaturen noch nicht";
inline constexpr std::string_view druckstaebe_brauchen_iterationen =
    " Staebe, die nur Druck tragen, brauchen mindestens fuenf Iterationen:";
inline constexpr std::string_view schritte_ohne_konvergenz = " Zeitschritte endeten ohne Konvergenz:";
inline constexpr std::string_view loesung_ungenau =
    " Das Gleichungssystem ist nur ungenau geloest. Mehr Schritte erlaubt CG-ITERATION:";

// Modes
inline constexpr std::string_view eigenwerte_ungenau = " Die Eigenwerte sind nicht auf die uebliche Genauigkeit bestimmt";
inline constexpr std::string_view langsame_eigenformen_fehlen = " Unter dem Shiftparameter fehlen langsame Eigenformen:";
inline constexpr std::string_view lasten_ohne_eigenformen =
    " Die Lasten bewegen das Bauteil auch in langsamen Eigenformen, die hier fehlen:";
inline constexpr std::string_view modale_daempfung_wirkungslos = " Modale Daempfung wirkt nur in Berechnungen mit Eigenformen";
inline constexpr std::string_view lager_ohne_anregung =
    " Vorgegebene Verschiebungen gehen nicht in die stochastische Anregung ein:";

// Flows
inline constexpr std::string_view lager_ohne_fluid = " Lager in einer Stroemung wirken nur mit TYPE=FLUID";
inline constexpr std::string_view zufluss_ohne_turbulenz = " Am Zufluss fehlt die Turbulenz";

inline constexpr std::string_view fensterwarnungen[] = {
    nichts_wirkt,
    loses_teil,
    doppelte_elemente,
    druck_gegenlaeufig,
    material_ohne_ausdehnung,
    knoten_ohne_temperatur,
    freie_zwischenknoten,
    scharnier_am_volumen,
    lager_durch_kopplung_ersetzt,
    temperatur_durch_kopplung_ersetzt,
    bewegungen_gehalten,
    moment_verloren,
    steife_volumenelemente,
    balken_ohne_abmessungen,
    balken_elastisch,
    gummi_ungenau,
    fliesskurve_zu_ende,
    kontakt_ohne_reibung,
    kontakt_eckig,
    spalt_geschlossen,
    nichtlineares_linear,
    waermedehnung_fehlt,
    druckstaebe_brauchen_iterationen,
    schritte_ohne_konvergenz,
    loesung_ungenau,
    eigenwerte_ungenau,
    langsame_eigenformen_fehlen,
    lasten_ohne_eigenformen,
    modale_daempfung_wirkungslos,
    lager_ohne_anregung,
    lager_ohne_fluid,
    zufluss_ohne_turbulenz,
};

}  // namespace korvex
