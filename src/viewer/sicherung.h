// The backup: while the user works, every OK of a dialog saves the model when the time has come.
#pragma once

namespace korvex {

void viewer_sicherung_speichern();  // before an OK
void viewer_letzte_sicherung();     // the program is about to end without a word: whatever the time

// The rule without a clock: `jetzt` and the interval are seconds, `letzte` is the time of the last backup.
constexpr bool sicherung_faellig(long long jetzt, long long letzte, int zeitspanne) {
  return zeitspanne > 0 && jetzt - letzte > zeitspanne;
}

}  // namespace korvex
