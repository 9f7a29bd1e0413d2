/*
 * Finds the names of the components of a fatigue result by its key. The tables are constant, and
 * the place in a table is the number of the component, so their order must follow the columns.
 * Shorter results reuse the front part of a longer table, and the spans given out point to static
 * data that nobody has to free.
 */
#include "results/lebenswerte.h"

#include <algorithm>

#include "formats/bof_datei.h"

namespace korvex {

namespace {

// Entries shared by the tables below keep one wording: the degree of utilization stands at place 4
// of the damage, 6 of the weld and 1 of the amplitude table.
constexpr Lebenswert summe = {"Schadenssumme", "Schadenssumme", "Damage sum", "damage"},
                     erste = {"Aequiv. Ampl. 1", "Aequivalente Ampl. 1", "Equivalent ampl. 1", "ampl1"},
                     summenlast = {"Aequiv. Ampl. Summenlastspielzahl", "Aequivalente Ampl. Summenlastspielzahl",
                                   "Equivalent ampl. sum of load cycles", "amplN"},
                     ecklast = {"Aequiv. Ampl. Ecklastspielzahl", "Aequivalente Ampl. Ecklastspielzahl",
                                "Equivalent ampl. corner load", "amplcorner"},
                     auslastung = {"Auslastungsgrad", "Auslastungsgrad", "Degree of utilization", "utility grad"},
                     naht = {"Schweissnahtnummer", "Schweissnahtnummer", "Weld number", "weld number"},
                     klasse = {"FAT-Klasse", "FAT-Klasse", "Detail class", "FAT"},
                     amplitude = {"Amplitude", "Amplitude", "Amplitude", "amplitude"},
                     sicherheit = {"Sicherheit", "Sicherheit", "Safety", "safety"};

constexpr Lebenswert schaden[] = {summe, erste, summenlast, ecklast, auslastung};
constexpr Lebenswert schweissnaht[] = {{"Schadenssumme", "Schadenssumme", "Damage sum", "dammage"},
                                       naht,
                                       klasse,
                                       erste,
                                       summenlast,
                                       ecklast,
                                       auslastung,
                                       {"Verw.Strukturspg", "Verw.Strukturspg", "Verw.Strukturspg", "used equi. stress"}};
constexpr Lebenswert amplituden[] = {amplitude, auslastung, sicherheit, naht, klasse};
constexpr Lebenswert fkm[] = {
    {"Auslastungsgr. Statik", "Auslastungsgrad (statisch)", "Degree of utilization (static)", "utility grad (stat)"},
    {"Auslastungsgr. Ermuedig.", "Auslastungsgrad (Ermuedung)", "Degree of utilization (fatigue)", "utility grad (fat)"}};

// Results of elements have the key behind that of the nodes.
struct Lebensergebnis {
  // The next key up belongs to it too, so no other result may start there.
  int schluessel;
  std::span<const Lebenswert> werte;
};
// The counts cut off the end of a table: 7 leaves out the last weld entry, and 3 the weld number
// and class. Inserting an entry further in front means adapting them.
constexpr Lebensergebnis ergebnisse[] = {{EB_LEBENSDAUER, schaden},
                                         {EB_SCHWEISSNAHT, {schweissnaht, 7}},
                                         {EB_SCHWEISSAMPLITUDE, amplituden},
                                         {EB_AMPLITUDE, {amplituden, 3}},
                                         {EB_FKM, fkm},
                                         {EB_SCHWEISSNAHT_ERWEITERT, schweissnaht}};

}  // namespace

// The key for nodes and the one for elements find the same names; a key not listed gives an empty
// span.
std::span<const Lebenswert> lebenswerte(int schluessel) {
  const auto* e = std::ranges::find_if(
      ergebnisse, [=](const Lebensergebnis& l) { return schluessel == l.schluessel || schluessel == l.schluessel + 1; });
  return e == std::end(ergebnisse) ? std::span<const Lebenswert>{} : e->werte;
}

}  // namespace korvex
