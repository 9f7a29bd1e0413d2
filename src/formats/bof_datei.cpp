/*
 * Writes and reads a binary results file of 4-byte words, in which every block of rows is cut into
 * frames with their length in bytes at both ends. Writing goes in a fixed order:
 * ergebnisdatei_initialisieren() creates the file with its head, bof_block_schreiben() opens it
 * anew for each block and appends, and ergebnisdatei_schliessen() adds the end words by which
 * bof_vollstaendig() knows a finished file. For reading, bof_bloecke_lesen() walks from block to
 * block and then numbers load cases and layers, while a Bofleser delivers the rows of one block.
 * The file held in laufzustand lets each append notice that the file has been replaced meanwhile.
 */
#include "formats/bof_datei.h"

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <filesystem>
#include <iterator>
#include <limits>
#include <utility>

#include "model/einstellungen.h"
#include "model/laufzustand.h"
#include "model/protokoll.h"
#include "platform/datei.h"

namespace korvex {

namespace {

// Begins like the framing words of a block, but with -1 where the number of frames would stand.
constexpr int endewoerter[] = {4, 0, 4, 4, -1, 4, 4};
constexpr int blockrahmen = 9;                  // framing words in front of a block's first frame
constexpr std::size_t puffergroesse = 1 << 18;  // words: what is filled, framed or read at a time

// One message for each file: a full disk would repeat it for every block.
std::string gemeldete_datei;

// The answer is 0 every time, so that a caller can report and fail in one return. Only the last
// file reported is remembered, and ergebnisdatei_initialisieren() forgets it for a new start.
int schreibfehler(const std::string& pfad, const char* grund = " < kann nicht geschrieben werden") {
  if (pfad == gemeldete_datei) return 0;
  gemeldete_datei = pfad;
  const std::string text = " Die Ergebnisdatei > " + pfad + grund;
  if (prepost())
    infomeldung_ausgeben(text);
  else
    berechnung_fehler(FEHLER, text);
  return 0;
}

// True only if the run holds this very path and its file is no longer there; appending would then
// go into a file that this run has not begun.
bool gehoert_anderem_lauf(const std::string& pfad) {
  const auto& gehalten = laufzustand.ergebnisdatei;
  return gehalten && gehalten->pfad == pfad && !datei_noch_da(*gehalten);
}

// A file opened behind its last word; what fails half-way is cut off again.
struct Anhang {
  const std::string& pfad;
  std::FILE* datei;
  long long anfang = 0;
  bool fehler = false;

  // The mode r+ does not create a file, so the head must have been written before. There is no
  // destructor: schliessen() has to be called on every path, also after a failed opening, which it
  // reports.
  explicit Anhang(const std::string& p) : pfad(p), datei(std::fopen(p.c_str(), "r+be")) {
    if (datei && gehoert_anderem_lauf(pfad)) std::fclose(std::exchange(datei, nullptr));
    if (!datei) return;
    std::setvbuf(datei, nullptr, _IONBF, 0);
    fehler = std::fseek(datei, 0, SEEK_END) != 0;
    anfang = std::ftell(datei);
  }

  // The first failure sticks. Nothing more is written after it, and schliessen() cuts the file
  // back to where this append began.
  void schreiben(const int* woerter, std::size_t anzahl) { fehler = fehler || std::fwrite(woerter, 4, anzahl, datei) != anzahl; }

  bool schliessen() {
    if (!datei && gehoert_anderem_lauf(pfad))
      return schreibfehler(pfad, " < wurde waehrend der Berechnung geloescht oder ersetzt");
    if (!datei) return schreibfehler(pfad);
    if (std::fclose(datei) == 0 && !fehler) return true;
    std::error_code unbeachtet;
    if (anfang >= 0) std::filesystem::resize_file(pfad, static_cast<std::uintmax_t>(anfang), unbeachtet);
    return schreibfehler(pfad);
  }
};

// Puts data words into frames of equal length; a frame opens with its first word and closes with its last.
struct Satzschreiber {
  Anhang& ziel;
  int laenge;
  int belegt = 0;
  std::vector<int> puffer;

