// What the functions of a dialog use: picks, entries, the journal, messages.
#include <algorithm>
#include <string>

#include "model/geometrie.h"
#include "toolkit/dienste.h"
#include "toolkit/eingabe.h"
#include "viewer/dialog.h"
#include "viewer/teile.h"

namespace korvex {

namespace {

// In one pass: large models are read from memory each time.
std::vector<int> marken_abholen(Speicherart art, int vorzeichen) {
  std::vector<int> gewaehlt;
  for (int i = 1; i <= satz_anzahl(speicher[art]); ++i) {
    int& marke = satz_lesen(speicher[art], i)[0];
    if (marke) gewaehlt.push_back(vorzeichen * i);
    marke = 0;
  }
  return gewaehlt;
}

// The numbers of an entry, in which a comma is a decimal point.
template <class Zahl>
int lesen(Text entry, std::span<Zahl> werte, int (*zahl_lesen)(Text, Zahl*)) {
  std::string text = text_lesen(entry);
  std::ranges::replace(text, ',', '.');
  std::size_t anzahl = 0;
  for (Text rest = gekuerzt(text); !rest.empty(); rest = gekuerzt(rest)) {
    const std::size_t ende = static_cast<std::size_t>(std::ranges::find_if(rest, ist_leerzeichen) - rest.begin());
    if (anzahl == werte.size() || zahl_lesen(rest.substr(0, ende), &werte[anzahl++])) return -1;
    rest.remove_prefix(ende);
  }
  return static_cast<int>(anzahl);
}

}  // namespace

std::vector<int> knoten_uebernehmen() { return marken_abholen(KNOTEN, 1); }

std::vector<int> elemente_uebernehmen() {
  std::vector<int> gewaehlt = marken_abholen(ELEMENTE, 1);
  for (const int mpc : marken_abholen(MPCS, -1)) gewaehlt.push_back(mpc);
  return gewaehlt;
}

void zahl_zeigen(Text entry, float wert) {
  char text[recordpuffer] = "";
  floatwert_genau_ausgeben(wert, text);
  kwEntry_Text_setzen(entry, text);
}

int zahlen_lesen(Text entry, std::span<float> werte) { return lesen(entry, werte, floatwert_lesen); }
int nummern_lesen(Text entry, std::span<int> nummern) { return lesen(entry, nummern, integerwert_lesen); }

std::vector<int> journal_lesen(int schluessel) {
  std::vector<int> werte;
  for (int i = 1; i <= prepost_anzahl(); ++i) {
    if (prepostkey(i) != schluessel) continue;
    const std::span<const int> eintrag = zaehlfeld(prepost_lesen(i) + 1).subspan(1);
    werte.insert(werte.end(), eintrag.begin(), eintrag.end());
  }
  return werte;
}

void journal_eintragen(int schluessel, std::span<const int> werte) {
  if (werte.empty()) return;
  prepost_eintrag(schluessel, 0);
  for (const int wert : werte) prepost_eintrag(0, wert);
}

int ablehnen(Text text) {
  const Dialog* d = offener_dialog();
  kwNachricht(1, d ? d->sprache(text) : viewer_sprache(text));
  return 0;
}

}  // namespace korvex
