// Node stresses of Adams (.asc), a text file:
//
//   #Number of load cases = 2
//   Load case number = 1
//   Description = Volllast
//   # ------------------- Stress Information
//   Node ID = 4711
//   12.5  0.3  0  1.2  0  0          one line for each load case: xx, yy, zz, xy, yz, zx
//   Node ID = -1
#include <algorithm>

#include "formats/fremddatei.h"
#include "formats/modellimport.h"
#include "model/knoten.h"
#include "model/nummernkarte.h"
#include "model/text.h"
#include "results/fremdformate.h"

namespace korvex {

namespace {

std::string_view wert(std::string_view zeile) {
  const std::size_t gleich = zeile.find('=');
  return gleich == std::string_view::npos ? std::string_view() : gekuerzt(zeile.substr(gleich + 1));
}

constexpr std::string_view fallzahl = "#Number of load cases", fallnummer = "Load case number", beschreibung = "Description",
                           spannungsteil = "# ------------------- Stress Information", knotennummer = "Node I";

// A positive number in the header line wins at once. Without one, changes of the load case number
// are counted: 1, 1, 2 gives 2 cases. The file is set back to its start because faelle_lesen goes
// through it again.
int adams_lastfaellanzahl_bestimmen(Datenleser& datei) {
  std::string_view zeile;
  int anzahl = 0, letzter = 0;
  while (zeile_lesen(datei, zeile)) {
    zeile = gekuerzt(zeile);
    const int zahl = fremdganzzahl(wert(zeile));
    if (zeile.starts_with(fallzahl) && zahl > 0) {
      anzahl = zahl;
      break;
    }
    if (!zeile.starts_with(fallnummer) || zahl == letzter) continue;
    letzter = zahl;
    ++anzahl;
  }
  ort_setzen(datei, 0);
  return anzahl;
}

struct Adamsdatei {
  Umwandlung& u;
  std::vector<std::string> namen;
  std::vector<float> spannungen = {};  // case by case, six for each node

  float* zeile(std::size_t fall, int knoten) {
    // Nodes count from 1, cases from 0: with 100 nodes, case 1 and node 3 begin at 6 * (100 + 3 -
    // 1) = 612.
    return &spannungen[6 * (fall * static_cast<std::size_t>(knoten_anzahl()) + static_cast<std::size_t>(knoten) - 1)];
  }
};

void spannung_eintragen(Adamsdatei& d, std::size_t fall, int knoten, const std::vector<std::string_view>& felder) {
  float s[6] = {};
  // Values missing from a short line stay 0, and those behind the sixth are ignored.
  for (std::size_t i = 0; i < std::min<std::size_t>(felder.size(), 6); ++i) s[i] = fremdzahl(felder[i]);
  // A solid takes the tensor with the last two swapped, as xx, yy, zz, xy, zx, yz. A shell takes
  // xx, yy, xy, once for each face, so both faces get the same stress.
  const float solid[] = {s[0], s[1], s[2], s[3], s[5], s[4]}, schale[] = {s[0], s[1], s[3], s[0], s[1], s[3]};
  std::copy_n(knotenklasse(d.u, knoten) == KLASSE_SCHALE ? schale : solid, 6, d.zeile(fall, knoten));
}

// The names come first, and then the stresses of all cases for one node after the other.
void faelle_lesen(Adamsdatei& d) {
  std::vector<std::string_view> felder;
  std::string_view zeile;
  int fall = 0;
  bool spannungen = false;
  while (zeile_lesen(d.u.datei, zeile)) {
    zeile = gekuerzt(zeile);
    if (zeile.starts_with(spannungsteil)) spannungen = true;
    if (spannungen && d.u.nur_namen) return;
    if (!spannungen) {
      // Uses the number found on the line before, so this must come ahead of the next assignment
      // to fall. Any other line sets fall to 0: a description counts only directly below its load
      // case number, and only within the cases counted before.
      if (zeile.starts_with(beschreibung) && fall >= 1 && fall <= static_cast<int>(d.namen.size()))
        d.namen[fall - 1] = wert(zeile);
      fall = zeile.starts_with(fallnummer) ? fremdganzzahl(wert(zeile)) : 0;
      continue;
    }
    if (!zeile.starts_with(knotennummer)) continue;
    const int nummer = fremdganzzahl(wert(zeile)), knoten = zuordnen(d.u, interne_knotennummer, nummer);
    // Node -1 is the regular end. Running out of lines instead leads to the damage message below
    // the loop.
    if (nummer == -1) return;
    // The stress lines of a node the model doesn't have need no skipping here: they don't begin
    // with knotennummer, so the loop passes over them.
    if (knoten == 0) continue;
    for (std::size_t f = 0; f < d.namen.size(); ++f) {
      if (!zeile_lesen(d.u.datei, zeile)) break;
      wortfelder_lesen(zeile, felder);
      spannung_eintragen(d, f, knoten, felder);
    }
  }
  d.u.schaden = "ihr Ende fehlt";
}

void asc_lesen(Umwandlung& u) {
  const int anzahl = adams_lastfaellanzahl_bestimmen(u.datei);
  // Every case has a line of its own at least.
  if (anzahl < 1 || anzahl > u.datei.laenge) return;
  Adamsdatei d{u, std::vector<std::string>(static_cast<std::size_t>(anzahl))};
  // The file goes node by node, but results are stored case by case, so all cases are held at
  // once: 2 cases of 1000 nodes take 12000 floats. Nodes that the file leaves out keep 0.
  if (!u.nur_namen) d.spannungen.resize(6 * d.namen.size() * static_cast<std::size_t>(knoten_anzahl()));
  faelle_lesen(d);
  // When only names are wanted, no node has been matched, so getroffen must not hold them back.
  for (std::size_t f = 0; f < d.namen.size() && (u.getroffen || u.nur_namen); ++f) {
    if (!u.nur_namen) std::copy_n(d.zeile(f, 1), 6 * knoten_anzahl(), u.werte.begin());
    knotenspannungen_ablegen(u, static_cast<int>(f) + 1, d.namen[f]);
  }
}

constexpr Fremdformat adams{.nummer = ERGEBNIS_ASC, .wort = "Adams", .fortschritt = OHNE_ZEILEN, .lesen = asc_lesen};

}  // namespace

int adams_ergebnisdatei_in_bof_datei(int, std::string& pfad) { return ergebnisdatei_umwandeln(adams, UM_KNOTENSPANNUNGEN, pfad); }

int adams_ergebnislastfallname_in_bof_datei(std::string& pfad) { return lastfallnamen_auflisten(adams, pfad); }

}  // namespace korvex