  Satzschreiber(Anhang& z, int satzlaenge) : ziel(z), laenge(satzlaenge) { puffer.reserve(puffergroesse + 2 * bof_satzlaenge); }

  void schreiben(const int* woerter, std::size_t anzahl) {
    while (anzahl > 0) {
      // Frame lengths are in bytes, all other counts in words. With frames of 5 words, seven words
      // become 20, five words, 20, 20, two words; the frame stays open until more words come or
      // beenden() adds three zeros.
      if (belegt == 0) puffer.push_back(4 * laenge);
      const std::size_t teil = std::min(anzahl, static_cast<std::size_t>(laenge - belegt));
      puffer.insert(puffer.end(), woerter, woerter + teil);
      woerter += teil;
      anzahl -= teil;
      belegt += static_cast<int>(teil);
      if (belegt < laenge) continue;
      puffer.push_back(4 * laenge);
      belegt = 0;
      if (puffer.size() >= puffergroesse) leeren();
    }
  }

  void beenden() {
    constexpr int nullen[bof_satzlaenge] = {};
    // The frame length must not exceed bof_satzlaenge, the number of zeros at hand. Without this
    // call before the file is closed, the words still in the buffer would be lost.
    if (belegt > 0) schreiben(nullen, static_cast<std::size_t>(laenge - belegt));
    leeren();
  }

