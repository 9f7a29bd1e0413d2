// The own result file (.bof): a header, result blocks, a trailer.
//
// Everything is little-endian 4-byte words in length-framed records; a block holds the rows of one quantity:
//
//   ergebnisdatei_initialisieren(1, "teil.bof");
//   Bofkopf kopf{.schluessel = EB_VERSCHIEBUNG, .zeilen = knoten_anzahl(), .woerter = 7, .titel = "Verschiebungen", .zeit = 1.f};
//   bof_block_schreiben("teil.bof", kopf, [](long long erste, int anzahl, int* woerter) { ... });
//   ergebnisdatei_schliessen("teil.bof");
//
//   Bofleser leser;
//   if (bof_block_oeffnen(leser, "teil.bof", 59))
//     while (const int* zeile = bof_zeile_lesen(leser)) ...   // {node, x, y, z, rx, ry, rz}
//
// A block that could not be written whole is taken back, so the file always ends behind its last whole block. In a
// batch run the first failure of a file is an error in the run log.
//
// A run that fails or is killed leaves its whole steps without a trailer, and beside them what the last good run has computed:
//
//                             good run   next one begins      it fails   it succeeds
//   teil.bof                  1          2, as far as it is   2          2
//   teil.letzter_erfolg.bof              1                    1
//
// The run holds its file to its end. Where somebody deletes it meanwhile, the name may be that of the next run's results: the
// old one writes no more and ends with an error.
#pragma once

#include <array>
#include <cstdio>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "formats/ergebnisgroessen.h"
#include "platform/uhr.h"

namespace korvex {

constexpr int bof_kopfwoerter = 59;  // in front of the first block
constexpr int bof_blockkopf = 30;    // data words in front of a block's rows
constexpr int bof_satzlaenge = 300;  // data words of a frame, where a block needs more than one

// What a block belongs to: a time or load case, which is a state of the part; a mode, whose scale is arbitrary; a frequency of a
// random response, with squares. Stored files of earlier runs and some formats of other programs don't say so.
enum Bofschritt { SCHRITT_UNBEKANNT, SCHRITT_ZEIT, SCHRITT_EIGENFORM, SCHRITT_SPEKTRUM };

struct Bofkopf {
  int schluessel = 0;
  long long zeilen = 0;
  int woerter = 0;              // per row, the number or numbers in front included
  std::string_view titel = {};  // 16 characters, a shorter one is filled up with blanks
  int lastfall = 1;
  float zeit = 0;                 // or the number of the load case
  std::array<int, 10> name = {};  // 40 bytes of text, or ten integers
  std::string_view erzeuger = "KorVex  ";
  Bofschritt schritt = SCHRITT_UNBEKANNT;
};
std::array<int, 10> bof_name(std::string_view name);     // cut at 40 characters, filled up with zero bytes
std::array<int, 10> bof_elementliste(int von, int bis);  // of a block for listed elements: the places of the first and the last

// 1 = created, 0 = not. `vorgaenger`: the file that this one will replace, where it has another name until then.
int ergebnisdatei_initialisieren(int kennung, const std::string& pfad, const std::string& vorgaenger = {});
int ergebnisdatei_schliessen(const std::string& pfad);  // appends the trailer, unless the run has failed; 1 = written
bool bof_vollstaendig(const std::string& pfad);         // only a run that has succeeded ends its file, as does a conversion
std::array<int, bof_kopfwoerter> bof_dateikopf(int kennung, int kopfwort2, const Datum& datum);

// Appends one block. The rows are asked for in order and in portions: `anzahl` rows from row `erste` (from 0) on.
using Bofzeilen = std::function<void(long long erste, int anzahl, int* woerter)>;
bool bof_block_schreiben(const std::string& pfad, const Bofkopf& kopf, const Bofzeilen& fuellen);

// Place and head of a block in a file.
struct Bofblock {
  long long anfang = 0;  // word index of its first framing word
  long long naechster = 0;
  int satzlaenge = 0;
  int schluessel = 0;
  long long zeilen = 0;
  int woerter = 0;
  int lastfall = 0;
  std::string titel, name;
  float zeit = 0;
  Bofschritt schritt = SCHRITT_UNBEKANNT;
  int erste_nummer = 0, letzte_nummer = 0;  // of nodes or elements: what the first and the last row begin with
  int von = 0, bis = 0;                     // as in bof_elementliste; 0 in other blocks
  int fall = 0, schicht = 0;                // from 1; counted by bof_bloecke_lesen
};
// All whole blocks of known keys in file order; false when the file cannot be opened.
//
//   a run with shells, two steps        a double frequency              two requests, nodes 1.. and 5..
//   time       .1   .1   .1   .2        72.3   72.3   72.3   72.3       1    1
//   block      U    S    S    U         S      U      S      U          U    U
//   fall       1    1    1    2         1      1      2      2          1    1
//   schicht    1    1    2    1         1      1      1      1          1    1
bool bof_bloecke_lesen(const std::string& pfad, std::vector<Bofblock>& bloecke);

struct Bofleser {
  Bofblock block;

  std::FILE* datei = nullptr;
  long long saetze = 0;     // frames still in the file
  long long zeilen = 0;     // rows not yet handed out
  std::vector<int> puffer;  // data words without their frames, the next row at `stelle`
  std::size_t stelle = 0;

  Bofleser() = default;
  Bofleser(const Bofleser&) = delete;
  Bofleser& operator=(const Bofleser&) = delete;
  ~Bofleser();
};
bool bof_block_oeffnen(Bofleser& leser, const std::string& pfad, long long anfang);
const int* bof_zeile_lesen(Bofleser& leser);                 // valid until the next call; null behind the last row
bool bof_zeile_aufsuchen(Bofleser& leser, long long zeile);  // from 0: the row that is read next

}  // namespace korvex
