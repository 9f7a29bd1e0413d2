// Fatigue results of the partner (.exp), a text file: a line that names its kind, then one for each node or element.
//
//   DATA_W6
//   4711  0.31  2.5e5  100  3  0.8       the fourth value is the number of a weld seam
//
// Of several lines for one number the one with the largest first value counts; one of load case 0 replaces those before it. Seams
// have frames of their own, in a file beside this one (.nlx).
#include <algorithm>
#include <chrono>
#include <cmath>
#include <thread>

#include "formats/bof_datei.h"
#include "formats/fremddatei.h"
#include "formats/modellimport.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/nummernkarte.h"
#include "model/text.h"
#include "platform/datei.h"
#include "results/fremdergebnisse.h"
#include "results/fremdformate.h"
#include "results/nahtrahmen.h"
#include "results/oberflaechennormalen.h"

namespace korvex {

namespace {

// One row of the table below: it fixes how a data line is split and how wide its values are.
// `naht` counts the values from 1, with 0 for a kind without seams.
struct Art {
  std::string_view kennung;
  int schluessel;  // of the block
  std::size_t werte;
  bool lastfaelle = false;  // the load case stands in front of the values
  std::size_t naht = 0;     // which value is the number of the seam
};
constexpr Art arten[] = {
    {"DATA6", EB_LEBENSDAUER, 5},
    {"DATA6_E", EB_ELEMENTLEBENSDAUER, 5},
    {"DATA_S7", EB_LEBENSDAUER, 5, true},
    {"DATA_S7_E", EB_ELEMENTLEBENSDAUER, 5, true},
    {"DATA", EB_LEBENSDAUER, 1},
    {"DATA_E", EB_ELEMENTLEBENSDAUER, 1},
    {"DATA_S", EB_LEBENSDAUER, 1, true},
    {"DATA_S_E", EB_ELEMENTLEBENSDAUER, 1, true},
    {"DATA_W8", EB_SCHWEISSNAHT, 7, false, 2},
    {"DATA_W8_E", EB_ELEMENTSCHWEISSNAHT, 7},
    {"DATA_W", EB_SCHWEISSNAHT, 3, false, 2},
    {"DATA_W_E", EB_ELEMENTSCHWEISSNAHT, 3},
    {"DATA_W6", EB_SCHWEISSAMPLITUDE, 5, false, 4},
    {"DATA_W6_E", EB_ELEMENTSCHWEISSAMPLITUDE, 5},
    {"DATA4", EB_AMPLITUDE, 3},
    {"DATA4_E", EB_ELEMENTAMPLITUDE, 3},
    {"DATA_FKM", EB_FKM, 2},
    {"DATA_WFKM", EB_FKM, 3, false, 3},
    {"DATA_FKM_E", EB_ELEMENTFKM, 2},
    {"DATA_WFKM_E", EB_ELEMENTFKM, 2},
    {"DATA_W9", EB_SCHWEISSNAHT_ERWEITERT, 8, false, 2},
    {"DATA_W9_E", EB_ELEMENTSCHWEISSNAHT_ERWEITERT, 8},
};

// A chain for each node: `letzter` holds the place of its last record plus one, and `vorheriger`
// leads to the one before; 0 ends the chain.
struct Rahmenfeld {
  std::vector<Nahtrahmen> saetze;
  std::vector<int> letzter;  // of each node, from 1
};

Rahmenfeld rahmen_lesen(const std::string& pfad) {
  Rahmenfeld feld;
  normalenfeld_schreiben(pfad.substr(0, endungspunkt(pfad)) + ".nlx", feld.saetze);
  feld.letzter.resize(static_cast<std::size_t>(knoten_anzahl()) + 1);
  // A later record of the same node overwrites the entry, so the chain starts at the last one.
  for (std::size_t i = 0; i < feld.saetze.size(); ++i) feld.letzter[feld.saetze[i].knoten] = static_cast<int>(i) + 1;
  return feld;
}

void rahmen_zuweisen(const Rahmenfeld& feld, int knoten, int naht, float* rahmen) {
  // A seam without a record leaves zeros, not the frame of a line that was replaced.
  std::fill_n(rahmen, 3, 0.f);
  for (int i = feld.letzter[knoten]; i > 0; i = feld.saetze[static_cast<std::size_t>(i) - 1].vorheriger)
    if (const Nahtrahmen& satz = feld.saetze[static_cast<std::size_t>(i) - 1]; satz.naht == naht) {
      std::copy_n(satz.gepackt, 3, rahmen);
      return;
    }
}

// Of the file converted last.
int wertzahl = 0;

// The partner may still be writing.
void auf_datei_warten(const std::string& pfad) {
  using namespace std::chrono_literals;
  // Waits four seconds at most (40 times 100 ms) and then goes on, file or not.
  for (int i = 0; i < 40 && !datei_vorhanden(pfad); ++i) std::this_thread::sleep_for(100ms);
}

void exp_lesen(Umwandlung& u) {
  const Expergebnisse e = exp_datei_einlesen(u.quelle, 0);
  u.getroffen = e.getroffen;
  u.fremd = e.fremd;
  // Set before the return, so a file that hits nothing doesn't leave the count of the one before.
  wertzahl = e.wertzahl;
  if (!e.getroffen) return;
  // Without a separator `find_last_of` gives npos, and npos + 1 is 0: the whole path is the name.
  const std::string name = u.quelle.substr(u.quelle.find_last_of("/\\") + 1);
  const bool an_knoten = bof_schluesselart(e.schluessel) == BOF_KNOTEN;
  const auto schreiben = an_knoten ? knotenergebnisse2korvex_schreiben : elementergebnisse2korvex_schreiben;
  if (!schreiben(e.schluessel, 1, e.werte.data(), u.ausgabe.neu, name, 1, {})) u.schreibbar = false;
  ++u.bloecke;
}

constexpr Fremdformat tolvare{
    .nummer = ERGEBNIS_EXP, .wort = "Tolvare", .fortschritt = OHNE_ZEILEN, .lesen = exp_lesen, .bleibt_offen = true};

}  // namespace

// With `lastfall` 0 the largest value over the load cases counts, otherwise just the lines of that
// case. The first known kind holds for the rest of the file; lines before it are skipped.
Expergebnisse exp_datei_einlesen(const std::string& pfad, int lastfall) {
  Expergebnisse e;
  Normalenausgabe_schreiben(0);
  Zeilenleser datei;
  std::string_view zeile;
  std::vector<std::string_view> felder;
  const Art* art = nullptr;
  Rahmenfeld rahmen;
  if (!zeilen_oeffnen(datei, pfad)) return e;
  while (zeile_lesen(datei, zeile)) {
    if (!art) {
      // The whole trimmed line must match, so DATA_W is not taken for DATA_W6.
      const auto* gefunden = std::ranges::find(arten, gekuerzt(zeile), &Art::kennung);
      if (gefunden == std::end(arten)) continue;
      art = gefunden;
      e.schluessel = art->schluessel;
      e.wertzahl = static_cast<int>(art->werte);
      e.breite = art->werte == 8 ? 8 : 7;
      const int zeilen = bof_schluesselart(art->schluessel) == BOF_KNOTEN ? knoten_anzahl() : element_anzahl();
      // First the rows of values, then three floats of frame for each row. With 100 nodes and a
      // width of 7 that makes 1000 floats: node 5 has its values from 28 on and its frame from 712
      // on.
      e.werte.assign((e.breite + 3) * static_cast<std::size_t>(zeilen), 0);
      if (art->naht) rahmen = rahmen_lesen(pfad);
      if (art->kennung == "DATA_WFKM_E") Normalenausgabe_schreiben(1);
      continue;
    }
    wortfelder_lesen(zeile, felder);
    const bool an_knoten = bof_schluesselart(art->schluessel) == BOF_KNOTEN;
    const int nummer = fremdganzzahl(felder[0]), index = (an_knoten ? interne_knotennummer : interne_elementnummer)[nummer];
    // Index 0 means that the model lacks the number; the line is noted as foreign before it is
    // skipped.
    e.fremd |= index == 0 && nummer > 0;
    const std::size_t erster = art->lastfaelle ? 2 : 1;
    if (index == 0 || felder.size() <= erster) continue;
    e.getroffen = true;
    float werte[8] = {};
    // Values missing at the end of a line stay 0, surplus ones are ignored.
    for (std::size_t i = 0; i < std::min(art->werte, felder.size() - erster); ++i) werte[i] = fremdzahl(felder[erster + i]);
    float* bisher = &e.werte[e.breite * (static_cast<std::size_t>(index) - 1)];
    // Magnitudes are compared: -0.9 replaces 0.5. A first value of 0 counts as an empty row, which
    // the next line may fill.
    bool besser = bisher[0] == 0 || std::abs(werte[0]) > std::abs(bisher[0]);
    if (art->lastfaelle) {
      const int fall = fremdganzzahl(felder[1]);
      e.groesster_lastfall = std::max(e.groesster_lastfall, fall);
      // For a chosen case its last line wins, whatever its size. Otherwise case 0 replaces what is
      // there, but a later line with a larger magnitude still replaces case 0.
      besser = lastfall != 0 ? fall == lastfall : besser || fall == 0;
    }
    if (!besser) continue;
    std::copy_n(werte, art->werte, bisher);
    // The frame must change together with the values, as the new line may belong to another seam.
    // Its offset counts nodes, so a kind with `naht` has to be one at nodes.
    if (art->naht && Normalenausgabe_lesen())
      rahmen_zuweisen(rahmen, index, abgeschnitten(werte[art->naht - 1]),
                      &e.werte[e.breite * static_cast<std::size_t>(knoten_anzahl()) + 3 * (static_cast<std::size_t>(index) - 1)]);
  }
  return e;
}

// Changed by a conversion alone; a direct call of `exp_datei_einlesen` leaves it as it is.
int lebenswertzahl() { return wertzahl; }

int tolvare_ergebnisdatei_in_bof_datei(std::string& pfad) {
  auf_datei_warten(pfad);
  return ergebnisdatei_umwandeln(tolvare, 0, pfad);
}

}  // namespace korvex
