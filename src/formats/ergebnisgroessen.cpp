/*
 * Holds the fixed table of result quantities and answers lookups by block key and component
 * number. The component lists come first, and each row of `groessen` points to one of them, in
 * whole or with its first entries alone, so that nodes and elements can share a list.
 * ergebnisgroesse finds the row and the other two lookups go through it. The table is constant, so
 * pointers and spans into it stay valid for the whole run.
 */
#include "formats/ergebnisgroessen.h"

#include <algorithm>

namespace korvex {

namespace {

using Komponente = Ergebniskomponente;

// clang-format off
constexpr Komponente verschiebungen[] = {
    {0, "Betrag", "Verschiebungsbetrag", "Total displacement", "u"},
    {1, "x-Verschiebung", "x-Verschiebung", "x-displacement", "ux"},
    {2, "y-Verschiebung", "y-Verschiebung", "y-displacement", "uy"},
    {3, "z-Verschiebung", "z-Verschiebung", "z-displacement", "uz"},
};
// A row has six values, but the list names the first three and their magnitude. With VEKTORWERT a
// component's number is the place of its value: 2 is the second value, vy.
constexpr Komponente geschwindigkeiten[] = {
    {0, "Betrag", "Geschwindigkeit", "Velocity", "v"},
    {1, "x-Geschwindigkeit", "x-Geschwindigkeit", "x-velocity", "vx"},
    {2, "y-Geschwindigkeit", "y-Geschwindigkeit", "y-velocity", "vy"},
    {3, "z-Geschwindigkeit", "z-Geschwindigkeit", "z-velocity", "vz"},
};
constexpr Komponente beschleunigungen[] = {
    {0, "Betrag", "Beschleunigung", "Acceleration", "a"},
    {1, "x-Beschleunigung", "x-Beschleunigung", "x-acceleration", "ax"},
    {2, "y-Beschleunigung", "y-Beschleunigung", "y-acceleration", "ay"},
    {3, "z-Beschleunigung", "z-Beschleunigung", "z-acceleration", "az"},
};
constexpr Komponente lagerkraefte[] = {
    {0, "Betrag", "Betrag Lagerkraft", "Betrag Lagerkraft", "F"},
    {1, "Kraft Fx", "Kraft Fx", "Kraft Fx", "Fx"},
    {2, "Kraft Fy", "Kraft Fy", "Kraft Fy", "Fy"},
    {3, "Kraft Fz", "Kraft Fz", "Kraft Fz", "Fz"},
};
// Takes over three entries by their position in `lagerkraefte`, which must therefore be defined
// before and keep Fx, Fy, Fz at 1 to 3. The magnitude has a text of its own.
constexpr Komponente kontaktkraefte[] = {
    {0, "Betrag", "Betrag Kontaktkraft", "Betrag Kontaktkraft", "F"},
    lagerkraefte[1], lagerkraefte[2], lagerkraefte[3],
};
// Unlike the other vectors this one names all six values: 4, 5 and 6 are the fourth to sixth value
// as they stand, and the magnitude still comes from the first three.
constexpr Komponente stroemung[] = {
    {0, "Betrag", "Geschwindigkeit Betrag", "Geschwindigkeit Betrag", "v"},
    {1, "x-Geschwindigkeit", "Geschwindigkeit Vx", "Geschwindigkeit Vx", "vx"},
    {2, "y-Geschwindigkeit", "Geschwindigkeit Vy", "Geschwindigkeit Vy", "vy"},
    {3, "z-Geschwindigkeit", "Geschwindigkeit Vz", "Geschwindigkeit Vz", "vz"},
    {4, "Druck", "Druck", "Druck", "p"},
    {5, "Turbulenzenergie", "Turbulenzenergie", "Turbulenzenergie", "k"},
    {6, "Dissipation", "Dissipation", "Dissipation", "epsilon"},
};
// With SPALTEN the numbers begin at the first value: component 0 is value 1, the distance, and
// component 1 is value 2, the fluid. No magnitude is formed.
constexpr Komponente fluidanteil[] = {
    {0, "Abstand zur Oberflaeche", "Abstand zur Oberflaeche", "distance to the surface", "distance"},
    {1, "Fluid", "Fluid", "Fluid", "fluid"},
};
// ergebniskomponente returns the first entry for any number of an EINZELWERT quantity, so this
// list and the three below must not be empty.
constexpr Komponente temperatur[] = {{0, "Temperatur", "Temperaturen", "temperature", "temp"}};
constexpr Komponente dichte[] = {{0, "Dichte", "Optimierungsdichte", "Optimierungsdichte", "Dichte"}};
constexpr Komponente balkenradius[] = {{0, "Radius", "Balkenradien", "Balkenradien", "radius"}};
constexpr Komponente prozessor[] = {{0, "Prozess", "Prozessorknoten", "process", "process"}};

// The order matters beyond the numbers: element stresses take the first entries by position, so
// what exists at nodes alone belongs behind the third principal stress.
constexpr Komponente spannungen[] = {
    {0, "Misesspannung", "Mises-Vergleichsspannung", "Mises equivalent stress", "mises"},
    {1, "sigma_x", "sigma_x", "sigma_x", "sigma_x"},
    {2, "sigma_y", "sigma_y", "sigma_y", "sigma_y"},
    {3, "sigma_z", "sigma_z", "sigma_z", "sigma_z"},
    {4, "tau_xy", "tau_xy", "tau_xy", "tau_xy"},
    {5, "tau_xz", "tau_xz", "tau_xz", "tau_xz"},
    {6, "tau_yz", "tau_yz", "tau_yz", "tau_yz"},
    {7, "erste Hauptspannung", "erste Hauptspannung", "first principle stress", "sigma_1"},
    {8, "zweite Hauptspannung", "zweite Hauptspannung", "second principle stress", "sigma_2"},
    {9, "dritte Hauptspannung", "dritte Hauptspannung", "third principle stress", "sigma_3"},
    {10, "bezogener Spannungsgradient", "bezogener Spannungsgradient", "relative stress gradient", "grad_Mises"},
    {11, "sigma_x (Oberflaeche)", "sigma_x (Oberflaeche)", "sigma_x (surface)", "o_sigma_x"},
    {12, "sigma_y (Oberflaeche)", "sigma_y (Oberflaeche)", "sigma_y (surface)", "o_sigma_y"},
    {13, "tau_xy (Oberflaeche)", "tau_xy (oberflaeche)", "tau_xy (surface)", "o_tau_xy"},
    {14, "erste Hauptspannung (Oberflaeche)", "erste Hauptspannung (Oberflaeche)", "first principle stress (surface)", "o_sigma_1"},
    {15, "zweite Hauptspannung (Oberflaeche)", "zweite Hauptspannung (Oberflaeche)", "second principle stress (surface)", "o_sigma_2"},
    {16, "sigma_max / max. Hauptspannung", "sigma_max / max. Hauptspannung", "sigma max / maximale principle stress", "o_ratio"},
    {17, "max. Schubspannung", "max. Schubspannung", "max. shear stress", "tau_max"},
    {18, "Gradient sigma_x (Oberflaeche)", "bezogener Spannungsgradient sigma_x (Oberflaeche)", "relative stress gradient sigma_x (surface)", "grad_sigma_x"},
    {19, "Gradient sigma_y (Oberflaeche)", "bezogener Spannungsgradient sigma_y (Oberflaeche)", "relative stress gradient sigma_y (surface)", "grad_sigma_y"},
    {20, "Gradient tau_xy (Oberflaeche)", "bezogener Spannungsgradient tau_xy (Oberflaeche)", "relative stress gradient tau_x (surface)", "grad_tau_xy"},
    {21, "Gradient erste Hauptspannung (Oberflaeche)", "bezogener Spannungsgradient erste Hauptspannung (Oberflaeche)", "relative stress gradient first principle stress (surface)", "grad_sigma_1"},
    {22, "Gradient zweite Hauptspannung (Oberflaeche)", "bezogener Spannungsgradient zweite Hauptspannung (Oberflaeche)", "relative stress gradient second principle stress (surface)", "grad_sigma_2"},
    {23, "Kantengradient", "Kantengradient", "Kantengradient", "grad_edge"},
};
// A count, and not a component number: entries 0 to 9 remain, up to the third principal stress.
// Component 10, the stress gradient, is thus null for EB_ELEMENTSPANNUNG, while EB_KNOTENSPANNUNG
// has it.
constexpr std::size_t im_element = 10;  // elements have no surface

// Life results come from files of the partner product alone, in the order of its columns.
constexpr Komponente lebensdauer[] = {
    {0, "Schadenssumme", "Schadenssumme", "Damage sum", "damage"},
    {1, "Aequiv. Ampl. 1", "Aequivalente Ampl. 1", "Equivalent ampl. 1", "ampl1"},
    {2, "Aequiv. Ampl. Summenlastspielzahl", "Aequivalente Ampl. Summenlastspielzahl", "Equivalent ampl. sum of load cycles", "amplN"},
    {3, "Aequiv. Ampl. Ecklastspielzahl", "Aequivalente Ampl. Ecklastspielzahl", "Equivalent ampl. corner load", "amplcorner"},
    {4, "Auslastungsgrad", "Auslastungsgrad", "Degree of utilization", "utility grad"},
};
// Weld number and FAT class come second and third, so numbers differ from `lebensdauer`: the
// degree of utilization is 6 here and 4 there. The last entry belongs to the extended blocks; the
// others take the first seven.
constexpr Komponente schweissnaht[] = {
    {0, "Schadenssumme", "Schadenssumme", "Damage sum", "dammage"},
    {1, "Schweissnahtnummer", "Schweissnahtnummer", "Weld number", "weld number"},
    {2, "FAT-Klasse", "FAT-Klasse", "Detail class", "FAT"},
    {3, "Aequiv. Ampl. 1", "Aequivalente Ampl. 1", "Equivalent ampl. 1", "ampl1"},
    {4, "Aequiv. Ampl. Summenlastspielzahl", "Aequivalente Ampl. Summenlastspielzahl", "Equivalent ampl. sum of load cycles", "amplN"},
    {5, "Aequiv. Ampl. Ecklastspielzahl", "Aequivalente Ampl. Ecklastspielzahl", "Equivalent ampl. corner load", "amplcorner"},
    {6, "Auslastungsgrad", "Auslastungsgrad", "Degree of utilization", "utility grad"},
    {7, "Verw.Strukturspg", "Verw.Strukturspg", "Verw.Strukturspg", "used equi. stress"},
};
// Plain amplitude blocks take the first three entries, weld blocks all five. An entry put in front
// of the weld number would shift that cut.
constexpr Komponente amplituden[] = {
    {0, "Amplitude", "Amplitude", "Amplitude", "amplitude"},
    {1, "Auslastungsgrad", "Auslastungsgrad", "Degree of utilization", "utility grad"},
    {2, "Sicherheit", "Sicherheit", "Safety", "safety"},
    {3, "Schweissnahtnummer", "Schweissnahtnummer", "Weld number", "weld number"},
    {4, "FAT-Klasse", "FAT-Klasse", "Detail class", "FAT"},
};
constexpr Komponente fkm[] = {
    {0, "Auslastungsgr. Statik", "Auslastungsgrad (statisch)", "Degree of utilization (static)", "utility grad (stat)"},
    {1, "Auslastungsgr. Ermuedig.", "Auslastungsgrad (Ermuedung)", "Degree of utilization (fatigue)", "utility grad (fat)"},
};

// A row gives key, place, values per row, form, block title, text in the type box and components;
// an element quantity may name last the node quantity for its mean, and beam radii name none. With
// SPALTEN the number of values equals the length of the list: 5 for `lebensdauer`, 7 and 8 for the
// two uses of `schweissnaht`. A row in the file has place plus values as words, 2 + 7 = 9 for
// element stresses. Titles keep within the 16 characters of a block head.
constexpr Ergebnisgroesse groessen[] = {
    {EB_VERSCHIEBUNG, BOF_KNOTEN, 6, VEKTORWERT, "Verschiebungen", "Verschiebungen", verschiebungen},
    {EB_KNOTENSPANNUNG, BOF_KNOTEN, 6, SPANNUNG, "Knotenspannungen", "Spannungen", spannungen},
    {EB_ELEMENTSPANNUNG, BOF_ELEMENT, 7, SPANNUNG, "Spannungstensor", "Elementspannungen", {spannungen, im_element}, EB_KNOTENSPANNUNG},
    {EB_OPTIMIERUNGSDICHTE, BOF_KNOTEN, 1, EINZELWERT, "Opt.dichte", "Topologieoptimierung", dichte},
    {EB_TEMPERATUR, BOF_KNOTEN, 1, EINZELWERT, "Temperaturen", "Temperaturen", temperatur},
    {EB_STROEMUNG, BOF_KNOTEN, 6, VEKTORWERT, "Stroemungswerte", "Stroemung", stroemung},
    {EB_FLUIDANTEIL, BOF_KNOTEN, 2, SPALTEN, "Fluidanteil", "freie Oberflaeche", fluidanteil},
    {EB_GESCHWINDIGKEIT, BOF_KNOTEN, 6, VEKTORWERT, "Geschwindigkeit.", "Geschwindigkeiten", geschwindigkeiten},
    {EB_BESCHLEUNIGUNG, BOF_KNOTEN, 6, VEKTORWERT, "Beschleunigungen", "Beschleunigungen", beschleunigungen},
    {EB_REAKTIONSKRAFT, BOF_KNOTEN, 6, VEKTORWERT, "Reaktionskraefte", "Reaktionskraefte", lagerkraefte},
    {EB_KONTAKTKRAFT, BOF_KNOTEN, 6, VEKTORWERT, "Kontaktkraefte", "Kontaktkraefte", kontaktkraefte},
    {EB_BALKENRADIUS, BOF_ELEMENT, 1, EINZELWERT, "Balkenradien", "Balkenradien", balkenradius},
    {EB_LEBENSDAUER, BOF_KNOTEN, 5, SPALTEN, "Lebensdauer", "Lebensdauer", lebensdauer},
    {EB_ELEMENTLEBENSDAUER, BOF_ELEMENT, 5, SPALTEN, "Lebensdauer", "Lebensdauer", lebensdauer, EB_LEBENSDAUER},
    {EB_AMPLITUDE, BOF_KNOTEN, 3, SPALTEN, "Lebensdauer", "Lebensdauer", {amplituden, 3}},
    {EB_ELEMENTAMPLITUDE, BOF_ELEMENT, 3, SPALTEN, "Lebensdauer", "Lebensdauer", {amplituden, 3}, EB_AMPLITUDE},
    {EB_FKM, BOF_KNOTEN, 2, SPALTEN, "Lebensdauer FKM", "Lebensdauer FKM", fkm},
    {EB_ELEMENTFKM, BOF_ELEMENT, 2, SPALTEN, "Lebensdauer FKM", "Lebensdauer FKM", fkm, EB_FKM},
    {EB_SCHWEISSNAHT, BOF_KNOTEN, 7, SPALTEN, "SchweissLebensd.", "Schweisslebensdauer", {schweissnaht, 7}},
    {EB_ELEMENTSCHWEISSNAHT, BOF_ELEMENT, 7, SPALTEN, "SchweissLebensd.", "Schweisslebensdauer", {schweissnaht, 7}, EB_SCHWEISSNAHT},
    {EB_SCHWEISSAMPLITUDE, BOF_KNOTEN, 5, SPALTEN, "SchweissLebensd.", "Schweisslebensdauer", amplituden},
    {EB_ELEMENTSCHWEISSAMPLITUDE, BOF_ELEMENT, 5, SPALTEN, "SchweissLebensd.", "Schweisslebensdauer", amplituden, EB_SCHWEISSAMPLITUDE},
    {EB_SCHWEISSNAHT_ERWEITERT, BOF_KNOTEN, 8, SPALTEN, "SchweissLebensd.", "Schweisslebensdauer", schweissnaht},
    {EB_ELEMENTSCHWEISSNAHT_ERWEITERT, BOF_ELEMENT, 8, SPALTEN, "SchweissLebensd.", "Schweisslebensdauer", schweissnaht, EB_SCHWEISSNAHT_ERWEITERT},
    {EB_PROZESSOR, BOF_KNOTEN, 1, EINZELWERT, "Prozessorknoten", "Prozessorknoten", prozessor},
};
// clang-format on

}  // namespace

std::span<const Ergebnisgroesse> ergebnisgroessen() { return groessen; }

// A linear search, since the rows stand in the order of the type box and not by key. Keys that are
// shown but not stored, such as EB_KNOTENATTRIBUT + 5, give null too.
const Ergebnisgroesse* ergebnisgroesse(int schluessel) {
  const auto* g = std::ranges::find(groessen, schluessel, &Ergebnisgroesse::schluessel);
  return g == std::end(groessen) ? nullptr : g;
}

// Searches by the entry's number, not by its position. EB_AMPLITUDE with 3 gives null since its
// list stops at 2, but EB_SCHWEISSAMPLITUDE with 3 gives the weld number.
const Ergebniskomponente* ergebniskomponente(int schluessel, int komponente) {
  const Ergebnisgroesse* g = ergebnisgroesse(schluessel);
  if (!g) return nullptr;
  // There is one value, so any number leads to it: a component left over from another type, say 7
  // of the stresses, still names the temperature.
  if (g->form == EINZELWERT) return g->komponenten.data();
  const auto k = std::ranges::find(g->komponenten, komponente, &Ergebniskomponente::nummer);
  return k == g->komponenten.end() ? nullptr : &*k;
}

// The result doubles as the count of words in front of a row's values: 1 at nodes, 2 at elements,
// 0 for an unknown key.
Bofart bof_schluesselart(int schluessel) {
  const Ergebnisgroesse* g = ergebnisgroesse(schluessel);
  return g ? g->ort : BOF_UNBEKANNT;
}

}  // namespace korvex
