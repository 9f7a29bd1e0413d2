/*
 * Stores geometry records, display faces, the journal of dialog entries and the selection outline,
 * each in its own storage. Journal entries are records of key, value count and values, and a list
 * of stamps runs parallel to them. Whatever adds, extends or removes an entry must therefore
 * change both, or prepost_stand answers for the wrong entry.
 */
#include "model/geometrie.h"

#include "model/parameter.h"

namespace korvex {

int* oberflaechenfeld = nullptr;

constinit Speicherpaar prepostspeicher = {Wortfeld(1000), Wortfeld(10000)};

namespace {

std::vector<int> oberflaechen, ausschnitt;

std::vector<std::int64_t> eintragsstaende;  // of each entry in the journal
// Never set back, not even when the journal is emptied, so a new entry can't get the stamp of a
// deleted one.
std::int64_t letzter_stand = 0;

int bauteil_suchen(auto passt) {
  return ersten_suchen(geometrie_anzahl(), [&](int i) { return geometrietyp_lesen(i) == GEOMETRIE_BAUTEIL && passt(i); });
}

}  // namespace

int geometrie_schreiben(const int* werte) {
  // The two words ahead of the array are the mark and the show value; geometrie_lesen skips them.
  constexpr int kopf[] = {0, 0};
  return satz_schreiben(speicher[GEOMETRIEN], kopf, zaehlfeld(werte));
}

int maximale_geometrienummer_bestimmen() {
  int groesste = 0;
  for (int i = 1; i <= geometrie_anzahl(); ++i) groesste = std::max(groesste, geometrienummer_lesen(i));
  return groesste;
}

std::string_view geometriename(int i) {
  const int* werte = geometrie_lesen(i);
  // The kind is checked first because word 3 is an offset to the name only for a component.
  return werte[1] == GEOMETRIE_BAUTEIL ? satzname(werte + werte[3]) : std::string_view();
}

int bauteilnummer_bestimmen(std::string_view name) {
  const int i = geometrienummer_des_bauteils_bestimmen(0, name);
  return i ? geometrie_bauteilnummer_lesen(i) : 0;
}

void bauteilname_lesen(int nummer, char* text) {
  if (const int i = bauteil_suchen([&](int k) { return geometrie_bauteilnummer_lesen(k) == nummer; }))
    geometriename_lesen(i, text);
}

int geometrienummer_des_bauteils_bestimmen(int nummer, std::string_view name) {
  return bauteil_suchen([&](int i) { return nummer ? geometrie_bauteilnummer_lesen(i) == nummer : geometriename(i) == name; });
}

void oberflaechenfeld_definieren(int anzahl) {
  // Word 0 is the count and face i starts at word 6 * i - 5, so two faces take 13 words: 1 to 6
  // and 7 to 12.
  oberflaechen.assign(6 * static_cast<std::size_t>(anzahl) + 1, 0);
  oberflaechen.shrink_to_fit();
  // Taken only now, since assign and shrink_to_fit may both move the words.
  oberflaechenfeld = oberflaechen.data();
  oberflaechenfeld[0] = anzahl;
}

void oberflaechenfeld_loeschen() {
  oberflaechen = {};
  oberflaechenfeld = nullptr;
}

void oberflaechen_schreiben(int i, const Oberflaeche& flaeche) {
  int* woerter = oberflaechen_lesen(i);
  woerter[0] = flaeche.element;
  woerter[1] = flaeche.farbe;
  std::copy_n(flaeche.knoten, 4, woerter + 2);
}

void prepost_definieren() {
  wortfeld_anlegen(prepostspeicher.zeiger);
  wortfeld_anlegen(prepostspeicher.feld);
  eintragsstaende.clear();
}

void prepost_eintragen(int key, std::span<const int> werte) {
  const int kopf[] = {key, static_cast<int>(werte.size())};
  satz_schreiben(prepostspeicher, kopf, werte);
  eintragsstaende.push_back(++letzter_stand);
}

int* prepost_eintrag(int key, int wert) {
  if (key) {
    prepost_eintragen(key, {});
  } else {
    // The value lands behind the last entry, which is why only that one can grow: {10100, 0}
    // becomes {10100, 1, knoten}. The new stamp shows that its content has changed.
    prepostfeld_schreiben(wert);
    if (prepost_anzahl()) {
      ++prepost_lesen(prepost_anzahl())[1];
      eintragsstaende.back() = ++letzter_stand;
    }
  }
  return prepost_anzahl() ? prepost_lesen(prepost_anzahl()) : prepostfeld;
}

std::int64_t prepost_stand(int i) { return eintragsstaende[static_cast<std::size_t>(i) - 1]; }

void letzter_preposteintrag_loeschen() {
  if (prepost_anzahl() == 0) return;
  // The fill count goes back to the word before the last entry, which has to be read before the
  // entry count drops: a start at 8 leaves 7.
  prepostfeld[0] = prepostzeiger[prepost_anzahl()] - 1;
  --prepostzeiger[0];
  eintragsstaende.pop_back();
}

void preposteintrag_loeschen(int i) {
  satzende_ersetzen(prepostspeicher, i, 0, {});
  // Closes the gap in the pointers: when entry 2 of 3 goes, the pointer of 3 moves to place 2.
  std::copy(prepostzeiger + i + 1, prepostzeiger + prepost_anzahl() + 1, prepostzeiger + i);
  --prepostzeiger[0];
  eintragsstaende.erase(eintragsstaende.begin() + i - 1);
}

void preposteintraege_loeschen(int key) {
  // Runs backwards so that erasing a stamp doesn't shift those still to be visited; the records
  // keep their places until the compaction at the end.
  for (int i = prepost_anzahl(); i >= 1; --i) {
    if (prepostkey(i) != key) continue;
    prepost_lesen(i)[0] = GEWAEHLT;  // no key is as small
    eintragsstaende.erase(eintragsstaende.begin() + i - 1);
  }
  saetze_verdichten(prepostspeicher);
}

void prepost_schliessen() {
  constexpr int eintraege = 1000, woerter = 10000;
  // Up to the initial sizes it is enough to reset the counters; a journal that has outgrown them
  // is created anew.
  if (prepost_anzahl() > eintraege || prepostfeld[0] > woerter) return prepost_definieren();
  prepostzeiger[0] = prepostfeld[0] = 0;
  eintragsstaende.clear();
}

void prepost_loeschen() {
  wortfeld_freigeben(prepostspeicher.zeiger);
  wortfeld_freigeben(prepostspeicher.feld);
  eintragsstaende.clear();
}

void ausschnitt_definieren() { ausschnitt.assign(2 + 2 * ausschnittpunkte, 0); }
int* ausschnitt_lesen() { return ausschnitt.empty() ? nullptr : ausschnitt.data(); }
void ausschnitt_loeschen() { ausschnitt.clear(); }

}  // namespace korvex
