// The marked part of the model, and the settings of the run, as a keyword deck.
//
//   ausgabegroessen_markieren(1);                     // 1 everything, 3 what is shown (model/topologie.h)
//   if (!ausgabedatei_schreiben("teil.inp")) melden();  // the old "teil.inp", if any, is untouched
//   ausgabegroessen_markieren(0);
#pragma once

#include <string>

namespace korvex {

// 1 = written. 0 = not written: the file can't be, or the error count is not 0, so that a faulty deck never comes back.
int ausgabedatei_schreiben(const std::string& pfad);

}  // namespace korvex
