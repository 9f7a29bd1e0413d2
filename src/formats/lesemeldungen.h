// What a reader could not take over.
//
//   auslassung(AUSGELASSENES_ELEMENT, "CELAS2", zeile);     // each time; line of formats/fremddatei
//   auslassungen_melden();                                  // once, at the end of the import
//
//   Nicht gelesen:
//   CELAS2 (ohne dieses Element): 14 mal, zuerst in Zeile 117
//   GRAV (ohne diese Last): in Zeile 12 von lasten.bdf
//   PSHELL 12I/T**3 (mit anderer Steifigkeit): 3 mal, zuerst in Zeile 70
//   ohne Einfluss auf das Ergebnis: PARAM, EIGRL
//
// A batch run has this in its log, as an error when elements, supports, loads or stiffness are missing. The interface
// fetches it:
//
//   const Lesemeldungen m = lesemeldungen_abholen(meldungswort);  // in its own language
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace korvex {

// In the interface: what has been said since the last call.
struct Lesemeldungen {
  int fehler = 0, warnungen = 0;
  std::vector<std::string> erste;  // the first ten, then the lists
};

// Messages join words of this program with names and numbers of the file: wortwahl is asked for each word or pattern by
// itself. What it does not know it gives back.
using Wortwahl = std::string_view (*)(std::string_view deutsch);
inline std::string_view auf_deutsch(std::string_view wort) { return wort; }
Lesemeldungen lesemeldungen_abholen(Wortwahl wortwahl = auf_deutsch);

// Put into words when it is fetched: only then is the language known.
using Lesemeldung = std::function<std::string(Wortwahl)>;
void lesemeldung_merken(bool fehler, Lesemeldung in_worten);

// What the result is missing, the worst first: in this order they are listed.
enum Auslassungsart {
  AUSGELASSENE_DATEI,
  AUSGELASSENES_ELEMENT,
  AUSGELASSENES_LAGER,
  AUSGELASSENE_LAST,
  ANDERE_STEIFIGKEIT,      // an element is there, but softer or stiffer than in the file
  AUSGELASSENE_MASSE,      // counts in vibrations and under gravity
  AUSGELASSENE_ANGABE,     // materials, properties and whatever else may change a result
  AUSGELASSENE_NEBENSACHE  // control of the other program, output
};
void auslassung(Auslassungsart art, std::string_view name, int zeile = 0);
void auslassungen_melden(std::string_view titel = "Nicht gelesen");
void auslassungen_vergessen();  // of a file that was read before

// Behind the name of a record that points to what the file doesn't have: "FORCE mit fehlenden Knoten".
inline constexpr std::string_view ohne_knoten = "mit fehlenden Knoten", ohne_element = "mit fehlendem Element",
                                  ohne_system = "mit fehlendem System", ohne_mitten = "mit fehlenden Zwischenknoten";

}  // namespace korvex
