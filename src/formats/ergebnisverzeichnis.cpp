/*
 * Turns the blocks of a result file into index records and reads the values of a node or element
 * from the file itself. ergebniskopf_einlesen fills the index, one record per block and a last one
 * with the path, and keeps the file's state and a sample of its bytes. ergebniszustand_bestimmen
 * compares the file with these to tell growth from replacement. ergebnisanfang and ergebnisschritt
 * take their answers from the records, so the index must have been filled before.
 */
#include "formats/ergebnisverzeichnis.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <fstream>
#include <vector>

#include "model/anforderung.h"
#include "model/einstellungen.h"
#include "model/text.h"
#include "platform/datei.h"

namespace korvex {

namespace {

void packtext_anhaengen(std::vector<int>& woerter, std::string_view text) {
  const std::vector<int> packtext = packname(text);
  woerter.insert(woerter.end(), packtext.begin(), packtext.end());
}

constexpr int quadrierte_groessen[] = {EB_VERSCHIEBUNG, EB_GESCHWINDIGKEIT, EB_BESCHLEUNIGUNG, EB_KNOTENSPANNUNG,
                                       EB_ELEMENTSPANNUNG};
constexpr std::size_t quadrierte_werte = 6;  // of a row
bool kann_quadriert_sein(int schluessel) {
  return std::ranges::find(quadrierte_groessen, schluessel) != std::end(quadrierte_groessen);
}

// Of blocks that don't say what they are. What another run has left has negative values, also where the model is a random
// response by now.
bool quadrate = false;
// One negative value proves that these blocks hold no squares. Where no block leaves its step kind
// open, the answer is true and concerns none.
bool nur_quadrate(const std::string& pfad, const std::vector<Bofblock>& bloecke) {
  if (berechnungsart() != BERECHNUNG_RANDOM_RESPONSE) return false;
  for (const Bofblock& b : bloecke) {
    if (b.schritt != SCHRITT_UNBEKANNT || !kann_quadriert_sein(b.schluessel)) continue;
    Bofleser leser;
    if (!bof_block_oeffnen(leser, pfad, b.anfang)) return false;
    // First value and end: words 1 to 6 for displacements, 2 to 7 for element stresses.
    const int vorspann = bof_schluesselart(b.schluessel),
              ende = std::min(vorspann + static_cast<int>(quadrierte_werte), b.woerter);
    while (const int* zeile = bof_zeile_lesen(leser))
      if (std::any_of(zeile + vorspann, zeile + ende, [](int wort) { return integer2float(wort) < 0; })) return false;
  }
  return true;
}

// The file of the index. Another run's may stand in its place, under the same number: date and time in its head tell them apart,
// or, within one second, the values at what was its end.
struct {
  Dateistand stand;
  std::string spur;
} gelesen;

// The 236 bytes of the head and up to 4096 before `ende`. Called again with the old size, it
// ignores what was appended since.
std::string spur_lesen(const std::string& pfad, long long ende) {
  constexpr long long kopf = 4 * bof_kopfwoerter, schluss = 4096;
  std::string spur(kopf + schluss, '\0');
  std::ifstream datei(pfad, std::ios::binary);
  datei.read(spur.data(), std::min(kopf, ende));
  datei.seekg(std::max(ende - schluss, 0ll));
  datei.read(spur.data() + kopf, std::min(schluss, ende));
  return spur;
}

// The blocks of a run hold a node in the same row: where it was found last is looked at first.
long long letzte_zeile = 0;
// The remembered row is checked by its number, so a wrong guess costs just a search from the
// front. A node found in row 5 leaves 5; a missing one leaves the row count, and the next call
// starts over.
const int* knotenzeile_suchen(Bofleser& leser, int nummer) {
  if (bof_zeile_aufsuchen(leser, letzte_zeile))
    if (const int* zeile = bof_zeile_lesen(leser); zeile && zeile[0] == nummer) return zeile;
  bof_zeile_aufsuchen(leser, 0);
  letzte_zeile = 0;
  const int* zeile = bof_zeile_lesen(leser);
  for (; zeile && zeile[0] != nummer; ++letzte_zeile) zeile = bof_zeile_lesen(leser);
  return zeile;
}

const int* elementzeile_suchen(Bofleser& leser, int nummer) {
  const int* zeile = bof_zeile_lesen(leser);
  while (zeile && zeile[0] != nummer) zeile = bof_zeile_lesen(leser);
  return zeile;
}

Bofschritt schritt_bestimmen(const Bofblock& b) {
  return b.schritt == SCHRITT_UNBEKANNT && quadrate ? SCHRITT_SPEKTRUM : b.schritt;
}

void eintragen(std::vector<int>& woerter) {
  // Word 0 is the index of the last word, which lets readers reach the end behind texts of varying
  // length.
  woerter[0] = static_cast<int>(woerter.size()) - 1;
  ergebnis_schreiben(woerter.data());
}

}  // namespace

int ergebniskopf_einlesen(const std::string& pfad) {
  std::vector<Bofblock> bloecke;
  const Dateistand stand = datei_stand(pfad);  // first: what comes while it is read is new
  // Must come before `gelesen` is replaced below, or the file would be compared with itself.
  const bool gewachsen = ergebniszustand_bestimmen(pfad) == ERGEBNISSE_GEWACHSEN;
  if (!bof_bloecke_lesen(pfad, bloecke)) return 0;
  if (!gewachsen) quadrate = nur_quadrate(pfad, bloecke);
  gelesen = {stand, spur_lesen(pfad, stand.groesse)};
  ergebniszeiger_loeschen();
  ergebnisfeld_loeschen();
  for (const Bofblock& b : bloecke) {
    // The place is split: low half in word 1, high half last, with the step kind before it.
    std::vector<int> woerter = {0, static_cast<int>(b.anfang), b.schluessel, b.fall, b.schicht, float2integer(b.zeit)};
    packtext_anhaengen(woerter, b.titel);
    packtext_anhaengen(woerter, b.name);
    woerter.push_back(schritt_bestimmen(b));
    woerter.push_back(static_cast<int>(b.anfang >> 32));
    eintragen(woerter);
  }
  std::vector<int> woerter = {0};
  packtext_anhaengen(woerter, pfad);
  eintragen(woerter);
  return 1;
}

Ergebniszustand ergebniszustand_bestimmen(const std::string& pfad) {
  const Dateistand stand = datei_stand(pfad);
  if (stand == gelesen.stand) return ERGEBNISSE_GLEICH;
  if (stand.groesse < 0) return ERGEBNISSE_FORT;
  const bool gewachsen = stand.nummer == gelesen.stand.nummer && stand.groesse > gelesen.stand.groesse;
  // Larger alone isn't enough: the old head and the old end must be unchanged at their places.
  return gewachsen && spur_lesen(pfad, gelesen.stand.groesse) == gelesen.spur ? ERGEBNISSE_GEWACHSEN : ERGEBNISSE_ANDERE;
}

std::string ergebnispfad() {
  return ergebnis_anzahl() ? std::string(packtext(ergebnis_lesen(ergebnis_anzahl()) + 1)) : std::string();
}

long long ergebnisanfang(int ergebnis) {
  const int* block = ergebnis_lesen(ergebnis);
  // Through unsigned, or a low half with its top bit set would fill the high half with ones:
  // 3000000000 is stored as -1294967296.
  return static_cast<long long>(block[block[0]]) << 32 | static_cast<unsigned>(block[1]);
}

Bofschritt ergebnisschritt(int ergebnis) {
  const int* block = ergebnis_lesen(ergebnis);
  return static_cast<Bofschritt>(block[block[0] - 1]);
}

bool ergebnis_quadriert(const Bofblock& block) {
  return schritt_bestimmen(block) == SCHRITT_SPEKTRUM && kann_quadriert_sein(block.schluessel);
}

int knotenergebnisse_lesen(int nummer, long long blockanfang, const std::string& pfad, std::span<float> werte) {
  Bofleser leser;
  if (!bof_block_oeffnen(leser, pfad, blockanfang)) return 0;
  const int ort = bof_schluesselart(leser.block.schluessel);
  // The sign of nummer chooses: positive a node, else the element -nummer; the block must be of
  // that kind.
  if (ort != (nummer > 0 ? BOF_KNOTEN : BOF_ELEMENT)) return 0;
  const int* zeile = nummer > 0 ? knotenzeile_suchen(leser, nummer) : elementzeile_suchen(leser, -nummer);
  if (!zeile) return 0;
  // An element counts where its first row has node 0; else it gets zeros, and the call still
  // returns 1.
  const bool vorhanden = nummer > 0 || zeile[1] == 0;
  const std::size_t anzahl = std::min(werte.size(), static_cast<std::size_t>(std::max(leser.block.woerter - ort, 0)));
  const bool quadriert = ergebnis_quadriert(leser.block);
  // Just the first six values can be squares; entries of `werte` beyond the row stay untouched.
  for (std::size_t i = 0; i < anzahl; ++i)
    werte[i] = vorhanden ? ergebniswert(zeile[static_cast<std::size_t>(ort) + i], quadriert && i < quadrierte_werte) : 0.f;
  return 1;
}

int elementergebnisse_lesen(int nummer, long long blockanfang, const std::string& pfad, std::span<float> werte) {
  return knotenergebnisse_lesen(-nummer, blockanfang, pfad, werte);
}

void ergebnis_auswaehlen(const char* text) {
  constexpr std::size_t vorspann = 11;
  if (std::strlen(text) <= vorspann) return;
  // The number starts at the twelfth character; atoi gives 0 for text without one, which is
  // refused.
  const int nummer = std::atoi(text + vorspann);
  if (nummer > 0 && nummer <= ergebnis_anzahl()) ergebnis_markieren(nummer, 1);
}

}  // namespace korvex