  void leeren() {
    ziel.schreiben(puffer.data(), puffer.size());
    puffer.clear();
  }
};

void text_eintragen(int* woerter, std::string_view text, std::size_t laenge, char fuellzeichen) {
  std::string feld(text.substr(0, laenge));
  feld.resize(laenge, fuellzeichen);
  std::memcpy(woerter, feld.data(), laenge);
}

std::string text_lesen(const int* woerter, std::size_t laenge) {
  const char* text = reinterpret_cast<const char*>(woerter);
  // Only a zero byte ends the text early. The blanks that fill up a title therefore stay at its
  // end when it is read back.
  return std::string(text, std::find(text, text + laenge, '\0'));
}

std::array<int, bof_blockkopf> blockkopf(const Bofkopf& kopf, long long datenwoerter) {
  std::array<int, bof_blockkopf> w{};
  w[0] = kopf.schluessel;
  w[1] = static_cast<int>(static_cast<unsigned>(datenwoerter));  // beyond 2^32 words the rows in word 3 tell the length
  w[2] = bof_blockkopf;
  w[3] = static_cast<int>(kopf.zeilen);
  w[4] = kopf.woerter;
  text_eintragen(&w[7], kopf.erzeuger, 8, ' ');
  text_eintragen(&w[11], "****", 4, ' ');
  w[12] = kopf.schritt;
  w[13] = kopf.lastfall;
  w[14] = 1;
  text_eintragen(&w[15], kopf.titel, 16, ' ');
  std::copy(kopf.name.begin(), kopf.name.end(), &w[19]);
  w[29] = float2integer(kopf.zeit);
  return w;
}

// The first word of the block's last row; 0 when it can't be read.
int letzte_nummer_lesen(std::FILE* datei, const Bofblock& block) {
  // Each full frame in front adds two length words, and the row's own frame adds its opening one.
  // With frames of 100 words, 20 rows of 8 words and the 30 words of the head, the last row is at
  // word 30 + 19 * 8 = 182, one frame lies before it, and the place is anfang + 9 + 182 + 2 + 1.
  const long long wort = bof_blockkopf + (block.zeilen - 1) * block.woerter;  // behind the framing words in front of it:
  const long long ort = block.anfang + blockrahmen + wort + 2 * (wort / block.satzlaenge) + 1;
  int nummer = 0;
  return std::fseek(datei, static_cast<long>(4 * ort), SEEK_SET) == 0 && std::fread(&nummer, 4, 1, datei) == 1 ? nummer : 0;
}

// The head of the block at `anfang`; false where no whole block of a known key begins.
bool block_lesen(std::FILE* datei, long long dateiwoerter, long long anfang, Bofblock& block) {
  // Word n of the 30-word head is thus w[10 + n], and the first row starts at w[40]. These 41
  // words are also the size of the smallest block, one without rows, so that such a block can be
  // read at the very end of a file.
  int w[blockrahmen + 1 + bof_blockkopf + 1];  // w[k] is the file's word anfang + k; behind the head the first row begins
  if (anfang < bof_kopfwoerter || std::fseek(datei, static_cast<long>(4 * anfang), SEEK_SET) != 0) return false;
  if (std::fread(w, 4, std::size(w), datei) != std::size(w)) return false;
  const long long saetze = w[4], satzlaenge = w[7];
  block.anfang = anfang;
  block.schluessel = w[10];
  if (saetze < 1 || satzlaenge < bof_blockkopf || bof_schluesselart(block.schluessel) == BOF_UNBEKANNT) return false;
  block.naechster = anfang + blockrahmen + saetze * (satzlaenge + 2);
  block.satzlaenge = static_cast<int>(satzlaenge);
  block.zeilen = w[13];
  block.woerter = w[14];
  if (block.naechster > dateiwoerter || block.zeilen < 0 || block.woerter < 2) return false;
  // Divides instead of multiplying, so that a senseless row count cannot overflow. Three frames of
  // 100 words leave 270 behind the head, room for 33 rows of 8 words.
  if (block.zeilen > (saetze * satzlaenge - bof_blockkopf) / block.woerter) return false;
  block.schritt = w[22] >= SCHRITT_ZEIT && w[22] <= SCHRITT_SPEKTRUM ? static_cast<Bofschritt>(w[22]) : SCHRITT_UNBEKANNT;
  block.lastfall = w[23];
  block.titel = text_lesen(&w[25], 16);
  block.name = text_lesen(&w[29], 40);
  block.zeit = integer2float(w[39]);
  // In a block without rows this word is the closing length of the frame and not a number.
  block.erste_nummer = block.zeilen > 0 ? w[40] : 0;
  block.letzte_nummer = block.zeilen > 0 ? letzte_nummer_lesen(datei, block) : 0;
  // bof_elementliste() puts 0 into the first word of the name, which reads back as an empty text.
  // The two bounds are in the words behind it and may come in either order.
  const bool elementliste = bof_schluesselart(block.schluessel) == BOF_ELEMENT && block.name.empty();
  block.von = elementliste ? std::min(w[30], w[31]) : 0;
  block.bis = elementliste ? std::max(w[30], w[31]) : 0;
  return true;
}

// Two requests for different sets may begin with the same node.
bool gleiche_knoten(const Bofblock& a, const Bofblock& b) {
  return a.zeilen == b.zeilen && a.erste_nummer == b.erste_nummer && a.letzte_nummer == b.letzte_nummer;
}

// Where the case of a displacement block begins that repeats an earlier one of the case at hand: the second mode of a double
// frequency. Each mode writes the same blocks, so as many stand in front of its displacements as in front of the first mode's.
// 0: it repeats none.
std::size_t wiederholung_suchen(const std::vector<Bofblock>& bloecke, std::size_t anfang, std::size_t i) {
  const Bofblock& b = bloecke[i];
  // If the case begins at block 0 and has its displacements in block 1, a repeat in block 5 starts
  // the new case at 5 - 1 = 4. The bound k + 1 keeps the earlier displacements out of the new
  // case.
  for (std::size_t k = anfang; k < i && b.schluessel == EB_VERSCHIEBUNG; ++k)
    if (bloecke[k].schluessel == b.schluessel && gleiche_knoten(bloecke[k], b)) return std::max(i - (k - anfang), k + 1);
  return 0;
}

void faelle_zaehlen(std::vector<Bofblock>& bloecke) {
  const auto anderer_fall = [](const Bofblock& a, const Bofblock& b) {
    return float2integer(a.zeit) != float2integer(b.zeit) || a.lastfall != b.lastfall;
  };
  std::size_t anfang = 0;
  int fall = 0;
  for (std::size_t i = 0; i < bloecke.size(); ++i) {
    const bool neu = i == 0 || anderer_fall(bloecke[i - 1], bloecke[i]);
    // A start of 0 is genuine only for the very first block, where neu is true; from
    // wiederholung_suchen() it means that nothing repeats.
    if (const std::size_t beginn = neu ? i : wiederholung_suchen(bloecke, anfang, i); neu || beginn) {
      anfang = beginn;
      ++fall;
    }
    bloecke[i].fall = fall;
    // A repeat shows only at its displacements, when the blocks in front of them already carry the
    // old case. They are renumbered back to where the new case begins; otherwise the loop stops at
    // once.
    for (std::size_t k = i; k > anfang && bloecke[k - 1].fall != fall; --k) bloecke[k - 1].fall = fall;
  }
}

// Whether a block may hold the next layer of what an earlier one of the case holds. Of shells among solids, or of laminates,
// the further layers begin with another element; but they hold no element that the layer below has not.
bool liegt_auf(const Bofblock& oben, const Bofblock& unten) {
  if (oben.schluessel != unten.schluessel || oben.fall != unten.fall) return false;
  if (bof_schluesselart(oben.schluessel) == BOF_KNOTEN) return gleiche_knoten(oben, unten);
  return oben.erste_nummer == unten.erste_nummer ||
         (oben.von > 0 && oben.zeilen < unten.zeilen && oben.erste_nummer >= unten.erste_nummer &&
          oben.letzte_nummer <= unten.letzte_nummer);
}

void schichten_zaehlen(std::vector<Bofblock>& bloecke) {
  for (auto b = bloecke.begin(); b != bloecke.end(); ++b) {
    const bool obere_flaeche = b->titel.starts_with("Spannungen");  // so converters call it
    auto unten = b;
    while (unten != bloecke.begin() && (unten - 1)->fall == b->fall && !liegt_auf(*b, *(unten - 1))) --unten;
    const bool gefunden = unten != bloecke.begin() && (unten - 1)->fall == b->fall;
    // Blocks are visited in file order, so the nearest one below already has its layer: three that
    // lie on each other get 1, 2 and 3. The search ends where the case does, so faelle_zaehlen()
    // must have run before.
    b->schicht = obere_flaeche ? 2 : gefunden ? (unten - 1)->schicht + 1 : 1;
  }
}

// What the last run has computed stays until this one has succeeded. The results of a failed run are not worth it.
bool alte_beiseitelegen(const std::string& pfad) {
  // An unfinished file is not moved, so the remains of a failed run cannot replace the good
  // results put aside before it. Having nothing to move counts as success.
  return !bof_vollstaendig(pfad) || std::rename(datei_hinter_link(pfad).c_str(), alte_ergebnisse(pfad).c_str()) == 0;
}

// Results that are protected are no longer the program's own, though their folder would let it move them.
bool schreibgeschuetzt(const std::string& pfad) {
  std::FILE* datei = std::fopen(pfad.c_str(), "r+be");
  // A missing file fails with another error and is not protected. errno is taken before any other
  // call can change it.
  const bool verboten = !datei && errno == EACCES;
  if (datei) std::fclose(datei);
  return verboten;
}

bool fuer_den_lauf_oeffnen(const std::string& pfad) {
  if (schreibgeschuetzt(pfad)) {
    berechnung_fehler(FEHLER, " > " + pfad + " < ist schreibgeschuetzt");
    return false;
  }
  laufzustand.ergebnisdatei = std::make_shared<Ausgabedatei>();
  // If the old results cannot be put aside, the new file is not opened, and the caller gives up
  // before it empties anything.
  return (alte_beiseitelegen(pfad) && datei_an_ort_oeffnen(*laufzustand.ergebnisdatei, pfad)) || schreibfehler(pfad);
}

long long datei_woerter(std::FILE* datei) { return std::fseek(datei, 0, SEEK_END) == 0 ? std::ftell(datei) / 4 : 0; }

// The next frames without their length words, behind what is left of the last ones.
bool saetze_nachlesen(Bofleser& leser, std::size_t hoechstens = puffergroesse) {
  const std::size_t laenge = static_cast<std::size_t>(leser.block.satzlaenge) + 2;
  // Takes at least one frame while any is left, so that the caller's loop moves on. With frames of
  // 100 words the default asks for 262144 / 102 + 1 = 2571 of them.
  const std::size_t anzahl = std::min(static_cast<std::size_t>(leser.saetze), hoechstens / laenge + 1);
  // Words before stelle are used up; those behind it can be the first part of a row that a frame's
  // end has cut. Moving them makes pointers from bof_zeile_lesen() invalid.
  leser.puffer.erase(leser.puffer.begin(), leser.puffer.begin() + static_cast<std::ptrdiff_t>(leser.stelle));
  leser.stelle = 0;
  const std::size_t rest = leser.puffer.size();
  leser.puffer.resize(rest + anzahl * laenge);
  int* ziel = leser.puffer.data() + rest;
  const int* quelle = ziel;
  if (std::fread(ziel, 4 * laenge, anzahl, leser.datei) != anzahl) return false;
  // Packs the frames in place by skipping both length words of each. Source and target overlap,
  // which memmove() allows and memcpy() would not.
  for (std::size_t i = 0; i < anzahl; ++i, ziel += laenge - 2, quelle += laenge) std::memmove(ziel, quelle + 1, 4 * (laenge - 2));
  leser.puffer.resize(rest + anzahl * (laenge - 2));
  leser.saetze -= static_cast<long long>(anzahl);
  return anzahl > 0;
}

}  // namespace

bool bof_vollstaendig(const std::string& pfad) {
  constexpr int laenge = std::size(endewoerter);
  int woerter[laenge];
  std::FILE* datei = std::fopen(pfad.c_str(), "rbe");
  if (!datei) return false;
  const bool gelesen = std::fseek(datei, -4 * laenge, SEEK_END) == 0 && std::fread(woerter, 4, laenge, datei) == laenge;
  std::fclose(datei);
  return gelesen && std::ranges::equal(woerter, endewoerter);
}

std::array<int, 10> bof_name(std::string_view name) {
  std::array<int, 10> woerter;
  text_eintragen(woerter.data(), name, 40, '\0');
  return woerter;
}

std::array<int, 10> bof_elementliste(int von, int bis) { return {0, von, bis, 0, 5}; }

std::array<int, bof_kopfwoerter> bof_dateikopf(int kennung, int kopfwort2, const Datum& datum) {
  std::array<int, bof_kopfwoerter> w = {
      kennung ? 4 : 0, parameter_lesen(P_DATEIVERSION) % 1000000, kopfwort2, parameter_lesen(817), 6, 4, 24};
  text_eintragen(&w[7], "KorVex", 8, ' ');
  text_eintragen(&w[9], formatiert("%2i/%2i/%2i", datum.tag, datum.monat, datum.jahr), 8, ' ');
  text_eintragen(&w[11], formatiert("%2i:%2i:%2i", datum.stunde, datum.minute, datum.sekunde), 8, ' ');
  constexpr int mitte[] = {24, 4, 0, 4, 4, 1, 4, 4, 20, 4, 80};
  std::ranges::copy(mitte, &w[13]);
  // The text is the start of a frame of 80 bytes, words 24 to 43. What it leaves there stays zero,
  // and the closing 80 must stand at word 44.
  text_eintragen(&w[24], "KorVex Fluid-Struktur", 28, ' ');
  constexpr int schluss[] = {80, 4, 0, 4, 4, 1, 4, 4, 3, 4, 12, 1, 0, -999, 12};
  std::ranges::copy(schluss, &w[44]);
  return w;
}

int ergebnisdatei_initialisieren(int kennung, const std::string& pfad, const std::string& vorgaenger) {
  if (parallel_nummer() != 1) return 1;
  gemeldete_datei.clear();
  int kopfwort2 = 4;
  if (viewer4tolvare()) {  // the partner keeps its own mark in this word
    // The old word has to be read before the file is put aside or emptied further down. If there
    // is no file, or it is too short, the word becomes 0.
    int alt[3] = {};
    if (std::FILE* datei = std::fopen((vorgaenger.empty() ? pfad : vorgaenger).c_str(), "rbe")) {
      if (std::fread(alt, 4, 3, datei) != 3) alt[2] = 0;
      std::fclose(datei);
    }
    kopfwort2 = alt[2];
  }
  const auto kopf = bof_dateikopf(kennung, kopfwort2, datum_und_uhrzeit());
  if (parameter_lesen(P_STAPELLAUF) && !fuer_den_lauf_oeffnen(pfad)) return 0;
  std::FILE* datei = std::fopen(pfad.c_str(), "wbe");
  if (!datei) return schreibfehler(pfad);
  const bool geschrieben = std::fwrite(kopf.data(), 4, kopf.size(), datei) == kopf.size();
  return std::fclose(datei) == 0 && geschrieben ? 1 : schreibfehler(pfad);
}

int ergebnisdatei_schliessen(const std::string& pfad) {
  if (parallel_nummer() != 1) return 1;
  const bool lauf = parameter_lesen(P_STAPELLAUF);
  // Without its end words the file of a failed run counts as unfinished, and the results put aside
  // are kept.
  if (lauf && fehler_anzahl()) return 0;
  Anhang ziel(pfad);
  if (ziel.datei) ziel.schreiben(endewoerter, std::size(endewoerter));
  if (!ziel.schliessen()) return 0;
  if (!datei_sichern(pfad)) return schreibfehler(pfad);
  // Comes last, when the new file has its end words and datei_sichern() has succeeded; until then
  // the old results are still there.
  if (lauf) datei_loeschen(alte_ergebnisse(pfad));
  return 1;
}

bool bof_block_schreiben(const std::string& pfad, const Bofkopf& kopf, const Bofzeilen& fuellen) {
  const long long datenwoerter = bof_blockkopf + kopf.zeilen * kopf.woerter;
  // A small block is a single frame of just its own length. A larger one is cut into frames of
  // bof_satzlaenge words, the last filled up with zeros.
  const int satzlaenge = static_cast<int>(std::min<long long>(datenwoerter, bof_satzlaenge));
  const long long saetze = (datenwoerter + satzlaenge - 1) / satzlaenge;
  if (std::max(saetze, kopf.zeilen) > std::numeric_limits<int>::max()) return schreibfehler(pfad);
  Anhang ziel(pfad);
  if (!ziel.datei) return ziel.schliessen();

  const int rahmen[blockrahmen] = {4, 0, 4, 4, static_cast<int>(saetze), 4, 4, satzlaenge, 4};
  ziel.schreiben(rahmen, blockrahmen);
  Satzschreiber schreiber(ziel, satzlaenge);
  schreiber.schreiben(blockkopf(kopf, datenwoerter).data(), bof_blockkopf);

  const std::size_t breite = static_cast<std::size_t>(kopf.woerter);
  // Rows of 8 words come in portions of 262144 / 8 = 32768, so 100000 rows take four calls of
  // fuellen, the last for 1696. It must set every word of its rows, as the buffer still holds the
  // previous portion.
  const long long portion = static_cast<long long>(std::max<std::size_t>(1, puffergroesse / breite));
  std::vector<int> woerter(static_cast<std::size_t>(std::min(portion, kopf.zeilen)) * breite);
  for (long long erste = 0; erste < kopf.zeilen && !ziel.fehler; erste += portion) {
    const int anzahl = static_cast<int>(std::min(portion, kopf.zeilen - erste));
    fuellen(erste, anzahl, woerter.data());
    schreiber.schreiben(woerter.data(), static_cast<std::size_t>(anzahl) * breite);
  }
  schreiber.beenden();
  return ziel.schliessen();
}

bool bof_bloecke_lesen(const std::string& pfad, std::vector<Bofblock>& bloecke) {
  bloecke.clear();
  std::FILE* datei = std::fopen(pfad.c_str(), "rbe");
  if (!datei) return false;
  const long long woerter = datei_woerter(datei);
  Bofblock block;
  // The walk ends at the first place where no whole block begins, so a file without its end words
  // still yields the blocks that are complete.
  block.naechster = bof_kopfwoerter;
  while (block_lesen(datei, woerter, block.naechster, block)) bloecke.push_back(block);
  std::fclose(datei);
  faelle_zaehlen(bloecke);
  schichten_zaehlen(bloecke);
  return true;
}

Bofleser::~Bofleser() {
  if (datei) std::fclose(datei);
}

bool bof_block_oeffnen(Bofleser& leser, const std::string& pfad, long long anfang) {
  if (leser.datei) std::fclose(leser.datei);
  // Zero until a row has been found, so that bof_zeile_lesen() gives nullptr after a failed
  // opening.
  leser.zeilen = 0;
  leser.datei = std::fopen(pfad.c_str(), "rbe");
  if (!leser.datei) return false;
  std::setvbuf(leser.datei, nullptr, _IONBF, 0);
  if (!block_lesen(leser.datei, datei_woerter(leser.datei), anfang, leser.block)) return false;
  return leser.block.zeilen == 0 || bof_zeile_aufsuchen(leser, 0);
}

bool bof_zeile_aufsuchen(Bofleser& leser, long long zeile) {
  const Bofblock& block = leser.block;
  leser.zeilen = 0;
  if (zeile < 0 || zeile >= block.zeilen) return false;
  // With a head of 30 words, rows of 8 and frames of 100, row 19 begins at word 182, which is word
  // 82 of frame 1. Reading starts at the frame's opening length, because saetze_nachlesen()
  // expects whole frames.
  const long long wort = bof_blockkopf + zeile * block.woerter, rahmen = block.satzlaenge + 2, satz = wort / block.satzlaenge;
  const long long erster = block.anfang + blockrahmen;
  if (std::fseek(leser.datei, static_cast<long>(4 * (erster + satz * rahmen)), SEEK_SET) != 0) return false;
  leser.saetze = (block.naechster - erster) / rahmen - satz;
  leser.puffer.clear();
  leser.stelle = 0;
  if (!saetze_nachlesen(leser, static_cast<std::size_t>(block.woerter))) return false;
  // Set only after reading, since saetze_nachlesen() discards everything in front of stelle.
  leser.stelle = static_cast<std::size_t>(wort % block.satzlaenge);
  leser.zeilen = block.zeilen - zeile;
  return true;
}

const int* bof_zeile_lesen(Bofleser& leser) {
  const std::size_t woerter = static_cast<std::size_t>(leser.block.woerter);
  // The row count ends the reading, not the data: zeros that fill the last frame would otherwise
  // pass for rows.
  if (leser.zeilen <= 0) return nullptr;
  while (leser.puffer.size() - leser.stelle < woerter)
    if (!saetze_nachlesen(leser)) return nullptr;
  // Points into the buffer and holds only until the next call with this reader. The loop above has
  // made the row whole, even across several frames.
  const int* zeile = &leser.puffer[leser.stelle];
  leser.stelle += woerter;
  --leser.zeilen;
  return zeile;
}

}  // namespace korvex
