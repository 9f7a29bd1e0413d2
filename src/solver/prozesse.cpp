/*
 * Starts the helper processes, ties them together with pipes and builds reductions, broadcasts and
 * single messages on top. Process 1 creates the whole pipe table and passes it to its children as
 * text on the command line; each side then keeps its own ends in laufzustand.verbund. Reductions
 * gather at process 1, are combined there and sent back. A failed read or write goes through
 * verloren, which ends a helper but in process 1 just marks the loss. parallel_initialisieren has
 * to run before messages are sent, since parallel_senden and parallel_empfangen don't check
 * whether laufzustand.verbund is set.
 */
#include "solver/prozesse.h"

#include <algorithm>
#include <atomic>
#include <cstdlib>
#include <limits>
#include <memory>

#include "model/einstellungen.h"
#include "model/laufzustand.h"
#include "model/protokoll.h"
#include "platform/datei.h"
#include "platform/prozess.h"
#include "platform/uhr.h"

namespace korvex {

struct Verbund {
  std::vector<int> rohre;        // -1: belongs to others, or closed
  std::vector<int> kinder;       // of process 1: ids of 2, 3, ...; 0 when it has ended
  std::atomic<int> verloren{0};  // the process that first didn't answer
  // Set by parallel_stoerung_melden, so that one loss is written to the log just once.
  bool gemeldet = false;

