/*
 * Saves the model in memory to one binary file and loads it back. Reading fills a separate image
 * first, checks its structure and then its records, and only after that empties the program's
 * model and swaps the image into `speicher`, so a failure up to there leaves the old model as it
 * was. Writer and reader must keep the same sequence: parameter block, text, then index and data
 * of each saved store. Parameters aren't simply replaced: slot lists decide which ones survive
 * emptying, loading or both.
 */
#include "model/modelldatei.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <cstring>
#include <functional>
#include <memory>
#include <vector>

#include "model/einstellungen.h"
#include "model/modellpruefung.h"
#include "model/protokoll.h"
#include "model/randbedingung.h"
#include "model/speicher.h"
#include "platform/datei.h"

namespace korvex {

namespace {

using Parameterblock = std::array<int, parameteranzahl>;

// What belongs to the running program and not to the model.
constexpr int beim_leeren_behalten[] = {2, 20, 521, 522, 523, 524, 525, 526, 531, 532, 533, 534, 803, 804, 813, 817, 818, 905};
// These slots ignore the file and keep what they hold after emptying. Those that are also in the
// list above, such as 20, thus keep the program's value; the others, such as 601, get their
// initial one.
constexpr int beim_lesen_behalten[] = {2,   20,  521, 522, 523, 524, 525, 526, 542, 543,
                                       601, 603, 612, 613, 618, 803, 804, 813, 815};
// A file that was saved from an open dialog names that dialog; a child process needs the state of its parent.
constexpr int laufzustand[] = {3, 4, 10, 11, 12, 13, 100, 700, 701};

constexpr struct {
  int slot;
  float wert;
} perspektive[] = {{531, 20.f}, {532, 1.f}, {533, 0.1f}, {534, 200.f}};

Parameterblock parameterblock() {
  Parameterblock block;
  std::copy_n(parameterfeld, parameteranzahl, block.begin());
  return block;
}

// `slots` index the block unchecked, so each must be below `parameteranzahl`.
template <std::size_t n>
void parameter_uebernehmen(const Parameterblock& block, const int (&slots)[n]) {
  for (const int slot : slots) parameter_schreiben(slot, block[slot]);
}

// Coordinate systems and couplings keep their marks in the file: a coupling's mark may be its place in an order.
bool ohne_marken(Speicherart art) { return art != KOORDINATENSYSTEME && art != KOPPLUNGEN; }

// Word 0 doesn't count itself: an array of 3 words takes 16 bytes, an empty one 4. The cast comes
// before the + 1, so the largest count doesn't overflow.
void wortfeld_ausgeben(Ausgabedatei& datei, const Wortfeld& feld) {
  datei_schreiben(datei, feld.woerter, 4 * (static_cast<std::size_t>(feld.woerter[0]) + 1));
}

// The records with 0 for their marks: each block is copied and cleaned on its way out.
void saetze_ausgeben(Ausgabedatei& datei, const Speicherpaar& paar) {
  constexpr std::int64_t blockwoerter = 1 << 18;
  const int *zeiger = paar.zeiger.woerter, *feld = paar.feld.woerter;
  const std::int64_t ende = std::int64_t{feld[0]} + 1;
  std::vector<int> block(static_cast<std::size_t>(std::min(ende, blockwoerter)));
  // Goes on across the blocks: the index rises, so each record is met once, in the block that
  // holds its first word.
  int satz = 1;
  for (std::int64_t von = 0; von < ende; von += blockwoerter) {
    const std::int64_t bis = std::min(von + blockwoerter, ende);
    std::copy(feld + von, feld + bis, block.begin());
    // The mark is word 0 of a record. One that begins at word 262150 falls into the second block,
    // which starts at 262144, and is cleared there at place 6.
    for (; satz <= zeiger[0] && zeiger[satz] < bis; ++satz) block[zeiger[satz] - von] = 0;
    datei_schreiben(datei, block.data(), 4 * static_cast<std::size_t>(bis - von));
  }
}

// A model file in memory, before it is trusted.
struct Modellbild {
  Parameterblock parameter;
  char text[recordlaenge];
  // Also the stores that aren't saved, so that one swap exchanges the whole model.
  Speicherpaar paare[speicherarten];
};

// `rest` starts as the file size and shrinks with each read, so a length from the file can be
// compared with what is really left.
struct Quelle {
  std::unique_ptr<std::FILE, int (*)(std::FILE*)> datei;
  long long rest;  // bytes
};

bool lesen(Quelle& quelle, void* ziel, long long bytes) {
  if (bytes > quelle.rest) return false;
  quelle.rest -= bytes;
  return std::fread(ziel, 1, static_cast<std::size_t>(bytes), quelle.datei.get()) == static_cast<std::size_t>(bytes);
}

bool wortfeld_lesen(Quelle& quelle, Wortfeld& feld) {
  int n = 0;
  const bool zu_ende = quelle.rest == 0;  // files may end between two arrays
  // The count is tested before memory is requested for it: a damaged one can't ask for more than
  // the file holds. 4LL keeps the product from overflowing.
  if (!zu_ende && (!lesen(quelle, &n, 4) || n < 0 || 4LL * n > quelle.rest)) return false;
  // At the end of the file n is still 0, and reading 0 bytes succeeds.
  wortfeld_anlegen(feld, n);
  return lesen(quelle, feld.woerter + 1, 4LL * n);
}

// Records lie back to back from word 1 on.
bool zeiger_steigen(const Speicherpaar& paar) {
  const std::span zeiger(paar.zeiger.woerter + 1, static_cast<std::size_t>(paar.zeiger.woerter[0]));
  if (zeiger.empty()) return true;
  // Since each entry must exceed the one before, testing the first and the last is enough for the
  // bounds. {1, 9, 14} passes with 14 data words, {1, 9, 9} doesn't.
  return zeiger.front() >= 1 && zeiger.back() <= paar.feld.woerter[0] &&
         std::ranges::adjacent_find(zeiger, std::greater_equal()) == zeiger.end();
}

bool modellbild_lesen(Quelle& quelle, Modellbild& bild) {
  if (!lesen(quelle, bild.parameter.data(), 4 * parameteranzahl) || !lesen(quelle, bild.text, recordlaenge)) return false;
  for (int art = 0; art < gespeicherte_arten; ++art) {
    Speicherpaar& paar = bild.paare[art];
    if (!wortfeld_lesen(quelle, paar.zeiger) || !wortfeld_lesen(quelle, paar.feld) || !zeiger_steigen(paar)) return false;
  }
  for (int art = gespeicherte_arten; art < speicherarten; ++art) {
    wortfeld_anlegen(bild.paare[art].zeiger);
    wortfeld_anlegen(bild.paare[art].feld);
  }
  return quelle.rest == 0;  // zeros, which a power failure can leave, would pass for empty arrays
}

// Older versions left these slots behind when the condition they name was deleted: another one may have its place.
void verwaiste_slots_leeren(Modellbild& bild) {
  const Speicherpaar& bedingungen = bild.paare[RANDBEDINGUNGEN];
  // Reads the type without testing the length of the record, so the records must have passed
  // `bildfehler_bestimmen` before.
  const auto fehlt = [&](int i, int typ) {
    return i > satz_anzahl(bedingungen) || satz_lesen(bedingungen, i)[1 + RW_TYP] != typ;
  };
  int &inertiarelief = bild.parameter[P_INERTIARELIEF], &rotation = bild.parameter[P_ROTATION];
  int& daempfung = bild.parameter[P_MODALE_DAEMPFUNG];
  if (inertiarelief < 0 || (inertiarelief && fehlt(inertiarelief, R_INERTIARELIEF))) inertiarelief = 0;
  // The tens name the amplitude, the last digit stands for itself and stays: 37 without amplitude
  // 3 becomes 7, a negative value 0.
  if (rotation < 0 || (rotation >= 10 && fehlt(rotation / 10, R_AMPLITUDE))) rotation = std::max(rotation, 0) % 10;
  if (daempfung > 0 && fehlt(daempfung, R_AMPLITUDE)) daempfung = 0;
}

// Looks at the records where the store functions find them: for a moment the new ones take the place of the old.
std::string bildfehler_bestimmen(Modellbild& bild) {
  std::ranges::swap_ranges(bild.paare, speicher);
  // The text must be complete before the swap back, because it takes the numbers of nodes and
  // elements from `speicher`.
  const std::string fehler = modellfehler_bestimmen();
  std::ranges::swap_ranges(bild.paare, speicher);
  return fehler;
}

// Later steps overrule earlier ones: the file, then the kept slots, then the state of the run,
// then the defaults for zeros.
void parameter_aus_datei(const Parameterblock& datei, const Parameterblock& vorher) {
  const Parameterblock geleert = parameterblock();
  std::ranges::copy(datei, parameterfeld);
  parameter_uebernehmen(geleert, beim_lesen_behalten);
  // From `vorher`, because emptying doesn't preserve these slots.
  if (prepost()) parameter_uebernehmen(vorher, laufzustand);
  for (const auto& p : perspektive)
    if (parameter_lesen(p.slot) == 0) gleitparameter_schreiben(p.slot, p.wert);
}

}  // namespace

int korvexdaten_schreiben(const std::string& pfad) {
  Ausgabedatei datei;
  // The check comes first, so a damaged model never gets as far as opening the file.
  if (!modellfehler_bestimmen().empty() || !datei_oeffnen(datei, pfad)) return 0;
  datei_schreiben(datei, parameterfeld, sizeof parameterfeld);
  // Filled with zeros, as the text always takes its full length in the file; it may fill the
  // record without a closing zero.
  char text[recordlaenge] = {};
  std::memcpy(text, korvex_sicherungsdatei(), strnlen(korvex_sicherungsdatei(), recordlaenge));
  datei_schreiben(datei, text, sizeof text);
  for (int art = 0; art < gespeicherte_arten; ++art) {
    wortfeld_ausgeben(datei, speicher[art].zeiger);
    if (ohne_marken(static_cast<Speicherart>(art)))
      saetze_ausgeben(datei, speicher[art]);
    else
      wortfeld_ausgeben(datei, speicher[art].feld);
  }
  return datei_schliessen(datei);
}

int korvexdaten_einlesen(const std::string& pfad) {
  debug("Beginn KORVEX-Geometriedatei " + pfad + " einlesen");
  Quelle quelle{{std::fopen(pfad.c_str(), "rbe"), std::fclose}, dateigroesse(pfad)};
  if (!quelle.datei) return 0;
  const auto bild = std::make_unique<Modellbild>();
  // The records are checked only in a complete image: the check relies on index entries that rise
  // within their data.
  const std::string fehler = modellbild_lesen(quelle, *bild) ? bildfehler_bestimmen(*bild) : "Die Felder sind unvollstaendig";
  if (!fehler.empty()) {
    debug("KORVEX-Geometriedatei " + pfad + " ist beschaedigt: " + fehler);
    return 0;
  }

  verwaiste_slots_leeren(*bild);
  // Must be taken before the emptying, which resets the state of the run.
  const Parameterblock vorher = parameterblock();
  daten_auf_null_setzen();
  parameter_aus_datei(bild->parameter, vorher);
  record_setzen(korvex_sicherungsdatei(), {bild->text, strnlen(bild->text, recordlaenge)});
  // Comes after the emptying, or that would hit the new model.
  std::ranges::swap_ranges(bild->paare, speicher);
  // The file may carry marks from an earlier run.
  alle_markieren_loeschen();
  debug("Ende KORVEX-Geometriedatei " + pfad + " einlesen");
  return 1;
}

void daten_auf_null_setzen() {
  const Parameterblock vorher = parameterblock();
  parameter_initialisieren();
  parameter_uebernehmen(vorher, beim_leeren_behalten);
  daten_initialisieren();
}

void alle_markieren_loeschen() {
  for (int art = 0; art < gespeicherte_arten; ++art)
    if (ohne_marken(static_cast<Speicherart>(art))) marken_loeschen(speicher[art]);
}

void dateinamen_auf_null_setzen() {
  parameter_schreiben(801, 0);
  parameter_schreiben(802, 0);
  record_loeschen(korvex_geometriedatei());
  record_loeschen(korvex_ergebnisdatei());
}

// The version goes into the file as an ordinary slot, so this must run before
// `korvexdaten_schreiben` if the file is to carry it.
void aktuelle_version_speichern() { parameter_schreiben(P_DATEIVERSION, modelldateiversion); }

// Reads no further than the version slot. A file that can't be opened gives 0, one that ends
// before the slot 1; version 3 is outdated, 4 isn't.
int veraltete_korvexdateiversion(const std::string& pfad) {
  const std::unique_ptr<std::FILE, int (*)(std::FILE*)> datei(std::fopen(pfad.c_str(), "rbe"), std::fclose);
  if (!datei) return 0;
  int slots[P_DATEIVERSION + 1] = {};
  const std::size_t gelesen = std::fread(slots, 4, std::size(slots), datei.get());
  return gelesen < std::size(slots) || slots[P_DATEIVERSION] < aelteste_modelldateiversion;
}

int aktuelle_bof_version() { return 6; }

}  // namespace korvex
