// What the deck reader has to say: errors (codes > 0) and warnings (codes < 0), counted and appended to the run log.
//
//   abaqus_fehler(10002, zeile.code, "-5");
//
//     >>> ERROR <<<
//    Die Knotennummer > -5 < in der NODE-Definition muss groesser null sein
//    (Zeile 12 der ABAQUS Eingabedatei /home/x/beam.inp)
//
// An error stops no reader; the batch run ends after the whole deck has been read. The interface keeps no log: it
// fetches what was said and shows it.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace korvex {

// Line code 0: no line to name.
void abaqus_fehler(int meldung, int zeilencode, std::string_view erster = {}, std::string_view zweiter = {});
void abaqus_fehler(int meldung, int zeilencode, int nummer, std::string_view zweiter = {});
void abaqus_fehler(int meldung, int zeilencode, float wert, std::string_view zweiter = {});

void groesser_null(float wert, int meldung, int zeilencode);  // the message names a value that is not

}  // namespace korvex
