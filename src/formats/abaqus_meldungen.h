// What the deck reader has to say: errors (codes > 0) and warnings (codes < 0), counted and appended to the run log.
//
//   abaqus_fehler(KNOTEN_FEHLT, zeile, "77");
//
//     >>> ERROR <<<
//    Der Knoten > 77 < in der CLOAD-Definition existiert nicht
//    (Zeile 12 der ABAQUS Eingabedatei /home/x/beam.inp)
//
// An error stops no reader; the batch run ends after the whole deck has been read. The interface keeps no log: it
// fetches what was said and shows it.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace korvex {

// What a message is about. Every line of a deck is such a place (formats/abaqus_token.h).
struct Deckstelle {
  int code = 0;                      // line number x 10 + file, 0 = no line to name
  std::string_view definition = {};  // "CLOAD", the keyword that the line belongs to
};

// What can be said of any definition; what only one gets to hear has a number of its own. EINTRAG and ANGABE differ in their
// words alone:
//
//   Der Eintrag > X < in der NSET-Definition ist unbekannt
//   In der RESTART-Definition ist der Eintrag > X < unbekannt
enum Deckfehler {
  EINTRAG_DOPPELT = 11,
  DATEN_FEHLEN,
  TYP_UNBEKANNT,
  TYP_DOPPELT,
  TEMPERATUR_FAELLT,
  KNOTEN_FEHLT,
  KNOTEN_DOPPELT,
  KNOTENSET_FEHLT,
  ELEMENT_FEHLT,
  ELEMENTSET_FEHLT,
  ELEMENTSEITE_FEHLT,
  PROPERTY_FEHLT,
  AMPLITUDE_FEHLT,
  SECTION_DOPPELT,
  ITERATIONEN_FEHLEN,
  POSITION_UNBEKANNT,
  FREQUENZ_NEGATIV,
  BALKEN_IN_BOHRUNG  // of a *TIE, and of a *CONTACT that is FIXED
};
enum Deckwarnung {
  EINTRAG_UNBEKANNT = -20,
  EINTRAG_UEBERZAEHLIG,
  ANGABE_UNBEKANNT,
  ANGABE_UEBERZAEHLIG,
  GROESSE_UNBEKANNT,
  ANGABEN_FEHLEN,  // with those that count
  DEZIMALKOMMA,    // with the value and the temperature that count
  TABELLE_DOPPELT,
  NAHT_OHNE_KNOTEN,  // of a *TIE, and of a *CONTACT that can't open: without a line, the window shows it as it is
  NAHT_MIT_LUECKE,   // likewise
  BALKEN_OHNE_HALT   // likewise
};

void abaqus_fehler(int meldung, const Deckstelle& stelle, std::string_view erster = {}, std::string_view zweiter = {});
void abaqus_fehler(int meldung, const Deckstelle& stelle, int nummer, std::string_view zweiter = {});
void abaqus_fehler(int meldung, const Deckstelle& stelle, float wert, std::string_view zweiter = {});

void groesser_null(float wert, int meldung, const Deckstelle& stelle);  // the message names a value that is not

}  // namespace korvex
