/*
 * Keeps each kind of model record in two growing int arrays, one with the starts of the records
 * and one with their words. Appending goes through wortfeld_erweitern, which may move an array, so
 * the functions here carry offsets instead of addresses across such a call. The arrays must have
 * been created by daten_initialisieren before a record is appended or counted, because word 0 is
 * read without asking for null. Removing, replacing and reordering keep the records back to back
 * in the order of their indices, since the length of a record follows from the start of the next
 * one.
 */
#include "model/speicher.h"

#include <algorithm>
#include <atomic>
#include <climits>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <functional>

#include "model/element.h"
#include "model/geometrie.h"
#include "model/knoten.h"
#include "model/parameter.h"

namespace korvex {

// Blocks of the index and the data array, in the order of Speicherart.
constinit Speicherpaar speicher[speicherarten] = {
    {Wortfeld(100), Wortfeld(1000)},        // coordinate systems
    {Wortfeld(1000), Wortfeld(10000)},      // materials
    {Wortfeld(1000), Wortfeld(10000)},      // properties
    {Wortfeld(100000), Wortfeld(1000000)},  // nodes
    {Wortfeld(100), Wortfeld(100000)},      // node sets
    {Wortfeld(100000), Wortfeld(1000000)},  // elements
    {Wortfeld(100), Wortfeld(100000)},      // element sets
    {Wortfeld(10000), Wortfeld(100000)},    // constraints
    {Wortfeld(10000), Wortfeld(100000)},    // conditions
    {Wortfeld(1000), Wortfeld(10000)},      // requests
    {Wortfeld(10000), Wortfeld(100000)},    // couplings
    {Wortfeld(100), Wortfeld(1000)},        // results index
    {Wortfeld(1000), Wortfeld(10000)},      // result display
    {Wortfeld(1000), Wortfeld(10000)},      // geometry
    {Wortfeld(1000), Wortfeld(10000000)},   // textures
};

namespace {

#ifdef KORVEX_PRUEFBAU
constexpr bool pruefbau = true;
#else
constexpr bool pruefbau = false;
#endif

// In the test build an array has exactly the words in use: an append moves it, and a word beyond them is out of bounds.
// Larger ones move only whenever they have grown by a 32nd, or building them would take quadratic time.
constexpr std::int64_t stets_verschoben = 1 << 14;

constexpr std::int64_t wortgrenze = INT_MAX;  // positions are int words of the model file

// Rounds up to whole blocks: 1001 words in blocks of 1000 become 2000. The limit keeps the result
// within int even when the last block would pass it.
std::int64_t ganze_bloecke(std::int64_t n, int block) {
  if (pruefbau) return n < stets_verschoben ? n : n + n / 32;
  return std::min((n + block - 1) / block * block, wortgrenze);
}

// One word more than asked for, because word 0 holds the count. It starts at 0 like the rest.
int* belegen(std::int64_t n) {
  void* neu = std::calloc(static_cast<std::size_t>(n) + 1, sizeof(int));
  if (!neu) fehlender_arbeitsspeicher(1);
  return static_cast<int*>(neu);
}

[[noreturn]] void speicher_voll() {
  std::printf(" Ein Speicher des Modells fasst hoechstens %i Woerter\n", INT_MAX);
  fehlender_arbeitsspeicher(1);
}

// Appends {kopf, rest}; the rest may lie in the array itself, which moves.
void anhaengen(Wortfeld& feld, std::span<const int> kopf, std::span<const int> rest) {
  const std::less<const int*> vor;
  // std::less orders pointers into different arrays too, where a plain < promises nothing. If the
  // rest lies in this array, its offset is kept, as its address is void once the array has moved.
  const bool eigene = !rest.empty() && !vor(rest.data(), feld.woerter) && vor(rest.data(), feld.woerter + feld.platz + 1);
  const std::ptrdiff_t stelle = eigene ? rest.data() - feld.woerter : 0;

  // Added up in 64 bits, so that a sum beyond INT_MAX arrives at the check in wortfeld_erweitern
  // instead of overflowing.
  const std::int64_t ende = std::int64_t{feld.woerter[0]} + static_cast<std::int64_t>(kopf.size() + rest.size());
  // From here on old addresses may be void. That is provided for with the rest but not with kopf,
  // which must therefore lie outside the array.
  wortfeld_erweitern(feld, ende);
  int* ziel = std::copy(kopf.begin(), kopf.end(), feld.woerter + feld.woerter[0] + 1);
  std::copy_n(eigene ? feld.woerter + stelle : rest.data(), rest.size(), ziel);
  feld.woerter[0] = static_cast<int>(ende);
}

}  // namespace

Wortfeld::~Wortfeld() { std::free(woerter); }

// The size is exact, without a spare block, so the next append has to extend the array. With n = 0
// there is still a word 0 to read the count from.
void wortfeld_anlegen(Wortfeld& feld, std::int64_t n) {
  wortfeld_freigeben(feld);
  feld.woerter = belegen(n);
  feld.woerter[0] = static_cast<int>(n);
  feld.bereit = feld.platz = n;
}

void wortfeld_freigeben(Wortfeld& feld) {
  std::free(feld.woerter);
  feld.woerter = nullptr;
  feld.bereit = feld.platz = 0;
}

// Raises bereit by blocks and platz by larger steps. With blocks of 1000 and a full array of 4000
// words, a request for 4001 sets bereit to 5000 and platz to 6000; a later one for 5001 finds room
// and only clears the next 1000 words.
void wortfeld_erweitern(Wortfeld& feld, std::int64_t n) {
  // In the test build a small array goes on even if n fits, and it is then cut to n words. A
  // caller must not ask for fewer words than it still needs.
  if (n <= feld.bereit && !(pruefbau && n < stets_verschoben)) return;
  if (n > wortgrenze) speicher_voll();
  const std::int64_t bereit = ganze_bloecke(n, feld.block);

  if (!feld.woerter || feld.woerter[0] == 0) {  // nothing to keep: fresh pages are zero without being touched
    wortfeld_freigeben(feld);
    feld.woerter = belegen(bereit);
    feld.bereit = feld.platz = bereit;
    return;
  }
  if (pruefbau || bereit > feld.platz) {
    // Half as much again, so that n appends copy fewer than 3n words. Pages that nobody touches cost nothing.
    feld.platz = pruefbau ? bereit : std::max(bereit, ganze_bloecke(feld.platz + feld.platz / 2, feld.block));
    void* neu = std::realloc(feld.woerter, (static_cast<std::size_t>(feld.platz) + 1) * sizeof(int));
    if (!neu) fehlender_arbeitsspeicher(1);
    feld.woerter = static_cast<int*>(neu);
  }
  // What realloc adds is undefined, so the words are cleared here before bereit declares them
  // usable.
  if (bereit > feld.bereit) std::fill(feld.woerter + feld.bereit + 1, feld.woerter + bereit + 1, 0);
  feld.bereit = bereit;
}

void woerter_schreiben(Wortfeld& feld, std::span<const int> werte) { anhaengen(feld, {}, werte); }

namespace {

std::atomic<Wortsinn> wortsinn = OFFEN;  // threads of an assembly read along

}  // namespace

void wortsinn_freigeben() { wortsinn = OFFEN; }

#ifdef KORVEX_PRUEFBAU
void wortsinn_pruefen(Wortsinn sinn) {
  if (wortsinn == OFFEN) wortsinn = sinn;
  if (wortsinn == sinn) return;
  // The message names the holder and not the caller: whoever asks with RECHNUNG and fails has
  // found the words in use by the editor.
  std::fprintf(stderr, "the words hold what %s needs\n", sinn == RECHNUNG ? "the editor" : "a run");
  std::abort();
}
#endif

void daten_initialisieren() {
  datenfelder_loeschen();
  wortsinn_freigeben();
  // Afterwards each array has its count word, so satz_anzahl gives 0 where it would otherwise read
  // through a null pointer.
  for (Speicherpaar& paar : speicher) {
    wortfeld_anlegen(paar.zeiger);
    wortfeld_anlegen(paar.feld);
  }
  oberflaechenfeld_definieren(0);
}

void datenfelder_loeschen() {
  for (Speicherpaar& paar : speicher) {
    wortfeld_freigeben(paar.zeiger);
    wortfeld_freigeben(paar.feld);
  }
  oberflaechenfeld_loeschen();
  knotenbeiwerte_loeschen();
  elementbeiwerte_loeschen();
}

void verfeinerungsdaten_ergaenzen() {
  // One word more than the count is the smallest request that an exactly filled array cannot meet;
  // the extension then rounds it up to a block.
  for (const Speicherart art : {KNOTEN, ELEMENTE, KOPPLUNGEN, RANDBEDINGUNGEN})
    for (Wortfeld* feld : {&speicher[art].zeiger, &speicher[art].feld})
      wortfeld_erweitern(*feld, std::int64_t{feld->woerter[0]} + 1);
}

// A record ends where the next one starts, and the last one ends with the words in use. With the
// starts {3, 1, 11, 21} and 30 words in use, record 2 has the words 11 to 20 and record 3 the
// words 21 to 30.
std::span<int> satzwoerter(const Speicherpaar& paar, int i) {
  const int *zeiger = paar.zeiger.woerter, anzahl = zeiger[0];
  const int ende = i < anzahl ? zeiger[i + 1] : paar.feld.woerter[0] + 1;
  return {paar.feld.woerter + zeiger[i], static_cast<std::size_t>(ende - zeiger[i])};
}

void marken_loeschen(const Speicherpaar& paar) {
  for (int i = 1; i <= satz_anzahl(paar); ++i) satz_lesen(paar, i)[0] = 0;
}

int satz_schreiben(Speicherpaar& paar, std::span<const int> kopf, std::span<const int> rest) {
  // Taken before the append, which raises the count: with 30 words in use the new record starts at
  // 31.
  const int anfang = paar.feld.woerter[0] + 1;
  anhaengen(paar.feld, kopf, rest);
  wort_schreiben(paar.zeiger, anfang);
  return satz_anzahl(paar);
}

void saetze_erwarten(Speicherpaar& paar, std::int64_t anzahl, int woerter) {
  // A guess beyond the limit is cut to it and so does not end in speicher_voll.
  wortfeld_erweitern(paar.zeiger, std::min(paar.zeiger.woerter[0] + anzahl, wortgrenze));
  wortfeld_erweitern(paar.feld, std::min(paar.feld.woerter[0] + anzahl * woerter, wortgrenze));
}

void satzende_ersetzen(Speicherpaar& paar, int i, int ab, std::span<const int> werte) {
  // A copy, because the new words may come from the store that is about to move.
  const std::vector<int> neu(werte.begin(), werte.end());
  const std::span<int> satz = satzwoerter(paar, i);
  // Positions are kept as offsets for the same reason. Take record 2 at the words 11 to 20 of 30
  // and five new words from ab = 7 on: stelle is 18, altes_ende 21, neues_ende 23 and dahinter 10.
  // The words 21 to 30 go to 23 to 32, the count becomes 32, and record 3 starts at 23.
  const std::ptrdiff_t stelle = satz.data() + ab - paar.feld.woerter;
  const std::ptrdiff_t altes_ende = satz.data() + satz.size() - paar.feld.woerter;
  const std::ptrdiff_t neues_ende = stelle + static_cast<std::ptrdiff_t>(neu.size());
  const std::ptrdiff_t dahinter = paar.feld.woerter[0] + 1 - altes_ende;

  // Not less than the present count, even if the record shrinks: the test build would cut the
  // array and lose the end of the last records before they are moved.
  wortfeld_erweitern(paar.feld, std::max<std::int64_t>(paar.feld.woerter[0], neues_ende + dahinter - 1));
  int* woerter = paar.feld.woerter;
  // The records behind must move before the new words are written, or a longer end would overwrite
  // them.
  std::memmove(woerter + neues_ende, woerter + altes_ende, static_cast<std::size_t>(dahinter) * sizeof(int));
  std::copy(neu.begin(), neu.end(), woerter + stelle);
  woerter[0] = static_cast<int>(neues_ende + dahinter - 1);
  for (int k = i + 1; k <= satz_anzahl(paar); ++k) paar.zeiger.woerter[k] += static_cast<int>(neues_ende - altes_ende);
}

std::vector<int> saetze_verdichten(Speicherpaar& paar) {
  const int anzahl = satz_anzahl(paar);
  std::vector<int> neu(static_cast<std::size_t>(anzahl) + 1);
  int behalten = 0;
  int* ziel = paar.feld.woerter + 1;
  for (int i = 1; i <= anzahl; ++i) {
    const std::span<int> satz = satzwoerter(paar, i);
    // Other bits in the mark protect a record: GEWAEHLT together with GESCHUETZT is 3, and it
    // stays.
    if (satz[0] == GEWAEHLT) continue;
    std::memmove(ziel, satz.data(), satz.size_bytes());
    // behalten is at most i, so the starts that satzwoerter still needs are not yet overwritten.
    paar.zeiger.woerter[++behalten] = static_cast<int>(ziel - paar.feld.woerter);
    ziel += satz.size();
    // If the second of three records goes, the result is {0, 1, 0, 2}.
    neu[i] = behalten;
  }
  // The counts change only after the loop, because satzwoerter uses both to find the end of the
  // last record.
  paar.zeiger.woerter[0] = behalten;
  paar.feld.woerter[0] = static_cast<int>(ziel - paar.feld.woerter) - 1;
  return neu;
}

// alt must name each record exactly once. The new array has the size of the old content, so a long
// record named twice in place of a short one would not fit. alt[0] is not read.
void saetze_umordnen(Speicherpaar& paar, std::span<const int> alt) {
  Speicherpaar neu;
  wortfeld_anlegen(neu.zeiger, satz_anzahl(paar));
  wortfeld_anlegen(neu.feld, paar.feld.woerter[0]);
  int ziel = 1;
  for (int k = 1; k <= satz_anzahl(paar); ++k) {
    const std::span<const int> satz = satzwoerter(paar, alt[k]);
    std::copy(satz.begin(), satz.end(), neu.feld.woerter + ziel);
    neu.zeiger.woerter[k] = ziel;
    ziel += static_cast<int>(satz.size());
  }
  // The assignment exchanges the arrays: the old ones are freed together with neu, and paar keeps
  // its block sizes.
  paar.zeiger = std::move(neu.zeiger);
  paar.feld = std::move(neu.feld);
}

std::vector<int> packname(std::string_view name) {
  name = name.substr(0, recordlaenge);
  // The vector starts with zeros, so the bytes of the last word that the name leaves free are 0
  // and satzname finds its end.
  std::vector<int> woerter(static_cast<std::size_t>(packtext_woerter(name)) + 1);
  woerter[0] = packtext_woerter(name);
  std::memcpy(woerter.data() + 1, name.data(), name.size());
  return woerter;
}

std::string_view satzname(const int* packtext) {
  const char* text = reinterpret_cast<const char*>(packtext + 1);
  // The sign of the count does not matter for the length. A name that fills its last word has no
  // closing zero, hence the limit for strnlen.
  return {text, strnlen(text, 4 * static_cast<std::size_t>(std::abs(packtext[0])))};
}

}  // namespace korvex