  Verbund() = default;
  // The destructor closes descriptors; a copy would close the same numbers again, when they may
  // already stand for something else.
  Verbund(const Verbund&) = delete;
  Verbund& operator=(const Verbund&) = delete;
  ~Verbund() { rohre_schliessen(); }
  void rohre_schliessen() {
    for (int& ende : rohre) rohr_schliessen(ende);
  }
};

namespace {

constexpr int hoechstens = 100;             // values of a reduction
constexpr long long stueckbytes = 1 << 16;  // of a transfer to several processes, so that all of them are busy

bool allein() { return parallel_prozesse() < 2; }

// Own ends are the reading ones of what comes here and the writing ones of what goes out.
template <class F>
void fuer_eigene_enden(int nummer, F f) {
  // Of two processes, number 1 gets places 2 and 1 of the table, number 2 gets places 0 and 3.
  for (int p = 1; p <= parallel_prozesse(); ++p) {
    if (p == nummer) continue;
    f(kwAdressefd(p, nummer));
    f(kwAdressefd(nummer, p) + 1);
  }
}

std::string rohrliste_schreiben(const std::vector<int>& rohre) {
  std::string text;
  for (const int ende : rohre) text += std::to_string(ende) + "#";
  return text;
}

// "12#7#" gives 12 and 7. Text that breaks this pattern gives an empty list, which beitreten turns
// down by its length.
std::vector<int> rohrliste_lesen(const std::string& text) {
  std::vector<int> rohre;
  for (const char* ort = text.c_str(); *ort;) {
    char* danach;
    const long ende = std::strtol(ort, &danach, 10);
    if (danach == ort || *danach != '#' || ende < 0 || ende > std::numeric_limits<int>::max()) return {};
    rohre.push_back(static_cast<int>(ende));
    ort = danach + 1;
  }
  return rohre;
}

bool beitreten(const std::string& rohrliste) {
  const std::vector<int> rohre = rohrliste_lesen(rohrliste);
  const int p = parallel_prozesse(), nummer = parallel_nummer();
  // Four processes have 4 * 3 = 12 ordered pairs, so their table must hold 24 descriptors.
  if ((p != 2 && p != 4 && p != 8) || nummer > p || static_cast<int>(rohre.size()) != 2 * p * (p - 1)) return false;
  // Places of others stay -1: their numbers come from process 1 and could stand for something else
  // here, so they must not reach the closing loop of rohre_uebernehmen.
  std::vector<int> eigene(rohre.size(), -1);
  bool unsere = true;
  fuer_eigene_enden(nummer, [&](int i) { unsere &= ist_rohr(eigene[i] = rohre[i]); });
  if (unsere) rohre_uebernehmen(eigene);
  return unsere;
}

bool andere_starten() {
  const int anzahl = parallel_prozesse();
  const std::vector<int> rohre = rohre_anlegen(anzahl);
  if (rohre.empty()) return false;
  const std::string liste = rohrliste_schreiben(rohre);
  std::vector<int> kinder;
  for (int k = 2; k <= anzahl; ++k) {
    std::vector<int> enden;
    fuer_eigene_enden(k, [&](int i) { enden.push_back(rohre[i]); });
    // Packs both numbers into one value: the third of four processes gets 4003.
    const std::string schluessel = "CHILD=" + std::to_string(1000 * anzahl + k);
    const int kind = kindprozess_starten({programmdatei(), schluessel, liste}, enden);
    // Children already started stay in the list, so that parallel_beenden can end them after the
    // failure.
    if (kind < 0) break;
    kinder.push_back(kind);
  }
  // Must follow the loop, because the children inherit ends that are closed here, and precede
  // parallel_warten, which needs the Verbund. As long as process 1 held copies of the others'
  // writing ends, a dead child's pipe would not read as closed.
  rohre_uebernehmen(rohre);
  laufzustand.verbund->kinder = kinder;
  if (static_cast<int>(kinder.size()) == anzahl - 1) parallel_warten();
  return static_cast<int>(kinder.size()) == anzahl - 1 && !parallel_gestoert();
}

// Who has ended without being asked to, 0 = nobody: then all is well on their side. `status`: see kindprozess_abwarten.
int verungluecktes_kind(Verbund& v, int& status) {
  constexpr double zeit_fuer_alle = 1;
  const double ende = uhr_sekunden() + zeit_fuer_alle;
  // Asks the children in turn, with a waiting time of 0, for about a second altogether. A helper
  // that merely lost its partner ends with status 0, so another status points to the one that
  // failed by itself.
  for (bool offen = true; offen && uhr_sekunden() < ende; warten(0.005)) {
    offen = false;
    for (std::size_t i = 0; i < v.kinder.size(); ++i) {
      if (v.kinder[i] == 0) continue;
      status = kindprozess_abwarten(v.kinder[i], 0);
      offen |= status == laeuft_noch;
      if (status == laeuft_noch) continue;
      v.kinder[i] = 0;
      if (status != 0) return static_cast<int>(i) + 2;
    }
  }
  return 0;
}

template <class Zahl>
void zusammenfassen(int art, int anzahl, const Zahl* ein, Zahl* aus) {
  for (int i = 0; i < anzahl; ++i) {
    if (art == SUMME) aus[i] += ein[i];
    if (art == MAXIMUM && ein[i] > aus[i]) aus[i] = ein[i];
    if (art == MINIMUM && ein[i] < aus[i]) aus[i] = ein[i];
  }
}

template <class Zahl>
void ForkAllreduce(int art, int anzahl, const Zahl* ein, Zahl* aus) {
  if (anzahl < 1) return;
  if (allein()) return void(std::copy_n(ein, anzahl, aus));
  const int n = std::min(anzahl, hoechstens);
  const long long bytes = static_cast<long long>(sizeof(Zahl)) * n;
  if (parallel_nummer() != 1) {
    // `ein` has left before `aus` is written, which is why both may be the same array.
    parallel_senden(1, ein, bytes);
    parallel_empfangen(1, aus, bytes);
    return;
  }
  Zahl fremde[hoechstens];
  if (aus != ein) std::copy_n(ein, n, aus);
  // Goes by number and not by arrival: floating-point sums depend on the order, and this one stays
  // the same from run to run.
  for (int p = 2; p <= parallel_prozesse(); ++p)
    if (parallel_empfangen(p, fremde, bytes)) zusammenfassen(art, n, fremde, aus);
  for (int p = 2; p <= parallel_prozesse(); ++p) parallel_senden(p, aus, bytes);
  // A missing contribution leaves a partial result in `aus`; NaN keeps it from passing for a real
  // one.
  if (parallel_gestoert()) std::fill_n(aus, n, std::numeric_limits<Zahl>::quiet_NaN());  // of ints 0
}

template <class Zahl>
void ForkBroadcast(int von, int an, long long anzahl, Zahl* daten) {
  const int nummer = parallel_nummer();
  if (allein() || (nummer != von && an != 0 && nummer != an)) return;
  constexpr long long stueck = stueckbytes / sizeof(Zahl);
  // For doubles a piece is 65536 / 8 = 8192 values, so 20000 travel as 8192, 8192 and 3616. Both
  // sides work out the pieces from `anzahl`, which must therefore agree.
  for (long long i = 0; i < anzahl; i += stueck) {
    const long long bytes = static_cast<long long>(sizeof(Zahl)) * std::min(stueck, anzahl - i);
    if (nummer != von) parallel_empfangen(von, daten + i, bytes);
    for (int p = 1; p <= parallel_prozesse() && nummer == von; ++p)
      if (p != von && (an == 0 || an == p)) parallel_senden(p, daten + i, bytes);
  }
}

// A helper has nothing to do without process 1, and nobody to tell it to.
bool verloren(int prozess) {
  // Status 0 tells verungluecktes_kind that this helper only followed.
  if (parallel_nummer() != 1) std::_Exit(0);
  int niemand = 0;
  // Several threads may lose their partners at the same time; the exchange works for the first and
  // leaves its number in place for the rest. Returning false lets the callers write it behind ||.
  laufzustand.verbund->verloren.compare_exchange_strong(niemand, prozess);
  return false;
}

}  // namespace

// Pipes are grouped by sender, who is left out of his own row. Of four processes, from 2 to 3: 2 *
// (1 * 3 + 3 - 2) = 8, so reading is at 8 and writing at 9. rohre_anlegen fills the table in the
// same order; one can't change without the other.
int kwAdressefd(int von, int an) { return 2 * ((von - 1) * (parallel_prozesse() - 1) + an - (an < von ? 1 : 2)); }

std::vector<int> rohre_anlegen(int prozesse) {
  std::vector<int> rohre;
  for (int von = 1; von <= prozesse; ++von)
    for (int an = 1; an <= prozesse; ++an) {
      Rohr rohr;
      if (an == von) continue;
      if (!rohr_anlegen(rohr)) {
        // No Verbund owns these ends yet, so an unfinished table has to be closed here.
        for (int& ende : rohre) rohr_schliessen(ende);
        return {};
      }
      if (von == 1 || an == 1) rohr_weiten(rohr);
      rohre.insert(rohre.end(), {rohr.lesen, rohr.schreiben});
    }
  return rohre;
}

void rohre_uebernehmen(std::vector<int> rohre) {
  laufzustand.verbund = std::make_shared<Verbund>();
  std::vector<int>& eigene = laufzustand.verbund->rohre;
  eigene.assign(rohre.size(), -1);
  // The swap leaves -1 in `rohre`, so the loop below spares the ends that are kept.
  fuer_eigene_enden(parallel_nummer(), [&](int i) { std::swap(eigene[i], rohre[i]); });
  for (int& ende : rohre) rohr_schliessen(ende);
  rohrbruch_ueberleben();
}

bool parallel_initialisieren(const std::string& rohrliste) {
  if (parallel_nummer() != 1) {
    if (!beitreten(rohrliste)) return false;
    // Meets the parallel_warten in andere_starten, which is how process 1 learns that this helper
    // has arrived.
    parallel_warten();
    return true;
  }
  if (allein() || andere_starten()) return true;
  const int anzahl = parallel_prozesse();
  parallel_beenden();
  berechnung_fehler(FEHLER, formatiert(" Die %i Prozesse der Berechnung koennen nicht gestartet werden", anzahl));
  return false;
}

void parallel_beenden() {
  constexpr double hoechste_wartezeit = 10;
  if (!laufzustand.verbund) return;
  Verbund& v = *laufzustand.verbund;
  // Closed before waiting, so that a helper reading from process 1 fails there and ends by itself.
  // The 10 seconds are one deadline for all: if the first child takes 7, the next has 3 left.
  // After a loss nobody is given time.
  v.rohre_schliessen();
  const double ende = uhr_sekunden() + (v.verloren ? 0 : hoechste_wartezeit);
  for (const int kind : v.kinder)
    if (kind && kindprozess_abwarten(kind, ende - uhr_sekunden()) == laeuft_noch) kindprozess_toeten(kind);
  laufzustand.verbund.reset();
}

void parallel_integer_reduzieren(int art, int anzahl, const int* ein, int* aus) { ForkAllreduce(art, anzahl, ein, aus); }
void parallel_float_reduzieren(int art, int anzahl, const float* ein, float* aus) { ForkAllreduce(art, anzahl, ein, aus); }
void parallel_double_reduzieren(int art, int anzahl, const double* ein, double* aus) { ForkAllreduce(art, anzahl, ein, aus); }

void parallel_warten() {
  // The sum itself is not used. Process 1 answers after it has heard from the others, so nobody
  // goes on before the last has come.
  int da = 1;
  ForkAllreduce(SUMME, 1, &da, &da);
}

void parallel_integer_verschicken(int von, int an, long long n, int* daten) { ForkBroadcast(von, an, n, daten); }
void parallel_float_verschicken(int von, int an, long long n, float* daten) { ForkBroadcast(von, an, n, daten); }
void parallel_double_verschicken(int von, int an, long long n, double* daten) { ForkBroadcast(von, an, n, daten); }

bool parallel_senden(int an, const void* daten, long long bytes) {
  const Verbund& v = *laufzustand.verbund;
  // After a loss the table may already hold closed ends, since parallel_stoerung_melden closes
  // them; this check comes before the table is read.
  if (v.verloren) return false;
  return rohr_schreiben(v.rohre[kwAdressefd(parallel_nummer(), an) + 1], daten, bytes) || verloren(an);
}

bool parallel_empfangen(int von, void* daten, long long bytes) {
  const Verbund& v = *laufzustand.verbund;
  if (v.verloren) return false;
  return rohr_lesen(v.rohre[kwAdressefd(von, parallel_nummer())], daten, bytes) || verloren(von);
}

bool parallel_gestoert() { return laufzustand.verbund && laufzustand.verbund->verloren; }

// The one who didn't answer may only have followed another.
void parallel_stoerung_melden() {
  if (!parallel_gestoert() || laufzustand.verbund->gemeldet) return;
  Verbund& v = *laufzustand.verbund;
  v.gemeldet = true;
  // Lets the remaining helpers end, so that the search below need not use up its whole second.
  v.rohre_schliessen();
  int status = 0, wer = verungluecktes_kind(v, status);
  if (wer == 0) wer = v.verloren;
  std::string text = formatiert(" Prozess %i der Berechnung wurde unerwartet beendet", wer);
  // A status of -9 is shown as Signal 9.
  if (status < 0) text += formatiert(" (Signal %i)", -status);
  berechnung_fehler(FEHLER, text);
}

}  // namespace korvex
